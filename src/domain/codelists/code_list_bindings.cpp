/*
 * Ties a button or combo box that picks from a code list to the edits for code, name, abbreviation
 * and faculty, so that a change in one shows in the others. BindCodeList stores the controls in
 * one shared list and installs handlers. These capture just the picker and look its binding up at
 * each call, so they stop when it is gone. Handlers that the button and the code edit had before
 * are kept, called by the new ones and put back by unbinding. Leaving the code edit or the combo
 * box checks the code, then keeps it or restores the former one.
 */
#include "domain/codelists/code_list_bindings.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/validation/value_checks.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

namespace {

// The controls belong to their window. The pointers may be used only as long as nothing in Lives
// has expired.
struct TSpojeni {  // one picker and its controls
  QString Table = {};
  TEdit *DBEKod = nullptr, *DBEFak = nullptr, *DBEText = nullptr;
  TControl *DBEZkrt = nullptr, *CNum = nullptr;
  Event SaveonClick = {}, VyjdiVen = {};  // handlers of the button and of the code edit from before
  KeyEvent KeysBefore = {};
  Where omez = {};
  std::function<bool(const QString& code)> Offers = {};
  bool povin = false, odklik = false, zmenaFak = false;
  QString Accepted = {};  // an expired code that the user insisted on: not asked about again
  std::vector<std::weak_ptr<const void>> Lives = {};
  std::shared_ptr<DatasetWatcher> Row = {};  // of a combo box

