/*
 * Computes an application's admission result from its points and the limits of its field, and
 * saves it with everything that follows from it. PrepareApplicationPost fills the row and asks its
 * questions before the saving transaction; PostApplication then writes the row, the deposit and
 * the dependent records together. ChangeApplication does both on a row that it reads itself. The
 * limits are in the shared AdmissionParams, so LoadParamsOfApplication must have run for the same
 * application before they are used. Names of applicants whose result stood against the points
 * gather in shared lists and are shown later.
 */
#include "programs/applicant/record/application_before_post.h"

#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/admission_finality.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/applicants/stored_result.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/price_list.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "platform/ui/screen.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/record/applicant_reference_numbers.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// ---- the result

static Field& PartOf(Dataset& application, int part) { return application["UZK" + QString::number(part)]; }

static QueryRows PersonOf(Dataset& application) {
  return Rows("select OPRIJMENI, OJMENO, OOBC, OIDOS from OSOBA where OIDENT = :ID",
              { { "ID", application["UOIDENT"].Value() } });
}

// With `documented` both document marks are taken as fulfilled, which tells whether he would be
// admitted if only the papers were missing.
bool IsAdmitted(Dataset& application, bool documented) {
  return PodkladyDodany({ .Result = application["UVPR"].Text(),
                          .Supplementary = application["UVPRDOPLNOVACI"].Text(),
                          .Review = application["UVPRPREZKUM"].Text() },
                        documented || application["UVZDELANI"].AsFlag(),
                        documented || application["UPODKLADY"].AsFlag());
}

// Keeps a refused applicant from becoming admitted merely because his row is saved again. The
// former result is asked, not the present one: if it already admitted while a refusal exists, he
// stays out. A result that turns to admitting in this very save is not held back.
bool StaysRefused(Dataset& application) {
  const Field &supplementary = application["UVPRDOPLNOVACI"], &onAppeal = application["UVPRPREZKUM"];
  if (IsAdmittedLater(supplementary.Text(), onAppeal.Text())) return false;
  // Who was admitted another way, by a result that the office has put right, stays so.
  const bool later = IsAdmittedLater(supplementary.OldText(), onAppeal.OldText());
  // With an appeal it is enough that the refusal was made; without one it must have been sent.
  const auto refused = application["UPREZKUM"].AsFlag() ? IsRefusalMade : IsRefusalSent;
  return (later || application["UPRIJAT"].OldText() != "A") && IsAdmittingResult(application["UVPR"].OldText()) &&
         refused(application["UIDENT"].Text());
}

// From which the result is computed, besides the limits of the field.
static QStringList ResultInputs() {
  // A new column that influences the evaluation belongs here, or else a change of it goes
  // unnoticed in StandingResultOf.
  QStringList columns{ "UFID", "UZASTAVENEPRIJRIZ", "UNELZEPR", "UDOD", "UUREZ3", "UREZTXT1" };
  for (int part = 1; part <= kExamParts; ++part) columns << QString("UZK%1").arg(part) << QString("UZK%1UZN").arg(part);
  return columns;
}

static bool InputsChanged(Dataset& application) {
  return std::ranges::any_of(ResultInputs(), [&](const QString& column) {
    const Field& input = application[column];  // a mark that was never set is "N" after a save
    return DefaultIfEmpty(input.Text(), "N") != DefaultIfEmpty(input.OldText(), "N");
  });
}

static const QString kAdmittedByOrder = "uchazeč byl přijat podle pořadí";

// Ten means by the examination. Where the field has no limit, the office gives it by the order of the applicants, and
// no rule turns it down. Who has failed the examination or has not sat it is not admitted by it all the same. Returns
// what he has instead.
static QString ResultOfAdmittedByOrder(EvaluatedApplication inputs) {
  const TAdmissionParams& field = AdmissionParams;
  // The given 10 is replaced, because the evaluation would otherwise answer with the decision
  // itself and not with what the points say.
  inputs.Result = "90";
  const QString byPoints = EvaluateAdmission(inputs, field).Result;
  const bool examined = Examines(field, inputs.Citizenship);
  // A 20 always counts against him, but 21, 90 and 91 only where the field examines applicants
  // like him. So 21 without an examination stays 10, and so does a 30.
  return byPoints == "20" || (examined && QStringList{ "21", "90", "91" }.contains(byPoints)) ? byPoints : "10";
}

