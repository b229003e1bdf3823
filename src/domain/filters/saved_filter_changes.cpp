// The changes of the tree of saved filters and sorts: saving, new folders, renaming, moving, and another user's tree.
#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "domain/filters/saved_filter_tree.h"
#include "platform/ui/pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

// Carries out what a user does to the tree of saved filters and sorts: saves into it, adds
// folders, renames, moves, and loads the tree of another user. Each change goes to the database
// through rows_ first and to the nodes after that, so an error leaves the tree showing what is
// stored. Names are unique within a folder, checked among its nodes or by rows_.Find before
// writing. CanWrite guards a folder that receives something, CanChange a node that is altered. Two
// small dialogs supply the name of a folder and the user.
static const QString nameIsTaken = "Objekt se stejným názvem již existuje. Zadejte jiný název!";

// The node in "but" does not count, so that a node being renamed does not collide with itself.
// Without a folder there is nothing to collide with, and the answer is false.
static bool HasChild(const TreeNode* folder, const QString& name, const TreeNode* but = nullptr) {
  return folder && std::any_of(folder->Children().begin(), folder->Children().end(),
                               [&](const auto& child) { return child.get() != but && child->Text() == name; });
}

// A selected filter stands for the folder it lies in; with nothing selected the answer is null,
// which callers must check.
TreeNode* TFiltryNoveSeznam::SelectedFolder() {
  TreeNode* node = tvSeznam.Selected();
  return node && !node->As<TSeznam_Row>().slozka ? node->Parent() : node;
}

// ---- saving what is in force in the filter dialog

void TFiltryNoveSeznam::btnUlozitClick(TComponent*) {
  TreeNode* folder = SelectedFolder();
  if (!folder) return ShowInformation("Vyberte složku pro uložení !");
  tvSeznam.Select(folder);
  const QString name = edNazev.Text().trimmed();
  if (name.isEmpty()) {
    edNazev.SetFocus();
    return ShowInformation("Vyplňte název ukládaného filtru/třídění.");
  }
  if (!CanWrite(*folder)) return ShowWarning("Nemáte právo zápisu do vybrané složky.");
  const SavedPlace place = PlaceOf(*folder);
  std::optional<TSeznam_Row> before;
  try {
    // Asks the database instead of the nodes, because the row found is also needed below, as the
    // one to overwrite.
    before = rows_.Find(place, name, user_);
  } catch (const Error& error) {
    return ShowError("Chyba při kontrole existence filtru/třídění se stejným názvem.\r\n" + error.Text);
  }
  // A filter of that name may be overwritten after a question, a folder never.
  if (before && before->slozka) return ShowInformation(nameIsTaken);
  if (before && !AskYesNo("Filtr/třídění se stejným názvem již existuje. Chcete ho přepsat", true))
    return ShowInformation("Změnte název filtru/třídění.");
  try {
    // The tick alone is not enough: the sort goes along when the filter history is switched on or
    // the program runs in restricted mode.
    const bool withSort = chbVcetneTrideni.Checked() && (IsFeatureOn(Feature::FilterHistory) || IsRestrictedMode);
    // InPlaceOf points into "before", which must therefore live until Save returns.
    rows_.Save(
        place,
        { .Name = name, .Note = mPoznamka.Text(), .WithSort = withSort, .InPlaceOf = before ? &*before : nullptr });
    // Set after a successful save, so an error leaves the window open with the name and the note
    // still in it.
    ModalResult = mrOk;
  } catch (const Error& error) {
    ShowError((rows_.Sorts ? "Chyba při ukládání třídění.\r\n" : "Chyba při ukládání fitru.\r\n") + error.Text);
  }
}

// ---- new folders

