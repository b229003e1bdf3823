// What the filter holds: the items that the user has chosen, and their list beside the tree.
#include <QImage>

#include "common/forms/zoom_and_forms.h"
#include "domain/filters/condition_editor.h"
#include "domain/filters/filter_item_tree.h"
#include "domain/filters/filter_sql_builder.h"

static const QString NameTitle = "Položka", ConditionsTitle = "Podmínky";  // the user may move the columns

// An item for which this is false has nothing to filter by: EditItemConditions drops it from the
// selection, and ToggleFilterItem opens the editor instead of choosing it.
static bool SaysSomething(const TPolozka_Row& item) {
  return !item.podminky.empty() || item.vyplneno || item.nevyplneno || item.Sablona;
}

void FilterItemPage::SetUpGrid() {
  edNahledPolozky.SetReadOnly(true);
  edNahledPolozky.SetPrompt("Podmínky vybrané položky");
  lPolozky.SetFocusControl(sgPolozky);
  sgPolozky.SetColumnCount(3);
  sgPolozky.SetFixed(0, 1);
  sgPolozky.SetRowTexts(0, { "", NameTitle, ConditionsTitle });
  sgPolozky.SetColumnWidth(0, 24);
  sgPolozky.SetRowSelect(true);
  sgPolozky.SetColumnsMovable(true);
  sgPolozky.OnDrawCell = [this](Canvas& canvas, const DrawnCell& cell) { DrawItemCell(canvas, cell); };
  sgPolozky.OnSelectCell = [this](int, int row) {
    // Only the user's own moves in the grid lead the tree. ShowSelectedItems also sets the row,
    // and the tree must not follow it while the focus is elsewhere.
    if (sgPolozky.Focused() && ItemOfRow(row)) tvFiltr.Select(ItemOfRow(row));
    return true;
  };
  sgPolozky.OnDblClick = [this](TComponent*) {
    TreeNode* node = ItemOfRow(sgPolozky.Row());
    if (node && FilterItemOf(*node).typ == "P") EditItemConditions(*node);
  };
  sgPolozky.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (!key.Plain() || (key.Code != keyEnter && key.Code != keyDelete)) return;
    // The key is consumed and compared in one step; Enter then does the same as a double click.
    std::exchange(key.Code, 0) == keyEnter ? sgPolozky.OnDblClick(&sgPolozky) : RemoveSelectedFilterItem();
  };
  btnOdstranVybranouPol.OnClick = [this](TComponent*) { RemoveSelectedFilterItem(); };
  btnOdstranVsechnyPol.OnClick = [this](TComponent*) { RemoveAllFilterItems(); };
}

// Joins the stored items with the nodes of the tree. As the tree is walked, selected_ comes out in
// the order of the tree and not in that of the stored list.
void FilterItemPage::LoadSelectedItems() {
  selected_.clear();
  std::vector<TPolozka_Row>& items = CurrentFilterHolder.GetValue(DialogTable).Polozky;
  for (TreeNode* node = tvFiltr.First(); node && !items.empty(); node = node->Next()) {
    TPolozka_Row& offered = FilterItemOf(*node);
    if (offered.druh != "Z") continue;
    const auto item =
        std::find_if(items.begin(), items.end(), [&](const TPolozka_Row& each) { return each.IsSameItem(offered); });
    if (item == items.end()) continue;
    // The stored item is about to replace the node's row as a whole, so the fields that come from
    // the tree's own row are copied into it first. Without this the assignment below would
    // overwrite them with the stored values.
    item->ciselnik = offered.ciselnik;
    item->varianty = offered.varianty;
    item->rozsah = offered.rozsah;
    item->PoradiVeStromu = offered.PoradiVeStromu;
    offered = *item;
    // An inactive stored item of type P keeps its conditions and is marked HasUnused, so the user
    // can switch it on again; an inactive item of another type looks untouched.
    node->SetState(item->aktivni ? Chosen : item->typ == "P" ? HasUnused : NotChosen);
    if (item->aktivni) selected_.push_back(node);
  }
  for (TreeNode* node : selected_) {
    for (TreeNode* folder = node->Parent(); folder; folder = folder->Parent()) folder->Expand();
  }
  ShowSelectedItems(1);
  if (!selected_.empty()) tvFiltr.Select(selected_.front());
}

