// The person window beside the running student window.
#include "domain/agenda/listed_person.h"
#include "domain/filters/filter_model.h"
#include "domain/filters/quick_selection.h"
#include "domain/persons/person_hands.h"
#include "platform/house.h"
#include "programs/student/running_window.h"
#include "programs/student/window/list_refresh.h"
#include "shell/faculty_parameters.h"

// Tabs forward until the focus stands on the named field, then types into whatever has the focus.
// The field must be reachable by Tab; the limit of 90 steps ends the search for one that is not,
// and REQUIRE then stops the test before the text lands elsewhere.
static void TypeInto(TForm& form, const QString& field, const QString& text) {
  for (int steps = 0; steps < 90 && form.ActiveControl->Name != field; ++steps) Press("Tab");
  REQUIRE(form.ActiveControl->Name == field);
  Type(text);
}

// Finds the command by name among the form's components. A menu item goes through its own Click;
// anything else must be a TControl, because the cast to a reference throws std::bad_cast
// otherwise.
static void ClickOn(const char* form, const char* command) {
  TComponent* found = FindForm(form)->FindComponent(command);
  auto* item = dynamic_cast<TMenuItem*>(found);
  item ? item->Click() : dynamic_cast<TControl&>(*found).Click();
}

TEST_CASE("person window: a new person and study are entered by the keyboard, and the window follows the list") {
  TestHouse house(kStudies);
  RunningWindow window;
  PersonUser user;
  // Both scripts are registered before MStNovy is clicked, since the dialogs are answered while
  // that click runs.
  user.In["FRC"] = [](TForm& form) {
    Press("Shift+Tab");
    TypeInto(form, "eFidKod", "1");
    TypeInto(form, "eRC", "0553150004");
    Press("Enter");
  };
  user.In["FStudos"] = [](TForm& form) {
    const std::pair<const char*, const char*> typed[] = { { "OJmeno", "Eva" },      { "OPrijmeni", "Nová" },
                                                          { "OUlice", "Lipová" },   { "OCPori", "7" },
                                                          { "OMesto", "Zkušebov" }, { "OPsc", "90010" },
                                                          { "OObec", "900001" } };
    for (const auto& [column, text] : typed) TypeInto(form, QString("Edit") + column, text);
    Press("Enter");
  };
  window->TSNotes.Click();
  TForm& notebook = *FindForm("FSNotes");
  // The button has to be visible first; otherwise its absence after MStNovy would prove nothing.
  REQUIRE(Named(notebook, "bZmena").Visible());
  window->MStNovy.Click();
  REQUIRE(window->Editing());
  CHECK_FALSE(Named(notebook, "bZmena").Visible());  // it would change the notebook of whom the list stands on
  notebook.Close();
  CHECK_FALSE(FStudos->Visible());               // it would cover the study
  CHECK_FALSE(window->MZkVyberNespl.Enabled());  // it would take Alt+N from "Návrat"
  // Drops what was said so far, so that each Take in the loop returns just the refusal of its own
  // click.
  user.Said.Take();
  for (TControl* ofListed : std::initializer_list<TControl*>{ &window->TSNotes, &window->TZdravOmez }) {
    ofListed->Click();  // the text would be another student's
    CHECK(user.Said.Take() == "Studium je třeba nejprve uložit.");
  }
  Fill(window->QStud1, { { "SREF", "REFP" },
                         { "SKREDITNI", "A" },
                         { "SROKP", "2026" },
                         { "SDSTUPR", "1.10.2026" },
                         { "SVZDPREDCH", "K" },
                         { "SSTATVZDPR", "203" },
                         { "SSTAV", "S" },
                         { "SDSTAV", "1.10.2026" },
                         { "SROC", "1" },
                         { "SPLAN", "BINF2020" } });
  ProcessMessages();
  Press("Enter");
  // Neither SKROK nor SOBOR was filled in above, so this also checks values that were set on the
  // way to the row.
  CHECK(house.Rows("select SPRIJMENI, SKROK, SOBOR from STUD where SRODC = '0553150004'") ==
        QStringList{ "Nová|9001|BINF" });
  CHECK(window->QStudVyber["SPRIJMENI"].Text() == "Nová");
  window->MStOsoba.Click();
  // The birth date is read from the birth number 0553150004: year 05, month 53 less the 50 added
  // for women, day 15, which gives 15.03.2005. The number also divides by 11, as ten-digit ones
  // must.
  CHECK(FStudos->Caption() == "Nová Eva - 15.03.2005");

  // The person window is still open from MStOsoba and has to follow the list without being opened
  // again.
  LocateStudyInList(901);
  CHECK(FStudos->EditOPrijmeni.Text() == "Černá");
  house.Run("update OSOBA set OPRIJMENI = 'Bílá' where OIDENT = 911");  // by somebody else
  window->MObnova.Click();
  CHECK(FStudos->EditOPrijmeni.Text() == "Bílá");
  // From row 0 a single Ctrl+Down, pressed in the person window, must lead to row 1 of the list,
  // and both windows must then name the same person.
  window->QStudVyber.First();
  FStudos->BringToFront();
  ProcessMessages();
  user.In["FStudos"] = [](TForm&) { FAIL("an Enter for the question of a save that asked nothing begins an edit"); };
  Press("Enter");
  Press("Ctrl+Down");
  CHECK(window->QStudVyber.Row() == 1);
  CHECK(FStudos->Now("OIDENT") == window->QStudVyber["SOIDENT"].Text());
  const auto search = [] {
    Press("F3");
    ProcessMessages();
  };
  CHECK(ErrorsShown(search) == "");
  CHECK(FiltryNoveRVyber->Visible());
  FiltryNoveRVyber->Close();
  FStudos->BringToFront();
  ProcessMessages();

  // Replaces the script that fails on an edit, because Alt+O is meant to begin one.
  user.In["FStudos"] = [](TForm& form) {
    TypeInto(form, "EditOJmeno", "x");
    // Answers the question about the unsaved "x" with no, so Esc must leave the edit open. AskUser
    // is shared, so the former function is put back; a later question would get the same no
    // otherwise.
    const auto before = std::exchange(AskUser, [](const QString&) { return false; });
    Press("Esc");
    AskUser = before;
    CHECK(FStudos->QOsoba.Editing());
  };
  Press("Alt+O");
}

