/*
 * Leads a form through browsing and the edit of one record. Add and Edit check the right and enter
 * the edit through BeginEdit; Save and Cancel leave it through EndEdit. The optional CommandsOff
 * both turns the other commands off and marks the mode, as Editing only asks whether it is there.
 * ShowMode brings the controls in line with it, so it has to run after each change of it. The free
 * functions also serve windows that run their edit themselves.
 */
#include "shell/record_editor.h"

#include "common/sql/row_helpers.h"
#include "platform/ui/second_click.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/saved_field_values.h"

constexpr int kEntryTag = -1, kEditingOnlyTag = -100;

static bool IsButton(const TComponent* component) {
  return dynamic_cast<const TButton*>(component) || dynamic_cast<const TSpeedButton*>(component);
}

// ---- commands during an edit

// Answers whether that changed anything. A menu with items stays open, so that those that stay on can be reached.
static bool SetCommand(TComponent* component, bool on) {
  const auto set = [on](auto& command) {
    const bool changes = command.Enabled() != on;
    command.SetEnabled(on);
    return changes;
  };
  // A menu with items answers false, so CommandsOff does not record it.
  if (auto* item = dynamic_cast<TMenuItem*>(component)) return item->Items().empty() && set(*item);
  return IsButton(component) && set(*static_cast<TControl*>(component));
}

CommandsOff::CommandsOff(TForm& form, const std::vector<TComponent*>& stayOn) {
  for (TComponent* component : form.Components) {
    if (component->Tag == kEntryTag || component->Tag == kEditingOnlyTag) continue;
    if (std::ranges::find(stayOn, component) != stayOn.end()) continue;
    // Only what was on is recorded, so a command that was off before the edit stays off after it.
    // The weak pointer tells later whether the component still exists.
    if (SetCommand(component, false)) turnedOff_.emplace_back(component, component->Life());
  }
}

CommandsOff::~CommandsOff() {
  for (const auto& [component, life] : turnedOff_) {
    if (!life.expired()) SetCommand(component, true);
  }
}

// ---- pieces of an edit

bool LeaveFieldFor(TButton& ok) {
  const TControl* field = ok.Owner->ActiveControl;
  // There is nothing to leave when no control has the focus or the button has it already; a button
  // that cannot take it gives true as well.
  if (!field || field == &ok || !ok.CanFocus()) return true;
  ok.SetFocus();
  return ok.Owner->ActiveControl != field;
}

bool HasTypedChanges(Dataset& row, const QStringList& untouched) {
  if (!row.Editing()) return false;
  try {
    // Brings the text from the controls into the row, since the comparison sees only the row's
    // values. Text that the row refuses must have been typed, hence the true below.
    row.StoreTypedText();
  } catch (const Error&) {
    return true;
  }
  return SaveFieldValues(row).Values != untouched;
}

void HearSaved(const QString& record) {
  // The exchange stands first so that the remembered record is forgotten even when no beep
  // follows. After saving record 7, editing 8 clears it silently, and going back to 7 then gives
  // no beep.
  if (std::exchange(SavedRecord, {}) == record && !record.isEmpty() && !IsByMouse()) Beep();
}

void NameFieldsByLabels(TForm& form, Dataset& row) {
  for (TComponent* component : form.Components) {
    const auto* bound = dynamic_cast<BoundControl*>(component);
    Field* field = bound && !dynamic_cast<TDBText*>(component) ? bound->BoundField() : nullptr;
    if (!field || &field->Owner() != &row) continue;
    const auto* tick = dynamic_cast<TDBCheckBox*>(component);  // those of one box have each their own text
    const QString own = tick ? tick->Text().remove('&') : QString();
    const QString label = own.isEmpty() ? static_cast<TControl*>(component)->FieldLabel() : own;
    if (!label.isEmpty()) field->Label = label;
  }
}

// ---- the two modes

