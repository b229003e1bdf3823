/*
 * Drives the window for bulk processing of appeals through its grid and buttons, and checks what
 * the user is told, what the grid shows and what the database holds afterwards. InGrid opens the
 * window and hands a BulkGrid to the test; Enter then types into a cell, and Leave tries to store
 * the row. Statements run on house.House while a row is in edit play the part of colleagues. The
 * Tdtto button leads to a second window, FHroDtto, which gives one value to the listed rows.
 */
#include "domain/appeals/bulk_appeals.h"

#include "domain/appeals/appeal_house.h"
#include "failing_statement.h"
#include "platform/ui/data_grid.h"
#include "records_service_in_use.h"
#include "shell/organisation_settings.h"
#include "user_hand.h"
#include "window_hand.h"

namespace {
// Grid and Rows are derived from Form in the order of declaration, so Form must stay first. A
// BulkGrid must not outlive its window, which is why InGrid builds it inside the callback.
struct BulkGrid {
  TForm& Form;
  DataGrid& Grid = Named<DataGrid>(Form, "GUPHrom");
  Dataset& Rows = *Grid.Data();

  // Keys go to the control that has the focus, so the grid is focused before the column is chosen.
  // Tab finishes the cell but not the row, so several calls can build up one change before Leave
  // stores it. The column must exist, as the result of FindColumn is dereferenced at once.
  void Enter(const QString& column, const QString& text) {
    ProcessMessages();
    Grid.SetFocus();
    Grid.SetCurrentColumn(*Grid.FindColumn(column));
    Type(text);
    Press("Tab");
  }
  // Just Abort counts as a refusal; another exception passes on and fails the test. After false
  // the cells can be corrected and Leave called again.
  bool Leave() {  // the row; false = refused
    try {
      Rows.SettleEdit();
      return true;
    } catch (const Abort&) {
      return false;
    }
  }
  QString Shown(const QString& columns) {
    QStringList values;
    for (const QString& column : columns.split(", ")) values << Rows[column].Text();
    return values.join('|');
  }
};

// The callback is set up before the window opens, because it works while ShowBulkAppealProcessing
// is still running. Cancel drops an edit that the test left unfinished before the window is
// closed. Without the count at the end, a window that did not appear would skip the test's checks
// unnoticed.
void InGrid(const std::function<void(BulkGrid&)>& work) {
  const InWindow window("FHromPre", [&](TForm& form) {
    BulkGrid grid{ form };
    work(grid);
    grid.Rows.Cancel();
    CHECK(form.Close());
  });
  ShowBulkAppealProcessing();
  CHECK(window.Shown == 1);
}
}  // namespace

TEST_CASE("bulk appeals: the list's appeals that are open, and the columns that the right may edit") {
  AppealHouse house('O', {}, R"(
    update UPREZKUM set UPVRACENONAFAK = 'A' where UPID = 902;
    update PRIHLASKA set USPIS = 'R' where UIDENT = 803;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI, DATUMVYPRAVENI) values (803, 'ROZHOD', 'N', sysdate, date '2026-12-20'))");
  const std::pair<int, const char*> levels[] = {
    { 1, "UPDPRIJETIVESK UPPOCETLISTU UPPOCETPRILOH UPZKONTROLOVANO2" },
    { 2, "UPREFERENT UPDPRIJETIVESK UPPOCETLISTU UPPOCETPRILOH UPDVYSLEDEK UPZKONTROLOVANO" },
  };
  for (const auto& [level, editable] : levels) {
    CurrentRights.akUchPrezk = level;
    InGrid([&](BulkGrid& grid) {
      // 902 is missing because it was returned to the faculty, while 803 still counts with USPIS
      // 'R'.
      CHECK(grid.Rows.Count() == 2);
      QStringList names;
      // Names are joined in the order of the grid's columns, so the expected text fixes their
      // order as well as the choice.
      for (const GridColumn* column : grid.Grid.Columns()) {
        if (column->Data()->Editable()) names << column->FieldName;
      }
      CHECK(names.join(' ') == editable);
      grid.Rows.First();
      CHECK(grid.Shown("JME, UPCJ, UPDVYPRAVENINEW, UPDORUCENONEW") == "Adam Petr|VQVESK/803|20.12.2026|Nedoručeno");
    });
  }
}

