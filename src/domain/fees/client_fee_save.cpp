// "OK" of the university's fee detail: the checks, and the one transaction that stores the fee with its consolidation,
// the rector's decision and the periods of study.
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/instalments.h"
#include "domain/validation/checked_item.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/safe_save.h"

void TFPopEditVQ::FillAmounts() {
  if (Fee("ACASTKA").AsMoney() == Fee("UHRAZENO").AsMoney()) SetIfEmpty("SP1SPLACENO", Fee("DUHRAZENO").Value());
  if (isNew_) {
    Fee("ACASTKA").Set(Fee("CASTKA").Value());  // nobody can type it yet
    if (Fee("STAV").Text() == "F" && AllInstalmentsPaid()) SetIfEmpty("UHRAZENO", Fee("CASTKA").Value());
  }
  if (!IsOtherOrXSAMO()) return SetIfEmpty("ASPLATNOST", Fee("SP1SPLATNOSTR").Value());
  if (!IsXSAMO() && !FeesOfApplicants()) Fee("ACASTKA").Set(Fee("CASTKA").Value());
  Fee("SP1CASTKA").Set(Fee("ACASTKA").Value());
  Fee("ASPLATNOST").Set(Fee("SP1SPLATNOSTR").Value());
  ApplySecondInstance();
}

QStringList TFPopEditVQ::Kontrola() {
  QStringList faults = MissingItems(true);
  const Money first = Fee("CASTKA").AsMoney();
  const Money final = Fee("ACASTKA").AsMoney();
  const bool consolidation = onlyConsolidation_ || Type() == "XKONSOL";
  const bool undated = Fee("DUHRAZENO").IsNull() || Fee("SP1SPLACENO").IsNull();
  if (IsXSAMO() && first != final && Fee("DZMENYCASTKY").IsNull()) faults << "Chybí datum změny částky.";
  if (final != 0 && final == Fee("UHRAZENO").AsMoney() && undated && !consolidation) {
    faults << "Chybí Datum posl. platby a/nebo Splaceno";
  }
  if (consolidation && Fee("CISJED").Text().trimmed().isEmpty())
    faults << "Pro konsolidovaný poplatek chybí číslo jednací";
  if (final > first) faults << "Aktuální částka je vyšší, než výchozí částka";
  return faults;
}

// Above the limit of the payer's faculty, nobody enters a payment by hand.
bool TFPopEditVQ::ExceedsPaymentLimit() {
  const TParamsF& faculty = GetFacultyParams(payer_.fak);
  const Money limit = ReadMoney(faculty.pmMaxUhrada).value_or(-1);
  const bool asGenerated = isNew_ || (IsOtherKind() && !FeesOfApplicants());  // the save makes them equal
  const Money amount = asGenerated ? Fee("CASTKA").AsMoney() : FinalAmount();
  return limit >= 0 && (!faculty.pmMaxUhrSD || Type().startsWith('S')) && amount > limit;
}

bool TFPopEditVQ::CheckTypeAndLimit() {
  TControl& chooser = lcbTyp.Visible() ? lcbTyp : CBtyp;
  if (!BelongsToProgram()) return RefuseForeignType(chooser);
  if (isNew_ && !IsOtherOrXSAMO())
    return Refuse({ chooser }, "Nemáte právo zadávat poplatky typu: " + GetCodeName("POTYPX", Type()));
  const bool edited = Fee("UHRAZENO").Changed() || Fee("DUHRAZENO").Changed() || Fee("SP1SPLACENO").Changed();
  const bool paid = Fee("UHRAZENO").AsMoney() != 0 || !Fee("DUHRAZENO").IsNull() || !Fee("SP1SPLACENO").IsNull();
  if (!edited || !paid || InstalmentsAreOn() || !ExceedsPaymentLimit()) return true;
  return Refuse({ dbUhrazeno }, "Nemáte právo vyplňovat hrazení poplatku pro takto vysoký poplatek.");
}

bool TFPopEditVQ::Check() {
  if (!CheckConsolidation() || !CheckSecondInstance() || !CheckTypeAndLimit()) return false;
  FillAmounts();
  OpenInstalments();
  if (const Money difference = InstalmentsShortBy(Fee("ACASTKA").AsMoney())) {
    ShowMsg("Součet splátek není roven celkové částce! Rozdíl je " + MoneyText(difference));
    return false;
  }
  if (const QStringList faults = Kontrola(); !faults.isEmpty()) return !ShowMsg(faults.join("\r\n"));
  if (loadedState_ == "F" && Fee("STAV").Text() != "F" && HasPairedPayments(FeeId())) {
    ShowMsg("POZOR! Měníte stav vyřízeného poplatku, který má záznam o spárování s platbou v tabulce FISMEZI.");
  }
  FillBeforePost();
  return true;
}

void TFPopEditVQ::MarkApplication() {
  const bool settled = Fee("STAV").Text() == "F";
  const Money paid = Fee("UHRAZENO").AsMoney();
  const bool admission =
      FeesOfApplicants() && (Type() == "UPRIZ" || Type() == "UPRIZP") && GetFacultyParams(payer_.fak).uchPoplatkyPR;
  if (!admission || (loadedState_ == "F" && !AtUniversity()) || (!settled && paid < 0)) return;
  Change("update PRIHLASKA set UPLATBA = :FLAG, UDT = sysdate, UKDO = :WHO where UFAK = :FAK and UIDENT = :PAYER",
         { { "FLAG", settled    ? "A"
                     : paid > 0 ? "C"
                                : "N" },
           { "WHO", CurrentLogin },
           { "FAK", CurrentFaculty },
           { "PAYER", payer_.sid } },
         "Chyba při úpravě UPLATBA.");
}

bool TFPopEditVQ::Save() {
  const int chosen = cbbKonsol.ItemIndex();
  const auto store = [this](QStringList& notes) {
    if (!isNew_) LockedFee(FeeId());  // before the consolidation fee, as all who move money do
    Consolidate(notes);
    PostFee();
    StoreSecondInstance();
    MarkApplication();
  };
  if (!SaveRecord(QPop,
                  { .Check = [this] { return Check(); }, .Store = store, .Failure = "Data se nepodařilo uložit..." })) {
    cbbKonsol.SetItemIndex(chosen);
    return false;
  }
  if (QPrezk1.Editing()) QPrezk1.Cancel();
  return true;
}
