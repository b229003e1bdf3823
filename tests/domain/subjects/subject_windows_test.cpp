/*
 * These tests work the subject, plan and practice windows the way a user would, with keys, clicks
 * and typed text, and then compare the database and the caller's lists. A script is registered in
 * WindowScripts under the name of a form and runs when that window opens, so it must be in place
 * before the call that opens it. Scripts can be replaced on the way, and one may open a window
 * that has its own. Where a save has to be whole, the same click is repeated while a later
 * statement fails each time, until it goes through.
 */
#include "domain/checks/plan_rows.h"
#include "domain/filters/filter_slots.h"
#include "domain/reports/window_scripts.h"
#include "domain/subjects/foreign_subject.h"
#include "domain/subjects/plan_blocks.h"
#include "domain/subjects/plan_checks_window.h"
#include "domain/subjects/practice_stages.h"
#include "domain/subjects/study_plan_viewer.h"
#include "domain/subjects/subject_picker.h"
#include "failing_statement.h"
#include "platform/ui/data_grid.h"
#include "platform/ui/list_view.h"
#include "shell/progress_window.h"
#include "shell/rights.h"
#include "user_hand.h"

// Reads the given columns row by row into one line. simplified() squeezes runs of blanks, so empty
// cells leave no trace in the text that is compared.
static QString Shown(DataGrid& grid, const QStringList& columns) {
  Dataset& rows = *grid.Data();
  QStringList texts;
  for (int row = 0; row < rows.Count(); ++row) {
    const Dataset::RowScope scope(rows, row);
    for (const QString& column : columns) texts << rows[column].Text();
  }
  return texts.join(' ').simplified();
}

// Sets the focus before typing, as the keys go to the control that has it. An empty text stands
// for pressing Del.
static void Enter(Window window, const Cells& texts) {
  for (const auto& [name, text] : texts.asKeyValueRange()) {
    window.Get<TEdit>(name).SetFocus();
    text.isEmpty() ? Press("Del") : Type(text);
  }
}

// Besides A to D and AB, which the picker should offer, there are three it should hide at first:
// OLD ended in 2020, N isn't taught, and OTHER belongs to faculty 90020.
static const QString kCatalogue = "delete from POVINN where POVINN not in ('A', 'B', 'C', 'D');" + Subjects("AB") +
                                  Subjects("OLD", { { "VPLATIDO", "2020" } }) +
                                  Subjects("N", { { "PVYUCOVAN", "N" } }) +
                                  Subjects("OTHER", { { "PFAKULTA", "90020" } });

TEST_CASE("subject picker: subjects are chosen and ordered by keys, and the caller's columns come back") {
  PlanHouse house(kCatalogue);
  WindowScripts windows;
  windows["PredmetyGrid"] = [&](Window picker) {
    auto& grid = picker.Get<DataGrid>("GPredmety");
    CHECK(Shown(grid, { "POVINN" }) == "A AB B C D");
    grid.Data()->First();
    Press("Space");  // A joins the longer AB
    // A was marked after AB, so it stands second in the list of chosen subjects; Ctrl+Up moves it
    // to the front.
    picker.Get<TControl>("LBVybrane").SetFocus();
    Press("Ctrl+Up");
    // N appears only with this box ticked. The text typed next has other case and no accents, and
    // must match its name all the same.
    picker.Get<TCheckBox>("ChBNevyucovane").SetChecked(true);
    Enter(picker, { { "ENazev", "PREDMET n" } });
    Press("Enter");
    CHECK(Shown(grid, { "POVINN" }) == "N");
    Press("Space");
    // The quotes and the condition are looked for as part of a code, so no row may match.
    Enter(picker, { { "EKod", "\"' or 1=1" } });
    Press("Enter");
    CHECK(grid.Data()->Empty());
    picker.Click("BOK");
  };
  // The text after the code AB belongs to the caller and must come back unchanged. OLD isn't valid
  // in 2026 and is dropped with a message.
  QStringList lines{ "AB             2", "OLD" };
  CHECK(ChooseSubjects(lines, { .Year = 2026, .Faculty = "90010" }));
  CHECK(Text(lines) == "A\nAB             2\nN");
  CHECK(house.Said.Take() == "Nenalezen předmět: OLD");
}

