/*
 * Builds the tree of items that a filter can use and keeps the user's favourites in it.
 * FillFilterTree reads the catalogue of the table, follows its links into further tables, numbers
 * all nodes and only then moves the favourites under their own folder. Those numbers let
 * MoveFromFavourites find an item's former place. The tree, its menu, the search and dragging all
 * end in the same few methods. Each node carries a TPolozka_Row, whose druh "Z" marks a real item
 * as opposed to a folder or table.
 */
#include "domain/filters/filter_item_tree.h"

#include "common/sql/sql_conditions.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/tree_nodes.h"
#include "domain/filters/tree_pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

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
    // The search may take the key first. Keys with modifiers and keys other than Enter and Space
    // are left untouched.
    if (FilterSearch.TreeKey(key) || !node || !key.Plain() || (key.Code != keyEnter && key.Code != keySpace)) return;
    // Zeroing the code marks the key as handled, while the old code still decides between using
    // the item and toggling it.
    std::exchange(key.Code, 0) == keyEnter ? UseItem(*node) : ToggleFilterItem(*node);
  };
  tvFiltr.OnDragOver = [this](TControl& source, TreeNode* target) {
    const TreeNode* dragged = tvFiltr.Selected();
    // Only real items can be dragged, and only when the favourites are on one side of the move;
    // the tree can't be rearranged otherwise.
    return &source == &tvFiltr && target && dragged && std::any_cast<const TPolozka_Row&>(dragged->Data).druh == "Z" &&
           (IsFavourite(*dragged) || IsFavourite(*target) || target == favourites_);
  };
  tvFiltr.OnDrop = [this](TControl&, TreeNode* target) {
    TreeNode* dragged = tvFiltr.Selected();
    if (!target || !dragged || target == dragged) return;
    const bool toFavourites = target == favourites_ || IsFavourite(*target);
    // A drop within the favourites, or wholly outside them, changes nothing.
    if (IsFavourite(*dragged) == toFavourites) return;
    toFavourites ? MoveToFavourites(*dragged) : MoveFromFavourites(*dragged);
  };

  FilterSearch.NameOf = [](TreeNode& node) {
    const TPolozka_Row& item = FilterItemOf(node);
    // Folders and tables get an empty name; only items have one to be found by.
    return item.druh == "Z" ? ItemDisplayName(item.Vazba, item.nazev) : QString();
  };
  FilterSearch.OnShown = [this](TreeNode& node) { edNahledPolozky.SetText(FilterItemOf(node).PodminkyText); };
  FilterSearch.OnChosen = [this](TreeNode& node) { UseItem(node); };

  FilterMenu.MayBeFavourite = [this](TreeNode& node) { return FilterItemOf(node).druh == "Z" && !IsFavourite(node); };
  FilterMenu.IsFavourite = [this](TreeNode& node) { return IsFavourite(node); };
  FilterMenu.ToFavourites = [this](TreeNode& node) { MoveToFavourites(node); };
  FilterMenu.FromFavourites = [this](TreeNode& node) { MoveFromFavourites(node); };

  SetUpGrid();
  mSQLFiltru.SetReadOnly(true);
  mSQLFiltru.SetVisible(false);
  mSQLFiltru.SetHeight(130);
  chbSQL.OnClick = [this](TComponent*) { mSQLFiltru.SetVisible(chbSQL.Checked()); };
  pnNapovedaFiltr.SetVisible(false);
  chbNapovedaFiltr.OnClick = [this](TComponent*) { pnNapovedaFiltr.SetVisible(chbNapovedaFiltr.Checked()); };
}

Item FilterItemPage::FilterPage() {
  const Item offered =
      Col({ Row(FilterSearch.Parts()), Fill(tvFiltr), Fill(FilterSearch.FoundPanel()), edNahledPolozky });
  const Item chosen =
      Col({ Row({ lPolozky("Polož&ky filtru:"), Spring, btnOdstranVybranouPol("&Odstraň vybranou položku"),
                  btnOdstranVsechnyPol("Odstraň všechny položky") }),
            Fill(sgPolozky) });
  return In(tsFiltry("&Filtry"),
            { Fill(Row({ Fill(offered), Fill(chosen) })), In(pnNapovedaFiltr, { FilterHelp.Frame() }), mSQLFiltru,
              Row({ chbNapovedaFiltr("Ukázat &nápovědu"), chbSQL("Ukázat &SQL") }) });
}

void FilterItemPage::ResetFilterPage() {
  FilterSearch.Reset();
  FilterSearch.ShowFunnel(false);
  selected_.clear();
  ShowSelectedItems(1);
}

// ---- the tree

