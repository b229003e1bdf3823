// One run of a report: what the user chose for it, and its two queries, over the agenda and over the details of one
// master row. The band engine and the file outputs read their rows here.
#pragma once
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/reports/layout_items.h"
#include "domain/reports/run_state.h"

struct BandOptions {
  bool PrintHeader = false, PrintFooter = false, PageBreakAfter = false;
};

enum class Headings { None, Plain, Underlined };

struct ReportRunState {
  QString RunTitle = {};  // in place of the titles of the layout
  int FirstPage = 1, LastPage = 99999;
  Headings HeadingMode = Headings::None;
  BandOptions Report = { true, true }, Page = { true, true }, Detail = { true };
  std::array<BandOptions, kGroupLevels> Groups = {};
  bool Distinct = false;
  bool OnlyWithDetails = true;  // master rows without details are left out
  int Year = 0;                 // of subjects; 0 = any
  QString RunDate = {}, RunTime = {};
  std::function<bool(int records)> Progress = {};  // after every record; false ends the run
  std::optional<int> FailuresBefore = {};          // of the session, when the run began

  void Step(int records) const;  // throws RunEnded
  // Names of codes and the rights groups of fields are read by helpers that go on after a failed statement. The output
  // would then lack names or show hidden fields, so this throws an Error.
  void RefuseAfterFailure() const;
};

struct RunEnded {};  // the user has interrupted the run, or its last wanted page is done

struct NothingToPrint : Error {
  using Error::Error;
};

struct ReportRows {
  tCo Agenda = tbSTUD;
  QStringList Tables = {};  // whose catalogues describe the items
  QStringList Select = {};
  UsersQuery Data{ "QTisk" };
  std::vector<Field*> Fields = {};  // in the order of Select
  QString Year = {};                // in which subjects have their names

  std::vector<int> Add(const QString& columns);  // those that are missing; their places
  void Collect(Section& section);                // the columns of its items are added
  void Join(Section& section) const;             // its items read the columns that are there
};

bool HasYearVariants(tCo agenda);  // its rows hold for ranges of years

class ReportData {
 public:
  // Opens the main query. Throws NothingToPrint, Error, or Abort after the message of a statement that failed.
  ReportData(const InformaceOSestavach& report, const ReportRunState& run);

  const InformaceOSestavach& Report;
  const ReportRunState& Run;
  ReportRows Master, Details;
  Section Telo, PodTelo;  // the items of a master row and of a detail; the second is empty without details

  // Opens the details of a master row; false = the row is to be left out.
  bool OpenSubReportQuery(int row);
  int FirstChangedLevel(int row);  // against the row before; kGroupLevels when all its groups go on
  // What a special item prints wherever it stands; a record count and a page number are their caller's.
  QString SpecialText(const LayoutItem& item) const;

 private:
  void OpenMaster();
  QString OrderOfGroups() const;
  QStringList DetailStatement() const;
  int key_ = -1, key2_ = -1;
  std::vector<std::vector<int>> groupKeys_;
  std::vector<int> detailGroups_;  // the rights groups of the fields of the details
};
