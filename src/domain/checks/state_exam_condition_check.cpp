/*
 * Recomputes the records that state when a study met the conditions for its state examinations.
 * Recompute first loads the working set, on which Evaluate depends, and then fills subjects_ in
 * one of two ways: from the plan and the latest entry into a year of study, or from a run of the
 * obligations check. Store then writes everything together: the flag in STUDIUM, a new or
 * corrected record for each subject found, and the removal of records whose subject is no longer
 * among them. Messages and protocol are gathered in result_ along the way.
 */
#include "domain/checks/state_exam_condition_check.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/condition_records.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/obligations_run.h"
#include "domain/rules/state_exam_deadline.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

struct YearEntry {  // into the year of study 1, 2 or 5, at whose end the school year's state examinations are taken
  int YearOfStudy = 0, Year = 0;
  QDate Date = {};
};

// Walks the history by date and then the present state of the study, since 'H' sorts before 'S'.
// Names of columns come from the first select, so SROC is read as HROC. Without a matching row
// Year stays 0, which the caller tests.
YearEntry FindLatestEntry(int study) {
  const QString sql = R"(
    select 'H' SOURCE, HROC, HSKR, HDATUM, HPODTYP, HID
      from PLATNA_HISTORIE
     where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S'
    union all
    select 'S', SROC, SSKR, SDSTAV, SSTAV, 0 from STUDIUM where SIDENT = :STUDY
    order by 1, 4, 6)";
  YearEntry entry;
  for (Dataset& row : Rows(sql, { { "STUDY", study } }, "Chyba dotazu na rok zápisu do 1., 2., 5. ročníku")) {
    const int year = row["HROC"].Text().toInt();
    // An entry replaces the one found so far if its year of study is higher, or if it is the same
    // year with 'O'. Year 1 in 2019, year 2 in 2020 and year 2 with 'O' in 2021 give 2 and 2021; a
    // plain second row for year 2 changes nothing.
    const bool repeated = year == entry.YearOfStudy && row["HPODTYP"].Text() == "O";
    if ((year == 1 || year == 2 || year == 5) && (year > entry.YearOfStudy || repeated))
      entry = { year, row["HSKR"].Text().toInt(), row["HDATUM"].AsDay() };
  }
  return entry;
}

// The length is tested first, so that a longer type containing one of these characters does not
// pass.
bool IsStateExam(const PlanSubject& subject) { return subject.Type.size() == 1 && IsOneOf(subject.Type, "D123"); }

// One object serves one run: subjects_ and inserted_ are filled and not cleared again.
// LoadWorkingSet sets year_ and fulfilled_, and has to come before Evaluate.
class StateExamRun : public ConditionRun {
 public:
  using ConditionRun::ConditionRun;

 private:
  QChar Recompute() override;
  void Tell(const QString& text);
  void LoadWorkingSet(int year);
  Obligation Evaluate(const QString& subject);
  bool FindBySchoolYear();
  QDate WhenIndividualPlanWasFulfilled(const YearEntry& entry);
  void FindByChecks();
  bool IsEnrolled(const QString& subject) const;
  void Store();
  ConditionDates DatesOf(const StateExamSubject& subject, bool fulfilled, const ConditionRecord* record) const;
  void StoreSubject(const StateExamSubject& subject);
  void Correct(const QString& subject, const ConditionRecord& record, const ConditionDates& dates, bool fulfilled);

  const int months_ = GetFacultyParams(query_.Faculty).pmMesiceSZ;
  // Holds for one faculty, given in the settings, and there for studies outside the credit system.
  // It decides how subjects are found, whether the flag in STUDIUM is written and where the
  // deadlines come from.
  const bool bySchoolYear_ = SameCode(Settings().OrgFac08, query_.Faculty) && query_.CreditFlag == "N";
  int year_ = 0;
  ExamLines fulfilled_;
  std::vector<StateExamSubject> subjects_;
  StateExamDeadline termOfYear_;  // by school year, all subjects have the same
  bool mayTakeLast_ = false;
  // Codes written in this run, by which StoreSubject recognises a subject that comes up a second
  // time.
  QStringList inserted_;
};

void StateExamRun::Tell(const QString& text) {
  result_.Messages << text;
  result_.Protocol << text;
  Log(text);
}

