#include "domain/fees/fee_letters.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/instalments.h"
#include "domain/fees/pairing_payers.h"
#include "domain/fees/payment_records.h"
#include "domain/fees/reminder_states.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"

void IssueFeeDecisions(const std::vector<int>& fees, bool wholeList) {
  constexpr size_t kLongestList = 1000;  // of values that one IN takes
  QStringList lists;
  for (size_t at = 0; at < fees.size(); ++at) {
    at % kLongestList == 0 ? lists.append(QString()) : void(lists.last() += ", ");
    lists.last() += QString::number(fees[at]);
  }
  QueryRows rows = Rows(QString(R"(
    select s.*, %1FAK FAK, p.*, (select count(*) from POPREZKUM where POPID = p.ID) POC_PR,
           (select max(DROZHODNUTI) from POPREZKUM where POPID = p.ID) MAX_DR
      from POPLATKY p join %2 s on %1IDENT = PIDENT
     where p.ID in (%3)
     order by %1PRIJMENI, %1JMENO, PLATNOSTOD, p.ID)")
                            .arg(PayerColumn(""), PayerTable(), lists.join(") or p.ID in (")));
  HromadnePIS({ .Code = "ROZP", .List = &rows, .WholeList = wholeList });
}

QString WhyNoFeeCall(Dataset& fee) {
  const QString state = fee["STAV"].Text();
  if (state == "F" || OwedOf(fee) <= 0) return "Poplatek je uhrazen, není k čemu vyzývat.";
  return state == "S" ? QString()
                      : "Poplatek je ve stavu " + Quoted(GetCodeName("POSTAV", state)) + ", není k čemu vyzývat.";
}

// The decision makes its fee due 15 days after it comes into legal force, which it does 15 days after its delivery.
static QDate DueByDecision(Dataset& fee, Dataset& decision) {
  const QDate inForce = std::max(fee["DNABYTIPRAVNIMOCI"].AsDay(), decision["DATUMPRAVNIMOCI"].AsDay());
  if (inForce.isValid()) return inForce.addDays(15);
  for (const Field* known : { &fee["SP1ROZHDORU"], &decision["DATUMDORUCENI"], &decision["DATUMODESLANI"] })
    if (!known->IsNull()) return known->AsDay().addDays(30);
  return {};
}

// Of a decision that was sent again the delivered dispatch counts.
static QueryRows DecisionOn(Dataset& fee) {
  return Rows("select d.CJ, " + DayOfLeaving("d") + " DATUMODESLANI, d.DATUMDORUCENI, d.DATUMNEDORUCENI, " +
                  DayOfLegalForce("d") + " DATUMPRAVNIMOCI, case when " + NotCancelled("d") + R"( then 'A' end PLATNE
      from DORUCOVANI d
     where d.POPLATEKID = :FEE and d.TYPSOUBORU = 'ROZP'
     order by PLATNE nulls last, d.DATUMDORUCENI nulls last, nvl2(d.DATUMNEDORUCENI, 1, 0), d.DATUMODESLANI nulls last,
              d.ID desc)",
              { { "FEE", fee["ID"].Value() } });
}

static bool WasDelivered(Dataset& fee, Dataset& decision) {
  return !decision["DATUMDORUCENI"].IsNull() || !decision["DATUMPRAVNIMOCI"].IsNull() || !fee["SP1ROZHDORU"].IsNull() ||
         !fee["DNABYTIPRAVNIMOCI"].IsNull();
}

// The fee's own day was counted when it was made, often weeks before the decision on it was delivered.
static QDate DueDateInCall(Dataset& fee, Dataset& decision) {
  const QDate due = DueByDecision(fee, decision), ofFee = OpenDueDateOf(fee);
  const bool known = decision["PLATNE"].AsFlag() && WasDelivered(fee, decision) && due < Clock().date();
  return known ? std::max(due, ofFee) : ofFee;
}