TEST_CASE("bulk appeals: a row is stored with its published result, or stays in edit and the appeal as it was") {
  AppealHouse house('O', { "Ne" });
  InGrid([&](BulkGrid& grid) {
    grid.Rows.Locate({ "UPID" }, { "901" });
    grid.Enter("UPVYSLEDEK", "x");
    CHECK_FALSE(grid.Leave());
    CHECK(house.Said.Take() == "Přijat - smíte vyplnit jen \"A\" nebo \"N\".");
    grid.Enter("UPVYSLEDEK", "a");
    grid.Enter("UPZKONTROLOVANO", "1");  // of a date that was meant for the column beside it
    CHECK_FALSE(grid.Leave());
    CHECK(house.Said.Take() == "Zkontrolováno ref. - smíte vyplnit jen \"A\" nebo \"N\".");
    grid.Enter("UPZKONTROLOVANO", "a");
    grid.Enter("UPZVEREJNIT", "a");
    CHECK_FALSE(grid.Leave());
    CHECK(house.Said.Take() == "Vyplňte datum rozhodnutí.");
    grid.Enter("UPDVYSLEDEK", "18.12.2026");
    CHECK_FALSE(grid.Leave());
    CHECK(house.Said.Take() == "Referent - nesprávná hodnota.");
    grid.Enter("UPREFERENT", "00021");
    // Each pass lets a later statement fail, number 1, then 2 and so on, until the number lies
    // beyond what storing needs and Leave succeeds. Up to then the appeal must stay at N|N| and
    // the application at X, so that nothing is stored by halves, while the grid keeps the typed
    // values for the next attempt.
    for (int refused = 0;; ++refused) {
      const FailingStatement failing(house.House, refused + 1);
      if (grid.Leave()) break;
      CHECK(house.Stored("UPVYSLEDEK, UPZVEREJNIT, UPKDO") == "N|N|");
      CHECK(house.House.Value("select UVPRPREZKUM from PRIHLASKA where UIDENT = 801") == "X");
      CHECK(grid.Shown("UPVYSLEDEK, UPDVYSLEDEK") == "A|18.12.2026");
      // Ends the test if storing does not succeed at all; the loop has no other limit.
      REQUIRE(refused < 60);
    }
    CHECK(house.Stored("UPVYSLEDEK, UPZVEREJNIT, UPZKONTROLOVANO, UPREFERENT, UPKDO") == "A|A|A|00021|REFERENT");
    // The published 'A' reaches the application as 'R' with UPRIJAT 'A'. 802 and 803 are listed to
    // show that they were left alone.
    CHECK(house.House.Rows("select UIDENT, UVPRPREZKUM, UPRIJAT from PRIHLASKA where UIDENT > 800 order by 1") ==
          QStringList{ "801|R|A", "802|X|N", "803|X|N" });
    house.Said.Take();
    const QString requests = "select VYSLEDEKZ from UZADOSTI order by ID";
    CHECK(house.House.Rows(requests) == QStringList{ "S", "", "" });

    // Once published, another result is transferred, too, and a withdrawn one leaves nothing behind.
    grid.Enter("UPVYSLEDEK", "n");
    CHECK(grid.Leave());
    CHECK(house.House.Value("select UVPRPREZKUM from PRIHLASKA where UIDENT = 801") == "N");
    grid.Enter("UPZVEREJNIT", "n");
    CHECK(grid.Leave());
    CHECK(house.House.Rows("select UVPRPREZKUM, UDVPRPREZKUM from PRIHLASKA where UIDENT = 801") ==
          QStringList{ "X|" });

    grid.Enter("UPZVEREJNIT", "a");
    CHECK(grid.Leave());

    // "Ne" to the return of the appeal keeps what else was typed.
    grid.Enter("UPPOCETLISTU", "12");
    grid.Rows["UPVRACENONAFAK"].Set("a");  // from its cell Tab would leave the row
    house.Said.Take();
    CHECK(grid.Leave());
    CHECK(house.Said.Take().starts_with("Rozhodnutí o odvolání ještě nebylo odesláno."));
    CHECK(house.Stored("UPPOCETLISTU, UPVRACENONAFAK") == "12|N");
    CHECK(grid.Shown("UPPOCETLISTU, UPVRACENONAFAK") == "12|N");

    house.House.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 801");
    grid.Enter("UPPOCETLISTU", "14");
    CHECK_FALSE(grid.Leave());
    CHECK(house.Said.Take().find("Spis mezitím někdo uzavřel") != std::string::npos);
    CHECK(house.Stored("UPPOCETLISTU") == "12");
    house.House.Run("update PRIHLASKA set USPIS = 'O' where UIDENT = 801");

    // The result last stored from this window was 'N', so 'A' is a change it has not read. The 13
    // is refused, and the row takes over the colleague's 'A' for the user to see.
    house.House.Run("update UPREZKUM set UPVYSLEDEK = 'A' where UPID = 901");  // by a colleague
    grid.Enter("UPPOCETLISTU", "13");
    CHECK_FALSE(grid.Leave());
    CHECK(house.Said.Take().find("změnil jiný uživatel") != std::string::npos);
    CHECK((house.Stored("UPPOCETLISTU") == "12" && grid.Shown("UPVYSLEDEK") == "A"));

    grid.Rows.Cancel();
    grid.Rows.Locate({ "UPID" }, { "903" });
    grid.Enter("UPPOCETLISTU", "7");
    house.House.Run("update UPREZKUM set UPNEPLATNY = 'A' where UPID = 903");
    // Tried twice, because the first refusal must not clear the way for the second attempt.
    CHECK_FALSE(grid.Leave());
    CHECK_FALSE(grid.Leave());
    CHECK(house.Said.Take().find("stornoval jiný uživatel") != std::string::npos);
    house.House.Run("update UPREZKUM set UPNEPLATNY = 'N' where UPID = 903");

    grid.Rows.Cancel();
    grid.Rows.Refresh();
    grid.Rows.Locate({ "UPID" }, { "903" });
    grid.Enter("UPPOCETLISTU", "7");
    house.House.Run("update UPREZKUM set UPVRACENONAFAK = 'A', UPKDO = 'KOLEGA' where UPID = 903");
    CHECK_FALSE(grid.Leave());
    CHECK_FALSE(grid.Leave());
    CHECK(house.Said.Take().find("vrátil na fakultu jiný uživatel") != std::string::npos);
    CHECK(house.Stored("UPPOCETLISTU", 903) == "");

    grid.Rows.Cancel();
    // Storing a mere page count is enough to settle 902 once UPVRACENONAFAKST is 'A': it ends with
    // UPNEPLATNY 'A' and UPREZKUMPREDAN 'N', while 901 and 903 stay at N|A.
    house.House.Run("update UPREZKUM set UPVRACENONAFAKST = 'A' where UPID = 902");
    grid.Rows.Refresh();
    grid.Rows.Locate({ "UPID" }, { "902" });
    grid.Enter("UPPOCETLISTU", "5");
    CHECK(grid.Leave());
    CHECK(house.House.Rows(
              "select UPID, UPNEPLATNY, UPREZKUMPREDAN from UPREZKUM join PRIHLASKA on UIDENT = UPUIDENT order by 1") ==
          QStringList{ "901|N|A", "902|A|N", "903|N|A" });
  });
}

