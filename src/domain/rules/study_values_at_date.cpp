/*
 * Reconstructs what held for a study on a given day, in a year of study or in a month. The row of
 * the study answers for days since its last change, and the history for earlier ones. Two small
 * lists carry most of the work: the years of study with their first days, and the states with the
 * days they began, each joined from history, present and planned values. From the states come the
 * months without study and the interruptions that push a deadline back. Database errors mostly
 * pass through to the caller; a few functions catch them and return an empty or default answer.
 */
#include "domain/rules/study_values_at_date.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/rules/day_ranges.h"
#include "domain/rules/person_studies.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_history.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static void ShowUnlessBatch(const QString& text) {
  // In program K no window opens; the functions that use this also hand the text back to their
  // caller.
  if (RunningProgram != 'K') ShowMsg(text);
}

namespace {
struct FormerValue {
  QString Condition = {}, Column = "HINFO";
  bool Whole = false;  // else its first letter
};
}  // namespace
// A row tells what held from its day until the next one; before the first one there is only that.
static QString ValueFromHistory(int study, const QDate& date, const FormerValue& former, const QString& otherwise) {
  QString value = otherwise;
  Query history;
  OpenStudyHistory(history, study, former.Condition);
  for (; !history.Eof(); history.Next()) {
    // Row 0 is taken whatever its day, because nothing older is known; a later row counts only if
    // dated before the day asked about. If there are no rows, the value never changed and the
    // caller's `otherwise` stands.
    if (history.Row() > 0 && history["HDATUM"].AsDay() >= date) break;
    value = history[former.Column].Text();
    if (!former.Whole) value = value.left(1);
  }
  return value;
}

static QString PlanFromHistory(int study, const QDate& date) {
  Query history;
  for (OpenStudyHistory(history, study, "HTYP = 'I'"); !history.Eof(); history.Next()) {
    const QDate until = DateOf(history["HINFO"].Text());
    // Both days belong to the plan, and a plan without an end lasts on. The first row that covers
    // the day wins.
    if (history["HDATUM"].AsDay() <= date && (until.isNull() || until >= date)) return history["HPODTYP"].Text();
  }
  return {};
}

namespace {
struct YearOfStudy {
  QString Year;
  QDate Start;
};
}  // namespace
// In the order of the years; also the present one and the one that is planned.
static std::vector<YearOfStudy> YearsOfStudy(int study) {
  Query query;
  // Grouping by year with the earliest day makes a repeated or interrupted year begin where it
  // first began. The padding sorts the text as numbers: "09" comes before "10", where "9" would
  // come after it.
  query.Sql = { "select HROC, min(HDATUM) HDATUM from (",
                " select HROC, HDATUM from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S'",
                " union all select SROC, SDSTAV from STUDIUM where SIDENT = :STUDY",
                " union all select SNROC, SDNSTAV from STUDIUM where SIDENT = :STUDY and SDNSTAV is not null)",
                " where HROC is not null group by HROC order by lpad(HROC, 2, '0')" };
  query.Params["STUDY"].Value = study;
  std::vector<YearOfStudy> years;
  for (query.Open(); !query.Eof(); query.Next()) years.push_back({ query["HROC"].Text(), query["HDATUM"].AsDay() });
  return years;
}

static QString YearOfStudyAt(int study, const QDate& date) {
  QString year;
  for (const YearOfStudy& each : YearsOfStudy(study)) {
    // Stopping here relies on the first days rising with the years. A day before the first of them
    // gives an empty text.
    if (each.Start > date) break;
    year = each.Year;
  }
  return year;
}

