#include "programs/applicant/record/application_before_post.h"

#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/admission_result.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/fees/price_list.h"
#include "platform/house.h"
#include "platform/ui/screen.h"
#include "programs/applicant/admission/admission_evaluation.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/record/applicant_reference_numbers.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// ---- the result

static Field& PartOf(Dataset& application, int part) { return application["UZK" + QString::number(part)]; }

static QueryRows PersonOf(Dataset& application) {
  return Rows("select OPRIJMENI, OJMENO, OOBC from OSOBA where OIDENT = :ID",
              { { "ID", application["UOIDENT"].Value() } });
}

static EvaluatedApplication InputsOf(Dataset& application) {
  const auto text = [&](const char* column) { return application[column].Text(); };
  EvaluatedApplication inputs{ .Faculty = text("UFAK"),
                               .Kind = text("UDRUH"),
                               .Form = text("UFST"),
                               .Result = text("UVPR"),
                               .Stopped = application["UZASTAVENEPRIJRIZ"].AsFlag(),
                               .CannotBeAdmitted = application["UNELZEPR"].AsFlag(),
                               .Documented = application["UVZDELANI"].AsFlag() && application["UPODKLADY"].AsFlag(),
                               .Decided = !application["UDROZH"].IsNull(),
                               .Additional = text("UDOD"),
                               .Reserve3 = text("UUREZ3"),
                               .ChosenSubject = text("UREZTXT1"),
                               .CodedParts = Feature22429 };
  if (AdmissionParams.CountJ > 0) inputs.Citizenship = PersonOf(application)["OOBC"].Text();  // nothing else needs it
  for (int part = 1; part <= kExamParts; ++part) {
    if (const Field& points = PartOf(application, part); !points.IsNull()) inputs.Points.Set(part, points.AsNumber());
    inputs.Recognised.Set(part, application[QString("UZK%1UZN").arg(part)].AsFlag());
  }
  return inputs;
}

bool IsAdmitted(Dataset& application, bool documented) {
  return PodkladyDodany({ .Result = application["UVPR"].Text(),
                          .Supplementary = application["UVPRDOPLNOVACI"].Text(),
                          .Review = application["UVPRPREZKUM"].Text() },
                        documented || application["UVZDELANI"].AsFlag(),
                        documented || application["UPODKLADY"].AsFlag());
}

static void FillResult(Dataset& application) {
  const auto put = [](Field& field, const std::optional<double>& points) {
    field.Set(points ? QVariant(*points) : QVariant());
  };
  const AdmissionEvaluation evaluation = EvaluateAdmission(InputsOf(application), AdmissionParams);
  for (const auto& [part, points] : evaluation.Parts) put(PartOf(application, part), points);
  put(application["UZK1KOLO"], evaluation.FirstRound);
  put(application["UZK"], evaluation.Total);
  application["UVPR"].Set(evaluation.Result);
  application["UVPRPREPOCITAT"].Set("N");
  application["UPRIJAT"].Set(IsAdmitted(application) ? "A" : "N");
}

void GuardResultInputs(Query& application) {
  application.GuardedColumns = { "USPIS",    "UFID",      "UVPR",      "UDROZH",         "UZASTAVENEPRIJRIZ",
                                 "UNELZEPR", "UVZDELANI", "UPODKLADY", "UVPRDOPLNOVACI", "UVPRPREZKUM" };
  for (int part = 1; part <= kExamParts; ++part)
    application.GuardedColumns << QString("UZK%1").arg(part) << QString("UZK%1UZN").arg(part);
}

// ---- the deposit that one faculty asks of those whom it admits to medicine

static const QString kDeposit = "UDEPOZIT";
static const QString kOpenDeposits = "PIDENT = :ID and TYP = 'UDEPOZIT' and nvl(STAV, '-') <> 'O'";

static std::optional<PreparedPost::Deposit> PriceOfDeposit(Dataset& application) {
  const auto text = [&](const char* column) { return application[column].Text(); };
  const std::optional<PriceListEntry> entry = FindPriceListEntry({ .Faculty = text("UFAK"),
                                                                   .Year = text("USKR"),
                                                                   .FeeType = kDeposit,
                                                                   .Kind = text("UDRUH"),
                                                                   .Form = text("UFST"),
                                                                   .Programme = text("USTUPR"),
                                                                   .Field = text("UOBOR"),
                                                                   .Institute = text("UUSTAV"),
                                                                   .Language = text("UVYJAZYK"),
                                                                   .Cid = text("UCZV"),
                                                                   .Currency = "CZK" });
  if (!entry || entry->Price.value_or(0) <= 0) return {};
  return PreparedPost::Deposit{ *entry->Price, entry->Currency.isEmpty() ? "CZK" : entry->Currency };
}

