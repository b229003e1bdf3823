/*
 * Finds copies of a study's results that no longer agree with their originals. The constructor
 * reads the results and their copies, the caller then changes the study, and NameOutdated reads
 * the results again and compares the two states. An object created after the change would
 * therefore find nothing. Only texts for the user come out of it; the copies themselves are not
 * touched.
 */
#include "programs/student/exams/results_taken_over.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"

// "S" and "U" both become "S", so a change from one to the other is not seen as a change.
static QString Passed(Dataset& row, const char* column) { return IsOneOf(row[column].Text(), "SU") ? "S" : ""; }

// Keyed by ZMARX and ZNSEM joined together, as ORIGINAL and RECORD are below. The constructor
// calls it while the members are being set, so study_ must stay declared before before_.
ResultsTakenOver::Outcomes ResultsTakenOver::Read() const {
  Outcomes outcomes;
  for (Dataset& exam : Rows(R"(
         select ZMARX || ZNSEM RECORD, ZSPLSEM, ZZAPSPLSEM, ZZKSPLSEM, ZVYSL, ZDATUM from ZKOUS where ZIDENT = :STUDY)",
                            { { "STUDY", study_ } }, "Nepodařilo se zjistit výsledky studia.")) {
    outcomes[exam["RECORD"].Text()] = { Passed(exam, "ZSPLSEM"), Passed(exam, "ZZAPSPLSEM"), Passed(exam, "ZZKSPLSEM"),
                                        exam["ZVYSL"].Text(), exam["ZDATUM"].Text() };
  }
  return outcomes;
}

// What a new enrolment has taken over keeps its day also when the student has passed the rest there. The grade on
// another day would count twice in his averages. His other study has a day of its own, that of the recognition.
ResultsTakenOver::ResultsTakenOver(int study) : study_(study), before_(Read()) {
  // The first half finds later records of the same study whose ZSKR0 names the year of the
  // original, the second one the person's other studies through SOIDENT. The decode of ZVYSL gives
  // the grade only when both records have the same one, otherwise null.
  for (Dataset& copy : Rows(R"(
         select s.ZMARX || s.ZNSEM ORIGINAL, c.ZMARX || c.ZNSEM RECORD, c.ZIDENT, c.ZPOVINN, c.ZSKR,
                decode(c.ZSPLSEM, 'U', 'S') SEMESTER,
                case when c.ZZAPSPLSEM = 'U' or c.ZZAPSPLSEM = 'S' and c.ZZDATUM1 = s.ZZDATUM1 then 'S' end CREDIT,
                case when c.ZZKSPLSEM = 'U' or c.ZZKSPLSEM = 'S' and c.ZDATUM = s.ZDATUM then 'S' end EXAM,
                decode(c.ZVYSL, s.ZVYSL, s.ZVYSL) GRADE,
                case when c.ZVYSL not in ('P', 'S', 'U', 'Z') and c.ZDATUM = s.ZDATUM then s.ZDATUM end DAY
           from ZKOUS s
           join ZKOUS c on c.ZIDENT = s.ZIDENT and c.ZPOVINN = s.ZPOVINN and c.ZNSEM = s.ZNSEM and c.ZSKR0 = s.ZSKR
                           and c.ZMARX > s.ZMARX
          where s.ZIDENT = :STUDY
         union all
         select s.ZMARX || s.ZNSEM, null, c.ZIDENT, c.ZPOVINN, c.ZSKR, 'S', null, null,
                decode(c.ZVYSL, s.ZVYSL, s.ZVYSL), null
           from STUDIUM i
           join STUDIUM o on o.SOIDENT = i.SOIDENT and o.SIDENT <> i.SIDENT
           join ZKOUS s on s.ZIDENT = i.SIDENT
           join ZKOUS c on c.ZIDENT = o.SIDENT and c.ZPOVINN = s.ZPOVINN and c.ZNSEM = s.ZNSEM
                           and (c.ZPUVDATUM = s.ZDATUM or c.ZSPLSEM = 'U' and c.ZDATUM = s.ZDATUM)
          where i.SIDENT = :STUDY and s.ZSPLSEM in ('S', 'U') and c.ZSPLSEM in ('S', 'U'))",
                            { { "STUDY", study } }, "Nepodařilo se zjistit, kam byly výsledky převzaty.")) {
    // Empty for a copy in another study, which is then named by its study and not by its academic
    // year.
    const QString own = copy["RECORD"].Text();
    const QString where = own.isEmpty() ? "studium " + copy["ZIDENT"].Text() : copy["ZSKR"].Text();
    Outcome taken{ copy["SEMESTER"].Text(), copy["CREDIT"].Text(), copy["EXAM"].Text() };
    // If only the credit was taken over, grade and day stay empty and are not compared.
    if (!(taken.Semester + taken.Exam).isEmpty()) taken.Grade = copy["GRADE"].Text(), taken.Day = copy["DAY"].Text();
    copies_.push_back({ copy["ORIGINAL"].Text(), copy["ZPOVINN"].Text() + " (" + where + ")", own, taken });
  }
}

QString ResultsTakenOver::NameOutdated() const {
  if (copies_.empty()) return {};
  const Outcomes now = Read();
  QStringList outdated;
  for (const Copy& copy : copies_) {
    // A deleted original is not in `now` and gives an Outcome of empty texts, so all that was
    // taken over from it counts as changed.
    const Outcome was = before_[copy.Original], is = now[copy.Original];
    const auto changed = [&](QString Outcome::*item) {
      // The copy must have had the item, have agreed with the original before, and differ from it
      // now. With grade 1 in both and 2 in the original now, it is named; had the original been 2
      // already, it is not.
      return !(copy.Taken.*item).isEmpty() && copy.Taken.*item == was.*item && is.*item != was.*item;
    };
    // A copy in the same study that has changed as well is not named, as it did not stay behind.
    const bool stays = copy.Own.isEmpty() || now.value(copy.Own) == before_.value(copy.Own);
    const auto items = { &Outcome::Semester, &Outcome::Credit, &Outcome::Exam, &Outcome::Grade, &Outcome::Day };
    if (stays && std::ranges::any_of(items, changed)) outdated << copy.Name;
  }
  outdated.removeDuplicates();
  return outdated.isEmpty()
             ? QString()
             : "Převzatý výsledek zůstal beze změny: " + outdated.join(", ") + ". Neplatí-li už, opravte jej i tam.";
}
