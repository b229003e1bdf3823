// Gathers what the justification of a decision speaks of from the application and the parameters of its field.
#include "common/text/text_functions.h"
#include "domain/applicants/admission_outcome.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/letters/admission/decision_statements.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/application_result.h"
#include "domain/rules/offered_courses.h"
#include "platform/data/dataset.h"
#include "platform/house.h"
#include "platform/one_of.h"

// A limit of zero or less becomes an empty string, the same value that TakeExamination leaves in
// limits that do not apply.
static QString PositivePoints(double points) { return points > 0 ? FormatDecimal(-4, true, points) : QString(); }

// A part without a date column, or with an empty date, gives an invalid time. Callers that compare
// it with the clock must test isValid first, as an invalid time sorts before every valid one.
static QDateTime TermOf(Dataset& application, int part) {
  const QString column = GetTermColumns(AdmissionParams.Terms[part]).Date;
  return column.isEmpty() ? QDateTime() : application[column].AsDate();
}

// Looks for a counted part whose day has come and that still has the mark "*" and no recognition.
// Parts without a date cannot be missed, so a part that was never scheduled does not count here.
static bool HasMissedOne(Dataset& application, const ExamSummary& summary) {
  for (int part = 1; part <= 8; ++part) {
    const QDateTime term = TermOf(application, part);
    const bool missing = AdmissionParams.Counted[part] && summary.Points[part] == "*" && !summary.Recognised[part];
    if (missing && term.isValid() && term <= Clock()) return true;
  }
  return false;
}

// Whoever has failed or missed another part may be refused before the day of this one, or is not called to it at all.
// A decision that waits to leave, or is made again, still says so after that day.
static bool IsAhead(Dataset& application, const ExamSummary& summary, int part) {
  // Makes sense only for a part still marked "*"; TakeExamination asks in that case alone.
  const QDateTime term = TermOf(application, part);
  // With a term number but no day, the part is ahead only if the result is 20 or another part was
  // missed. Otherwise the "*" stays and is reported as it is.
  if (!term.isValid())
    return AdmissionParams.Terms[part] > 0 &&
           (application["UVPR"].Text() == "20" || HasMissedOne(application, summary));
  const QDate decided = application["UDROZH"].AsDay();
  // Example: the exam is on 12 June, the decision fell on 10 June and the letter is printed on 15
  // June. The term is past by the clock, but 12 is later than 10, so the part is still ahead. An
  // exam on the day of the decision is ahead only until its hour.
  return term > Clock() || (decided.isValid() && term.date() > decided);
}

