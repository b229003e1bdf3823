/*
 * Finds the letters for which Qt can offer no glyph, even from the fonts it falls back on, by
 * laying out each one alone and remembering the answer.
 */
#include "platform/drawing/missing_letters.h"

#include <QFont>
#include <QGlyphRun>
#include <QTextLayout>

static constexpr char32_t kEveryFontHas = 0x250;  // the Latin letters below it

static bool IsInSomeFont(char32_t letter) {
  static std::map<char32_t, bool> known;
  const auto [found, fresh] = known.try_emplace(letter, false);
  if (fresh) {
    QTextLayout layout(QString::fromUcs4(&letter, 1), QFont("Arial"));
    layout.beginLayout();
    layout.createLine();
    layout.endLayout();
    const QList<QGlyphRun> runs = layout.glyphRuns();
    // Glyph 0 is what a font shows for a character it lacks; Arial is only where the search
    // starts.
    found->second = !runs.isEmpty() &&
                    std::ranges::none_of(runs, [](const QGlyphRun& run) { return run.glyphIndexes().contains(0); });
  }
  return found->second;
}

QString MissingLetters(const QString& text) {
  QString missing;
  if (std::ranges::all_of(text, [](QChar character) { return character.unicode() < kEveryFontHas; })) return missing;
  // Goes by whole code points, so that a letter stored as a surrogate pair is tested as one.
  for (const char32_t letter : text.toStdU32String()) {
    const QString found = QString::fromUcs4(&letter, 1);
    if (letter >= kEveryFontHas && QChar::isLetter(letter) && !IsInSomeFont(letter) && !missing.contains(found))
      missing += found;
  }
  return missing;
}
