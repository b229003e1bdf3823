/*
 * Finds out how an applicant can sign in to the web application and stops an e-mail address that
 * leads to somebody else. ValidLogin and FindRegistrationEmail look up the stored ways in, while
 * AddressCheck compares an address first with the registrations, then with the person and
 * application records. One button handler mails instructions for the best way found, the other
 * changes the registration address within one transaction. The person in question comes from the
 * row that the applicant window holds in QUcha1. CheckOwner must run before Registered or
 * UnknownOwner is read, because it sets both.
 */
#include "programs/applicant/record/web_access_check.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/validation/checked_item.h"
#include "programs/applicant/record/registration_email_dialog.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// On WUCHAMAIL: the registrations of :PERSON, also those that only his web applications lead to.
static const QString kOfPerson = R"(
  (OIDENT = :PERSON
   or ID in (select IDU from PRIHL2WUCHAMAIL, PRIHLASKA where IDPRIHL = UWEBID and UOIDENT = :PERSON)))";

static QString Shown(const char* column) { return FUchazec->QUcha1[column].Text(); }

// ---- the ways in

static bool HasCentralPasswords() {
  return AtUniversity() && Settings().CentralPasswordInstallations.Contains(InstallationCode);
}

// Empty without a valid one. ofMember: it counts only for who studies or has a role on the web.
static QString ValidLogin(const QString& person, bool ofMember) {
  // An open end passes through nvl, as sysdate stands in for it. The end date is compared with the
  // start of today: a login valid to 5 May 00:00 still counts on 5 May at 14:00, which a
  // comparison with plain sysdate would refuse.
  const QString valid = HasCentralPasswords()
                            ? "STDOWNER.PKG_AUTH.GET_PASSWORD_STATUS(OIDOS) in ('VALID_INTERNAL', 'VALID_EXTERNAL')"
                            : R"(
    exists (select 1 from OSOBALOGIN l
             where l.OIDENT = :PERSON and nvl(PLATNOSTOD, sysdate) <= sysdate and nvl(PLATNOSTDO, sysdate) >= trunc(sysdate)))";
  const QString member = R"(
    and (exists (select 1 from STUDIUM where SOIDENT = :PERSON)
         or exists (select 1 from XXWEB
                     where XOIDENT = :PERSON and nvl(XOD, sysdate) <= sysdate and nvl(XDO, sysdate) >= trunc(sysdate))))";
  // The condition sits in the where clause, so an invalid login yields no row and an empty text.
  // Somebody without OLOGIN signs in under OIDOS.
  return Value("select nvl(OLOGIN, OIDOS) from OSOBA where OIDENT = :PERSON and " + valid + (ofMember ? member : ""),
               { { "PERSON", person } }, "Chyba kontroly hesla")
      .toString();
}

static QString FindRegistrationEmail(const QString& person) {
  // Several registrations may lead to one person; the order puts the one with the highest ID
  // first. The outer brackets of kOfPerson keep its "or" together, so it can also follow an "and",
  // as in TRegMailClick.
  return Value("select EMAIL from WUCHAMAIL where " + kOfPerson + " order by ID desc", { { "PERSON", person } },
               "Chyba kontroly registračního e-mailu")
      .toString();
}

QString RegistrationMailOrLogin(const QString& person) {
  // A login of somebody who neither studies nor has a role is passed over here, and the
  // registration address is tried instead.
  QString way = ValidLogin(person, true);
  if (way.isEmpty()) way = FindRegistrationEmail(person);
  return way.isEmpty() ? "?" : way;
}

// ---- whose an address is

namespace {
// The purpose sets how strict the answers are. An address registered to another person is refused
// for all three; one registered to nobody known passes silently for Save, but needs the user's
// consent for the other two.
enum class Purpose { Instructions, Registration, Save };

class AddressCheck {
 public:
  AddressCheck(const QString& address, Purpose purpose) : address_(address), purpose_(purpose) {}
  bool CheckOwner();   // among the registrations
  bool CheckUnique();  // among persons and applications

  bool Registered = false;  // to the applicant, or to nobody known
  // Set when the address is registered, yet neither the registration nor an application linked to
  // it names a person.
  bool UnknownOwner = false;

 private:
  bool RefuseUse(const QString& warning) const;

  const QString address_;
  const Purpose purpose_;
  // Built from address_, so it has to stay declared after it: members are initialised in the order
  // of declaration.
  const QVariantMap values_{ { "MAIL", address_ }, { "PERSON", Shown("UOIDENT") } };
};
}  // namespace

static const QString kRisk = "\r\nMůže dojít ke zpřístupnění osobních údajů cizí osobě.\r\n";

bool AddressCheck::RefuseUse(const QString& warning) const {
  // Only a save is led to the edit field, where the user has the address in front of him.
  if (purpose_ == Purpose::Save) LeadTo(FUchazec->EditUMail);
  ShowMsgLarge(warning);
  return false;
}

