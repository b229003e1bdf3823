/*
 * Checks the previous education in the edited application: leaving exam, secondary school,
 * university and the faculty's own assessment of foreign education. The one entry point builds an
 * EducationChecks and runs its four groups in turn, stopping at the first refusal. Single codes
 * and years are checked before the rules that compare them with each other. The last group may
 * also change the row, after asking: it sets UVZDELANI to agree with the recorded assessment.
 */
#include "programs/applicant/record/education_checks.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/rules/recognised_degrees.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/applicant_input_checks.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "programs/applicant/record/edited_application.h"
#include "shell/organisation_settings.h"

// True for kinds B and M unless the faculty is on the list of exceptions. CheckLeavingExam passes
// it along with the year of the leaving exam.
bool NeedsLeavingExam(const EditedApplication& application) {
  return IsOneOf(application.Kind(), "BM") && !Settings().NoLeavingExamFaculties.Contains(application.Now("UFAK"));
}

namespace {
// Lets one function check both the secondary school and the university. It holds references to
// controls of the window, so it is meant only for the length of a call. Level is compared with
// STUPENVZD of the proof ("S" or "V"); LevelName only goes into the message.
struct ForeignSchool {
  TDBEdit &Country, &School, &Proof;
  TLabel &CountryLabel, &SchoolLabel, &ProofLabel;
  const char *Level, *LevelName;
};

// The private base gives the checks direct access to Row, Now and Flag of the application in edit.
class EducationChecks : EditedApplication {
 public:
  // The chain stops at the first false, so the user deals with one refusal at a time, and the
  // assessment, which can write to the row, is reached only when the rest has passed.
  bool Run() { return CheckLeavingExam() && CheckSchool() && CheckUniversity() && CheckAssessment(); }

 private:
  int ReadBirthYear() const;
  bool CheckLeavingExam();
  bool CheckSchool();
  bool CheckCodesAgainstTexts();
  bool CheckUniversity();
  bool CheckAssessment();

  TFUchazec& f_ = Window;
  // Read once, when the object is made. The base is initialised before the members, so Row can
  // already be used.
  const int born_ = ReadBirthYear();
};
}  // namespace

int EducationChecks::ReadBirthYear() const {
  QueryRows person = Rows("select ORODC, ODATNAR from OSOBA where OIDENT = :ID", { { "ID", Row["UOIDENT"].Value() } });
  // The birth number has precedence; the date of birth is used only when there is none.
  return person["ORODC"].IsNull() ? person["ODATNAR"].AsDay().year()
                                  : BirthNumberToYear(person["ORODC"].Text()).toInt();
}

static bool CheckForeignSchool(const ForeignSchool& of) {
  // The code is checked first, because its country is looked up by it below.
  if (!CheckCode({ of.School, of.SchoolLabel.Caption() }, { .Table = "ZAHRSKOLA" })) return false;
  const QString school = EnteredText(of.School), country = EnteredText(of.Country);
  // Without a foreign school the entered country is compared with itself, so an empty school never
  // causes a mismatch.
  const QString itsCountry = school.isEmpty() ? country : GetCodeListColumn("ZAHRSKOLA", school, "STAT");
  if (itsCountry != country) {
    return Refuse({ of.School }, "Neshoda států u položek " + Quoted(of.CountryLabel.Caption()) + " a " +
                                     Quoted(of.SchoolLabel.Caption()) + "\r\n(" + GetCodeName("ZEM", country) + ", " +
                                     GetCodeName("ZEM", itsCountry) + ")");
  }
  if (!CheckCode({ of.Proof, of.ProofLabel.Caption() }, { .Table = "VZDZAHRDOKLAD" })) return false;
  const QString proof = EnteredText(of.Proof);
  // An empty proof passes; a filled one must belong to the level of the school it stands with, so
  // a proof for a university is refused at the secondary school.
  return proof.isEmpty() || GetCodeListColumn("VZDZAHRDOKLAD", proof, "STUPENVZD") == of.Level ||
         Refuse({ of.Proof }, of.ProofLabel.Caption() + ": Doklad neodpovídá " + of.LevelName + " vzdělání");
}

