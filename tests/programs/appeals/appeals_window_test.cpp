/*
 * The appeals window is run over a TestHouse database and judged by what its list, tabs and
 * commands show and by what is stored. Each case prepares the records first and opens the window
 * afterwards, since the window reads them as it opens. Changes made behind its back with house.Run
 * play the part of colleagues, and messages are collected in Said or through ErrorsShown. Filters,
 * rights and the current agenda are globals that the window shares with the cases.
 */
#include "programs/appeals/running_appeals_window.h"

#include <doctest/doctest.h>

#include "domain/documents/output/external_generator.h"
#include "domain/documents/window/documents_window.h"
#include "domain/filters/quick_selection.h"
#include "domain/reports/window_scripts.h"
#include "domain/requests/incoming_documents.h"
#include "domain/validation/checked_item.h"
#include "failing_statement.h"
#include "programs/appeals/appeal_tabs.h"
#include "programs/appeals/command_rules.h"
#include "programs/other_role.h"
#include "programs/start/login_window.h"
#include "shell/list_walk.h"
#include "user_hand.h"
#include "window_hand.h"

// Takes the first column, whatever key the agenda has. Sorting makes the result independent of the
// list's order, and a record listed twice would show twice.
static std::string Listed() {
  QStringList keys = ListFieldValues(FOdvolani->QOdvVyber, FOdvolani->QOdvVyber.Fields().front()->Name);
  keys.sort();
  return keys.join(' ').toStdString();
}

// Tabs in the order of their pages, without the hidden ones.
static std::string ShownTabs() {
  QStringList tabs;
  for (const TTabSheet* tab : FOdvolani->ONotes.Pages()) {
    if (tab->TabVisible()) tabs << tab->Text();
  }
  return tabs.join(", ").toStdString();
}

TEST_CASE("appeals window: it lists what was handed over to the rectorate, archived applications too, once each") {
  TestHouse house(kAtRectorate);
  AppealsWindow window;
  CHECK(Listed() == "801 802 803 804 805 806");
  window->LocateRecord("806");
  CHECK(window->QOdv1["UIDENT"].Text() == "806");
  CHECK(window->DBTextCJmeno.Text() == "Adam Petr");
  CHECK(window->LidFST.Text().contains("obor: BINF"));
  window->LocateRecord("804");
  CHECK(window->QOdvVyber["UPMTYPOSOBYAN"].Text() == "A");
  CHECK(window->QOdvVyber["SUMODVOLANINAFAK"].Text() == "2");
  CHECK(window->QOdvVyber["SUMODVOLANINAVQ"].Text() == "3");

  // Both conditions must hold together: the filter picks 801 and 804, the rights of the role leave
  // 801. Each contains an "or", so each has to be bracketed when they are joined, or "and" would
  // bind first and let other applications in.
  CurrentRights.UFiltr[tbODVONUCHA] = "UFAK = '90010' or UFAK = '90030'";  // of the role
  CurrentFilters[tbODVONUCHA].AktualniSQLFiltr = QStringList{ "UIDENT = 801 or UIDENT = 804" };
  // Marks the filter as changed for the refresh that follows.
  CurrentFilters[tbODVONUCHA].Zmeneno = true;
  window->RefreshList();
  CHECK(Listed() == "801");
  CHECK(window.Said.Take() == "");
}

TEST_CASE(
    "appeals window: after an edit the list shows whom bulk work takes, whatever the quick selection did meanwhile") {
  TestHouse house(kAtRectorate);
  // Two opposite orders. In the first round the quick selection already narrows the list and is
  // cancelled during the edit; in the second it is only filled in and becomes the main filter
  // during the edit.
  for (const bool asFilter : { false, true }) {
    AppealsWindow window;
    window->MRychlyFiltr.Click();
    TFiltryNoveRVyber& quick = *FiltryNoveRVyber;
    quick.ChooseItem("UIDENT");
    quick.edPolozkaShoda.SetText("802");
    if (!asFilter) quick.BtnOK.Click();
    CHECK(Listed() == (asFilter ? "801 802 803 804 805 806" : "802"));
    window->LocateRecord("802");
    window->MStEdit.Click();
    REQUIRE(window->Editing());
    (asFilter ? quick.bNastavHlavni : quick.bZrusVyber).Click();
    // Lets the window deal with what the click has left waiting before the edit is cancelled.
    ProcessMessages();
    window->BUchaCancel.Click();
    // The reverse of the list before the edit: the change made meanwhile counts once the edit
    // ends, and the cursor stays on 802.
    CHECK(Listed() == (asFilter ? "802" : "801 802 803 804 805 806"));
    CHECK(window->CurrentKey() == "802");
    quick.Close();
  }
}

