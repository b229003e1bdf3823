/*
 * Runs two modal windows and returns their answers as values. The first sets a tree of catalogue
 * items beside a list of chosen ones: the state of a node says whether it is chosen, and a line of
 * the list points to its node. Choose and Remove change both sides together, so other code goes
 * through them. The order and the editable flags live in the list, from which the result is read
 * at the end. The second window asks whether to overwrite a template, or how to name and place a
 * new one.
 */
#include "domain/bulk_fill/bulk_fill_template_dialogs.h"

#include <QRegularExpression>

#include "common/sql/statements.h"
#include "domain/filters/tree_menu.h"
#include "domain/filters/tree_pictures.h"
#include "domain/filters/tree_search.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"

namespace {

// ---- the items

constexpr int kUnticked = 1, kTicked = 2;  // states of the nodes that are items; they hold a TEditSabPol_Row
// The text of this column is itself the flag: "Ano" may be edited, "Ne" is only shown, empty is
// only shown and cannot be switched.
constexpr int kEditableColumn = 1;

struct TFHromPredpisyDefinice : TVanteroForm {
  UI(TTreeView, tvPolozky)
  TreeSearch Search{ tvPolozky, "" };
  TreeMenu Branches{ tvPolozky, "" };
  UI(TListView, lvVybrane)  // each line holds its node
  UI(TSpeedButton, bNahoru, bDolu, bOdstran, bOdstranVse)
  UI(TButton, BOk, BNavrat)
  bool Zmeneno = false;

  TFHromPredpisyDefinice(tCo table, const TemplateItems& items);
  TemplateItems PolozkyN() const;

 private:
  void NaplnStromPolozek(tCo table);
  void PrevedDoVybranych(const TemplateItems& items);
  void ConnectTree();
  void ConnectChosenList();
  void Choose(TreeNode& node, bool onlyShown);
  void Remove(ListItem& line);
  void Toggle(TreeNode* node);
  void TurnEditable(ListItem* line);
  void MoveLine(int by);
};

TFHromPredpisyDefinice::TFHromPredpisyDefinice(tCo table, const TemplateItems& items)
    : TVanteroForm("FHromPredpisyDefinice", "Definice šablon hromadného vyplňování") {
  Body({ Fill(Row({ Fill(Col({ Row(Search.Parts()), Fill(tvPolozky), Search.FoundPanel() })),
                    Fill(Col({ Row({ Label("Vybrané &položky"), Spring, bNahoru, bDolu, bOdstran, bOdstranVse }),
                               Fill(lvVybrane) })) })),
         Buttons({}, { BOk("&OK"), BNavrat("&Návrat") }) },
       860, 560);
  BOk.ModalResult = mrOk;
  tvPolozky.SetFieldLabel("Položky hromadného vyplňování");
  tvPolozky.Images = TreePictures(tvPolozky);
  lvVybrane.SetFieldLabel("Vybrané položky");
  lvVybrane.SetHint("Mezerník přepíná, zda je položka editovatelná");
  lvVybrane.AddColumn("Položka", 270);
  lvVybrane.AddColumn("Editovatelná", 100);
  // The tree comes first, as the earlier items are looked up among its nodes. The handlers come
  // last, so expanding and selecting during the filling does not run them.
  NaplnStromPolozek(table);
  PrevedDoVybranych(items);
  ConnectTree();
  ConnectChosenList();
}

// Rows come in the order of BCISLO. One whose SQL is "-" is a heading: it opens a new folder right
// under the root and takes the rows up to the next heading. Rows before the first heading hang on
// the root itself.
void TFHromPredpisyDefinice::NaplnStromPolozek(tCo table) {
  static const QRegularExpression frame("^-+|-+$");
  TreeNode& root = tvPolozky.Add(nullptr, "Položky hromadného vyplňování ");
  root.SetImage(picTable);
  TreeNode* group = &root;
  for (Dataset& row :
       Rows("select * from FF where VSELE = :TABULKA and TYP = 'P' and upper(HUSED) = 'T' order by BCISLO",
            { { "TABULKA", TableNames[table] } }, "Chyba při plnění stromu položek")) {
    if (row["SQL"].Text() == "-") {
      if (group != &root && !group->HasChildren()) tvPolozky.Delete(*group);
      group = &tvPolozky.Add(&root, row["NAZEV"].Text().remove(frame));
      group->SetImage(picFolder);
      continue;
    }
    // The query takes HUSED in either case of the letter; a small "t" marks an item that can be
    // shown but not edited.
    const TEditSabPol_Row item{ row["CISLO"].Text(), row["NAZEV"].Text(), row["HUSED"].Text() == "t" };
    TreeNode& node = tvPolozky.Add(group, item.Name);
    node.Data = item;
    node.SetState(kUnticked);
    node.SetImage(item.OnlyShown ? picCondition : picText);
  }
  // Empty folders are dropped when the next heading comes; the last one has none after it, so it
  // is tested here.
  if (group != &root && !group->HasChildren()) tvPolozky.Delete(*group);
  root.Expand();
  tvPolozky.Select(&root);
}

void TFHromPredpisyDefinice::PrevedDoVybranych(const TemplateItems& items) {
  for (const TEditSabPol_Row& item : items) {
    // The state is tested before the data is read, since folders hold no TEditSabPol_Row. It also
    // keeps an item listed twice from ticking the same node again.
    TreeNode* node = tvPolozky.Find(
        [&](TreeNode& each) { return each.State() == kUnticked && each.As<TEditSabPol_Row>().Number == item.Number; });
    if (!node) continue;
    tvPolozky.Select(node);
    Choose(*node, item.OnlyShown);
  }
  // Choose has set the flag for the items the window began with, which are no change by the user.
  Zmeneno = false;
}

void TFHromPredpisyDefinice::ConnectTree() {
  Search.NothingFoundText = "Nenalezen žádný záznam!";
  Search.NameOf = [](TreeNode& node) { return node.State() ? node.Text() : QString(); };
  Search.OnChosen = tvPolozky.OnMarkClick = [this](TreeNode& node) { Toggle(&node); };
  tvPolozky.OnExpanded = [this](TreeNode& node) {
    if (!tvPolozky.Selected() || !tvPolozky.Selected()->IsUnder(node)) tvPolozky.Select(&node);
  };
  tvPolozky.OnDblClick = [this](TComponent*) { Toggle(tvPolozky.Selected()); };
  tvPolozky.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (Search.TreeKey(key) || !key.Plain() || (key.Code != keySpace && key.Code != keyEnter)) return;
    key.Code = 0;
    Toggle(tvPolozky.Selected());
  };
}

