/*
 * Sends an applicant one templated e-mail about a change of his fee. The application's row is read
 * once and stays open as the source of the tags that fill the template. Only a fresh registration
 * also needs the fee itself and the account to pay it to, so these are looked up for that change
 * alone. The result is false when the application can't be read or the mail can't be sent, and
 * true when it went out or there was nothing to send.
 */
#include "domain/fees/application_fee_mail.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/fees/price_list.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// The extern declaration in the header gives this constant its external linkage; a const at
// namespace scope would otherwise be visible in this file only.
const QString kMustHearThatHeOwes =
    "Uchazeč dostal e-mail, že poplatek za přihlášku je uhrazen. Dejte mu vědět, že ho má ještě zaplatit.";

// Pads on the left, so "5" gives "05" and empty text gives "00". Longer text isn't cut.
static QString TwoDigits(const QString& text) { return text.rightJustified(2, '0'); }

// False both when the query fails and when no such application exists. The instructions come from
// subselects in the column list, so an application without them still has its row, with these two
// columns null. The query must stay open while the tags are built, as they read its columns.
static bool OpenApplication(Query& application, int key) {
  application.SetSql(
      R"(
        select UMAIL, UOIDENT, UWEBID, URODC, UFID, UDRUH, UFST, UOBOR, UFAK, USKR, UAGENTURA, USTUPR, UVYJAZYK,
               UCZV, UPRIJMENI, UJMENO, URMISTO,
               (select DOCUMENT from DOCY, FDOPARAM where DOCID = POKYNYCS and FID = UFID) POKYNYCS,
               (select DOCUMENT from DOCY, FDOPARAM where DOCID = POKYNYEN and FID = UFID) POKYNYEN
          from NUCHA
         where UIDENT = :ID)");
  application.Params["ID"].Value = key;
  return OpenQuery(application) && !application.Empty();
}

// Every tag is filled whichever template is sent, so a template may use any of them. Texts of the
// code lists are looked up by the code in the application's row, once in Czech and once in
// English.
static std::vector<MailTag> ApplicationTags(Query& application, int key) {
  const auto of = [&](const char* column) { return application[column].Text(); };
  const auto inCodes = [&](const char* table, const char* column, bool english) {
    return english ? GetCodeNameEn(table, of(column)) : GetCodeName(table, of(column));
  };
  // Czech birth numbers add 50 to the month for women, and may add another 20, to either sex. So
  // "62" gives 62 % 50 % 20 = 12, "71" gives 21 % 20 = 1, and "32" gives 12. <mm> has this real
  // month, <mm50> the digits as they stand. A missing birth number gives "00" in both.
  const QString born = of("URODC"), month = born.mid(2, 2);
  return {
    { "<id>", QString::number(key) },
    { "<id_prihl>", DefaultIfEmpty(of("UWEBID"), QString::number(key)) },  // one on paper has only its own
    { "<rr>", TwoDigits(born.left(2)) },
    { "<mm>", TwoDigits(QString::number(month.toInt() % 50 % 20)) },
    { "<mm50>", TwoDigits(month) },
    { "<dd>", TwoDigits(born.mid(4, 2)) },
    { "<druh>", inCodes("DRUH", "UDRUH", false) },
    { "<druh_en>", inCodes("DRUH", "UDRUH", true) },
    { "<fst>", inCodes("FST", "UFST", false) },
    { "<fst_en>", inCodes("FST", "UFST", true) },
    { "<obor>", of("UOBOR") + " - " + inCodes("OBOR", "UOBOR", false) },
    { "<obor_en>", of("UOBOR") + " - " + inCodes("OBOR", "UOBOR", true) },
    { "<pokyny>", of("POKYNYCS").trimmed() },
    { "<apokyny>", of("POKYNYEN").trimmed() },
    { "<jmeno>", of("UJMENO") },
    { "<prijmeni>", of("UPRIJMENI") },
    { "<rodc>", born },
    { "<rmisto>", of("URMISTO") },
    { "<hash>", MakeMailLinkHash(QString::number(key)) },
    { "<jazyk>", inCodes("JAZYK", "UVYJAZYK", false) },
    { "<jazyk_en>", inCodes("JAZYK", "UVYJAZYK", true) },
  };
}

