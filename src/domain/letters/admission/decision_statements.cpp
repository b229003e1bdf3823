/*
 * Turns the facts of one application into the sentences that justify an admission or a refusal.
 * StatementWords takes an adjusted copy of the facts and joins it to a language, the faculty's
 * parameters and the values that the sentences share. The helpers read that copy and return a
 * sentence, or an empty string where there is nothing to say. BuildDecisionStatements puts the
 * sentences in order, and Sentences drops the empty ones. GivesReason and FiguresOfDecision run
 * the same helpers, so their answers follow the printed text, while BuildDecisionJustification
 * works from the facts as given.
 */
#include "domain/letters/admission/decision_statements.h"

#include <QRegularExpression>

#include "common/sql/statements.h"
#include "common/text/test_numbers_and_number_words.h"
#include "common/text/text_functions.h"
#include "domain/letters/admission/admission_letter_frame.h"
#include "domain/letters/admission/statement_words.h"
#include "domain/letters/czech_wording.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/study_codes.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Missing documents turn an admitting result into a refusal, but not before their deadline: until
// AfterDeadline is set, the result alone decides.
bool DecisionFacts::Admits() const { return !IsRefusingResult(Result) && !(LacksDocuments() && AfterDeadline); }

bool DecisionFacts::NeededNoExamination() const {
  return Result == "10" && std::ranges::none_of(Parts, &ExamPartFacts::Active);
}

// An applicant for medicine sits either mathematics or physics, and the decision is silent about the other.
static void DropUnchosenTestSubject(DecisionFacts& facts) {
  static const QString kCaption = "Chyba při zjišťování vybraného předmětu (Mat/Fyz)";
  bool numeric = false;
  facts.TestNumber.toLongLong(&numeric);
  // A test number that is empty or not numeric leaves the parts as they are, without a query.
  if (!numeric || !SameCode(Settings().FacultyCodeE, facts.Faculty)) return;
  QueryRows test = Rows(R"(
      select MATFYZ from NUCHTEST
       where CTESTU = :TEST
         and exists (select 1 from PRIHLASKA where UREZTXT2 = :TEST and substr(UOBOR, 1, 6) in ('AVSEOB', 'AZUBNI')))",
                        { { "TEST", facts.TestNumber } }, kCaption);
  // No row means that the number is not in NUCHTEST or that no application for these two fields
  // carries it; both subjects then stay in the text.
  if (test.Empty()) return;
  const QString chosen = test["MATFYZ"].Text().toUpper();
  if (!IsOneOf(chosen, "FM")) {
    ShowMsg(kCaption + ": neočekávaná hodnota položky NUCHTEST.MATFYZ: " + test["MATFYZ"].Text());
    return;
  }
  for (ExamPartFacts& part : facts.Parts) {
    // The subject that was not chosen is found by the start of its Czech name, so renaming a part
    // can break the match. With "F" the part beginning with "MAT" is dropped, with "M" the one
    // beginning with "FYZ".
    if (!part.Name.Czech.startsWith(chosen == "F" ? "MAT" : "FYZ", Qt::CaseInsensitive)) continue;
    // The later helpers skip inactive parts, so the dropped subject is neither counted among the
    // percentiles nor taken for a missed part, although its points are now empty.
    part.Active = false;
    part.Points.clear();
  }
}

// Compares numbers given as printed texts, with a decimal comma or a point: "62,5" reaches "60".
// An empty or unreadable text becomes 0, and 0 on either side gives false, so a limit that is not
// given counts as not reached. Callers that must tell the two apart test for empty texts first.
static bool Reaches(const QString& value, const QString& limit) {
  const auto number = [](QString text) { return text.replace(',', '.').toDouble(); };
  return number(value) > 0 && number(limit) > 0 && number(value) >= number(limit);
}

// Whoever fails only the minimum of a part, or applies for a field without such limits, is not below the line of those
// admitted.
static bool IsBelowLine(const DecisionFacts& facts) {
  const bool failsPart = std::ranges::any_of(facts.Parts, &ExamPartFacts::BelowMinimum);
  // A limit by rank is enough by itself. With a limit by points, someone with a total of 70 where
  // 60 are needed who fails one part is not below the line, but with a total of 50 he is, whether
  // he fails a part or not.
  return facts.ByRank || (facts.ByPoints && !(failsPart && Reaches(facts.Total, facts.PointsNeeded)));
}

