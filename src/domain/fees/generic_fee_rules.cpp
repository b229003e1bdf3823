// What the generic fee detail fills in while a fee is edited, and its buttons.
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/generic_fee_window.h"
#include "domain/fees/instalments.h"
#include "domain/fees/payment_records.h"
#include "domain/fees/reminder_states.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Runs on each change of TYP and once at the end of the constructor. Dates are filled in only
// while the record is being edited and the type is X or U. The visible boxes and the rights are
// worked out again in every case, because both depend on the type.
void TFPopEdit::FollowType() {
  if (QPop.Editing()) ForgetFormerType();
  if (QPop.Editing() && IsOtherKind()) {
    FillIn("VZNIK", Clock().date());
    for (const char* date : { "PLATNOSTOD", "PLATNOSTDO", "ASPLATNOST" }) FillIn(date, Fee("VZNIK").Value());
    // A copy gets no due date here, and CopyFee leaves SP1SPLATNOSTR out as well, so the
    // original's date is not carried over.
    if (request_.CopyOf == 0) FillIn("SP1SPLATNOSTR", Fee("VZNIK").Value());
  }
  ShowKind();
  ApplyEditRights();
}

void TFPopEdit::CheckEnabled() {
  FillDependentFields(request_.CopyOf == 0);
  // Only types beginning with X go on from here, which is narrower than IsOtherKind, where U
  // counts too.
  if (!isNew_ || !Type().startsWith('X')) return;
  SetIfEmpty("ACASTKA", Fee("CASTKA").Value());
  SetIfEmpty("ASPLATNOST", Fee("SP1SPLATNOSTR").Value());
}

void TFPopEdit::FillPrice() {
  if (FeesAcademicYear == 0) throw Error("V Harmonogramu není vyplněn rok pro POPLATKY! Není možné doplnit částku.");
  // A price key or year still being typed has to reach the record before PriceKey and FeeYear read
  // it.
  QPop.StoreTypedText();
  if (PriceKey().isEmpty()) return;
  const QString year = QString::number(FeeYear());
  const std::optional<FeePrice> price = ListedPrice(FeeYear());
  for (const char* amount : { "CASTKA", "ACASTKA" }) Fee(amount).Set(price ? SqlMoney(price->Amount) : QVariant());
  Fee("MENA").Set(price ? price->Currency : QString());
  if (!price) Fee("SP2CASTKA").Clear();
  // Without a second instalment the first takes the whole price, for example 3000 in both CASTKA
  // and SP1CASTKA. An existing split is left alone, and Kontrola refuses the save until its parts
  // add up to the new price.
  if (Fee("SP2CASTKA").IsNull()) Fee("SP1CASTKA").Set(Fee("CASTKA").Value());
  SetLetterAndPoint(price);
  SymbolQuery query = SymbolQueryOf(payer_, year, PriceKey());
  query.ReferenceNumber = StudyInfo["CJ"].Text();
  for (const auto& [column, which] :
       { std::pair("VARS", PaymentSymbol::Variable), { "SPECSYMB", PaymentSymbol::Specific } }) {
    const QString symbol = GetPaymentSymbols(query, which);
    if (symbol.isEmpty() || symbol == kNoSymbol) continue;
    const bool hadNone = Fee(column).IsNull();  // some begin with the student's number
    Fee(column).Set(symbol);
    if (hadNone) RememberFilledIn({ column });
  }
  RememberFilledIn({ "CASTKA", "ACASTKA", "MENA", "PISMENO", "BOD" });
}

// Where payment links are kept, any of the three buttons cancels the pairing of the whole fee.
// Elsewhere bZrus1 and bZrus2 only empty the payment ID of their own instalment and stop, while
// bZrusX goes on to reopen the fee.
void TFPopEdit::CancelPairing(const TComponent* button) {
  if (!AskYesNo("Opravdu zrušit spárování u této splátky/tohoto poplatku", true)) return;
  const bool keepsLinks = KeepsPaymentLinks();
  if (!keepsLinks) Fee(button == &bZrus2 ? "SP2BANID" : "SP1BANID").Clear();
  if (!keepsLinks && button != &bZrusX) return;
  if (Fee("SP1STAV").Text() != "X") {  // what is not collected stays so when its payment goes back
    TakeBackPaid();
    Fee("SP1STAV").Set("S");
  }
  Fee("SP1SPLACENO").Clear();
  if (keepsLinks) {
    for (const char* paid : { "UHRAZENO", "DUHRAZENO", "SP2SPLACENO" }) Fee(paid).Clear();
    if (Fee("SP2STAV").Text() == "Z") Fee("SP2STAV").Set("S");
    // The FISMEZI rows stay until Store deletes them, so closing without a save keeps the pairing.
    linksCancelled_ = true;
  } else {
    LXBanID.SetText({});
    pairingCleared_ = true;
  }
}

