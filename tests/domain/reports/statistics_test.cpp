/*
 * Checks statistics from the evaluation of expressions up to the window that computes, prints,
 * copies and edits them. Apart from the expression table, the tests fill HLAHOV with statistics
 * and HOVADINY with their rows, script the windows by name and then call ShowStatistics, which
 * sets the scripts going. Results are read back from the database and, for printing, from the
 * saved file. Computing also needs a press in the progress window, arranged before the click that
 * starts it.
 */
#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "domain/filters/filter_dialog_state.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/reports/statistics_expression.h"
#include "domain/reports/statistics_window.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "shell/progress_window.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"
#include "window_scripts.h"

TEST_CASE("statistics: expressions") {
  // Fault is the position that FindExpressionFault returns, counted from 1, with 0 for none: in
  // 1.2.3 it is 4, the second point. A 0 does not promise a value, for 12. and R3 pass there and
  // fail only in evaluation. With R1 = 10 and R2 = 4 the first case is 10 + 8 - 1.5 = 16.5; the
  // second goes from left to right, 1 - 2 - 1.5 = -2.5.
  const struct {
    QString Expression;
    int Fault;
    QString Result;
  } cases[] = {
    { "R1+r2*2 - 6 / 4", 0, "16.5" },
    { "1 - 2 - 3*2/4", 0, "-2.5" },
    { "R3", 0, "chybné číslo řádky ve výrazu (3)" },
    { "12.", 0, "ve výrazu je chybně zapsané desetinné číslo" },
    { "1.2.3", 4, "ve výrazu je chybně zapsané desetinné číslo" },
    { "R1.5", 3, "chybí operátor (+, -, * nebo /)" },
    { "-1", 1, "ve výrazu chybí číslo nebo číslo řádky" },
    { "1 +", 0, "ve výrazu chybí číslo nebo číslo řádky" },
    { "R1 R2", 4, "chybí operátor (+, -, * nebo /)" },
    { "R1 / 0.0", 0, "dělení nulou" },
  };
  for (const auto& c : cases) {
    CAPTURE(c.Expression);
    CHECK(FindExpressionFault(c.Expression) == c.Fault);
    // Result holds either the value or the text of the error, so both branches compare with the
    // same column.
    try {
      CHECK(QString::number(EvaluateExpression(c.Expression, { { 1, 10 }, { 2, 4 } })) == c.Result);
    } catch (const Error& error) {
      CHECK(error.Text == c.Result);
    }
  }
}

TEST_CASE("statistics: computing, printing and copying") {
  // Row 2 counts students who pass both its own filter and the statistic's: 1, 2 and 2, 4 share
  // only student 2, so the value is 1. Both filters contain an or, so each must be bracketed
  // before they are joined. Row 3 counts the two examinations of student 1, as student 4 is
  // outside the common filter. Row 4 is 1 / 2 / 4 = 0.125, kept as 0.12. Row 5 divides by the
  // title row, which has no number.
  TestHouse house(R"(delete from ZKOUS;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZVYSL) values (1, '1', '1', '1');
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZVYSL) values (1, '2', '1', '2');
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZVYSL) values (4, '1', '1', '1');
    insert into HLAHOV (HLID, NAZEV, FILTRSH) values (1, 'Počty', 'SIDENT = 1 or SIDENT = 2');
    insert into HLAHOV (HLID, NAZEV) values (2, 'Zbytek');
    insert into HOVADINY (HLID, RADKA, VYRAZ, CISLO) values (2, 1, '5', 7);
    insert into HOVADINY (HLID, RADKA, TEXT) values (1, 1, '#tit');
    insert into HOVADINY (HLID, RADKA, TEXT, FILTRH) values (1, 2, ' studia', 'SIDENT = 2 or SIDENT = 4');
    insert into HOVADINY (HLID, RADKA, FILTRP, TISK) values (1, 3, 'ZVYSL = "1" or ZVYSL = "2"', 'F');
    insert into HOVADINY (HLID, RADKA, TEXT, VYRAZ) values (1, 4, 'podíl', 'R2 / R3 / 4');
    insert into HOVADINY (HLID, RADKA, VYRAZ, TISK) values (1, 5, 'R2 / R1', 'F'))");
  QTemporaryDir folder;
  ShownMessages said;
  WindowScripts user;
  user.SavesAs(folder.filePath("x.txt"));
  user["FTiskTed"] = [](Window run) {
    run.Get<TRadioGroup>("RGForma").SetItemIndex(3);
    run.Click("BTisk");
    run.Form.Close();
  };
  user["FStat"] = [&](Window window) {
    // The press is arranged first, because the click on BVypocet returns only when computing has
    // ended.
    Later([] { TFPokrok::The().BPracuj.Click(); });
    window.Click("BVypocet");
    CHECK(said.Take() ==
          "Neumím spočítat řádku číslo 5 - dělení nulou\nVýpočet přerušen. Statistika není správně spočtena");
    window.Click("BTisk");

    window.Click("BKopie");
    auto* statistic = window.Get<TDBEdit>("EditNAZEV").Source()->Data();
    (*statistic)["NAZEV"].Set("Kopie");
    (*statistic)["FILTRSP"].Set("1 = 1); delete from ZKOUS where (1 = 1");
    // This filter text would close its bracket and begin another statement, so it is refused with
    // a message. The copy stays open for editing, and once the filter is cleared the next BOK
    // saves it.
    window.Click("BOK");
    CHECK(said.Take() == "Chybný společný filtr Zkoušky");
    (*statistic)["FILTRSP"].Clear();
    window.Click("BOK");

    window.Get<TPageControl>("PCStat").SelectPage(window.Get<TTabSheet>("TSPopis"));
    window.Click("BOprava");
    auto* rows = window.Get<TDBEdit>("EditRADKA").Source()->Data();
    (*rows)["RADKA"].Set(2);
    window.Click("BOK");
    CHECK(said.Take() == "Řádka číslo 2 už ve statistice je.");
    (*rows)["RADKA"].Set(1);
    // The edited row already had number 1, and a row must not count as its own duplicate.
    window.Click("BOK");
    CHECK_FALSE(rows->Editing());
    window.Form.Close();
  };
  ShowStatistics();
  const QStringList values{ "", "1", "2", "0.12", "" };
  // The 7 belongs to statistic 2, which was not computed and so keeps it. The second run of values
  // is the copy, which takes over the numbers.
  CHECK(house.Rows("select CISLO from HOVADINY order by HLID, RADKA") == values + QStringList{ "7" } + values);
  // Rows 3 and 5 have TISK = 'F' and are not printed. Each line is 80 characters wide: 61 + 19, 79
  // + 1 and 76 + 4.
  CHECK(FromCodePage(LoadFile(folder.filePath("x.txt")), 1250) ==
        QString("Počty").leftJustified(61) + "21.12.2026 10:00:00\r\n" + QString(" studia").leftJustified(79) +
            "1\r\n" + QString("podíl").leftJustified(76) + "0,12\r\n");
}