// Takes the facts by value, so the caller's stay unchanged. Result "30" leads ReasonOfRefusal to
// the sentence about the limits of admission, where "20" would lead to the one about the minimum.
static DecisionFacts Adjusted(DecisionFacts facts) {
  if (facts.Result == "20" && SameCode(Settings().FacultyCodeC, facts.Faculty) && IsBelowLine(facts))
    facts.Result = "30";
  DropUnchosenTestSubject(facts);
  return facts;
}

StatementWords::StatementWords(const DecisionFacts& facts, bool english)
    : Facts(Adjusted(facts)),
      English(english),
      Faculty(GetFacultyParams(facts.Faculty)),
      Text("decision_statements", english, NamesOfSchool(facts.Faculty, english)) {
  const bool lifelong = IsLifelongKind(facts.Kind.left(1));
  Text.Add(PersonWordsOfDecision({ facts.Faculty, facts.Woman, lifelong, english }));
  // These values serve the sentences in common; the helpers pass only what belongs to a single
  // one. HasSeveralPercentiles and At read Facts, which must therefore be initialised before this
  // body runs.
  Text.Add({ { "year", facts.Year },
             { "special", facts.SpecialConditions },
             { "percentile", facts.Percentile },
             { "secondRound", facts.SecondRound },
             { "separate", Faculty.uchNeCastZk },
             { "noPoints", At(Settings().FacultyCodeS) },
             { "several", HasSeveralPercentiles() } });
  const bool procedure = At(Settings().FacultyCodeH);
  // The digits in the names are the numbers of the Czech grammatical cases, from the second
  // (genitive) to the seventh (instrumental); "exam" without a digit is the nominative. Both nouns
  // need the full set, since a sentence may put the word in any of these cases.
  Text.Add({ { "exam", procedure ? "přijímací řízení" : "přijímací zkouška" },
             { "exam2", procedure ? "přijímacího řízení" : "přijímací zkoušky" },
             { "exam3", procedure ? "přijímacímu řízení" : "přijímací zkoušce" },
             { "exam4", procedure ? "přijímací řízení" : "přijímací zkoušku" },
             { "exam6", procedure ? "přijímacím řízení" : "přijímací zkoušce" },
             { "exam7", procedure ? "přijímacím řízením" : "přijímací zkouškou" } });
}

bool StatementWords::At(const QString& facultySetting) const { return SameCode(facultySetting, Facts.Faculty); }

QString StatementWords::Points(const QString& number) const {
  if (number.isEmpty()) return {};
  return English ? number + " points" : FormatCzechCount(number, "bod", Facts.Percentile);
}

// Not every programme of that faculty admits by the sum of the places in its subjects.
QString StatementWords::RankedSubjects() const {
  // An empty or unreadable sum gives 0, so the loop does not run and no subject is named.
  // MissedLimits takes an empty result to mean that the sum of ranks does not decide.
  const bool ranked = At(Settings().FacultyCodeE) && Facts.SumOfRanks.toInt() > 0;
  QStringList names;
  for (int i = 0; i < 4 && ranked; ++i) {
    if (Facts.Parts[i].Active) names << In(Facts.Parts[i].Name);
  }
  return JoinWithAnd(names, English);
}

bool StatementWords::HasSeveralPercentiles() const {
  // The parts of the first round do not count once the second round alone gives the total. Two
  // active parts of the first round and one of the second give 1 and thus false with SecondRound,
  // but 3 and thus true without it.
  return Facts.Percentile && std::ranges::count_if(Facts.Parts, [&](const ExamPartFacts& part) {
                               return part.Active && !(Facts.SecondRound && part.FirstRound);
                             }) > 1;
}