  TComboBox* Combo() const { return dynamic_cast<TComboBox*>(CNum); }
  // One ended control is enough to give up the whole binding, as the handlers use several of them
  // together.
  bool Gone() const {
    return std::any_of(Lives.begin(), Lives.end(), [](const auto& life) { return life.expired(); });
  }
};

std::vector<std::shared_ptr<TSpojeni>> bindings;

// A window may end without unbinding.
std::vector<std::shared_ptr<TSpojeni>>& Bindings() {
  // Since each access may erase entries, a loop whose body can get here again has to walk a copy
  // of the list.
  std::erase_if(bindings, [](const auto& one) { return one->Gone(); });
  return bindings;
}

// The shared pointer keeps the binding alive for the handler that holds it, even if the picker is
// unbound meanwhile.
std::shared_ptr<TSpojeni> FindBinding(const TControl* picker) {
  for (const auto& one : Bindings()) {
    if (one->CNum == picker) return one;
  }
  return nullptr;
}

// A data control without a source is treated like a plain one.
BoundControl* DataSide(TControl* control) {
  auto* bound = dynamic_cast<BoundControl*>(control);
  return bound && bound->Source() ? bound : nullptr;
}

// For a data control this is the value of the field, which may differ from the text still being
// typed. No control or no field gives an empty text.
QString ValueOf(TControl* control) {
  if (!control) return {};
  const BoundControl* bound = DataSide(control);
  if (!bound) return control->Text();
  const Field* field = bound->BoundField();
  return field ? field->Text() : QString();
}

// For a data control whose field cannot be edited, the text is dropped without a message.
void Write(TControl& control, const QString& text) {
  const BoundControl* bound = DataSide(&control);
  if (!bound) return control.SetText(text);
  if (bound->FieldEditable()) bound->BoundField()->Set(text);
}

// The faculty comes from the bound faculty edit; without one it is empty.
bool IsAcceptable(const TSpojeni& binding, const QString& code) {
  const char* condition = binding.Table == "POSTAV"                       ? "NEPLATNOST is null"
                          : binding.Table == "TZADOSTI" && AtUniversity() ? "Nvl(ODVOLANI, 'N') <> 'A'"
                                                                          : "";
  return CodeExists({ .Table = binding.Table,
                      .Code = code,
                      .Faculty = ValueOf(binding.DBEFak),
                      .Condition = condition,
                      .ReportErrors = true });
}

void FillCombo(const TSpojeni& binding, const QString& code) {
  TComboBox* combo = binding.Combo();
  if (!combo) return;
  FillCodeListCombo(*combo, { .Table = binding.Table,
                              .Code = code,
                              .Required = binding.povin,
                              .Acceptable = IsAcceptable(binding, code),
                              .Offers = binding.Offers });
}

// An unknown code that the record has gets an item of its own, for this record only. One that is being typed is no
// choice: the checks of the window then ask for one.
void ShowInCombo(const TSpojeni& binding, const QString& code) {
  TComboBox* combo = binding.Combo();
  if (!combo) return;
  const QString last = combo->Items().value(combo->Count() - 1);
  if (!last.startsWith("??? ") && SelectComboCode(binding.Table, code, *combo)) return;
  const bool stored = code == ValueOf(binding.DBEKod);
  FillCodeListCombo(*combo, { .Table = binding.Table,
                              .Code = stored ? code : QString(),
                              .Required = binding.povin,
                              .Offers = binding.Offers });
  // A code that is only being typed was not passed to the refill, so it gets no item of its own;
  // it is selected if the list has it.
  if (!stored) SelectComboCode(binding.Table, code, *combo);
}

// A choice that is given up with its edit was never written, so the code beside it stays the same: also in the next
// record, if that has the same one.
struct RowOfCombo : DatasetWatcher {
  // Watches from construction to destruction. The binding owns this object, so the reference to it
  // stays valid.
  RowOfCombo(const TSpojeni& binding, DataSource& source) : Binding(binding), Source(&source) { source.Watch(this); }
  ~RowOfCombo() override {
    if (Source) Source->Unwatch(this);
  }
  void RowsChanged() override { RowChanged(); }
  void RowChanged() override {
    // The binding may still be in the list although its controls have ended, because the list is
    // cleared only at an access.
    if (Binding.Gone()) return;
    const QString code = ValueOf(Binding.DBEKod);
    // Compares with what the combo box shows now, not with a remembered code, so a choice that was
    // given up is noticed as well.
    if (GetComboCode(Binding.Table, *Binding.Combo()) != code) ShowInCombo(Binding, code);
  }
  void Gone() override { Source = nullptr; }
  const TSpojeni& Binding;
  DataSource* Source;  // null: its window is just closing
};

void ShowName(const TSpojeni& binding, const QString& code) {
  if (binding.DBEText) binding.DBEText->SetText(GetCodeName(binding.Table, code));
}

void ShowAbbreviation(const TSpojeni& binding, const QString& code) {
  if (!binding.DBEZkrt) return;
  const Event handler = std::exchange(binding.DBEZkrt->OnChange, nullptr);  // it would look for the code again
  binding.DBEZkrt->SetText(code.isEmpty() ? QString() : GetCodeListColumn(binding.Table, code, "ZKRATKA"));
  binding.DBEZkrt->OnChange = handler;
}

// A yes is remembered, so leaving the field again with the same code raises no second question.
// CNumKodChange forgets it as soon as the code is another one.
bool AcceptExpired(TSpojeni& binding, const QString& code, const QString& question) {
  if (binding.Accepted == code) return true;
  if (!AskYesNo(question + " položku číselníku. Chcete ji přesto použít", true)) return false;
  binding.Accepted = code;
  return true;
}

// ---- handlers of the bound controls; without a binding they do nothing

void CNumClick(TControl* button) {
  const auto binding = FindBinding(button);
  if (!binding) return;
  if (binding->DBEKod) {
    const CodeChoice choice{ .Table = binding->Table,
                             .Condition = binding->omez,
                             .Required = binding->povin,
                             .AllowFacultyChange = binding->zmenaFak,
                             .AllowLiftRestriction = binding->odklik };
    // What was picked counts as accepted, so leaving the edit afterwards does not ask about an
    // expired code again.
    if (PickCodeWithFacultyControl(
            choice, { .CodeEdit = binding->DBEKod, .NameEdit = binding->DBEText, .FacultyEdit = binding->DBEFak }))
      binding->Accepted = ValueOf(binding->DBEKod);
    ShowAbbreviation(*binding, binding->DBEKod->Text());
  }
  // The former handler of the button runs after the picker, also when nothing was picked.
  if (const Event before = binding->SaveonClick) before(button);
}

void CNumKodChange(TControl* picker) {
  const auto binding = FindBinding(picker);
  if (!binding) return;
  const QString code = binding->DBEKod->Text();
  if (code != binding->Accepted) binding->Accepted.clear();  // another record, or another try, is asked about again
  ShowInCombo(*binding, code);
  ShowName(*binding, code);
  ShowAbbreviation(*binding, code);
}

void AbbreviationEditChange(TControl* picker) {
  const auto binding = FindBinding(picker);
  if (!binding || !binding->DBEKod) return;
  const QString code = GetCodeByAbbreviation(binding->Table, CurrentFaculty, binding->DBEZkrt->Text());
  // Without this the write would reach CNumKodChange, which sets the abbreviation anew while the
  // user is typing it. The guard puts the handler back also when the write throws.
  const Event handler = std::exchange(binding->DBEKod->OnChange, nullptr);
  const auto back = qScopeGuard([&] { binding->DBEKod->OnChange = handler; });
  Write(*binding->DBEKod, code);
  ShowName(*binding, binding->DBEKod->Text());
}

constexpr char kOnlyByProgram[] = "Položku číselníku není možné ručně vybrat";

// Codes that only the program itself may give.
bool MayBePicked(const QString& table, const QString& code) {
  // For PRTYP and TZADOSTI the limits hold only at a university with the service active, and when
  // the program works on studies or applications. For TZADOSTI a row with ODVOLANI A is refused,
  // except code P where the faculty's parameter permits it.
  if (table == "STAV" && code == "V" && StudyStateVExpired) return false;
  const bool asks = (table == "PRTYP" || table == "TZADOSTI") && (WorksOnStudies() || WorksOnApplications());
  if (!asks || !AtUniversity() || !IsSpslActive(CurrentFaculty, true)) return true;
  if (table == "PRTYP") return code != "C" && code != "I" && code != "R";
  if (GetCodeListColumn(table, code, "ODVOLANI") != "A") return true;
  return code == "P" && GetFacultyParams(CurrentFaculty).pmSPSLPovolZADOSTP;
}

void CNumKodExit(TControl* picker) {
  const auto binding = FindBinding(picker);
  if (!binding) return;
  TEdit& edit = *binding->DBEKod;
  const BoundControl* bound = DataSide(&edit);
  const Field* field = bound ? bound->BoundField() : nullptr;
  const QString code = bound ? ValueOf(&edit) : edit.Text().trimmed();
  // With a field, its old value is what a refusal restores. A plain edit has none: if it was typed
  // into, the former value counts as empty, so "12" is checked and a refusal clears it. If it was
  // not, the former value equals the code and nothing is checked.
  const QString before = field ? field->OldValue().toString() : edit.Modified() && !bound ? QString() : code;
  if (code != before) {
    const QChar validity = ValidityOfEntry(binding->Table, code);
    // Only bindings with a combo box refuse an unknown code here, and the installation's own
    // faculty code is excepted.
    const bool unknown = binding->Combo() && !code.isEmpty() && GetCodeName(binding->Table, code).startsWith("??? ") &&
                         !(binding->Table == "FAK" && code == InstallationCode);
    // An expired code that the user accepts does not end the chain: it still goes through the
    // tests for an unknown code and for one that only the program may give.
    if (validity == '1' && !AcceptExpired(*binding, code, "Vyplnili jste expirovanou")) {
      Write(edit, before);
    } else if (validity == '2') {
      ShowMsg("Vyplnili jste neplatnou položku číselníku");
      Write(edit, before);
    } else if (unknown) {  // a picker is checked at the save, a combo only for a selection
      ShowFieldMsg(8, edit.FieldLabel(), code, ": " + code);
      Write(edit, before);
      throw Abort();  // a save by whose key or button the field was left does not go on without the value
    } else if (binding->Table == "TZADOSTI" && edit.Modified() && !MayBePicked(binding->Table, code)) {
      // A typed appeal would never reach the rectorate.
      ShowMsg(kOnlyByProgram);
      Write(edit, before);
    }
  }
  // Runs after the checks, so the former handler sees the value that was kept or restored. It is
  // not reached when the unknown code aborts.
  if (const Event exit = binding->VyjdiVen) exit(&edit);
}

void CNumExit(TControl* picker) {
  const auto binding = FindBinding(picker);
  if (!binding) return;
  TComboBox& combo = *binding->Combo();
  if (combo.ItemIndex() < 0) return;
  const BoundControl* bound = DataSide(binding->DBEKod);
  const Field* field = bound ? bound->BoundField() : nullptr;
  // A data control without a field gets the same value on both sides, so nothing is written.
  const QString code = GetComboCode(binding->Table, combo), before = bound && !field ? code : ValueOf(binding->DBEKod);
  if (code == before) return;
  // A selection made while the dataset is not being edited is not accepted; the combo box goes
  // back to the stored code.
  bool accepted = !field || field->Owner().Editing();
  if (accepted) {
    const QChar validity = ValidityOfEntry(binding->Table, code);
    if (validity == '1') {
      accepted = AcceptExpired(*binding, code, "Vybrali jste expirovanou");
    } else if (validity == '2') {
      ShowMsg("Vybrali jste neplatnou položku číselníku");
      accepted = false;
    }
    // Unlike in CNumKodExit, this is asked for each table, not just for TZADOSTI.
    if (accepted && !MayBePicked(binding->Table, code)) {
      ShowMsg(kOnlyByProgram);
      accepted = false;
    }
  }
  if (!accepted) return ShowInCombo(*binding, before);
  Write(*binding->DBEKod, code);
  // CNumKodExit looks at this mark for TZADOSTI, so the choice counts as an entry of the user.
  if (bound) binding->DBEKod->SetModified(true);
  // Calls the former handler directly and not CNumKodExit, as the code has just been checked here.
  if (const Event exit = binding->VyjdiVen) exit(binding->DBEKod);
}

void CNumDrawItem(TControl* picker, Canvas& canvas, const DrawnItem& item) {
  const auto binding = FindBinding(picker);
  const auto& combo = static_cast<TComboBox&>(*picker);
  canvas.SetInk(clWindowText);  // also while it cannot be changed: people read it all day
  // The highlight takes precedence over the colours for expired and invalid codes. Without a
  // binding the text is drawn with no colour behind it.
  if (item.Selected) {
    canvas.Fill(item.Area, clHighlight);
  } else if (binding) {
    const QChar validity = GetCodeValidity(binding->Table, combo, item.Index);
    if (validity == '1') canvas.Fill(item.Area, ExpiredCodeColor);
    if (validity == '2') canvas.Fill(item.Area, InvalidCodeColor);
  }
  canvas.DrawText(item.Area.adjusted(4, 0, 0, 0), combo.Items().value(item.Index));
}

// ---- typing into a name opens the picker with what was typed

struct TypedName {
  // One timer serves all pickers, so the name typed into last is the one that opens its picker.
  TControl* Picker = nullptr;
  TTimer Timer{ "TimerEdit", nullptr };
};

TypedName& Typed() {
  static TypedName* typed = new TypedName;  // its clockwork must not outlive the program's end
  return *typed;
}

void TimerEditTimer(TComponent*) {
  // Stopped first, so that it does not fire again while the picker is open.
  Typed().Timer.SetEnabled(false);
  const auto binding = FindBinding(Typed().Picker);
  // In the half second since the last key the window may have ended or the user may have moved on.
  if (!binding || !binding->DBEText->Focused()) return;
  PickerRequest request;
  request.Table = binding->Table;
  request.Required = true;
  request.NameFilter = binding->DBEText->Text();
  if (!ShowCodeListPicker(request)) return;
  binding->DBEText->SetText(request.Name);
  if (binding->DBEKod) Write(*binding->DBEKod, request.Code);
}

void CKeyPress(TControl* picker, QChar character) {
  // Control characters such as Backspace (8) or Enter (13) do not open the picker.
  if (character.unicode() < 32) return;
  Typed().Picker = picker;
  Typed().Timer.SetInterval(500);
  Typed().Timer.OnTimer = TimerEditTimer;
  // Each character starts the 500 ms anew, so the picker opens after a pause and not in the middle
  // of a word.
  Typed().Timer.Restart();
}

void OpenByKeys(TControl* picker, TComponent* sender, KeyStroke& key) {
  const auto binding = FindBinding(picker);
  if (!binding) return;
  // The former handler comes first and may change the key; the test for Alt+Down sees what it
  // left.
  if (const KeyEvent before = binding->KeysBefore) before(sender, key);
  if (key.Code != keyDown || !key.Alt || key.Ctrl || !picker->Visible() || !picker->Enabled()) return;
  // Clears the key so that the edit does not act on it too.
  key.Code = 0;
  if (TComboBox* combo = binding->Combo()) {
    combo->SetFocus();
    combo->SetDroppedDown(true);
  } else {
    picker->Click();
  }
}

// Expects a binding that is not yet in the list. The handlers capture the picker and not the
// binding, which therefore is not kept alive by them.
void Attach(const std::shared_ptr<TSpojeni>& binding, bool nameTypeable) {
  TControl* picker = binding->CNum;
  TEdit* code = binding->DBEKod;
  if (binding->DBEText) {
    binding->DBEText->SetTabStop(nameTypeable);
    binding->DBEText->SetReadOnly(!nameTypeable);
    if (nameTypeable)
      binding->DBEText->OnKeyPress = [picker](TComponent*, QChar& character) { CKeyPress(picker, character); };
  }
  if (TComboBox* combo = binding->Combo()) {
    combo->OnDrawItem = [picker](Canvas& canvas, const DrawnItem& item) { CNumDrawItem(picker, canvas, item); };
    // Without a code edit there is nothing to write to, so leaving the combo box does nothing.
    combo->OnExit = code ? Event([picker](TComponent*) { CNumExit(picker); }) : Event();
    if (BoundControl* bound = DataSide(code)) binding->Row = std::make_shared<RowOfCombo>(*binding, *bound->Source());
  } else if (auto* button = dynamic_cast<TButton*>(picker); button || dynamic_cast<TSpeedButton*>(picker)) {
    binding->SaveonClick = std::exchange(picker->OnClick, [picker](TComponent*) { CNumClick(picker); });
    if (button && button->Text().isEmpty()) button->SetSymbol(Symbol::Pick);
    if (picker->Hint.isEmpty() && code) {
      picker->SetHint("Výběr z číselníku (Alt+↓)");
    }
  } else {
    ShowMsg("Nelze propojit !!!");
  }
  if (code) {
    binding->VyjdiVen = std::exchange(code->OnExit, [picker](TComponent*) { CNumKodExit(picker); });
    binding->KeysBefore = std::exchange(
        code->OnKeyDown, [picker](TComponent* sender, KeyStroke& key) { OpenByKeys(picker, sender, key); });
    // A former change handler is not kept; Detach leaves the edit with none.
    code->OnChange = [picker](TComponent*) { CNumKodChange(picker); };
  }
  // Only an edit can be typed into; another kind of control just shows the abbreviation.
  if (dynamic_cast<TEdit*>(binding->DBEZkrt))
    binding->DBEZkrt->OnChange = [picker](TComponent*) { AbbreviationEditChange(picker); };
}

// The handlers of the name and abbreviation edits and the drawing of the combo box stay installed.
// They look the binding up first and manage without it.
void Detach(const TSpojeni& binding) {
  if (binding.Combo()) {
    binding.CNum->OnExit = nullptr;
  } else {
    binding.CNum->OnClick = binding.SaveonClick;
  }
  if (!binding.DBEKod) return;
  binding.DBEKod->OnExit = binding.VyjdiVen;
  binding.DBEKod->OnKeyDown = binding.KeysBefore;
  binding.DBEKod->OnChange = nullptr;
}

}  // namespace

