// The login as a user meets it: who is let in and what the others are told, roles and faculties, the directory.
#include "programs/start/login_window.h"

#include <doctest/doctest.h>

#include <QDir>

#include "failing_statement.h"
#include "platform/sql/stored_code.h"
#include "programs/start/database_session.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/role_choice.h"
#include "shell/login_account.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_database.h"
#include "test_house.h"

namespace {
// A database with accounts and nobody signed in; all values of the session as they are before a login.
class LoginHouse {
 public:
  // The settings are copied in the initializer list, before the body changes them. Ordinary users
  // get the password that DeriveDbPassword makes of their name, while STDOWNER and GUEST are
  // stored with a plain one.
  explicit LoginHouse(const QString& rows = {}) : house_(rows), settings_(SettingsForTests()) {
    SettingsForTests().DbPasswordPrefix = "ab1";
    SettingsForTests().DbPasswordSuffix = "z";
    const auto tool = Connection::Open(house_.File(), { .Durable = false });
    for (const char* name : { "referent", "spravce", "novak", "cizi" })
      tool->StoreAccount(QString(name).toUpper(), DeriveDbPassword(name));
    tool->StoreAccount("STDOWNER", "stdowner");
    tool->StoreAccount("GUEST", "host");
    tool->StoreAccount("ZAMCENY", DeriveDbPassword("zamceny"));
    LockAccount(house_.File(), "ZAMCENY");
    // Takes the session away from the house's database, so that each test starts with nobody
    // connected.
    MainSession().AttachForTests(nullptr, {});
    Conn = std::make_unique<TConn>();
    for (QString* value : { &CurrentLogin, &CurrentUserId, &CurrentUserPersonalNo, &CurrentFaculty }) value->clear();
    IsRestrictedMode = IsLdapMode = IsGestureLogin = false;
    TFLogin::The().EHeslo.SetText({});
  }
  // Puts back the globals that a login changes, and the working directory. The house itself goes
  // only after this body, as a member.
  ~LoginHouse() {
    AtModal = nullptr;
    Conn.reset();
    EndSessionSetup();
    QDir::setCurrent(folder_);
    IsRestrictedMode = IsLdapMode = false;
    CurrentRoleId = 0;
    SettingsForTests() = settings_;
  }

  // Types into the window and presses the button; then what the window asks next. What was said meanwhile, or "".
  std::string SignIn(const QString& login, const QString& password, const std::function<void(TFLogin&)>& next = {}) {
    ShownMessages said;
    // Runs while LoginDialog() waits, and so stands for the user's hands.
    AtModal = [&](TForm&) {
      TFLogin& window = TFLogin::The();
      window.Elogin.SetText(login);
      window.EHeslo.SetText(password);
      window.BOKHeslo.SetFocus();  // from the field of the login, Enter goes on to the password
      window.BOKHeslo.Click();
      // A window without a result here has either refused the password or asks for a role; next is
      // meant for the second case.
      if (next && !window.ModalResult) next(window);
      // Whatever is still open gets cancelled, otherwise LoginDialog() would not return.
      if (!window.ModalResult) window.Bcancel.Click();
    };
    In = LoginDialog();
    AtModal = nullptr;
    TFLogin::The().EHeslo.SetText({});
    return said.Take();
  }
  // Whether the last SignIn() let the user in.
  bool In = false;
  TestHouse& House() { return house_; }

 private:
  TestHouse house_;
  const OrganisationSettings settings_;
  const QString folder_ = QDir::currentPath();
};

// Eight values in a fixed order, with an empty one leaving two bars side by side: in
// "90010|90010||REFERENT" it is RoleReferent that is empty, and the last is the user of the
// database connection.
std::string WhoWorks() {
  return QStringList{ CurrentLogin,   CurrentUserId, CurrentUserNameTitled, QString::number(CurrentRoleId),
                      CurrentFaculty, RoleFaculty,   RoleReferent,          MainSession().User }
      .join('|')
      .toStdString();
}

// A person with a login but without a role. CIZI is the opposite case: an account in the database
// and no person, so the two are refused with different messages.
const char* const novak =
    "insert into OSOBAUZIV (OIDENT, OLOGIN, OPRIJMENI, OJMENO) values (900, 'NOVAK', 'Novák', 'Jan');"
    " insert into OSOBALOGIN (OIDENT, DBLOGIN) values (900, 'T');";
}  // namespace

