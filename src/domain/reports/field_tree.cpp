/*
 * Builds a tree of folders from the catalogue and tells its owner which field the user has reached
 * or chosen. Field nodes keep their index in the catalogue, and FieldOf turns it back into a
 * pointer, or null for a folder. Mouse, keyboard and search all end in OnField or Choose. FillTree
 * has to run first, since it sets both the catalogue and the handlers.
 */
#include "domain/reports/field_tree.h"

#include "domain/filters/filter_item_tree.h"
#include "domain/filters/tree_nodes.h"
#include "domain/filters/tree_pictures.h"
#include "domain/reports/layout_lines.h"

static constexpr int kUnused = 1, kUsed = 2;

Item FieldTree::TreePanel() { return In(pStrom, { Row(Search.Parts()), Fill(tvFiltr), Search.FoundPanel() }); }

const CatalogueField* FieldTree::FieldOf(TreeNode* node) const {
  return node && FilterItemOf(*node).druh == "Z" ? &catalogue_->at(FilterItemOf(*node).PoradiVeStromu) : nullptr;
}

void FieldTree::Choose() {
  if (!FieldOf(tvFiltr.Selected())) return;
  // OnField goes first, so that the owner has this field open when OnChosen asks for it to be
  // stored.
  OnField(FieldOf(tvFiltr.Selected()));
  OnChosen();
}

void FieldTree::FillTree(const FieldCatalogue& catalogue) {
  catalogue_ = &catalogue;
  const auto add = [this](TreeNode* parent, const QString& text, const TPolozka_Row& item, int picture) {
    TreeNode& node = tvFiltr.Add(parent, text);
    node.Data = item;
    node.SetImage(picture);
    return &node;
  };
  TreeNode* const root = add(nullptr, "Název položky", { .druh = "X" }, picFolder);
  TreeNode* folder = root;
  for (const CatalogueField& field : catalogue) {
    if (!field.Folder()) {
      const int picture = field.DataType == 'I' ? picNumber : field.DataType == 'D' ? picDate : picText;
      // The loop variable must stay a reference: the index is its distance from the start of the
      // vector.
      add(folder, field.Name, { .druh = "Z", .PoradiVeStromu = int(&field - catalogue.data()) }, picture);
    } else if (!TrimDashes(field.Name).isEmpty()) {
      // A heading with nothing left after trimming opens no folder, and the fields after it stay
      // in the previous one.
      folder = add(root, TrimDashes(field.Name), { .druh = "Y" }, picFolder);
    }
  }
  root->Expand();
  // The root is selected before the handlers are set, so the first filling cannot call an OnField
  // that is still empty.
  tvFiltr.Select(root);

  tvFiltr.Images = TreePictures(tvFiltr);
  tvFiltr.SetFieldLabel("Položky");
  tvFiltr.OnSelect = [this](TreeNode* node) { OnField(FieldOf(node)); };
  tvFiltr.OnEnter = [this](TComponent*) { OnField(FieldOf(tvFiltr.Selected())); };
  tvFiltr.OnDblClick = [this](TComponent*) { Choose(); };
  tvFiltr.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (Search.TreeKey(key) || key.Code != keyEnter || !key.Plain() || !tvFiltr.Selected()) return;
    key.Code = 0;
    FieldOf(tvFiltr.Selected()) ? Choose() : tvFiltr.Selected()->Expand();
  };
  Search.NameOf = [this](TreeNode& node) { return FieldOf(&node) ? node.Text() : QString(); };
  Search.OnShown = [this](TreeNode& node) { tvFiltr.Select(&node); };
  Search.OnChosen = [this](TreeNode&) { Choose(); };
}

void FieldTree::MarkUsedFields(const QStringList& lines) {
  QSet<QString> used;
  for (const QString& line : lines) {
    if (IsDataItem(GetLayoutItemType(line))) used << GetLayoutItemFieldNo(line);
  }
  for (TreeNode* node = tvFiltr.First(); node; node = node->Next()) {
    if (const CatalogueField* field = FieldOf(node)) node->SetState(used.contains(field->Number) ? kUsed : kUnused);
  }
}
