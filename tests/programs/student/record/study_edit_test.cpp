/*
 * Edits a study in the running student window and checks what the save writes, says and refuses. A
 * test builds a TestHouse from kStudies and further SQL, opens a RunningWindow, whose list in
 * braces answers the questions, enters values by keys or with Edit(), and saves with
 * BStudPostRefresh or PostStudyRecord. The outcome is read in window.Said and in rows selected
 * from the house: STUDIUM, its history HIST, and fees, scholarships, lessons and examinations.
 * Hooks and settings such as AtModal outlive a test, so scope guards put them back. Where faculty
 * parameters are reloaded, LoadFacultyParams() runs after the SQL that changes PARAMS and before
 * the window opens.
 */
#include "programs/student/record/study_edit.h"

#include <QScopedValueRollback>

#include "all_or_nothing.h"
#include "domain/fees/reminder_states.h"
#include "domain/validation/checked_item.h"
#include "failing_statement.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/running_window.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/study_tabs.h"
#include "programs/student/window/window_rights.h"
#include "shell/organisation_settings.h"

TEST_CASE("study edit: a wrong financing is corrected with its date, without the mouse") {
  TestHouse house(kStudies);
  RunningWindow window;
  CHECK(Focus() == "GStudVyber");
  Press("Down");
  Press("Alt+U");  // "Student", "Oprava studia"
  Press("O");
  CHECK(Focus() == "EditSROKP");
  TabTo("EditSFINANCE");
  // The code 99 is refused when Enter tries to save: the message names the field, the focus
  // returns to it and the text stays there. Nothing has to be opened or found again, so the 7
  // typed next goes straight into the right place.
  Type("99");
  Press("Enter");
  CHECK(window.Said.Take() == "financování studia: \nzadaný kód není v číselníku");
  CHECK(Focus() == "EditSFINANCE");
  CHECK(window->EditSFINANCE.Text() == "99");

  Type("7");  // in its place
  Press("Tab");
  CHECK(Focus() == "EditSDFinance");
  Type("1.12.2026");
  Press("Enter");
  CHECK(window.Said.Take() ==
        "Informace o provedených změnách při změně dat o studiu\n\nZápis do historie: financování");
  // The save stamps the row as well: SKDO gets the user and SDT the time of the test, 2026-12-21
  // 10:00, while SDFINANCE holds the day that was typed.
  CHECK(house.Rows("select SFINANCE, SDFINANCE, SKDO, SDT from STUDIUM where SIDENT = 902") ==
        QStringList{ "7|2026-12-01 00:00:00|REFERENT|2026-12-21 10:00:00" });
  // The history keeps the value that was left, not the new one: HINFO is the former financing 1,
  // and HDATUM is the day since when it held, 2025-09-15, not the typed 1.12.2026.
  CHECK(house.Rows("select HTAB, HIDENT, HTYP, HPODTYP, HINFO, HDATUM, HKDO, HDT from HIST") ==
        QStringList{ "S|902|M|N|1|2025-09-15 00:00:00|REFERENT|2026-12-21 10:00:00" });
  CHECK_FALSE(window->Editing());
  // After the save the list still stands on 902. That is what makes the step to the neighbouring
  // study with Ctrl+Up further down meaningful.
  CHECK(window->QStudVyber["SIDENT"].AsInt() == 902);
  CHECK(window->QStud1["SFINANCE"].Text() == "7");
  window->NastavActivePage(window->TSPrubeh);
  CHECK(HistoryEditor().QHist["HPODTYP"].Text() == "N");
  Press("Ctrl+Up");  // to the next study at once
  CHECK(window->QStud1["SIDENT"].AsInt() == 901);
}

TEST_CASE("study edit: dates from a paper reach no other field where theirs is locked, and go on after it") {
  // SIDDIPL = 4 locks the diploma date of 902 and leaves that of 901 open. The three days are
  // typed for 901, 902 and 901 in turn, so the middle one, 20.10.2026, meets the locked field.
  TestHouse house(kStudies + "; update STUDIUM set SIDDIPL = 4, SDDIPL = date '2027-06-20' where SIDENT = 902");
  RunningWindow window;
  window->NastavActivePage(window->TSStudium);
  for (const auto& [day, next] : { std::pair("19.10.2026", "Ctrl+Down"), std::pair("20.10.2026", "Ctrl+Up"),
                                   std::pair("21.10.2026", "Ctrl+Down") }) {
    Press("Alt+U");
    Press("O");
    // The first edit begins in the note, so the way to the date is made by Tab once. Later rounds
    // have to begin in the date by themselves; if one began in the note again, this line would
    // lead on from there.
    if (window->MemoSPOZN.Focused()) TabTo("EditSDDipl");
    Type(day);
    Press("Alt+O");
    Press(next);
  }
  // 901 ends with the last day, 21.10.2026, which replaced the 19.10. typed first. 902 keeps
  // 2027-06-20, and both notes are empty, which shows that the 20.10. typed at the locked field
  // did not slip into the note.
  CHECK(house.Rows("select SIDENT, SDDIPL, SPOZN from STUDIUM order by 1") ==
        QStringList{ "901|2026-10-21 00:00:00|", "902|2027-06-20 00:00:00|" });
}

TEST_CASE("study edit: what is locked for the first study keeps its place among the fields") {
  // This state of the rows makes all three fields below read-only from the first edit on. TabTo
  // must still reach them: a locked field that dropped out of the Tab order would shift the keys
  // of whoever fills in the same field for the next study.
  TestHouse house(kStudies + "; update STUDIUM set SSTAV = 'A', SZSTAV = '1', SIDDIPL = 4");
  RunningWindow window;
  for (const TDBEdit* field : { &window->EditSDSTUPR, &window->EditSDipl, &window->EditSDDipl }) {
    // The fields lie on two pages, and the page has to be in front before the edit begins, since
    // the edit starts among the fields of the page that is shown.
    window->SNotes.SelectPage(IsInside(*field, window->TSSkola) ? window->TSSkola : window->TSStudium);
    Press("Alt+U");
    Press("O");
    TabTo(field->Name.toStdString());
    CHECK(field->ReadOnly());
    Press("Alt+N");
  }
}

TEST_CASE("study edit: the same keys fill in the same fields for each record, whatever was done before") {
  TestHouse house(kStudies);
  RunningWindow window;
  TTabSheet &dates = window->TSStav, &notes = window->TSStudium;
  // The sheets build on one another, so their order matters. An empty entry is passed over with
  // Tab: { "", "3.10.2026" } leaves the first date and fills in the second. Typing at the start of
  // a note puts the text before what is there, which is why "two" typed over "one" gives "twoone".
  // A null Number keeps the page from the sheet before, and a null Next stays on the same record.
  const struct {
    TTabSheet* Number;        // of the page, pressed before
    QStringList Entries;      // with Tab between them
    const char *Next, *Rows;  // days of enrolment for this year and the next one, note, reference
    bool Begins = true;       // false = the keys that begin the edit are forgotten
  } sheets[] = {
    { &notes, { "one" }, "Down", "901|14.9.||one|, 902|14.9.|||" },
    { &notes, { "", "7/26" }, "Up", "901|14.9.||one|, 902|14.9.|||7/26" },
    { nullptr, { "two" }, "Down", "901|14.9.||twoone|, 902|14.9.|||7/26" },
    { &dates, { "1.9.2026", "1.10.2026" }, "Up", "901|14.9.||twoone|, 902|1.9.|1.10.||7/26" },
    { nullptr, { "2.9.2026", "2.10.2026" }, "Down", "901|2.9.|2.10.|twoone|, 902|1.9.|1.10.||7/26" },
    { nullptr, { "8.9.2026", "8.10.2026" }, nullptr, "901|2.9.|2.10.|twoone|, 902|1.9.|1.10.||7/26", false },
    { nullptr, { "", "3.10.2026" }, "Up", "901|2.9.|2.10.|twoone|, 902|1.9.|3.10.||7/26" },
    { nullptr, { "", "4.10.2026" }, nullptr, "901|2.9.|4.10.|twoone|, 902|1.9.|3.10.||7/26" },
    { nullptr, { "", "5.10.2026" }, "Down", "901|2.9.|5.10.|twoone|, 902|1.9.|3.10.||7/26" },
    { &notes, { "three" }, "Up", "901|2.9.|5.10.|twoone|, 902|1.9.|3.10.|three|7/26" },
    { &dates, { "6.9.2026" }, nullptr, "901|6.9.|5.10.|twoone|, 902|1.9.|3.10.|three|7/26" },
  };
  for (const auto& sheet : sheets) {
    CAPTURE(sheet.Entries.join('|'));
    if (sheet.Number) window->SNotes.SelectPage(*sheet.Number);
    // When the keys that begin the edit are left out, the dates are still typed, but into a window
    // that is not editing. The expected rows are then the same as those of the sheet before, and
    // Ctrl with an arrow is left out too.
    if (sheet.Begins) Press("Alt+U");
    if (sheet.Begins) Press("O");
    for (const QString& entry : sheet.Entries) {
      // Entries are compared by address and not by text, so that Tab is left out before the first
      // one only, even if a later entry has the same text.
      if (&entry != &sheet.Entries.front()) Press("Tab");
      if (!entry.isEmpty()) Type(entry);
    }
    if (sheet.Begins) Press("Alt+O");
    if (sheet.Next) Press("Ctrl+" + QString(sheet.Next));
    // Both studies are read after each sheet. A value that went to the wrong record, or to a
    // neighbouring field, therefore shows at the sheet that caused it and not at the end.
    CHECK(house
              .Rows(R"(
      select SIDENT, to_char(SDZAPIS, 'fmdd.mm.'), to_char(SDNZAPIS, 'fmdd.mm.'), SPOZN, SCJ from STUDIUM order by 1)")
              .join(", ") == sheet.Rows);
  }
}

TEST_CASE("study edit: whoever has clicked into a field goes on there by the keys, whatever he did for one record") {
  TestHouse house(kStudies);
  RunningWindow window;
  window->SNotes.SelectPage(window->TSStav);
  const struct {
    TControl *Before, *Begins, *After;  // clicked into before the edit, and after something was typed
  } records[] = { { nullptr, &window->EditSDZapis, nullptr },
                  { &window->EditSDNZapis, &window->EditSDNZapis, nullptr },
                  { nullptr, &window->EditSDNZapis, &window->EditSKruh },
                  { nullptr, &window->EditSDNZapis, nullptr } };
  // This click is followed by an edit that is given up with Esc, with nothing typed. It must not
  // decide where the next record begins, so the first round below still expects EditSDZapis.
  ClickOn(window->EditSDNZapis);  // to copy it
  for (const char* key : { "Alt+U", "O", "Esc" }) Press(key);
  window->Bnext.Click();
  // The second round clicks into EditSDNZapis before its edit and then types and saves, so the
  // third round begins there without a click. In the third one the click into EditSKruh comes
  // after the typing; it belongs to that record alone, and the fourth round begins in EditSDNZapis
  // again.
  for (const auto& record : records) {
    if (record.Before) ClickOn(*record.Before);
    Press("Alt+U");
    Press("O");
    CHECK(record.Begins->Focused());
    if (record.Before) Press("Tab");  // its value is there already
    Type("1.9.2026");
    Press("Tab");
    if (record.After) ClickOn(*record.After);
    Press("Alt+O");
    // There are two studies in the list, so the way to the other one depends on which is current:
    // down from 901, up from 902.
    Press(window->QStudVyber["SIDENT"].AsInt() == 901 ? "Ctrl+Down" : "Ctrl+Up");
  }
  Press("Alt+U");
  Press("O");
  Press("Alt+N");
  CHECK_FALSE(window->chbCVysl.CanFocus());  // what is ticked between edits is stored nowhere
  Press("Alt+U");
  Press("O");
  // The focus is put on a check box of the edit, and then the edit is given up. The page chosen
  // next must stay in front and not be replaced by the one on which the focus was last.
  window->chbSPochvalaSP.SetFocus();
  Press("Esc");
  window->SNotes.SelectPage(window->TSInfo);
  CHECK(window->SNotes.ActivePage() == &window->TSInfo);
  window->SNotes.SelectPage(window->TSSkola);
  // The same rule on another page: a click between two edits names the field in which the next
  // edit begins.
  ClickOn(window->EditSPopSml);
  Press("Alt+U");
  Press("O");
  CHECK(window->EditSPopSml.Focused());
}

TEST_CASE("study edit: after a refusal that leads to the first field of a pile the next record begins there") {
  TestHouse house(kStudies);
  RunningWindow window;
  window->SNotes.SelectPage(window->TSStav);
  // Two records filled in from the same first field set up the habit that the rest of the test
  // relies on. Going down and then up ends at 901, the record where the round began.
  for (const char* next : { "Ctrl+Down", "Ctrl+Up" }) {
    Press("Alt+U");
    Press("O");
    CHECK(window->EditSDZapis.Focused());
    Type("1.9.2026");
    Press("Tab");
    Type("1.10.2026");
    Press("Alt+O");
    Press(next);
  }
  Press("Alt+U");
  Press("O");
  Press("Tab");
  // LeadTo is called directly in place of a refused save that points to a field. It moves the
  // focus back to the first field after Tab had left it, and this must not be taken for the user's
  // own choice of another place to begin.
  LeadTo(window->EditSDZapis);
  Press("Alt+N");
  Press("Ctrl+Down");
  Press("Alt+U");
  Press("O");
  CHECK(window->EditSDZapis.Focused());
  Press("Alt+N");
}

// ---- a save is whole or not at all

