// The dates of a study's state: what must hold between them, the enrolment, the academic year and the history.
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/state_exam_deadline.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_history.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/study_state_checks.h"
#include "shell/message_window.h"

namespace {
// What every rule below looks at.
struct Dates {
  // A reference to the caller's request: this struct must not outlive it. CheckStudyStateDates
  // keeps it as a local, so that holds.
  const StudyStateDates& Asked;
  // First character of the state's code, or a blank when no state is given. The blank equals none
  // of the letters tested below.
  const QChar State;
  // Read once, so that the rules compare the same day. It may be null, which sorts before every
  // valid day in Qt.
  const QDate Since;
  const CheckedItem SinceItem, UntilItem;
};
}  // namespace

static bool FitsEnrolment(const Dates& dates) {
  const StudyStateDates& asked = dates.Asked;
  if (dates.State == 'Z' && dates.Since == asked.Enrolled && IsDegreeOrRigorous(asked.Kind))
    return Refuse(dates.SinceItem, "Datum zanechání musí být větší než datum zápisu do studijního programu");
  if (dates.State == 'X' && dates.Since != asked.Enrolled)
    return Refuse(
        dates.SinceItem,
        "\"Přijat ke studiu\" je určeno pouze pro první studijni stav. \r\nDatum od kdy platí musí být stejné jako datum zápisu do studijního programu");
  // An untouched start is not compared, so a stored state that begins before the enrolment does
  // not fail here. The two tests above apply even to an untouched date.
  if (!IsModified(asked.Since) || dates.Since >= asked.Enrolled) return true;
  return Refuse(dates.SinceItem,
                "\"Datum od kdy platí studijní stav\" nesmí být menší než \"Datum zápisu do studijního programu\"");
}

// Who was left out by the advance is entered by hand. With the day of the former year that would be lost to the
// history.
static bool BeginsYear(const Dates& dates) {
  const StudyStateDates& asked = dates.Asked;
  const QString& before = asked.Before.Year;
  // Years are compared as text, which orders them rightly while they have the same number of
  // digits: "2023" > "2022".
  return !asked.NextState && !asked.NewStudy && !before.isEmpty() && asked.Year > before && IsStudying(dates.State);
}

// Doubts end in a question, not in a refusal: the user may confirm a day outside the year. An
// untouched date is looked at again just when BeginsYear says that the study moved to a later
// year.
static bool FitsAcademicYear(const Dates& dates) {
  const StudyStateDates& asked = dates.Asked;
  // With an error list there is nobody to ask, so bulk work skips this rule.
  if ((!IsModified(asked.Since) && !BeginsYear(dates)) || asked.Errors) return true;
  QString doubt = "Nelze zjistit, zda datum patří do akad. roku";
  // Without the semester events the first text of the doubt stays and the user is asked all the
  // same.
  if (CheckSemesterEvents(asked.Year.toInt(), asked.Faculty)) {
    const auto day = [&](const char* column, const char* semester) {
      return GetCalendarDate({ .Column = column,
                               .Event = "AKADSEM",
                               .Year = asked.Year.toInt(),
                               .Faculty = asked.Faculty,
                               .Condition = { QString("SEM = '%1'").arg(semester) } })
          .value_or(QDate());
    };
    // Both ends belong to the year, from OD of semester 1 to DDO of semester 2. A missing end is a
    // null day, so a valid start fails the test and leads to the question.
    if (dates.Since >= day("OD", "1") && dates.Since <= day("DDO", "2")) return true;
    doubt = "Datum od kdy platí stud. stav (" + DateToText(dates.Since) + ") neodpovídá zadanému akademickému roku.";
  }
  return Ask(dates.SinceItem, doubt + "\r\nOpravdu chcete zadat toto datum");
}

