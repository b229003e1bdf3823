/*
 * Checks the wording that explains an admission decision to an applicant: the statements of a
 * letter, the justification in one sentence, and whether a reason can be given. The earlier tests
 * start from facts made by hand and change a few of them per case; the later ones write rows into
 * a test database and let DecisionFactsOf derive the facts. The text depends on the PARAMS table
 * and on shared organisation settings as well as on the facts, so a house is set up before
 * anything is built, and changed settings are put back afterwards. Expected texts are mostly
 * fragments, so the wording around them may change freely.
 */
#include "domain/letters/admission/decision_statements.h"

#include <QScopedValueRollback>

#include "domain/letters/letter_house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

using Facts = DecisionFacts;

// The statement ends without a semicolon, so a test that appends more SQL must begin with one. The
// two days are those that the cases with LoweredMinimum look for as 15.06.2027 and 15.07.2027;
// they belong to the admission for 2027/2028, the year set in Passed().
static const QString kAllPrinted = R"(
    update PARAMS set PAUCHBODY = 'D', PAUCHPORADI = 'A', PAUCHPORADI2 = 'A', PAUCHJAKZK = 2, PAUCHNECASTZK = 'N',
                      PAUDKOMISE = date '2027-06-15', PAUDKOMISE2 = date '2027-07-15')";

// The figures agree with each other, and the cases rely on it: 41 + 33 gives the total of 74,
// which is above the 62 needed, and the maxima 60 + 40 give 100. A case that changes one figure
// leaves the others as they are. Designated initialisers must follow the order in which the fields
// are declared.
static Facts Passed() {
  Facts facts = { .Faculty = "90010",
                  .Kind = "B",
                  .Year = "2027/2028",
                  .Result = "10",
                  .HasExamination = true,
                  .ByPoints = true,
                  .Maximum = "100",
                  .PointsNeeded = "62",
                  .Total = "74",
                  .Rank = "5",
                  .RankTo = "7" };
  // The one part that belongs to the first round and the one part with a minimum; 41 points are
  // well above 20, yet a case can still set BelowMinimum by hand, because the flag is not worked
  // out from the points here.
  facts.Parts[0] = {
    .Active = true, .FirstRound = true, .Name = { "Matematika", "Maths" }, .Points = "41", .Minimum = 20, .Maximum = 60
  };
  // No minimum is given, so the letter is expected to name just the maximum for this part:
  // "Fyzika: maximálně 40 bodů".
  facts.Parts[1] = { .Active = true, .Name = { "Fyzika", "Physics" }, .Points = "33", .Maximum = 40 };
  return facts;
}

// Turns the examination into one of two rounds. Total is left alone, so with "8" the letter still
// says 74 points in all unless the case sets Total itself. The points are text with a decimal
// comma, as in "29,5".
static void TwoRounds(Facts& facts, const QString& first) {
  // The cases fall on both sides of this limit: 29,5 and 8 are below it, 41 and 58 above it.
  facts.FirstRoundMinimum = "30";
  facts.FirstRoundMaximum = "60";
  // The first round consists of part 0 alone in Passed(), so both fields must carry the same text;
  // otherwise the letter would give two results for one round.
  facts.FirstRoundPoints = facts.Parts[0].Points = first;
}

// Gives the faculty of Passed() the special role whose code is held in the chosen member. This
// writes to settings shared by all tests, so the caller must hold a QScopedValueRollback made
// beforehand.
static void At(QString OrganisationSettings::*faculty) { SettingsForTests().*faculty = "90010"; }