QString GetStudyValueAtDate(int study, StudyValue what, const QDate& date) {
  if (what == StudyValue::YearOfStudy) return YearOfStudyAt(study, date);
  if (what == StudyValue::SameYearAsYearBefore) {
    // The same year of study twelve months earlier means no progress, but an interruption on the
    // day asked about gives "0".
    const bool same = YearOfStudyAt(study, date) == YearOfStudyAt(study, date.addMonths(-12));
    return same && GetStudyValueAtDate(study, StudyValue::State, date) != "P" ? "1" : "0";
  }

  Query row;
  row.SetSql(
      R"(
        select SSTAV, SDSTAV, SDOSTAV, SDSTUPR, SISP, SDISP, SFST, SDDRUHFST, SFINANCE, SDFINANCE, SSTAZ, SDADR,
               SKROK, SDRUH
          from STUD
         where SIDENT = :STUDY)");
  row.Params["STUDY"].Value = study;
  row.Open();
  if (row.Empty()) return {};
  // Answered before the test of the enrolment day, so the other values are empty for earlier days
  // while a plan is still looked up.
  if (what == StudyValue::IndividualPlan) {
    const bool present = !row["SISP"].IsNull() && date >= row["SDISP"].AsDay();
    return present ? row["SISP"].Text() : PlanFromHistory(study, date);
  }
  if (date < row["SDSTUPR"].AsDay()) return {};

  const QString state = row["SSTAV"].Text();
  // Without an SDOSTAV stateLasts is false, since a null date compares lower; the stay below
  // therefore asks for the null first.
  const bool presentState = date >= row["SDSTAV"].AsDay(), stateLasts = date <= row["SDOSTAV"].AsDay();
  switch (what) {
    case StudyValue::Form:
      if (!row["SDDRUHFST"].IsNull() && date >= row["SDDRUHFST"].AsDay()) return row["SFST"].Text();
      // The present form is the fallback: without a row of history it never changed.
      return ValueFromHistory(study, date, { "HTYP = 'M' and HPODTYP = 'F'" }, row["SFST"].Text());
    case StudyValue::Financing:
      // During a stay abroad the financing is read from SSTAZ instead of SFINANCE.
      if (!row["SDFINANCE"].IsNull() && date >= row["SDFINANCE"].AsDay())
        return row[state == "V" ? "SSTAZ" : "SFINANCE"].Text();
      return ValueFromHistory(study, date, { "HTYP = 'M' and HPODTYP = 'N'" }, row["SFINANCE"].Text());
    case StudyValue::Step:
      // A null SDADR compares lower than the day, so the present step answers at once; the form
      // and the financing go to the history in that case.
      if (date >= row["SDADR"].AsDay()) return row["SKROK"].Text();
      return ValueFromHistory(study, date, { "HTYP = 'Z' and HPODTYP = 'K'" }, row["SKROK"].Text());
    case StudyValue::Kind:
      // Kind and form share one day of change, SDDRUHFST, but have their own rows in the history.
      if (date >= row["SDDRUHFST"].AsDay()) return row["SDRUH"].Text();
      return ValueFromHistory(study, date, { "HTYP = 'N' and HPODTYP = 'D'" }, row["SDRUH"].Text());
    case StudyValue::State:
      if (!presentState) return ValueFromHistory(study, date, { "HTYP = 'S'", "HPODTYP" }, state);
      // P, U and V hold up to their end, and after it the answer is empty; other letters hold on
      // regardless of it.
      return QString("PUV").contains(state) && !stateLasts ? QString() : state;
    default:  // the stay
      if (presentState) return row["SDOSTAV"].IsNull() || stateLasts ? row["SSTAZ"].Text() : QString();
      const bool sinceEnrolment = row["SDSTAV"].AsDay() == row["SDSTUPR"].AsDay();
      return ValueFromHistory(study, date, { "HTYP = 'S' and HPODTYP = 'V'", "HINFO", true },
                              sinceEnrolment ? row["SSTAZ"].Text() : QString());
  }
}

// Gives "Is" when the plan in the row of the study overlaps the year, "Ih" when one in the history
// does, and an empty text for none. If the limits of the year are unclear, the text of the error
// is returned in place of a result.
static QString IndividualPlanInYear(int study, int yearOfStudy) {
  QDate start, end;
  for (const YearOfStudy& year : YearsOfStudy(study)) {
    if (start.isValid() && year.Year.toInt() != yearOfStudy) {
      // The year ends the day before the next one begins: a next year from 1 October 2021 gives 30
      // September 2021. The last known year has no successor, so its end stays null and is
      // reported below.
      end = year.Start.addDays(-1);
      break;
    }
    if (year.Year.toInt() == yearOfStudy) start = year.Start;
  }
  const QString unclear =
      QString(start.isNull() ? "Chyba: zacatek useku=0*" : "") + (end.isNull() ? "Chyba: konec useku=0" : "");
  if (!unclear.isEmpty()) return unclear;

  Query row;
  row.SetSql("select SISP, SDISP, SDOISP from STUDIUM where SIDENT = :STUDY");
  row.Params["STUDY"].Value = study;
  row.Open();
  const QDate planUntil = row["SDOISP"].AsDay();
  // Two periods overlap if each begins no later than the other ends; a plan without an end reaches
  // over everything after its start.
  if (!row["SISP"].IsNull() && end >= row["SDISP"].AsDay() && (planUntil.isNull() || start <= planUntil)) return "Is";
  Query history;
  for (OpenStudyHistory(history, study, "HTYP = 'I' and HINFO is not null"); !history.Eof(); history.Next()) {
    const QDate until = DateOf(history["HINFO"].Text());
    if (until >= start && history["HDATUM"].AsDay() <= end) return "Ih";
  }
  return {};
}