bool AddressCheck::CheckOwner() {
  // An empty address is nobody's, so it passes and leaves both flags false.
  if (address_.isEmpty()) return true;
  // A registration names its person directly or through the applications linked to it, and the
  // union asks both ways. An owner that is null arrives as an empty text and is needed below.
  QStringList owners;
  for (Dataset& owner : Rows(R"(
    select OIDENT from WUCHAMAIL where upper(EMAIL) = upper(:MAIL)
    union
    select UOIDENT from WUCHAMAIL, PRIHL2WUCHAMAIL, PRIHLASKA
     where upper(EMAIL) = upper(:MAIL) and IDU = ID and UWEBID = IDPRIHL
    order by 1)",
                             { { "MAIL", address_ } }, "Chyba kontroly uchazečského e-mailu 1"))
    owners << owner["OIDENT"].Text();
  // The order of these steps matters. For applicant 17, owners "" and "17" give Registered, no
  // UnknownOwner and an empty rest, so the address is his. A lone "" gives Registered and
  // UnknownOwner. If his own number were removed before UnknownOwner is set, his own address would
  // look like one of unknown owner.
  Registered = !owners.isEmpty();
  owners.removeAll(QString());
  UnknownOwner = Registered && owners.isEmpty();
  owners.removeAll(Shown("UOIDENT"));

  const QString head = "Upozornění !!!\r\nUchazečův e-mail (" + address_ + ")\r\nje zaregistrován";
  if (!owners.isEmpty()) {
    const QString warning = head + " jinou osobou\r\n(ID osoby " + owners.join(", ") + ")";
    if (purpose_ == Purpose::Instructions) return !ShowMsg(warning);
    return RefuseUse(warning + kRisk + "\r\nPoužítí tohoto e-mailu není možné");
  }
  return !UnknownOwner || purpose_ == Purpose::Save ||
         AskYesNo(head + ", ale v tuto chvíli nelze zjistit jakou osobou." + kRisk +
                      "Chcete opravdu použít tento e-mail" +
                      (purpose_ == Purpose::Instructions ? " jako přístup uchazeče do Přijímacího řízení" : ""),
                  true);
}

bool AddressCheck::CheckUnique() {
  if (address_.isEmpty()) return true;
  // Groups the finds by person, in order of number, so that somebody found twice is named once:
  // "12 (osobní údaje, přihláška), 40 (přihláška)".
  std::map<int, QStringList> sources;
  for (Dataset& other : Rows(R"(
    select UOIDENT OSOBA, 'přihláška' ZDROJ from PRIHLASKA where upper(UMAIL) = upper(:MAIL) and UOIDENT <> :PERSON
    union
    select OIDENT, 'osobní údaje' from OSOBA where upper(OMAIL) = upper(:MAIL) and OIDENT <> :PERSON
    order by 1, 2)",
                             values_, "Chyba kontroly jedinečnosti uchazečského e-mailu"))
    sources[other["OSOBA"].AsInt()] << other["ZDROJ"].Text();
  if (sources.empty()) return true;
  QStringList others;
  for (const auto& [person, where] : sources) others << QString("%1 (%2)").arg(person).arg(where.join(", "));
  return RefuseUse(QString("Upozornění !!!\r\n") +
                   (purpose_ == Purpose::Registration ? "Nový e-mail zadaný jako registrační" : "Uchazečův e-mail") +
                   " (" + address_ + ")\r\nje v osobních údajích již evidován u jiné osoby\r\n(ID osoby " +
                   others.join(", ") + ")." + kRisk + "\r\n" +
                   (purpose_ == Purpose::Instructions ? "Pro odeslání e-mailu nelze použít tento e-mail"
                                                      : "Použití tohoto e-mailu není možné"));
}

bool CheckEmailOfApplication() {
  AddressCheck check(Shown("UMAIL"), Purpose::Save);
  // The second check runs only when the first has passed, so the user gets no two refusals for one
  // address.
  return check.CheckOwner() && check.CheckUnique();
}

// ---- the buttons

namespace {
// Template and Tags belong together, as the tags fill what that template expects. Way and Name are
// the same words in two grammatical cases: Way goes into the question, Name into the confirmation.
struct Instructions {
  QString Template, Way, Name;  // Way: after "pomocí"
  std::vector<MailTag> Tags;
};
}  // namespace

static void PosliInstrukcePrihlaseni(Instructions instructions) {
  if (Shown("UMAIL").isEmpty()) return void(ShowMsg("Uchazeči nelze odeslat e-mail, protože jej nemá vyplněn."));
  // Added to the function's own copy, because the address of the web application is common to all
  // three templates.
  instructions.Tags.push_back({ "<pitevorurl>", WebAppUrl });
  // The mail goes to the address of the application, even when the way in is a registration under
  // a different one.
  const bool sent = SendMailNG({ .Application = "prijimacky",
                                 .Template = instructions.Template,
                                 .Faculty = CurrentFaculty,
                                 .Tags = instructions.Tags,
                                 .Persons = { Shown("UOIDENT") },
                                 .Mails = { Shown("UMAIL") },
                                 .Applications = { Shown("UIDENT") },
                                 .WebApplications = { Shown("UWEBID") } });
  ShowMsg(sent ? "Uchazeči byl odeslán e-mail s instrukcemi pro přihlášení\r\ndo Přijímacího řízení (" +
                     instructions.Name + ")."
               : "Odeslání e-mailu uchazeči s instrukcemi pro přihlášení do Přijímacího řízení se nezdařilo.");
}

