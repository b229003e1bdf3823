/*
 * Checks what the applicant window does with answer sheets and numbers: scoring against the keys,
 * import of keys, completeness marks, deletion, correction by hand and the giving of application
 * numbers. An application finds its sheet through UREZTXT2, which matches CTESTU in NUCHTEST, and
 * its points go into UREZC1. The scoring tests run the command again after changing rows by SQL,
 * because what matters is whether points were computed or put in by somebody: the first kind is
 * replaced silently, the second after a question.
 */
#include <QScopedValueRollback>

#include "shell/rights.h"
#include "test_desk.h"

// 801 to 804 have written the masters' test, 803 with a closed file, 804 for another faculty.
static const QString kTaken = R"(
  update PRIHLASKA set UDRUH = 'N', UOBOR = 'NINF', UREZTXT2 = '2631' || lpad(UIDENT - 800, 4, '0') where UIDENT <= 804;
  update PRIHLASKA set UDRUH = 'N' where UIDENT = 805)";

// Null shows as nothing: in 801|2.75|| the points stand in UREZC1 and the other two columns are
// empty.
static QString Points(TestDesk& desk) {
  return desk.House.Rows("select UIDENT, UREZC1, UREZC2, UREZC4 from PRIHLASKA order by UIDENT").join(' ');
}

TEST_CASE("scoring: the listed open applications get the points of their tests, and the others are named") {
  TestDesk desk(kTaken, { "Ano" });
  desk.AddSheet("2701XXXX", QString(80, '3'));
  // Three right answers give 3 and the wrong 2 costs a quarter, which makes 2.75. The blank and
  // the zeros neither add nor take away.
  desk.AddSheet("26310001", "3332 " + QString(15, '0'));
  desk.AddSheet("26310003", "3");
  desk.AddSheet("26310004", "3");
  desk.House.Run("update PRIHLASKA set UREZTXT2 = '26390002', UREZC1 = 7 where UIDENT = 802");
  const std::string said = desk.Run(FUchazec->MTestyDoZk);
  CHECK(said.find("Chybí správné řešení varianty Mgr.2, Mgr.3") == 0);
  CHECK(said.find("Chybné číslo testu: 26390002") != std::string::npos);
  CHECK(said.find("Výpočet dokončen") != std::string::npos);
  // 802 keeps its 7 because its number was refused. 803 and 804 each have a sheet with a right
  // answer and still get nothing.
  CHECK(Points(desk) == "801|2.75|| 802|7|| 803||| 804||| 805|||");

  // A run for latecomers asks about what somebody has put right, not about what follows the answers.
  desk.House.Run("update PRIHLASKA set UREZC1 = 4 where UIDENT = 801");
  // "Ne" has to come first: it leaves the 4 in place, so the second round still has something to
  // ask about. The messages go to asked here, which is why Run returns an empty text.
  for (const char* answer : { "Ne", "Ano" }) {
    ShownMessages asked({ "Ano", answer });
    CHECK(desk.Run(FUchazec->MTestyDoZk) == "");
    CHECK(asked.Take().find("Počet přihlášek, ve kterých někdo body z testu opravil: 1\n") != std::string::npos);
    CHECK(Points(desk).startsWith(answer == QString("Ne") ? "801|4|" : "801|2.75|"));
  }
  // The blank fifth answer becomes a right one, 2.75 + 1 = 3.75. The stored points were computed
  // ones, so no question comes.
  desk.House.Run("update NUCHTEST set T05 = '3' where CTESTU = '26310001'");
  CHECK(desk.Run(FUchazec->MTestyDoZk).find("opravil") == std::string::npos);
  CHECK(Points(desk).startsWith("801|3.75|"));

  // The number now belongs to variant 2, for which no key was added, so the 7 of 802 must survive
  // once more.
  desk.House.Run("update PRIHLASKA set UREZTXT2 = '26320002' where UIDENT = 802");
  desk.House.Run(
      "update PRIHLASKA set USKR = '2026' where UIDENT = 801; update NUCHTEST set T01 = '5' where CTESTU = '26310001'");
  CHECK(desk.Run(FUchazec->MTestyDoZk).find("Pro variantu Mgr.2 chybí správné řešení") != std::string::npos);
  CHECK(Points(desk).contains("802|7||"));
}

