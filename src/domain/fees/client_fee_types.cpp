// What the type of a fee means in the university's fee detail: which boxes are shown, who may change what, and which
// dates are filled in.
#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "domain/fees/bulk_fee_run.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/instalments.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"

bool TFPopEditVQ::IsOtherKind() { return IsOneOf(Type(), "XUW") && !IsXSAMO(); }

bool TFPopEditVQ::IsForWholeYear(int year) {
  PriceQuery query = PriceQueryOf(payer_, QString::number(year), Type());
  query.Faculty = Fee("FAKULTA").IsNull() ? CurrentFaculty : Fee("FAKULTA").Text();
  const auto entry = Type().startsWith('X') ? FindCommonPriceListEntry(query) : FindPriceListEntry(query);
  return entry && entry->Period == "R";
}

// A fee that the price list has by the year lasts for the academic year: in January for the one that runs, from July on
// for the one to come. Who pays by the price list of a former year, mostly that of his admission, pays for this one. A
// fee for longer or further study has a yearly price, too, and a period of its own.
QDate TFPopEditVQ::ValidityDate(bool start, const QDate& proposed) {
  if (Type().startsWith('S')) return proposed;
  const bool ofStudy = Type().startsWith('X') && !WorksOnApplications();
  const QDate from = start ? QDate() : Fee("PLATNOSTOD").AsDay();  // what begins in autumn ends with that academic year
  const QDate day = ofStudy ? (from.month() > 6 ? from : Fee("VZNIK").AsDay()).addMonths(-6) : proposed;
  const int listed = Fee("ROKPOPCENY").Text().toInt();
  const int year = Fee("ROK").Text().toInt() ?: std::max(listed, day.year());
  if (!IsForWholeYear(listed ?: year)) return proposed;
  const FeePeriod period = NaplnPlatnosti({}, CurrentFaculty, "R", year, 0);
  return start ? period.From : period.Until;
}

// What lasts for the academic year to come costs what it does then, also before the calendar has that year for the
// fees.
int TFPopEditVQ::PriceYear() {
  const QDate from = Fee("PLATNOSTOD").AsDay();
  const bool known = !Fee("ROKPOPCENY").IsNull() || !Fee("ROK").IsNull() || WorksOnApplications();
  return !known && Type().startsWith('X') && from.month() > 6 && IsForWholeYear(from.year()) ? from.year() : FeeYear();
}

void TFPopEditVQ::OfferTypes() {
  const bool restricted = IsFeatureOn(Feature::FeeTypeChoice) && isNew_;
  lcbTyp.SetVisible(restricted);
  CBtyp.SetVisible(!restricted);
  if (!restricted) return;
  Where offered = "NEPLATNOST is null and KOD = 'XKONSOL'";
  if (!onlyConsolidation_) {
    const QString family =
        WorksOnApplications() ? "(KOD like 'U%' or KOD = 'XNOSTRI')" : "(KOD like 'X%' and KOD <> 'XNOSTRI')";
    offered = FeeTypesFor(StudyInfo);
    offered.Text += " and NEPLATNOST is null and " + family;
  }
  OpenList(qPopOmez, "select KOD, NAZEV from POTYPX", offered, "NAZEV", {});
  lcbTyp.SetList(&dsPopOmez, "KOD", "NAZEV");
}

void TFPopEditVQ::FillDatesOfType() {
  SetIfEmpty("VZNIK", Clock().date());
  const QDate origin = Fee("VZNIK").AsDay();
  const int year = Fee("ROK").Text().toInt() ?: Clock().date().year();
  const auto proposed = [&](int month, int day) { return Type().startsWith('X') ? QDate(year, month, day) : origin; };
  if (Fee("PLATNOSTOD").IsNull()) {
    Fee("PLATNOSTOD").Set(ValidityDate(true, proposed(1, 1)));
    RememberFilledIn({ "PLATNOSTOD" });
  }
  if (Fee("PLATNOSTDO").IsNull()) {
    Fee("PLATNOSTDO").Set(ValidityDate(false, proposed(12, 31)));
    RememberFilledIn({ "PLATNOSTDO" });
  }
  const bool admission = AtUniversity() && Type().startsWith("UPRIZ");
  QDate due = admission ? DueDate() : proposed(10, 31);
  // Nobody can be late before he is charged, nor pays for the running year only when it is over.
  const QDate end = Fee("PLATNOSTDO").AsDay();
  if (due < origin || (Type().startsWith('X') && end >= origin && due > end)) due = origin.addDays(kDaysToPay);
  if (Type() != "XNOSTRI" && (isNew_ || Fee("SP1SPLATNOSTR").IsNull())) {
    Fee("SP1SPLATNOSTR").Set(due);
    RememberFilledIn({ "SP1SPLATNOSTR" });
  }
  if (isNew_ || Fee("ASPLATNOST").IsNull()) Fee("ASPLATNOST").Set(admission ? due : origin);
}

