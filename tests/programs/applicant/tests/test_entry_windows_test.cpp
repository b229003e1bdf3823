/*
 * Works three entry windows through the names of their controls and checks what they write: grades
 * from points, test numbers with bonuses, and language tests. Answers to questions are queued when
 * the ApplicantWindow is made and are used up in order, so a new step in a test shifts the answers
 * of the later ones. The grades window stays open and is worked on directly, while the other two
 * are served by an InWindow during the call.
 */
#include <doctest/doctest.h>

#include <QScopedValueRollback>

#include "platform/printing/printer.h"
#include "programs/applicant/applicant_window.h"
#include "programs/applicant/tests/grades_from_points_dialog.h"
#include "programs/applicant/tests/test_number_dialog.h"
#include "shell/rights.h"
#include "window_hand.h"

static std::string Applications(TestHouse& house, const QString& columns) {
  return house.Rows("select " + columns + " from PRIHLASKA order by UIDENT").join(' ').toStdString();
}

TEST_CASE("grades from points: the best grade whose points are reached, fractions count") {
  TestHouse house(kApplications + R"(;
    update PRIHLASKA set UBODY1 = 49.5, UBODY2 = 90, UZK1 = 1 where UIDENT = 801;
    update PRIHLASKA set UBODY1 = null, UBODY2 = 50, UZK1 = 2 where UIDENT = 802;
    update PRIHLASKA set UBODY1 = 95 where UIDENT = 803)");
  ApplicantWindow window({ "Ano" });
  OpenGradesFromPoints("Test", "Pohovor");
  TForm& form = *FindForm("FUchZnam");
  // The control names are put together from exam and grade: "EZk1" and 2 give "EZk12". Grade 1
  // takes points[0].
  const auto fill = [&](const QString& exam, const QStringList& points) {
    for (int grade = 1; grade <= 3; ++grade) Fill(form, exam + QString::number(grade), points[grade - 1]);
  };
  fill("EZk1", { "90", "70", "70" });
  fill("EZk2", { "90", "70", "50" });
  Click(form, "BPracuj");
  // Grade 2 has to begin above grade 3, so with 70 entered for both the lowest value accepted is
  // 71.
  CHECK(window.Said.Take() == "počet bodů pro známku 2 zadejte v rozsahu 71 až 9999");
  fill("EZk1", { "90", "70", "50" });
  Click(form, "BPracuj");
  CHECK(window.Said.Take().ends_with("Uchazeč: Zelený: přihláška je uzamčena pro úpravy"));
  // 49.5 misses the 50 for grade 3 and gives 4, as it is not rounded up. 802 has no UBODY1, so its
  // old grade 2 is cleared instead of being kept.
  CHECK(Applications(house, "UZK1, UZK2") == "4|1 |3 | |");
  Click(form, "BZmiz");
}

TEST_CASE("test numbers: for the chosen application or all of the person, never for a closed one") {
  TestHouse house(kApplications + R"(;
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UOBOR, USKR, USPIS)
      select 805, 811, '90010', 1, 'BHIS', '2027', 'O' from DUAL union all select 806, 811, '90010', 1, 'BINF', '2026', 'O' from DUAL
      union all select 807, 811, '90010', 1, 'BINF', '2027', 'U' from DUAL)");
  // Store it, print nothing; then choose the application.
  ApplicantWindow window(
      { "Ano", "Ne", QString("BINF       B Eva Černá").leftJustified(54) + "801", "Ne", "Ano", "Ne", "Ano", "Ne" });
  // Gives back the UIDENT of the application that was chosen, or -1 when the value went to all of
  // the person's applications.
  const auto enter = [&](bool all, const QString& value, int kind = 0) {
    const InWindow dialog("FUchCisT", [&](TForm& form) {
      Named<TList>(form, "RGZk").SetItemIndex(kind);
      Named<TCheckBox>(form, "ChBDupl").SetChecked(all);
      Fill(form, "ERC", "0853031234");
      Fill(form, "ECT", value);
      Click(form, "BUloz");
    });
    return OpenTestNumberEntry({ "Test", "Bonifikace" });
  };
  CHECK(enter(true, "27000001") == -1);
  // The rows run from 801 to 807. Of this person's applications 806 is of 2026 and 807 has USPIS
  // "U", so 801 and 805 are filled.
  CHECK(Applications(house, "USTCISLO") == "27000001    27000001  ");
  CHECK(enter(false, "27000002") == 801);
  CHECK(Applications(house, "USTCISLO") == "27000002    27000001  ");
  CHECK(enter(true, "50", 1) == -1);  // a bonus is points, and the result must follow it
  CHECK(house.Rows("select UIDENT from PRIHLASKA where UBODY2 = 50 and UVPRPREPOCITAT = 'A' order by 1").join(' ') ==
        "801 805");
  const QScopedValueRollback role(CurrentRights.UFiltr[tbNUCHA], QString("UOBOR = 'BHIS'"));
  CHECK(enter(true, "27000003") == -1);
  // The role is limited to BHIS, so 805 gets the new number, while 801, a BINF application, keeps
  // 27000002.
  CHECK(Applications(house, "USTCISLO") == "27000002    27000003  ");
}

TEST_CASE("language tests: each type once a year") {
  TestHouse house(kApplications + R"(;
    delete from TESTTYP; insert into TESTTYP (KOD, NAZEV, PORADI) select 'A', 'Test A', 1 from DUAL union all select 'B', 'Test B', 2 from DUAL;
    insert into NUCHA_TESTY (TIDENT, TTEST, TSKR, TBODY) select 801, 'A', '2027', '5' from DUAL union all select 801, 'B', '2026', '6' from DUAL)");
  ApplicantWindow window({ "Ano" });
  LocateApplication(801);
  const auto add = [&](const QString& type) {
    const InWindow dialog("FTestyJM", [&](TForm& form) {
      Click(form, "BNova");
      Fill(form, "EditTTEST", type);
      Fill(form, "EditTBODY", "95");
      Click(form, "bOK");
      // After a refusal the entry is still open and has to be cancelled before the window can be
      // left.
      if (Named(form, "bCancel").Enabled()) Click(form, "bCancel");
    });
    window->TTestyJM.Click();
    return window.Said.Take();
  };
  CHECK(add("A").starts_with("Zadaný typ testu má uchazeč již zadán. Vyberte jiný"));
  CHECK(add("B") == "");
  // The B of 2026 does not stand in the way of a B of 2027, but the second A of 2027 was refused
  // and the old 5 points stay.
  CHECK(house.Rows("select TIDENT, TTEST, TSKR, TBODY from NUCHA_TESTY order by TSKR, TTEST").join(' ') ==
        "801|B|2026|6 801|A|2027|5 801|B|2027|95");
}