// Result "21" needs the text of the condition itself. The other case, confined to one faculty,
// relies on the office's note instead, and ReasonOfRefusal passes on whichever of them applies.
static bool HasUnmetCondition(const StatementWords& words) {
  const DecisionFacts& facts = words.Facts;
  if (facts.Result == "21") return !facts.UnmetCondition.Czech.isEmpty();
  return words.At(Settings().FacultyCodeS) && !facts.Reason.isEmpty() && facts.HasExamination &&
         words.ResultIs({ "90", "91" });
}

static bool HadNoExamination(const DecisionFacts& facts) {
  return facts.Admits() && !IsLifelongKind(facts.Kind.left(1)) && facts.NeededNoExamination();
}

// The second half of Admits by itself: it tells a refusal for want of documents from one that the
// result brings.
static bool IsUnproved(const DecisionFacts& facts) { return facts.LacksDocuments() && facts.AfterDeadline; }

static QString Fulfilment(const StatementWords& words) {
  const DecisionFacts& facts = words.Facts;
  // A full programme (result "31") does not mean that the applicant failed the conditions, so
  // "failed" stays false there unless his documents are also missing after the deadline.
  const QVariantMap values = { { "failed", !facts.Admits() && (IsUnproved(facts) || facts.Result != "31") },
                               { "waived", words.ResultIs({ "40", "71" }) } };
  // The sentence is built in two steps: the inner text says how the conditions were met, and the
  // outer one, chosen by the result, receives it as "met".
  return words.Text(facts.Result == "32"   ? "notOpened"
                    : facts.Result == "31" ? "noCapacity"
                                           : "decided",
                    { { "met", words.Text(HadNoExamination(facts) ? "educationShown" : "fulfilled", values) },
                      { "failed", values["failed"] },
                      { "byCode", IsLifelongKind(facts.Kind.left(1)) && AtUniversity() },
                      { "number", facts.AdmittedNumber },
                      { "byDate", !words.At(Settings().FacultyCodeD) } });
}

static QStringList UndeliveredDocuments(const DecisionFacts& facts, bool english) {
  QStringList names;
  for (const RequiredDocument& document : facts.Documents) {
    // A document without a name cannot be listed and is passed over, so the list may be empty
    // although DocumentsMissing is set.
    if (!document.Delivered && !document.Name.IsEmpty())
      names << document.Name.In(english ? Language::English : Language::Czech);
  }
  return names;
}

static QString MissingDocuments(const StatementWords& words) {
  const DecisionFacts& facts = words.Facts;
  const QString kind = facts.Kind.left(1);
  QStringList missing;
  if (facts.EducationMissing)
    missing << words.Text("education" + (IsOneOf(kind, "BM") ? "B" : IsOneOf(kind, "DN") ? kind : QString()));
  missing << UndeliveredDocuments(facts, words.English);
  // With neither a note nor a document to name there is no sentence, and GivesReason can then find
  // that the refusal has no reason.
  if (facts.Reason.isEmpty() && missing.isEmpty()) return {};
  return words.Text("notSubmitted", { { "reason", facts.Reason }, { "list", JoinWithAnd(missing, words.English) } });
}

// Which of the two limits of the admission the applicant is below. Nobody is told so of one that he has reached, or
// that nobody has set, unless that leaves no reason.
static std::pair<bool, bool> MissedLimits(const StatementWords& words) {
  const DecisionFacts& facts = words.Facts;
  // Where the sum of ranks decides, reaching the points does not count as enough. Without a limit
  // of points it does.
  const bool enough =
      words.RankedSubjects().isEmpty() && (facts.PointsNeeded.isEmpty() || Reaches(facts.Total, facts.PointsNeeded));
  // The arguments are the other way round on purpose, since a lower rank is better: 120 admitted
  // "reaches" rank 100, but not rank 130.
  const bool placed = Reaches(facts.AdmittedNumber, facts.Rank);
  const bool points = facts.ByPoints && !(enough && facts.ByRank);
  return { points, facts.ByRank && !(placed && points && !enough) };
}

// Empty points count as missed here, "+" does not, and a recognised part never does, because
// nobody had to come to it.
static bool IsMissed(const ExamPartFacts& part) {
  return part.Active && !part.Recognised && QStringList{ "", "*" }.contains(part.Points);
}