TEST_CASE(
    "appeals window: after a refusal that leads to the other page, the next decision is typed where the pile is") {
  TestHouse house(kAtRectorate);
  AppealsWindow window;
  window->ONotes.SelectPage(window->TSioduvod);
  // The second round matters: cancelling 801 on the other page must not make the edit of 802 start
  // there.
  for (const char* application : { "801", "802" }) {
    window->LocateRecord(application);
    window->MStEdit.Click();
    REQUIRE(window->Editing());
    CHECK(window->ONotes.ActivePage() == &window->TSioduvod);
    CHECK(window->ActiveControl == &window->dbeUPDVYSLEDEK);
    // Moves the focus as a refused save would, which also turns the page.
    LeadTo(window->dbeUPREFERENT);
    CHECK(window->ONotes.ActivePage() == &window->TSzakladni);
    window->BUchaCancel.Click();
  }
  window->MStEdit.Click();
  // Now the roles are swapped: the page is picked by hand and the move to the field of the
  // decision comes from the program.
  window->ONotes.SelectPage(window->TSzakladni);
  LeadTo(window->dbeUPDVYSLEDEK);
  window->BUchaCancel.Click();
  for (const char* digit : { "Ctrl+1", "Ctrl+2" }) Press(digit);  // he names the page himself, as on each sheet
  KeyStroke released{ .Code = keyCtrl };
  // The release of Ctrl is passed straight to the handler, after both digits, as when the key is
  // held down across them.
  window->OnKeyUp(nullptr, released);
  window->LocateRecord("801");
  window->MStEdit.Click();
  CHECK(window->ActiveControl == &window->dbeUPDVYSLEDEK);
  window->BUchaCancel.Click();
}

TEST_CASE("appeals window: what is written beside an appeal is also written of an archived application") {
  TestHouse house(kAtRectorate + R"(
    ; delete from SULOZ; insert into SULOZ (UIDENT, DULOZ) select 806, date '2026-12-01' from DUAL
      union all select 801, date '2026-12-01' from DUAL)");
  // Both an archived and a current application have a row, so that a mark on the wrong one is
  // seen.
  AppealsWindow window(3, 2, { "Ano" });
  window->LocateRecord("806");
  const InWindow mail("FNeZasil", [](TForm& form) { Click(form, "bVyzvednuta"); });
  window->MNeZasil.Click();
  // The sum tells which rows were marked: 806 means only the archived one, 801 the wrong one, and
  // 1607 both.
  CHECK(house.Value("select sum(UIDENT) from SULOZ where VYZVEDL = 'T'") == "806");
}

TEST_CASE("appeals window: the level of the role and the state of the appeal say what is shown and may be done") {
  // Two different columns each send an appeal back, and both must lock it.
  TestHouse house(kAtRectorate +
                  "; update UPREZKUM set UPVRACENONAFAK = 'A' where UPUIDENT = 806"
                  "; update UPREZKUM set UPVRACENONAFAKST = 'A' where UPUIDENT = 804");
  // Level, visible tabs, and whether editing is allowed. Level 1 may edit although it sees no more
  // tabs than level 0; printing needs level 2.
  const std::tuple<int, const char*, bool> levels[] = {
    { 0, "Výběr, Základní informace", false },
    { 1, "Výběr, Základní informace", true },
    { 2, "Výběr, Základní informace, Rozhodnutí, Příchozí dokumenty, Odchozí dokumenty, E-maily", true },
  };
  for (const auto& [level, tabs, edits] : levels) {
    CAPTURE(level);
    AppealsWindow window(level);
    window->LocateRecord("801");
    CHECK(ShownTabs() == tabs);
    CHECK(window->MStEdit.Enabled() == edits);
    CHECK(window->TStEdit.Enabled() == edits);
    CHECK(window->MZpracovaniOdvolani.Enabled() == edits);
    CHECK(window->mniHromadnaVerifikaceDS.Enabled() == edits);
    CHECK(window->MHromVlozSouhlasU.Enabled() == edits);
    CHECK(window->MTisky1.Enabled() == (level > 1));
    for (const char* locked : { "803", "804", "806" }) {  // a closed file, and two that went back to the faculty
      window->LocateRecord(locked);
      CHECK_FALSE(window->MStEdit.Enabled());
    }
  }
}

