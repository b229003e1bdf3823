#include "domain/appeals/appeal_rules.h"

#include "common/sql/statements.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/services/records_service/document_actions.h"
#include "platform/data/dataset.h"
#include "shell/message_window.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"

static QString ResultCode(const std::function<QString(const char* column)>& value) {
  const auto is = [&](const char* column) { return value(column) == "A"; };
  if (is("UPMAVADY") || is("UPZPETVZETI")) return "S";
  if (is("UPVYSLEDEK")) return "R";
  if (is("UPVYRAZEN")) return "I";
  return is("UPZRUSENOVPR") ? "Z" : "N";
}

AppealPublication PublicationOf(Dataset& appeal) {
  const QString before = appeal["UPZVEREJNIT"].OldText(), now = appeal["UPZVEREJNIT"].Text();
  if (now != "A") return { .Withdrawn = before == "A" && now == "N", .Result = before == "A" && now == "N" ? "X" : "" };
  const QString result = ResultCode([&](const char* column) { return appeal[column].Text(); });
  const QString former = ResultCode([&](const char* column) { return appeal[column].OldText(); });
  return { .Published = before == "N",
           .Changed = before == "A" && (result != former || appeal["UPDVYSLEDEK"].Changed()),
           .Result = result,
           .Decided = appeal["UPDVYSLEDEK"].AsDay() };
}

std::optional<AppealFault> CheckAppealDecision(Dataset& appeal, bool everybodyGivesDay) {
  // After a refused save the row knows what a colleague has made of it.
  if (appeal["UPNEPLATNY"].AsFlag())
    return AppealFault{ "UPNEPLATNY", "Odvolání mezitím stornoval jiný uživatel, změny nelze uložit." };
  const bool granted = appeal["UPVYSLEDEK"].AsFlag(), published = appeal["UPZVEREJNIT"].AsFlag();
  if (appeal["UPVYRAZEN"].AsFlag()) {
    if (granted) return AppealFault{ "UPVYSLEDEK", "Odvolání je vyřazeno, nelze jej vyřídit kladně." };
    if (published && !AskYesNo("Odvolání je vyřazeno, opravdu jej chcete zveřejnit na webu", true))
      return AppealFault{ "UPZVEREJNIT" };
  }
  constexpr int kDecides = 3;
  if (appeal["UPDVYSLEDEK"].IsNull() && (granted || published) &&
      (everybodyGivesDay || CurrentRights.akUchPrezk == kDecides))
    return AppealFault{ "UPDVYSLEDEK", "Vyplňte datum rozhodnutí." };
  if (appeal["UPDVYSLEDEK"].IsNull() && published)
    return AppealFault{ "UPDVYSLEDEK", "Nejprve vyplňte datum rozhodnutí" };
  return {};
}

std::optional<AppealFault> CheckAppealReferent(Dataset& appeal) {
  const QString referent = appeal["UPREFERENT"].Text();
  const bool good =
      referent.isEmpty() ? appeal["UPDVYSLEDEK"].IsNull() : CodeExists({ .Table = "ZAM_BEZ_RC", .Code = referent });
  if (good) return {};
  return AppealFault{ "UPREFERENT", "Referent - nesprávná hodnota." };
}

void StorePublication(Dataset& appeal, const AppealPublication& publication, bool cancelsDeanDecision) {
  const QString application = appeal["UPUIDENT"].Text();
  if (cancelsDeanDecision && publication.Published && appeal["UPZRUSENOVPR"].AsFlag() &&
      !CancelUnsentDocument({ .DocType = "ROZH", .ApplicationId = application }))
    throw Abort();  // it has shown why
  if (publication.Transfers())
    TransferAppealResultToApplication({ .Application = application,
                                        .Year = appeal["UPSKR"].Text(),
                                        .Result = publication.Result,
                                        .Date = publication.Decided });
}

void HandAppealToReferent(const QString& application, const QString& referent, QStringList* errors) {
  if (referent.isEmpty()) return;
  const QString faculty =
      Value("select UFAK from UCHA_ODVOLANI where UIDENT = :ID", { { "ID", application } }).toString();
  if (faculty.isEmpty() || !IsSpslActive(faculty, true)) return;
  const QString node = Value("select o.OIDOS from ZAM z join OSOBAUZIV o on o.OIDENT = z.OIDENT where z.KOD = :CODE",
                             { { "CODE", referent } })
                           .toString();
  if (!node.isEmpty()) MoveAppealToSpslNode({ .Application = application, .Target = node, .Errors = errors });
}
