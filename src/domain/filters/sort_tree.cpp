/*
 * Lets the user order what the filter returns, with the offered sorts in a tree and the fields of
 * the current sort in a list beside it. With rbPracovni checked the user composes the list field
 * by field, and adding, removing, swapping or editing an entry ends in RebuildWorkingSort, which
 * makes a new sort of the whole list. Otherwise a node of the tree stands for a complete sort,
 * which SelectPredefinedSort takes over. Both ways store the result in CurrentSortHolder, and
 * FillSortList goes the other way, from there to the list and the marks. It needs the tree from
 * FillSortTree first.
 */
#include "domain/filters/sort_tree.h"

#include "common/sql/row_helpers.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/tree_nodes.h"
#include "domain/filters/tree_pictures.h"
#include "platform/ui/pictures.h"
#include "shell/icon_message_windows.h"

namespace {
// The first two are tick boxes for fields of a working sort, the last two radio buttons for
// predefined sorts. Folders of fields have the state 0, which gets no mark.
enum SortState { NotSorted = 1, Sorted, OtherSort = 14, ChosenSort };
}  // namespace

static const TTrideniPol_Row& FieldOf(const TreeNode& node) { return std::any_cast<const TTrideniPol_Row&>(node.Data); }
static const TTrideniPol_Row& FieldOf(const ListItem& entry) {
  return std::any_cast<const TTrideniPol_Row&>(entry.Data);
}

SortPage::SortPage() {
  tvTrideni.Images = TreePictures(tvTrideni);
  tvTrideni.Marks = [](int state) {
    return state == NotSorted    ? Mark::Empty
           : state == Sorted     ? Mark::Ticked
           : state == OtherSort  ? Mark::RadioOff
           : state == ChosenSort ? Mark::RadioOn
                                 : Mark::None;
  };
  tvTrideni.SetDragging(true);
  tvTrideni.OnMarkClick = [this](TreeNode& node) { ToggleSortNode(node); };
  const auto toggle = [this] {
    if (tvTrideni.Selected()) ToggleSortNode(*tvTrideni.Selected());
  };
  tvTrideni.OnDblClick = [toggle](TComponent*) { toggle(); };
  tvTrideni.OnKeyDown = [this, toggle](TComponent*, KeyStroke& key) {
    // The search gets the key first; only what it does not take can toggle a node.
    if (SortSearch.TreeKey(key) || !key.Plain() || (key.Code != keyEnter && key.Code != keySpace)) return;
    key.Code = 0;
    toggle();
  };
  // Dragging an entry from the list back onto the tree removes it, which only a working sort
  // allows.
  tvTrideni.OnDragOver = [this](TControl& source, TreeNode*) { return &source == &lvTrideni && rbPracovni.Checked(); };
  tvTrideni.OnDrop = [this](TControl&, TreeNode*) { RemoveSortEntry(lvTrideni.ItemIndex()); };
  SortSearch.NameOf = [](TreeNode& node) { return FieldOf(node).Druh == "X" ? QString() : FieldOf(node).Nazev; };
  SortSearch.OnChosen = [this](TreeNode& node) { ToggleSortNode(node); };

  lTrideni.SetFocusControl(lvTrideni);
  lvTrideni.AddColumn("Položka", 190);
  lvTrideni.AddColumn("Podle názvu", 90);
  lvTrideni.AddColumn("Obráceně", 70);
  lvTrideni.AddColumn("Null na konci", 90);
  lvTrideni.Images = TreePictures(lvTrideni);
  lvTrideni.SetDragging(true);
  lvTrideni.OnClick = [this](TComponent*) {
    const ListItem* entry = lvTrideni.Current();
    // NodeOf finds fields of the working tree only. Beside predefined sorts it returns null, and
    // the selection in the tree stays as it is.
    if (TreeNode* node = entry ? NodeOf(FieldOf(*entry)) : nullptr) tvTrideni.Select(node);
  };
  lvTrideni.OnDblClick = [this](TComponent*) { EditSortItemOptions(); };
  lvTrideni.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (!rbPracovni.Checked()) return;
    const bool moving = key.Ctrl && !key.Alt && !key.Shift;
    if (key.Code == keyEnter && key.Plain()) {
      EditSortItemOptions();
    } else if (key.Code == keyDelete && key.Plain()) {
      RemoveSortEntry(lvTrideni.ItemIndex());
    } else if (moving && (key.Code == keyUp || key.Code == keyDown)) {
      (key.Code == keyUp ? sbHore : sbDole).Click();
    } else {
      // Keys that are not handled leave before the code is cleared, so the list still gets them.
      return;
    }
    key.Code = 0;
  };
  // A node of the tree may be dropped anywhere, even below the last entry. An entry of the list
  // needs a target, because OnDrop swaps the two and reads the target's index.
  lvTrideni.OnDragOver = [this](TControl& source, ListItem* target) {
    return &source == &tvTrideni || (&source == &lvTrideni && target && rbPracovni.Checked());
  };
  lvTrideni.OnDrop = [this, toggle](TControl& source, ListItem* target) {
    &source == &tvTrideni ? toggle() : SwapEntries(lvTrideni.ItemIndex(), target->Index());
  };

  const auto dress = [](TSpeedButton& button, Symbol symbol, const QString& hint) {
    button.SetSymbol(symbol);
    button.SetHint(hint);
  };
  dress(sbHore, Symbol::Up, "Posunout prvek sestavy vpřed (Ctrl+šipka nahoru)");
  dress(sbDole, Symbol::Down, "Posunout prvek sestavy vzad (Ctrl+šipka dolů)");
  sbHore.OnClick = [this](TComponent*) { SwapEntries(lvTrideni.ItemIndex(), lvTrideni.ItemIndex() - 1); };
  sbDole.OnClick = [this](TComponent*) { SwapEntries(lvTrideni.ItemIndex(), lvTrideni.ItemIndex() + 1); };
  btnOdstranVybranouPolTr.OnClick = [this](TComponent*) { RemoveSortEntry(lvTrideni.ItemIndex()); };
  btnOdstranVsechnyPolTr.OnClick = [this](TComponent*) {
    while (lvTrideni.Count() > 0) RemoveSortEntry(0);
  };
  pnNapovedaTrideni.SetVisible(false);
  chbNapovedaTrideni.OnClick = [this](TComponent*) { pnNapovedaTrideni.SetVisible(chbNapovedaTrideni.Checked()); };
}