// The marks of state examinations are updated before the records are read, so that the working set
// contains them. A failure there ends the run before any condition is stored.
void StateExamRun::LoadWorkingSet(int year) {
  year_ = year;
  QString error;
  if (!UpdateStateExamFulfilment({ query_.Study, year, query_.LogFile, query_.LogSuffix }, error)) throw Error(error);
  fulfilled_ = LoadExamRecordLines({ .Study = query_.Study });
}

Obligation StateExamRun::Evaluate(const QString& subject) {
  return EvaluateSubjectOrGroup({ .Code = subject, .Year = year_, .Study = query_.Study, .UseInterchangeable = true },
                                fulfilled_);
}

QChar StateExamRun::Recompute() {
  // Taken before the first statement, so that RequireNoFailureSince also notices failures during
  // loading and checking, not just those of Store.
  const int failures = MainSession().Failures();
  LoadWorkingSet(query_.AcademicYear);
  // Stands after LoadWorkingSet, so the marks of an ended study are still updated, while its
  // conditions are left alone.
  if (AtUniversity() && IsEnded(query_.State)) {
    Tell("Student absolvoval či zanechal, splnění podmínek SZ se nepřepočítává");
    return 'K';
  }
  if (!bySchoolYear_) {
    FindByChecks();
  } else if (!FindBySchoolYear()) {
    return 'E';
  }
  // The test for failures belongs inside the block, after Store and before the joint write is
  // finished.
  WriteTogether([&] {
    Store();
    RequireNoFailureSince(failures);
  });
  return 'K';
}

// Returns false when no entry into a year was found, and Recompute then stores nothing. Otherwise
// all subjects get the same date and the same term.
bool StateExamRun::FindBySchoolYear() {
  const YearEntry entry = FindLatestEntry(query_.Study);
  result_.Protocol << QString("Akad.rok: %1, rocnik: %2, datum: ").arg(entry.Year).arg(entry.YearOfStudy) +
                          DateToText(entry.Date);
  if (entry.Year == 0) {
    Tell("Nenalezen rok zápisu, datum zápisu nebo ročník pro nekreditní SZ PF");
    return false;
  }
  // The latest entry may lie in another year than the query asks about, so the working set is
  // loaded again for that year.
  LoadWorkingSet(entry.Year);
  QStringList codes;
  CatalogueReader catalogue;
  for (const PlanSubject& subject : catalogue.PlanSubjects(query_.Plan, year_)) {
    const int year = subject.YearOfStudy.toInt();
    // A subject with no number as its year of study gives 0 and belongs to every year.
    if (IsStateExam(subject) && (year == 0 || year == entry.YearOfStudy)) codes << subject.Code;
  }
  // This still counts as success: Store goes on with no subjects and removes the records that have
  // no type.
  if (codes.isEmpty()) {
    result_.Messages << "V plánu " + query_.Plan + " nebyly nalezeny předměty typu SZ pro rok " +
                            QString::number(year_);
    return true;
  }

  const QString individualPlans = R"(
    select (select count(*) from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'I' and HSKR >= :YEAR)
           + (select count(*) from STUDIUM where SIDENT = :STUDY and SISP is not null and SSKR >= :YEAR)
      from DUAL)";
  const QVariantMap values{ { "STUDY", query_.Study }, { "YEAR", QString::number(year_) } };
  const bool individual = Value(individualPlans, values, "Chyba dotazu na ISP").toInt() > 0;
  // An ordinary study meets the conditions by its entry. With an individual plan the date may be
  // null, and StoreSubject then reports the subject instead of writing it.
  const QDate met = individual ? WhenIndividualPlanWasFulfilled(entry) : entry.Date;
  termOfYear_ = ComputeStateExamDeadlineByYear({ query_.Study, months_, met, individual });
  codes.removeDuplicates();
  for (const QString& code : codes) subjects_.push_back({ .Code = code, .Met = met.startOfDay() });
  return true;
}

// Null while a subject up to the year of study is not fulfilled.
QDate StateExamRun::WhenIndividualPlanWasFulfilled(const YearEntry& entry) {
  QDate latest;
  CatalogueReader catalogue;
  for (const PlanSubject& subject : catalogue.PlanSubjects(query_.Plan, year_)) {
    // After an entry into year 2, a subject of year 3 is not asked for. After an entry into year 5
    // no year is too late.
    const bool later = entry.YearOfStudy < 5 && subject.YearOfStudy.toInt() > entry.YearOfStudy;
    if (!IsOneOf(subject.Block, "AB") || subject.Interchangeable || IsStateExam(subject) || later) continue;
    const Obligation found = Evaluate(subject.Code);
    for (const ObligationDetail& detail : found.Details) result_.Messages << detail.Text;
    if (!found.Fulfilled) return {};
    // A null date is less than a valid one, so the first dated subject replaces it. If none has a
    // date, the date of entry is used.
    latest = std::max(latest, found.Day());
  }
  return latest.isValid() ? latest : entry.Date;
}

