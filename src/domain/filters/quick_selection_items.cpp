/*
 * Keeps each user's choice of the fields offered for a table, as rows of RYCHLYVYBER mirrored by
 * ticks in a tree. LoadQuickSelection builds the tree from the rows of user 0, gives a newcomer
 * all of them, then ticks what the user has stored. Later ticks and the preset are written to the
 * database first and shown after that, so a failed write leaves the page as it was. The combo box
 * of presets is refilled from the ticked nodes after each change, and its positions follow their
 * order in the tree.
 */
#include "domain/filters/quick_selection_items.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/filters/tree_nodes.h"
#include "domain/filters/tree_pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

TPolozka_Row NaplnRadek(Dataset& ff) {
  // A column that the row lacks reads as empty text, so a plain row of FF, without NAZEVUZIV and
  // USTYP, can be used too.
  const auto text = [&](const char* column) {
    const Field* field = ff.FindField(column);
    return field ? field->Text() : QString();
  };
  TPolozka_Row item;
  item.druh = "Z";
  item.typ = text("TYP");
  item.DTyp = text("DTYP").toUpper();
  item.DPodTyp = text("T");
  item.bcislo = text("BCISLO");
  item.cislo = text("CISLO");
  item.numname = text("NUMNAME");
  item.nazev = text("NAZEV");
  item.nazevUziv = text("NAZEVUZIV");
  item.SQLDotaz = text("SQL");
  item.Nadpis = text("NADPIS");
  item.USTyp = text("USTYP");
  item.Translit = text("TRANSLIT") == "T";
  item.PresnaShoda = true;
  // A row of type F is a ready condition: its heading serves as the text of the conditions, and
  // the settings of a field below do not apply to it.
  if (item.typ == "F") {
    item.ikona = "1";
    item.PodminkyText = item.Nadpis;
    return item;
  }
  item.ikona = item.DTyp == "I" || item.DTyp == "D" ? item.DTyp : QString("A");
  item.rozsah = text("SHOWAL") == "T";
  item.ciselnik = !item.numname.isEmpty();
  item.varianty = text("SHOWV") == "T";
  return item;
}

// ---- the user's rows of RYCHLYVYBER; row 0 of each item is what everybody is offered

static QVariantMap RowKey(tCo table, const TPolozka_Row& item) {
  return { { "ID", CurrentUserId.toInt() },
           { "TABLENAME", TableNames[size_t(table)] },
           { "KIND", item.typ },
           { "NUMBER_", item.cislo } };
}

// A failure is not shown: the tick or the choice stays as it was.
static bool ChangeUserItem(const QString& sql, tCo table, const TPolozka_Row& item) {
  try {
    Change(sql, RowKey(table, item));
    return true;
  } catch (const Error&) {
    return false;
  }
}

static bool InsertUserItem(tCo table, const TPolozka_Row& item) {
  return ChangeUserItem(
      "insert into RYCHLYVYBER (FOIDENT, TABULKA, TYP, CISLO) values (:ID, :TABLENAME, :KIND, :NUMBER_)", table, item);
}

static bool DeleteUserItem(tCo table, const TPolozka_Row& item) {
  return ChangeUserItem(
      "delete from RYCHLYVYBER where FOIDENT = :ID and TABULKA = :TABLENAME and TYP = :KIND and CISLO = :NUMBER_",
      table, item);
}

bool QuickSettingsPage::SetPresetItem(const TPolozka_Row& item) {
  // One statement moves the mark: the chosen row gets 'T' and the user's other rows for the table
  // get null, since the case has no else. Two presets therefore cannot remain side by side.
  if (!ChangeUserItem(
          R"(
        update RYCHLYVYBER
           set PREDVOLENE = case when TYP = :KIND and CISLO = :NUMBER_ then 'T' end
         where FOIDENT = :ID and TABULKA = :TABLENAME)",
          table_, item)) {
    return false;
  }
  // Remembered after the update has succeeded, so IsPresetItem keeps agreeing with the database.
  presetType_ = item.typ;
  presetNumber_ = item.cislo;
  return true;
}