bool EducationChecks::CheckLeavingExam() {
  // For kind B or M, a leaving exam in the year of admission, such as 2024 for 2024, makes this
  // true unless the faculty is excepted. It goes with the IZO to its check.
  const bool leavesThisYear =
      IsOneOf(Kind(), "BM") && Now("URMAT") == Now("USKR") && !Settings().NoSchoolCodeFaculties.Contains(Now("UFAK"));
  const QString birth = QString("rok narození uchazeče (%1)").arg(born_), begun = f_.LURokSS.Caption();
  if (!CheckIcoCode({ f_.EditUICO, "IZO střední školy", leavesThisYear }) ||
      !CheckCodeListBinding(f_.btUOborSK, f_.LUOborSK.Caption()) ||
      !CheckCodeListBinding(f_.cbUVzd, f_.LUVzd.Caption()) ||
      !CheckAcademicYearRange({ f_.EditURokSS, begun }, { .Min = born_, .Max = 9999, .MinText = birth }) ||
      !CheckAcademicYear({ f_.EditURMat, "rok maturity", NeedsLeavingExam(*this) }))
    return false;
  // Read after the start of the school has been checked against the year of birth. The later of
  // the two is the lower limit and is named in the message: born 2005 and begun 2020 give 2020,
  // without a start 2005 applies. The upper limit is the faculty's uchSkR, and four years more for
  // lifelong kinds, so 2024 becomes 2028.
  const int first = Row["UROKSS"].AsInt(), yearsToGo = IsLifelongKind(Kind()) ? 4 : 0;
  return CheckAcademicYearRange({ f_.EditURMat, f_.LURMat.Caption() },
                                { .Min = std::max(first, born_),
                                  .Max = Rules().uchSkR + yearsToGo,
                                  .MinText = first > born_ ? Quoted(begun) + " (" + Now("UROKSS") + ")" : birth });
}

bool EducationChecks::CheckSchool() {
  // The country is checked as a code first, then the school against the country, and last the
  // foreign school with its proof.
  if (!CheckCodeListBinding(f_.btUStatSS, "Stát SŠ") ||
      !CheckSecondarySchool({ .Country = f_.EditUStatSS,
                              .School = f_.EditUICO,
                              .ForeignSchool = f_.EditUAbsSS_Zahr,
                              .Kind = Kind(),
                              .CountryLabel = "Stát SŠ",
                              .SchoolLabel = f_.LUICO.Caption() }) ||
      !CheckForeignSchool({ f_.EditUStatSS, f_.EditUAbsSS_Zahr, f_.EditUAbsSS_ZahrDoklad, f_.LUStatSS, f_.LUAbsSS_Zahr,
                            f_.LUAbsSS_ZahrDoklad, "S", "SŠ" }))
    return false;
  // Fields 1 to 5 hold the averages of the years and field 6 that of the leaving exam; all have
  // the same whole-number limits.
  for (int year = 1; year <= 6; ++year) {
    const QString label = year < 6 ? QString("průměr za %1.ročník").arg(year) : "průměr za maturitu";
    if (!CheckIntRange({ f_.EditUPrS[year], label }, 100, 500)) return false;
  }
  return true;
}

// A university at home is given by codes, one abroad by texts.
bool EducationChecks::CheckCodesAgainstTexts() {
  const auto either = [](TControl& code, TControl& text, const QString& codeName, const QString& textName) {
    return CheckOnlyOneFilled(code, text, Quoted(codeName) + " nebo " + Quoted(textName));
  };
  // Once the programme is given by its code, its fields of study may not be given as texts;
  // without that code the texts are left to the other rules.
  const auto followsProgramme = [this](TControl& text, const QString& name) {
    return Now("UABSSTUPR").isEmpty() || EnteredText(text).isEmpty() ||
           Refuse({ text }, "Studijní program je vyplněn z číselníku.\r\n" + Quoted(name) +
                                " musí být také vyplněn z číselníku.");
  };
  const QString first = "Obor absolvované VŠ (zahraniční)", second = "2. " + first;
  // The rule about the programme comes before the pairs of fields, so a text beside a coded
  // programme is refused with that reason first.
  return either(f_.EditUAbsVS, f_.EditUAbsVS_Zahr, "Absolvovaná fakulta - VŠ", "Absolvovaná VŠ (zahraniční)") &&
         either(f_.EditUAbsStupr, f_.EditUAbsStupr_Text, "Studijní program", "Studijní program (zahraniční)") &&
         followsProgramme(f_.EditUAbsNObor1_Text, first) &&
         followsProgramme(f_.EditUAbsNObor2_Text, "2. obor absolvované VŠ (zahraniční)") &&
         either(f_.EditUAbsNObor1, f_.EditUAbsNObor1_Text, "Obor SIMS absolvované VŠ", first) &&
         either(f_.EditUAbsNObor2, f_.EditUAbsNObor2_Text, "2. Obor SIMS absolvované VŠ", second);
}

