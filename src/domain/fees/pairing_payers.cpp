#include "domain/fees/pairing_payers.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_letters.h"
#include "platform/house.h"
#include "shell/message_window.h"

static const QString kPayerOfFee = "case when " + kStudyFeeTypes + R"(
  then (select SOIDENT from STUDIUM where SIDENT = PIDENT) else (select UOIDENT from PRIHLASKA where UIDENT = PIDENT) end)";

// Whose money a payment may be: conditions on the fees under its symbols, and on the applications that will have one.
namespace {
struct MayBeMeant {
  QString Fees = {}, OnWeb = NotTakenOverFor("VAR_SMB", "SPEC_SMB");
  QString Specific = "(SPEC_SMB is null or " + kHasSpecificSymbol + ")";
};
}  // namespace

// The people who owe such a fee, or this one, or will owe one. Where each student has a variable symbol of his own,
// payers often leave out the specific one.
static QueryRows PayersBySymbols(const PaymentKey& payment, int fee, const MayBeMeant& meant) {
  const QString agenda = "case when " + kStudyFeeTypes + " then 'studium' else 'přihláška' end";
  QVariantMap values = payment.Values();
  values["FEE"] = fee;
  return Rows(QString(R"(
    select distinct OIDENT, OPRIJMENI || ' ' || OJMENO || ' (' || %2 || ')' WHO,
           case when OIDENT || %2 <> (select %1 || %2 from POPLATKY where ID = :FEE) then 'A' end OTHER
      from FISPRIJ p join POPLATKY on VARS = VAR_SMB and %6 join OSOBA on OIDENT = %1
     where p.ID = :PAYMENT and p.FAKULTA = :FAK and (%5 or POPLATKY.ID = :FEE)
    union
    select nvl(OIDENT, -web.UIDENT), UPRIJMENI || ' ' || UJMENO || ' (' || %4 || ')', 'A'
      from FISPRIJ p join WUCHA web on %3 left join OSOBA on ORODC = URODC
     where p.ID = :PAYMENT and p.FAKULTA = :FAK)")
                  .arg(kPayerOfFee, agenda, meant.OnWeb, kNameOnWeb, meant.Fees, meant.Specific),
              values);
}

static QString OnlyPayer(const PaymentKey& payment, int fee, const MayBeMeant& meant) {
  QStringList people, owed;
  for (Dataset& payer : PayersBySymbols(payment, fee, meant)) {
    if (fee && !payer["OTHER"].AsFlag()) return {};
    people << payer["OIDENT"].Text();
    owed << payer["WHO"].Text();
  }
  people.removeDuplicates();
  owed.sort();
  return people.size() == 1 ? owed.join(", ") : QString();
}

// Money for a void or removed fee is returned.
QString OnlyPayerOf(const PaymentKey& payment, int fee) {
  return OnlyPayer(payment, fee, { fee ? "STAV <> 'F'" : kAwaitsMoney });
}

// Whoever has paid twice gets his money back. What is left of a payment may have been sent for somebody else, too.
static QString PaidTwiceBy(const PaymentKey& payment, int fee) {
  if (!KeepsPaymentLinks()) return {};
  return OnlyPayer(payment, fee, { R"((STAV = 'F' and SPECSYMB = SPEC_SMB
    and not exists (select 1 from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA)))" });
}

// By its symbols it is nobody's. All participants of a course may have one specific symbol, which is that of no person.
static bool IsKnownByNameAlone(const PaymentKey& payment) {
  return !Rows("select ID from FISPRIJ p where ID = :PAYMENT and FAKULTA = :FAK and " + kNamesNobody +
                   " and not exists (select 1 from POPLATKY where VARS = VAR_SMB and " + kHasSpecificSymbol + ")",
               payment.Values())
              .Empty();
}