Item SortPage::SortPageBody() {
  const Item offered = Col({ Row({ rbPreddefinovane("Předd&efinované"), rbPracovni("Pra&covní") }),
                             Row(SortSearch.Parts()), Fill(tvTrideni), Fill(SortSearch.FoundPanel()) });
  const Item chosen =
      Col({ Row({ lTrideni("Polož&ky třídění:"), Spring, btnOdstranVybranouPolTr("&Odstraň vybranou položku"),
                  btnOdstranVsechnyPolTr("Odstraň všechny položky") }),
            Fill(Row({ Fill(lvTrideni), Col({ sbHore, sbDole }) })) });
  return In(tsTrideni("&Třídění"),
            { Fill(Row({ Fill(offered), Fill(chosen) })), In(pnNapovedaTrideni, { SortHelp.Frame() }),
              Row({ chbNapovedaTrideni("Ukázat &nápovědu") }) });
}

void SortPage::ResetSortPage() {
  SortSearch.Reset();
  SortSearch.ShowFunnel(false);
}

void SortPage::EnableWorkingSort(bool enabled) {
  SetEnabled({ btnOdstranVybranouPolTr, btnOdstranVsechnyPolTr, sbHore, sbDole }, enabled);
}

// ---- the tree

// heads: the fields behind it, or it is a predefined sort.
static TTrideniPol_Row SortNodeFromFF(Dataset& ff, bool heads) {
  // Druh tells the nodes apart: X is the root, Y a folder or a predefined sort, Z a single field.
  // ToggleSortNode and NodeOf rely on it. For a predefined sort Kod holds the codes that
  // ParsePredefinedSort later splits into fields.
  if (heads) return { .Druh = "Y", .Cislo = ff["CISLO"].Text(), .Kod = ff["KODY"].Text(), .Nazev = ff["NAZEV"].Text() };
  TTrideniPol_Row field = SortItemFromFF(ff);
  field.Druh = "Z";
  field.Cislo = field.Kod;
  field.TrDesc = ff["TRIDDESC"].Text() == "T";
  return field;
}