namespace {
// Asks for the name and note of a new folder and does not close with OK while the name is empty or
// already used in the given folder. The folder may be null; then just the empty name is refused.
struct TFiltryNoveDlg : TVanteroForm {
  UI(TEdit, edNazev)
  UI(TMemo, mPoznamka)
  UI(TButton, BOK, BCancel)
  explicit TFiltryNoveDlg(const TreeNode* folder) : TVanteroForm("FiltryNoveDlg", "Vyplnění názvu a poznámky") {
    Body({ Grid(2, { Label("Název:"), edNazev, Label("Poznámka:"), mPoznamka }),
           Buttons({}, { BOK("OK"), BCancel("Cancel") }) }, 380);
    edNazev.SetText("Nová složka");
    edNazev.SelectAll();
    mPoznamka.SetMinHeight(60);
    BOK.ModalResult = mrOk;
    BCancel.ModalResult = mrCancel;
    BOK.OnClick = [this, folder](TComponent*) {
      if (!edNazev.Text().trimmed().isEmpty() && !HasChild(folder, edNazev.Text().trimmed())) return;
      // Takes back the mrOk of the button, so the window stays open and the name can be corrected.
      ModalResult = mrNone;
      ShowInformation(edNazev.Text().trimmed().isEmpty() ? "Vyplňte název ukládaného filtru/třídění." : nameIsTaken);
      edNazev.SetFocus();
    };
  }
};
}  // namespace

void TFiltryNoveSeznam::VytvorSlozku(TComponent*) {
  TreeNode* folder = SelectedFolder();
  if (!folder || !CanWrite(*folder)) return;
  TFiltryNoveDlg dialog(folder);
  if (dialog.ShowModal() != mrOk) return;
  // Filled by hand to match what the database will hold, so the new node can be shown without
  // reading the tree again.
  TSeznam_Row row{ .zobrazeni = TSeznam_Row::FolderOfUser,
                   .slozka = true,
                   .nazev = dialog.edNazev.Text().trimmed(),
                   .poznamka = dialog.mPoznamka.Text(),
                   .kdo = CurrentDbUser };
  try {
    // The time comes from the server, not from the clock of the workstation. It is asked for
    // inside the try, as this may fail too.
    row.zmeneno = GetServerDateTime().toString("dd.MM.yyyy HH:mm");
    // The id comes from the insert, and the node needs it for later renaming and moving; hence the
    // node is added second.
    row.id = rows_.MakeFolder(PlaceOf(*folder), { .Name = row.nazev, .Note = row.poznamka });
    TreeNode& node = AddNode(folder, row);
    folder->Expand();
    tvSeznam.Select(&node);
  } catch (const Error& error) {
    ShowError("Nastala chyba: " + error.Text);
  }
}

// ---- renaming

bool TFiltryNoveSeznam::MayRename(TreeNode& node) {
  if (CanChange(node)) return true;
  ShowWarning(node.As<TSeznam_Row>().slozka ? "Složku nelze přejmenovat." : "Filtr nelze přejmenovat.");
  return false;
}

void TFiltryNoveSeznam::Prejmenuj(TreeNode& node, const QString& name) {
  // Abort ends the renaming without a further message: an empty name is dropped silently, a
  // duplicate has had its warning.
  if (name.isEmpty()) throw Abort();
  if (HasChild(node.Parent(), name, &node)) {
    ShowWarning("Ve složce již existuje objekt se stejným jménem. Použijte jiný název!");
    throw Abort();
  }
  try {
    rows_.Rename(node.As<TSeznam_Row>().id, name, node.As<TSeznam_Row>().poznamka);
  } catch (const Error& error) {
    throw Error("Nastala chyba: " + error.Text);  // the old name stays
  }
  // Reached once the database has the new name. The text of the node is not set here, unlike in
  // btnAktualizaceClick.
  node.As<TSeznam_Row>().nazev = name;
  // While saving, edNazev holds the name for the filter being saved, which renaming another node
  // must not overwrite.
  if (!saveMode_) edNazev.SetText(name);
}

void TFiltryNoveSeznam::btnAktualizaceClick(TComponent*) {
  TreeNode* node = tvSeznam.Selected();
  if (!node || !CanChange(*node)) return;
  TSeznam_Row& row = node->As<TSeznam_Row>();
  const QString name = edNazev.Text().trimmed(), note = mPoznamka.Text();
  // Nothing is written when neither the name nor the note differs from the stored ones.
  if (name.isEmpty() || (name == row.nazev && note == row.poznamka)) return;
  // A changed note with the same name skips the search, which would find the row itself and refuse
  // the change. Called inside the try below, because Find can throw.
  const auto taken = [&] {
    return name != row.nazev && node->Parent() && rows_.Find(PlaceOf(*node->Parent()), name, user_);
  };
  try {
    if (taken()) return ShowWarning("Filtr/třídění se stejným názvem již existuje. Nelze přejmenovat.");
    rows_.Rename(row.id, name, note);
  } catch (const Error& error) {
    return ShowError("Nastala chyba: " + error.Text);
  }
  // The row in the node is updated after the database, so the comparison above works against
  // stored values next time.
  row.nazev = name;
  row.poznamka = note;
  node->SetText(name);
}

