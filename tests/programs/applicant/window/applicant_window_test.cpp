/*
 * Drives the applicant window and the windows opened from it as a user would, over a test
 * database, while SQL run past the window plays the colleague who changes a record in the
 * meantime. A case builds a TestHouse, then the window over it, moves to an application, works a
 * command and compares enabled controls, messages and stored rows. Filters, rights and the quick
 * selection are globals shared with the window: a changed filter shows after the list is
 * refreshed, changed rights after SetUpWindow(). Said.Take() hands over the messages so far and
 * empties the store, so one left unread would turn up in a later comparison.
 */
#include "programs/applicant/applicant_window.h"

#include <doctest/doctest.h>

#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/listed_person.h"
#include "programs/applicant/window/command_rules.h"
#include "shell/rights.h"
#include "user_hand.h"
#include "window_hand.h"

static std::string Listed() {
  QStringList keys;
  for (int row = 0; row < FUchazec->QUchaVyber.Count(); ++row) {
    const Dataset::RowScope scope(FUchazec->QUchaVyber, row);
    keys << FUchazec->QUchaVyber["UIDENT"].Text();
  }
  // Sorted as text, so that the comparison does not depend on the order in which the list shows
  // its rows.
  keys.sort();
  return keys.join(' ').toStdString();
}

TEST_CASE("applicant window: the list shows the role's applications, and bulk statements take the rows shown") {
  // 801 and 804 get the same request, but 804 is not among the applications this role is shown.
  // Selecting by the request must therefore give 801 alone.
  TestHouse house(kApplications +
                  "; insert into UZADOSTI (UIDENT, TYP, STAV, VYSLEDEKZ) values (801, 'N', '0', 'X')"
                  "; insert into UZADOSTI (UIDENT, TYP, STAV, VYSLEDEKZ) values (804, 'N', '0', 'X')");
  ApplicantWindow window;
  const auto taken = [&] {
    // Runs the condition meant for bulk statements as a query of its own, so that what they would
    // touch can be compared with what the list shows.
    return house.Rows("select UIDENT from NUCHA where " + ShownListCondition() + " order by 1").join(' ').toStdString();
  };
  CHECK(Listed() == "801 802 803");
  CHECK(taken() == Listed());
  // The counts decide which of the buttons can be used: b[1] has an application behind it, b[3]
  // has none.
  CountApplicantChecks();
  CHECK(window->b[1].Enabled());
  CHECK_FALSE(window->b[3].Enabled());
  window->b[1].Click();
  CHECK(Listed() == "801");
  CHECK(taken() == Listed());
  CHECK(window->LidCJmeno.Text() == "Černá Eva");
  window->NastavActivePage(window->TSInfo);
  // Dropping the selection brings all three rows back, yet the person and the tab in front of the
  // user must stay as they were.
  window->TZrusVyberSemaforU.Click();
  CHECK(taken() == "801 802 803");
  CHECK(window->LidCJmeno.Text() == "Černá Eva");
  CHECK(window->UNotes.ActivePage() == &window->TSInfo);

  // Who was found outside of the filter is not followed by its first person on the same tab.
  window->b[1].Click();
  // This filter excludes the very person on screen. When the selection is dropped, 801 cannot be
  // found again, so the window has to go back to the list tab instead of showing 802 under the tab
  // opened for 801.
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = { "UIDENT <> 801" };
  window->TZrusVyberSemaforU.Click();
  CHECK(taken() == "802 803");
  CHECK(window->UNotes.ActivePage() == &window->TSVyber);
  CurrentFilters[tbNUCHA].AktualniSQLFiltr.clear();
  CurrentFilters[tbNUCHA].Zmeneno = true;

  // Empties the list altogether. The refresh must then end on the list tab with no name, no school
  // tab, no editing and no message.
  house.Run("delete from PRIHLASKA where UFAK = '90010'");
  window->NastavActivePage(window->TSInfo);
  window->MObnova.Click();
  CHECK(window->UNotes.ActivePage() == &window->TSVyber);
  CHECK_FALSE(window->TSSkola.TabVisible());
  CHECK_FALSE(window->MStEdit.Enabled());
  CHECK(window->LidCJmeno.Text() == "");
  CHECK(window.Said.Take() == "");
}

