#include "domain/fees/payment_records.h"

#include "common/sql/statements.h"
#include "domain/fees/fee_context.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static const QString kOfPayment = "ID_FIS = :PAYMENT and FAKULTA = :FAK";

const QString kUsedOfPayment = R"(
  case when m.ZDROJ = 'NAHRAVANI_PLATEB' and p.CASTKA_MENA = 'CZK' and regexp_like(p.AKCE_TEXT, '^[0-9.,]*[1-9][0-9.,]* [A-Z]{3}$')
       then m.POUZITO * p.CASTKA / to_number(replace(regexp_substr(p.AKCE_TEXT, '^[0-9.,]+'), ',', '.'))
       else m.POUZITO end)";

bool KeepsPaymentLinks() {
  return AtUniversity() || AtInstallation(Settings().InstallationB) || AtInstallation(Settings().InstallationC);
}

PaymentKey PaymentKeyOf(Dataset& row) { return { row["ID"].AsLong(), row["FAKULTA"].Text() }; }

std::optional<Payment> LockedPayment(const PaymentKey& key) {
  QueryRows row = Rows("select * from FISPRIJ where ID = :PAYMENT and FAKULTA = :FAK for update", key.Values());
  if (row.Empty()) return {};
  // A statement of its own, so that it sees what was committed while the lock was awaited.
  QueryRows use = Rows("select (select round(sum(" + kUsedOfPayment + R"(), 2)
              from FISMEZI m join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
             where m.ID_FIS = :PAYMENT and m.FAKULTA = :FAK) USED,
           (select count(*) from FISNEPAROVAT where FNID = :PAYMENT and FNFAKULTA = :FAK) MARKS
      from DUAL)",
                       key.Values());
  const Money amount = row["CASTKA"].AsMoney();
  return Payment{ .Key = key,
                  .Amount = row["ZNAMENKO"].Text() == "-" ? -std::abs(amount) : amount,
                  .Used = use["USED"].AsMoney(),
                  .Currency = row["CASTKA_MENA"].Text(),
                  .Credited = row["PRIPSANO"].AsDay(),
                  .Marked = use["MARKS"].AsInt() > 0 };
}

void InsertLink(const PaymentKey& payment, int fee, Money used, const QString& source, const QString& caption) {
  QVariantMap pair = payment.Values();
  pair["FEE"] = fee;
  // Only their times tell two links of the same pair apart.
  const QDateTime last =
      Value("select max(DSPAROVANI) from FISMEZI where ID_DLUH = :FEE and " + kOfPayment, pair, caption).toDateTime();
  const QDateTime now = last.isValid() ? std::max(Clock(), last.addSecs(1)) : Clock();
  const QVariantMap link = { { "ID_FIS", payment.Id }, { "FAKULTA", payment.Faculty },
                             { "ID_DLUH", fee },       { "DSPAROVANI", now },
                             { "ZDROJ", source },      { "POUZITO", SqlMoney(used) } };
  InsertValues("FISMEZI", link, caption);
}

std::optional<Money> PaidByLink(Dataset& link, const QString& currency) {
  const QString ofPayment = link["CASTKA_MENA"].Text();
  const bool same = ofPayment.isEmpty() || ofPayment == currency || link["ZDROJ"].Text() == kLoadedFromBank;
  return same ? std::optional(link["POUZITO"].AsMoney()) : std::nullopt;
}

bool HasLinks(const PaymentKey& payment, const QString& caption) {
  return Value("select count(*) from FISMEZI where " + kOfPayment, payment.Values(), caption).toInt() > 0;
}

QString CanStillPay(const QString& amount) {
  return QString(R"((not exists (select 1 from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA)
            or p.CASTKA - (select sum(%1) from FISMEZI m where m.ID_FIS = p.ID and m.FAKULTA = p.FAKULTA) >= %2)
       and not exists (select 1 from FISNEPAROVAT where FNID = p.ID and FNFAKULTA = p.FAKULTA))")
      .arg(kUsedOfPayment, amount);
}

static const QString kSymbolsOfWebFee =
    "(select VARS from POTYPX where KOD = 'UPRIZ' union all select VARSYMB from POPCENY where TYP = 'UPRIZ')";

static QString PlainName(const QString& name) { return "convert(upper(" + name + "), 'US7ASCII')"; }