TEST_CASE("subject picker: the one subject that was searched for is taken without a mark; others are asked about") {
  PlanHouse house(kCatalogue, { "Ne", "Ano", "Ne" });
  WindowScripts windows;
  QStringList lines;
  // lines is carried from case to case, so the result of one is the start of the next. The answers
  // are used up in order: A is refused, C accepted and D refused. B is taken without a question,
  // and C isn't asked about again once it is in the list.
  const std::pair<QString, QString> cases[] = { { "", "" },     { "A", "" },    { "B", "B" },  { "", "B" },
                                                { "C", "B C" }, { "C", "B C" }, { "D", "B C" } };
  for (const auto& [sought, chosen] : cases) {
    CAPTURE(sought);
    windows["PredmetyGrid"] = [&sought](Window picker) {
      if (!sought.isEmpty()) {
        Enter(picker, { { "EKod", sought } });
        Press("Enter");
      }
      picker.Click("BOK");
    };
    CHECK(ChooseSubjects(lines, { .Year = 2026, .Faculty = "90010" }));
    CHECK(lines.join(' ') == chosen);
  }
  const QString said = QString::fromStdString(house.Said.Take());
  CHECK(said.count("není mezi vybranými") == 3);
  CHECK(said.startsWith("Předmět A Předmět A není mezi vybranými. Chcete ho vybrat ?"));
}

// Of the three cases only the one with right 3 outside the mode R may change the credits from 5 to
// 7 and leave the user's name. In the others the row must stay as it was.
TEST_CASE("subject picker: its panel writes into the catalogue only for those who may") {
  const struct {
    QChar Mode;
    int Rights;
    const char* Stored;
  } cases[] = { { 'M', 3, "7|REFERENT" }, { 'M', 1, "5|" }, { 'R', 3, "5|" } };
  for (const auto& one : cases) {
    PlanHouse house(kCatalogue);
    CurrentRights.URec[tbPOVINN] = one.Rights;
    WindowScripts windows;
    windows["PredmetyGrid"] = [&](Window picker) {
      picker.Click("BPredmet");
      Enter(picker, { { "EditVEBODY", "7" } });
      // In mode R the window is left by its return button, and ChooseSubjects then answers false.
      picker.Click(one.Mode == 'R' ? "BNavrat" : "BOK");
    };
    QStringList lines;
    CHECK(ChooseSubjects(lines, { .Mode = one.Mode, .Year = 2026 }) == (one.Mode != 'R'));
    CHECK(house.Rows("select VEBODY, PKDO from POVINN where POVINN = 'A'")[0] == one.Stored);
  }
}

// The fields of an existing foreign subject, shared by two tests. Its 5 credits and the 2 in
// VSEMZAC are what later comparisons start from.
static const Cells kForeign{ { "PSKUPINA", "C" },   { "PSTAT", "703" }, { "PPROFAK", "UK" },
                             { "PVYJAZYK", "CZE" }, { "V1EBODY", "5" }, { "VSEMZAC", "2" } };