// ---- the page

enum { Unticked = 1, Ticked = 2 };  // states of the nodes

// The root is the one node without a parent. It carries no item in Data, so As<TPolozka_Row>()
// must not be reached for it.
static bool IsItem(const TreeNode& node) { return node.Parent(); }

Item QuickSettingsPage::SettingsPage() {
  tvVyber.SetMinHeight(190);
  tvVyber.Images = TreePictures(tvVyber);
  tvVyber.OnMarkClick = [this](TreeNode& node) { PolozkaPlusMinus(node); };
  tvVyber.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (!key.Plain() || (key.Code != keySpace && key.Code != keyEnter) || !tvVyber.Selected()) return;
    // The key counts as handled here; otherwise the tree could act on it as well.
    key.Code = 0;
    PolozkaPlusMinus(*tvVyber.Selected());
  };
  cmbPredvolene.OnChange = [this](TComponent*) {
    // The combo box was filled from the same list in the same order, so its index points straight
    // at the item. It is -1 when nothing is chosen, hence the check of the range.
    const std::vector<TPolozka_Row> items = TickedItems();
    const int chosen = cmbPredvolene.ItemIndex();
    if (chosen >= 0 && chosen < int(items.size())) SetPresetItem(items[size_t(chosen)]);
    FillPresetCombo();  // it keeps showing what is stored
  };
  return In(tsNastaveni("Nastavení"),
            { Label("Zaškrtněte řádky, které chcete zobrazovat na záložce položek:"), Fill(tvVyber),
                                        Row({ Label("Přednastavená položka:"), Fill(cmbPredvolene) }) });
}

void QuickSettingsPage::BuildItemTree() {
  // The preset belongs to the table shown before and must not survive into the new one, where type
  // and number could match another field.
  presetType_.clear();
  presetNumber_.clear();
  tvVyber.Clear();
  const QString name = TableNames[size_t(table_)];
  TreeNode& root = tvVyber.Add(nullptr, "Rychlý výběr nad tabulkou " + name);
  root.SetImage(picTable);
  try {
    Query offered;
    offered.SetSql(
        R"(
          select FF.*, R.NAZEVUZIV, R.USTYP
            from RYCHLYVYBER R, FF
           where R.TYP = FF.TYP and R.CISLO = FF.CISLO and R.TABULKA = FF.VSELE and R.TABULKA = :TABLENAME
             and R.FOIDENT = 0
           order by R.PORADI)");
    offered.Params["TABLENAME"].Value = name;
    // The order of PORADI becomes the order of the nodes, and through TickedItems also that of the
    // combo box and of the default preset.
    for (offered.Open(); !offered.Eof(); offered.Next()) {
      const TPolozka_Row item = NaplnRadek(offered);
      TreeNode& node = tvVyber.Add(&root, item.nazev);
      node.SetState(Unticked);
      node.SetImage(FilterTypeCode(item.ikona));
      node.Data = item;
    }
  } catch (const Error& error) {
    ShowError("Chyba 7: " + error.Text);
  }
  tvVyber.ExpandAll();
  tvVyber.Select(&root);
}

// A user who has chosen nothing yet begins with everything.
void QuickSettingsPage::InitUserItems() {
  const QVariantMap user{ { "ID", CurrentUserId.toInt() }, { "TABLENAME", TableNames[size_t(table_)] } };
  try {
    if (SelectValues("RYCHLYVYBER", "count(*)", { "FOIDENT = :ID and TABULKA = :TABLENAME", user }) != "0") return;
  } catch (const Error& error) {
    return ShowError("Chyba 1: " + error.Text);
  }
  // All rows or none: the commit is reached after the last insert has succeeded. A part of them
  // would make the count above differ from 0 next time, and the rest would never be filled in.
  DbTransaction all;
  for (TreeNode* node = tvVyber.First(); node; node = node->Next()) {
    if (IsItem(*node) && !InsertUserItem(table_, node->As<TPolozka_Row>())) return;
  }
  all.Commit();
}

