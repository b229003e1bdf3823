/*
 * Answers who acts towards the records service, with which account, and which metadata a record
 * gets by default. GetSpslLoginValue is the central entry: it first sorts out two faculties that
 * may use accounts of their own, then finds a person through the user or the referent of a record,
 * and ends with "automat" when nobody is found. The metadata functions work alike, from fixed
 * rules or the database down to a default. The current faculty and the settings steer nearly
 * everything.
 */
#include "domain/services/records_service/records_service_values.h"

#include <QCoreApplication>

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

// The second of the two faculties with a records service of their own has its own file plan, too.
static bool HasOwnFilePlan() { return SameCode(Settings().FacultyCodeG, CurrentFaculty); }

// "user;password;user;password": the test account, then the one for real work.
static QString OwnAccount(const QString& accounts, const SpslLoginQuery& query) {
  // The number is the place of the password, counted from 0, and the user name stands just before
  // it: 0 and 1 for the test account, 2 and 3 for the real one. Kinds other than these two get an
  // empty text.
  const int first = query.Test ? 1 : 3;
  switch (query.Kind) {
    case SpslLogin::UserName:
      return accounts.section(';', first - 1, first - 1);
    case SpslLogin::Password:
      return accounts.section(';', first, first);
    default:
      return {};
  }
}

// Looks for a referent of the current faculty who is valid today; trunc(sysdate) lets the last day
// count to its end. A failed query or no match gives back the bare number, so the caller always
// has an actor. With unit 45 the number 123 becomes "123|45"; without a unit no bar is added.
QString SpslActorWithUnit(const QString& personalNo) {
  Query query;
  query.SetSql(
      R"(
        select SPISOIDOS, SPISUID
          from REFERENT
         where SPISOIDOS = :OIDOS and FAKULTA = :FACULTY and nvl(NEPLATNOST, 'F') <> 'T'
           and (DOD is null or DOD <= sysdate) and (DDO is null or DDO >= trunc(sysdate)))");
  query.Params["OIDOS"].Value = personalNo;
  query.Params["FACULTY"].Value = CurrentFaculty;
  if (!ExecQuery(query) || query.Empty()) return personalNo;
  return query["SPISOIDOS"].Text() + (query["SPISUID"].IsNull() ? QString() : "|" + query["SPISUID"].Text());
}

// Who cannot be named is the machine.
static QString PersonOrMachine(QString personalNo, bool full) {
  // The debug id steps in only where no number was found. "automat" returns before the unit is
  // looked up.
  if (personalNo.isEmpty()) personalNo = GetDebugSpslUserId();
  if (personalNo.isEmpty()) return "automat";
  return full ? SpslActorWithUnit(personalNo) : personalNo;
}

static QString ActingUser(bool full) {
  return PersonOrMachine(SelectValues("OSOBAUZIV", "OIDOS", { "OIDENT = :ID", { { "ID", CurrentUserId } } }), full);
}

static QString ReferentOf(const SpslLoginQuery& asked) {
  // The caller can ask for an application even while the program works on something else; the
  // reverse, a study while working on applications, is not possible.
  const bool application = WorksOnApplications() || asked.Application;
  if (asked.Ident == 0 || (!application && !WorksOnStudies())) return {};
  Query query;
  query.SetSql(
      application ? "select SPISOIDOS from PRIHLASKA, REFERENT where UIDENT = :ID and UFAK = :FACULTY and KOD = UREF"
                    " and NEPLATNOST is null"
                  : "select SPISOIDOS from STUDIUM, REFERENT where SIDENT = :ID and KOD = SREF and NEPLATNOST is null");
  query.Params["ID"].Value = asked.Ident;
  // The statement for studies has no such parameter, so it is set for applications alone.
  if (application) query.Params["FACULTY"].Value = CurrentFaculty;
  // A failed query shows no message and counts as no referent, which leads on to the debug id or
  // "automat".
  return ExecQuery(query, { .ShowError = false }) && !query.Empty() ? query["SPISOIDOS"].Text() : QString();
}

static QString Referent(const SpslLoginQuery& query) {
  const QString& university = Settings().UniversityInstallation;
  // When the university as a whole is the current faculty at its own installation, the acting user
  // stands in for the referent, and the ident is not looked at.
  if (AtInstallation(university) && SameCode(university, CurrentFaculty)) return ActingUser(query.Full);
  return PersonOrMachine(ReferentOf(query), query.Full);
}

