/*
 * Writes settings and window places, changes what is in memory and reads them back. Settings are
 * stored under the registry key that the caller passes, and a window place is a text of four
 * fields, six characters each: left, top, width and height.
 */
#include "common/workstation_settings.h"

#include <doctest/doctest.h>

#include "common/forms/zoom_and_forms.h"
#include "own_settings.h"
#include "platform/ui/forms.h"
#include "shell/session_state.h"
#include "test_house.h"

TEST_CASE("Settings of this computer come back") {
  const OwnSettings own;
  const QString key = RegistryBaseKey + "Student\\";
  const auto restore = qScopeGuard([login = CurrentLogin] {
    CurrentLogin = login;
    for (QString* value :
         { &RegistryTemporary, &RegistryDocuments, &RegistrySmtpServer, &RegistryMainWindow, &UnicodeSetting })
      value->clear();
    CardPrinterIndex = -2;
  });
  ReadRegistrySettings(key);
  CHECK(CardPrinterIndex == -10);
  RegistryTemporary = "%TEMP%\\Student\\";
  CurrentLogin = "NOVAK";
  CardPrinterIndex = 3;
  WriteRegistrySettings(key);
  // Cleared, so that the values below can only come from what was stored.
  RegistryTemporary = CurrentLogin = "";
  CardPrinterIndex = 0;
  ReadRegistrySettings(RegistryBaseKey + "Uchazec\\");
  CHECK(CurrentLogin == "");
  ReadRegistrySettings(key);
  CHECK(RegistryTemporary == "%TEMP%\\Student\\");
  CHECK(CurrentLogin == "NOVAK");
  CHECK(CardPrinterIndex == 3);
}

TEST_CASE("A window comes back to its place, also from a zoom") {
  const auto open = [](const QString& text) {
    struct Window : TForm {
      UI(TMemo, Memo1)
      Window() : TForm("Window", "") { Body({ Fill(Memo1) }, 300, 200); }
    };
    auto window = std::make_unique<Window>();
    ApplyWindowBounds(*window, text);
    return window;
  };
  QString text = "120   80    901   635   ";
  // Several rounds would show a rounding error that grows with each saving.
  for (int run = 0; run < 3; ++run) {
    const auto window = open(text);
    // 901 * 10000 / 9000 gives 1001 on screen, and saving turns 1001 back into 901.
    window->ScaleBy(10000, 9000);
    window->Show();
    CHECK(window->Width() == 1001);
    text = GetWindowBoundsText(*window);
  }
  CHECK(text == "120   80    901   635   ");

  // The third field is blank, so the width stays the window's own.
  const auto window = open("120   80          700   ");
  CHECK(window->Left() == 120);
  CHECK(window->Height() == 700);
  CHECK(window->Width() == open("")->Width());
  const TestHouse house;  // the zoom is a user's
  SaveZoomLevel(2);
  // Declared after the house, so the zoom is reset while the house still exists.
  const auto back = qScopeGuard([] { SaveZoomLevel(0); });
  CHECK(GetWindowBoundsText(*open("120   80    500   400   ")) == "120   80    500   400   ");
}