// As whole words: "Li" stands in many names. Banks often send them without accents.
static QString WordsOf(const QString& name) {
  return "' ' || translate(" + PlainName(name) + ", ',.;-', '    ') || ' '";
}

QString AccountBears(const QString& name) { return "instr(" + WordsOf("NAZEV_UCTU") + ", " + WordsOf(name) + ") > 0"; }

QString AccountBearsFamily(const QString& surname, const QString& account) {
  const QString family =
      "regexp_replace(regexp_replace(" + PlainName(surname) + R"(, '(..)(OVA|[AY])$', '\1'), 'E([CKL])$', '\1'))";
  return "regexp_like(" + WordsOf(account) + ", ' ' || regexp_replace(regexp_replace(" + family +
         R"(, '[^A-Z]', '.'), '([CKL])$', 'E?\1') || '(OVA|[AY])? '))";
}

const QString kNamesNobody = R"(
  (p.SPEC_SMB is null
   or not exists (select 1 from OSOBA other where other.OIDOS = p.SPEC_SMB)
      and not exists (select 1 from WUCHA web
                       where web.UIDENT = case when regexp_like(p.SPEC_SMB, '^[0-9]{1,9}$') then to_number(p.SPEC_SMB) end)))";

// Some take the variable symbol of another type of fee, as that of paper applications.
const QString kPaysNoOtherFee = R"(
  (p.VAR_SMB is null
   or not exists (select 1 from POPLATKY other
                   where other.VARS = p.VAR_SMB and (p.SPEC_SMB is null or other.SPECSYMB = p.SPEC_SMB)
                     and other.ACASTKA = p.CASTKA and other.STAV in ('S', 'F', 'K'))))";

// On `payer`, the `person` and his open `fee`: just that amount came under his specific symbol or birth number, or
// without one from an account of his family, and the variable one is missing or that of no fee that it may be for.
// Students of the house pay their rent under such ones, too, and mostly owe another amount.
static QString PaidUnderOtherSymbols() {
  return QString(R"(
    exists (select 1 from FISPRIJ p
             where (p.SPEC_SMB in (fee.SPECSYMB, to_char(payer.UWEBID), %1) or p.VAR_SMB in (%1)
                    or p.SPEC_SMB is null)
               and (p.CASTKA = fee.ACASTKA
                    or p.AKCE_TEXT is not null and p.AKCE_TEXT = fee.ACASTKA || ' ' || fee.MENA)
               and nvl(p.ZNAMENKO, '+') <> '-' and p.PRIPSANO >= add_months(sysdate, -6) and %2 and %3
               and (p.SPEC_SMB is not null or p.VAR_SMB in (%1) or nvl(p.VAR_SMB, '-') <> fee.VARS and %4)))")
      .arg(AsSymbols("person.ORODC"), CanStillPay("p.CASTKA"), kPaysNoOtherFee, AccountBearsFamily("person.OPRIJMENI"));
}

// Whoever applies twice may send both fees under the symbols of the one that is paid by now, together or one by one.
// Last year's payment, which stayed unpaired when its fee was marked as paid by hand, bears the same symbols. What
// waits to be paired is mostly what was sent under wrong ones: one is missing or mistyped, or each stands for the
// other. All applicants pay under one variable symbol: the names, slow to compare, come behind the day, which leaves
// out former years.
QString HasUnpairedPayment(const QString& application, const QString& types) {
  if (!KeepsPaymentLinks()) return "1 = 0";
  return QString(R"((exists (
    select 1
      from PRIHLASKA payer
      join OSOBA on OIDENT = payer.UOIDENT
      join POPLATKY fee on fee.PIDENT = payer.UIDENT and (%2) and fee.STAV in ('S', 'X')
      join FISPRIJ p on p.VAR_SMB = fee.VARS and nvl(p.ZNAMENKO, '+') <> '-'
                       and (payer.UDPRIHL is null or p.PRIPSANO >= add_months(payer.UDPRIHL, -3)) and %4
     where payer.UIDENT = %1 and %3 and %5)
    or exists (
    select 1
      from PRIHLASKA payer
      join PRIHLASKA his on his.UOIDENT = payer.UOIDENT and his.UFAK = payer.UFAK and his.USKR = payer.USKR
      join POPLATKY fee on fee.PIDENT = his.UIDENT and (%2)
                       and (fee.STAV = 'F' or fee.STAV in ('S', 'X') and his.UIDENT = payer.UIDENT)
      join FISPRIJ p on (p.VAR_SMB = fee.VARS and p.SPEC_SMB in (fee.SPECSYMB, to_char(his.UWEBID))
                         or p.SPEC_SMB = fee.VARS and p.VAR_SMB in (fee.SPECSYMB, to_char(his.UWEBID)))
                       and nvl(p.ZNAMENKO, '+') <> '-'
                       and (his.UDPRIHL is null or p.PRIPSANO >= add_months(his.UDPRIHL, -3))
     where payer.UIDENT = %1 and %3)
    or exists (
    select 1
      from PRIHLASKA payer
      join OSOBA person on person.OIDENT = payer.UOIDENT
      join POPLATKY fee on fee.PIDENT = payer.UIDENT and (%2) and fee.STAV in ('S', 'X')
     where payer.UIDENT = %1 and %6)))")
      .arg(application, types, CanStillPay("fee.ACASTKA"),
           "(" + AccountBears("OPRIJMENI") + " and " + AccountBears("OJMENO") +
               " or p.SPEC_SMB is null and p.CASTKA = fee.ACASTKA and " + AccountBearsFamily("OPRIJMENI") + ")",
           kNamesNobody, PaidUnderOtherSymbols());
}

