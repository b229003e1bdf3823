/*
 * Keeps the access record of a person in OSOBALOGIN: opens it, changes its password, ends it and
 * answers questions about it. SetPersonLoginPassword is the usual way in; it reads the present
 * state and passes the request to OpenLogin or ChangeOpenLogin, while CreateDirectoryLogin inserts
 * a record directly. The two student procedures select people by their studies and then go through
 * SetPersonLoginPassword as well. An end date in PLATNOSTDO, not a deleted row, closes an access,
 * so a record can exist without being open.
 */
#include "domain/staff/web_logins.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/staff/web_password_hash.h"
#include "platform/house.h"
#include "platform/ui/forms.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Judged by the clock of the database. An end that equals the present moment already counts as
// ended.
static const QString open = "(PLATNOSTDO IS NULL OR PLATNOSTDO > SYSDATE)";

// The two directory markers are stored as they are, since hashing would make them unrecognisable,
// and an empty password stays empty, meaning none. Everything else is hashed.
static QString StoredPassword(const QString& password) {
  const bool marker = password == DirectoryPassword || password == StaffDirectoryPassword;
  return password.isEmpty() || marker ? password : HashWebPassword(password);
}

// Takes its own copy of the change, because ending an access rewrites the request before the
// statement is built. Expects an open record; hadDbLogin tells whether that record used the
// database account.
static bool ChangeOpenLogin(LoginChange change, bool hadDbLogin) {
  const bool ends = change.ValidTo.isValid();
  if (change.Interactive &&
      !AskYesNo(QString("Opravdu chcete %1 přístupové heslo osoby do Tevor").arg(ends ? "zrušit" : "změnit"), true)) {
    ShowMsg("Heslo nezměněno");
    return false;
  }
  if (ends) {
    change.UseDbLogin = false;
    change.Password.clear();
    // Here an end does not close the record: the date is dropped and the password replaced by the
    // directory marker. This must happen before the parameters are filled, as they copy ValidTo.
    if (AtUniversity()) {  // the directory goes on to check the person
      change.ValidTo = {};
      change.Password = DirectoryPassword;
    }
  }
  // Without an end, a database login or a password there is nothing to write.
  if (!ends && !change.UseDbLogin && change.Password.isEmpty()) {
    if (change.Interactive) ShowMsg("Heslo nezměněno");
    return false;
  }
  QString sql = "UPDATE OSOBALOGIN SET KDO = :WHO, DT = SYSDATE, ";
  ParamList params{ { "WHO", CurrentLogin }, { "VALIDTO", change.ValidTo }, { "ID", change.PersonId } };
  if (change.UseDbLogin) {
    sql += "HESLO = NULL, DBLOGIN = 'T', NEZMENENO = :UNCHANGED, ";
    // An ordinary access that ends keeps its stored password and only gets the date. The password
    // is written when it is being changed, or when a database login ends: DBLOGIN is then cleared
    // and HESLO emptied with it.
    params["UNCHANGED"].Value = change.NotChanged ? "T" : "";
  } else if (hadDbLogin || !change.ValidTo.isValid()) {
    sql += "HESLO = :PASSWORD, DBLOGIN = NULL, ";
    params["PASSWORD"].Value = StoredPassword(change.Password);
  }
  Query login;
  login.SetSql(sql + "PLATNOSTDO = :VALIDTO WHERE OIDENT = :ID");
  login.Params = params;
  if (!ExecQuery(login, { .Execute = true, .Caption = "Přístup do Tevor nezměněn" })) return false;
  // Tested after the rewriting above, so at the university the options stay.
  if (change.ValidTo.isValid()) {
    const MayFail options;  // the access ends also when its options stay
    DeleteRows("WOPTION", { "WOIDENT = :ID", { { "ID", change.PersonId } } }, false);
  }
  return true;
}

// Both statements use the same five parameters, so one list serves them. An existing record is
// reused and its end cleared, which is how an ended access opens again; BLOKOVANO is not touched,
// so a block outlives the reopening.
static bool OpenLogin(const LoginChange& change) {
  const ParamList params{ { "ID", change.PersonId },
                          { "WHO", CurrentLogin },
                          { "PASSWORD", change.UseDbLogin ? QString() : StoredPassword(change.Password) },
                          { "DBLOGIN", change.UseDbLogin ? "T" : "" },
                          { "UNCHANGED", change.NotChanged ? "T" : "" } };
  const QString sql =
      HasLoginRecord(change.PersonId)
          ? "UPDATE OSOBALOGIN SET KDO = :WHO, DT = SYSDATE, PLATNOSTDO = NULL, HESLO = :PASSWORD, DBLOGIN ="
            " :DBLOGIN, NEZMENENO = :UNCHANGED "
            "WHERE OIDENT = :ID"
          : "INSERT INTO OSOBALOGIN (OIDENT, KDO, DT, HESLO, DBLOGIN, NEZMENENO)"
            " VALUES (:ID, :WHO, SYSDATE, :PASSWORD, :DBLOGIN, :UNCHANGED)";
  Query login;
  login.SetSql(sql);
  login.Params = params;
  return ExecQuery(login, { .Execute = true, .Caption = "Přístup do Tevor nezaložen" });
}

