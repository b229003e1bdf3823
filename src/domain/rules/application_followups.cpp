/*
 * Carries out the steps that accompany an application on its way into a study; they are mostly
 * independent of each other. The fee mail reads the application once and turns the row into
 * template tags, adding the payment details only at registration. Attachments change owner by
 * updates, specific needs go through the package pkg_zdravomez, and the timetable is reached by a
 * stored function or by the key of an examination row. Failures come back as false, -1 or an
 * answer without numbers, so callers must check the result.
 */
#include "domain/rules/application_followups.h"

#include "common/feature_switches.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_registration.h"

// ---- the e-mail about the fee

static QString TwoDigits(const QString& text) { return text.rightJustified(2, '0'); }

static bool OpenApplication(Query& application, int key) {
  // The instructions come from subqueries, so an application whose field has none still gives a
  // row, with nulls in their place.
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
  // The birth number starts with year, month and day, and women have 50 added to the month: from
  // "995507" come rr 99, mm 05, mm50 55 and dd 07.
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
  // The comparison with 'O' also drops fees whose STAV is null, since SQL does not take it for
  // true. Of several fees the first is used.
  fee.SetSql(
      R"(
        select TYP, ACASTKA, MENA, VARS, SPECSYMB, FAKULTA
          from POPLATKY
         where STAV <> 'O' and PIDENT = :ID and TYP like 'UPRIZ%')");
  fee.Params["ID"].Value = key;
  const bool found = OpenQuery(fee) && !fee.Empty();
  Query account;
  account.SetSql(
      R"(
        select PREDCISLI, UCET, BANKA, SWIFT, IBAN
          from table(fce_ucet_poplatky(:FAK, :TYP, :SKR, :FST, :DRUH, :STUPR, :OBOR, :USTAV)))");
  account.Params["FAK"].Value = found && !fee["FAKULTA"].IsNull() ? fee["FAKULTA"].Text() : application["UFAK"].Text();
  account.Params["TYP"].Value = found ? fee["TYP"].Text() : QString();
  // The columns bear a U before the parameter's name, so SKR reads USKR and USTAV reads UUSTAV.
  for (const char* column : { "SKR", "FST", "DRUH", "STUPR", "OBOR", "USTAV" })
    account.Params[column].Value = application[QString("U") + column].Text();
  // Without a fee the account query stays closed, which `first` checks before it reads a column.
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
  // The enumerator's number makes the template's name: Registered is zmena_1, Free is zmena_4.
  // Reordering ApplicationFee would pick other templates.
  const QString mail = row["UMAIL"].Text(), person = row["UOIDENT"].Text(),
                form = "zmena_" + QString::number(int(change));
  // Having nothing to send is a success, but a missing application has already returned false,
  // even for None.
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

// ---- attachments

bool TransferAttachments(const AttachmentTransfer& transfer) {
  struct Way {
    const char *Column, *Key, *What;
  };
  // Column receives the new owner, Key finds the rows of the former one. For a study both are
  // UPSIDENT, so the rows leave the old study; those from a web application keep their UPUWEBID.
  static const std::map<CarriedOver, Way> ways = {
    { CarriedOver::FromWebApplication, { "UPUIDENT", "UPUWEBID", "uchazeče z webové přihlášky" } },
    { CarriedOver::FromApplication, { "UPSIDENT", "UPUIDENT", "z Uchazeče (UPPRILOHA)" } },
    { CarriedOver::FromStudy, { "UPSIDENT", "UPSIDENT", "do nového studia (UPPRILOHA)" } },
  };
  const Way& way = ways.at(transfer.From);
  Query attachments;
  attachments.Params["FORMER"].Value = transfer.FormerOwner;
  attachments.Params["SKR"].Value =
      transfer.From == CarriedOver::FromStudy ? QString::number(GetFacultyParams().pmNoveZkSkr) : transfer.Year;
  const QString which = QString(" where %1 = :FORMER and UPSKR = :SKR").arg(way.Key);
  const auto update = [&](const QString& change, const QVariant& value, const QString& caption) {
    attachments.SetSql("update UPPRILOHA set " + change);
    attachments.Params["VALUE"].Value = value;
    return ExecQuery(attachments, { .Execute = true, .Caption = caption });
  };
  if (!update(way.Column + QString(" = :VALUE") + which, transfer.Owner,
              QString("Nepodařil se přenos příloh ") + way.What))
    return false;
  if (transfer.From != CarriedOver::FromWebApplication) return true;
  // The first update left UPUWEBID alone, so the same condition finds the same rows. UPPKDOVLOZIL
  // is filled only where it is null, so an earlier entry is kept. If this fails, the owners have
  // already been rewritten, so false does not mean that nothing changed.
  return update("UPPKDOVLOZIL = :VALUE" + which + " and UPPDVLOZENI is not null and UPPKDOVLOZIL is null",
                transfer.InsertedBy, "U příloh se nepodařilo nastavit, kdo přílohy vložil");
}

// ---- specific needs. Users without the right on them do not even learn that there are any.

bool DeleteSpecificNeeds(QChar kind, int id) {
  if (kind != 'S' && kind != 'U') return false;
  Query block;
  block.SetSql(QString("BEGIN pkg_zdravomez.%1(:XOIDENT, :ROLE, :XXID, :ID); END;")
                   .arg(kind == 'S' ? "DeleteSident" : "DeleteUident"));
  block.Params = { { "XOIDENT", CurrentUserId }, { "ROLE", CurrentRoleId }, { "XXID", RoleRowId }, { "ID", id } };
  return ExecQuery(block, { .Execute = true, .Caption = "Nepodařil se výmaz z databáze - ZDRAVOMEZ" });
}

bool LinkSpecificNeeds(CarriedOver from, int person) {
  Query block;
  block.SetSql("BEGIN pkg_zdravomez.VazbaZdravOmezeni(:OIDENT); END;");
  block.Params["OIDENT"].Value = person;
  const QString source = from == CarriedOver::FromWebApplication ? "z webové přihlášky" : "z Uchazeče";
  // The link is made whatever the user's rights are, so a user without the right gets a message
  // that does not mention specific needs.
  return ExecQuery(block, { .Execute = true,
                            .Caption = CurrentRights.akZdravOmez ? "Nepodařil se přenos specifických potřeb " + source
                                                                 : "Chyba při kontrole (3)" });
}

namespace {
// Rows neither approved nor refused are only in All, so it can exceed the sum of the other two.
struct NeedsCount {
  int All = 0, Approved = 0, NotApproved = 0;
};
}  // namespace

// Empty when the user lacks the right, when there is no key to ask by, or when the query fails;
// the answer does not tell these apart.
static std::optional<NeedsCount> CountNeeds(const NeedsQuestion& question) {
  if (!CurrentRights.akZdravOmez || (!question.Id && !question.Person && !question.WebApplication)) return {};
  Query needs;
  needs.SetSql(
      R"(
        select ZOSCHVALENO, count(*) ROW_COUNT
          from table(pkg_zdravomez.VratZdravOmezeni(:XOIDENT, null, null, :XXID, :SIDENT, :UIDENT, null, :UWEBID,
                                            :OIDENT))
         group by ZOSCHVALENO)");
  // A key that does not belong to the kind goes in as null. A web application is asked by its own
  // number only, the other kinds also by the person if one is given.
  const auto given = [&](bool given, int key) { return given ? QVariant(key) : QVariant(); };
  const bool web = question.Kind == "PU";
  needs.Params = {
    { "XOIDENT", CurrentUserId },
    { "XXID", RoleRowId },
    { "SIDENT", given(question.Kind == "S", question.Id) },
    { "UIDENT", given(question.Kind == "U", question.Id) },
    { "UWEBID", given(web, question.WebApplication) },
    { "OIDENT", given(!web && question.Person, question.Person) },
  };
  if (IsDebugAccount()) SaveDebugSql(needs, "ZjistiZdravOmez", "txt");
  if (!ExecQuery(needs, { .Caption = "Chyba při zjišťování specifických potřeb" })) return {};
  NeedsCount count;
  for (; !needs.Eof(); needs.Next()) {
    const int rows = needs["ROW_COUNT"].AsInt();
    const QString approved = needs["ZOSCHVALENO"].Text();
    // With 2 rows of A, 1 of N and 3 undecided, All is 6, Approved 2 and NotApproved 1.
    count.All += rows;
    if (approved == "A") count.Approved += rows;
    if (approved == "N") count.NotApproved += rows;
  }
  return count;
}

// The numbers are also left out after a failed query, so (0/0) means that the count was really
// made.
QString GetSpecificNeedsSummary(const NeedsQuestion& question) {
  const QString text = "Specifické potřeby ";
  const std::optional<NeedsCount> count = CountNeeds(question);
  return count ? text + QString("(%1/%2) ").arg(count->Approved).arg(count->NotApproved) : text;
}

// Gives 0 also without the right or after a failure, so 0 does not prove that there are no needs.
int CountSpecificNeeds(const NeedsQuestion& question) { return CountNeeds(question).value_or(NeedsCount()).All; }

// ---- the timetable

int EnrolTimetableSlips(int study, const QString& year, const QString& semester) {
  // A study of 0 is turned down without a message, while a database error below is shown before -1
  // is returned.
  if (!study) return -1;
  ParamList params{ { "P_SIDENT", study },
                    { "P_SKR", year },
                    { "P_SEM", semester },
                    { "RESULT", {}, ParamDirection::Result, DataType::Number } };
  try {
    MainSession().Call("STDOWNER.PKG_STUD2RL.ZAPISLISTKY", params);
    return params["RESULT"].Value.toInt();
  } catch (const Error& error) {
    ShowMsg("Chyba volání procedury ZapisListky: " + error.Text);
    return -1;
  }
}

// Shared by the count and the deletion, so that both concern the same entries. The values come
// from the row on which the dataset stands.
static Where EntriesOf(Dataset& exam) {
  return { "RSSTUDENT = :STUDY and RSZPOVINN = :SUBJECT and RSSKR = :SKR and RSSEM = :SEM",
           { { "STUDY", exam["ZIDENT"].Value() },
             { "SUBJECT", exam["ZPOVINN"].Value() },
             { "SKR", exam["ZSKR"].Value() },
             { "SEM", exam["ZSEM"].Value() } } };
}

int CountTimetableEntries(Dataset& exam) {
  // A failed count must stay apart from 0, which means that the student has no entries.
  return CountRows("ROZVST", EntriesOf(exam), "Nepodařilo se zjistit, zda je student zapsán do rozvrhu").value_or(-1);
}

bool DeleteTimetableEntries(Dataset& exam) {
  const Where entries = EntriesOf(exam);
  Query query;
  query.SetSql("delete from ROZVST where " + entries.Text);
  query.Bind(entries.Values);
  return ExecQuery(query, { .Execute = true, .Caption = "Nepodařil se výmaz předmětu z rozvrhu." });
}
