#include "validation/value_checks.h"

#include "codelists/code_list_metadata.h"
#include "shell/message_window.h"

static Field* FieldOf(const TControl* control) {
  const auto* bound = dynamic_cast<const BoundControl*>(control);
  return bound ? bound->BoundField() : nullptr;
}

static QString TextOf(const TControl& control) {
  if (const Field* field = FieldOf(&control)) return field->Text().trimmed();
  return control.Text().trimmed();
}

static QString TrimmedText(TEdit& edit) {
  const QString text = TextOf(edit);
  if (Field* field = FieldOf(&edit)) {
    if (field->Owner().Editing() && field->Text() != text) field->Set(text);
  } else if (edit.Text() != text) {
    edit.SetText(text);
  }
  return text;
}

bool CheckCode(const CodeCheck& check) {
  TEdit& edit = *check.Edit;
  const QString code = TrimmedText(edit);
  edit.SetModified(false);
  if (CodeExists({ .Table = check.Table, .Code = code, .Faculty = check.Faculty, .Required = check.Required, .ReportErrors = check.ShowErrors })) return true;
  if (!check.ShowErrors) return false;
  edit.SetModified(true);
  TControl* focus = edit.Visible() ? &edit : check.OtherFocus && check.OtherFocus->Visible() ? check.OtherFocus
                                                                                             : nullptr;
  if (focus) {
    focus->BringIntoView();
    focus->SetFocus();
  }
  if (code.isEmpty()) {
    ShowStdMsg(10, check.Label);
  } else {
    ShowStdMsgEx(8, check.Label);
  }
  return false;
}

bool CheckCodeEdit(CodeCheck check) {
  check.Faculty = check.FacultyEdit ? TextOf(*check.FacultyEdit) : QString();
  return CheckCode(check);
}

bool CheckComboSelected(TComboBox& combo, const QString& label, bool showErrors) {
  if (combo.ItemIndex() >= 0) return true;
  if (!showErrors) return false;
  combo.BringIntoView();
  combo.SetFocus();
  ShowStdMsg(10, label);
  return false;
}

bool CheckFilled(TControl& control, const QString& label, bool showErrors) {
  const QString text = TextOf(control);
  if (Field* field = FieldOf(&control); field && field->Owner().Editing()) {
    if (field->Text() != text) field->Set(text);
  } else if (control.Text() != text) {
    control.SetText(text);
  }
  if (!text.isEmpty() || !showErrors) return !text.isEmpty();
  control.BringIntoView();
  control.SetFocus();
  ShowStdMsg(10, label);
  return false;
}

bool CheckSqlStatementStart(const StatementStart& statement) {
  for (const char* word : { "SELECT", "(SELECT", "WITH" }) {
    if (statement.FirstLine.startsWith(word + QString(' '))) return true;
    if (statement.FirstLine != word) continue;
    if (statement.LineCount > 1 || statement.MayBeUnfinished) return true;
    ShowMsg(statement.Prefix + "Dotaz nemá pokračování.");
    return false;
  }
  ShowMsg(statement.Prefix + "SQL dotaz musí začínat jedním ze slov:\r\n\"Select\", \"(Select\", \"With\".");
  return false;
}