// The order matters: InitUserItems inserts what it finds in the tree, and the query then reads
// those rows back to tick their nodes.
std::vector<TPolozka_Row> QuickSettingsPage::LoadQuickSelection(tCo table) {
  table_ = table;
  BuildItemTree();
  InitUserItems();
  try {
    Query chosen;
    chosen.SetSql("select * from RYCHLYVYBER where FOIDENT = :ID and TABULKA = :TABLENAME");
    chosen.Params = { { "ID", CurrentUserId.toInt() }, { "TABLENAME", TableNames[size_t(table_)] } };
    for (chosen.Open(); !chosen.Eof(); chosen.Next()) {
      const QString type = chosen["TYP"].Text(), number = chosen["CISLO"].Text();
      TreeNode* node = tvVyber.Find([&](TreeNode& one) {
        return IsItem(one) && one.As<TPolozka_Row>().typ == type && one.As<TPolozka_Row>().cislo == number;
      });
      // A stored row whose field is no longer offered has no node; it is passed over and stays in
      // the table.
      if (!node) continue;
      node->SetState(Ticked);
      if (chosen["PREDVOLENE"].Text() != "T") continue;
      presetType_ = type;
      presetNumber_ = number;
    }
  } catch (const Error& error) {
    ShowError("Chyba 6: " + error.Text);
  }
  // May write as well: without a stored preset, as after the first filling, the first ticked item
  // becomes it.
  FillPresetCombo();
  return TickedItems();
}

std::vector<TPolozka_Row> QuickSettingsPage::TickedItems() const {
  std::vector<TPolozka_Row> items;
  for (TreeNode* node = tvVyber.First(); node; node = node->Next()) {
    // The root never gets the state Ticked, so no test for it is needed here.
    if (node->State() == Ticked) items.push_back(node->As<TPolozka_Row>());
  }
  return items;
}

std::optional<TPolozka_Row> QuickSettingsPage::OfferedItem(const QString& column) const {
  const TreeNode* node = tvVyber.Find([&](TreeNode& one) {
    return IsItem(one) && one.As<TPolozka_Row>().SQLDotaz.compare(column, Qt::CaseInsensitive) == 0;
  });
  return node ? std::optional(node->As<TPolozka_Row>()) : std::nullopt;
}

bool QuickSettingsPage::IsPresetItem(const TPolozka_Row& item) const {
  return item.typ == presetType_ && item.cislo == presetNumber_;
}

void QuickSettingsPage::PolozkaPlusMinus(TreeNode& node) {
  if (!IsItem(node)) return;
  // A tick means that the user has a row in RYCHLYVYBER: ticking inserts it, unticking deletes it,
  // and the node changes once that has succeeded.
  const TPolozka_Row& item = node.As<TPolozka_Row>();
  const bool ticked = node.State() == Ticked;
  if (!(ticked ? DeleteUserItem : InsertUserItem)(table_, item)) return;
  node.SetState(ticked ? Unticked : Ticked);
  // An empty type means no preset, which makes FillPresetCombo choose the first of the remaining
  // items. With none left the combo box stays empty.
  if (ticked && IsPresetItem(item)) presetType_.clear();
  FillPresetCombo();
}

void QuickSettingsPage::FillPresetCombo() {
  const std::vector<TPolozka_Row> items = TickedItems();
  if (presetType_.isEmpty() && !items.empty()) SetPresetItem(items.front());
  QStringList names;
  // Stays -1, nothing selected, when no ticked item is the preset.
  int preset = -1;
  for (const TPolozka_Row& item : items) {
    if (IsPresetItem(item)) preset = int(names.size());
    names << item.nazev;
  }
  cmbPredvolene.SetItems(names);
  cmbPredvolene.SetItemIndex(preset);
}