TEST_CASE("applicant window: a closed file and a role without the right are not edited, also after another edit") {
  TestHouse house(kApplications);
  ApplicantWindow window;
  LocateApplication(803);
  CHECK_FALSE(window->MStEdit.Enabled());
  // The window still holds 802 as open, so the refusal has to come from reading the record again
  // when editing starts.
  house.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 802");  // by a colleague, since the list was read
  window.Edit(802);
  CHECK_FALSE(window->Editing());
  CHECK(window.Said.Take() != "");
  LocateApplication(801);
  house.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 801");
  // The same for a command that works without edit mode: the stored state counts, not the one on
  // screen.
  window->MTisk1PoPrijStud.Click();
  CHECK(window.Said.Take() == "Příkaz nelze provést, spis přihlášky mezitím někdo uzavřel nebo předal.");
  house.Run("update PRIHLASKA set USPIS = 'O' where UIDENT = 801");
  window->MObnova.Click();

  // With this value an existing application can be edited but a new one cannot be started. The
  // last check of this block sees to it that leaving edit mode does not enable MStNovy by mistake.
  CurrentRights.URec[tbNUCHA] = 3;
  SetUpWindow();
  window.Edit(801);
  REQUIRE(window->Editing());
  CHECK_FALSE(window->MObnova.Enabled());
  // Close() returns false while an edit is open, so typed values are not lost with the window.
  CHECK_FALSE(window->Close());
  Press("Esc");
  CHECK_FALSE(window->Editing());
  CHECK(window->MObnova.Enabled());
  CHECK_FALSE(window->MStNovy.Enabled());

  for (const bool writes : { true, false }) {
    CurrentRights.URec.fill(writes ? 15 : 1);
    // The controls are set from the rights here, so it has to run again after each change of them.
    // MPoplatkyPR stays enabled in both rounds, while the listed commands follow the right to
    // write.
    SetUpWindow();
    window->NastavActivePage(window->TSInfo);
    LocateApplication(801);
    CHECK(window->MPoplatkyPR.Enabled());
    for (const TMenuItem* command :
         { &window->MDoplnChybejiciPoplPR, &window->MDoplnPoplNostri, &window->mniZkontrolovatDS, &window->MTiskRozh,
           &window->MTiskPozv, &window->MHromTiskPrihlProt })
      CHECK_MESSAGE(command->Enabled() == writes, command->Name);
    CHECK(window->TPristupPPR.Enabled() == writes);  // it sends the applicant a mail
  }
}

TEST_CASE(
    "applicant window: when a colleague closes the file and it leaves the list, the command does not reach the next") {
  TestHouse house(kApplications + "; delete from POPLATKY");
  ApplicantWindow window({ "Ano" });
  // With this filter a closed file drops out of the list as soon as the list is read again, and
  // the next application takes its place as the current row.
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = { "USPIS = \"O\"" };
  CurrentFilters[tbNUCHA].Zmeneno = true;
  RefreshApplicantSelection({ .Application = 802 });
  house.Run("update PRIHLASKA set USPIS = 'U' where UIDENT = 802");
  // The handler is called directly with the control as its sender, while the window still shows
  // 802 as open.
  window->TUPlatba.OnClick(&window->TUPlatba);  // "Zaplaceno"
  CHECK(window.Said.Take() == "Příkaz nelze provést, spis přihlášky mezitím někdo uzavřel nebo předal.");
  // Counts over the whole table, so a payment marked on the next applicant would be found as well
  // as one on 802.
  CHECK(house.Value("select count(*) from PRIHLASKA where UPLATBA = 'A'") == "0");
}

TEST_CASE(
    "applicant window: who was searched for by her name and leaves the list is not followed unnamed by the next one") {
  const QString malas = "UPRIJMENI = \"Malá\"", role = "UPRIJMENI < \"N\"";
  const std::pair<QString, const char*> cases[] = {
    { malas, "Uložený záznam už není v seznamu. Zkontrolujte, kdo je zobrazen." },
    { "UPLATBA = \"N\"", "" }  // whoever works through a list goes to the next one
  };
  for (const auto& [selected, said] : cases) {
    CAPTURE(selected.toStdString());
    // Two persons now share the surname, so when one is renamed the other moves up into her place
    // under the same name.
    TestHouse house(kApplications + "; update OSOBA set OPRIJMENI = 'Malá' where OIDENT in (811, 812)");
    ApplicantWindow window;
    // Sets the role's filter for this round and puts the former one back at its end, so the second
    // round and later cases start from the same rights.
    const QScopedValueRollback seen(CurrentRights.UFiltr[tbNUCHA], role);
    CurrentFilters[tbNUCHA].AktualniSQLFiltr = { malas };
    CurrentFilters[tbNUCHA].Zmeneno = true;
    RefreshApplicantSelection();
    // The list filter is the same in both rounds; only this text differs. With the surname in it
    // the user searched for one person and is warned, with UPLATBA he is working through a list
    // and is not.
    QuickSelectionWhere = "(" + role + ")\n and " + selected;
    const QString person = window->Listed("UOIDENT");
    // "Nová" is neither "Malá" nor below "N", so the renamed person fails the search as well as
    // the role's filter.
    house.Run("update OSOBA set OPRIJMENI = 'Nová' where OIDENT = " + person);
    RefreshListedPerson(person);
    // Makes sure the trap is set: the same surname is on screen, but it belongs to somebody else.
    REQUIRE(window->Listed("UPRIJMENI") == "Malá");
    REQUIRE(window->Listed("UOIDENT") != person);
    const InWindow mail("FEmail", [](TForm&) {});
    // The command is given twice. The warning may come with the first one only, and the mail
    // window opens both times.
    for (const char* now : { said, "" }) {
      window->MUchEmail.Click();
      CHECK(window.Said.Take() == now);
    }
    CHECK(mail.Shown == 2);
  }
}