void BindCodeList(const CodeListBinding& controls) {
  auto binding = FindBinding(controls.Picker);
  // For a picker that is bound already, only Required is taken over and the display refreshed.
  // Other settings need an unbinding first.
  if (binding) {
    binding->povin = controls.Required;
  } else {
    // AllowWiderChoice means one of two things: with a condition the user may lift it, without one
    // he may change the faculty.
    const bool limited = !controls.Condition.Text.isEmpty();
    binding = std::make_shared<TSpojeni>(TSpojeni{ .Table = controls.Table.toUpper(),
                                                   .DBEKod = controls.CodeEdit,
                                                   .DBEFak = controls.FacultyEdit,
                                                   .DBEText = controls.NameEdit,
                                                   .DBEZkrt = controls.Abbreviation,
                                                   .CNum = controls.Picker,
                                                   .omez = controls.Condition,
                                                   .Offers = controls.Offers,
                                                   .povin = controls.Required,
                                                   .odklik = controls.AllowWiderChoice && limited,
                                                   .zmenaFak = controls.AllowWiderChoice && !limited });
    // Each control that was given is watched, so the end of a single one is noticed.
    for (TControl* control : { static_cast<TControl*>(controls.CodeEdit), static_cast<TControl*>(controls.NameEdit),
                               static_cast<TControl*>(controls.FacultyEdit), controls.Abbreviation, controls.Picker }) {
      if (control) binding->Lives.push_back(control->Life());
    }
    Attach(binding, controls.NameTypeable);
    bindings.push_back(binding);
  }
  // Nothing has changed yet at this point, so no handler would show the value that is already
  // there.
  const QString code = ValueOf(binding->DBEKod);
  ShowName(*binding, code);
  ShowAbbreviation(*binding, code);
  FillCombo(*binding, code);
}

