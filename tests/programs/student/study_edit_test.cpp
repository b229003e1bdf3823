/*
 * Drives the editing of one study, from the first key to the rows left in the database. Each test
 * fills a fresh house, opens the student window on a study, changes fields either by keys or
 * directly in QStud1, and saves or cancels. The outcome is then read back with SQL, since the
 * window's own data could hide what was not stored. The table-driven tests use one window for
 * several cases, so each case first resets the rows by SQL, then refreshes the list and only then
 * begins the edit. Answers to questions are handed to the window in advance, and AtModal answers
 * modal forms.
 */
#include "programs/student/record/study_edit.h"

#include "failing_statement.h"
#include "programs/student/record/study_post.h"
#include "programs/student/running_window.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/study_tabs.h"
#include "shell/organisation_settings.h"

// Down moves the list from study 901 to 902, which is the one edited. The unknown code 99 must
// stay in its field with the focus on it, and nothing is saved until it is replaced.
TEST_CASE("study edit: a wrong financing is corrected with its date, without the mouse") {
  TestHouse house(kStudies);
  RunningWindow window;
  CHECK(Focus() == "GStudVyber");
  Press("Down");
  Press("Alt+U");  // "Student", "Oprava studia"
  Press("O");
  CHECK(Focus() == "EditSROKP");
  TabTo("EditSFINANCE");
  Type("99");
  Press("Enter");
  CHECK(window.Said.Take() == "financování studia: \nzadaný kód není v číselníku");
  CHECK(Focus() == "EditSFINANCE");
  CHECK(window->EditSFINANCE.Text() == "99");

  Type("7");  // in its place
  Press("Tab");
  // The date follows the code in the tab order, so a change can be dated without the mouse.
  CHECK(Focus() == "EditSDFinance");
  Type("1.12.2026");
  Press("Enter");
  CHECK(window.Said.Take() ==
        "Informace o provedených změnách při změně dat o studiu\n\nZápis do historie: financování");
  CHECK(house.Rows("select SFINANCE, SDFINANCE, SKDO, SDT from STUDIUM where SIDENT = 902") ==
        QStringList{ "7|2026-12-01 00:00:00|REFERENT|2026-12-21 10:00:00" });
  // The history keeps the former value, 1, and the day it began to hold, not the new code or its
  // date.
  CHECK(house.Rows("select HTAB, HIDENT, HTYP, HPODTYP, HINFO, HDATUM, HKDO, HDT from HIST") ==
        QStringList{ "S|902|M|N|1|2025-09-15 00:00:00|REFERENT|2026-12-21 10:00:00" });
  CHECK_FALSE(window->Editing());
  CHECK(window->QStudVyber["SIDENT"].AsInt() == 902);
  CHECK(window->QStud1["SFINANCE"].Text() == "7");
  // The step to the neighbouring study works only because the save has ended the edit.
  Press("Ctrl+Up");  // to the next study at once
  CHECK(window->QStud1["SIDENT"].AsInt() == 901);
}

// ---- a save is whole or not at all

static const QString kTeaching =
    "delete from ROZVST; delete from PZAPIS; delete from ROZVST_CEKARNA; delete from ROZVST_RL_CEKA; delete from ZKTRMHLIDA; delete from ZKTRMHLIDACAS; delete from STIP;"
    "insert into ROZVST (RSSTUDENT, RSSKR, RSSEM, RSZPOVINN) values (902, '2026', '1', 'INF101'); insert into ROZVST (RSSTUDENT, RSSKR, RSSEM, RSZPOVINN) values (902, '2026', '2', 'INF102');"
    "insert into PZAPIS (PZSIDENT, PZSKR, PZSEMZAC, PZVERSE, PZPOVINN) values (902, '2027', '1', '1', 'INF102');"
    "insert into ROZVST_CEKARNA (RCID, RCSIDENT) values (1, 902); insert into ROZVST_RL_CEKA (RRRCID) values (1); insert into ZKTRMHLIDA (ZTHSTUDENT) values (902); insert into ZKTRMHLIDACAS (ZTHCSTUDENT) values (902);"
    "insert into STIP (STIPID, SIDENT, ROKMES, CASTKA) values (1, 902, '202612', 100); insert into STIP (STIPID, SIDENT, ROKMES, CASTKA) values (2, 902, '202701', 100)";

// Puts the study's row, its history and the sizes of seven tables into one text, so that a single
// comparison reveals a half-finished save. The history is read in the order of HID, so a different
// order of writing shows as well.
static std::string Stored(TestHouse& house) {
  QStringList all = house.Rows("select SSTAV, SZSTAV, SDSTAV, SFINANCE, SKDO from STUDIUM where SIDENT = 902") +
                    house.Rows("select HTYP || HPODTYP || HINFO from HIST order by HID");
  for (const char* table :
       { "ROZVST", "PZAPIS", "ROZVST_CEKARNA", "ROZVST_RL_CEKA", "ZKTRMHLIDA", "ZKTRMHLIDACAS", "STIP" })
    all << house.Value(QString("select count(*) from ") + table);
  return all.join(' ').toStdString();
}

