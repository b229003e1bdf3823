// Finds the characters that a name or an address must not hold.
#include "database/routines/answers.h"

static const StoredFunction check("STDOWNER.CHECK_LETTERS", { { "VSTUP" }, { "CISLO", DataType::Number, InParam, true }, { "DALSI", DataType::Text, InParam, true } }, DataType::Text,
                                  [](Connection&, const QVariantList& arguments) {
                                    QString wrong;
                                    for (const QChar c : arguments[0].toString()) {
                                      const bool allowed = c.isLetter() || (c.isDigit() && arguments[1].toInt() == 1) || arguments[2].toString().contains(c);
                                      if (!allowed && !wrong.contains(c)) wrong += c;
                                    }
                                    return wrong;
                                  });