void SortPage::FillSortTree(tCo table) {
  // Noted before the tree is emptied, so that the panel of found nodes can be shown again once the
  // new tree stands.
  const bool found = SortSearch.Found.Visible(), own = rbPracovni.Checked();
  SortSearch.Forget();
  tvTrideni.Clear();
  const QString title = QString("Třídění nad tabulkou ") + TableCaptions[size_t(table)];
  TreeNode& root = tvTrideni.Add(nullptr, title);
  root.Data = TTrideniPol_Row{ .Druh = "X", .Cislo = "0", .Nazev = title };
  root.SetImage(picSort);
  Query rows;
  rows.SetSql(own ? "SELECT * FROM FF WHERE TYP = 'P' AND IUSED = 'T' AND VSELE = :TABULKA ORDER BY BCISLO"
                  : "SELECT * FROM FF WHERE TYP = 'I' AND IUSED IS NULL AND VSELE = :TABULKA ORDER BY BCISLO");
  rows.Params["TABULKA"].Value = TableNames[size_t(table)];
  try {
    // The rows come flat, and their order makes the tree: a row with "-" hangs under the root and
    // takes the fields after it. The rows "-", A, B, "-", C give one folder with A and B and
    // another with C. Fields before the first such row go under the root.
    TreeNode* folder = &root;
    for (rows.Open(); !rows.Eof(); rows.Next()) {
      const bool heads = rows["SQL"].Text() == "-";
      TTrideniPol_Row field = SortNodeFromFF(rows, heads);
      TreeNode& node = tvTrideni.Add(heads ? &root : folder, heads ? TrimDashes(field.Nazev) : field.Nazev);
      if (heads) folder = &node;
      // The same kind of row is a mere folder in the working tree, without a mark, and a choice of
      // its own among the predefined sorts.
      node.SetState(!heads ? NotSorted : own ? 0 : OtherSort);
      node.SetImage(!heads ? FilterTypeCode(field.Ikona) : own ? picFolder : picCondition);
      // Moved last, as the lines above still read the field.
      node.Data = std::move(field);
    }
  } catch (const Error& error) {
    // Nodes added before the error stay in the tree.
    ShowError("Chyba při naplňování výběru třídení: " + error.Text);
  }
  root.Expand();
  if (found) SortSearch.ShowFunnel(true);
}

// Compares by Kod and looks only at leaves that are fields. Null means that the tree does not
// offer the field, as when it shows predefined sorts.
TreeNode* SortPage::NodeOf(const TTrideniPol_Row& field) const {
  return tvTrideni.Find([&](TreeNode& node) {
    return !node.HasChildren() && FieldOf(node).Druh == "Z" && FieldOf(node).Kod == field.Kod;
  });
}

// One action for mark, double click, key, search and drop. The root and nodes with children do
// nothing; a predefined sort replaces the whole list; a field is added at the end or, if the list
// has it already, taken out.
void SortPage::ToggleSortNode(TreeNode& node) {
  if (node.HasChildren() || FieldOf(node).Druh == "X") return;
  if (!rbPracovni.Checked()) return SelectPredefinedSort(node);
  if (FieldOf(node).Druh != "Z") return;
  const auto& entries = lvTrideni.ListItems();
  const auto entry = std::find_if(entries.begin(), entries.end(),
                                  [&](const auto& each) { return FieldOf(*each).Kod == FieldOf(node).Kod; });
  // RemoveSortEntry also clears the mark in the tree and rebuilds the sort, so nothing is left to
  // do here.
  if (entry != entries.end()) return RemoveSortEntry((*entry)->Index());
  TTrideniPol_Row field = FieldOf(node);
  // The node's Cislo is only a copy of its Kod and does not go into the list. The node keeps its
  // own, since field is a copy.
  field.Cislo.clear();
  AddSortListItem(field);
  node.SetState(Sorted);
  lvTrideni.SetItemIndex(lvTrideni.Count() - 1);
  RebuildWorkingSort();
}

