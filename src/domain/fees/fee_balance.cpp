/*
 * Derives what a fee has been paid and still owes from its POPLATKY row, and writes the states,
 * days and refund that follow. BalanceFee() locks the row, collects the columns that contradict
 * the amounts, adds the due day of the open half and a lowered refund, and stores them in one
 * update. Procedures that take a new sum, new terms or a filled state write their own columns
 * first and end in BalanceFee(), which reads the row anew. Beside them stand SQL conditions on
 * POPLATKY and the payment flag of applications.
 */
#include "domain/fees/fee_balance.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/instalment_calendar.h"
#include "domain/fees/instalments.h"
#include "domain/fees/payment_records.h"
#include "domain/fees/reminder_states.h"
#include "domain/rules/person_studies.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Some installations, and old fees everywhere, only know which instalment was paid, and on which day.
Money PaidOf(Dataset& fee) {
  const Field& sum = fee["UHRAZENO"];
  if (KeepsPaymentLinks() && sum.AsMoney() != 0) return sum.AsMoney();
  Money paid = 0;
  for (const QString instalment : { "SP1", "SP2" }) {
    // With UHRAZENO null the state Z is enough; beside a stored sum, even 0, the half also needs
    // its day of payment. A waived fee with UHRAZENO 0, SP1STAV Z and no day therefore has 0 paid.
    if (fee[instalment + "STAV"].Text() == "Z" && (sum.IsNull() || !fee[instalment + "SPLACENO"].IsNull()))
      paid += fee[instalment + "CASTKA"].AsMoney();
  }
  return paid;
}

Money OwedOf(Dataset& fee) { return fee["ACASTKA"].AsMoney() - PaidOf(fee); }

Money FirstInstalmentOf(Dataset& fee) {
  return fee[AtUniversity() || fee["SP1CASTKA"].IsNull() ? "ACASTKA" : "SP1CASTKA"].AsMoney();
}

QDate OpenDueDateOf(Dataset& fee) {
  const QDate ofInstalment = InstalmentsAreOn() ? fee["MINDSPLATNOSTI_NEUHRSPLAT"].AsDay() : QDate();
  return ofInstalment.isValid() ? ofInstalment : fee["ASPLATNOST"].AsDay();
}

QString OverdueFees() {
  // A fee due today is not overdue yet. The condition names POPLATKY itself, so the query around
  // it must not give that table an alias.
  return "exists (select 1 from DLUZNE_POPLATKY owed where owed.ID = POPLATKY.ID and owed.SPLATNE < trunc(sysdate))";
}

QString LetOffFees() {
  // The decided row with the highest ID counts. After row 5 with P, an undecided row 9 leaves the
  // fee let off, but a decided row 9 with another letter ends that.
  return R"(exists (
    select 1 from POPREZKUM r
     where POPID = POPLATKY.ID and DROZHODNUTI is not null and ROZREKTORA in ('P', 'Z')
       and not exists (select 1 from POPREZKUM l
                        where l.POPID = r.POPID and l.ID > r.ID and l.DROZHODNUTI is not null)))";
}

QString FeesForDaysOfStudy() {
  const QString stillOwed =
      "STAV in ('S', 'K') and exists (select 1 from STUDIUM where SIDENT = PIDENT and SDSTAV >= PLATNOSTOD)";
  // A fee of :STUDY itself passes in whatever state; one of another study must be paid, let off or
  // still owed.
  return "TYP like 'S%' and (PIDENT = :STUDY or " + kPaidFee + " or " + LetOffFees() + " or " + stillOwed +
         ") and PIDENT in " + StudyAndItsFormerOnes();
}

QString ChargedAlready(Dataset& fee) {
  if (!fee["TYP"].Text().startsWith('S') || !IsOneOf(fee["STAV"].Text(), "SF")) return {};
  // Periods overlap when each starts no later than the other ends, so one shared day is enough.
  QueryRows other = Rows(R"(
    select PLATNOSTOD, PLATNOSTDO from POPLATKY
     where ID <> :FEE and STAV in ('S', 'F') and PLATNOSTOD <= :UNTIL and PLATNOSTDO >= :SINCE and )" +
                             FeesForDaysOfStudy() + " order by PLATNOSTOD, ID",
                         { { "STUDY", fee["PIDENT"].Value() },
                           { "FEE", fee["ID"].AsInt() },
                           { "SINCE", fee["PLATNOSTOD"].AsDay() },
                           { "UNTIL", fee["PLATNOSTDO"].AsDay() } },
                         "Nepodařilo se zjistit ostatní poplatky.");
  return other.Empty() ? QString()
                       : DateToText(other["PLATNOSTOD"].AsDay()) + " až " + DateToText(other["PLATNOSTDO"].AsDay());
}

