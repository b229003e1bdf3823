/*
 * Runs the filter page: a tree of what a table offers for filtering, and a grid of what the filter
 * uses. FillFilterTree builds the tree from the catalogue and follows links to other tables;
 * LoadSelectedItems then marks what the current filter holds, so it has to come second. Each node
 * carries its own TPolozka_Row, and selected_ points to the nodes in the order of the grid's rows.
 * A change by the user updates the node, selected_ and the grid, and PutDialogItem then passes the
 * row on. Favourites are the same nodes moved to another folder, not copies.
 */
#include "filters/filter_item_tree.h"

#include <QImage>

#include "common/sql_conditions.h"
#include "common/zoom_and_forms.h"
#include "documents/delivery/photo_and_window_helpers.h"
#include "filters/condition_editor.h"
#include "filters/filter_slots.h"
#include "filters/tree_pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

// Folders are given no state. An item of typ "F" only switches between the first two; one of typ
// "P" can also rest in the third.
enum ItemState { NotChosen = 1,
                 Chosen,
                 HasUnused };  // conditions, but it is not in the filter

// Columns are recognised by these headings, not by their numbers, so the texts must differ. The
// icon column is the one with an empty heading.
static const QString NameTitle = "Položka", ConditionsTitle = "Podmínky";  // the user may move the columns

static TPolozka_Row& ItemOf(TreeNode& node) { return node.As<TPolozka_Row>(); }
// A field for which this is false adds nothing to the filter: ToggleFilterItem opens the editor
// for it, and EditItemConditions takes it out.
static bool SaysSomething(const TPolozka_Row& item) { return !item.podminky.empty() || item.vyplneno || item.nevyplneno || item.Sablona; }

