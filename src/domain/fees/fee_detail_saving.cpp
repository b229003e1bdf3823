// What the window of a fee checks and stores.
#include "domain/fees/fee_detail_window.h"

#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/reminder_states.h"
#include "domain/fees/stored_study_periods.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/checked_item.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// What was paid, sent, delivered, published or voided. In January a day of December is typed without its year, and
// would be that of the next one. Only fees that were marked as paid in bulk have a later day, that on which they are
// due.
QStringList FeeDetailWindow::DaysInFuture() {
  static const std::array days{ "NEPLATNA",     "DUHRAZENO",   "SP1SPLACENO",  "SP2SPLACENO",  "SP1EVIDOVANO",
                                "SP2EVIDOVANO", "VRVRACENO",   "SP1VYZVAODES", "SP1VYZVADORU", "SP2VYZVAODES",
                                "SP2VYZVADORU", "SP1ROZHODES", "SP1ROZHDORU",  "DUREDNIDESKA", "DUREDNIDESKAPREZKUM" };
  QStringList faults;
  for (const char* column : days) {
    const QDate day = Fee(column).AsDay();
    const auto known = [&](const char* other) { return Fee(other).OldValue().toDate() == day; };
    if (day > Clock().date() && std::ranges::none_of(days, known))
      faults << Fee(column).Label + ": datum nemůže být v budoucnosti";
  }
  return faults;
}

QStringList FeeDetailWindow::MissingItems(bool finalAmount) {
  QStringList faults = DaysInFuture();
  const auto require = [&](const char* column, const char* text, bool needed = true) {
    if (needed && Fee(column).IsNull()) faults << text;
  };
  const bool second = !Fee("SP2CASTKA").IsNull();
  if (Fee("CASTKA").AsMoney() < 0 || Fee("ACASTKA").AsMoney() < 0) faults << "Výše poplatku nemůže být záporná";
  require("CASTKA", "Chybí celková výše poplatku");
  require("ACASTKA", "Chybí aktuální celková výše poplatku", finalAmount);
  require("MENA", "Chybí měna poplatku");
  require("TYP", "Chybí typ poplatku");
  require("SP1CASTKA", "Chybí výše první splátky");
  require("SP1SPLATNOSTR", "Chybí datum splatnosti");
  require("VZNIK", "Chybí datum vzniku");
  require("PLATNOSTOD", "Chybí datum platnosti od");
  require("PLATNOSTDO", "Chybí datum platnosti do");
  // In January the autumn that a period began in is typed without its year.
  const bool periodTyped = Fee("PLATNOSTOD").Changed() || Fee("PLATNOSTDO").Changed();
  if (periodTyped && !Fee("PLATNOSTDO").IsNull() && Fee("PLATNOSTDO").AsDay() < Fee("PLATNOSTOD").AsDay())
    faults << "Období poplatku končí dříve, než začíná";
  require("NEPLATNA", "Chybí datum zrušení nebo zneplatnění. (stavu)", IsOneOf(Fee("STAV").Text(), "NX"));
  require("SP2TYP", "Chybí typ druhé splátky.", second);
  require("SP2STAV", "Chybí stav druhé splátky.", second);
  const bool refund = !Fee("VRCASTKA").IsNull();
  for (Field* column : QPop.Fields()) {
    if ((!second && column->Name.startsWith("SP2")) || (!refund && column->Name.startsWith("VR"))) column->Clear();
  }
  return faults;
}

bool FeeDetailWindow::RefuseForeignType(TControl& chooser) {
  if (Type().isEmpty()) return RefuseEmpty({ chooser, "typ poplatku" });
  return Refuse({ chooser },
                "Poplatek typu: " + GetCodeName("POTYPX", Type()) + " nelze v tomto programu založit/upravit.");
}

// In an old fee the window may fill in what it lacked.
bool FeeDetailWindow::IsTyped(const char* column) {
  const Field& field = Fee(column);
  const bool filledIn =
      isNew_ ? field.Value() == filledIn_.value(column) : field.Text() == untouched_.value(field.Index());
  return field.Changed() && !filledIn;
}

// Of the days on which it is due, one that somebody has typed.
QDate FeeDetailWindow::TypedDueDate() {
  for (const char* column : { "SP1SPLATNOSTR", "SP2SPLATNOSTR", "ASPLATNOST" }) {
    const bool follows =
        QLatin1String(column) == "ASPLATNOST" && (isNew_ || Fee(column).Value() == Fee("SP1SPLATNOSTR").Value());
    if (!follows && IsTyped(column)) return Fee(column).AsDay();
  }
  return {};
}

