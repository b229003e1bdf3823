// The rector's decisions on appeals, from the rows of the database to the print. The windows with one appeal and the
// lists of appeals call it; the layout is in domain/letters/prints.
#pragma once
#include "domain/letters/prints/print_reports_window.h"

struct AppealDecisionPrint {
  int Appeal = 0;  // 0 = all that the program lists
  ReportOutput Output = ReportOutput::Window;
  bool SeparateExemplars = false;  // a PDF each for the original and the copy
  bool SignPdf = false;
  bool PrintReferentName = true;
  QString DeputyName = {}, DeputyTitle = {};      // signs for the rector; empty = the one on record
  QString RefRef = {}, RefDek = {}, RefZas = {};  // keys of who signs, for the delivery
};
// Asks for the signatory where the program does so. False = cancelled.
bool AskHowToPrint(const QString& application, AppealDecisionPrint& print);

bool PrintAppealDecisions(const AppealDecisionPrint& print);  // true when something was printed or stored

// "Hromadné generování PDF": a PDF for every row of the list, with a report of those that got none. The list has the
// columns UPID, UIDENT or UPUIDENT, UPRIJMENI and UJMENO or JMENO. True when it ran.
bool StoreDecisionsOfList(Dataset& list, bool separateExemplars = false);
