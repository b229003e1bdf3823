// The one way into the report generator: every "Tisk" of an agenda that prints stored reports calls it.
//
//   PrintAgendaReports({ .Agenda = tbOSVED });                                        // the user chooses a report
//   PrintAgendaReports({ .ReportId = GetFacultyParams().pmRid[6], .Agenda = tbOSVED });  // the faculty's runs at once
//   PrintAgendaReports({ .Key = study, .Agenda = tbSTUDZKOUS });                      // for one record
#pragma once
#include "shell/agenda_tables.h"

inline constexpr int kChooseForOneRecord = -111;    // a ReportId: the user also chooses the agenda of the record
inline const QString kChooseForParameters = "par";  // a Key: a report is chosen, not printed

struct ReportRequest {
  int ReportId = 0;     // of a stored report; 0 and less: the chooser opens
  QString Key = {};     // SIDENT, DID, UIDENT or the ID of a term; empty = the list in force
  tCo Agenda = tbSTUD;  // one that the program does not offer: its first
};
// Empty; but with kChooseForParameters the number of the chosen report, or "nic". Filters and sorts are afterwards as
// they were.
QString PrintAgendaReports(const ReportRequest& request = {});
