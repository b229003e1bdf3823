/*
 * Signs the user in and lets him choose a role, in one shared window with two phases. LoginDialog
 * starts it: BOKHesloClick tidies the login, ConnectUser opens the session,
 * LoadUserAndInstallation admits the user, LoadRoles fills the list, and ChooseRole leads to
 * BOKRoleClick, which takes the role. A failed check after connecting signs out and returns to the
 * login phase. LoginDialog judges the outcome by CurrentRoleId, which it zeroes at its start. Two
 * flags tell the shared handlers when they serve a confirmation of the password or a change of
 * role instead.
 */
#include "programs/start/login_window.h"

#include "common/feature_switches.h"
#include "common/password_encryption.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "database/database_marks.h"
#include "domain/staff/web_logins.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "programs/start/database_session.h"
#include "programs/start/gesture_login.h"
#include "programs/start/installation_record.h"
#include "programs/start/role_choice.h"
#include "programs/start/start_reading.h"
#include "shell/login_account.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/session_registration.h"

static QString loginPassword;  // as it was typed, for Reauthenticate
// Scope guards in Reauthenticate and ChooseRole clear these on every way out; with neither set,
// the handlers act for an ordinary login.
static bool reauthenticating = false, reselecting = false;

// ---- the window

TFLogin::TFLogin() : TForm("FLogin", "Login") {
  Body({ LAbout,
         In(pLogin, { Grid(2, { Label2("&Login"), Elogin, LHeslo("&Heslo"), EHeslo }), ChBNT("NT autentifikace") }),
         Row({ cbSemaforAno("spouštět &Semafor"),
               In(pCekej, { LCekej("Probíhá příprava pro výběr role. Čekejte prosím...") }) }),
         Fill(In(pRole, { Fill(Row({ Fill(LBRole), LBFak })) })), Buttons({ BGesto("&Gesto") },
                                                                          { BOKHeslo("&Přihlásit"), BOKRole("&OK"),
                                                                              Bcancel("&Konec") }) },
       460);
  LAbout.SetText(Variant().Title + "  " + ExeVersion);
  LAbout.SetAlignment(Align::Center);
  LAbout.SetBold();
  Elogin.SetMaxLength(30);
  EHeslo.SetPassword(true);
  LBRole.SetMinHeight(160);
  // ShowRoles puts a tab between the login and the role's name; this width lines up the second
  // column.
  LBRole.SetTabWidth(90);
  LBFak.SetWidth(200);
  LBFak.SetVisible(false);
  ChBNT.SetVisible(false);
  BGesto.SetVisible(Variant().HasGestureLogin);
  AsksAtEscape = false;
  ON(BOKHeslo, Click);
  ON(BGesto, Click);
  ON(BOKRole, Click);
  ON(Bcancel, Click);
  ON(LBRole, Click);
  LBRole.OnDblClick = LBFak.OnDblClick = DO(BOKRoleClick);
  LBFak.OnDrawItem = [this](Canvas& canvas, const DrawnItem& item) { LBFakDrawItem(canvas, item); };
  OnActivate = [this] { FormActivate(); };
  SetLoginPhase(true);
}

TFLogin& TFLogin::The() {
  static auto* window = new TFLogin;
  return *window;
}

// LBRole is enabled only in the role phase, so it tells which phase the window is in.
void TFLogin::FormActivate() {
  if (LBRole.Enabled()) {
    LBRole.SetFocus();
  } else if (Elogin.Text().isEmpty()) {
    Elogin.SetFocus();
  } else {
    EHeslo.SetFocus();
  }
}

// Either somebody signs in, or chooses a role.
void TFLogin::SetLoginPhase(bool login) {
  for (TEdit* edit : { &Elogin, &EHeslo }) {
    edit->SetReadOnly(!login);
    edit->SetGround(login ? clWindow : clBtnFace);
  }
  // LoadRoles disables BOKHeslo on its own; after a failure there, this line makes the button
  // usable again.
  SetEnabled({ pLogin, BOKHeslo, cbSemaforAno }, login);
  LBRole.SetEnabled(!login);
  BOKRole.SetEnabled(!login);
  BOKHeslo.SetVisible(login);
  BOKRole.SetVisible(!login);
  BOKHeslo.SetDefault(login);
  BOKRole.SetDefault(!login);
  pRole.SetVisible(!login);
  pCekej.SetVisible(false);
  cbSemaforAno.SetVisible(Variant().AsksAboutSemaphore);
  BGesto.SetEnabled(!IsGestureLogin);
  // Remembered before the user touches the list, so that BcancelClick can go back to it.
  if (!login) oldIndex_ = LBRole.ItemIndex();
  FitHeight();
}