// Besides the choice of reasons, the passages pin the Czech agreement of numbers: 41 bod, 33 body,
// 8 bodů and 29,5 bodu. They also pin the gender of the applicant, as in "Uchazeč splnil" against
// "Uchazečka nesplnila".
TEST_CASE("the reasons of a decision agree with its result and its points") {
  // The leading semicolon closes the update in kAllPrinted. The test number 27150001 matches the
  // TestNumber of the one case that tells ranks by subject.
  LetterHouse house(kAllPrinted + R"(;
      insert into NUCHTEST (CTESTU, MATFYZ) values ('27150001', 'F');
      update PRIHLASKA set UREZTXT2 = '27150001', UOBOR = 'AVSEOB' where UIDENT = 1)");
  using S = OrganisationSettings;
  // Each case changes a fresh copy of Passed(). The refusals with result 30 show how the reason is
  // picked: with rank 5 and 4 places the applicant is told that he missed the ranking, while with
  // 40 places and 60 points against the needed 62 he is told only of the points. With 74 points
  // and 4 places it is only the ranking, as he has enough points.
  const struct {
    std::function<void(Facts&)> Vary;
    // A passage that starts with an exclamation mark must be absent from the text; the others must
    // occur in it.
    QStringList Passages;
    // Czech is the default, so a case names the language only when it wants English.
    bool English = false;
  } cases[] = {
    { [](Facts&) {},
      { "Uchazeč splnil všechny podmínky pro přijetí ke studiu, a proto děkan rozhodl",
        "bylo možné získat 100 bodů (Matematika: minimálně 20 bodů z maximálního počtu 60 bodů, Fyzika: maximálně 40 bodů).",
        "Počet bodů nutných pro přijetí stanovil děkan na 62 body.",
        "Uchazeč získal z přijímací zkoušky 74 body (Matematika: 41 bod, Fyzika: 33 body) a umístil se na 5. - 7. místě." } },
    { [](Facts&) {},
      { "has fulfilled all prescribed", "74 points (Maths: 41 points, Physics: 33 points) and was placed 5th - 7th." },
      true },
    { [](Facts& f) { f.Parts[0].BelowMinimum = true; }, { "Uchazeč splnil", "!nevyhověl" } },
    { [](Facts& f) { f.Result = "20", f.Woman = true, f.Parts[0].BelowMinimum = true; },
      { "Uchazečka nesplnila",
        "33 body, tedy nevyhověla minimální stanovené hranici pro část přijímací zkoušky Matematika)", "!nutných" } },
    { [](Facts& f) { f.Result = "20", At(&S::FacultyCodeC); },
      { "nedosáhl počtu bodů stanoveného", "se stejným výrokem" } },
    { [](Facts& f) { f.Result = "20", f.Parts[0].BelowMinimum = true, At(&S::FacultyCodeC); },  // with enough points
      { "74 body", "tedy nevyhověl", "!nedosáhl", "!neumístil", "!stejným výrokem" } },
    { [](Facts& f) { f.EducationMissing = f.AfterDeadline = true, At(&S::FacultyCodeC); },
      { "nepředložil", "umístil se na 5. - 7. místě", "!stejným výrokem" } },
    { [](Facts& f) { f.Result = "20", f.Total.clear(), f.Rank.clear(), f.Parts[0].Points = "*"; },
      { "Uchazeč získal z přijímací zkoušky: Matematika: nedostavil se, Fyzika: 33 body." } },
    { [](Facts& f) { f.Result = "30", f.ByRank = true, f.AdmittedNumber = "4", f.Total = "60"; },
      { "pro přijetí a neumístil se v pořadí stanoveném k přijetí.", "předem na 4 a počet bodů nutných" } },
    { [](Facts& f) { f.Result = "30", f.ByRank = true, f.AdmittedNumber = "4"; },  // who has enough points
      { "Uchazeč se neumístil v pořadí", "74 body", "!nedosáhl" } },
    { [](Facts& f) { f.Result = "30", f.ByRank = true, f.AdmittedNumber = "40", f.Total = "60"; },
      { "nedosáhl počtu bodů stanoveného pro přijetí.", "!neumístil" } },
    { [](Facts& f) { f.Result = "30", f.ByRank = true, f.AdmittedNumber = "40", f.PointsNeeded.clear(); },
      { "Uchazeč se neumístil v pořadí", "!nedosáhl" } },
    { [](Facts& f) { f.Result = "21", f.Parts[1].BelowMinimum = true; },  // who took every part
      { "nesplnil", "nevyhověl minimální stanovené hranici pro část přijímací zkoušky Fyzika", "!nedostavil" } },
    { [](Facts& f) { f.Result = "30", f.Parts[0].Recognised = true, f.Parts[0].Points = "*"; },
      { "74 body (Fyzika: 33 body)", "!nedostavil" } },
    { [](Facts& f) { f.Result = "21", f.UnmetCondition = { "zdraví" }; },
      { "protože nesplnil podmínku: zdraví.", "!získal" } },
    { [](Facts& f) {
       // The first round was passed, 41 against 30, and the asterisk marks a part that he did not
       // come to. The letter must therefore speak of the missed second round and say that its
       // result could not be determined, instead of reporting the total of 0.
       f.Result = "21", f.Total = "0", f.Parts[1].Points = "*", f.SecondRound = true, TwoRounds(f, "41");
     },
      { "se nedostavil k druhému kolu",
        "v prvním kole: Matematika: 41 bod, ale v druhém kole výsledek nemohl být stanoven (Fyzika: nedostavil se)" } },
    { [](Facts& f) { f.Result = "21", f.Parts[1].FirstRound = true, f.Parts[1].Points = "*", TwoRounds(f, "41"); },
      { "se nedostavil k další části přijímací zkoušky" } },  // of the first round
    { [](Facts& f) { f.Result = "20", TwoRounds(f, "29,5"); },
      { "nutné získat minimálně 30 bodů z maximálního počtu 60 bodů",
        "29,5 bodu, tedy nevyhověl minimální hranici stanovené pro postup", "!Fyzika" } },
    { [](Facts& f) { f.WaiverPoints = "55", f.Parts[1].Recognised = true, TwoRounds(f, "58"); },
      { "alespoň 55 bodů.", "druhé kolo (Fyzika) bylo podle podmínek přijímacího řízení prominuto" } },
    { [](Facts& f) { TwoRounds(f, "8"); },
      { "Matematika: 8 bodů, celkem 74 body (první kolo: 8 bodů, Fyzika: 33 body)" } },
    { [](Facts& f) { TwoRounds(f, "8"), f.Result = "30", f.Total = "41"; }, { "celkem 41 bod (", "!nevyhověl" } },
    { [](Facts& f) { TwoRounds(f, "-"); }, { "se umístil na 5. - 7. místě", "!získal v prvním kole" } },
    { [](Facts& f) { f.WaiverPoints = "55", f.Parts[1].FirstRound = true, TwoRounds(f, "58"); },
      { "celkem 74 body", "!prominuto na základě" } },
    { [](Facts& f) { f.Percentile = true, f.Parts[0].RawPoints = "18", f.Parts[0].Weight = 0.5; },
      { "celkový průměrný percentil 100 (Matematika: minimálně percentil 20 z maximálního percentilu 100 s váhou 0,5",
        "percentil 41 spočtený z dosaženého výsledku 18 z maximálního možného zisku 60" } },
    { [](Facts& f) { f.Result = "90", f.ForeignEducation = 'X'; },
      { "se nedostavil k přijímací zkoušce.\nTím děkan", "!bodů" } },
    { [](Facts& f) { f.Result = "40", f.ForeignEducation = 'A'; },
      { "děkan upustil", "splnil i ostatní podmínky", "doložil splnění", "odst. 4 a 7", "!bodů" } },
    { [](Facts& f) { f.EducationMissing = true, f.ForeignEducation = 'N'; }, { "Uchazeč splnil", "!doložil" } },
    { [](Facts& f) { f.Result = "30", f.Total = "60", f.ForeignEducation = 'N'; }, { "nedoložil splnění" } },
    { [](Facts& f) { f.Parts = {}, f.HasExamination = false; },  // the field has kept the limits of a former one
      { "žádné další podmínky", "vzdělání doložil, a proto", "!bodů" } },
    { [](Facts& f) { f.EducationMissing = true; }, { "Uchazeč splnil", "!nepředložil" } },
    { [](Facts& f) {
       // AfterDeadline is what makes missing papers count; a case above with EducationMissing
       // alone still reads "splnil". The document flagged true is left out of the list, and the
       // other two follow the proof of education, the last one joined by "a".
       f.EducationMissing = f.AfterDeadline = true,
       f.Documents = { { { "foto" } }, { { "posudek" } }, { { "esej" }, true } };
     },
      { "nesplnil", "nepředložil doklad o dosažení středního vzdělání s maturitní zkouškou, foto a posudek." } },
    { [](Facts& f) { f.Result = "31", f.Kind = "C"; },
      { "Zájemce splnil", "z kapacitních důvodů", "Kapacita byla", "!stanovila", "!nenese" } },
    { [](Facts& f) { f.Result = "31", At(&S::FacultyCodeD); }, { "z kapacitních důvodů.", "!Kapacita" } },
    { [](Facts& f) { f.Result = "31", f.EducationMissing = f.AfterDeadline = true; },
      { "nesplnil", "a nepřijímá se ani z kapacitních důvodů", "nepředložil", "!, ale nepřijímá" } },
    { [](Facts& f) { f.Result = "31", f.EducationMissing = true; }, { "Uchazeč splnil", "!nepředložil" } },
    { [](Facts& f) { f.Result = "32", f.EducationMissing = true; },
      { "Uchazeč se nepřijímá z důvodu nenaplnění", "!splnil", "!nepředložil" } },
    { [](Facts& f) { f.SpecialConditions = true, f.Total = "-"; },
      { "\nFakulta následně", "\nUchazeč splnil zvláštní podmínky", "!bodů" } },
    { [](Facts& f) { f.TestNumber = "27150001", f.SumOfRanks = "9", f.Parts[1].Rank = 9, At(&S::FacultyCodeE); },
      { "z předmětů Fyzika bylo", "umístil se se součtem pořadí 9 (Fyzika: 9. pořadí).", "!Matematika" } },
    { [](Facts&) { At(&S::FacultyCodeE); }, { "33 body) a umístil se na 5. - 7. místě.", "!součt" } },  // by points
    { [](Facts& f) { f.LoweredMinimum = "60", At(&S::FacultyCodeH); },
      { "V přijímacím řízení", "k datu 15.06.2027 zasedání přijímací komise se umístil", "k datu 15.07.2027",
        "hranici na 60 bodů." } },
    { [](Facts& f) {
       // The last examination, on 22 June, comes after the first day, 15 June, so a ranking as of
       // that day cannot be told and the plain one takes its place. The second day, 15 July, is
       // later and stays.
       f.LoweredMinimum = "60", f.LastExam = { 2027, 6, 22 }, At(&S::FacultyCodeH);
     },
      { "33 body) a umístil se na 5. - 7. místě", "k datu 15.07.2027", "!15.06." } },
    { [](Facts& f) {
       f.LoweredMinimum = "60", f.Year = "2028/2029", At(&S::FacultyCodeH);
     },  // the days are last year's
      { "umístil se na 5. - 7. místě", "!k datu" } },
    { [](Facts& f) { f.Year = "2026/2027", At(&S::FacultyCodeH); },  // the next year's
      { "umístil se na 5. - 7. místě", "!k datu" } },
    { [](Facts& f) { f.Parts[1].Recognised = true, At(&S::FacultyCodeS); },
      { "\nUchazeči byla na základě jeho žádosti",
        "Fyzika a z této části přijímací zkoušky mu byl započítán plný počet bodů, tj. 33 body." } },
    { [](Facts& f) { f.Parts[1].Recognised = true, f.Parts[1].Points = "+", At(&S::FacultyCodeS); },
      { "prominuta část přijímací zkoušky Fyzika.", "!započítán" } },
    { [](Facts& f) { f.Parts[2].Recognised = true, At(&S::FacultyCodeS); }, { "!prominuta" } },  // of a former field
  };
  // The facts and settings are renewed in each round, but the house is shared, so a case must not
  // change the database.
  for (const auto& one : cases) {
    // Must come before Vary, which may call At(). Without it a faculty role set by one case would
    // still hold in the following ones and change their wording.
    const QScopedValueRollback kept(SettingsForTests());
    Facts facts = Passed();
    one.Vary(facts);
    // Joined by line breaks, not spaces, because several passages begin with or contain one to
    // prove where a new paragraph starts.
    LetterHouse::ExpectIn(BuildDecisionStatements(facts, one.English).join('\n'), one.Passages);
  }

  Facts facts = Passed();
  // The first round's points are text that has to be read as a number; a word in their place must
  // end in an Error, not in a letter with a wrong reason.
  TwoRounds(facts, "mnoho");
  CHECK_THROWS_AS(BuildDecisionStatements(facts, false), Error);
}

