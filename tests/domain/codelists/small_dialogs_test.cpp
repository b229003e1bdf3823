/*
 * Tries two small windows: a dialog of document options and the overlay that blocks another window
 * while the user waits. The first is answered through AtModal and gives a joined string or
 * "cancelled"; the second returns at once and is checked by the locked input and by callbacks
 * queued with Later.
 */
#include <doctest/doctest.h>

#include "domain/codelists/document_option_dialog.h"
#include "domain/codelists/wait_overlay.h"
#include "user_hand.h"

template <class Type>
static Type& Part(TForm& window, const char* name) {
  return dynamic_cast<Type&>(*window.FindComponent(name));
}

static std::string Answers(int page, const QStringList& inputs, const std::function<void(TForm&)>& hand) {
  AtModal = hand;
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  const auto answers = AskOptions(page, inputs);
  return answers ? answers->join('|').toStdString() : "cancelled";
}

TEST_CASE("document options: dates and times must make sense; cancelling answers nothing") {
  const auto byDispatch = [](const char* from) {
    return [from](TForm& window) {
      Part<TRadioButton>(window, "rbDleVypraveni").SetChecked(true);
      Part<TEdit>(window, "edtDatumOd").SetText(from);
      Press("Enter");
      // Enter leaves the window open on a date such as 31.2.2026, and this ends it as cancelled.
      window.Close();
    };
  };
  const QStringList dates = { "1", "1.12.2026", "", "24.12.2026", "8:30" };
  CHECK(Answers(1, dates, [](TForm&) { Press("Enter"); }) == "0|1.12.2026||24.12.2026|8:30|0");
  CHECK(Answers(1, dates, byDispatch("2.12.2026")) == "2|2.12.2026||24.12.2026|8:30|0");
  CHECK(Answers(1, dates, byDispatch("31.2.2026")) == "cancelled");
  CHECK(Answers(1, { "1" }, [](TForm& window) {
          CHECK_FALSE(Part<TButton>(window, "btnOK").Enabled());
          Press("Esc");
        }) == "cancelled");
  CHECK(Answers(2, { "0" }, [](TForm&) { FAIL("nothing is asked"); }) == "|0");
  CHECK(Answers(3, { "Důvod" }, [](TForm& window) {
          // Five characters are not enough; the sixth enables btnOK.
          Type("Chybí");
          CHECK_FALSE(Part<TButton>(window, "btnOK").Enabled());
          Type("!");
          Part<TButton>(window, "btnOK").Click();
        }) == "Chybí!");
}

TEST_CASE("wait overlay: the window behind takes no input until it is hidden, also after a time out") {
  struct Behind : TForm {
    UI(TButton, BRun)
    Behind() : TForm("Behind", "") { Body({ BRun }); }
  } window;
  window.Show();
  int answered = 0;
  const WaitOverlay overlay = { .Frozen = &window, .StepInterval = 1 };
  for (int i = 0; i < 5; ++i) {
    ShowWaitOverlay(overlay);
    // Queued after the overlay is shown, so the callback of the last round is still waiting at the
    // check below.
    Later([&] { ++answered; });
  }
  CHECK(answered == 4);  // when it opened and at every second step
  CHECK(window.InputLocked());
  HideWaitOverlay();
  CHECK_FALSE(window.InputLocked());
  HideWaitOverlay();
  window.Hide();
  // Lets the last callback run while answered still exists.
  ProcessMessages();
}
