/*
 * Lets the user find a document type by typing. The window flattens the tree of menu items into a
 * table in memory, filters it by the search box, and returns the menu item behind the current row,
 * whose own click then starts the action. CISLO ties a row to its item in items_, so filtering
 * does not disturb the link.
 */
#include "domain/documents/bulk/document_type_choice.h"

#include "common/text/text_functions.h"
#include "platform/data/memory_table.h"
#include "platform/ui/chosen_items.h"
#include "platform/ui/data_grid.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

// Real ampersands wait as line breaks while the accelerator marks are removed: "A && &B" becomes
// "A & B". A group without a code loses its empty brackets.
QString TypeName(const TMenuItem& type) {
  return type.Caption().replace("&&", "\n").remove('&').replace('\n', '&').remove(" ()");
}

namespace {
struct TFTypPisemnosti : TVanteroForm {
  UI(TLabel, LHledat)
  UI(TEdit, EHledat)
  UI(DataGrid, GTypy)
  UI(TButton, BOK, BNavrat)
  explicit TFTypPisemnosti(const TMenuItem& menu);
  TMenuItem* Ask();

 private:
  void Offer(const TMenuItem& menu, const QString& group);
  void Search();
  bool Fits();
  MemoryTable types_;
  DataSource source_{ &types_ };
  // Not owned; they belong to the menu, which must outlive the window's use.
  std::vector<TMenuItem*> items_;
};
}  // namespace

TFTypPisemnosti::TFTypPisemnosti(const TMenuItem& menu) : TVanteroForm("FTypPisemnosti", TypeName(menu)) {
  Body({ Row({ LHledat("&Hledat"), ::Fill(EHledat) }), ::Fill(GTypy), Buttons({}, { BOK("&OK"), BNavrat("&Návrat") }) },
       640, 520);
  AsksAtEscape = false;
  types_.AddField("CISLO", DataType::Number);
  types_.AddField("TYP", DataType::Text, 250);
  types_.AddField("SKUPINA", DataType::Text, 250);
  types_.AddField("KOD", DataType::Text, 250);
  Offer(menu, {});
  types_.Shows = [this] { return Fits(); };
  types_.Open();
  GTypy.AddColumn("TYP", "Typ písemnosti", 300);
  GTypy.AddColumn("SKUPINA", "Skupina", 120);
  GTypy.SetRowSelect(true);
  GTypy.SetText("Takový typ písemnosti tu není.");
  GTypy.SetDataSource(&source_);
  GTypy.OnDblClick = [this](TComponent*) { BOK.Click(); };
  EHledat.OnChange = [this](TComponent*) { Search(); };
  EHledat.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (!key.Plain() || (key.Code != keyUp && key.Code != keyDown)) return;
    // The arrows move the row in the grid while the user goes on typing. The key code is set to 0
    // so that the edit box does not act on it as well.
    std::exchange(key.Code, 0) == keyUp ? types_.Prior() : types_.Next();
  };
  BOK.ModalResult = mrOk;
  BOK.SetEnabled(!types_.Empty());
}

// A hidden or disabled submenu is skipped with all its items. CISLO is the index that the item
// gets in the push_back below, so the two lines must stay together.
void TFTypPisemnosti::Offer(const TMenuItem& menu, const QString& group) {
  for (TMenuItem* item : menu.Items()) {
    if (!item->Visible() || !item->Enabled() || item->Caption() == "-") continue;
    if (!item->Items().empty()) {
      Offer(*item, TypeName(*item));
      continue;
    }
    types_.Append({ int(items_.size()), TypeName(*item), group, item->Hint });
    items_.push_back(item);
  }
}

// "rozhodnuti" finds "Rozhodnutí (ROZH)", and so does "rozh". An empty search fits all rows.
bool TFTypPisemnosti::Fits() {
  const auto sought = [](const QString& text) { return RemoveDiacritics(text).toUpper(); };
  return sought(types_["TYP"].Text()).contains(sought(EHledat.Text().trimmed()));
}

// The code of one type may begin those of others, and stand in their names.
void TFTypPisemnosti::Search() {
  types_.Refresh();
  if (!types_.Locate({ "KOD" }, { EHledat.Text().trimmed().toUpper() })) types_.First();
  BOK.SetEnabled(!types_.Empty());
}

TMenuItem* TFTypPisemnosti::Ask() {
  return ShowModal() == mrOk && !types_.Empty() ? items_[size_t(types_["CISLO"].AsInt())] : nullptr;
}

void ChooseTypeInWindow(TMenuItem& menu) {
  DropSubmenu(menu);
  // The window is built anew at each click, so it follows what is visible and enabled then. It is
  // destroyed before the chosen item's click runs.
  menu.OnClick = [&menu](TComponent*) {
    if (TMenuItem* type = TFTypPisemnosti(menu).Ask()) type->Click();
  };
}

static const Picture picture("FTypPisemnosti", [](const QString&) {
  TMenuItem menu("MDoruceni", nullptr);
  menu.SetCaption("Hromadné vypravení");
  TMenuItem& admission = menu.Add("PR", "přijímací řízení (PR)");
  admission.Add("POZV", "Pozvánka k přijímací zkoušce (POZV)");
  admission.Add("ROZH", "Rozhodnutí o přijetí (ROZH)");
  menu.Add("OD", "odvolání (OD)").Add("VYZVOP", "Výzva k vyjádření k podkladům (VYZVOP)");
  return new TFTypPisemnosti(menu);
});
