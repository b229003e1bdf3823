/*
 * Attaches to the fields of a study the handlers that run when the user leaves, changes or clicks
 * them. Many of them check that an edit is on, then write derived values into the row in QStud1 or
 * uncover the field for the date of a change. The Modified flag of a field links these steps: it
 * says that the user typed, and clearing it keeps the same change from being handled twice.
 * Existing studies are compared with their saved field values, while StudyEdit holds the state
 * letters and the result that were there before.
 */
#include "programs/student/record/study_field_editors.h"

#include "common/sql/row_helpers.h"
#include "domain/ceremonies/ceremony_state.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/distinction_check.h"
#include "domain/rules/study_codes.h"
#include "domain/subjects/subject_lists.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_save_checks.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// A new study has no saved values to compare with and no date of a change, so the handlers for
// tracked values stop here for it.
static bool EditsExisting(const TFStudent& f) { return f.PanelOkCanc.Visible() && !NewStudyMode; }

// ---- the language of teaching

bool IsTraineeFinancing() {
  const QString financing = FStudent->QStud1["SFINANCE"].Text();
  return financing == "7" || financing == "11";
}

void UprJazykVyuky() {
  TFStudent& f = *FStudent;
  if (!f.Editing()) return;
  const bool isFree = IsTraineeFinancing();
  f.CBSVyJazyk.SetEnabled(isFree);
  f.CBSVyJazyk.SetGround(isFree ? clYellow : clWindow);
}

void ZmenJazykVyuky() {
  Dataset& study = FStudent->QStud1;
  // Comparing the count of failures before and after tells a failed query from a field of study
  // without a usable language; without it a failure would store "CZE".
  const int failures = MainSession().Failures();
  QString language = GetCodeListColumn("OBOR", study["SOBOR"].Text(), "JAZYK").toUpper();
  if (!CodeExists({ .Table = "JAZYKST", .Code = language, .Required = true, .ReportErrors = true })) language = "CZE";
  if (MainSession().Failures() != failures) throw Error("Jazyk výuky se nepodařilo zjistit z oboru studia.");
  if (study["SVYJAZYK"].Text() != language) study["SVYJAZYK"].Set(language);
  if (NewStudyMode) SetPreferEnglish(language != "CZE");
}

void ShowLanguageChangeDate(bool focus) {
  TFStudent& f = *FStudent;
  f.EditSVyJazyk.SetModified(false);
  f.EditSDVyJazyk.SetVisible(true);
  f.LSDVyJazyk.SetVisible(true);
  if (focus) f.EditSDVyJazyk.SetFocus();
}

void NastavJazykVyuky() {
  TFStudent& f = *FStudent;
  UprJazykVyuky();
  // An enabled choice means that the language is free and stays as the user has it; only a locked
  // one is overwritten with that of the field of study.
  if (f.CBSVyJazyk.Enabled()) return;
  ZmenJazykVyuky();
  if (!NewStudyMode && f.QStud1["SVYJAZYK"].Text() != GetSavedFieldValue("SVYJAZYK")) ShowLanguageChangeDate(false);
}

// ---- a tracked value was changed: since when does it hold?

// What the program itself wrote into the field shows the date, too, but does not take the user there.
static void ShowChangeDate(TDBEdit& edit, TDBEdit& date, TLabel& label, bool focus) {
  // Read before the flag is cleared. A typed change counts even when the text equals the saved
  // one; an untyped one counts only when it differs.
  const bool entered = edit.Modified();
  if (!EditsExisting(*FStudent) ||
      (!entered && edit.BoundField()->Text() == GetSavedFieldValue(edit.BoundField()->Name)))
    return;
  edit.SetModified(false);
  date.SetVisible(true);
  label.SetVisible(true);
  if (entered && focus) date.SetFocus();
}

static void editSOborExit(TComponent*) {
  TFStudent& f = *FStudent;
  if (!f.Editing()) return;
  // Has to come before ShowChangeDate, which clears Modified. If the language cannot be found, the
  // exception leaves the flag set and the next exit tries again.
  if (f.editSObor.Modified()) ZmenJazykVyuky();
  ShowChangeDate(f.editSObor, f.EditSDObor, f.LSDObor, false);
}

