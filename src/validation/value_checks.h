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

bool CheckFilled(TControl& control, const QString& label, bool showErrors = true);  // trims the text

struct StatementStart {
  QString FirstLine = {};  // trimmed, in upper case
  QString Prefix = {};     // heads the message
  int LineCount = 1;
  bool MayBeUnfinished = false;  // the word SELECT alone will do, as in a new query
};
bool CheckSqlStatementStart(const StatementStart& statement);  // does a saved statement begin as a query?
