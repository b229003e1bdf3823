/*
 * Computes from when and until when the state examination can be taken, and moves both days for
 * interruptions and parental leave. The start is moved out of an interruption first, the end is
 * counted from it in months, and then the days interrupted or on leave between the two are added
 * to the end. Since a later end can take in more such days, it is found by repetition. The start
 * therefore has to be final before the end is computed.
 */
#include "domain/rules/state_exam_deadline.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

bool IsParenthoodInterruption(const QString& state, const QString& reason) { return state == "P" && reason == "2"; }

// Of each plan for parenthood, past and present, the record of the person that it was given for: the last leave that
// began before the end of the plan.
static const QStringList leaveOfPlans = {
  "select distinct r.MATEROD, r.MATERDO from OSOBA2RODIC r, STUDIUM s, (",
  " select to_date(HINFO, 'DD.MM.YYYY') PLANDO from PLATNA_HISTORIE",
  " where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'I' and HPODTYP = 'R'",
  " union select SDOISP from STUDIUM where SIDENT = :STUDY and SISP = 'R') p",
  "where s.SIDENT = :STUDY and r.RID = (",
  " select max(x.RID) from OSOBA2RODIC x where x.ROIDENT = s.SOIDENT and x.PLATNY = 'A'"
  " and x.RODOD < nvl(p.PLANDO, :FOREVER) and x.MATERDO = (",
  "  select max(y.MATERDO) from OSOBA2RODIC y where y.ROIDENT = s.SOIDENT and y.PLATNY = 'A'"
  " and y.RODOD < nvl(p.PLANDO, :FOREVER)))",
  "and r.MATEROD <= :UNTIL and r.MATERDO >= :SINCE order by r.MATEROD"
};

namespace {
struct Leave {
  QDate First, Last;
};
}  // namespace

// Within the period; leaves that share a day are one.
static std::vector<Leave> ReadLeaves(int study, const QDate& from, const QDate& to) {
  Query query;
  // A plan without an end is taken to run to the year 9999. Among the valid records that began
  // before the end of a plan the latest MATERDO wins, and on a tie the highest RID. Two plans may
  // lead to one record, hence the distinct; the merging below needs the order by MATEROD.
  query.Sql = leaveOfPlans;
  query.Params["STUDY"].Value = study;
  query.Params["FOREVER"].Value = QDate(9999, 12, 31);
  query.Params["SINCE"].Value = from;
  query.Params["UNTIL"].Value = to;
  std::vector<Leave> leaves;
  for (query.Open(); !query.Eof(); query.Next()) {
    const Leave leave{ std::max(from, query["MATEROD"].AsDay()), std::min(to, query["MATERDO"].AsDay()) };
    // After a leave until 31 May, one from 31 May extends it and one from 1 June stands alone. The
    // later end is kept because a leave may lie wholly inside the one before.
    if (leaves.empty() || leave.First > leaves.back().Last) {
      leaves.push_back(leave);
    } else {
      leaves.back().Last = std::max(leaves.back().Last, leave.Last);
    }
  }
  return leaves;
}

int CountParenthoodLeaveDays(const InterruptionQuery& period) {
  // Days before the study began or before 1 April 2013 do not count, nor do those after the study
  // ended.
  const QDate first = std::max({ period.From, (*period.Row)["SDSTUPR"].AsDay(), QDate(2013, 4, 1) });
  const bool ended = period.State == "A" || period.State == "Z";
  const QDate last = ended ? std::min(period.To, period.StateDate) : period.To;
  if (last < first) return 0;
  int days = 0;
  try {
    for (const Leave& leave : ReadLeaves(period.Study, first, last)) {
      InterruptionQuery interrupted = period;
      interrupted.Reasons = "*";
      interrupted.From = leave.First;
      interrupted.To = leave.Last;
      // The deadline adds these days to the interrupted ones, so what was interrupted during the
      // leave is taken off, or it would count twice. From 1 to 31 March daysTo gives 30; with 10
      // days interrupted, 20 remain.
      days += std::max(0, int(leave.First.daysTo(leave.Last)) - CountInterruptionDaysInPeriod(interrupted));
    }
  } catch (const Error& error) {
    const QString text = "Nelze zpracovat data o ISP a mateřské dovolené: " + error.Text;
    if (period.Errors || period.ShowErrors) TellOrCollect(text, period.Errors);
  }
  // After an error this is the sum reached so far, 0 if the leaves could not be read.
  return days;
}

// The day of a change of the study's state; null also after an error, which has been shown.
static QDate ReadChange(const QString& what, const Where& where, const QString& caption) {
  Query query;
  query.SetSql("select " + what + " from PLATNA_HISTORIE where HTAB = 'S' and HTYP = 'S' and " + where.Text);
  query.Bind(where.Values);
  // Both callers ask for an aggregate, so a row comes even when no change fits, and its day is
  // null.
  return ExecQuery(query, { .Caption = caption }) ? query.Fields()[0]->AsDay() : QDate();
}