void TFPopEditVQ::FollowType() {
  const bool other = IsOtherKind();
  SetVisible({ pOstatni, LACastkaKc, eACastkaKc }, other);
  gbPrvni.SetVisible(!other);
  tsDruhaInstance.SetTabVisible(!other);
  if (QPop.Editing()) {
    ForgetFormerType();
    if (IsOtherOrXSAMO()) {
      FillDatesOfType();
    } else if (isNew_) {
      for (const char* date : { "VZNIK", "PLATNOSTOD", "PLATNOSTDO", "SP1SPLATNOSTR" }) Fee(date).Clear();
    }
    if (isNew_ && Type() == "XKONSOL" && Fee("CASTKA").IsNull()) {
      Fee("CASTKA").Set(0);
      RememberFilledIn({ "CASTKA" });
    }
    if (isNew_ && IsXSAMO() && IsSpslActive()) Fee("CISJED").Clear();
  }
  ApplyEditRights();
}

// Another year has its own period, due date and price.
void TFPopEditVQ::FollowYear() {
  if (!isNew_ || !QPop.Editing() || !IsOtherOrXSAMO()) return;
  const bool priced =
      filledIn_.contains("MENA");  // then it has its symbols from there, too, whatever the amount is now
  QVariantMap typed;
  for (const auto& [column, value] : std::exchange(filledIn_, {}).asKeyValueRange()) {
    if (!Fee(column).IsNull() && Fee(column).Value() != value) typed[column] = Fee(column).Value();
    Fee(column).Clear();
  }
  FollowType();
  if (priced) FillPrice();
  for (const auto& [column, value] : typed.asKeyValueRange()) Fee(column).Set(value);
}