void StateExamRun::FindByChecks() {
  const CheckedStudy stored = LoadCheckedStudy(query_.Study);
  // The query overrides what is stored; only the year of admission and the financing are taken
  // from the database.
  const CheckedStudy study{ .Id = query_.Study,
                            .Faculty = query_.Faculty,
                            .Plan = query_.Plan,
                            .DiplomaField = query_.DiplomaField,
                            .AdmissionYear = stored.AdmissionYear,
                            .Financing = stored.Financing,
                            .Kind = query_.Kind.isEmpty() ? QChar() : query_.Kind[0],
                            .State = query_.State.isEmpty() ? QChar() : query_.State[0],
                            .CreditStudy = query_.CreditFlag == "A",
                            .YearOfStudy = query_.YearOfStudy };
  const Obligations check =
      RunObligationsCheck({ .Study = study, .Plan = query_.Plan, .Term = kAllStateExamTerms, .Year = year_ });
  result_.Protocol << check.Lines.Czech;
  result_.EnglishLines = check.Lines.English;
  // No verdict means that the check itself failed. Throwing here keeps Store from treating an
  // incomplete list of subjects as the whole and deleting records.
  if (!check.Verdict) throw Error(check.Failure);
  subjects_ = check.StateExamSubjects;
  mayTakeLast_ = check.Verdict == '+';
}

// Asks for an examination that is enrolled and marked as not fulfilled; a row with an empty mark
// is not counted.
bool StateExamRun::IsEnrolled(const QString& subject) const {
  return Value("select count(*) from ZKOUS where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZSPLCELK = 'N'",
               { { "STUDY", query_.Study }, { "SUBJECT", subject } }, "Chyba dotazu na zapsané SZ")
             .toInt() > 0;
}

void StateExamRun::Store() {
  // Without a plan there is nothing to compute, and what the office has allowed a doctoral student stays.
  const bool allowedByOffice = query_.Kind == "D" && query_.Plan.isEmpty();
  if (!bySchoolYear_ && !allowedByOffice) {
    // An empty flag is read as 'X', which differs from both 'A' and 'N', so it is filled in, while
    // a row that already has the right value is not touched.
    Change("update STUDIUM set SSMIPOSLSZ = :MAY where SIDENT = :STUDY and nvl(SSMIPOSLSZ, 'X') <> :MAY",
           { { "STUDY", query_.Study }, { "MAY", mayTakeLast_ ? "A" : "N" } },
           "Chyba nastavení položky STUDIUM.sSmiPoslSZ");
  }
  if (subjects_.empty()) {
    Tell("Student nemá žádné SZ k zapsání");
  } else {
    result_.Protocol << "Počet SZ se splněnými podmínkami k zapsání: " + QString::number(subjects_.size());
  }
  for (const StateExamSubject& subject : subjects_) StoreSubject(subject);
  for (const ConditionRecord& record : records_) {
    // Records with a type, such as "RUC", are kept even if their subject was not found.
    if (!record.Type.isEmpty() || std::ranges::count(subjects_, record.Subject, &StateExamSubject::Code) > 0) continue;
    if (!Delete(record, "Chyba delete ze SZZKOUS")) continue;
    result_.Protocol << "* smazány podmínky pro splnění SZ pro předmět " + record.Subject;
    if (IsEnrolled(record.Subject))
      result_.Messages << "Podmínky pro státnici " + record.Subject + " už nejsou splněné, student ji má dál zapsanou.";
  }
}

// Gives the date when the conditions were met, and adds the start and end of the term only if the
// subject itself is fulfilled. At the university, an unpassed record without an end gets no term
// once the cutoff date has passed. A cutoff that cannot be read as a date has no effect.
ConditionDates StateExamRun::DatesOf(const StateExamSubject& subject, bool fulfilled,
                                     const ConditionRecord* record) const {
  const QDate met = subject.Met.date();
  if (!fulfilled) return { met };
  const bool open = record && !record->Passed && record->Dates.To.isNull() && !IsEnded(query_.State);
  QDate cutoff;
  if (open && AtUniversity() && TryTextToDate(Settings().StateExamDeadlineCutoff, cutoff) && Clock().date() > cutoff)
    return { met };
  const StateExamDeadline term =
      bySchoolYear_ ? termOfYear_
                    : ComputeStateExamDeadline({ .Study = query_.Study, .Months = months_, .ConditionsMet = met });
  return { met, term.Start, term.End };
}