static void EditSFINANCEExit(TComponent*) {
  TFStudent& f = *FStudent;
  if (!f.Editing() || !f.EditSFINANCE.Modified()) return;
  ShowChangeDate(f.EditSFINANCE, f.EditSDFinance, f.LSDFinance, true);
  // Financing decides whether the language is free: going from "7" to "1" locks the choice and
  // puts back the language of the field of study.
  NastavJazykVyuky();
}

static void editSFinanceDokExit(TComponent*) {
  TFStudent& f = *FStudent;
  if (f.QStud1["SDRUH"].Text() == "D") ShowChangeDate(f.editSFinanceDok, f.editSDFinanceDok, f.LSDFinanceDok, true);
}

static void EditSVyJazykExit(TComponent*) {
  if (EditsExisting(*FStudent) && FStudent->EditSVyJazyk.Modified()) ShowLanguageChangeDate(true);
}

// "Splnil": the day on which the user said so.
static Event FulfilledToday(TDBEdit& edit, const char* dateColumn) {
  return [&edit, dateColumn](TComponent*) {
    if (!EditsExisting(*FStudent) || !edit.Modified()) return;
    edit.SetModified(false);
    FStudent->QStud1[dateColumn].Set(GetServerDateTime().date());
  };
}

// ---- kind, dates and states

static void EditSDRUHExit(TComponent*) {
  TFStudent& f = *FStudent;
  if (!f.Editing() || !NewStudyMode) return;
  const QString kind = f.QStud1["SDRUH"].Text();
  if (IsOneOf(kind, "N")) f.QStud1["SNAVAZ"].Set("A");
  if (IsOneOf(kind, "DN")) f.QStud1["SPOPRVE"].Set("N");
  const bool degree = IsDegreeStudy(kind);
  f.PanelSocka.SetVisible(degree);
  f.chbPrukZdarma.SetVisible(!degree);
  f.LSPrukZdarma.SetVisible(!degree);
}

// A state whose date the user may not edit begins with the enrolment.
static void EditSDSTUPRExit(TComponent*) {
  TFStudent& f = *FStudent;
  if (!f.Editing() || f.EditSDSTUPR.ReadOnly()) return;
  Dataset& study = f.QStud1;
  const QVariant enrolled = study["SDSTUPR"].Value();
  if (!study["SSTAV"].IsNull()) {
    // SetStudyEditability sets Tag to 0 on a date that the user may not edit. Enrolled on 1
    // September with a present state, the study gets SDSTAV 1 September; with only a next state,
    // SDSTAV is emptied and SDNSTAV gets that day.
    if (f.editSDStav.Tag == 0) study["SDSTAV"].Set(enrolled);
  } else if (!study["SNSTAV"].IsNull() && f.editSDNStav.Tag == 0) {
    study["SDSTAV"].Clear();
    study["SDNSTAV"].Set(enrolled);
  }
}

static Event StateExit(const char* column, QChar& old) {
  return [column, &old](TComponent*) {
    TFStudent& f = *FStudent;
    if (!f.Editing()) return;
    EditSDSTUPRExit(nullptr);
    // Padding turns an empty text into a space, so there is always a first character. The new
    // letter is stored at once and the former one kept for the comparisons.
    const QChar now = f.QStud1[column].Text().leftJustified(1)[0], before = std::exchange(old, now);
    auto again = qScopeGuard([&] { old = before; });  // what failed is done when the user leaves the field once more
    if (now != before && (now == 'A' || before == 'A')) {
      if (!NewStudyMode) f.TSCvyslSZ.Click();
      // Leaving A clears a result such as "1", while "4", "F" and "=" stay.
      if (before == 'A' && !QStringList{ "4", "F", "=" }.contains(f.QStud1["SCVYSLSZ"].Text()))
        f.QStud1["SCVYSLSZ"].Clear();
    }
    FollowEndWithNames(f.QStud1, IsEnded(before), IsEnded(now));
    if (now != before) MarkRequired(f, RequiredInStudy());
    again.dismiss();
  };
}

