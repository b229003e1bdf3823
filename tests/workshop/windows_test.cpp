// These tests find all windows and commands by themselves. They run in the workshop, on the demonstration data and a
// screen of 1366 x 768; "./dev windows [WINDOW]" and "./dev commands" do the same by hand.
#include <doctest/doctest.h>

#include <QCoreApplication>
#include <QDirIterator>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include "platform/ui/pictures.h"
#include "test_files.h"

// Runs one tool of the workshop on a fresh data folder and fails the test unless it ends normally
// with exit code 0. FAIL_CHECK records the failure and lets the test go on.
static void CheckTool(const QString& tool, const QStringList& arguments = {}) {
  const QTemporaryDir data;
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("VANTERO_DATA", data.path());
  // The same moment at every run, so that nothing hangs on the real date.
  environment.insert("NOW", "2026-12-21T10:00:17");
  QProcess process;
  process.setProcessEnvironment(environment);
  process.start(QCoreApplication::applicationDirPath() + "/workshop", QStringList(tool) + arguments);
  // With -1 there is no time limit; the default would give up after 30 seconds.
  process.waitForFinished(-1);
  if (process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0) return;
  const QByteArray faults = process.readAllStandardOutput();
  // What the tool printed is shown; standard error is read only when that is empty.
  FAIL_CHECK("./dev ", tool.toStdString(), " says:\n",
             (faults.isEmpty() ? process.readAllStandardError() : faults).toStdString());
}

TEST_CASE("windows: every one has a picture") {
  // Finds the call of the base class in a constructor, as in ) : TForm("FUchStud", and captures
  // FUchStud. The name has to be a literal with a comma behind it.
  static const QRegularExpression named(R"re(\)\s*:\s*\w*(?:Form|Dialog|Window)\(\s*"(\w+)",)re");
  QDirIterator sources(TestFile("../src"), { "*.cpp", "*.h" }, QDir::Files, QDirIterator::Subdirectories);
  int windows = 0;
  while (sources.hasNext()) {
    QFile source(sources.next());
    REQUIRE(source.open(QIODevice::ReadOnly));
    for (const QRegularExpressionMatch& window : named.globalMatch(QString::fromUtf8(source.readAll()))) {
      ++windows;
      const std::string name = window.captured(1).toStdString();
      // CHECK goes on after a failure where REQUIRE would stop, so one run lists all windows
      // without a picture.
      CHECK_MESSAGE(Picture::All().contains(window.captured(1)), "Add to its .cpp: static const Picture picture(\"",
                    name, "\", [](const QString&) { return new ...; });");
    }
  }
  // Without this a wrong folder or pattern would find nothing and the test would pass.
  CHECK(windows > 0);
}

TEST_CASE("windows: every one fits a small screen and works by keys") { CheckTool("windows"); }

TEST_CASE("windows: every command of a main window runs, and none harms an edit") { CheckTool("commands"); }

TEST_CASE("office: every record of the demonstration can be saved, and a save without a change changes nothing") {
  CheckTool("office", { "--records" });
}

TEST_CASE("office: random work leaves no contradiction, and every record can be saved") {
  // The seed is fixed, so each run asks for the same random work.
  CheckTool("office", { "--seed", "1", "--times", "8" });
}

TEST_CASE("letters: every sample comes out in both languages") {
  const QTemporaryDir folder;
  // The letters get a folder of their own, apart from the data folder that CheckTool makes.
  CheckTool("letter", { "--all", folder.path() });
}

TEST_CASE("letters: for a person who lacks a value every sample is whole or refused") {
  CheckTool("letter", { "--lacking" });
}
