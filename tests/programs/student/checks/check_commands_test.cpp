// The checks of obligations as the student window runs them, and the fulfilment codes of studies without a plan.
#include <QFile>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/plan_rows.h"
#include "programs/student/record/fulfilment_rules.h"
#include "programs/student/running_window.h"
#include "shell/rights.h"

TEST_CASE("check commands: one study, its last result, and the whole list into a file") {
  // Study 901 gets a passed exam, while 902 is put into year 1. The check below looks at the
  // current year less one, which for 902 would be year 0, so the run over the list can check 901
  // and has to refuse 902.
  TestHouse house(kStudies + ";" + Passed("INF101", "20.01.2026", { { "ZIDENT", "901" } }) +
                  "update STUDIUM set SROC = '1' where SIDENT = 902");
  RunningWindow window({ "Ano" });
  REQUIRE(window->LocateRecord("901"));
  ExamCheckSettings.KTermin = kPreviousTerm;
  QStringList shown;
  // Each of the two clicks opens a modal window and runs this handler once, so the list ends with
  // four entries: caption and last line, twice. The handler holds local variables by reference and
  // is therefore taken off right after the clicks.
  AtModal = [&](TForm& form) {
    shown << form.Caption() << dynamic_cast<TListBox*>(form.FindComponent("LBChyby"))->Items().last();
    ProcessMessages();  // the focus comes over from the main window
    Press("Esc");
    CHECK_MESSAGE(form.ModalResult == mrCancel, form.Caption());
  };
  window->TKontrola.Click();
  window->BKontrVysl.Click();
  AtModal = {};
  CHECK(Text(shown) == R"(Kontrola: "aktuální ročník - 1" podle plánu studenta
Celkový výsledek kontrol: nesplnil/a
Poslední kontrola studijních povinností
Celkový výsledek kontrol: nesplnil/a)");

  const QTemporaryDir folder;
  AtDialog = [&](CommonDialog& dialog) {
    dynamic_cast<FileDialog&>(dialog).FileName = folder.filePath("kontroly.txt");
    return true;
  };
  Fire(window->MHromTiskKontr.OnClick, nullptr);
  AtDialog = {};
  CHECK(window.Said.Take().ends_with("Petr Adam (902): Nelze kontrolovat aktuální ročník - 1"));
  QFile file(folder.filePath("kontroly.txt"));
  REQUIRE(file.open(QFile::ReadOnly));
  // QFile counts bytes here, with the line end included. The read also moves the position, so the
  // count of 901 below covers just the rest of the file.
  CHECK(file.readLine().size() == 252);
  CHECK(file.readAll().count("ID studia: 901") == 1);
  CHECK(house.Rows("select SIDENT from KONTRVYSL") == QStringList{ "901" });

  house.Run("delete from KONTRVYSL");
  CurrentRights.URec.fill(1);  // who only reads gets the answer, which leaves no trace
  int answers = 0;
  AtModal = [&](TForm& form) {
    ++answers;
    form.ModalResult = mrCancel;
  };
  REQUIRE(window->LocateRecord("901"));
  window->TKontrola.Click();
  AtModal = {};
  // Without this count, the empty table below would also pass if the check had not run at all.
  CHECK(answers == 1);
  CHECK(house.Value("select count(*) from KONTRVYSL") == "0");
}

