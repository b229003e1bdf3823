#include "shell/form_edit_modes.h"

#include <map>
#include <set>

#include "platform/ui/message_keys.h"
#include "platform/ui/screen.h"
#include "shell/main_window.h"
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

namespace {
// What is filled in on a page, from one record to the next.
struct Pile {
  std::weak_ptr<const void> Page = {};
  TControl* First = nullptr;                 // where each record begins
  std::vector<const TControl*> Fields = {};  // that are typed in, though not for each record
  const TControl* Left = nullptr;            // where the user was as the last edit ended
  int AtOnce = 0;                            // edits in a row in which he typed where they began
  int Turned = 0;
  std::set<const TControl*> Begun = {};  // fields in which an edit has begun
};
}  // namespace
static int turned = 0;  // pages, by their numbers
static struct {
  const TControl* Field = nullptr;
  QString Record = {};
} begun;  // the edit

static Pile& PileOn(TTabSheet& page) {
  static std::map<const TTabSheet*, Pile> piles;
  Pile& pile = piles[&page];
  if (pile.Page.expired()) pile = { .Page = page.Life() };
  return pile;
}

static TTabSheet* PageOf(const TControl& control) {
  TComponent* around = control.Parent;
  while (around && !dynamic_cast<TTabSheet*>(around)) around = around->Parent;
  return dynamic_cast<TTabSheet*>(around);
}

static void KeepPile(const TForm& form) {
  std::vector<TControl*> typed = TakeTypedFields(form);
  TControl* const left = FieldOfUser(form);
  const auto* edit = dynamic_cast<const TEdit*>(left);
  TTabSheet* page = left ? PageOf(*left) : nullptr;
  if (!page || (edit && edit->ReadOnly())) return;
  std::erase_if(typed, [&](const TControl* field) { return PageOf(*field) != page; });
  if (typed.empty()) typed = { left };
  Pile& pile = PileOn(*page);
  if (!std::ranges::count(pile.Fields, typed.front())) {
    if (std::exchange(pile.First, typed.front()) != typed.front()) pile.AtOnce = 0;
    pile.Fields.clear();
  }
  if (pile.First == typed.front()) pile.AtOnce = begun.Field == pile.First ? pile.AtOnce + 1 : 0;
  pile.Fields.insert(pile.Fields.end(), typed.begin(), typed.end());
  pile.Left = left;
  pile.Turned = turned;
  begun.Field = nullptr;
}

void SetFormEditMode(TForm& form, bool editing) {
  if (!editing) KeepPile(form);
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
  constexpr int kThereAndBack = 2;
  Pile& pile = PileOn(page);
  if (pages.ActivePage() != &page) {
    ++turned;
  } else if (pile.First) {
    pages.SetFocus();
  }
  pages.SelectPage(page);
  if (pages.ActivePage() != &page) return;
  pile.Fields.clear();  // perhaps another one begins
  pile.Left = nullptr;
  const bool goesOn = pile.AtOnce > 1 && turned - pile.Turned <= kThereAndBack;
  if (goesOn) pile.First->CanFocus() ? pile.First->SetFocus() : pages.SetFocus();  // a choice is off between edits
  begun.Field = pages.Owner->ActiveControl;
}

void BeginTypingOn(TPageControl& pages) {
  const TForm& form = *pages.Owner;
  Pile& pile = PileOn(*pages.ActivePage());
  pages.Focused() ? GoToPage(pages, *pages.ActivePage()) : pages.SelectPage(*pages.ActivePage());
  const bool isNext = begun.Record != HostMainWindow->CurrentKey();
  begun.Record = HostMainWindow->CurrentKey();
  // Who has forgotten to begin an edit has typed in vain, and his tabs have led him away, until he gives a page's
  // number.
  const bool inPile = form.ActiveControl == pile.Left || std::ranges::count(pile.Fields, form.ActiveControl);
  const bool isThere = inPile || (pile.Left && HasTypedInVain(form));
  const bool goesOn = isNext && pile.First && isThere && !HasClickedThere(form);
  ReturnUser(form);
  if (goesOn && pile.First->CanFocus()) pile.First->SetFocus();
  const TControl* before = form.ActiveControl;
  const auto* edit = dynamic_cast<const TEdit*>(before);
  // Who fills in one field from a paper does not see that it is locked for this record: his text must not go into
  // another.
  const bool locked = edit && edit->ReadOnly();
  if (locked && (before == pile.First || before == pile.Left || pile.Begun.contains(before))) return Beep();
  if (locked || before == &pages || dynamic_cast<const TButton*>(before)) {  // nothing can be typed there
    pages.SetFocus();
    pages.SelectPage(*pages.ActivePage());
  }
  if (TControl* field = form.ActiveControl) field->SetFocus();
  begun.Field = form.ActiveControl;
  pile.Begun.insert(begun.Field);
  TakeTypedFields(form);  // before this edit
}

void EnableAllowed(const ComponentList& commands, bool enabled) {
  for (TComponent& command : commands) {
    if (command.Tag != 99999) SetEnabled({ command }, enabled);
  }
}

bool MayCloseInMode(bool editing) {
  return !editing || !ShowMsg("Záznam se právě opravuje. Nejprve opravu ukončete tlačítkem \"OK\" nebo \"Návrat\".");
}
