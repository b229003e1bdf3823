/*
 * Lets the user pick one or several items in a modal window and writes the picks back into the
 * caller's VaultChoice. The list gets its rows in the order of Items, and ChooseForVault reads
 * them back by the same index once OK has closed the window. OK refuses an empty pick where one is
 * required; the maintenance button ends the window with a result of its own.
 */
#include "domain/codelists/vault_choice_window.h"

#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {
struct TFSelecty_vyber_hodnot : TVanteroForm {
  UI(TListView, lvVyber)
  UI(TButton, bCheck, bInvert, bSelKlic)
  UI(TLabel, lNeplatne)
  UI(TMemo, mNeplatne)
  UI(TButton, BVyberOK, BVyberCancel)
  explicit TFSelecty_vyber_hodnot(const VaultChoice& choice);
  // The index stands both for the row and for the place in Items, so the rows must not be sorted
  // or removed while the window is open.
  bool Picked(int index) const { return several_ ? lvVyber[index].Checked() : lvVyber.ItemIndex() == index; }

 private:
  void TickAll();
  const bool several_;
  bool ticked_ = false;  // this click has turned a tick over
};
}  // namespace

TFSelecty_vyber_hodnot::TFSelecty_vyber_hodnot(const VaultChoice& choice)
    : TVanteroForm("FSelecty_vyber_hodnot", choice.Caption), several_(choice.Several) {
  Body({ Fill(lvVyber),
         Row({ bCheck("Označit / Odznačit &vše"), bInvert("&Invertovat výběr"), Spring, bSelKlic("Čí&s.") }),
         lNeplatne("Již neplatné role. Po uložení dotazu se z tohoto dotazu vymažou:"), mNeplatne,
         Buttons({}, { BVyberOK("&OK"), BVyberCancel("&Návrat") }) },
       choice.CodesShown ? 480 : 420, 480);
  if (choice.CodesShown) lvVyber.AddColumn("Kód", 110);
  lvVyber.AddColumn("Název", choice.CodesShown ? 320 : 380);
  lvVyber.SetTicks(choice.Several);
  for (const VaultChoiceItem& item : choice.Items) {
    lvVyber.Add(choice.CodesShown ? QStringList{ item.Code, item.Text } : QStringList{ item.Text })
        .SetChecked(choice.Several && item.Ticked);
  }
  // Where one value is picked, the first ticked item becomes the current row, else the first row
  // does. With ticks the window begins at the first row in any case.
  const auto first =
      std::find_if(choice.Items.begin(), choice.Items.end(), [](const VaultChoiceItem& item) { return item.Ticked; });
  if (!choice.Items.empty())
    lvVyber.SetItemIndex(first == choice.Items.end() || choice.Several ? 0 : int(first - choice.Items.begin()));
  ActiveControl = &lvVyber;

  bCheck.SetVisible(choice.Several && choice.OffersAll);
  bInvert.SetVisible(choice.Several && choice.OffersAll);
  bSelKlic.SetVisible(choice.OffersMaintenance);
  bSelKlic.SetHint("Otevře číselník klíčových slov pro editaci");
  mNeplatne.ShowHint = true;
  lNeplatne.SetVisible(!choice.Leaving.isEmpty());
  mNeplatne.SetVisible(!choice.Leaving.isEmpty());
  mNeplatne.SetHeight(70);
  mNeplatne.SetReadOnly(true);
  mNeplatne.SetLines(choice.Leaving);
  mNeplatne.Hint =
      "Webové role, u kterých bylo zobrazování v SQL Vault vypnuto nebo byly úplně zrušeny.\r\nPo uložení dotazu se z tohoto dotazu vymažou.";
  // The modal results tell ChooseForVault how the window ended; this one becomes Maintenance and
  // skips the check for a pick.
  bSelKlic.ModalResult = mrRetry;
  BVyberCancel.ModalResult = mrCancel;

  // A click anywhere on an item turns its tick over; the list does it by itself on the tick.
  lvVyber.OnMouseDown = [this](TComponent*, const MousePoint&) { ticked_ = false; };
  lvVyber.OnCheck = [this](ListItem&) { ticked_ = true; };
  // A click on the tick has set ticked_ through OnCheck by now, and turning it again would undo
  // the user's click. Next to the tick the flag is still false, so the item is turned here.
  lvVyber.OnClick = [this](TComponent*) {
    if (ListItem* item = lvVyber.Current(); several_ && item && !ticked_) item->SetChecked(!item->Checked());
  };
  lvVyber.OnDblClick = [this](TComponent*) {
    // Goes through the button, so the check for a required value applies here, too.
    if (!several_) BVyberOK.Click();
  };
  bCheck.OnClick = [this](TComponent*) { TickAll(); };
  bInvert.OnClick = [this](TComponent*) {
    for (const auto& item : lvVyber.ListItems()) item->SetChecked(!item->Checked());
  };
  // `required` is copied, because the handler runs after the constructor and must not rely on its
  // argument. Where one value is picked, the current row counts as the pick, so only a list
  // without a current row is refused.
  BVyberOK.OnClick = [this, required = choice.Required](TComponent*) {
    bool any = !required;
    for (int i = 0; i < lvVyber.Count(); ++i) any = any || Picked(i);
    if (any) {
      ModalResult = mrOk;
    } else {
      ShowMsg("Není vybraná žádná hodnota.");
    }
  };
}

// With two of three items ticked all three become ticked, and the next click clears them all.
void TFSelecty_vyber_hodnot::TickAll() {
  const auto& items = lvVyber.ListItems();
  const bool all = std::all_of(items.begin(), items.end(), [](const auto& item) { return item->Checked(); });
  for (const auto& item : items) item->SetChecked(!all);
}

// Items change on OK only; after Cancelled or Maintenance they still have the ticks they came
// with.
VaultChoiceEnd ChooseForVault(VaultChoice& choice) {
  TFSelecty_vyber_hodnot window(choice);
  const int end = window.ShowModal();
  if (end == mrRetry) return VaultChoiceEnd::Maintenance;
  if (end != mrOk) return VaultChoiceEnd::Cancelled;
  for (int i = 0; i < int(choice.Items.size()); ++i) choice.Items[size_t(i)].Ticked = window.Picked(i);
  return VaultChoiceEnd::Chosen;
}

// The choice is a temporary here and is gone once the window is constructed, so the window may
// keep copies of its parts but no reference to it.
static const Picture picture("FSelecty_vyber_hodnot", [](const QString&) {
  return new TFSelecty_vyber_hodnot(
      { .Caption = "Klíčová slova", .Items = { { "Poplatky", "1", true }, { "Zkoušky", "2" } } });
});
