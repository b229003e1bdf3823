// How ./dev letter makes the decisions on admission and the notification of the result.
#include "domain/letters/admission/installation_b_decision.h"
#include "domain/letters/admission/installation_c_decision.h"
#include "domain/letters/admission/result_notification.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/print_graphics.h"
#include "shell/faculty_parameters.h"

namespace {
// Holds values, not references, so a sample can change its letter, print command and facts without
// touching those of another.
struct Sample {
  LetterInputs Letter;
  DecisionPrint Print;
  DecisionFacts Facts;
};
}  // namespace

// The numbers agree with each other: 41 and 33 points make the total of 74, the maxima 60 and 40
// make 100, and 74 is above the 62 needed. A sample that changes the points of a part has to
// change the total too.
static DecisionFacts SampleFacts(const LetterPerson& person) {
  DecisionFacts facts = { .Faculty = person["FAK"],
                          .Kind = person["DRUH"],
                          .Year = "2027/2028",
                          .Woman = person.IsWoman(),
                          .Result = "10",
                          .AfterDeadline = true,
                          .HasExamination = true,
                          .ByPoints = true,
                          .ByRank = true,
                          .Maximum = "100",
                          .PointsNeeded = "62",
                          .AdmittedNumber = "120",
                          .Total = "74",
                          .Rank = "31",
                          .RankTo = "33" };
  facts.Parts[0] = {
    .Active = true, .Name = { "Matematika", "Mathematics" }, .Points = "41", .Minimum = 20, .Maximum = 60
  };
  facts.Parts[1] = { .Active = true, .Name = { "Ústní pohovor", "Interview" }, .Points = "33", .Maximum = 40 };
  return facts;
}

// The changes are a list of assignments to columns of PRIHLASKA, without a comma at either end, as
// they are put between the fixed ones and the where clause. Values in them need their own SQL
// quotes.
static void AddSample(const QString& name, const QString& changes, const std::function<void(Sample&)>& draw) {
  const LetterSample::Setup setup = {
    .Program = 'U',
    .On = LetterSample::Surface::FinePdf,
    .Rows =
        "update PARAMS set PAUCHBODY = 'D', PAUCHPORADI = 'A', PAUCHPORADI2 = 'A', PAUCHADRTISK = 'A', "
        "PAUCHTELTISK = 'A', PAUCHURLTISK = 'A', PAUCHPGSUSTAV = 'A', PAUCHPGSUCIT = 'A', PAUCHPRILOHA = 'A';"
        "update PRIHLASKA set UDROZH = trunc(sysdate) - 40, UPDPRIJETI = trunc(sysdate) - 30" +
        (changes.isEmpty() ? "" : ", " + changes) + " where UIDENT = :ID"
  };
  // The function is captured by value, because the reference passed to AddSample may be gone by
  // the time the sample is drawn.
  LetterSample(name, setup, [draw](LetterInputs letter) {
    // The rows above switch on columns of PARAMS, so the parameters are loaded before anything
    // reads them.
    LoadFacultyParams();
    const TUdaje dean = DeanOf(letter.Person["FAK"]);
    const TParamsF& faculty = GetFacultyParams();
    // The dean replaces the signer, but the person who handles the matter is carried over from the
    // old signer; the right side is complete before the assignment overwrites it.
    letter.Signer = { SignerKind::Named, dean.Jmeno, dean.Fce, dean.FceA, letter.Signer.AdministeredBy };
    letter.Logo = LoadReportPicture({ .Faculty = CurrentFaculty, .Type = "L", .English = letter.English });
    // A marked and conformed copy with attachments brings out the most of the ending: the words
    // for a signature by hand, the confirmation of correctness and the line of attachments.
    Sample sample = { letter,
                      { .Copy = { .Marked = true, .Conformed = true },
                        .Place = letter.English ? faculty.KdeTiskA : faculty.KdeTisk,
                        .Date = "21.06.2027",
                        .Attachments = "pokyny k zápisu" },
                      SampleFacts(letter.Person) };
    draw(sample);
  });
}

// The variation runs before the print, so it can change the kind of decision and the copy as well
// as the facts.
static void AddDecision(const QString& name, const QString& changes, const std::function<void(Sample&)>& vary) {
  AddSample(name, changes, [vary](Sample& sample) {
    vary(sample);
    PrintAdmissionDecision(sample.Letter, sample.Print, sample.Facts);
  });
}

