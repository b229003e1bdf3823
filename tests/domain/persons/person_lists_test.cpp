// The windows that hang off a person: history of a field, parenthood, visas, titles and specific needs.
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/persons/academic_titles.h"
#include "domain/persons/field_history.h"
#include "domain/persons/parenthood_period_rule.h"
#include "domain/persons/parenthood_periods.h"
#include "domain/persons/person_hands.h"
#include "domain/persons/specific_needs.h"
#include "domain/persons/visas.h"
#include "platform/ui/data_grid.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

static Dataset& RowsOf(TForm& form, const char* grid) { return *Named<DataGrid>(form, grid).Data(); }

// Without an early end the period runs to the child's third birthday, and maternity counts in
// weeks from its start. A birth on 15.06.2020 gives 22 weeks (154 days), to 16.11.2020. For a
// woman with an expected birth on 01.09.2020 it starts 8 weeks earlier, on 07.07.2020, and lasts
// 28 weeks, to 19.01.2021, or 37 weeks with two children, to 23.03.2021.
TEST_CASE("parenthood: the period and its maternity part follow from the dates of the child") {
  // The later rows hold the edges. A child of 29 February has its third birthday on 1 March. A
  // period never starts before 01.04.2013, though maternity may, and a child of 2009 is refused
  // because its three years are over by then. Taking into care on 01.12.2020 would give 22 weeks
  // to 04.05.2021, but maternity stops at the first birthday, 01.01.2021. A child taken at five
  // still gets a period, one taken at seven is refused. An early end cuts both parts.
  const struct {
    ChildFacts Child;
    const char* Expected;
  } cases[] = {
    { { .Born = { 2020, 6, 15 } }, "15.06.2020 15.06.2023 15.06.2020 16.11.2020" },
    { { .Woman = true, .Expected = { 2020, 9, 1 } }, "07.07.2020 01.09.2023 07.07.2020 19.01.2021" },
    { { .Woman = true, .Children = 2, .Expected = { 2020, 9, 1 } }, "07.07.2020 01.09.2023 07.07.2020 23.03.2021" },
    { { .Born = { 2016, 2, 29 } }, "29.02.2016 01.03.2019 29.02.2016 01.08.2016" },
    { { .Born = { 2012, 1, 10 } }, "01.04.2013 10.01.2015 10.01.2012 12.06.2012" },
    { { .Born = { 2015, 1, 1 }, .TakenIntoCare = { 2020, 6, 15 } }, "15.06.2020 16.11.2020" },
    { { .Born = { 2020, 1, 1 }, .TakenIntoCare = { 2020, 12, 1 } }, "01.12.2020 01.01.2023 01.12.2020 01.01.2021" },
    { { .Born = { 2020, 6, 15 }, .EndedEarly = { 2020, 7, 1 } }, "15.06.2020 01.07.2020 15.06.2020 01.07.2020" },
    { { .Born = { 2009, 1, 1 } }, "Vypočítaná" },
    { { .Born = { 2013, 6, 15 }, .TakenIntoCare = { 2020, 6, 15 } }, "Uznaná" },
  };
  for (const auto& one : cases) {
    const ParenthoodPeriod period = ComputeParenthoodPeriod(one.Child);
    // Just the first word of a fault is compared. The dates follow it in a fixed order, and
    // trimming drops the blanks that empty dates leave at either end.
    QString found = period.Fault.section(' ', 0, 0);
    for (const QDate& day : { period.From, period.To, period.MaternityFrom, period.MaternityTo })
      found += " " + DateToText(day);
    CHECK(found.trimmed() == one.Expected);
  }
}