QString GetSpslLoginValue(const SpslLoginQuery& query) {
  const OrganisationSettings& settings = Settings();
  const bool ownP = SameCode(settings.FacultyCodeP, CurrentFaculty),
             ownG = SameCode(settings.FacultyCodeG, CurrentFaculty);
  // These two faculties use their own accounts while the shared service is inactive for them.
  // OwnAccount knows just names and passwords, so actors and time stamps are empty then. The Test
  // flag has an effect on this path alone.
  if ((ownP || ownG) && !IsSpslActive(CurrentFaculty))
    return OwnAccount(ownP ? settings.SpslAccountsFacultyP : settings.SpslAccountsFacultyG, query);
  switch (query.Kind) {
    case SpslLogin::UserName:
      return settings.SpslDefaultUser;
    case SpslLogin::Password:
      return settings.SpslDefaultPassword;
    case SpslLogin::ActingUser:
      return ActingUser(query.Full);
    case SpslLogin::TimeStamp:
      return Clock().toString("yyyy-MM-ddTHH:mm:ss");
    case SpslLogin::FeeReferent:
      // A referent for fees set in the faculty parameters is returned as it is, without a unit
      // even if Full is asked for. If none is set, the referent of the record is used.
      if (const QString& referent = GetFacultyParams().pmREFPoplatky; !referent.isEmpty()) return referent;
      [[fallthrough]];
    case SpslLogin::Referent:
      return Referent(query);
  }
  return {};
}

QString GetDebugSpslUserId() {
  if (!IsDebugAccount()) return {};
  for (const QString& argument : QCoreApplication::arguments()) {
    bool isNumber = false;
    argument.mid(1).toInt(&isNumber);
    // The argument "S123" or "s123" gives "123". toInt also accepts a sign, so the digit test
    // keeps out "S-5". It comes last because a successful conversion ensures that there is a
    // second character.
    if (argument.startsWith('S', Qt::CaseInsensitive) && isNumber && argument[1].isDigit()) return argument.mid(1);
  }
  return {};
}

static QString UnitNumber(const SpslMetadataQuery& query) {
  const auto number = [&](const QString& code) { return ValueOfCode(Settings().RecordsUnitNumbers, code); };
  // With a file plan of its own the faculty has a number just for kinds that begin with D, and the
  // given unit is ignored.
  if (HasOwnFilePlan()) return query.Kind.startsWith('D') ? number("D") : QString();
  QString unit = query.Unit;
  // The first letter of the kind replaces a missing unit: I, O, P and U lead to 6500, other
  // letters to 6400. With neither unit nor kind the result is empty, and the caller's default
  // applies.
  if (unit.isEmpty() && !query.Kind.isEmpty()) unit = QString("IOPU").contains(query.Kind[0]) ? "6500" : "6400";
  return unit.contains("6400") ? number("6400") : unit.contains("6500") ? number("6500") : QString();
}

static QString ReferentId(const QString& referent) {
  Query query;
  query.SetSql("select SPISID from REFERENT where KOD = :KOD");
  query.Params["KOD"].Value = referent;
  if (!ExecQuery(query, { .Caption = "Nepodařilo se ověřit SPISID referenta" }) || query.Empty()) return {};
  // An id of 0 means that the referent has none.
  return query["SPISID"].Text() == "0" ? QString() : query["SPISID"].Text();
}

QString GetSpslMetadataValue(const SpslMetadataQuery& query) {
  QString value;
  if (query.Item.compare("SSUIDNO", Qt::CaseInsensitive) == 0) value = UnitNumber(query);
  // For this item Unit carries the code of a referent, not a unit.
  if (query.Item.compare("OSB_ID", Qt::CaseInsensitive) == 0 && !query.Unit.isEmpty()) value = ReferentId(query.Unit);
  return value.isEmpty() ? query.Default : value;
}

QString GetSpslRetentionDefault(const SpslRetentionQuery& query) {
  const auto item = [&](const char* name) { return query.Item.compare(QLatin1String(name), Qt::CaseInsensitive) == 0; };
  const bool ownPlan = HasOwnFilePlan();
  if (item("SpisovyZnak")) {
    // The file plan of the faculty goes before the kind, and the kind before the given value: P
    // with a value of its own still gets "D III/5".
    if (ownPlan) return "D II/3";
    if (query.Kind == "P") return "D III/5";
    if (query.Kind == "O" || query.Kind == "U") return "D III/4";
    return query.Value.isEmpty() ? "D II/3" : query.Value;
  }
  if (item("SkartacniZnak")) return ownPlan || query.LifelongLearning || query.Value.isEmpty() ? "A" : query.Value;
  if (item("SkartacniLhuta")) {
    // Reading the value as a decimal number accepts "5.0" and cuts 7.5 to 7. Empty or unreadable
    // text gives 0, which becomes 10 years in the next line, as would a given 0.
    const int years = ownPlan ? 10 : query.LifelongLearning ? 5 : int(query.Value.toDouble());
    return QString::number(years == 0 ? 10 : years);
  }
  return query.Value;
}

QString GetReferentSpisId(const QString& referent, const QString& otherwise) {
  Query query;
  query.SetSql("select SPISID from REFERENT where KOD = :REFERENT");
  query.Params["REFERENT"].Value = referent;
  const QString id =
      ExecQuery(query, { .Caption = "Nepodařilo se ověřit SPISID referenta" }) ? query["SPISID"].Text() : QString();
  // An id of "0" counts as missing here too, but the caller's own fallback is returned instead of
  // an empty text.
  return id.isEmpty() || id == "0" ? otherwise : id;
}
