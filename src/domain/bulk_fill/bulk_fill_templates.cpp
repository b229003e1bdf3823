/*
 * Shows the stored templates of one table as a tree and lets the user make, change, rename, delete
 * or use them. A node carries a copy of its row, and the selected node decides what the detail
 * shows and which buttons work. Saving items reloads the whole tree and selects the saved
 * template, while renaming and deleting write to the store first and then touch just the one node.
 * The table and the faculty's pattern are fixed when the window is built.
 */
#include "domain/bulk_fill/bulk_fill_templates.h"

#include "domain/bulk_fill/bookmarks_window.h"
#include "domain/bulk_fill/bulk_fill_grid.h"
#include "domain/bulk_fill/bulk_fill_template_dialogs.h"
#include "domain/filters/tree_pictures.h"
#include "domain/filters/tree_search.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

struct TFHromSablony : TVanteroForm {
  SearchBar Search{ "" };
  UI(TTreeView, tvPredpisy)  // each node holds its TEditSabl_Row
  UI(TPanel, pPrefix)
  UI(TCheckBox, cbPrefix)
  UI(TGroupBox, gbDetail)
  UI(TListView, lvPolozky)
  UI(TEdit, edNazev, edPoznamka)
  UI(TLabel, LZalozil, LZmeneno)
  UI(TButton, bAktualizovat, bNova, bOprava, bVymazani, bVyplnovat, BZmiz)

  explicit TFHromSablony(FillKind kind);

 private:
  void LayOut();
  void ConnectTree();
  // Points into the node, so a change made through it stays in the tree. Null when nothing is
  // selected: the button handlers do not test for that, they rely on ShowTemplateDetail having
  // disabled their buttons.
  TEditSabl_Row* Selected() const;
  TreeNode* Root(int which) const;
  void AddNodes(TreeNode* parent, const std::vector<TEditSabl_Row>& all);
  void LoadTree(int selected = 0);
  void ShowTemplateDetail();
  void Save(const TemplateItems& items, int changed, const TemplateItems& before);
  void bAktualizovatClick(TComponent*);
  void bVymazaniClick(TComponent*);

  const tCo table_;
  const QString pattern_;  // with which the names of the faculty's templates begin, where faculties share the tree
};

TFHromSablony::TFHromSablony(FillKind kind)
    : TVanteroForm("FHromSablony", "Šablony hromadného vyplňování"),
      table_(TemplateTable(kind)),
      pattern_(IsMultiFaculty && AtUniversity() ? CurrentFaculty.mid(2, 2) + "-%" : QString()) {
  LayOut();
  ConnectTree();
  cbPrefix.OnClick = [this](TComponent*) { LoadTree(); };
  ON(bAktualizovat, Click);
  ON(bVymazani, Click);
  bNova.OnClick = [this](TComponent*) {
    if (const auto items = DefineTemplateItems(table_, {}); items && !items->empty()) Save(*items, 0, {});
  };
  bOprava.OnClick = [this](TComponent*) {
    const int id = Selected()->Id;
    // The items as they stand before the editing go along to Save, so that a change made by
    // someone else in the meantime can be noticed.
    const TemplateItems before = LoadTemplateItems(id);
    if (const auto items = DefineTemplateItems(table_, before)) Save(*items, id, before);
  };
  bVyplnovat.OnClick = [this, kind](TComponent*) { OpenBulkFillGrid(kind, ReadFillItems(Selected()->Id, table_)); };
  OnShow = [this] { tvPredpisy.SetFocus(); };
  LoadTree();
}

void TFHromSablony::LayOut() {
  const Item templates =
      Col({ Row(Search.Parts()), Fill(tvPredpisy),
            In(pPrefix, { Row({ Label("Zobrazovat jen s omezením název obsahuje:"), cbPrefix(pattern_), Spring }) }) });
  const Item detail = In(gbDetail("Detail vybrané šablony"),
                         { Fill(lvPolozky),
                           Lines({ { Label("Název:"), edNazev },
                                   { Label("&Poznámka:"), edPoznamka },
                                   { Label("Založil:"), Row({ LZalozil, Spring, Label("Změněno:"), LZmeneno }) } }),
                           Row({ Spring, bAktualizovat("&Aktualizovat název a poznámku") }) });
  Body({ Fill(Row({ Fill(templates), Fill(detail) })),
         Buttons({ bNova("&Nová šablona"), bOprava("&Oprava"), bVymazani("Vy&mazání") },
                 { bVyplnovat("V&yplňovat"), BZmiz("&Zmiz") }) },
       900, 540);
  AsksAtEscape = false;
  pPrefix.SetVisible(!pattern_.isEmpty());
  cbPrefix.SetChecked(!pattern_.isEmpty());
  lvPolozky.SetFieldLabel("Položky šablony");
  lvPolozky.AddColumn("Název", 290);
  lvPolozky.AddColumn("Lze měnit", 80);
  edNazev.SetMaxLength(200);
  edPoznamka.SetMaxLength(4000);
}