bool SetPersonLoginPassword(const LoginChange& change) {
  // Skips the look at the present state, including the test for a database login, so the caller
  // must have settled that before.
  if (change.Reopen) return OpenLogin(change);
  Query access;
  access.SetSql("SELECT COUNT(*) AS POCET, MAX(DBLOGIN) AS DBLOGIN FROM OSOBALOGIN WHERE OIDENT = :ID AND " + open);
  access.Params["ID"].Value = change.PersonId;
  access.Open();
  // The aggregates return exactly one row even for a person without a record: the count is then 0
  // and DBLOGIN null, so no test for an empty result is needed.
  const bool isOpen = access["POCET"].AsInt() > 0, hasDbLogin = access["DBLOGIN"].Text() == "T";
  if (hasDbLogin && !change.UseDbLogin) {
    ShowMsg("Osoba má DB heslo, změňte jej ve Správci přes \"Uživatele\"");
    return false;
  }
  // The database login is wanted and already there, so nothing changes. With an end date the
  // request goes on and ends that login.
  if (hasDbLogin && !change.ValidTo.isValid()) return false;
  if (isOpen) return ChangeOpenLogin(change, hasDbLogin);
  // A request to end an access never creates one, even with CreateIfMissing.
  if (change.CreateIfMissing && !change.ValidTo.isValid()) return OpenLogin(change);
  if (change.Interactive) ShowMsg("Osoba nemá přístup do Tevor ");
  return false;
}

void CreateDirectoryLogin(const QString& personId) {
  // Any record is respected, also one that has ended; it is neither reopened nor overwritten.
  if (HasLoginRecord(personId)) return;
  Change("insert into OSOBALOGIN (OIDENT, KDO, DT, HESLO) values (:ID, :WHO, sysdate, :MARKER)",
         { { "ID", personId }, { "WHO", CurrentLogin }, { "MARKER", StaffDirectoryPassword } });
}

// ---- students

void AddActiveStudyWhere(QStringList& lines) {
  if (AtInstallation(Settings().InstallationC)) {
    // The null test is needed because NOT IN is not true for a null state. The brackets keep the
    // OR together when callers append their conditions with "and".
    lines << "where (SSTAV NOT IN ('A', 'Z') OR SSTAV IS NULL)";
    return;
  }
  lines << "where (SSTAV IN ('S', 'O', 'D', 'R', 'V', 'P', 'X', 'U')"
           " OR SNSTAV IN ('S', 'O', 'D', 'R', 'V', 'P', 'X', 'U'))";
  if (!AtUniversity()) lines << "and SDRUH IN ('B', 'M', 'N', 'D', 'O', '6', '7')";
}

// An access without an end. One through the database account is not the students' to change.
static const QString lasting = "(PLATNOSTDO IS NULL OR DBLOGIN = 'T' AND PLATNOSTDO > SYSDATE)";
// Falls back to the date in SDATNAR when SRODC is null: 5 March 2001 gives 20010305.
static const QString firstPassword = "NVL(SRODC, TO_CHAR(SDATNAR, 'YYYYMMDD'))";

static bool HasApplied(const QString& personId) {
  Query applications;
  applications.SetSql("SELECT COUNT(*) AS POCET FROM PRIHLASKA WHERE UOIDENT = :ID");
  applications.Params["ID"].Value = personId;
  try {
    applications.Open();
    return applications["POCET"].AsInt() > 0;
  } catch (const DbError&) {
    // If the table cannot be read, the person counts as having applied, and the caller then stores
    // no password.
    return true;
  }
}