// A number computed under one's own filter is printed without a question. Once the filter in the
// rights changes, printing the old number brings a question, and the answer Ne leaves printed at
// 1. Computing again for students 2 and 3 replaces the number with 2, and printing asks nothing.
TEST_CASE("statistics: the numbers of a colleague who sees other students are not printed as one's own") {
  TestHouse house(R"(
    insert into HLAHOV (HLID, NAZEV) values (1, 'Počty');
    insert into HOVADINY (HLID, RADKA, FILTRH, CISLO) values (1, 1, 'SIDENT > 0', 7))");
  CurrentRights.UFiltr[tbSTUD] = "SIDENT = 1";
  ShownMessages said({ "Ne" });
  WindowScripts user;
  int printed = 0;
  user["FTiskTed"] = [&](Window run) {
    ++printed;
    run.Form.Close();
  };
  const auto work = [&](bool computes) {
    // The flag is copied, since the script stays in user after work has returned and its parameter
    // is gone.
    user["FStat"] = [&, computes](Window window) {
      if (computes) {
        Later([] { TFPokrok::The().BPracuj.Click(); });
        window.Click("BVypocet");
      }
      window.Click("BTisk");
      window.Form.Close();
    };
    ShowStatistics();
    return said.Take();
  };
  CHECK(work(true) == "");
  CHECK(printed == 1);
  CurrentRights.UFiltr[tbSTUD] = "SIDENT = 2 or SIDENT = 3";
  CHECK(QString::fromStdString(work(false)).contains("kdo vidí jiné studenty než vy"));
  CHECK(printed == 1);
  CHECK(work(true) == "");
  CHECK(printed == 2);
  CHECK(house.Value("select CISLO from HOVADINY") == "2");
}

TEST_CASE("statistics: the filter of a row is composed apart from the list's, and is only what is set for the row") {
  TestHouse house(R"(
    insert into HLAHOV (HLID, NAZEV) values (1, 'Počty');
    insert into HOVADINY (HLID, RADKA, FILTRP) values (1, 1, 'ZVYSL = "1"'))");
  LoadCurrentFilters();
  // This is a copy, to compare with after the same filter dialog has served the row.
  const QStringList listed = CurrentFilters[tbSTUD].AktualniSQLFiltr;
  QuickSelectionWhere = "SIDENT = 1";
  CurrentFilters[tbZKOUS].Zmeneno = true;  // as after work on examinations
  ShownMessages said;
  WindowScripts user;
  user["FiltryNove"] = [](Window dialog) {
    QueryRows field = Rows("select * from FF where VSELE = 'STUD' and TYP = 'P' and SQL = 'SSTAV'");
    TPolozka_Row item = FilterItemFromFF(field);
    item.aktivni = item.vyplneno = true;
    PutDialogItem(item);
    MarkFilterChanged();
    dialog.Click("bNastavFiltryTrideni");
    dialog.Form.Close();
  };
  user["FStat"] = [](Window window) {
    window.Get<TPageControl>("PCStat").SelectPage(window.Get<TTabSheet>("TSPopis"));
    window.Click("BOprava");
    window.Click("BFiltr");
    window.Click("BOK");
    window.Form.Close();
  };
  ShowStatistics();
  CHECK(said.Take() == "");
  CHECK(house.Value("select FILTRH from HOVADINY").contains("SSTAV is not null", Qt::CaseInsensitive));
  CHECK(house.Value("select FILTRP from HOVADINY") == "ZVYSL = \"1\"");
  CHECK(CurrentFilters[tbSTUD].AktualniSQLFiltr == listed);
  CHECK(QuickSelectionWhere == "SIDENT = 1");
}
