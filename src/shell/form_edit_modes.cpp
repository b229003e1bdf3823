#include "shell/form_edit_modes.h"

#include <map>

#include "platform/ui/message_keys.h"
#include "platform/ui/screen.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"

// In the appeals' main window these follow the sorting in force.
static bool IsSortButton(const TSpeedButton& button) {
  static const QStringList names = { "BUP1", "BDOWN1", "BUP2", "BDOWN2", "BUP3", "BDOWN3", "BUP4", "BDOWN4" };
  return Variant().Kind == 'O' && names.contains(button.Name.toUpper());
}

void ApplyTagRights(TForm& form, int level) {
  static const int divisors[] = { 1, 10, 100, 1000 };
  const int divisor = level >= 0 && level < 4 ? divisors[level] : 100000;
  for (TComponent* component : form.Components) {
    if (component->Tag > 10000) continue;
    const int digit = component->Tag / divisor % 10;
    const bool offWhileEditing = component->Tag == 110 && level == 2;
    if (auto* item = dynamic_cast<TMenuItem*>(component)) {
      item->SetEnabled(digit == 0 && !offWhileEditing);
    } else if (auto* button = dynamic_cast<TSpeedButton*>(component); button && !IsSortButton(*button)) {
      if (offWhileEditing || digit == 1) {
        button->SetEnabled(false);
      } else if (digit == 0) {
        button->SetEnabled(true);
      }
    }
  }
}

// Components of Tag -1. Plain edits keep their read-only mark: code fills those that have it.
static void SetEntry(TComponent& component, bool editing) {
  const Color ground = editing ? clYellow : clWindow;
  if (auto* edit = dynamic_cast<TDBEdit*>(&component)) {
    edit->SetReadOnly(!editing);
    edit->SetGround(ground);
  } else if (auto* combo = dynamic_cast<TComboBox*>(&component)) {
    combo->SetEnabled(editing);
    combo->SetGround(ground);
  } else if (auto* plain = dynamic_cast<TEdit*>(&component)) {
    if (!plain->ReadOnly()) plain->SetGround(ground);
  } else if (auto* memo = dynamic_cast<TDBMemo*>(&component)) {
    memo->SetGround(ground);
  } else if (dynamic_cast<TDateTimePicker*>(&component) || dynamic_cast<TButton*>(&component) ||
             dynamic_cast<TPanel*>(&component)) {
    static_cast<TControl&>(component).SetEnabled(editing);
  }
}

static bool UsedWhileBrowsing(const TComponent& component) {
  return dynamic_cast<const TButton*>(&component) || dynamic_cast<const TSpeedButton*>(&component) ||
         dynamic_cast<const TDBText*>(&component) || dynamic_cast<const TComboBox*>(&component) ||
         dynamic_cast<const TRadioGroup*>(&component);
}

// Of each page: where the user was as its last edit ended. Only compared.
static std::map<const TComponent*, const TComponent*> lastEntries;

static void KeepLastEntry(const TForm& form) {
  const TControl* entry = FieldOfUser(form);
  const auto* edit = dynamic_cast<const TEdit*>(entry);
  if (!entry || (edit && edit->ReadOnly())) return;
  for (const TComponent* page = entry->Parent; page; page = page->Parent) {
    if (dynamic_cast<const TTabSheet*>(page)) lastEntries[page] = entry;
  }
}

static TControl* LastEntry(const TPageControl& pages) {
  const TComponent* entry = lastEntries[pages.ActivePage()];
  const auto found = std::ranges::find(pages.Owner->Components, entry);
  return found == pages.Owner->Components.end() ? nullptr : dynamic_cast<TControl*>(*found);
}

void SetFormEditMode(TForm& form, bool editing) {
  if (!editing) KeepLastEntry(form);
  for (TComponent* component : form.Components) {
    switch (component->Tag) {
      case -1:
        SetEntry(*component, editing);
        break;
      case 100:
        if (UsedWhileBrowsing(*component)) static_cast<TControl*>(component)->SetEnabled(!editing);
        break;
      case 110:
        if (auto* button = dynamic_cast<TButton*>(component); button && editing) button->SetEnabled(false);
        break;
      case -100:
        if (auto* button = dynamic_cast<TButton*>(component)) button->SetEnabled(editing);
        break;
    }
  }
}

void GoToPage(TPageControl& pages, TTabSheet& page) {
  const bool comes = pages.ActivePage() != &page || pages.Focused();
  pages.SelectPage(page);
  TControl* entry = comes && pages.ActivePage() == &page ? LastEntry(pages) : nullptr;
  if (entry) entry->CanFocus() ? entry->SetFocus() : pages.SetFocus();  // a choice is off between edits
}

void BeginTypingOn(TPageControl& pages) {
  GoToPage(pages, *pages.ActivePage());
  ReturnUser(*pages.Owner);
  const TControl* before = pages.Owner->ActiveControl;
  const auto* edit = dynamic_cast<const TEdit*>(before);
  // Who fills in one field from a paper does not see that it is locked for this record: his text must not go into
  // another.
  const bool locked = edit && edit->ReadOnly();
  if (locked && LastEntry(pages) == before) return Beep();
  if (locked || before == &pages || dynamic_cast<const TButton*>(before)) {  // nothing can be typed there
    pages.SetFocus();
    pages.SelectPage(*pages.ActivePage());
  }
  if (TControl* field = pages.Owner->ActiveControl) field->SetFocus();
}

void EnableAllowed(const ComponentList& commands, bool enabled) {
  for (TComponent& command : commands) {
    if (command.Tag != 99999) SetEnabled({ command }, enabled);
  }
}

bool MayCloseInMode(bool editing) {
  return !editing || !ShowMsg("Záznam se právě opravuje. Nejprve opravu ukončete tlačítkem \"OK\" nebo \"Návrat\".");
}