// Of the history rows of one year of study, Repeated gives the latest academic year with O, Spread
// gives "R", and the remaining question gives "D" for a year that took two or more academic years
// with neither O nor R.
QString GetYearOfStudyInfo(int study, YearOfStudyFact what, int yearOfStudy) {
  if (yearOfStudy <= 0) return {};
  if (what == YearOfStudyFact::IndividualPlan) return IndividualPlanInYear(study, yearOfStudy);

  Query history;
  OpenStudyHistory(history, study, { "HTYP = 'S' and HROC = :YEAR_OF_STUDY", { { "YEAR_OF_STUDY", yearOfStudy } } });
  QString academicYear, lastRepeated;
  int academicYears = 0;
  bool repeated = false, spread = false;
  for (; !history.Eof(); history.Next()) {
    const QString state = history["HPODTYP"].Text(), year = history["HSKR"].Text();
    // Interruptions are left out, so that an academic year spent wholly in one does not count as a
    // year of study.
    if (state == "P") continue;
    // Counts changes of the academic year, which works because the rows come oldest first: 2020,
    // 2020, 2021 makes two.
    if (academicYears == 0 || year != academicYear) ++academicYears;
    academicYear = year;
    if (state == "O") lastRepeated = std::max(lastRepeated, year);
    repeated |= state == "O";
    spread |= state == "R";
  }
  if (what == YearOfStudyFact::Repeated) return lastRepeated;
  if (what == YearOfStudyFact::Spread) return spread ? "R" : "";
  return academicYears >= 2 && !repeated && !spread ? "D" : "";
}

bool WasStudyActiveInMonth(int study, int month, int year) {
  if (study == 0 || month == 0 || year == 0) return false;
  Query row;
  row.SetSql("select SSTAV, SDSTAV from STUDIUM where SIDENT = :STUDY");
  row.Params["STUDY"].Value = study;
  if (!ExecQuery(row, { .ShowError = false })) {
    ShowMsg("Chyba dotazu na studium.");
    return false;
  }
  const QString state = row["SSTAV"].Text();
  const QDate since = row["SDSTAV"].AsDay();
  // A study whose present state passes the first test is active whatever the month. Otherwise the
  // month must lie before the one in which the state began: for an end on 15 March 2023, February
  // gives true and March false.
  return (IsStudyingOrClosed(state)) ||
         (since.isValid() && QDate(year, month, 1) < QDate(since.year(), since.month(), 1));
}

QDate ShiftOneMonth(const QDate& date) {
  // Days from 25 September go to the last day of October, because adding a month to 30 September
  // would stop at 30 October.
  return date.month() == 9 && date.day() > 24 ? QDate(date.year(), 10, 31) : date.addMonths(1);
}

QDate GetAcademicYearEnd(const QString& faculty, int year, QString& error) {
  error.clear();
  Query semester;
  semester.SetSql("select DDO from HAR where ENUM = 'AKADSEM' and SEM = '2' and FAK = :FACULTY and SKR = :YEAR");
  semester.Params["FACULTY"].Value = faculty;
  // The end wanted is that of the academic year after `year`: 2022 asks for SKR 2023, whose summer
  // semester ends in 2024. That is why the substitute day below uses year + 2.
  semester.Params["YEAR"].Value = year + 1;
  try {
    semester.Open();
  } catch (const Error& failure) {
    // The caller tells a failed read by this text and the null date.
    error = failure.Text;
    ShowUnlessBatch("Chyba dohledani konce akad. roku pro KLP: " + error);
    return {};
  }
  if (const QDate end = semester["DDO"].AsDay(); end.isValid()) return ShiftOneMonth(end);
  ShowMsg(QString("Neexistuje datum konce akad. roku %1 pro fakultu %2. Bude použito 30.9.%3")
              .arg(year + 1)
              .arg(faculty)
              .arg(year + 2));
  // A missing date in the calendar is no error: `error` stays empty, and 2022 gives 31 October
  // 2024.
  return ShiftOneMonth(QDate(year + 2, 9, 30));
}

namespace {
// Rows of history carry no Until; such a state lasts until the next one in the list begins.
struct StateSince {
  QString State;
  QDate Since, Until;  // Until: at the latest
};
}  // namespace
// Past, present and planned ones, in their order.
static std::vector<StateSince> StatesOf(int study) {
  Query row;
  row.SetSql("select SSTAV, SDSTAV, SDOSTAV, SNSTAV, SDNSTAV, SDONSTAV from STUDIUM where SIDENT = :STUDY");
  row.Params["STUDY"].Value = study;
  row.Open();
  std::vector<StateSince> states;
  Query history;
  for (OpenStudyHistory(history, study, "HTYP = 'S'"); !history.Eof(); history.Next())
    states.push_back({ history["HPODTYP"].Text(), history["HDATUM"].AsDay(), {} });
  states.push_back({ row["SSTAV"].Text(), row["SDSTAV"].AsDay(), row["SDOSTAV"].AsDay() });
  // A next state without a day cannot be placed in the order and is left out.
  if (!row["SDNSTAV"].IsNull())
    states.push_back({ row["SNSTAV"].Text(), row["SDNSTAV"].AsDay(), row["SDONSTAV"].AsDay() });
  return states;
}