// Study 902 has a lesson that is examined already (INF103) and a scholarship of a month that has passed.
// All that study 901 has must stay.
static const QString kTeaching = R"(
  delete from ROZVST; delete from PZAPIS; delete from ROZVST_CEKARNA; delete from ROZVST_RL_CEKA;
  delete from ZKTRMHLIDA; delete from ZKTRMHLIDACAS; delete from STIP; delete from WSTIP; delete from ZKOUS where ZPOVINN = 'INF103';
  insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)
    values (902, '00002', '1', 'INF103', '2026', '2026', '1', 'K', '1', 'S');
  insert into ROZVST (RSSTUDENT, RSSKR, RSSEM, RSZPOVINN) values (902, '2026', '1', 'INF103');
  insert into ROZVST (RSSTUDENT, RSSKR, RSSEM, RSZPOVINN) select SIDENT, '2026', '1', 'INF101' from STUDIUM;
  insert into ROZVST (RSSTUDENT, RSSKR, RSSEM, RSZPOVINN) values (902, '2026', '2', 'INF102');
  insert into PZAPIS (PZSIDENT, PZSKR, PZSEMZAC, PZVERSE, PZPOVINN) values (901, '2027', '1', '1', 'INF301');
  insert into PZAPIS (PZSIDENT, PZSKR, PZSEMZAC, PZVERSE, PZPOVINN) values (902, '2027', '1', '1', 'INF102');
  insert into ROZVST_CEKARNA (RCID, RCSIDENT) select SIDENT, SIDENT from STUDIUM;
  insert into ROZVST_RL_CEKA (RRRCID) select SIDENT from STUDIUM;
  insert into ZKTRMHLIDA (ZTHSTUDENT) select SIDENT from STUDIUM;
  insert into ZKTRMHLIDACAS (ZTHCSTUDENT) select SIDENT from STUDIUM;
  insert into STIP (STIPID, SIDENT, ROKMES, CASTKA) values (1, 902, '202611', 100);
  insert into STIP (STIPID, SIDENT, ROKMES, CASTKA) values (2, 902, '202612', 100);
  insert into STIP (STIPID, SIDENT, ROKMES, CASTKA) select SIDENT, SIDENT, '202710', 100 from STUDIUM;
  insert into WSTIP (WIDENT, ROKMESOD, ROKMES, CASTKA) select SIDENT, '202711', '202711', 100 from STUDIUM)";

// The study's lessons, preliminary enrolments, months of scholarship granted or proposed, and places in waiting lists.
static QString TeachingOf(TestHouse& house, int study) {
  // The four lists are joined with '|', and an empty one still leaves its place. Study 902 as
  // kTeaching fills it gives "INF101 INF102 INF103|INF102|202611 202612 202710 202711|4"; a study
  // that has lost everything gives "|||0". The last part is a count over four tables, one row in
  // each.
  QStringList parts;
  for (const QString query :
       { "select RSZPOVINN from ROZVST where RSSTUDENT = %1 order by 1",
         "select PZPOVINN from PZAPIS where PZSIDENT = %1 order by 1",
         "select ROKMES from STIP where SIDENT = %1 union all select ROKMES from WSTIP where WIDENT = %1 order by 1",
         R"(select count(*) from (
                                    select RCSIDENT S from ROZVST_CEKARNA union all select RRRCID from ROZVST_RL_CEKA
                                    union all select ZTHSTUDENT from ZKTRMHLIDA
                                    union all select ZTHCSTUDENT from ZKTRMHLIDACAS) where S = %1)" })
    parts << house.Rows(query.arg(study)).join(' ');
  return parts.join('|');
}

// Begins an edit of the study and puts the values straight into the columns of QStud1, past the
// fields and their keys. An empty text clears a column. QVariantMap goes through its keys in
// alphabetical order, so SDSTAV is set before SSTAV however the caller lists them. The edit is
// left open: the caller saves or cancels it.
static void Edit(int study, const QVariantMap& typed) {
  RefreshStudentList({ .Sident = study });
  FStudent->MStEdit.Click();
  for (const auto& [column, value] : typed.asKeyValueRange()) FStudent->QStud1[column].Set(value);
}

TEST_CASE("study edit: whatever statement fails, a save leaves everything or nothing, and what was typed stays") {
  TestHouse house(kStudies + ";" + kTeaching);
  RunningWindow window;
  // The save opens a modal form, which would otherwise wait for a user. AtModal answers it with
  // OK. The hook is global, so the guard below clears it even when a failed REQUIRE leaves the
  // test early.
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  const QVariantMap typed{ { "SSTAV", "Z" },
                           { "SZSTAV", "3" },
                           { "SDSTAV", "1.12.2026" },
                           { "SFINANCE", "7" },
                           { "SDFINANCE", "1.11.2026" },
                           { "SARCPRIJMENI", "Adam" },
                           { "SARCJMENO", "Petr" } };
  // The helper is given the three things it needs to repeat the save with a failing statement: the
  // row, how to type the values again and how to save.
  const int refused = CheckAllOrNothing(
      house,
      { .Row = window->QStud1, .Type = [&] { Edit(902, typed); }, .Save = [&] { window->BStudPostRefresh.Click(); } });
  // The lower bound keeps the test from passing on nothing: if the failures were not provoked, the
  // checks of the helper would have had no save to look at.
  CHECK(refused > 20);
  // In the end one save has gone through, so the row and the history must hold the whole change.
  // "SS" is the state S that was left, "MN1" the former financing 1.
  CHECK(house.Rows("select SSTAV, SZSTAV, SDSTAV, SFINANCE, SKDO from STUDIUM where SIDENT = 902") ==
        QStringList{ "Z|3|2026-12-01 00:00:00|7|REFERENT" });
  CHECK(house.Rows("select HTYP || HPODTYP || HINFO from HIST order by HID").join(' ') == "SS MN1");
}

TEST_CASE("study edit: a look-up that fails in the checks is told once, and nothing is asked on its strength") {
  TestHouse house(kStudies);
  RunningWindow window;
  int refused = 0;
  // Each round makes a later statement fail: the first, the second and so on. As long as the
  // failure falls into the checks, the save is refused with the sentence looked for below; the
  // first round with another outcome has got past the checks and ends the loop.
  for (int number = 1;; ++number) {
    CAPTURE(number);
    house.Run("update STUDIUM set SPOZN = null");  // no answer is kept from the round before
    // A refused save leaves the edit open with what was typed, so the edit has to be begun in the
    // first round only.
    if (!window->Editing()) Edit(902, { { "SPOZN", "napsáno" } });
    // The failure holds for the rest of this round. It is gone before the update at the start of
    // the next round, which has to succeed.
    const FailingStatement failing(house, number);
    window->BStudPostRefresh.Click();
    const QString said = QString::fromStdString(window.Said.Take());
    if (!said.contains("nepodařilo zkontrolovat")) break;
    ++refused;
    CAPTURE(said);
    CHECK(said.startsWith("Záznam nebyl uložen, protože se jej nepodařilo zkontrolovat.\n"));
    // One error of the database may appear in the message once. A check that went on with the
    // missing answer would add errors or questions of its own.
    CHECK(said.count("ORA-") == 1);
  }
  CHECK(refused > 5);
  // The typed note is dropped from the row first, so that the cancel button finds no change. This
  // window has been given no answers for a question whether to throw changes away.
  window->QStud1.Cancel();
  window->BStudCancel.Click();
}

TEST_CASE("study edit: a save without a change keeps every column, also those that a colleague has just filled") {
  TestHouse house(kStudies + R"(;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZVT, ZSPLSEM, ZSPLCELK, ZDATUM)
      values (901, '00001', '1', 'INF101', '2026', '2026', '1', '1', '1', '1', 'S', 'S', date '2026-12-01');
    update OBOR set NOBOR2 = NOBOR1 where KOD = 'BINF';
    update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01', SARCPRIJMENI = 'Černá', SARCJMENO = 'Eva',
                       SNOBOR2 = SNOBOR1, SABSPRUM = 120, SKRUH = '3', SPOZN = 'poznámka',
                       SKDO = 'REFERENT', SDT = sysdate
     where SIDENT = 901)");
  RunningWindow window({ "Ano" });
  // The columns are filled in one round and emptied in the other, since a save could lose a value
  // as well as bring back an old one. Both changes reach the database after the window has been
  // opened.
  for (const QString change : { "SCVYSL = '1', SDIPLRODNEPRIJ = 'A', STEVORJAZYKENG = 'T', SDIPLOBOR = 'XXXXX'",
                                "SCVYSL = null, SDIPLRODNEPRIJ = 'N', STEVORJAZYKENG = null, SDIPLOBOR = null" }) {
    CAPTURE(change);
    house.Run("update STUDIUM set " + change + " where SIDENT = 901");
    // The whole row is compared, not chosen columns, so that a column added later is covered too.
    // SKDO already holds REFERENT, the name that a save writes, so the stamp makes no difference
    // here.
    const QStringList before = house.Rows("select * from STUDIUM order by SIDENT");
    window->MStEdit.Click();
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    INFO(said);
    CHECK(said.find("má být studium absolvováno") == std::string::npos);  // it was at the graduation
    REQUIRE_FALSE(window->Editing());
    CHECK(house.Rows("select * from STUDIUM order by SIDENT").join('\n') == before.join('\n'));
  }
  // Nothing has changed, so there is no former value to keep, and the two saves must not leave an
  // entry.
  CHECK(house.Value("select count(*) from HIST") == "0");
}

TEST_CASE("study edit: a check of a graduate's data that a colleague made during the edit goes with his graduation") {
  TestHouse house(kStudies + "; update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01' where SIDENT = 901");
  RunningWindow window({ "Ano" });
  Edit(901, { { "SSTAV", "S" }, { "SDSTAV", "2.12.2026" } });
  // The colleague's check is written after the edit was begun. The first save must refuse and show
  // his value. The second one goes through, because the user has now seen it, and takes the check
  // away together with the graduation.
  house.Run("update STUDIUM set SDKONTRTISKDIPL = date '2026-12-03', SKDOKONTRTISKDIPL = 'KOLEGA' where SIDENT = 901");
  window->BStudPostRefresh.Click();
  std::string said = window.Said.Take();
  INFO(said);
  CHECK(said.find("Kontrola údajů pro doklady o absolvování: nyní \"03.12.2026\"") != std::string::npos);
  window->BStudPostRefresh.Click();
  said = window.Said.Take();
  CHECK(said.find("doklady o absolvování (03.12.2026) už neplatí") != std::string::npos);
  // The three columns are joined, and empty ones add nothing, so "S" alone means that both columns
  // of the check have been cleared.
  CHECK(house.Value("select SSTAV || SDKONTRTISKDIPL || SKDOKONTRTISKDIPL from STUDIUM where SIDENT = 901") == "S");
}

TEST_CASE(
    "study edit: a graduation that is taken back names the title and the number of the diploma, whatever follows it") {
  // The graduation is left once for a running study and once for an end. The reason SZSTAV belongs
  // to the end only, so it is typed as 3 for Z and left empty for S. What the user is told must be
  // the same for both.
  for (const char* state : { "S", "Z" }) {
    CAPTURE(QString(state));
    TestHouse house(kStudies + R"(;
      update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01', SDIPL = '2026/00001', SARCPRIJMENI = 'Černá',
                         SARCJMENO = 'Eva', SDKONTRTISKDIPL = date '2026-12-03', SKDOKONTRTISKDIPL = 'REFERENT'
       where SIDENT = 901)");
    RunningWindow window({ "Ano" });
    Edit(901, { { "SSTAV", state }, { "SZSTAV", *state == 'Z' ? "3" : "" }, { "SDSTAV", "2.12.2026" } });
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    INFO(said);
    CHECK(house.Value("select SSTAV from STUDIUM where SIDENT = 901") == state);
    CHECK(said.find("odstranit titul získaný absolvováním") != std::string::npos);
    CHECK(said.find("zůstalo číslo diplomu 2026/00001") != std::string::npos);
    CHECK(said.find("doklady o absolvování (03.12.2026) už neplatí") != std::string::npos);
    CHECK(house.Value("select SDKONTRTISKDIPL || SKDOKONTRTISKDIPL from STUDIUM where SIDENT = 901").isEmpty());
  }
}

TEST_CASE(
    "study edit: an end or an interruption that is taken back leaves no trace, whichever state was entered first") {
  // Reason names the column of the reason, not its value: SZSTAV for an end, SPSTAV for an
  // interruption. Both get the value 3. Until stays empty for an end.
  const struct {
    const char *State, *Reason, *Since, *Until;
  } cases[] = {
    { "Z", "SZSTAV", "30.9.2026", "" },  // of the year before, although the new one has begun already
    { "P", "SPSTAV", "20.9.2026", "30.9.2027" },
    { "Z", "SZSTAV", "1.12.2026", "" },
  };
  for (const auto& [state, reason, since, until] : cases) {
    CAPTURE(since);
    TestHouse house(kStudies + R"(;
      update STUDIUM set SDSTAV = date '2026-10-01';
      insert into HIST (HID, HTAB, HIDENT, HTYP, HPODTYP, HDATUM, HTRIDA, HSKR)
        select SIDENT, 'S', SIDENT, 'S', 'S', date '2025-09-15', '6', '2025' from STUDIUM)");
    RunningWindow window({ "Ano" });
    // The first case ends the study on 30.9.2026, the day before the present state began on
    // 1.10.2026, so the day of the wrong state may lie before the one it replaces.
    Edit(901, { { "SSTAV", state },
                { reason, "3" },
                { "SDSTAV", since },
                { "SDOSTAV", until },
                { "SARCPRIJMENI", "Černá" },
                { "SARCJMENO", "Eva" } });
    window->BStudPostRefresh.Click();
    REQUIRE(house.Value("select SSTAV from STUDIUM where SIDENT = 901") == state);
    // No SDSTAV is typed here. The save itself has to find 01.10.2026, the day since when the
    // study had been running before the wrong state was entered.
    Edit(901, { { "SSTAV", "S" }, { reason, "" }, { "SDOSTAV", "" } });
    window->BStudPostRefresh.Click();
    INFO(window.Said.Take());
    CHECK(house.Value("select SSTAV || ' ' || to_char(SDSTAV, 'DD.MM.YYYY') from STUDIUM where SIDENT = 901") ==
          "S 01.10.2026");
    // Only the two entries prepared for 2025 may count as valid history. What the first save wrote
    // about the state S that it left must not remain among them.
    CHECK(house.Rows(
              "select HIDENT, HPODTYP, to_char(HDATUM, 'YYYY') from PLATNA_HISTORIE where HTYP = 'S' order by HID") ==
          QStringList{ "901|S|2025", "902|S|2025" });
  }
}