TEST_CASE("bulk appeals: a common value is stored row by row, and the records service learns of the new referent") {
  AppealHouse house('U', { "Ano" }, R"(
    update UPREZKUM set UPREFERENT = '00021';
    update OSOBAUZIV set OIDOS = '55' where OIDENT = (select OIDENT from ZAM where KOD = '00021');
    update UZADOSTI set SPSLPODID = 'P' || ID, SPSLPODZDROJ = 'TmapEss' where UIDENT <> 803)");
  RecordsServiceInUse service(house.House);
  // The service receives P801 alone. 802 points to P802, which it does not have, so one move can
  // succeed and another fail in the same run.
  service.Receive("P801", {}, "odvolání");
  InGrid([&](BulkGrid& grid) {
    grid.Grid.SetCurrentColumn(*grid.Grid.FindColumn("UPMISTOULOZENI"));
    const InWindow dialog("FHroDtto", [](TForm& form) {
      Fill(form, "Ekruh", "Archiv 3");
      Click(form, "BPracuj");
    });
    Click(grid.Form, "Tdtto");
    CHECK(dialog.Shown == 1);
    const std::string said = house.Said.Take();  // once, at the end
    INFO(said);
    CHECK(said.starts_with("Hromadné zpracování odvolání"));
    // 802 and 803 both belong to Adam Petr. The first place of the message has to be the last
    // place of his name, so he is mentioned once and not for 803 as well.
    CHECK(said.find("Adam Petr: Nepodařilo se odvolání přesunout") == said.rfind("Adam Petr"));
  });
  // 55 is the OIDOS of the person whose code is 00021, so the service gets that number and not the
  // code. The failed move does not stop the value itself: three rows have it.
  CHECK(service.Document("P801")["VlastniKdo"] == "55");
  CHECK(house.House.Value("select count(*) from UPREZKUM where UPMISTOULOZENI = 'Archiv 3' and UPKDO = 'REFERENT'") ==
        "3");
}