// An appeal that came in time may be entered after the decision was marked as in legal force. A day of delivery before
// the appeal is mistyped. Taken over, it would keep the corrected one out.
void PutOffLegalForce(int fee, const QDate& appealed, const QDate& delivered) {
  if (!delivered.isValid())
    Change("update DORUCOVANI d set PRAVNIMOC = 'N' where POPLATEKID = :FEE and PRAVNIMOC = 'A' and " +
               AwaitsAnswerOfRector("d"),
           { { "FEE", fee } });
  if (!appealed.isValid() || !delivered.isValid() || delivered < appealed) return;
  Change(R"(
    update DORUCOVANI d set DATUMPRAVNIMOCI = :DELIVERED
     where POPLATEKID = :FEE and TYPSOUBORU = 'ROZP' and :APPEALED between DATUMODESLANI and )" +
             DayOfLegalForce("d"),
         { { "FEE", fee }, { "APPEALED", appealed }, { "DELIVERED", delivered } });
}

bool HoldsOfFee(int fee, const QString& condition) {
  return !Value("select 1 from POPLATKY p join STUDIUM r on r.SIDENT = p.PIDENT where p.ID = :FEE and " + condition,
                { { "FEE", fee } })
              .isNull();
}

// ---- what speaks against a call to pay: a sentence without its full stop, or nothing

// The call says that the fee was assessed by a decision, which may still wait for its dispatch, have come back or been
// cancelled, and when it was due. A paper one leaves without a record there, but its days may have been entered at the
// fee.
static QString DoubtOfDecision(Dataset& fee, Dataset& decision) {
  if (decision.Empty()) return {};
  const bool valid = decision["PLATNE"].AsFlag();
  const bool left = !decision["DATUMODESLANI"].IsNull() || !fee["SP1ROZHODES"].IsNull() ||
                    !fee["SP1ROZHDORU"].IsNull() || !fee["DNABYTIPRAVNIMOCI"].IsNull();
  const QDate due = DueByDecision(fee, decision), stated = DueDateInCall(fee, decision);
  const QString which = "Rozhodnutí o tomto poplatku " + decision["CJ"].Text();
  if (!valid) return which + " je stornované";
  if (!left) return which + " ještě nebylo odesláno";
  if (!WasDelivered(fee, decision) && !decision["DATUMNEDORUCENI"].IsNull()) return which + " se vrátilo nedoručené";
  if (due <= stated) return {};
  return which + " určilo splatnost na 15. den od právní moci, tedy nejdříve na " + DateToText(due) + ". Výzva uvede " +
         DateToText(stated) + " podle detailu poplatku";
}

QString WhyReviewComesFirst(int fee, const QDateTime& since) {
  QueryRows review =
      Rows(R"(
    select DPODATELNA, DROZHODNUTI, ROZREKTORA, DT,
           (select max(d.ID) from DORUCOVANI d where d.POPLATEKID = :FEE and )" +
               AwaitsAnswerOfRector("d") + " and not " + InLegalForce("d") + " and " + NotCancelled("d") +
               R"() AWAITED,
           (select max(d.ID) from DORUCOVANI d where d.POPLATEKID = :FEE and d.TYPSOUBORU = 'ROZP'
               and trunc(d.DATUMPRAVNIMOCI) = trunc(r.DDORUCENI) and )" +
               NotCancelled("d") + R"() PUT_OFF
      from POPREZKUM r where POPID = :FEE and nvl(NEOPRAVNENA, 'N') <> 'A' order by ID desc)",
           { { "FEE", fee } });
  const QString result = review["ROZREKTORA"].Text();
  const bool decided = !review["DROZHODNUTI"].IsNull() || !result.isEmpty(), letOff = IsOneOf(result, "PZ");
  const bool awaited = !review["AWAITED"].IsNull(), putOff = since.isValid() && !review["PUT_OFF"].IsNull();
  if (review.Empty() || (decided && !letOff && !awaited && !putOff) ||
      (since.isValid() && review["DT"].AsDate() < since))
    return {};
  return "o žádosti o přezkum tohoto poplatku ze dne " + DateToText(review["DPODATELNA"].AsDay()) +
         (!decided  ? " ještě není rozhodnuto"
          : letOff  ? " je rozhodnuto tak, že se promíjí nebo ruší"
          : awaited ? " je rozhodnuto, rozhodnutí rektora ale ještě nemá datum doručení"
                    : " je rozhodnuto a splatnost se tím posunula, výzva uvádí dřívější");
}

static QString DoubtOfReview(Dataset& fee) {
  const QString why = WhyReviewComesFirst(fee["ID"].AsInt());
  return why.isEmpty() ? why : "O" + why.mid(1);
}

