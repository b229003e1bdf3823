// The chooser, the definition dialog, the item editor and the run window, as an officer goes through them.
#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_dialog.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "domain/reports/layout_lines.h"
#include "domain/reports/layout_text.h"
#include "domain/reports/report_chooser.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/tree_view.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"
#include "window_scripts.h"

// Each lambda is stored under a window's name and runs when that window opens modally, so the
// scripts must be set before PrintAgendaReports is called. The windows nest: the chooser opens the
// definition, and the definition opens the item editor. The strings wanted and stored carry state
// between them and are declared before user, so they outlive the scripts that refer to them.
TEST_CASE("report windows: a new report is composed, saved, run and deleted") {
  TestHouse house("delete from SESTAVA where VSELE = 'SZ'");
  LoadCodeListMetadata("TSTUDENT");
  QTemporaryDir folder;
  ShownMessages said({ "Ano" });
  QString wanted, stored;
  WindowScripts user;
  user.SavesAs(folder.filePath("x.csv"));
  user["FTiskCo"] = [&](Window editor) {
    auto& tree = editor.Get<TTreeView>("tvFiltr");
    // The definition script sets wanted before it opens this editor, so one script picks ID studia
    // the first time and Semestr the second.
    tree.Select(tree.Find([&](TreeNode& node) { return node.Text() == wanted; }));
    editor.Get<TEdit>("ESirka").SetText("12");
    editor.Click("SBUlozPol");
    editor.Click("BNovaSpec");
    editor.Get<TRadioGroup>("RGSpec").SetItemIndex(3);
    editor.Get<TEdit>("EText").SetText("překlep");
    editor.Click("SBUlozSpec");
    editor.Click("BVpred");
    editor.Click("LBsestava");
    editor.Get<TEdit>("EText").SetText("t");  // a correction that is not confirmed by its own button
    editor.Click("BOK");
  };
  user["FTiskTed"] = [&](Window run) {
    run.Get<TRadioGroup>("RGForma").SetItemIndex(4);
    run.Click("BTisk");
    run.Form.Close();
  };
  user["FTiskDef"] = [&](Window definition) {
    // The chooser fills stored only after the first definition window has closed, so the second
    // opening just saves again. Loading and saving must then leave POPIS as it was, which the
    // chooser script compares.
    if (stored.isEmpty()) {
      definition.Get<TEdit>("ENazev").SetText("Moje");
      wanted = "ID studia";
      definition.Click("BTiskCo");
      definition.Get<TRadioGroup>("RGPruh").SetItemIndex(4);
      wanted = "Semestr";
      definition.Click("BTiskCo");
    }
    definition.Click("BUlozSest");
    definition.Form.Close();
  };
  user["FTisk"] = [&](Window chooser) {
    CHECK_FALSE(chooser.Get<TButton>("BTiskTed").Enabled());
    chooser.Click("BNovSest");
    stored = house.Value("select POPIS from SESTAVA where VSELE = 'SZ'");
    chooser.Click("BDefinovat");
    // The empty third field is DTTISKU: a report that is saved but not yet run has no time of
    // printing.
    CHECK(house.Rows("select NAZEV, RKDO, DTTISKU, POPIS from SESTAVA where VSELE = 'SZ'") ==
          QStringList{ "Moje|REFERENT||" + stored });
    chooser.Click("BTiskTed");
    // Each of the two chosen fields comes after a text column of its own. The row holds t and not
    // překlep, which proves that BOK took over the unconfirmed correction.
    CHECK(LoadFile(folder.filePath("x.csv")).startsWith("T__1;SIDENT;T__2;ZSEM;\r\nt;1;t;"));
    CHECK(house.Value("select DTTISKU from SESTAVA where VSELE = 'SZ'") == "2026-12-21 10:00:00");
    chooser.Click("BVymaz");
    chooser.Form.Close();
  };
  PrintAgendaReports({ .Agenda = tbSTUDZKOUS });
  CHECK(said.Take() == "Chcete sestavu Moje opravdu vymazat ?");
  CHECK(house.Value("select count(*) from SESTAVA where VSELE = 'SZ'") == "0");
}