// Catches a state that was changed while its start stayed as it was.
static bool MovesWithState(const Dates& dates) {
  const StudyStateDates& asked = dates.Asked;
  const QString was = asked.Before.State.trimmed();
  // Nothing to compare for a new study, a next state, a moved date or an unchanged state. A former
  // state that is empty, N or X may hand its day on to the new one.
  if (asked.NewStudy || asked.NextState || dates.Since != asked.Before.Since || was.isEmpty() || was == "N" ||
      was == "X" || was == dates.State)
    return true;
  // Begins in lower case to fit inside the question; the refusal below replaces the first letter
  // with a capital.
  const QString date = "datum od kdy platí akt. stud. stav (" + DateToText(dates.Since) + ") ";
  if (!asked.Errors) return Ask(dates.SinceItem, "Opravdu zůstalo " + date + "stejné i po změně stud. stavu");
  // In bulk work other kinds of study pass without a message.
  return !IsDegreeOrRigorous(asked.Kind) ||
         Refuse(dates.SinceItem, "D" + date.mid(1) + "nemůže zůstat stejné i po změně stud. stavu");
}

// Whether an end is demanded, forbidden or optional depends on the state: P and V need one, A and
// Z must have none, and for the others it just has to fit the start.
static bool EndsRight(const Dates& dates) {
  const StudyStateDates& asked = dates.Asked;
  if (EnteredText(asked.Until).isEmpty()) {
    if (dates.State != 'P' && dates.State != 'V') return true;
    return Refuse(dates.UntilItem,
                  QString(asked.Errors ? "Nevyplněno" : "Vyplňte") + " datum do kdy platí studijní stav");
  }
  if (dates.State == 'A' || dates.State == 'Z') {
    const QString fault = "U stud. stavu Absolvoval nebo Zanechal se\r\n\"Datum do kdy platí stud. stav\" nevyplňuje.";
    if (asked.Errors) return Refuse(dates.UntilItem, fault);
    if (!Ask(dates.UntilItem, fault + "\r\nMám ho smazat")) return false;
    // After a yes the entry is emptied and the check passes, with no end left to compare. After a
    // no the entry stays and the check fails.
    ClearEntry(asked.Until);
    return true;
  }
  return CheckDateOrder({ .Control = asked.Since,
                          .Label = asked.Errors ? "Datum do kdy platí studijní stav" : "",
                          .Errors = asked.Errors },
                        asked.Until);
}