void TFHromSablony::ConnectTree() {
  // Double click and keys act through the buttons, so they do nothing where the button is
  // disabled, as Oprava is on a folder.
  const auto press = [](TButton& button) {
    if (button.Enabled()) button.Click();
  };
  tvPredpisy.SetFieldLabel("Šablony");
  tvPredpisy.Images = TreePictures(tvPredpisy);
  tvPredpisy.OnSelect = [this](TreeNode*) { ShowTemplateDetail(); };
  tvPredpisy.OnDblClick = [=, this](TComponent*) { press(bOprava); };
  tvPredpisy.OnKeyDown = [=, this](TComponent*, KeyStroke& key) {
    Search.StepKey(key);
    if (!key.Plain() || (key.Code != keySpace && key.Code != keyEnter && key.Code != keyDelete)) return;
    press(std::exchange(key.Code, 0) == keyDelete ? bVymazani : bOprava);
  };
  Search.OnLeave = [this] { tvPredpisy.SetFocus(); };
  Search.GoTo = [this](SearchStep step) {
    return SelectMatchingNode(tvPredpisy, step, [sought = SoughtForm(Search.Text.Text())](TreeNode& node) {
      return !node.As<TEditSabl_Row>().Folder && SoughtForm(node.Text()).contains(sought);
    });
  };
}

TEditSabl_Row* TFHromSablony::Selected() const {
  return tvPredpisy.Selected() ? &tvPredpisy.Selected()->As<TEditSabl_Row>() : nullptr;
}

TreeNode* TFHromSablony::Root(int which) const {
  return tvPredpisy.Find([which](TreeNode& node) { return node.As<TEditSabl_Row>().Shown == which; });
}

// Adds the rows whose parent is this node, then calls itself for each of them; null stands for
// parent 0, the top. With rows 1 (parent 0) and 5 (parent 1), the first call adds 1 and the call
// for 1 adds 5. A row whose parent is not in `all` does not get into the tree. The data must be
// set before the inner call, which reads the Id from it.
void TFHromSablony::AddNodes(TreeNode* parent, const std::vector<TEditSabl_Row>& all) {
  for (const TEditSabl_Row& row : all) {
    if (row.ParentId != (parent ? parent->As<TEditSabl_Row>().Id : 0)) continue;
    TreeNode& node = tvPredpisy.Add(parent, row.Name);
    node.Data = row;
    node.SetImage(row.Folder ? picFolder : picTable);
    AddNodes(&node, all);
  }
}

void TFHromSablony::LoadTree(int selected) {
  const std::vector<TEditSabl_Row> all = LoadTemplates(table_, cbPrefix.Checked() ? pattern_ : QString());
  tvPredpisy.Clear();
  AddNodes(nullptr, all);
  for (TreeNode* open : { tvPredpisy.First(), Root(kPublicRoot) }) {
    if (open) open->Expand();
  }
  TreeNode* wanted = tvPredpisy.Find([=](TreeNode& node) { return node.As<TEditSabl_Row>().Id == selected; });
  // An unknown number, such as one hidden by the prefix filter, falls back to the first node.
  tvPredpisy.Select(wanted ? wanted : tvPredpisy.First());
  ShowTemplateDetail();
}