FilterItemPage::FilterItemPage() {
  tvFiltr.Images = TreePictures(tvFiltr);
  tvFiltr.SetDragging(true);
  tvFiltr.OnSelect = [this](TreeNode*) { ShowPreview(); };
  tvFiltr.OnMarkClick = [this](TreeNode& node) { ToggleFilterItem(node); };
  tvFiltr.OnDblClick = [this](TComponent*) {
    if (tvFiltr.Selected()) UseItem(*tvFiltr.Selected());
  };
  tvFiltr.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    TreeNode* node = tvFiltr.Selected();
    // The search gets the key first. Keys with modifiers, and those other than Enter and Space,
    // are left as they came.
    if (FilterSearch.TreeKey(key) || !node || !key.Plain() || (key.Code != keyEnter && key.Code != keySpace)) return;
    // The code is zeroed before the action starts, so the key counts as used up even while the
    // condition window is open.
    std::exchange(key.Code, 0) == keyEnter ? UseItem(*node) : ToggleFilterItem(*node);
  };
  tvFiltr.OnDragOver = [this](TControl& source, TreeNode* target) {
    const TreeNode* dragged = tvFiltr.Selected();
    // Only an item can be dragged, and one end of the move must be in the favourites. Moves
    // between ordinary folders are refused, because the catalogue sets the order there.
    return &source == &tvFiltr && target && dragged && std::any_cast<const TPolozka_Row&>(dragged->Data).druh == "Z" && (IsFavourite(*dragged) || IsFavourite(*target) || target == favourites_);
  };
  tvFiltr.OnDrop = [this](TControl&, TreeNode* target) {
    TreeNode* dragged = tvFiltr.Selected();
    if (!target || !dragged || target == dragged) return;
    // The target only decides the side. An item dropped outside the favourites goes back to its
    // own folder, wherever it was dropped, and one dropped on its own side stays put.
    const bool toFavourites = target == favourites_ || IsFavourite(*target);
    if (IsFavourite(*dragged) == toFavourites) return;
    toFavourites ? MoveToFavourites(*dragged) : MoveFromFavourites(*dragged);
  };

  FilterSearch.NameOf = [](TreeNode& node) {
    const TPolozka_Row& item = ItemOf(node);
    return item.druh == "Z" ? ItemDisplayName(item.Vazba, item.nazev) : QString();
  };
  FilterSearch.OnShown = [this](TreeNode& node) { edNahledPolozky.SetText(ItemOf(node).PodminkyText); };
  FilterSearch.OnChosen = [this](TreeNode& node) { UseItem(node); };

  FilterMenu.MayBeFavourite = [this](TreeNode& node) { return ItemOf(node).druh == "Z" && !IsFavourite(node); };
  FilterMenu.IsFavourite = [this](TreeNode& node) { return IsFavourite(node); };
  FilterMenu.ToFavourites = [this](TreeNode& node) { MoveToFavourites(node); };
  FilterMenu.FromFavourites = [this](TreeNode& node) { MoveFromFavourites(node); };

  edNahledPolozky.SetReadOnly(true);
  edNahledPolozky.SetPrompt("Podmínky vybrané položky");
  sgPolozky.SetColumnCount(3);
  sgPolozky.SetFixed(0, 1);
  sgPolozky.SetRowTexts(0, { "", NameTitle, ConditionsTitle });
  sgPolozky.SetColumnWidth(0, 24);
  sgPolozky.SetRowSelect(true);
  sgPolozky.SetColumnsMovable(true);
  sgPolozky.OnDrawCell = [this](Canvas& canvas, const DrawnCell& cell) { DrawItemCell(canvas, cell); };
  sgPolozky.OnSelectCell = [this](int, int row) {
    // The tree follows only while the grid has the focus. ShowSelectedItems also selects rows, and
    // that must not move the user's place in the tree.
    if (sgPolozky.Focused() && ItemOfRow(row)) tvFiltr.Select(ItemOfRow(row));
    return true;
  };
  sgPolozky.OnDblClick = [this](TComponent*) {
    TreeNode* node = ItemOfRow(sgPolozky.Row());
    // The node may be null, as an empty list still shows one blank row. Items of typ "F" have no
    // conditions to edit.
    if (node && ItemOf(*node).typ == "P") EditItemConditions(*node);
  };
  sgPolozky.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (!key.Plain() || (key.Code != keyEnter && key.Code != keyDelete)) return;
    std::exchange(key.Code, 0) == keyEnter ? sgPolozky.OnDblClick(&sgPolozky) : RemoveSelectedFilterItem();
  };
  btnOdstranVybranouPol.OnClick = [this](TComponent*) { RemoveSelectedFilterItem(); };
  btnOdstranVsechnyPol.OnClick = [this](TComponent*) { RemoveAllFilterItems(); };

  mSQLFiltru.SetReadOnly(true);
  mSQLFiltru.SetVisible(false);
  mSQLFiltru.SetHeight(130);
  chbSQL.OnClick = [this](TComponent*) { mSQLFiltru.SetVisible(chbSQL.Checked()); };
  pnNapovedaFiltr.SetVisible(false);
  chbNapovedaFiltr.OnClick = [this](TComponent*) { pnNapovedaFiltr.SetVisible(chbNapovedaFiltr.Checked()); };
}

Item FilterItemPage::FilterPage() {
  const Item offered = Col({ Row(FilterSearch.Parts()), Fill(tvFiltr), Fill(FilterSearch.FoundPanel()), edNahledPolozky });
  const Item chosen = Col({ Row({ Label("Položky f&iltru:"), Spring, btnOdstranVybranouPol("&Odstraň vybranou položku"), btnOdstranVsechnyPol("Odstraň všechny položky") }), Fill(sgPolozky) });
  return In(tsFiltry("&Filtry"),
            { Fill(Row({ Fill(offered), Fill(chosen) })), In(pnNapovedaFiltr, { FilterHelp.Frame() }), mSQLFiltru, Row({ chbNapovedaFiltr("Ukázat &nápovědu"), chbSQL("Ukázat &SQL") }) });
}

void FilterItemPage::ResetFilterPage() {
  FilterSearch.Reset();
  FilterSearch.ShowFunnel(false);
  selected_.clear();
  ShowSelectedItems(1);
}

// ---- the tree

struct FilterItemPage::Branch {  // what a table adds to the tree
  // Stays null when the catalogue has no folder for links; AddLinkedTables then adds nothing below
  // this table.
  TreeNode* LinkFolder = nullptr;
  std::vector<TreeNode*> Links;
};

