/*
 * Counts the days a student has studied, from the changes of state in the history up to today,
 * without parental leaves. CountStudiedDays cuts the time into stretches between the changes;
 * WithoutLeaves takes the leaves out of each, and AddStudyPeriodRange enters the rest into
 * categories 3 and 4 of the periods. The stretches have to come in order of time, because the
 * running totals are only ever extended forwards.
 */
#include "domain/rules/studied_days.h"

#include "common/sql/statements.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/rules/study_history.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Start to End is the current run, and its length is not in Total yet. A range that begins after
// End first adds the run to Total and opens a new one; otherwise End just moves. With a run from 1
// to 10 January, the range 5 to 20 January moves End to the 20th, and one from 1 February then
// adds 19 days. Categories count from 1.
void AddStudyPeriodRange(StudyPeriods& periods, int category, const QDate& from, const QDate& to) {
  StudyPeriodTotal& total = periods.Categories.at(size_t(category - 1));
  if (from > total.End) {
    total.Total += int(total.Start.daysTo(total.End));
    total.Start = from;
    total.Closed = true;
  }
  if (to > total.End) {
    total.End = to;
    total.Closed = false;
  }
  if (category >= 3)
    (category == 3 ? periods.Category3 : periods.Category4).push_back({ DayNumber(from), DayNumber(to) });
}

namespace {
struct Span {
  QDate From, To;
};
}  // namespace

// What the leaves, in order, leave of the period.
static std::vector<Span> WithoutLeaves(const DayRanges& leaves, const QDate& from, const QDate& to) {
  std::vector<Span> spans = { { from, to } };
  for (const DayRange& leave : leaves) {
    // Just the last span can still be cut, since the leaves come in order and the earlier spans
    // lie before them.
    Span& rest = spans.back();
    const int first = DayNumber(rest.From), last = DayNumber(rest.To);
    if (leave.Last < first || leave.First > last) continue;
    const QDate before = rest.From.addDays(leave.First - first), after = rest.From.addDays(leave.Last + 1 - first);
    if (leave.First <= first && leave.Last >= last) {
      spans.pop_back();
      // Nothing is left for later leaves, and back() must not be called on a list that may now be
      // empty.
      break;
    }
    if (leave.Last >= last) {
      rest.To = before.addDays(-1);
    } else if (leave.First <= first) {
      rest.From = after;
    } else {
      // The end of a span is not counted as a day, so it may be the first day of the leave: 1 to
      // 30 March with a leave from the 10th to the 14th gives 1 to 10 and 15 to 30, which is 9 and
      // 15 days.
      rest.To = before;
      spans.push_back({ after, to });
    }
  }
  return spans;
}

DayRanges ParentalLeaves(int study) {
  DayRanges leaves;
  // Leaves belong to the person, not to one study. Those without an end fail the comparison of the
  // dates and are left out.
  for (Dataset& leave : Rows(R"(
         select RODOD, RODDO from OSOBA2RODIC
          where ROIDENT = (select SOIDENT from STUDIUM where SIDENT = :STUDY) and RODOD <= RODDO and nvl(PLATNY, 'A') <> 'N')",
                             { { "STUDY", study } }))
    leaves.push_back({ DayNumber(leave["RODOD"].AsDay()), DayNumber(leave["RODDO"].AsDay()) });
  // The select gives no order, but WithoutLeaves relies on one.
  MergeRanges(leaves);
  return leaves;
}

int CountStudiedDays(StudyPeriods& periods, const StudiedDaysQuery& query, int& lastFeeErrorStudy) {
  // Zero is also the answer after an error; the reason is then in the fee errors.
  const auto problem = [&](const QString& item, const QString& text) {
    SaveFeeError({ .Item = item, .Text = text, .Study = query.Study }, lastFeeErrorStudy);
    return 0;
  };
  if (query.FromDate.isNull()) return problem("datumOd", "není vyplněno datum odkdy se berou data z HIST");
  if (query.StateDate.isNull()) return problem("SDSTAV", "není vyplněno datum začátku studijního stavu");

  DayRanges leaves;
  try {
    leaves = ParentalLeaves(query.Study);
  } catch (const Error& error) {
    ShowMsg("Chyba dotazu na rodicovskou: " + error.Text);
    return 0;
  }
  int total = 0;
  const auto count = [&](const QDate& since, const QDate& until, int daysMore) {
    std::vector<Span> spans = WithoutLeaves(leaves, since, until);
    // Summed before the last span is lengthened, so daysMore changes the ranges but not the
    // result.
    for (const Span& span : spans) total += int(span.From.daysTo(span.To));
    if (!spans.empty()) spans.back().To = spans.back().To.addDays(daysMore);
    for (const auto& [from, to] : spans)
      for (const int category : { 3, 4 }) AddStudyPeriodRange(periods, category, from, to);
  };

  const bool allHistory = AtInstallation(Settings().InstallationB);
  QDate start = allHistory ? query.FromDate : std::max(query.FromDate, HistoryStartDate);
  QString state = query.InitialState;
  Query history;
  try {
    // Changes on the starting day itself are left out; InitialState has to cover them already.
    OpenStudyHistory(history, query.Study, { "HTYP = 'S' and HDATUM > :START", { { "START", start } } });
  } catch (const Error&) {
    return problem("dataZHist", "chyba při dotazu do tabulky HIST");
  }
  if (history.Empty() && state == "P" && query.CurrentState == "P") return 0;
  // Each change closes the stretch that began with the previous one, and the state before it
  // decides whether the stretch counts. From S on 1 September, a change to P on 1 February counts
  // the time between, and the time until the next change is skipped.
  for (; !history.Eof(); history.Next()) {
    const QDate day = history["HDATUM"].AsDay();
    const QString next = history["HPODTYP"].Text();
    if (state != "P" && state != "R") count(start, day, next == "P" ? 0 : 1);
    start = day;
    state = next == "P" ? "P" : "S";
  }
  // The last day of a stretch is not counted, so it takes tomorrow to include today.
  const QDate tomorrow = Clock().date().addDays(1);
  QDate stateDate = std::max(query.StateDate, start);  // the state may be older than all that is counted
  // Whoever was advanced ahead of the new year has not studied in it yet.
  if (state != "P" && query.CurrentState != "P") stateDate = std::min(stateDate, tomorrow);
  // The rest comes in two parts. With the last change on 1 February 2023, the current state since
  // 1 March and today 10 March, they give 28 and 10 days.
  if (state != "P") count(start, stateDate, 0);
  if (query.CurrentState != "P") count(stateDate, tomorrow, 0);
  // Both days of a range belong to it, and that before a leave ends where the leave begins.
  for (DayRanges* ranges : { &periods.Category3, &periods.Category4 }) *ranges = SubtractRanges(*ranges, leaves);
  return total;
}
