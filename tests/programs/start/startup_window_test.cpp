// From the login to the end of the program: the notice board, the main window, what is kept for the next start.
#include "programs/start/startup_window.h"

#include <doctest/doctest.h>

#include "common/workstation_settings.h"
#include "own_settings.h"
#include "platform/ui/hub.h"
#include "shell/main_window.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
// The least that can be hosted as a main window: a form named FStudent, with no datasets, an empty
// key and no records to move to. The name of the form is what the test later finds in its list of
// events.
struct ListOnly : MainWindow {
  TForm Window{ "FStudent", "Student" };
  TForm& Form() override { return Window; }
  Dataset* List() override { return nullptr; }
  Dataset* Detail() override { return nullptr; }
  QString CurrentKey() override { return {}; }
  QString ListSql() override { return {}; }
  void RefreshList(const QString&) override {}
  void RefreshTabs() override {}
  bool LocateRecord(const QString&) override { return false; }
  bool NextRecord() override { return false; }
  bool PriorRecord() override { return false; }
  void ShowListTab() override {}
  bool Editing() override { return false; }
};
}  // namespace

TEST_CASE("the main window waits until the notice is read, and the program ends with it") {
  const OwnSettings settings;
  for (const bool notice : { true, false }) {
    CAPTURE(notice);
    TestHouse house("delete from MOTD");
    if (notice)
      house.Run(
          "insert into MOTD (MID, MTEXT, MMODULY, MFAKULTA)"
          " values (1, 'Server se v pátek vypíná.', 'student;', '90010')");
    // The login is kept across the construction of TFKorvel and set again, so that the window
    // starts with the login of the house whatever its constructor does.
    const QString login = CurrentLogin;
    TFKorvel window;
    CurrentLogin = login;
    FKorvel = &window;
    ListOnly main;
    HostMainWindow = &main;
    QStringList happened;
    // The main window arrives here as a modal form. At that moment the login window must be hidden
    // and exactly one session active; closing the form lets the program end.
    AtModal = [&](TForm& form) {
      happened << form.Name;
      CHECK_FALSE(window.Visible());
      CHECK(house.Value("select count(*) from ALT_PERS_SESSION where STAV = '1ACT'") == "1");
      form.Close();
    };
    RegisterDbSession();
    window.Show();
    CHECK(window.mmoInfo.Visible() == notice);
    // Runs once RunScreen handles its queue. With a notice StartSTUDENT must open nothing yet: its
    // text is noted before the click on btnOKBtn, so an early main window would put FStudent first
    // in the list.
    Later([&] {
      window.StartSTUDENT();
      if (!notice) return;
      happened << window.mmoInfo.Text();
      window.btnOKBtn.Click();
    });
    RunScreen();
    // Ending the program leaves this flag set, and the second round needs a running screen again.
    Hub::The().Quitting = false;
    AtModal = nullptr;
    HostMainWindow = nullptr;
    FKorvel = nullptr;
    CHECK(happened.join('|').toStdString() == (notice ? "Server se v pátek vypíná.|FStudent" : "FStudent"));
    CHECK(house.Value("select count(*) from ALT_PERS_SESSION where STAV = '1ACT'") == "0");
    // Emptied so that the name checked below can come only from the stored settings.
    CurrentLogin.clear();
    ReadRegistrySettings(RegistryBaseKey + "Student");
    CHECK(CurrentLogin == "REFERENT");
  }
}