void UnbindCodeList(TControl& picker) {
  const auto binding = FindBinding(&picker);
  if (!binding) return;
  Detach(*binding);
  // The local shared pointer keeps the binding until the end of the function, after it has left
  // the list.
  std::erase(bindings, binding);
}

void UnbindAllCodeLists() {
  // The list is emptied before the handlers are put back, so a handler that runs meanwhile finds
  // no binding.
  for (const auto& binding : std::exchange(Bindings(), {})) Detach(*binding);
}

QString GetBoundCodeList(const TControl& codeEdit) {
  if (!dynamic_cast<const BoundControl*>(&codeEdit)) return {};
  for (const auto& binding : Bindings()) {
    if (binding->DBEKod == &codeEdit) return binding->Table;
  }
  return {};
}

bool CheckCodeListBinding(TControl& picker, const QString& itemCaption, bool showErrors) {
  // Without the lists the check fails and does not pass unseen, even when no message is wanted.
  if (!IsCodeListsLoaded()) {
    if (showErrors) ShowMsg("Kontrolu nelze provést ... (" + itemCaption + ")");
    return false;
  }
  const auto binding = FindBinding(&picker);
  if (!binding) return false;
  if (binding->DBEKod) {
    const CheckedItem item{
      .Control = *binding->DBEKod, .Label = itemCaption, .Required = binding->povin, .ShowErrors = showErrors
    };
    // Where the user may change the faculty while picking, the code is not checked against the
    // faculty edit.
    return CheckCodeEdit(item, { .Table = binding->Table, .OtherFocus = &picker },
                         binding->zmenaFak ? nullptr : binding->DBEFak);
  }
  // Without a code edit only a required combo box can fail, when nothing is selected in it.
  if (TComboBox* combo = binding->Combo())
    return !binding->povin || CheckComboSelected(*combo, itemCaption, showErrors);
  if (showErrors) ShowMsg("Nelze kontrolovat pro " + itemCaption);
  return false;
}