// Tells what the evaluation would make of a result before anyone enters it; the row itself is not
// changed. A 10 that the evaluation accepts still has to pass the test of admission by order.
QString ResultIfGiven(Dataset& application, const QString& result) {
  LoadParamsOfApplication(application);
  EvaluatedApplication inputs = InputsOf(application);
  inputs.Result = result;
  const QString given = EvaluateAdmission(inputs, AdmissionParams).Result;
  return given == "10" ? ResultOfAdmittedByOrder(inputs) : given;
}

// It was entered after the bulk admission, which would have turned him down.
static bool IsUnderLaterMinimum(Dataset& application) {
  // Relies on the parameters being loaded already. Only a 20 counts here, not a failed or missing
  // examination.
  return application["UVPR"].Text() == "10" && LimitsHoldFor(application) &&
         ResultOfAdmittedByOrder(InputsOf(application)) == "20";
}

// Unlike ResultOfAdmittedByOrder, this hands back the evaluation's answer as it is, 30 included,
// so the callers can tell a result below the limit from one that admits.
static QString ResultByPointsAlone(Dataset& application) {
  LoadParamsOfApplication(application);
  EvaluatedApplication inputs = InputsOf(application);
  inputs.Result = "90";
  return EvaluateAdmission(inputs, AdmissionParams).Result;
}

bool StaysAdmittedByOrder(Dataset& application) {
  const Field &total = application["UZK"], &result = application["UVPR"];
  // Only a total that has fallen is of interest, say from 70 to 65. With no total now, or with a
  // result that is not 10 both before and after, there is nothing to report.
  if (result.Text() != "10" || result.OldText() != "10" || total.IsNull() ||
      total.Value().toDouble() >= total.OldValue().toDouble())
    return false;
  // Asked before LimitsHoldFor because it also loads the parameters of this application.
  const QString byPoints = ResultByPointsAlone(application);
  return LimitsHoldFor(application) && byPoints != "10";
}

bool ReachesAdmittedByOrder(Dataset& application) {
  const Field& total = application["UZK"];
  // The mirror image of StaysAdmittedByOrder: the total has risen and the result is still 30.
  if (application["UVPR"].Text() != "30" || total.Value().toDouble() <= total.OldValue().toDouble() ||
      IsAdmittedLater(application["UVPRDOPLNOVACI"].Text(), application["UVPRPREZKUM"].Text()) ||
      WhyResultStands(application).isEmpty())  // else the decision will ask
    return false;
  LoadParamsOfApplication(application);
  if (!AdmissionParams.ByOrder || !LimitsHoldFor(application)) return false;
  // When the points of all were put right, the totals of some still wait for it.
  const QVariant least = Value(R"(
    select nvl(min(nvl2(UPORADI, UZK, null)), min(UZK)) from PRIHLASKA
     where UFID = :FIELD and USKR = :YEAR and nvl(UBEH, '1') = nvl(:ROUND, '1') and UVPR = '10'
       and nvl(UVPRPREPOCITAT, 'N') <> 'A')",
                               { { "FIELD", application["UFID"].Value() },
                                 { "YEAR", application["USKR"].Value() },
                                 { "ROUND", application["UBEH"].Value() } });
  // With nobody admitted there is no bar, and the answer is no. An equal total is enough.
  return !least.isNull() && least.toDouble() <= total.Value().toDouble();
}

bool HasPlaceOfFormerField(Dataset& application) {
  const Field& result = application["UVPR"];
  // He was admitted by order in the field he had before, and in the new one his points alone give
  // 30.
  return application["UFID"].Changed() && result.Text() == "10" && result.OldText() == "10" &&
         ResultByPointsAlone(application) == "30";
}

