// The list of a main window: the rows of CurrentAgendaTable that the role may see and the filter selects.
#pragma once
class Dataset;
class Query;
class ReadAhead;

// Gives the list its statement, with these columns and those of the sort in force. Returns the select list, one column
// a line, as the quick selection needs it.
QStringList BuildListStatement(Query& list, const QStringList& columns);

// The rows that the list shows, as a condition in Oracle's SQL on its view: the quick selection when one holds, else
// rights and filter. Every statement over all listed records uses it.
QString ShownListCondition();

struct SelectionRefresh {
  int Application = -1;    // the one to land on; -1 = the current one, any other negative number = the first row
  bool Reopen = true;      // also when the filter has not changed
  QString IfOutside = {};  // said when the record is not in the list
};
// Reads the main window's list and current record again. `rebuild` makes the list anew, as a changed filter wants it.
void RefreshSelection(Query& list, const SelectionRefresh& refresh, void (*rebuild)());

// False = the record is not there; the list then comes to the front and stands on its first row. A negative key asks
// for nothing.
bool LocateInList(Dataset& list, const QString& keyColumn, int key);

QStringList ListedIdents(Dataset& list);  // of all its rows; it does not move

// While it lives, what was asked about the rows before comes from a server in one round trip.
class FollowedRow {
 public:
  explicit FollowedRow(Dataset& list);
  ~FollowedRow();

 private:
  std::unique_ptr<ReadAhead> ahead_;
};