void SetCodeListControlRights(const CodeListControls& controls, int readMask, int writeMask) {
  const BoundControl* bound = DataSide(controls.DataEdit);
  const Field* field = bound ? bound->BoundField() : nullptr;
  TControl* picker = controls.Picker;
  const bool combo = dynamic_cast<TComboBox*>(picker),
             button = dynamic_cast<TButton*>(picker) || dynamic_cast<TSpeedButton*>(picker);
  // Controls without a field, pickers of another kind and those with a Tag above 10000 keep their
  // state.
  if (!field || (!combo && !button) || picker->Tag > 10000) return;
  // The group of the field chooses the bit, counted modulo 32: group 35 uses bit 3, so a mask of 8
  // grants the right.
  const bool readable = readMask >> field->Group % 32 & 1, writable = writeMask >> field->Group % 32 & 1;
  picker->SetVisible(readable);
  if (readable) {
    // The picker is disabled here even for who may write; that right is only noted in Tag, as -1.
    picker->SetEnabled(false);
    picker->Tag = writable ? -1 : 0;
    if (combo) picker->SetGround(clWindow);
  }
  if (combo) return;
  if (TEdit* name = controls.NameEdit) {
    name->SetVisible(readable);
    if (readable) {
      name->SetTabStop(false);
      name->SetReadOnly(true);
      name->SetGround(clWindow);
      name->Tag = 0;
    }
  }
  if (controls.Abbreviation) controls.Abbreviation->SetVisible(readable);
}

