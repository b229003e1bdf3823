/*
 * Works the list of appeals and the window of a single appeal through their buttons, and checks
 * both the screen and the tables behind. InList opens the list and runs a test's steps inside it;
 * windows that open above it are served by AtModal, which a test swaps for its own handler and
 * puts back afterwards. The list is sorted by name, so the two appeals of Adam, 802 and 803, come
 * before 801 of Černá, and the steps rely on that order.
 */
#include "domain/appeals/appeals_list.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "domain/appeals/appeal_house.h"
#include "domain/appeals/appeal_transfer.h"
#include "domain/appeals/listed_appeals.h"
#include "domain/filters/filter_slots.h"
#include "domain/reports/report_agendas.h"
#include "failing_statement.h"
#include "shell/grid_classes.h"
#include "user_hand.h"
#include "window_hand.h"

// Of 55 only the reference number is reserved.
static const QString kDecisions = R"(
  insert into DOCY (DOCID, DOCUMENT) values (951, 'PDF');
  insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI, REKTORATNI, DOCYID)
  values (51, 801, 'ROZHOD', 'N', null, 'A', 951), (52, 802, 'ROZHOD', 'A', null, 'A', 951),
         (53, 803, 'ROZHOD', 'N', date '2026-12-01', 'A', 951), (54, 803, 'VYZVOO', 'N', null, 'A', 951),
         (55, 803, 'ROZHOD', 'N', null, 'A', null))";

// The steps run while the list is shown, and the call returns once it closes. The count of
// showings proves that they ran at all; had the window not opened, their checks would have been
// skipped without a failure.
static void InList(const std::function<void(TForm& list)>& work) {
  TransferredAppeals = {};
  const InWindow window("FPrezkum", work);
  CHECK_FALSE(ShowAppealsList());
  CHECK(window.Shown == 1);
}

TEST_CASE("list of appeals: waiting decisions are dispatched, those cancelled or sent stay as they are") {
  // The first answer confirms the dispatch and the second gives its day and time. Delivery 56 is
  // ready in all respects, but its addressee, person 812, has died.
  AppealHouse house('U', { "Ano", "20.12.2026 8:30" }, kDecisions + R"(;
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, REKTORATNI, DOCYID) values (56, 802, 'ROZHOD', 'A', 951);
      update OSOBA set OZEMREL = 'A' where OIDENT = 812;
      update UPREZKUM set UPDVYSLEDEK = date '2026-12-01')");
  std::string said;
  InList([&](TForm& list) {
    Click(list, "BVypraveni");
    said = house.Said.Take();
    // The next statement fails, so the program does not know what waits. It must not then claim
    // that nothing does.
    const FailingStatement unread(house.House, 1);  // says nothing of what waits
    Click(list, "BVypraveni");
    CHECK(house.Said.Take().find("Žádné rozhodnutí") == std::string::npos);
  });
  for (const char* part : { "Hromadné vypravení bylo zaznamenáno.", "osoba zemřela" })
    CHECK(said.c_str() == doctest::Contains(part));
  // Just 51 is dispatched. 52 is cancelled, 53 was sent on 1.12., 54 is of another type, 55 has no
  // document, and 56 is for the dead person.
  CHECK(house.House.Rows("select ID, DATUMODESLANI, DATUMVYPRAVENI from DORUCOVANI where ID > 50 order by ID") ==
        QStringList{ "51|2026-12-20 08:30:00|2026-12-20 08:30:00", "52||", "53|2026-12-01 00:00:00|", "54||", "55||",
                     "56||" });
}

TEST_CASE("list of appeals: decided one after the other, they leave its filter only after the step to the next") {
  AppealHouse house('U', { "Ano", "20.12.2026 8:30" });
  CurrentFilters[tbPREZKUMY].AktualniSQLFiltr = QStringList("UPDVYSLEDEK is null");
  InList([&](TForm& list) {
    Dataset& rows = *Named<TDBGrid>(list, "GPrez").Data();
    // Stands in for the window of the appeal: it decides the current one behind the list's back
    // and closes. From then on the row no longer meets the filter.
    const auto before = std::exchange(AtModal, [&](TForm& form) {
      house.House.Run("update UPREZKUM set UPDVYSLEDEK = date '2026-12-20' where UPID = " + rows["UPID"].Text());
      form.ModalResult = mrCancel;
    });
    QStringList decided;
    // The end is tested after the step, so the last row is still decided and the loop stops when
    // Next finds no other.
    for (bool next = true; next; next = !rows.Eof()) {
      decided << rows["UPUIDENT"].Text();
      Click(list, "BDetail");
      rows.Next();
    }
    AtModal = before;
    // No appeal is skipped, which would happen if a decided row left the list before the step to
    // the next one.
    CHECK(decided.join(' ') == "802 803 801");
    // The two before it left at the step. The last has no next one to step to, so it stays until
    // the list is read again.
    CHECK(rows.Count() == 1);
    Click(list, "BVypraveni");
    CHECK(rows.Empty());
  });
}