TEST_CASE("bulk appeals: one whose decision has not left yet is not returned with the others") {
  AppealHouse house('O', { "Ano" }, R"(
    update UPREZKUM set UPREFERENT = '00021', UPZVEREJNIT = 'A', UPDVYSLEDEK = date '2026-12-15';
    update UPREZKUM set UPZPETVZETI = 'A' where UPID = 903;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI)
    values (801, 'ROZHOD', 'N', sysdate), (802, 'ROZHOD', 'N', null))");
  // The missing dispatch holds 902 back whether UPZRUSENOVPR is 'N' or 'A', even with "Ano" as the
  // answer. 903 has no decision at all but is withdrawn, so it may be returned; it is left out of
  // the reset and keeps its 'A' in the second pass.
  for (const char* annulled : { "N", "A" }) {
    house.House.Run(
        QString("update UPREZKUM set UPVRACENONAFAK = 'N', UPZRUSENOVPR = '%1' where UPID <> 903").arg(annulled));
    InGrid([&](BulkGrid& grid) {
      grid.Grid.SetCurrentColumn(*grid.Grid.FindColumn("UPVRACENONAFAK"));
      const InWindow dialog("FHroDtto", [](TForm& form) {
        Fill(form, "Ekruh", "A");
        Click(form, "BPracuj");
      });
      Click(grid.Form, "Tdtto");
      CHECK(house.Said.Take().c_str() == doctest::Contains("Adam Petr (VQVESK/802): Rozhodnutí o odvolání ještě"));
    });
    CHECK(house.House.Rows("select UPID from UPREZKUM where UPVRACENONAFAK = 'A' order by 1") ==
          QStringList{ "901", "903" });
  }
}