// These days may come yet, but hardly in more than half a year: in January one of December is typed without its year.
// And the year of the fee is easily taken for that of the calendar then; its period is that of next autumn.
bool FeeDetailWindow::AcceptsComingDays() {
  const QDate from = Fee("PLATNOSTOD").AsDay();
  if (isNew_ && IsFarAhead(from) &&
      !AskYesNo("Poplatek je až na období od " + DateToText(from) + ". Je to v pořádku", true))
    return false;
  // In autumn the coming spring is typed without its year.
  if (IsTyped("PLATNOSTDO") && !AcceptsDeadline(Fee("PLATNOSTDO").Label, Fee("PLATNOSTDO").AsDay())) return false;
  if (!AcceptsDeadline("Splatnost", TypedDueDate())) return false;
  return std::ranges::all_of(std::array{ "VZNIK", "ROZHODNUTI", "DNABYTIPRAVNIMOCI", "DVYKONAVATELNOST" },
                             [&](const char* column) {
                               const Field& day = Fee(column);
                               return !day.Changed() || AcceptsComingDay(day.Label, day.AsDay());
                             });
}

// What the participant of a course pays as its applicant is not listed with his study.
static QString ChargedAsApplicant(Dataset& fee) {
  QueryRows had =
      Rows(R"(
    select VZNIK, ACASTKA, MENA from POPLATKY
     where VYROZUMENI = 'U' and TYP = :TYPE and STAV in ('S', 'F') and nvl(SP1STAV, 'S') <> 'X' and VRCASTKA is null
       and (ROK = :OF_YEAR or ROK is null or :OF_YEAR is null)
       and PIDENT in (select UIDENT from PRIHLASKA where USIDENT = :STUDY
                      union all select UIDENT from AUCHA where USIDENT = :STUDY)
     order by VZNIK desc, ID desc)",
           { { "TYPE", fee["TYP"].Value() }, { "OF_YEAR", fee["ROK"].Value() }, { "STUDY", fee["PIDENT"].Value() } });
  return had.Empty() ? QString()
                     : "vznikl " + DateToText(had["VZNIK"].AsDay()) + " (" + MoneyText(had["ACASTKA"].AsMoney()) + " " +
                           had["MENA"].Text() + ")";
}

// Since the window was opened.
static bool HasStudyEnded(const TStudP& student) {
  const QVariant state = Value("select SSTAV from STUDIUM where SIDENT = :STUDY", { { "STUDY", student.sid } });
  return IsEnded(state.toString()) && !IsEnded(student.stav);
}

int FeeDetailWindow::NewestFee() {
  return Value(R"(
    select max(ID) from POPLATKY
     where PIDENT = :PAYER and TYP = :TYPE and STAV in ('S', 'F') and decode(VYROZUMENI, 'U', 'U', 'S') = :PROGRAM)",
               { { "PAYER", payer_.sid }, { "TYPE", Type() }, { "PROGRAM", WorksOnApplications() ? "U" : "S" } })
      .toInt();
}

bool FeeDetailWindow::MayChargeAgain() {
  if (isNew_ && !WorksOnApplications() && HasStudyEnded(payer_) &&
      !AskYesNo("Student mezitím absolvoval či zanechal. Opravdu mu chcete založit nový poplatek", true))
    return false;
  const QString asApplicant = isNew_ && !WorksOnApplications() ? ChargedAsApplicant(QPop) : QString();
  if (!asApplicant.isEmpty() &&
      !AskYesNo("Student už má tento poplatek u své přihlášky, " + asApplicant + ".\r\nOpravdu má platit i tento",
                true))
    return false;
  const bool wasInForce = !isNew_ && IsOneOf(loadedState_, "SF") && loadedFamily_ == 'S';
  if (wasInForce && !Fee("PLATNOSTOD").Changed() && !Fee("PLATNOSTDO").Changed()) return true;
  const QString days = ChargedAlready(QPop);
  const int newest = isNew_ ? NewestFee() : 0;
  const QString had = !days.isEmpty()     ? "Student už má platný poplatek za studium na období " + days
                      : newest > seenFee_ ? "Poplatek tohoto typu mezitím založil jiný uživatel"
                                          : QString();
  if (!had.isEmpty() && !AskYesNo(had + ".\r\nOpravdu má platit i tento", true)) return false;
  seenFee_ = std::max(seenFee_, newest);
  return true;
}