// The click runs BcancelClick, so the window closes with mrCancel.
void TFLogin::GiveUp(const QString& message) {
  ShowMsg(message);
  Bcancel.Click();
}

// ---- connecting

QString DeriveDbPassword(const QString& password) {
  // With a prefix "ab" and a suffix "yz", a typed "heslo" would become "abhesloyz". The password
  // change stores its result by this same method; if the two differed, the next login would fail.
  return Settings().DbPasswordPrefix + password + Settings().DbPasswordSuffix;
}

// The password stays in the session afterwards, and the password change compares the old password
// with it.
static void Connect(const QString& user, const QString& password) {
  Session& session = MainSession();
  session.User = user;
  session.Password = password;
  session.Connect();
}

namespace {
// After KnowsNobody, ConnectUser still tries the typed password against the database; after
// Refuses it does not.
enum class Directory { Accepts, Refuses, KnowsNobody };
}  // namespace

// The directory is asked through the account of a guest. It answers the user's own account and password.
static Directory AskDirectory(TFLogin::Account& account, QStringList& errors) {
  Session& session = MainSession();
  Conn->TestovatRegistry = false;
  // Runs on every way out, so the guest's connection is gone before ConnectUser connects as the
  // user.
  const auto after = qScopeGuard([&] {
    session.Disconnect();
    Conn->TestovatRegistry = true;
  });
  try {
    Connect("GUEST", Settings().GuestAccountPassword);
  } catch (const Error& error) {
    errors << "LDAP guest - " + error.Text;
    return Directory::KnowsNobody;
  }
  bool encrypted = false;
  try {
    encrypted = SelectValues("KVIRREAL", "STAV", "KVIR_ID = 13583 AND KROK = 0") == "A";
  } catch (const Error& error) {
    errors << "#13583 - " + error.Text;
  }
  QString password = account.Password;
  if (encrypted) {
    try {
      password = EncryptAes256(password);
    } catch (const Error& error) {  // it must not leave this computer as it was typed
      errors << "LDAP auth. - " + error.Text;
      return Directory::Refuses;
    }
  }
  try {
    ParamList answer{ { "P_LOGIN", account.Login }, { "P_PASSWORD", password }, { "P_CALLER", "EXE" } };
    session.Call("STDOWNER.PKG_AUTH.AUTHENTICATE", answer);
    // Read before the result is looked at, because a refusal that names a person is final, while
    // one without a number becomes KnowsNobody at the end.
    account.PersonalNo = answer["P_TARVPERSONALID"].Value.toString();
    if (answer["P_RESULT"].Value.toInt() == 1) {
      // The directory supplies the account's own password; deriving from it once more would give a
      // wrong one.
      account.DerivePassword = false;
      account.Login = answer["P_DB_LOGIN"].Value.toString();
      account.Password = answer["P_DB_PASSWORD"].Value.toString();
      return Directory::Accepts;
    }
    ParamList reason{ { "P_LANG", "CS" } };
    session.Call("STDOWNER.PKG_AUTH.GET_ERROR", reason);
    errors << "LDAP auth. - " + reason["P_ERR_MESSAGE"].Value.toString();
  } catch (const Error& error) {
    errors << "PKG_AUTH - " + error.Text;
  }
  return account.PersonalNo.isEmpty() ? Directory::KnowsNobody : Directory::Refuses;
}