TEST_CASE(
    "person window: who was searched for by her name and leaves the list is not followed by the next one unnamed") {
  const std::pair<const char*, const char*> commands[] = { { "FStudent", "MStEdit" },   { "FStudent", "TSDZapis" },
                                                           { "FStudent", "MStJinaVS" }, { "FStudent", "MStEmail" },
                                                           { "FStudos", "BOprRC" },     { "FStudos", "TRodic" },
                                                           { "FSNotes", "bZmena" } };
  for (const auto& [form, command] : commands) {
    CAPTURE(std::string(command));
    // Two persons share the surname, so when one is renamed the search still finds the other. The
    // list then shows "Malá" again, but it is somebody else, which a user would not notice.
    TestHouse house("update OSOBA set OPRIJMENI = 'Malá' where OIDENT in (1000001, 1000002)");
    RunningWindow window;
    PersonUser user;
    window->MRychlyFiltr.Click();
    FiltryNoveRVyber->edPolozkaShoda.SetText("Malá");
    FiltryNoveRVyber->BtnOK.Click();
    FiltryNoveRVyber->Close();
    // The notebook must be open before ClickOn looks for its button.
    if (QString(form) == "FSNotes") window->TSNotes.Click();
    user.Saves({ { "OPRIJMENI", "Nová" } });
    user.Documents("oprava chyby");
    window->MStEditOsoba.Click();
    CHECK(window->QStudVyber["SPRIJMENI"].Text() == "Malá");
    // Messages of the save are dropped here, so the warning below can come from the clicked
    // command alone.
    user.Said.Take();
    // Cancels the windows these commands may open, so that none of them waits for an answer.
    for (const char* opened : { "FZapis", "FHistVS", "FEmail", "FRC", "FRodic" })
      user.In[opened] = [](TForm& asked) { asked.ModalResult = mrCancel; };
    ClickOn(form, command);
    CHECK(user.Said.Take() == "Uložený záznam už není v seznamu. Zkontrolujte, kdo je zobrazen.");
    FStudos->Close();
  }
}

