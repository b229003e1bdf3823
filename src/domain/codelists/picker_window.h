// The window "Výběr z číselníku": a code table as a list, narrowed by filters. Opened by the functions of
// domain/codelists/code_list_picker only.
#pragma once
#include "domain/codelists/code_list_maintenance.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/codelists/picker_settings.h"
#include "platform/data/query.h"
#include "shell/base_window.h"

struct TFNum : TVanteroForm, CodeListPicker {
  UI(TPanel, pVyber, pnSelectedKod, pMemo, PVyb)
  UI(TLabel, LZacKod, LVNazvu, LFakulta, LDalsiPole, LZacDalsi, LFiltrovanaData, LVybKod)
  UI(TEdit, EZacKod, EVNazvu, EZacDalsi, EVybNazev)
  UI(TComboBox, cbFakulta, cbDalsiPole)
  UI(TCheckBox, ChBPresne, ChBOblibene, ChBNeplatne, cbAktivni, ChBVsechnyPolozky, chbKopieStandard, chbKopieBeh,
     chbKopieStaz, chbKopieDopln)
  UI(TBitBtn, BVyber, bNovy, bNovaJinak, BEdit, bPopTypOmez, bPred, bDalsi, BNic, BOkPlus, BOk, BNavrat, BZmizV, BZmiz)
  UI(TButton, Button1, Button2, Button3, BitBtn2)
  UI(DataGrid, gFNUM)
  UI(TListBox, lbVyber)
  UI(TDBMemo, mMemoText)
  UI(TTimer, TimerFiltr)
  TFNum();
  bool Open(const PickerRequest& request);  // everything but showing it; false = the table cannot be read
  bool Choose(PickerRequest& request);

  // For the maintenance
  QString Table() const override { return table_; }
  QString Faculty() const override { return faculty_; }
  bool HasFaculty() const override { return hasFaculty_; }
  bool FacultyInKey() const override;
  int KeyLength() const override { return keyLength_; }
  Dataset& Rows() override { return rows_; }
  const TableColumns& Columns() const override { return columns_; }
  bool OffersNewRow() const override { return bNovy.Visible(); }
  CopyKind Copy() override;
  void Rebuild(const QString& code) override;

 private:
  static inline QString Outermost = {};  // table of the first picker of those that are open one above another
  void Prepare(const PickerRequest& request);
  void PrepareFaculty(const PickerRequest& request);
  void PrepareFilters(const PickerRequest& request);
  void ReadColumns();
  void PrepareColumns();
  void ArrangeColumns();
  QSize DesignedSize() const;
  void ShowMaintenance(const PickerRequest& request);
  std::vector<std::pair<CopyKind, TCheckBox*>> CopyBoxes();
  void ShowCopyOptions();
  void ReadAgain(const QString& code);
  bool FilterCodeList(const QString& currentCode);
  void GoToStart();
  void ShowStart();
  bool Searches() const;  // for something typed
  QString Code();
  QString NameOfRow();
  bool InPlace() const { return !pVyber.Visible(); }

  void AddSelected();  // the active row
  void RemoveSelected(int index);
  void ToggleSelectedCode();
  void ShowSelected();
  void GoToSelected(int step);

  void FilterChanged();
  void BVyberClick(TComponent* sender);
  void BNicClick(TComponent* sender);
  void BOkClick(TComponent* sender);
  bool ConfirmRow();
  bool FormCloseQuery();
  void KeyOvladaniDB(KeyStroke& key);
  void gFNUMDrawColumnCell(Field& field, CellStyle& style);
  void gFNUMKeyPress(QChar& character);
  void gFNUMTitleClick(GridColumn& column);

  Query rows_;
  DataSource source_{ &rows_ };
  TableColumns columns_;
  PickerLayout layout_;
  Where restriction_;
  QString table_, faculty_, keyColumn_, nameColumn_, sort_;
  QString start_, chosen_, chosenName_;
  QStringList codes_, selected_;  // of lbVyber, and the keys that the caller gets for them
  QSet<QString> marked_;          // the codes again, for painting
  int keyLength_ = 0;
  bool several_ = false, extended_ = false, required_ = false, hasFaculty_ = false, byName_ = false,
       settingsFound_ = false, filterGiven_ = false;
  bool chooses_ = false;  // of several codes the user has marked one, or taken one out
  bool adds_ = false;     // to those chosen before
};
inline TFNum* FNum = nullptr;  // the picker in use; a call made while it is open works on another one
