// The pickers of an application whose choice depends on its other fields.
#include "common/sql/sql_conditions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/codelists/places.h"
#include "domain/rules/offered_courses.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "domain/services/organisation_register.h"
#include "domain/staff/committee_teachers.h"
#include "programs/applicant/record/application_field_editors.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Reads the dataset and not the control, so text still being typed counts only once it has been
// stored.
static QString Typed(const char* column) { return FUchazec->QUcha1[column].Text(); }
static QString Kind() { return Typed("UDRUH").left(1); }

static void Pick(CodeChoice choice, TDBEdit& code) { PickCodeIntoEdits(choice, { .CodeEdit = &code }); }

static void PickForeignSchool(const char* country, TDBEdit& code) {
  CodeChoice choice{ .Table = "ZAHRSKOLA",
                     .Faculty = "-",
                     .Condition = { "STAT = :STAT", { { "STAT", Typed(country) } } },
                     .Code = code.Text() };
  // Written through the bound field, and only after a confirmed choice; a cancelled one leaves the
  // old code.
  if (PickCode(choice)) code.BoundField()->Set(choice.Code);
}

static void PickCourse(TFUchazec& f) {
  CodeChoice choice{ .Table = "CZV", .Faculty = Typed("UFAK") };
  if (Settings().CourseYearInstallations.Contains(InstallationCode)) {
    const CourseCount courses =
        CountCzvCourses({ .Faculty = Typed("UFAK"), .Kind = Typed("UDRUH"), .Field = Typed("UOBOR") });
    // A negative count means that the courses could not be counted, so no picker opens. Zero goes
    // on and shows an empty choice.
    if (courses.Count < 0) return;
    choice.Condition = courses.Condition;
    choice.Required = !HasNoCourse(Kind());
  }
  Pick(choice, f.EditUCZV);
}

static void PickCommittee(TDBEdit& code) {
  CodeChoice choice{ .Table = "KOMUCHA", .Faculty = Typed("UFAK") };
  // Where the faculty ties committees to fields of study, the list starts with those of this
  // field, but the user may lift the restriction.
  if (GetFacultyParams().pmKomUchObor) {
    choice.Condition = { "OBOR = :OBOR", { { "OBOR", Typed("UOBOR") } } };
    choice.AllowLiftRestriction = true;
  }
  Pick(choice, code);
}

static void PickTeacher(TDBEdit& code, bool supervisor) {
  CodeChoice choice{ .Table = "ZAM", .Faculty = Typed("UFAK"), .AllowFacultyChange = !AtUniversity() };
  // Only the supervisor in kind D is limited to the committee's teachers, and not where the
  // faculty's parameter is U. The second teacher is chosen without this condition.
  if (supervisor && Kind() == "D" && GetFacultyParams().pmSkolitelPGS != "U")
    choice.Condition = MakeCommitteeTeacherCondition(Typed("UFAK"), Typed("UOBOR"), Typed("UFST"));
  Pick(choice, code);
}

// The specialisations of a programme to which one applies as a whole.
static void PickFieldOfEnrolment(TFUchazec& f) {
  if (Typed("UIDENT").isEmpty()) return void(ShowMsg("Neznámé ID přihlášky, nejprve nový záznam uložte."));
  // Here a is the offer applied for, with its field ao, and p is an offer of a candidate field o.
  // Both must share the programme STUPR, faculty, kind and form. The field applied for must have a
  // NOBOR1 longer than 15 characters that ends in 0000; if it ends in 0001, the subquery returns
  // nothing and the list is empty.
  const Where offered{ R"(KOD in (
    select p.OBOR
      from FDOPARAM p, OBOR o, FDOPARAM a, OBOR ao
     where a.FID = :APPLIED and ao.KOD = a.OBOR and length(ao.NOBOR1) > 15 and ao.NOBOR1 like '%0000'
       and (a.SPLATI is null or a.NEPOVSPEC is not null)
       and o.STUPR = ao.STUPR and p.OBOR = o.KOD and p.FAKULTA = a.FAKULTA and p.DRUH = a.DRUH and p.FST = a.FST
       and p.SPLATI is not null and (p.UPLATI is null or p.NEPOVSPEC is not null)))",
                       { { "APPLIED", Typed("UFID") } } };
  Pick({ .Table = "OBOR", .Faculty = "-", .Condition = offered }, f.EditUOborZapis);
}

static void PickStudyParameters(TFUchazec& f) {
  // The button can be pressed outside an edit too, and TakeFieldParameters would then write to a
  // row that is not open for changes.
  if (!f.QUcha1.Editing()) return;
  CodeChoice choice{
    .Table = "FDOP", .Faculty = Typed("UFAK"), .Condition = { "UPLATI = 'T'" }, .Required = true, .Code = Typed("UFID")
  };
  if (!AtInstallation(Settings().ProgrammeExemptInstallation)) {
    // Offers only fields of the same programme. The replacement by zeros on both sides lets fields
    // without a programme match each other, because in SQL null never equals null.
    AddCondition(choice.Condition, { R"(OBOR in (
      select KOD from OBOR
       where nvl(STUPR, '00000000000') = (select nvl(STUPR, '00000000000') from OBOR where KOD = :APPLIED)))",
                                     { { "APPLIED", Typed("UOBOR") } } });
  }
  // Choosing the current offer again does nothing; otherwise the language and the exam parameters
  // would be taken anew for no change.
  if (PickCode(choice) && !choice.Code.isEmpty() && choice.Code != Typed("UFID")) TakeFieldParameters(choice.Code);
}

static void PickPostcodeOf(const char* country, const char* district, TDBEdit& postcode) {
  // The district narrows the list only for addresses in country 203; for others the picker starts
  // without one.
  PickPostcode(Typed(country) == "203" ? Typed(district) : QString(), postcode);
}

