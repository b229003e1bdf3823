/*
 * Finds the person behind a login, lists the roles that may run this program and puts the chosen
 * one into the session's global state. ReadRoleLines packs each role into a text of fixed columns
 * that RoleLine::Of takes apart again. FindUser has to come first, because an ordinary account's
 * roles are read by the CurrentUserId it sets. TakeRole sets faculty, role and person before it
 * loads what is looked up by them, and a failure on the way puts back only CurrentRoleId.
 */
#include "programs/start/role_choice.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/filters/filter_slots.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/user_memo.h"
#include "programs/start/user_settings.h"
#include "shell/agenda_tables.h"
#include "shell/login_account.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

// Columns counted from 1: name 1 to 150, faculty 151, department 161, referent 171, role 181,
// person 191, login 203 to the end. With a login the name area starts with 19 characters of it and
// a blank, so the name begins at 21. Characters 141 to 150 are blanked, so a long name never
// touches the faculty. RoleLine::Of relies on these places, so both must change together.
QString RoleLine::Text() const {
  const QString name = Login.isEmpty() ? Name : PadOrCut(Login, 19) + ' ' + Name;
  return PadOrCut(name, 150).replace(140, 10, QString(10, ' ')) + PadOrCut(Faculty, 10) + PadOrCut(Department, 10) +
         PadOrCut(Referent, 10) + PadOrCut(QString::number(RoleId), 10) + PadOrCut(PersonId, 12) + Login;
}

RoleLine RoleLine::Of(const QString& text) {
  const auto part = [&](int from, int length) { return text.mid(from - 1, length).trimmed(); };
  RoleLine line{ .Faculty = part(151, 10),
                 .Department = part(161, 10),
                 .Referent = part(171, 10),
                 .PersonId = part(191, 12),
                 .Login = part(203, -1) };
  line.Name = line.Login.isEmpty() ? part(1, 140) : part(21, 120);
  bool ok = false;
  line.RoleId = part(181, 10).toInt(&ok);
  // A number that cannot be read becomes -1, as in a new RoleLine, not the 0 that toInt gives.
  if (!ok) line.RoleId = -1;
  return line;
}

static QString TitledName(Query& user) {
  QString name = CurrentUserName;
  if (!user["OTITUL"].IsNull()) name = user["OTITUL"].Text() + ' ' + name;
  if (!user["OTITULZA"].IsNull()) name += ", " + user["OTITULZA"].Text();
  return name;
}

// A personal number outranks the login: its branch gives OX 1, the login's gives 2, and the sort
// puts 1 first. Whichever found the person, the other identifier is then taken from the row, so a
// match by number replaces CurrentLogin.
bool FindUser() {
  Query user;
  const QString columns = "SELECT U.OIDENT, U.OLOGIN, U.OIDOS, U.OPRIJMENI, U.OJMENO, U.OTITUL, U.OTITULZA, ",
                from = " AS OX FROM OSOBAUZIV U, OSOBALOGIN L WHERE U.OIDENT = L.OIDENT AND L.DBLOGIN = 'T' AND ";
  QString sql = columns + "2" + from + "U.OLOGIN = :LOGIN";
  user.Params["LOGIN"].Value = CurrentLogin;
  if (!CurrentUserPersonalNo.isEmpty()) {
    sql += " UNION " + columns + "1" + from + "U.OIDOS = :NUMBER ORDER BY OX, OIDENT";
    user.Params["NUMBER"].Value = CurrentUserPersonalNo;
  }
  user.SetSql(sql);
  user.Open();
  if (user.Empty()) {
    CurrentUserId.clear();
    return false;
  }
  CurrentUserId = user["OIDENT"].Text();
  CurrentUserName = user["OJMENO"].Text() + ' ' + user["OPRIJMENI"].Text();
  if (user["OX"].AsInt() == 1) {
    CurrentLogin = user["OLOGIN"].Text();
  } else {
    CurrentUserPersonalNo = user["OIDOS"].Text();
  }
  // An OIDENT below 1 gets its titled name here, without asking the database function.
  if (user["OIDENT"].AsLong() < 1) {
    CurrentUserNameTitled = TitledName(user);
    return true;
  }
  try {
    CurrentUserNameTitled = SelectValues("DUAL", "FUN_FORMAT_OSOBA_ID(" + CurrentUserId + ")");
  } catch (const Error&) {  // an installation may lack the function
    CurrentUserNameTitled = TitledName(user);
  }
  return true;
}