// Each pass makes a later statement of the save fail, beginning with the first. A refused save
// must leave the database as before and the typed values in place, and a second attempt must then
// succeed. The loop ends with the first pass whose number is higher than the count of statements,
// as no failure was reached.
TEST_CASE("study edit: whatever statement fails, a save leaves everything or nothing, and what was typed stays") {
  TestHouse house(kStudies + ";" + kTeaching);
  RunningWindow window;
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
  // AtModal is global; without the guard later tests would have their modal forms confirmed too.
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  const std::string before = Stored(house);
  // QVariantMap is sorted by key, so the fields are set alphabetically and not in the order
  // written here: SDFINANCE comes before SFINANCE.
  const QVariantMap typed{ { "SSTAV", "Z" },
                           { "SZSTAV", "3" },
                           { "SDSTAV", "1.12.2026" },
                           { "SFINANCE", "7" },
                           { "SDFINANCE", "1.11.2026" },
                           { "SARCPRIJMENI", "Adam" },
                           { "SARCJMENO", "Petr" } };
  std::string after;
  for (int number = 1, refused = 0;; ++number) {
    CAPTURE(number);
    house.Run(
        "delete from HIST; update STUDIUM set SSTAV = 'S', SZSTAV = null, SDSTAV = date '2026-09-14', SFINANCE = '1', SDFINANCE = null, SARCPRIJMENI = null, SARCJMENO = null, SKDO = null, SZAMSKRSEM = null where SIDENT = 902;" +
        kTeaching);
    // The rows were reset behind the window's back, so it has to read them again before the edit
    // begins.
    RefreshStudentList({ .Sident = 902 });
    window->MStEdit.Click();
    for (auto value = typed.begin(); value != typed.end(); ++value) window->QStud1[value.key()].Set(value.value());
    bool reached = false;
    {
      // The failure lives only in this block, so the repeated save below runs undisturbed.
      // Messages are processed inside it, so that work queued by the save can meet the failure
      // too.
      const FailingStatement failing(house, number);
      ErrorsShown([&] {
        window->BStudPostRefresh.Click();
        ProcessMessages();
      });
      reached = failing.Reached();
    }
    window.Said.Take();
    // A save that met the failure and still ended the edit is not counted as refused, but it has
    // to reach the same final state as the others.
    if (window->Editing()) {
      ++refused;
      CHECK(Stored(house) == before);
      // The field shows 01.12.2026 where 1.12.2026 was typed. Removing the zeros on both sides
      // makes both 1.12.226.
      for (auto value = typed.begin(); value != typed.end(); ++value)
        CHECK(window->QStud1[value.key()].Text().remove("0") == value.value().toString().remove("0"));
      window->BStudPostRefresh.Click();
    }
    REQUIRE_FALSE(window->Editing());
    // The first finished save becomes the model for the later ones, so repeating a refused save
    // may not write history twice.
    if (after.empty()) after = Stored(house);
    CHECK(Stored(house) == after);
    if (reached) continue;
    // Guards against an empty success: if the failures were not met, the loop would end early with
    // nothing proved.
    CHECK(refused > 20);
    break;
  }
  // After the study's own fields come two history records, the former state S and the former
  // financing 1, and then the seven tables, emptied.
  CHECK(after == "Z|3|2026-12-01 00:00:00|7|REFERENT SS MN1 0 0 0 0 0 0 0");
}

// An untouched edit is cancelled silently. After the 7, closing the window is refused, the first
// Esc is answered "Ne" and keeps the edit, and the second is answered "Ano" and restores the 1.
TEST_CASE("study edit: nothing typed is given up without a question") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ne", "Ano" });
  window->MStEdit.Click();
  window->BStudCancel.Click();
  CHECK(window.Said.Take() == "");
  CHECK_FALSE(window->Editing());

  window->MStEdit.Click();
  TabTo("EditSFINANCE");
  // The field has not been left, so the change must be noticed before it reaches the data through
  // the usual exit.
  Type("7");  // still in the field
  CHECK_FALSE(window->Close());
  Press("Esc");
  CHECK(window.Said.Take() == "Změny studia nebyly uloženy. Opravdu je chcete zahodit ?");
  CHECK(window->Editing());
  CHECK(window->QStud1["SFINANCE"].Text() == "7");
  Press("Esc");
  CHECK_FALSE(window->Editing());
  CHECK(window->QStud1["SFINANCE"].Text() == "1");
  CHECK(house.Value("select count(*) from STUDIUM where SFINANCE = '7'") == "0");
}

