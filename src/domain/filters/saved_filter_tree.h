// The window of saved filters and sorts in their folders: one of them is put into the filter dialog, the dialog's own
// is saved, and the tree is kept in order. The filter dialog opens it.
#pragma once
#include "domain/filters/saved_filter_rows.h"
#include "platform/ui/tree_view.h"
#include "shell/base_window.h"

void ShowSavedDefinitions(bool sorts, bool saveMode);

struct TFiltryNoveSeznam : TVanteroForm {
  UI(TLabel, lVyberte, lFakulta)
  UI(TComboBox, cbFakulta)
  UI(TTreeView, tvSeznam)
  UI(TPanel, pTlacitka)
  UI(TButton, bNovaSlozka, bSmazatSlozku, bNastavitAktualni, bSmazatFiltr, bUzivAdmin)
  UI(TEdit, edNazev)
  UI(TMemo, mPoznamka)
  UI(TButton, btnAktualizace)
  UI(TCheckBox, chbVcetneTrideni)
  UI(TPanel, pDetail)
  UI(TImage, imgDruh)
  UI(TLabel, lPolozky, lZalozil, lZmeneno, lUlozenoTrideni)
  UI(TPanel, pFiltrID)
  UI(TEdit, edFiltrID)
  UI(TButton, btnOtevriFiltrID)
  UI(TBitBtn, btnNapoveda, btnUlozit, BZmiz)
  UI(TPopupMenu, pmSeznam)
  UI(TMenuItem, miPrejmenovat, miNovaSlozka, miSmazatSlozku, miNastavitAktualni, miSmazatFiltr, miVyjmout, miVlozit)

  TFiltryNoveSeznam(bool sorts, bool saveMode);
  void NaplnVyber(const QString& user);  // whose private definitions are shown

 private:
  void NastavOkno();
  void cbFakultaChange(TComponent*);
  void NodeSelected();
  void ShowNodeDetail();
  void ShowActions();
  bool IsIn(const TreeNode& node, const TreeNode* folder) const {
    return folder && (&node == folder || node.IsUnder(*folder));
  }
  bool CanWrite(const TreeNode& node) const;   // make, save and drop there
  bool CanChange(const TreeNode& node) const;  // rename, move and delete it
  SavedPlace PlaceOf(const TreeNode& folder) const;
  TreeNode* SelectedFolder();  // a definition stands for the folder around it; null = none
  TreeNode& AddNode(TreeNode* parent, const TSeznam_Row& row);
  void DeleteNode(TreeNode& node);

  void OtevriFiltr(TComponent*);
  void VymazFiltr(TComponent*);
  void VymazSlozku(TComponent*);
  void btnOtevriFiltrIDClick(TComponent*);
  // In saved_filter_changes.cpp
  void btnUlozitClick(TComponent*);
  void VytvorSlozku(TComponent*);
  bool MayRename(TreeNode& node);
  void Prejmenuj(TreeNode& node, const QString& name);
  void btnAktualizaceClick(TComponent*);
  bool MayMove(const TreeNode* node, const TreeNode* target) const;
  void MoveNode(TreeNode& node, TreeNode& target);
  void bUzivAdminClick(TComponent*);

  const SavedRows rows_;
  const bool saveMode_;
  const bool pFak_, pUni_;  // may manage the definitions of faculties, of the university
  QString cfFakultaX_, user_;
  TreeNode *nUniversitni_ = nullptr, *nFakultni_ = nullptr, *nMoje_ = nullptr;
  TreeNode* cut_ = nullptr;  // to be pasted elsewhere
};