// An instalment that was called paid without any money or day of payment is open.
static void OpenUnpaidInstalments(int fee) {
  Change(R"(
    update POPSPLATKY set STAV = case when UHRAZENO > 0 then 'C' else 'S' end, DSTAV = trunc(sysdate), KDO = :WHO, DT = sysdate
     where IDPOP = :FEE and STAV = 'F' and nvl(UHRAZENO, 0) < CASTKA and DSPLACENO is null)",
         { { "FEE", fee }, { "WHO", CurrentLogin } });
}

static QVariantMap SettledStates(Dataset& fee) {
  QVariantMap values = { { "STAV", "F" }, { "SP1STAV", "Z" }, { "SP1STAVPOV", {} }, { "SP2STAVPOV", {} } };
  QStringList days = { "DUHRAZENO", "SP1SPLACENO" };
  if (!fee["SP2CASTKA"].IsNull()) {
    values["SP2STAV"] = "Z";
    days << "SP2SPLACENO";
  }
  if (fee["STAV"].Text() != "F") values["NEPLATNA"] = Clock().date();
  // A sum that only the days of payment told, or nothing for a waived fee: the amount may be raised again.
  const Money paid = PaidOf(fee);
  // For a waived fee this writes 0 over null. When its amount is raised to 2000 later, PaidOf()
  // misses the day of payment and gives 0, so all 2000 are owed; with null, the state Z would
  // count as money.
  if (KeepsPaymentLinks() && (fee["UHRAZENO"].IsNull() || fee["UHRAZENO"].AsMoney() != paid))
    values["UHRAZENO"] = SqlMoney(paid);
  const Field& last = fee[fee["DUHRAZENO"].IsNull() ? "SP1SPLACENO" : "DUHRAZENO"];
  // With nothing paid no day is filled in, because PaidOf() would take it for a payment of that
  // half.
  for (const QString& day : paid == 0 ? QStringList() : days) {
    if (fee[day].IsNull()) values[day] = last.IsNull() ? QVariant(Clock().date()) : last.Value();
  }
  return values;
}

static QVariantMap OpenStates(Dataset& fee) {
  QVariantMap values = { { "STAV", "S" } };
  if (fee["STAV"].Text() == "F") values["NEPLATNA"] = {};
  if (!KeepsPaymentLinks()) return values;  // only the states of the instalments tell what was paid
  if (!fee["SP2CASTKA"].IsNull()) values.insert({ { "SP2STAV", "S" }, { "SP2SPLACENO", {} } });
  // With halves of 3000, 2000 paid leaves the first one open, and 3000 settles it. At the
  // university the limit is the whole amount, which a fee that still owes has not reached, so the
  // first half opens.
  if (PaidOf(fee) < FirstInstalmentOf(fee)) {
    values.insert(
        { { "SP1STAV", "S" }, { "SP1SPLACENO", {} }, { "SP1STAVPOV", GetInstalmentReminderState(fee, "SP1", true) } });
  } else {
    values.insert({ { "SP1STAV", "Z" }, { "SP1STAVPOV", {} } });
    if (fee["SP1SPLACENO"].IsNull()) values["SP1SPLACENO"] = fee["DUHRAZENO"].Value();
  }
  return values;
}

// The columns whose values contradict the amounts.
static QVariantMap WrongStates(Dataset& fee) {
  const QString payment = fee["SP1STAV"].Text();
  // An SP1STAV other than S, Z or empty marks a clerk's decision just as a STAV outside S and F
  // does.
  const bool decidedByClerk = !IsOneOf(fee["STAV"].Text(), "SF") || !(payment.isEmpty() || IsOneOf(payment, "SZ"));
  // A consolidation fee without parts waits for them.
  const bool empty = fee["ACASTKA"].AsMoney() == 0 && fee["CASTKA"].AsMoney() == 0;
  if (decidedByClerk || empty) return {};
  QVariantMap states = OwedOf(fee) <= 0 ? SettledStates(fee) : OpenStates(fee);
  // Drops the columns that already hold the wanted value, so a correct fee causes no update and no
  // new change stamp. Dates need no comparison: they are asked for only when the state changes or
  // the column is empty.
  states.removeIf([&fee](const std::pair<const QString&, QVariant&>& state) {
    const auto& [column, value] = state;
    return value.isNull()
               ? fee[column].IsNull()
               : !fee[column].IsNull() && value.typeId() != QMetaType::QDate && value.toString() == fee[column].Text();
  });
  return states;
}

QVariantMap NoRefund() { return { { "VRCASTKA", {} }, { "VRZALOZENA", {} }, { "VRVZNIK", {} } }; }