// Outside LDAP mode the directory is skipped. The errors of both stages are gathered and shown
// together if the connect fails. The directory may replace the login and password in account, so
// the caller has to read them from there afterwards.
bool TFLogin::ConnectUser(Account& account) {
  account.PersonalNo.clear();
  QStringList errors;
  const Directory answer = IsLdapMode ? AskDirectory(account, errors) : Directory::KnowsNobody;
  if (answer != Directory::Refuses) {
    try {
      // A personal number here means that the directory accepted the user and named the database
      // account; otherwise LoginToDbUser finds it from the login.
      const QString user = account.PersonalNo.isEmpty() ? LoginToDbUser(account.Login) : account.Login.toUpper();
      Connect(user, account.DerivePassword ? DeriveDbPassword(account.Password) : account.Password);
      LoadFeatureList();
      return true;
    } catch (const Abort&) {  // the connect itself was refused: PendingExitMessage tells why
    } catch (const Error& error) {
      errors << error.Text;
    }
    // The session may be open here, when the connect succeeded and LoadFeatureList failed.
    MainSession().Disconnect();
  }
  // Comes before the general message, because an Abort adds nothing to errors.
  if (!PendingExitMessage.isEmpty()) {
    GiveUp(PendingExitMessage);
    return false;
  }
  // The short message is for a wrong password as the sole trouble. If the directory reported
  // something too, errors holds two entries and the long message shows both.
  const bool wrongPassword = errors.size() == 1 && errors[0].contains("ORA-01017");
  errors += SettingsProblems();  // a refused file of secrets makes every password wrong
  if (wrongPassword && errors.size() == 1) {
    if (Visible()) EHeslo.SetFocus();
    ShowMsg("Nesprávné přihlašovací jméno nebo heslo.");
    return false;
  }
  if (Visible()) Elogin.SetFocus();
  ShowMsg("Nelze se připojit (" + MainSession().Server +
          "), po kontrole loginu a hesla kontaktujte správce: " + errors.join("; "));
  return false;
}

// ---- who signed in, and where

static void SignOut() {
  LogoutDbSession();
  MainSession().Disconnect();
}

// Both names are lowered, so their case does not matter. When the server's name cannot be read,
// the database counts as not being the test one.
static void FindServer() {
  try {
    IsTestDbHost = SameCode(Settings().TestDbHostName.toLower(),
                            SelectValues("DUAL", "LOWER(SYS_CONTEXT('USERENV', 'SERVER_HOST'))"));
  } catch (const Error&) {
    IsTestDbHost = false;
  }
}

// The work may go on: most commands need nothing of what differs.
static void WarnOfOtherSchema() {
  if (ReadMarks(MainSession().Database()).Schema == SchemaMark()) return;
  ShowMsg(
      "Struktura databáze neodpovídá této verzi programu, některé funkce proto mohou končit chybou.\r\nPožádejte správce o aktualizaci databáze nebo programu.");
}

// Needs the connection made by ConnectUser. The problem is filled in first and emptied only for a
// user who is found, has an open login and is not blocked. Administrative accounts skip these
// checks, but still need the installation record.
bool TFLogin::LoadUserAndInstallation() {
  WarnOfOtherSchema();
  if (!IsAdminAccount(CurrentLogin)) {
    QString problem = "Neexistuje takový uživatel";
    try {
      if (FindUser()) {
        const bool mayEnter = HasOpenLogin(CurrentUserId) && !IsLoginBlocked(CurrentUserId);
        problem = mayEnter ? "" : "Přístup uživatele skončil nebo je zablokován";
      }
    } catch (const Error&) {
      problem = "Uživatel nemá nastavená žádná práva";
    }
    if (!problem.isEmpty()) {
      Elogin.SetFocus();
      ShowMsg(problem);
      return false;
    }
  }
  FindServer();
  // Must precede the faculties: it fills IsMultiFaculty and InstallationCode, which are used
  // below, and it shows its own message.
  if (!LoadInstallationRecord()) return false;
  // The window outlives a login, so the faculties of an earlier one may still be listed.
  LBFak.SetItems({});
  LBFak.SetVisible(IsMultiFaculty);
  if (IsMultiFaculty) {
    Query faculties;
    faculties.SetSql("SELECT KOD, NAZEV FROM FAK ORDER BY KOD");
    try {
      faculties.Open();
    } catch (const Error&) {
      GiveUp("Máte přidělenou také roli pro fakultní pohledy. S takto přidělenými rolemi nelze aplikaci spustit");
      return false;
    }
    // The rows are ordered by code, so the first is compared as the lowest: with "10" against a
    // first faculty "11" the whole school gets a line of its own, with "11" against "11" it does
    // not.
    if (faculties.Empty() || InstallationCode < faculties["KOD"].Text()) LBFak.Add("Celá VŠ", InstallationCode);
    for (; !faculties.Eof(); faculties.Next()) LBFak.Add(faculties["NAZEV"].Text(), faculties["KOD"].Text());
  }
  // Last, so that a login refused above is not registered.
  RegisterDbSession();
  return true;
}

