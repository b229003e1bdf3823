// The small lists of a study, each opened by its command of the main window.
#include "all_or_nothing.h"
#include "platform/ui/data_grid.h"
#include "programs/student/running_window.h"

namespace {

// Wraps the open form so that a test can reach a control by its component name. The name must
// exist, since the result of FindComponent is dereferenced, and a component that is not a TControl
// makes the cast throw std::bad_cast.
struct Dialog {
  TForm& Form;
  TControl& operator[](const char* name) const { return dynamic_cast<TControl&>(*Form.FindComponent(name)); }
  Dataset& Rows(const char* grid) const { return *dynamic_cast<DataGrid&>((*this)[grid]).Data(); }
  // Writes straight into the dataset behind the grid, without going through the editors.
  // QVariantMap is sorted by key, so the columns are set in alphabetical order, not as written:
  // BSTAV, then BSTAVDO, then BSTAVOD.
  void Fill(const char* grid, const QVariantMap& typed) const {
    for (const auto& [column, value] : typed.asKeyValueRange()) Rows(grid)[column].Set(value);
  }
};

// The handler has to be in place before the click, because the dialog is driven from inside it.
// Setting ModalResult ends the dialog once the steps are done, and the flag catches a command that
// opened nothing. The handler is cleared afterwards because it refers to locals of this call.
void Open(TControl& command, const std::function<void(const Dialog&)>& use) {
  bool opened = false;
  AtModal = [&](TForm& form) {
    opened = true;
    use({ form });
    form.ModalResult = mrCancel;
  };
  command.Click();
  AtModal = nullptr;
  CHECK(opened);
}

}  // namespace

// Both ends of a period count. From 1.1.2024 the shortest ends on 30.6.2024 and the longest on
// 31.12.2026, so 29.6.2024 and 1.1.2027 each miss by one day. From 31.8.2024 six months lead to
// 28.2.2025, hence the limit of 27.2.2025. A start on 31.12.2020 shares a single day with the
// first stored period, while 1.1.2021 to 30.6.2021 passes although it lies within a period of
// study 902.
TEST_CASE("conditional expulsion: a period has half a year to three years and overlaps no other of the study") {
  TestHouse house(kStudies + R"(;
    insert into STUD2PODMINKA (ID, SIDENT, OD, "DO") values (1, 901, date '2020-01-01', date '2020-12-31');
    insert into STUD2PODMINKA (ID, SIDENT, OD, "DO") values (2, 902, date '2021-01-01', date '2023-12-31'))");
  RunningWindow window({ "Ano" });
  const std::string length = "\"Do\": Období musí být v rozmezí\nmin. 6 měsíců ";
  const struct {
    const char *From, *To;
    std::string Said;
  } cases[] = {
    { "1.1.2024", "29.6.2024", length + "(30.06.2024), max. 3 roky (31.12.2026)" },
    { "1.1.2024", "1.1.2027", length + "(30.06.2024), max. 3 roky (31.12.2026)" },
    { "31.8.2024", "26.2.2025", length + "(27.02.2025), max. 3 roky (30.08.2027)" },
    { "31.12.2020", "1.1.2022",
      "Zadané období\nod: 31.12.2020  do: 01.01.2022\nse překrývá s jiným obdobím.\nZáznam nelze uložit." },
    { "1.1.2021", "30.6.2021", "" },
    { "1.1.2024", "31.12.2026", "" },
  };
  Open(window->TPodminka, [&](const Dialog& dialog) {
    for (const auto& one : cases) {
      CAPTURE(QString(one.From) + " - " + one.To);
      dialog["bNovy"].Click();  // nothing while the refused period is still edited
      // A refused record stays in edit, so both dates are typed anew over those of the previous
      // case.
      dialog.Fill("GPodminka", { { "OD", one.From }, { "DO", one.To } });
      dialog["bOK"].Click();
      CHECK(window.Said.Take() == one.Said);
    }
    dialog["bOprava"].Click();  // it does not overlap itself
    dialog.Fill("GPodminka", { { "POZNAMKA", "opis" } });
    dialog["bOK"].Click();
  });
  // The seeded rows are inserted without DT and KDO, so this picks the two periods saved through
  // the dialog.
  CHECK(house.Rows("select SIDENT, POZNAMKA from STUD2PODMINKA where DT = sysdate and KDO > 0 order by OD") ==
        QStringList{ "901|", "901|opis" });
  CHECK(window->LidPodminka.Visible());
}

TEST_CASE("language levels: a level needs its codes and is not dated ahead") {
  TestHouse house(kStudies);
  RunningWindow window;
  const QString exam = house.Value("select min(KOD) from JAZYKZK");
  Open(window->TJazykUroven, [&](const Dialog& dialog) {
    dialog["bNova"].Click();
    // The level is missing here too, but the date is checked first. The test's today is
    // 21.12.2026: the 22nd is refused and the 21st goes on to the next check.
    dialog.Fill("GJazykZk", { { "JZK", exam }, { "DATUMS", "22.12.2026" } });
    dialog["bOK"].Click();
    CHECK(window.Said.Take() == "Datum složení jazykové zkoušky nemůže být větší než aktuální datum.");
    dialog.Fill("GJazykZk", { { "DATUMS", "21.12.2026" } });
    dialog["bOK"].Click();
    CHECK(window.Said.Take() == "Vyplňte položku: Úroveň");
    dialog.Fill("GJazykZk", { { "UROVEN", "B2" } });
    dialog["bOK"].Click();
  });
  CHECK(house.Rows("select SIDENT, JZK, UROVEN, KDO from STUD2JAZYKZK") ==
        QStringList{ "901|" + exam + "|B2|REFERENT" });

  // Without the right to edit, the list still opens but offers no button that changes it.
  window->TStEdit.SetEnabled(false);
  Open(window->TJazykUroven, [](const Dialog& dialog) {
    for (const char* button : { "bNova", "bOprava", "bSmazat" }) CHECK_FALSE(dialog[button].Visible());
  });
}

