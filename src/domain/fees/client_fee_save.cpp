// "OK" of the university's fee detail: the checks, and the one transaction that stores the fee with its consolidation,
// the rector's decision and the periods of study.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/instalments.h"
#include "domain/validation/checked_item.h"
#include "domain/validation/value_checks.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/safe_save.h"

// Derives amounts and dates from each other before Kontrola judges them. The order counts: the
// generated amount comes first, the second decision may override it, and the payment dates are
// settled on the final amount.
void TFPopEditVQ::FillAmounts() {
  if (isNew_) {
    Fee("ACASTKA").Set(Fee("CASTKA").Value());  // nobody can type it yet
    if (Fee("STAV").Text() == "F" && AllInstalmentsPaid()) SetIfEmpty("UHRAZENO", Fee("CASTKA").Value());
  }
  if (IsOtherOrXSAMO()) {
    if (!WorksOnApplications()) FollowGeneratedAmount();
    Fee("SP1CASTKA").Set(Fee("ACASTKA").Value());
    // On an existing fee the due date follows only when SP1SPLATNOSTR was changed now, so a date
    // put off by a decision survives later saves.
    if (isNew_ || Fee("SP1SPLATNOSTR").Changed()) Fee("ASPLATNOST").Set(Fee("SP1SPLATNOSTR").Value());
    ApplySecondInstance();
  }
  SetIfEmpty("ASPLATNOST", Fee("SP1SPLATNOSTR").Value());
  // The date of the change is set when the amount was changed now or the date is missing. A later
  // save with the same reduced amount keeps the first date.
  if (IsXSAMO() && Fee("ACASTKA").AsMoney() != Fee("CASTKA").AsMoney() &&
      (Fee("ACASTKA").Changed() || Fee("DZMENYCASTKY").IsNull())) {
    Fee("DZMENYCASTKY").Set(GetServerDateTime());
  }
  // The payment dates go when the paid sum has just become 0 or when there is nothing to pay
  // either. An old fee with 0 paid and an amount left keeps its dates.
  if (Fee("UHRAZENO").AsMoney() == 0 && (Fee("UHRAZENO").Changed() || Fee("ACASTKA").AsMoney() == 0)) {
    for (const char* day : { "DUHRAZENO", "SP1SPLACENO", "SP2SPLACENO" }) Fee(day).Clear();
  }
  if (Fee("ACASTKA").AsMoney() == Fee("UHRAZENO").AsMoney()) SetIfEmpty("SP1SPLACENO", Fee("DUHRAZENO").Value());
  if (loadedState_ == "F") SetIfEmpty("DUHRAZENO", Fee("SP1SPLACENO").Value());  // some were marked as paid in bulk
}

// Expects FillAmounts to have run, so it reports only what could not be filled in. All faults are
// collected and shown together.
QStringList TFPopEditVQ::Kontrola() {
  QStringList faults = MissingItems(true);
  const Money first = Fee("CASTKA").AsMoney();
  const Money final = Fee("ACASTKA").AsMoney();
  const bool consolidation = onlyConsolidation_ || Type() == "XKONSOL";
  const bool undated = Fee("DUHRAZENO").IsNull() || Fee("SP1SPLACENO").IsNull();
  if (IsXSAMO() && first != final && Fee("DZMENYCASTKY").IsNull()) faults << "Chybí datum změny částky.";
  // A fully paid fee needs both dates. An amount of 0 equals a paid sum of 0 without any payment,
  // hence the exception.
  if (final != 0 && final == Fee("UHRAZENO").AsMoney() && undated && !consolidation) {
    faults << "Chybí Datum posl. platby a/nebo Splaceno";
  }
  if (consolidation && Fee("CISJED").Text().trimmed().isEmpty())
    faults << "Pro konsolidovaný poplatek chybí číslo jednací";
  // A review may have decided on more; that locks nobody out.
  const bool retyped = Fee("ACASTKA").Changed() || Fee("CASTKA").Changed();
  if (final > first && retyped) faults << "Aktuální částka je vyšší, než výchozí částka";
  return faults;
}

// Above the limit of the payer's faculty, nobody enters a payment by hand.
bool TFPopEditVQ::ExceedsPaymentLimit() {
  const TParamsF& faculty = GetFacultyParams(payer_.fak);
  // A missing or unreadable limit becomes -1 and means no limit, while 0 is a real limit that any
  // positive amount exceeds.
  const Money limit = ReadMoney(faculty.pmMaxUhrada).value_or(-1);
  const bool asGenerated = isNew_ || (IsOtherKind() && !WorksOnApplications());  // the save makes them equal
  const Money amount = asGenerated ? Fee("CASTKA").AsMoney() : FinalAmount();
  // With pmMaxUhrSD set, the limit concerns only types beginning with S. An amount equal to the
  // limit is still allowed: for 10000 it begins above 10000.
  return limit >= 0 && (!faculty.pmMaxUhrSD || Type().startsWith('S')) && amount > limit;
}

