/*
 * Looks up and stores the rows of FISPODAT. Reading picks the key by the agenda: applicants are
 * searched by up to three keys in turn, everybody else by the number of the study. Both savers
 * take the table lock inside a transaction before they search for a row, because the id they find,
 * or its absence, decides in WriteRow between update and insert. SaveFispodatCjPid writes its own
 * row first and, for applicants under the active service, then hands the values to
 * SaveFispodatSpsl before it commits.
 */
#include "domain/services/records_service/registration_numbers.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/services/records_service/service_gate.h"

// When several rows match, the one with the lowest SPSLID counts. The column and both condition
// texts go into the statement as they are, only the values are bound. Parameters of extra must not
// be called KEY, since they would replace the value of the key.
static QString ReadBy(const QString& column, const Where& key, const Where& extra) {
  QVariantMap values = key.Values;
  values.insert(extra.Values);
  const QString more = extra.Text.isEmpty() ? QString() : " and (" + extra.Sql() + ")";
  return Rows("select " + column + " from FISPODAT where " + key.Text + more + " order by SPSLID", values)
      .Fields()[0]
      ->Text();
}

static QString ReadOfApplication(const QString& column, const FispodatKey& key) {
  const std::pair<QString, const char*> ways[] = { { key.SpslJid, "SPSLJID = :KEY" },
                                                   { key.WebId, "UIDENT = :KEY and ZDROJ = 'W'" },
                                                   { key.Application, "UIDENT = :KEY and ZDROJ = 'N'" } };
  // A key without a value is skipped. A row whose column is empty does not end the search either:
  // if the row found by SPSLJID has no CJ, the web number is tried next, then the application.
  for (const auto& [value, condition] : ways) {
    const QString found = value.isEmpty() ? QString() : ReadBy(column, { condition, { { "KEY", value } } }, key.Extra);
    if (!found.isEmpty()) return found;
  }
  return {};
}

static QString ReadOfStudy(const QString& column, const FispodatKey& key) {
  return ReadBy(column, { "SIDENT = :KEY", { { "KEY", key.Study } } }, key.Extra);
}

QString ReadFispodat(const QString& column, const FispodatKey& key) {
  return WorksOnApplications() ? ReadOfApplication(column, key) : ReadOfStudy(column, key);
}

FispodatRow ReadFispodatCj(const QString& year, const QString& application, const QString& source) {
  QueryRows row =
      Rows("select CJ, PID from FISPODAT where SKR = :YEAR and UIDENT = :ID and ZDROJ = :SOURCE order by SPSLID",
           { { "YEAR", year }, { "ID", application.toLongLong() }, { "SOURCE", source } });
  return { .Application = application,
           .Source = source,
           .Cj = row["CJ"].Text(),
           .Pid = row.Empty() ? "-1" : row["PID"].Text(),
           .Year = year };
}

// The names of the columns are the program's own; only the values come from outside.
static void WriteRow(const QString& id, QVariantMap values) {
  // Parameters carry the names of their columns, so CJ and PID give "(CJ, PID) values (:CJ,
  // :PID)".
  const QStringList columns = values.keys();
  if (id.isEmpty()) {
    Change("insert into FISPODAT (" + columns.join(", ") + ") values (:" + columns.join(", :") + ")", values);
    return;
  }
  QStringList changes;
  for (const QString& column : columns) changes << column + " = :" + column;
  // Added only after the column names were taken, so the id is bound for the condition but is not
  // among the changed columns.
  values["SPSLID"] = id;
  if (!changes.isEmpty()) Change("update FISPODAT set " + changes.join(", ") + " where SPSLID = :SPSLID", values);
}

// Only one session at a time can hold this lock, and it lasts until the transaction ends. Without
// it two sessions could both find no row and both insert one.
static void LockRegistrations() { Change("lock table FISPODAT in share row exclusive mode"); }