static void LookUpPayer(TFUchazec& f) {
  if (!f.QUcha1.Editing()) return;
  // Must precede the reads below: a number just typed into the focused field is not in the dataset
  // yet and would be reported as missing.
  f.QUcha1.StoreTypedText();
  if (Typed("UICF").isEmpty() && Typed("UDICF").isEmpty()) return void(ShowMsg("Vyplňte IČO nebo DIČ"));
  const QString filled = Typed("UPLATCEF") + Typed("UULICEF") + Typed("UCPORIF") + Typed("UMESTOF") + Typed("UPSCF");
  if (!filled.isEmpty() &&
      !AskYesNo("Je vyplněn nějaký údaj o subjektu. Dohledáním bude přepsán. Chcete pokračovat", true))
    return;
  QStringList lines;
  LookupOrganisationByIcoDic(Typed("UICF"), Typed("UDICF"), lines);
  if (lines.isEmpty()) return;  // what was typed stays when the register does not answer
  QHash<QString, QString> found;
  // Split at the first equals sign only, so "nazev=A=B" gives the name "A=B".
  for (const QString& line : lines) found[line.section('=', 0, 0)] = line.section('=', 1);
  found["psc"].remove(' ');
  // An item the register did not send comes out of the hash empty and clears its column, so
  // nothing of the former payer is mixed with the new one. The postcode stays last: setting it
  // during typing calls TakePostcode, which reads the country to tidy it and fills in the country
  // itself when that is empty.
  for (const auto& [column, item] : { std::pair("UPLATCEF", "nazev"),
                                      { "UULICEF", "ulice" },
                                      { "UCPORIF", "cpori" },
                                      { "UMESTOF", "obec" },
                                      { "USTATF", "zem" },
                                      { "UPSCF", "psc" } })
    f.QUcha1[column].Set(found[item]);
}

// Alt+Down in the field presses the button, as with the bound code lists.
static void Connect(TDBEdit& field, TControl& picker, const std::function<void()>& pick) {
  // A hint the button already has is kept.
  if (picker.Hint.isEmpty()) picker.SetHint("Výběr z číselníku (Alt+Dolů)");
  // The action is copied into the handler, since the parameter ends with this call, while the
  // controls are captured by reference and must outlive their handlers.
  picker.OnClick = [pick](TComponent*) { pick(); };
  field.OnKeyDown = [&picker](TComponent*, KeyStroke& key) {
    // A disabled button must stay closed to the keyboard as well.
    if (key.Code != keyDown || !key.Alt || !picker.Enabled()) return;
    // Clearing the code marks the key as used, so the field does not act on it too.
    key.Code = 0;
    picker.Click();
  };
}

static const ApplicantCommands commands([](TFUchazec& f) {
// The action is variadic because the preprocessor splits arguments at commas inside braces. It
// becomes the body of a lambda, so Typed and Kind are read at each click and not when the window
// is built.
#define PICKER(column, ...) Connect(f.Edit##column, f.bt##column, [&f] { __VA_ARGS__; })
  PICKER(UAbsSS_Zahr, PickForeignSchool("USTATSS", f.EditUAbsSS_Zahr));
  PICKER(UAbsVS_Zahr, PickForeignSchool("UABSSTATVS", f.EditUAbsVS_Zahr));
  PICKER(UAbsSS_ZahrDoklad,
         Pick({ .Table = "VZDZAHRDOKLAD", .Condition = { "STUPENVZD = 'S'" } }, f.EditUAbsSS_ZahrDoklad));
  PICKER(UAbsVS_ZahrDoklad,
         Pick({ .Table = "VZDZAHRDOKLAD", .Condition = { "STUPENVZD = 'V'" } }, f.EditUAbsVS_ZahrDoklad));
  PICKER(UAbsVS_StupVzd, Pick({ .Table = "DRUH", .Condition = { "KOD in ('B', 'M', 'D')" } }, f.EditUAbsVS_StupVzd));
  PICKER(UCZV, PickCourse(f));
  PICKER(USpec, Pick({ .Table = "SPEC",
                       .Faculty = Typed("UFAK"),
                       .Condition = BuildSpecializationCondition(Kind(), Typed("UOBOR")) },
                     f.EditUSpec));
  PICKER(UUcit, PickTeacher(f.EditUUcit, true));
  PICKER(UUcit2, PickTeacher(f.EditUUcit2, false));
  PICKER(UCObecP2, Pick({ .Table = "COBEC", .ThirdFilter = Typed("UOBECP2") }, f.EditUCObecP2));
  // A municipality fills two fields, its code and the name of the town.
  PICKER(UObecP2, PickObec(Typed("UMESTOP2"), Typed("UKROKP2"), { f.EditUObecP2, f.EditUMestoP2 }));
  PICKER(UPscP2, PickPostcodeOf("USTATP2", "UKROKP2", f.EditUPscP2));
  PICKER(UPscF, PickPostcodeOf("USTATF", "UKROKF", f.EditUPscF));
  PICKER(UOborZapis, PickFieldOfEnrolment(f));
  f.bDohledatDleICODIC.OnClick = [&f](TComponent*) { LookUpPayer(f); };
  // Written out because the button is not named after the column: it picks a whole offer, of which
  // the field of study is one part.
  Connect(f.EditUObor, f.btFID, [&f] { PickStudyParameters(f); });
  // The term is captured by value, so each button keeps the field of its own term.
  for (int term = 1; term <= kExamTerms; ++term)
    Connect(f.EditUKomise[term], f.btUKomise[term], [&f, term] { PickCommittee(f.EditUKomise[term]); });
});