TEST_CASE("study edit: what a change leaves in the history") {
  TestHouse house(kStudies + ";insert into DIPL (DID, DIDENT, DOBOR) values (1, 901, 'BINF')");
  RunningWindow window({ "Ano" });
  // "MN7 2026-10-01" reads as type M, subtype N, former financing 7, valid since 1 October: value
  // and date both come from the row before the change. Without a typed date the same change is a
  // correction, NN, dated on the day of the save. For SISP the text also holds the end of the
  // former value: 1 December, when its successor starts, or its own 31 January if it is only
  // removed.
  const struct {
    const char* Before;  // of the row
    QVariantMap Typed;
    const char* History;  // type, subtype, former value, since
  } cases[] = {
    { "SROC = 2", { { "SPOZN", "poznámka" }, { "SROC", "3" } }, "" },
    { "SROC = 2", { { "SFINANCE", "7" } }, "NN1 2026-12-21" },  // a correction
    { "SROC = 2", { { "SFINANCE", "7" }, { "SDFINANCE", "1.12.2026" } }, "MN1 2025-09-15" },
    { "SFINANCE = '7', SDFINANCE = date '2026-10-01'",
      { { "SFINANCE", "1" }, { "SDFINANCE", "1.12.2026" } },
      "MN7 2026-10-01" },
    // Without a date it is no other teacher.
    { "SUCIT = '00021', SDUCIT = date '2026-10-01'", { { "SUCIT", "00022" } }, "" },
    { "SUCIT = '00021', SDUCIT = date '2026-10-01'",
      { { "SUCIT", "00022" }, { "SDUCIT", "1.12.2026" } },
      "US00021 2026-10-01" },
    { "SREF = 'REFP'", { { "SREF", "REFX" } }, "ZRREFP 2026-12-21" },
    { "SSTAV = 'X'", { { "SSTAV", "S" }, { "SFINANCE", "7" }, { "SREF", "REFX" } }, "ZRREFP 2026-12-21" },
    { "SISP = '1', SDISP = date '2026-09-20', SDOISP = date '2027-01-31'",
      { { "SISP", "2" }, { "SDISP", "1.12.2026" }, { "SDOISP", "" } },
      "I101.12.2026 2026-09-20" },
    { "SISP = '1', SDISP = date '2026-09-20', SDOISP = date '2027-01-31'",
      { { "SISP", "" }, { "SDISP", "" }, { "SDOISP", "" } },
      "I131.01.2027 2026-09-20" },
    { "SROC = 2",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SVYJAZYK", "ENG" } },
      "SS 2026-09-14|NJCZE 2026-12-21" },
  };
  for (const auto& one : cases) {
    CAPTURE(QString(one.Before));
    CAPTURE(QString(one.History));
    // The common reset must come before the case's own Before, which overrides parts of it.
    house.Run(
        "delete from HIST; update STUDIUM set SFINANCE = '1', SDFINANCE = null, SREF = 'REFP', SSTAV = 'S', SPSTAV = null, SDSTAV = date '2026-09-14', SVYJAZYK = 'CZE', SISP = null, SDISP = null, SDOISP = null, SUCIT = null, SDUCIT = null where SIDENT = 901");
    house.Run(QString("update STUDIUM set %1 where SIDENT = 901").arg(one.Before));
    RefreshStudentList({ .Sident = 901 });
    window->MStEdit.Click();
    Dataset& study = window->QStud1;
    for (auto value = one.Typed.begin(); value != one.Typed.end(); ++value) study[value.key()].Set(value.value());
    // The record is posted directly, without the window's button, and the function returns the key
    // of the saved study.
    CHECK(PostStudyRecord(study, true) == 901);
    CHECK(house.Rows("select HTYP || HPODTYP || HINFO || ' ' || to_char(HDATUM, 'yyyy-mm-dd') from HIST order by HID")
              .join('|') == one.History);
    // As the posting went past the window, the data are put back into editing, so that its cancel
    // can end the edit properly before the next case.
    study.Edit();
    window->BStudCancel.Click();
  }
}