TEST_CASE("future state: one plan ahead, checked as a state and saved with the study as it is") {
  TestHouse house(kStudies + R"(;
    insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (1, 901, 'P', date '2026-12-21');
    insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (2, 902, 'P', date '2027-05-01');
    insert into SMLOUVY (KOD, NAZEV, STAZSTAT, TYPSTAZE) values ('77', 'Smlouva', '276', 'E'))");
  RunningWindow window({ "Ano" });
  Open(window->bBudeStav, [&](const Dialog& dialog) {
    Dataset& plans = dialog.Rows("GBudStav");
    CHECK_FALSE(dialog["bOprava"].Enabled());  // its day has come
    dialog["bNovy"].Click();
    dialog.Fill("GBudStav", { { "BSTAV", "P" }, { "BSTAVOD", "21.12.2026" }, { "BSTAVDO", "30.9.2027" } });
    dialog["bOK"].Click();
    CHECK(window.Said.Take() == "Datum budoucího studijního stavu musí být větší než aktuální datum.");
    dialog.Fill("GBudStav", { { "BSTAVOD", "22.12.2026" } });
    dialog["bOK"].Click();
    CHECK(window.Said.Take() == "Vyplňte položku: důvod přerušení");

    // Contract 77 carries type E and country 276. Leaving its field fills in the type but keeps
    // the country already entered, which gives E203.
    dialog.Fill("GBudStav", { { "BSTAZSTAT", "203" } });
    dialog["EditBSTAZSML"].SetFocus();
    Type("77");
    Press("Tab");
    CHECK(plans["BSTAZ"].Text() + plans["BSTAZSTAT"].Text() == "E203");
    dialog["bNavrat"].Click();

    const auto type = [&] {
      plans.Refresh();
      dialog["bNovy"].Click();
      dialog.Fill("GBudStav",
                  { { "BSTAV", "P" }, { "BDUVODP", "1" }, { "BSTAVOD", "22.12.2026" }, { "BSTAVDO", "30.9.2027" } });
    };
    CheckAllOrNothing(house, { .Row = plans, .Type = type, .Save = [&] { dialog["bOK"].Click(); } });
    // Drops whatever the saves above reported, so that the next check sees only the refusal of a
    // second plan.
    window.Said.Take();
    CHECK(dialog["bOprava"].Enabled());
    dialog["bNovy"].Click();
    CHECK(window.Said.Take() == "Lze zadat pouze jeden budoucí studijní stav.");
  });
  // None of the KONTR columns was typed; saving fills them from the current state of the study.
  CHECK(house.Rows("select BSIDENT, BSTAV, BSTAVKONTR, BSTAVODKONTR, BSKRKONTR, BKDO from BUDSSTAV where BID > 2") ==
        QStringList{ "901|P|S|2026-09-14 00:00:00|2026|REFERENT" });
}

// Study 901 has A, B and C from the web but is enrolled only in C, so A and B count as dropped.
// The first deletion removes A. During the second the enrolment moves from C to B, so B must stay.
TEST_CASE("web enrolment: a dropped subject can be deleted, unless the student has enrolled in it meanwhile") {
  TestHouse house(kStudies + R"(; delete from PZAPIS;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSEM) values (901, '00001', '1', 'C', '2026', '1');
    insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZVERSE)
    select S, P, '2026', '1', '2' from (select 901 S, 'A' P from DUAL union all select 901, 'B' from DUAL
                                        union all select 901, 'C' from DUAL union all select 902, 'A' from DUAL))");
  RunningWindow window({ "Ano" });
  Open(window->bZapisWeb, [&](const Dialog& dialog) {
    dialog["bSmazat"].Click();
    // The handler in force is copied into the capture; calling AtMessage itself from here would
    // recurse without end. The update runs before the question is answered, so it falls between
    // the click and the deletion.
    AtMessage = [&, answer = AtMessage](TForm& form, const QString& text) {
      house.Run("update ZKOUS set ZPOVINN = 'B' where ZIDENT = 901");
      answer(form, text);
    };
    dialog["bSmazat"].Click();
    CHECK(window.Said.Take().ends_with("Předmět nebyl smazán, jeho zápis se mezitím změnil."));
    CHECK_FALSE(dialog["bSmazat"].Visible());
  });
  // The row of study 902 with the same subject A must survive the deletion.
  CHECK(house.Rows("select PZSIDENT, PZPOVINN from PZAPIS order by 1, 2") == QStringList{ "901|B", "901|C", "902|A" });
}