// Later lines overrule earlier ones.
void TFPopEditVQ::AssignTags() {
  const ComponentList delivery = { DBtisk1, DBrozhOdes1, DBrozhDoru1, cbbJakDoruceno, dbedtDUredniDeska };
  const ComponentList payment = { dbUhrazeno, dbDUhrazeno,  DBsplaceno1, DBevidovano1,
                                  DBvyzvaCJ1, DBvyzvaOdes1, DBvyzvaDoru1 };
  const ComponentList symbols = { DBcisjed, DBvars, DBspecsymb };
  const bool numberedByService = IsXSAMO() && IsSpslActive();
  const int own = WorksOnApplications() ? kFacultyOnly : kUniversityOnly;
  SetTags({ mPoznamka1, mPoznamka2, dbedtPISMENO, dbedtBod, dbOrigRozhKde, dbPredanoPravnikum, rgSemestr, DBxVznik,
            DBxPlatnostod, DBxPlatnostdo, dbedtxPISMENO, dbedtxBOD, DBaSplaceno, DBaSplatnostr1, bXDejCastku, CBxMena,
            cbXSpStav1, cbXSpTyp1 },
          kAnybody);
  SetTags({ cbSpTyp1, cbOR042007 }, kNobody);
  SetTags({ btnVlozCJ, DBcb306, DbDPODATELNA, DbDDORUCENI, cbSpStav1, dbACastka, dbASplatnost }, kUniversityOnly);
  SetTags({ cbStav, DBneplatna }, own);
  SetTags({ dbRok, dbRokPopceny }, kFacultyOnly);
  SetTags({ CBtyp, lcbTyp }, isNew_ && !onlyConsolidation_ ? kAnybody : kNobody);
  SetTags(delivery, IsXSAMO() ? kAnybody : kUniversityOnly);
  SetTags(payment, IsOtherKind() ? kAnybody : kFacultyOnly);
  SetTags(symbols, IsOtherOrXSAMO() || isNew_ ? kAnybody : kUniversityOnly);
  SetTags({ dbDVykonovatelnost, dbDNabytiPravniMoci }, IsXSAMO() ? kNobody : kAnybody);
  SetTags({ DBxCastka }, isNew_ ? kAnybody : kNobody);
  SetTags({ dbedtDDORUCENI, dbedtDPODATELNA }, isNew_ ? kNobody : kAnybody);
  SetTags({ dbDRozhodnuti, eRozCastka, eRozSplatnost, cbbJakDorucenoPrezkum, dbedtDUredniDeskaPrezkum },
          IsXSAMO() && !isNew_ && Fee("CASTKA").AsMoney() != 0 ? kAnybody : kNobody);
  SetTags({ DBvznik, DBplatnostod, DBplatnostdo, DBrozhodnuti, DBcastka, cbMena, DBsplatnostr1, DBzadostdo1,
            DBodpoveddo1, bDopoctiOd, bDopoctiDo, bDejCenu },
          isNew_ || cbSpecEdit.Checked() ? kAnybody : kNobody);
  if (IsOtherKind()) SetTags({ cbSpStav1 }, kAnybody);
  if (IsOtherOrXSAMO()) {
    SetTags({ dbASplatnost }, kNobody);
    SetTags({ dbACastka }, kAnybody);
  }
  if (isNew_) SetTags({ dbACastka }, kNobody);
  if (numberedByService) SetTags({ DBcisjed }, kUniversityOnly);
  if (numberedByService || WorksOnApplications()) SetTags({ btnVlozCJ }, kNobody);
  if (onlyConsolidation_ && !isNew_) {
    SetTags({ cbMena, CBxMena, DBcastka, DBxCastka, bXDejCastku }, holdsConsolidated_ ? kNobody : kAnybody);
  }
  if (InstalmentsAreOn() && !isNew_) {  // the payments come from the instalments
    SetTags({ dbUhrazeno, DBsplaceno1, dbDUhrazeno, cbSpStav1, DBaSplaceno, cbXSpStav1 }, kNobody);
  }
  if (!CurrentRights.MayWrite(tbPOPLATKY)) SetTags({ cbStav, cbSpStav1 }, kNobody);
}

void TFPopEditVQ::ApplyEditRights() {
  AssignTags();
  for (TComponent* control : Components) {
    if (control->Tag != 0) SetWritable(*control, mayEdit_ && MayChange(control->Tag));
  }
  FollowState();
  ShowCommands();
}

// The amount to pay is the generated one until somebody decides on another.
void TFPopEditVQ::FollowGeneratedAmount() {
  const bool decided = MoneyOf(Fee("ACASTKA").OldValue()) != MoneyOf(Fee("CASTKA").OldValue());
  if (isNew_ || (!IsXSAMO() && !decided && Fee("CASTKA").Changed())) Fee("ACASTKA").Set(Fee("CASTKA").Value());
}

void TFPopEditVQ::CheckEnabled() {
  FillDependentFields(true);
  if (!Type().startsWith('X')) return;
  FollowGeneratedAmount();
  Fee("SP1CASTKA").Set(Fee("ACASTKA").Value());
  if (Fee("SP1SPLATNOSTR").IsNull()) return;
  if (isNew_) Fee("ASPLATNOST").Set(Fee("SP1SPLATNOSTR").Value());
  Fee("SP1SPLATNOST").Set(Fee("SP1SPLATNOSTR").Value());
}

// The checks of the save have seen to the period and the real due date.
void TFPopEditVQ::FillBeforePost() {
  SetIfEmpty("ACASTKA", Fee("CASTKA").Value());
  if (!IsOtherOrXSAMO()) return;
  SetIfEmpty("SP1SPLATNOST", AtUniversity() && Type().startsWith("UPRIZ") ? DueDate() : Fee("VZNIK").AsDay());
  SetIfEmpty("ASPLATNOST", Fee("SP1SPLATNOSTR").Value());
  for (const char* flag : { "PREDANOPRAVNIKUM", "NASPLATKY" }) SetIfEmpty(flag, "N");
}