// Whoever sent his application by post, too, has paid the one on the web, which nobody takes over then.
static QString HasPaidOnWebOnly(const QString& application) {
  return QString(R"(exists (
    select 1
      from PRIHLASKA payer
      join OSOBA on OIDENT = payer.UOIDENT
      join WUCHA web on web.URODC = ORODC and web.UFAK = payer.UFAK and web.USKR = payer.USKR
     where payer.UIDENT = %1
       and not exists (select 1 from PRIHLASKA where UWEBID = web.UIDENT)
       and not exists (select 1 from AUCHA where UWEBID = web.UIDENT)
       and (exists (select 1 from PLATBY came
                     where came.UWEBID = web.UIDENT and came.ROK = web.USKR and came.STAV = '0')
            or exists (select 1 from FISPRIJ p
                        where p.SPEC_SMB in (to_char(web.UIDENT), OIDOS) and p.VAR_SMB in %2
                          and nvl(p.ZNAMENKO, '+') <> '-' and p.PRIPSANO >= trunc(nvl(web.UDUZAVRENO, web.UDT))
                          and %3))))")
      .arg(application, kSymbolsOfWebFee, CanStillPay("p.CASTKA"));
}

// His application was deleted and taken over again. What was marked as paid by hand there, no payment tells.
static QString HasPaidFormerFee(const QString& application) {
  return QString(R"(exists (
    select 1
      from POPLATKY owed
      join POPLATKY former on former.VARS = owed.VARS and former.SPECSYMB = owed.SPECSYMB
                          and decode(former.ROK, owed.ROK, 1) = 1
     where owed.PIDENT = %1 and owed.TYP like 'UPRIZ%' and former.TYP like 'UPRIZ%' and former.STAV = 'O'
       and former.UHRAZENO > 0
       and not exists (select 1 from PRIHLASKA where UIDENT = former.PIDENT)
       and not exists (select 1 from AUCHA where UIDENT = former.PIDENT)))")
      .arg(application);
}

// What was paid on the web after the application had been taken over has met no fee there. A fee that a clerk has
// entered at a faculty that keeps none does not mark the application as paid.
QString MayHavePaidAdmission(const QString& application) {
  return QString(R"((%2 or %3 or %4 or exists (
    select 1 from UPPRILOHA
     where UPUIDENT = %1 and UPPAPLIKACE = 'ZAPL' and UPPTYPS is not null and nvl(UPSCHVALENO, 'N') <> 'Z'
       and UPSTORNO is null)
    or exists (
    select 1
      from PRIHLASKA payer
      join PLATBY came on came.UWEBID = payer.UWEBID and came.ROK = payer.USKR and came.STAV = '0'
     where payer.UIDENT = %1
       and not exists (select 1 from POPLATKY where PIDENT = payer.UIDENT and IDPLATBY is not null))
    or exists (
    select 1 from POPLATKY paid
     where paid.PIDENT = %1 and paid.TYP like 'UPRIZ%' and paid.STAV = 'F' and nvl(paid.SP1STAV, '-') <> 'X'
       and not exists (select 1 from POPLATKY owed
                        where owed.PIDENT = paid.PIDENT
                          and (owed.STAV = 'S' and owed.TYP like 'UPRIZ%'
                               or owed.STAV in ('S', 'X') and owed.TYP = 'XCZVZ' and owed.VYROZUMENI = 'U')))))")
      .arg(application, HasUnpairedPayment(application, "TYP like 'UPRIZ%' or TYP = 'XCZVZ' and VYROZUMENI = 'U'"),
           HasPaidOnWebOnly(application), HasPaidFormerFee(application));
}

