/*
 * Records every text that a letter draws, with its page, area and font, and fails the running test
 * if one overlaps another, leaves the page or shows a missing value. The constructor makes this
 * object the canvas of the PDF output through global print settings and begins a letter; Wipe and
 * the destructor check the words drawn so far. Words, Lines, Place and FontOf read the record.
 */
#include "letter_proof.h"

#include <doctest/doctest.h>

#include "domain/letters/engine/letter_output.h"
#include "letter_holes.h"

LetterProof::LetterProof(const QSize& pixels) : Canvas(*this, pixels) {
  CloseLetterOutput();
  PrintToPdf = true;
  PrintCanvas = this;
  PrintMetrics = { .PageWidth = pixels.width(), .PageHeight = pixels.height() };
  BeginLetter();
}

LetterProof::~LetterProof() {
  CheckForHoles();
  CloseLetterOutput();
}

void LetterProof::CheckForHoles() const {
  for (const QString& hole : LetterHoles(Words())) FAIL_CHECK("a value is missing: \"" << hole.toStdString() << '"');
}

void LetterProof::Wipe() {
  // The check needs the texts that the next line drops.
  CheckForHoles();
  texts_.clear();
  LetterState.Sheets = 1;
}

void LetterProof::DrawText(const QPoint& topLeft, const QString& text) {
  const QString letters = text.trimmed();
  if (letters.isEmpty()) return;
  // Leading blanks leave no ink, so the area starts behind them.
  const int left = topLeft.x() + TextWidth(text.left(text.indexOf(letters)));
  const QRect area(left, topLeft.y(), TextWidth(letters), TextHeight(text));
  // Only the core of the new text counts, so that tightly set lines may touch: of a height of 40,
  // the middle 24.
  const QRect ink = area.adjusted(1, area.height() / 5, -1, -area.height() / 5);
  for (const Drawn& other : texts_) {
    if (other.Page == LetterState.Sheets && other.Area.intersects(ink))
      FAIL_CHECK("\"" << letters.toStdString() << "\" overlaps \"" << other.Text.toStdString() << '"');
  }
  if (!QRect({}, Size()).contains(area)) FAIL_CHECK("\"" << letters.toStdString() << "\" leaves the page");
  texts_.push_back({ LetterState.Sheets, area, letters.simplified(), Font() });
}

QString LetterProof::Words(int page) const {
  QString words;
  QRect before;
  for (const Drawn& text : texts_) {
    if (page != 0 && text.Page != page) continue;
    // QRect::right() is the last pixel inside, so a text starting one further continues the same
    // word.
    const bool touches = text.Area.top() == before.top() && text.Area.left() == before.right() + 1;
    words += (touches ? "" : " ") + text.Text;
    before = text.Area;
  }
  return words.trimmed();
}

QStringList LetterProof::Lines() const {
  // Rows sort by page and height, but texts within a row keep the order of drawing.
  std::map<std::pair<int, int>, QStringList> rows;
  for (const Drawn& text : texts_) rows[{ text.Page, text.Area.top() }] << text.Text;
  QStringList lines;
  for (const auto& [place, row] : rows) lines << row.join(' ');
  return lines;
}

const LetterProof::Drawn& LetterProof::Find(const QString& words) const {
  const auto found = std::ranges::find_if(texts_, [&](const Drawn& text) { return text.Text.contains(words); });
  if (found == texts_.end()) throw Error("The letter lacks \"" + words + "\": " + Words());
  return *found;
}

QRect LetterProof::Place(const QString& words) const { return Find(words).Area; }

TextFont LetterProof::FontOf(const QString& words) const { return Find(words).Font; }
