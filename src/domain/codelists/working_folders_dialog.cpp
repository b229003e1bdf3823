/*
 * Lets the user switch the temporary folder and the documents folder between the system's one and
 * one picked by hand. Both are handled by the same code through a Part, which ties the stored
 * setting and the folder in force to the controls that show them. Open fills the controls once,
 * ShowState refreshes them after each click, and Apply writes the result back after OK.
 */
#include "domain/codelists/working_folders_dialog.h"

#include "common/forms/zoom_and_forms.h"
#include "common/workstation_settings.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/session_state.h"

namespace {
struct TFDirDocs : TVanteroForm {
  UI(TGroupBox, gbTmp, gbDocs)
  UI(TLabel, LOldTmp, LOldDocs)
  UI(TCheckBox, chbZmenTmp, chbZmenDocs)
  UI(TRadioGroup, rgTmp, rgDocs)
  UI(TButton, dirTmp, DirDocs, BOK, BNavrat)
  explicit TFDirDocs(const QString& program);
  void Apply();

 private:
  struct Part {  // one of the two folders
    // References to the settings themselves: Apply writes through them, and until then the window
    // changes only Chosen.
    QString &Written, &InForce;
    QString System;  // as the system's folder is written
    QString (*Expand)(const QString&);
    TLabel& Old;
    TCheckBox& Change;
    TRadioGroup& Choice;
    TButton& Pick;
    QString Chosen = {};
  };
  void Open(Part& part);
  void ShowState(Part& part);
  // Declared after the controls to which they refer. The click handlers keep references to these
  // two, so they must live as long as the window.
  Part temporary_, documents_;
};
}  // namespace

TFDirDocs::TFDirDocs(const QString& program)
    : TVanteroForm("FDirDocs", "Nastavení pracovních adresářů"),
      temporary_{
        RegistryTemporary, WorkDir, "%TEMP%\\" + program + "\\", ExpandWorkDir, LOldTmp, chbZmenTmp, rgTmp, dirTmp
      },
      documents_{ RegistryDocuments, DocumentsDir, "%DOCUMENTS%\\", ExpandDocumentsDir,
                  LOldDocs,          chbZmenDocs,  rgDocs,          DirDocs } {
  Body({ In(gbTmp, { LOldTmp, chbZmenTmp("&Změnit"), rgTmp, Row({ Spring, dirTmp("&Vybrat složku...") }) }),
         In(gbDocs, { LOldDocs, chbZmenDocs("Změni&t"), rgDocs, Row({ Spring, DirDocs("Vy&brat složku...") }) }),
         Buttons({}, { BOK("&OK"), BNavrat("&Návrat") }) },
       480);
  gbTmp.SetCaption("Aktuální pracovní adresář:");
  gbDocs.SetCaption("Aktuální adresář pro Dokumenty:");
  rgTmp.SetCaption("Nový pracovní adresář:");
  rgDocs.SetCaption("Nový adresář pro Dokumenty:");
  BOK.ModalResult = mrOk;
  BNavrat.ModalResult = mrCancel;
  SetFixedSize(true);
  Open(temporary_);
  Open(documents_);
}

void TFDirDocs::Open(Part& part) {
  const QString written = part.Written.isEmpty() ? part.InForce : part.Written;
  part.Chosen = part.Expand(written);
  // A folder stored in full still counts as the system's when it is the same place as the expanded
  // system folder.
  const bool system = written.startsWith('%') || part.Chosen == part.Expand(part.System);
  part.Old.SetAccelerator(false);
  part.Old.SetText(part.InForce);
  part.Choice.SetItems({ "Systémový - " + part.System, "" });
  part.Choice.SetItemIndex(system ? 0 : 1);
  part.Choice.SetWordWrap(420);
  part.Change.OnClick = part.Choice.OnClick = [this, &part](TComponent*) { ShowState(part); };
  part.Pick.OnClick = [this, &part](TComponent*) {
    if (const auto folder = ChooseFolder(part.Choice.Caption(), part.Chosen)) part.Chosen = *folder;
    ShowState(part);
  };
  ShowState(part);
}

void TFDirDocs::ShowState(Part& part) {
  const int index = part.Choice.ItemIndex();
  const QStringList items{ part.Choice.Items().value(0), "Vybraný uživatelem - " + part.Chosen };
  // The picked path is part of the second item's text, so a new pick means new items; the index
  // read above is then set again to keep the user's choice.
  if (part.Choice.Items() != items) {
    part.Choice.SetItems(items);
    part.Choice.SetItemIndex(index);
  }
  part.Choice.SetVisible(part.Change.Checked());
  part.Pick.SetVisible(part.Change.Checked());
  part.Pick.SetEnabled(index == 1);
  if (Visible()) FitHeight();
}

void TFDirDocs::Apply() {
  for (const Part* part : { &temporary_, &documents_ }) {
    if (!part->Change.Checked()) continue;
    // The system's folder is stored with its placeholder, for the program Student as
    // %TEMP%\Student\, and only InForce gets the expanded path. A part whose box is not ticked
    // keeps both values.
    part->Written = part->Choice.ItemIndex() == 0 ? part->System : part->Chosen;
    part->InForce = part->Expand(part->Written);
  }
}

void ShowWorkDirsDialog(const QString& program) {
  TFDirDocs window(program);
  if (window.ShowModal() == mrOk) window.Apply();
}

static const Picture picture("FDirDocs", [](const QString& change) {
  WorkDir = ExpandWorkDir("%TEMP%\\Student\\");
  DocumentsDir = "/home/referent/Dokumenty/";
  auto* window = new TFDirDocs("Student");
  window->chbZmenTmp.SetChecked(!change.isEmpty());
  return window;
});