QString StudyBesideFee(int fee, const QString& condition) {
  QueryRows study =
      Rows("select r.SSTAV, r.SDSTAV, p.PLATNOSTOD, case when " + kInterruptedBeforeReturn +
               " then 'A' end WAITED from POPLATKY p join STUDIUM r on r.SIDENT = p.PIDENT where p.ID = :FEE and (" +
               condition + ")",
           { { "FEE", fee } });
  if (study.Empty()) return {};
  const QString state = study["SSTAV"].Text(), since = DateToText(study["SDSTAV"].AsDay()),
                period = "na období od " + DateToText(study["PLATNOSTOD"].AsDay()),
                withoutDay = ", na které student nemá datum zápisu";
  const bool endedInPeriod = state != "P" && study["SDSTAV"].AsDay() >= study["PLATNOSTOD"].AsDay();
  if (study["WAITED"].AsFlag()) return "Poplatek je " + period + ", po celé toto období bylo studium přerušené";
  if (!IsOneOf(state, "APZ")) return "Poplatek je " + period + withoutDay;
  return (state == "P" ? "Studium je přerušené od " : "Studium skončilo ") + since + ", poplatek je " + period +
         (endedInPeriod ? withoutDay : "");
}

// Nobody tells who keeps the fees that a study has ended, perhaps entered weeks after they were made. Who was charged
// before the year began may not have come to enrol, which only tells where a faculty enters the days of enrolment: the
// first one comes with the study. Who is only admitted has not come, either.
static QString DoubtOfStudy(Dataset& fee) {
  return StudyBesideFee(
      fee["ID"].AsInt(),
      kStoppedBeforeFee + " or p.TYP like 'X%' and nvl(r.SSTAV, 'N') in ('N', 'X') or " + kMissedEnrolment);
}

static QString DoubtOfFinancing(Dataset& fee) {
  return HoldsOfFee(fee["ID"].AsInt(), kNoLongerSelfPayer) ? "Student už není samoplátce" : "";
}

// The colour that tells it waits for the next check of reminders, and a round of calls takes days. A former call was
// for an earlier instalment, or for the day before a deferral.
static QString DoubtOfFormerCall(Dataset& fee) {
  const auto [sent, delivered] = NewestCallFor(fee, "SP1");
  const bool dueAgain = GetInstalmentReminderState(fee, "SP1") == "B";  // delivered weeks ago, and still not paid
  if (sent.isNull() || sent < OpenDueDateOf(fee) || dueAgain) return {};
  return "K tomuto poplatku už odešla výzva " + DateToText(sent) +
         (delivered >= sent ? ", doručena " + DateToText(delivered) : QString());
}

// Who pays in instalments sends one of them.
static Money DueFirstOf(Dataset& fee) {
  QueryRows open = Rows(R"(
    select CASTKA, UHRAZENO from POPSPLATKY where IDPOP = :FEE and nvl(STAV, 'S') <> 'F' order by DSPLATNOSTI, ID)",
                        { { "FEE", fee["ID"].Value() } });
  return InstalmentsAreOn() && !open.Empty() ? open["CASTKA"].AsMoney() - open["UHRAZENO"].AsMoney() : OwedOf(fee);
}