QDate ShiftDateForInterruption(int study, const QDate& start) {
  Query now;
  now.SetSql("select SSTAV, SDSTAV, SDOSTAV from STUDIUM where SIDENT = :ID");
  now.Params["ID"].Value = study;
  now.Open();
  const QDate since = now["SDSTAV"].AsDay(), until = now["SDOSTAV"].AsDay();
  // Null unless the study is interrupted now with a known end. A null day sorts before every valid
  // one, so it never wins in the std::max below.
  const QDate afterNow = now["SSTAV"].Text() == "P" && until.isValid() ? until.addDays(1) : QDate();
  // The current state already held at the start: with an interruption from 1 February to 30 June,
  // a start on 1 April moves to 1 July.
  if (start >= since) return std::max(start, afterNow);

  const QDate interrupted = ReadChange(
      "max(HDATUM)", { "HPODTYP = 'P' and HIDENT = :ID and HDATUM < :DAY", { { "ID", study }, { "DAY", start } } },
      "Chyba dotazu na HIST(1) při úpravě data SZ.");
  if (interrupted.isNull()) return start;
  const QDate next = ReadChange("min(HDATUM)",
                                { "HPODTYP <> 'P' and HIDENT = :ID and HDATUM >= :DAY and HDATUM < :NOW",
                                  { { "ID", study }, { "DAY", interrupted }, { "NOW", since } } },
                                "Chyba dotazu na HIST(2) při úpravě data SZ.");
  // The last interruption before the start ended with the next change to another state. If none is
  // recorded before the current state, that state itself ended it, unless it is the interruption.
  // Interrupted on 1 February and resumed on 1 September, a start on 1 April moves to 1 September,
  // while one on 1 October stays.
  return std::max(start, next.isValid() ? next : now["SSTAV"].Text() == "P" ? afterNow : since);
}

QDate ShiftDateForInterruption(int study, const QDate& deadline, const QDate& start) {
  Query row;
  row.SetSql(
      R"(
        select SIDENT, SDSTUPR, SSTAV, SDSTAV, SDOSTAV, SPSTAV, SNSTAV, SDNSTAV, SDONSTAV, SNPSTAV
          from STUDIUM
         where SIDENT = :ID)");
  row.Params["ID"].Value = study;
  if (!ExecQuery(row, { .Caption = "Chyba dotazu na STUDIUM při úpravě data SZ." }) || row.Empty()) return deadline;
  InterruptionQuery period{
    .Study = study, .From = start, .Row = &row, .State = row["SSTAV"].Text(), .Reason = row["SPSTAV"].Text()
  };
  period.StateDate = row["SDSTAV"].AsDay();
  period.StateEndDate = row["SDOSTAV"].AsDay();
  QDate date = deadline, before;
  while (date > before) {  // the days that are added may bring further interruptions into the period
    before = period.To = date;
    // Each pass counts the whole period again and adds to the original deadline, so no day is
    // added twice. With 20 days a deadline of 30 June becomes 20 July; if 5 more days fall into
    // July before that, the next pass gives 25 July, each moved to a working day. The loop ends
    // when the date no longer grows.
    date = NextWorkingDay(deadline.addDays(CountInterruptionDaysInPeriod(period) + CountParenthoodLeaveDays(period)));
  }
  return date;
}

StateExamDeadline ComputeStateExamDeadline(const StateExamDeadlineQuery& query) {
  StateExamDeadline term = query.Otherwise;
  if (query.ConditionsMet.isValid()) {
    const QDate& met = query.ConditionsMet;
    // The time begins with the month after: conditions met on 17 May give 1 June, before any
    // shift.
    term.Start = ShiftDateForInterruption(query.Study, QDate(met.year(), met.month(), 1).addMonths(1));
    term.End = term.Start.addMonths(query.Months);
  }
  if (term.Start.isNull() || term.End.isNull()) return term;
  term.End = NextWorkingDay(ShiftDateForInterruption(query.Study, term.End, term.Start));
  QDate cutoff;
  const bool university = AtUniversity();
  // Once the fixed day has passed there is no deadline at all, and an empty one is returned. A
  // setting that cannot be read as a date has no effect.
  if (university && query.ApplyCutoff && TryTextToDate(Settings().StateExamDeadlineCutoff, cutoff) &&
      Clock().date() > cutoff)
    return {};
  return term;
}

StateExamDeadline ComputeStateExamDeadlineByYear(const YearDeadlineQuery& query) {
  const int month = query.ReferenceDate.month(), academicYear = query.ReferenceDate.year() - (month <= 6 ? 1 : 0);
  if (query.ReferenceDate.isNull()) return {};
  // Without an individual plan the start is 1 July: for 15 March 2024 the academic year is 2023
  // and the start 1 July 2024. With a plan, 10 November 2024 gives 1 February 2025.
  const int startMonth = !query.IndividualPlan || month <= 5 ? 7 : month <= 8 ? 10 : 2;
  StateExamDeadline term;
  term.Start = ShiftDateForInterruption(query.Study, QDate(academicYear + 1, startMonth, 1));
  term.End = term.Start.addMonths(query.Months);
  // addMonths stops at the end of a shorter month: 31 August and six months give 28 February,
  // which becomes 1 March.
  if (term.End.day() != term.Start.day()) term.End = term.End.addDays(1);  // the month has no such day
  term.End = NextWorkingDay(ShiftDateForInterruption(query.Study, term.End, term.Start));
  return term;
}