void TFHromPredpisyDefinice::ConnectChosenList() {
  const auto tool = [](TSpeedButton& button, Symbol symbol, const QString& hint, std::function<void()> action) {
    button.SetSymbol(symbol);
    button.SetHint(hint);
    button.OnClick = [action](TComponent*) { action(); };
  };
  tool(bNahoru, Symbol::Up, "Posunout prvek sestavy vpřed (Ctrl+šipka nahoru)", [this] { MoveLine(-1); });
  tool(bDolu, Symbol::Down, "Posunout prvek sestavy vzad (Ctrl+šipka dolů)", [this] { MoveLine(1); });
  tool(bOdstran, Symbol::Remove, "Odstraň vybranou položku (Delete)", [this] {
    if (lvVybrane.Current()) Remove(*lvVybrane.Current());
  });
  // Each line goes through Remove, which unticks its node; just clearing the list would leave the
  // ticks in the tree.
  tool(bOdstranVse, Symbol::Cancel, "Odstraň všechny položky", [this] {
    while (lvVybrane.Count() > 0) Remove(lvVybrane[0]);
  });
  lvVybrane.OnMouseUp = [this](TComponent*, const MousePoint& mouse) {
    if (mouse.At.x() > lvVybrane.ColumnWidth(0)) TurnEditable(lvVybrane.ItemAt(mouse.At));
  };
  lvVybrane.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    const bool moves = key.Ctrl && (key.Code == keyUp || key.Code == keyDown);
    if (!moves && key.Code != keySpace && key.Code != keyDelete) return;
    if (moves) MoveLine(key.Code == keyUp ? -1 : 1);
    if (key.Code == keySpace) TurnEditable(lvVybrane.Current());
    if (key.Code == keyDelete) bOdstran.Click();
    key.Code = 0;
  };
}

// An item that the catalogue marks as only shown gets an empty flag whatever `onlyShown` says;
// otherwise true gives "Ne" and false "Ano".
void TFHromPredpisyDefinice::Choose(TreeNode& node, bool onlyShown) {
  const TEditSabPol_Row& item = node.As<TEditSabPol_Row>();
  ListItem& line = lvVybrane.Add({ item.Name, item.OnlyShown ? "" : onlyShown ? "Ne" : "Ano" });
  // The line keeps a bare pointer, so no node may be deleted once lines exist; the tree is pruned
  // only while it is being filled.
  line.Data = &node;
  lvVybrane.SetItemIndex(line.Index());
  node.SetState(kTicked);
  Zmeneno = true;
}

// The index and the node are used before the line is deleted. The selection then stays in place or
// moves to the new last line: of three lines, removing index 2 gives min(2, 1) = 1; removing a
// sole line gives -1, no selection.
void TFHromPredpisyDefinice::Remove(ListItem& line) {
  const int index = line.Index();
  line.As<TreeNode*>()->SetState(kUnticked);
  lvVybrane.Delete(line);
  lvVybrane.SetItemIndex(std::min(index, lvVybrane.Count() - 1));
  Zmeneno = true;
}

// For null or a folder the loop finds no line, so nothing happens. The return right after Remove
// is needed, because the list being walked has just lost a line.
void TFHromPredpisyDefinice::Toggle(TreeNode* node) {
  if (node && node->State() == kUnticked) return Choose(*node, false);
  for (const auto& line : lvVybrane.ListItems()) {
    if (line->As<TreeNode*>() == node) return Remove(*line);
  }
}

void TFHromPredpisyDefinice::TurnEditable(ListItem* line) {
  if (!line || line->Text(kEditableColumn).isEmpty()) return;
  line->SetText(kEditableColumn, line->Text(kEditableColumn) == "Ano" ? "Ne" : "Ano");
  Zmeneno = true;
}