// Why the stored result stays, whatever the points say or somebody has typed. A procedure that is stopped or cannot end
// well needs no limits.
static std::optional<PreparedPost::StandingResult> StandingResultOf(Dataset& application,
                                                                    const AdmissionEvaluation& evaluation) {
  // No value returned means that the computed result may be stored. A returned one without
  // Computed means that there were no valid limits to compute with.
  const bool changed = InputsChanged(application), typed = application["UVPR"].Changed();
  const bool waits = application["UVPRPREPOCITAT"].AsFlag();  // for documents, too, which change no points
  const bool needsLimits = !application["UZASTAVENEPRIJRIZ"].AsFlag() && !application["UNELZEPR"].AsFlag();
  // A typed result is not reported as a change of points here, since nothing can be computed to
  // set against it.
  if (needsLimits && !LimitsHoldFor(application))
    return PreparedPost::StandingResult{ .Why = "parametry oboru už platí pro další přijímací řízení",
                                         .PointsChanged = changed && !typed };
  // Equality settles the matter except for 10, which the evaluation repeats from its input. It is
  // then tested against the points, but only if these have changed or the row waits for a new
  // evaluation, and not if somebody has just typed it.
  if (evaluation.Result == application["UVPR"].OldText()) {
    if (evaluation.Result != "10" || typed || !(changed || waits)) return {};
    const QString byPoints = ResultOfAdmittedByOrder(InputsOf(application));
    if (byPoints == "10") return {};
    return PreparedPost::StandingResult{ .Why = DefaultIfEmpty(WhyResultStands(application), kAdmittedByOrder),
                                         .Computed = byPoints,
                                         .PointsChanged = true };
  }
  const QString why = WhyResultStands(application);
  if (why.isEmpty()) return {};
  // A typed result counts as a change too, so FillResult puts the former one back and marks the
  // row.
  return PreparedPost::StandingResult{ .Why = why,
                                       .Computed = evaluation.Result,
                                       .PointsChanged = changed || waits || typed };
}

// As the ranking divides them: admissible, failed, undecided.
static int RankingClass(const QString& result) {
  return result == "20" || result == "21" ? 1 : result == "90" || result == "91" ? 2 : 0;
}

// A place among the others rests on the former total, and is one of the former field. Who has failed stands behind all
// others, so the place goes also when other limits change that.
static bool LosesPlace(Dataset& application) {
  // Moving from 20 to 21 keeps the place, as both are in one class; moving from 20 to 30 loses it.
  // Old and new values are compared, so this must be asked before the row is posted.
  const Field& result = application["UVPR"];
  return application["UZK"].Changed() || application["UFID"].Changed() ||
         RankingClass(result.OldText()) != RankingClass(result.Text());
}

// With `evenDecided` the question whether the old result stands is skipped, and the computed one
// is stored regardless.
static std::optional<PreparedPost::StandingResult> FillResult(Dataset& application, bool evenDecided) {
  const auto put = [](Field& field, const std::optional<double>& points) {
    field.Set(points ? QVariant(*points) : QVariant());
  };
  AdmissionEvaluation evaluation = EvaluateAdmission(InputsOf(application), AdmissionParams);
  const auto standing = evenDecided ? std::nullopt : StandingResultOf(application, evaluation);
  // The points speak for something else than the result that stands. The row then gets the new
  // totals, keeps the old result, and is marked in UVPRPREPOCITAT.
  const bool undecided = standing && standing->PointsChanged && !standing->Computed.isEmpty();
  if (undecided && application["UVPR"].Changed()) {  // a typed one is against the points, and may have no total
    application["UVPR"].Set(application["UVPR"].OldValue());
    // Evaluated again because the result is itself an input: the totals must belong to the one put
    // back, not to the one typed.
    evaluation = EvaluateAdmission(InputsOf(application), AdmissionParams);
  }
  // In the remaining case, such as limits that no longer hold, the stored points and totals are
  // left as they are.
  if (!standing || undecided) {  // a total is the sum of the points, whatever was decided on them
    for (const auto& [part, points] : evaluation.Parts) put(PartOf(application, part), points);
    put(application["UZK1KOLO"], evaluation.FirstRound);
    put(application["UZK"], evaluation.Total);
  }
  if (!standing) application["UVPR"].Set(evaluation.Result);
  application["UVPRPREPOCITAT"].Set(undecided ? "A" : "N");
  // Stands after the result has been set, since a change of its class also costs the place.
  if (LosesPlace(application)) {
    application["UPORADI"].Clear();
    application["UPORADI2"].Clear();
  }
  // Derived last, from the result just decided. The deposit, the mail mark and the matriculation
  // all go by this column.
  application["UPRIJAT"].Set(IsAdmitted(application) && !StaysRefused(application) ? "A" : "N");
  return standing;
}