// Eight parts of 11 points make the total of 88 out of 200, and the four of the first round make
// 44 out of 100. The applicant thus passes the first round's minimum of 40 but misses the 120
// needed for admission. The two parts from SampleFacts are overwritten whole.
static void GiveEightParts(DecisionFacts& facts) {
  const Wording names[] = { { "Matematika", "Mathematics" },  { "Fyzika", "Physics" },
                            { "Chemie", "Chemistry" },        { "Biologie", "Biology" },
                            { "Anglický jazyk", "English" },  { "Všeobecný přehled", "General knowledge" },
                            { "Ústní pohovor", "Interview" }, { "Motivační dopis", "Letter of motivation" } };
  for (int i = 0; i < 8; ++i)
    facts.Parts[i] = {
      .Active = true, .FirstRound = i < 4, .Name = names[i], .Points = "11", .Minimum = 5, .Maximum = 25
    };
  facts.FirstRoundMinimum = "40";
  facts.FirstRoundMaximum = "100";
  facts.FirstRoundPoints = "44";
  facts.Maximum = "200";
  facts.PointsNeeded = "120";
  facts.Total = "88";
  facts.Rank = facts.RankTo = "214";
}

// The samples are added while the program starts, as the initialiser of this constant; its value
// has no other use.
static const bool added = [] {
  AddDecision("ROZH", {}, [](Sample&) {});
  // Kind D with a supervisor and an institute makes DoctoralDetails print the training. The lowest
  // codes are taken, so the sample does not depend on particular rows.
  AddDecision("ROZH-counterpart",
              "UDRUH = 'D', UUCIT = (select min(KOD) from ZAM), UUSTAV = (select min(KOD) from USTAV)",
              [](Sample& sample) { sample.Print.Copy.Number = 2; });
  // 12 points are below the part's minimum of 20, and with the 33 of the interview they make 45,
  // also below the 62 needed.
  AddDecision("ROZH-20", {}, [](Sample& sample) {
    sample.Facts.Result = "20";
    sample.Facts.Parts[0].Points = "12";
    sample.Facts.Parts[0].BelowMinimum = true;
    sample.Facts.Total = "45";
    sample.Facts.Rank.clear();
  });
  AddDecision("ROZH-21", {}, [](Sample& sample) {
    sample.Facts.Result = "21";
    sample.Facts.UnmetCondition = { "doložení zdravotní způsobilosti", "proof of medical fitness" };
  });
  // The same facts are drawn twice, with and without fitting, so the two letters differ only in
  // what FitOnOnePage does.
  for (const bool fitted : { false, true }) {
    AddDecision(fitted ? "ROZH-30-fitted" : "ROZH-30", {}, [fitted](Sample& sample) {
      GiveEightParts(sample.Facts);
      sample.Facts.Result = "30";
      sample.Facts.ForeignEducation = 'X';
      sample.Print.FitOnOnePage = fitted;
    });
  }
  for (const QString result : { "40", "71", "90" })
    AddDecision("ROZH-" + result, {}, [result](Sample& sample) { sample.Facts.Result = result; });
  for (const QString result : { "31", "32" })
    AddDecision("ROZH-" + result, "UDRUH = 'C'", [result](Sample& sample) { sample.Facts.Result = result; });
  AddDecision("ROZH-documents", {}, [](Sample& sample) { sample.Facts.EducationMissing = true; });
  // The column and the kind have to be set together, here and in the next sample:
  // PrintAdmissionDecision takes a decision for a changed one only when both agree.
  AddDecision("ROZHD", "UVPRDOPLNOVACI = 'A'", [](Sample& sample) { sample.Print.Kind = DecisionKind::Supplementary; });
  AddDecision("ROZH2", "UVPRPREZKUM = 'D'", [](Sample& sample) { sample.Print.Kind = DecisionKind::Review; });

  // Uses AddSample directly, as another function prints this letter. The missing education and the
  // one document give it something to ask for, and the time is written in the form of the letter's
  // language.
  AddSample("POZVZAP", {}, [](Sample& sample) {
    sample.Facts.EducationMissing = true;
    sample.Facts.Documents = { { { "potvrzení o zdravotní způsobilosti", "a medical certificate" } } };
    PrintResultNotification(
        sample.Letter, sample.Print, sample.Facts,
        { sample.Letter.English ? "06.09.2027*9.00#am" : "6.9.2027*9:00", "A101", "Hlavní budova" });
  });
  for (const QString kind : { "B", "C" }) {
    AddSample("ROZH-C" + QString(kind == "C" ? "-lifelong" : ""), "UDRUH = '" + kind + "'", [](Sample& sample) {
      sample.Print.FitOnOnePage = true;
      PrintInstitutionCAdmissionDecision(sample.Letter, sample.Print);
    });
  }
  // X is drawn as a first decision, the default kind; D and N are drawn as reviews, so that both
  // outcomes in the column are shown.
  for (const QString review : { "X", "D", "N" }) {
    AddSample(review == "X" ? "ROZH-B" : "ROZH2-B-" + review, "UVPRPREZKUM = '" + review + "'",
              [review](Sample& sample) {
                if (review != "X") sample.Print.Kind = DecisionKind::Review;
                PrintInstitutionADecision(sample.Letter, sample.Print, sample.Facts, "R/412/2027");
              });
  }
  return true;
}();
