/*
 * Tells whether an admission is final for the decision that a document code stands for. The end of
 * the code chooses which result is asked: the supplementary one, that of the review, or the main
 * one, which also depends on the admission itself or the deadline for documents.
 */
#include "domain/applicants/admission_finality.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"

bool IsBeforeDeadlineForDocuments(const AdmissionResult& result) {
  const QDate own =
      Value("select " + DeadlineForDocuments(":ID") + " from DUAL", { { "ID", result.Application } }).toDate();
  // The application's own deadline goes before that of the faculty. On the day of the deadline
  // itself the answer is already no.
  return Clock().date() < (own.isValid() ? own : GetFacultyParams(result.Faculty).uchDPodklady);
}

bool IsAdmissionFinal(const AdmissionResult& result, const QString& documentCode) {
  if (documentCode.endsWith('D')) return result.Supplementary == "A";
  if (documentCode.endsWith('2')) return result.Review == "D";
  if (!IsInStarList(result.Result, "*10*40*50*71*79*89*")) return false;
  return result.Admitted == "A" || IsBeforeDeadlineForDocuments(result);
}

bool IsAdmissionFinal(const QString& applicant, const QString& documentCode) {
  if (applicant.isEmpty()) return false;
  // The first table that holds the applicant decides. A failed query counts as not final, like an
  // unknown applicant.
  for (const char* table : { "PRIHLASKA", "AUCHA" }) {
    Query query;
    query.SetSql(
        QString("select UFAK, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM, UPRIJAT from %1 where UIDENT = :ID").arg(table));
    query.Params["ID"].Value = applicant;
    if (!OpenQuery(query)) return false;
    if (query.Empty()) continue;
    const auto text = [&](const char* column) { return query[column].Text(); };
    return IsAdmissionFinal(AdmissionResult{ text("UFAK"), text("UVPR"), text("UVPRDOPLNOVACI"), text("UVPRPREZKUM"),
                                             text("UPRIJAT"), applicant },
                            documentCode);
  }
  return false;
}