TEST_CASE("applicant window: a command that a colleague's change hides is not carried out") {
  TestHouse house(kApplications + "; update PRIHLASKA set UVPR = '71', UPRIJAT = 'A'");
  const QScopedValueRollback flags(FeatureFlags);
  // Set before the window is built and taken back by the rollback above. The command must be
  // visible at first, or the case would prove nothing.
  FeatureFlags.prepend("17660-0=A");
  ApplicantWindow window;
  LocateApplication(801);
  window->NastavActivePage(window->TSInfo);
  REQUIRE(window->TUIdImat.Visible());
  // The file stays open this time; what changes are the values that made the command visible.
  // Hence the message speaks of a changed record and not of a closed file.
  house.Run("update PRIHLASKA set UVPR = '20', UPRIJAT = 'N' where UIDENT = 801");
  const InWindow terms("FImatrikulace", [](TForm&) {});
  window->TUIdImat.OnClick(&window->TUIdImat);  // "Termín imatrikulace..."
  CHECK(terms.Shown == 0);
  CHECK(window.Said.Take() == "Příkaz nelze provést, záznam mezitím změnil jiný uživatel.");
}

TEST_CASE("windows beside the list: they write nothing once a colleague has closed the file") {
  // Open names the control of the main window that leads to the dialog, Begin the button that
  // starts an edit there, Field and Typed what is filled in, Save the button that would write. An
  // empty Begin means that Save acts at once, as a removal does. Typed without a Field goes into
  // the grid of marks.
  const struct {
    const char *Open, *Window, *Begin, *Field, *Typed, *Save;
  } cases[] = { { "TZnamkySS", "FZnamkySS", "BNovy", "", "Fyzika", "BNovy" },
                { "TZnamkySS", "FZnamkySS", "", "", "", "BZrus" },
                { "TTestyJM", "FTestyJM", "bOprava", "EditTBODY", "95", "bOK" },
                { "TTestyJM", "FTestyJM", "", "", "", "BZrusit" },
                { "TTestyZobraz", "FUTest", "bOprava", "T01", "1", "Bok" },
                { "TCV", "FSNotes", "bZmena", "mSNotes", "Životopis", "BtnOK" },
                { "TCV", "FSNotes", "", "", "", "bZmena" },
                { "TSmlouva", "FSmlouvyVyber", "", "", "", "bOdebrat" },
                { "MNeZasil", "FNeZasil", "bOprava", "EditTEXT", "Balík", "bUlozit" },
                { "MNeZasil", "FNeZasil", "", "", "", "bZrusit" },
                { "MNeZasil", "FNeZasil", "", "", "", "bVyzvednuta" } };
  for (const auto& expected : cases) {
    CAPTURE(std::string(expected.Window) + ' ' + expected.Save);
    // Puts one known value into each table that the dialogs write to, so that an added, changed or
    // removed row alters the text made by stored(). The sheet in NUCHTEST belongs to the
    // application through the number 27100001, which both carry.
    TestHouse house(kApplications + R"(;
      delete from NUCHA_ZNAMKY; delete from NUCHA_TESTY; delete from NUCHTEST; delete from SULOZ; delete from STUDIUM2SMLOUVA;
      update PRIHLASKA set UREZTXT2 = '27100001';
      insert into NUCHA_ZNAMKY (ZNIDENT, ZNSKR, ZNRADEK, ZNNAZEV) values (801, '2027', 1, 'Chemie');
      insert into NUCHA_TESTY (TIDENT, TSKR, TTEST, TBODY) select 801, '2027', min(KOD), '5' from TESTTYP;
      insert into NUCHTEST (CTESTU, T01) values ('27100001', '3');
      insert into STUDIUM2SMLOUVA (UIDENT, SMLKOD) values (801, 'S1');
      insert into SULOZ (UIDENT, DULOZ, TEXT) values (801, date '2026-12-01', 'Dopis'))");
    // UZIVOTOPIS adds a row only when filled, so it is absent from the expected text. TEXT is
    // joined with VYZVEDL so that a change of either shows.
    const auto stored = [&] {
      return house
          .Rows(R"(
        select ZNNAZEV from NUCHA_ZNAMKY union all select TBODY from NUCHA_TESTY union all select T01 from NUCHTEST
        union all select SMLKOD from STUDIUM2SMLOUVA union all select TEXT || VYZVEDL from SULOZ
        union all select UZIVOTOPIS from PRIHLASKA where UZIVOTOPIS is not null)")
          .join(' ');
    };
    ApplicantWindow window({ "Ano" });
    CurrentRights.akUchSpec = true;
    LocateApplication(801);
    std::string said;
    const auto work = [&](TForm& form) {
      if (*expected.Begin) Click(form, expected.Begin);
      if (*expected.Field)
        Fill(form, expected.Field, expected.Typed);
      else if (*expected.Typed)
        (*Named<TDBGrid>(form, "GZnamky").Data())["ZNNAZEV"].Set(expected.Typed);
      // The file is closed after the edit has begun and before it is saved. Done earlier, the
      // refusal could come from Begin, and the check at saving would go untested.
      house.Run("update PRIHLASKA set USPIS = 'U' where UIDENT = 801");
      // Throws away what was said while the dialog opened, so that the refusal found below belongs
      // to Save.
      window.Said.Take();
      // The refusal may come as an error or as an ordinary message, so both are gathered into one
      // text.
      said = ErrorsShown([&] { Click(form, expected.Save); });
      said += window.Said.Take();
    };
    const InWindow dialog(expected.Window, work);
    TComponent* command = window->FindComponent(expected.Open);
    auto* item = dynamic_cast<TMenuItem*>(command);
    // The opening control is either a menu item or a button-like control, and these are set off in
    // different ways.
    item ? item->Click() : static_cast<TControl*>(command)->OnClick(command);
    // A notes window still visible after the command returned has not been worked by the dialog
    // script, so the same steps are run on it here and it is closed by hand.
    if (TForm* notes = FindForm("FSNotes"); notes && notes->Visible()) {
      work(*notes);
      notes->Close();
    }
    CHECK(said.find("Přihláška je uzamčena pro úpravy.") != std::string::npos);
    CHECK(stored() == "Chemie 5 3 S1 Dopis");
  }
}