// ---- roles

bool TFLogin::LoadRoles() {
  BOKHeslo.SetEnabled(false);
  cbSemaforAno.SetVisible(false);
  pCekej.SetVisible(true);
  // ProcessMessages lets the waiting notice appear, but it could also deliver clicks; the lock
  // keeps the user from starting something else meanwhile.
  SetInputLocked(true);
  const auto unlock = qScopeGuard([this] { SetInputLocked(false); });
  ProcessMessages();
  try {
    UserRoleList = ReadRoleLines();
  } catch (const Error& error) {
    ShowMsg("Nelze zjistit role uživatele: " + error.Text);
    return false;
  }
  if (UserRoleList.isEmpty()) {
    ShowMsg(IsGestureLogin ? "Uživatel nemá přidělenou žádnou roli použitelnou po přihlášení gestem"
                           : "Uživatel nemá přidělenou žádnou roli ke spuštění tohoto programu");
    return false;
  }
  ShowRoles();
  LBRole.SetItemIndex(0);
  // Called by hand, so that the faculty shown belongs to the first role from the start.
  LBRoleClick(&LBRole);
  return true;
}

// The whole role line is kept as the item's data, because LBRoleClick and BOKRoleClick parse it
// again; the visible text is for reading only.
void TFLogin::ShowRoles() {
  LBRole.SetItems({});
  for (const QString& text : UserRoleList) {
    const RoleLine line = RoleLine::Of(text);
    LBRole.Add(line.Login.isEmpty() ? line.Name : line.Login + '\t' + line.Name, text);
  }
}

// The faculty follows from the role; the list only shows it.
void TFLogin::LBRoleClick(TComponent*) {
  const QString faculty = RoleLine::Of(LBRole.Data(LBRole.ItemIndex()).toString()).Faculty;
  // Stays -1 when no faculty matches, and the list then shows no selection.
  int found = -1;
  for (int i = 0; i < LBFak.Count(); ++i) {
    if (LBFak.Data(i).toString() == faculty) found = i;
  }
  LBFak.SetItemIndex(found);
  LBFak.SetEnabled(false);
  LBFak.SetGround(clBtnFace);
}

// LBRoleClick keeps this list disabled; the ink here depends on the selection alone.
void TFLogin::LBFakDrawItem(Canvas& canvas, const DrawnItem& item) {
  canvas.Fill(item.Area, item.Selected ? clHotLight : LBFak.Ground());
  canvas.SetInk(item.Selected ? clWindow : clWindowText);
  canvas.DrawText(item.Area.adjusted(4, 0, -4, 0), LBFak.Items().value(item.Index));
}

void TFLogin::BOKRoleClick(TComponent*) {
  if (LBRole.ItemIndex() < 0) return;
  const Hourglass busy;
  const QString line = LBRole.Data(LBRole.ItemIndex()).toString();
  // The list was read at login and may be out of date, so a different role is verified again. The
  // role in force is exempt, which lets BcancelClick return to it.
  if (reselecting && LBRole.ItemIndex() != oldIndex_ && !IsRoleStillGiven(RoleLine::Of(line)))
    return void(ShowMsg("Tuto roli už nemáte přidělenou."));
  LoadSemafor = cbSemaforAno.Checked();
  // If TakeRole throws, this stays true and a later cancel takes the old role again. A plain false
  // clears it before GiveUp, which then closes without another attempt.
  halfTaken_ = true;
  if (!reselecting) BeginStartReading(RoleLine::Of(line).RoleId);
  const bool taken = TakeRole(RoleLine::Of(line), LBFak.Data(LBFak.ItemIndex()).toString());
  halfTaken_ = false;
  if (!taken) {
    GiveUp("Máte přidělenu roli pro fakultní pohledy. S touto rolí nelze aplikaci spustit");
    return;
  }
  if (LBRole.Count() != UserRoleList.size()) {  // an administrative account goes on with the roles of one user
    ShowRoles();
    LBRole.SetItemIndex(int(UserRoleList.indexOf(line)));
    LBRoleClick(&LBRole);
  }
  ModalResult = mrOk;
}

