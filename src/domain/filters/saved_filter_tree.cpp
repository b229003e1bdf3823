/*
 * Shows saved filters or sorts as a tree and lets the user load, save, rename, move and delete
 * them. NaplnVyber fills the tree from SavedRows and notes the nodes of the university, faculty
 * and user folders; rights and the visibility of saved things are then worked out from which of
 * these a node lies under. Each node carries its TSeznam_Row, which the handlers read back.
 * Selecting a node leads through NodeSelected to the enabled actions and, outside save mode, to
 * the detail fields. Deletions go to the database first and to the tree after, so a failed one
 * leaves the node in place.
 */
#include "domain/filters/saved_filter_tree.h"

#include <QImage>

#include "common/feature_switches.h"
#include "common/forms/form_texts.h"
#include "common/online_help.h"
#include "common/program_kind.h"
#include "domain/codelists/code_list_combos.h"
#include "domain/filters/filter_dialog.h"
#include "domain/filters/tree_pictures.h"
#include "platform/ui/pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

static constexpr Color clSoftYellow = Color::Rgb(255, 250, 205);  // can be typed into

// The constructor leaves the tree empty, so NaplnVyber has to run before the window is shown.
void ShowSavedDefinitions(bool sorts, bool saveMode) {
  TFiltryNoveSeznam window(sorts, saveMode);
  window.NaplnVyber(CurrentUserId);
  window.ShowModal();
}

