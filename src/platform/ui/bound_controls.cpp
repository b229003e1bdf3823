/*
 * Ties controls of a window to fields of a dataset. A BoundControl watches its DataSource and
 * shows the field when the data change. In the other direction Changed marks the control dirty
 * and, for the user's typing, starts an edit of the dataset; Store later writes the text to the
 * field. The flag showing_ keeps the two directions apart, so that a text set by ShowField is not
 * taken for typing. Check box, radio group and lookup list store right after the user's choice.
 */
#include "platform/ui/bound_controls.h"

#include <QCoreApplication>
#include <QRegularExpression>

#include "platform/ui/house_style.h"
#include "platform/ui/widgets.h"

// Every amount is a column of twelve digits, two of them decimals.
static bool IsAmount(const Field& field) {
  return field.Type == DataType::Number && field.Precision == 12 && field.Scale == 2;
}

QString ShownText(const Field& field) {
  // AsMoney counts hundredths: 123456 is shown as 1234.56 in the manner of the locale. A null
  // amount goes through DisplayText.
  return IsAmount(field) && !field.IsNull() ? QLocale().toString(double(field.AsMoney()) / 100, 'f', 2)
                                            : field.DisplayText();
}

// On paper "10.000" is ten thousand, and would be stored as ten.
void SetTyped(Field& field, const QString& text) {
  // A point or comma with three digits after it, even with spaces between them: "10.000" and "1,2
  // 3 4" are refused, "10,50" and "10 000" pass. The field is still unchanged when the error is
  // thrown.
  static const QRegularExpression thousandths(R"([.,]\s*\d\s*\d\s*\d)");
  if (IsAmount(field) && text.contains(thousandths)) {
    throw Error(QString("\"%1\" není částka (%2). Tisíce oddělte nejvýš mezerou.").arg(text.trimmed(), field.Label));
  }
  field.Set(text);
}

BoundControl::~BoundControl() {
  if (source_) source_->Unwatch(this);
}

// The old source is left before the new one is watched, so the control hears from one source at a
// time. Null unties it and empties it.
void BoundControl::SetDataSource(DataSource* source) {
  if (source_) source_->Unwatch(this);
  source_ = source;
  if (source_) source_->Watch(this);
  ShowState();
  ShowField(true);
}

Field* BoundControl::BoundField() const {
  Dataset* data = source_ && source_->Enabled ? source_->Data() : nullptr;
  if (!data || !data->Active()) return nullptr;
  if (!DataField.isEmpty()) return data->FindField(DataField);
  // Without DataField the control's name tells the field: "EditNAME" and "MemoNAME" both mean
  // "NAME", as both prefixes have four letters.
  const QString& name = self_.Name;
  const bool prefixed = name.startsWith("Edit", Qt::CaseInsensitive) || name.startsWith("Memo", Qt::CaseInsensitive);
  return data->FindField(prefixed ? name.mid(4) : name);
}

// Also true before an edit has begun, if AutoEdit lets typing begin it.
bool BoundControl::FieldEditable() const {
  const Field* field = BoundField();
  return field && field->Editable() && (field->Owner().Editing() || source_->AutoEdit);
}

void BoundControl::FieldChanged(Field& field) {
  if (&field == BoundField()) ShowField(false);
}

void BoundControl::ShowField(bool anotherRow) {
  if (showing_ || !QCoreApplication::instance()) return;  // datasets of the whole run end after the screen
  showing_ = true;
  // Cleared even if Show throws; otherwise the control would ignore all later typing.
  const auto shown = qScopeGuard([this] { showing_ = false; });
  const Field* field = BoundField();
  // What is shown now comes from the field, so there is nothing left to store.
  dirty_ = false;
  // A dataset without rows shows an empty text, unless a new row is just being entered.
  Show(field && (!field->Owner().Empty() || field->Owner().Editing()) ? ShownText(*field) : QString(), anotherRow);
}

void BoundControl::Changed(bool byUser) {
  if (showing_) return;
  // A change by the program is marked for Store too, but only the user's typing begins an edit.
  dirty_ = true;
  if (!byUser) return;
  Field* field = BoundField();
  if (field && field->Owner().Editing() && field->Editable()) return;
  showing_ = true;  // what the edit's hooks set must not replace the first character
  const bool begun = field && FieldEditable() && Guarded([=] { field->Owner().Edit(); }) && field->Owner().Editing();
  showing_ = false;
  // The edit was refused or did not begin, so the typed text gives way to the field's value.
  if (!begun) ShowField(false);
}

// If the field refuses the text, the exception leaves dirty_ set, and the next Store tries again.
void BoundControl::Store() {
  if (!dirty_) return;
  Field* field = BoundField();
  if (field && field->Owner().Editing()) {
    const QString typed = Typed();
    // The field may refuse the text; its message then names it as the window does.
    const QString label = self_.FieldLabel(), own = label.isEmpty() ? field->Label : std::exchange(field->Label, label);
    const auto back = qScopeGuard([&] { field->Label = own; });
    // An untouched text is not written back, so a value that is shown shortened keeps what the
    // display leaves out.
    if (typed != ShownText(*field)) SetTyped(*field, typed);
  }
  dirty_ = false;
}

// The box counts as inside itself.
static bool IsInside(const TComponent* component, const TComponent& box) {
  for (const TComponent* around = component; around; around = around->Parent) {
    if (around == &box) return true;
  }
  return false;
}

// The box may be a form, which then stands for its own owner. Controls that already have a source
// keep it.
void BindFields(TComponent& box, DataSource& source) {
  TForm* form = box.Owner ? box.Owner : dynamic_cast<TForm*>(&box);
  if (!form) return;
  for (TComponent* component : form->Components) {
    auto* bound = dynamic_cast<BoundControl*>(component);
    if (bound && !bound->Source() && IsInside(component, box)) bound->SetDataSource(&source);
  }
}