void FilterItemPage::FillFilterTree(tCo table) {
  FilterSearch.ShowFunnel(false);
  // selected_ holds pointers to nodes and the grid reads through them, so both are emptied before
  // the tree destroys its nodes. favourites_ is reset for the same reason.
  selected_.clear();
  ShowSelectedItems(1);
  tvFiltr.Clear();
  favourites_ = nullptr;
  DialogTable = table;
  const QString title = QString("Filtr nad tabulkou ") + TableCaptions[size_t(table)];
  const auto addRoot = [this](TreeNode* parent, const QString& text, int picture) -> TreeNode& {
    TreeNode& node = tvFiltr.Add(parent, text);
    // Every node needs a row, because walks over the tree call ItemOf on each of them. A druh
    // other than "Z" keeps the node from being chosen, dragged or made a favourite.
    node.Data = TPolozka_Row{ .druh = "X", .typ = "0", .bcislo = "0", .nazev = text };
    node.SetImage(picture);
    return node;
  };
  TreeNode& root = addRoot(nullptr, title, picTable);
  favourites_ = &addRoot(&root, "Oblíbené položky", picFavourites);
  try {
    AddLinkedTables(AddCatalogue(root, TableNames[size_t(table)], {}), {});
  } catch (const Error& error) {
    // Nodes added before the error stay, and the steps below work with them.
    ShowError("Chyba : " + error.Text);
  }
  // The single child is then the favourites folder itself.
  if (root.Children().size() == 1) {  // the table has no items
    favourites_ = nullptr;
    return tvFiltr.Clear();
  }
  // The numbers record the catalogue order, so they must be given before any favourite is moved.
  // The root gets 0, the favourites folder 1 and the first node behind it 2. MoveFromFavourites
  // finds the way back by them.
  int place = 0;
  for (TreeNode* node = tvFiltr.First(); node; node = node->Next()) ItemOf(*node).PoradiVeStromu = place++;
  MoveFavouritesIntoTree();
  root.Expand();
  tvFiltr.Select(&root);
}

// The table's fields and ready conditions; a row without SQL heads those that follow.
FilterItemPage::Branch FilterItemPage::AddCatalogue(TreeNode& under, const QString& table, const QString& path) {
  Query rows;
  // The sort matters: a heading row holds for the rows behind it until the next heading, so
  // another order would put items into the wrong folders.
  rows.SetSql("SELECT * FROM FF WHERE TYP IN ('F', 'P') AND VSELE = :TABULKA AND FUSED = 'T' ORDER BY TYP, BCISLO");
  rows.Params["TABULKA"].Value = table;
  Branch branch;
  // Items that come before the first heading hang directly under the table's node.
  TreeNode* folder = &under;
  for (rows.Open(); !rows.Eof(); rows.Next()) {
    if (rows["SQL"].Text() == "-") {
      TPolozka_Row item = FilterFolderFromFF(rows, path);
      folder = &tvFiltr.Add(&under, TrimDashes(item.nazev));
      folder->SetImage(picFolder);
      // This folder will take the linked tables; if several match, the last one is used. The name
      // must be read before the row is moved into the node below.
      if (item.nazev.contains("-VAZBY-")) branch.LinkFolder = folder;
      folder->Data = std::move(item);
      continue;
    }
    TPolozka_Row item = FilterItemFromFF(rows, path);
    TreeNode& node = tvFiltr.Add(folder, item.nazev);
    node.SetImage(FilterTypeCode(item.ikona));
    node.SetState(NotChosen);
    // Links are only collected here and followed later, when this table's whole catalogue has been
    // read and its link folder is known.
    if (item.DTyp == "V") branch.Links.push_back(&node);
    node.Data = std::move(item);
  }
  return branch;
}