// Lists the columns on which the result and the decisions around it rest. ChangeApplication calls
// it between setting the statement and running it.
void GuardResultInputs(Query& application) {
  application.GuardedColumns = { "USPIS",         "UFID",      "UVPR",      "UDROZH",         "UZASTAVENEPRIJRIZ",
                                 "UNELZEPR",      "UVZDELANI", "UPODKLADY", "UVPRDOPLNOVACI", "UVPRPREZKUM",
                                 "UPREZKUMPREDAN" };
  for (int part = 1; part <= kExamParts; ++part)
    application.GuardedColumns << QString("UZK%1").arg(part) << QString("UZK%1UZN").arg(part);
}

// ---- whose result stands

static QStringList standingResults, lostTerms;

// A command may go through many applications, each in a transaction of its own.
static void ShowStandingResults() {
  // Puts itself off while a transaction writes or the window is locked, so a command over many
  // applications ends in one message with all names and not in one for each.
  if (MainSession().InWriteTransaction() || (FUchazec && FUchazec->InputLocked())) return Later(ShowStandingResults);
  // The list is emptied before its message is shown, so that no name is shown twice.
  if (const QStringList freed = std::exchange(lostTerms, {}); !freed.isEmpty()) {
    ShowMsg(
        "Z termínu imatrikulace byli odebráni uchazeči, kteří už nejsou přijati. Doporučujeme je informovat:\r\n\r\n" +
            freed.join("\r\n"),
        { .Alignment = Align::Left, .AsMemo = true });
  }
  const QStringList named = std::exchange(standingResults, {});
  if (named.isEmpty()) return;
  ShowMsg("Výsledek přijímacího řízení se přes změnu bodů nebo parametrů oboru nezměnil:\r\n\r\n" + named.join("\r\n") +
              "\r\n\r\nMá-li být jiný, opravte ho v přihlášce.",
          { .Alignment = Align::Left, .AsMemo = true });
}

static void NameLater(QStringList& list, const QString& line) {
  // Only the first name orders the message; later ones join the list that is already waiting. The
  // test must therefore precede the append.
  if (standingResults.isEmpty() && lostTerms.isEmpty()) Later(ShowStandingResults);
  list << line;
}

static QString NameOf(Dataset& application) {
  QueryRows person = PersonOf(application);
  return person["OPRIJMENI"].Text() + " " + person["OJMENO"].Text() + " (" + application["UIDENT"].Text() + ")";
}

// Who is no longer admitted leaves his place at the matriculation to another one. That of a student is his study's.
static void FreeMatriculation(Dataset& application) {
  if (!application["USIDENT"].IsNull()) return;
  const Matriculated who{ application["UIDENT"].AsInt(), application["USKR"].Text() };
  // Where the faculty lets people matriculate without their documents, missing documents do not
  // cost the place. Whoever has no term has nothing to lose.
  if (!IsFeatureOn(Feature::MatriculationTerms) || LoadMatriculationData(who).Term.isEmpty() ||
      IsAdmitted(application, GetFacultyParams(application["UFAK"].Text()).pmImatBezPodklad))
    return;
  // An empty term takes the old one away, and the applicant is named so that the office can tell
  // him.
  SaveMatriculationTerm(who, {});
  NameLater(lostTerms, NameOf(application));
}