TDBEdit::TDBEdit(const QString& name, TForm* owner) : TEdit(name, owner), BoundControl(static_cast<TControl&>(*this)) {
  told_ = [this](bool byUser) { Changed(byUser); };
}

void TDBEdit::Show(const QString& text, bool anotherRow) {
  const Field* field = BoundField();
  // A limit already set is kept; otherwise text fields give their size and other types 0.
  if (!MaxLength()) LimitTyping(field && field->Type == DataType::Text ? field->Size : 0);
  // OnExit asks it, also after the text was written in the field's own form.
  const bool typed = Modified() && !anotherRow;
  if (text != Text()) SetText(text);
  SetModified(typed);
}

void TDBEdit::SetReadOnly(bool readOnly) {
  readOnly_ = readOnly;
  ShowState();
}

// The control's own wish stays in readOnly_, apart from the state of the data, so it can be typed
// into again once the field allows it. Without a source only the wish counts.
void TDBEdit::ShowState() { TEdit::SetReadOnly(readOnly_ || (Source() && !FieldEditable())); }

TDBMemo::TDBMemo(const QString& name, TForm* owner) : TMemo(name, owner), BoundControl(static_cast<TControl&>(*this)) {
  told_ = [this](bool byUser) { Changed(byUser); };
}

void TDBMemo::Show(const QString& text, bool anotherRow) {
  const Field* field = BoundField();
  SetText(text);
  if (field && field->Type == DataType::Text && field->Size > 0 && !MaxLength()) SetMaxLength(field->Size);
  if (anotherRow) SetModified(false);
}

void TDBMemo::SetReadOnly(bool readOnly) {
  readOnly_ = readOnly;
  ShowState();
}

void TDBMemo::ShowState() { TMemo::SetReadOnly(readOnly_ || (Source() && !FieldEditable())); }

TDBText::TDBText(const QString& name, TForm* owner) : TLabel(name, owner), BoundControl(static_cast<TControl&>(*this)) {
  // An "&" in the data is then shown as a character and does not mark an Alt letter.
  SetAccelerator(false);
}

TDBCheckBox::TDBCheckBox(const QString& name, TForm* owner)
    : TCheckBox(name, owner), BoundControl(static_cast<TControl&>(*this)) {
  told_ = [this](bool byUser) {
    Changed(byUser);
    // A click is a complete choice, so it is stored without waiting for the focus to leave.
    if (byUser) Guarded([this] { Store(); });
  };
}

void TDBCheckBox::SetReadOnly(bool readOnly) {
  readOnly_ = static_cast<CheckWidget*>(Widget())->Locked = readOnly;
  ShowState();
}

void TDBCheckBox::ShowState() {
  Widget()->setProperty(OnlyShows, readOnly_ || (Source() && !FieldEditable()));
  // A changed property does not repaint the widget by itself.
  Widget()->update();
}

TDBRadioGroup::TDBRadioGroup(const QString& name, TForm* owner)
    : TRadioGroup(name, owner), BoundControl(static_cast<TControl&>(*this)) {
  told_ = [this](bool byUser) {
    Changed(byUser);
    if (byUser) Guarded([this] { Store(); });
  };
}

// Watches the dataset that supplies the list, while the combo itself, as a BoundControl, watches
// the one with its field. The two may change independently.
struct TDBLookupComboBox::ListWatcher : DatasetWatcher {
  ListWatcher(TDBLookupComboBox& combo, DataSource& source, const QString& key, const QString& text)
      : Combo(combo), Source(&source), Key(key), Shown(text) {
    source.Watch(this);
  }
  ~ListWatcher() override {
    if (Source) Source->Unwatch(this);
  }
  // The source is going away, so the destructor must not call Unwatch on it.
  void Gone() override { Source = nullptr; }
  void RowsChanged() override { Combo.Fill(); }
  TDBLookupComboBox& Combo;
  DataSource* Source;  // null: its window is just closing
  const QString Key, Shown;
};

TDBLookupComboBox::TDBLookupComboBox(const QString& name, TForm* owner)
    : TComboBox(name, owner), BoundControl(static_cast<TControl&>(*this)) {
  told_ = [this](bool byUser) {
    Changed(byUser);
    if (byUser) Guarded([this] { Store(); });
  };
}

// Stands here because ListWatcher, which list_ deletes, is complete only in this file.
TDBLookupComboBox::~TDBLookupComboBox() = default;

void TDBLookupComboBox::SetList(DataSource* list, const QString& keyField, const QString& listField) {
  list_ = list ? std::make_unique<ListWatcher>(*this, *list, keyField, listField) : nullptr;
  Fill();
}

void TDBLookupComboBox::Fill() {
  // Emptied first, so a list that is closed or gone leaves no old items behind.
  SetItems({});
  Dataset* rows = list_ && list_->Source ? list_->Source->Data() : nullptr;
  if (!rows || !rows->Active()) return;
  for (int row = 0; row < rows->Count(); ++row) {
    const Dataset::RowScope at(*rows, row);
    // The text is what the user sees; the key goes along as the item's data, by which Show finds
    // it.
    Add((*rows)[list_->Shown].Text(), (*rows)[list_->Key].Text());
  }
  // New items have lost the old choice, so it is looked up again from the field.
  ShowField(false);
}

// Takes the first item whose key equals the field's text; a value missing from the list shows no
// choice.
void TDBLookupComboBox::Show(const QString& text, bool) {
  for (int i = 0; i < Count(); ++i) {
    if (Data(i).toString() == text) return SetItemIndex(i);
  }
  SetItemIndex(-1);
}