// ---- results, teachers, stays, the ceremony

static void EditSCVyslSZExit(TComponent*) {
  TFStudent& f = *FStudent;
  // EditStartSCVyslSZ was taken when the user entered the field, so the box is worked out again
  // only when the result differs from that.
  if (!EditsExisting(f) || f.QStud1.State() != DatasetState::Edit || f.PanelCVysl1.Enabled() ||
      f.QStud1["SCVYSLSZ"].Text() == StudyEdit.EditStartSCVyslSZ)
    return;
  // The row may already carry the new state and reason, so the saved ones are handed over as the
  // old ones.
  f.chbCVysl.SetChecked(CheckDistinctionConditions(f.QStud1, { .AcademicYear = StudyFacultyParams.pmAktSkr,
                                                               .OldState = GetSavedFieldValue("SSTAV"),
                                                               .OldReason = GetSavedFieldValue("SPSTAV") })
                            .Earned);
}

static void EditSucitExit(TComponent*) {
  TFStudent& f = *FStudent;
  Dataset& study = f.QStud1;
  if (!f.Editing() || !f.EditSucit.Modified() || !SameCode(Settings().SupervisorUpdateFaculty, study["SFAK"].Text()) ||
      !IsOneOf(study["SDRUH"].Text(), "D"))
    return;
  const int failures = MainSession().Failures();
  const QString department = GetCodeListColumn("ZAM", study["SUCIT"].Text(), "USTAV").toUpper();
  // The throw leaves Modified set and the department as it was, so the next exit looks it up
  // again.
  if (MainSession().Failures() != failures) throw Error("Pracoviště školitele se nepodařilo zjistit.");
  study["SUSTAV"].Set(department);
  f.EditSucit.SetModified(false);
}

static void EditSStazSmlExit(TComponent*) {
  Dataset& study = FStudent->QStud1;
  const QString contract = FStudent->Editing() ? study["SSTAZSML"].Text().trimmed() : QString();
  if (contract.isEmpty()) return;
  for (const auto& [column, ofContract] : { std::pair("SSTAZ", "TYPSTAZE"), std::pair("SSTAZSTAT", "STAZSTAT") }) {
    // Only empty columns are filled, so the user's own entry stays, and so does what an earlier
    // contract brought.
    if (study[column].IsNull()) study[column].Set(GetCodeListColumn("SMLOUVY", contract, ofContract));
  }
}

static void chbSDiplNeClick(TComponent*) {
  TFStudent& f = *FStudent;
  if (!EditsExisting(f) || f.QStud1["SIDDIPL"].IsNull()) return;
  const bool wasAbsent = GetSavedFieldValue("SDIPLNE") == "A", absent = f.chbSDiplNe.Checked();
  if (wasAbsent && !absent) {
    // Should setting the box raise another click, neither branch applies then, as the box agrees
    // with the saved value again.
    f.chbSDiplNe.SetChecked(true);
    ShowMsg(kComesByTerm);
  } else if (!wasAbsent && absent && IsCeremonyTermStateU(f.QStud1["SIDDIPL"].AsInt()) &&
             !AskYesNo("Nastavujete neúčast na promoci u již uzavřeného termínu. Je to v pořádku", true)) {
    f.chbSDiplNe.SetChecked(false);
  }
}

static void cbSTypDiplChange(TComponent*) {
  TFStudent& f = *FStudent;
  // Index -1 means no choice, so the reset below does not bring the message a second time.
  if (f.chbMus.Checked() || f.cbSTypDipl.ItemIndex() < 0) return;
  ShowMsg("Není zadáno \"Meziuniverzitní studium\"");
  f.cbSTypDipl.SetItemIndex(-1);
}

// ---- names beside codes that have no list of their own