void TFHromPredpisyDefinice::MoveLine(int by) {
  // Without a selection `from` is -1, and moving down would give `to` = 0, which may be a valid
  // index; hence the separate test of `from`.
  const int from = lvVybrane.ItemIndex(), to = from + by;
  if (from < 0 || to < 0 || to >= lvVybrane.Count()) return;
  lvVybrane.Exchange(from, to);
  lvVybrane.SetItemIndex(to);
  Zmeneno = true;
}

TemplateItems TFHromPredpisyDefinice::PolozkyN() const {
  TemplateItems items;
  for (const auto& line : lvVybrane.ListItems()) {
    // The row is copied and the flag set in the copy, so the node keeps the catalogue's value.
    // Both "Ne" and an empty text become OnlyShown.
    items.push_back(line->As<TreeNode*>()->As<TEditSabPol_Row>());
    items.back().OnlyShown = line->Text(kEditableColumn) != "Ano";
  }
  return items;
}

// ---- saving

struct TFUlozeniStrom : TVanteroForm {
  UI(TRadioGroup, rgZmeny)
  UI(TPanel, pNova)
  UI(TEdit, edNazevPredpisu, edPoznamkaPredpisu)
  UI(TCheckBox, cbPref)
  UI(TRadioGroup, rgSlozka)
  UI(TButton, BUlozit, BNeulozit)

  explicit TFUlozeniStrom(const TemplateSaveQuestion& question);
  // Where overwriting is not offered, the hidden group stands at index 1, so this is false.
  bool Overwrites() const { return rgZmeny.ItemIndex() == 0; }
};

TFUlozeniStrom::TFUlozeniStrom(const TemplateSaveQuestion& question)
    : TVanteroForm("FUlozeniStrom", "Uložení šablony") {
  Body({ rgZmeny("Uložení změn:"),
         In(pNova, { Lines({ { Label("Ná&zev:"), Row({ Fill(edNazevPredpisu), cbPref(question.Pattern) }) },
                             { Label("&Poznámka:"), edPoznamkaPredpisu } }),
                     rgSlozka("Složka") }),
         Spring, Buttons({}, { BUlozit("&Uložit"), BNeulozit("&Neuložit") }) },
       460);
  edNazevPredpisu.SetMaxLength(190);
  edPoznamkaPredpisu.SetMaxLength(250);
  cbPref.SetVisible(!question.Pattern.isEmpty());
  cbPref.SetChecked(question.WithPrefix);
  cbPref.SetHint("Název bude začínat předponou fakulty");
  rgSlozka.SetItems({ "Uložit předpis do složky VEŘEJNÉ", "Uložit předpis do složky MOJE" });
  rgSlozka.SetItemIndex(0);
  rgZmeny.SetItems({ "Přepsat původní šablonu", "Založit novou šablonu" });
  rgZmeny.OnClick = [this](TComponent*) {
    pNova.SetVisible(!Overwrites());
    if (Visible()) FitHeight();
  };
  rgZmeny.SetItemIndex(question.MayOverwrite ? 0 : 1);
  rgZmeny.SetVisible(question.MayOverwrite);
  BUlozit.OnClick = [this](TComponent*) {
    if (!Overwrites() && edNazevPredpisu.Text().isEmpty()) {
      ShowWarning("Vyplňte název předpisu.");
      return edNazevPredpisu.SetFocus();
    }
    ModalResult = mrOk;
  };
}

}  // namespace

// Zmeneno is not taken back, so switching a flag twice still counts as a change. A list that the
// user emptied comes back as a value with no items, not as none.
std::optional<TemplateItems> DefineTemplateItems(tCo table, const TemplateItems& items) {
  TFHromPredpisyDefinice window(table, items);
  if (window.ShowModal() != mrOk || !window.Zmeneno) return {};
  return window.PolozkyN();
}

std::optional<TemplateSaveAnswer> AskHowToSaveTemplate(const TemplateSaveQuestion& question) {
  TFUlozeniStrom window(question);
  if (window.ShowModal() != mrOk) return {};
  // From "01-%" the first three characters are taken, so "Platy" becomes "01-Platy". An empty
  // pattern gives no prefix, even if the hidden box is ticked.
  const QString prefix = window.cbPref.Checked() ? question.Pattern.left(3) : QString();
  return TemplateSaveAnswer{ .Overwrite = window.Overwrites(),
                             .Name = prefix + window.edNazevPredpisu.Text(),
                             .Note = window.edPoznamkaPredpisu.Text(),
                             .Public = window.rgSlozka.ItemIndex() == 0 };
}

static const Picture items("FHromPredpisyDefinice", [](const QString& key) {
  return new TFHromPredpisyDefinice(tbSTUD, LoadTemplateItems(key.isEmpty() ? 11 : key.toInt()));
});
static const Picture saving("FUlozeniStrom", [](const QString& key) {
  return new TFUlozeniStrom({ .MayOverwrite = !key.isEmpty(), .Pattern = "01-%", .WithPrefix = true });
});