// ---- moving

bool TFiltryNoveSeznam::MayMove(const TreeNode* node, const TreeNode* target) const {
  // Nothing is moved while the window serves for saving.
  if (saveMode_ || !node || !target || !CanChange(*node)) return false;
  const bool folder = target->As<TSeznam_Row>().slozka;
  if (folder && target->As<TSeznam_Row>().chranena()) return false;
  // Dropping on a filter means its folder, as in MoveNode.
  const TreeNode* into = folder ? target : target->Parent();
  // A folder must not land in itself or in its own subfolder: moving A into A/B would cut both off
  // from the tree.
  return into && CanWrite(*into) && into != node && !into->IsUnder(*node);
}

// Expects a pair that MayMove has accepted: it makes sure that there is a folder, which is
// dereferenced here without a check.
void TFiltryNoveSeznam::MoveNode(TreeNode& node, TreeNode& target) {
  TreeNode* folder = target.As<TSeznam_Row>().slozka ? &target : target.Parent();
  if (HasChild(folder, node.Text()))
    return ShowWarning("Nelze přesunout. Ve složce již existuje objekt se stejným jménem.");
  try {
    // The database moves first; after an error the node keeps its old place.
    rows_.Move(node.As<TSeznam_Row>().id, PlaceOf(*folder), user_);
  } catch (const Error& error) {
    return ShowError(error.Text);
  }
  node.MoveTo(folder);
  folder->Expand();
  tvSeznam.Select(&node);
  NodeSelected();
}

// ---- another user's tree

namespace {
// Offers the users who own at least one row in FILTRY, each once however many they have; rows with
// FOIDENT 0 are left out.
struct TFiltryNodeUzivAdmin : TVanteroForm {
  UI(TOraQuery, qUzivatele)
  DataSource Source{ &qUzivatele };
  UI(TDBGrid, gUzivatele)
  UI(TButton, BOK, BCancel)
  TFiltryNodeUzivAdmin() : TVanteroForm("FiltryNodeUzivAdmin", "Výběr uživatele") {
    Body({ Fill(gUzivatele), Buttons({}, { BOK("OK"), BCancel("Cancel") }) }, 480, 420);
    qUzivatele.SetSql(
        R"(
          select distinct F.FOIDENT, U.OLOGIN, U.OPRIJMENI, U.OJMENO
            from FILTRY F, OSOBAUZIV U
           where F.FOIDENT <> 0 and U.OIDENT = F.FOIDENT
           order by U.OPRIJMENI, U.OJMENO)");
    qUzivatele.ReadOnly = true;
    gUzivatele.SetDataSource(&Source);
    gUzivatele.SetRowSelect(true);
    gUzivatele.AddColumn("FOIDENT", "OIdent", 80);
    gUzivatele.AddColumn("OLOGIN", "Login", 90);
    gUzivatele.AddColumn("OPRIJMENI", "Příjmení", 140);
    gUzivatele.AddColumn("OJMENO", "Jméno", 110);
    gUzivatele.OnDblClick = [this](TComponent*) { ModalResult = mrOk; };
    BOK.ModalResult = mrOk;
    BCancel.ModalResult = mrCancel;
    // An error is shown here and does not leave the constructor, so the window still opens.
    try {
      qUzivatele.Open();
    } catch (const Error& error) {
      ShowMsg(error.Text);
    }
  }
};
}  // namespace

void TFiltryNoveSeznam::bUzivAdminClick(TComponent*) {
  TFiltryNodeUzivAdmin window;
  // OK and a double click both give mrOk even over an empty list, so a current row is checked for
  // before its FOIDENT is read.
  if (window.ShowModal() == mrOk && !window.qUzivatele.Empty()) NaplnVyber(window.qUzivatele["FOIDENT"].Text());
}

// Creates the dialog without a folder, which it allows: its check for a duplicate name then finds
// none.
static const Picture dialog("FiltryNoveDlg", [](const QString&) { return new TFiltryNoveDlg(nullptr); });
static const Picture users("FiltryNodeUzivAdmin", [](const QString&) { return new TFiltryNodeUzivAdmin; });
