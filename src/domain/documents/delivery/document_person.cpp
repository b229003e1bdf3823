/*
 * Loads the student or applicant a document is for and answers questions about that row. The kind,
 * S or U, comes from the running agenda and serves as the prefix of the column names, so the same
 * code reads both sorts of tables.
 */
#include "domain/documents/delivery/document_person.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/services/records_service/document_registration.h"
#include "shell/organisation_settings.h"

DocumentPerson::DocumentPerson(const QString& ident) : Kind(AgendaLetter()), Ident(ident) {
  // An applicant is looked for in NUCHA first and in AUCHA only when that has no row; Row stays on
  // the last table tried.
  for (const QString& table : Kind == 'S' ? QStringList{ "STUD" } : QStringList{ "NUCHA", "AUCHA" }) {
    Row.Close();
    Row.SetSql("select * from " + table + " where " + Kind + "IDENT = :ID", { { "ID", ident } });
    RunQuery(Row, "Nepodařilo se načíst studenta/uchazeče");
    if (Exists()) break;
  }
}

// For a student PRIJMENI reads SPRIJMENI, for an applicant UPRIJMENI. A missing person or column
// gives an empty text.
QString DocumentPerson::Text(const QString& stem) {
  const Field* field = Exists() ? Row.FindField(Kind + stem) : nullptr;
  return field ? field->Text() : QString();
}

QString DocumentPerson::Name() { return Text("PRIJMENI") + " " + Text("JMENO"); }

bool DocumentPerson::ServiceActive(bool checkOutage) { return Exists() && IsSpslActive(Text("FAK"), checkOutage); }

bool DocumentPerson::FileRequired() {
  return Exists() && IsSpisRequired({ Text("DRUH"), Text("SKR").toInt(), Kind == 'S' ? Ident : QString() }) > 0;
}

bool DocumentPerson::SelfPaying() {
  return RunningProgram == 'S' && Text("FINANCE") == "11" && SameCode(Settings().FacultyCodeG, Text("FAK"));
}

bool DocumentPerson::FileElsewhere() { return Kind == 'U' && IsApplicantFileElsewhere(Text("SPIS")); }

bool OpenPersonRow(int ident, const QString& table, Query& row) {
  row.Close();
  row.SetSql("select * from " + table + " where " + AgendaLetter() + "IDENT = :ID", { { "ID", ident } });
  return ExecQuery(row);
}

QString PickTableHavingIdent(const QString& first, const QString& second, const QString& ident) {
  // The second table is returned without a look into it, so the result does not prove that the
  // person exists.
  return Value("select 1 from " + first + " where " + AgendaLetter() + "IDENT = :ID", { { "ID", ident } }).isNull()
             ? second
             : first;
}