// The studies are interrupted from 01.01.2021 to 31.12.2022, and a birth on 15.06.2020 gives a
// period to 15.06.2023 that covers this. Any later change must keep it covered.
TEST_CASE("parenthood: a new period is announced, keeps covering an interruption, and its changes can be seen") {
  TestHouse house(R"(
    delete from OSOBA2RODIC;
    update OSOBA set OMAIL = 'rodic@example.org';
    update STUDIUM set SSTAV = 'P', SPSTAV = '2', SDSTAV = date '2021-01-01', SDOSTAV = date '2022-12-31')");
  const QString person = house.Value("select SOIDENT from STUDIUM where SIDENT = 1");
  PersonUser user({ "Ano" });
  QStringList history;
  // The history opens from inside FRodic, so its handler has to be in place before the double
  // click on LKonec.
  user.In["FOldVal"] = [&](TForm& form) {
    for (Dataset& rows = RowsOf(form, "DBGrid1"); !rows.Eof(); rows.Next()) history << rows["CPOL"].Text();
  };
  user.In["FRodic"] = [&](TForm& form) {
    // Returns what was said during this one save, because Take also empties the list.
    const auto save = [&](const char* button, const QVariantMap& typed) {
      Named(form, button).Click();
      Fill(RowsOf(form, "GRodic"), typed);
      Named(form, "bOK").Click();
      return QString::fromStdString(user.Said.Take());
    };
    CHECK(save("BNovy", { { "DNAROZENI", "15.6.2020" }, { "DDORUCOZNAMENI", "1.7.2020" } }) ==
          "Studentovi byl odeslán e-mail o zaevidování uznané doby rodičovství.");
    CHECK_FALSE(Named(form, "btnVyzvaRL").Enabled());  // no main window stands on this student
    CHECK(save("BOprava", { { "PLATNY", "N" } }).startsWith("Nelze provést zneplatnění záznamu, protože u studií: 1"));
    // PLATNY goes back to A because the refused N is still in the row. An end on 30.12.2022 leaves
    // the last day of the interruption uncovered; the next save, with 31.12.2022, passes.
    CHECK(save("BOprava", { { "PLATNY", "A" }, { "DKONECUDR", "30.12.2022" }, { "DUVODKONECUDR", "žádost" } })
              .startsWith("Nelze provést opravu záznamu"));
    CHECK(save("BOprava", { { "DKONECUDR", "31.12.2022" } }) == "");
    CHECK(save("BOprava", { { "RPOZN", "jiný údaj" } }) == "");
    Named(form, "LKonec").OnDblClick(&Named(form, "LKonec"));
  };
  ShowParenthoodPeriods({ .RecordId = "1", .PersonId = person, .MayEdit = true });
  CHECK(house.Rows("select ROIDENT, to_char(RODDO, 'dd.mm.yyyy'), PLATNY from OSOBA2RODIC") ==
        QStringList{ person + "|31.12.2022|A" });
  // Two lines: the end that was saved and the empty value before it. The refused 30.12.2022 and
  // the change of RPOZN leave no trace in this field's history.
  CHECK(history == QStringList{ "31.12.2022", "" });
}

TEST_CASE("parenthood: births that are typed without their year around its turn are asked about") {
  TestHouse house("delete from OSOBA2RODIC");
  PersonUser user({ "Ne", "Ne", "Ano" });
  user.In["FRodic"] = [&](TForm& form) {
    Named(form, "BNovy").Click();
    // A day without a year is completed to 2026, which is long past, so the first save is held up.
    // The second pass types into the same new row without another click on BNovy.
    for (const auto& [day, said] : { std::pair("15.3.", "Datum předpokl. porodu: datum 15.03.2026 už dávno uplynulo."),
                                     std::pair("15.3.2027", "Studentovi byl odeslán e-mail") }) {
      Fill(RowsOf(form, "GRodic"), { { "DPREDPOROD", day }, { "DDORUCOZNAMENI", "1.12.2026" } });
      Named(form, "bOK").Click();
      CHECK(QString::fromStdString(user.Said.Take()).startsWith(said));
    }
    Named(form, "BOprava").Click();  // a child of December that is entered in January
    Fill(RowsOf(form, "GRodic"), { { "DNAROZENI", "20.12.2027" } });
    Named(form, "bOK").Click();
    CHECK(user.Said.Take() == "\"Datum narození\": zadali jste budoucí datum. Je to v pořádku ?");
    Named(form, "bCancel").Click();
  };
  ShowParenthoodPeriods({ .PersonId = "7", .Woman = true, .MayEdit = true });
  // The stored start is 8 weeks before the expected 15.03.2027. The birth in December 2027 was
  // cancelled, so there is still a single row with its old dates.
  CHECK(house.Rows("select to_char(RODOD, 'dd.mm.yyyy') from OSOBA2RODIC") == QStringList{ "18.01.2027" });
}