TEST_CASE("foreign subject: a new one gets a free code, needs its school, and joins a small group") {
  // X00000001 is taken, so the next free code is X00000002. Group G in the plan's block is the one
  // that the new subject may join.
  PlanHouse house(Subjects("X00000001") + SmallGroup("G", 5, "A") + Block("B", "G B") +
                  "update PARAMS set PACIZIDOMALESKUP = 'A'");
  WindowScripts windows;
  windows["PredmetCiziEdit"] = [&](Window editor) {
    // The blanks around the name must be gone in the stored row. The country is left out on
    // purpose, so the first OK is refused and the window stays open.
    Enter(editor, { { "EditPNAZEV", " Logika " },
                    { "EditPANAZEV", "Logic" },
                    { "ETyp1", "K" },
                    { "EditV1BODY", "6" },
                    { "EditPVYJAZYK", "CZE" },
                    { "EditPPROFAK", "Cizí škola" } });
    editor.Click("BOK");
    CHECK(QString::fromStdString(house.Said.Take()).startsWith("Jedná-li se o zahraniční VŠ"));
    Enter(editor, { { "EditPSTAT", "703" } });
    auto& groups = editor.Get<TComboBox>("CBMalaSkupina");
    // The empty first item stands for no group, so index 1 picks G.
    CHECK(groups.Items().join('|') == "|G - Předmět G");
    groups.SetItemIndex(1);
    editor.Click("BOK");
  };
  CHECK(EditForeignSubject({ .IsNew = true, .Plan = "PLAN", .Year = 2026 }) == "X00000002");
  CHECK(house.Said.Take() == "");
  CHECK(house.Rows("select PNAZEV, PSKUPINA, VTYP, VSEMZAC, VBODY, VEBODY, VROZSAHPR1, V2BODY, PKDO from POVINN "
                   "where POVINN = 'X00000002'")[0] == "Logika|C|K|3|6|6|0||REFERENT");
  // The new member is added after A, is valid from the year of the editor and carries the 6
  // credits typed there, while the row of A stays unchanged.
  CHECK(house.Rows("select PSPOVINN, PSOD, PSBODY from PSKUP where POVINN = 'G' order by PSMARX").join(' ') ==
        "A|1348|5 X00000002|2026|6");
}

// X1 is the subject that was searched for, but the one just created must be returned by OK in its
// place.
TEST_CASE("foreign subject: one that is made from the picker is taken by OK, whatever was searched for") {
  PlanHouse house(Subjects("X1", kForeign), { "Ano" });
  WindowScripts windows;
  windows["PredmetyGrid"] = [](Window picker) {
    picker.Get<TCheckBox>("ChBCizi").SetChecked(true);
    Enter(picker, { { "EKod", "X1" } });
    Press("Enter");
    picker.Click("BNovyCizi");
    picker.Click("BOK");
  };
  windows["PredmetCiziEdit"] = [](Window editor) {
    // Without this the keys below could still go to the picker behind.
    ProcessMessages();  // the window has the focus
    Enter(editor, { { "EditPNAZEV", "Logika" },
                    { "EditPANAZEV", "Logic" },
                    { "ETyp1", "K" },
                    { "EditPVYJAZYK", "CZE" },
                    { "EditPPROFAK", "Cizí škola" },
                    { "EditPSTAT", "703" } });
    editor.Click("BOK");
  };
  QStringList lines;
  CHECK(ChooseSubjects(lines, { .Year = 2026, .AllowForeignMaintenance = true, .ForeignFilterEnabled = true }));
  INFO(house.Said.Take());
  CHECK(house.Rows("select PNAZEV from POVINN where POVINN = '" + lines.join(' ') + "'") == QStringList{ "Logika" });
}

// X1 was used in two examinations. Credits may change in place without a question, but a new name
// would alter what was passed: "Ne" then writes nothing and returns an empty code, "Ano" leaves X1
// alone and saves a copy under X00000001.
TEST_CASE("foreign subject: what examinations rest on changes only in a copy") {
  const struct {
    const char *Field, *Typed, *Answer, *Returned, *Stored;
  } cases[] = {
    { "EditV1EBODY", "8", "Ne", "X1", "X1|Předmět X1|8|2" },
    { "EditPNAZEV", "Jiný", "Ne", "", "X1|Předmět X1|5|2" },
    { "EditPNAZEV", "Jiný", "Ano", "X00000001", "X00000001|Jiný|5|2 X1|Předmět X1|5|2" },
  };
  for (const auto& one : cases) {
    PlanHouse house(Subjects("X1", kForeign) + Passed("X1 X1"), { one.Answer });
    WindowScripts windows;
    windows["PredmetCiziEdit"] = [&](Window editor) {
      Enter(editor, { { one.Field, one.Typed } });
      editor.Click("BOK");
    };
    CHECK(EditForeignSubject({ .Code = "X1", .Year = 2026 }) == one.Returned);
    CHECK(
        house
            .Rows(
                "select POVINN, PNAZEV, VEBODY, VSEMZAC from POVINN where POVINN like 'X%' and PPROFAK = 'UK' order by POVINN")
            .join(' ') == one.Stored);
    // The question about examinations may come up only when the name was changed.
    CHECK(QString::fromStdString(house.Said.Take()).contains("2x použit ve zkouškách") ==
          (one.Field == QString("EditPNAZEV")));
  }
}

