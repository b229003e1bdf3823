#include "domain/documents/pdf/fonts_and_watermarks.h"

#include "platform/printing/printer.h"

Canvas& OutputCanvas() {
  if (StandInCanvas) return *StandInCanvas;
  if (!PrintToPdf) return LetterPrinter().Page();
  if (!PrintCanvas) throw Error("Dokument PDF nemá otevřenou stránku.");
  return *PrintCanvas;
}

static int FontSizeOnPage(int size) {
  const int width = PrintMetrics.PageWidth;
  // On a PDF page 2100 wide a size of 12 becomes -48, on one 4200 wide -72. Fractions go away from
  // zero, so -61.7 becomes -62.
  const double factor = !PrintToPdf || width <= 2000 ? 1 : width <= 4000 ? -4 : width / 2100.0 * -3;
  const double scaled = factor * size;
  return factor > 0 || scaled == std::floor(scaled) ? qRound(scaled) : int(scaled) - 1;
}

void SetCanvasFont(const PrintFont& font) {
  Canvas& canvas = OutputCanvas();
  // Starts from the font in use: a negative size or an empty name keeps what is set there.
  TextFont next = canvas.Font();
  if (font.Size >= 0) next.Size = FontSizeOnPage(font.Size);
  next.Bold = font.Bold;
  next.Italic = font.Italic;
  next.Underline = font.Underline;
  next.StrikeOut = false;
  if (!font.Name.isEmpty()) next.Family = font.Name;
  if (next != canvas.Font()) canvas.SetFont(next);
}

void FitTextFontToWidth(int width, const QString& text) {
  int size = 20;
  SetCanvasFont({ .Size = size, .Bold = true, .Name = "Arial" });
  while (!text.isEmpty() && OutputCanvas().TextWidth(text) < width)
    SetCanvasFont({ .Size = size += 5, .Bold = true, .Name = "Arial" });
  // The loop ends at the first size that is too wide, so the last narrower one is five less.
  SetCanvasFont({ .Size = size - 5, .Bold = true, .Name = "Arial" });
}

void DrawDiagonalWatermark(Canvas& canvas, const QString& text, const WatermarkPlace& place) {
  WatermarkPlace at = place;
  if (place.Angle == -1 || place.X == -1 || place.Y == -1) {
    const double diagonal = std::floor(std::hypot(PrintMetrics.PageWidth, PrintMetrics.PageHeight));
    FitTextFontToWidth(int(diagonal), "WW" + text + "WW");
    // A page of 2100 by 2970 has a diagonal of 3637, which gives an angle of 360 - 54 = 306.
    at.Angle = 360 - int(std::asin(PrintMetrics.PageHeight / diagonal) * 180 / M_PI);
    at.X = int(1.25 * canvas.TextHeight(text));
    at.Y = canvas.TextWidth("W");
  }
  canvas.SetInk(Color::Rgb(220, 220, 220));
  canvas.DrawTurnedText({ at.X, at.Y }, at.Angle, text);
  canvas.SetInk(clBlack);
}