// The steps build on one set of facts, so what an earlier step sets, such as BelowMinimum or
// Percentile, still holds in the later ones. Their order matters.
TEST_CASE("a refusal for the minimum of a part says so also where the letters give no points of the parts") {
  for (const char* points : { "A", "N" }) {
    LetterHouse house(QString("update PARAMS set PAUCHBODY = '%1'").arg(points));
    Facts facts = Passed();
    facts.Result = "20";
    // With no part marked as below its minimum, only the setting 'N' brings the general sentence
    // about the limit of the whole examination. Under 'A' that sentence must not appear.
    CHECK(BuildDecisionStatements(facts, false).join(' ').contains("hranici pro přijímací zkoušku.") ==
          (*points == 'N'));
    // Once a part is marked, the letter names it under both settings, even where the points of the
    // parts are not printed.
    facts.Parts[0].BelowMinimum = true;
    LetterHouse::ExpectIn(BuildDecisionStatements(facts, false).join(' '),
                          { "Uchazeč nevyhověl minimální stanovené hranici pro část přijímací zkoušky Matematika." });
    // An average percentile is out of 100, whatever the maxima of the parts are.
    facts.Percentile = true;
    CHECK(BuildDecisionStatements(facts, false).join(' ').contains("možné získat celkový průměrný percentil 100."));
    // When the limits on record are not those of the applicant's own year, naming a part by them
    // could mislead, so the text must fall back to the limit of the whole examination, although
    // BelowMinimum is still set.
    facts.PartsOfHisYear = false;  // the limits are those of the next admission
    facts.Parts[0].Minimum = 0;
    CHECK(BuildDecisionStatements(facts, false).join(' ').contains("hranici pro přijímací zkoušku."));
  }
}