// The members are initialised in the order of their declaration, and pUni_ reads pFak_, so pFak_
// must stay declared before it. The right to the university's folder thus implies the right to the
// faculty one.
TFiltryNoveSeznam::TFiltryNoveSeznam(bool sorts, bool saveMode)
    : TVanteroForm("FiltryNoveSeznam", ""),
      rows_(sorts, DialogTable),
      saveMode_(saveMode),
      pFak_(CurrentRights.akAdminFT),
      pUni_(pFak_ && WorksForWholeInstallation()),
      cfFakultaX_(CurrentFaculty),
      user_(CurrentUserId) {
  Body({ Row({ lVyberte, Spring, lFakulta, cbFakulta }),
         Fill(Row({ Fill(tvSeznam),
                    In(pTlacitka, { bNovaSlozka("N&ová složka"), bSmazatSlozku("Sma&zat složku"), bNastavitAktualni,
                                    bSmazatFiltr, Spring, bUzivAdmin("A&dministrace jiného uživatele") }) })),
         Grid(2, { Label("Název:"), edNazev, Label("Poznámka:"), mPoznamka }),
         Row({ chbVcetneTrideni("Včetně třídění"), Spring, btnAktualizace("&Aktualizovat název a poznámku") }),
         In(pDetail, { Row({ imgDruh, Label("Položky:"), Fill(lPolozky) }),
                       Row({ Label("Založil:"), lZalozil, Gap(16), Label("Změněno:"), lZmeneno, Gap(16),
                             lUlozenoTrideni("Uloženo včetně třídění"), Spring }) }),
         In(pFiltrID, { Row({ Label("Filtr ID:"), edFiltrID, btnOtevriFiltrID("Otevři"), Spring }) }),
         Buttons({ btnNapoveda }, { btnUlozit("&Uložit"), BZmiz("&Zmiz") }) },
       saveMode ? 440 : 733, saveMode ? 460 : 560);

  tvSeznam.Images = TreePictures(tvSeznam);
  tvSeznam.PopupMenu = &pmSeznam;
  tvSeznam.SetDragging(true);
  tvSeznam.OnSelect = [this](TreeNode*) { NodeSelected(); };
  tvSeznam.OnDblClick = DO(OtevriFiltr);
  // Enter loads the selected definition. While a caption is being edited, with a modifier held, on
  // a folder or in save mode the key is left as it came.
  tvSeznam.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    const TreeNode* node = tvSeznam.Selected();
    if (saveMode_ || tvSeznam.Editing() || key.Code != keyEnter || !key.Plain() || !node ||
        node->As<TSeznam_Row>().slozka)
      return;
    key.Code = 0;
    OtevriFiltr(nullptr);
  };
  tvSeznam.OnEditing = [this](TreeNode& node) { return MayRename(node); };
  // The trimmed text is written back through the reference as well as passed on, so the tree and
  // Prejmenuj get the same name.
  tvSeznam.OnEdited = [this](TreeNode& node, QString& text) { Prejmenuj(node, text = text.trimmed()); };
  tvSeznam.OnDragOver = [this](TControl&, TreeNode* target) { return MayMove(tvSeznam.Selected(), target); };
  // Asks MayMove again for the node on which the drop ends, and does not rely on the last answer
  // given during dragging.
  tvSeznam.OnDrop = [this](TControl&, TreeNode* target) {
    if (MayMove(tvSeznam.Selected(), target)) MoveNode(*tvSeznam.Selected(), *target);
  };

  for (TMenuItem* item :
       { &miPrejmenovat, &miNovaSlozka, &miSmazatSlozku, &miNastavitAktualni, &miSmazatFiltr, &miVyjmout, &miVlozit })
    pmSeznam.Add(*item);
  miPrejmenovat("Přejmenovat", "F2").OnClick = [this](TComponent*) {
    if (tvSeznam.Selected()) tvSeznam.Selected()->Edit();
  };
  miNovaSlozka("Nová složka", "F7").OnClick = bNovaSlozka.OnClick = DO(VytvorSlozku);
  miSmazatSlozku("Smazat složku", "F8").OnClick = bSmazatSlozku.OnClick = DO(VymazSlozku);
  // The captions of this item and of miSmazatFiltr depend on filters or sorts and are set in
  // NastavOkno.
  miNastavitAktualni.OnClick = bNastavitAktualni.OnClick = DO(OtevriFiltr);
  miSmazatFiltr.SetShortCut("F9");
  miSmazatFiltr.OnClick = bSmazatFiltr.OnClick = DO(VymazFiltr);
  // Cutting only remembers the node; neither the tree nor the database changes until it is pasted.
  miVyjmout("Vyjmout", "Ctrl+X").OnClick = [this](TComponent*) { cut_ = tvSeznam.Selected(); };
  miVlozit("Vložit", "Ctrl+V").OnClick = [this](TComponent*) {
    // A refused paste keeps cut_, so the user can choose another target. An accepted one clears it
    // before the move, so a second paste just beeps.
    if (!cut_ || !MayMove(cut_, tvSeznam.Selected())) return Beep();
    MoveNode(*std::exchange(cut_, nullptr), *tvSeznam.Selected());
  };

  ON(btnUlozit, Click);
  ON(btnAktualizace, Click);
  ON(btnOtevriFiltrID, Click);
  ON(bUzivAdmin, Click);
  cbFakulta.OnChange = DO(cbFakultaChange);
  btnNapoveda.SetSymbol(Symbol::Help);
  btnNapoveda.SetWidth(36);
  btnNapoveda.SetHint("Nápověda");
  btnNapoveda.OnClick = [](TComponent*) { OpenOnlineHelp("372"); };
  // The same result as after loading a definition, so the modal result does not tell the two
  // apart.
  BZmiz.ModalResult = mrOk;
  NastavOkno();
}