// The layout is read back from the stored POPIS with ReadLayoutText, not through a second window.
// CurrentFilters is global, so the guard puts back the copy taken before the test changed it.
TEST_CASE("report windows: what the user puts into a group is still there when the report is opened again") {
  TestHouse house("delete from SESTAVA");
  const auto restore = qScopeGuard([before = CurrentFilters] { CurrentFilters = before; });
  // The line has fixed columns: the name fills the first 40 characters, the next 14 hold 5, and
  // SOBOR begins at offset 54.
  const QString line = QString("Obor").leftJustified(40) + QString("5").leftJustified(14) + "SOBOR";
  CurrentFilters[tbSTUD] = { .AktualniSQLTrideni = "SOBOR", .AktualniPolozkyTrideni = { line } };
  WindowScripts user;
  user["FTiskCo"] = [](Window editor) {
    editor.Get<TRadioGroup>("RGHPSpec").SetItemIndex(7);
    editor.Click("SBUlozSpec");
    editor.Click("BOK");
  };
  user["FTiskDef"] = [](Window definition) {
    // The radio index is the BandKind value itself, so the order of the buttons has to follow the
    // enum.
    definition.Get<TRadioGroup>("RGPruh").SetItemIndex(int(BandKind::Group));
    definition.Get<TRadioGroup>("RGHlavaPata").SetItemIndex(1);
    definition.Click("BTiskCo");
    definition.Click("BUlozSest");
    definition.Form.Close();
  };
  user["FTisk"] = [](Window chooser) {
    chooser.Click("BNovSest");
    chooser.Form.Close();
  };
  PrintAgendaReports();
  const ReportLayout stored = ReadLayoutText(house.Value("select POPIS from SESTAVA"));
  const auto group = std::ranges::find(stored.Bands, BandKind::Group, &TReportBand::Kind);
  // Without a group band the iterator is end() and must not be dereferenced, so the test stops
  // here.
  REQUIRE(group != stored.Bands.end());
  // Index 7 of RGHPSpec has to arrive as a sum row, the last line of the footer that index 1 of
  // RGHlavaPata selected.
  CHECK(GetLayoutItemType(group->FooterLines.last()) == itSumRow);
}

// The chooser opens the filter dialog twice, first to set sort 15 and then to add a filter. After
// the first the selection is still labelled rychlý výběr; after the second it is první ročník,
// while the sort set earlier remains.
TEST_CASE("report windows: another sort for a report is no other selection of records; another filter is") {
  TestHouse house;
  LoadCurrentFilters();
  RefreshAllFilterStates();
  const auto restore = qScopeGuard([] { QuickSelectionWhere.clear(); });
  QuickSelectionWhere = "SIDENT = 1";
  QStringList shown;
  WindowScripts user;
  user["FiltryNove"] = [&](Window window) {
    auto& dialog = dynamic_cast<TFiltryNove&>(window.Form);
    // The list gets its first entry only after this dialog has closed, so an empty one means the
    // first of the two openings.
    if (shown.isEmpty()) {
      dialog.NastavDefinovaneTrideni(15);
    } else {
      PutDialogItem({ .typ = "F", .cislo = "1", .SQLDotaz = "SROC = 1", .aktivni = true, .Nadpis = "první ročník" });
      MarkFilterChanged();
    }
    window.Click("bNastavFiltryTrideni");
    window.Form.Close();
  };
  user["FTisk"] = [&](Window chooser) {
    for (int times = 0; times < 2; ++times) {
      chooser.Click("TFil3");
      shown << chooser.Get<TLabel>("LFiltr").Text() + ", " + chooser.Get<TLabel>("LTrideni").Text();
    }
    QuickSelectionWhere = "SIDENT = 1";
    chooser.Click("BZobrazFT");
    chooser.Form.Close();
  };
  user["FZobrazFiltr"] = [](Window inForce) {
    CHECK(inForce.Get<TLabel>("LFiltr1").Text() == "rychlý výběr");
    inForce.Form.Close();
  };
  PrintAgendaReports();
  CHECK(shown.join("; ") == "rychlý výběr, Obor,Ročník,Příjmení,Jméno; první ročník, Obor,Ročník,Příjmení,Jméno");
  CHECK(QuickSelectionWhere == "SIDENT = 1");
}