// The change is dated 1 December 2026, inside the winter semester given in HAR, and the
// consequences are counted from there. The unfinished examination is moved to 2026 only when the
// student comes back.
TEST_CASE("study edit: what follows a change of state") {
  TestHouse house(
      kStudies +
      ";delete from HAR; insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, \"DO\") values (1, 'AKADSEM', '2026', '1', '90010', date '2026-09-14', date '2027-02-14')"
      ";insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, \"DO\") values (2, 'AKADSEM', '2026', '2', '90010', date '2027-02-15', date '2027-09-12')"
      ";update PARAMS set PAZRUSTERMZKP = 'A'; update POVINN set PSMIVICLET = 'T' where POVINN = 'INF201'"
      ";insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZVT, ZZAPVT, ZZAPVYSL) values (902, '00001', '1', 'INF201', '2025', '2025', '1', 'K', '-', 'N', '0', '0', '-')"
      ";insert into PZAPIS (PZSIDENT, PZSKR, PZSEMZAC, PZVERSE, PZPOVINN) values (901, '2027', '1', '1', 'INF301')");
  // The parameters were changed by SQL just above, so they are loaded again before the window uses
  // them.
  LoadFacultyParams();
  RunningWindow window({ "Ano" });
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  // Left starts from "2 1 2 2025", what the reset gives study 902. "2 1 2 2026" for the return
  // thus means that only the examination moved, and "2 2 2 2025" for the merger that the enrolment
  // of 901 was added to its own.
  const struct {
    const char *What, *Before;  // Before: of the row
    QVariantMap Typed;
    // Left: lessons, preliminary enrolments, scholarships, and the year of the unfinished examination.
    const char *Left, *Said;
  } cases[] = {
    { "interrupted",
      "SROC = 2",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.9.2027" } },
      "0 0 0 2025",
      "Chcete smazat zápisy do rozvrhu, přihlášení na termíny\na předběžné zápisy od 2026 semestr zimní (včetně) ?" },
    { "leaves",
      "SROC = 2",
      { { "SSTAV", "Z" }, { "SZSTAV", "3" }, { "SDSTAV", "1.12.2026" }, { "SARCPRIJMENI", "A" }, { "SARCJMENO", "P" } },
      "0 0 0 2025",
      "U nezapsaných předmětů + od léta 2026/2027 student odhlášen z rozvrhu (2x), z předběžného zápisu (1x)" },
    { "back",
      "SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2026-11-30'",
      { { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "" } },
      "2 1 2 2026",
      "Zápis do historie: stud. stav" },
    { "merged", "SROC = 2", { { "SPOZN", "sloučeno" } }, "2 2 2 2025", "" },
  };
  for (const auto& one : cases) {
    CAPTURE(QString(one.What));
    // The shared statements empty PZAPIS completely, so the row of study 901 has to be inserted
    // again for each case.
    house.Run(
        "delete from HIST; update ZKOUS set ZSKR2 = ZSKR; update STUDIUM set SSTAV = 'S', SPSTAV = null, SZSTAV = null, SDSTAV = date '2026-09-14', SDOSTAV = null, SZAMSKRSEM = null where SIDENT = 902;" +
        kTeaching +
        ";insert into PZAPIS (PZSIDENT, PZSKR, PZSEMZAC, PZVERSE, PZPOVINN) values (901, '2027', '1', '1', 'INF301')");
    house.Run(QString("update STUDIUM set %1 where SIDENT = 902").arg(one.Before));
    RefreshStudentList({ .Sident = 902 });
    window->MStEdit.Click();
    // The merger is announced through a global that the save reads. It is the last case, so the
    // earlier ones run without it.
    if (QString(one.What) == "merged") MergeSourceStudyId = "901";
    for (auto value = one.Typed.begin(); value != one.Typed.end(); ++value)
      window->QStud1[value.key()].Set(value.value());
    window->BStudPostRefresh.Click();
    ProcessMessages();
    const std::string said = window.Said.Take();
    INFO(said);
    // An empty Said is found in any text, so the merger puts no condition on the message.
    CHECK(said.find(one.Said) != std::string::npos);
    REQUIRE_FALSE(window->Editing());
    // PZAPIS is counted for study 902 alone, because the row of 901 would otherwise raise the
    // number before any merger.
    CHECK(
        house
            .Rows(
                "select (select count(*) from ROZVST) || ' ' || (select count(*) from PZAPIS where PZSIDENT = 902) || ' ' || (select count(*) from STIP) || ' ' || (select ZSKR2 from ZKOUS where ZIDENT = 902) from DUAL")
            .join(' ') == one.Left);
  }
}

// The numbers follow the order of saving: 901 is posted first and gets B000001, and 902 gets the
// next one.
TEST_CASE("study edit: graduates of one faculty are numbered") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ano" });
  SettingsForTests().ProtocolNumberFaculty = "90010";
  // The settings outlive the test, so the faculty is cleared even when a check stops it early.
  const auto back = qScopeGuard([] { SettingsForTests().ProtocolNumberFaculty.clear(); });
  for (const int study : { 901, 902 }) {
    RefreshStudentList({ .Sident = study });
    window->MStEdit.Click();
    window->QStud1["SSTAV"].Set("A");
    CHECK(PostStudyRecord(window->QStud1, true) == study);
    window->QStud1.Edit();
    window->BStudCancel.Click();
  }
  CHECK(house.Rows("select SPROTOKOLABS from STUDIUM order by SIDENT") == QStringList{ "B000001", "B000002" });
}