void CreateInitialLoginPasswords(TLabel* progress, const std::function<bool()>& goOn) {
  if (AtInstallation(Settings().InstallationB)) return;
  Query students;
  students.Sql << "SELECT DISTINCT SOIDENT, " + firstPassword + " AS SRODC FROM STUD";
  AddActiveStudyWhere(students.Sql);
  // AND binds before OR in this condition. A password access that ends next month is therefore not
  // lasting and gets reopened without an end, while a database login with the same end date counts
  // as lasting and is left alone.
  students.Sql << "and SOIDENT NOT IN (SELECT OIDENT FROM OSOBALOGIN WHERE " + lasting + ")";
  if (!AtUniversity()) students.Sql << "and SLOGIN IS NOT NULL";
  const auto show = [&](int done) {
    if (!progress) return;
    progress->SetText(QString("Vloženo %1").arg(done));
    progress->Repaint();
  };
  show(0);
  try {
    students.Open();
  } catch (const DbError& error) {
    ShowMsg("Novým loginům hesla nelze založit: " + error.Text);
    return;
  }
  // goOn is asked only while a student is left, and its refusal ends the run between two people.
  // The first access that cannot be stored also ends the whole run.
  for (int done = 0; !students.Eof() && (!goOn || goOn()); students.Next()) {
    const QString personId = students["SOIDENT"].Text();
    const bool withoutPassword = AtInstallation(Settings().InstallationD) && HasApplied(personId);
    if (!SetPersonLoginPassword({ .PersonId = personId,
                                  .Password = withoutPassword ? QString() : students["SRODC"].Text(),
                                  .Reopen = true }))
      return;
    show(++done);
    // Lets waiting window events through, so that a user's wish to stop can reach goOn before the
    // next student.
    if (goOn) ProcessMessages();
  }
}

void UpdateStudentLoginValidity(const QString& personId, const QDate& day, QStringList* errors) {
  if (AtInstallation(Settings().InstallationB)) return;
  // Changed before the second step, so that the message names the step that failed.
  QString failure = "Nelze ověřit rodné číslo: ";
  const auto read = [&](const QStringList& sql, const char* column) {
    Query query;
    query.Sql = sql;
    query.Params["ID"].Value = personId;
    query.Open();
    return query.Empty() ? QString() : query[column].Text();
  };
  try {
    QStringList active{ "SELECT " + firstPassword + " AS SRODC FROM STUD" };
    AddActiveStudyWhere(active);
    const QString password = read(active << "and SLOGIN IS NOT NULL AND SOIDENT = :ID", "SRODC");
    failure = "Nelze ověřit heslo: ";
    const QString count = "SELECT COUNT(*) AS POCET FROM OSOBALOGIN WHERE OIDENT = :ID AND ";
    // A non-empty password means that an active study with a login was found. If the person then
    // has no lasting access, one is opened with that first password; if there is one, its password
    // is left as it is.
    if (!password.isEmpty()) {
      if (read({ count + lasting }, "POCET") == "0")
        SetPersonLoginPassword({ .PersonId = personId, .Password = password, .Reopen = true });
    } else if (!AtUniversity() && !AtInstallation(Settings().InstallationC)) {
      // Only an access that is still open is ended, and not that of a person who also has a row in
      // OSOBAUZIV.
      const bool mayEnd = read({ count + open + " AND OIDENT NOT IN (SELECT OIDENT FROM OSOBAUZIV)" }, "POCET") != "0";
      if (mayEnd) SetPersonLoginPassword({ .PersonId = personId, .ValidTo = DateOrToday(true, day) });
    }
  } catch (const DbError& error) {
    TellOrCollect(failure + error.Text, errors);
  }
}

QDate DateOrToday(bool set, const QDate& date) { return !set ? QDate() : date.isValid() ? date : Clock().date(); }

// ---- questions about logins

bool IsLoginFree(const QString& login, QChar kind, bool showMessage) {
  const QString table = kind == 'S' ? "OSOBA" : kind == 'U' ? "OSOBAUZIV" : "OSOBAWEB";
  try {
    if (SelectValues(table, "COUNT(*)", { "OLOGIN = :LOGIN", { { "LOGIN", login } } }) != "0") return false;
  } catch (const Error&) {
    // When the question cannot be answered, the login counts as taken.
    return false;
  }
  // For persons, the first query sees only logins in OSOBA; with CheckUsedLogins set,
  // IsValueUnused must agree as well.
  return kind != 'S' || !CheckUsedLogins || IsValueUnused(login, UsedValue::Login, showMessage);
}

// The column name becomes part of the statement, so pass constants only, never input.
static bool Says(const QString& column, const QString& personId) {
  return SelectValues("OSOBALOGIN", column, { "OIDENT = :ID", { { "ID", personId } } }) == "T";
}

// Looks at the record whether or not it has ended, unlike SetPersonLoginPassword, which counts a
// database login only while it is open.
bool HasDbLogin(const QString& personId) { return !personId.isEmpty() && Says("DBLOGIN", personId); }
bool IsLoginBlocked(const QString& personId) { return personId.isEmpty() || Says("BLOKOVANO", personId); }
bool HasOpenLogin(const QString& personId) {
  return SelectValues("OSOBALOGIN", "COUNT(*)", { "OIDENT = :ID AND " + open, { { "ID", personId } } }) != "0";
}
bool HasLoginRecord(const QString& personId) {
  return SelectValues("OSOBALOGIN", "COUNT(*)", { "OIDENT = :ID", { { "ID", personId } } }) != "0";
}
