/*
 * Works out which fields of the current study the user may edit and records it in the controls
 * themselves, mostly as Tag: -1 marks a field as open, 0 or 100 as locked. The answer comes from
 * the row in QStud1, the user's write rights and the settings of the installation, with
 * StudyHasNoExams and DepartmentFollowsSupervisor asking the database and the configuration for
 * two of the rules. SetStudyEditability applies its rules from top to bottom and a later one
 * overrides an earlier one, so their order matters.
 */
#include "programs/student/record/study_editability.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_conditions.h"
#include "domain/rules/study_codes.h"
#include "platform/ui/tab_stops.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header_indicators.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

bool StudyHasNoExams() {
  try {
    return SelectValues("ZKOUS", "count(*)", MakeIdWhere(tbZKOUS, { .Id = FStudent->QStud1["SIDENT"].Text() }))
               .toInt() == 0;
  } catch (const Error&) {
    // Without a count, exams are assumed, so SetStudyEditability keeps the credit box of an
    // existing study locked.
    return false;
  }
}

bool DepartmentFollowsSupervisor(Dataset& study) {
  // The first letter of the kind decides, and a faculty without the setting counts as "0", which
  // leaves the department free.
  return study["SDRUH"].Text().startsWith('D') &&
         GetWConfigValue(
             { .Module = "dipl_uc", .Name = "ustav_ze_skolitele", .Faculty = study["SFAK"].Text(), .Default = "0" }) ==
             "1";
}

void SetStudyEditability(bool editing, bool newStudy) {
  TFStudent& f = *FStudent;
  // With the dataset closed, state and kind come out empty instead of being read from a row that
  // is not there.
  const auto text = [&](const char* column) { return f.QStud1.Active() ? f.QStud1[column].Text() : QString(); };
  const QString state = text("SSTAV"), kind = text("SDRUH").left(1);
  const bool university = AtUniversity();
  // Editable, or locked with the Tag that keeps it so.
  const auto allow = [](std::initializer_list<TDBEdit*> edits, bool editable, int lockedTag = 0) {
    for (TDBEdit* edit : edits) {
      edit->Tag = editable ? -1 : lockedTag;
      edit->SetReadOnly(!editable);
    }
  };
  const auto allowBox = [](TDBCheckBox& box, bool editable) {
    box.Tag = editable ? -1 : 0;
    box.SetEnabled(editable);
  };
  const auto lockOff = [](std::initializer_list<TControl*> controls) {
    for (TControl* control : controls) {
      control->Tag = 0;
      control->SetEnabled(false);
    }
  };

  // Both start locked and are opened again below only where the study allows it.
  allow({ &f.EditSDSTUPR }, false);
  allowBox(f.chbSKreditni, false);
  if (f.editSDStav.Visible() && f.MayWrite("SDSTAV")) allow({ &f.editSDStav, &f.editSDNStav }, true);
  if (editing) {
    if (newStudy || state.isEmpty() || state == "X") {
      if (newStudy || (f.EditSDSTUPR.Visible() && f.MayWrite("SDSTUPR"))) allow({ &f.EditSDSTUPR }, true);
      // Takes back what the line for SDSTAV may have opened. The Tag 0 left here also tells
      // EditSDSTUPRExit to copy the date of enrolment into the date of the state.
      if (newStudy || state == "X" || text("SNSTAV") == "X") allow({ &f.editSDStav, &f.editSDNStav }, false);
    }
    if (newStudy || StudyHasNoExams()) allowBox(f.chbSKreditni, f.MayWrite("SKREDITNI"));
  }

  const bool course = f.MayWrite("SCZV") && (newStudy || kind.isEmpty() || !HasNoCourse(kind));
  allow({ &f.EditSCZV }, course);
  f.BTSCzv.Tag = course ? -1 : 0;
  allow({ &f.EditSDDipl }, (newStudy || text("SIDDIPL").isEmpty()) && f.MayWrite("SIDDIPL"), 100);
  const bool stateEditable = !(StudyStateVExpired && state == "V") && f.MayWrite("SSTAV");
  allow({ &f.EditSSTAV, &f.editSDoStav }, stateEditable);
  // Has to follow the opening of editSDStav above, else the date of a locked state would stay
  // open.
  if (!stateEditable) allow({ &f.editSDStav }, false);
  f.cbSStav.Tag = stateEditable ? -1 : 0;
  if (newStudy) {
    for (TLabel* label : { &f.LSIdDiplKde, &f.LSIdDiplKdy }) label->SetText({});
  }
  if (university) {
    // Only a state date from 1 January 2014 on locks the two fields below: with 31 December 2013
    // the right to SDIPL alone decides.
    const bool registered =
        !newStudy && state == "A" && IsDegreeStudy(kind) && f.QStud1["SDSTAV"].AsDay() >= QDate(2014, 1, 1);
    allow({ &f.EditSDipl, &f.EditSDiplm }, !registered && f.MayWrite("SDIPL"), 100);
  }
  allow({ &f.editSDnyPoMaxDoba }, WorksForWholeInstallation() && CurrentRights.akMatrika);
  if (newStudy && IsFeatureOn(Feature::MatriculationTerms)) {
    for (TControl* control : std::initializer_list<TControl*>{ &f.LSIdImatKde, &f.LSIdImatKdy, &f.eSDatImat,
                                                               &f.eSIdImat, &f.stSDMail, &f.eSIdImatUSA })
      control->SetText({});
    f.LSDMail.SetVisible(false);
  }
  SetFieldSpecialisationEditable(newStudy);
  if (IsFeatureOn(Feature::DatedSupervisors)) {
    allow({ &f.EditSucit, &f.EditSucit2, &f.EditSDUcit, &f.EditSDUcit2, &f.EditSUCTYP, &f.EditSUCTYP2 }, false);
    lockOff({ &f.BTSUcit, &f.BTSUcit2, &f.CBSUcTyp, &f.CBSUcTyp2 });
  }
  const bool departmentOfSupervisor = !newStudy && f.QStud1.Active() && DepartmentFollowsSupervisor(f.QStud1);
  const auto allowDepartment = [&](TDBEdit& edit, TControl& picker, const char* column) {
    const bool editable = !departmentOfSupervisor && f.MayWrite(column);
    allow({ &edit }, editable);
    // The picker is disabled in either case; -1 only marks it for the edit mode to enable later.
    lockOff({ &picker });
    if (editable) picker.Tag = -1;
  };
  allowDepartment(f.EditSUSTAV, f.BTsustav, "SUSTAV");
  allowDepartment(f.EditSUSTAV2, f.BTsustav2, "SUSTAV2");
  if (AtInstallation(Settings().InstallationB)) allow({ &f.EditSMailFak }, false);
  // What some studies lock keeps its place among the fields also before the first one that has it open.
  for (const TDBEdit* edit : { &f.EditSDSTUPR, &f.EditSCZV, &f.EditSSTAV, &f.editSDStav, &f.editSDoStav, &f.EditSSkr,
                               &f.EditSCVyslSZ, &f.EditSDipl, &f.EditSDiplm, &f.EditSDDipl }) {
    if (const Field* field = edit->BoundField(); field && f.MayWrite(field->Name)) KeepTabStop(*edit);
  }
}