// Depends on the two modes and the rights, which are fixed for the life of the window, so one call
// from the constructor is enough.
void TFiltryNoveSeznam::NastavOkno() {
  const QString table = TableNames[size_t(rows_.Table)], kind = rows_.Sorts ? "třídění" : "filtr";
  if (saveMode_) {
    SetCaption((rows_.Sorts ? "Uložení třídění pro tabulku " : "Uložení filtru pro tabulku ") + table);
    lVyberte.SetText("Vyberte složku pro uložení: ");
    lFakulta.SetText("Fakultní složka je pro fakultu: ");
  } else {
    SetCaption((rows_.Sorts ? "Seznam uložených třídění pro tabulku " : "Seznam uložených filtrů pro tabulku ") +
               table);
    lVyberte.SetText("Vyberte složku nebo " + kind + ":");
    lFakulta.SetText("Fakultní filtry zobrazovat pro:");
  }
  const QString use = rows_.Sorts ? "Nastavit označené třídění jako aktuální" : "Nastavit označený filtr jako aktuální";
  const QString remove = rows_.Sorts ? "Smazat označené třídění" : "Smazat označený filtr";
  miNastavitAktualni.SetCaption(use);
  miSmazatFiltr.SetCaption(remove);
  bNastavitAktualni.SetText("&" + use);
  // Puts the accelerator on the second letter: "Smazat..." becomes "S&mazat...". The first letter
  // is written out here, so both texts must begin with S.
  bSmazatFiltr.SetText("S&" + remove.mid(1));
  SetVisible({ pTlacitka, pDetail, btnAktualizace }, !saveMode_);
  // Renaming and making folders are not in this list and stay available while saving.
  for (TMenuItem* item : { &miSmazatSlozku, &miNastavitAktualni, &miSmazatFiltr, &miVyjmout, &miVlozit })
    item->SetVisible(!saveMode_);
  btnUlozit.SetVisible(saveMode_);
  btnUlozit.SetDefault(saveMode_);
  chbVcetneTrideni.SetVisible(saveMode_ && !rows_.Sorts);
  chbVcetneTrideni.SetEnabled(!CurrentSortHolder.GetValue(rows_.Table).Zadne);
  pFiltrID.SetVisible(!saveMode_ && !rows_.Sorts && IsRestrictedMode);
  // The label shows descriptions of filters, in which an ampersand is to appear as itself.
  lPolozky.SetAccelerator(false);
  mPoznamka.SetMinHeight(44);
  // In save mode ShowActions returns before it colours these fields, so they get their ground
  // here.
  if (saveMode_) {
    edNazev.SetGround(clSoftYellow);
    mPoznamka.SetGround(clSoftYellow);
  }
  // Without pUni_ the combo stays unfilled and hidden, and cfFakultaX_ keeps the user's current
  // faculty.
  if (pUni_) FillCodeListCombo(cbFakulta, { .Table = "FAK", .Code = CurrentFaculty, .Required = true });
  lFakulta.SetVisible(pUni_);
  cbFakulta.SetVisible(pUni_);
  ActiveControl = &tvSeznam;
}

// ---- the tree

TreeNode& TFiltryNoveSeznam::AddNode(TreeNode* parent, const TSeznam_Row& row) {
  // The folder of the current role gets a fixed caption in place of its stored name; folders of
  // other roles keep theirs. A null parent puts the node at the top level.
  const bool ownRole = row.zobrazeni == TSeznam_Row::Role && row.fidxx == RoleRowId;
  TreeNode& node = tvSeznam.Add(parent, ownRole ? "Aktuální role" : row.nazev);
  node.SetImage(row.slozka ? picFolder : rows_.Sorts ? picSort : picCondition);
  node.Data = row;
  return node;
}

void TFiltryNoveSeznam::DeleteNode(TreeNode& node) {
  // cut_ may be the node itself or anything beneath it, and would point to a deleted node. It is
  // checked first because IsIn needs both nodes alive.
  if (cut_ && IsIn(*cut_, &node)) cut_ = nullptr;
  tvSeznam.Delete(node);
}

void TFiltryNoveSeznam::NaplnVyber(const QString& user) {
  user_ = user;
  // Comes before Read, so that a role folder just made is already in the list. It is made for the
  // signed-in user even when another user's definitions are shown.
  rows_.EnsureRoleFolder();
  // All four point to nodes of the tree that is about to be cleared.
  cut_ = nUniversitni_ = nFakultni_ = nMoje_ = nullptr;
  tvSeznam.Clear();
  TreeNode* role = nullptr;
  try {
    QHash<int, TreeNode*> nodes;
    for (const TSeznam_Row& row : rows_.Read(user, cfFakultaX_)) {
      // Read returns a folder before its contents, so the parent is already in the hash. A
      // predekid of 0 is not found there, value gives null and the row becomes a top node.
      TreeNode& node = *(nodes[row.id] = &AddNode(nodes.value(row.predekid), row));
      if (row.zobrazeni == TSeznam_Row::University) nUniversitni_ = &node;
      if (row.zobrazeni == TSeznam_Row::Faculty) nFakultni_ = &node;
      if (row.zobrazeni == TSeznam_Row::Users) nMoje_ = &node;
      if (row.zobrazeni == TSeznam_Row::Role && row.fidxx == RoleRowId) role = &node;
    }
  } catch (const Error& error) {
    ShowError("Chyba 2: " + error.Text);
  }
  if (TreeNode* first = tvSeznam.First()) first->Expand();
  if (nMoje_) nMoje_->Expand();
  if (role) role->Expand();
  tvSeznam.Select(role ? role : tvSeznam.First());
  // Called directly, so that the actions also match a tree that turned out empty.
  NodeSelected();
}