TEST_CASE(
    "blocks: a new one belongs to the faculty, takes its subjects from the picker and gives them to new examinations") {
  // The block made here belongs to a plan, so the grid of free blocks must begin empty.
  PlanHouse house(kCatalogue + Block("A", "C"));
  CurrentRights.URec[tbBLOK] = 7;
  WindowScripts windows;
  windows["PredmetyGrid"] = [](Window picker) {
    // Lets the window take the focus before the keys are sent. They mark the first two rows, A and
    // AB.
    ProcessMessages();
    for (const char* key : { "Space", "Down", "Space" }) Press(key);
    picker.Click("BOK");
  };
  windows["FUplanyGrid"] = [&](Window blocks) {
    CHECK(blocks.Get<DataGrid>("GBloky").Data()->Empty());  // those of plans are not listed
    blocks.Click("BNovy");
    Enter(blocks, { { "EditBNAZEV", "Prváci" } });
    // The field BOBOR is still empty, so this OK is refused with a message; after it is filled the
    // same button saves.
    blocks.Click("BOK");
    CHECK(house.Said.Take() != "");
    Enter(blocks, { { "EditBOBOR", "BINF" } });
    blocks.Get<TRadioGroup>("RGBlok").SetItemIndex(2);
    blocks.Click("BOK");
    CHECK_FALSE(blocks.Get<TButton>("BZrusit").Visible());
    blocks.Click("BPredmety");
    // Subjects that could not be looked up stay in the block.
    windows["PredmetyGrid"] = [](Window picker) { picker.Click("BOK"); };
    // Opens the picker again and again while one statement after another fails, and stops when the
    // number is beyond the last statement. Confirming the picker after a failed lookup must not
    // empty the block.
    for (int number = 1;; ++number) {
      const FailingStatement failing(house, number);
      ErrorsShown([&] { blocks.Click("BPredmety"); });
      if (!failing.Reached()) break;
    }
    blocks.Click("BZmiz");
  };
  BrowsePlanBlocks();
  // BMEMO holds the codes at a width of ten characters: A is followed by nine blanks before AB.
  CHECK(house.Rows("select BFAK, BNAZEV, BBLOK, BMEMO, BKDO from BLOK where BPLAN is null").join(' ') ==
        "90010|Prváci|v|A         AB|REFERENT");
  windows["FUplanyGrid"] = [](Window) { Press("Enter"); };
  // D was the caller's own choice; the subjects of the chosen block take its place.
  QStringList codes{ "D" };
  CHECK(ChoosePlanBlocks(codes));
  CHECK(codes.join(' ') == "A AB");
}

// PLAN contains SUB and SUB names PLAN again, so the walk through sub-plans has to notice plans it
// has already seen, or it wouldn't end.
TEST_CASE("plan checks: the terms of a plan and of its sub-plans are marked, also when these name each other") {
  PlanHouse house(PlanItem("B", "3Z", {}) + PlanItem("B", "11", {}) + PlanItem("B", "SZ", {}) +
                  PlanItem("", "", { { "PLANKOD", "SUB" } }) + PlanItem("B", "2", { { "PLANKOD", "PLAN" } }, "SUB"));
  WindowScripts windows;
  windows["FPlan"] = [](Window plan) {
    QStringList marks;
    for (TComponent* component : plan.Form.Components) {
      if (auto* mark = dynamic_cast<TShape*>(component); mark && mark->Visible()) marks << mark->Name;
    }
    // The mark for the winter of year 3 comes from the term 3Z, the one for year 2 from the
    // sub-plan. SZ has no mark of its own and goes to the list by name; 11 shows up in neither.
    CHECK(marks.join(' ') == "SZima3 SRok2");
    CHECK(plan.Get<TListBox>("LBOstatni").Items() == QStringList{ GetCodeName("KTERMIN", "SZ") });
    plan.Click("BZmiz");
  };
  // The blanks around the code must not keep the plan from being found.
  ShowPlanChecks(" PLAN ");
}