void ApplyCodeListRights(const Dataset& query, int readMask, int writeMask) {
  for (const auto& binding : Bindings()) {
    const BoundControl* bound = DataSide(binding->DBEKod);
    // Compares the address, so the rights go to the controls of this very dataset and not to
    // others with the same table.
    if (bound && bound->Source()->Data() == &query)
      SetCodeListControlRights({ binding->DBEKod, binding->DBEText, binding->DBEZkrt, binding->CNum }, readMask,
                               writeMask);
  }
}

void RefreshCodeListCombos() {
  // A copy, because showing a code may run handlers that look bindings up and thereby erase
  // entries of the list.
  const std::vector<std::shared_ptr<TSpojeni>> all = Bindings();
  for (size_t number = 0; number < all.size(); ++number) {
    try {
      if (all[number]->Combo() && all[number]->DBEKod) ShowInCombo(*all[number], all[number]->DBEKod->Text());
    } catch (const Error&) {
      // The first failure is reported with its table and position and ends the refresh, so the
      // user is not shown a message for each remaining combo box.
      ShowMsg("interni ciselnik " + all[number]->Table + "(" + QString::number(number) + ")");
      return;
    }
  }
}

// Fills the lists of one table anew and keeps what is selected in them, not what the record holds.
// The loop walks a copy for the same reason as in RefreshCodeListCombos.
void RefillCodeListCombos(const QString& table) {
  for (const auto& binding : std::vector(Bindings())) {
    if (binding->Combo() && binding->Table == table.toUpper())
      FillCombo(*binding, GetComboCode(table, *binding->Combo()));
  }
}