static void NameStandingResult(Dataset& application, const PreparedPost::StandingResult& standing) {
  // Without a computed result the line says only what stays and why.
  const QString computed = standing.Computed.isEmpty() ? QString()
                                                       : ", podle bodů by byl " + standing.Computed + " - " +
                                                             GetCodeName("VPR", standing.Computed);
  NameLater(standingResults,
            NameOf(application) + ": zůstává " + application["UVPR"].Text() + computed + " (" + standing.Why + ")");
}

// ---- the deposit that one faculty asks of those whom it admits to medicine

static const QString kDeposit = "UDEPOZIT";
// A deposit with no state at all counts as open, because nvl turns the null into a text that
// differs from 'O'.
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
  // A missing entry and a price of zero are treated alike: there is no usable price, and
  // SettleDeposit must ask.
  if (!entry || entry->Price.value_or(0) <= 0) return {};
  return PreparedPost::Deposit{ *entry->Price, entry->Currency.isEmpty() ? "CZK" : entry->Currency };
}

// The deposit was made for the field applied for at first. It may be paid, so the office decides what becomes of it.
static void NameOtherDeposit(Dataset& application) {
  // Inside a transaction no message may stop the work, so the difference is not mentioned there.
  if (!application["UOBOR"].Changed() || MainSession().InTransaction()) return;
  const auto price = PriceOfDeposit(application);
  const Money is = MoneyOf(
      Value("select max(ACASTKA) from POPLATKY where " + kOpenDeposits, { { "ID", application["UIDENT"].Value() } }));
  // The amount is only compared, nothing is corrected. Without a price there is nothing to compare
  // with.
  if (price && price->Amount != is) {
    ShowMsg("Depozit je " + MoneyText(is) + ", pro opravený obor má podle ceníku být " + MoneyText(price->Amount) +
            ".\r\nZkontrolujte ho v detailu poplatku.");
  }
}

// Decides about the deposit without touching the fees: the answer goes into the PreparedPost, and
// StoreDeposit carries it out with the saved row. UPRIJAT must already be filled, because it tells
// whether a deposit is due.
static PreparedPost SettleDeposit(Dataset& application) {
  if (!SameCode(Settings().FacultyCodeE, application["UFAK"].Text()) ||
      !CodeExists({ .Table = "POTYPX", .Code = kDeposit }))
    return {};
  const QString field = application["UOBOR"].Text();
  const bool due = application["UPRIJAT"].AsFlag() && (field == "AVSEOB" || field == "AZUBNI18");
  const bool exists =
      Value("select count(*) from POPLATKY where " + kOpenDeposits, { { "ID", application["UIDENT"].Value() } })
          .toInt() > 0;
  if (due && exists) NameOtherDeposit(application);
  // Work is left only when a deposit is due and missing, or present and no longer due. The first
  // needs no question if the price list has a price.
  if (due == exists) return {};
  if (const auto price = due ? PriceOfDeposit(application) : std::nullopt) return { .NewDeposit = price };
  // A question would hold the transaction open while the user thinks. PostApplication therefore
  // runs ChangeApplication again later, and the question comes up there.
  if (MainSession().InTransaction()) return { .AskLater = true };
  if (due) {
    if (!AskYesNo(
            "Nepovedlo se načíst potřebna data (částka, měna) z tabulky POPCENY.\r\nMám dále pokračovat s výchozí hodnotou 60000 Kč",
            true))
      return {};
    // The amount is in hundredths of a crown: 60'000'00 is the 60000 Kč named in the question.
    return { .NewDeposit = PreparedPost::Deposit{ 60'000'00, "CZK" } };
  }
  QueryRows person = PersonOf(application);
  const QVariant paid =
      Value("select sum(UHRAZENO) from POPLATKY where " + kOpenDeposits, { { "ID", application["UIDENT"].Value() } });
  const QString toReturn =
      paid.toDouble() > 0 ? "Je na ni uhrazeno " + MoneyText(MoneyOf(paid)) + ", úhradu je třeba vrátit.\r\n\r\n" : "";
  // Refusal leaves the deposit as it is and the row unchanged. The amount paid is named
  // beforehand, as it has to be returned.
  if (!AskYesNo("Pro uchazeče " + person["OPRIJMENI"].Text() + " " + person["OJMENO"].Text() +
                "\r\nexistuje depozitní platba, která nyní po editaci je již bezpředmětná.\r\n\r\n" + toReturn +
                "Přejete si ji odstranit?"))
    return {};
  // These marks are changed in the row itself, which is not yet posted, so they are saved together
  // with the cancelling.
  if (application["UPLATBA"].Text() == "A" && application["USIGNR"].Text() == "z") {
    application["UPLATBA"].Set("B");
    application["USIGNR"].Clear();
  }
  return { .CancelDeposit = true };
}