// FTisk has no script here, and WindowScripts looks windows up with at(), which throws for an
// unknown name. A chooser that opened in spite of the preset ReportId would therefore fail the
// test.
TEST_CASE("report windows: a preset report runs at once, and its preview waits for every page") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said;
  WindowScripts user;
  int presses = 0;
  user["FTiskTed"] = [&](Window run) {
    run.Get<TCheckBox>("ChBPgDetail").SetChecked(true);
    run.Get<TEdit>("EStrOd").SetText("x");
    run.Get<TEdit>("EStrDo").SetText("3");
    TTimer hand("hand", nullptr);
    hand.OnTimer = [&](TComponent*) {
      // The increment stands last, so a press counts only when the preview is visible and the
      // pointer is back to normal. A timer does the pressing because the script itself is held in
      // the click on BTisk below while the pages are shown.
      if (run.Get<TScrollBox>("SBUkazka").Visible() && ScreenPointer() == Pointer::Default && ++presses)
        run.Click("BTisk");
    };
    hand.SetInterval(1);
    hand.SetEnabled(true);
    run.Click("BTisk");
    run.Form.Close();
  };
  CHECK(PrintAgendaReports({ .ReportId = 1 }) == "");
  // The click that starts the run is not counted; all three presses are the timer's.
  CHECK(presses == 3);
  // Counting a column skips nulls, so 0 means that the preview gave no report a time of printing,
  // unlike the run to a file in the first test.
  CHECK(house.Value("select count(DTTISKU) from SESTAVA") == "0");

  CurrentRights.URec[tbSTUD] = 0;
  PrintAgendaReports({ .ReportId = 1 });
  CHECK(said.Take() == "Nemáte právo číst: Studenti");
}

TEST_CASE("report windows: reports of the system and of others stay; one can be chosen for the parameters") {
  TestHouse house("insert into SESTAVA (NAZEV, VSELE, RKDO) values ('A cizí', 'STUD', 'JINY')");
  ShownMessages said({ "Ano" });
  WindowScripts user;
  user["FTiskDef"] = [&](Window definition) {
    CHECK_FALSE(definition.Get<TButton>("BUlozSest").Enabled());
    CHECK_FALSE(definition.Get<TButton>("BUlozJako").Enabled());
    // BUlozJako is disabled under the old name, and Click checks that its button is enabled, so it
    // is the new name that makes the copy possible.
    definition.Get<TEdit>("ENazev").SetText("Kopie");
    definition.Click("BUlozJako");
    definition.Form.Close();
  };
  user["FTisk"] = [&](Window chooser) {
    chooser.Click("BVymaz");
    chooser.Get<TRadioButton>("rbVse").SetChecked(true);
    chooser.Click("BVyber");
    chooser.Click("BVymaz");
    chooser.Click("BDefinovat");
    chooser.Form.Close();
  };
  PrintAgendaReports();
  CHECK(said.Take() == "Sestavu nemůžete vymazat!\nSestavu nemůžete vymazat!");
  // Rows with an empty RKDO are left out by the condition. The foreign report keeps its name and
  // RKDO, and the copy is stored under REFERENT.
  CHECK(house.Rows("select NAZEV, RKDO from SESTAVA where RKDO is not null order by 1") ==
        QStringList{ "A cizí|JINY", "Kopie|REFERENT" });

  user["FTisk"] = [&](Window chooser) { chooser.Click("BZvolit"); };
  // Report 1 is not defined for the HIST agenda, so the message appears, yet the chooser still
  // opens and BZvolit makes report 3 the return value.
  CHECK(PrintAgendaReports({ .ReportId = 1, .Key = kChooseForParameters, .Agenda = tbHIST }) == "3");
  CHECK(said.Take() == "Neexistuje předpis sestavy ID 1 pro tabulku Průběh studia");
}