TEST_CASE("study edit: an end that is taken back names the fees that it has voided") {
  TestHouse house(kStudies + R"(;
    delete from POPLATKY;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, SP1TYP, ACASTKA, PLATNOSTOD)
      select SIDENT, SIDENT, 'SDE', 'S', 'A', 12000, date '2027-03-01' from STUDIUM;
    update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-12-01' where SIDENT = 901)");
  // The end on 1.12.2026 lies before the fee that begins on 1.3.2027, so the instalment check
  // turns the fee of 901 from S to N. Study 902 goes on, and its fee stays S.
  CheckInstalments();
  REQUIRE(house.Rows("select STAV from POPLATKY order by ID").join(' ') == "N S");
  RunningWindow window({ "Ano" });
  // The new end, 10.3.2027, lies after 1.3.2027, so the student studies when the fee begins. The
  // fee that the former end had made void is therefore named, with its count of 1.
  Edit(901, { { "SDSTAV", "10.3.2027" }, { "SARCPRIJMENI", "Černá" }, { "SARCJMENO", "Eva" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("Původní konec studia zneplatnil poplatky za studium (1×).") != std::string::npos);
  house.Run("update STUDIUM set SDSTAV = date '2026-12-24' where SIDENT = 901");  // entered ahead
  // The end of 24.12.2026 is still ahead of the clock of the test, 21.12.2026. Taking it back must
  // name the voided fee in the same way as moving it did, only in other words.
  Edit(901, { { "SSTAV", "S" }, { "SZSTAV", "" }, { "SDSTAV", "24.12.2026" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("poplatky za studium, které konec studia zneplatnil (1×)") != std::string::npos);
}

TEST_CASE("study edit: an end that is taken back names the study that has begun instead") {
  // Study 902 begins on 15.12.2026, after 901 has ended on 1.12.2026, and carries SOIDENT 911. As
  // long as 901 is closed the two do not meet; once 901 runs again they overlap, and the message
  // gives the number of the other study.
  TestHouse house(kStudies + R"(;
    update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-12-01' where SIDENT = 901;
    update STUDIUM set SOIDENT = 911, SDSTUPR = date '2026-12-15' where SIDENT = 902)");
  RunningWindow window({ "Ano" });
  Edit(901, { { "SSTAV", "S" }, { "SZSTAV", "" }, { "SDSTAV", "1.12.2026" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("Obnovené studium je duplicitní k ID studia 902.") != std::string::npos);
}

TEST_CASE("study edit: a fee that an interruption had made manual is reminded of again when the student studies then") {
  // The fee begins on 1.3.2027. A return on 15.2.2027 comes before it, so it goes back from M to
  // A; one on 15.3.2027 comes after it, and it stays M. The second fee was M from the start and
  // stays so in all four cases, since the interruption did not make it manual.
  const std::pair<const char*, const char*> cases[] = { { "1.12.2026", "A M" },    // it is taken back
                                                        { "15.2.2027", "A M" },    // he returns sooner
                                                        { "15.3.2027", "M M" },    // too late for this fee
                                                        { "16.2.2027", "M M" } };  // nobody knows who made it manual
  for (const auto& [returned, expected] : cases) {
    CAPTURE(std::string(returned));
    TestHouse house(kStudies + R"(;
      delete from POPLATKY;
      insert into POPLATKY (ID, PIDENT, TYP, STAV, SP1TYP, ACASTKA, SP1CASTKA, VYROZUMENI, PLATNOSTOD)
        select ID, 901, 'SDE', 'S', 'A', 12000, 12000, 'S', date '2027-03-01'
          from (select 1 ID from DUAL union all select 2 from DUAL);
      update POPLATKY set SP1TYP = 'M' where ID = 2)");
    const auto kinds = [&] { return house.Rows("select SP1TYP from POPLATKY order by ID").join(' '); };
    RunningWindow window({ "Ano" });
    Edit(901, { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.9.2027" } });
    window->BStudPostRefresh.Click();
    CheckInstalments();
    // The instalment check has made the first fee manual because of the interruption. Without this
    // state the cases that expect "M M" would prove nothing about the return.
    REQUIRE(kinds() == "M M");
    // The row alone does not tell whether the fee became manual by the interruption or by hand.
    // With ZZZL_STUDIUM emptied there is no trace to decide by, and the fee is left as it is.
    if (returned == std::string("16.2.2027")) house.Run("delete from ZZZL_STUDIUM");
    Edit(901, { { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDSTAV", returned }, { "SDOSTAV", "" } });
    window->BStudPostRefresh.Click();
    INFO(window.Said.Take());
    CHECK(kinds() == expected);
  }
}

TEST_CASE("study edit: proposals that return with a cancelled plan follow the decision that was made meanwhile") {
  TestHouse house(kStudies + R"(;
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
    insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, ROKMES, CASTKA, IDROZH) values (901, 'DOK', '202702', '202702', 50, 801);
    insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, ROKMES, CASTKA, IDROZH) values (901, 'DOK', '202703', '202703', 50, 801))");
  // Enters one decision under a single number in three tables: the delivery, the decision valid
  // from the given month, and its amounts for February and March 2027.
  const auto decide = [&](int id, const char* since, int amount) {
    house.Run(QString(R"(
      insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU) values (%1, 901, 'ROZS12');
      insert into DP_ROZHODNUTI (ID, SIDENT, SKR, OBDOBIOD, ID_ROZHODNUTI) values (%1, 901, '2026', '%2', %1);
      insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, VYPLATIT)
        select %1, '202702', %3 from DUAL union all select %1, '202703', %3 from DUAL)")
                  .arg(id)
                  .arg(since)
                  .arg(amount));
  };
  decide(801, "202610", 50);
  RunningWindow window({ "Ano" });
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  // The planned interruption from 1.2.2027 covers both proposals, 202702 and 202703, so the save
  // deletes them. The second decision is entered while they are gone.
  Edit(901, { { "SNSTAV", "P" }, { "SNPSTAV", "1" }, { "SDNSTAV", "1.2.2027" }, { "SDONSTAV", "31.8.2027" } });
  window->BStudPostRefresh.Click();
  INFO(window.Said.Take());
  REQUIRE(house.Value("select count(*) from WSTIP") == "0");
  decide(802, "202703", 70);
  Edit(901, { { "SNSTAV", "" }, { "SDNSTAV", "" }, { "SDONSTAV", "" } });
  window->BStudPostRefresh.Click();
  // February returns as it was, 50 from decision 801. March follows decision 802, which holds from
  // 202703, and gets 70. The new decision has an amount for February too, but it does not hold for
  // that month yet, so that amount must not be used.
  CHECK(house.Rows("select ROKMES, CASTKA, IDROZH from WSTIP order by 1").join(' ') == "202702|50|801 202703|70|802");
}

TEST_CASE("study edit: who returns without proposals of the doctoral scholarship that he had is named") {
  const QString paid = "insert into STIP (SIDENT, TYPSTIP, ROKMES) values (901, 'DOK', '202612');";
  const struct {
    // Completes the insert into WSTIP with which the setup ends: the month, the column WDP and the
    // rest of the select. The last case goes further and appends a whole insert into STIP after a
    // semicolon.
    QString Proposals;
    bool Missing, Lost = false;
    QString Ended = "2026-05-31";
  } cases[] = { { "'202611', null from DUAL", true, false, "2026-10-20" },  // with the interruption
                { "'202612', null from DUAL", false },
                { "'202612', sysdate from DUAL", true, true },  // and it began in the same month
                { "'202612', sysdate from DUAL;" + paid, false } };
  // The return is on 5.12.2026, so the month 202612 decides. A proposal for November alone does
  // not cover it. A proposal with WDP filled does not count either, and the message then says that
  // the month was deleted, unless a paid scholarship for 202612 stands in STIP.
  for (const auto& [proposals, missing, lost, ended] : cases) {
    CAPTURE(proposals);
    TestHouse house(kStudies + R"(; delete from WSTIP; delete from STIP; delete from DP_ROZHODNUTI; delete from DP_MFVS;
      update STUDIUM set SSTAVPHDSTIP = '2', SDSTAVPHDSTIP = date ')" +
                    ended + R"(';
      update STUDIUM set SSTAV = 'P', SPSTAV = '1', SDSTAV = date '2026-10-20', SDOSTAV = date '2027-01-31';
      insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
      insert into DP_ROZHODNUTI (ID, SIDENT, ID_ROZHODNUTI) select SIDENT, SIDENT, 1 from STUDIUM;
      insert into WSTIP (WIDENT, TYPSTIP, ROKMES, WDP) select 901, 'DOK', )" +
                    proposals);
    RunningWindow window({ "Ano" });
    Edit(901, { { "SSTAV", "S" }, { "SDSTAV", "5.12.2026" } });
    window->BStudPostRefresh.Click();
    REQUIRE_FALSE(window->Editing());
    const std::string said = window.Said.Take();
    CHECK((said.find("nemá návrhy doktorského") != std::string::npos) == missing);
    CHECK((said.find("stipendium za 2026/12 smazalo") != std::string::npos) == lost);
    // The third sentence depends on the day when the doctoral scholarship ended: only 2026-10-20
    // is also the day when the interruption began. An end on 2026-05-31 has nothing to do with the
    // interruption and must not be put down to it.
    CHECK((said.find("skončilo přerušením") != std::string::npos) == (ended == "2026-10-20"));
  }
}

TEST_CASE("study edit: who returns hears of scholarships that the interruption has deleted for the months after it") {
  const struct {
    int Study;
    bool Told, EnteredAsEnd = false;
  } cases[] = { { 901, true }, { 902, false }, { 901, true, true } };
  // Both studies have scholarships for 202612 and 202701, and 901 has one for 202703 too. The
  // return is on 13.2.2027, so 202703 is the one month after it: 901 hears of 1, 902 of none. In
  // the third case the months were deleted by an end that was then corrected into the
  // interruption, and the message must still come.
  for (const auto& [study, told, enteredAsEnd] : cases) {
    CAPTURE(enteredAsEnd);
    TestHouse house(kStudies + R"(; delete from DP_MFVS; delete from STIP;
      insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA)
        select SIDENT, 'PRO', KOD, 100 from STUDIUM, (select '202612' KOD from DUAL union all select '202701' from DUAL);
      insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA) values (901, 'PRO', '202703', 100))");
    RunningWindow window({ "Ano" });
    AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
    const auto back = qScopeGuard([] { AtModal = nullptr; });
    const auto save = [&](const QVariantMap& typed) {
      // What was said by earlier saves is thrown away first, so the returned text belongs to this
      // save alone.
      window.Said.Take();
      Edit(study, typed);
      window->BStudPostRefresh.Click();
      REQUIRE_FALSE(window->Editing());
      return window.Said.Take();
    };
    // The clock moves before each save, to 21.12., 22.12. and 15.2. The saves thus lie on
    // different days, as they do when an end is entered, corrected the next day and followed by a
    // return two months later.
    house.SetNow("2026-12-21 10:00:00");
    if (enteredAsEnd)
      save({ { "SSTAV", "Z" },
             { "SZSTAV", "3" },
             { "SDSTAV", "1.12.2026" },
             { "SARCPRIJMENI", "Černá" },
             { "SARCJMENO", "Eva" } });
    house.SetNow("2026-12-22 10:00:00");
    save({ { "SSTAV", "P" },
           { "SZSTAV", "" },
           { "SPSTAV", "1" },
           { "SDSTAV", "1.12.2026" },
           { "SDOSTAV", "12.2.2027" } });
    house.SetNow("2027-02-15 10:00:00");
    const std::string said = save({ { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDSTAV", "13.2.2027" }, { "SDOSTAV", "" } });
    INFO(said);
    CHECK((said.find("stipendia za měsíce po návratu (1×)") != std::string::npos) == told);
  }
}

TEST_CASE("study edit: whoever corrects an end into the return from an interruption hears what that has deleted") {
  TestHouse house(kStudies + R"(; delete from DP_MFVS; delete from STIP; delete from STIPARCH;
    insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA) values (901, 'PRO', '202703', 100))");
  RunningWindow window({ "Ano" });
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  const auto save = [&](const QVariantMap& typed) {
    window.Said.Take();
    Edit(901, typed);
    window->BStudPostRefresh.Click();
    REQUIRE_FALSE(window->Editing());
    return QString::fromStdString(window.Said.Take());
  };
  // The interruption deletes the scholarship for 202703. The end entered afterwards finds nothing
  // more to delete, so what the last save reports must be traced back past it to the interruption.
  save({ { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "31.8.2027" } });
  house.SetNow("2027-02-15 10:00:00");
  save({ { "SSTAV", "Z" },
         { "SZSTAV", "3" },
         { "SPSTAV", "" },
         { "SDSTAV", "13.2.2027" },
         { "SDOSTAV", "" },
         { "SARCPRIJMENI", "Černá" },
         { "SARCJMENO", "Eva" } });
  // No day is typed. The 13.2.2027 entered with the end becomes the day of the return, and 202703
  // lies after it, which gives the count of 1.
  CHECK(save({ { "SSTAV", "S" }, { "SZSTAV", "" } }).contains("stipendia za měsíce po návratu (1×)"));
}

TEST_CASE("study edit: scholarships that come back with an interruption are not to be entered again") {
  TestHouse house(kStudies + R"(; delete from DP_MFVS; delete from STIP; update STUDIUM set SSKR = 2025;
    insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA) values (901, 'PRO', '202703', 100))");
  RunningWindow window({ "Ano" });
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  Edit(901, { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "12.2.2027" } });
  window->BStudPostRefresh.Click();
  INFO(window.Said.Take());
  REQUIRE(house.Value("select count(*) from STIP") == "0");
  // The state S is entered with the same day on which the interruption began, so the interruption
  // is taken back as a whole, although the academic year changes in the same save. The scholarship
  // comes back by itself, and a call to enter it again would lead to its being paid twice.
  Edit(901, { { "SSKR", "2026" }, { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "" } });
  window->BStudPostRefresh.Click();
  const std::string said = window.Said.Take();
  INFO(said);
  CHECK(house.Value("select count(*) from STIP") == "1");
  CHECK(said.find("po návratu") == std::string::npos);
}

TEST_CASE("study edit: an end that is moved or taken back gives back the scholarships that it has deleted, each once") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SDSOCSTIP = date '2026-10-01';
    insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA)
      select 901, 'PRO', '202611', 100 from DUAL union all select 901, 'PRO', '202612', 100 from DUAL
      union all select 901, 'PRO', '202701', 100 from DUAL;
    insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA) values (902, 'PRO', '202701', 100);
    insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, ROKMES, CASTKA) values (901, 'DOK', '202702', '202702', 50);
    insert into WSTIP (WIDENT, TYPSTIP, ROKMES, CASTKA) values (901, 'DOK', '202703', 50))");
  // Granted and proposed scholarships are read together, ordered by study and month. A row that
  // came back twice would show as a repeated entry.
  const QString paid =
      "select SIDENT, ROKMES, CASTKA from STIP union all select WIDENT, ROKMES, CASTKA from WSTIP order by 1, 2";
  const QString before = house.Rows(paid).join(' ');
  RunningWindow window({ "Ano" });
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  Edit(901, { { "SSTAV", "Z" },
              { "SZSTAV", "3" },
              { "SDSTAV", "3.12.2026" },
              { "SARCPRIJMENI", "Černá" },
              { "SARCJMENO", "Eva" } });
  window->BStudPostRefresh.Click();
  INFO(window.Said.Take());
  // The end on 3.12.2026 takes December and everything later away from 901, from both tables.
  // November stays, and so does the scholarship of 902.
  REQUIRE(house.Rows(paid).join(' ') == "901|202611|100 902|202701|100");
  const auto moveEnd = [&](const char* day) {
    Edit(901, { { "SDSTAV", day } });
    window->BStudPostRefresh.Click();
    return house.Rows(paid).join(' ');
  };
  // The month of the end itself is not paid: an end on 2.1.2027 gives December back but not
  // January. The end is then moved to and fro once more, because the second deletion of the same
  // month must not lead to two rows when it comes back again.
  CHECK(moveEnd("2.1.2027") == "901|202611|100 901|202612|100 902|202701|100");
  CHECK(moveEnd("2.12.2026") == "901|202611|100 902|202701|100");
  CHECK(moveEnd("2.1.2027") == "901|202611|100 901|202612|100 902|202701|100");
  // The proposal for 202703 is entered by hand while the old one is still deleted. Taking the end
  // back must see that the month is covered and not add the old one to it.
  house.Run("insert into WSTIP (WIDENT, TYPSTIP, ROKMES, CASTKA) values (901, 'DOK', '202703', 50)");  // anew
  Edit(901, { { "SSTAV", "S" }, { "SZSTAV", "" }, { "SDSTAV", "1.12.2026" } });
  window->BStudPostRefresh.Click();
  CHECK(house.Rows(paid).join(' ') == before);
  CHECK(house.Value("select SDOSOCSTIP from STUDIUM where SIDENT = 901") == "");
  // The end stood on 2.1.2027 last, so January 2027 is the one scholarship still missing. Of the
  // two proposals 202703 has been entered anew, which leaves 202702. This gives 1 and 1.
  CHECK(window.Said.Take().find("stipendia (1×), návrhy stipendií (1×)") != std::string::npos);

  // Nothing of a month that is closed meanwhile is paid any more.
  Edit(901, { { "SSTAV", "Z" },
              { "SZSTAV", "3" },
              { "SDSTAV", "1.12.2026" },
              { "SARCPRIJMENI", "Černá" },
              { "SARCJMENO", "Eva" } });
  window->BStudPostRefresh.Click();
  house.Run(R"(
    delete from STIP_MESIC; insert into STIP_MESIC values ('90010', '202703');
    insert into STIPARCH (SIDENT, TYPSTIP, ROKMES, CASTKA, KDY)
      select 901, 'UCE', '202612', 80, date '2026-12-01' from DUAL union all select 901, 'UCE', '202612', -80, sysdate + 1 from DUAL
      union all select 901, 'UCE', '202610', 80, null from DUAL union all select 901, 'UCE', '202610', -80, date '2026-11-02' from DUAL)");
  Edit(901, { { "SSTAV", "S" }, { "SZSTAV", "" }, { "SDSTAV", "1.12.2026" } });
  window->BStudPostRefresh.Click();
  // With 202703 in STIP_MESIC the months before it no longer come back: December and January from
  // STIP and 202702 from WSTIP. The proposal for 202703 still does.
  CHECK(house.Rows(paid).join(' ') == "901|202611|100 901|202703|50 902|202701|100");
  // Three of the four are the months not given back. The fourth is the archived payment for
  // 202612, whose -80 is dated after the end was entered. The payment for 202610 was returned on
  // 2.11.2026, before that, and is not counted.
  CHECK(window.Said.Take().find("mezitím uzavřely (4×)") != std::string::npos);  // one of them he has paid back since
}