TEST_CASE("applicant window: fields follow what is typed, and nothing of it stays after Návrat") {
  TestHouse house(kApplications +
                  "; delete from PSC; insert into PSC (KOD, NAZEV, KROK) values ('60200', 'Brno', '3702')");
  ApplicantWindow window({ "Ano" });
  // The expected values below that are not typed here, such as USTATF and the date
  // UDZASTAVENEPRIJRIZ, have to be filled in by the window itself.
  window.Edit(801, { { "USTATP2", "203" }, { "UZASTAVENEPRIJRIZ", "A" }, { "UPSCF", "60200" } });
  Dataset& row = window->QUcha1;
  // The space is dropped on entry, and the bare code 60200 finds the single row of PSC, whose KROK
  // gives the district 3702.
  row["UPSCP2"].Set("602 00");
  CHECK(row["UPSCP2"].Text() == "60200");
  CHECK(row["UKROKP2"].Text() == "3702");
  CHECK(row["USTATF"].Text() == "203");
  CHECK(row["UDZASTAVENEPRIJRIZ"].Text() == "21.12.2026");
  CHECK(row["UZK3UZN"].Text() == "N");
  // P is refused with a message and the field ends up as X.
  row["UVPRPREZKUM"].Set("P");
  CHECK(row["UVPRPREZKUM"].Text() == "X");
  CHECK(window.Said.Take().find("lze nastavit pouze stavy") != std::string::npos);
  window->BUchaCancel.Click();
  CHECK_FALSE(window->Editing());
  CHECK(row["UPSCP2"].IsNull());
}

TEST_CASE("applicant window: averages from a school report meet their years where the tick above them is locked") {
  // Only 802 gets this value, which locks the tick; 801 serves as the comparison.
  TestHouse house(kApplications + "; update PRIHLASKA set UABSSS_ZAHRDOKLAD = '25' where UIDENT = 802");
  ApplicantWindow window({ "Ano" });
  for (const int application : { 801, 802 }) {
    CAPTURE(application);
    window->UNotes.SelectPage(window->TSAbsVS);
    window.Edit(application);
    // Eleven presses must lead to the same field for both applications, so the locked tick may not
    // change the way through the tab.
    for (int tab = 1; tab <= 11; ++tab) Press("Tab");
    CHECK(window->ActiveControl == &window->EditUPrS[1]);
    const bool proved = window->chbUVzdelani.Checked();
    ClickOn(window->chbUVzdelani);
    // For 801 the click changes the tick, for 802 it does not: both sides are then false, and the
    // check holds.
    CHECK((window->chbUVzdelani.Checked() != proved) == (application == 801));
    window->BUchaCancel.Click();
  }
}