TEST_CASE("appeals window: an empty list has only its tab, and a role for students' appeals lists studies") {
  // The list takes in archived applications too, so AUCHA has to be emptied as well.
  TestHouse house(kAtRectorate + "; update PRIHLASKA set UPREZKUMPREDAN = 'N'; delete from AUCHA");
  {
    AppealsWindow window;
    CHECK(ShownTabs() == "Výběr");
    CHECK_FALSE(window->btnMultiEdit.Enabled());
    // On an empty list the command must answer with a message instead of working with a record
    // that is not there.
    window->MStOsoba.Click();
    CHECK(window.Said.Take() == "Není co ...");
  }
  AppealsWindow window(3, 1);
  CHECK(ShownTabs() == "Výběr");
  // The expected number comes from the table itself, so it holds whatever studies the data
  // contain.
  CHECK(house.Value("select count(*) from STUD where SFAK = '90010'") == QString::number(window->QOdvVyber.Count()));
  CHECK(window->QOdv1["SIDENT"].Text() == window->CurrentKey());
  CHECK_FALSE(window->MStEdit.Enabled());
  CHECK_FALSE(window->MNeZasil.Visible());
  CHECK(window->QOdvVyber.FindField("SSTREDJMENO") != nullptr);  // for the check of data boxes
  WindowScripts user;
  QString reports;
  // Notes which report is offered and closes the chooser without printing.
  user["FTisk"] = [&](Window chooser) {
    reports = chooser.Get<TComboBox>("CBSestava").Text();
    chooser.Form.Close();
  };
  window->MTisk1U.Click();
  CHECK(reports == "Studenti");  // an applicant's would print the person whose application has the study's number
  // The walk does nothing to the rows. It shows that every study can be reached by its key, as
  // bulk work needs.
  CHECK(WalkList(window->QOdvVyber, { .Key = "SIDENT" }, [](Dataset&) {}).Done == window->QOdvVyber.Count());
  CHECK(window.Said.Take() == "");
}

TEST_CASE(
    "appeals window: e-mails of the application and of its applicant, cancelled ones too, but of no other application") {
  TestHouse house(kAtRectorate + R"(
    ; update PRIHLASKA set UWEBID = 71 where UIDENT = 801; update PRIHLASKA set UWEBID = 72 where UIDENT = 805
    ; delete from JOB_MAIL; delete from JOB_MAIL_TEXT
    ; insert into JOB_MAIL_TEXT (MAIL, SUBJECT) select 1, 'x' from DUAL
    ; insert into JOB_MAIL (MAIL_ID, MAIL, KOMU_UIDENT, KOMU_UWEBID, KOMU_OIDENT, KDOJEKDO, DTPOSLANO)
      select ID, 1, U, W, O, K, D from (
        select 1 ID, 801 U, null W, 811 O, null K, date '2026-12-01' D from DUAL union all
        select 2, null, 71, 811, null, date '2026-12-01' from DUAL union all
        select 3, null, null, 811, null, date '2026-12-01' from DUAL union all
        select 4, null, null, 811, null, date '2025-01-01' from DUAL union all
        select 5, null, 72, 811, null, date '2026-12-01' from DUAL union all
        select 6, null, 99, 811, null, date '2026-12-01' from DUAL union all
        select 7, 805, null, 811, null, date '2026-12-01' from DUAL union all
        select 8, 801, null, 811, 'U', date '2026-12-01' from DUAL)
    ; update JOB_MAIL set POSLANO = '4' where MAIL_ID = 1)");
  AppealsWindow window;
  window->LocateRecord("801");
  window->NastavActivePage(window->tsEmaily);
  // Mail 1 names the application, 2 its web number 71, and 3 only the person. Left out are 4, the
  // person's mail from a much earlier date, 5 to 7, which belong to other web numbers or to 805,
  // and 8, which has KDOJEKDO set. Mail 1 is listed although its POSLANO is 4.
  CHECK(ListFieldValues(window->QEmaily, "MAIL_ID").join(' ') == "3 2 1");
  window->LocateRecord("802");
  CHECK(window->QEmaily.Empty());
}