TEST_CASE("the login lets in whoever may work here and tells the others why not") {
  LoginHouse house(novak);
  const std::string refused = "Nelze se připojit (" + MainSession().Server.toStdString() +
                              "), po kontrole loginu a hesla kontaktujte správce: ";
  // An empty Said stands for success and decides all three checks of the loop. The first case
  // shows that spaces around the login do not matter, the second that the case of the password
  // does.
  const struct {
    const char *Login, *Password;
    std::string Said;
  } cases[] = {
    { " referent ", "referent", "" },
    { "REFERENT", "Referent", "Nesprávné přihlašovací jméno nebo heslo." },
    { "ZAMCENY", "zamceny", refused + "ORA-28000: the account is locked" },
    { "", "referent", "Zadejte uživatele" },
    { "REFERENT", "", "Zadejte heslo" },
    { "CIZI", "cizi", "Neexistuje takový uživatel" },
    { "NOVAK", "novak", "Uživatel nemá přidělenou žádnou roli ke spuštění tohoto programu" },
  };
  for (const auto& [login, password, said] : cases) {
    CAPTURE(login);
    CHECK(house.SignIn(login, password) == said);
    CHECK(house.In == said.empty());
    // CIZI and NOVAK are refused although the database knows their accounts, so the connection
    // must be closed again after the refusal.
    CHECK(MainSession().Connected() == said.empty());
  }

  // A connection of its own to the same file, because the main session is not signed in while the
  // rows are changed.
  const auto tool = Connection::Open(house.House().File(), { .Durable = false });
  ParamList none;
  for (const char* taken : { "PLATNOSTDO = date '2026-12-21'", "BLOKOVANO = 'T'" }) {
    CAPTURE(taken);
    tool->Run(QString("update OSOBALOGIN set %1 where OIDENT = 2").arg(taken), none);
    CHECK(house.SignIn("REFERENT", "referent") == "Přístup uživatele skončil nebo je zablokován");
    CHECK_FALSE(house.In);
    // Both columns are cleared, so that the second round tests its own reason alone and the login
    // below succeeds.
    tool->Run("update OSOBALOGIN set PLATNOSTDO = null, BLOKOVANO = null where OIDENT = 2", none);
  }

  CHECK(house.SignIn("REFERENT", "referent") == "");
  CHECK(WhoWorks() == "REFERENT|2|Bc. Tomáš Referent|2|90010|90010||REFERENT");

  for (const char* password : { "referent", "jiné" }) {  // the same user comes back to a locked program
    AtModal = [&](TForm&) {
      TFLogin::The().EHeslo.SetText(password);
      TFLogin::The().BOKHeslo.Click();
    };
    CHECK(Reauthenticate() == (QString(password) == "referent"));
    // Holds after the wrong password too: the field goes back to the one that signed the user in.
    CHECK(TFLogin::The().EHeslo.Text() == "referent");  // what a gesture set up later keeps
  }
  TFLogin::The().EHeslo.SetText({});

  // The password is right here; the restricted mode alone is the reason for the refusal.
  IsRestrictedMode = true;
  CHECK(house.SignIn("referent", "referent") == "Spouštěcí parametr KWOB je pro uživatele REFERENT nepřípustný !!");
  CHECK_FALSE(house.In);

  IsRestrictedMode = false;
  tool->Run("delete from PARINST", none);
  CHECK(house.SignIn("REFERENT", "referent") == "Neznámá instalace - kontaktujte Vantero, s.r.o.!");
}

TEST_CASE("a user with several roles chooses one; its faculty comes with it") {
  LoginHouse house(
      "insert into XX (IDXX, XOIDENT, XROLE, XFAKULTA, XREF, XUSTAV, XNAZEV)"
      " values (90, 1, 1, '90999', '---', '---', 'Zrušená fakulta')");
  // Finds the role by the text shown in the list, and makes a function that serves both the login
  // and the later change of role.
  const auto choose = [](const QString& role) {
    return [role](TFLogin& window) {
      window.LBRole.SetItemIndex(int(window.LBRole.Items().indexOf(role)));
      window.LBRoleClick(&window.LBRole);
      window.BOKRole.Click();
    };
  };
  CHECK(house.SignIn("SPRAVCE", "spravce", choose("Zrušená fakulta")) ==
        "Máte přidělenu roli pro fakultní pohledy. S touto rolí nelze aplikaci spustit");
  CHECK_FALSE(house.In);
  CHECK(house.SignIn("SPRAVCE", "spravce", choose("Správce FF")) == "");
  CHECK(house.In);
  CHECK(CurrentFaculty == "90020");
  CHECK(IsFacultyView);

  // Changes the role in a running session. The window is cancelled if the hand left it open, and
  // the result tells whether a role was taken.
  const auto change = [](const std::function<void(TFLogin&)>& hand) {
    AtModal = [&](TForm&) {
      TFLogin& window = TFLogin::The();
      hand(window);
      if (!window.ModalResult) window.Bcancel.Click();
    };
    const bool changed = ChooseRole(true);
    AtModal = nullptr;
    return changed;
  };
  // Marking another role without confirming it must leave the faculty as it was.
  CHECK_FALSE(change([](TFLogin& window) {
    window.LBRole.SetItemIndex(0);
    window.Bcancel.Click();
  }));
  CHECK(CurrentFaculty == "90020");
  CHECK(change(choose("Správce")));
  CHECK(CurrentFaculty == "90000");
  CHECK_FALSE(IsFacultyView);

  ShownMessages said;
  // In round n the nth statement fails. The loop ends with the first n that the change no longer
  // reaches, so every statement of the change has failed once and the last round runs through
  // undisturbed.
  for (int n = 1;; ++n) {  // whatever fails, nobody works without the limits of his role
    CAPTURE(n);
    FailingStatement failing(house.House(), n);
    change(choose("Správce FF"));
    // Either role may be in force after a failure, but filter and faculty must belong together: no
    // filter with 90000, SFAK="90020" with the other. That is why the result of change() is not
    // looked at.
    CHECK(CurrentRights.UFiltr[tbSTUD] == (CurrentFaculty == "90000" ? "" : "SFAK=\"90020\""));
    CHECK(CurrentRights.MayRead(tbSTUD));
    if (!failing.Reached()) break;
    change(choose("Správce"));
  }
  change(choose("Správce"));
  // Drops the messages of the failed rounds, so that the next check sees only its own.
  said.Take();

  // The role is taken away while the program runs. The choice must be refused and the old role
  // stay in force.
  house.House().Run("delete from XX where XNAZEV = 'Správce FF'");
  CHECK_FALSE(change(choose("Správce FF")));
  CHECK(said.Take() == "Tuto roli už nemáte přidělenou.");
  CHECK(CurrentFaculty == "90000");

  SUBCASE("an administrative account works as the owner of the role") {
    CHECK(house.SignIn("stdowner", "stdowner", choose("REFERENT\tStudijní referent")) == "");
    // Person, role and faculty are those of REFERENT; only the last value, the user of the
    // connection, remains STDOWNER.
    CHECK(WhoWorks() == "REFERENT|2|Bc. Tomáš Referent|2|90010|90010||STDOWNER");
    CHECK(UserRoleList.size() == 1);
  }
}