TEST_CASE("student window: who was searched for by her name as the main filter is not followed unnamed, either") {
  for (const bool range : { false, true }) {  // an office that has the students from A to K works through its list
    TestHouse house("update OSOBA set OPRIJMENI = 'Malá' where OIDENT in (1000001, 1000002)");
    RunningWindow window;
    PersonUser user;
    window->MRychlyFiltr.Click();
    FiltryNoveRVyber->edPolozkaShoda.SetText("Malá");
    FiltryNoveRVyber->bNastavHlavni.Click();
    FiltryNoveRVyber->Close();
    ProcessMessages();
    REQUIRE(window->QStudVyber.Count() == 2);
    // Turns the search for one name into an interval. The next person in a range is expected, so
    // the same rename and the same command must then bring no warning, while the plain search
    // still does.
    if (range) CurrentFilterHolder.GetValue(tbSTUD).Polozky.back().podminky.front().Typ = ckInterval;
    user.Saves({ { "OPRIJMENI", "Nová" } });
    user.Documents("oprava chyby");
    window->MStEditOsoba.Click();
    CHECK(window->QStudVyber["SPRIJMENI"].Text() == "Malá");
    user.Said.Take();
    user.In["FEmail"] = [](TForm& asked) { asked.ModalResult = mrCancel; };
    window->MStEmail.Click();
    CHECK(user.Said.Take() == (range ? "" : "Uložený záznam už není v seznamu. Zkontrolujte, kdo je zobrazen."));
  }
}

TEST_CASE("student window: who was searched for by his birth number and ends is not followed by his other study") {
  // Puts the studies under person 911, so that one birth number finds several of them.
  TestHouse house(kStudies +
                  "; update STUDIUM set SOIDENT = 911; update OSOBA set ORODC = '0553150004' where OIDENT = 911");
  RunningWindow window;
  PersonUser user;
  window->MRychlyFiltr.Click();
  FiltryNoveRVyber->ChooseItem("SRODC");
  FiltryNoveRVyber->edPolozkaShoda.SetText("0553150004");
  FiltryNoveRVyber->chbStudujici.SetChecked(true);
  FiltryNoveRVyber->BtnOK.Click();
  FiltryNoveRVyber->Close();
  // The key is kept before the change, because the refresh moves the cursor to the person's other
  // study.
  const QString ended = window->CurrentKey();
  // The search asks for running studies, so the state 'Z' takes this one out of the list while the
  // birth number still matches the other.
  house.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = " + ended);
  RefreshListedPerson("911");
  CHECK(window->CurrentKey() != ended);
  window->MStEdit.Click();
  CHECK(user.Said.Take() == "Uložený záznam už není v seznamu. Zkontrolujte, kdo je zobrazen.");
}

TEST_CASE("windows beside the list: none of them works for a study that has left the faculty or was deleted since") {
  // Each case names the command that opens a window beside the list, that window, and the command
  // in it that must refuse.
  const struct {
    const char *Open, *Window, *Command;
  } cases[] = { { "MStOsoba", "FStudos", "BOprava" },
                { "TSNotes", "FSNotes", "bZmena" },
                { "MStFoto", "FObrazek", "BNoveFoto" },
                { "TStazNavrh", "FVyjezdNaStaz", "bNovy" } };
  const std::pair<const char*, const char*> changes[] = {
    // by a colleague
    { "update STUDIUM set SFAK = '90020' where SIDENT = 901", "Studium už je mimo rozsah vaší role." },
    { "delete from STUDIUM where SIDENT = 901", "Studium mezitím smazal jiný uživatel." }
  };
  for (const auto& expected : cases) {
    for (const auto& [change, told] : changes) {
      CAPTURE(expected.Window);
      TestHouse house(kStudies);
      RunningWindow window;
      LocateStudyInList(901);
      ClickOn("FStudent", expected.Open);
      window.Said.Take();
      // The change goes straight to the database, so the open window still shows study 901 when
      // its command is clicked.
      house.Run(change);
      ClickOn(expected.Window, expected.Command);
      CHECK(window.Said.Take() == told);
      // After the refusal the list has let 901 go and stands on the next study.
      CHECK(window->CurrentKey() == "902");
    }
  }
}