static void ShowCodeNames(TFStudent& f) {
  const struct {
    TDBEdit& Code;
    const char* Table;
    TEdit& Name;
  } names[] = {
    { f.editSOborSpec, "OBOR", f.eSOborSpec }, { f.EditSPlan, "PLANY", f.ESPlan }, { f.EditSFST, "FST", f.eSFst },
    { f.EditSDRUH, "DRUH", f.eSDruh },         { f.EditSFAK, "FAK", f.eSFak },     { f.editSSpec, "SPEC", f.eSSpec },
    { f.EditSSpecPul1, "SPEC", f.ESSpecPul1 }, { f.EditSCZV, "CZV", f.ESCZV },     { f.EditSucit, "ZAM", f.ESUcit },
  };
  for (const auto& one : names) {
    // The captures refer to the controls themselves and not to the local array, which is gone by
    // the time a handler runs.
    one.Code.OnChange = [&code = one.Code, table = one.Table, &name = one.Name](TComponent*) {
      name.SetText(GetCodeName(table, code.Text()));
    };
  }
  f.editSObor.OnChange = [&f](TComponent*) { f.editSObor.Hint = GetCodeName("OBOR", f.editSObor.Text()); };
  f.eTSZpovinn.OnChange = [&f](TComponent*) {
    const QString code = f.eTSZpovinn.Text().trimmed(),
                  name = code.isEmpty() ? QString() : GetSubjectField(code, StudyFacultyParams.pmAktSkr, "PNAZEV");
    f.eTSZpnazev.SetText(name.isEmpty() && !code.isEmpty() ? "???" : name);
  };
}

static const StudentCommands commands([](TFStudent& f) {
  ShowCodeNames(f);
  f.editSObor.ShowHint = true;
  f.editSObor.OnExit = editSOborExit;
  f.EditSFST.OnExit =
      f.EditSCZV.OnExit = [&f](TComponent*) { ShowChangeDate(f.EditSFST, f.EditSDDruhFST, f.LSDDruhFST, true); };
  f.EditSFINANCE.OnExit = f.BTSFinance.OnExit = EditSFINANCEExit;
  f.editSFinanceDok.OnExit = f.btSFinanceDok.OnExit = editSFinanceDokExit;
  f.EditSVYOBEC.OnExit = f.ESVyObec.OnExit = f.BTSVyobec.OnExit = [&f](TComponent* sender) {
    ShowChangeDate(f.EditSVYOBEC, f.EditSDVyObec, f.LSDVyObec, sender == &f.BTSVyobec);
  };
  f.EditSVyJazyk.OnExit = EditSVyJazykExit;
  f.EditSSPLNIL1.OnExit = FulfilledToday(f.EditSSPLNIL1, "SDSPLNIL1");
  f.EditSSPLNIL2.OnExit = FulfilledToday(f.EditSSPLNIL2, "SDSPLNIL2");

  f.EditSDRUH.OnExit = EditSDRUHExit;
  f.EditSDSTUPR.OnExit = EditSDSTUPRExit;
  f.EditSSTAV.OnExit = StateExit("SSTAV", StudyEdit.OldSStav);
  f.EditSNSTAV.OnExit = StateExit("SNSTAV", StudyEdit.OldSNStav);

  f.EditSCVyslSZ.OnEnter = [&f](TComponent*) { StudyEdit.EditStartSCVyslSZ = f.QStud1["SCVYSLSZ"].Text(); };
  f.EditSCVyslSZ.OnChange = f.EditSCVyslSZ.OnExit = EditSCVyslSZExit;
  f.EditSucit.OnExit = f.BTSUcit.OnExit = EditSucitExit;
  f.EditSStazSml.OnExit = f.BTSStazSml.OnExit = EditSStazSmlExit;
  f.EditSDPosta.OnKeyPress = [](TComponent*, QChar& character) {
    // Control characters below 32, such as Backspace, must pass. Of the rest "5" and "S" are kept,
    // while "a" or a space is dropped.
    if (character.unicode() >= 32 && !QString(".0123456789S").contains(character)) character = QChar();
  };
  f.chbSDiplNe.OnClick = chbSDiplNeClick;
  f.cbSTypDipl.OnChange = cbSTypDiplChange;
});