TEST_CASE("answer keys: a corrected one names those whose points the next scoring replaces without a question") {
  TestDesk desk(kTaken, { "Ano" });
  desk.AddSheet("2701XXXX", QString(80, '3'));
  for (const QString number : { "26310001", "26310002" }) desk.AddSheet(number, "3332");
  desk.Run(FUchazec->MTestyDoZk);
  // 801 now holds a 7 put in over its computed points, while 802 still holds the computed ones.
  // The import therefore names 801 and not 802.
  desk.House.Run("update PRIHLASKA set UREZC1 = 7 where UIDENT = 801");
  const QString file = desk.Write("keys.csv", { "1;4;7;2;x" });
  // Takes the place of the file dialog: it hands over the path and reports the choice as
  // confirmed. The former handler returns at the end of the test.
  const QScopedValueRollback<decltype(AtDialog)> choice{ AtDialog, [&](CommonDialog& dialog) {
                                                          static_cast<FileDialog&>(dialog).FileName = file;
                                                          return true;
                                                        } };
  const auto import = [&] {
    const InWindow keys("FUOKTest", [](TForm& form) {
      Named<TRadioGroup>(form, "RGKomu").SetItemIndex(1);
      Named<TCheckBox>(form, "cbCSVformat").SetChecked(true);
      Click(form, "BPracuj");
    });
    FUchazec->MCistOKOdp.OnClick(nullptr);
    return desk.Window.Said.Take();
  };
  const std::string said = import();
  CHECK(said.find("(801)") != std::string::npos);
  CHECK(said.find("(802)") == std::string::npos);
  // The same keys a second time change nothing, so nobody is named any more.
  CHECK(import() == "Ukládání proběhlo v pořádku.");
}

TEST_CASE("completeness: each listed application is marked by what its sheet lacks") {
  TestDesk desk(kTaken);
  desk.AddSheet("26310001", QString(80, '1'));
  desk.AddSheet("26310002", QString(79, '1'));
  // Marks every application beforehand, so that a cleared mark can be told from one that was not
  // touched.
  desk.House.Run("update PRIHLASKA set UUREZ5 = 'Z'");
  const auto marks = [&] { return desk.House.Rows("select UUREZ5 from PRIHLASKA order by UIDENT").join(' '); };
  CHECK(desk.Run(FUchazec->MTestyKontr).find("Výpočet dokončen") != std::string::npos);
  // 801 has all 80 answers and loses its mark, 802 lacks the last one and gets PN, 805 has no test
  // number and gets PT. 803 and 804 are passed over and keep the Z.
  CHECK(marks() == " PN Z Z PT");
  // 802 still has its number but no sheet to it, which turns PN into PX.
  desk.House.Run("delete from NUCHTEST where CTESTU = '26310002'");
  desk.Run(FUchazec->MTestyKontr);
  CHECK(marks() == " PX Z Z PT");
}

TEST_CASE("deletion: the sheets of one kind and year go, those of closed applications and the keys stay") {
  TestDesk desk(kTaken, { "Testy pro české &obory VSEOB% + ZUBNI%", "Ano" });
  // Swaps the first two digits, so 26310001 becomes 27310001 and matches the sheets added below.
  desk.House.Run("update PRIHLASKA set UREZTXT2 = '27' || substr(UREZTXT2, 3)");
  for (const QString number : { "27310001", "27310002", "27310003", "2701XXXX", "27310009" })
    desk.AddSheet(number, "1");
  desk.House.Run("update NUCHTEST set UZJE = decode(CTESTU, '27310002', 'A', 'X')");
  FUchazec->MVymazTesty.OnClick(nullptr);
  // Of the five sheets 27310001 alone goes. 27310002 has a different UZJE, 27310003 belongs to the
  // closed 803, 2701XXXX is a key, and 27310009 belongs to no application.
  CHECK(desk.House.Rows("select CTESTU from NUCHTEST order by CTESTU") ==
        QStringList{ "2701XXXX", "27310002", "27310003", "27310009" });
}

TEST_CASE("the sheet of the current application is made, corrected and left alone") {
  TestDesk desk(kTaken);
  CurrentRights.akUchSpec = true;
  LocateApplication(801);
  const auto sheets = [&] { return desk.House.Rows("select CTESTU, UZJE, T01, T02 from NUCHTEST").join(' '); };
  const auto open = [&](const std::function<void(TForm&)>& work) {
    const InWindow window("FUTest", work);
    FUchazec->TTestyZobraz.OnClick(nullptr);
    CHECK(window.Shown == 1);
  };
  open([](TForm& form) {
    Click(form, "bOprava");
    Click(form, "BCancel");
  });
  // Beginning a correction and cancelling it must not leave an empty sheet behind.
  CHECK(sheets() == "");
  open([](TForm& form) {
    Click(form, "bOprava");
    ProcessMessages();
    // The x ends up in UZJE as a capital, and T01 holds S, so the 7 was not taken. T02 is then
    // focused and set to 5, whatever the typing left there.
    Type("x7S4");
    CHECK(Named(form, "T01").Text() == "S");
    Named(form, "T02").SetFocus();
    Type("5");
    Click(form, "Bok");
  });
  CHECK(sheets() == "26310001|X|S|5");
  CHECK(desk.Window.Said.Take() == "");
  // With points stored, saving a correction tells the user that they do not change yet. The save
  // before this had no points to follow it and was silent.
  desk.House.Run("update PRIHLASKA set UREZC1 = 2 where UIDENT = 801");
  open([](TForm& form) {
    Click(form, "bOprava");
    ProcessMessages();
    Type("3");
    Click(form, "Bok");
  });
  CHECK(desk.Window.Said.Take().starts_with("Body uchazeče se podle opravených odpovědí změní až"));
  CurrentRights.akUchSpec = false;
  open([](TForm& form) { CHECK_FALSE(Named(form, "bOprava").Visible()); });
}

