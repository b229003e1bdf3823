/*
 * Opens or locks the two specialisation edits and their pickers together, by one decision on the
 * study in QStud1. The other functions here do nothing or give a fixed answer.
 */
#include "student/window/study_header_indicators.h"

#include "student/window/main_window.h"

void ShowSimsLabels(const SimsLabelCodes&) {}

void SetFieldSpecialisationEditable(bool force) {
  TFStudent& f = *FStudent;
  const auto text = [&](const char* column) { return f.QStud1.Active() ? f.QStud1[column].Text() : QString(); };
  const QString field = text("SNOBOR1");
  // Without an active QStud1 both texts are empty, so only force can open the edits. With a long
  // enough SSTUPR, a 16-character SNOBOR1 ending in 0000 passes and one ending in 0012 does not.
  const bool baseField = text("SSTUPR").size() >= 6 && field.size() >= 16 && field.endsWith("0000");
  // Force replaces the test of the field, but not the right to write SOBORSPEC.
  const bool editable = (force || baseField) && f.MayWrite("SOBORSPEC");
  for (TDBEdit* edit : { &f.editSOborSpec, &f.EditSSpecPul1 }) {
    edit->Tag = editable ? -1 : 0;
    edit->SetReadOnly(!editable);
  }
  for (TComponent* picker : { &f.btSOborSpec, &f.BTSSpecPul1 }) picker->Tag = editable ? -1 : 0;
}

void FillFromFieldParams(bool) {}
void EnableAttachmentButtons() {}
void ShowSpecialNeedsText() {}
void ShowDoctoralPlanState() {}
bool HasOverdueFees(int) { return false; }
bool HasActiveStudyCondition(const QString&) { return false; }
int GetDoctoralPlanId(const QString&, QString*) { return -1; }