const QString kNotTakenOver = R"(
  web.UPLATNA = 'A' and web.USKR >= to_char(add_months(sysdate, -9), 'YYYY')
  and not exists (select 1 from PRIHLASKA where UWEBID = web.UIDENT)
  and not exists (select 1 from AUCHA where UWEBID = web.UIDENT))";
const QString kNameOnWeb =
    "decode(web.UZRUSENO, 'A', 'zrušená', 'nepřevzatá') || ' webová přihláška ' || web.UIDENT || ' na rok ' || web.USKR";

QString NotTakenOverUnder(const QString& variableSymbol) {
  return "(" + kNotTakenOver + " and " + variableSymbol + " in " + kSymbolsOfWebFee + ")";
}

// Whoever has no number of his own yet pays under that of the application.
QString NotTakenOverFor(const QString& variableSymbol, const QString& specificSymbol) {
  return QString(R"((%1
    and (web.UIDENT = case when regexp_like(%2, '^[0-9]{1,9}$') then to_number(%2) end
         or web.URODC in (select ORODC from OSOBA where OIDOS = %2))))")
      .arg(NotTakenOverUnder(variableSymbol), specificSymbol);
}

// One that was taken out of the pairing together with the payment that it returned waits for nobody. Nor does one that
// returned only a part of a payment, which has paid its fee.
bool HasUnpairedNegativePayment(const PaymentKey& payment) {
  return !Rows(R"(
    select other.ID
      from FISPRIJ own
      join FISPRIJ other on other.VAR_SMB = own.VAR_SMB and other.SPEC_SMB = own.SPEC_SMB
                        and other.FAKULTA = own.FAKULTA and other.ID <> own.ID
     where own.ID = :PAYMENT and own.FAKULTA = :FAK and other.ZNAMENKO = '-'
       and own.FAKULTA in (select PATAG from PARAMS)
       and not exists (select 1 from FISMEZI m where m.ID_FIS = other.ID and m.FAKULTA = other.FAKULTA)
       and not (exists (select 1 from FISNEPAROVAT where FNID = other.ID and FNFAKULTA = other.FAKULTA)
                and nvl((select max(nvl2(FNID, 1, 0))
                           from FISPRIJ back left join FISNEPAROVAT on FNID = back.ID and FNFAKULTA = back.FAKULTA
                          where back.VAR_SMB = other.VAR_SMB and back.SPEC_SMB = other.SPEC_SMB
                            and back.FAKULTA = other.FAKULTA and nvl(back.ZNAMENKO, '+') <> '-'
                            and abs(back.CASTKA) = abs(other.CASTKA)), 1) = 1))",
               payment.Values())
              .Empty();
}

void InsertPaymentMark(const PaymentKey& payment, PaymentMark mark, const QString& caption) {
  const QVariantMap row = { { "FNID", payment.Id },
                            { "FNFAKULTA", payment.Faculty },
                            { "FNTYP", QString(QChar(char(mark))) },
                            { "FNKDO", CurrentLogin },
                            { "FNDT", Clock() } };
  InsertValues("FISNEPAROVAT", row, caption);
}

void RemovePaymentMarks(const PaymentKey& payment) {
  Change("delete from FISNEPAROVAT where FNID = :PAYMENT and FNFAKULTA = :FAK", payment.Values(),
         "chyba pri navraceni do plateb");
}

bool SetApplicationPaid(int application, const QString& flag, const QString& condition, QVariantMap values) {
  values.insert({ { "FLAG", flag }, { "APPLICATION", application } });
  return Change(
             "update PRIHLASKA set UPLATBA = :FLAG, UKDO = 'RUCNI_PAROVANI', UDT = sysdate"
             " where UIDENT = :APPLICATION and " +
                 condition,
             values, "Nepodařilo se do přihlášky uložit údaj o zaplacení") > 0;
}
