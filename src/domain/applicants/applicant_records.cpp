/*
 * Writes file states and decision dates into applications, and tells whether an application may be
 * changed here. A null file state counts as O in the SQL condition. The file state is looked for
 * in PRIHLASKA first and then in AUCHA, while decision dates go to PRIHLASKA only.
 */
#include "domain/applicants/applicant_records.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "platform/files/code_page.h"
#include "platform/security/digests.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// An appeal outlasts the archiving of its application.
static QString TableOf(const Where& application) {
  // A key found in neither table also gives AUCHA, so the caller's statement then meets no row.
  return SelectValues("PRIHLASKA", "UIDENT", application).isEmpty() ? "AUCHA" : "PRIHLASKA";
}

bool SetApplicantFileState(int applicant, int webId, const QString& state) {
  if (applicant == 0 && webId == 0) return true;
  // The applicant's key wins when both are given.
  Where where(applicant != 0 ? "UIDENT = :KEY" : "UWEBID = :KEY", { { "KEY", applicant != 0 ? applicant : webId } });
  const QString table = TableOf(where);
  where.Values["STATE"] = state;
  return UpdateRows(table, "USPIS = :STATE", where);
}

bool IsApplicantFileElsewhere(const QString& fileState) {
  if (!WorksOnApplications()) return false;
  return fileState.startsWith('K') || fileState.startsWith('U') || (fileState == "R" && !WorksForWholeInstallation());
}

QString OpenFileCondition(const QString& table) {
  // This is the exact opposite of the case in which IsApplicantFileElsewhere takes R as locked;
  // change both together.
  const bool ofRectorate = !WorksOnApplications() || WorksForWholeInstallation();
  return "nvl(" + table + "USPIS, 'O') in ('O', 'P'" + (ofRectorate ? ", 'R')" : ")");
}

void RequireOpenFile(int application) {
  if (!WorksOnApplications()) return;
  // The row is locked before its state is read, so nobody can close the file between the test and
  // the caller's writes.
  LockedRow row(TableOf({ "UIDENT = :KEY", { { "KEY", application } } }), application);
  if (IsApplicantFileElsewhere(row["USPIS"].Text())) throw Error("Přihláška je uzamčena pro úpravy.");
}

bool SetApplicantDecisionField(const ApplicantDecision& decision) {
  if (RunningProgram != 'U' || decision.Applicant == 0 || decision.Date.isNull() || decision.DocumentType.isEmpty())
    return true;
  const QString type = decision.DocumentType.toUpper();
  const QString column = type == "ROZHD" ? "UDVPRDOPLNOVACI" : type == "ROZH2" ? "UDVPRPREZKUM" : "UDROZH";
  // Without Overwrite the first date stays: a stored 2 May is not replaced by 5 May.
  const QString value = decision.Overwrite ? ":DECIDED" : "Nvl(" + column + ", :DECIDED)";
  return UpdateRows("PRIHLASKA", column + " = " + value,
                    { "UIDENT = :KEY", { { "DECIDED", decision.Date }, { "KEY", decision.Applicant } } });
}

QString MakeMailLinkHash(const QString& text) {
  const QString prefix = Settings().MailLinkHashPrefix;
  // The digest works on bytes, so the code page is part of the result: accented letters in another
  // encoding would give another hash.
  return prefix.isEmpty() ? QString() : Ripemd160Hex(ToCodePage(prefix + text + ParSaltMail, 1250));
}