static void TPristupPPRClick(TComponent*) {
  // With central passwords a login counts only for a member; elsewhere its validity is enough.
  // RegistrationMailOrLogin asks for membership in both cases.
  const QString person = Shown("UOIDENT"), address = Shown("UMAIL"), login = ValidLogin(person, HasCentralPasswords());
  AddressCheck check(address, Purpose::Instructions);
  QString registration = FindRegistrationEmail(person);
  // Only without any stored way in does the application's own address come into question. If it is
  // registered without a known owner and the user agrees, it is treated as the applicant's
  // registration.
  if (login.isEmpty() && registration.isEmpty()) {
    if (!check.CheckOwner()) return;
    if (check.Registered) registration = address;
  }
  // The ways are tried from the weakest up, each better one overwriting the last: the link needs
  // nothing, a registration beats it, a login beats both. With a registration and a login, the
  // mail is "login_tevor".
  Instructions way{
    "reg_ucha", "garantovaného odkazu", "garantovaný odkaz", { { "<email>", address }, { "<oident>", person } }
  };
  if (!registration.isEmpty())
    way = { "login_ucha", "registračního e-mailu", "registrační e-mail", { { "<email>", registration } } };
  if (!login.isEmpty()) way = { "login_tevor", "loginu", "login", { { "<login>", login } } };
  const QString question = "Uchazeč má přístup do Přijímacího řízení pomocí: " + way.Way +
                           "\r\nMá se mu odeslat e-mail s instrukcemi pro přihlášení";
  // Uniqueness is checked only after the user has agreed to send, so its warning does not appear
  // to somebody who only wanted to see the way in.
  if (AskYesNo(question, true) && check.CheckUnique()) PosliInstrukcePrihlaseni(way);
}

// The applicant has registered the new address himself: his web applications move under it.
static void MoveToRegistration(const QVariantMap& values, const QString& failure) {
  // Of several registrations under the address, the latest is the target.
  const QString target = "(select max(ID) from WUCHAMAIL where upper(EMAIL) = upper(:MAIL))";
  const QString his = "(IDPRIHL = :WEB or IDU in (select ID from WUCHAMAIL where OIDENT = :PERSON))";
  // The insert must precede the delete, since it reads the links that the delete removes. If
  // application 900 hangs on his registrations 5 and 6 and the target is 8, distinct makes one new
  // link 8-900, then 5-900 and 6-900 go. Applications already under the target are left out, so no
  // link is doubled.
  Change("insert into PRIHL2WUCHAMAIL (IDU, IDPRIHL) select distinct " + target +
             ", IDPRIHL from PRIHL2WUCHAMAIL where " + his +
             " and IDPRIHL not in (select IDPRIHL from PRIHL2WUCHAMAIL where IDU = " + target + ")",
         values, failure);
  Change("delete from PRIHL2WUCHAMAIL where " + his + " and IDU <> " + target, values, failure);
}

static void TRegMailClick(TComponent*) {
  const QString old = FUchazec->eRegMail.Text(), address = EnterNewRegistrationEmail(old);
  AddressCheck check(address, Purpose::Registration);
  if (address.isEmpty() || !check.CheckOwner() || !check.CheckUnique()) return;
  const QString failure = "Chyba při změně reg. e-mailu";
  const QVariantMap values{
    { "MAIL", address }, { "OLD", old }, { "PERSON", Shown("UOIDENT") }, { "WEB", Shown("UWEBID") }
  };
  // The throws below leave before Commit, so a half-made change of registrations is not confirmed.
  DbTransaction together;
  // An address of unknown owner already has its registration, so the links move under that one.
  // Otherwise the applicant's existing registration is simply given the new address.
  if (check.UnknownOwner) {
    MoveToRegistration(values, failure);
  } else if (
      Change(
          "update WUCHAMAIL set EMAIL = :MAIL where upper(EMAIL) = upper(:OLD) and nvl(OIDENT, :PERSON) = :PERSON and " +
              kOfPerson,
          values, failure) == 0) {
    // No row changed means that the old address is not among the registrations leading to this
    // person.
    throw Error(failure + "\r\nRegistrace s e-mailem " + old + " této osobě nepatří.");
  }
  // A refusal ends the whole change here, whereas TakeOverWebApplication only notes it.
  const QString refusal = LinkRegistrationMails(Shown("UOIDENT").toInt(), Shown("UWEBID"), address);
  if (!refusal.isEmpty()) throw Error(refusal);
  together.Commit();
  RefreshApplicantSelection();
  ShowMsg("Registrační e-mail byl změněn.");
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.TPristupPPR.OnClick = TPristupPPRClick;
  f.TRegMail.OnClick = TRegMailClick;
});