static void StoreDeposit(Dataset& application, int key, const PreparedPost& prepared) {
  if (prepared.CancelDeposit) {  // what was paid of it is free again, to be returned or to pay the next one
    for (Dataset& deposit : Rows("select ID from POPLATKY where " + kOpenDeposits, { { "ID", key } },
                                 "Nepodařilo se smazat poplatek typu DEPOZIT"))
      CancelFee(deposit["ID"].AsInt());
  }
  if (!prepared.NewDeposit) return;
  // The latest of the three decision dates applies. An invalid date sorts below any valid one, so
  // today is used only if all three are empty.
  const QDate decided = std::max(
      { application["UDROZH"].AsDay(), application["UDVPRDOPLNOVACI"].AsDay(), application["UDVPRPREZKUM"].AsDay() });
  InsertApplicantFee(application, { .Type = kDeposit,
                                    .Amount = prepared.NewDeposit->Amount,
                                    .Currency = prepared.NewDeposit->Currency,
                                    .Since = decided.isValid() ? decided : Clock().date(),
                                    .VariableSymbol = PersonOf(application)["OIDOS"].Text() });
}

// ---- the post

PreparedPost PrepareApplicationPost(Dataset& application, bool evenDecided) {
  // The order matters: the derived points must be in the row before the result is computed, and
  // the deposit depends on the UPRIJAT that the result gives. The row is changed here but not yet
  // written.
  TrimDataSetFields(application);
  LoadParamsOfApplication(application);
  if (LimitsHoldFor(application)) FillDerivedPoints(application);
  const auto standing = FillResult(application, evenDecided);
  PreparedPost prepared = SettleDeposit(application);
  prepared.Standing = standing;
  return prepared;
}

// Meant for the time between preparing and writing: the parameters are loaded afresh, and a result
// that no longer follows from them stops the save. A standing result does not come from the
// limits, so it is not compared.
void RequireSameResult(Dataset& application, const PreparedPost& prepared) {
  LoadParamsOfApplication(application);
  if (prepared.Standing || !LimitsHoldFor(application)) return;
  if (EvaluateAdmission(InputsOf(application), AdmissionParams).Result != application["UVPR"].Text())
    throw Error("Parametry oboru mezitím změnil jiný uživatel a výsledek by jim neodpovídal. Uložte přihlášku znovu.");
}

// Whether he has handed in his documents or not.
static bool IsAdmittedAfterRefusal(Dataset& application) {
  const Field &result = application["UVPR"], &supplementary = application["UVPRDOPLNOVACI"],
              &onAppeal = application["UVPRPREZKUM"];
  // One of three changes in this save is enough: the main result turns from refusing to admitting,
  // the supplementary one is newly set, or the one on appeal becomes an admitting code.
  return (IsRefusingResult(result.OldText()) && IsAdmittingResult(result.Text())) ||
         (supplementary.Changed() && supplementary.AsFlag()) || (onAppeal.Changed() && IsOneOf(onAppeal.Text(), "DPR"));
}