void StateExamRun::StoreSubject(const StateExamSubject& subject) {
  const QString& code = subject.Code;
  QStringList& protocol = result_.Protocol;
  // Looked for under the former code as well, so that a manual record still protects its subject
  // after the code was changed.
  if (Find("RUC", &ConditionRecord::Subject, code) || Find("RUC", &ConditionRecord::FormerSubject, code)) {
    const QString record = "Záznam o plnění podmínek pro státnici " + code;
    result_.Messages << record + " je zadán ručně, nebude nijak automaticky upravován.";
    protocol << "     * " + record + " je zadány ručně, nebude nijak automaticky upravován";
    return;
  }
  // Nothing is written without a date. As the code is still in subjects_, Store does not delete an
  // existing record for it either.
  if (subject.Met.isNull()) {
    result_.Messages
        << "U státnice " + code +
               " nebylo možné zjistit datum splnění podmínek nebo jde o ISP na PF a student nemá splněny všechny povinnosti.";
    Log(result_.Messages.last());
    return;
  }

  const bool fulfilled = Evaluate(code).Fulfilled, again = inserted_.contains(code);
  const ConditionRecord* record = Find({}, &ConditionRecord::Subject, code);
  // A record whose subject was changed by hand is found by its former code, and is corrected
  // rather than inserted a second time.
  if (!record) record = Find({}, &ConditionRecord::FormerSubject, code);
  const ConditionDates dates = DatesOf(subject, fulfilled, record);
  protocol << code + " (" + DateToText(dates.Met) + ")";
  if (!fulfilled) {
    // Extends the line added just above, so nothing may be added to the protocol in between.
    protocol.last() += ": záznam o splnění podmínek zatím neexistuje";
  } else if (again) {
    protocol.last() += ": " + DateToText(dates.From) + "-" + DateToText(dates.To);
  }

  if (record) {
    Correct(code, *record, dates, fulfilled);
  } else if (again) {
    protocol << "     * CHYBA: opakovaný pokus o zápis záznamu o splnění podmínek (pro splnění SZ)!!";
  } else {
    protocol << "     * záznam podmínek (pro splnění SZ) neexistoval";
    // At the university a new record starts with the date of the conditions alone; elsewhere it
    // also gets the term.
    Insert({ .Subject = code, .Dates = AtUniversity() ? ConditionDates{ dates.Met } : dates });
    inserted_ << code;
    result_.Messages << "Zapsán záznam o splnění podmínek pro státnici " + code;
    protocol << "     * záznam o splnění podmínek pro státnici " + code + " byl zapsán";
  }
}

// The order of the tests matters: equal dates need no write whoever entered them, dates entered by
// hand are reported but kept, and only what remains is updated.
void StateExamRun::Correct(const QString& subject, const ConditionRecord& record, const ConditionDates& dates,
                           bool fulfilled) {
  QStringList& protocol = result_.Protocol;
  if (record.Subject == subject) {
    protocol << "     * záznam o splnění podmínek (pro splnění SZ) už existuje - kontrola zápisu";
  } else {
    protocol << "     * ručně změněn předmet na " + record.Subject + " - kontrola podmínek (pro splnění SZ)";
  }
  if (record.HasDates(dates)) {
    protocol << (fulfilled ? "     * státnice je již splněna, údaje se nepřepočítávají" : "     * nic se nezměnilo");
  } else if (record.DatesByHand) {
    protocol << "     * nalezeny rozdíly, ale kvůli ručním změnám dat neupraveno";
    result_.Messages << "Vznik a podmínky pro splnění státnice " + subject +
                            " nebyly upraveny, protože má vznik ručně zadaný.";
  } else {
    if (fulfilled) protocol << "     * státnice je již splněna, změnilo se datum vzniku";
    Update(record, dates);
    result_.Messages << "Upraveny podmínky pro splnění SZ " + subject;
    protocol << "     * upraveny podmínky pro splnění SZ " + subject;
  }
}

}  // namespace

StateExamConditions RecomputeStateExamConditions(const StateExamConditionsQuery& query) {
  return StateExamRun(query).Run("Kontrola plnění S");
}
