/*
 * Reads, trims and writes back entered values, and reports their faults, for the checks built on
 * top. A control bound to a field is handled through that field, another one through its own text.
 * A check usually takes the text from TrimEntry and ends a failure in Refuse, whose false it can
 * return directly.
 */
#include "validation/checked_item.h"

#include "shell/message_window.h"

static Field* FieldOf(const TControl& control) {
  const auto* bound = dynamic_cast<const BoundControl*>(&control);
  return bound ? bound->BoundField() : nullptr;
}

QString EnteredText(TControl& control) {
  if (auto* bound = dynamic_cast<BoundControl*>(&control)) {
    // What was typed last may still be in the edit only. A text that its field refuses is shown and checked as it stands.
    try {
      bound->StoreTypedText();
    } catch (const Error&) {
      return control.Text().trimmed();
    }
  }
  const Field* field = FieldOf(control);
  return (field ? field->Text() : control.Text()).trimmed();
}

QString TrimEntry(TControl& control) {
  const QString text = EnteredText(control);
  WriteEntry(control, text);
  return text;
}

static bool Modified(const TControl& control) {
  if (const auto* edit = dynamic_cast<const TEdit*>(&control)) return edit->Modified();
  const auto* memo = dynamic_cast<const TMemo*>(&control);
  return memo && memo->Modified();
}

void SetModified(TControl& control, bool modified) {
  if (auto* edit = dynamic_cast<TEdit*>(&control)) edit->SetModified(modified);
  if (auto* memo = dynamic_cast<TMemo*>(&control)) memo->SetModified(modified);
}

void WriteEntry(TControl& control, const QString& text) {
  // Writing the text may change the mark, so it is read first and put back at the end.
  const bool modified = Modified(control);
  if (Field* field = FieldOf(control)) {
    // A record that is not being edited is left alone, so the trimmed text then goes only to the
    // caller. An equal text is not set again.
    if (field->Owner().Editing() && field->Text() != text) field->Set(text);
  } else if (control.Text() != text) {
    control.SetText(text);
  }
  SetModified(control, modified);
}

void LeadTo(TControl& control) {
  control.BringIntoView();
  control.SetFocus();
}

bool Refuse(const CheckedItem& item, const QString& text) {
  // The list goes before ShowErrors: with a list there is neither message nor change of focus.
  // With no list and ShowErrors off, the caller gets only the false.
  if (item.Errors) {
    *item.Errors << text;
  } else if (item.ShowErrors) {
    LeadTo(item.Control);
    ShowMsg(text);
  }
  return false;
}

QString FaultText(int stdMessage, const CheckedItem& item, const QString& suffix) {
  // An empty entry always gets message 10, whatever number the caller passed, and the suffix is
  // dropped. Otherwise the label, if there is one, stands on a line above the message.
  if (EnteredText(item.Control).isEmpty()) return StdMessage(10) + ": " + item.Label;
  return (item.Label.isEmpty() ? QString() : item.Label + ": \r\n") + StdMessage(stdMessage) + suffix;
}

bool RefuseEmpty(const CheckedItem& item) { return Refuse(item, StdMessage(10) + (item.Label.isEmpty() ? QString() : ": " + item.Label)); }