TEST_CASE("list of appeals: one is found by its number, checked and cancelled; the transfer does not bring it back") {
  AppealHouse house('U', { "Ano" });
  CurrentAdmissionYear = "2027";
  InList([&](TForm& list) {
    Dataset& rows = *Named<TDBGrid>(list, "GPrez").Data();
    REQUIRE(rows.Locate({ "UPUIDENT" }, { "803" }));
    house.House.Run("update UPREZKUM set UPVRACENONAFAK = 'A' where UPID = 903");  // by a colleague
    // 803 went back to the faculty in the meantime, so instead of being cancelled it leaves the
    // list, and the mark moves to the row after it.
    Click(list, "BStorno");
    CHECK(rows.Count() == 2);
    CHECK(rows["UPID"].Text() == "901");  // who followed, and not the first one
    // Back in the list, 803 makes three rows again at the next reading.
    house.House.Run("update UPREZKUM set UPVRACENONAFAK = null where UPID = 903");
    REQUIRE(rows.Locate({ "UPUIDENT" }, { "802" }));
    dynamic_cast<TMenuItem&>(*list.FindComponent("mniZkontrolovano")).Click();
    CHECK(rows["UPID"].Text() == "902");
    house.House.Run("update UPREZKUM set UPDVYSLEDEK = date '2026-12-20' where UPID = 902");  // by a colleague
    house.Said.Take();
    Click(list, "BStorno");
    // The row on screen is older than the stored one, so the first attempt stops with a message
    // and reads the list anew. The second click works with what the user has now seen.
    CHECK(house.Said.Take().c_str() == doctest::Contains("mezitím změnil jiný uživatel"));
    CHECK(rows.Count() == 3);
    Click(list, "BStorno");
    CHECK(rows.Count() == 2);
    // The transfer runs right after the cancelling, as the application might otherwise look as if
    // it were still waiting for a record.
    Click(list, "BPrenos");
    CHECK_FALSE(rows.Locate({ "UPUIDENT" }, { "802" }));
    // One handler serves two windows in turn: the question for the number, where part of it in
    // small letters is enough to find VQVESK/803, and the window of the appeal found.
    const auto before = std::exchange(AtModal, [](TForm& form) {
      if (form.Name == "DlgCisloJednaci") {
        Fill(form, "eCislo", "vesk/803");
        Click(form, "BVyhledej");
      } else {
        CHECK(form.Name == "FEUPrezkum");
        CHECK(Named(form, "LJmeno").Text().startsWith("Adam Petr"));
        Click(form, "BUchaCancel");
        form.ModalResult = mrCancel;
      }
    });
    // The filter admits 901 alone, so 803 can be marked only if the search goes beyond it.
    CurrentFilters[tbPREZKUMY].AktualniSQLFiltr = QStringList("UPID = 901");
    Click(list, "BNajdi");
    CHECK(rows["UPID"].Text() == "903");  // it is marked, though the filter does not find it
    CurrentFilters[tbPREZKUMY].AktualniSQLFiltr.clear();
    AtModal = before;
  });
  // 803 is unharmed by the cancelling tried on it, and the cancelled 902 has also given up its
  // reference number.
  CHECK(house.House.Rows(
            "select UPID, UPZKONTROLOVANO, UPNEPLATNY, UPCJ from UPREZKUM where UPUIDENT > 800 order by UPID") ==
        QStringList{ "901||N|VQVESK/801", "902|A|A|", "903||N|VQVESK/803" });
}

TEST_CASE("list of appeals: what went back to the faculty is neither shown nor printed") {
  AppealHouse house('U', {}, "update UPREZKUM set UPVRACENONAFAK = 'A' where UPID = 902");
  InList([](TForm& list) { CHECK(Named<TDBGrid>(list, "GPrez").Data()->Count() == 2); });
  // The printed order is that of the list, Adam before Černá, with the returned 902 missing from
  // both.
  CHECK(house.House.Rows("select UPID from " + ListedAppeals("UPID") + " order by PORADI") ==
        QStringList{ "903", "901" });
  InformaceOSestavach report;
  SetAgendaPairState(report, tbPREZKUMY);
  // The reports build their conditions on another path than the list, so the count of two is
  // checked there as well.
  BuildAgendaConditions(report, true);
  CHECK(Value("select count(*) from PREZKUMY where " + PrepareSql(report.Where.join(" and "))).toInt() == 2);
}