void FilterItemPage::UseItem(TreeNode& node) {
  if (FilterItemOf(node).druh != "Z") return;
  FilterItemOf(node).typ == "P" ? EditItemConditions(node) : ToggleFilterItem(node);
}

void FilterItemPage::ToggleFilterItem(TreeNode& node) {
  TPolozka_Row& item = FilterItemOf(node);
  if (item.druh != "Z") return;
  // An item of type P without conditions cannot be switched on yet. The editor opens, and
  // EditItemConditions adds the item if something was entered.
  if (item.typ == "P" && !SaysSomething(item)) return EditItemConditions(node);
  if (node.State() == Chosen) {
    // Has to be read before RemoveSelectedItem, which clears Sablona.
    const bool forgotten = item.typ == "F" || item.Sablona;
    RemoveSelectedItem(node);
    node.SetState(forgotten ? NotChosen : HasUnused);
  } else {
    AddSelectedItem(node);
  }
  item.aktivni = node.State() == Chosen;
  item.zmeneno = true;
  PutDialogItem(item);
}

void FilterItemPage::EditItemConditions(TreeNode& node) {
  TPolozka_Row& item = FilterItemOf(node);
  if (!EditConditions(DialogTable, item)) return;
  // After an accepted edit, an item left without content leaves the selection, a new one joins it,
  // and one already chosen only has its row redrawn. AddSelectedItem and RemoveSelectedItem mark
  // the filter as changed themselves; the last branch must do it on its own.
  if (!SaysSomething(item)) {
    item.aktivni = false;
    RemoveSelectedItem(node);
    node.SetState(NotChosen);
  } else if (node.State() != Chosen) {
    AddSelectedItem(node);
  } else {
    ShowSelectedItems(sgPolozky.Row());
    MarkFilterChanged();
  }
  PutDialogItem(item);
  ShowPreview();
}

void FilterItemPage::AddSelectedItem(TreeNode& node) {
  selected_.push_back(&node);
  node.SetState(Chosen);
  // Row 0 holds the titles, so the size is also the row of the item just added: the third item
  // stands in row 3 and becomes the current one.
  ShowSelectedItems(int(selected_.size()));
  MarkFilterChanged();
}

// Takes the node off the list but leaves its conditions alone. The node's state and aktivni are up
// to the caller, as the callers decide differently between HasUnused and NotChosen.
void FilterItemPage::RemoveSelectedItem(TreeNode& node) {
  std::erase(selected_, &node);
  FilterItemOf(node).Sablona = false;
  ShowSelectedItems(sgPolozky.Row());
  MarkFilterChanged();
}

void FilterItemPage::TakeOut(TreeNode& node) {
  RemoveSelectedItem(node);
  TPolozka_Row& item = FilterItemOf(node);
  // Sablona is already cleared here, so an item that had nothing else becomes NotChosen, while one
  // with conditions of its own stays HasUnused.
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
  // Walks a copy, because TakeOut erases from selected_.
  for (TreeNode* node : std::vector(selected_)) TakeOut(*node);
  const std::vector<TPolozka_Row> items = CurrentFilterHolder.GetValue(DialogTable).Polozky;
  for (TPolozka_Row item : items) {  // those that the tree does not offer
    // Items that were inactive already are skipped, so they are neither stored again nor count as
    // a change.
    if (!std::exchange(item.aktivni, false)) continue;
    item.zmeneno = true;
    PutDialogItem(item);
    MarkFilterChanged();
  }
}

// ---- what is shown of them

void FilterItemPage::ShowPreview() {
  TreeNode* node = tvFiltr.Selected();
  const TPolozka_Row item = node ? FilterItemOf(*node) : TPolozka_Row();
  edNahledPolozky.SetText(item.druh != "Z" ? QString() : item.typ == "F" ? item.nazev : item.PodminkyText);
}

// The conditions with the names of their codes: nobody knows all codes by heart.
static QString NamedConditions(TPolozka_Row item) {
  // The item is taken by value: the names added below are for display and never reach the
  // conditions of the filter.
  if (item.typ == "F") return item.PodminkyText;
  for (TPodm_Row& condition : item.podminky) {
    const QString name = NameOfCode(condition, item);
    // The spaces around the dash do not break, and Wrapped splits at plain spaces only, so a code
    // stays on one line with the dash and the first word of its name.
    if (!name.isEmpty() && !name.startsWith("???")) condition.PodminkaText += QString("\u00A0\u2013\u00A0") + name;
  }
  return ConditionsText(item);
}