TEST_CASE("plan viewer: blocks and groups head their subjects, and the marks follow the study") {
  // Subject B may stand in for A and was passed, while C was failed and D not taken. The colours
  // below rest on these three facts.
  PlanHouse house(SmallGroup("G", -1, "C D") + Block("B", "G") + Block("A", "A") + Rule("A Z B") + Passed("B") +
                  Failed("C"));
  // The viewer's form is looked up right after this call, so it has to exist by then.
  SetStudyPlanLegend(2026);
  const Window viewer{ *FindForm("FStudPlan") };
  // Deletes the form also when a REQUIRE in the lambda below leaves the test early.
  const auto end = qScopeGuard([&] { delete &viewer.Form; });
  auto& grid = viewer.Get<DataGrid>("GPlan");
  // Moves the grid to the subject first, since the style is worked out for the current row, and
  // returns the background of that one cell.
  const auto looks = [&](const QString& code, const char* column) {
    REQUIRE(grid.Data()->Locate({ "POVINN" }, { code }));
    CellStyle style;
    grid.OnCellStyle((*grid.Data())[column], style);
    return style.Ground;
  };
  ShowStudyPlan("PLAN", 2);
  // The number 1 is the limit of group G; the other rows have none, and Shown leaves no gap for
  // them.
  CHECK(Shown(grid, { "POVINN", "B_LIMIT" }) == "A G 1 C D");
  for (const char* box : { "chbZamennosti", "chbZapsane", "chbSplnene" }) viewer.Get<TCheckBox>(box).SetChecked(true);
  viewer.Get<TRadioGroup>("rgJazyk").SetItemIndex(1);
  CHECK(Shown(grid, { "NAZEV", "P_ZAMENNOST" }) == "Course A Course B A Course G Course C Course D");
  CHECK(looks("A", "POVINN") == clMoneyGreen);  // by B, which stands in for it
  // The failed C differs from D in the column of the name, not in that of the code.
  CHECK(looks("C", "POVINN") == looks("D", "POVINN"));
  CHECK(looks("C", "NAZEV") != looks("D", "NAZEV"));
  // For study 1, with no examinations here, the marks must be gone although the boxes are still
  // ticked.
  ShowStudyPlan("PLAN", 1);
  CHECK(looks("A", "POVINN") != clMoneyGreen);
  CHECK(looks("C", "NAZEV") == looks("D", "NAZEV"));
}

// Subject A has stage 1 and B stage 2, both from 2020. The text ends with a semicolon so that
// further statements can be added.
static const QString kPractice = R"(
  insert into PXETAPA (KOD, NAZEV) values ('2', 'druhá');
  insert into PXEPOV (PPPOVINN, PPPLATIOD, PPETAPA) values ('A', '2020', '1');
  insert into PXEPOV (PPPOVINN, PPPLATIOD, PPETAPA) values ('B', '2020', '2');)";
// One text for each definition, such as A2020:1 for subject, first year and stage.
static const QString kDefinitions = "select PPPOVINN || PPPLATIOD || ':' || PPETAPA from PXEPOV order by 1";

