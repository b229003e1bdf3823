/*
 * Walks a window's components, or the fields of a data set, and changes those whose type fits.
 * Trimming has two sides: TrimFormEdits works on the text standing in the edits, TrimDataSetFields
 * on the values of the row being edited. The memo functions limit typing, and HookLabelHelp ties
 * labels and the entries they point to with one handler.
 */
#include "common/forms/form_entries.h"

#include "common/sql/sql_execution.h"
#include "shell/message_window.h"

QString GetDBEditFieldText(const TControl& edit) {
  const auto* bound = dynamic_cast<const BoundControl*>(&edit);
  const Field* field = bound ? bound->BoundField() : nullptr;
  return field ? field->Text() : QString();
}

void TrimFormEdits(TForm& form) {
  for (TComponent* component : form.Components) {
    auto* edit = dynamic_cast<TEdit*>(component);
    if (!edit || edit->Text() == edit->Text().trimmed()) continue;
    const bool typed = edit->Modified();  // which a new text would take back
    edit->SetText(edit->Text().trimmed());
    edit->SetModified(typed);
  }
}

void TrimDataSetFields(Dataset& dataset) {
  if (!dataset.Editing()) return;
  for (Field* field : dataset.Fields()) {
    if (field->Type != DataType::Text || field->ReadOnly || field->Calculated) continue;
    const QString text = field->Text(), trimmed = text.trimmed();
    if (text == trimmed) continue;
    try {
      // Errors are caught field by field, so a value that is refused brings a message and the
      // remaining fields are still trimmed.
      field->Set(trimmed);
    } catch (const Error& error) {
      ShowMsg(error.Text);
    }
  }
}

void ResetEditColors(TForm& form) {
  for (TComponent* component : form.Components) {
    auto* control = dynamic_cast<TControl*>(component);
    if (dynamic_cast<TEdit*>(control) || dynamic_cast<TDBMemo*>(control) || dynamic_cast<TComboBox*>(control))
      control->SetGround(clWindow);
  }
}

void SetDBMemoMaxLength(TDBMemo& memo) {
  const Field* field = memo.BoundField();
  if (memo.MaxLength() == 0 && field && field->Type == DataType::Text) memo.SetMaxLength(field->Size);
}

void SetMemoMaxLengthUtf8(TMemo& memo, int maxLength) {
  const QString text = memo.Text();
  // From 3997 bytes on, the limit becomes the present number of characters, because one character
  // may take several bytes: 2000 letters of two bytes each are 4000 bytes, and the limit is then
  // 2000.
  memo.SetMaxLength(text.toUtf8().size() < 3997 ? maxLength : int(text.size()));
}

void HookLabelHelp(TForm& form, const Event& handler, const QString& tableName) {
  bool journal = true;
  try {
    Query query;
    query.SetSql("select * from " + tableName + " where MASTER_ID = 1");
    query.Describe();
  } catch (const Error&) {
    journal = false;
  }
  for (TComponent* component : form.Components) {
    auto* label = dynamic_cast<TLabel*>(component);
    if (!label) continue;
    const QString caption = label->Caption();
    // True for "&1. Name", but not for "&10. Name", whose third character is a digit.
    const bool numbered = caption.startsWith('&') && caption.mid(2, 1) == ".";
    if (journal && label->FocusControl() && !numbered) {
      label->OnDblClick = handler;
      KeyEvent& keys = label->FocusControl()->OnKeyDown;
      keys = [handler, label, before = keys](TComponent* sender, KeyStroke& key) {  // Alt+Up, as Alt+Down picks a code
        // The handler that was there before goes first; when it clears the code, the test below
        // fails. Otherwise the exchange clears the code and yields the old one, so the key counts
        // as used.
        if (before) before(sender, key);
        if (key.Code == keyUp && key.Alt && !key.Ctrl && std::exchange(key.Code, 0)) handler(label);
      };
    }
    if (!journal && caption.startsWith('?')) label->SetVisible(false);
  }
}
