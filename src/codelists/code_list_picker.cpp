/*
 * Picks no code: each call returns false at once and changes neither the choice nor the target
 * controls.
 */
#include "codelists/code_list_picker.h"

bool PickCode(CodeChoice&) { return false; }
bool PickCodeIntoControls(const CodeChoice&, const CodeTargets&) { return false; }
bool PickCodeWithFacultyControl(const CodeChoice&, const CodeTargets&) { return false; }
bool PickCodeIntoEdits(CodeChoice&, const CodeTargets&) { return false; }
bool ShowCodeListPicker(PickerRequest&) { return false; }