// Many parents pay. Of several debtors of one surname, the sum may tell who is meant, or the account, when it is the
// debtor's or has paid for him before. It does not tell whoever bears its whole name from a relative of his.
QStringList PayersByName(const PaymentKey& payment, int fee) {
  if (!IsKnownByNameAlone(payment)) return {};
  constexpr int kNamed = 5;
  const QString owesJustThat = "round(ACASTKA - nvl(UHRAZENO, 0), 2) = p.CASTKA";
  const auto named = [](const QString& surname, const QString& firstName) {
    return AccountBears(surname) + " and " + AccountBears(firstName);
  };
  QVariantMap values = payment.Values();
  values["FEE"] = fee;
  QueryRows own =
      Rows(QString(R"(
    select OIDENT, case when %2 then 'A' end NAMED, case when %3 and %4 then 'A' end FITS,
           case when CISLO_UCTU = OUCET || '/' || OBANKA
                  or exists (select 1
                               from POPLATKY f
                               join FISMEZI m on m.ID_DLUH = f.ID
                               join FISPRIJ b on b.ID = m.ID_FIS and b.FAKULTA = m.FAKULTA
                              where f.PIDENT = POPLATKY.PIDENT and b.CISLO_UCTU = p.CISLO_UCTU) then 'A' end KNOWN
      from FISPRIJ p join POPLATKY on POPLATKY.ID = :FEE join OSOBA on OIDENT = %1
     where p.ID = :PAYMENT and p.FAKULTA = :FAK)")
               .arg(kPayerOfFee, named("OPRIJMENI", "OJMENO"), AccountBearsFamily("OPRIJMENI"), owesJustThat),
           values);
  const bool isNamed = own["NAMED"].AsFlag(), isKnown = own["KNOWN"].AsFlag();
  if (isNamed && isKnown) return {};
  const auto meant = [&](const QString& surname, const QString& firstName, const QString& sum) {
    const QString family = isNamed || isKnown ? QString() : " or " + AccountBearsFamily(surname) + sum;
    return " and (" + named(surname, firstName) + family + ")";
  };
  QStringList others;
  for (Dataset& payer : PayersBySymbols(
           payment, fee,
           { .Fees = "(STAV = 'S'" +
                     meant("OPRIJMENI", "OJMENO", own["FITS"].AsFlag() ? " and " + owesJustThat : QString()) + ")",
             .OnWeb = NotTakenOverUnder("VAR_SMB") + meant("UPRIJMENI", "UJMENO", {}),
             .Specific = "1 = 1" })) {
    if (own.Empty() || payer["OIDENT"].Text() != own["OIDENT"].Text()) others << payer["WHO"].Text();
  }
  if (const qsizetype more = others.size() - kNamed; more > 0)
    others = others.first(kNamed) << QString("a další (%1)").arg(more);
  return others;
}

// All applications of one person have the same symbols. His money is for none that he has withdrawn, nor for last
// year's when he has applied again.
static QString ApplicationMeant(const PaymentKey& payment, int fee) {
  QVariantMap values = payment.Values();
  values["FEE"] = fee;
  const QVariant charged = Value(R"(
    select min(OPRIJMENI || ' ' || OJMENO || ' (přihláška ' || other.UIDENT || ' na rok ' || other.USKR || ')')
      from FISPRIJ p
      join POPLATKY own on own.ID = :FEE and (own.TYP like 'UPRIZ%' or own.TYP = 'XNOSTRI')
      join PRIHLASKA a on a.UIDENT = own.PIDENT
      join PRIHLASKA other on other.UOIDENT = a.UOIDENT and other.UFAK = a.UFAK and other.UDPRIHL <= PRIPSANO
                          and (nvl(other.UZASTAVENEPRIJRIZ, 'N') <> 'A' or other.UDUVODZASTAVENI = 'P')
                          and (other.USKR = a.USKR and a.UZASTAVENEPRIJRIZ = 'A'
                               or other.USKR > a.USKR and own.SP1SPLATNOSTR < PRIPSANO)
      join POPLATKY owed on owed.PIDENT = other.UIDENT and substr(owed.TYP, 1, 5) = substr(own.TYP, 1, 5)
                        and owed.STAV in ('S', 'X')
                        and owed.VARS = VAR_SMB and (SPEC_SMB is null or owed.SPECSYMB = SPEC_SMB)
      join OSOBA on OIDENT = a.UOIDENT
     where p.ID = :PAYMENT and p.FAKULTA = :FAK)",
                                 values);
  if (!charged.isNull()) return charged.toString();
  return Value("select min(OPRIJMENI || ' ' || OJMENO || ' (' || " + kNameOnWeb + R"( || ')')
      from FISPRIJ p
      join POPLATKY own on own.ID = :FEE and own.TYP like 'UPRIZ%'
      join PRIHLASKA a on a.UIDENT = own.PIDENT
      join OSOBA on OIDENT = a.UOIDENT
      join WUCHA web on web.URODC = ORODC and web.UFAK = a.UFAK and trunc(nvl(web.UDUZAVRENO, web.UDT)) <= PRIPSANO
                    and (web.USKR = a.USKR and a.UZASTAVENEPRIJRIZ = 'A'
                         or web.USKR > a.USKR and own.SP1SPLATNOSTR < PRIPSANO)
     where p.ID = :PAYMENT and p.FAKULTA = :FAK and )" +
                   kNotTakenOver,
               values)
      .toString();
}