TEST_CASE(
    "study edit: whoever is not interrupted after all, or later, or studies full time again, gets his scholarships") {
  TestHouse house(kStudies + R"(;
    insert into FDOPARAM (FID, DRUH, FST, OBOR, FAKULTA, SPLATI, MAXROC, DELKA)
      select 700 + rownum, 'D', KOD, 'BINF', '90010', 'T', 4, '40' from FST where KOD in ('D', 'E');
    update STUDIUM set SDRUH = 'D', SFST = 'D', SVZDPREDCH = 'T', SSTAVPHDSTIP = '1' where SIDENT = 902;
    insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA)
      select SIDENT, 'PRO', KOD, 100 from STUDIUM, (select '202612' KOD from DUAL union all select '202701' from DUAL
                                                    union all select '202702' from DUAL))");
  RunningWindow window({ "Ano" });
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  // One save and what is left after it. Months holds the last two digits of the months still in
  // STIP, so "12 01" means 202612 and 202701.
  struct Step {
    QVariantMap Typed;
    const char* Months;
  };
  // Each list is a chain of saves on one study. An interruption from 5.1.2027 leaves December;
  // moved to 5.2.2027 it gives January back, and taken back it gives February too. In the second
  // list the plan turns into an interruption that holds, from the same day, which changes nothing.
  // In the third the change to the form E stops the scholarship, and the return to D brings it
  // back.
  const std::vector<std::vector<Step>> cases = {
    { { { { "SNSTAV", "P" }, { "SNPSTAV", "1" }, { "SDNSTAV", "5.1.2027" }, { "SDONSTAV", "12.9.2027" } }, "12" },
      { { { "SDNSTAV", "5.2.2027" } }, "12 01" },
      { { { "SDNSTAV", "5.1.2027" } }, "12" },
      { { { "SNSTAV", "" }, { "SNPSTAV", "" }, { "SDNSTAV", "" }, { "SDONSTAV", "" } }, "12 01 02" } },
    {
        { { { "SNSTAV", "P" }, { "SNPSTAV", "1" }, { "SDNSTAV", "5.1.2027" }, { "SDONSTAV", "12.9.2027" } }, "12" },
        { { { "SSTAV", "P" },
            { "SPSTAV", "1" },
            { "SDSTAV", "5.1.2027" },
            { "SDOSTAV", "12.9.2027" },
            { "SNSTAV", "" },
            { "SNPSTAV", "" },
            { "SDNSTAV", "" },
            { "SDONSTAV", "" } },
          "12" },
        { { { "SDSTAV", "5.2.2027" } }, "12 01" },
        { { { "SPSTAV", "3" }, { "SDSTAV", "5.3.2027" } }, "12 01" },  // interrupted since before for another reason
    },
    { { { { "SFST", "E" }, { "SDDRUHFST", "5.1.2027" } }, "12" },
      { { { "SDDRUHFST", "5.2.2027" } }, "12 01" },
      { { { "SDDRUHFST", "5.1.2027" } }, "12" },
      { { { "SFST", "D" }, { "SDDRUHFST", "5.1.2027" } }, "12 01 02" } },
  };
  for (const auto& steps : cases) {
    // The last list is about the form of study and needs the doctoral study that the setup has
    // made of 902. The other lists run on 901.
    const int study = &steps == &cases.back() ? 902 : 901;
    for (const auto& [typed, months] : steps) {
      CAPTURE(typed.keys().join(' '));
      Edit(study, typed);
      window->BStudPostRefresh.Click();
      CAPTURE(window.Said.Take());
      REQUIRE_FALSE(window->Editing());
      CHECK(house.Rows(QString("select substr(ROKMES, 5) from STIP where SIDENT = %1 order by ROKMES").arg(study))
                .join(' ') == months);
    }
    // The lists share one house, so the state is put back between them; the scholarships have come
    // back or been left by the list before.
    house.Run("update STUDIUM set SSTAV = 'S', SPSTAV = null, SDSTAV = date '2026-09-14', SDOSTAV = null");
  }
}

TEST_CASE("study edit: a colleague's save during the edit is named, and a second OK writes the right history") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ano" });
  Edit(902, { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.9.2027" } });
  house.Run(
      "update STUDIUM set SSTAV = 'Z', SZSTAV = '1', SDSTAV = date '2026-11-01', SARCPRIJMENI = 'Dřívější',"
      " SDIPLRODNEPRIJ = 'A' where SIDENT = 902");
  // The first save is refused, names the colleague's change and writes nothing, so the database
  // still shows his Z.
  window->BStudPostRefresh.Click();
  const std::string said = window.Said.Take();
  INFO(said);
  CHECK(said.find("Záznam mezitím změnil jiný uživatel.\nStudijní stav: nyní \"Z\"") != std::string::npos);
  CHECK(house.Value("select SSTAV from STUDIUM where SIDENT = 902") == "Z");
  window->BStudPostRefresh.Click();
  // The second save writes what was typed over the colleague's state. SDIPLRODNEPRIJ was not
  // touched by the user and keeps the colleague's value A. The archived surname came with the end
  // and goes with it.
  CHECK(house.Rows("select SSTAV, SDIPLRODNEPRIJ, SARCPRIJMENI from STUDIUM where SIDENT = 902") ==
        QStringList{ "P|A|" });
  // The history must speak of the state that was really left: Z since 2026-11-01, as the colleague
  // saved it, and not the S that the user saw when the edit began.
  CHECK(house.Rows("select HTYP || HPODTYP, HDATUM from HIST") == QStringList{ "SZ|2026-11-01 00:00:00" });
}

TEST_CASE("study edit: no command and no other window takes the edited study away") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ano" });
  Edit(902, { { "SPOZN", "napsáno" } });
  for (const TMenuItem* item : { &window->MObnova, &window->MFil3, &window->MRychlyFiltr, &window->MRole })
    CHECK_FALSE(item->Enabled());
  CHECK_FALSE(window->TZrusVyberSemafor.Enabled());
  // The deletion gives the refresh something to show. The commands below are called directly, past
  // the disabled menu, because other windows can call them too. If one of them loaded the list
  // now, the edited row or the text typed into it could be lost.
  house.Run("delete from STUDIUM where SIDENT = 901");
  window->MObnovaClick();
  SetOpenQStudVyber();
  window->RefreshList("901");
  // Where the move is asked for in code, it must fail with an error and not be passed over
  // quietly, so that the caller does not go on as if it stood on another record.
  CHECK_THROWS_AS(window->PriorRecord(), Error);
  CHECK(window->CurrentKey() == "902");
  CHECK(window->QStud1["SPOZN"].Text() == "napsáno");
  CHECK_FALSE(window->TSZkousky.TabVisible());

  window->BStudCancel.Click();
  CHECK_FALSE(window->Editing());
  CHECK(window->QStudVyber.Count() == 1);  // the refresh has waited
  CHECK(window->MObnova.Enabled());
}

TEST_CASE("study edit: what is locked follows the role and the study, not the study before") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SDRUH = 'D' where SIDENT = 901;
    insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('dipl_uc', 'ustav_ze_skolitele', '90010', '1'))");
  RunningWindow window;
  // The two studies are edited one after the other in the same window. The lock set for 901, a
  // doctoral study with the setting for its faculty, has to be lifted again for 902.
  for (const auto& [study, locked] : { std::pair(901, true), { 902, false } }) {
    Edit(study, {});
    CHECK(window->EditSUSTAV.ReadOnly() == locked);
    CHECK(window->BTsustav.Enabled() == !locked);
    CHECK_FALSE(window->EditSSTAV.ReadOnly());
    window->BStudCancel.Click();
  }
  // Group is the number of the bit that stands for the column's group in the mask of columns that
  // may be written. Clearing it takes away the right for the whole group. SetupStudentWindow() has
  // to run afterwards for the window to follow the changed rights.
  CurrentRights.StudPolozkyPsat &= ~(1 << window->QStud1["SSTAV"].Group);
  SetupStudentWindow();
  Edit(902, {});
  CHECK(window->EditSSTAV.ReadOnly());
  CHECK_FALSE(window->cbSStav.Enabled());
  window->BStudCancel.Click();
  CHECK_FALSE(window->TSCvyslSZ.Enabled());
}