TEST_CASE("consents: one in force for each study, stated in order, mailed after the question, deleted only unstated") {
  // Both studies belong to person 911 and each has its own FOTO consent, so a check made by person
  // instead of by study would mix them up.
  TestHouse house(kStudies + R"(;
    delete from SOUHLAS2STUD;
    update STUDIUM set SOIDENT = 911;
    update PARAMS set PASTUDZMENASOUHLMAIL = 'A';
    insert into SOUHLAS2STUD (OIDENT, SIDENT, TYP, DUDELENI) values (911, 901, 'FOTO', date '2025-01-01');
    insert into SOUHLAS2STUD (OIDENT, SIDENT, TYP, DUDELENI) values (911, 902, 'FOTO', date '2026-12-01'))");
  RunningWindow window;
  PersonUser user({ "Ano" });
  LocateStudyInList(901);
  window->MStOsoba.Click();
  TFStudos& f = *FStudos;
  f.Notes.SetActivePage(f.tsSouhlas);
  // Scripts one edit of a consent, clicks the button that begins it and returns what was said. An
  // empty type or date leaves the field as it is. The script refers to the arguments, so it must
  // run within this click.
  const auto state = [&](TButton& button, const QString& type, int item, const QString& date) {
    user.In["FStudos"] = [&](TForm&) {
      if (!type.isEmpty()) f.qSouhlas["TYP"].Set(type);
      f.rgStavSouhl.SetItemIndex(item);
      if (!date.isEmpty()) f.eDatumSouhl.SetText(date);
      Press("Enter");
    };
    button.Click();
    return user.Said.Take();
  };
  CHECK(state(f.bNovySouhl, "FOTO", 2, "10.12.2026")
            .starts_with("Po uložení se studentovi odešle e-mail o založení nového"));
  CHECK_FALSE(f.bSmazatSouhl.Enabled());
  // Item 1 withdraws the consent, and 9.12. lies before the 10.12. on which it was given.
  CHECK(state(f.bOprSouhl, {}, 1, "9.12.2026").find("zadejte větší než původní \"Datum souhlasu\" (10.12.2026") !=
        std::string::npos);
  state(f.bOprSouhl, {}, 1, "21.12.2026 10:00");
  CHECK(f.qSouhlas["CSTAVTEXT"].Text() == "Nesouhlasí");
  CHECK(state(f.bNovySouhl, "FOTO", 0, {}).ends_with("Tento souhlas je u studia 901 již evidovaný."));
  CHECK(state(f.bNovySouhl, "SSP", 0, {}) == "");
  const int row = f.qSouhlas.Row();
  f.bSmazatSouhl.Click();
  // The cursor stays on its row unless that was the last: with row 2 of three deleted, Count is 2
  // and min(2, 1) gives 1.
  CHECK(f.qSouhlas.Row() == std::min(row, f.qSouhlas.Count() - 1));
  CHECK(house.Rows("select SIDENT, DUDELENI, DODVOLANI from SOUHLAS2STUD order by ID") ==
        QStringList{ "901|2025-01-01 00:00:00|", "902|2026-12-01 00:00:00|",
                     "901|2026-12-10 00:00:00|2026-12-21 10:00:00" });
  // Two mails, for the consent given and for its withdrawal. The refused attempts and the unstated
  // SSP consent send nothing.
  CHECK(house.Rows("select KOMU_OIDENT, KOMU_SIDENT from JOB_MAIL") == QStringList{ "911|901", "911|901" });
}
