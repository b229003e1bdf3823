/*
 * Decides which passed subjects of a study count as fulfilled, by holding them against the
 * co-requisites, prerequisites and incompatibilities of the catalogue. CheckPrerequisites loads
 * the records and chooses whether the outcome is stored. Evaluate works on a copy: it brings the
 * marks in step when recomputing, picks the enrolments to examine and builds the working set
 * Fulfilled. CheckRequisites then takes subjects with broken rules out of that set until it is
 * stable, and StoreFulfilment writes the difference between the loaded and the changed records.
 */
#include "domain/checks/requisites.h"

#include <span>

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/filters/filter_slots.h"
#include "shell/rights.h"

namespace {

using Parts = std::span<ExamRecord>;  // the rows of one enrolment of a subject

// Cuts the records wherever Pair changes, so rows of one enrolment must stand next to each other.
// The spans point into `records`, which must not be resized while they are in use. None of them is
// empty, so front() and back() may be called on them.
std::vector<Parts> EnrolmentsOf(ExamRecords& records) {
  std::vector<Parts> enrolments;
  for (auto first = records.begin(); first != records.end();) {
    const auto end = std::find_if(first, records.end(), [&](const ExamRecord& row) { return row.Pair != first->Pair; });
    enrolments.emplace_back(first, end);
    first = end;
  }
  return enrolments;
}

// An enrolment that lacks a row, or has no kind of completion, is left as it is.
bool IsComplete(Parts parts) { return parts.size() == 2 || parts.front().Type.size() == 1; }

// A missing semester result is not a pass, whereas a missing Fulfilment counts as open. One open
// row is enough, but all rows must be passed.
bool IsPassedButNotFulfilled(Parts parts) {
  const auto passed = [](const ExamRecord& row) { return !row.SemesterResult.isNull() && row.SemesterResult != 'N'; };
  const auto open = [](const ExamRecord& row) { return row.Fulfilment.isNull() || row.Fulfilment == 'N'; };
  return IsComplete(parts) && std::ranges::all_of(parts, passed) && std::ranges::any_of(parts, open);
}

// One failed row is enough here. With a single row, result 'N' and an empty AllParts make this
// true, and FollowSemesterResults then writes 'N' into both marks.
bool IsFulfilledButNotPassed(Parts parts) {
  const auto failed = [](const ExamRecord& row) { return row.SemesterResult == 'N'; };
  const auto marked = [](const ExamRecord& row) {
    return row.AllParts.isNull() || row.AllParts == 'S' || row.Fulfilment == 'S';
  };
  return IsComplete(parts) && std::ranges::any_of(parts, failed) && std::ranges::any_of(parts, marked);
}

// The two conditions exclude each other, because one needs all rows passed and the other a row
// with 'N'. If neither holds, the marks stay as they were loaded. Results 'S' and 'S' with
// Fulfilment 'S' and null give 'S' in both marks of both rows.
void FollowSemesterResults(Parts parts) {
  const bool passed = IsPassedButNotFulfilled(parts);
  if (!passed && !IsFulfilledButNotPassed(parts)) return;
  for (ExamRecord& row : parts) row.Fulfilment = row.AllParts = passed ? 'S' : 'N';
}

// When recomputing, this must run after FollowSemesterResults, since it then trusts the mark 'S'.
// Otherwise the marks are untouched, so a passed enrolment that is still open is examined,
// provided it lies within the limit.
bool IsExamined(Parts parts, bool recomputed, const QDateTime& until) {
  const ExamRecord& first = parts.front();
  // With two kinds of completion, 'U' must stand in both rows; one such row leaves the enrolment
  // subject to the rules.
  const bool recognised = first.SemesterResult == 'U' &&
                          (first.Type.size() != 2 || (parts.size() == 2 && parts.back().SemesterResult == 'U'));
  if (first.Part != 1 || first.Year <= 2005 || first.RequisitesWaived || recognised) return false;
  return recomputed ? first.Fulfilment == 'S' : IsPassedButNotFulfilled(parts) && first.IsBy(until);
}

Wording BrokenRuleLine(QChar kind) {
  if (kind == 'K') return { "   NESPLNĚNA korekvizita: %1 %2", "   Co-requisite FAILED: %1 %2" };
  if (kind == 'P') return { "   NESPLNĚNA prerekvizita: %1 %2", "   Pre-requisite FAILED: %1 %2" };
  return { "   SPLNĚNA neslučitelnost: %1 %2 - jako splněný bude započítán pouze jeden z těchto předmětů.",
           "   Inconformity FULFILLED: %1 %2 - only one of these courses can be considered as passed" };
}

// Reports the broken rules of a record and returns whether there are any.
bool BreaksRules(const ExamRecord& record, int study, Prerequisites& state) {
  CatalogueReader catalogue;
  Protocol lines;
  for (const RequisiteRule& rule : catalogue.Rules(record.Subject, record.Year, study)) {
    // Rules of other kinds, and those with a purpose other than 'P', have no say in fulfilment.
    if (!IsOneOf(rule.Kind, "KNP") || !(rule.Purpose.isNull() || rule.Purpose == 'P')) continue;
    const bool forbidden = rule.Kind == 'N';
    if (!forbidden && !catalogue.Subject(rule.Subject, record.Year)) continue;  // ended; nor does the enrolment ask
    // A subject that replaces another can satisfy a requisite, but it does not trigger an
    // incompatibility, hence the switch.
    const ObligationQuery other{
      .Code = rule.Subject, .Year = record.Year, .Study = study, .UseInterchangeable = !forbidden
    };
    // For 'K' and 'P' `forbidden` is false, so an unmet obligation is reported; for 'N' it is
    // true, so a met one is.
    if (IsObligationMet(other, state.Fulfilled) == forbidden)
      lines.Add(BrokenRuleLine(rule.Kind).Arg(rule.Subject, catalogue.SubjectName(rule.Subject, record.Year)));
  }
  if (lines.Czech.isEmpty()) return false;
  // The headline is added with the first subject that breaks a rule, so an empty Broken still
  // means that all rules hold.
  if (state.Broken.Czech.isEmpty()) {
    state.Broken.Add(
        Wording{ "Předměty, které se nepovažují za splněné:", "Subjects which are not considered to be fulfilled:" });
  }
  const Wording name = catalogue.SubjectName(record.Subject, record.Year);
  state.Broken.Add(Wording{ "%1 - %2 %3", "%1 - %2 %3" }.Arg(record.Year, record.Subject, name));
  state.Broken.Add(lines);
  return true;
}

// Another enrolment of the subject, such as a recognised one, stays.
void Withdraw(const QString& pair, bool recompute, Prerequisites& state) {
  const auto line = std::ranges::find(state.Fulfilled, pair, &ExamLine::Pair);
  if (line == state.Fulfilled.end()) return;
  // This loop has to come before the erase, which invalidates `line`.
  for (ExamRecord& row : state.Records) {
    if (recompute && row.Pair == line->Pair) row.Fulfilment = 'N';
  }
  state.Fulfilled.erase(line);
}

// A withdrawn subject may break the rules of others, so the records are walked until nothing changes.
void CheckRequisites(ExamRecords examined, int study, bool recompute, Prerequisites& state) {
  QStringList codes;
  for (const ExamRecord& record : examined) codes << record.Subject;
  CatalogueReader catalogue;
  catalogue.ReadAhead(codes);
  // The walk follows this order, and so do the lines in Broken.
  std::ranges::stable_sort(examined, {},
                           [](const ExamRecord& row) { return std::tie(row.Subject, row.Year, row.Semester); });
  // Goes round again while the last pass has shortened the list: from 5 records to 3 means another
  // pass, and 3 after 3 ends it. Records are only erased, so it must end, and an empty list is not
  // walked at all.
  for (size_t before = 0; std::exchange(before, examined.size()) != examined.size();) {
    for (auto record = examined.begin(); record != examined.end();) {
      const bool broken = BreaksRules(*record, study, state);
      if (broken) Withdraw(record->Pair, recompute, state);
      record = broken ? examined.erase(record) : record + 1;
    }
  }
}

// `stored` stays as loaded so that it can be compared afterwards. The marks must be brought in
// step before MakeExamLines, which selects by 'S'. The first row stands for its whole enrolment in
// `examined`.
Prerequisites Evaluate(const ExamRecords& stored, const PrerequisitesQuery& query, bool recompute) {
  Prerequisites state{ .Records = stored };
  ExamRecords examined;
  for (const Parts parts : EnrolmentsOf(state.Records)) {
    if (recompute) FollowSemesterResults(parts);
    if (IsExamined(parts, recompute, query.Until)) examined.push_back(parts.front());
  }
  state.Fulfilled = MakeExamLines(state.Records, 'S', query.Until);
  CheckRequisites(std::move(examined), query.Study, recompute, state);
  return state;
}

// Writes only the rows that end up different, so that a check which changes nothing leaves no trace in the journal.
void StoreFulfilment(int study, const ExamRecords& stored, const ExamRecords& fresh) {
  const auto cell = [](QChar letter) { return letter.isNull() ? QString() : QString(letter); };
  for (size_t at = 0; at < fresh.size(); ++at) {
    const ExamRecord& row = fresh[at];
    if (row.Fulfilment == stored[at].Fulfilment && row.AllParts == stored[at].AllParts) continue;
    Change(R"(
      update ZKOUS set ZSPLCELK = :WHOLE, ZSPLVSESEM = :PARTS
       where ZIDENT = :STUDY and ZMARX = :PAIR and ZNSEM = :PART)",
           { { "WHOLE", cell(row.Fulfilment) },
             { "PARTS", cell(row.AllParts) },
             { "STUDY", study },
             { "PAIR", row.Pair },
             { "PART", QString::number(row.Part) } });
  }
}

}  // namespace