void TFLogin::BcancelClick(TComponent*) {
  // The guard runs last on purpose: taking the old role back sets mrOk below, and mrCancel has to
  // win.
  const auto close = qScopeGuard([this] { ModalResult = mrCancel; });
  if (!reselecting || oldIndex_ < 0) return;
  LBRole.SetItemIndex(oldIndex_);
  LBRoleClick(&LBRole);
  if (halfTaken_) BOKRoleClick(&LBRole);  // another role failed on the way: the old one is in force again
}

bool ChooseRole(bool reselect) {
  TFLogin& window = TFLogin::The();
  reselecting = reselect;
  const auto after = qScopeGuard([] { reselecting = false; });
  window.SetCaption("Nastavení role");
  window.Bcancel.SetCaption(CurrentRoleId != 0 ? "&Návrat" : "&Konec");
  window.SetLoginPhase(false);
  // A sole role is taken without asking.
  if (window.LBRole.Count() == 1) {
    window.BOKRoleClick(nullptr);
    return CurrentRoleId != 0;
  }
  // At a login by the button the window is already open, so only the focus moves. True then does
  // not mean that a role was chosen, and BOKHesloClick ignores it.
  if (!window.Visible()) return window.ShowModal() == mrOk;
  window.LBRole.SetFocus();
  return true;
}

bool ChooseOtherRole() {
  while (ChooseRole(true)) {
    if (Variant().MayRun()) return true;
    ShowMsg("Nepřípustná role pro program " + Variant().Title.toUpper() + ", vyberte jinou");
  }
  return false;
}

// setUp may run twice from its beginning, so it has to cope with what a failed first run left
// behind.
void SetUpForChosenRole(TForm& main, const std::function<void()>& setUp) {
  try {
    setUp();
  } catch (const Error&) {
    try {
      setUp();
    } catch (const Error& error) {
      ShowMsg("Okno se nepodařilo připravit pro zvolenou roli, program se ukončí.\r\n" + error.Text);
      // A window that refuses to close is hidden, so that it does not stay on the screen half
      // prepared.
      if (!main.Close()) main.Hide();
    }
  }
}

// ---- the buttons of the login

void TFLogin::BOKHesloClick(TComponent* sender) {
  // Only closes the window; Reauthenticate does the comparing, and the session stays as it is.
  if (reauthenticating) {
    ModalResult = mrOk;
    return;
  }
  // " novak@vs " becomes "NOVAK/VS".
  const QString login = Elogin.Text().trimmed().toUpper().replace('@', '/');
  if (IsRestrictedMode && !Settings().RestrictedAccounts.Contains(login)) {
    ModalResult = mrCancel;
    ShowMsg("Spouštěcí parametr KWOB je pro uživatele " + login + " nepřípustný !!");
    return;
  }
  loginPassword = EHeslo.Text();
  if (!login.isEmpty() && loginPassword.isEmpty() && Elogin.Focused()) return EHeslo.SetFocus();  // Enter goes on
  if (login.isEmpty() || loginPassword.isEmpty()) {
    ShowMsgAndFocus(login.isEmpty() ? Elogin : EHeslo, login.isEmpty() ? "Zadejte uživatele" : "Zadejte heslo");
    return;
  }
  // A null sender comes from LoginDialog with a password filled in beforehand, which is taken as
  // the account's own. Administrative accounts type theirs directly.
  Account account{ .Login = login, .DerivePassword = sender && !IsAdminAccount(login), .Password = loginPassword };
  if (!ConnectUser(account)) return;
  CurrentLogin = account.Login;
  CurrentUserPersonalNo = account.PersonalNo;
  CurrentDbUser = MainSession().User.toUpper();
  if (LoadUserAndInstallation() && LoadRoles()) {
    ChooseRole(false);
  } else {
    // Connected but not admitted: the user is forgotten, and with no CurrentUserId the gesture
    // button offers a login again.
    CurrentRoleId = 0;
    CurrentUserId.clear();
    SignOut();
    SetLoginPhase(true);
  }
}

