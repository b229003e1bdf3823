/*
 * Checks how a text is broken into lines and carried on to a duplicated page. A story is set on
 * the first box, the page is duplicated, and Compose then lays the words out over both boxes.
 * Compose has to run again after pages change, because lines and overflow are its results.
 */
#include "domain/documents/pdf/text_layout.h"

#include <doctest/doctest.h>

#include "test_house.h"

// Lines without words are left out, so a box that got nothing reads as an empty string.
static QString Laid(const TPDFBox& box) {
  QStringList lines;
  for (const TPDFLine& line : box.Lines) {
    QStringList words;
    for (const TPDFWord& word : line.Words) words << word.Text;
    if (!words.isEmpty()) lines << words.join(' ');
  }
  return lines.join('|');
}

TEST_CASE("text layout: a story flows from box to box without losing a word") {
  const struct {
    QString Text, First, Second;
    bool Overflows = false;
  } cases[] = {
    { "aa bb\r\ncc", "aa bb|cc", "" },
    { "aaaa bbbb cccc dddd eeee ffff gg", "aaaa bbbb|cccc dddd", "eeee ffff|gg" },
    { "aaaa bbbb cccc dddd eeee\nff", "aaaa bbbb|cccc dddd", "eeee|ff" },
    { "x aaaa/bbb/cccc-dd\ne", "x|aaaa/bbb/", "cccc-dd|e" },
    { "x aaaaaaaaaaaaaaa", "x", "", true },
    { "<pagenum>/<PageCount>", "1/2", "" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Text);
    TPDFDocument document;
    document.Default = { .Font = { .Family = "Courier New", .Size = 10 }, .Alignment = PdfTextAlignment::Justify };
    // A line holds ten characters: "aaaa bbbb" takes nine, so "cccc" starts the next one. With two
    // lines to a box, "eeee" is the first word for the second page.
    const int width = document.TextWidth("0123456789", document.Default.Font) + 250;
    TPDFBox& first = document.AddPage().AddBox({ 0, 0, width, 2 * document.TextHeight(document.Default.Font) + 250 });
    first.Story->SetText(one.Text);
    // A page is duplicated only if it has a box set to expand its story.
    CHECK(document.DuplicatePage(1) == nullptr);
    first.DuplicateMode = PdfBoxDuplicate::ExpandStory;
    const TPDFBox& second = document.DuplicatePage(1)->Boxes.front();
    document.Compose();
    CHECK(Laid(first) == one.First);
    CHECK(Laid(second) == one.Second);
    CHECK(second.HasOverflow == one.Overflows);
    const TPDFWord& last = first.Lines[0].Words.back();
    // Only a line that was wrapped and has several words is stretched to the right edge, 100
    // inside the box.
    CHECK((last.Left + last.Width == width - 100) == one.First.startsWith("aaaa"));
    // This ends the life of `second`, so its checks stand above. Whatever it held now counts as
    // overflow of the first box.
    document.DeletePage(2);
    document.Compose();
    CHECK(first.HasOverflow == (one.Overflows || !one.Second.isEmpty()));
  }
}
