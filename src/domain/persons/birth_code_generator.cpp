/*
 * Finds a free substitute birth code by reading the used codes with the same first eight
 * characters at once and then trying letter and digit in turn, without another query.
 */
#include "domain/persons/birth_code_generator.h"

#include "common/sql/statements.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static QSet<QString> UsedCodes(const QString& stem) {
  QString sql = "select ORODC CODE from OSOBA where ORODC like :STEM || '%'";
  if (CheckUsedBirthNumbers) sql += " union select HODNOTA from POUZITO where TYP = 'R' and HODNOTA like :STEM || '%'";
  QSet<QString> codes;
  for (Dataset& row : Rows(sql, { { "STEM", stem } })) codes << row["CODE"].Text();
  return codes;
}

std::optional<QString> GenerateBirthCode(const QString& birthNumber) {
  const QString stem = birthNumber.left(6) + InstallationCode.left(2);
  const int year = birthNumber.left(2).toInt();
  // Years before 1954 get nine characters, later ones ten. With a clock in 2025, 53 is above 25
  // and means 1953, so no digit follows; 10 means 2010 and gets one.
  const bool before1954 = year < 54 && year > Clock().date().year() % 100;
  const QStringList digits =
      before1954 ? QStringList{ "" } : QStringList{ "9", "8", "7", "6", "5", "4", "3", "2", "1" };
  const QSet<QString> used = UsedCodes(stem);
  for (QChar first = GetSubstituteCodeLetter(InstallationCode);;
       first = first.isLower() ? first.toUpper() : first.toLower()) {
    const int a = first.isLower() ? 'a' : 'A';
    for (int step = 0; step < 26; ++step) {
      // From c the letters run to z at step 23 and go on with a at step 24, so each of the 26 is
      // tried once.
      const QChar letter(a + (first.unicode() - a + step) % 26);
      for (const QString& digit : digits) {
        if (!used.contains(stem + letter + digit)) return stem + letter + digit;
      }
    }
    const char* question = first.isLower() ? "Kombinace s malými písmeny jsou vyčerpány.\r\nPoužít velké písmeno"
                                           : "Kombinace s velkými písmeny jsou vyčerpány.\r\nPoužít malé písmeno";
    if (!AskYesNo(question, true)) return {};
  }
}