TEST_CASE("visas: those that follow each other without a gap hold as one") {
  // Person 7 has no visa on 31.12.2019, so the first one does not join the second. Person 8 has
  // one for just that day, which must not fill another person's gap.
  TestHouse house(R"(
    insert into OSOBAVIZA (OVOIDENT, OVDPLATNOST, OVDOPLATNOST) values (7, date '2019-01-01', date '2019-12-30');
    insert into OSOBAVIZA (OVOIDENT, OVDPLATNOST, OVDOPLATNOST) values (7, date '2020-01-01', date '2020-12-31');
    insert into OSOBAVIZA (OVOIDENT, OVDPLATNOST, OVDOPLATNOST) values (7, date '2021-01-01', date '2090-12-31');
    insert into OSOBAVIZA (OVOIDENT, OVDPLATNOST, OVDOPLATNOST) values (8, date '2019-12-31', date '2019-12-31'))");
  PersonUser user({ "Ano" });
  user.In["FVizum"] = [&](TForm& form) {
    Named(form, "bNove").Click();
    // The end lies before the start and is refused. The row stays open, so correcting the end
    // alone is enough for the next save.
    Fill(RowsOf(form, "GVizum"), { { "OVDPLATNOST", "1.1.2091" }, { "OVDOPLATNOST", "31.12.2090" } });
    Named(form, "bUlozit").Click();
    CHECK(user.Said.Take().ends_with("Platnost OD nemůže být větší než Platnost DO."));
    Fill(RowsOf(form, "GVizum"), { { "OVDOPLATNOST", "30.6.2091" } });
    Named(form, "bUlozit").Click();
  };
  ShowVisas("7", "Vzor", true);
  TLabel& label = PersonWindow().LVizum;
  PersonState.VisaTracking = true;
  ShowVisaValidity("7", label);
  // The chain starts after the gap and takes in the visa just added, since 01.01.2091 follows
  // 31.12.2090 directly.
  CHECK(label.Text() == "01.01.2020 - 30.06.2091");
  // The one visa of this person has long expired, and that reads the same as having none.
  ShowVisaValidity("8", label);
  CHECK(label.Text() == "nemá vízum");
}

TEST_CASE("titles: one that is refused does not stop the others, and a hidden one leaves the name") {
  // Cutting TITUL down to four codes makes the line numbers in the list boxes predictable. The
  // person already has title 24, which is also among them.
  TestHouse house(R"(
    update OSOBA set OID_OSOBA = 77 where OIDENT = 1000007;
    delete from TITUL where KOD not in (21, 22, 24, 31);
    insert into OSOBAUZIVTITUL (ID_OSOBA, ID_TITUL, HODNOTA, DRUH, PORADI, VEREJNY) values (77, 24, 'Bc.', 'P', 1, 1))");
  PersonUser user;
  UsesPersonRegistry = true;
  // The window is left without a change, and ShowTitles reports that by returning false.
  user.In["FETituly"] = [](TForm&) {};
  CHECK_FALSE(ShowTitles("77", "OSOBA"));
  user.In["FETituly"] = [&](TForm& form) {
    // One of the two selected titles is the Bc. he already has. It is refused, yet Ing. and Ph.D.
    // are still added.
    for (const int line : { 0, 1 }) Named<TListBox>(form, "lbPred").SetSelected(line, true);
    Named<TListBox>(form, "lbZa").SetSelected(0, true);
    Named(form, "bVlozit").Click();
    Named(form, "bVerejny").Click();
  };
  CHECK(ShowTitles("77", "OSOBA"));
  CHECK(user.Said.Take() == "-1: osoba už titul má");
  // Bc. is missing from the name because bVerejny has hidden it, not because it was deleted.
  CHECK(house.Rows("select OTITUL, OTITULZA from OSOBA where OID_OSOBA = 77") == QStringList{ "Ing.|Ph.D." });
}

