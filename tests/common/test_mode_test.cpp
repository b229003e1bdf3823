/*
 * Checks what changes in a test installation and what is handed to the desktop. The window is
 * coloured only once ParJenTest is set, and OpenOnDesktop is replaced by a function that records
 * targets, so no mail program or browser starts.
 */
#include "common/test_mode.h"

#include <doctest/doctest.h>
#include <QUrl>

#include "common/text/text_file_output.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "platform/desktop/open_file.h"
#include "shell/base_window.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
struct TestWindow : TVanteroForm {
  UI(TPanel, Box)
  UI(TEdit, Mail, Other)
  TestWindow() : TVanteroForm("FZkusebni", "Zkušební") { Body({ In(Box, { Mail, Other }) }); }
};
}  // namespace

TEST_CASE("test installations are coloured; mails and help pages go to the desktop") {
  TestHouse house;
  QStringList opened;
  OpenOnDesktop = [&](const QUrl& target) { return opened << target.toString(), true; };
  // These are globals that outlive the case, so they are reset even when a check throws.
  const auto restore = qScopeGuard([before = ParJenTest, mode = IsRestrictedMode] {
    OpenOnDesktop = {};
    ParJenTest = before;
    IsRestrictedMode = mode;
  });
  TestWindow window;
  window.Box.Tag = 1612;
  ParJenTest = IsRestrictedMode = false;
  ColorFormForTest(window, clMoneyGreen);
  CHECK(window.Mail.Ground() == clWindow);
  ParJenTest = true;
  CHECK(IsTestMode());
  ColorFormForTest(window, clMoneyGreen);
  CHECK(window.Mail.Ground() == clMoneyGreen);
  CHECK(window.Box.Ground() != clMoneyGreen);

  ShownMessages said;
  // An empty field gives neither a message nor an entry in opened.
  OpenMailTo(window.Mail);
  CHECK(said.Take() == "");
  window.Mail.SetText("jan@novak");
  OpenMailTo(window.Mail);
  CHECK(said.Take() == "E-mail není správně vyplněn.");
  // The blanks around the address must not reach the mailto target.
  window.Mail.SetText(" jan@skola.test ");
  OpenMailTo(window.Mail);
  OpenWithShell("https://skola.test/a?b=1");
  CHECK(opened == QStringList{ "mailto:jan@skola.test", "https://skola.test/a?b=1" });
}