void TFiltryNoveSeznam::cbFakultaChange(TComponent*) {
  // The faculty chosen here filters what Read returns and is also what PlaceOf gives to things put
  // in the faculty folder, so the tree is filled anew to keep the two in agreement.
  cfFakultaX_ = GetComboCode("FAK", cbFakulta);
  NaplnVyber(user_);
}

// The right follows from the main folder around the node. A node under none of the three gives
// false, as does a main folder that was not read, because IsIn is false for null.
bool TFiltryNoveSeznam::CanWrite(const TreeNode& node) const {
  if (IsIn(node, nUniversitni_)) return pUni_;
  return IsIn(node, nFakultni_) ? pFak_ : IsIn(node, nMoje_);
}

// Folders of a kind below FolderOfUser are fixed points of the tree. A role folder, kind 5, can
// take new things if CanWrite allows but cannot be renamed, moved or deleted; one of kind 6 can.
// Definitions are not bound by the kind.
bool TFiltryNoveSeznam::CanChange(const TreeNode& node) const {
  return CanWrite(node) && !node.As<TSeznam_Row>().chranena();
}

// Under the faculty folder things become public for cfFakultaX_, under the university folder
// public with no faculty, and elsewhere private. The node must be a folder, since its id is used
// as the parent key.
SavedPlace TFiltryNoveSeznam::PlaceOf(const TreeNode& folder) const {
  const bool faculty = IsIn(folder, nFakultni_);
  return { folder.As<TSeznam_Row>().id, faculty || IsIn(folder, nUniversitni_), faculty ? cfFakultaX_ : QString() };
}

// ---- the selected node

void TFiltryNoveSeznam::NodeSelected() {
  ShowActions();
  // In save mode the name and note fields hold what the user is typing for the new definition, and
  // a click on a folder must not overwrite it.
  if (!saveMode_) ShowNodeDetail();
}

void TFiltryNoveSeznam::ShowNodeDetail() {
  const TreeNode* node = tvSeznam.Selected();
  // With nothing selected an empty row stands in, which clears the texts below.
  const TSeznam_Row row = node ? node->As<TSeznam_Row>() : TSeznam_Row();
  edNazev.SetText(node ? node->Text() : QString());
  mPoznamka.SetText(row.poznamka);
  if (node) imgDruh.SetPicture(tvSeznam.Images(node->Image()));
  // The text is shortened to the present width of the label; the hint carries it whole.
  lPolozky.SetText(EllipsizeText(row.popis, lPolozky, lPolozky.Width()));
  lPolozky.SetHint(row.popis);
  lZalozil.SetText(row.kdo);
  lZmeneno.SetText(row.zmeneno);
  lUlozenoTrideni.SetVisible(row.trideniDef > 0 || row.trideniPrac > 0);
}

void TFiltryNoveSeznam::ShowActions() {
  const TreeNode* node = tvSeznam.Selected();
  const bool folder = node && node->As<TSeznam_Row>().slozka, definition = node && !folder,
             changes = node && CanChange(*node);
  // A new folder needs the right to write there, not to change the node, so it can also be made
  // inside a fixed folder.
  miNovaSlozka.SetEnabled(node && CanWrite(*node));
  miSmazatSlozku.SetEnabled(folder && changes);
  miSmazatFiltr.SetEnabled(definition && changes);
  miNastavitAktualni.SetEnabled(definition);
  miPrejmenovat.SetEnabled(changes);
  miVyjmout.SetEnabled(changes);
  // The buttons take their state from the menu items, so the conditions are kept in one place.
  bNovaSlozka.SetEnabled(miNovaSlozka.Enabled());
  bSmazatSlozku.SetEnabled(miSmazatSlozku.Enabled());
  bSmazatFiltr.SetEnabled(miSmazatFiltr.Enabled());
  bNastavitAktualni.SetEnabled(miNastavitAktualni.Enabled());
  btnAktualizace.SetEnabled(changes);
  bUzivAdmin.SetVisible(pFak_);
  // While saving, name and note stay open for typing whatever node is selected.
  if (saveMode_) return;
  edNazev.SetReadOnly(!changes);
  mPoznamka.SetReadOnly(!changes);
  for (TControl* field : std::initializer_list<TControl*>{ &edNazev, &mPoznamka })
    field->SetGround(changes ? clSoftYellow : clWindow);
}