TEST_CASE("window of an appeal: it moves through the list, and an edit begun there is saved where it stands") {
  // The referent is filled in beforehand, so that saving raises no question about him.
  AppealHouse house('U', {}, "update UPREZKUM set UPREFERENT = (select min(KOD) from ZAM_BEZ_RC)");
  InList([&](TForm& list) {
    const auto before = std::exchange(AtModal, [&](TForm& form) {
      const auto name = [&] { return Named(form, "LJmeno").Text().section(' ', 0, 0); };
      CHECK(name() == "Adam");
      Click(form, "BDalsi");
      Click(form, "BDalsi");
      CHECK(name() == "Černá");
      // This is the last appeal, and another step stays on it.
      Click(form, "BDalsi");
      CHECK(name() == "Černá");
      Click(form, "BOprava");
      Fill(form, "DBEdit8", "7");
      // Moving away is not offered during an edit; the button comes back once it is saved.
      CHECK_FALSE(Named(form, "BDalsi").Visible());
      Click(form, "BUchaPostRefresh");
      CHECK(Named(form, "BDalsi").Visible());
      form.ModalResult = mrCancel;
    });
    Click(list, "BDetail");
    AtModal = before;
    // Rows count from 0, so closing the window leaves the list on the third one, where the moves
    // ended.
    CHECK(Named<TDBGrid>(list, "GPrez").Data()->Row() == 2);
  });
  // The number of sheets went to 901, the appeal reached by moving, and not to 902, from which the
  // window was opened.
  CHECK(house.House.Rows("select UPPOCETLISTU from UPREZKUM order by UPID") == QStringList{ "7", "", "" });
}

TEST_CASE("window of an appeal: days of decision go on where they are typed, though a save has opened the other page") {
  AppealHouse house(
      'U', {},
      "update UPREZKUM set UPREFERENT = (select min(KOD) from ZAM_BEZ_RC), UPZVEREJNIT = 'A', UPVYSLEDEK = "
      "'N', UPDVYSLEDEK = date '2026-12-20'");
  InList([&](TForm& list) {
    const auto before = std::exchange(AtModal, [&](TForm& form) {
      auto& pages = Named<TPageControl>(form, "pcOdvolani");
      // The day of decision is on this page, and it is chosen once for the whole pile.
      pages.SelectPage(Named<TTabSheet>(form, "TSioduvod"));
      for (int appeal = 0; appeal < 3; ++appeal) {
        CAPTURE(appeal);
        Click(form, "BOprava");
        // The save of the previous round has opened TSzakladni, yet an edit must begin in the day
        // again. Without that, the second round would type into the wrong page.
        CHECK(form.ActiveControl->Name == "dbeUPDVYSLEDEK");
        Fill(form, "dbeUPDVYSLEDEK", "21.12.2026");
        Click(form, "BUchaPostRefresh");
        CHECK(pages.ActivePage()->Name == "TSzakladni");
        Click(form, "BDalsi");
      }
      form.ModalResult = mrCancel;
    });
    Click(list, "BDetail");
    AtModal = before;
  });
  // All three rounds saved their day, each to its own appeal.
  CHECK(house.House.Value("select count(*) from UPREZKUM where UPDVYSLEDEK = date '2026-12-21'") == "3");
}

TEST_CASE("window of an appeal: after a refusal led to the other page, a click on the button edits where the pile is") {
  AppealHouse house('U', { "Ano", "Ano" });  // nobody is their referent
  InList([&](TForm& list) {
    const auto before = std::exchange(AtModal, [&](TForm& form) {
      auto& pages = Named<TPageControl>(form, "pcOdvolani");
      pages.SelectPage(Named<TTabSheet>(form, "TSioduvod"));
      for (int appeal = 0; appeal < 2; ++appeal) {
        // The button is pressed by ClickOn here, not by Click as elsewhere, since the title's
        // concern is a click by the user.
        ClickOn(Named(form, "BOprava"));
        CHECK(form.ActiveControl->Name == "dbeUPDVYSLEDEK");
        Fill(form, "dbeUPDVYSLEDEK", "21.12.2026");
        Click(form, "BUchaPostRefresh");
        // Without a referent the save is refused and leads to the page where he is entered. The
        // edit is then dropped, and the next round must still start in the day of decision.
        CHECK(pages.ActivePage()->Name == "TSzakladni");
        Click(form, "BUchaCancel");
        Click(form, "BDalsi");
      }
      form.ModalResult = mrCancel;
    });
    Click(list, "BDetail");
    AtModal = before;
  });
}

TEST_CASE("window of an appeal: the name above it is its own, whatever fails at a move") {
  AppealHouse house('U');
  InList([&](TForm& list) {
    const auto before = std::exchange(AtModal, [&](TForm& form) {
      Click(form, "BDalsi");  // the second appeal of Adam
      bool reached = true;
      // Each round lets a later statement of the move fail: the first, then the second and so on.
      // When the move needs fewer statements than the number, the failure is not reached and the
      // loop ends.
      for (int number = 1; reached; ++number) {
        CAPTURE(number);
        ErrorsShown([&] {
          const FailingStatement failing(house.House, number);
          Click(form, "BDalsi");
          reached = failing.Reached();
        });
        const QString name = Named(form, "LJmeno").Text().section(' ', 0, 0);
        // After a failed move the name may be blank or the new one, but not Adam, which would put
        // the previous name above another appeal.
        CHECK((name.isEmpty() || name == "Černá"));
        // The failing statement is gone by now, so this step works and the next round starts from
        // the second appeal again.
        Click(form, "BPredchozi");
        // A bound, so that a failure reached over and over cannot keep the loop running forever.
        REQUIRE(number < 60);
      }
      form.ModalResult = mrCancel;
    });
    Click(list, "BDetail");
    AtModal = before;
  });
}