TEST_CASE("the directory answers the account, refuses, or leaves it to the password") {
  LoginHouse house;
  SettingsForTests().GuestAccountPassword = "host";
  IsLdapMode = true;
  const Routine real = *FindRoutine({ "PKG_AUTH", "AUTHENTICATE" }, Routine::Procedure);
  const auto back = qScopeGuard([&] { StoredProcedure(real.Name, real.Params, real.Run); });
  // Replaces the directory's answer. The check inside shows that the question is asked over the
  // connection of GUEST, before the user has one of his own.
  const auto answer = [&](int result, const QVariant& person) {
    StoredProcedure(real.Name, real.Params, [=](Connection& database, ParamList& params) {
      CHECK(database.User() == "GUEST");
      params["P_RESULT"].Value = result;
      params["P_TARVPERSONALID"].Value = person;
      params["P_DB_LOGIN"].Value = "referent";
      params["P_DB_PASSWORD"].Value = DeriveDbPassword("referent");
    });
  };
  // Result 1 signs in with the account and password that the procedure returns, so what was typed
  // need not match any account of the database.
  answer(1, 90000002);
  CHECK(house.SignIn("tomas@skola.test", "heslo z adresáře") == "");
  CHECK(WhoWorks() == "REFERENT|2|Bc. Tomáš Referent|2|90010|90010||REFERENT");
  // Result 0 with a person is a refusal by the directory, and it counts even though the typed
  // password would fit the database account.
  answer(0, 90000002);
  CHECK(house.SignIn("REFERENT", "referent").find("LDAP auth. - ") != std::string::npos);
  CHECK_FALSE(house.In);
  // Result 0 without a person means that the directory does not know the login, and the password
  // of the database decides.
  answer(0, {});
  CHECK(house.SignIn("REFERENT", "referent") == "");
}

TEST_CASE("a login with a domain names the database account") {
  const OrganisationSettings before = Settings();
  // Pairs of domain and prefix, separated by semicolons. A known domain is replaced by its prefix,
  // giving P_NOVAK; an unknown one stays part of the name, and the whole is put in capitals.
  SettingsForTests().KnownLoginDomains = "prf.skola.test=P;ff.skola.test=H";
  CHECK(LoginToDbUser(" novak ") == "NOVAK");
  CHECK(LoginToDbUser("novak/prf.skola.test") == "P_NOVAK");
  CHECK(LoginToDbUser("novak/jinde") == "NOVAK/JINDE");
  SettingsForTests() = before;
}

TEST_CASE("login: a database of another schema is pointed out") {
  LoginHouse house("update DATABASE_MARKS set SCHEMA_MARK = 2");
  CHECK(house.SignIn("referent", "referent").starts_with("Struktura databáze neodpovídá"));
}

TEST_CASE("a window is set up for another role whole, or the program ends") {
  // With 0 failures the setup runs once. With 1 the second run succeeds and nothing is said. With
  // 2 it is not tried a third time: the window is hidden and the last error is shown.
  for (const int failures : { 0, 1, 2 }) {
    CAPTURE(failures);
    ShownMessages said;
    TForm main("FHlavni", "");
    main.Show();
    int runs = 0;
    SetUpForChosenRole(main, [&] {
      if (++runs <= failures) throw Error("ORA-03113");
    });
    CHECK(main.Visible() == (failures < 2));
    CHECK(runs == std::min(failures, 1) + 1);
    CHECK(said.Take() ==
          (failures < 2 ? "" : "Okno se nepodařilo připravit pro zvolenou roli, program se ukončí.\nORA-03113"));
  }
}