// Some fields examine nothing but a language, and that of Czech only foreigners.
static bool WasToCome(const DecisionFacts& facts) {
  // Stricter than IsMissed: without HasExamination, empty points prove nothing, and only a "*"
  // shows that an examination was held.
  return facts.HasExamination || std::ranges::any_of(facts.Parts, [](const ExamPartFacts& part) {
           return part.Active && !part.Recognised && part.Points == "*";
         });
}

namespace {
enum class Absence { None, FromAPart, FromAll };
}

// Some faculties give the result of whoever did not come also to those who have missed a single part.
static Absence AbsenceOf(const DecisionFacts& facts) {
  if (!QStringList{ "21", "90", "91" }.contains(facts.Result) || !WasToCome(facts)) return Absence::None;
  // Result "21" is never treated as absence from everything; at most it goes on to the test for a
  // single part.
  if (facts.Result != "21" && std::ranges::none_of(facts.Parts, &ExamPartFacts::Sat)) return Absence::FromAll;
  // If no part is active, there is nothing to look at, and the result itself is taken as the sign
  // of a missed part.
  const bool missed =
      std::ranges::none_of(facts.Parts, &ExamPartFacts::Active) || std::ranges::any_of(facts.Parts, IsMissed);
  return missed ? Absence::FromAPart : Absence::None;
}

// Of the second round as a whole, or of a further part.
static QString MissedPart(const StatementWords& words) {
  // The minimum of the first round is passed on only if the missed part belongs to a later round;
  // whoever missed a part of the first is not told of it.
  const bool ofFirstRound = std::ranges::any_of(
      words.Facts.Parts, [](const ExamPartFacts& part) { return part.FirstRound && IsMissed(part); });
  return words.Text("absentLater", { { "rounds", ofFirstRound ? QString() : words.Facts.FirstRoundMinimum } });
}

// Where the letter gives the points, of each part or of the whole, it says so of them, if the limits are still known.
static QString MissedMinimum(const StatementWords& words) {
  QStringList names;
  for (const ExamPartFacts& part : words.Facts.Parts) {
    // Who failed the first round was not asked to the second.
    const bool asked = words.Facts.FirstRoundMinimum.isEmpty() || part.Points != "*";
    if (part.Active && part.BelowMinimum && part.Minimum > 0 && part.Points != "+" && asked)
      names << words.In(part.Name);
  }
  // An empty return means that the letter gives the figures elsewhere. If parts are named, that
  // holds for setting "D" alone; if none is, for "A", "C" and "D". GivesReason must therefore ask
  // IsBelowMinimum separately.
  if (words.Facts.PartsOfHisYear && IsOneOf(words.Faculty.uchBody, names.isEmpty() ? "ACD" : "D")) return {};
  return words.Text("missedMinimum", { { "parts", JoinWithAnd(names, words.English) } });
}

// One faculty may give the result of a part missed also to whoever is below a minimum.
static bool IsBelowMinimum(const DecisionFacts& facts) {
  // Both texts must be given, because Reaches is also false for an empty one and would make every
  // applicant without a first round look stopped.
  const bool stopped = !facts.FirstRoundPoints.isEmpty() && !facts.FirstRoundMinimum.isEmpty() &&
                       !Reaches(facts.FirstRoundPoints, facts.FirstRoundMinimum);
  return facts.Result == "20" ||
         (facts.Result == "21" && (stopped || std::ranges::any_of(facts.Parts, &ExamPartFacts::BelowMinimum)));
}

