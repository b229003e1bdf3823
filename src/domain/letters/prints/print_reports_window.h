// The window "Tiskové sestavy": it prints labels, decisions on appeals or a table over the rows of an opened query.
// A caller that knows the output already has the run made without the window.
#pragma once
#include "domain/documents/output/letter_finishing.h"

class Dataset;

enum class ReportType { AddressLabels = 0, IdentLabels = 1, Appeal = 5, InadmissibleAppeal = 6, Table = 7 };

enum class ReportOutput {
  Window,    // the user chooses, and prints on the printer
  Preview,   // that of an appeal is a PDF with a watermark
  Pdf,       // decisions: each is stored as the document ROZHOD of its application
  Document,  // for the word processor
};

struct BulkPrint {        // kept by a caller that makes many runs in a row
  QString Messages = {};  // of the last run, in place of message windows
  LetterRunAnswers Answers = {};
};

struct ReportPrint {
  Dataset& Rows;  // see labels.h, table_report.h and appeal_decision.h for their columns
  ReportType Type = ReportType::AddressLabels;
  QString Faculty = {};
  ReportOutput Output = ReportOutput::Window;
  QStringList TableTitles = {};

  // Decisions
  bool SignPdf = false;  // with the token
  bool EvenPages = false;
  QString Attachment = {};         // a PDF that follows the decision
  bool SeparateExemplars = false;  // the copy and the original become two documents of one delivery
  bool PrintReferentName = true;
  QString RefRef = {}, RefDek = {}, RefZas = {};  // who signs, for the delivery
  BulkPrint* Bulk = nullptr;
};
// True when a record was printed or stored. Without the window, rows and exemplars are those chosen in it last.
bool PrepareLabelPrint(const ReportPrint& print);
