// The three programs as their users start them: processes of their own, on the demonstration data.
#include <doctest/doctest.h>

#include <QCoreApplication>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include "database/routines/answers.h"

TEST_CASE("programs: a user signs in by keys, sees the list and leaves; nothing of him stays behind") {
  const QTemporaryDir data;
  const QString folder = QCoreApplication::applicationDirPath();
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  // All processes work in the temporary folder, so the user's own data and settings stay out of
  // the test.
  for (const char* place : { "VANTERO_DATA", "VANTERO_SETTINGS", "HOME", "XDG_RUNTIME_DIR" })
    environment.insert(place, data.path());
  // Captures the environment by reference, so variables inserted between two calls reach the next
  // process. Returns the trimmed output and what is left of the errors.
  const auto run = [&](const QString& program, const QStringList& arguments) {
    QProcess process;
    process.setProcessEnvironment(environment);
    process.start(folder + '/' + program, arguments);
    const bool ended = process.waitForFinished(120'000);
    CHECK_MESSAGE(ended, "it does not end");
    CHECK(process.exitStatus() == QProcess::NormalExit);
    CHECK(process.exitCode() == 0);
    const QString remarks = QString::fromUtf8(process.readAllStandardError());
    // Qt's screenless platforms write such lines themselves. The multiline option lets ^ and $
    // match at each line, so other remarks stay and fail the check for errors.
    static const QRegularExpression ofScreenless("^This plugin does not support .*$",
                                                 QRegularExpression::MultilineOption);
    return std::pair(process.readAllStandardOutput().trimmed(),
                     QString(remarks).remove(ofScreenless).trimmed().toStdString());
  };
  // Comes before the plugin is set, so the workshop itself runs without the first steps.
  run("workshop", { "demo" });
  environment.insert("QT_QPA_GENERIC_PLUGINS", "first_steps");
  const struct {
    const char *Program, *LaunchCode, *Account;
  } starts[] = { { "korvel", "STUD", "REFERENT/referent" },
                 { "talmira", "UCHA", "REFERENT/referent" },
                 { "quendol", "ODVO", "ODVOLANI/odvolani" } };
  for (const auto& start : starts) {
    CAPTURE(std::string(start.Program));
    environment.insert("FIRST_STEPS", start.Account);
    const auto [record, errors] = run(start.Program, { start.LaunchCode });
    // toInt gives 0 for text that is not a number, so a missing or garbled record fails here too.
    CHECK(record.toInt() > 0);
    CHECK(errors == "");
  }
  const auto database = Connection::Open(data.filePath("orast.db"));
  // One session for each of the three starts; the next line would count those that did not reach
  // their end state.
  CHECK(OneValue(*database, "select count(*) from ALT_PERS_SESSION").toInt() == 3);
  CHECK(OneValue(*database, "select count(*) from ALT_PERS_SESSION where STAV <> '2END'").toInt() == 0);
  Ask(*database, "update STUDIUM set SPOZN = SPOZN");  // no row is locked any more
}
