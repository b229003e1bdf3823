// The items of a check that name a subject or a group, and the lines that tell how they came out. running_check.h
// declares it.
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/running_check.h"
#include "domain/letters/czech_wording.h"

static Wording Headline(RunningCheck& run, const QString& code) {
  if (!IsPlanGroupNumber(code) && !IsStateExamGroupNumber(code))
    return Wording{ code + " " } + run.Catalogue.SubjectName(code, run.Year);
  const QString number = code.startsWith('-') ? code.mid(1) : code;
  const SubjectGroup* group = run.Catalogue.Group(code, run.Year);
  return Wording{ "#" + number + " " } + (group ? group->Name : Wording{ "??? " + number });
}

// Czech needs the form that fits the number; in English only 1 goes without the s, so 0 gives
// "subjects".
static Wording UnitOf(QChar kind, int limit) {
  const auto unit = [&](const PluralForms& czech, const QString& english) {
    return Wording{ FormatCzechPlural(limit, czech), limit == 1 ? english : english + "s" };
  };
  if (kind == 'B') return unit({ "bod", "body", "bodů" }, "point");
  if (kind == 'K') return unit({ "kredit", "kredity", "kreditů" }, "credit");
  return unit({ "předmět", "předměty", "předmětů" }, "subject");
}

static Wording AchievedLine(const ObligationDetail& header) {
  Wording line = Wording{ "     získáno: %1 (má mít %2) %3", "     %1  obtained (should have %2) %3" }.Arg(
      header.Achieved, header.Limit, UnitOf(header.LimitKind, header.Limit));
  if (header.Nested) line.Czech.prepend("    ");
  return line;
}

ItemResult EvaluateSubjectItem(TermCheck& check, const SubjectItem& item, ExamLines& lines) {
  RunningCheck& run = check.Run;
  const Obligation found = EvaluateSubjectOrGroup(
      { .Code = item.Code, .Year = run.Year, .Study = run.Study.Id, .UseInterchangeable = item.UseInterchangeable },
      lines);
  // Failure is the starting value: O for an item that fails softly, otherwise N. A fulfilled item
  // replaces it whole, together with the day it was met.
  ItemResult result{ .Verdict = item.FailsSoftly ? 'O' : 'N' };
  if (found.Fulfilled) {
    result = { .Verdict = 'S', .Met = found.Day().startOfDay() };
    check.Lines.Add(
        Wording{ "Splněno: %1 %2", "Fulfilled: %1 %2" }.Arg(Headline(run, item.Code), FulfilmentText(result.Met)));
  } else {
    check.Lines.Add(Wording{ "NESPLNĚNO: ", "FAILED: " } + Headline(run, item.Code));
  }

  int limit = -1;
  // Details of kind NoLimit are shown in either case. A fulfilled item shows none of the others
  // and is logged with the limit -1; with several headers the last one gives the limit.
  for (const ObligationDetail& detail : found.Details) {
    if (detail.Kind == ObligationDetail::NoLimit) {
      check.Lines.Add(Wording{ detail.Text });
    } else if (!found.Fulfilled && detail.Kind == ObligationDetail::Header) {
      check.Lines.Add(AchievedLine(detail));
      limit = detail.Limit;
    } else if (!found.Fulfilled && item.Kind == 'N') {
      check.Lines.Add(Wording{ " " + detail.Text + " " } + run.Catalogue.SubjectName(detail.Code, run.Year));
    }
  }
  run.Log.Add(
      { .Kind = item.Kind, .Verdict = result.Verdict, .Subject = item.Code, .Limit = limit, .Credits = found.Points });
  return result;
}
