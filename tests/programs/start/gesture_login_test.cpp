/*
 * Sets up a gesture for a login and password, then checks that drawing it again fills both in.
 * AtModal draws inside the open dialog and cancels it if no gesture settled the matter. The order
 * counts: without a stored gesture the dialog only reports that there is none.
 */
#include "programs/start/gesture_login.h"

#include <doctest/doctest.h>

#include "own_settings.h"
#include "platform/ui/forms.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "user_hand.h"

// Dots lie 100 pixels apart from (50, 70); each point misses its dot by 7 pixels. Dot (1, 0)
// becomes (157, 63).
static std::vector<QPoint> Way(const std::vector<QPoint>& dots) {
  std::vector<QPoint> way;
  for (const QPoint& dot : dots) way.emplace_back(50 + 100 * dot.x() + 7, 70 + 100 * dot.y() - 7);
  return way;
}

TEST_CASE("A drawn gesture gives login and password back") {
  const OwnSettings own;
  SettingsForTests().GestureEntropyPrefix.clear();
  CurrentLogin = "NOVAK";
  const auto restore = qScopeGuard([] {
    AtModal = nullptr;
    CurrentLogin.clear();
    SettingsForTests().GestureEntropyPrefix.clear();
  });
  ShownMessages said;
  TForm window("Window", "");
  TEdit login("login", &window), password("password", &window);
  password.SetText("tajné heslo");
  // The two differ only in the last dot.
  const auto gesture = Way({ { 0, 0 }, { 1, 0 }, { 2, 0 }, { 2, 1 }, { 2, 2 }, { 1, 2 } }),
             other = Way({ { 0, 0 }, { 1, 0 }, { 2, 0 }, { 2, 1 }, { 2, 2 }, { 3, 2 } });
  const auto draw = [&](const std::vector<std::vector<QPoint>>& gestures) {
    AtModal = [&, gestures](TForm& form) {
      for (const auto& way : gestures) Drag(*static_cast<TControl*>(form.FindComponent("img")), way);
      if (form.ModalResult == mrNone) form.ModalResult = mrCancel;
    };
  };

  CHECK_FALSE(ShowGestureDialog({}, login, password));
  CHECK(said.Take() == "V profilu nejsou uložena žádná gesta. Nejprve se přihlašte pomocí loginu a hesla.");
  draw({ gesture, other, gesture, gesture });  // the first two do not agree
  CHECK(ShowGestureDialog({ .Use = GestureUse::SetUp, .ChooseLogin = false }, login, password));

  // Emptied, so that the password found later can only come from the gesture.
  password.SetText("");
  draw({ other, Way({ { 0, 0 }, { 1, 0 } }) });
  CHECK_FALSE(ShowGestureDialog({}, login, password));
  CHECK(password.Text() == "");
  draw({ other, gesture });
  CHECK(ShowGestureDialog({}, login, password));
  CHECK(login.Text() == "NOVAK");
  CHECK(password.Text() == "tajné heslo");
}