// Goes down link by link and extends the path on the way: a link to ZKOUS and from there to POVINN
// gives the path "ZKOUS.POVINN". A table already on the path is not entered again, which ends the
// recursion; its link then stays an ordinary item in the link folder.
void FilterItemPage::AddLinkedTables(const Branch& branch, const QString& path) {
  if (!branch.LinkFolder) return;
  for (TreeNode* link : branch.Links) {
    const QString table = ItemOf(*link).DBFNadpis;
    if (path.split('.').contains(table)) continue;  // it leads back
    const tCo index = GetTableIndex(table);
    TreeNode& node = tvFiltr.Add(branch.LinkFolder, QString("Návazná tabulka ") + (index == tbNic ? table : TableCaptions[size_t(index)]));
    node.Data = TPolozka_Row{ .druh = "Y", .typ = "0", .bcislo = "0", .nazev = "Návazná tabulka " + table, .Vazba = path };
    node.SetImage(picTable);
    // The link becomes the first entry under its table, ahead of the rows that AddCatalogue
    // appends next. Moving keeps the node itself, so pointers to it stay valid.
    link->MoveTo(&node, 0);
    const QString further = path.isEmpty() ? table : path + '.' + table;
    AddLinkedTables(AddCatalogue(node, table, further), further);
  }
}

// Puts the captions of the linked tables before the name: path "ZKOUS.POVINN" and name "Kód" give
// "Zkoušky.Předměty.Kód". An empty path gives the bare name, and so does an unknown table, after
// an error message.
QString ItemDisplayName(const QString& path, const QString& name) {
  QString full;
  for (const QString& table : path.split('.', Qt::SkipEmptyParts)) {
    const tCo index = GetTableIndex(table);
    if (index == tbNic) {
      ShowError("Nenalezen název pro tab. " + path + ": " + table);
      return name;
    }
    full += TableCaptions[size_t(index)] + QString('.');
  }
  return full + name;
}

// ---- favourites

static void WriteFavourite(const TPolozka_Row& item, bool kept) {
  QVariantMap values{ { "FOIDENT", CurrentUserId }, { "TABULKA", TableNames[size_t(DialogTable)] }, { "TYP", item.typ }, { "CISLO", item.cislo } };
  QString which = "FOIDENT = :FOIDENT AND TABULKA = :TABULKA AND TYP = :TYP AND CISLO = :CISLO AND VAZBA ";
  // In SQL a comparison with NULL is never true, so an item of the main table needs IS NULL, and
  // VAZBA is then not bound at all.
  which += item.Vazba.isEmpty() ? "IS NULL" : "= :VAZBA";
  if (!item.Vazba.isEmpty()) values["VAZBA"] = item.Vazba;
  try {
    DbTransaction transaction;
    Query remove;
    // The old row is deleted in both cases, so adding a favourite twice leaves one row. The delete
    // and the insert are committed together.
    remove.SetSql("DELETE FROM FILTRYPOLOZKYOBL WHERE " + which);
    BindValues(remove, { {}, values });
    remove.Execute();
    if (kept) InsertRow({ .Table = "FILTRYPOLOZKYOBL", .Values = values });
    transaction.Commit();
  } catch (const Error& error) {
    // The callers have moved the node already, so after an error the tree shows the change
    // although it was not stored.
    ShowError("Nastala chyba: " + error.Text);
  }
}

void FilterItemPage::MoveFavouritesIntoTree() {
  // Favourites belong to a user; without one there is nothing to read.
  if (CurrentUserId.isEmpty()) return;
  try {
    Query rows;
    rows.SetSql("SELECT TYP, CISLO, VAZBA FROM FILTRYPOLOZKYOBL WHERE FOIDENT = :FOIDENT AND TABULKA = :TABULKA ORDER BY ROWID");
    rows.Params = { { "FOIDENT", CurrentUserId }, { "TABULKA", TableNames[size_t(DialogTable)] } };
    for (rows.Open(); !rows.Eof(); rows.Next()) {
      const TPolozka_Row wanted{ .typ = rows["TYP"].Text(), .cislo = rows["CISLO"].Text(), .Vazba = rows["VAZBA"].Text() };
      TreeNode* node = tvFiltr.Find([&](TreeNode& each) { return ItemOf(each).druh == "Z" && ItemOf(each).IsSameItem(wanted); });
      if (!node) throw Error("Oblíbená položka č. " + wanted.cislo + " už se ve filtrech nenabízí.");
      PutUnderFavourites(*node);
    }
  } catch (const Error& error) {
    ShowError(error.Text);
  }
}

