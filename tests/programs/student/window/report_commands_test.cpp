/*
 * Clicks the print button with a scripted report dialog that saves to a temporary file, and
 * compares the text read back for the whole list and for a single study.
 */
#include <QTemporaryDir>

#include "domain/reports/window_scripts.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "programs/student/running_window.h"

TEST_CASE("student window: the print button runs the faculty's report for the list, or for the study on its tabs") {
  TestHouse house(kStudies + "; update PARAMS set PARID01 = 1, PARID02 = 2");
  RunningWindow window;
  QTemporaryDir folder;
  WindowScripts user;
  user.SavesAs(folder.filePath("x.csv"));
  user["FTiskTed"] = [](Window run) {
    run.Get<TRadioGroup>("RGForma").SetItemIndex(4);
    run.Click("BTisk");
    run.Form.Close();
  };
  const auto printed = [&] {
    // Both clicks write the same x.csv, so the second result must have replaced the first.
    window->TTisk.Click();
    return FromCodePage(LoadFile(folder.filePath("x.csv")), 1250);
  };
  REQUIRE(window->LocateRecord("901"));
  CHECK(printed().contains("902;Adam;Petr;"));
  window->NastavActivePage(window->TSStav);
  CHECK(printed() == "PORADI;JMENO;SULICE;SPSC;SMESTO;\r\n1;Eva Černá;;;;\r\n");
  CHECK(window.Said.Take() == "");
}