TEST_CASE("application numbers: consecutive ones begin at the current row, a closed application uses up its own") {
  TestDesk desk(R"(
    update PRIHLASKA set USTCISLO = '99' where UIDENT = 801;
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UDRUH, USKR, USTCISLO)
    select 806, 813, UFAK, UDRUH, '2026', '7' from PRIHLASKA where UIDENT = 805)",
                { "Ano" });
  SettingsForTests().FacultySequentialApplicationNumbers = CurrentFaculty;
  LocateApplication(802);
  const InWindow window("FUCisloP", [](TForm& form) {
    // The highest number in use this year is the 99 of 801, so 100 is offered.
    CHECK(Named(form, "EStart").Text() == "100");
    Click(form, "BPracuj");
  });
  // From the current row on, 802 gets 100, the closed 803 uses up 101, 805 gets 102, and 806 keeps
  // its 7 while 103 is passed over. 801 comes last and changes from 99 to 104.
  FUchazec->MGOsCis.OnClick(nullptr);
  CHECK(desk.Window.Said.Take().find("1 přihlášek ve výběru má již") == 0);
  // 803 is closed, 806 has that of last year; behind the last row the numbers go on at the first one.
  CHECK(
      desk.House.Rows("select UIDENT, USTCISLO from PRIHLASKA where USTCISLO is not null order by UIDENT").join(' ') ==
      "801|104 802|100 805|102 806|7");
}

TEST_CASE("application numbers: two applicants never get the same, however long the window was open") {
  TestDesk desk("update PRIHLASKA set UDRUH = 'N' where UIDENT = 805", { "Ano" });  // each kind has its own numbers
  SettingsForTests().FacultySequentialApplicationNumbers = CurrentFaculty;
  const InWindow window("FUCisloP", [&](TForm& form) {
    CHECK(Named(form, "EStart").Text() == "1");
    // While the window is open, another application takes the number 2, which lies in the range
    // about to be given from 1 on.
    desk.House.Run(R"(
      insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UDRUH, USKR, USTCISLO)
      select 899, 813, UFAK, UDRUH, USKR, '2' from PRIHLASKA where UIDENT = 805)");
    Click(form, "BPracuj");
    CHECK(Named(form, "EStart").Text() == "3");
    // The 1 counted here is the inserted application 899: the refused attempt stores nothing, not
    // even the number 1, which is still free. The second click then begins at 3.
    CHECK(desk.House.Value("select count(USTCISLO) from PRIHLASKA") == "1");
    Click(form, "BPracuj");
  });
  FUchazec->MGOsCis.OnClick(nullptr);
  CHECK(desk.Window.Said.Take().find("Volná jsou čísla od 3.") != std::string::npos);
  // Both counts agree when no number occurs twice; the 4 are application 899 and three listed
  // ones.
  CHECK(desk.House.Value("select count(distinct USTCISLO) || '/' || count(USTCISLO) from PRIHLASKA") == "4/4");
}

TEST_CASE("application numbers: the checked number is given once, and finds its application") {
  TestDesk desk("update PRIHLASKA set USTCISLO = '77' where UIDENT = 801");  // of a spare answer sheet
  const InWindow numbers("FUCisloP", [](TForm& form) { Click(form, "BPracuj"); });
  FUchazec->MGOsCis.OnClick(nullptr);
  const QString number = desk.House.Value("select USTCISLO from PRIHLASKA where UIDENT = 805");
  CHECK(number.startsWith("0000805"));
  // decode leaves the number of 801 alone for min to pick: it must still be 77, while two others
  // have got theirs.
  CHECK(desk.House.Value("select count(USTCISLO) || '/' || min(decode(UIDENT, 801, USTCISLO)) from PRIHLASKA") ==
        "3/77");
  // The number now stands in two applications of the same person, so the name in LJmeno cannot
  // tell them apart. The final check of CurrentKey shows that the one of this year was found.
  desk.House.Run("update PRIHLASKA set USKR = '2026', USTCISLO = '" + number + "' where UIDENT = 801");  // a former one
  const InWindow search("FUchKdo", [&](TForm& form) {
    Fill(form, "ECT", "1");
    Click(form, "BNajdi");
    CHECK(Named(form, "LJmeno").Text() == "Číslo testu nenalezeno!");
    CHECK(desk.Window.Said.Take().ends_with("nenalezeno!"));
    Fill(form, "ECT", number);
    Click(form, "BNajdi");
    CHECK(Named(form, "LJmeno").Text() == "Černá Eva");
  });
  FUchazec->MHledCTest.OnClick(nullptr);
  CHECK(FUchazec->CurrentKey() == "805");
}
