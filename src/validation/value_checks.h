// Checks of entered values: each answers whether the control's value passes, and else tells the user and leads him to
// the control.
#pragma once
#include "platform/ui/forms.h"

struct CodeCheck {
  TEdit* Edit = nullptr;
  QString Table = {}, Label = {};
  QString Faculty = {};            // codes of this faculty and those of all; empty = any
  TEdit* FacultyEdit = nullptr;    // for CheckCodeEdit: tells the faculty
  TControl* OtherFocus = nullptr;  // gets the focus when the edit is hidden
  bool Required = false;
  bool ShowErrors = true;
};
bool CheckCode(const CodeCheck& check);  // trims the edit; the code must stand in the code list
bool CheckCodeEdit(CodeCheck check);
bool CheckComboSelected(TComboBox& combo, const QString& label, bool showErrors = true);