TEST_CASE("study edit: nothing typed is given up without a question") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ne", "Ano" });
  window->MStEdit.Click();
  // Nothing was typed, so the cancel asks nothing and uses up no answer. "Ne" is still there for
  // the first real question.
  window->BStudCancel.Click();
  CHECK(window.Said.Take() == "");
  CHECK_FALSE(window->Editing());

  window->MStEdit.Click();
  TabTo("EditSFINANCE");
  Type("7");  // still in the field
  // The text is still in the field and not in the row, so a look at the row alone would find no
  // change. Closing is refused with a message and without a question.
  CHECK_FALSE(window->Close());
  CHECK(window.Said.Take().starts_with("Záznam se právě opravuje."));
  // The first Esc is answered "Ne": the edit goes on, and the 7 has meanwhile reached the row. The
  // second is answered "Ano", which brings back the stored value 1 and ends the edit.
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
  // An expected entry is the type, subtype and former value written together, then the day. "MN1
  // 2025-09-15" is a change of financing: it was 1 since that day. "NN1 2026-12-21" is a
  // correction, dated by the day of the save. The difference comes from the typed date: without
  // one, or with the day of enrolment, the former value counts as a mistake and not as something
  // that once held.
  const struct {
    const char* Before;  // of the row
    QVariantMap Typed;
    const char* History;  // type, subtype, former value, since
  } cases[] = {
    { "SROC = 2", { { "SPOZN", "poznámka" }, { "SROC", "3" } }, "" },
    { "SROC = 2", { { "SFINANCE", "7" } }, "NN1 2026-12-21" },  // a correction
    { "SROC = 2", { { "SFINANCE", "7" }, { "SDFINANCE", "1.12.2026" } }, "MN1 2025-09-15" },
    // Since his enrolment he has had no other.
    { "SROC = 2", { { "SFINANCE", "7" }, { "SDFINANCE", "15.9.2025" } }, "NN1 2026-12-21" },
    { "SFINANCE = '7', SDFINANCE = date '2026-10-01'",
      { { "SFINANCE", "1" }, { "SDFINANCE", "1.12.2026" } },
      "MN7 2026-10-01" },
    { "SFST = 'D'", { { "SFST", "E" }, { "SDDRUHFST", "1.12.2026" } }, "MFD 2025-09-15" },
    { "SROC = 2", { { "SVYOBEC", "900002" } }, "NM900001 2026-12-21" },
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
    // One without an end lasted until it was taken from him, or until the next.
    { "SISP = '1', SDISP = date '2026-09-20'", { { "SISP", "" }, { "SDISP", "" } }, "I121.12.2026 2026-09-20" },
    { "SISP = '1', SDISP = date '2026-09-20'",
      { { "SISP", "2" }, { "SDISP", "1.12.2026" } },
      "I101.12.2026 2026-09-20" },
    { "SROC = 2",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SVYJAZYK", "ENG" } },
      "SS 2026-09-14|NJCZE 2026-12-21" },
  };
  for (const auto& one : cases) {
    CAPTURE(QString(one.Before));
    CAPTURE(QString(one.History));
    // The cases share one row, so the columns that they change are put back first. Before is
    // applied after that and may overwrite them.
    house.Run(
        "delete from HIST; update STUDIUM set SFINANCE = '1', SDFINANCE = null, SREF = 'REFP', SSTAV = 'S',"
        " SPSTAV = null, SDSTAV = date '2026-09-14', SVYJAZYK = 'CZE', SISP = null, SDISP = null, SDOISP ="
        " null, SUCIT = null, SDUCIT = null where SIDENT = 901");
    house.Run(QString("update STUDIUM set %1 where SIDENT = 901").arg(one.Before));
    RefreshStudentList({ .Sident = 901 });
    window->MStEdit.Click();
    Dataset& study = window->QStud1;
    for (auto value = one.Typed.begin(); value != one.Typed.end(); ++value) study[value.key()].Set(value.value());
    // The row is saved directly, past the button and its questions, so that the case shows the
    // history alone. The result is the number of the saved study.
    CHECK(PostStudyRecord(study, true) == 901);
    CHECK(house.Rows("select HTYP || HPODTYP || HINFO || ' ' || to_char(HDATUM, 'yyyy-mm-dd') from HIST order by HID")
              .join('|') == one.History);
    // The direct save has not ended the edit of the window. The row is opened again and given up
    // through the button, so that the next case can begin its own edit.
    study.Edit();
    window->BStudCancel.Click();
  }
}

TEST_CASE("study edit: whose course becomes a regular study owes its fees, unless the office has exempted him") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ano" });
  // The exemption A is lost in one case, from C to B, where a course turns into a regular study. A
  // course that stays a course keeps it. So does a regular study that changes from B to M, because
  // there the exemption was given by the office and did not come from the course.
  for (const auto& [before, after, exempt] : { std::tuple("C", "B", "N"), { "C", "C", "A" }, { "B", "M", "A" } }) {
    CAPTURE(QString(before) + after);
    house.Run(QString("update STUDIUM set SNEPOPLATKY = 'A', SDRUH = '%1' where SIDENT = 901").arg(before));
    RefreshStudentList({ .Sident = 901 });
    window->MStEdit.Click();
    window->QStud1["SDRUH"].Set(after);
    CHECK(PostStudyRecord(window->QStud1, true) == 901);
    CHECK(house.Value("select SNEPOPLATKY from STUDIUM where SIDENT = 901") == exempt);
    window->QStud1.Edit();
    window->BStudCancel.Click();
  }
}

TEST_CASE("study edit: another study plan drops what was fulfilled by the former one") {
  TestHouse house(kStudies + ";insert into PLANY (KOD, FAKULTA, KREDITNI) values ('NOVY', '90010', 'T')");
  RunningWindow window({ "Ano" });
  const struct {
    // Results holds the results of both years with their dates for 901. The new plan clears them:
    // "|||". A result typed in the same save is judged by the new plan and stays, as the S in the
    // third case. In the last case the next state is already prepared with O, and nothing is
    // dropped.
    QVariantMap Typed;
    const char *Results, *Prepared = "";
  } cases[] = { { { { "SPOZN", "poznámka" } }, "S|2026-02-01 00:00:00|O|2026-09-01 00:00:00" },
                { { { "SPLAN", "NOVY" } }, "|||" },
                { { { "SPLAN", "NOVY" }, { "SSPLNIL2", "S" } }, "||S|2026-09-01 00:00:00" },
                { { { "SPLAN", "NOVY" } }, "S|2026-02-01 00:00:00|O|2026-09-01 00:00:00", "O" } };
  for (const auto& one : cases) {
    house.Run(QString("update STUDIUM set SPLAN = 'BINF2020', SSPLNIL1 = 'S', SDSPLNIL1 = date '2026-02-01',"
                      " SSPLNIL2 = 'O', SDSPLNIL2 = date '2026-09-01', SNSTAV = '%1'")
                  .arg(one.Prepared));
    Edit(901, one.Typed);
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    CAPTURE(said);
    const bool told = said.find("bylo podle původního plánu") != std::string::npos;
    // The message is due exactly where the result of the first year has been cleared, which is
    // where the expected text begins with two empty columns.
    CHECK(told == QString(one.Results).startsWith("||"));
    // Study 902 is read along with 901. It has the same plan and the same results and must keep
    // them in every case, although 901 loses its own.
    CHECK(house.Rows("select SSPLNIL1, SDSPLNIL1, SSPLNIL2, SDSPLNIL2 from STUDIUM where SIDENT in (901, 902) order by"
                     " SIDENT") == QStringList{ one.Results, "S|2026-02-01 00:00:00|O|2026-09-01 00:00:00" });
  }
}

TEST_CASE("study edit: another form of study goes by its own plan, where it has one") {
  TestHouse house(kStudies +
                  ";insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI)"
                  " values (901, '90010', 'B', 'E', 'BINF', 'T')");
  RunningWindow window({ "Ano" });
  // In the first round there is no plan for the form E, and the old one stays. In the second
  // DALKOVY fits and is taken. In the third JINY is added while DALKOVY is still there: two plans
  // fit, none can be chosen, and the column is left empty.
  for (const QString plan : { "BINF2020", "DALKOVY", "" }) {
    if (plan != "BINF2020") {
      house.Run(
          "update STUDIUM set SFST = 'D', SFID = 1, SDDRUHFST = null, SPLAN = 'BINF2020', SSKR = '2025', SSPLNIL2 = 'S',"
          " SDSPLNIL2 = date '2026-09-01' where SIDENT = 901; delete from HIST;"
          "insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, KREDITNI) values ('" +
          (plan.isEmpty() ? "JINY" : plan) + "', '90010', 'B', 'E', 'BINF', 'T')");
    }
    Edit(901, { { "SFST", "E" }, { "SDDRUHFST", "1.12.2026" } });
    window->BStudPostRefresh.Click();
    CAPTURE(window.Said.Take());
    CHECK(house.Value("select SFST || ' ' || SPLAN from STUDIUM where SIDENT = 901") == "E " + plan);
  }
  CHECK(house.Value("select SSPLNIL2 from STUDIUM where SIDENT = 901") == "S");  // the year was judged before
}

TEST_CASE("study edit: another specialisation goes by its own plan, where it has one") {
  TestHouse house(kStudies + R"(;
    insert into SPEC (KOD, SPDRUH, SPOBOR) values ('SITE', 'B', 'BINF');
    insert into SPEC (KOD, SPDRUH, SPOBOR) values ('HRY', 'B', 'BINF');
    insert into SPEC (KOD, SPDRUH, SPOBOR) values ('WEB', 'B', 'BINF');
    insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, SPEC, KREDITNI) values ('PLANSITE', '90010', 'B', 'D', 'BINF', 'SITE', 'T');
    insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, SPEC, KREDITNI) values ('PLANHRY', '90010', 'B', 'D', 'BINF', 'HRY', 'T');
    insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, SPEC, KREDITNI, LOD) values ('POZDEJI', '90010', 'B', 'D', 'BINF', 'WEB', 'T', '9000');
    update STUDIUM set SPLAN = 'BINF2020', SSKR = '2025', SSPLNIL2 = 'S', SDSPLNIL2 = date '2026-09-01')");
  RunningWindow window({ "Ano" });
  // The specialisations follow one another on the same study. SITE and HRY have plans of their
  // own. The plan for WEB has LOD 9000 and does not apply to this student, so after HRY he goes
  // back to the general plan BINF2020. The result S is kept through all of it.
  for (const auto& [specialisation, plan] :
       { std::pair("SITE", "PLANSITE"), { "HRY", "PLANHRY" }, { "WEB", "BINF2020" } }) {
    Edit(901, { { "SSPEC", specialisation } });
    window->BStudPostRefresh.Click();
    CAPTURE(window.Said.Take());
    CHECK(house.Value("select SSPEC || ' ' || SPLAN || ' ' || SSPLNIL2 from STUDIUM where SIDENT = 901") ==
          QString("%1 %2 S").arg(specialisation, plan));
  }
  // He has been given the plan of others, who were admitted later.
  house.Run(R"(
    insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, KREDITNI) values ('DRIVE', '90010', 'B', 'D', 'BINF', 'T');
    update PLANY set LOD = '9000' where KOD = 'BINF2020')");
  // DRIVE would now fit a student without a specialisation, and BINF2020, by its new LOD, would
  // not. He has BINF2020 already, though, and giving up the specialisation is no reason to take it
  // from him.
  Edit(901, { { "SSPEC", "" } });
  window->BStudPostRefresh.Click();
  CHECK(house.Value("select SPLAN from STUDIUM where SIDENT = 901") == "BINF2020");
}

TEST_CASE("study edit: what is paid for a time without study, or as a self-payer, is named") {
  // The fee counts when the whole time it is paid for falls into the interruption. XSAMO from
  // 1.10.2026 lasts until 30.9.2027: an interruption until then covers it, one until 12.2.2027
  // does not. After the change of financing on 20.9.2026 the fees from 2026 and 2027 count, which
  // makes 2; the one from 2025 began before. XKOPIE is left out in every case.
  const std::pair<QVariantMap, QString> cases[] = {
    { { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "20.9.2026" }, { "SDOSTAV", "30.9.2027" } },
      "Na dobu přerušení má zaplacené poplatky (1×)" },
    { { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "20.9.2026" }, { "SDOSTAV", "12.2.2027" } }, "" },
    { { { "SNSTAV", "P" }, { "SNPSTAV", "1" }, { "SDNSTAV", "1.10.2027" }, { "SDONSTAV", "30.9.2028" } },
      "Na dobu přerušení má zaplacené poplatky (1×)" },
    { { { "SFINANCE", "7" }, { "SDFINANCE", "20.9.2026" } },
      "Na dobu po změně financování má zaplacené poplatky (2×)" },
  };
  for (const auto& [typed, named] : cases) {
    CAPTURE(named);
    TestHouse house(kStudies + R"(;
      update OBOR set JAZYK = 'ENG'; update STUDIUM set SFINANCE = '6', SDFINANCE = date '2025-09-15';
      insert into POPLATKY (PIDENT, TYP, STAV, UHRAZENO, PLATNOSTOD, PLATNOSTDO)
        select 902, TYP, 'F', 9, SINCE, SINCE + 364
          from (select 'XSAMO' TYP, date '2025-10-01' SINCE from DUAL union all select 'XSAMO', date '2026-10-01' from DUAL
                union all select 'XSAMO', date '2027-10-01' from DUAL union all select 'XKOPIE', date '2026-10-01' from DUAL))");
    RunningWindow window({ "Ano" });
    Edit(902, typed);
    window->BStudPostRefresh.Click();
    const QString said = QString::fromStdString(window.Said.Take());
    INFO(said.toStdString());
    REQUIRE_FALSE(window->Editing());
    // An empty text is contained in any other, so the check after this one says nothing for the
    // second case. This one makes sure that no such sentence was said there.
    CHECK(said.contains("má zaplacené poplatky") == !named.isEmpty());
    CHECK(said.contains(named));
  }
}