TEST_CASE("specific needs: a diagnosis approves a record and fixes it; duplicates and readers are refused") {
  TestHouse house(R"(
    delete from ZDRAVOMEZ;
    delete from ROLEPRAVA where PRNAZEV = 'AKZDRAVOMEZ';
    insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA) select distinct XROLE, 'AKZDRAVOMEZ', '2' from XX)");
  // The right to edit comes from the role, so the session needs a role row of the current user and
  // the faculty of the study whose needs are shown.
  RoleRowId = house.Value("select min(IDXX) from XX where XOIDENT = " + CurrentUserId).toInt();
  const QString person = house.Value("select SOIDENT from STUDIUM where SIDENT = 1");
  CurrentFaculty = house.Value("select SFAK from STUDIUM where SIDENT = 1");
  PersonUser user({ "Ano" });
  user.In["FZdravOmez"] = [&](TForm& form) {
    const auto save = [&](const char* button, const QVariantMap& typed) {
      Named(form, button).Click();
      Fill(RowsOf(form, "GZdravOmez"), typed);
      Named(form, "bOK").Click();
      return user.Said.Take();
    };
    save("bNovy", { { "ZOZDRAVI", "A1" } });
    // A duplicate is the same ZOZDRAVI with the diagnosis date empty in both. The refused row
    // stays open, and the next two saves go on with it: the final row has A1 although they type
    // just the date.
    CHECK(save("bNovy", { { "ZOZDRAVI", "A1" } }).ends_with("s nevyplněným datem diagnostiky je již použit"));
    // One day before Earliest, which the call below sets to 01.01.2000.
    CHECK(save("bNovy", { { "ZODPREZKOUSENI", "31.12.1999" } }).ends_with("Příliš nízké datum"));
    save("bNovy", { { "ZODPREZKOUSENI", "1.1.2020" } });
    // The diagnosis date has approved the record, so it can no longer be deleted.
    CHECK_FALSE(Named(form, "bSmazat").Enabled());
    Named(form, "bOprava").Click();
    // The colleague changes another field than the one typed here. The first OK warns and does not
    // save; the second saves the new date and keeps the colleague's text.
    Change("update ZDRAVOMEZ set ZOPOZDRAVI = 'větší písmo' where ZODPREZKOUSENI is not null");  // a colleague
    Fill(RowsOf(form, "GZdravOmez"), { { "ZODPREZKOUSENI", "2.1.2020" } });
    Named(form, "bOK").Click();
    CHECK(user.Said.Take().find("Záznam mezitím změnil jiný uživatel.") != std::string::npos);
    Named(form, "bOK").Click();
    CHECK(house.Value("select ZOPOZDRAVI from ZDRAVOMEZ where ZODPREZKOUSENI = date '2020-01-02'") == "větší písmo");
    CHECK(save("bOprava", { { "ZOPOZDRAVI", "lupa" } }) == "");
    // The first row is the one without a diagnosis date. It is not approved and can still go,
    // which leaves one row at the end.
    RowsOf(form, "GZdravOmez").First();
    REQUIRE(Named(form, "bSmazat").Enabled());
    Named(form, "bSmazat").Click();
    // Lowering the right while the window is open shows that it is checked again at saving: the
    // text stays "lupa".
    Change("update ROLEPRAVA set PRHODNOTA = '1' where PRNAZEV = 'AKZDRAVOMEZ'");
    CHECK(save("bOprava", { { "ZOPOZDRAVI", "bez práva" } }).find("Nemáte právo") != std::string::npos);
    Named(form, "bNavrat").Click();
  };
  ShowSpecificNeeds({ .Kind = 'S', .RecordId = "1", .PersonId = person, .Earliest = { 2000, 1, 1 }, .MayEdit = true });
  CHECK(house.Rows("select ZOSIDENT, ZOZDRAVI, ZOSCHVALENO, ZOPOZDRAVI from ZDRAVOMEZ") ==
        QStringList{ "1|A1|A|lupa" });
}
