/*
 * Turns the settings of a scholarship type, kept in the code list TSTIP and in DSTIP2TSTIP, into a
 * condition on accounts and a default reason.
 */
#include "domain/fees/scholarship_accounts.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_metadata.h"
#include "shell/organisation_settings.h"

QString AdjustFeeAccountCode(const QString& faculty, const QString& code) {
  if (!AtInstallation(Settings().InstallationB) || !code.startsWith("fff/")) return code;
  const QString number = ValueOfCode(Settings().AccountingNumbersB, faculty);
  // Only the three letters are replaced and the slash stays: with the number 541, "fff/12" becomes
  // "541/12"; a faculty without a number gives "xxx/12".
  return (number.isEmpty() ? "xxx" : number) + code.mid(3);
}

Where MakeScholarshipAccountFilter(const QString& scholarshipType, const QString& faculty) {
  const QString account = AdjustFeeAccountCode(faculty, GetCodeListColumn("TSTIP", scholarshipType, "DISPONENT"));
  const QString filter = PrepareSql(GetCodeListColumn("TSTIP", scholarshipType, "FISKJ_FILTR"));
  if (account.isEmpty()) return filter.isEmpty() ? Where() : Where("(" + filter + ")");
  // The type's own filter widens the single account with "or", so the outer brackets are needed
  // once the condition is joined to others with "and".
  return { "(KOD = :ACCOUNT" + (filter.isEmpty() ? "" : " or " + filter) + ")", { { "ACCOUNT", account } } };
}

QString GetDefaultScholarshipReason(const QString& scholarshipType) {
  if (scholarshipType.isEmpty()) return {};
  Query query;
  query.SetSql("select min(DUVOD) FIRST_REASON, max(DUVOD) LAST_REASON from DSTIP2TSTIP where TYP = :TYPE");
  query.Params["TYPE"].Value = scholarshipType;
  if (!ExecQuery(query, { .Caption = "Nelze zjistit defaultní důvod přiznání stipendia" })) return {};
  const QString reason = query["FIRST_REASON"].Text();
  // min and max agree only when there is one distinct reason; both skip nulls, so a row without a
  // reason does not spoil the match.
  return reason == query["LAST_REASON"].Text() ? reason : QString();
}