static PreparedPost SettleDeposit(Dataset& application) {
  if (!SameCode(Settings().FacultyCodeE, application["UFAK"].Text()) ||
      !CodeExists({ .Table = "POTYPX", .Code = kDeposit }))
    return {};
  const QString field = application["UOBOR"].Text();
  const bool due = application["UPRIJAT"].AsFlag() && (field == "AVSEOB" || field == "AZUBNI18");
  const bool exists =
      Value("select count(*) from POPLATKY where " + kOpenDeposits, { { "ID", application["UIDENT"].Value() } })
          .toInt() > 0;
  if (due == exists) return {};
  if (const auto price = due ? PriceOfDeposit(application) : std::nullopt) return { .NewDeposit = price };
  if (MainSession().InWriteTransaction()) return { .AskLater = true };
  if (due) {
    if (!AskYesNo(
            "Nepovedlo se načíst potřebna data (částka, měna) z tabulky POPCENY.\r\nMám dále pokračovat s výchozí hodnotou 60000 Kč",
            true))
      return {};
    return { .NewDeposit = PreparedPost::Deposit{ 60'000'00, "CZK" } };
  }
  QueryRows person = PersonOf(application);
  if (!AskYesNo(
          "Pro uchazeče " + person["OPRIJMENI"].Text() + " " + person["OJMENO"].Text() +
          "\r\nexistuje depozitní platba, která nyní po editaci je již bezpředmětná.\r\n\r\nPřejete si ji odstranit?"))
    return {};
  if (application["UPLATBA"].Text() == "A" && application["USIGNR"].Text() == "z") {
    application["UPLATBA"].Set("B");
    application["USIGNR"].Clear();
  }
  return { .CancelDeposit = true };
}

static void StoreDeposit(Dataset& application, int key, const PreparedPost& prepared) {
  if (prepared.CancelDeposit) {
    Change("update POPLATKY set STAV = 'O' where " + kOpenDeposits, { { "ID", key } },
           "Nepodařilo se smazat poplatek typu DEPOZIT");
  }
  if (!prepared.NewDeposit) return;
  const QDate decided = std::max(
      { application["UDROZH"].AsDay(), application["UDVPRDOPLNOVACI"].AsDay(), application["UDVPRPREZKUM"].AsDay() });
  InsertApplicantFee(application, { .Type = kDeposit,
                                    .Amount = prepared.NewDeposit->Amount,
                                    .Currency = prepared.NewDeposit->Currency,
                                    .Since = decided.isValid() ? decided : Clock().date() });
}

// ---- the post

PreparedPost PrepareApplicationPost(Dataset& application) {
  TrimDataSetFields(application);
  LoadParamsOfApplication(application);
  FillDerivedPoints(application);
  FillResult(application);
  return SettleDeposit(application);
}

int PostApplication(Dataset& application, const PreparedPost& prepared) {
  DbTransaction together;
  if (AtInstallation(Settings().InstallationD) && application["UCJ"].IsNull()) {
    application["UCJ"].Set(NextInstallationReferenceNumber(application["USKR"].Text(), application["UFST"].Text(),
                                                           application["UOBOR"].Text()));
  }
  application.Post();
  const int key = application["UIDENT"].AsInt();
  StoreDeposit(application, key, prepared);
  SetDecisionMailFlag(application["UPRIJAT"].Text(), QString::number(key));
  if (application["UPREZKUMPREDAN"].AsFlag()) CreateAppealRecord(key);
  together.Commit();
  if (prepared.AskLater) Later([key] { ChangeApplication(key); });
  return key;
}

void StampApplication(Dataset& application) {
  application["UKDO"].Set(CurrentLogin);
  application["UDT"].Set(GetServerDateTime());
}

bool ChangeApplication(int key, const std::function<void(Dataset& application)>& change) {
  Query application;
  application.SetSql("select * from PRIHLASKA where UIDENT = :ID", { { "ID", key } });
  GuardResultInputs(application);
  RunQuery(application);
  if (application.Empty() || IsApplicantFileElsewhere(application["USPIS"].Text())) return false;
  application.Edit();
  const auto giveUp = qScopeGuard([&] { application.Cancel(); });
  if (change) {
    change(application);
    StampApplication(application);
  }
  PostApplication(application, PrepareApplicationPost(application));
  return true;
}