// With no user known, or during a confirmation, a gesture fills both fields and the login button
// is pressed as if they had been typed. After a login by password the same button stores a gesture
// instead.
void TFLogin::BGestoClick(TComponent*) {
  if (IsAdminAccount(CurrentDbUser)) {
    ShowMsg("Tento uživatel nemůže používat k přihlášení gesto.");
  } else if (CurrentUserId.isEmpty() || reauthenticating) {
    if (!ShowGestureDialog({ .Use = GestureUse::LogIn, .ChooseLogin = !reauthenticating }, Elogin, EHeslo)) return;
    if (Elogin.Text().isEmpty() || EHeslo.Text().isEmpty()) return;
    // Set before the click, because LoadRoles and SetLoginPhase read it on the way.
    IsGestureLogin = true;
    BOKHeslo.Click();
    if (MainSession().Connected()) return;
    IsGestureLogin = false;
    BGesto.SetEnabled(true);
    IsGestureLogin = MainSession().Connected();  // else the password was changed since, and will be typed now
  } else if (IsGestureLogin) {
    ShowMsg("Gesto lze nastavit pouze po přihlášení heslem.");
  } else if (ShowGestureDialog({ .Use = GestureUse::SetUp, .ChooseLogin = false }, Elogin, EHeslo)) {
    ShowMsg("Gesto uloženo");
  }
}

bool LoginDialog() {
  TFLogin& window = TFLogin::The();
  window.SetCaption("Login");
  window.SetLoginPhase(true);
  CurrentRoleId = 0;
  window.Bcancel.SetCaption("&Konec");
  window.Elogin.SetEnabled(true);
  window.cbSemaforAno.SetChecked(LoadSemafor || RunningProgram == 'U');
  window.Elogin.SetText(CurrentLogin);
  MainSession().Disconnect();
  // A password already in the field is tried before the window is shown; the window opens only if
  // the session is still disconnected and no exit is pending.
  if (!window.EHeslo.Text().isEmpty()) window.BOKHesloClick(nullptr);
  if (!MainSession().Connected() && PendingExitMessage.isEmpty()) window.ShowModal();
  // A user who connected but cancelled the choice of role has no role here, and is signed out.
  if (CurrentRoleId != 0) return true;
  SignOut();
  window.EHeslo.SetText({});
  return false;
}

bool Reauthenticate() {
  TFLogin& window = TFLogin::The();
  window.SetCaption("Login");
  window.SetLoginPhase(true);
  window.Bcancel.SetCaption("&Návrat");
  window.EHeslo.SetText({});
  window.Elogin.SetText(MainSession().User);
  window.Elogin.SetEnabled(false);
  // A gesture may confirm only a session that was opened by one.
  window.BGesto.SetEnabled(IsGestureLogin);
  reauthenticating = true;
  const auto after = qScopeGuard([&] {
    reauthenticating = false;
    window.EHeslo.SetText(loginPassword);  // for a gesture that is set up later
  });
  if (window.ShowModal() != mrOk) return false;
  // Read before the guard puts the former password back into the field.
  const QString typed = window.EHeslo.Text();
  // The second comparison serves a login with a filled-in password that was already the account's
  // own: loginPassword then holds the derived form.
  return typed == loginPassword || DeriveDbPassword(typed) == loginPassword;
}

// Without this, Reauthenticate would go on asking for the former password.
void PasswordChanged(const QString& typed) {
  loginPassword = typed;
  TFLogin::The().EHeslo.SetText(typed);  // a gesture that is set up keeps this one
}

static const Picture picture("FLogin", [](const QString&) { return &TFLogin::The(); });