// ---- using and deleting

void TFiltryNoveSeznam::OtevriFiltr(TComponent*) {
  const TreeNode* node = tvSeznam.Selected();
  // Double click and menu arrive here without regard to the kind of node, so folders and save mode
  // are turned away here.
  if (saveMode_ || !node || node->As<TSeznam_Row>().slozka) return;
  const TSeznam_Row row = node->As<TSeznam_Row>();
  TFiltryNove& dialog = FilterDialog();
  if (rows_.Sorts) {
    dialog.LoadUzivTN(row.id);
  } else {
    // A filter that does not load leaves the window open and its linked sorts untouched.
    if (!dialog.LoadUzivFN(row.id)) return;
    // The linked sort is applied after its filter. Should a row carry both links, the predefined
    // one is set last.
    if (row.trideniPrac > 0) dialog.LoadUzivTN(row.trideniPrac);
    if (row.trideniDef > 0) {
      dialog.rbPreddefinovane.SetChecked(true);
      dialog.NastavDefinovaneTrideni(row.trideniDef);
    }
  }
  ModalResult = mrOk;
}

void TFiltryNoveSeznam::btnOtevriFiltrIDClick(TComponent*) {
  bool number = false;
  // Surrounding spaces are accepted, so " 12 " gives 12. An empty field, "12a" or a number too
  // large for int leaves number false and ends in the Error.
  const int id = edFiltrID.Text().trimmed().toInt(&number);
  if (!number) throw Error("'" + edFiltrID.Text() + "' není celé číslo.");
  if (!FilterDialog().LoadUzivFN(id)) return;
  ModalResult = mrOk;
}

void TFiltryNoveSeznam::VymazFiltr(TComponent*) {
  TreeNode* node = tvSeznam.Selected();
  // The question stands last in the condition, so it is put only when the definition may really be
  // deleted.
  if (saveMode_ || !node || node->As<TSeznam_Row>().slozka || !CanChange(*node) || !AskYesNo("Opravdu smazat", true))
    return;
  try {
    // The row is passed out of the node, which therefore has to live until Remove returns; the
    // node goes only after that succeeded.
    rows_.Remove(node->As<TSeznam_Row>());
    DeleteNode(*node);
  } catch (const Error& error) {
    ShowError(error.Text);
  }
}

void TFiltryNoveSeznam::VymazSlozku(TComponent*) {
  TreeNode* node = tvSeznam.Selected();
  if (saveMode_ || !node || !node->As<TSeznam_Row>().slozka) return;
  if (!CanChange(*node)) return ShowError("Složku nelze smazat !");
  const auto full = [] { ShowWarning("Nelze smazat. Složka není prázdná."); };
  try {
    const int id = node->As<TSeznam_Row>().id;
    if (!rows_.IsEmpty(id)) return full();  // it may hold what is not shown here
    if (!AskYesNo("Opravdu smazat", true)) return;
    // Something may have come into the folder while the question was open, so a refusal here gives
    // the same warning as the first test.
    if (!rows_.RemoveFolder(id)) return full();
    DeleteNode(*node);
  } catch (const Error& error) {
    ShowError("Nastala chyba: " + error.Text);
  }
}

// Builds a filled window from a mode text: "sort" in it selects sorts and "save" the saving mode,
// and both may occur together. The window is made with new and handed to the caller.
static const Picture picture("FiltryNoveSeznam", [](const QString& mode) {
  auto* window = new TFiltryNoveSeznam(mode.contains("sort"), mode.contains("save"));
  window->NaplnVyber(CurrentUserId);
  return window;
});
