#include "domain/fees/application_fee_mail.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static QString TwoDigits(const QString& text) { return text.rightJustified(2, '0'); }

static bool OpenApplication(Query& application, int key) {
  application.SetSql(
      R"(
        select UMAIL, UOIDENT, UWEBID, URODC, UFID, UDRUH, UFST, UOBOR, UFAK, USKR, UUSTAV, USTUPR, UVYJAZYK,
               UPRIJMENI, UJMENO, URMISTO,
               (select DOCUMENT from DOCY, FDOPARAM where DOCID = POKYNYCS and FID = UFID) POKYNYCS,
               (select DOCUMENT from DOCY, FDOPARAM where DOCID = POKYNYEN and FID = UFID) POKYNYEN
          from NUCHA
         where UIDENT = :ID)");
  application.Params["ID"].Value = key;
  return OpenQuery(application) && !application.Empty();
}

static std::vector<MailTag> ApplicationTags(Query& application, int key) {
  const auto of = [&](const char* column) { return application[column].Text(); };
  const auto inCodes = [&](const char* table, const char* column, bool english) {
    return english ? GetCodeNameEn(table, of(column)) : GetCodeName(table, of(column));
  };
  const QString born = of("URODC"), month = born.mid(2, 2);
  return {
    { "<id>", QString::number(key) },
    { "<id_prihl>", of("UWEBID") },
    { "<rr>", TwoDigits(born.left(2)) },
    { "<mm>", TwoDigits(QString::number(month.toInt() < 13 ? month.toInt() : month.toInt() - 50)) },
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
  const auto first = [](Query& query, const char* column) {
    const QString text = query.Active() && !query.Empty() ? query[column].Text() : QString();
    return text.isEmpty() ? QString("???") : text;
  };
  Query fee;
  fee.SetSql(
      R"(
        select TYP, ACASTKA, MENA, VARS, SPECSYMB, FAKULTA
          from POPLATKY
         where STAV <> 'O' and PIDENT = :ID and TYP like 'UPRIZ%'
         order by decode(STAV, 'S', 0, 1), ID desc)");
  fee.Params["ID"].Value = key;
  const bool found = OpenQuery(fee) && !fee.Empty();
  Query account;
  account.SetSql(
      R"(
        select PREDCISLI, UCET, BANKA, SWIFT, IBAN
          from table(fce_ucet_poplatky(:FAK, :TYP, :SKR, :FST, :DRUH, :STUPR, :OBOR, :USTAV)))");
  account.Params["FAK"].Value = found && !fee["FAKULTA"].IsNull() ? fee["FAKULTA"].Text() : application["UFAK"].Text();
  account.Params["TYP"].Value = found ? fee["TYP"].Text() : QString();
  for (const char* column : { "SKR", "FST", "DRUH", "STUPR", "OBOR", "USTAV" })
    account.Params[column].Value = application[QString("U") + column].Text();
  if (found) OpenQuery(account);
  const QString prefix = first(account, "PREDCISLI");
  return {
    { "<ucet>", (prefix == "???" ? QString() : prefix + "-") + first(account, "UCET") },
    { "<banka>", first(account, "BANKA") },
    { "<iban>", first(account, "IBAN") },
    { "<swift>", first(account, "SWIFT") },
    { "<castka>", first(fee, "ACASTKA") },
    { "<mena>", first(fee, "MENA") },
    { "<varsymb>", first(fee, "VARS") },
    { "<specsymb>", first(fee, "SPECSYMB") },
  };
}

bool SendApplicationFeeMail(ApplicationFee change, int application) {
  Query row;
  if (!OpenApplication(row, application)) return false;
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