// Last year's payment waits unpaired when its fee was marked as paid by hand, or was paid twice.
static QString FormerApplicationPaid(const PaymentKey& payment, int fee) {
  QVariantMap values = payment.Values();
  values["FEE"] = fee;
  return Value(R"(
    select min(OPRIJMENI || ' ' || OJMENO || ' (přihláška ' || former.UIDENT || ' na rok ' || former.USKR || ')')
      from FISPRIJ p
      join POPLATKY own on own.ID = :FEE and (own.TYP like 'UPRIZ%' or own.TYP = 'XNOSTRI')
      join PRIHLASKA a on a.UIDENT = own.PIDENT and PRIPSANO < add_months(a.UDPRIHL, -3)
      join PRIHLASKA former on former.UOIDENT = a.UOIDENT and former.UFAK = a.UFAK and former.USKR < a.USKR
      join POPLATKY paid on paid.PIDENT = former.UIDENT and substr(paid.TYP, 1, 5) = substr(own.TYP, 1, 5)
                        and paid.STAV = 'F'
                        and paid.VARS = VAR_SMB and (SPEC_SMB is null or paid.SPECSYMB = SPEC_SMB)
      join OSOBA on OIDENT = a.UOIDENT
     where p.ID = :PAYMENT and p.FAKULTA = :FAK)",
               values)
      .toString();
}

// The fees of a study may bear the same symbols each year, too. Those for longer study all have one day of origin.
static QString FormerFeePaid(const PaymentKey& payment, int fee) {
  if (WorksOnApplications()) return FormerApplicationPaid(payment, fee);
  QVariantMap values = payment.Values();
  values["FEE"] = fee;
  return Value(R"(
    select max(OPRIJMENI || ' ' || OJMENO) || ' (poplatek ze dne ' || to_char(max(former.VZNIK), 'DD.MM.YYYY') || ')'
      from FISPRIJ p
      join POPLATKY own on own.ID = :FEE
                       and PRIPSANO < add_months(case when own.TYP like 'S%' then own.PLATNOSTOD else own.VZNIK end, -3)
      join POPLATKY former on former.VARS = VAR_SMB and former.SPECSYMB = SPEC_SMB and former.ID <> own.ID
                          and former.STAV = 'F' and former.UHRAZENO > 0
                          and not exists (select 1 from FISMEZI where ID_DLUH = former.ID)
      join STUDIUM on SIDENT = own.PIDENT
      join OSOBA on OIDENT = SOIDENT
     where p.ID = :PAYMENT and p.FAKULTA = :FAK
       and not exists (select 1 from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA)
    having count(*) > 0)",
               values)
      .toString();
}

// Self-payers give their number as the variable symbol, and some payers a birth number. Banks drop the zeros that it
// begins with.
static const QString kOwnsSymbol =
    "(OIDOS in (SPEC_SMB, VAR_SMB) or ORODC in (lpad(SPEC_SMB, 10, '0'), lpad(VAR_SMB, 10, '0')))";

// He has paid before anybody has charged him, or under a symbol that is not that of his fee.
static QString OwnerOfSymbol(const PaymentKey& payment, int fee) {
  QVariantMap values = payment.Values();
  values["FEE"] = fee;
  return Value(R"(
    select min(OPRIJMENI || ' ' || OJMENO) from FISPRIJ p join OSOBA on )" +
                   kOwnsSymbol + R"(
     where p.ID = :PAYMENT and p.FAKULTA = :FAK
       and not exists (select 1 from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA)
       and OIDENT <> (select )" +
                   kPayerOfFee +
                   " from POPLATKY where ID = :FEE and OIDOS not in (nvl(SPECSYMB, '-'), nvl(VARS, '-')))",
               values)
      .toString();
}