// How the fee is to be paid.
static std::vector<MailTag> PaymentTags(Query& application, int key) {
  // Only the first row is used: a fee in state S goes before the others, and among equals the one
  // with the highest ID wins. Fees in state O don't count.
  Query fee;
  fee.SetSql(
      R"(
        select TYP, ACASTKA, MENA, VARS, SPECSYMB, FAKULTA
          from POPLATKY
         where STAV <> 'O' and PIDENT = :ID and TYP like 'UPRIZ%'
         order by decode(STAV, 'S', 0, 1), ID desc)");
  fee.Params["ID"].Value = key;
  const bool found = OpenQuery(fee) && !fee.Empty();
  const auto ofFee = [&](const char* column) { return found ? fee[column].Text() : QString(); };
  const auto of = [&](const char* column) { return application[column].Text(); };
  FeeAccount account;
  // The type and currency come from the fee and the rest from the application. The faculty is that
  // of the fee, and that of the application only where the fee has none.
  const auto find = [&] {
    account = FindFeeAccount({ .Faculty = DefaultIfEmpty(ofFee("FAKULTA"), of("UFAK")),
                               .Year = of("USKR"),
                               .FeeType = ofFee("TYP"),
                               .Kind = of("UDRUH"),
                               .Form = of("UFST"),
                               .Programme = of("USTUPR"),
                               .Field = of("UOBOR"),
                               .Institute = of("UAGENTURA"),  // as its price
                               .Language = of("UVYJAZYK"),
                               .Cid = of("UCZV"),
                               .Currency = ofFee("MENA") });
  };
  // Without a fee there is no type or currency to search by, so the account stays as it was
  // constructed.
  if (found) Attempt(find);
  const auto orUnknown = [](const QString& text) { return DefaultIfEmpty(text, "???"); };
  const bool onlyIban = found && account.Account != "???" && !account.Account.contains('/');
  return {
    { "<ucet>", orUnknown(account.Account.section('/', 0, 0)) },
    { "<banka>", onlyIban ? account.BankCode : orUnknown(account.BankCode) },
    { "<iban>", orUnknown(onlyIban ? account.Account : account.Iban) },
    { "<swift>", orUnknown(account.Swift) },
    { "<castka>", orUnknown(ofFee("ACASTKA")) },
    { "<mena>", orUnknown(ofFee("MENA")) },
    { "<varsymb>", orUnknown(ofFee("VARS")) },
    { "<specsymb>", orUnknown(ofFee("SPECSYMB")) },
  };
}

// The row is read before the kind of change is looked at, so a missing application gives false
// even for None. An applicant without an address counts as done, not as failed, and the caller
// can't tell this from a mail that was sent.
bool SendApplicationFeeMail(ApplicationFee change, int application) {
  Query row;
  if (!OpenApplication(row, application)) return false;
  // The number of the enumerator is part of the template's name: Registered gives "zmena_1", Free
  // gives "zmena_4". Reordering ApplicationFee, or inserting a value before the last, would send
  // other templates.
  const QString mail = row["UMAIL"].Text(), person = row["UOIDENT"].Text(),
                form = "zmena_" + QString::number(int(change));
  if (change == ApplicationFee::None || mail.isEmpty()) return true;
  TemplatedMail message{ .Application = "prijimacky",
                         .Template = form,
                         .Faculty = CurrentFaculty,
                         .Tags = ApplicationTags(row, application),
                         .Persons = { person },
                         .Mails = { mail },
                         .Applications = { QString::number(application) },
                         .WebApplications = { row["UWEBID"].Text() } };
  // The other changes need no payment details, so neither the fee nor its account is searched for
  // them.
  if (change == ApplicationFee::Registered) {
    for (const MailTag& tag : PaymentTags(row, application)) message.Tags.push_back(tag);
  }
  if (!SendMailNG(message)) {
    ShowMsg("Odeslání e-mailu (" + person + ") o zaevidování/zaplacení přihlášky se nezdařilo.");
    return false;
  }
  if (IsDebugSession) ShowMsg("LADĚNÍ: Byl odeslán e-mail \"" + form + "\".");
  return true;
}