// The first case that fits wins, so the order matters: an unmet condition comes before absence,
// absence from everything before the limits, and missing documents last. Result "21" can pass
// through several of these tests before one gives a sentence.
static QString ReasonOfRefusal(const StatementWords& words) {
  const DecisionFacts& facts = words.Facts;
  const auto& parts = facts.Parts;
  if (HasUnmetCondition(words)) {
    return words.Text("unmet", { { "condition", facts.Result == "21" ? words.In(facts.UnmetCondition) : QString() },
                                   { "reason", facts.Reason } });
  }
  const Absence absence = AbsenceOf(facts);
  if (absence == Absence::FromAll) return words.Text("absent");
  if (facts.Result == "30") {
    const auto [points, rank] = MissedLimits(words);
    return words.Text("belowLine",
                      { { "byPoints", points }, { "byRank", rank }, { "byRanks", words.RankedSubjects() } });
  }
  if (facts.Result == "21" && (facts.LacksPartner || words.At(Settings().FacultyCodeG)) &&
      !facts.Kind.startsWith('D')) {
    // Looks at the second part by position; the three values listed are those that carry no number
    // of points.
    const bool absent = parts[0].Active && parts[1].Active && QStringList{ "", "+", "*" }.contains(parts[1].Points);
    const bool uncombined = facts.LacksPartner || IsOneOf(parts[5].Points, "012");
    // If neither holds, the refusal goes on to the general cases below.
    if (absent || uncombined)
      return words.Text("combinedStudy", { { "absent", absent }, { "uncombined", uncombined } });
  }
  if (absence == Absence::FromAPart) return MissedPart(words);
  if (IsBelowMinimum(facts)) return MissedMinimum(words);
  // Where the programme is full or not opened nobody has been asked for his documents before their deadline.
  const bool asked = !words.ResultIs({ "31", "32" }) || facts.AfterDeadline;
  return asked && facts.LacksDocuments() ? MissingDocuments(words) : QString();
}

// A decision that admits may wait for the proof, and leaves once he has brought it.
static QString ForeignEducation(const StatementWords& words) {
  const QString kind = words.Facts.Kind.left(1);
  // The letters accepted depend on the decision: an admission speaks of proved education only, a
  // refusal also of education not proved. "X" yields nothing here and is dealt with in
  // BuildDecisionStatements.
  const char* told = words.Facts.Admits() ? "A" : "AN";
  if (!IsOneOf(words.Facts.ForeignEducation, told) || !IsOneOf(kind, "BMDN")) return {};
  return words.Text("foreignEducation",
                    { { "proved", words.Facts.ForeignEducation == 'A' }, { "section", IsOneOf(kind, "BM") ? 4 : 5 } });
}

static QString Exemptions(const StatementWords& words) {
  if (!words.At(Settings().FacultyCodeS) || words.Facts.LacksDocuments()) return {};
  QStringList parts;
  for (int i = 0; i < 8; ++i) {
    const ExamPartFacts& part = words.Facts.Parts[i];
    if (!part.Active || !part.Recognised) continue;  // a former field may have had more
    // The faculty's own names are stored one place further on than the parts, hence i + 1: part 0
    // has name 1.
    const QString name = words.Faculty.uchJakZk == 2 ? words.In(part.Name) : words.Faculty.uchUZkNaz[i + 1];
    const QString points = IsOneOf(part.Points, "*+") ? QString() : part.Points;  // a language test gives none
    parts << words.Text(
        "exemptedPart",
        { { "part", DefaultIfEmpty(name, "???") }, { "points", words.Points(points) }, { "pointsNumber", points } });
  }
  return parts.isEmpty() ? QString() : words.Text("exempted", { { "parts", parts.join(", ") } });
}

static QString Sentences(const QStringList& sentences) {
  QStringList ended;
  for (const QString& sentence : sentences) {
    // The full stop is added only where it is missing, so "A", "" and "B." become "A. B.".
    if (!sentence.isEmpty()) ended << (sentence.endsWith('.') ? sentence : sentence + ".");
  }
  return ended.join(' ');
}

// Nothing is said of it to whoever did not need it or did not come.
static QStringList Examination(const StatementWords& words) {
  // Result "31" or "32", for example, yields an empty list, and FiguresOfDecision then returns no
  // figures either.
  const bool told = !HasUnmetCondition(words) && !words.Facts.NeededNoExamination() &&
                    !words.ResultIs({ "90", "91", "31", "32", "40", "50", "71", "79", "89" });
  return told ? ExamStatements(words) : QStringList();
}

