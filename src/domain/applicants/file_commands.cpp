/*
 * Runs a command over applicants' files, for one row or the whole list, and gathers one report for
 * the user. ForApplicantFiles reads each row afresh before the step and turns an Error into a
 * report line, so one applicant's failure does not stop the others. Which applicants keep a file
 * at all is answered by the two functions on study types, which steps can ask.
 */
#include "domain/applicants/file_commands.h"

#include "common/sql/statements.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/faculty_parameters.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

bool KeepsApplicantFile(Dataset& row, int* fromYear) {
  const FileQuestion question{ row["UDRUH"].Text().left(1), row["USKR"].Text().toInt(), row["UIDENT"].Text() };
  return IsSpisRequired(question, fromYear) == 1;
}

QString StudyTypesWithFile() {
  QString types = GetFacultyParams().pmSpisCZV ? "89BCDMNOPRU" : "BCDMNR";
  const QVariant courses = Value("select SPIS_DS_MICROC from UCHADUPLICITY where FAKULTA = :FACULTY and DRUH = 'C'",
                                 { { "FACULTY", CurrentFaculty } });
  // A missing row, null and 0 all read as 0, and C is dropped.
  if (courses.toInt() == 0) types.remove('C');
  // Splitting by an empty text gives single letters with an empty piece at each end, which
  // SkipEmptyParts removes.
  return types.split("", Qt::SkipEmptyParts).join(", ");
}

QString ApplicantLine(Dataset& row, const QString& text, const QString& between) {
  return row["UIDENT"].Text() + " - " + PersonNameOf(&row) + between + text;
}

QStringList ForApplicantFiles(Dataset& list, bool allRows, const QString& caption, const FileStep& step) {
  QStringList report;
  if (!list.Active() || list.Empty()) return report;
  const auto take = [&](Dataset& listed) {
    try {  // the list may be older than what a colleague has made of the file
      QueryRows now = Rows("select * from UCHA_ODVOLANI where UIDENT = :ID", { { "ID", listed["UIDENT"].Value() } });
      if (now.Empty()) throw Error("Přihláška už neexistuje");
      step(now, report);
    } catch (const Error& error) {
      // The line is made from the listed row, since the fresh one may not exist.
      report << ApplicantLine(listed, error.Text);
    }
  };
  if (!allRows) {
    take(list);
    return report;
  }
  TFPokrok::The().StartAtOnce(caption);
  const WalkEnd end = WalkInProgressWindow(list, { .InTransaction = false }, take);
  report << end.Faults;
  if (end.Why != WalkEnd::Finished) report << "Zpracování bylo přerušeno.";
  return report;
}

void ShowFilesReport(const QString& caption, const QStringList& report) {
  ShowMsg(caption + "\r\n\r\n" + (report.isEmpty() ? "Akce ukončena" : report.join("\r\n")), { .AsMemo = true });
}