// ---- predefined sorts

static void MarkChosen(TTreeView& tree, const TreeNode* chosen) {
  // Exactly the given child of the root gets the filled radio button; null clears them all. The
  // tree must not be empty.
  for (const auto& node : tree.First()->Children()) node->SetState(node.get() == chosen ? ChosenSort : OtherSort);
}

void SortPage::SelectPredefinedSort(TreeNode& node) {
  MarkChosen(tvTrideni, &node);
  const TTrideniPol_Row& sort = FieldOf(node);
  TTrideniN_Row chosen;
  chosen.Polozky = ParsePredefinedSort(sort.Kod, sort.Cislo, DialogTable);
  chosen.Cislo = sort.Cislo;
  chosen.Zmeneno = true;
  chosen.Zadne = false;
  // The list only displays what is stored below. AddSortListItem does not rebuild anything, so
  // filling it does not turn the predefined sort into a working one.
  lvTrideni.Clear();
  for (const TTrideniPol_Row& field : chosen.Polozky) AddSortListItem(field);
  CurrentSortHolder.SetValue(DialogTable, chosen);
  MarkFilterChanged();
  ShowDialogStatement();
}

// Chooses a predefined sort by its number, as if the user had clicked it. Without a tree nothing
// happens; with an unknown number no sort is marked and the stored one stays.
void SortPage::NastavDefinovaneTrideni(int number) {
  if (!tvTrideni.First()) return;
  MarkChosen(tvTrideni, nullptr);
  for (const auto& node : tvTrideni.First()->Children()) {
    if (FieldOf(*node).Cislo != QString::number(number)) continue;
    tvTrideni.Select(node.get());
    return SelectPredefinedSort(*node);
  }
}

// ---- the list

void SortPage::FillSortList() {
  // Filling the list is not an action of the user, so events are held back. The guard restores the
  // former value on every way out, which also keeps a caller's own suppression in force.
  const bool before = std::exchange(SuppressDialogEvents, true);
  const auto restore = qScopeGuard([&] { SuppressDialogEvents = before; });
  lvTrideni.Clear();
  const TTrideniN_Row& sort = CurrentSortHolder.GetValue(DialogTable);
  for (const TTrideniPol_Row& field : sort.Polozky) AddSortListItem(field);
  TreeNode* shown = nullptr;
  if (sort.Pracovni) {
    // Ticks the node of each field that the tree offers; the last one found is selected at the
    // end.
    for (const TTrideniPol_Row& field : sort.Polozky) {
      TreeNode* node = NodeOf(field);
      if (!node) continue;
      node->SetState(Sorted);
      shown = node;
    }
  } else if (!sort.Cislo.isEmpty() && tvTrideni.First()) {
    // A predefined sort has one node for all its fields, found by Cislo among the children of the
    // root.
    for (const auto& node : tvTrideni.First()->Children()) {
      if (FieldOf(*node).Cislo == sort.Cislo) shown = node.get();
    }
    if (shown) MarkChosen(tvTrideni, shown);
  }
  // Falls back to the root if nothing in the tree belongs to the stored sort.
  tvTrideni.Select(shown ? shown : tvTrideni.First());
}

static void ShowOptions(ListItem& entry) {
  const TTrideniPol_Row& field = FieldOf(entry);
  int column = 0;
  // The options must come in the order of the columns set up in SortPage. Column 0 holds the name,
  // so the counter is raised first and fills columns 1 to 3.
  for (const bool option : { field.TrNazev, field.TrDesc, field.TrNull }) entry.SetText(++column, option ? "Ano" : "");
}

void SortPage::AddSortListItem(const TTrideniPol_Row& field) {
  ListItem& entry = lvTrideni.Add({ field.Nazev });
  // The entry has its own copy of the field, so options changed in the list do not reach the node
  // in the tree.
  entry.Data = field;
  entry.SetImage(FilterTypeCode(field.Ikona));
  ShowOptions(entry);
}

