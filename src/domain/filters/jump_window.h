// "Skok v nastaveném filtru": moves the main list to a record, by surname, by the values of the sort in force or by a
// bookmark.
#pragma once
#include "platform/data/data_source.h"
#include "shell/base_window.h"

// The list of remembered records. It is part of the jump window until another window takes it over by DockInto; both
// then show the same bookmarks.
struct TBookmarks : TVanteroForm {
  UI(TListBox, LBZalozky)
  UI(TButton, BPridatZalozku, BSmazatZalozku, BZalozka, BZalozZmiz)  // BZalozZmiz is shown and used by the other window
  TBookmarks();
};

struct TFSkok : TVanteroForm {
  UI(TPanel, PShoda, PPoradi)
  UI(TGroupBox, GBJmeno, GroupBox1, PZalozky)
  UI(TLabel, LPrijmeni, LNenalezeno)
  UI(TDBText, DBJmeno)
  UI(TEdit, EJmeno)
  UI(TRadioButton, RBStejne, RBZacina, RBObsahuje, RBPrvni, RBDalsi, RBPosledni)
  UI(TButton, BJmeno, BHodnoty, BZmiz)
  Numbered<TLabel, 4> Lnazev{ "Lnazev" };
  Numbered<TDBText, 4> DBText{ "DBText" };
  Numbered<TEdit, 4> Edit{ "Edit" };
  Numbered<TComboBox, 4> Combo{ "Combo" };
  Numbered<TLabel, 4> LHodnota{ "LHodnota" };
  Numbered<TSpeedButton, 4> Tlacitko{ "Tlacitko" };
  UI(TPopupMenu, PMJmeno, PMHodnoty)
  TBookmarks GZalozky;
  DataSource DataSource1;
  TFSkok();
  static TFSkok& The();  // made on first use
  void NapojNaData(Dataset& list);
  void BPridatZalozkuClick(TComponent* = nullptr);  // the list's current record becomes a bookmark

 private:
  enum class Kind {
    Free,
    Held,  // a combo box of a table held in memory
    Picked
  };  // an edit with a picker
  struct SortField {
    Kind Way;
    QString CodeList, Column;
  };
  void ShowCurrentRow();
  void ClearFrom(int number);
  void PickValue(int number);
  void ProvedSkok(TComponent* sender);
  void TellNotFound(TComponent* sender);
  void BSmazatZalozkuClick(TComponent*);
  std::vector<SortField> sort_;  // the fields that can be searched
  bool following_ = false;       // code sets the values
};

bool MayJumpIn(Dataset& list);  // among studies only who may read surnames
void ShowJumpWindow(Dataset& list);
QString FormatJumpListRow(Dataset& row);  // a bookmark: columns of fixed width, behind them the record's key
