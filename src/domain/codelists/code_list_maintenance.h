// Adding and editing the rows of code tables, as the picker offers it to users with the right to maintain them: which
// buttons it shows, what they open, and the checks of new keys.
#pragma once
#include "common/sql/row_helpers.h"
#include "platform/data/dataset.h"

struct TableColumns {                          // what TABULKY tells of the columns of a code table
  QStringList parSloupce, parNazvy, parLabel;  // parallel: column, caption, hint
  QStringList odkazCol, odkaz;                 // parallel: column, and the table and column that it refers to
  QStringList TypL;                            // columns of the type "L"
};

enum class CopyKind {
  None,
  Standard,   // "ST"
  SecondRun,  // "BEH"
  Stay,       // "PRO_STAZ"
  Supplement
};  // "PRO_DOPLN"

class CodeListPicker {  // the open picker, as the maintenance sees it
 public:
  virtual ~CodeListPicker() = default;
  virtual QString Table() const = 0;    // upper case
  virtual QString Faculty() const = 0;  // that limits the list; empty = none
  virtual bool HasFaculty() const = 0;  // rows may belong to one faculty
  virtual bool FacultyInKey() const = 0;
  virtual int KeyLength() const = 0;  // of the column with the code
  virtual Dataset& Rows() = 0;        // its cursor is the current row
  virtual const TableColumns& Columns() const = 0;
  virtual bool OffersNewRow() const = 0;          // "Nová řádka" is visible
  virtual CopyKind Copy() = 0;                    // the copy box that is checked and enabled
  virtual void Rebuild(const QString& code) = 0;  // reads the list again and goes to the code
};

// All columns of the table's key: a code may stand in several rows, for other faculties or years. None for a view.
QStringList CodeTableKey(const QString& table);

struct MaintenanceOffer {  // what the picker shows for a table
  bool NewRow = false, NewOutsideParameters = false;
  QMap<CopyKind, QString> Copies = {};  // the copy boxes that are visible, with their hints
};
MaintenanceOffer OfferMaintenance(const CodeListPicker& picker, bool allowEdit);
QSet<CopyKind> UpdateCopyOptions(CodeListPicker& picker);  // the copy boxes that the current row enables
void PrepareInPlaceEditing(CodeListPicker& picker);        // hooks of Rows(): no new rows, checks before a post

enum class MaintenanceCommand { NewRow, NewOutsideParameters, Edit };
void BEditClick(CodeListPicker& picker, MaintenanceCommand command);
void bPopTypOmezClick(CodeListPicker& picker);

struct CodeListBrowser {
  QString Table = {}, Faculty = {}, Caption = {};
  bool Browse = true;  // else rows are edited in place
  bool AllowEdit = false, AllowNew = false, AllowFacultyChange = false;
};
void OpenCodeListBrowser(const CodeListBrowser& browser);

struct NewCode {
  QString Code = {}, Faculty = {};
  // Of the table that the code is for; an empty table = that of the open picker.
  QString Table = {};
  int KeyLength = 0;
  bool HasFaculty = false, FacultyInKey = false;
  Where Among = {};  // the rows in which the code may stand once: a course goes on under its code next year
};
bool KontrolaNumKodu(NewCode& code);  // may put the letter of the faculty before it; a refused code is emptied
