/*
 * Tests the numbered checks, from the bar of buttons to the quick selection window. ChecksWindow
 * plays the main window: Lit runs KontrolySemafor and reports the buttons left enabled, and List
 * describes the list that a check narrows. The items come from LoadSemaforItems, which runs first.
 * Semafor and the quick window are global, so the host clears them when it goes.
 */
#include "domain/filters/semaphore_checks.h"

#include <doctest/doctest.h>

#include "domain/filters/filter_loading.h"
#include "domain/filters/quick_selection.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
struct ChecksWindow : TForm {  // as the main window with its bar of checks
  UI(TLabel, LFiltr)
  UI(TToolBar, tbSemafor)
  Numbered<TToolButton, 20, 2> b{ "b" };
  UI(TButton, TObnovaSemafor)
  UI(TMemo, mmoInfo, mmoInfoHidden)
  Query Studies;
  const QStringList Columns{ " SIDENT" };
  ChecksWindow() : TForm("FChecks", "") {
    Items buttons;
    for (TToolButton& button : b) buttons.push_back(button);
    Body({ LFiltr, In(tbSemafor, buttons), TObnovaSemafor, mmoInfo, mmoInfoHidden });
  }
  // List handed out addresses of this window's members, so the quick selection must not outlive
  // it.
  ~ChecksWindow() override {
    delete FiltryNoveRVyber;
    FiltryNoveRVyber = nullptr;
    Semafor.clear();
  }
  QuickList List() { return { .ListQuery = &Studies, .Columns = &Columns, .Host = this, .CaptionLabel = &LFiltr }; }
  std::string Lit() {
    KontrolySemafor(
        { .Buttons = &tbSemafor, .Recount = &TObnovaSemafor, .Progress = &mmoInfo, .ProgressHidden = &mmoInfoHidden });
    QStringList lit;
    for (TToolButton& button : b) {
      if (button.Enabled()) lit << button.Name;
    }
    return lit.join(' ').toStdString();
  }
};
}  // namespace

TEST_CASE("numbered checks: those with a record that the user may see are lit and can be applied") {
  TestHouse house(
      "update STUDIUM set SSTAV = 'A' where SIDENT = 5;"
      "update STUDIUM set SNSTAV = 'Z' where SIDENT = 1;"
      "update STUDIUM set SDOSTAV = '01.11.2026' where SIDENT = 3;"  // an interruption that is over, at another faculty
      "update STUDIUM set SISP = '1', SDOISP = '01.11.2026' where SIDENT in (2, 4)");
  LoadCurrentFilters();
  LoadSemaforItems();
  ShownMessages said;
  ChecksWindow window;
  window.mmoInfo.SetText("x");
  window.mmoInfoHidden.SetText("Vývěska");
  // The interruption of study 3 lights nothing, as its faculty is not the user's. After the count
  // mmoInfo shows the text of mmoInfoHidden in place of its x.
  CHECK(window.Lit() == "b03 b16");
  CHECK(window.mmoInfo.Text() == "Vývěska");

  CHECK(ApplySemaforFromMainWindow(window.List(), window.b[3]));
  CHECK(window.Studies.Count() == 2);
  CHECK(window.LFiltr.Caption().endsWith("konec ISP v minulosti"));

  ShowQuickSelection(window.List());
  TFiltryNoveRVyber& quick = *FiltryNoveRVyber;
  quick.pcRV.SetActivePage(quick.tsSemafor);
  // The quick selection opens on the check applied from the bar, and a check without records
  // cannot be chosen there.
  CHECK(quick.rb[3].Checked());
  CHECK_FALSE(quick.rb[4].Enabled());
  quick.rb[16].SetChecked(true);
  quick.BtnOK.Click();
  CHECK(window.Studies.Count() == 1);

  house.Run(
      "update STUDIUM set SNSTAV = null, SDOISP = null; delete from FF where TYP = 'F' and VSELE = 'STUD'"
      " and CISLO = '5986'");
  CHECK(window.Lit() == "");
  quick.BtnOK.Click();
  CHECK(said.Take() == "Vyberte kontrolu");
  // The items are read again, so that the row deleted from FF is gone from them before b[20] is
  // tried.
  LoadSemaforItems();
  CHECK_FALSE(ApplySemaforFromMainWindow(window.List(), window.b[20]));  // it is not there any more
}