QString FiguresOfDecision(const DecisionFacts& facts) {
  DecisionFacts documented = facts;
  // Both flags are cleared because Admits depends on them; the figures would otherwise change when
  // a document arrives.
  documented.EducationMissing = documented.DocumentsMissing = false;
  // A decimal comma belongs to the number, so "62,5" is one figure. This suits the Czech text,
  // which is the one built here whatever the language of the letter.
  static const QRegularExpression number(R"(\d+(,\d+)?)");
  QStringList figures;
  const QString text = Examination(StatementWords(documented, false)).join(' ');
  for (const QRegularExpressionMatch& match : number.globalMatch(text)) figures << match.captured();
  return figures.join(' ');
}

QStringList BuildDecisionStatements(const DecisionFacts& given, bool english) {
  const StatementWords words(given, english);
  const DecisionFacts& facts = words.Facts;
  const LetterWording& text = words.Text;
  const bool lifelong = IsLifelongKind(facts.Kind.left(1));
  const bool unmet = HasUnmetCondition(words);

  QStringList paragraphs, main;
  // With special conditions the Czech text gives the legal basis two paragraphs of its own;
  // otherwise it opens the main one. Lifelong study gets no such basis.
  if (!lifelong && facts.SpecialConditions && !english)
    paragraphs << text("basis") << text("specialBasis");
  else if (!lifelong)
    main << text("basis");
  if (facts.Result == "40") main << text("waivedForAll");
  if (facts.Result == "71") main << text("waivedOnRequest");
  if (HadNoExamination(facts)) main << text("noExamination");
  main << Fulfilment(words);
  // The order of these lines is the order of the printed sentences: outcome, reason, foreign
  // education, examination.
  if (!facts.Admits()) main << ReasonOfRefusal(words);
  main << ForeignEducation(words);
  main << Examination(words);
  paragraphs << Sentences(main);

  // Asks for a refusing result, not for Admits: a refusal that comes only from missing documents
  // does not bring this paragraph.
  if ((unmet && words.At(Settings().FacultyCodeS)) || (facts.ForeignEducation == 'X' && IsRefusingResult(facts.Result)))
    paragraphs << text("evidence");
  const QString last = Sentences({ Exemptions(words), lifelong && facts.Admits() ? text("disclaimer") : QString() });
  if (!last.isEmpty()) paragraphs << last;
  return paragraphs;
}

bool GivesReason(const DecisionFacts& given) {
  // IsBelowMinimum is asked apart from the text because MissedMinimum may be silent on purpose. An
  // empty reason in the remaining cases means that the application does not explain its own
  // refusal.
  const StatementWords words(given, false);
  // With these results the reason is the number of places, of applicants or of points.
  return words.Facts.Admits() || words.ResultIs({ "31", "32" }) || IsBelowMinimum(words.Facts) ||
         !ReasonOfRefusal(words).isEmpty() || !ForeignEducation(words).isEmpty();
}

// Uses the facts without Adjusted, so a "20" stays a matter of too few points, and no query for
// the test subject is made. The first reason that fits is told; results "30", "31" and "32" are
// passed as flags of their own.
QString BuildDecisionJustification(const DecisionFacts& facts, bool english) {
  const LetterWording text("decision_statements", english);
  const bool unproved = IsUnproved(facts);
  QString reason;
  if (facts.Result == "20")
    reason = text("tooFewPoints");
  else if (facts.Result == "21" && !facts.UnmetCondition.IsEmpty())
    reason = facts.UnmetCondition.In(english ? Language::English : Language::Czech);
  else if (AbsenceOf(facts) != Absence::None)
    reason = text("absence");
  else if (unproved)
    reason = text(facts.EducationMissing ? "educationUnproved" : "documentsMissing",
                  { { "list", JoinWithAnd(UndeliveredDocuments(facts, english), english) } });
  return text(
      "justification",
      { { "a", facts.Woman ? "a" : "" },
        { "failed", unproved || (IsRefusingResult(facts.Result) && !QStringList{ "30", "31" }.contains(facts.Result)) },
        { "reason", reason },
        { "outranked", facts.Result == "30" },
        { "full", facts.Result == "31" && !unproved },
        { "notOpened", facts.Result == "32" },
        { "unproved", unproved } });
}

QString DecisionReasonText(const DecisionFacts& facts) {
  QString text;
  for (const QString& paragraph : BuildDecisionStatements(facts, false)) text += QString(9, ' ') + paragraph + "\r\n";
  return text;
}
