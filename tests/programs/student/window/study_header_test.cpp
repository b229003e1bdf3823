/*
 * Puts variants of a study into a test database and checks what the student window's header makes
 * of them: which panels are visible, and what it says of the doctoral plan and its yearly
 * evaluations. The header shows the study on which the list stands, so these tests load the
 * filters, create the window and open the list, in that order. Overdue fees are asked for
 * directly, without a window.
 */
#include "programs/student/window/study_header.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/filters/filter_loading.h"
#include "programs/student/student_window.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/study_header_indicators.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "test_house.h"

// STUDIUM is emptied first, so the list holds this one study and the header has no other to show.
static const QString kDoctoral =
    "delete from STUDIUM; insert into OSOBA (OIDENT, OPRIJMENI, OJMENO) values (901, 'Černá', 'Eva');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SFST, SROC, SOBOR, SSTAV, SSKR)"
    " values (901, 901, '90010', 'D', 'P', '1', 'DINF', 'S', '2026')";

TEST_CASE("study header: what a study has and may") {
  TestHouse house(kDoctoral + ";insert into PHD_PLAN (PLANID, SIDENT, STAV, PLATNY) values (5, 901, 'SK', 'T')");
  LoadCurrentFilters();
  CurrentRights.StudPolozkyCist = 0xFFFF;
  StudentWindow window;
  SetOpenQStudVyber();
  TFStudent& f = *FStudent;
  // The names are joined in this order, so the expected strings below must keep to it.
  const std::pair<const char*, TControl*> parts[] = {
    { "state", &f.PanelSkr },       { "next", &f.PanelNSkr },          { "edit-state", &f.PanelStav },
    { "edit-next", &f.PanelNstav }, { "merge", &f.pSlucovani },        { "insurance", &f.PanelSocka },
    { "ceremony", &f.TSIdDipl },    { "two-fields", &f.PanelDiplObor }
  };
  // Each change is applied to a running doctoral study of 2026. The last two differ by a day: a
  // next state 'A' dated 2026-12-21 already brings the ceremony, one dated the 22nd does not yet.
  const struct {
    const char *Changes, *Shown;
  } cases[] = {
    { "SROC = '1'", "state edit-state edit-next insurance" },
    { "SSTAV = null, SDRUH = 'B'", "edit-state edit-next merge insurance" },
    { "SSTAV = 'Z'", "state edit-state insurance" },
    { "SNSTAV = 'D'", "state next edit-state edit-next insurance" },
    { "SSTAV = 'Z', SNSTAV = 'S'", "state next edit-state edit-next insurance" },
    { "SSKR = '2027'", "state edit-state insurance" },  // the study is ahead of its faculty
    { "SSKR = '2027', SNSTAV = 'S'", "state next edit-next insurance" },
    { "SSTAV = 'A', SDRUH = 'C'", "state edit-state" },
    { "SSTAV = 'A', SDRUH = 'N', SNOBOR1 = 'X', SNOBOR2 = 'Y'", "state edit-state insurance ceremony two-fields" },
    { "SNSTAV = 'A', SDNSTAV = date '2026-12-22'", "state next edit-state edit-next insurance" },
    { "SNSTAV = 'A', SDNSTAV = date '2026-12-21'", "state next edit-state edit-next insurance ceremony" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Changes);
    // The first update undoes the previous case, so that the cases don't depend on their order.
    house.Run(
        QString("update STUDIUM set SSTAV = 'S', SNSTAV = null, SDNSTAV = null, SSKR = '2026', SDRUH = 'D', SNOBOR1"
                " = null, SNOBOR2 = null; update STUDIUM set %1")
            .arg(one.Changes));
    f.QStud1.Close();
    RefreshStudentList();
    QStringList shown;
    for (const auto& [name, part] : parts) {
      if (part->Visible()) shown << name;
    }
    CHECK(shown.join(' ').toStdString() == one.Shown);
    CHECK_FALSE(f.LidSnstav.Text().contains('?'));
  }
  CHECK(f.bObsahISP.Enabled());
  // The plan row is still there; losing its validity is enough to disable the button.
  house.Run("update PHD_PLAN set PLATNY = 'N'");
  ShowStudyHeader();
  CHECK_FALSE(f.bObsahISP.Enabled());
}

