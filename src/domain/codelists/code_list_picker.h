// The window "Výběr z číselníku", in which the user chooses a code from any code table. All windows open it through
// the functions here, mostly by way of domain/codelists/code_list_bindings.
#pragma once
#include "common/sql/row_helpers.h"
#include "platform/ui/forms.h"

struct CodeChoice {
  QString Table = {};
  QString Faculty = {};  // empty = the user's own, "-" = none
  Where Condition = {};  // limits the rows; for OBOR "conditions on FDOPARAM*conditions on OBOR"
  QString Caption = {};  // empty = title of the table
  QString CaptionSuffix = {};
  bool Required = false;  // else "Nic" may be chosen
  bool AllowFacultyChange = false;
  bool IgnoreFaculty = false;         // as if the table had no faculties
  bool AllowLiftRestriction = false;  // of Condition
  bool AllowEdit = false;             // rows can be added and edited
  // In: the current code and the texts to begin the filters with. Out: what was chosen and the filters used last.
  QString Code = {}, Name = {};
  QString CodeFilter = {}, NameFilter = {}, ThirdFilter = {};  // ThirdFilter "VratFakultu" returns the faculty chosen
  bool ExactMatch = false;
};
bool PickCode(CodeChoice& choice);  // false = cancelled; true with an empty code = "Nic"

struct CodeTargets {  // the current code is read from CodeEdit; a field is put into edit when needed
  TControl* CodeEdit = nullptr;
  TControl* NameEdit = nullptr;
  TControl* PlusEdit = nullptr;     // offers "OK +", which writes the name here; "&OK" then empties NameEdit
  TControl* FacultyEdit = nullptr;  // tells the faculty in place of choice.Faculty
};
bool PickCodeIntoControls(const CodeChoice& choice, const CodeTargets& targets);
bool PickCodeWithFacultyControl(const CodeChoice& choice, const CodeTargets& targets);
// The filters come from choice and go back into it.
bool PickCodeIntoEdits(CodeChoice& choice, const CodeTargets& targets);

// The common core of all of them, also for browsing, in-place editing and choosing several codes.
struct PickerRequest : CodeChoice {
  bool OrderByCode = false;
  bool SelectionMode = true;  // false: the list alone, to edit it in place
  bool OffersChoice = true;   // false: the list is only looked at
  bool Browsing = false;      // over the codes of Selected: with steps to the next and previous one
  bool AllowNew = false;
  bool OffersPlus = false;          // the button "OK +", which alone returns the name
  bool ExtendedSelection = false;   // several rows of accredited programmes, returned with all parts of their keys
  QStringList* Selected = nullptr;  // set: several codes are chosen, beginning with these
  bool Adds = false;                // to these: who marks none takes the row, where else he changes nothing
};
bool ShowCodeListPicker(PickerRequest& request);