static bool FollowsHistory(const Dates& dates) {
  const StudyStateDates& asked = dates.Asked;
  // An unchanged start is not compared with the history, nor is an empty one.
  if (asked.NewStudy || dates.Since.isNull() || dates.Since == asked.Before.Since) return true;
  Query latest;
  // An aggregate without grouping returns one row even for a study without history, so no test for
  // an empty result is needed before LATEST is read.
  latest.SetSql(
      R"(
        select max(HDATUM) LATEST
          from PLATNA_HISTORIE
         where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S')");
  latest.Params["STUDY"].Value = asked.Study;
  try {
    latest.Open();
  } catch (const Error& error) {
    return Refuse(dates.SinceItem, "Nepodařilo se zjistit datum z průběhu studia: " + error.Text);
  }
  // The same day is refused too: with 1.2.2023 as the latest in the history, the first day that
  // passes is 2.2.2023.
  return dates.Since > latest["LATEST"].AsDay() ||
         Refuse(dates.SinceItem,
                "Datum od kdy platí studijní stav musí být větší než nejvyšší datum u stud. stavu v průběhu studia");
}

// Sets parenthood to the record that covers the interruption, or to 0 when there is none. When the
// rule does not apply, the caller's value is left as it was.
static bool FitsParenthood(const Dates& dates, int& parenthood) {
  const StudyStateDates& asked = dates.Asked;
  const QDate until = EnteredDate(asked.Until).date();
  if (!IsParenthoodInterruption(asked.State, asked.InterruptionReason) || until.isNull()) return true;
  const ParenthoodRecord record =
      CheckParenthoodRecord({ .Person = asked.Person,
                              .Start = dates.Since,
                              .End = until,
                              .Entered = "studijní stav \"Přerušeno z důvodu rodičovství\"" });
  parenthood = record.Id;
  // CheckParenthoodRecord fills Message whenever Id is 0, so a refusal has its text.
  return record.Id || Refuse(dates.SinceItem, record.Message);
}

static bool ReasonWasValid(const Dates& dates) {
  const QString reason = dates.Asked.InterruptionReason.left(1),
                date = "\"Datum od kdy stud. stav\" může u zvoleného důvodu začínat ";
  if (dates.State != 'P' || dates.Since.isNull()) return true;
  // Reasons are told apart by their first letter. Both S and Z begin on 1.4.2013 at the earliest,
  // but S also has a last day: from 1.10.2017 it is refused while Z still passes.
  if ((reason == "S" || reason == "Z") && dates.Since < QDate(2013, 4, 1))
    return Refuse(dates.SinceItem, date + "nejdříve 1.4.2013");
  return reason != "S" || dates.Since <= QDate(2017, 9, 30) || Refuse(dates.SinceItem, date + "nejpozději 30.9.2017");
}

// A notice that lets the change pass. It comes when the reason differs from the former one, so
// saving the same interruption again does not repeat it.
static bool TellUncountedInterruption(const Dates& dates) {
  const QString& reason = dates.Asked.InterruptionReason;
  // The test for an empty reason must stay before reason[0].
  if (dates.State != 'P' || reason.isEmpty() || reason == dates.Asked.Before.InterruptionReason ||
      !QString("2MSUZ").contains(reason[0]))
    return true;
  Tell(
      dates.SinceItem,
      QString(dates.Asked.Errors ? "Upozornění: " : "") +
          "Doba přerušení studia z Vámi zvoleného důvodu se\r\nnezapočítává do celkové doby přerušení studia\r\nani do maximální doby studia.");
  return true;
}

// The rules run in this order and stop at the first that fails, so one call gives at most one
// refusal. The notice stands last, to appear after everything else has passed. EndsRight may empty
// the end control, which FitsParenthood reads afresh.
bool CheckStudyStateDates(const StudyStateDates& asked, int& parenthood) {
  const Dates dates{ .Asked = asked,
                     .State = asked.State.isEmpty() ? QChar(' ') : asked.State[0],
                     .Since = EnteredDate(asked.Since).date(),
                     .SinceItem = { .Control = asked.Since, .Errors = asked.Errors },
                     .UntilItem = { .Control = asked.Until, .Errors = asked.Errors } };
  return FitsEnrolment(dates) && FitsAcademicYear(dates) && MovesWithState(dates) && EndsRight(dates) &&
         FollowsHistory(dates) && FitsParenthood(dates, parenthood) && ReasonWasValid(dates) &&
         TellUncountedInterruption(dates);
}

// One valid record must cover the whole period; neighbouring records are not joined. Records for
// January to June and July to December do not cover May to August.
ParenthoodRecord CheckParenthoodRecord(const ParenthoodDates& period) {
  Query records;
  records.SetSql(
      R"(
        select RID
          from OSOBA2RODIC
         where ROIDENT = :PERSON and PLATNY = 'A' and RODOD <= :PERIOD_START and RODDO >= :PERIOD_END
         order by RID)");
  records.Params["PERSON"].Value = period.Person;
  records.Params["PERIOD_START"].Value = period.Start;
  records.Params["PERIOD_END"].Value = period.End;
  try {
    records.Open();
  } catch (const Error& error) {
    // Id stays 0, so for the caller a failed query refuses just as a missing record does.
    return { .Message = "Nepodařilo se ověřit evidenci uznané doby rodičovství: " + error.Text };
  }
  // When several records cover the period, the order by RID makes the lowest one the answer.
  if (!records.Empty()) return { .Id = records["RID"].AsInt() };
  return { .Message = "Nelze zadat " + period.Entered +
                      ", neboť není evidován odpovídající záznam v evidenci uznané doby rodičovství" };
}
