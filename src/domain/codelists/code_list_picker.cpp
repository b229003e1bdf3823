/*
 * Opens the picker for a code table and hands the choice back, in a CodeChoice or straight into
 * the controls of a window. The functions for controls read the present code from the control, go
 * through Pick to ShowCodeListPicker, and write only when something was picked. Pick refuses
 * tables that the code list metadata does not know, so that must be loaded first.
 */
#include "domain/codelists/code_list_picker.h"

#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/picker_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

bool ShowCodeListPicker(PickerRequest& request) {
  if (FNum && FNum->Visible()) {  // opened from a window that was itself opened from the picker
    TFNum another;
    TFNum* const before = std::exchange(FNum, &another);
    // FNum must not go on pointing to `another`: the guard puts the former window back before the
    // local one is destroyed, also after an exception.
    const auto back = qScopeGuard([=] { FNum = before; });
    return another.Choose(request);
  }
  if (!FNum) FNum = new TFNum;
  return FNum->Choose(request);
}

static bool Pick(CodeChoice& choice, bool offersPlus) {
  if (!IsKnownCodeList(choice.Table)) {
    ShowStdMsg(5, choice.Table);
    return false;
  }
  PickerRequest request;
  // Overwrites the whole CodeChoice part, so the built caption has to be set after it.
  static_cast<CodeChoice&>(request) = choice;
  request.OrderByCode = IsOrderedByCode(choice.Table);
  request.AllowNew = choice.AllowEdit;
  request.OffersPlus = offersPlus;
  request.Caption =
      (choice.Caption.isEmpty() ? "Výběr z číselníku " + CodeListTitle(choice.Table).trimmed() : choice.Caption) +
      choice.CaptionSuffix;
  const bool picked = ShowCodeListPicker(request);
  request.Caption = choice.Caption;  // the built one would get its suffix again
  choice = request;
  return picked;
}

bool PickCode(CodeChoice& choice) { return Pick(choice, false); }

// ---- into the controls of windows

static Field* FieldOf(TControl& control) {
  const auto* bound = dynamic_cast<const BoundControl*>(&control);
  return bound && bound->Source() ? bound->BoundField() : nullptr;
}

static QString TextOf(TControl& control) {
  const auto* bound = dynamic_cast<const BoundControl*>(&control);
  // A control bound to a source without a field gives an empty text, not what it displays.
  if (!bound || !bound->Source()) return control.Text();
  const Field* field = bound->BoundField();
  return field ? field->Text() : QString();
}

static void WriteCode(TControl& control, const QString& code) {
  if (Field* field = FieldOf(control)) {
    field->Set(code);
    if (auto* edit = dynamic_cast<TEdit*>(&control)) edit->SetModified(true);  // the user changed it: OnExit asks
  } else {
    control.SetText(code);
  }
}

bool PickCodeIntoControls(const CodeChoice& given, const CodeTargets& targets) {
  CodeChoice choice = given;
  choice.Code = TextOf(*targets.CodeEdit);
  choice.CodeFilter = choice.NameFilter = choice.ThirdFilter = QString();
  choice.AllowEdit = choice.ExactMatch = false;
  if (IsMultiFaculty && choice.Faculty.isEmpty() && choice.Table.compare("ZAM", Qt::CaseInsensitive) == 0)
    choice.AllowFacultyChange = true;
  if (!PickCode(choice)) return false;
  WriteCode(*targets.CodeEdit, choice.Code);
  if (targets.NameEdit) targets.NameEdit->SetText(choice.Name);
  return true;
}

bool PickCodeWithFacultyControl(const CodeChoice& given, const CodeTargets& targets) {
  CodeChoice choice = given;
  // Replaces the faculty of `given`, with nothing if there is no control; for ZAM with several
  // faculties that lets the user change the faculty.
  choice.Faculty = targets.FacultyEdit ? TextOf(*targets.FacultyEdit) : QString();
  return PickCodeIntoControls(choice, targets);
}

bool PickCodeIntoEdits(CodeChoice& choice, const CodeTargets& targets) {
  choice.Code = targets.CodeEdit->Text();
  choice.AllowEdit = false;
  if (!Pick(choice, targets.PlusEdit)) return false;
  WriteCode(*targets.CodeEdit, choice.Code);
  // The name goes to one control: PlusEdit if there is one and the name is not empty, else
  // NameEdit.
  TControl* name = targets.PlusEdit && !choice.Name.isEmpty() ? targets.PlusEdit : targets.NameEdit;
  if (name) name->SetText(choice.Name);
  return true;
}