QStringList MonthsWithoutStudy(int study, const QStringList& months) {
  std::vector<StateSince> states = StatesOf(study);
  for (Dataset& plan : Rows("select BSTAV, BSTAVOD from BUDSSTAV where BSIDENT = :STUDY and BSTAVOD >= trunc(sysdate)",
                            { { "STUDY", study } })) {
    const QDate since = plan["BSTAVOD"].AsDay();
    // Inserted before the first state that begins later, which keeps the list in order of days;
    // the searches below depend on it. On the same day the planned state comes last and so
    // prevails.
    const auto later = std::ranges::find_if(states, [&](const StateSince& state) { return state.Since > since; });
    states.insert(later, { plan["BSTAV"].Text(), since, {} });
  }
  const QDate enrolled = StudyWithFormerOnes(study)["SDSTUPR"].AsDay();  // the history knows nothing of the time before
  QStringList without;
  for (const QString& month : months) {
    // A month is written as year and month together: "202403" gives 1 April 2024, the first day
    // after it.
    const QDate next = QDate(month.left(4).toInt(), month.mid(4).toInt(), 1).addMonths(1);
    const auto later = std::ranges::find_if(states, [&](const StateSince& state) { return state.Since >= next; });
    // The last state begun before the end of the month decides for the whole of it: an
    // interruption from 20 March takes March away, a return on 31 March saves it. With no state
    // begun by then, the enrolment day below decides alone.
    const bool away = later != states.begin() && !IsStudyingOrClosed(std::prev(later)->State);
    if (away || next <= enrolled) without << month;
  }
  return without;
}

// Gives the interruptions as ranges of days, both ends included. ExtendByInterruptions adds up
// their lengths and stops at the first one past the deadline, so they must be in order and must
// not share days.
static DayRanges InterruptionsOf(int study) {
  const std::vector<StateSince> changes = StatesOf(study);
  DayRanges interruptions;
  for (size_t i = 0; i < changes.size(); ++i) {
    if (changes[i].State != "P" || changes[i].Since.isNull()) continue;
    QDate until = changes[i].Until;
    // A state that follows cuts the interruption off the day before, even if a later end had been
    // set.
    if (i + 1 < changes.size() && (until.isNull() || until >= changes[i + 1].Since))
      until = changes[i + 1].Since.addDays(-1);
    // Also drops an interruption that is last and has no end, as its length is unknown, and one
    // replaced on the day it began.
    if (until >= changes[i].Since) interruptions.push_back({ DayNumber(changes[i].Since), DayNumber(until) });
  }
  MergeRanges(interruptions);
  return interruptions;
}

// Each interruption that begins by the deadline reached so far pushes it back by its full length,
// so one can bring the next into reach. From 30 June, an interruption of 1 to 31 March gives 31
// July; another of 10 to 19 July, now before the deadline, gives 10 August.
QDate ExtendByInterruptions(int study, const QDate& periodFrom, const QDate& deadline) {
  QDate extended = deadline;
  for (const DayRange& interruption : InterruptionsOf(study)) {
    if (interruption.Last < DayNumber(periodFrom)) continue;
    if (interruption.First > DayNumber(extended)) break;
    // Days before periodFrom do not count, and the + 1 is there because both ends of a range
    // belong to it.
    extended = extended.addDays(interruption.Last - std::max(interruption.First, DayNumber(periodFrom)) + 1);
  }
  return extended;
}

FourthYearEntry GetFourthYearEntry(int study) {
  try {
    Query query;
    // The sort puts 'H' before 'S' and then goes by day, so the first row is the oldest entry in
    // the history, and the present row serves when the history has none. HID settles entries of
    // the same day.
    query.Sql = {
      "select HSKR, HDATUM, 'H' ORIGIN, HID from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S'"
      " and HROC like '4%'",
      " union all select SSKR, SDSTAV, 'S', 0 from STUDIUM where SIDENT = :STUDY and SROC like '4%'",
      " order by 3, 2, 4"
    };
    query.Params["STUDY"].Value = study;
    query.Open();
    return { .Year = query["HSKR"].AsInt(), .Date = query["HDATUM"].AsDay() };
  } catch (const Error& error) {
    const QString text = "Chyba dotazu na rok zápisu do 4. ročníku pro KLP na PF: " + error.Text;
    ShowUnlessBatch(text);
    return { .Error = text };
  }
}