QStringList ReadRoleLines() {
  const bool all = IsAdminAccount(CurrentLogin);
  Query roles;
  if (all) {
    roles.SetSql(
        R"(
          select XROLE, XREF, XFAKULTA, XUSTAV, XNAZEV, XOIDENT, OLOGIN
            from XX, OSOBAUZIV
           where XOIDENT = OIDENT and OLOGIN is not null
           order by OLOGIN, XNAZEV)");
  } else {
    roles.SetSql(
        QString("SELECT XROLE, XREF, XFAKULTA, XUSTAV, XNAZEV, XOIDENT, '' AS OLOGIN FROM XX WHERE XOIDENT = :ID %1"
                " ORDER BY XNAZEV")
            .arg(IsGestureLogin ? "AND XLZEGESTO = 'T'" : ""));
    roles.Params["ID"].Value = CurrentUserId;
  }
  QStringList lines;
  std::map<int, bool> mayRun;
  for (roles.Open(); !roles.Eof(); roles.Next()) {
    const int role = roles["XROLE"].AsInt();
    // MayRun takes no role, so it is asked right after that role's rights are loaded. The answer
    // is kept, because many lines may share a role.
    if (!mayRun.count(role)) mayRun[role] = LoadRights(role, false) && Variant().MayRun();
    if (!mayRun[role]) continue;
    lines << RoleLine{ .Name = roles["XNAZEV"].Text(),
                       .Faculty = roles["XFAKULTA"].Text(),
                       .Department = roles["XUSTAV"].Text(),
                       .Referent = roles["XREF"].Text(),
                       .RoleId = role,
                       .PersonId = roles["XOIDENT"].Text(),
                       .Login = roles["OLOGIN"].Text() }
                 .Text();
  }
  return lines;
}

// NVL on both sides lets a missing faculty match a missing one, which a plain = would not do in
// SQL. Department and referent are not compared.
bool IsRoleStillGiven(const RoleLine& role) {
  return SelectValues("XX", "COUNT(*)",
                      { "XOIDENT = :ID AND XROLE = :ROLE AND NVL(XFAKULTA, '-') = NVL(:FACULTY, '-')",
                        { { "ID", role.PersonId }, { "ROLE", role.RoleId }, { "FACULTY", role.Faculty } } }) != "0";
}

bool SetFeesAcademicYear() {
  for (const char* event : { "POPLATKY", "POPLATX" }) {  // the second only when the first cannot be asked for
    Query calendar;
    calendar.SetSql(
        "SELECT SKR FROM HAR WHERE ENUM = :EVENT AND SYSDATE BETWEEN OD AND DDO AND FAK = :FACULTY ORDER BY SKR DESC");
    calendar.Params = { { "EVENT", event }, { "FACULTY", CurrentFaculty } };
    if (!ExecQuery(calendar, { .ShowError = false })) continue;
    // Periods may overlap; the sort makes the latest year win. With no period FeesAcademicYear
    // stays as it is, although the answer is true.
    if (!calendar.Empty()) FeesAcademicYear = calendar["SKR"].AsInt();
    return true;
  }
  return false;
}

static void ChooseRegistryOffice() {
  if (!UsesPersonRegistry) return;
  try {
    ParamList params{ { "P_IDORG", SelectValues("FAK", "IDORG", { "KOD = :CODE", { { "CODE", CurrentFaculty } } }) } };
    MainSession().Call("ASERP_POUZIJ_REF_URAD", params);
  } catch (const Error& error) {
    ShowMsg("Problémy s úřady ... " + error.Text);
  }
}

