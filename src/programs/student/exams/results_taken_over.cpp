#include "programs/student/exams/results_taken_over.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"

static QString Passed(Dataset& row, const char* column) { return IsOneOf(row[column].Text(), "SU") ? "S" : ""; }

ResultsTakenOver::Outcomes ResultsTakenOver::Read() const {
  Outcomes outcomes;
  for (Dataset& exam : Rows(R"(
         select ZMARX || ZNSEM RECORD, ZSPLSEM, ZZAPSPLSEM, ZZKSPLSEM, ZVYSL from ZKOUS where ZIDENT = :STUDY)",
                            { { "STUDY", study_ } }, "Nepodařilo se zjistit výsledky studia.")) {
    outcomes[exam["RECORD"].Text()] = { Passed(exam, "ZSPLSEM"), Passed(exam, "ZZAPSPLSEM"), Passed(exam, "ZZKSPLSEM"),
                                        exam["ZVYSL"].Text() };
  }
  return outcomes;
}

// Within a study only what was passed is taken over, and counts as recognised until the student is examined again. His
// other study shows the grade, too, unless it was recognised without one.
ResultsTakenOver::ResultsTakenOver(int study) : study_(study), before_(Read()) {
  for (Dataset& copy : Rows(R"(
         select s.ZMARX || s.ZNSEM ORIGINAL, c.ZMARX || c.ZNSEM RECORD, c.ZIDENT, c.ZPOVINN, c.ZSKR,
                decode(c.ZSPLSEM, 'U', 'S') SEMESTER, decode(c.ZZAPSPLSEM, 'U', 'S') CREDIT,
                decode(c.ZZKSPLSEM, 'U', 'S') EXAM, null GRADE
           from ZKOUS s
           join ZKOUS c on c.ZIDENT = s.ZIDENT and c.ZPOVINN = s.ZPOVINN and c.ZNSEM = s.ZNSEM and c.ZSKR0 = s.ZSKR
                           and c.ZMARX > s.ZMARX
          where s.ZIDENT = :STUDY
         union all
         select s.ZMARX || s.ZNSEM, null, c.ZIDENT, c.ZPOVINN, c.ZSKR, 'S', null, null, decode(c.ZVYSL, s.ZVYSL, s.ZVYSL)
           from STUDIUM i
           join STUDIUM o on o.SOIDENT = i.SOIDENT and o.SIDENT <> i.SIDENT
           join ZKOUS s on s.ZIDENT = i.SIDENT
           join ZKOUS c on c.ZIDENT = o.SIDENT and c.ZPOVINN = s.ZPOVINN and c.ZNSEM = s.ZNSEM
                           and (c.ZPUVDATUM = s.ZDATUM or c.ZSPLSEM = 'U' and c.ZDATUM = s.ZDATUM)
          where i.SIDENT = :STUDY and s.ZSPLSEM in ('S', 'U') and c.ZSPLSEM in ('S', 'U'))",
                            { { "STUDY", study } }, "Nepodařilo se zjistit, kam byly výsledky převzaty.")) {
    const QString own = copy["RECORD"].Text();
    const QString where = own.isEmpty() ? "studium " + copy["ZIDENT"].Text() : copy["ZSKR"].Text();
    copies_.push_back(
        { copy["ORIGINAL"].Text(),
          copy["ZPOVINN"].Text() + " (" + where + ")",
          own,
          { copy["SEMESTER"].Text(), copy["CREDIT"].Text(), copy["EXAM"].Text(), copy["GRADE"].Text() } });
  }
}

QString ResultsTakenOver::NameOutdated() const {
  if (copies_.empty()) return {};
  const Outcomes now = Read();
  QStringList outdated;
  for (const Copy& copy : copies_) {
    const Outcome was = before_[copy.Original], is = now[copy.Original];
    const auto changed = [&](QString Outcome::*item) {
      return !(copy.Taken.*item).isEmpty() && copy.Taken.*item == was.*item && is.*item != was.*item;
    };
    const bool stays = copy.Own.isEmpty() || now.value(copy.Own) == before_.value(copy.Own);
    if (stays && (changed(&Outcome::Semester) || changed(&Outcome::Credit) || changed(&Outcome::Exam) ||
                  changed(&Outcome::Grade)))
      outdated << copy.Name;
  }
  outdated.removeDuplicates();
  return outdated.isEmpty()
             ? QString()
             : "Převzatý výsledek zůstal beze změny: " + outdated.join(", ") + ". Neplatí-li už, opravte jej i tam.";
}