int PostApplication(Dataset& application, const PreparedPost& prepared) {
  DbTransaction together;
  // Taken inside the transaction, whose end releases the lock that keeps the number unique. A
  // number that the application already has is kept.
  if (AtInstallation(Settings().InstallationD) && application["UCJ"].IsNull()) {
    application["UCJ"].Set(NextInstallationReferenceNumber(application["USKR"].Text(), application["UFST"].Text(),
                                                           application["UOBOR"].Text()));
  }
  // These three compare old values with new ones, so they are worked out before Post makes the new
  // values the stored ones.
  const bool admittedAfterAll = IsAdmittedAfterRefusal(application);
  const bool appealChanges = application["UPREZKUM"].Changed() || application["UVPRPREZKUM"].Changed();
  const bool hadNoPlace = LosesPlace(application) && application["UPORADI"].OldText().isEmpty();
  application.Post();
  // Read after the post, because the records written below need the key of a saved row.
  const int key = application["UIDENT"].AsInt();
  if (hadNoPlace) {  // a colleague may have ranked the applicants by the former points since the row was read
    Change("update PRIHLASKA set UPORADI = null, UPORADI2 = null where UIDENT = :ID and UPORADI is not null",
           { { "ID", key } });
  }
  if (admittedAfterAll) ResumeAssessment(QString::number(key));
  if (appealChanges) HoldBackAppealed({ "d.UIDENT = :ID", { { "ID", key } } });
  StoreDeposit(application, key, prepared);
  SetDecisionMailFlag(application["UPRIJAT"].Text(), QString::number(key));
  if (application["UPREZKUMPREDAN"].AsFlag()) CreateAppealRecord(key);
  together.Commit();
  // Queued after the commit, so that the second run reads the stored row and is free to ask about
  // the deposit.
  if (prepared.AskLater) Later([key] { ChangeApplication(key); });
  return key;
}

void StampApplication(Dataset& application) {
  application["UKDO"].Set(CurrentLogin);
  application["UDT"].Set(GetServerDateTime());
}

// Without `change` the row is only evaluated again, for instance after other limits were set, and
// keeps its last editor and time. False means that there is no such application or that its file
// is kept elsewhere.
bool ChangeApplication(int key, const std::function<void(Dataset& application)>& change) {
  Query application;
  application.SetSql("select * from PRIHLASKA where UIDENT = :ID", { { "ID", key } });
  GuardResultInputs(application);
  RunQuery(application);
  if (application.Empty() || IsApplicantFileElsewhere(application["USPIS"].Text())) return false;
  application.Edit();
  // Whatever throws from here on, the row does not stay in editing.
  const auto giveUp = qScopeGuard([&] { application.Cancel(); });
  if (change) {
    // The caller's change comes first, so that the evaluation already sees it.
    change(application);
    StampApplication(application);
  }
  const PreparedPost prepared = PrepareApplicationPost(application);
  // These questions also need the old values and are therefore asked before the post, although the
  // answers are used only after the commit.
  const bool byOrder = !prepared.Standing && StaysAdmittedByOrder(application);
  const bool reachesAdmitted = !prepared.Standing && ReachesAdmittedByOrder(application);
  const bool underMinimum = !change && !prepared.Standing && IsUnderLaterMinimum(application);
  const bool losesAdmission = application["UPRIJAT"].OldText() == "A" && !application["UPRIJAT"].AsFlag();
  DbTransaction together;
  PostApplication(application, prepared);
  // Belongs to the transaction of the post, so a place is not given up for an applicant whose save
  // has failed.
  if (losesAdmission) FreeMatriculation(application);
  together.Commit();
  // After a mere new evaluation a standing result is named whenever the points give another one;
  // after a change, only if that change touched the points.
  if (prepared.Standing && (prepared.Standing->PointsChanged || (!change && !prepared.Standing->Computed.isEmpty())))
    NameStandingResult(application, *prepared.Standing);
  // At most one of these lines is added. The later minimum goes first, as it alone can name the
  // result that the points would give.
  if (underMinimum)
    NameStandingResult(application, { .Why = kAdmittedByOrder, .Computed = "20" });
  else if (byOrder)
    NameStandingResult(application, { .Why = kAdmittedByOrder });
  else if (reachesAdmitted)
    NameStandingResult(application, { .Why = "má teď aspoň tolik bodů jako někdo z přijatých podle pořadí" });
  return true;
}