bool TFPopEditVQ::CheckTypeAndLimit() {
  TControl& chooser = lcbTyp.Visible() ? lcbTyp : CBtyp;
  if (!MayBePaidHere(Type())) return RefuseForeignType(chooser);
  if (isNew_ && !MayBegin(Type()))
    return Refuse({ chooser }, "Nemáte právo zadávat poplatky typu: " + GetCodeName("POTYPX", Type()));
  const bool edited = Fee("UHRAZENO").Changed() || Fee("DUHRAZENO").Changed() || Fee("SP1SPLACENO").Changed();
  const bool paid = Fee("UHRAZENO").AsMoney() != 0 || !Fee("DUHRAZENO").IsNull() || !Fee("SP1SPLACENO").IsNull();
  // Only a payment edited now and not emptied is stopped. Removing one passes, and so does a fee
  // whose payment was entered earlier and left alone.
  if (!edited || !paid || InstalmentsAreOn() || !ExceedsPaymentLimit()) return true;
  return Refuse({ dbUhrazeno }, "Nemáte právo vyplňovat hrazení poplatku pro takto vysoký poplatek.");
}

// What payments are paired with the fee stays paid until their pairing is undone.
bool TFPopEditVQ::CheckPaidSum() {
  // The pairing is looked up only if the paid sum was changed. With 800 paired, 500 is refused and
  // 800 passes. A negative sum counts as 0, so it passes only when nothing is paired.
  const Money paired = Fee("UHRAZENO").Changed() ? GetPairedSum(FeeId()) : 0;
  return paired <= std::max<Money>(Fee("UHRAZENO").AsMoney(), 0) ||
         Refuse({ dbUhrazeno }, "S poplatkem jsou spárovány platby ve výši " + MoneyText(paired) +
                                    ". Méně uhrazeno být nemůže, nejdříve zrušte jejich párování.");
}

// A fee with three digits of its year would be missing in every list of that year.
bool TFPopEditVQ::CheckYears() {
  constexpr int kFirst = 1990, kLast = 9999;
  // An unchanged year is not checked, so an old fee with an odd one can still be saved.
  return (!Fee("ROK").Changed() || CheckIntRange({ dbRok, "rok poplatku" }, kFirst, kLast)) &&
         (!Fee("ROKPOPCENY").Changed() || CheckIntRange({ dbRokPopceny, "rok ceníku" }, kFirst, kLast));
}

bool TFPopEditVQ::Check() {
  if (!CheckYears()) return false;
  // These come before FillAmounts, which copies the typed decision into the fee and relies on its
  // amount and due date being readable.
  if (!CheckConsolidation() || !CheckSecondInstance() || !CheckTypeAndLimit() || !CheckPaidSum()) return false;
  FillAmounts();
  // The list is read again so that the sum is compared with the present instalments, not with
  // those from the opening of the window.
  OpenInstalments();
  if (const Money difference = InstalmentsShortBy(Fee("ACASTKA").AsMoney())) {
    ShowMsg("Součet splátek není roven celkové částce! Rozdíl je " + MoneyText(difference));
    return false;
  }
  if (const QStringList faults = Kontrola(); !faults.isEmpty()) {
    if (Fee("CASTKA").IsNull()) LeadTo(IsOtherKind() ? DBxCastka : DBcastka);
    return !ShowMsg(faults.join("\r\n"));
  }
  if (!AcceptsComingDays() || !MayChargeAgain()) return false;
  // This only warns and the save goes on, unlike the tests above it.
  if (loadedState_ == "F" && Fee("STAV").Text() != "F" && HasPairedPayments(FeeId())) {
    ShowMsg("POZOR! Měníte stav vyřízeného poplatku, který má záznam o spárování s platbou v tabulce FISMEZI.");
  }
  // The last values are filled in only after everything that can refuse the save has passed.
  FillBeforePost();
  FollowCollection();
  return true;
}

// Decides whether Save has to balance the fee. A new fee always counts.
bool TFPopEditVQ::ChangesMoney() {
  return isNew_ ||
         std::ranges::any_of(std::array{ "ACASTKA", "ASPLATNOST", "UHRAZENO", "STAV", "SP1STAV", "SP1SPLACENO" },
                             [this](const char* column) { return Fee(column).Changed(); });
}

bool TFPopEditVQ::Save() {
  const int chosen = cbbKonsol.ItemIndex();
  const auto store = [this](QStringList& notes) {
    if (!isNew_) LockedFee(FeeId());  // before the consolidation fee, as all who move money do
    const QString paymentBefore = PaymentOfApplication();
    Consolidate(notes);
    // Asked after Consolidate, which may still change the fee, and before PostFee, after which the
    // fields would no longer show as changed.
    const bool money = ChangesMoney();
    const QString state = Fee("STAV").Text();
    // The terms before the save come from the old values, so they must be taken before the post. A
    // new fee has none and uses its present ones.
    const FeeTerms before =
        isNew_ ? TermsOf(QPop) : FeeTerms{ MoneyOf(Fee("ACASTKA").OldValue()), Fee("ASPLATNOST").OldValue().toDate() };
    PostFee();
    // Follows the post of the fee, so the review is written for a fee that is already stored.
    StoreSecondInstance(notes);
    // Without a change of money the instalments and the payment of the application stay as they
    // are.
    if (!money) return;
    Balance(state, before, notes);
    if (PaymentOfApplication() != paymentBefore) MarkApplication();
  };
  if (!SaveRecord(QPop,
                  { .Check = [this] { return Check(); }, .Store = store, .Failure = "Data se nepodařilo uložit..." })) {
    // A failed save may have moved the choice of consolidation, so the user's own choice is put
    // back for the next attempt.
    cbbKonsol.SetItemIndex(chosen);
    return false;
  }
  // StoreSecondInstance has already written the values, so the row is dropped. Otherwise the next
  // OpenLatestReview would take them for unsaved typing and not read the review again.
  if (QPrezk1.Editing()) QPrezk1.Cancel();
  return true;
}