TEST_CASE("study edit: what follows a change of state") {
  TestHouse house(
      kStudies +
      ";delete from HAR; insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, \"DO\")"
      " values (1, 'AKADSEM', '2026', '1', '90010', date '2026-09-14', date '2027-02-14')"
      ";insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, \"DO\")"
      " values (2, 'AKADSEM', '2026', '2', '90010', date '2027-02-15', date '2027-09-12')"
      ";update PARAMS set PAZRUSTERMZKP = 'A'; update POVINN set PSMIVICLET = 'T' where POVINN = 'INF201'"
      ";insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZVT, ZZAPVT,"
      " ZZAPVYSL) values (902, '00001', '1', 'INF201', '2025', '2025', '1', 'K', '-', 'N', '0', '0', '-')"
      ";insert into PZAPIS (PZSIDENT, PZSKR, PZSEMZAC, PZVERSE, PZPOVINN) values (901, '2027', '1', '1', 'INF301')"
      ";insert into POPLATKY (PIDENT, TYP, STAV, UHRAZENO, PLATNOSTOD) values (902, 'XSAMO', 'F', 9, date '2027-10-01')");
  LoadFacultyParams();
  RunningWindow window({ "Ano" });
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  // Left is written as TeachingOf() gives it. An interruption or an end from 1.12.2026 leaves the
  // November scholarship "202611" alone; an end keeps the lesson INF103 too, because it is
  // examined already. A planned interruption from 1.10.2027 takes away only what comes after it,
  // which is 202710 and 202711.
  const struct {
    const char *What, *Before;  // Before: of the row
    QVariantMap Typed;
    const char* Left;  // see TeachingOf
    const char* Also;  // the year of the unfinished examination, and the state of the doctoral scholarship
    const char* Said;
  } cases[] = {
    { "interrupted",
      "SSTAVPHDSTIP = '1'",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.9.2027" } },
      "||202611|0",
      "2025|2",
      "Chcete smazat zápisy do rozvrhu, přihlášení na termíny\na předběžné zápisy od 2026 semestr zimní (včetně) ?" },
    { "will be interrupted",
      "SSTAVPHDSTIP = '1'",
      { { "SNSTAV", "P" }, { "SNPSTAV", "1" }, { "SDNSTAV", "1.10.2027" }, { "SDONSTAV", "30.9.2028" } },
      "INF101 INF102 INF103|INF102|202611 202612|4",
      "2025|1",
      "" },
    { "leaves",
      "SSTAVPHDSTIP = '1'",
      { { "SSTAV", "Z" }, { "SZSTAV", "3" }, { "SDSTAV", "1.12.2026" }, { "SARCPRIJMENI", "A" }, { "SARCJMENO", "P" } },
      "INF103||202611|0",
      "2025|2",
      "U nezapsaných předmětů + od léta 2026/2027 student odhlášen z rozvrhu (2x), z předběžného zápisu (1x)" },
    { "back",
      "SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2026-11-30'",
      { { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "" } },
      "INF101 INF102 INF103|INF102|202611 202612 202710 202711|4",
      "2026|",
      "Zápis do historie: stud. stav" },
    { "merged",
      "SROC = 2",
      { { "SPOZN", "sloučeno" } },
      "INF101 INF102 INF103|INF102 INF301|202611 202612 202710 202711|4",
      "2025|",
      "" },
    { "has left when the academic year began, which is entered late",
      "SSKR = 2025, SDSTAV = date '2025-09-15'",
      { { "SSTAV", "Z" }, { "SZSTAV", "3" }, { "SDSTAV", "20.9.2026" }, { "SARCPRIJMENI", "A" }, { "SARCJMENO", "P" } },
      "|||0",
      "2025|",
      "U nezapsaných předmětů + od roku 2026/2027 student odhlášen z rozvrhu (3x), z předběžného zápisu (1x)" },
    { "has left before the academic year into which he was advanced with all others",
      "SSKR = 2026",
      { { "SSTAV", "Z" }, { "SZSTAV", "3" }, { "SDSTAV", "10.9.2026" }, { "SARCPRIJMENI", "A" }, { "SARCJMENO", "P" } },
      "|||0",
      "2025|",
      "U nezapsaných předmětů + od roku 2026/2027 student odhlášen z rozvrhu (3x), z předběžného zápisu (1x)" },
  };
  for (const auto& one : cases) {
    CAPTURE(QString(one.What));
    // Every case starts from the same lessons, scholarships and state, since the save before has
    // deleted part of them. The row of 902 is prepared after that by Before.
    house.Run(kTeaching + R"(;
      delete from HIST;
      update ZKOUS set ZSKR2 = ZSKR;
      update STUDIUM set SSTAV = 'S', SPSTAV = null, SZSTAV = null, SDSTAV = date '2026-09-14', SDOSTAV = null,
                         SNSTAV = null, SZAMSKRSEM = null, SSTAVPHDSTIP = null)");
    house.Run(QString("update STUDIUM set %1 where SIDENT = 902").arg(one.Before) + R"(;
      delete from PRIHLASKA;
      insert into PRIHLASKA (UIDENT, USIDENT) values (1, 901);
      insert into PRIHLASKA (UIDENT, USIDENT) values (2, 902);
      insert into PRIHLASKA (UIDENT, USIDENT) values (3, 903);
      insert into PRIHLASKA (UIDENT) values (4);
      delete from UPPRILOHA; insert into UPPRILOHA (UPPID, UPSIDENT) values (1, 901))");
    const bool merged = QString(one.What) == "merged";
    Edit(902, one.Typed);
    if (merged) {
      // The study to be merged is named after the edit has begun and before the save, which reads
      // it. The enrolment in INF103 is added to 901 as a thing that must not be carried over.
      StudyEdit.MergeSourceStudyId = "901";
      house.Run(  // 902 has it already
          "insert into PZAPIS (PZSIDENT, PZSKR, PZSEMZAC, PZVERSE, PZPOVINN) values (901, '2026', '1', '1', 'INF103')");
    }
    window->BStudPostRefresh.Click();
    // Lets the work that the save has put off run, so that its messages are there when they are
    // taken and its changes when the tables are read.
    ProcessMessages();
    const std::string said = window.Said.Take();
    INFO(said);
    CHECK(said.find(one.Said) != std::string::npos);
    // The fee is paid from 1.10.2027. An end makes it useless, so it is named in the three cases
    // with Z and in none of the others. A case that does not type SSTAV gives an empty value here.
    CHECK((said.find("má zaplacené poplatky (1×)") != std::string::npos) == (one.Typed["SSTAV"] == "Z"));
    REQUIRE_FALSE(window->Editing());
    CHECK(TeachingOf(house, 902) == one.Left);
    // Study 901 is not edited and must keep everything. When merged it gives INF301 to 902 and is
    // left with INF103, which 902 has already.
    CHECK(TeachingOf(house, 901) == (merged ? "INF101|INF103|202710 202711|4" : "INF101|INF301|202710 202711|4"));
    CHECK(house.Rows("select ZSKR2, SSTAVPHDSTIP from ZKOUS, STUDIUM where ZIDENT = SIDENT and ZPOVINN = 'INF201'") ==
          QStringList{ one.Also });
    // Merging moves the application of 901 to 902. The application of a third study and the one
    // without a study stay as they were; a condition that was too wide would show here.
    CHECK(house.Rows("select UIDENT, USIDENT from PRIHLASKA order by 1") ==
          QStringList{ merged ? "1|902" : "1|901", "2|902", "3|903", "4|" });
    CHECK(house.Value("select UPSIDENT from UPPRILOHA") == (merged ? "902" : "901"));
  }
}