void FeeDetailWindow::PostFee() {
  if (isNew_) {
    LockedPayer(payer_.sid);
    if (NewestFee() > seenFee_) throw Error("Poplatek tohoto typu mezitím založil jiný uživatel.");
  }
  const QDateTime now = GetServerDateTime();
  const bool changed = std::ranges::any_of(QPop.Fields(), &Field::Changed);
  const bool becomesStudyFee = Type().startsWith('S') && (isNew_ || loadedFamily_ != 'S');
  if (changed) {
    Fee("DKDO").Set(CurrentLogin);
    Fee("DDT").Set(now);
  }
  for (const QString instalment : { "SP1", "SP2" })
    Fee(instalment + "STAVPOV").Set(GetInstalmentReminderState(QPop, instalment));
  const bool paid = Fee("STAV").Changed() && Fee("STAV").Text() == "Z";  // the word alone pays nothing
  if (paid) Fee("STAV").Set(loadedState_ == "F" ? "F" : "S");
  if (loadedState_ == "N" && IsOneOf(Fee("STAV").Text(), "SF") && Fee("VRVRACENO").IsNull()) {
    for (const QString& column : NoRefund().keys()) Fee(column).Clear();
  }
  TrimDataSetFields(QPop);
  for (const char* symbol :
       { "VARS", "SPECSYMB" }) {  // on paper in groups; the bank's have no blanks, and are compared
    if (Fee(symbol).Changed()) Fee(symbol).Set(Fee(symbol).Text().remove(' '));
  }
  QPop.Post();
  if (const QString state = Fee("STAV").Text(); !isNew_ && state != loadedState_) {
    if (state == "O") {
      RequireMayCancel(QPop);
      CancelFee(FeeId());
    }
    if (IsOneOf(state, "NXV") && HoldsConsolidated(FeeId()))
      throw Error("Poplatek obsahuje konsolidované poplatky. Nejprve je z něj vyjměte.");
  }
  if (paid) MarkFeesPaid({ FeeId() });
  if (!becomesStudyFee) return;
  const TStudP study = payer_.LastSimsDate.isValid() ? payer_ : StudyForArchive(payer_.sid);
  if (study.LastSimsDate.isValid()) ulozArchiv(study, FeeId(), now);  // a study that has not begun has no periods
}

// The states follow what is paid. Says so when the clerk has chosen another one.
void FeeDetailWindow::Balance(const QString& chosenState, const FeeTerms& before, QStringList& notes) {
  FollowTerms(FeeId(), before, notes);
  QueryRows fee = LockedFee(FeeId());
  const QString state = fee["STAV"].Text(), payment = Fee("SP1STAV").Text();
  const bool asChosen = state == chosenState && (payment.isEmpty() || payment == fee["SP1STAV"].Text());
  if (asChosen || !IsOneOf(chosenState, "SF")) return;
  if (state == "F" && loadedState_ == "F") {
    notes
        << "Poplatek je celý uhrazen, a proto zůstal vyřízený. Otevře se, až když se zruší párování jeho plateb nebo ručně zapsaná úhrada.";
  } else if (state == "S") {
    notes
        << "Poplatek není celý uhrazen, a proto zůstal otevřený. Nemá-li být vymáhán, označte ho tlačítkem \"Nebude vymáhán\".";
  }
}

void FeeDetailWindow::MarkApplication() {
  const bool decides = WorksOnApplications() && PaysForApplication(Type(), payer_.fak);
  const QString state = decides ? PaymentWithoutFee(Type(), payer_.sid) : QString();
  if (state.isEmpty()) return;
  // Money that is taken back says nothing of one that is let off.
  Change(R"(
    update PRIHLASKA set UPLATBA = :FLAG, UDT = sysdate, UKDO = :WHO
     where UIDENT = :PAYER and (:FLAG = 'A' or nvl(UPLATBA, 'N') in ('A', 'C', 'N')))",
         { { "FLAG", state }, { "WHO", CurrentLogin }, { "PAYER", payer_.sid } }, "Chyba při úpravě UPLATBA.");
}

QString FeeDetailWindow::PaymentOfApplication() {
  return WorksOnApplications() ? AdmissionPaymentOf(payer_.sid) : QString();
}