void TFHromSablony::ShowTemplateDetail() {
  // With no selection a protected folder stands in, which disables the buttons and empties the
  // fields. Deleting depends on Protected alone, so a folder without it can be deleted.
  const TEditSabl_Row row = Selected() ? *Selected() : TEditSabl_Row{ .Folder = true, .Protected = true };
  SetEnabled({ bOprava, bVyplnovat, bAktualizovat, edNazev, edPoznamka }, !row.Folder);
  bVymazani.SetEnabled(!row.Protected);
  bNova.SetEnabled(Selected());
  edNazev.SetText(row.Name);
  edPoznamka.SetText(row.Note);
  LZalozil.SetText(row.Who);
  LZmeneno.SetText(row.Changed);
  lvPolozky.Clear();
  if (row.Folder) return;
  for (const TEditSabPol_Row& item : LoadTemplateItems(row.Id))
    lvPolozky.Add({ item.Name, item.OnlyShown ? "" : "Ano" });
}

// `changed` is the template that the items come from, with those that it had `before`; 0 = none.
void TFHromSablony::Save(const TemplateItems& items, int changed, const TemplateItems& before) {
  auto how = AskHowToSaveTemplate({ changed != 0, pattern_, cbPrefix.Checked() });
  if (how && how->Overwrite) {
    // False means that the stored items no longer match `before`. The second question does not
    // offer overwriting, so its answer can only lead to a new template or to leaving.
    if (SaveTemplateItems(changed, table_, before, items)) return LoadTree(changed);
    ShowMsg("Šablonu mezitím změnil jiný uživatel. Uložte svou jako novou.");
    how = AskHowToSaveTemplate({ false, pattern_, cbPrefix.Checked() });
  }
  if (!how) return;
  const TreeNode* folder = Root(how->Public ? kPublicRoot : kPrivateRoot);
  if (!folder) throw Error("Není inicializovaný strom položek! Asi není provedena DB změna.");
  const TEditSabl_Row row{
    .ParentId = folder->As<TEditSabl_Row>().Id, .Name = how->Name, .Note = how->Note, .Who = CurrentLogin
  };
  const int id = InsertTemplate(table_, row, how->Public, items);
  // With "01-%" a public template named "Platy" does not begin with "01-", so the filter is lifted
  // before the reload. An empty pattern matches any name and changes nothing.
  if (how->Public && !how->Name.startsWith(pattern_.left(3))) cbPrefix.SetChecked(false);  // it would be hidden
  LoadTree(id);
}

void TFHromSablony::bAktualizovatClick(TComponent*) {
  if (edNazev.Text().isEmpty()) return ShowWarning("Vyplňte název předpisu.");
  TEditSabl_Row& row = *Selected();
  // The store is written first, so if that throws, the node keeps its old values. The row in the
  // node must be updated before ShowTemplateDetail, which reads the fields back from it.
  RenameTemplate(row.Id, edNazev.Text(), edPoznamka.Text());
  row.Name = edNazev.Text();
  row.Note = edPoznamka.Text();
  row.Who = CurrentLogin;
  row.Changed = Clock().toString("dd.MM.yyyy HH:mm:ss");
  tvPredpisy.Selected()->SetText(row.Name);
  ShowTemplateDetail();
}

void TFHromSablony::bVymazaniClick(TComponent*) {
  TreeNode& node = *tvPredpisy.Selected();
  if (node.HasChildren()) return ShowError("Nelze smazat. Složka není prázdná.");
  if (!AskIcon(Selected()->Folder ? "Skutečně vymazat označenou složku?"
                                  : "Skutečně vymazat označenou šablonu hromadného vyplňování?"))
    return;
  DeleteTemplate(Selected()->Id);
  // The neighbour is selected while the node still exists to give it. From here Selected() is
  // another node, so the deletion uses the reference taken at the start.
  tvPredpisy.Select(node.Prior());
  tvPredpisy.Delete(node);
}

}  // namespace

void ShowBulkFillTemplates(QChar kind) {
  Attempt(ConvertLegacyDefinitions);
  // Lives to the end of the function, so it covers the whole time the modal window is open,
  // including a grid opened from it.
  const JumpWindowsBorrowed forTheGrid;
  TFHromSablony(kind == 'P' ? FillKind::Fees : kind == 'R' ? FillKind::ReviewRequests : FillKind::Agenda).ShowModal();
}

static const Picture picture("FHromSablony", [](const QString&) {
  auto* window = new TFHromSablony(FillKind::Agenda);
  window->tvPredpisy.Select(window->tvPredpisy.First()->Next());
  return window;
});