// The rank is 5 to 7 throughout. With 5 places, three people share the last one, so a refused
// applicant must see "5. - 7." to understand it, though PAUCHPORADI2 = 'N' turns ranges off. With
// 4 places rank 5 is already out, and an admitted applicant needs no such explanation, so both
// read just "5.".
TEST_CASE("who shares the last place and is refused reads how many share it, also where the letters give no ranges") {
  LetterHouse house("update PARAMS set PAUCHPORADI = 'A', PAUCHPORADI2 = 'N'");
  const struct {
    const char *Result, *Places, *Told;
  } cases[] = { { "30", "5", "na 5. - 7. místě" }, { "30", "4", "na 5. místě" }, { "10", "5", "na 5. místě" } };
  for (const auto& [result, places, told] : cases) {
    Facts facts = Passed();
    facts.ByRank = true;
    facts.Result = result;
    facts.AdmittedNumber = places;
    LetterHouse::ExpectIn(BuildDecisionStatements(facts, false).join(' '), { told });
  }
}

// TwoRounds() sets a maximum of 60 points, but a percentile is told out of 100, so the sentence
// must ignore the 60 and keep the minimum of 30.
TEST_CASE("the percentile of the first round is called so also where the letters do not list the parts") {
  LetterHouse house("update PARAMS set PAUCHBODY = 'N'");
  Facts facts = Passed();
  facts.Percentile = true;
  TwoRounds(facts, "41");
  LetterHouse::ExpectIn(BuildDecisionStatements(facts, false).join(' '),
                        { "nutné získat percentil minimálně 30 z maximální hodnoty 100." });
}

