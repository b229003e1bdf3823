/*
 * Gathers the data for two e-mails, fills the tags of their templates and hands them to
 * SendMailNG. MailChangesToReferents finds its addressees through OtherReferents and sends them a
 * report of changes that the caller has already worded. EmailChybnaDS writes to one applicant,
 * with names from the code lists and links to the web, in Czech and English tags side by side.
 * Neither returns a result: a failed sending ends in a message to the user.
 */
#include "domain/persons/person_mails.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// Returns each address once, even when a referent has both a study and an application of the
// person or shares the address with a colleague.
static QStringList OtherReferents(const QVariant& person) {
  // An empty :OWN has to be let through separately, since KOD <> null is true for no row and would
  // drop everybody. For the same reason nvl gives a study without a state the value '-': it then
  // counts as running, while null not in (...) would leave it out.
  const char query[] = R"(
    select distinct EMAIL from REFERENT
     where EMAIL is not null and (:OWN is null or KOD <> :OWN)
       and KOD in (select SREF from STUDIUM where SOIDENT = :PERSON and nvl(SSTAV, '-') not in ('A', 'Z')
                   union select UREF from PRIHLASKA where UOIDENT = :PERSON)
     order by EMAIL)";
  const QString caption = "Chyba při přípravě informačního e-mailu o změně osobních údajů";
  QStringList addresses;
  for (Dataset& row : Rows(query, { { "PERSON", person }, { "OWN", RoleReferent } }, caption))
    addresses << row["EMAIL"].Text();
  return addresses;
}

void MailChangesToReferents(Dataset& person, const QString& report) {
  const QStringList addresses = OtherReferents(person["OIDENT"].Value());
  // With nobody to write to, the lookups of the user's name and of the faculty are spared too.
  if (addresses.isEmpty()) return;
  // The four parts are joined with blanks whether they are filled or not. A user without titles
  // comes out with a blank at each end, which simplified() below removes together with doubled
  // ones inside.
  const char user[] =
      "select OTITUL || ' ' || OJMENO || ' ' || OPRIJMENI || ' ' || OTITULZA from OSOBAUZIV where OIDENT = :ID";
  // The report exists in Czech only, so the English tag carries the same text under a line that
  // says so.
  const TemplatedMail mail{
    .Application = "student",
    .Template = "osobni_udaje",
    .Faculty = CurrentFaculty,
    .Tags = { { "<jmeno>", person["OJMENO"].Text() },
              { "<prijmeni>", person["OPRIJMENI"].Text() },
              { "<id_osoby>", person["OIDENT"].Text() },
              { "<centr_id_osoby>", person["OIDOS"].Text() },
              { "<zmeny>", report },
              { "<zmeny_en>", "--- NENÍ ANGL. VERZE PROVEDENÝCH ZMĚN V OS. ÚDAJÍCH ---\r\n" + report },
              { "<datum_zmeny>", DateToText(GetServerDateTime().date()) },
              { "<kdo>", Value(user, { { "ID", CurrentUserId } }).toString().simplified() },
              { "<uzivatel>", CurrentLogin },
              { "<fakulta>", GetCodeName("FAK", CurrentFaculty) },
              { "<fakulta_en>", GetCodeNameEn("FAK", CurrentFaculty) } },
    .Mails = addresses,
  };
  if (!SendMailNG(mail))
    ShowMsg("Odeslání e-mailu o změně osobních údajů ostatním příslušným referentům se nezdařilo.");
}

void EmailChybnaDS(Dataset& application, const QString& applicationId, const QString& dataBox) {
  // An application without a web number shows its own key under <uwebid>, so the applicant still
  // has a number to refer to.
  TemplatedMail mail{ .Application = "uchazec",
                      .Template = "chybna_DS_ucha",
                      .Faculty = CurrentFaculty,
                      .Tags = { { "<uwebid>", DefaultIfEmpty(application["UWEBID"].Text(), applicationId) },
                                { "<uident>", applicationId },
                                { "<uds>", dataBox } },
                      .Persons = { application["UOIDENT"].Text() },
                      .Applications = { applicationId },
                      .WebApplications = { application["UWEBID"].Text() } };
  // Each text goes in twice: "druh" fills <druh> with the Czech and <druh_en> with the English
  // wording. A template tag needs both, so add new ones through here.
  const auto add = [&](const QString& tag, const QString& czech, const QString& english) {
    mail.Tags.push_back({ "<" + tag + ">", czech });
    mail.Tags.push_back({ "<" + tag + "_en>", english });
  };
  // Turns the code in a column into its name in both languages. The prefix is put before both: a
  // field of study with code X1 reads "X1 - " and then the name.
  const auto addName = [&](const QString& tag, const char* column, const QString& table, const QString& prefix = {}) {
    const QString code = application[column].Text();
    add(tag, prefix + GetCodeName(table, code), prefix + GetCodeNameEn(table, code));
  };
  // Without a web address both tags are still added, with empty text; the message after sending
  // tells the user that the links are missing. The English link differs only by "&lang=en" at its
  // end.
  const auto addLink = [&](const QString& tag, const QString& target) {
    const QString link = WebAppUrl + "/garantlink.php?gmodul=prijimacky&gscript=redir.php&" + target;
    WebAppUrl.isEmpty() ? add(tag, {}, {}) : add(tag, link, link + "&lang=en");
  };
  addName("fakulta", "UFAK", "FAK");
  addName("fst", "UFST", "FST");
  addName("druh", "UDRUH", "DRUH");
  addName("obor", "UOBOR", "OBOR", application["UOBOR"].Text() + " - ");
  addName("program", "USTUPR", "STUPR");
  addName("jazyk", "UVYJAZYK", "JAZYK");
  // Chosen by the first letter of the kind of study: a code that begins with B adds "&typ=bak".
  // Another letter, or no kind at all, adds nothing, and the link then leads to the conditions of
  // the faculty without a type.
  static const QHash<QString, QString> kinds{
    { "B", "&typ=bak" }, { "D", "&typ=dok" }, { "M", "&typ=mag" }, { "N", "&typ=nav" }
  };
  addLink("url", "glogin=true&redir=osobni_udaje&uident=" + applicationId);
  addLink("studijni", "redir=podminky&fak=" + CurrentFaculty + kinds.value(application["UDRUH"].Text().left(1)));
  // At most one message appears. A success with links stays silent except in a debug session, and
  // the missing web address goes before the debug message.
  if (!SendMailNG(mail)) {
    ShowMsg("Odeslání e-mailu uchazeči (chybná datová schránka) se nezdařilo.");
  } else if (WebAppUrl.isEmpty()) {
    ShowMsg(
        "V Parametrech není nadefinována cesta k webu Tevor, v odeslaném e-mailu uchazeči (chybná datová schránka) nebyly odeslány garantované odkazy do modulu Přijímačky.");
  } else if (IsDebugSession) {
    ShowMsg("LADĚNÍ: Byl odeslán e-mail \"chybná datová schránka\".");
  }
}
