// The buttons of the tabs "Škola" and "Studium" that choose a code for the edited study among those that fit its
// faculty, kind and field.
#include "common/feature_switches.h"
#include "common/forms/picker_key.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/persons/person_studies_window.h"
#include "domain/rules/offered_courses.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "domain/staff/committee_teachers.h"
#include "domain/validation/study_record_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

static constexpr int kDaysToCorrectTrainee = 31;

// Reads the open row and not the database, so the pickers follow values chosen earlier in the same
// edit and not yet saved.
static QString Edited(const char* column) { return FStudent->QStud1[column].Text(); }

// Sets the faculty of the edited study on its own copy of the choice, so callers give only the
// table and their conditions. The code and name go straight into the controls.
static bool Pick(CodeChoice choice, TEdit& code, TEdit* name) {
  choice.Faculty = Edited("SFAK");
  return PickCodeIntoControls(choice, { .CodeEdit = &code, .NameEdit = name });
}

static void PickFieldSpecialisation(TFStudent& f) {
  const Where ofProgramme(
      "SPLATI is not null and (substr(NOBOR1, -4) <> '0000' or NEPOVSPEC is not null)*STUPR = :PROGRAMME",
      { { "PROGRAMME", Edited("SSTUPR").mid(1) } });
  Pick({ .Table = "OBOR", .Condition = ofProgramme }, f.editSOborSpec, &f.eSOborSpec);
}

// The named column says whose specialisations are offered: those of the study's field (SOBOR) or
// of SOBORSPEC. The kind of the study narrows both.
static void PickSpecialisation(const char* field, TEdit& code, TEdit& name) {
  Pick({ .Table = "SPEC", .Condition = BuildSpecializationCondition(Edited("SDRUH"), Edited(field)) }, code, &name);
}

static void PickCourse(TFStudent& f) {
  CodeChoice choice{ .Table = "CZV" };
  // Elsewhere the whole list of courses is offered and no choice is demanded.
  if (AtUniversity() || AtInstallation(Settings().LifelongCourseInstallationCode)) {
    const CourseCount courses = CountCzvCourses({ .Faculty = Edited("SFAK"),
                                                  .Kind = Edited("SDRUH"),
                                                  .Field = Edited("SOBOR"),
                                                  .Year = Edited("SROKP").toInt() });
    // A negative count means that the courses could not be found out, so no list is opened.
    if (courses.Count < 0) return;
    choice.Condition = courses.Condition;
    choice.Required = !HasNoCourse(Edited("SDRUH").left(1));
  }
  Pick(choice, f.EditSCZV, &f.ESCZV);
}

// A trainee who has just come may have been entered with the wrong programme. Other studies keep theirs.
static Where FieldsOpenToStudy(Dataset& study) {
  // Starts from the valid fields and narrows them in one of two ways. A study with no field yet,
  // unless it is a fresh trainee's, gets no further condition.
  Where open("SPLATI = 'T'");
  const QDate enrolled = study["SDSTUPR"].AsDay();
  // The limit itself is outside: 30 days after enrolment the trainee still counts as fresh, 31
  // days after no longer. A date of enrolment still to come counts as well.
  const bool freshTrainee =
      study["SFINANCE"].Text() == "11" && !enrolled.isNull() && enrolled.daysTo(Clock().date()) < kDaysToCorrectTrainee;
  // Choosing among the fields of these four kinds also takes the right to delete studies; without
  // it the trainee is treated like the others.
  if (freshTrainee && CurrentRights.MayDelete(tbSTUD)) {
    AddCondition(open, "DRUH in ('B', 'M', 'N', 'D')");
  } else if (!study["SOBOR"].IsNull()) {
    // Keeps the kind and the programme of the present field. In SQL null never equals null, so nvl
    // puts the same zeros on both sides to let fields without a programme match each other; max
    // makes the inner query give exactly one value.
    AddCondition(open, { R"(DRUH = :KIND and OBOR in (
        select KOD from OBOR
         where nvl(STUPR, '00000000000') = (select nvl(max(STUPR), '00000000000') from OBOR where KOD = :FIELD)))",
                         { { "KIND", study["SDRUH"].Text() }, { "FIELD", study["SOBOR"].Text() } } });
  }
  return open;
}