static void TakeExamination(Dataset& application, DecisionFacts& facts) {
  const ExamSummary summary = SummariseExams(application);
  const TAdmissionParams& field = AdmissionParams;
  // Starts from the number of counted exams, and the loop takes off one for each recognised part
  // that would have to be sat. With 3 exams and 2 of them recognised, 1 is left and HasExamination
  // is true; with all 3 recognised it is false.
  int toSit = field.CountedExams + field.CountF;  // a certificate of a language spares only the test of the language
  for (int part = 1; part <= 8; ++part) {
    const bool comes = !IsOneOf(field.Types[part], "AMNX");  // a bonus or an average is given to who stays at home
    toSit -= field.Counted[part] && summary.Recognised[part] && comes && !IsOneOf(field.Types[part], "IJ");
    const bool missing = summary.Points[part] == "*", ahead = missing && IsAhead(application, summary, part);
    // Parts counts from 0, the parameters and the summary from 1. A part that is ahead loses both
    // its points and its BelowMinimum, so that the absence of a result is not told as a failure. A
    // part that does not count gets "+" as its points, whatever the summary holds. Ranks are read
    // for parts 1 to 4 only; the others get 0.
    facts.Parts[part - 1] = { .Active = field.Counted[part],
                              .FirstRound = field.FirstRoundFlags[part],
                              .BelowMinimum = summary.BelowMinimum[part] && !ahead,
                              .Recognised = summary.Recognised[part],
                              .Sat = field.Counted[part] && field.Terms[part] > 0 && comes &&
                                     !application["UZK" + QString::number(part)].IsNull(),
                              .Name = { field.Names[part], field.EnglishNames[part] },
                              .Code = field.Codes[part],
                              .Points = !field.Counted[part]           ? "+"
                                        : ahead || (missing && !comes) ? ""
                                                                       : summary.Points[part],
                              .RawPoints = summary.RawPoints[part],
                              .Minimum = field.MinPoints[part],
                              .Maximum = field.MaxPartPoints[part],
                              .Weight = field.Weights[part],
                              .Rank = part <= 4 ? application[QString("UZK%1_PORADI").arg(part)].AsInt() : 0 };
    // A part without a date gives an invalid date, which is smaller than any valid one and so
    // leaves LastExam as it was.
    if (facts.Parts[part - 1].Sat) facts.LastExam = std::max(facts.LastExam, TermOf(application, part).date());
  }
  facts.ForeignEducation = summary.Recognition;
  facts.HasExamination = toSit > 0;
  facts.LacksPartner = AdmissionOutcomeOf(application).LowScore;
  facts.Percentile = field.Percentile;
  facts.SecondRound = field.FirstRoundAlone;
  facts.ByPoints = field.ByPoints;
  facts.ByRank = field.ByOrder;
  facts.FirstRoundMinimum = PositivePoints(field.MinPointsFirstRound);
  facts.FirstRoundMaximum = field.FirstRoundMaxSum;
  facts.Minimum = PositivePoints(field.MinTalent);
  facts.Maximum = field.MaxPoints;
  facts.PointsNeeded = PositivePoints(field.MinAdmit);
  facts.LoweredMinimum = PositivePoints(field.MinAdmit2);
  facts.WaiverPoints = PositivePoints(field.MinAdmitFirstRound);
  facts.AdmittedNumber = field.MaxApplicants;
  facts.LastRank = field.MaxPointsFirstRound;
  facts.PartsOfHisYear = LimitsHoldFor(application);
  // Has to follow the assignments above, which fill the limits whatever the year. The points and
  // ranks that the applicant reached are kept.
  if (!facts.PartsOfHisYear) {  // nor are the limits of another year
    for (ExamPartFacts& part : facts.Parts) part.Minimum = part.Maximum = 0;
    for (QString* limit :
         { &facts.FirstRoundMinimum, &facts.FirstRoundMaximum, &facts.Minimum, &facts.Maximum, &facts.PointsNeeded,
           &facts.LoweredMinimum, &facts.WaiverPoints, &facts.AdmittedNumber, &facts.LastRank })
      limit->clear();
  }
  facts.FirstRoundPoints = summary.FirstRound;
  facts.Total = summary.Total;
}

DecisionFacts DecisionFactsOf(Dataset& application, bool woman) {
  // Trimmed, so that the comparisons with "A" and "8" below hold for columns padded with blanks.
  const auto text = [&](const char* column) { return application[column].Text().trimmed(); };
  DecisionFacts facts = { .Faculty = text("UFAK"),
                          .Kind = text("UDRUH"),
                          .Year = FormatAcademicYear(text("USKR"), 4),
                          .Woman = woman,
                          .Result = text("UVPR"),
                          .EducationMissing = text("UVZDELANI") != "A",
                          .DocumentsMissing = text("UPODKLADY") != "A",
                          .UnmetCondition = { text("UDUVODNELZEPR"), text("UDUVODNELZEPRA") },
                          .Reason = text("UPODKLADY") == "A" ? QString() : text("UPODKLADYPOZN"),  // it may be left
                          .SpecialConditions = text("UDOD") == "8",
                          .Rank = text("UPORADI"),
                          .RankTo = text("UPORADI2"),
                          .SumOfRanks = text("UZK_PORADI"),
                          .TestNumber = text("UREZTXT2") };
  // Comes after the initialiser, which sets the whole structure and would wipe what the
  // examination adds.
  TakeExamination(application, facts);
  // Courses that share a field have a capacity each.
  const QString places = GetCourseColumn("MAXPOC", { text("UCZV"), text("UFAK"), text("USKR") });
  // Replaces the number from the parameters of the field, even one that was just cleared for
  // another year: the course is looked up by the application's own year. An empty or zero capacity
  // leaves the number alone.
  if (places.toInt() > 0) facts.AdmittedNumber = places;
  facts.AfterDeadline = !DocumentsAreAwaited(application);
  // Complete documents leave the list of Documents empty, so no attachment is named in the
  // justification.
  if (!facts.DocumentsMissing) return facts;          // the list may have grown since
  const bool ofHisYear = LimitsHoldFor(application);  // else only what he has handed in was surely asked of him
  for (const CompulsoryAttachment& attachment : CompulsoryAttachments(application)) {
    // Example: of three attachments in the list one has been judged. For an application of the
    // parameters' year all three are named, for one of another year just the judged one, each with
    // its Approved flag.
    if (ofHisYear || attachment.Judged)
      facts.Documents.push_back({ { attachment.Name, attachment.EnglishName }, attachment.Approved });
  }
  return facts;
}