// GivesReason is false where the result claims something that the facts deny: a missed part when
// he has points from each, an absence when he sat both parts, or missing documents when neither a
// document nor a note says which. Naming an unmet condition, a part below its minimum or a written
// note makes the same result explainable.
TEST_CASE("a refusal gives a reason unless the application contradicts it") {
  LetterHouse house;
  const std::pair<bool, std::function<void(Facts&)>> cases[] = {
    { true, [](Facts&) {} },
    { true, [](Facts& f) { f.Result = "20"; } },
    { true, [](Facts& f) { f.Result = "30"; } },
    { true, [](Facts& f) { f.Result = "32"; } },
    { false, [](Facts& f) { f.Result = "21"; } },  // he took every part
    { true, [](Facts& f) { f.Result = "21", f.Parts[1].Points = "*"; } },
    { true, [](Facts& f) { f.Result = "21", f.Parts[1].BelowMinimum = true; } },
    { true, [](Facts& f) { f.Result = "21", f.UnmetCondition = { "zdraví" }; } },
    { true, [](Facts& f) { f.Result = "90"; } },
    { false, [](Facts& f) { f.Result = "90", f.Parts[0].Sat = f.Parts[1].Sat = true; } },
    { false, [](Facts& f) { f.DocumentsMissing = f.AfterDeadline = true; } },
    { true, [](Facts& f) { f.DocumentsMissing = f.AfterDeadline = true, f.Reason = "nepředložil výpis"; } },
  };
  for (const auto& [given, vary] : cases) {
    Facts facts = Passed();
    vary(facts);
    CAPTURE(facts.Result.toStdString());
    CHECK(GivesReason(facts) == given);
  }
}