void FilterItemPage::PutUnderFavourites(TreeNode& node) {
  node.MoveTo(favourites_);
  // Away from its folder the bare name could be ambiguous, so the captions of the linked tables
  // are shown with it.
  node.SetText(ItemDisplayName(ItemOf(node).Vazba, ItemOf(node).nazev));
}

void FilterItemPage::MoveToFavourites(TreeNode& node) {
  PutUnderFavourites(node);
  WriteFavourite(ItemOf(node), true);
  tvFiltr.Select(&node);
}

// Items stood right behind the folder that held them.
void FilterItemPage::MoveFromFavourites(TreeNode& node) {
  // Home is the folder with the highest number still below the item's own. With folders 2 and 7,
  // item 5 returns to 2 and item 9 to 7; with no such folder, the root remains.
  const int place = ItemOf(node).PoradiVeStromu;
  TreeNode* home = tvFiltr.First();
  for (TreeNode* folder = home; folder; folder = folder->Next()) {
    const TPolozka_Row& item = ItemOf(*folder);
    // The favourites folder has number 1 and would otherwise be taken as the home of an item that
    // stood directly under the root.
    if (item.druh != "Z" && folder != favourites_ && item.PoradiVeStromu < place && item.PoradiVeStromu > ItemOf(*home).PoradiVeStromu) home = folder;
  }
  const auto& items = home->Children();
  // Finds the first sibling that belongs behind the item: among 3, 4 and 6, item 5 goes to
  // position 2. Gaps left by other favourites do no harm, and if nothing is higher the item goes
  // to the end.
  const auto next = std::find_if(items.begin(), items.end(), [&](const auto& each) { return each.get() != favourites_ && ItemOf(*each).PoradiVeStromu > place; });
  node.MoveTo(home, int(next - items.begin()));
  node.SetText(ItemOf(node).nazev);
  WriteFavourite(ItemOf(node), false);
  tvFiltr.Select(&node);
}

// ---- the items of the filter

void FilterItemPage::LoadSelectedItems() {
  selected_.clear();
  // A reference, so the values filled in below also reach the filter that the holder keeps.
  std::vector<TPolozka_Row>& items = CurrentFilterHolder.GetValue(DialogTable).Polozky;
  for (TreeNode* node = tvFiltr.First(); node && !items.empty(); node = node->Next()) {
    TPolozka_Row& offered = ItemOf(*node);
    if (offered.druh != "Z") continue;
    const auto item = std::find_if(items.begin(), items.end(), [&](const TPolozka_Row& each) { return each.IsSameItem(offered); });
    if (item == items.end()) continue;
    // The row of the filter is about to replace the one in the node. What the catalogue supplies
    // is copied over first; without the tree number, MoveFromFavourites could not find the item's
    // place.
    item->ciselnik = offered.ciselnik;
    item->varianty = offered.varianty;
    item->rozsah = offered.rozsah;
    item->PoradiVeStromu = offered.PoradiVeStromu;
    offered = *item;
    node->SetState(item->aktivni ? Chosen : item->typ == "P" ? HasUnused
                                                             : NotChosen);
    // The grid therefore starts in the order of the tree; items chosen later are added at the end.
    if (item->aktivni) selected_.push_back(node);
  }
  for (TreeNode* node : selected_) {
    // Opens all folders above a chosen item, so that it can be seen.
    for (TreeNode* folder = node->Parent(); folder; folder = folder->Parent()) folder->Expand();
  }
  ShowSelectedItems(1);
  if (!selected_.empty()) tvFiltr.Select(selected_.front());
}

void FilterItemPage::UseItem(TreeNode& node) {
  if (ItemOf(node).druh != "Z") return;
  ItemOf(node).typ == "P" ? EditItemConditions(node) : ToggleFilterItem(node);
}