// Every row of an enrolment has to be passed or recognised, and one such enrolment of the subject
// is enough. Fulfilment is not looked at.
bool WaitsForRequisite(const ExamRecords& records, const QString& subject) {
  const auto isFailed = [&](const QString& pair) {
    return std::ranges::any_of(
        records, [&](const ExamRecord& part) { return part.Pair == pair && !IsOneOf(part.SemesterResult, "SU"); });
  };
  return std::ranges::any_of(
      records, [&](const ExamRecord& record) { return record.Subject == subject && !isFailed(record.Pair); });
}

bool MayStoreCheckResults() { return CurrentRights.MayWrite(tbSTUD) || CurrentRights.MayWrite(tbZKOUS); }

Prerequisites CheckPrerequisites(const PrerequisitesQuery& query) {
  FulfilledOtherwiseList.clear();
  CurrentFilters[tbZKOUS].Zmeneno = true;
  // A date limit switches recomputing off, whatever the query asks. A caller who does not store,
  // or may not, gets the recomputed answer from memory alone.
  if (!query.Recompute || query.Until.isValid()) return Evaluate(LoadExamRecords(query.Study), query, false);
  if (!query.Stores || !MayStoreCheckResults()) return Evaluate(LoadExamRecords(query.Study), query, true);
  try {
    DbTransaction transaction;
    // Read inside the transaction, so that the comparison and the updates belong to the same unit
    // of work.
    const ExamRecords stored = LoadExamRecords(query.Study, {}, true);
    Prerequisites state = Evaluate(stored, query, true);
    StoreFulfilment(query.Study, stored, state.Records);
    transaction.Commit();
    return state;
  } catch (const Error& error) {
    throw Error("Selhalo ZSPLCELK !!!\n" + error.Text);
  }
}

QString RequisiteKindWord(QChar kind) {
  static const QHash<QChar, QString> words = {
    { 'P', "prerekvizita" }, { 'K', "korekvizita" }, { 'N', "neslučitelnost" }, { 'Z', "záměnnost" }
  };
  return words.value(kind, "rekvizita");
}

// An unlisted purpose gives a null string, so callers can append the result without a test.
QString RequisitePurposeText(QChar purpose) {
  static const QHash<QChar, QString> texts = { { 'P', " pro plnění" },
                                               { 'Z', " pro zápis" },
                                               { 'N', " pro zápis, je-li již splněn," } };
  return texts.value(purpose);
}