struct FilterItemPage::Branch {  // what a table adds to the tree
  // Stays null when the catalogue has no folder for links; then AddLinkedTables adds nothing.
  TreeNode* LinkFolder = nullptr;
  std::vector<TreeNode*> Links;
};

void FilterItemPage::FillFilterTree(tCo table) {
  FilterSearch.ShowFunnel(false);
  FilterSearch.Forget();
  selected_.clear();
  ShowSelectedItems(1);
  tvFiltr.Clear();
  // The pointer leads into the tree that was just cleared, so it must not outlive it.
  favourites_ = nullptr;
  DialogTable = table;
  const QString title = QString("Filtr nad tabulkou ") + TableCaptions[size_t(table)];
  const auto addRoot = [this](TreeNode* parent, const QString& text, int picture) -> TreeNode& {
    TreeNode& node = tvFiltr.Add(parent, text);
    node.Data = TPolozka_Row{ .druh = "X", .typ = "0", .bcislo = "0", .nazev = text };
    node.SetImage(picture);
    return node;
  };
  TreeNode& root = addRoot(nullptr, title, picTable);
  favourites_ = &addRoot(&root, "Oblíbené položky", picFavourites);
  try {
    AddLinkedTables(AddCatalogue(root, TableNames[size_t(table)], {}), {});
  } catch (const Error& error) {
    ShowError("Chyba : " + error.Text);
  }
  // The favourites folder is always there, so a single child means that the catalogue gave
  // nothing.
  if (root.Children().size() == 1) {  // the table has no items
    favourites_ = nullptr;
    return tvFiltr.Clear();
  }
  // The numbering must come after all linked tables are added and before favourites are moved, as
  // it records each node's original place from top to bottom.
  int place = 0;
  for (TreeNode* node = tvFiltr.First(); node; node = node->Next()) FilterItemOf(*node).PoradiVeStromu = place++;
  MoveFavouritesIntoTree();
  root.Expand();
  tvFiltr.Select(&root);
}

// The table's fields and ready conditions; a row without SQL heads those that follow.
FilterItemPage::Branch FilterItemPage::AddCatalogue(TreeNode& under, const QString& table, const QString& path) {
  Query rows;
  // The order is essential: a folder row takes in the rows read after it, up to the next folder
  // row.
  rows.SetSql("SELECT * FROM FF WHERE TYP IN ('F', 'P') AND VSELE = :TABULKA AND FUSED = 'T' ORDER BY TYP, BCISLO");
  rows.Params["TABULKA"].Value = table;
  Branch branch;
  // Items that come before the first folder row hang directly under the given node.
  TreeNode* folder = &under;
  for (rows.Open(); !rows.Eof(); rows.Next()) {
    if (rows["SQL"].Text() == "-") {
      TPolozka_Row item = FilterFolderFromFF(rows, path);
      folder = &tvFiltr.Add(&under, TrimDashes(item.nazev));
      folder->SetImage(picFolder);
      if (item.nazev.contains("-VAZBY-")) branch.LinkFolder = folder;
      folder->Data = std::move(item);
      continue;
    }
    TPolozka_Row item = FilterItemFromFF(rows, path);
    TreeNode& node = tvFiltr.Add(folder, item.nazev);
    node.SetImage(FilterTypeCode(item.ikona));
    node.SetState(NotChosen);
    // Links are remembered here and opened later by AddLinkedTables, once the whole catalogue of
    // this table has been read.
    if (item.DTyp == "V") branch.Links.push_back(&node);
    node.Data = std::move(item);
  }
  return branch;
}

void FilterItemPage::AddLinkedTables(const Branch& branch, const QString& path) {
  if (!branch.LinkFolder) return;
  for (TreeNode* link : branch.Links) {
    const QString table = FilterItemOf(*link).DBFNadpis;
    // Skipping a table that is already on the path keeps the recursion from going round in
    // circles. Such a link stays where the catalogue put it.
    if (path.split('.').contains(table)) continue;  // it leads back
    const tCo index = GetTableIndex(table);
    TreeNode& node = tvFiltr.Add(branch.LinkFolder,
                                 QString("Návazná tabulka ") + (index == tbNic ? table : TableCaptions[size_t(index)]));
    node.Data =
        TPolozka_Row{ .druh = "Y", .typ = "0", .bcislo = "0", .nazev = "Návazná tabulka " + table, .Vazba = path };
    node.SetImage(picTable);
    // The link item itself becomes the first child of its table's node, ahead of the items of that
    // table.
    link->MoveTo(&node, 0);
    // The path grows with each level: from the starting table, a link to A gives "A", and a link
    // from there to B gives "A.B".
    const QString further = path.isEmpty() ? table : path + '.' + table;
    AddLinkedTables(AddCatalogue(node, table, further), further);
  }
}