// These facts are built from nothing, not from Passed(), so a case sees only what it states. They
// also fix which reason wins: missing education is ignored until the deadline has passed, and
// result 32 speaks only of the programme that was not filled, even when the education is missing
// after the deadline.
TEST_CASE("the justification in one sentence") {
  LetterHouse house;
  const std::pair<Facts, const char*> cases[] = {
    { { .Woman = true, .Result = "10", .EducationMissing = true },
      "Splnila jste podmínky stanovené pro přijetí ke studiu." },
    { { .Result = "10", .EducationMissing = true, .AfterDeadline = true },
      "Nesplnil jste podmínky stanovené pro přijetí ke studiu (nedoloženo předchozí vzdělání)." },
    { { .Result = "10",
        .DocumentsMissing = true,
        .AfterDeadline = true,
        .Documents = { { { "foto" } }, { { "esej" }, true } } },
      "Nesplnil jste podmínky stanovené pro přijetí ke studiu (nedoloženy požadované doklady: foto)." },
    { { .Result = "21" }, "Nesplnil jste podmínky stanovené pro přijetí ke studiu." },
    { { .Result = "91", .HasExamination = true },
      "Nesplnil jste podmínky stanovené pro přijetí ke studiu (neúčast u přijímací zkoušky)." },
    { { .Woman = true, .Result = "31" },
      "Splnila jste podmínky stanovené pro přijetí ke studiu, ale nebyla jste přijata z kapacitních důvodů." },
    { { .Result = "32", .EducationMissing = true, .AfterDeadline = true },
      "Nebyl jste přijat z důvodu nenaplnění minimální kapacity programu." },
    { { .Result = "30" },
      "Splnil jste podmínky stanovené pro přijetí ke studiu, ale v pořadí nejlepších jste se umístil za stanoveným nejvyšším počtem přijímaných uchazečů." },
  };
  // The whole sentence is compared, so any extra word or changed stop fails here, unlike in the
  // tests that look for passages.
  for (const auto& [facts, sentence] : cases)
    CHECK(BuildDecisionJustification(facts, false) == QString("Odůvodnění: ") + sentence);
}

// Both parts have 10 points against a minimum of 20, and they differ only in UZK1UZN = 'A' on the
// first. Recognition alone must therefore clear the flag.
TEST_CASE("a part of the examination that was recognised is not told as one below its minimum") {
  TestHouse house(R"(
    update FDOPARAM set MINB1 = 20, MINB2 = 20 where FID = 1;
    update PRIHLASKA set UFID = 1, UFAK = '90010', UZK1 = 10, UZK1UZN = 'A', UZK2 = 10 where UIDENT = 1)");
  // Read after the updates, since the facts come from this row and not from later changes of the
  // table.
  QueryRows application = Rows("select * from NUCHA where UIDENT = 1");
  const Facts facts = DecisionFactsOf(application, false);
  CHECK_FALSE(facts.Parts[0].BelowMinimum);
  CHECK(facts.Parts[1].BelowMinimum);
}

