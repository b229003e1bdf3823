/*
 * Passes one row of results to the stored procedure ZAPISVYSLEDEK7 and returns its verdict.
 * ValuesOf turns the columns into named parameters, the call replaces them with the reply, and
 * WrittenExam carries the result, the refusal codes and the values back. An Error on the way is
 * handed to TellOrCollect and not thrown, so the caller has to look at the result. Traces of both
 * directions are kept beside the work and cannot stop it.
 */
#include "programs/student/exams/exam_result_writer.h"

#include "common/sql/sql_execution.h"
#include "common/text/text_file_output.h"
#include "domain/rules/study_length.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// What is given counts, also when it is empty; a value that is not given stays as it is stored.
static QVariant DayOf(Dataset& exam, const QString& column) { return exam[column].AsDay(); }
// A null is sent as an empty string so that it does not turn into zero points.
static QVariant NumberOf(Dataset& exam, const QString& column) {
  return exam[column].IsNull() ? QVariant(QString()) : QVariant(exam[column].AsLong());
}

// Only whether the columns are filled counts, not what they contain: both give "*", the credit
// alone "Z", the examination alone "K", neither an empty text.
static QString FurtherAttempts(Dataset& exam) {
  const bool credit = !exam["ZREPAZ"].IsNull(), examination = !exam["ZREPAK"].IsNull();
  return credit && examination ? "*" : credit ? "Z" : examination ? "K" : "";
}

static ParamList ValuesOf(Dataset& exam, bool wholeExam) {
  ParamList values;
  const auto give = [&](const QString& name, const QVariant& value) { values[name].Value = value; };
  const auto text = [&](const QString& column) { return exam[column].Text(); };
  give("P_SIDENT", text("ZIDENT"));
  for (const char* name :
       { "SKR", "SEM", "MARX", "NSEM", "SKR2", "VYSL", "SPLSEM", "SPLCELK", "ZAPVYSL", "VYSLECTS", "ZACOU" })
    give(QString("P_") + name, text(QString("Z") + name));
  const QString kinds = text("ZTYP");
  // ZTYP may hold one letter for each part: "ZK" gives "K" for ZNSEM "2" and "Z" otherwise. A
  // single letter applies to both parts, and the test of the length keeps the index within the
  // text.
  give("P_TYP", kinds.size() < 2 ? kinds : QString(kinds[text("ZNSEM") == "2" ? 1 : 0]));
  // Without wholeExam the fourth and fifth attempts are not given at all, so they stay as stored;
  // giving them empty would clear them.
  for (int attempt = 1; attempt <= (wholeExam ? 5 : 3); ++attempt) {
    const QString n = QString::number(attempt);
    give("P_ZKVYSLB" + n, NumberOf(exam, "ZKVYSLB" + n));
    // The credit columns lose one Z on the way: ZZDATUM2 travels as P_ZDATUM2, which is the name
    // under which RowSave looks for it in the reply.
    for (const auto& [param, column] : { std::pair("P_ZK", "ZK"), std::pair("P_Z", "ZZ") }) {
      for (const char* what : { "VYSL", "UCIT", "POZN" }) give(param + (what + n), text(column + (what + n)));
      give(param + ("DATUM" + n), DayOf(exam, column + ("DATUM" + n)));
    }
  }
  give("P_PITAG", InstallationCode);
  give("P_AKTSKR", QString::number(GetFacultyParams().pmAktSkr));
  give("P_WZKOUS", false);
  for (const char* yes : { "P_ZAPIS", "P_REFERENT", "P_AFZNAMKY" }) give(yes, true);
  give("P_POUZIVAJIBODY", Settings().PointsGradingInstallations.Contains(InstallationCode));
  give("P_SFAK", text("SFAK"));
  give("P_DRUH", text("SDRUH"));
  give("P_STAV", text("SSTAV"));
  give("P_DSTAV", DayOf(exam, "SDSTAV"));
  // The cached day spares a query for each row; it is computed for the study only when the cache
  // holds no valid date.
  give("P_MAXDATUM", CachedMaxStudyDate.isValid() ? CachedMaxStudyDate : GetMaxStudyDate(exam["ZIDENT"].AsInt()));
  give("P_PACHATEL", CurrentLogin);
  give("P_REPA", FurtherAttempts(exam));
  give("P_PUVDATUM", DayOf(exam, "ZPUVDATUM"));
  return values;
}

static QString ShownValue(const QVariant& value) {
  return value.typeId() == QMetaType::QDate ? value.toDate().toString("dd.MM.yyyy") : value.toString();
}

// For developers: what went to the database and what came back.
static void AddTrace(QStringList& trace, const QString& way, const ParamList& values) {
  const QString line(47, '-');
  trace << line << "Hodnoty " + way << line;
  for (const Param& value : values) trace << value.Name + ": " + ShownValue(value.Value);
}

static void SaveTrace(const QString& folder, const QString& name, const QStringList& lines) {
  // An empty folder in the settings turns the trace off.
  if (folder.isEmpty()) return;
  try {
    WriteTextFile(folder + name, lines);
  } catch (const Error&) {  // it must not stop the work
  }
}

static void TraceCall(const ParamList& values) {
  if (!IsRestrictedMode && !IsDebugAccount()) return;
  QStringList lines{ "Parametry:" };
  for (const Param& value : values) lines << value.Name + "=" + ShownValue(value.Value);
  SaveTrace(Settings().DebugFolder, "hromzk_proc.txt", lines + QStringList{ "SQL:", "ZAPISVYSLEDEK7" });
}

WrittenExam ZavolejZapisVysledek(Dataset& exam, bool wholeExam, QStringList* errors) {
  WrittenExam written;
  QStringList trace;
  try {
    written.Values = ValuesOf(exam, wholeExam);
    AddTrace(trace, "z programu do databáze", written.Values);
    // Written before the call, so the parameters are on record even if the call does not return.
    TraceCall(written.Values);
    // The reply arrives in the same list, so everything read from it below is the word of the
    // database.
    MainSession().Call("ZAPISVYSLEDEK7", written.Values);
    written.Result = written.Values["RESULT"].Value.toInt();
    written.Codes = written.Values["P_ERRKODY"].Value.toString();
    written.Items = written.Values["P_ERRPOLOZKY"].Value.toString();
    AddTrace(trace, "z databáze do programu", written.Values);
    // What was cleared at the wrong subject may stand at the right one.
    if (written.Result == 1 && IsOneOf(written.Values["P_TYP"].Value.toString(), "DI"))
      TakePassedDefence(exam["ZIDENT"].AsInt());
  } catch (const Error& error) {
    // The text goes through the caller's list: RowSave::Run passes one and throws its content as
    // an Error to leave its transaction.
    TellOrCollect("Nepodařilo se spustit funkci ZapisVysledek! " + error.Text, errors);
  }
  // Stands after the handler, so a failed call is traced too, with the outgoing values alone. The
  // time in the name gives each second its own file.
  if (IsRestrictedMode)
    SaveTrace(Settings().TraceFolder, "ZapisVysledek-" + Clock().toString("yyyyMMdd-HHmmss") + ".txt", trace);
  return written;
}