RecordEditor::RecordEditor(const EditedRecords& records)
    : Source(&records.Rows), records_(records), form_(*records.Ok.Owner), moves_(&records.Rows) {
  // Typing must not open an edit by itself: it would bypass BeginEdit, which keeps the old values
  // and turns the commands off.
  Source.AutoEdit = false;
  if (records.New) records.New->OnClick = [this](TComponent*) { Add(); };
  if (records.Edit) records.Edit->OnClick = [this](TComponent*) { Edit(); };
  if (records.Delete) records.Delete->OnClick = [this](TComponent*) { Delete(); };
  records.Ok.OnClick = [this](TComponent*) { Save(); };
  records.Cancel.OnClick = [this](TComponent*) { Cancel(); };
  form_.OnCloseQuery = [this] { return Cancel(); };
  moves_.OnDataChange = [this](Field*) { EnableButtons(); };
}

static bool IsInside(const TComponent* component, const TComponent* box) {
  while (component && component != box) component = component->Parent;
  return component != nullptr;
}

void RecordEditor::MarkFields() {
  for (TComponent* component : form_.Components) {
    if (component->Tag != 0 || !IsInside(component, records_.Fields)) continue;
    if (component == &records_.Ok || component == &records_.Cancel) continue;
    const auto* edit = dynamic_cast<TEdit*>(component);
    const auto* memo = dynamic_cast<TMemo*>(component);
    const bool typedInto = (edit && !edit->ReadOnly()) || (memo && !memo->ReadOnly());
    const bool chosen = dynamic_cast<TComboBox*>(component) || dynamic_cast<TDateTimePicker*>(component);
    if (typedInto || chosen || IsButton(component)) component->Tag = kEntryTag;
  }
}

void RecordEditor::Start(bool mayEdit) {
  mayEdit_ = mayEdit;
  if (records_.Fields) MarkFields();
  if (records_.Grid && !records_.Grid->Source()) records_.Grid->SetDataSource(&Source);
  BindFields(form_, Source);
  for (TControl* button : { records_.New, records_.Edit, records_.Delete }) {
    if (button) button->SetVisible(mayEdit);
  }
  records_.Ok.SetDefault(true);
  records_.Cancel.SetCancel(true);
  ShowMode();
}

void RecordEditor::ShowMode() {
  const bool editing = Editing();
  SetFormEditMode(form_, editing);
  for (TComponent* component : form_.Components) {
    auto* picker = dynamic_cast<TSpeedButton*>(component);
    if (picker && picker->Tag == kEntryTag) picker->SetEnabled(editing);
  }
  // Another row must not be picked in the grid while this one is edited.
  if (records_.Grid) records_.Grid->SetEnabled(!editing);
  records_.Ok.SetVisible(editing);
  records_.Cancel.SetVisible(editing);
  EnableButtons();
  if (records_.ModeChanged) records_.ModeChanged(editing);
}

bool RecordEditor::MayChange() const {
  return mayEdit_ && records_.Rows.Active() && !records_.Rows.Empty() && (!records_.MayChange || records_.MayChange());
}

void RecordEditor::EnableButtons() {
  // During an edit CommandsOff holds these buttons off, and a change of data must not turn them on
  // again.
  if (Editing()) return;
  if (records_.New) records_.New->SetEnabled(mayEdit_ && records_.Rows.Active());
  for (TControl* button : { records_.Edit, records_.Delete }) {
    if (button) button->SetEnabled(MayChange());
  }
}

void RecordEditor::BeginEdit() {
  Dataset& rows = records_.Rows;
  NameFieldsByLabels(form_, rows);
  // Taken after Added has filled a new row, so those values do not count as typed and Cancel drops
  // them without a question.
  untouched_ = SaveFieldValues(rows).Values;
  rows.Pinned = true;
  std::vector<TComponent*> stayOn = records_.StayOn;
  stayOn.insert(stayOn.end(), { &records_.Ok, &records_.Cancel });
  commandsOff_.emplace(form_, stayOn);
  ShowMode();
  if (records_.FirstField) records_.FirstField->SetFocus();
}