// Both UZK1 and UZK2 have points, so result 21 cannot be put down to a missed part; the letter has
// to name the lack of another combinable field instead.
TEST_CASE("who is refused because he has no second half-field is told so, whatever parts the examination has") {
  TestHouse house(
      "update PRIHLASKA set UFID = 1, UFAK = '90010', UVPR = '21', UZK1 = 30, UZK2 = 30, UZK6 = 1 where UIDENT = 1");
  // Keeps the shared settings as they were before At() and restores them even if a check below
  // ends the test early.
  const QScopedValueRollback kept(SettingsForTests());
  At(&OrganisationSettings::TwoPartFaculty);
  QueryRows application = Rows("select * from NUCHA where UIDENT = 1");
  CHECK(BuildDecisionStatements(DecisionFactsOf(application, false), false).join(' ').contains("další kombinovatelný"));
}

// UZK2 and UZK3 are both null and differ only in the type of their part. Type 'U' yields the
// asterisk of someone who did not come, while type 'X' yields empty points, so no absence is told
// for it.
TEST_CASE("nobody is told that he did not come for points that are given without an examination") {
  TestHouse house(R"(
    update PARAMS set PAUCHJAKZK = '0', PAUCHPOCZKOUS = '3'; update FDOPARAM set TYP2 = 'X', TYP3 = 'U' where FID = 1;
    update PRIHLASKA set UFID = 1, UFAK = '90010', UVPR = '30', UZK1 = 10, UZK2 = null, UZK3 = null where UIDENT = 1)");
  QueryRows application = Rows("select * from NUCHA where UIDENT = 1");
  const Facts facts = DecisionFactsOf(application, false);
  CHECK(facts.Parts[1].Points == "");
  CHECK(facts.Parts[2].Points == "*");
}

// Two kinds of excused test are checked at once. The second part, Čes, is excused with a plus for
// one citizenship and counts as missed for the other. Of the two parts of type 'I' one is enough:
// UZK3 = 5 was taken, so the empty UZK4 is excused for both.
TEST_CASE("nobody is told that he did not come to a language test that he did not need") {
  LetterHouse house(R"(update PARAMS set PAUCHJAKZK = 2;
    update FDOPARAM set TYP2 = 'J', TYP3 = 'I', TYP4 = 'I', UCHAZKOUS = 'Mat*Čes*Ang*Něm*' where FID = 1;
    update PRIHLASKA set UFID = 1, UFAK = '90010', UVPR = '30', UZK1 = 10, UZK2 = null, UZK3 = 5, UZK4 = null where UIDENT = 1)");
  const std::pair<const char*, QString> citizens[] = { { "203", "+" }, { "276", "*" } };
  for (const auto& [country, ofCzech] : citizens) {
    // Changes the person, not the application, so the row of NUCHA has to be read again in each
    // round.
    house.Run(QString("update OSOBA set OOBC = '%1' where OIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 1)")
                  .arg(country));
    QueryRows application = Rows("select * from NUCHA where UIDENT = 1");
    const Facts facts = DecisionFactsOf(application, false);
    CHECK(facts.Parts[1].Points == ofCzech);
    CHECK(facts.Parts[3].Points == "+");  // the other one was taken
  }
}

// Guards against an excuse that goes too far: a recognised language must not hide that the other
// part was missed, and a language that is the whole examination must not be taken for one that he
// could leave out.
TEST_CASE("who did not come is told so, also with a certificate of a language or where only a language is examined") {
  LetterHouse house("update PARAMS set PAUCHJAKZK = 2; update PRIHLASKA set UFID = 1, UFAK = '90010' where UIDENT = 1");
  // Each case holds the assignments for the field, those for the application, and the words
  // expected. The second case runs on the rows left by the first: UZK1 and UZK2 are still null,
  // and only the recognition has to be cleared.
  const std::tuple<const char*, const char*, const char*> cases[] = {
    { "TYP2 = 'I', UCHAZKOUS = 'Mat*Ang*'", "UZK1 = null, UZK2 = null, UZK2UZN = 'A', UVPR = '21'", "další části" },
    { "TYP1 = 'I', UCHAZKOUS = 'Ang*'", "UPDAT1 = null, UZK2UZN = null, UVPR = '91'", "k přijímací zkoušce" },
  };
  for (const auto& [field, application, told] : cases) {
    // Both texts go in by one call of arg(), so a percent sign inside the first could not be
    // mistaken for a place to fill.
    house.Run(QString("update FDOPARAM set %1 where FID = 1; update PRIHLASKA set %2 where UIDENT = 1")
                  .arg(field, application));
    QueryRows row = Rows("select * from NUCHA where UIDENT = 1");
    LetterHouse::ExpectIn(BuildDecisionStatements(DecisionFactsOf(row, false), false).join(' '),
                          { "se nedostavil", told });
  }
}