TEST_CASE("appeals window: another role brings the other agenda, with its list, columns and tabs, and back") {
  TestHouse house(kAtRectorate + R"(
    ; insert into ROLE (RID, RNAZEV) select 61, 'Uchazeči' from DUAL union all select 62, 'Studenti' from DUAL
    ; insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA) select 61, 'AKODVOLANI', '2' from DUAL
      union all select 61, 'AKUCHPREZK', '2' from DUAL union all select 62, 'AKODVOLANI', '1' from DUAL
    ; insert into XX (IDXX, XOIDENT, XROLE, XFAKULTA, XREF, XUSTAV, XNAZEV)
      select RID, 2, RID, '90000', '---', '---', RNAZEV from ROLE where RID > 60)");
  AppealsWindow window;
  REQUIRE(TFLogin::The().LoadUserAndInstallation());
  REQUIRE(TFLogin::The().LoadRoles());
  // The number is the position in the offered roles, where "Studenti" comes before "Uchazeči",
  // though its RID is higher.
  const auto change = [&](int role) { TakeOtherRole(window->MRole, role); };
  // Looks two levels deep, in the items of each group, and knows the type by its Hint, not by its
  // caption.
  const auto dispatchesDecisions = [&] {
    const auto ofDecisions = [](const TMenuItem* type) { return type->Hint == "ROZHOD"; };
    return std::ranges::any_of(window->MDoruceni.Items(), [&](const TMenuItem* group) {
      return std::ranges::any_of(group->Items(), ofDecisions);
    });
  };
  CHECK(dispatchesDecisions());
  // The role is changed from a page that the other agenda does not have.
  window->NastavActivePage(window->TSzakladni);
  CHECK(ErrorsShown([&] { change(0); }) == "");  // "Studenti"
  CHECK_FALSE(dispatchesDecisions());
  CHECK(window->Caption().endsWith("role: Studenti"));
  CHECK(ShownTabs() == "Výběr");
  CHECK(window->GOdvVyber.FindColumn("SIDENT"));
  CHECK_FALSE(window->GOdvVyber.FindColumn("UIDENT"));
  CHECK(house.Value("select count(*) from STUD") == QString::number(window->QOdvVyber.Count()));
  change(1);
  CHECK(window->Caption().endsWith("role: Uchazeči"));
  CHECK(Listed() == "801 802 803 804 805 806");
  CHECK(window->TSioduvod.TabVisible());
  // Shared state must come back too, not only what the window shows.
  CHECK(CurrentAgendaTable == tbODVONUCHA);
  CHECK(dispatchesDecisions());
}

TEST_CASE("appeals window: whatever fails at a move, no tab goes on showing the former appeal") {
  TestHouse house(kAtRectorate);
  AppealsWindow window;
  bool reached = true;
  // Each round lets a later statement of the move fail, until the move needs fewer than that. If
  // it ran 12 statements, rounds 1 to 12 would fail and round 13 would end the loop.
  for (int number = 1; reached; ++number) {
    CAPTURE(number);
    window->LocateRecord("801");
    window->NastavActivePage(window->TSioduvod);
    ErrorsShown([&] {
      const FailingStatement failing(house, number);
      window->LocateRecord("804");
      // Skipped when the move throws, so reached keeps its true and the loop goes on.
      reached = failing.Reached();
    });
    // Nothing or the new appeal is acceptable, but not 801. The failing statement is gone by now,
    // so the check itself can read.
    CHECK((window->QUPrezkum.Empty() || window->QUPrezkum["UPUIDENT"].Text() == "804"));
    // Keeps the loop from running for ever if every round went on failing.
    REQUIRE(number < 60);
  }
}