// What is still to be returned is no more than what is paid: the payment may serve another fee by now.
static QVariantMap LowerRefund(Dataset& fee) {
  const Money paid = PaidOf(fee);
  if (fee["VRCASTKA"].AsMoney() <= paid || !fee["VRVRACENO"].IsNull()) return {};
  return paid > 0 ? QVariantMap{ { "VRCASTKA", SqlMoney(paid) } } : NoRefund();
}

// Of a fee in two halves that one is due which is open. Another day was set by a clerk, and a decision may defer the
// whole fee to the day of its second half.
static QVariantMap DueOfOpenHalf(Dataset& fee, const QVariantMap& states) {
  const Field &first = fee["SP1SPLATNOSTR"], &second = fee["SP2SPLATNOSTR"];
  const QString state = states.value("STAV", fee["STAV"].Value()).toString();
  if (fee["SP2CASTKA"].IsNull() || second.IsNull() || state != "S") return {};
  // The day returns to the first half only when that half is just being reopened. If it was open
  // before and the fee is due on the second day, the whole fee was deferred and the day stays.
  const QString before = fee["SP1STAV"].Text(), now = states.value("SP1STAV", before).toString();
  const QDate due = fee["ASPLATNOST"].AsDay();
  if (now == "Z" && due == first.AsDay()) return { { "ASPLATNOST", second.Value() } };
  if (now != "Z" && before == "Z" && due == second.AsDay()) return { { "ASPLATNOST", first.Value() } };
  return {};
}

void BalanceFee(int id) {
  if (InstalmentsAreOn()) OpenUnpaidInstalments(id);
  QueryRows fee = LockedFee(id);
  QVariantMap wrong = WrongStates(fee);
  // DueOfOpenHalf() looks up the new states in the map, so WrongStates() comes first. The row
  // still holds the old values, and the three sets of columns do not overlap.
  wrong.insert(DueOfOpenHalf(fee, wrong));
  wrong.insert(LowerRefund(fee));
  if (!wrong.isEmpty()) UpdateFee(id, wrong);
}

void StorePaidSum(int id, Money paid, const QDate& lastPaid) {
  QueryRows fee = LockedFee(id);
  QVariantMap values = { { "UHRAZENO", SqlMoney(paid) }, { "DUHRAZENO", lastPaid } };
  // Once UHRAZENO is 0, a day left on a half in state Z would make PaidOf() count that half as
  // paid. The test for 0 also covers a first instalment of 0.
  if (paid <= 0 || paid < FirstInstalmentOf(fee)) values.insert({ { "SP1SPLACENO", {} }, { "SP2SPLACENO", {} } });
  UpdateFee(id, values, "Neúspěšná úprava poplatku");
  BalanceFee(id);
}

FeeTerms TermsOf(Dataset& fee) { return { fee["ACASTKA"].AsMoney(), fee["ASPLATNOST"].AsDay() }; }

void FollowTerms(int id, const FeeTerms& before, QStringList& notes) {
  QueryRows fee = LockedFee(id);
  const FeeTerms now = TermsOf(fee);
  if (now.Amount != before.Amount) FitInstalments(id, now.Amount);
  if (now.Due != before.Due && HasInstalments(id) && !MoveOnlyInstalment(id, before.Due, now.Due))
    notes << "Splatnost splátek se nezměnila. Proveďte kontrolu splátkového kalendáře.";
  BalanceFee(id);
  // Lowering 5000 to 3000 with 4000 paid gives -1000 owed and a note about 1000. An overpayment
  // without a lowered amount is not noted here.
  if (const Money owed = OwedOf(fee); owed < 0 && now.Amount < before.Amount) {
    notes << QString("Na poplatek bylo uhrazeno o %1 %2 více, než je jeho výše. Přeplatek je třeba vrátit.")
                 .arg(MoneyText(-owed), fee["MENA"].Text());
  }
}

static void FollowFilledState(Dataset& fee) {
  const int id = fee["ID"].AsInt();
  const QString state = fee["STAV"].Text();
  if (state == "O") throw Error("Stav - poplatek se odstraňuje tlačítkem \"Odstranit\"");
  if (HoldsConsolidated(id)) throw Error("Stav - poplatek obsahuje konsolidované poplatky");
  QVariantMap follows{ { "NEPLATNA", state == "S" ? QDate() : Clock().date() } };
  if (state != "S") follows.insert({ { "SP1STAVPOV", {} }, { "SP2STAVPOV", {} } });
  // Left at X or N, the first half would make WrongStates() treat the fee as decided by a clerk,
  // and the following balance would skip its states.
  if (state == "S" && IsOneOf(fee["SP1STAV"].Text(), "XN")) follows["SP1STAV"] = "S";
  if (IsOneOf(state, "SF") && fee["VRVRACENO"].IsNull()) follows.insert(NoRefund());
  UpdateFee(id, follows);
}

