// What the dialogs share that give studies another field or another place of teaching: the choice of the field, the
// date of the change, and the run over the list. Only transfer_dialog and bulk_field_change include it.
#pragma once
#include "domain/codelists/code_list_metadata.h"
#include "shell/base_window.h"
#include "shell/list_walk.h"

struct FieldChangeDialog : TVanteroForm {
  UI(TLabel, LJmeno, LDruh2, LFst2, LFak2, LFID_old, LPrubeh)
  UI(TEdit, eFidKod, eObor, eFidNazev, eDatum)
  UI(TSpeedButton, btFidObor)
  UI(TProgressBar, Prubeh)
  UI(TButton, bOK, bPrerus, bCancel)
  bool Changed = false;  // at least one study is

  FieldChangeDialog(const QString& name, const QString& caption);  // for the current study of the main window

 protected:
  Item FieldLines(const QString& label);
  Item RunButtons();
  // The dialog closes when it returns true. A refusal has told the user why.
  virtual bool Work() = 0;

  ProgrammeKey Chosen() const;
  // A look-up that failed answers with an empty code, which must not go into a study.
  bool WasReadSince(int failures);
  void PickField(const Where& condition, bool anyFaculty = false);
  bool IsOfFirstField(Dataset& study) const;
  // Runs the step for every listed study, from the current one on, until a study fails or the user interrupts. A step
  // that throws LeftOut has the user asked whether to go on; the text stands behind the student's name.
  WalkEnd WalkStudies(const WalkStep& step);

  ProgrammeKey first_;  // of the study that was current when the dialog opened
  QString firstProgramme_, firstProgramme2_;

 private:
  void ShowField();
  bool running_ = false;
};
