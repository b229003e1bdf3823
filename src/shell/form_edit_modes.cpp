#include "shell/form_edit_modes.h"

#include "platform/ui/screen.h"
#include "platform/ui/tab_stops.h"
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

void SetFormEditMode(TForm& form, bool editing) {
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

void BeginTypingOn(TPageControl& pages) {
  const TForm& form = *pages.Owner;
  for (const TComponent* component : form.Components) {
    const auto* edit = dynamic_cast<const TEdit*>(component);
    if (edit && !edit->ReadOnly()) KeepTabStop(*edit);
  }
  const auto isLocked = [&] {
    const auto* edit = dynamic_cast<const TEdit*>(form.ActiveControl);
    return edit && edit->ReadOnly();
  };
  if (!GoToPointedField(*pages.ActivePage())) GoToFirstEntry(*pages.ActivePage());
  if (isLocked()) return Beep();
  if (form.ActiveControl) form.ActiveControl->SetFocus();
}

void EnableAllowed(const ComponentList& commands, bool enabled) {
  for (TComponent& command : commands) {
    if (command.Tag != 99999) SetEnabled({ command }, enabled);
  }
}

bool MayCloseInMode(bool editing) {
  return !editing || !ShowMsg("Záznam se právě opravuje. Nejprve opravu ukončete tlačítkem \"OK\" nebo \"Návrat\".");
}