// At the university the detail keeps the first day. Elsewhere it shows the one that counts, and reminders go by it. Who
// pays in halves owes the second one no earlier, either.
static void FollowFilledDue(Dataset& fee) {
  const Field& second = fee["SP2SPLATNOSTR"];
  const bool firstIsPaid = fee["SP1STAV"].Text() == "Z" && !second.IsNull();
  const QVariant due = fee["ASPLATNOST"].Value();
  QVariantMap days{ { firstIsPaid ? "SP2SPLATNOSTR" : "SP1SPLATNOSTR", due } };
  // With the second half due on 31 March and the first moved to 30 April, both become due on 30
  // April.
  if (!second.IsNull() && second.AsDay() < due.toDate()) days["SP2SPLATNOSTR"] = due;
  UpdateFee(fee["ID"].AsInt(), days);
}

void FollowFilledFee(int id, const QString& stateBefore, const FeeTerms& before) {
  QueryRows fee = LockedFee(id);
  const QString state = fee["STAV"].Text();
  const bool changed = state != stateBefore;
  if (changed && (state == "K" || stateBefore == "K"))
    throw Error("Stav - konsolidaci poplatku lze změnit jen v jeho detailu");
  // Only a fee coming into force from another state is tested; a step between S and F adds no
  // days.
  if (const QString days = IsOneOf(stateBefore, "SF") ? QString() : ChargedAlready(fee); !days.isEmpty())
    throw Error("Stav - student už má platný poplatek za studium na období " + days);
  // This and the due day must be settled before the balance in FollowTerms(), which reads both.
  // Errors thrown further down come after these writes, so undoing them is up to the caller.
  if (changed) FollowFilledState(fee);
  if (!AtUniversity() && TermsOf(fee).Due != before.Due) FollowFilledDue(fee);
  QStringList notes;
  FollowTerms(id, before, notes);
  if (state == "S" && !notes.isEmpty())
    throw Error("Splatnost - poplatek má splátkový kalendář, změňte splatnost jeho splátek");
  const bool paid = OwedOf(fee) <= 0;
  // The balance may have overruled the filled state: F on a fee owing 500 is S again in the reread
  // row, and S on a paid fee is F. It leaves Z alone, so Z needs its own test.
  if (changed && ((state == "Z" && !paid) || LockedFee(id)["STAV"].Text() != state))
    throw Error(QString("Stav - poplatek ") + (paid ? "je celý uhrazen" : "není celý uhrazen"));
}

// Studies are charged XCZVZ, too, and numbered apart.
bool DecidesOnPaymentFlag(const QString& type) {
  return type.startsWith("UPRIZ") || (WorksOnApplications() && type == "XCZVZ");
}

bool KeepsAdmissionFees(const QString& faculty) {
  return GetFacultyParams(faculty).uchPoplatkyPR || SameCode(Settings().FacultyCodeA, faculty);
}

QString FacultiesWithAdmissionFees() {
  return "(select PATAG from PARAMS where PAPOPLATKYPR = 'A' or PATAG = " + SqlLiteral(Settings().FacultyCodeA) + ")";
}

// The charge for a course has made the application unpaid at any faculty.
bool PaysForApplication(const QString& feeType, const QString& faculty) {
  return DecidesOnPaymentFlag(feeType) && (feeType == "XCZVZ" || KeepsAdmissionFees(faculty));
}

QString AdmissionPaymentOf(int application) {
  QString admission, course;  // "A" paid, "C" partly, "N" not: in this order
  bool waived = false;
  // Without nvl a fee with a null STAV would drop out, as null fails "not in".
  for (Dataset& fee : Rows(R"(
         select * from POPLATKY
          where PIDENT = :APPLICATION and nvl(STAV, '-') not in ('O', 'X', 'N')
            and (TYP in ('UPRIZ', 'UPRIZP') or TYP = 'XCZVZ' and VYROZUMENI = 'U'))",
                           { { "APPLICATION", application } })) {
    const QString state = IsOneOf(fee["STAV"].Text(), "FZ") ? "A" : PaidOf(fee) > 0 ? "C" : "N";
    if (fee["TYP"].Text() == "XCZVZ") {
      course = std::max(course, state);
    } else if (state == "A" && fee["SP1STAV"].Text() == "X") {
      waived = true;  // perhaps it was only a duplicate of another one
    } else {
      // The smaller letter is the better state, so N and A give A, while max above lets the worst
      // course win. An empty text sorts before A, so the first state must be taken without min.
      admission = admission.isEmpty() ? state : std::min(admission, state);
    }
  }
  if (waived && admission.isEmpty()) admission = "A";
  // Course C with admission A gives C, and course A with admission N gives N. Without an admission
  // fee the course alone decides, and with neither the result stays empty.
  return course > "A" || admission.isEmpty() ? course : admission;
}
