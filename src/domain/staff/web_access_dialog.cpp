/*
 * Runs the modal dialog in which one person's web password and web roles are kept, and holds the
 * functions that store or remove such roles without a window. The constructor lays out the
 * controls, reads the roles and the login state and starts in the browsing state. ShowPanels then
 * switches between browsing, changing the password and adding a role. Confirm checks the panels
 * that are open, writes through SetPersonLoginPassword and StoreWebRole, and reads everything
 * again. Read keeps newLogin_ up to date for the handlers. Roles are rows of XXWEB, and RolesOf
 * builds the condition that picks one person's rows.
 */
#include "domain/staff/web_access_dialog.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/staff/web_logins.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

static const QString kNoDepartment = "---";

static bool ChoosesAnyDepartment() { return CurrentRights.akTajemnik == 4; }

// The list, the offer of new roles and the deletes all start from this condition, so they agree on
// which rows belong to the person. The faculty narrows it only when IsMultiFaculty is set and a
// faculty is given; otherwise the person's rows of every faculty match.
static Where RolesOf(const QString& personId, const QString& faculty) {
  Where roles{ "XOIDENT = :PERSON", { { "PERSON", personId } } };
  if (IsMultiFaculty && !faculty.isEmpty()) AddCondition(roles, { "XFAKULTA = :FAK", { { "FAK", faculty } } });
  return roles;
}

bool ProgramManagesWebAccess() {
  return AgendaLetter() == 'P' || AgendaLetter() == 'T' || (WorksOnStudies() && CurrentRights.akULoginy);
}

// Away from the university a teacher gets "---" and anyone else their own department. At the
// university RoleDepartment wins, unless it is empty or the user may choose any department; then
// the person's own department is proposed.
QString DefaultRoleDepartment(const WebUser& user) {
  if (!AtUniversity()) return user.IsTeacher ? kNoDepartment : user.Department;
  return ChoosesAnyDepartment() || RoleDepartment.isEmpty() ? user.Department : RoleDepartment;
}

void StoreWebRole(const WebUser& user, const QString& roleId, const QString& department) {
  // Only a teacher may hold a role without a department. The placeholder "---" counts as missing
  // only at the university; elsewhere just an empty department is refused. The check stands before
  // the insert, so a refused role leaves no row behind.
  if (!user.IsTeacher && (department.isEmpty() || (AtUniversity() && department == kNoDepartment))) {
    throw Error("Není učitel! Pro založení role je nutné vybrat ústav.");
  }
  Change(R"(
    insert into XXWEB (XOIDENT, XRID, XUCIT, XUSTAV, XSEKCE, XFAKULTA, XPRAVO, XHODNOTA, XKDO, XDT)
    values (:PERSON, :RID, :CODE, :USTAV, '---', :FAK, '---', '---', :WHO, sysdate))",
         { { "PERSON", user.PersonId },
           { "RID", roleId },
           { "CODE", user.Code },
           { "USTAV", department },
           { "FAK", user.Faculty },
           { "WHO", CurrentUserId } },
         "Nepodařil se zápis nového záznamu (role)");
}

// Each field that is set narrows the delete further. With PersonId alone, all roles of the person
// go; Code limits it to the rows stored for that one code, and OfTeachersOnly to roles that
// ROLEWEB marks with 'T' in the given faculty.
void RemoveWebRoles(const WebRoles& which) {
  Where roles = RolesOf(which.PersonId, which.Faculty);
  if (!which.Code.isEmpty()) AddCondition(roles, { "XUCIT = :CODE", { { "CODE", which.Code } } });
  if (which.OfTeachersOnly) {
    AddCondition(roles, { "XRID in (select RID from ROLEWEB where RUCIT = 'T' and RFAKULTA = :FAK)",
                          { { "FAK", which.Faculty } } });
  }
  Change("delete from XXWEB where " + roles.Sql(), roles.Values, "Chyba při vymazávání rolí...");
}

