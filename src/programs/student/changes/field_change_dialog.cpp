/*
 * Gives the dialogs that change studies a choice of the new field and an interruptible run over
 * the list. The constructor copies the key values of the current study from the main window. The
 * choice lives in eFidKod: PickField writes it, its change makes ShowField refresh the names, and
 * Chosen reads it back with its codes. OK calls the derived Work, which checks the input and
 * passes its step to WalkStudies. During the run running_ keeps the dialog open, and a disabled
 * bPrerus is the signal to stop.
 */
#include "programs/student/changes/field_change_dialog.h"

#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/validation/checked_item.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"

FieldChangeDialog::FieldChangeDialog(const QString& name, const QString& caption) : TVanteroForm(name, caption) {
  const auto text = [](const char* column) { return FStudent->QStud1[column].Text(); };
  first_ = {
    .Fid = text("SFID"), .Faculty = text("SFAK"), .Kind = text("SDRUH"), .Form = text("SFST"), .Field = text("SOBOR")
  };
  firstProgramme_ = text("SSTUPR");
  firstProgramme2_ = text("SSTUPR2");
  LJmeno.SetBold();
  LJmeno.SetAccelerator(false);
  LFID_old.SetText("oldFID: " + first_.Fid);
  // Even when hidden, eFidKod holds the choice; the visible eObor is filled from it.
  SetVisible({ eFidKod, LFID_old }, IsDebugAccount());
  SetVisible({ bPrerus, Prubeh, LPrubeh }, false);
  for (TEdit* shown : { &eObor, &eFidNazev }) shown->SetReadOnly(true);
  eFidNazev.SetTabStop(false);
  eObor.OnKeyDown = [this](TComponent*, KeyStroke& key) {  // as in every edit of a code
    if (key.Alt && key.Code == keyDown && btFidObor.Enabled()) btFidObor.Click();
  };
  eFidKod.SetMaxLength(6);
  eObor.SetMaxLength(10);
  eDatum.SetMaxLength(10);
  btFidObor.SetHint("Vybírá se z povolených záznamů v Parametrech oborů.");
  eFidKod.OnChange = [this](TComponent*) { ShowField(); };
  bOK.OnClick = [this](TComponent*) {
    if (Work()) ModalResult = mrOk;
  };
  // Disabling the button is the whole request; the walk asks for it through Interrupted.
  bPrerus.OnClick = [this](TComponent*) { bPrerus.SetEnabled(false); };
  // An attempt to close during a run interrupts the run and is refused. Once running_ is false
  // again, the dialog closes.
  OnCloseQuery = [this] {
    bPrerus.SetEnabled(false);
    return !running_;
  };
}

Item FieldChangeDialog::FieldLines(const QString& label) {
  return Lines({
      { Label(label), Row({ eFidKod, Fill(Coded(eObor, eFidNazev, btFidObor)) }) },
      { Label("Druh:"), LDruh2 },
      { Label("Forma:"), LFst2 },
      { Label("Fakulta:"), LFak2 },
      { Label("&Datum změny"), Row({ eDatum, Spring }) },
  });
}

Item FieldChangeDialog::RunButtons() {
  return Buttons({ LFID_old }, { bOK("&OK"), bPrerus("&Přeruš"), bCancel("&Návrat") });
}

ProgrammeKey FieldChangeDialog::Chosen() const {
  const QString fid = eFidKod.Text().trimmed();
  // An empty choice asks the database nothing and gives empty codes.
  const auto column = [&](const char* name) {
    return fid.isEmpty() ? QString() : GetCodeListColumn("FDOP", fid, name);
  };
  return {
    .Fid = fid, .Faculty = column("FAKULTA"), .Kind = column("DRUH"), .Form = column("FST"), .Field = column("OBOR")
  };
}

bool FieldChangeDialog::WasReadSince(int failures) {
  return MainSession().Failures() == failures || Refuse({ eObor }, "Údaje nového oboru se nepodařilo načíst.");
}

void FieldChangeDialog::ShowField() {
  const ProgrammeKey chosen = Chosen();
  eObor.SetText(chosen.Field);
  eFidNazev.SetText(GetCodeName("OBOR", chosen.Field));
  LDruh2.SetText(GetCodeName("DRUH", chosen.Kind));
  LFst2.SetText(GetCodeName("FST", chosen.Form));
  LFak2.SetText(GetCodeName("FAK", chosen.Faculty));
}

void FieldChangeDialog::PickField(const Where& condition, bool anyFaculty) {
  // The condition is joined by "and" without brackets, so a caller that needs "or" at its top
  // level must bracket it.
  CodeChoice choice{ .Table = "FDOP",
                     .Faculty = first_.Faculty,
                     .Condition = { "SPLATI = 'T' and " + condition.Text, condition.Values },
                     .Required = true,
                     .AllowFacultyChange = anyFaculty,
                     .Code = eFidKod.Text() };
  if (PickCode(choice)) eFidKod.SetText(choice.Code);
}

bool FieldChangeDialog::IsOfFirstField(Dataset& study) const {
  return study["SFAK"].Text() == first_.Faculty && study["SDRUH"].Text() == first_.Kind &&
         study["SFST"].Text() == first_.Form && study["SOBOR"].Text() == first_.Field;
}

WalkEnd FieldChangeDialog::WalkStudies(const WalkStep& step) {
  // Reset on leaving by an exception too; otherwise the dialog could no longer be closed.
  const QScopedValueRollback running(running_, true);
  const auto showRun = [this](bool runs) {
    SetVisible({ bPrerus, Prubeh, LPrubeh }, runs);
    SetVisible({ bOK, bCancel }, !runs);
    bPrerus.SetEnabled(runs);
  };
  showRun(true);
  // The button can take the focus only after showRun has made it visible and enabled.
  bPrerus.SetFocus();
  const auto idle = qScopeGuard([&] { showRun(false); });
  FStudent->ShowListTab();
  // The walk opens no transaction of its own. Changed is set as soon as one study is stored, so it
  // stays true after an interruption.
  const ListWalk walk{ .InTransaction = false,
                       .Followed = true,
                       .Name = NameOfListedStudent,
                       .Stored = [this](Dataset&) { Changed = true; },
                       .Interrupted = [this] { return !bPrerus.Enabled(); },
                       .Bar = &Prubeh,
                       .Count = &LPrubeh };
  return WalkAroundList(walk, [&](Dataset&) {
    // Set before the step, because the question below and the notes of a step quote the name from
    // here.
    LJmeno.SetText(FStudent->LidCJmeno.Caption());
    try {
      step(ReloadListedStudy());
    } catch (const LeftOut& left) {
      // "No" ends the walk by Abort. "Yes" passes LeftOut on, so that the walk learns that this
      // study was not changed.
      if (!AskYesNo(LJmeno.Text() + " - " + left.Why + "\r\nChcete pokračovat od dalšího", true)) throw Abort();
      throw;
    }
  });
}