// Takes the column prefix, SP1 or SP2. A date entered marks that instalment Z, and the fee F once
// all instalments are paid. A date removed puts S or Z back to S, while any other state, such as
// X, is kept.
void TFPopEdit::FollowPaidDate(const QString& instalment) {
  Field& state = Fee(instalment + "STAV");
  if (!Fee(instalment + "SPLACENO").IsNull()) {
    state.Set("Z");
    if (!AllInstalmentsPaid()) return;
    Fee("STAV").Set("F");
    // The bank has sent a part, and the rest came another way.
    if (KeepsPaymentLinks() && OwedOf(QPop) > 0) Fee("UHRAZENO").Set(Fee("ACASTKA").Value());
    return;
  }
  if (!IsOneOf(state.Text(), "SZ")) return;
  state.Set("S");
  TakeBackPaid();
  if (!KeepsPaymentLinks()) return;
  // What was entered by hand to settle the fee goes.
  Fee("UHRAZENO").SetMoney(GetPairedSum(FeeId()));
  if (Fee("UHRAZENO").AsMoney() == 0) Fee("DUHRAZENO").Clear();
}

// When nothing was returned after all, the fee is in force again, unless it was not before.
void TFPopEdit::FollowRefundDay() {
  if (!Fee("VRVRACENO").IsNull() || Fee("STAV").Text() != "V") return;
  // A fee loaded as S, F or V becomes S if something is still owed, otherwise F. One loaded in
  // another state gets that state back.
  const bool inForce = IsOneOf(loadedState_, "SFV");
  Fee("STAV").Set(!inForce ? loadedState_ : OwedOf(QPop) > 0 ? "S" : "F");
}

void TFPopEdit::ConnectRules() {
  dsPop.OnDataChange = [this](Field* changed) {
    if (changed && changed->Name == "TYP") FollowType();
  };
  cbSpecEdit.OnClick = [this](TComponent*) { ApplyEditRights(); };
  OnLeaving({ DBvznik, DBaVznik, DBcastka, DBsplatka2, DBvrCastka, DBvrZalozena, DBvrVznik },
            [this] { CheckEnabled(); });
  OnRetyping(DBvrVraceno, [this] {
    FollowRefundDay();
    CheckEnabled();
  });
  for (TDBEdit* date : { &DBsplaceno1, &DBaSplaceno }) OnRetyping(*date, [this] { FollowPaidDate("SP1"); });
  OnRetyping(DBsplaceno2, [this] { FollowPaidDate("SP2"); });
  OnLeaving({ dbUhrazeno }, [this] {
    if (Fee("UHRAZENO").Changed() && Fee("UHRAZENO").Text() == Fee("ACASTKA").Text()) MarkPaid();
  });
  OnLeaving({ dbRok, dbRokPopceny }, [this] {
    if (!AtInstallation(Settings().InstallationC)) return;
    // Emptying the year does not overwrite a validity that is already there.
    if (Fee("ROK").IsNull() && !Fee("PLATNOSTOD").IsNull()) return;
    // An empty or unreadable year gives 0 and falls back to the faculty's current year. With 2023
    // the validity runs from 1 October 2023 to 30 September 2024.
    const int year = Fee("ROK").Text().toInt() ?: GetFacultyParams().pmAktSkr;
    FillIn("PLATNOSTOD", QDate(year, 10, 1));
    FillIn("PLATNOSTDO", QDate(year + 1, 9, 30));
  });
  bDejCenu.OnClick = [this](TComponent*) { FillPrice(); };
  BstudPop.OnClick = [this](TComponent*) {
    if (FeesAcademicYear == 0) throw Error("V Harmonogramu není vyplněn rok pro POPLATKY !");
    if (IsOtherKind()) throw Error("Pro nestudijní poplatky není tlačítko \"Dopočti\" definováno.");
    ComputeStudyFee(QString::number(FeesAcademicYear));
  };
  bNebudeVymahan.OnClick = [this](TComponent*) {
    // Both sums are asked for, since a payment may be entered in UHRAZENO without being paired.
    if (GetPairedSum(FeeId()) != 0 || Fee("UHRAZENO").AsMoney() != 0) {
      throw Error("Poplatek už je částečně uhrazen, není možné nastavit.");
    }
    MarkNotCollected();
  };
  for (TButton* cancel : { &bZrus1, &bZrus2, &bZrusX }) {
    cancel->SetHint("zrušit všechna párování toho poplatku");
    cancel->SetWidth(26);
    cancel->OnClick = [this](TComponent* sender) { CancelPairing(sender); };
  }
}
