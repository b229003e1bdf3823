// Finds the characters that a name or an address must not hold.
#include "database/routines/answers.h"

// An empty answer means that nothing is wrong. A null CISLO counts as 0, so digits are then
// reported.
static QVariant WrongCharacters(Connection&, const QVariantList& arguments) {
  const bool digits = arguments[1].toInt() == 1;
  const QString others = arguments[2].toString();
  QString wrong;
  for (const QChar c : arguments[0].toString()) {
    // Each character is reported once, in order of appearance: "N4v4k!" gives "4!", or "!" when
    // CISLO is 1.
    if (!c.isLetter() && !(digits && c.isDigit()) && !others.contains(c) && !wrong.contains(c)) wrong += c;
  }
  return wrong;
}

static const StoredFunction check("STDOWNER.CHECK_LETTERS",
                                  { TextIn("VSTUP"), MaybeNumber("CISLO"), MaybeText("DALSI") }, DataType::Text,
                                  WrongCharacters);
