// Stored reports: the rows of SESTAVA and the layout text in them. The chooser loads them, the definition dialog saves.
#pragma once
#include "domain/reports/run_state.h"

struct ReportLayout {                    // what a layout text holds
  std::optional<QStringList> Sort = {};  // the lines of the sort that was saved with it
  std::vector<TReportBand> Bands = {};
  bool Damaged = false;  // the bands are those before the fault
};
QStringList SplitLayoutText(const QString& text);
ReportLayout ReadLayoutText(const QString& text);
QString WriteLayoutText(const ReportLayout& layout);  // groups are kept only together with their sort

struct ReportDefinition {  // what belongs to a report beside its bands
  int Rid = 0;             // 0 = not stored yet
  QString Name = {};
  bool Graphic = true;  // else it is meant for text of so many columns
  int Columns = 80;
  bool SaveSort = false;
  bool MaySave = true;      // the user may overwrite it: it is not somebody else's, and it was read whole
  QString StoredText = {};  // the layout text as it was loaded or last saved
};
bool MayChangeReportOf(const QString& owner);
// That the stored report has groups for a sort that this save would not keep.
bool LosesGroups(const ReportDefinition& definition, const InformaceOSestavach& report);

// Puts the bands into the report, whose conditions are built. What cannot be read is shown in a message. With
// `offerSort` the user is asked whether he wants the saved sort, when another one is in force.
ReportDefinition LoadReportLayout(int rid, InformaceOSestavach& report, bool offerSort);
ReportDefinition NewReportLayout(InformaceOSestavach& report);
// Row and text in one statement; a report without a number gets a new row. Returns the definition as it is stored
// now. Throws Error, also when somebody else has saved the report since it was loaded.
ReportDefinition SaveReportLayout(ReportDefinition definition, const InformaceOSestavach& report);
