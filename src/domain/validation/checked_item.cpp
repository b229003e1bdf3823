/*
 * Reads, writes and refuses entries on behalf of the checks, so that these need not know whether a
 * control is bound to a field. Reading first stores the typed text into the field and then takes
 * the field's text; writing goes the same way back and keeps the Modified mark. Faults pass
 * through Refuse or Ask to Tell, which puts them in a list, shows them or stays silent, as the
 * CheckedItem says.
 */
#include "domain/validation/checked_item.h"

#include "platform/ui/message_keys.h"
#include "shell/message_window.h"

static Field* FieldOf(const TControl& control) {
  const auto* bound = dynamic_cast<const BoundControl*>(&control);
  return bound ? bound->BoundField() : nullptr;
}

// What was typed last may stand in the edit only. Text that the field refuses stays there, and is judged as it stands.
static QString RawText(TControl& control) {
  const Field* field = FieldOf(control);
  if (!field) return control.Text();
  try {
    // The cast to a reference cannot fail, as FieldOf gives a field only for a BoundControl.
    dynamic_cast<BoundControl&>(control).StoreTypedText();
  } catch (const Error&) {
    return control.Text();
  }
  return field->Text();
}

QString EnteredText(TControl& control) { return RawText(control).trimmed(); }

QString TrimEntry(TControl& control) {
  const QString raw = RawText(control), text = raw.trimmed();
  if (text != raw) WriteEntry(control, text);
  return text;
}

bool IsModified(const TControl& control) {
  if (const auto* edit = dynamic_cast<const TEdit*>(&control)) return edit->Modified();
  const auto* memo = dynamic_cast<const TMemo*>(&control);
  return memo && memo->Modified();
}

bool TakesEntry(const TControl& control) {
  const auto* edit = dynamic_cast<const TEdit*>(&control);
  return control.Visible() && control.Enabled() && !(edit && edit->ReadOnly());
}

static void SetModified(TControl& control, bool modified) {
  if (auto* edit = dynamic_cast<TEdit*>(&control)) edit->SetModified(modified);
  if (auto* memo = dynamic_cast<TMemo*>(&control)) memo->SetModified(modified);
}

void WriteEntry(TControl& control, const QString& text) {
  const bool modified = IsModified(control);
  Field* field = FieldOf(control);
  // A field is set only while its owner is being edited; otherwise the text stays as it was. Equal
  // text is not set again.
  if (!field) {
    if (control.Text() != text) control.SetText(text);
  } else if (field->Owner().Editing() && field->Text() != text) {
    field->Set(text);
  }
  SetModified(control, modified);
}

void ClearEntry(TControl& control) { WriteEntry(control, {}); }

bool Settle(TControl& control, bool passed) {
  SetModified(control, !passed);
  return passed;
}

void LeadTo(TControl& control) {
  if (control.Visible()) LeadUserTo(control);
}

QString FaultText(int stdMessage, const CheckedItem& item, const QString& suffix) {
  // An empty control gets message 10, whatever fault was passed in, and the suffix is dropped.
  if (EnteredText(item.Control).isEmpty()) return StdMessage(10) + ": " + item.Label;
  return (item.Label.isEmpty() ? QString() : item.Label + ": \r\n") + StdMessage(stdMessage) + suffix;
}

void Tell(const CheckedItem& item, const QString& fault) {
  // The list comes before ShowErrors: with a list nothing is shown, and with neither the fault is
  // silent.
  if (item.Errors) {
    *item.Errors << fault.simplified();  // one line for each
  } else if (item.ShowErrors) {
    ShowMsg(fault);
  }
}

bool Refuse(const CheckedItem& item, const QString& fault) {
  if (item.ShowErrors && !item.Errors) LeadTo(item.Control);
  Tell(item, fault);
  return false;
}

bool RefuseEmpty(const CheckedItem& item) { return Refuse(item, StdMessage(10) + ": " + item.Label); }

bool Ask(const CheckedItem& item, const QString& question) {
  // Nobody can answer in bulk or silent work, so the question itself becomes the fault.
  if (item.Errors || !item.ShowErrors) return Refuse(item, question);
  if (AskYesNo(question, true)) return true;
  LeadTo(item.Control);
  return false;
}
