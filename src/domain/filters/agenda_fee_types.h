// Students and applicants share the table of fees; a filter on it sees only the types of its own agenda.
#pragma once
#include "common/program_kind.h"
#include "domain/fees/fee_context.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

inline QString AgendaFeeTypes() {  // a condition in the notation of filters
  QString types = kStudyFeeTypes;
  if (WorksOnApplications()) {
    const QString others = AtInstallation(Settings().InstallationB) ? "'XNOSTRI', 'XCZVU'" : "'XNOSTRI'";
    types = "(" + kApplicantFeeTypes + " or TYP in (" + others + "))";
  }
  return types.replace('\'', '"');
}

// A role sees the fees of the studies or applications that it sees. Empty = all.
inline QString FeesOfRole() {
  const bool applicants = WorksOnApplications();
  const QString& payers = CurrentRights.UFiltr[applicants ? tbNUCHA : tbSTUD];
  if (payers.isEmpty()) return {};
  return "PIDENT in (select " + QString(applicants ? "UIDENT from NUCHA" : "SIDENT from STUD") + " where " + payers +
         ')';
}