QString ItemDisplayName(const QString& path, const QString& name) {
  QString full;
  // For the path "A.B" the result is the caption of A, the caption of B and the name, separated by
  // dots. An empty path gives the name alone, and so does an unknown table, after a message.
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

static bool WriteFavourite(const TPolozka_Row& item, bool kept) {
  QVariantMap values{ { "FOIDENT", CurrentUserId },
                      { "TABULKA", TableNames[size_t(DialogTable)] },
                      { "TYP", item.typ },
                      { "CISLO", item.cislo } };
  QString which = "FOIDENT = :FOIDENT AND TABULKA = :TABULKA AND TYP = :TYP AND CISLO = :CISLO AND VAZBA ";
  // In SQL nothing equals null, so an item without a path needs IS NULL. VAZBA is then left out of
  // the values too, as the statement has no such parameter.
  which += item.Vazba.isEmpty() ? "IS NULL" : "= :VAZBA";
  if (!item.Vazba.isEmpty()) values["VAZBA"] = item.Vazba;
  try {
    DbTransaction transaction;
    Query remove;
    remove.SetSql("DELETE FROM FILTRYPOLOZKYOBL WHERE " + which);
    remove.Bind(values);
    remove.Execute();
    // The old row is deleted first even when adding, so marking an item twice leaves one row. If
    // the insert fails, the method leaves before Commit.
    if (kept && !InsertRow({ .Table = "FILTRYPOLOZKYOBL", .Values = values })) return false;
    transaction.Commit();
    return true;
  } catch (const Error& error) {
    ShowError("Nastala chyba: " + error.Text);
    return false;
  }
}

void FilterItemPage::MoveFavouritesIntoTree() {
  if (CurrentUserId.isEmpty()) return;
  try {
    Query rows;
    rows.SetSql(
        R"(
          select TYP, CISLO, VAZBA
            from FILTRYPOLOZKYOBL
           where FOIDENT = :FOIDENT and TABULKA = :TABULKA
           order by ROWID)");
    rows.Params = { { "FOIDENT", CurrentUserId }, { "TABULKA", TableNames[size_t(DialogTable)] } };
    for (rows.Open(); !rows.Eof(); rows.Next()) {
      const TPolozka_Row wanted{ .typ = rows["TYP"].Text(),
                                 .cislo = rows["CISLO"].Text(),
                                 .Vazba = rows["VAZBA"].Text() };
      TreeNode* node = tvFiltr.Find(
          [&](TreeNode& each) { return FilterItemOf(each).druh == "Z" && FilterItemOf(each).IsSameItem(wanted); });
      // A favourite that is no longer in the catalogue ends the loop: the message names it, and
      // the favourites after it stay at their usual places.
      if (!node) throw Error("Oblíbená položka č. " + wanted.cislo + " už se ve filtrech nenabízí.");
      PutUnderFavourites(*node);
    }
  } catch (const Error& error) {
    ShowError(error.Text);
  }
}

void FilterItemPage::PutUnderFavourites(TreeNode& node) {
  node.MoveTo(favourites_);
  // Away from its table's folder the bare name could be unclear, so the names of the linked tables
  // are put before it.
  node.SetText(ItemDisplayName(FilterItemOf(node).Vazba, FilterItemOf(node).nazev));
}

void FilterItemPage::MoveToFavourites(TreeNode& node) {
  // The database is written first; if that fails, the tree stays as it was.
  if (!WriteFavourite(FilterItemOf(node), true)) return;
  PutUnderFavourites(node);
  tvFiltr.Select(&node);
}

// Items stood right behind the folder that held them.
void FilterItemPage::MoveFromFavourites(TreeNode& node) {
  if (!WriteFavourite(FilterItemOf(node), false)) return;
  const int place = FilterItemOf(node).PoradiVeStromu;
  TreeNode* home = tvFiltr.First();
  // The former home is the folder or table with the highest number below the item's. With folders
  // numbered 2, 10 and 30, item 14 returns to folder 10.
  for (TreeNode* folder = home; folder; folder = folder->Next()) {
    const TPolozka_Row& item = FilterItemOf(*folder);
    if (item.druh != "Z" && folder != favourites_ && item.PoradiVeStromu < place &&
        item.PoradiVeStromu > FilterItemOf(*home).PoradiVeStromu)
      home = folder;
  }
  const auto& items = home->Children();
  // The item goes before the first sibling with a higher number: among 11, 13 and 17, item 14 gets
  // index 2. If there is none, it goes to the end.
  const auto next = std::find_if(items.begin(), items.end(), [&](const auto& each) {
    return each.get() != favourites_ && FilterItemOf(*each).PoradiVeStromu > place;
  });
  node.MoveTo(home, int(next - items.begin()));
  node.SetText(FilterItemOf(node).nazev);
  tvFiltr.Select(&node);
}