void SaveFispodatSpsl(const FispodatRow& row) {
  const bool keepsNumber = IsFeatureOn(Feature::NumberOfRecordsService);
  const bool web = row.Source.toUpper() == "W";
  const bool ofApplication = !row.Application.isEmpty();
  DbTransaction together;
  LockRegistrations();
  FispodatKey key{ .SpslJid = row.SpslJid, .Study = row.Study };
  (web ? key.WebId : key.Application) = row.Application;
  const QString id = ofApplication ? ReadOfApplication("SPSLID", key) : ReadOfStudy("SPSLID", key);

  // An existing row keeps its CJ while the feature is off: the empty text is removed below, and
  // the new number goes to SPSLCJ alone.
  QVariantMap values{ { "CJ", keepsNumber || id.isEmpty() ? row.Cj : QString() },
                      { "SPSLCJ", row.Cj },
                      { "PID", row.Pid },
                      { "SPSLSZ", row.FileMark },
                      { "DENIKPORADI", row.RegisterOrder },
                      { "DENIKROK", row.RegisterYear },
                      { "ZDROJ", row.Source },
                      { "SKR", row.Year },
                      { "SPSLJID", row.SpslJid },
                      { "SPSLZDROJ", row.SpslSource } };
  if (IsSpslActive(row.Faculty)) values["VERZE"] = 2;
  // Faculty and owner are set only on insert; an update leaves them as stored.
  if (id.isEmpty()) {
    values["FAKULTA"] = row.Faculty;
    values[ofApplication ? "UIDENT" : "SIDENT"] = ofApplication ? row.Application : row.Study;
  }
  // What the caller left empty must not wipe stored values: without a FileMark, an update does not
  // touch SPSLSZ.
  values.removeIf([](const QVariantMap::iterator& value) { return value->toString().isEmpty(); });
  WriteRow(id, values);

  // "-1" is what ReadFispodatCj gives as Pid without a row, so such placeholders never reach the
  // application.
  if (ofApplication && keepsNumber && !row.Cj.isEmpty() && row.Cj != "-1" && row.Pid != "-1") {
    // Whoever only asks for the numbers does not open a file that a colleague has closed or given to the rectorate.
    Change(QString("update PRIHLASKA set UCJ = :CJ, USPIS = nvl(USPIS, 'O') where %1 = :ID")
               .arg(web ? "UWEBID" : "UIDENT"),
           { { "CJ", row.Cj }, { "ID", row.Application } });
  }
  together.Commit();
}

bool SaveFispodatCjPid(const FispodatRow& row) {
  try {
    // An Error on the way, also one from SaveFispodatSpsl below, skips the Commit and is reported
    // as false.
    DbTransaction together;
    LockRegistrations();
    const bool central = IsSpslActiveApplicant() && !row.Application.isEmpty();
    const Where registration{ "UIDENT = :ID and ZDROJ = :SOURCE",
                              { { "ID", row.Application }, { "SOURCE", row.Source } } };
    // Outside the central case the id stays empty, and WriteRow inserts a new row.
    const QString id = central ? ReadBy("SPSLID", registration, {}) : QString();
    QVariantMap values{ { "PID", row.Pid }, { "CJ", row.Cj } };
    if (!row.SpslJid.isEmpty())
      values.insert({ { "SPSLJID", row.SpslJid }, { "SPSLZDROJ", row.SpslSource }, { "SPSLPODID", row.SpslPodId } });
    if (id.isEmpty()) {
      values.insert({ { "FAKULTA", CurrentFaculty },
                      { "SKR", row.Year },
                      { "UIDENT", DefaultIfEmpty(row.Application, "0") },
                      { "ZDROJ", row.Source } });
    }
    WriteRow(id, values);
    if (central) {
      // With source N or W the row written above already answers the lookup in there, so this call
      // updates and adds SPSLCJ.
      SaveFispodatSpsl({ .Application = row.Application,
                         .Source = row.Source,
                         .Cj = row.Cj,
                         .Pid = row.Pid,
                         .Year = row.Year,
                         .Faculty = CurrentFaculty,
                         .SpslJid = row.SpslJid,
                         .SpslSource = row.SpslSource });
    }
    together.Commit();
    return true;
  } catch (const Error&) {
    return false;
  }
}