TEST_CASE(
    "appeals window: the faculty counts the documents of an application anew when the rectorate has approved one") {
  // Only the type DSS is listed in FDOP2PRILOHY, so approving the document of 801 must ask for a
  // new count and approving the ZIV of 802 must not.
  TestHouse house(kAtRectorate + R"(; delete from FDOP2PRILOHY; delete from UPPRILOHA;
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'DSS', '1');
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS) values (1, 801, '2027', 'DSS', 'a', 'pdf');
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS) values (2, 802, '2027', 'ZIV', 'b', 'pdf'))");
  AppealsWindow window(3, 2, { "Ano" });
  window->NastavActivePage(window->tsPrilohy);
  for (const char* application : { "801", "802" }) {
    window->LocateRecord(application);
    window->FDokumenty->bSchval.Click();
  }
  CHECK(house.Rows("select UPODKLADYPREPOCITAT from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "A", "" });
  CHECK(house.Value("select count(*) from UPPRILOHA where UPSCHVALENO = 'A' and UPPID < 3") == "2");

  // Puts both back, so that the bulk command has to reach the same result by itself.
  house.Run("update UPPRILOHA set UPSCHVALENO = null; update PRIHLASKA set UPODKLADYPREPOCITAT = null");
  for (const char* type : { "DSS", "ZIV" }) {
    const InWindow choice("FOknoVyberHodnot", [type](TForm& form) {
      Fill(form, "eKod", type);
      Click(form, "bOK");
    });
    // The menu item is passed as the sender, as it would be on a real click.
    window->MHromPrilSchval.OnClick(&window->MHromPrilSchval);
  }
  CHECK(house.Rows("select UPODKLADYPREPOCITAT from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "A", "" });
  CHECK(house.Value("select count(*) from UPPRILOHA where UPSCHVALENO = 'A' and UPPID < 3") == "2");
}

TEST_CASE("appeals window: a decision is made of the appeal in the list, as colleagues have left it") {
  TestHouse house(kAtRectorate + "; update UPREZKUM set UPIRNENI = 'A' where UPUIDENT = 804");
  AppealsWindow window;
  const std::string refusal = "Nejedná se o odvolání, nelze tisknout rozhodnutí.";
  window->LocateRecord("801");
  // Opens the page for 801, then goes back to the list and moves to 804. The print must judge 804,
  // not the appeal the page was opened for.
  window->NastavActivePage(window->TSioduvod);
  window->ShowListTab();
  window->LocateRecord("804");
  window->MTisk1Rozh.Click();
  CHECK(window.Said.Take() == refusal);

  window->LocateRecord("801");
  window->NastavActivePage(window->TSioduvod);
  // Written past the window, which still holds the former state, so the print has to read the
  // record again.
  house.Run("update UPREZKUM set UPIRNENI = 'A' where UPUIDENT = 801");
  window->btnPDF.Click();
  CHECK(window.Said.Take() == refusal);
  // 801 is now both no appeal and changed by a colleague. The other message shows that the change
  // is checked first.
  house.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 801");
  window->btnPDF.Click();
  CHECK(window.Said.Take() == "Příkaz nelze provést, záznam mezitím změnil jiný uživatel.");

  window->LocateRecord("802");
  window->NastavActivePage(window->tsPisemnosti);
  // The button stays enabled from the former state, so the command itself must find out that the
  // file was closed.
  CHECK(window->FPisemnosti->btnNahratPis.Enabled());
  house.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 802");
  window->FPisemnosti->btnNahratPis.Click();
  CHECK(window.Said.Take() == "Příkaz nelze provést, záznam mezitím změnil jiný uživatel.");
}

TEST_CASE("appeals window: no command passes to another application when a colleague takes its own off the list") {
  // Every appeal is marked as none, so a print that slipped to a neighbour would say so in Said.
  // The empty Said at the end rules that out.
  TestHouse house(kAtRectorate + "; update UPREZKUM set UPIRNENI = 'A'");
  AppealsWindow window;
  // Nvl keeps applications with an empty USPIS, which a bare comparison with null would drop.
  CurrentFilters[tbODVONUCHA].AktualniSQLFiltr = QStringList{ "Nvl(USPIS, 'O') <> 'P'" };
  CurrentFilters[tbODVONUCHA].Zmeneno = true;
  window->RefreshList();
  window->LocateRecord("804");
  window->NastavActivePage(window->TSioduvod);
  // The filter no longer admits 804, so the next reading of the list will not find it.
  house.Run("update PRIHLASKA set USPIS = 'P' where UIDENT = 804");
  CHECK(ErrorsShown([&] { window->MTisk1Rozh.Click(); }) ==
        "Přihlášku mezitím změnil jiný uživatel, v seznamu už není.");
  CHECK(window.Said.Take() == "");
}