// Makes the stored sort anew from the list, whose order is the order of sorting. Each change to
// the working list has to end here, or the filter keeps the former sort.
void SortPage::RebuildWorkingSort() {
  TTrideniN_Row own;
  for (const auto& entry : lvTrideni.ListItems()) {
    own.Polozky.push_back(FieldOf(*entry));
    // Counted after the insertion, so the places start at 1: three entries get 1, 2 and 3.
    own.Polozky.back().poradi = int(own.Polozky.size());
  }
  // FillSortList looks at Pracovni first, so this number is not sought among the predefined sorts.
  own.Cislo = "-1";
  own.Pracovni = own.Zmeneno = true;
  // An empty list is stored too, as a sort that says it has no fields.
  own.Zadne = own.Polozky.empty();
  CurrentSortHolder.SetValue(DialogTable, own);
  MarkFilterChanged();
  ShowDialogStatement();
}

void SortPage::RemoveSortEntry(int index) {
  // The index is negative when no entry is selected.
  if (index < 0 || !rbPracovni.Checked()) return;
  // Comes before the deletion, because the field is read from the entry.
  if (TreeNode* node = NodeOf(FieldOf(lvTrideni[index]))) node->SetState(NotSorted);
  lvTrideni.Delete(lvTrideni[index]);
  // The selection stays at the same place, or moves to the new last entry: deleting index 2 of
  // three gives min(2, 1) = 1. Once the list is empty the result is -1.
  lvTrideni.SetItemIndex(std::min(index, lvTrideni.Count() - 1));
  RebuildWorkingSort();
}

void SortPage::SwapEntries(int index, int with) {
  // The arrow buttons pass the neighbouring index unchecked, so the ends are caught here: moving
  // the first entry up asks for -1, moving the last down asks for Count().
  if (index < 0 || with < 0 || with >= lvTrideni.Count() || index == with) return;
  lvTrideni.Exchange(index, with);
  // The selection follows the moved entry, so that repeated clicks carry it further.
  lvTrideni.SetItemIndex(with);
  RebuildWorkingSort();
}

void SortPage::EditSortItemOptions() {
  ListItem* entry = lvTrideni.Current();
  if (!entry || !rbPracovni.Checked()) return;
  // A reference into the entry, so the options written below are what RebuildWorkingSort collects.
  TTrideniPol_Row& field = entry->As<TTrideniPol_Row>();
  TFiltryNovePodmTrid window(field);
  // Leaving the window in another way than by OK changes nothing.
  if (window.ShowModal() != mrOk) return;
  field.TrNazev = window.cbNazev.Checked();
  field.TrDesc = window.cbObracene.Checked();
  field.TrNull = window.cbPrazdne.Checked();
  ShowOptions(*entry);
  RebuildWorkingSort();
}

TFiltryNovePodmTrid::TFiltryNovePodmTrid(const TTrideniPol_Row& field)
    : TVanteroForm("FiltryNovePodmTrid", "Podmínky položky třídění - " + field.Nazev) {
  Body({ cbNazev("&Třídít podle názvu (nezašktrnuto = třídit podle kódu)"),
         cbObracene("Třídit o&bráceně (nezašrtnuto = od nejmenšího po největší)"),
         cbPrazdne("&Prázdné hodnoty na konci (nezaškrtnuto = prázdné hodnoty na začátku)"), Buttons({},
                                                                                                     { BOK("&OK"), BNavrat("&Návrat") }) });
  // The choice between name and code is open only for fields with TrCiselnik; for others the box
  // shows the value but cannot be changed.
  cbNazev.SetEnabled(field.TrCiselnik);
  cbNazev.SetChecked(field.TrNazev);
  cbObracene.SetChecked(field.TrDesc);
  cbPrazdne.SetChecked(field.TrNull);
  BOK.ModalResult = mrOk;
  BNavrat.ModalResult = mrCancel;
}

static const Picture picture("FiltryNovePodmTrid", [](const QString&) {
  // TrCiselnik is set in the sample field so that all three boxes are enabled.
  return new TFiltryNovePodmTrid({ .Nazev = "Stav studia", .TrCiselnik = true });
});