void FilterItemPage::ToggleFilterItem(TreeNode& node) {
  TPolozka_Row& item = ItemOf(node);
  if (item.druh != "Z") return;
  // The editor handles the rest itself, including PutDialogItem, so nothing below may run a second
  // time.
  if (item.typ == "P" && !SaysSomething(item)) return EditItemConditions(node);
  if (node.State() == Chosen) {
    // Must be read first, because RemoveSelectedItem clears Sablona.
    const bool forgotten = item.typ == "F" || item.Sablona;
    RemoveSelectedItem(node);
    node.SetState(forgotten ? NotChosen : HasUnused);
  } else {
    AddSelectedItem(node);
  }
  // The flag follows the node's state, and the row is passed on only when both agree.
  item.aktivni = node.State() == Chosen;
  item.zmeneno = true;
  PutDialogItem(item);
}

void FilterItemPage::EditItemConditions(TreeNode& node) {
  TPolozka_Row& item = ItemOf(node);
  if (!EditConditions(DialogTable, item)) return;
  // EditConditions makes the item active, so that has to be undone when the user left it with
  // nothing to say.
  if (!SaysSomething(item)) {
    item.aktivni = false;
    // The node may not be in the filter at all; the erase then finds nothing.
    RemoveSelectedItem(node);
    node.SetState(NotChosen);
  } else if (node.State() != Chosen) {
    AddSelectedItem(node);
  } else {
    // The item is already listed, so only its text is drawn anew, with the current row kept.
    ShowSelectedItems(sgPolozky.Row());
    MarkFilterChanged();
  }
  PutDialogItem(item);
  ShowPreview();
}

void FilterItemPage::AddSelectedItem(TreeNode& node) {
  selected_.push_back(&node);
  node.SetState(Chosen);
  // Row 0 is the heading, so the number of items is also the row of the one just added.
  ShowSelectedItems(int(selected_.size()));
  MarkFilterChanged();
}

void FilterItemPage::RemoveSelectedItem(TreeNode& node) {
  std::erase(selected_, &node);
  ItemOf(node).Sablona = false;
  // The same row stays selected, which now shows the next item. After the last of three is
  // removed, row 3 is limited to row 2.
  ShowSelectedItems(sgPolozky.Row());
  MarkFilterChanged();
}

void FilterItemPage::TakeOut(TreeNode& node) {
  RemoveSelectedItem(node);
  TPolozka_Row& item = ItemOf(node);
  // Judged after Sablona has been cleared: a field that had nothing else is forgotten, while one
  // with conditions keeps them for later use.
  node.SetState(item.typ == "P" && SaysSomething(item) ? HasUnused : NotChosen);
  item.aktivni = false;
  item.zmeneno = true;
  PutDialogItem(item);
}

void FilterItemPage::RemoveSelectedFilterItem() {
  if (TreeNode* node = ItemOfRow(sgPolozky.Row())) TakeOut(*node);
  sgPolozky.SetFocus();
}

void FilterItemPage::RemoveAllFilterItems() {
  // Works on a copy, because TakeOut erases from selected_ and would break a loop over it.
  for (TreeNode* node : std::vector(selected_)) TakeOut(*node);
  const std::vector<TPolozka_Row> items = CurrentFilterHolder.GetValue(DialogTable).Polozky;
  for (TPolozka_Row item : items) {  // those that the tree does not offer
    // Tests and clears the flag in one step; items already inactive need no change.
    if (!std::exchange(item.aktivni, false)) continue;
    item.zmeneno = true;
    PutDialogItem(item);
    MarkFilterChanged();
  }
}

// ---- what is shown of them

void FilterItemPage::ShowPreview() {
  TreeNode* node = tvFiltr.Selected();
  const TPolozka_Row item = node ? ItemOf(*node) : TPolozka_Row();
  // An item of typ "F" is shown by its name, one of typ "P" by its conditions, and a folder leaves
  // the field empty.
  edNahledPolozky.SetText(item.druh != "Z" ? QString() : item.typ == "F" ? item.nazev
                                                                         : item.PodminkyText);
}

