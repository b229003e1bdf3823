// Runs all tests without a screen; the last line counts them: "5 passed, 0 failed".
#define DOCTEST_CONFIG_IMPLEMENT
#include <doctest/doctest.h>

#include <QApplication>
#include <QTemporaryDir>

#include "platform/data/accounts.h"
#include "platform/data/dataset.h"
#include "platform/ui/screen.h"
#include "shell/session_state.h"
#include "test_files.h"

static doctest::TestRunStats stats;
static unsigned started = 0;

namespace {
struct Counter : doctest::IReporter {
  explicit Counter(const doctest::ContextOptions&) {}
  void test_run_end(const doctest::TestRunStats& all) override { stats = all; }
  void report_query(const doctest::QueryData&) override {}
  void test_run_start() override {}
  void test_case_start(const doctest::TestCaseData&) override { ++started; }
  void test_case_reenter(const doctest::TestCaseData&) override {}
  void test_case_end(const doctest::CurrentTestCaseStats&) override {}
  void test_case_exception(const doctest::TestCaseException&) override {}
  void subcase_start(const doctest::SubcaseSignature&) override {}
  void subcase_end() override {}
  void log_assert(const doctest::AssertData&) override {}
  void log_message(const doctest::MessageData&) override {}
  void test_case_skipped(const doctest::TestCaseData&) override {}
};
}  // namespace
REGISTER_LISTENER("counter", 1, Counter);

int main(int argc, char** argv) {
  PasswordCost = 10;
  qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + TestFile("screen.json").toUtf8());
  HushScreenless();
  QApplication application(argc, argv);
  QApplication::setQuitOnLastWindowClosed(false);
  QLocale::setDefault({ QLocale::Czech, QLocale::Czechia });  // the offices' numbers have a comma
  Dataset::AtLostEdit = [](const Dataset& dataset) {
    FAIL_CHECK("closed with typed values; post or cancel first: " << dataset.Name.toStdString());
  };
  const QTemporaryDir folder;  // for error files and the like
  WorkDir = folder.path() + "/";
  qputenv("HOME", QFile::encodeName(folder.path()));  // nothing is written among the developer's own files
  doctest::Context tests(argc, argv);
  const int result = tests.run();
  std::printf("%u passed, %u failed\n", started - stats.numTestCasesFailed, stats.numTestCasesFailed);
  if (started || tests.shouldExit()) return result;  // it exits after a question about the tests, such as --count
  std::fprintf(stderr, "No test is chosen. Look at the pattern.\n");
  return 2;
}