static void PickFieldParams(TFStudent& f) {
  const QString before = Edited("SFID");
  CodeChoice choice{ .Table = "FDOP",
                     .Faculty = Edited("SFAK"),
                     .Condition = FieldsOpenToStudy(f.QStud1),
                     .Required = true,
                     .Code = before };
  // The defaults below are applied only for a really different choice, so confirming the present
  // one leaves the other columns alone.
  if (!PickCode(choice) || choice.Code.isEmpty() || choice.Code == before) return;
  f.QStud1["SFID"].Set(choice.Code);
  ApplyFieldOfStudyDefaults(choice.Code, NewStudyMode);
}

static void PickPlan(TFStudent& f) {
  // The button that helps is shown and led to first, because RefuseCommand does not return.
  if (Edited("SFAK").isEmpty()) {
    f.btFID.SetVisible(true);
    LeadTo(f.btFID);
    RefuseCommand("Nejprve vyberte studium.");
  }
  // A blank column adds no condition, so the less is known of the study, the more plans are
  // offered.
  Where fits;
  if (!Edited("SKREDITNI").isEmpty())
    AddCondition(fits, Edited("SKREDITNI") == "A" ? "KREDITNI = 'T'" : "KREDITNI is null");
  for (const QString column : { "FST", "DRUH", "OBOR", "SPEC" }) {
    // The value goes in as a parameter named after its column: a filled SOBOR adds "OBOR =
    // :PLAN_OBOR". The names must differ, as the conditions are joined into one.
    const QString value = f.QStud1["S" + column].Text();
    if (!value.isEmpty()) AddCondition(fits, { column + " = :PLAN_" + column, { { "PLAN_" + column, value } } });
  }
  // An empty list would tell the user nothing, so the plans are counted first and the way out is
  // named. Credit studies skip the count.
  if (Edited("SKREDITNI") != "A" && Value("select count(*) from PLANY where " + fits.Sql(), fits.Values).toInt() == 0)
    RefuseCommand(
        "Pro nekreditní studium není žádný plán.\r\nNa kreditní ho změní příkaz \"Student - Změna na kreditní studium\".");
  Pick({ .Table = "PLANY", .Condition = fits, .Required = true }, f.EditSPlan, &f.ESPlan);
}

static void PickSupervisor(TFStudent& f) {
  if (IsFeatureOn(Feature::NoTeacherPicker)) return;
  CodeChoice choice{ .Table = "ZAM" };
  // Only a doctoral study narrows the teachers, by its faculty, field and form.
  if (Edited("SDRUH") == "D")
    choice.Condition = MakeCommitteeTeacherCondition(Edited("SFAK"), Edited("SOBOR"), Edited("SFST"));
  Pick(choice, f.EditSucit, &f.ESUcit);
}

// The code of a double field is the codes of its halves, the first filled up to six characters.
static void MergeStudies(TFStudent& f) {
  // Joins the field of another study of the same person to this one. The halves may stand in
  // either order, so both are tried. Here only the edited row changes.
  const QString other = ShowDuplicateStudies({ .PersonId = Edited("SOIDENT"), .Mode = 'Q' });
  if (other.isEmpty()) return;
  const QString own = Edited("SOBOR");
  const QString second = Value("select SOBOR from STUDIUM where SIDENT = :ID", { { "ID", other } }).toString();
  // "AB12" and "CD34" give "AB12  CD34" with two spaces. If OBOR has no such code, "CD34  AB12" is
  // taken; FindFieldParams then decides whether the study can use it.
  QString both = own.leftJustified(6) + second;
  if (Value("select KOD from OBOR where KOD = :FIELD", { { "FIELD", both } }).isNull())
    both = second.leftJustified(6) + own;
  const std::optional<FieldParams> params = FindFieldParams(
      { .Faculty = Edited("SFAK"), .Kind = Edited("SDRUH"), .Form = Edited("SFST"), .Field = both }, UsedFor::Students);
  if (!params) RefuseCommand("Sloučení studií neprovedeno");
  f.QStud1["SFID"].Set(params->Fid);
  ApplyFieldOfStudyDefaults(params->Fid, NewStudyMode);
  // Set after the defaults, so that the joined code stands whatever they put into the column.
  f.QStud1["SOBOR"].Set(both);
  f.QStud1["SDOBOR"].Set(Clock().date());
  // Setting the column is not leaving the field, so the work tied to leaving it is started by
  // hand.
  Fire(f.editSObor.OnExit, &f.editSObor);
  // The other study is only remembered here. This comes last, so a refusal above leaves no study
  // marked for merging.
  StudyEdit.MergeSourceStudyId = other;
}