TEST_CASE("bulk appeals: nobody gets the others' value because another column or only the new ones were meant") {
  const struct {
    const char *Column, *Value, *Asked;  // empty = it is stored without a question
  } cases[] = {
    { "UPVYSLEDEK", "A", "počet studií/přihlášek: 3" },
    { "UPDPRIJETIVESK", "18.12.2026", "která se přepíše: 1" },  // others have come before
    { "UPMISTOULOZENI", "Archiv 3", "" },
    { "UPZKONTROLOVANO", "A", "" },
  };
  for (const auto& [column, value, asked] : cases) {
    CAPTURE(column);
    AppealHouse house('O', { "Ne" }, R"(
      update UPREZKUM set UPREFERENT = '00021', UPDVYSLEDEK = date '2026-12-15', UPDPRIJETIVESK = null, UPZKONTROLOVANO = 'N';
      update UPREZKUM set UPDPRIJETIVESK = date '2026-12-10' where UPID = 902)");
    const QString stored = QString("select %1 from UPREZKUM order by UPID").arg(column);
    const QStringList before = house.House.Rows(stored);
    InGrid([&](BulkGrid& grid) {
      grid.Grid.SetCurrentColumn(*grid.Grid.FindColumn(column));
      const InWindow dialog("FHroDtto", [value](TForm& form) {
        Fill(form, "Ekruh", value);
        Click(form, "BPracuj");
      });
      Click(grid.Form, "Tdtto");
      const std::string said = house.Said.Take();
      // An empty text is contained in every message, so for the cases without a question it is the
      // next line that checks something.
      CHECK(said.c_str() == doctest::Contains(asked));
      CHECK(said.empty() == !*asked);
    });
    // Covers both outcomes: after a question, "Ne" must leave the column as it was; without one,
    // the value must have been stored and the column differ.
    CHECK((house.House.Rows(stored) == before) == (*asked != 0));
  }
}

TEST_CASE("bulk appeals: reference numbers follow each other in the year, each with its request") {
  AppealHouse house('U', {}, R"(
    update UPREZKUM set UPCJ = null where UPID in (901, 903); update UPREZKUM set UPSEKVROK = 7 where UPID = 902;
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, USKR, UCJ, UVPRPREZKUM, UPREZKUM, UPREZKUMPREDAN)
    select U, 812, '90010', 'O', '2027', 'UZ/' || U, 'X', 'A', 'A' from (select 804 U from DUAL union all select 805 from DUAL);
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY) values (904, 804, '2027', 'N'), (905, 805, '2027', 'N');
    delete from UZADOSTI)");
  SettingsForTests().UniversityInstallation = "none";  // which has no records service
  InGrid([&](BulkGrid& grid) {
    CHECK(grid.Rows.Count() == 5);
    // Happens after the five rows were read, so numbering has to look at the database again. 904
    // and 905 are named with their reasons and drop out of the list, which leaves three.
    house.House.Run(  // by colleagues
        "update UPREZKUM set UPNEPLATNY = 'A' where UPID = 904; update PRIHLASKA set USPIS = 'U' where UIDENT = 805");
    Click(grid.Form, "btnCJVsechny");
    CHECK(house.Said.Take().starts_with("Není vyplněno datum přijetí"));
    Fill(grid.Form, "edDatumPrijeti", "28.12.2027");
    Click(grid.Form, "btnCJVsechny");
    CHECK(house.Said.Take() == "28.12.2027 - datum nesmí být v budoucnosti.");
    Fill(grid.Form, "edDatumPrijeti", "17.12.2026");
    Fill(grid.Form, "edStrany", "4");
    Named<TCheckBox>(grid.Form, "cbStrany").SetChecked(true);
    Click(grid.Form, "btnCJVsechny");
    const std::string said = house.Said.Take();
    for (const char* why : { "stornoval jiný uživatel", "spis je uzavřen" })
      CHECK(said.c_str() == doctest::Contains(why));
    CHECK(grid.Rows.Count() == 3);
  });
  const QStringList numbers = house.House.Rows(
      "select UPID, UPSEKVROK, UPPOCETLISTU, UPCJ from UPREZKUM where UPCJ is not null order by UPSEKVROK");
  // The rows are read by index below, so a wrong count must end the test here.
  REQUIRE(numbers.size() == 3);
  // 902 keeps its old number and gets no page count. The others go on from its 7 with 8 and 9,
  // padded to 0008 and 0009, so neither the clicks refused for their date nor the two refused
  // appeals used up a number.
  CHECK(numbers[0] == "902|7||VQVESK/802");
  CHECK(numbers[1].contains("|8|4|PŘ/VQVESK/0008/2027/"));
  CHECK(numbers[2].contains("|9|4|PŘ/VQVESK/0009/2027/"));
  CHECK(house.House.Rows("select UIDENT, TYP, PREDANO from UZADOSTI order by 1") ==
        QStringList{ "801|P|A", "803|P|A" });
}
