// The records that one bulk filling works on: the columns of a template for all rows of the list, read once into
// memory. bulk_fill_grid shows them, bulk_fill_row_checks checks and stores a row.
#pragma once
#include "platform/data/memory_table.h"
#include "shell/agenda_tables.h"

enum class FillKind { Agenda, Fees, ReviewRequests };  // Agenda: the studies or applications of the main window
tCo TemplateTable(FillKind kind);

struct FillItem {  // a column, as the field catalogue describes it
  QString Column = {}, Heading = {}, CodeList = {};
  QChar Type = 'A';  // see CheckFilledRow
  int Width = 0;     // characters
  int Group = 0;     // of the rights
  bool Editable = false;
  bool OfPerson = false;
};
FillItem FillItemOf(Dataset& catalogueRow);  // of FF; not editable

// What the applicant program adds to the filling of applications; it sets both at its start.
struct FilledApplication {
  int Application = 0, Person = 0;
  QString Faculty = {};
  QStringList SharedColumns = {};      // changed ones that hold for the person's other applications, too
  QString Result = {};                 // UVPR as it was filled in; empty = it was not
  bool StaysAway = false;              // he was marked as not enrolled
  std::optional<bool> Published = {};  // his result was put on the web, or taken back
  bool Recomputed = true;              // something was filled in that the result may follow
  bool PersonChanged = false;          // then all his applications whose file is not closed are computed anew
};
struct ApplicationFilling {
  // Once it is stored. May ask whether the person's other applications get the changed term; the answer holds for all.
  std::function<void(const FilledApplication& change, std::optional<bool>& movesTerms)> ShareAndRecompute;
  std::function<int(int average)> PointsOfSchoolAverage;
};
inline ApplicationFilling FillingOfApplications;

// What the student program adds to the filling of studies: it changes a study as its edit does, or throws an Error that
// says why not. Returns the columns that have changed, also those that followed.
inline std::function<QVariantMap(int study, const QVariantMap& filled)> FillingOfStudies;

class FilledRecords {
 public:
  const FillKind Kind;
  const bool OfStudies = CurrentAgendaTable == tbSTUD;
  std::vector<FillItem> Items;  // those that the role may see, in the order of the grid
  MemoryTable Table;
  QStringList SortColumns;                    // of Table, one for each of the first four fields of the sort in force
  std::map<int, FilledApplication> Unshared;  // written, but not yet told to the applicant program

  FilledRecords(FillKind kind, const std::vector<FillItem>& items);
  QString MissingRights() const;  // for the user; empty = he has all that the template needs
  void Load();                    // throws what fails

  Field& Key(const char* stem) { return Table[QString(OfStudies ? "S" : "U") + stem]; }  // "IDENT": SIDENT or UIDENT
  const FillItem* ItemOf(const Field& field) const;

 private:
  void AddFeeInformation();
  void MarkPersonColumns();
  QString SourceAndOrder() const;
  void AddTotals();

  QString hidden_, locked_;
};