bool EducationChecks::CheckUniversity() {
  // Joined only to show whether anything else describes the university: one filled column is
  // enough to make it non-empty. The text itself is not meant to be read.
  QString described;
  for (const char* column : { "UABSSTUPR", "UABSNOBOR1", "UABSNOBOR2", "UABSVS_TEXT", "UABSSTUPR_TEXT",
                              "UABSNOBOR1_TEXT", "UABSNOBOR2_TEXT" })
    described += Now(column);
  // Each year is checked alone before CheckPreviousStudyYears compares them with each other, with
  // the year of birth and with the admission.
  return CheckCodeListBinding(f_.btUAbsVS, "absolvovaná fakulta - VŠ") &&
         CheckCodeListBinding(f_.btUAbsStupr, "studijní program") &&
         CheckAcademicYear({ f_.EditUAbsRok_Zahaj, "rok zahájení" }) &&
         CheckAcademicYear({ f_.EditUAbsRok, "rok ukončení" }) &&
         CheckPreviousStudyYears(
             { f_.EditUAbsRok_Zahaj, f_.EditUAbsRok, born_, Row["USKR"].AsInt(), Row["UBEH"].AsInt() }) &&
         CheckCodeListBinding(f_.btUAbsStatVS, "Stát absolvované VŠ") && CheckCodesAgainstTexts() &&
         CheckSecondarySchool({ .Country = f_.EditUAbsStatVS,
                                .School = f_.EditUAbsVS,
                                .ForeignSchool = f_.EditUAbsVS_Zahr,
                                .Kind = Kind(),
                                .Education = 'V',
                                .SecondCode = described,
                                .Year = Row["UABSROK"].AsInt(),
                                .CountryLabel = "Stát absolvované VŠ",
                                .SchoolLabel = f_.LUAbsVS_Text.Caption() }) &&
         CheckForeignSchool({ f_.EditUAbsStatVS, f_.EditUAbsVS_Zahr, f_.EditUAbsVS_ZahrDoklad, f_.LUAbsStatVS,
                              f_.LUAbsVS_Zahr, f_.LUAbsVS_ZahrDoklad, "V", "VŠ" });
}

// Foreign education that the faculty assesses itself is proved exactly when the assessment says so. Who has studied
// abroad may also name his secondary school.
bool EducationChecks::CheckAssessment() {
  const bool university = Now("UABSVS_ZAHRDOKLAD") == "60";
  // Decides which school is judged when both proofs are there: for kinds D, N and R the
  // university, for others the secondary school. With 25 and 60 filled, kind B therefore looks for
  // an assessment with proof 25, kind N for one with 60.
  const bool secondary = Now("UABSSS_ZAHRDOKLAD") == "25" && !(university && IsOneOf(Kind(), "DNR"));
  if (!secondary && !university) return true;
  // With several assessments min takes the lowest result, so one "A" beside an "N" is enough. No
  // assessment gives an empty value and counts as not proved. FAK is filled only when
  // AtUniversity() holds; otherwise the assessment of any faculty is accepted.
  const bool proved = Value(R"(
    select min(PVYSL) from VZDELANIPRED
     where PUOIDENT = :PERSON and PUSKR = :SKR and PDOKLAD = :PROOF
       and (:FAK is null or PUFAK = :FAK) and )" +
                                IsOfSchool(":SCHOOL") + " and " + IsDegreeFor(":KIND"),
                            { { "KIND", Kind() },
                              { "PERSON", Row["UOIDENT"].Value() },
                              { "SKR", Now("USKR") },
                              { "PROOF", secondary ? "25" : "60" },
                              { "SCHOOL", Row[secondary ? "UABSSS_ZAHR" : "UABSVS_ZAHR"].Value() },
                              { "FAK", AtUniversity() ? Now("UFAK") : QString() } },
                            "Nepodařilo se zjistit informace o posouzení vzdělání.")
                          .toString() == "A";
  // Nothing is asked when the box already agrees with the assessment, in either direction.
  if (proved == Flag("UVZDELANI")) return true;
  const QString question = "Položka %1 má být %2škrtnuta.\r\nMám ji %2škrtnout";
  // The same syllable fills both places of the question, "za" for ticking and "od" for unticking.
  // A refusal ends the checks with false and leaves the box as it was.
  if (!Ask({ f_.chbUVzdelani }, question.arg(Quoted(f_.chbUVzdelani.Caption()), proved ? "za" : "od"))) return false;
  Row["UVZDELANI"].Set(proved ? "A" : "N");
  return true;
}

// A new object for each run, so the year of birth is read afresh from the database.
bool CheckPreviousEducationOfApplicant() { return EducationChecks().Run(); }
