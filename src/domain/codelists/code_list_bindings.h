// Joins the controls of a coded value: the edit with the code, its name, and the button or combo box that picks it.
// From then on the name follows the code, expired and invalid codes are asked about, and the choice is written back.
//
//   BindCodeListEdit({ .Table = "FINANCE", .CodeEdit = &EditSFINANCE, .NameEdit = &ESFinance, .Picker = &BTSFinance });
//
// In the code edit Alt+Down opens the choice. A binding ends by UnbindCodeList, with its controls, or with the login.
#pragma once
#include "common/sql/row_helpers.h"
#include "domain/codelists/code_list_combos.h"
#include "platform/ui/forms.h"

// Ground of such codes in lists.
inline constexpr Color ExpiredCodeColor = Color::Rgb(163, 163, 163), InvalidCodeColor = Color::Rgb(232, 65, 47);

struct CodeListBinding {
  QString Table = {};
  TEdit* CodeEdit = nullptr;     // plain, or bound to a field
  TEdit* NameEdit = nullptr;     // shows the name; read-only
  TControl* Picker = nullptr;    // a button that opens the picker, or a combo box with the names of a held table
  TEdit* FacultyEdit = nullptr;  // its text limits the choice to a faculty
  bool Required = false;
  // More than BindCodeListEdit takes:
  TControl* Abbreviation = nullptr;  // a label that shows it, or an edit in which it can be typed, too
  Where Condition = {};              // limits the offered codes of a button
  std::function<bool(const QString& code)> Offers = {};  // the same of a combo box; unset: every code
  bool AllowWiderChoice = false;  // the user may lift the condition, or without one choose another faculty
  bool NameTypeable = false;      // typing into the name opens the picker with what was typed
};
// A picker that is bound already keeps its controls: only Required is taken, and everything is shown anew.
void BindCodeList(const CodeListBinding& binding);
inline void BindCodeListEdit(const CodeListBinding& binding) { BindCodeList(binding); }
void UnbindCodeList(TControl& picker);  // gives the controls their own handlers back
void UnbindAllCodeLists();

QString GetBoundCodeList(const TControl& codeEdit);  // table of an edit that is bound to a field; empty = none
// Is the code acceptable? Else, with showErrors, the edit is focused and the user told.
bool CheckCodeListBinding(TControl& picker, const QString& itemCaption, bool showErrors = true);

// By the field groups of the rights, see CurrentRights: hidden, shown, or marked to be enabled while editing.
struct CodeListControls {
  TEdit* DataEdit = nullptr;  // bound to a field, whose group decides
  TEdit* NameEdit = nullptr;
  TControl* Abbreviation = nullptr;
  TControl* Picker = nullptr;
};
void SetCodeListControlRights(const CodeListControls& controls, int readMask, int writeMask);
void ApplyCodeListRights(const Dataset& query, int readMask, int writeMask);  // all bindings on fields of the query

void RefreshCodeListCombos();                     // every bound combo box selects the code of its edit again
void RefillCodeListCombos(const QString& table);  // lists a held table anew in the combos bound to it