// Whoever has paid late is called as a debtor until somebody pairs his payment, which the fee's detail does not show.
// The variable symbol may be missing, mistyped or that of another type of fee, or stand in the place of the specific
// one, which parents often leave out; the name of the account tells whose a mistyped one is. What is consolidated may
// still be paid under the symbols of its own decision.
QString WhyPaymentComesFirst(Dataset& fee, const QDate& since) {
  if (!KeepsPaymentLinks()) return {};
  const QString payer = "(select %1 from STUD where SIDENT = :PAYER)",
                ofFee = "(select %1 from POPLATKY where ID = :FEE or KONSOLIDACE_ID = :FEE and STAV = 'K')",
                numbers = "(" + payer.arg("SIDOS") + ", " + AsSymbols(payer.arg("SRODC")) + ")",
                byNumber = "(SPEC_SMB in " + numbers + " or VAR_SMB in " + numbers + ")",
                byName = AccountBears(payer.arg("SPRIJMENI")) + " and " + AccountBears(payer.arg("SJMENO"));
  QueryRows payment =
      Rows(QString(R"(
    select ID, FAKULTA, CASTKA, CASTKA_MENA, PRIPSANO, NAZEV_UCTU,
           case when VAR_SMB in %1 then 'pod symboly tohoto poplatku' when %3 then 'pod číslem studenta'
                else 'bez platných symbolů' end FOUND,
           case when %3 or %4 or SPEC_SMB is null and %9 and %5 then 'A' end NAMED
      from FISPRIJ p
     where nvl(ZNAMENKO, '+') <> '-' and (:SINCE is null or PRIPSANO >= :SINCE)
       and (VAR_SMB in %1 and (SPEC_SMB in %2 or %6)
            or %9 and (%3 or %6 and (%4 or SPEC_SMB is null and %5)) and %7)
       and %8
       and not exists (select 1 from FISPRIJ back
                        where back.VAR_SMB = p.VAR_SMB
                          and (back.SPEC_SMB = p.SPEC_SMB or back.SPEC_SMB is null and p.SPEC_SMB is null)
                          and back.ZNAMENKO = '-' and abs(back.CASTKA) = p.CASTKA and back.PRIPSANO >= p.PRIPSANO)
     order by case when SPEC_SMB in %2 then 0 else 1 end, NAMED nulls last, nvl2(SPEC_SMB, 1, 0), PRIPSANO desc, ID)")
               .arg(ofFee.arg("VARS"), ofFee.arg("SPECSYMB"), byNumber, byName,
                    AccountBearsFamily(payer.arg("SPRIJMENI")), kNamesNobody, kPaysNoOtherFee, CanStillPay(":DUE"),
                    "(CASTKA in (:OWED, :DUE) or AKCE_TEXT in (:OWED || :ABROAD, :DUE || :ABROAD))"),
           { { "PAYER", fee["PIDENT"].Value() },
             { "FEE", fee["ID"].Value() },
             { "OWED", SqlMoney(OwedOf(fee)) },
             { "DUE", SqlMoney(DueFirstOf(fee)) },
             { "ABROAD", " " + fee["MENA"].Text() },
             { "SINCE", since } });
  // Others may owe a course under the same symbols.
  if (payment.Empty() || (!payment["NAMED"].AsFlag() && OnlyPayerOf(PaymentKeyOf(payment)).isEmpty())) return {};
  const QString account = payment["NAZEV_UCTU"].Text();
  return payment["FOUND"].Text() + " přišla " + DateToText(payment["PRIPSANO"].AsDay()) + " platba " +
         MoneyText(payment["CASTKA"].AsMoney()) + " " + payment["CASTKA_MENA"].Text() +
         (account.isEmpty() ? "" : " (" + account + ")") + ", která čeká na spárování";
}

static QString DoubtOfPayment(Dataset& fee) {
  const QString why = WhyPaymentComesFirst(fee);
  return why.left(1).toUpper() + why.mid(1);
}

// The letter goes to the fee's own payer, wherever the main window's list stands.
void IssueFeeCall(const QString& code, Dataset& fee) {
  if (const QString why = WhyNoFeeCall(fee); !why.isEmpty()) throw Error(why);
  QueryRows decision = DecisionOn(fee);
  QStringList doubts = { OpenDueDateOf(fee) < Clock().date() ? "" : "Poplatek ještě není po splatnosti",
                         DoubtOfPayment(fee),
                         DoubtOfFormerCall(fee),
                         DoubtOfDecision(fee, decision),
                         DoubtOfReview(fee),
                         DoubtOfStudy(fee),
                         DoubtOfFinancing(fee) };
  doubts.removeAll(QString());
  if (!doubts.isEmpty() && !AskYesNo(doubts.join(".\r\n") + ".\r\nPřejete si k zaplacení přesto vyzvat", true)) return;
  QueryRows payer = Rows("select * from STUD where SIDENT = :PAYER", { { "PAYER", fee["PIDENT"].Value() } });
  const Field& delivered = fee["SP1ROZHDORU"].IsNull() ? decision["DATUMDORUCENI"] : fee["SP1ROZHDORU"];
  HromadnePIS({ .Code = code,
                .List = &payer,
                .Fee = { .Id = fee["ID"].Text(),
                         .DueDate = DateToText(DueDateInCall(fee, decision)),
                         .DecisionDelivered = DateToText(delivered.AsDay()) },
                .ReferenceNumber = fee["CISJED"].Text() });
}