TEST_CASE("study header: the doctoral plan and its evaluations") {
  // Plan 4 is not valid, so plan 5 must be taken although both belong to the study. For 2025 there
  // are two rows of TYP 'z': 902 carries the number 03, while 903 has none and gives the state ST.
  TestHouse house(
      kDoctoral +
      ";insert into PHD_PLAN (PLANID, SIDENT, STAV, PLATNY) values (5, 901, 'SK', 'T');"
      " insert into PHD_PLAN (PLANID, SIDENT, STAV, PLATNY) values (4, 901, 'OK', 'N')"
      ";insert into PHD_ROCNI (ROCID, PLANID, SIDENT, ROK, TYP, STAV) values (901, 5, 901, '2024', 'z', 'OK')"
      ";insert into PHD_ROCNI (ROCID, PLANID, SIDENT, ROK, TYP, STAV, CISLORH)"
      " values (902, 5, 901, '2025', 'z', 'OK', '03')"
      ";insert into PHD_ROCNI (ROCID, PLANID, SIDENT, ROK, TYP, STAV) values (903, 5, 901, '2025', 'z', 'ST')"
      ";insert into PHD_ROCNI (ROCID, PLANID, SIDENT, ROK, TYP, STAV, HODN, KOHO)"
      " values (904, 5, 901, '2024', '0', 'OK', '2', '2')");
  LoadCurrentFilters();
  StudentWindow window;
  SetOpenQStudVyber();
  CHECK(window->DPhDStavISP.Text() == "SK");
  CHECK(window->DPhDStavRH.Text() == "ST");  // of the whole year, which comes after its months
  CHECK(window->DPhDStavRH.Hint == "zodpovídá student/ka (2025/26)");
  // ROK holds the first year of the pair, so 2024 is shown as 2024/25.
  CHECK(window->DPhdRokRH.Text() == "2024/25");
  CHECK(window->DPhdCisloRH.Text() == "03");
  CHECK(window->DPhdVyslRH.Text() == "B");
  QString year;
  CHECK(GetDoctoralPlanId("901", &year) == 5);
  CHECK(year == "2025");
  // A study without a plan gives 0.
  CHECK(GetDoctoralPlanId("902", &year) == 0);
}

TEST_CASE("study header: a fee is overdue") {
  // The fee was due on 2026-12-20 and is still unpaid, which makes it overdue as a whole while
  // KVIRREAL has the state 'N'.
  TestHouse house(
      "delete from POPLATKY; insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, ASPLATNOST)"
      " values (901, 901, 'S1', 'S', 100, date '2026-12-20'); update KVIRREAL set STAV = 'N' where KVIR_ID = 15010");
  CHECK(HasOverdueFees(901));
  CHECK_FALSE(HasOverdueFees(902));
  house.Run("update KVIRREAL set STAV = 'A' where KVIR_ID = 15010");  // a fee with instalments is due with them
  // With no instalments entered yet, the due date of the fee itself still decides.
  CHECK(HasOverdueFees(901));
  house.Run(R"(
    insert into POPSPLATKY (ID, IDPOP, STAV, DSPLATNOSTI) values (901, 901, 'F', date '2026-12-20');
    insert into POPSPLATKY (ID, IDPOP, STAV, DSPLATNOSTI) values (902, 901, 'S', date '2027-02-20'))");
  // The instalment due in December has the state 'F' and the open one is due only in February, so
  // nothing is late.
  CHECK_FALSE(HasOverdueFees(901));
  // Reopens the December instalment, and one late instalment makes the fee overdue.
  house.Run("update POPSPLATKY set STAV = 'S'");
  CHECK(HasOverdueFees(901));
  // A fee written off is not overdue, whatever its instalments say.
  house.Run("update POPLATKY set ODPIS = 'A'");
  CHECK_FALSE(HasOverdueFees(901));
}
