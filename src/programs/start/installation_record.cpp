/*
 * Copies the parameter row into the session-wide values, then checks the program's version.
 * LoadInstallationRecord opens the row and Read fills the values in place: first the plain
 * columns, then the secrets and the columns that may be absent, and last the switches that depend
 * on which school this is. A repeated login therefore works on top of what the former one left.
 */
#include "programs/start/installation_record.h"

#include "common/version_check.h"
#include "domain/services/partner_wait.h"
#include "platform/data/query.h"
#include "platform/sql/secret_columns.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static void Read(Query& record) {
  const auto text = [&](const char* column) { return record[column].Text(); };
  const auto is = [&](const char* column, const char* value) { return text(column) == value; };
  // "12" sets the value to 12; an empty text or "12a" does not convert and leaves it alone.
  const auto number = [&](const char* column, int& value) {  // one that is not filled in leaves the usual value
    bool ok = false;
    const int read = text(column).toInt(&ok);
    if (ok) value = read;
  };
  InstallationCode = text("PITAG");
  IsMultiFaculty = is("PIMULTI", "T");
  ParSmtp = text("PISMTP");
  // An empty text has no first character to take, so a space stands in for it.
  ParOsobaSluc = text("PIOSOBASLUC").isEmpty() ? QChar(' ') : text("PIOSOBASLUC")[0];
  ParSpravceEmail = text("PISPRAVCEEMAIL");
  ParBlokaceLoginu = is("PIBLOKACELOGINU", "A");
  ParBlokaceUcit = is("PIBLOKACEUCIT", "A");
  ParVlastniOboryProStaz = is("PIVLASTNIOBORYPROSTAZ", "A");
  ParProstredi = text("PIPROSTREDI");
  ParJenTest = is("PIJENTEST", "T");
  RecordsServiceUrl = text("PISOAPURL");
  RecordsServiceLogin = text("PISOAPLOGIN");
  ParBodyDleSplCelk = is("PIBODYDLESPLCELK", "T");
  ParSplnDleReq = is("PISPLNDLEREQ", "T");
  ParBlokaceUstav = is("PIBLOKACEUSTAV", "A");
  WebAppUrl = WithoutInsecureMark(text("PITEVORURL"));
  // At most one slash goes: "app/" becomes "app", but "app//" becomes "app/".
  if (WebAppUrl.endsWith('/')) WebAppUrl.chop(1);
  ParOsFoto = is("PIOSFOTO", "T");
  number("PILIMITK", ParLimitK);
  number("PISPDOLIMIT", ParSpDoLimit);
  number("PISPNADLIMIT", ParSpNadLimit);
  number("PIDPREDLIM", ParDPredLim);
  number("PIPREZERVA", ParPrezerva);
  number("PIPOSUNSPLA", ParPosunSpla);
  ParMezniDobHajoby = record["PIMEZNIDOBHAJOBY"].AsDate();
  ParAbsDOdPovtrzovat = record["PIABSDODPOVTRZOVAT"].AsDate();
  ParPlusDny = record["PIPLUSDNY"].AsInt();
  const QHash<QString, QString> secrets = ReadSecrets(MainSession().Database(), "PARINST");
  // A missing secret gives an empty password here, unlike the two read further down, which then
  // keep their former value.
  RecordsServicePassword = secrets["PISOAPHESLO"];
  // Older databases lack these.
  const std::pair<const char*, QString*> mayLack[] = {
    { "PIMSMTURLUCH", &ParMsmtUrlUch },
    { "PIICODICINFO", &ParIcoDicInfo },
    { "PIBBMORGURL", &ParBbmOrgUrl },
    { "PIBBMORGLOGIN", &ParBbmOrgLogin },
  };
  for (const auto& [column, value] : mayLack) {
    // A null field means that the column is absent, and the value stays as it was.
    if (const Field* field = record.FindField(column)) *value = field->Text();
  }
  if (secrets.contains("PISALTMAIL")) ParSaltMail = secrets["PISALTMAIL"];
  if (secrets.contains("PIBBMORGHESLO")) ParBbmOrgHeslo = secrets["PIBBMORGHESLO"];

  const bool university = AtUniversity(), schoolB = AtInstallation(Settings().InstallationB);
  ScholarshipTypeCondition = university ? "STIPX IN ('QC', 'PHD')" : schoolB ? "STIPX IN ('PRAVI')" : "";
  ShowStateExamDeadlines = university || schoolB;
  UsesPersonRegistry = university && text("PISVERZE") >= "12.00";  // as texts: "9" counts as later
  PersonTablePrefix = UsesPersonRegistry ? "ST" : "";
  CheckForeignCodes = CheckNameCharacters = university;
}

// Read comes before the version check, so the session's values are already replaced when the
// version is refused. An exception from any step, the reading of a column included, ends in the
// same message and in false.
bool LoadInstallationRecord() {
  try {
    Query record;
    record.SetSql("SELECT * FROM PARINST");
    record.Open();
    if (record.Empty()) {
      ShowMsg("Neznámá instalace - kontaktujte Vantero, s.r.o.!");
      return false;
    }
    Read(record);
    return CheckMinimumVersion(&record, nullptr);
  } catch (const std::exception&) {
    ShowMsg("Nelze zjistit správnou verzi programu!");
    return false;
  }
}