QString DebtorByNumber(const PaymentKey& payment) {
  return Value(R"(
    select min(OPRIJMENI || ' ' || OJMENO || ' (' || case when )" +
                   kStudyFeeTypes + R"( then 'studium' else 'přihláška' end || ')')
      from FISPRIJ p
      join OSOBA on )" +
                   kOwnsSymbol + R"(
      join POPLATKY on PIDENT in (select SIDENT from STUDIUM where SOIDENT = OIDENT
                                  union all select UIDENT from PRIHLASKA where UOIDENT = OIDENT)
                   and OIDENT = )" +
                   kPayerOfFee + " and " + kAwaitsMoney + R"( and round(ACASTKA - nvl(UHRAZENO, 0), 2) = p.CASTKA
     where p.ID = :PAYMENT and p.FAKULTA = :FAK)",
               payment.Values())
      .toString();
}

// In a long list the row beside the right one is easily taken, and its payer would be called as a debtor. Nor does the
// list show what a student of the house owes as an applicant, under the same specific symbol. Symbols that several
// people pay under, as for a course, tell nobody.
void AskAboutOtherPayers(const std::vector<PaymentKey>& payments, int fee) {
  QStringList others, named, paid, owners;
  for (const PaymentKey& payment : payments) {
    const QString owed = OnlyPayerOf(payment, fee), meant = ApplicationMeant(payment, fee);
    others << owed << meant;
    if (!owed.isEmpty() || !meant.isEmpty()) continue;
    const QStringList byName = PayersByName(payment, fee);
    named << byName;
    if (!byName.isEmpty()) continue;
    const QString twice = PaidTwiceBy(payment, fee), former = FormerFeePaid(payment, fee);
    paid << twice << former;
    if (twice.isEmpty() && former.isEmpty()) owners << OwnerOfSymbol(payment, fee);
  }
  const auto ask = [](QStringList names, const QString& whose) {
    names.removeAll(QString());
    names.removeDuplicates();
    if (!names.isEmpty() &&
        !AskYesNo(whose + ": " + names.join(", ") + ".\r\nOpravdu jí chcete uhradit tento poplatek", true))
      throw Abort();
  };
  ask(others, "Symboly platby patří k jinému neuhrazenému poplatku");
  ask(named, "Podle názvu účtu může být platba i za někoho jiného");
  ask(paid, "Symboly platby patří k jinému už uhrazenému poplatku");
  ask(owners, "Symbol platby je číslem jiné osoby");
}

// A payment may be on its way when the study ends, which names only what is paid by then. The fees of two years or
// half-years often have one price and the same symbols.
void AskAboutTimeOfFee(int fee) {
  if (WorksOnApplications()) {  // he has withdrawn from the course
    const QVariant stopped = Value(R"(
      select 1 from POPLATKY join PRIHLASKA on UIDENT = PIDENT
       where ID = :FEE and TYP = 'XCZVZ' and UZASTAVENEPRIJRIZ = 'A')",
                                   { { "FEE", fee } });
    if (!stopped.isNull() &&
        !AskYesNo("Přijímací řízení do kurzu je zastavené.\r\nOpravdu chcete jeho poplatek uhradit", true))
      throw Abort();
    return;
  }
  const QString stopped = StudyBesideFee(fee, kFeesForStudying + " and " + kStoppedBeforeFee);
  if (!stopped.isEmpty() && !AskYesNo(stopped + ".\r\nOpravdu ho chcete uhradit", true)) throw Abort();
  const QDate due = Value(R"(
    select min(earlier.SPLATNE)
      from DLUZNE_POPLATKY own
      join DLUZNE_POPLATKY earlier on earlier.PIDENT = own.PIDENT and earlier.TYP = own.TYP and earlier.VARS = own.VARS
                                  and decode(earlier.SPECSYMB, own.SPECSYMB, 1) = 1 and earlier.SPLATNE < own.SPLATNE
     where own.ID = :FEE
       and round(earlier.ACASTKA - nvl(earlier.UHRAZENO, 0), 2) = round(own.ACASTKA - nvl(own.UHRAZENO, 0), 2))",
                          { { "FEE", fee } })
                        .toDate();
  if (due.isValid() && !AskYesNo("Stejný poplatek se splatností už " + DateToText(due) +
                                     " zůstane neuhrazený.\r\nOpravdu chcete uhradit až ten pozdější",
                                 true))
    throw Abort();
}
