/*
 * Carries the corrected day of a transfer over to whatever was dated by the wrong one. FormerDay
 * recognises the correction from the saved values and yields the wrong day; FollowTransferDay then
 * moves dates in the edited row, and MoveRowsOfTransfer those in other tables. Each asks FormerDay
 * anew, so the saved values must still be those from before the edit when the second one runs.
 * NameStudyThatFollows changes nothing and only words a message.
 */
#include "programs/student/record/transfer_day.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "programs/student/theses/thesis_archiving.h"
#include "shell/saved_field_values.h"
#include "shell/session_state.h"

static QDate Before(const char* column) { return DateOf(GetSavedFieldValue(column)); }

// Null: the edit does not correct a transfer. A later change of the field has a day of its own.
static QDate FormerDay(Dataset& study) {
  const QDate day = Before("SDNOVAAKR"), now = study["SDOBOR"].AsDay();
  // Two empty saved days match as well, but the result is then null all the same.
  const bool corrected =
      day == Before("SDOBOR") && now.isValid() && now != day && study["SOBOR"].Text() == GetSavedFieldValue("SOBOR");
  return corrected ? day : QDate();
}

void FollowTransferDay(Dataset& study) {
  const QDate former = FormerDay(study);
  if (former.isNull()) return;
  for (const char* column : { "SDNOVAAKR", "SDDRUHFST", "SDVYJAZYK", "SDVYOBEC", "SDUCIT", "SDUCIT2" }) {
    // A column moves only if it held the former day before the edit and still does, so a different
    // day typed by the clerk stays.
    if (Before(column) == former && study[column].AsDay() == former) study[column].Set(study["SDOBOR"].Value());
  }
}

void MoveRowsOfTransfer(Dataset& study) {
  const QDate former = FormerDay(study), day = study["SDOBOR"].AsDay();
  if (former.isNull()) return;
  const int key = study["SIDENT"].AsInt();
  MoveArchivingDay({ .Study = key, .Reason = 'P', .From = former, .To = day });
  // The teachers of the former faculty ended on the eve, and those of the new one began.
  const QString failure = "Nepodařilo se opravit data o školiteli a konzultantech.";
  // For a correction from 1 October to 15 September, an end on 30 September becomes 14 September.
  // A teacher who began on 20 September is left alone, as he would end before he began.
  const int ended = Change(R"(
    update ZAM2STUDIUM set DDO = :EVE, KDO = :LOGIN, KDY = sysdate
     where SIDENT = :STUDY and DDO = :FORMER_EVE and nvl(DOD, :EVE) <= :EVE
       and ZAMKOD in (select KOD from ZAM where FAKULTA <> :FACULTY))",
                           { { "STUDY", key },
                             { "FACULTY", study["SFAK"].Value() },
                             { "EVE", day.addDays(-1) },
                             { "FORMER_EVE", former.addDays(-1) },
                             { "LOGIN", CurrentLogin } },
                           failure);
  // Unless the end of some teacher has moved, beginnings on the former day are not taken for part
  // of the transfer.
  if (ended == 0) return;
  Change(
      "update ZAM2STUDIUM set DOD = :DAY, KDO = :LOGIN, KDY = sysdate where SIDENT = :STUDY and DOD = :FORMER"
      " and nvl(DDO, :DAY) >= :DAY",
      { { "STUDY", key }, { "DAY", day }, { "FORMER", former }, { "LOGIN", CurrentLogin } }, failure);
}

QString NameStudyThatFollows(Dataset& study) {
  const QDate former = Before("SDSTAV");
  if (!GetSavedFieldValue("SSTAV").startsWith('Z') || study["SSTAV"].AsLetter() != 'Z' ||
      study["SDSTAV"].AsDay() == former)
    return {};
  // The same first day is not enough: the history of this study must also name the other one.
  // Several matches give the highest ID, none gives an empty text.
  const QString next =
      Value(R"(
    select max(SIDENT) from STUDIUM
     where SOIDENT = :PERSON and SDSTUPR = :FORMER
       and to_char(SIDENT) in (select HINFO from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = '*'))",
            { { "PERSON", study["SOIDENT"].Value() }, { "FORMER", former }, { "STUDY", study["SIDENT"].AsInt() } },
            "Nepodařilo se zjistit navazující studium.")
          .toString();
  return next.isEmpty() ? next
                        : "Studium, do kterého byl student převeden (ID studia " + next + "), stále začíná " +
                              DateToText(former) + ". Opravte i jeho datum.";
}