TEST_CASE("fulfilment: who has ended keeps his through checks, and through the list's unless the user wants it anew") {
  // Both studies have passed INF101 and both start from the code N, so an S in the result means
  // that the code was computed anew. 901 gets it in each case; 902, which has ended, gets it only
  // when the list's question is answered with "Ano".
  const struct {
    const char* EndedToo;  // empty: a check of each study
    const char* Fulfilled;
  } cases[] = { { "", "901|S 902|N" }, { "Ne", "901|S 902|N" }, { "Ano", "901|S 902|S" } };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.EndedToo));
    TestHouse house(kStudies + ";" + Passed("INF101", "20.01.2026", { { "ZIDENT", "901" } }) +
                    Passed("INF101", "20.01.2026", { { "ZIDENT", "902" } }) +
                    "update ZKOUS set ZSPLCELK = 'N', ZSPLVSESEM = 'N' where ZPOVINN = 'INF101';"
                    "update STUDIUM set SSTAV = 'A' where SIDENT = 902");
    const QScopedValueRollback byRequisites(ParSplnDleReq, true);
    RunningWindow window({ "Ano", one.EndedToo });
    if (*one.EndedToo) {
      Fire(window->MHromZkSplCelk.OnClick, nullptr);
      CHECK(window.Said.Take().ends_with("která už skončila: 1\n\nMá se plnění přepočítat i u nich ?"));
    } else {
      AtModal = [](TForm& form) { form.ModalResult = mrCancel; };
      ExamCheckSettings.KTermin = kCurrentTerm;
      for (const char* study : { "901", "902" }) {
        REQUIRE(window->LocateRecord(study));
        window->TKontrola.Click();
      }
      AtModal = {};
    }
    CHECK(house.Rows("select ZIDENT, ZSPLCELK from ZKOUS where ZIDENT > 900 order by 1").join(' ') == one.Fulfilled);
  }
}

TEST_CASE("fulfilment without a plan: counting and codes") {
  PlanHouse house(Passed("A") + Failed("B", { { "ZTYP", "*" } }) + Failed("C", { { "ZSEM", "2" }, { "ZSIGNR", "2" } }) +
                  Failed("D", { { "ZSKR", "2026" } }));
  // The counters start afresh at each call, and the exams are read again. A setting changed
  // between two checks therefore acts on the counting as well as on the code derived from it.
  const auto count = [](int semester) {
    FulfilmentCounters counters{ .Year = 2025, .Semester = semester };
    QueryRows study = Rows("select * from STUDIUM where SIDENT = 2");
    for (Dataset& exam : Rows("select * from ZKOUS where ZIDENT = 2")) CountExamForFulfilment(study, exam, counters);
    return counters;
  };
  // A is passed, B and C are not. D is enrolled in 2026 and stays out of the year 2025, although
  // it is among the four rows counted below.
  CHECK(std::pair(count(0).Passed, count(0).NotPassed) == std::pair(1, 2));
  CHECK(DeriveFulfilmentByFailures('B', count(0)) == "O");
  CHECK(DeriveFulfilmentAllPassed('D', count(0)) == "");
  SettingsForTests().DoubledFailuresFaculty = "90010";
  CHECK(DeriveFulfilmentByFailures('B', count(0)) == "N");
  CHECK(CountAgendaRowsOfKey(tbZKOUS, { 2 }) == 4);

  SettingsForTests().InstallationB = InstallationCode;
  CHECK(DeriveFulfilmentByYearRules({ .Kind = 'B', .YearOfStudy = 1 }, count(1)) == "D");
  CHECK(DeriveFulfilmentByYearRules({ .Kind = 'B', .YearOfStudy = 2 }, count(0)) == "N");
  CHECK(DeriveFulfilmentByYearRules({ .Kind = 'M', .YearOfStudy = 2 }, count(0)) == "D");
  CHECK(DeriveFulfilmentByYearRules({ .Kind = 'M', .YearOfStudy = 3 }, count(0)) == "O");
  CHECK(DeriveFulfilmentByYearRules({ .Kind = 'M', .State = 'R', .YearOfStudy = 3 }, count(0)) == "N");
  SettingsForTests().SummerSubjectPrefixB = "B";
  // The prefix fits the code of subject B. The same call gave D above and gives S now, with no
  // exam changed.
  CHECK(DeriveFulfilmentByYearRules({ .Kind = 'B', .YearOfStudy = 1 }, count(1)) == "S");
}