void RecordEditor::EndEdit() {
  records_.Rows.Pinned = false;
  // Gives back the commands as they were before; ShowMode then sets the three buttons anew for the
  // row that is now current.
  commandsOff_.reset();
  ShowMode();
  if (records_.Grid) records_.Grid->SetFocus();
}

QString RecordEditor::Record() const {
  return records_.Key.isEmpty() ? QString() : form_.Name + ' ' + records_.Rows[records_.Key].Text();
}

// ---- the buttons

void RecordEditor::Add() {
  if (Editing() || !mayEdit_ || (records_.MayAdd && !records_.MayAdd())) return;
  records_.Rows.Insert();
  // An error thrown in Added must not leave the inserted row open. After dismiss, giving the row
  // up is left to Cancel.
  auto giveUp = qScopeGuard([this] { records_.Rows.Cancel(); });
  if (records_.Added) records_.Added();
  giveUp.dismiss();
  BeginEdit();
}

void RecordEditor::Edit() {
  if (Editing()) return;
  if (!MayChange()) return Beep();
  HearSaved(Record());
  records_.Rows.Edit();
  BeginEdit();
}

void RecordEditor::Delete() {
  if (Editing()) return;
  if (!MayChange()) return Beep();
  if (!AskYesNo(records_.DeleteQuestion, true)) return;
  Dataset& rows = records_.Rows;
  // Read before the deletion, because after a failure the cursor may stand on another row.
  const QString key = records_.Key.isEmpty() ? QString() : rows[records_.Key].Text();
  const int row = rows.Row();
  try {
    DbTransaction together;
    records_.Remove ? records_.Remove() : rows.Delete();
    together.Commit();
  } catch (const Error& error) {
    ShowMsg("Záznam se nepodařilo zrušit.\r\n" + error.Text);
    Reopen();  // the list may have let the row go already, and a second attempt must not hit its neighbour
    if (!key.isEmpty() && rows.Active() && !rows.Locate({ records_.Key }, { key })) rows.First();
    return;
  }
  if (!records_.Remove) return;
  Attempt([this] { Reopen(); });  // the list does not know what a statement deleted
  // Rows count from 0: when the last of 5, row 4, is gone, the smaller of 4 and 3 leads to the new
  // last one.
  if (rows.Active() && !rows.Empty()) rows.GoTo(std::min(row, rows.Count() - 1));  // else the first row is deleted next
}

void RecordEditor::Reopen() {
  Dataset& rows = records_.Rows;
  if (records_.Key.isEmpty()) return;
  const QString key = rows[records_.Key].Text();
  if (records_.Reopen) return records_.Reopen(key);
  const Dataset::Hold hold(rows);
  rows.Refresh();
  if (!rows.Locate({ records_.Key }, { key })) rows.First();
}

bool RecordEditor::Save() {
  if (!Editing()) return true;
  if (!LeaveFieldFor(records_.Ok)) return false;
  // A copy, so that the editor's own steps can come before the window's Afterwards, which runs
  // last and in browse mode.
  SaveSteps steps = records_.Save;
  steps.Afterwards = [this] {
    // Before Reopen, which may move the cursor to another record.
    SavedRecord = Record();
    EndEdit();
    Attempt([this] { Reopen(); });
    if (records_.Save.Afterwards) records_.Save.Afterwards();
  };
  return SaveRecord(records_.Rows, steps);
}

bool RecordEditor::Cancel() {
  if (!Editing()) return true;
  // A no keeps the edit, and as the form's close query comes here too, the window also stays open.
  if (HasTypedChanges(records_.Rows, untouched_) && !AskYesNo("Změny nebyly uloženy. Opravdu je chcete zahodit", true))
    return false;
  records_.Rows.Cancel();
  EndEdit();
  return true;
}