// The inserted row copies its person, faculty and USKR from the application and repeats its
// document code '25', so that the two belong together. Results 'S' and 'X' must both give 'X';
// only 'N' may lead to the sentence that the education was not proved.
TEST_CASE("foreign education whose assessment was given up is not told as one that was not proved") {
  TestHouse house(R"(
    update PRIHLASKA set UFID = 1, UFAK = '90010', UDRUH = 'B', UABSSS_ZAHRDOKLAD = '25' where UIDENT = 1;
    insert into VZDELANIPRED (PID, PUOIDENT, PUFAK, PUSKR, PDOKLAD, PSTUPENVZD, PVYSL)
    select 1, UOIDENT, UFAK, USKR, '25', 'M', 'S' from PRIHLASKA where UIDENT = 1)");
  for (const auto& [result, told] :
       { std::pair("S", 'X'), std::pair("X", 'X'), std::pair("N", 'N'), std::pair("A", 'A') }) {
    // There is no condition, so each row of the table takes the result; the test relies on the
    // single one inserted above.
    house.Run(QString("update VZDELANIPRED set PVYSL = '%1'").arg(result));
    QueryRows application = Rows("select * from NUCHA where UIDENT = 1");
    CHECK(DecisionFactsOf(application, false).ForeignEducation == told);
  }
}

// The office's note stays in the application in both rounds, and only UPODKLADY changes. With 'N'
// the note is told as the reason; with 'A' the note is out of date and the missing proof of
// education is told alone.
TEST_CASE("nobody is refused for a document that has come since the office noted that it is missing") {
  LetterHouse house(R"(
    update PARAMS set PAUCHDPODKLADY = date '2027-01-01';
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'ZIV', '1');
    update PRIHLASKA set UFID = 1, UFAK = '90010', UDRUH = 'B', UVPR = '10', UVZDELANI = 'N',
                         UPODKLADYPOZN = 'nepředložil výpis' where UIDENT = 1)");
  // The clock must stand after the deadline of 1 January 2027 before the facts are read, because
  // missing papers count only once it has passed.
  house.SetNow("2027-10-05 10:00:00");
  // The full stop in each passage matters: it proves that the sentence ends there and that no
  // further document is listed behind it.
  for (const auto& [documents, told] : { std::pair("A", "doklad o dosažení středního vzdělání s maturitní zkouškou."),
                                         std::pair("N", "Uchazeč nepředložil výpis.") }) {
    house.Run(QString("update PRIHLASKA set UPODKLADY = '%1'").arg(documents));
    QueryRows application = Rows("select * from NUCHA where UIDENT = 1");
    CHECK(BuildDecisionStatements(DecisionFactsOf(application, false), false).join(' ').contains(told));
  }
}

// The field allows 60 and the course only 12. The course is tied to the application by its code,
// faculty and year, and the letter must give 12, as the 60 may be shared with other courses.
TEST_CASE("who is refused by a full course is told its own capacity, also where many share one field") {
  TestHouse house(R"(
    update FDOPARAM set MAXUCH = '60' where FID = 1;
    insert into CZV (KOD, FAKULTA, SKR, NAZEV, MAXPOC) values ('HVEZDY', '90010', '2027', 'Noční obloha', 12);
    update PRIHLASKA set UFID = 1, UFAK = '90010', USKR = '2027', UDRUH = 'C', UCZV = 'HVEZDY', UVPR = '31'
     where UIDENT = 1)");
  QueryRows application = Rows("select * from NUCHA where UIDENT = 1");
  CHECK(BuildDecisionStatements(DecisionFactsOf(application, false), false).join(' ').contains("předem na 12."));
}