void FilterItemPage::ShowSelectedItems(int row) {
  const int count = int(selected_.size());
  // One row below the heading remains even without items, so none gives 2 rows and three give 4.
  // The next line blanks it, or an old item would stay visible.
  sgPolozky.SetRowCount(1 + std::max(1, count));
  sgPolozky.SetRowTexts(1, {});
  for (int i = 0; i < count; ++i) {
    const TPolozka_Row& item = ItemOf(*selected_[size_t(i)]);
    const QString name = ItemDisplayName(item.Vazba, item.nazev);
    for (int column = 0; column < 3; ++column) {
      const QString title = sgPolozky.Cell(column, 0);
      sgPolozky.SetCell(column, i + 1, title == NameTitle ? name : title == ConditionsTitle ? item.PodminkyText
                                                                                            : QString());
    }
  }
  // The upper limit is at least 1, as std::clamp needs a range that is not reversed.
  sgPolozky.Select(0, std::clamp(row, 1, std::max(1, count)));
}

// To the width of the grid; what the user gave the columns holds until that changes.
void FilterItemPage::FitItemColumns() {
  // Stores the new width and compares the old one, so repeated drawing at the same width leaves
  // the user's columns alone.
  if (std::exchange(fittedWidth_, sgPolozky.Width()) == sgPolozky.Width()) return;
  const int icon = ZoomSize(24), rest = sgPolozky.Width() - icon - ZoomSize(16);  // the scroll bar
  for (int column = 0; column < 3; ++column) {
    const QString title = sgPolozky.Cell(column, 0);
    // The last part is what remains, not three fifths, so rounding loses no pixel: 501 splits into
    // 200 and 301.
    sgPolozky.SetColumnWidth(column, title.isEmpty() ? icon : title == NameTitle ? rest * 2 / 5
                                                                                 : rest - rest * 2 / 5);
  }
}

static QStringList Wrapped(const Canvas& canvas, const QString& text, int width) {
  // Starts with one empty line, so even an empty text counts as a line and its row keeps a height.
  // A word wider than the column gets its own line and is not cut.
  QStringList lines = { {} };
  for (const QString& word : text.split(' ')) {
    const QString longer = lines.last().isEmpty() ? word : lines.last() + ' ' + word;
    if (lines.last().isEmpty() || canvas.TextWidth(longer) <= width) {
      lines.last() = longer;
    } else {
      lines += word;
    }
  }
  return lines;
}

// Long conditions take several lines: the user sees all that his filter says.
void FilterItemPage::DrawItemCell(Canvas& canvas, const DrawnCell& cell) {
  static constexpr Color TitleInk = Color::Rgb(0x4B, 0x54, 0x5C), UnfocusedGround = Color::Rgb(0xE7, 0xEE, 0xF6);
  const int margin = ZoomSize(5), above = ZoomSize(3);
  // Must come before measuring, because the line breaks depend on the column widths.
  FitItemColumns();
  TreeNode* node = ItemOfRow(cell.Row);
  canvas.Fill(cell.Area, cell.Fixed ? clBtnFace : !cell.Selected || !node ? clWindow
                                              : cell.Focused              ? clHighlight
                                                                          : UnfocusedGround);
  canvas.SetInk(cell.Fixed ? TitleInk : node && ItemOf(*node).Sablona ? clRed
                                                                      : clWindowText);
  const int line = canvas.TextHeight("X");
  int lines = 1;
  // All three columns are measured whichever cell is drawn, so each cell of a row arrives at the
  // same height. Three lines of 16 with 3 above and below make 54.
  for (int column = 0; column < 3; ++column) lines = std::max(lines, int(Wrapped(canvas, sgPolozky.Cell(column, cell.Row), sgPolozky.ColumnWidth(column) - 2 * margin).size()));
  sgPolozky.SetRowHeight(cell.Row, lines * line + 2 * above);
  if (node && sgPolozky.Cell(cell.Column, 0).isEmpty()) {
    const int size = ZoomSize(16);
    return canvas.DrawPicture(QRect(cell.Area.left() + above, cell.Area.top() + above, size, size), tvFiltr.Images(node->Image()));
  }
  QPoint at = cell.Area.topLeft() + QPoint(margin, above);
  // Uses the same margins as the measuring, so the text breaks into the lines that the row has
  // room for.
  for (const QString& text : Wrapped(canvas, sgPolozky.Cell(cell.Column, cell.Row), cell.Area.width() - 2 * margin)) {
    canvas.DrawText(at, text);
    at.ry() += line;
  }
}