static void FindEnrolmentCounts() {
  const bool whole = WorksForWholeInstallation();
  try {
    HasEnrolmentCountAttributes =
        SelectValues("ATRIB", "COUNT(*)",
                     { whole ? "POCETZAPISU IS NOT NULL" : "POCETZAPISU IS NOT NULL AND FAKULTA = :FACULTY",
                       whole ? QVariantMap() : QVariantMap{ { "FACULTY", CurrentFaculty } } })
            .toInt() > 0;
  } catch (const Error&) {  // stays as it was
  }
}

// An administrative account goes on as the owner of the role.
static void WorkAs(const RoleLine& role) {
  // Only lines read for an administrative account carry a login, so the others leave here.
  if (role.Login.isEmpty()) return;
  CurrentLogin = role.Login;
  // An old number would outrank the new login in FindUser.
  CurrentUserPersonalNo.clear();
  if (!FindUser()) CurrentUserName = CurrentUserNameTitled = {};
  // Set after FindUser, which overwrites or clears it.
  CurrentUserId = role.PersonId;
  UserRoleList.removeIf([&](const QString& line) { return RoleLine::Of(line).Login != role.Login; });
}

static QString OrNone(const QString& code) { return code == "---" ? QString() : code; }

static tCo MainAgendaTable() {
  if (!WorksOnApplications()) return tbSTUD;
  return RunningProgram == 'O' ? tbODVONUCHA : tbNUCHA;
}

bool TakeRole(const RoleLine& role, const QString& faculty) {
  const QString newFaculty = IsMultiFaculty ? faculty : InstallationCode;
  if (newFaculty.isEmpty()) return false;
  // Covers the exceptions below too. FormClose of the start window frees the session caches only
  // when CurrentRoleId is not 0.
  auto unfinished = qScopeGuard([before = CurrentRoleId] { CurrentRoleId = before; });

  if (newFaculty != CurrentFaculty) FeesAcademicYear = 0;  // its calendar may name none
  CurrentFaculty = newFaculty;
  RoleFaculty = IsMultiFaculty ? role.Faculty : InstallationCode;
  CurrentRoleId = role.RoleId;
  RoleReferent = OrNone(role.Referent);
  RoleDepartment = OrNone(role.Department);
  WorkAs(role);
  IsFacultyView = !IsMultiFaculty || !WorksForWholeInstallation() || Variant().RoleChoosesAgenda;
  try {
    // MAX gives one row even when the person has several codes or none. The faculty and the person
    // must be set by now.
    CurrentEmployeeCode = SelectValues(
        "ZAM", "MAX(KOD)",
        { "FAKULTA = :FACULTY AND OIDENT = :ID", { { "FACULTY", CurrentFaculty }, { "ID", CurrentUserId } } });
  } catch (const Error&) {
    CurrentEmployeeCode.clear();
  }

  if (Variant().RoleChoosesAgenda) LoadRights(CurrentRoleId, IsMultiFaculty);
  FilterTable = CurrentAgendaTable = MainAgendaTable();
  InitSessionOnce();
  if (!SetFeesAcademicYear()) ShowMsg("Nepodařilo se zjistit z Harmonogramu rok pro výpočet poplatků");
  if (!LoadRights(CurrentRoleId, IsMultiFaculty)) throw Abort();  // it has said why; without them all would be seen
  RoleHistoryClass = CurrentRights.akHTrida == 0 ? "6" : QString::number(CurrentRights.akHTrida);
  // Sets RoleRowId, by which the next line finds the profile; it looks the role up by the faculty,
  // referent and department set above.
  LoadUserMemo();
  ExeProfil.NactiZDB(RoleRowId, GetModuleName());
  ChooseRegistryOffice();
  FindEnrolmentCounts();
  unfinished.dismiss();
  return true;
}