static void BeginInterUniversityStudy(TFStudent& f) {
  const std::optional<FieldParams> params = FindFieldParams({ .Fid = Edited("SFID") }, UsedFor::Students);
  if (!params || params->Mus.isEmpty()) {
    // The column stays empty, so the box has to go back before the refusal ends the command.
    f.chbMus.SetChecked(false);
    RefuseCommand("Není zadáno \"Meziuniverzitní studium\" v parametrech oborů");
  }
  f.QStud1["SMUS"].Set(params->Mus);
  if (!params->DiplomaType.isEmpty()) f.QStud1["STYPDIPL"].Set(params->DiplomaType);
  // A diploma type given by the field's parameters can't be changed by hand; without one the user
  // chooses.
  f.cbSTypDipl.SetEnabled(params->DiplomaType.isEmpty());
  // Takes back the deletion that unticking the box earlier in the same edit may have asked for.
  StudyEdit.DropPartnerSchools = false;
}

static void EndInterUniversityStudy(TFStudent& f) {
  const bool partners = CountForeignStays(f.QStud1["SIDENT"].AsInt()) > 0;
  // With "no" the box is ticked again and both columns keep their values.
  if (partners && !AskYesNo("Jsou vybrané vysoké školy. Smazat tento výběr ", true)) return f.chbMus.SetChecked(true);
  // Nothing is deleted yet; the flag only records the wish, and ticking the box again withdraws
  // it.
  StudyEdit.DropPartnerSchools = partners;
  f.QStud1["SMUS"].Clear();
  f.QStud1["STYPDIPL"].Clear();
  f.cbSTypDipl.SetEnabled(true);
}

// The program ticks the box only after the column, so a difference between the two is the user's doing.
static void FollowInterUniversityBox(TFStudent& f) {
  if (!f.QStud1.Active() || !f.chbMus.Focused()) return;
  const bool stored = !f.QStud1["SMUS"].IsNull();
  // The functions below may set the box back. Should that call this handler again, box and column
  // agree by then and the second call ends here.
  if (f.chbMus.Checked() == stored) return;
  if (!f.QStud1.Editing()) return f.chbMus.SetChecked(stored);
  stored ? EndInterUniversityStudy(f) : BeginInterUniversityStudy(f);
  ShowMusInfo();
  // The box is read afresh, because the user's "no" may have ticked it again.
  f.TMusSkol.SetEnabled(f.chbMus.Checked() && f.MayWrite("SSTAV"));
}

static const StudentCommands commands([](TFStudent& f) {
  // Wraps a picker so that it works only in an edit, with a beep otherwise. What was typed is
  // stored first; without that the conditions would be built from the former values.
  const auto whileEditing = [&f](const std::function<void(TFStudent&)>& pick) {
    return [&f, pick](TComponent*) {
      if (!f.QStud1.Editing()) return Beep();
      f.QStud1.StoreTypedText();
      pick(f);
    };
  };
  f.btSOborSpec.OnClick = whileEditing(PickFieldSpecialisation);
  f.btSSpec.OnClick = whileEditing([](TFStudent& f) { PickSpecialisation("SOBOR", f.editSSpec, f.eSSpec); });
  f.BTSSpecPul1.OnClick =
      whileEditing([](TFStudent& f) { PickSpecialisation("SOBORSPEC", f.EditSSpecPul1, f.ESSpecPul1); });
  f.BTSCzv.OnClick = whileEditing(PickCourse);
  f.btFID.OnClick = whileEditing(PickFieldParams);
  f.BTSPlan.OnClick = whileEditing(PickPlan);
  f.BTSUcit.OnClick = whileEditing(PickSupervisor);
  f.BtnSlucovaniStudii.OnClick = whileEditing(MergeStudies);
  f.chbMus.OnClick = [&f](TComponent*) { FollowInterUniversityBox(f); };

  // Each field is paired with the button that its key opens. The field of study opens the choice
  // of parameters, since its code follows from them.
  const std::pair<TEdit*, TButton*> pickers[] = {
    { &f.editSOborSpec, &f.btSOborSpec }, { &f.editSSpec, &f.btSSpec }, { &f.EditSSpecPul1, &f.BTSSpecPul1 },
    { &f.EditSCZV, &f.BTSCzv },           { &f.EditSPlan, &f.BTSPlan }, { &f.EditSucit, &f.BTSUcit },
    { &f.editSObor, &f.btFID },
  };
  for (const auto& [edit, picker] : pickers) OpenPickerByKey(*edit, *picker);
  f.btFID.SetTabStop(true);  // its field is only shown
});
