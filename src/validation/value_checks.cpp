/*
 * Checks codes, filled items, choices in a combo and the beginning of SQL statements; the
 * remaining functions answer with constants. The code and filled checks first write the trimmed
 * entry back, and their failures go through Refuse, which decides between a list of errors, a
 * message and silence. The statement check works on prepared text and always shows its own
 * message.
 */
#include "validation/value_checks.h"

#include "codelists/code_list_metadata.h"
#include "shell/message_window.h"

bool CheckCode(const CheckedItem& item, const CodeSource& source) {
  auto* edit = dynamic_cast<TEdit*>(&item.Control);
  const QString code = TrimEntry(item.Control);
  // The mark is cleared before the lookup and set again only when it fails, so a code that was
  // found is not checked again at the next exit.
  SetModified(item.Control, false);
  // The lookup may report errors itself only where a message may be shown; with a list of errors
  // it has to keep quiet, as bulk work must not wait for the user.
  if (CodeExists({ .Table = source.Table, .Code = code, .Faculty = source.Faculty, .Required = item.Required, .ReportErrors = item.ShowErrors && !item.Errors })) return true;
  SetModified(item.Control, true);
  // A hidden edit cannot take the focus, so the fault leads to OtherFocus if there is one. Only
  // the target changes: the label and the text of the message still come from the original item.
  const bool hidden = edit && !edit->Visible() && source.OtherFocus;
  return Refuse({ .Control = hidden ? *source.OtherFocus : item.Control, .Label = item.Label, .ShowErrors = item.ShowErrors, .Errors = item.Errors }, FaultText(code.isEmpty() ? 10 : 8, item));
}

bool CheckCodeEdit(const CheckedItem& item, CodeSource source, TControl* facultyEdit) {
  // The faculty is read at the moment of the check, so a change of that edit counts at once.
  // Without the edit it is empty, which replaces any faculty the caller had set in source.
  source.Faculty = facultyEdit ? EnteredText(*facultyEdit) : QString();
  return CheckCode(item, source);
}

bool CheckComboSelected(TList& combo, const QString& label, bool showErrors) {
  const CheckedItem item{ .Control = combo, .Label = label, .ShowErrors = showErrors };
  // An ItemIndex of -1 means that nothing is chosen; the first entry, 0, is a valid choice.
  return combo.ItemIndex() >= 0 || RefuseEmpty(item);
}

bool CheckFilled(TControl& control, const QString& label, bool showErrors) {
  const CheckedItem item{ .Control = control, .Label = label, .ShowErrors = showErrors };
  // An entry of blanks only is trimmed to nothing and refused, and the control is left empty.
  return !TrimEntry(control).isEmpty() || RefuseEmpty(item);
}

bool CheckSqlStatementStart(const StatementStart& statement) {
  for (const char* word : { "SELECT", "(SELECT", "WITH" }) {
    // The blank after the word keeps out longer words: "SELECT A" passes, "SELECTED A" does not.
    if (statement.FirstLine.startsWith(word + QString(' '))) return true;
    if (statement.FirstLine != word) continue;
    // The word stands alone on its line. With LineCount 2 the query goes on below and passes; with
    // 1 it passes only if MayBeUnfinished is set, and that holds for all three words.
    if (statement.LineCount > 1 || statement.MayBeUnfinished) return true;
    ShowMsg(statement.Prefix + "Dotaz nemá pokračování.");
    return false;
  }
  ShowMsg(statement.Prefix + "SQL dotaz musí začínat jedním ze slov:\r\n\"Select\", \"(Select\", \"With\".");
  return false;
}

bool ValidateByFieldKind(TControl&, QChar, const QString&) { return false; }
bool CheckDigits(const CheckedItem&, bool) { return false; }
bool CheckIntRange(const CheckedItem&, const QString&, const QString&, const QString&) { return false; }
bool CheckIntValueRange(const CheckedItem&, int, int) { return false; }
bool CheckIntOrder(const CheckedItem&, const CheckedItem&, bool) { return false; }
bool CheckRealNumber(const CheckedItem&) { return false; }
bool CheckRealRange(const CheckedItem&, const RealLimits&) { return false; }
bool ConfirmEditValue(TControl&, const QString&) { return false; }
bool ConfirmComboValue(TComboBox&, const QString&) { return false; }
bool ConfirmButtonAction(TControl&, const QString&) { return false; }
bool CheckItemSelected(TList&, const QString&, const QString&) { return false; }
bool CheckRadioGroupSelected(TDBRadioGroup&, const QString&) { return false; }
bool CheckTextFilled(TControl&, const QString&) { return false; }
bool CheckEmptyEdit(TControl&, const QString&) { return false; }
bool CheckEditChars(const CheckedItem&, int, const QString&) { return false; }
QString FindWrongChars(const QString&, int, const QString&) { return {}; }
bool CheckChars(const QString&, const QString&, int, const QString&, bool) { return false; }
bool CheckDigitChars(TControl&, const QString&) { return false; }
bool CheckUniqueValue(const CheckedItem&, const UniqueCheck&) { return false; }
bool CheckDiplomaNumberUnique(const QString&, int, bool) { return false; }
bool CheckIcoCode(const CheckedItem&) { return false; }
bool CheckExaminationCode(const CheckedItem&, const SubjectExaminations&) { return false; }
bool CheckCourseCode(const CheckedItem&, QChar, int) { return false; }
bool CourseExists(const QString&, QChar, int, bool) { return false; }
bool SubjectValidInYear(const QString&, int) { return false; }
bool FeSkupinaExists(const QString&) { return false; }
bool SzSkupExists(const QString&) { return false; }
bool FeKredityExists(const QString&) { return false; }