void FilterItemPage::ShowSelectedItems(int row) {
  const int count = int(selected_.size());
  // One row always remains below the titles: no items and one item both give 2 rows, three items
  // give 4. The row is blanked next, so an emptied list shows no old text.
  sgPolozky.SetRowCount(1 + std::max(1, count));
  sgPolozky.SetRowTexts(1, {});
  for (int i = 0; i < count; ++i) {
    const TPolozka_Row& item = FilterItemOf(*selected_[size_t(i)]);
    const QString name = ItemDisplayName(item.Vazba, item.nazev);
    for (int column = 0; column < 3; ++column) {
      // Columns are recognised by their titles and not by their places, which the user can change.
      const QString title = sgPolozky.Cell(column, 0);
      sgPolozky.SetCell(column, i + 1,
                        title == NameTitle         ? name
                        : title == ConditionsTitle ? NamedConditions(item)
                                                   : QString());
    }
  }
  // Keeps the wanted row within the list: after the last of three items is removed, row 3 becomes
  // row 2. An empty list gives row 1.
  sgPolozky.Select(0, std::clamp(row, 1, std::max(1, count)));
}

// To the width of the grid; what the user gave the columns holds until that changes.
void FilterItemPage::FitItemColumns() {
  if (std::exchange(fittedWidth_, sgPolozky.Width()) == sgPolozky.Width()) return;
  const int icon = ZoomSize(24), rest = sgPolozky.Width() - icon - ZoomSize(16);  // the scroll bar
  for (int column = 0; column < 3; ++column) {
    const QString title = sgPolozky.Cell(column, 0);
    // With a width of 500 and sizes that are not zoomed, rest is 500 - 24 - 16 = 460, the names
    // get 184 and the conditions 276. The second share is a difference, so rounding loses no
    // pixel.
    sgPolozky.SetColumnWidth(column, title.isEmpty() ? icon : title == NameTitle ? rest * 2 / 5 : rest - rest * 2 / 5);
  }
}

// Fills each line with as many words as fit. A word wider than the column gets a line of its own
// and is not cut, and an empty text still gives one line, so a row never has zero height.
static QStringList Wrapped(const Canvas& canvas, const QString& text, int width) {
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
  // Comes before the measuring, as the wrapping below depends on the widths of the columns.
  FitItemColumns();
  TreeNode* node = ItemOfRow(cell.Row);
  canvas.Fill(cell.Area, cell.Fixed                ? clBtnFace
                         : !cell.Selected || !node ? clWindow
                         : cell.Focused            ? clHighlight
                                                   : UnfocusedGround);
  canvas.SetInk(cell.Fixed ? TitleInk : node && FilterItemOf(*node).Sablona ? clRed : clWindowText);
  const int line = canvas.TextHeight("X");
  int lines = 1;
  for (int column = 0; column < 3; ++column)
    lines = std::max(
        lines,
        int(Wrapped(canvas, sgPolozky.Cell(column, cell.Row), sgPolozky.ColumnWidth(column) - 2 * margin).size()));
  // The height is taken over all three columns, whichever cell is being drawn, so the cells of a
  // row agree on it. If the longest text needs 3 lines, the row gets three line heights and the
  // margin twice.
  sgPolozky.SetRowHeight(cell.Row, lines * line + 2 * above);
  // The column without a title carries the picture of the node. The title row and the empty row
  // have no node and go on to the text.
  if (node && sgPolozky.Cell(cell.Column, 0).isEmpty()) {
    const int size = ZoomSize(16);
    return canvas.DrawPicture(QRect(cell.Area.left() + above, cell.Area.top() + above, size, size),
                              tvFiltr.Images(node->Image()));
  }
  QPoint at = cell.Area.topLeft() + QPoint(margin, above);
  for (const QString& text : Wrapped(canvas, sgPolozky.Cell(cell.Column, cell.Row), cell.Area.width() - 2 * margin)) {
    canvas.DrawText(at, text);
    at.ry() += line;
  }
}