TEST_CASE("study edit: a state entered by mistake gives back what it had ended, and the rest is named") {
  TestHouse house(kStudies + ";" + kTeaching + R"(;
    delete from STIP; delete from WSTIP; delete from DIPL; delete from IMAT2USA;
    update STUDIUM set SIDDIPL = 4, SDDIPL = date '2027-02-05';
    insert into IMAT2USA (SIDENT, IDIMAT, DATIMAT) select SIDENT, 5, date '2027-03-08' from STUDIUM;
    update STUDIUM set SDSOCSTIP = date '2026-10-01', SSTAVPHDSTIP = '1';
    insert into DIPL (DID, DIDENT, DTYP, DZAMEK) values (1, 902, 'B', 'Z');
    insert into DIPL (DID, DIDENT, DTYP, DDPRIHLASEN, DDZADANO, DDTERMINODEVZDANI)
      values (2, 902, 'B', date '2026-10-05', date '2026-10-12', date '2027-05-15'))");
  RunningWindow window({ "Ano" });
  // Collects what a wrong state ends or clears and what must come back by itself. The theses are
  // counted while open, and the dates of signing up are read through max, because the second
  // thesis alone has them.
  const QString columns =
      "select SDSTAV, SDZAPIS, SSTAVPHDSTIP, SDSTAVPHDSTIP, SDSOCSTIP, SDOSOCSTIP, SABSPRUM, SZAMSKRSEM,"
      " (select count(*) from DIPL where DIDENT = SIDENT and DUZAVRENO is null) THESES,"
      " (select max(DDPRIHLASEN) || max(DDZADANO) || max(DDTERMINODEVZDANI) from DIPL where DIDENT = SIDENT) SIGNED_UP"
      " from STUDIUM where SIDENT = 902";
  const struct {
    const char* Scholarship;  // since when he gets the doctoral one
    QVariantMap Wrong;
    const char* Missing;
  } cases[] = {
    { "null", { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDOSTAV", "30.9.2027" } }, "" },
    { "date '2026-10-01'",
      { { "SSTAV", "Z" }, { "SZSTAV", "3" }, { "SARCPRIJMENI", "A" }, { "SARCJMENO", "P" } },
      "rozvrh (2×), předběžné zápisy (1×), termín imatrikulace, termín promoce 05.02.2027" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Wrong["SSTAV"].toString());
    house.Run(QString("update STUDIUM set SDSTAVPHDSTIP = ") + one.Scholarship);
    const QString before = house.Rows(columns).join("");
    QVariantMap wrong = one.Wrong;
    wrong["SDSTAV"] = "1.12.2026";
    Edit(902, wrong);
    window->BStudPostRefresh.Click();
    CAPTURE(window.Said.Take());
    REQUIRE_FALSE(window->Editing());
    // The wrong state must have changed something. Otherwise the comparison after it is taken back
    // would hold without anything having been given back.
    CHECK(house.Rows(columns).join("") != before);
    Edit(902, { { "SSTAV", "S" }, { "SDOSTAV", "" } });
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    INFO(said);
    REQUIRE_FALSE(window->Editing());
    CHECK(house.Rows(columns).join("") == before);
    // The entries written for the wrong state must not stay among those with HTRIDA below 7, where
    // the valid history is read from.
    CHECK(house.Value("select count(*) from HIST where HTRIDA < '7'") == "0");
    // For the interruption nothing is expected by name, and an empty text is found anywhere. The
    // end names what cannot come back by itself: the lessons, the preliminary enrolment and the
    // dates of matriculation and graduation.
    CHECK(said.find(one.Missing) != std::string::npos);
  }
  // The dates of 902 do not return: its graduation is empty, and the matriculation keeps its
  // number with a minus sign. Study 901 still has both.
  CHECK(house.Rows("select SIDDIPL, IDIMAT from STUDIUM join IMAT2USA using (SIDENT) order by SIDENT") ==
        QStringList{ "4|5", "|-5" });
}

TEST_CASE("study edit: an interruption that the history got while a wrong end held stays when the end is taken back") {
  const struct {
    const char *Returned, *Since, *History;
  } cases[] = {
    { "2026-11-02", "2026-11-02 00:00:00", "S14.09. P05.10." },
    { nullptr, "2026-12-01 00:00:00", "S14.09. P05.10." },  // he was away until then
  };
  for (const auto& one : cases) {
    TestHouse house(kStudies + ";delete from HIST");
    RunningWindow window({ "Ano" });
    const auto save = [&](const QVariantMap& typed) {
      Edit(902, typed);
      window->BStudPostRefresh.Click();
      INFO(window.Said.Take());
      REQUIRE_FALSE(window->Editing());
    };
    save({ { "SSTAV", "Z" },
           { "SZSTAV", "3" },
           { "SDSTAV", "1.12.2026" },
           { "SARCPRIJMENI", "A" },
           { "SARCJMENO", "P" } });
    const QString entered =
        "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HSKR, HROC, HTRIDA)"
        " values (902, 'S', 'S', '%1', date '%2', '2026', '2', '6')";
    // The entries are put into the history while the wrong end stands in the row. Taking the end
    // back must reckon with them and not simply restore the state from before the end.
    house.Run(entered.arg("P", "2026-10-05"));
    if (one.Returned) house.Run(entered.arg("S", one.Returned));
    save({ { "SSTAV", "S" }, { "SZSTAV", "" } });
    // With a return on 2.11.2026 in the history the study runs since that day. Without one the
    // interruption lasted until the day of the wrong end, so the study runs since 1.12.2026.
    CHECK(house.Value("select SDSTAV from STUDIUM where SIDENT = 902") == one.Since);
    // The return of 2.11. is not among the expected entries: it has become the present state of
    // the row, and the history holds only what came before it.
    CHECK(house.Rows("select HPODTYP || to_char(HDATUM, 'DD.MM.') from HIST where HTRIDA < '7' order by HDATUM")
              .join(' ') == one.History);
  }
}

TEST_CASE("study edit: a defence whose result came after the end is noted at the thesis once the end is put right") {
  for (const char* state : { "S", "A" }) {
    CAPTURE(state);
    TestHouse house(kStudies + R"(;
      delete from ZKOUS; delete from DIPL;
      update STUDIUM set SIDDIPL = 4, SDDIPL = date '2027-02-05';
      insert into DIPL (DIDENT, DTYP, DZAMEK) values (902, 'B', 'Z');
      insert into DIPL (DIDENT, DTYP, DZAMEK, DUZAVRENO, DEXPORT, DNEDOKONCENIDUVOD, DDNEDOKONCENIDUVOD)
        select SIDENT, 'B', 'Z', 'W', 'N', decode(SIDENT, 902, 'V', 'Z'), date '2026-12-01' from STUDIUM)");
    RunningWindow window({ "Ano" });
    std::string said;
    const auto save = [&](const QVariantMap& typed) {
      Edit(902, typed);
      window->BStudPostRefresh.Click();
      said = window.Said.Take();
      INFO(said);
      REQUIRE_FALSE(window->Editing());
    };
    save({ { "SSTAV", "Z" },
           { "SZSTAV", "3" },
           { "SDSTAV", "1.12.2026" },
           { "SARCPRIJMENI", "A" },
           { "SARCJMENO", "P" } });
    // Two theses were closed before, one for each study, and the end has closed the open one of
    // 902. The three look alike in DUZAVRENO now, so the correction has to tell them apart by
    // something else.
    CHECK(house.Value("select count(*) from DIPL where DUZAVRENO = 'W'") == "3");
    house.Run(
        "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK, ZDATUM)"
        " values (902, '00009', '1', 'OBH', '2026', '2026', '1', 'D', '1', 'S', 'S', date '2026-12-01')");
    // The result of the defence came while the study stood as ended. It is noted whether the end
    // turns into a running study or into a graduation.
    save({ { "SSTAV", state }, { "SZSTAV", "" }, { "SCVYSLSZ", "1" } });
    // The thesis that the end had closed is open again and carries the successful defence with its
    // day. The other thesis of 902 and that of 901 were closed for their own reasons and stay
    // closed.
    CHECK(house.Rows("select DIDENT, DUZAVRENO, DOBHAJOBA, DDUSPECH from DIPL order by DID") ==
          QStringList{ "902||O|2026-12-01 00:00:00", "901|W||", "902|W||" });
    CHECK(said.find("znovu: termín promoce 05.02.2027") != std::string::npos);
  }
}

TEST_CASE("study edit: a day that is put right leaves the same record as when it is entered at once") {
  const QString record = R"(
    select (select listagg(TERMIN, ' ') within group (order by TERMIN) from ZKTRMST where STUDENT = SIDENT),
           (select count(*) from ROZVST where RSSTUDENT = SIDENT), (select count(*) from PZAPIS where PZSIDENT = SIDENT),
           (select IDIMAT from IMAT2USA i where i.SIDENT = s.SIDENT), SDOSOCSTIP, SSTAVPHDSTIP, SDSTAVPHDSTIP,
           (select DDNEDOKONCENIDUVOD from DIPL where DIDENT = SIDENT)
      from STUDIUM s order by SIDENT)";
  QString said;  // by the last save
  // Plays the whole story in a fresh house: the state with the first day, then one more save for
  // each further day. It returns the record of both studies, 901 first, so that two stories can be
  // compared as a whole.
  const auto play = [&](const QVariantMap& state, const QStringList& days) {
    TestHouse house(kStudies + ";" + kTeaching + R"(;
      delete from HAR; delete from DIPL; delete from IMAT2USA; delete from ZKTRMST; delete from ZKTERMIN;
      delete from PROMOCE_TERMIN; insert into PROMOCE_TERMIN (TIDTERMIN, TOD, TTYP) values (5, date '2027-01-08', 'I');
      insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
        select KOD, 'AKADSEM', '2026', KOD, '90010', decode(KOD, 1, date '2026-09-14', date '2027-02-15'),
               decode(KOD, 1, date '2027-02-14', date '2027-09-12') from (select 1 KOD from DUAL union all select 2 from DUAL);
      update PARAMS set PAZRUSTERMZKP = 'A';
      update STUDIUM set SDSOCSTIP = date '2026-10-01', SSTAVPHDSTIP = '1';
      insert into IMAT2USA (SIDENT, IDIMAT, DATIMAT) select SIDENT, 5, date '2027-01-08' from STUDIUM;
      insert into DIPL (DID, DIDENT, DTYP, DZAMEK) select SIDENT, SIDENT, 'B', 'Z' from STUDIUM;
      insert into ZKTERMIN (ZTID, ZTDATUM) values (1, date '2026-11-25');
      insert into ZKTERMIN (ZTID, ZTDATUM) values (2, date '2027-01-10');
      insert into ZKTERMIN (ZTID, ZTDATUM) values (3, date '2027-06-10');
      insert into ZKTRMST (STUDENT, TERMIN, ZTSTTYP, ZTSTZPOV, ZTSTSKR, ZTSTSEM)
        select SIDENT, ZTID, 'K', 'INF101', '2026', decode(ZTID, 3, '2', '1') from STUDIUM, ZKTERMIN)");
    LoadFacultyParams();
    RunningWindow window({ "Ano" });
    AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
    const auto back = qScopeGuard([] { AtModal = nullptr; });
    QVariantMap typed = state;
    for (const QString& day : days) {
      typed["SDSTAV"] = day;
      Edit(902, typed);
      window->BStudPostRefresh.Click();
      said = QString::fromStdString(window.Said.Take());
      INFO(said.toStdString());
      REQUIRE_FALSE(window->Editing());
      // The state is typed with the first day only. The later saves change nothing but SDSTAV, as
      // when a wrong day is corrected.
      typed.clear();
    }
    return house.Rows(record);
  };
  const std::pair<QVariantMap, QString> states[] = {
    { { { "SSTAV", "Z" }, { "SZSTAV", "3" }, { "SARCPRIJMENI", "A" }, { "SARCJMENO", "P" } },
      "znovu: přihlášky na termíny zkoušek (1×), termín imatrikulace." },
    { { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDOSTAV", "12.9.2027" } },
      "znovu: rozvrh (2×), přihlášky na termíny zkoušek (1×)." },
  };
  for (const auto& [state, lostByEarlierDay] : states) {
    CAPTURE(state["SSTAV"].toString());
    const QStringList atOnce = play(state, { "1.12.2026" });
    // Of the three examinations of 902 the one on 25.11.2026 stays, because it comes before the
    // day 1.12.2026. Study 901 keeps all three.
    CHECK(atOnce.value(1).startsWith("1|"));
    // The variable is overwritten by every play, so this check has to stand before the next one.
    // It is about the single save above.
    CHECK(said.contains("Sociální stipendium přerušením studia neskončilo") == (state["SSTAV"] == "P"));
    CHECK(atOnce.value(0).startsWith("1 2 3|"));
    // The later day was entered first and the earlier one after it. The second save takes away the
    // rest, and the result is the same as when 1.12.2026 is entered at once, so nothing has to be
    // entered again.
    CHECK(play(state, { "1.3.2027", "1.12.2026" }) == atOnce);
    CHECK_FALSE(said.contains("znovu"));
    // In the other direction the earlier day has already deleted what the later one would have
    // left. What the save gives back shows in the record; what it cannot give back must be named.
    const QStringList later = play(state, { "1.12.2026", "1.3.2027" });
    CHECK(later.value(1).contains("|2|2027-03-01 00:00:00|"));  // the doctoral scholarship lasted until then
    CHECK(said.contains(lostByEarlierDay));
  }
}

TEST_CASE("study edit: an end put right into an interruption pays nothing again, but all comes back with the study") {
  TestHouse house(kStudies + R"(;
    delete from STIP; delete from WSTIP; delete from ZKOUS;
    update POVINN set PSMIVICLET = 'T';
    update PARAMS set PAZKZAMEKTRVALE = 'T';
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)
      values (902, '00001', '1', 'INF103', '2025', '2025', '1', 'K', '-', 'N');
    update STUDIUM set SSTAVPHDSTIP = '1', SDZAPIS2 = date '2026-11-20', SNSTAV = 'V', SDNSTAV = date '2027-10-01',
                       SNROC = '2', SDONSTAV = date '2028-01-31', SSTAZ = 'E', SSTAZSTAT = '703';
    insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA)
      select SIDENT, 'PRO', KOD, 100 from STUDIUM, (select '202612' KOD from DUAL union all select '202702' from DUAL))");
  RunningWindow window({ "Ano" });
  AtModal = [](TForm& asked) { asked.ModalResult = mrOk; };  // from which month the scholarship stops
  const auto back = qScopeGuard([] { AtModal = nullptr; });
  const QString record =
      "select SZAMSKRSEM, SSTAVPHDSTIP, SDSTAVPHDSTIP, SNSTAV || SNROC || SSTAZ || SSTAZSTAT,"
      " (select count(*) from STIP t where t.SIDENT = s.SIDENT), (select ZSKR2 from ZKOUS where ZIDENT = SIDENT), SDZAPIS2 from STUDIUM s order by SIDENT";
  const QStringList before = house.Rows(record);
  const QVariantMap ended{ { "SSTAV", "Z" }, { "SZSTAV", "3" }, { "SARCPRIJMENI", "A" }, { "SARCJMENO", "P" } },
      interrupted{ { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SZSTAV", "" }, { "SDOSTAV", "12.9.2027" } },
      studies{ { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDOSTAV", "" } };
  // The states follow one another with the same day, 1.12.2026, so each save puts right the one
  // before it. After the end and after the interruption the scholarships are gone. Only the return
  // to the study brings them back, together with the prepared next state, the doctoral scholarship
  // and the year of the unfinished subject.
  for (QVariantMap state : { ended, interrupted, studies }) {
    state["SDSTAV"] = "1.12.2026";
    Edit(902, state);
    window->BStudPostRefresh.Click();
    INFO(window.Said.Take());
    REQUIRE_FALSE(window->Editing());
    const bool left = state["SSTAV"] == "Z";  // the interruption takes the enrolment into its semester away
    const QString changed =
        left ? "99992|2|2026-12-01 00:00:00||0|2025|2026-11-20 00:00:00" : "|2|2026-12-01 00:00:00||0|2025|";
    // Study 901 is compared in each round as well and must not change. For the running study the
    // whole record has to be equal to the one read before the first save.
    CHECK(house.Rows(record) == (state["SSTAV"] == "S" ? before : QStringList{ before.first(), changed }));
  }
}

TEST_CASE("study edit: who was left behind by the advance takes his unfinished subjects into the new year") {
  TestHouse house(kStudies + R"(;
    delete from ZKOUS;
    update POVINN set PSMIVICLET = 'T' where POVINN = 'INF201';
    update STUDIUM set SSKR = 2025, SROC = 1, SDSTAV = date '2025-09-14';
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)
      select SIDENT, '00001', '1', 'INF201', '2025', '2025', '1', 'K', '-', 'N' from STUDIUM;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)
      select SIDENT, '00002', '1', 'INF101', '2025', '2025', '1', 'K', '2', 'S' from STUDIUM)");
  RunningWindow window({ "Ano" });
  Edit(902, { { "SSKR", "2026" }, { "SROC", "2" }, { "SDSTAV", "1.10.2026" } });
  window->BStudPostRefresh.Click();
  INFO(window.Said.Take());
  REQUIRE_FALSE(window->Editing());
  // INF201 has no result yet and moves to the new year with the student, into his year of study 2.
  // INF101 is finished and stays in 2025. Study 901 was not edited, so its INF201 does not move.
  CHECK(house.Rows("select ZIDENT, ZPOVINN, ZSKR2, ZROC2 from ZKOUS where ZSKR2 <> ZSKR") ==
        QStringList{ "902|INF201|2026|2" });

  house.Run(R"(
    update STUDIUM set SROC = 2 where SIDENT = 901;
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HSKR, HROC, HTRIDA)
      values (901, 'S', 'S', 'S', date '2024-09-15', '2024', '1', '6'))");
  Edit(901, { { "SSKR", "2026" }, { "SSTAV", "O" }, { "SDSTAV", "1.10.2026" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("Opravdu má opakovat ročník") == std::string::npos);  // he was in it
  CHECK_FALSE(window->Editing());

  house.Run("update STUDIUM set SSKR = 2025, SDSTAV = date '2025-10-01', SSPLNIL2 = 'S' where SIDENT = 902");
  // The year of study is not raised while the academic year is, so he would be in the second year
  // again although its result is already S. The save goes through the question and tells the user
  // so.
  Edit(902, { { "SSKR", "2026" }, { "SDSTAV", "1.10.2026" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("2. ročník už měl/a splněný") != std::string::npos);
}

TEST_CASE(
    "study edit: an end that is taken back after the advance goes on in the new year with the unfinished subjects") {
  TestHouse house(kStudies + R"(;
    delete from ZKOUS;
    update POVINN set PSMIVICLET = 'T' where POVINN = 'INF201';
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)
      select SIDENT, '00001', '1', 'INF201', '2025', '2025', '1', 'K', '-', 'N' from STUDIUM;
    update STUDIUM set SSKR = 2025, SROC = 1, SDSTAV = date '2025-09-14',
                       SNSTAV = 'S', SDNSTAV = date '2026-10-01', SNROC = 2;
    update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-09-20', SNSTAV = null, SDNSTAV = null, SNROC = null)");
  RunningWindow window({ "Ano" });
  // The last update of the setup has cleared the prepared next state, so the row no longer says
  // that year 2 was planned. The save must find it in what is kept of the row from before the end.
  Edit(902, { { "SSTAV", "S" }, { "SZSTAV", "" }, { "SSKR", "2026" } });
  window->BStudPostRefresh.Click();
  const std::string said = window.Said.Take();
  CHECK_MESSAGE(said.find("ročník, do kterého byl připraven (2)") != std::string::npos, said);
  REQUIRE_FALSE(window->Editing());
  const QString moved = "select ZIDENT, ZSKR2, ZROC2 from ZKOUS where ZSKR2 <> ZSKR order by ZIDENT";
  // He goes on in year 1, the year in the row, and the unfinished subject moves to 2026 with it.
  // The prepared year 2 is told but not entered. Study 901 is still ended, and its subject stays
  // behind.
  CHECK(house.Rows(moved) == QStringList{ "902|2026|1" });

  house.Run(R"(  -- the advance has begun an interruption
    update STUDIUM set SSKR = 2026, SSTAV = 'P', SPSTAV = '1', SZSTAV = null, SDSTAV = date '2026-10-01',
                       SDOSTAV = date '2027-09-30' where SIDENT = 901)");
  Edit(901, { { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDOSTAV", "" } });
  window->BStudPostRefresh.Click();
  INFO(window.Said.Take());
  REQUIRE_FALSE(window->Editing());
  // For 901 the interruption begun by the advance is taken back. The academic year was 2026
  // already and is not typed, yet the unfinished subject has to follow into it now.
  CHECK(house.Rows(moved) == QStringList{ "901|2026|1", "902|2026|1" });
}

TEST_CASE("study edit: who ends a prepared study is asked once about its next state") {
  TestHouse house(kStudies + ";update STUDIUM set SNSTAV = 'S', SDNSTAV = date '2027-10-01', SNROC = 3");
  RunningWindow window({ "Ano" });
  Edit(902, { { "SSTAV", "Z" },
              { "SZSTAV", "3" },
              { "SDSTAV", "1.12.2026" },
              { "SARCPRIJMENI", "A" },
              { "SARCJMENO", "P" } });
  window->BStudPostRefresh.Click();
  const QString said = QString::fromStdString(window.Said.Take());
  // The question about the prepared state could come from the end itself and from the plan that it
  // leaves behind. It must come once, and the answer "Ano" clears both the next state and its
  // year.
  CHECK(said.count("Chcete smazat údaje NOVÉHO") == 1);
  CHECK(house.Rows("select SSTAV, SNSTAV, SNROC from STUDIUM where SIDENT = 902") == QStringList{ "Z||" });
}

TEST_CASE("study edit: what was planned for the same academic year is no plan any more once it holds") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ano" });
  // The two letters are the present and the next state joined. A plan for 1.12.2026 is fulfilled
  // when the same state is entered from that day, so "D" alone remains. One for 1.10.2027 belongs
  // to the next academic year and stays: "DD".
  for (const auto& [planned, states] : { std::pair("2026-12-01", "D"), std::pair("2027-10-01", "DD") }) {
    CAPTURE(QString(planned));
    house.Run(QString("update STUDIUM set SSTAV = 'S', SNSTAV = 'D', SDNSTAV = date '%1'").arg(planned));
    Edit(902, { { "SSTAV", "D" }, { "SDSTAV", "1.12.2026" } });
    window->BStudPostRefresh.Click();
    INFO(window.Said.Take());
    REQUIRE_FALSE(window->Editing());
    CHECK(house.Value("select SSTAV || SNSTAV from STUDIUM where SIDENT = 902") == states);
  }
}

TEST_CASE("study edit: a study that goes on later than it has ended is asked about") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-12-01', SARCPRIJMENI = 'A', SARCJMENO = 'P')");
  RunningWindow window({ "Ne" });
  // The end was on 1.12.2026, and the study is to run from 15.12.2026, which leaves two weeks
  // without study. The question names both days, and with the answer "Ne" nothing is saved.
  Edit(902, { { "SSTAV", "S" }, { "SZSTAV", "" }, { "SDSTAV", "15.12.2026" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("od 01.12.2026 do 15.12.2026 nestudoval") != std::string::npos);
  CHECK(house.Value("select SSTAV from STUDIUM where SIDENT = 902") == "Z");
}

TEST_CASE("study edit: a later return or end names the scholarships that do not follow it") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SDSTAV = date '2026-12-01';
    delete from HIST;
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA, HSKR)
      select SIDENT, 'S', 'S', decode(SIDENT, 902, 'P', 'O'), date '2026-10-05', '6', '2026' from STUDIUM;
    delete from STIP; delete from WSTIP;
    insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA)
      select SIDENT, 'PRO', KOD, 100 from STUDIUM, (select '202612' KOD from DUAL union all select '202702' from DUAL))");
  RunningWindow window({ "Ano" });
  const auto returnLater = [&](int study) {
    Edit(study, { { "SDSTAV", "5.2.2027" } });
    window->BStudPostRefresh.Click();
    REQUIRE_FALSE(window->Editing());
    return QString::fromStdString(window.Said.Take());
  };
  CHECK_FALSE(returnLater(901).contains("stipendi", Qt::CaseInsensitive));  // he was not interrupted
  // The scholarship for 202612 now falls into the longer interruption and is counted. The one for
  // 202702 is in the month of the return and is not.
  CHECK(returnLater(902).contains("ještě přerušené (1×), zůstala"));
  house.Run(R"(
    update STUDIUM set SSTAV = 'Z', SZSTAV = '3', SARCPRIJMENI = 'A', SARCJMENO = 'P', SDSTAV = date '2026-12-01',
                       SDSOCSTIP = date '2026-10-01', SDOSOCSTIP = date '2026-12-01')");
  // Both studies are ended by now, so the same edit moves an end. The social scholarship ended
  // with the first day and does not follow the new one, which the user has to hear.
  CHECK(returnLater(901).contains("Sociální stipendium zůstalo ukončené ke dni 01.12.2026"));
}

TEST_CASE("study edit: a return in the new year does what the advance does, and the interruption's end goes") {
  TestHouse house(kStudies + R"(;
    update PARAMS set PAAKTSKR = 2027, PANOVEZKSKR = 2027;
    update STUDIUM set SSTAV = 'P', SPSTAV = '1', SDSTAV = date '2027-06-20', SDOSTAV = date '2027-11-30',
                       SSPLNIL2 = 'O', SDSPLNIL2 = date '2027-06-15', STERMOK = 'A',
                       SNSTAV = 'S', SDNSTAV = date '2027-10-01', SNROC = SROC, SNKRUH = 35)",
                  "2027-10-05 10:00:00");
  LoadFacultyParams();
  RunningWindow window({ "Ano" });
  // The typed values are the state, the academic year and the day. The rest has to follow from the
  // new year: the group prepared for it becomes the present one, the plan is cleared, and the
  // results and the enrolment day of the former year go.
  Edit(902, { { "SSTAV", "S" }, { "SSKR", "2027" }, { "SDSTAV", "1.10.2027" } });
  window->BStudPostRefresh.Click();
  CAPTURE(window.Said.Take());
  REQUIRE_FALSE(window->Editing());
  CHECK(house.Value("select SKRUH || SNKRUH from STUDIUM where SIDENT = 902") == "35");
  // Study 901 has the same row and is not edited, so it shows what stood there before. For 902 the
  // end of the interruption and everything that belonged to 2026 are empty.
  CHECK(
      house.Rows(
          "select SSTAV, SNSTAV, SSKR, SDOSTAV, SSPLNIL2, SDSPLNIL2, STERMOK, SDZAPIS from STUDIUM order by SIDENT") ==
      QStringList{ "P|S|2026|2027-11-30 00:00:00|O|2027-06-15 00:00:00|A|2026-09-14 00:00:00", "S||2027|||||" });
  CHECK(house.Rows("select HTYP || HPODTYP || HSKR from HIST order by HID").join(' ') == "SP2026 D12026");

  // It was entered in September, before the advance.
  house.Run("update STUDIUM set SSPLNIL2 = 'S' where SIDENT = 901");
  Edit(901, { { "SSTAV", "S" }, { "SSKR", "2027" }, { "SDSTAV", "1.10.2027" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("2. ročník už měl/a splněný") != std::string::npos);

  for (const char* since : { "2027-06-20", "2027-02-14" }) {  // then he missed the summer semester
    house.Run(QString(R"(
      update STUDIUM set SSTAV = 'P', SPSTAV = '1', SDSTAV = date '%1', SSKR = '2026', SSPLNIL2 = 'N' where SIDENT = 901)")
                  .arg(since));
    // Both times he returns into the same year of study with the result N. When he was interrupted
    // from 20.6.2027 he had been there for the whole summer semester, and that he had not
    // fulfilled it is worth telling. From 14.2.2027 he had no chance to.
    Edit(901, { { "SSTAV", "S" }, { "SSKR", "2027" }, { "SDSTAV", "1.10.2027" } });
    window->BStudPostRefresh.Click();
    const bool named = window.Said.Take().find("Před přerušením nesplnil/a") != std::string::npos;
    CHECK(named == (QString(since) == "2027-06-20"));
  }
}

TEST_CASE("study edit: a new academic year with the day of the former one is asked about") {
  TestHouse house(kStudies + R"(;
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
      select 990 + level, 'AKADSEM', '2027', to_char(level), '90010', date '2027-10-01', date '2028-09-30'
        from DUAL connect by level <= 2;
    update PARAMS set PAAKTSKR = 2027, PANOVEZKSKR = 2027)",
                  "2027-10-05 10:00:00");
  LoadFacultyParams();
  RunningWindow window({ "Ne" });
  // The day of the state is not typed, so it still belongs to 2026 while the academic year says
  // 2027. The answer "Ne" leaves the edit open.
  Edit(902, { { "SSKR", "2027" }, { "SROC", "3" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("neodpovídá zadanému akademickému roku") != std::string::npos);
  CHECK(window->Editing());
  Edit(902, { { "SDSTAV", "1.10.2027" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("neodpovídá") == std::string::npos);
  // The first entry is the former state S with the academic year 2026 and the year of study 2,
  // which the row held before the save, although 3 was typed.
  CHECK(house.Rows("select HTYP || HPODTYP || HSKR || HROC from HIST order by HID").value(0) == "SS20262");
}

TEST_CASE("study edit: a coming interruption takes a student off the later examinations, not off the state ones") {
  TestHouse house(kStudies + R"(;
    delete from HAR; delete from ZKTRMST; delete from ZKTERMIN;
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
      values (1, 'AKADSEM', '2026', '2', '90010', date '2027-02-15', date '2027-09-12');
    update PARAMS set PAZRUSTERMZKP = 'O';
    insert into ZKTERMIN (ZTID, ZTDATUM) values (1, date '2027-01-20');
    insert into ZKTERMIN (ZTID, ZTDATUM) values (2, date '2027-06-10');
    insert into ZKTERMIN (ZTID, ZTDATUM, ZTATR) values (3, date '2027-06-15', 'S');
    insert into ZKTRMST (STUDENT, TERMIN, ZTSTTYP, ZTSTZPOV, ZTSTSKR, ZTSTSEM)
      select 902, ZTID, 'K', 'INF101', '2026', decode(ZTID, 1, '1', '2') from ZKTERMIN)");
  LoadFacultyParams();
  RunningWindow window({ "Ano" });
  // The interruption is only planned and begins on 15.2.2027. The examination of 20.1.2027 comes
  // before it and stays, the one of 10.6.2027 is cancelled. That of 15.6.2027 is marked S as a
  // state examination: it stays, and the user is told. The joined numbers "13" are the terms 1 and
  // 3.
  Edit(902, { { "SNSTAV", "P" }, { "SNPSTAV", "1" }, { "SDNSTAV", "15.2.2027" }, { "SDONSTAV", "12.9.2027" } });
  window->BStudPostRefresh.Click();
  CHECK(window.Said.Take().find("Státnicové termíny se nemažou") != std::string::npos);
  CHECK(house.Rows("select TERMIN from ZKTRMST order by 1").join("") == "13");
}

TEST_CASE("study edit: who interrupts hears of the subjects that the student keeps and cannot finish") {
  const struct {
    QDate Since;
    const char *Told, *Next = "";
  } interruptions[] = { { QDate(2027, 2, 13), "má zapsané předměty INF201, INF203. " },
                        { QDate(2027, 2, 13), "má zapsané předměty INF201, INF203. ", "N" },
                        { QDate(2026, 11, 15), "má zapsané předměty INF200, INF201, INF203. " } };
  for (const auto& [since, told, next] : interruptions) {
    // Builds the names of the columns for both kinds of interruption. With "" the pattern S%1STAV
    // gives SSTAV, the present state, and with "N" it gives SNSTAV, the planned one. The same
    // cases thus run through either set of columns.
    const auto column = [n = QString(next)](const char* name) { return QString(name).arg(n); };
    TestHouse house(kStudies + ";delete from ZKOUS");
    for (const auto& [semester, result] :
         { std::pair("1", "-"), { "2", "-" }, { "2", "4" }, { "2", "Z" }, { "2", "Z" } }) {
      // The subject is numbered by the rows already there: the first insert counts 0 and gives
      // INF200, the last one counts 4 and gives INF204.
      house.Run(
          QString("insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)"
                  " select 902, lpad(count(*), 5, '0'), '1', 'INF20' || count(*), '2026', '2026', '%1', 'K', '%2', 'N'"
                  " from ZKOUS")
              .arg(semester, result));
    }
    house.Run(  // the credit of one is from the year before, that of the other from this one
        "update ZKOUS set ZZAPVT = 1, ZZAPSPLSEM = decode(ZPOVINN, 'INF203', 'U', 'S'),"
        " ZSKR0 = decode(ZPOVINN, 'INF203', '2025') where ZVYSL = 'Z'");
    RunningWindow window({ "Ano" });
    Edit(902, { { column("S%1STAV"), "P" },
                { column("S%1PSTAV"), "1" },
                { column("SD%1STAV"), since },
                { column("SDO%1STAV"), QDate(2028, 2, 12) } });
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    // An interruption from 13.2.2027 still leaves time for INF200 from the winter semester; one
    // from 15.11.2026 does not, so it is named too. INF201 has no result. INF203 has a credit from
    // 2025, INF204 one from this year, and of these two only INF203 is named.
    CHECK_MESSAGE(said.find(told) != std::string::npos, said);
    // Only the end of the interruption is moved here. The subjects are the same, and the user must
    // hear of them with this save as well.
    Edit(902, { { column("SDO%1STAV"), QDate(2028, 6, 30) } });
    window->BStudPostRefresh.Click();
    CHECK(window.Said.Take().find(told) != std::string::npos);
  }
}

TEST_CASE("study edit: who has to repeat in place of a conditional enrolment hears of the later year's subjects") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SSTAV = 'D', SROC = '2' where SIDENT = 902;
    delete from ZKOUS;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZVYSL, ZSPLSEM) values
      (902, 'A', 1, 1, '2025', '2025', '1', '1', 'K', '4', 'N'), (902, 'A', 2, 1, '2026', '2026', '1', '2', 'K', '-', 'N'),
      (902, 'B', 3, 1, '2026', '2026', '1', '2', 'K', '-', 'N'), (902, 'C', 4, 1, '2026', '2026', '1', '1', 'K', '-', 'N'))");
  RunningWindow window({ "Ano" });
  // Repeating the second year leaves its subjects where they belong, and nothing is said.
  // Repeating the first one makes the second year's subjects too early. That is B alone: A was
  // enrolled in the first year before and is being repeated, and C belongs to the first year.
  for (const char* year : { "2", "1" }) {
    Edit(902, { { "SSTAV", "O" }, { "SROC", year } });
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    CHECK_MESSAGE((said.find("má zapsané předměty B. ") != std::string::npos) == (year[0] == '1'), said);
  }
}

TEST_CASE("study edit: the advance into a new year keeps the year's average in the history") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SSPLNIL1 = '1';
    update PARAMS set PAPOSTUPHIPRUM = 1;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZVT, ZSPLSEM, ZBODY)
      values (901, '00001', '1', 'INF101', '2026', '2026', '1', 'K', '2', '1', 'S', 5))");
  LoadFacultyParams();
  RunningWindow window;
  // The save runs as part of the advance of many students, where nobody can answer. The flag is
  // global, and the rollback puts it back at the end of the test. Under it the save must not say
  // anything.
  const QScopedValueRollback advancing(BulkAdvanceInProgress, true);
  window->QStud1["SROC"].Set(3);
  CHECK(PostStudyRecord(window->QStud1, true) == 901);
  CHECK(window.Said.Take() == "");
  // One examination with the result 2 gives the average 2, written with a decimal comma and two
  // places.
  CHECK(house.Rows("select HINFO, HPODTYP, HPOZN from HIST where HTYP = 'P'") == QStringList{ "2,00||" });
}

TEST_CASE("study edit: graduates of one faculty are numbered") {
  TestHouse house(kStudies + R"(;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SSKR, SPROTOKOLABS)
      values (903, 911, '90010', 'B', 'A', 2020, 'B12/2020'))");
  RunningWindow window({ "Ano" });
  // The numbering is switched on for the faculty of the test. The setting is shared by the whole
  // run, so the guard below empties it again.
  SettingsForTests().ProtocolNumberFaculty = "90010";
  const auto back = qScopeGuard([] { SettingsForTests().ProtocolNumberFaculty.clear(); });
  for (const int study : { 901, 902 }) {
    RefreshStudentList({ .Sident = study });
    window->MStEdit.Click();
    window->QStud1["SSTAV"].Set("A");
    CHECK(PostStudyRecord(window->QStud1, true) == study);
    window->QStud1.Edit();
    window->BStudCancel.Click();
    // The graduation of 901 is taken back before 902 graduates. Its number stays in the row and
    // counts as used, so 902 gets B000002 and not the same number again.
    house.Run("update STUDIUM set SSTAV = 'S' where SIDENT = 901");  // entered by mistake
  }
  // Study 903 has a number of another form, B12/2020. It is neither changed nor continued: the
  // first number given out is B000001.
  CHECK(house.Rows("select SPROTOKOLABS from STUDIUM order by SIDENT") ==
        QStringList{ "B000001", "B000002", "B12/2020" });
}