namespace {

// The lower limit is enforced by CheckPassword when the user confirms, the upper one by the entry
// fields themselves, which take no more characters.
constexpr int kShortestPassword = 5, kLongestPassword = 255;

struct TFUloginNew : TVanteroForm {
  UI(TOraQuery, QRole)
  DataSource dsRole{ &QRole };
  UI(TLabel, lLogin, lJmeno, lPocet, lHeslo, lUstav, lPopisNove)
  UI(TPanel, pHeslo, pRole)
  UI(TEdit, eHeslo, eHeslo2, eUstav, eUstavNazev, eFakulta)
  UI(TSpeedButton, bUstav)
  UI(TComboBox, cbRole)
  UI(TDBGrid, gRole)
  UI(TDBText, tPopis)
  UI(TButton, bZmenHeslo, bOdebrat, bPridat, bHesloCAS, bZrusit, bOK, bNavrat, bZmiz)

  explicit TFUloginNew(const WebUser& user);

 private:
  void LayOut();
  void Read();
  void ShowPanels(bool password, bool role);
  void AddRole();
  bool CheckDepartment();
  bool CheckPassword();
  void Confirm();
  void OfferCasMail();
  void RemoveRole();
  void CancelAccess();

  const WebUser user_;
  // False where the installation is listed as having no web passwords, where the university runs
  // in LDAP mode and the person has a PersonNo, or where the login is blocked. The password fields
  // are then disabled and carry the directory marker instead of typed text.
  const bool mayHavePassword_;
  bool newLogin_ = false;     // there is none, or it was cancelled: the next password opens it
  QStringList descriptions_;  // of the roles on offer
};

TFUloginNew::TFUloginNew(const WebUser& user)
    : TVanteroForm("FUloginNew", "Přístup do www aplikací"),
      user_(user),
      mayHavePassword_(!Settings().NoWebPasswordInstallations.Contains(InstallationCode) &&
                       !(AtUniversity() && IsLdapMode && !user.PersonNo.isEmpty()) && !IsLoginBlocked(user.PersonId)) {
  // The order matters: LayOut fills eFakulta before BindCodeList receives it, and Read sets
  // newLogin_ and opens QRole before ShowPanels uses them.
  LayOut();
  BindCodeList({ "USTAV", &eUstav, &eUstavNazev, &bUstav, &eFakulta });
  // Items of cbRole and descriptions_ are filled in step, so one index serves both. With nothing
  // chosen the index is -1, for which value() returns an empty string.
  cbRole.OnChange = [this](TComponent*) { lPopisNove.SetText(descriptions_.value(cbRole.ItemIndex())); };
  bZmenHeslo.OnClick = [this](TComponent*) { ShowPanels(true, false); };
  bNavrat.OnClick = [this](TComponent*) { ShowPanels(false, false); };
  bPridat.OnClick = [this](TComponent*) { AddRole(); };
  bOdebrat.OnClick = [this](TComponent*) { RemoveRole(); };
  bHesloCAS.OnClick = [this](TComponent*) { OfferCasMail(); };
  bZrusit.OnClick = [this](TComponent*) { CancelAccess(); };
  bOK.OnClick = [this](TComponent*) { Confirm(); };
  // ShowPanels sets the focus only while the window is visible, which it is not yet during
  // construction, so the first focus is set here.
  OnShow = [this] {
    if (bPridat.CanFocus()) bPridat.SetFocus();
  };
  Read();
  ShowPanels(false, false);
}

void TFUloginNew::LayOut() {
  const Item settings = Col({
      Row({ Label("Login"), lLogin(user_.Login.toUpper()), Spring }),
      lJmeno(GetCodeName("ZAM", user_.Code)),
      Row({ Label("Počet přiřazených rolí:"), lPocet, Spring }),
      In(pHeslo, { Lines({ { lHeslo("Heslo"), eHeslo }, { Label("Heslo ještě jednou"), eHeslo2 } }) }),
                   In(pRole, { Lines({ { Label("Role pro www aplikace "), cbRole }, { lUstav("Ústav - katedra"), Coded(eUstav, eUstavNazev, bUstav) } }), lPopisNove, eFakulta }),
                                     Spring,
                             });
  Body({ Fill(Row({ Fill(settings), Fill(Col({ Fill(gRole), tPopis })) })),
         Flow({ bZmenHeslo("Změnit heslo"), bOdebrat("Odebrat roli"), bPridat("Přidat roli"), bHesloCAS("Heslo CAS") }),
         Buttons({ bZrusit("Zrušit přístup") }, { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       880, 380);
  AsksAtEscape = false;
  lLogin.SetBold();
  for (TEdit* password : { &eHeslo, &eHeslo2 }) {
    password->SetPassword(true);
    password->SetMaxLength(kLongestPassword);
    password->SetEnabled(mayHavePassword_);
  }
  eFakulta.SetText(user_.Faculty);
  // The faculty is not for the user to change; the field exists to hand it to the department code
  // list.
  eFakulta.SetVisible(false);
  SetVisible({ lUstav, eUstav, eUstavNazev, bUstav, bHesloCAS }, AtUniversity());
  eUstav.SetReadOnly(!ChoosesAnyDepartment());
  bUstav.SetEnabled(ChoosesAnyDepartment());
  // These column names, and RPOPIS below, are the aliases of the select in Read; RemoveRole uses
  // them too. Renaming one means changing all of these places.
  gRole.AddColumn("IDROLE", "Kód", 44);
  gRole.AddColumn("NAZEVROLE", "Název role", 200);
  gRole.AddColumn("KATEDRA", "Katedra", 70);
  gRole.SetFieldLabel("Přiřazené role");
  gRole.SetDataSource(&dsRole);
  tPopis.DataField = "RPOPIS";
  tPopis.SetWordWrap(true);
  tPopis.SetDataSource(&dsRole);
  lPopisNove.SetWordWrap(true);
  QRole.ReadOnly = true;
}

// Called again after every change that keeps the dialog open, so that the grid, the count and the
// login state match the database. The count is of rows: a role held at two departments counts as
// two.
void TFUloginNew::Read() {
  const Where roles = RolesOf(user_.PersonId, user_.Faculty);
  QRole.Close();
  QRole.SetSql(R"(
    select XRID IDROLE, RNAZEV NAZEVROLE, RPOPIS, XUSTAV KATEDRA
      from XXWEB join ROLEWEB on XRID = RID
     where )" + roles.Sql() +
                   " order by XRID, XUSTAV",
               roles.Values);
  RunQuery(QRole);
  lPocet.SetText(QString::number(QRole.Count()));
  // A blocked person is never treated as new, so adding a role does not open an access for them.
  // Since IsLoginBlocked is also true for an empty id, a user without a PersonId is not new
  // either.
  newLogin_ = !HasOpenLogin(user_.PersonId) && !IsLoginBlocked(user_.PersonId);
  // Any record is enough, even one that has ended, so that the roles left behind by an ended
  // access can still be cancelled.
  bZrusit.SetVisible(HasLoginRecord(user_.PersonId));
}

// Both flags false means browsing. Both may be true at once: a first role for a person without an
// open login asks for the password in the same step.
void TFUloginNew::ShowPanels(bool password, bool role) {
  const bool browsing = !password && !role;
  lHeslo.SetText(newLogin_ ? "Heslo" : "Chcete-li změnit heslo, zadejte nové");
  // Typed passwords are wiped at every switch. Where no password may be set, both fields get the
  // directory marker: at 7 characters and equal to each other, it passes the length and match
  // checks of CheckPassword, and it is stored unhashed.
  for (TEdit* edit : { &eHeslo, &eHeslo2 }) edit->SetText(mayHavePassword_ ? QString() : StaffDirectoryPassword);
  pHeslo.SetVisible(password);
  pRole.SetVisible(role);
  SetVisible({ bOK, bNavrat }, !browsing);
  SetEnabled({ bZmiz, bZrusit, gRole }, browsing);
  bPridat.SetEnabled(browsing && user_.Active);
  bOdebrat.SetEnabled(browsing && !QRole.Empty());
  bHesloCAS.SetEnabled(browsing && !user_.PersonNo.isEmpty());
  bZmenHeslo.SetEnabled(mayHavePassword_);
  // The first control that can take the focus gets it. With the password panel open that is
  // eHeslo; with only the role panel cbRole, or bOK when cbRole is locked; while browsing bPridat,
  // or bZmiz for an inactive person.
  for (TControl* first : std::initializer_list<TControl*>{ &eHeslo, &cbRole, &bOK, &bPridat, &bZmiz }) {
    if (Visible() && first->CanFocus()) return first->SetFocus();
  }
}

void TFUloginNew::AddRole() {
  const Where assigned = RolesOf(user_.PersonId, user_.Faculty);
  // The null test is needed: in SQL, NOT IN against a list that contains a null is never true, so
  // a single row without XRID would empty the whole offer. The values of the inner condition must
  // travel along with its text.
  Where offered{ "RID not in (select XRID from XXWEB where XRID is not null and " + assigned.Text + ")",
                 assigned.Values };
  // Roles marked 'T' are offered to teachers only, those marked 'Z' to everybody.
  AddCondition(offered, user_.IsTeacher ? "RUCIT in ('Z', 'T')" : "RUCIT = 'Z'");
  if (IsMultiFaculty) AddCondition(offered, { "RFAKULTA = :FAK", { { "FAK", user_.Faculty } } });
  cbRole.SetItems({});
  descriptions_.clear();
  int preselected = -1;
  for (Dataset& role :
       Rows("select RID, RNAZEV, RPOPIS from ROLEWEB where " + offered.Sql() + " order by RID", offered.Values)) {
    // Count is read before the role is added, so it equals the index the role is about to get. If
    // the faculty's default role is not on offer, nothing is preselected.
    if (role["RID"].Text() == GetFacultyParams(user_.Faculty).pmRoleUcit) preselected = cbRole.Count();
    cbRole.Add(role["RNAZEV"].Text(), role["RID"].Text());
    descriptions_ << role["RPOPIS"].Text();
  }
  if (descriptions_.isEmpty()) throw Error(QString("Žádná role %1není k dispozici.").arg(QRole.Empty() ? "" : "již "));
  cbRole.SetItemIndex(preselected);
  lPopisNove.SetText(descriptions_.value(preselected));
  // The choice is locked only when all three hold: the person has no role yet, the default role
  // was found, and the user may not choose any department. The first role is then always the
  // default one.
  cbRole.SetEnabled(!QRole.Empty() || preselected < 0 || ChoosesAnyDepartment());
  // Elsewhere the department fields are hidden, and Confirm takes the default department directly.
  if (AtUniversity()) eUstav.SetText(DefaultRoleDepartment(user_));
  ShowPanels(newLogin_, true);
}

// A non-teacher must have a real department. A teacher may go without one: a user who may choose
// any department is asked whether to fill in "---", which passes without a look into the code
// list. Everything else has to pass CheckCode for the person's faculty.
bool TFUloginNew::CheckDepartment() {
  if (!AtUniversity()) return true;
  const QString department = TrimEntry(eUstav);
  if (!user_.IsTeacher && (department.isEmpty() || department == kNoDepartment)) {
    return Refuse({ eUstav }, "Není učitel! Musíte vybrat ústav-katedru.");
  }
  if (department.isEmpty() && ChoosesAnyDepartment() &&
      AskYesNo("Není vybrán ústav-katedra. Chcete nastavit \"---\"", true)) {
    eUstav.SetText(kNoDepartment);
  }
  return eUstav.Text() == kNoDepartment || CheckCode({ eUstav, "Ústav-katedra", true }, { "USTAV", user_.Faculty });
}

// Four characters are refused, five pass. The comparison with the login ignores case, so "Novak1"
// is refused for the login NOVAK1.
bool TFUloginNew::CheckPassword() {
  const QString password = TrimEntry(eHeslo);
  if (password.size() < kShortestPassword) {
    return Refuse({ eHeslo }, QString("Heslo je příliš krátké - min. počet znaků je %1").arg(kShortestPassword));
  }
  if (password.toUpper() == user_.Login.toUpper()) return Refuse({ eHeslo }, "Heslo nesmí být shodné s loginem");
  return password == TrimEntry(eHeslo2) || Refuse({ eHeslo2 }, "Hesla nejsou shodná");
}

// All checks come before the first write, so a refused entry changes nothing and leaves the panels
// open for correction.
void TFUloginNew::Confirm() {
  const bool password = pHeslo.Visible();
  const bool role = pRole.Visible();
  if ((role && !CheckDepartment()) || (password && !CheckPassword())) return;
  if (role && cbRole.ItemIndex() < 0) {
    Refuse({ cbRole }, "Zadejte roli");
    return;
  }
  // The password goes first: if it is not stored, the error ends the step before a role is given
  // to a person who cannot sign in. CreateIfMissing lets the same call open an access that is
  // missing or has ended.
  if (password && !SetPersonLoginPassword(
                      { .PersonId = user_.PersonId, .Password = eHeslo.Text(), .CreateIfMissing = newLogin_ })) {
    throw Error("Heslo nezměněno");
  }
  if (role) {
    StoreWebRole(user_, cbRole.Data(cbRole.ItemIndex()).toString(),
                 AtUniversity() ? eUstav.Text() : DefaultRoleDepartment(user_));
  }
  Attempt([this] { Read(); });
  ShowPanels(false, false);
  if (GetFacultyParams(user_.Faculty).pmCASoverPlatnost) OfferCasMail();
}

// Only the exact status "Platné" ends with a plain message; every other text, whatever it says,
// leads to the offer of an e-mail.
void TFUloginNew::OfferCasMail() {
  const QString status = GetPasswordStatusText(user_.PersonNo);
  const QString result = "Výsledek kontroly stavu hesla v CAS: " + status;
  if (status == "Platné") {
    ShowMsg(result);
    return;
  }
  if (!AskYesNo(result + "\r\nPřejete si uživateli zaslat e-mail s instrukcemi pro přihlášení do Tevor", true)) return;
  // A person may have several rows in ZAM. In each one MAILUCIT goes before MAIL, and max reduces
  // them to one value. Being an aggregate, it returns a row even when ZAM has none for the person,
  // which then shows as an empty address.
  const QString address = Value("select max(nvl(MAILUCIT, MAIL)) from ZAM where OIDENT = :ID",
                                { { "ID", user_.PersonId } }, "Chyba hledání e-mailu učitele.")
                              .toString();
  if (address.isEmpty()) throw Error("Uživatel nemá vyplněn e-mail, nemohlo být odesláno!");
  QStringList causes;
  const bool queued =
      SendMailNG({ .Application = "ryn_uziv",
                   .Template = "role_neplatne_cas_heslo",
                   .Faculty = CurrentFaculty,
                   .Tags = { { "<tevor_url>", WebAppUrl }, { "<oidos>", user_.PersonNo }, { "<login>", user_.Login } },
                   .Persons = { user_.PersonId },
                   .Mails = { address },
                   .Errors = &causes });
  if (!queued) ShowMsg("Odeslání e-mailu o hesle CAS se nezdařilo.\r\n" + causes.join("\r\n"));
}

void TFUloginNew::RemoveRole() {
  if (!AskYesNo("Opravdu chcete učiteli: " + lJmeno.Text() + "\r zrušit roli: " + QRole["NAZEVROLE"].Text(), true))
    return;
  Where role = RolesOf(user_.PersonId, user_.Faculty);
  AddCondition(role, { "XRID = :RID", { { "RID", QRole["IDROLE"].Value() } } });
  Change("delete from XXWEB where " + role.Sql(), role.Values, "Nepodařilo se zrušit roli: ");
  // The role state must be fresh before ShowPanels, which enables bOdebrat only while some role is
  // left.
  Read();
  ShowPanels(false, false);
}

void TFUloginNew::CancelAccess() {
  if (!AskYesNo("Opravdu chcete učiteli " + lJmeno.Text() + " zrušit heslo a všechny role", true)) return;
  ModalResult = mrCancel;
  try {
    // The end of the access and the removal of the roles belong together; any way out before
    // Commit leaves the transaction uncommitted.
    DbTransaction together;
    // An access that has ended already changes nothing and must not keep the roles alive.
    const bool refused = !AtUniversity() &&
                         !SetPersonLoginPassword({ .PersonId = user_.PersonId, .ValidTo = DateOrToday(true, {}) }) &&
                         (together.Failed() || HasDbLogin(user_.PersonId));
    if (refused) return;
    RemoveWebRoles({ .PersonId = user_.PersonId, .Faculty = user_.Faculty });
    together.Commit();
  } catch (const Error& error) {
    ShowMsg("Nepodařilo se zrušit práva: " + error.Text);
  }
}

}  // namespace

void ShowWebAccess(const WebUser& user) {
  // A login of blanks only counts as none.
  if (!user.Login.trimmed().isEmpty()) TFUloginNew(user).ShowModal();
}

static const Picture picture("FUloginNew", [](const QString&) {
  // Fields not named keep the defaults of WebUser, so the sample is an active teacher; with
  // PersonNo empty, bHesloCAS stays disabled.
  return new TFUloginNew(
      { .Code = "00021", .PersonId = "21", .Login = "ucitel", .Faculty = "90010", .Department = "INF" });
});
