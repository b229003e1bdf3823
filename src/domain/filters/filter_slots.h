// The filter and the sort in force of every agenda table as ready SQL and captions: every list of records takes them
// from here. Also the texts in which the user's memo keeps lists of names.
#pragma once
#include "platform/data/query.h"
#include "shell/agenda_tables.h"

struct DataGrid;
struct TPolozka_Row;
struct TRadioGroup;

struct FilTrid {                                          // of one agenda table
  bool Zmeneno = false;                                   // the filter was changed: the list must be read again
  QStringList AktualniFiltr = {}, AktualniSQLFiltr = {};  // AktualniSQLFiltr: the lines of its condition
  QString AktualniTextFiltr = {};                         // how the user reads it
  QString AktualniSQLTrideni = {}, AktualniTextTrideni = {};
  int AktualniPocetPoliVTrideni = 0;
  // One line for each field of the sort: 40 characters title, 5 code, 1 subtype, 8 code table, then the expression.
  QStringList AktualniPolozkyTrideni = {};
  QString JednotlivaPoleTrideni = {};  // the expressions, joined by commas
};
inline std::array<FilTrid, FilterableTables> CurrentFilters, BackupFilters;  // by tCo

inline tCo FilterTable = tbSTUD;         // the table that the filter dialog opens on
inline bool TableChooserAllowed = true;  // the user may go on to another one there
extern std::set<int> ShownAgendaTables;  // those that the dialog offers; filter_loading adds those of a faculty
inline QString QuickSelectionWhere;      // condition of the quick selection in force

void ClearCurrentFilters();
void BackupCurrentFilters();
void RestoreCurrentFilters();
void RefreshAllFilterStates();  // from the filters and sorts in force
void RefreshFilterState();      // of FilterTable
void BackupFiltersAndSorts();   // around work that needs other filters; the main list goes on showing what it shows
void RestoreFiltersAndSorts();  // what the last of these calls has put aside

// Adds the table's filter and sort to a statement that ends in its condition, if it has one, and prepares it.
void AddFilterToQuery(Query& query, tCo table);
// An empty list then names the filter in force, or the one given. AddFilterToQuery has told it already.
void ExplainEmptyList(const Query& query, tCo table);
void ExplainEmptyList(const Query& query, const QString& filter);
void ExplainEmptyList(DataGrid& grid, const std::vector<tCo>& tables);
// The role's rights and the filter in force, to be joined by "and" and prepared.
QStringList GetListConditions(tCo table);
QString GetFilterCaptionWithRights(tCo table);
QString GetSortCaption(tCo table);
QString GetTableOwnerCondition(tCo table);  // the rows that the role sees; fees: see FeesOfRole

// "Ne" and the fields of the sort of CurrentAgendaTable. What was chosen among the same ones stays.
void FillSortRadioGroup(TRadioGroup& group);
std::vector<int> GetRadioSortFieldIndexes(Dataset& dataset, const TRadioGroup& group);

bool OpenFilterDialog();  // on FilterTable; always true
bool OpenFilterDialogFixedTable();
int CopyFilter(int key);  // a saved one, for the same owner; the new key, -1 = failed

// An item from a row of the field catalogue. linkPath: the linked tables on the way to it.
TPolozka_Row FilterItemFromFF(Dataset& ff, const QString& linkPath = {});
TPolozka_Row FilterFolderFromFF(Dataset& ff, const QString& linkPath = {});
QString QualifyPlaceholders(const QString& sql, const QString& linkPath);

// Each of UserStateLists as its name, "--- (", its lines and "--- );".
QStringList UserStateListsToText();
void UserStateListsFromText(const QStringList& lines);
