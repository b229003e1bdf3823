// Runs all tests without a screen.
#define DOCTEST_CONFIG_IMPLEMENT
#include <doctest/doctest.h>

#include <QApplication>
#include <QTemporaryDir>

#include "platform/data/accounts.h"
#include "shell/session_state.h"

int main(int argc, char** argv) {
  PasswordCost = 10;
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  QApplication::setQuitOnLastWindowClosed(false);
  const QTemporaryDir folder;  // for error files and the like
  WorkDir = folder.path() + "/";
  return doctest::Context(argc, argv).run();
}
