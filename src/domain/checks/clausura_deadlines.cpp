// The deadlines of clausura papers (KLP), which run from the first entry into the fourth year of study.
// state_exam_condition_check.h declares it.
#include "common/text/dates_and_holidays.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/condition_records.h"
#include "domain/rules/study_values_at_date.h"
#include "platform/data/session.h"

namespace {

// Run of the base class calls Recompute, which reads and computes everything first and writes
// last, in one WriteTogether. The rows in records_ are loaded there, so DeleteAll and Store look
// at them only inside its callback.
class ClausuraRun : public ConditionRun {
 public:
  using ConditionRun::ConditionRun;

 private:
  QChar Recompute() override;
  QChar DeleteAll();
  QStringList ListSubjects();
  void Store(const QString& subject, const ConditionDates& dates, const QDate& firstDeadline);
  void Note(const QString& text) {
    result_.Protocol << text;
    Log(text);
  }
};

QChar ClausuraRun::Recompute() {
  if (query_.Plan.isEmpty()) {
    Note("Student nemá vyplněn plán.");
    return 'E';
  }
  // Whatever is not exactly "N", an empty flag too, counts as a credit study and leads to
  // deletion.
  if (query_.CreditFlag != "N") return DeleteAll();

  const int failures = MainSession().Failures();
  const QStringList subjects = ListSubjects();
  const FourthYearEntry entry = GetFourthYearEntry(query_.Study);
  if (!entry.Error.isEmpty()) throw Error(entry.Error);
  // A missing entry is an answer and not an error: Run still sets Ok, while the throw above skips
  // that. Nothing is written in either case.
  if (entry.Year == 0 || entry.Date.isNull()) {
    result_.Messages << "Nenalezen rok a/nebo datum zápisu do 4. ročníku pro KLP na PF";
    Log(result_.Messages.last());
    return 'E';
  }
  QString error;
  const QDate deadline = GetAcademicYearEnd(query_.Faculty, entry.Year, error);
  if (deadline.isNull() || !error.isEmpty()) throw Error(("Chyba dotazu do HAR pro KLP\n" + error).trimmed());
  // The shift to a working day comes last, because the extension by interruptions can itself end
  // on a day off.
  const QDate extended = NextWorkingDay(ExtendByInterruptions(query_.Study, entry.Date, deadline));
  RequireNoFailureSince(failures);
  result_.Protocol << "* prvni zapis do 4. rocniku: " + DateToText(entry.Date)
                   << "* spocitany konec lhuty pro splneni KLP: " + DateToText(deadline)
                   << "* upraveny konec lhuty pro splneni KLP: " + DateToText(extended);

  WriteTogether([&] {
    // The end without interruptions goes along as the first deadline. Insert stores it in
    // TERMINDOPUV, and a later Update leaves that column alone.
    for (const QString& subject : subjects)
      Store(subject, { entry.Date, entry.Date, extended }, NextWorkingDay(deadline));
  });
  // 'K' says that the plan has such subjects, not that a row was written: it comes back even if
  // Store left all rows as they were.
  return subjects.isEmpty() ? 'E' : 'K';
}

QChar ClausuraRun::DeleteAll() {
  Note("Student je kreditní a nemá tudíž lhůty KLP. Existující budou smazány");
  bool deleted = false;
  WriteTogether([&] {
    for (const ConditionRecord& record : records_) {
      if (record.Type == "KLP" && Delete(record, "Chyba delete KLP ze SZZKOUS")) deleted = true;
    }
  });
  return deleted ? 'K' : 'E';
}

QStringList ClausuraRun::ListSubjects() {
  QStringList subjects;
  CatalogueReader catalogue;
  for (const PlanSubject& subject : catalogue.PlanSubjects(query_.Plan, query_.AcademicYear)) {
    if (subject.Type == "L") subjects << subject.Code;
  }
  // Insert does not add to records_, so a subject listed twice would not be found the second time
  // and would be inserted again.
  subjects.removeDuplicates();
  result_.Protocol << "Kontrola na KLP: ma plan (" + query_.Plan + ")"
                   << "KLP v doporucenem pruchodu:" << subjects;
  return subjects;
}

void ClausuraRun::Store(const QString& subject, const ConditionDates& dates, const QDate& firstDeadline) {
  QStringList& protocol = result_.Protocol;
  const ConditionRecord* record = Find("KLP", &ConditionRecord::Subject, subject);
  if (!record) {
    protocol << "* zapisuji podminku pro splneni KLP:" + subject;
    if (Find("KLP", &ConditionRecord::FormerSubject, subject)) {
      protocol << "     * podminka pro splneni KLP jiz drive zapsana, pak ale rucne zmenen predmet - nezapisuji znovu";
    } else {
      Insert({ .Subject = subject, .Type = "KLP", .Dates = dates }, firstDeadline);
    }
    return;
  }
  protocol << "* KLP " + subject + " - uz ma zapsanou lhutu pro splneni";
  // This test must come first: HasDates is false for dates set by hand too, and such a row would
  // fall into the update below.
  if (record->DatesByHand) {
    protocol << "* KLP " + subject + " - nalezeny zmeny, neupraveno, terminy byly totiz rucne upraveny";
  } else if (!record->HasDates(dates)) {
    protocol << "* KLP " + subject + " - doslo ke zmenam, upravuji lhutu pro splneni";
    Update(*record, dates);
  }
}

}  // namespace

StateExamConditions CheckKlpConditions(const StateExamConditionsQuery& query) {
  return ClausuraRun(query).Run("Zápis KLP");
}