TEST_CASE(
    "practice: a copy goes to a free year, and its stages are given to the filtered students once and taken back") {
  // Student 2 already has stage 1 with a result, and student 3, who is outside the filter, has
  // stage 2. Taking the stages back must spare both rows.
  PlanHouse house(kPractice +
                      "insert into PXEST (PSIDENT, PSETAPA, PSVYSL) values (2, '1', '1');"
                      "insert into PXEST (PSIDENT, PSETAPA) values (3, '2')",
                  { "Ano" });
  // The filters are shared by the program and would otherwise narrow the lists of later tests.
  const auto noFilter = qScopeGuard(ClearCurrentFilters);
  // The condition contains an "or", so it has to be joined to others as a whole; otherwise student
  // 3 could be drawn in.
  CurrentFilters[tbSTUD].AktualniSQLFiltr = { "SIDENT = 1 or SIDENT = 2" };
  WindowScripts windows;
  windows["FSkrPov"] = [&](Window dialog) {
    // The year 2020 is taken, so the dialog refuses it and stays open for the second entry, which
    // gives 2026.
    Type("2020");
    Press("Enter");
    CHECK(house.Said.Take() == "Pro zadaný akademický rok a kód předmětu už záznamy existují");
    Enter(dialog, { { "EditSkr", "26" } });
    Press("Enter");
  };
  windows["FStPxEta"] = [](Window stages) {
    stages.Click("BPridat");
    stages.Click("BOK");
  };
  windows["FStPraxe"] = [&](Window practices) {
    practices.Click("BKopie");
    const auto run = [&](const char* button) {
      // The button of the progress window can be pressed only once that window is open, and the
      // click below opens it. So the press is put off twice before the click is made.
      Later([] { Later([] { TFPokrok::The().BPracuj.Click(); }); });
      practices.Click(button);
      return house.Rows("select PSIDENT || ':' || PSETAPA from PXEST order by 1").join(' ');
    };
    CHECK(run("BVygenerovat") == "1:1 1:2 2:1 2:2 3:2");
    // A second run must add nothing, as the students have the stages already.
    CHECK(run("BVygenerovat") == "1:1 1:2 2:1 2:2 3:2");
    CHECK(run("BOdgenerovat") == "2:1 3:2");
    practices.Click("BZmiz");
  };
  ShowPracticeGeneration();
  // The stage added on the way belongs to the copy of 2026 alone; the original A2020 still has
  // just stage 1.
  CHECK(house.Rows(kDefinitions).join(' ') == "A2020:1 A2026:1 A2026:2 B2020:2");
}

TEST_CASE("practice: a definition that cannot be saved keeps its old stages") {
  PlanHouse house(kPractice);
  WindowScripts windows;
  windows["FStPxEta"] = [&](Window stages) {
    stages.Click("BPridat");
    // Each round checks that the old stages are intact and then lets a later statement fail. A
    // failed save leaves the window open with mrNone; the first one that succeeds closes it and
    // ends the loop.
    for (int number = 1; stages.Form.ModalResult == mrNone; ++number) {
      CHECK(house.Rows(kDefinitions).join(' ') == "A2020:1 B2020:2");
      const FailingStatement failing(house, number);
      ErrorsShown([&] { stages.Click("BOK"); });
    }
  };
  EditPracticeStages({ "A", 2020 }, PracticeEdit::Existing);
  CHECK(house.Rows(kDefinitions).join(' ') == "A2020:1 A2020:2 B2020:2");

  // The stage is deleted while the window is open, so what it has read is out of date. The save
  // must be refused and not bring the deleted stage back.
  windows["FStPxEta"] = [&](Window stages) {
    house.Run("delete from PXEPOV where PPPOVINN = 'A' and PPETAPA = '1'");  // by a colleague
    CHECK(ErrorsShown([&] { stages.Click("BOK"); }) == "Praxi mezitím změnil jiný uživatel. Otevřete ji znovu.");
    stages.Click("BNavrat");
  };
  EditPracticeStages({ "A", 2020 }, PracticeEdit::Existing);
  // Only the colleague's deletion shows: stage 1 of A is gone, and stage 2 from the earlier save
  // is still there.
  CHECK(house.Rows(kDefinitions).join(' ') == "A2020:2 B2020:2");
}
