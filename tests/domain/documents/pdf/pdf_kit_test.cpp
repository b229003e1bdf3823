/*
 * Checks how the width given to a new page sets the pixels to draw in: 210 becomes 2100, while
 * 2100, 4200 and 21000 stay as given.
 */
#include "domain/documents/pdf/pdf_kit.h"

#include <doctest/doctest.h>

TEST_CASE("A page is opened for drawing in pixels and text sizes that suit it") {
  const struct {
    double Width;
    PdfUnit Unit;
    int Pixels;
    double Text;
  } cases[] = { { 210, PdfUnit::Millimetre, 2100, 1.5 },
                { 2100, PdfUnit::Millimetre, 2100, 1 },
                { 4200, PdfUnit::Millimetre, 4200, 3 },
                { 21000, PdfUnit::HundredthMm, 21000, 3 } };
  for (const auto& [width, unit, pixels, text] : cases) {
    PdfKit kit;
    // The kit throws until CreateMemDocument has given it a document.
    CHECK_THROWS_AS(kit.GetPageCount(), Error);
    kit.CreateMemDocument();
    kit.SetUnit(unit);
    kit.AddPage({ width, 100 }, { 100, 100 });
    const PageSurface surface = kit.UpdatePage(0);
    CHECK(surface.Page.Size().width() == pixels);
    CHECK(surface.Text == text);
  }
}
