/*
 * Runs ValidateStudyBeforeSave on a study held in QStud1 and checks which messages come, where the
 * focus is after a refusal, and what the validation itself writes into other columns. EditWindow
 * opens study 901, keeps its old values in SavedRowValues and sets the values of one table row
 * over them; ShownMessages brings the prepared answers and collects the texts. The tests cancel
 * these edits instead of posting them, so a case that needs another starting point changes the
 * table by SQL first. SavedRowValues, NewStudyMode and AtModal live outside the window, so the
 * tests that set them also clear them.
 */
#include "programs/student/record/study_save_checks.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_editability.h"
#include "programs/student/student_window.h"
#include "programs/student/window/keys_and_closing.h"
#include "programs/student/window/study_header.h"
#include "programs/student/window/study_tabs.h"
#include "shell/faculty_parameters.h"
#include "shown_messages.h"
#include "test_house.h"

// A bachelor study that runs without a fault, on 21 December 2026; the other one has its reference number.
static const char* const kStudies =
    "delete from STUDIUM;"
    "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC) values (911, 'Černá', 'Eva', '203');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SFID, SDRUH, SFST, SOBOR, SROKP, SDSTUPR, SBEH, SSTUPR,"
    " SNOBOR1, SFINANCE, SVZDPREDCH, SSTATVZDPR, SVYOBEC, SVYJAZYK, SSTAV, SDSTAV, SSKR, SROC, SREF, SPLAN,"
    " SKREDITNI, SDZAPIS)"
    " values (901, 911, '90010', 1, 'B', 'D', 'BINF', 2025, date '2025-09-15', 1, 'B9001', '9001R001', '1',"
    " 'K', '203', '900001', 'CZE', 'S', date '2026-09-14', 2026, 2, 'REFP', 'BINF2020', 'A', date '2026-09-14');"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SCJ) values (902, 911, '90010', 'UZ/2/2026')";

namespace {

// One instance serves all rows of a table: Edit can be called again and again, provided that the
// edit before it was cancelled.
struct EditWindow : StudentWindow {  // a study is being edited
  EditWindow() {
    for (const CodeListBinding& binding : StudyCodeLists(*FStudent)) BindCodeList(binding);
    FStudent->Show();
  }
  // Opens 901 from the database again, so nothing typed for an earlier row is carried over. An
  // empty map gives a study in edit state with no change, which the test of new studies uses as
  // its pattern.
  void Edit(const QVariantMap& typed) {
    FStudent->PanelOkCanc.SetVisible(false);
    OpenStudy("901");
    Dataset& study = FStudent->QStud1;
    // The faculty comes from the row just opened, so OpenStudy has to run first; its parameters
    // are then in place before anything is validated.
    StudyFaculty = study["SFAK"].Text();
    StudyFacultyParams = GetFacultyParams(StudyFaculty);
    ShowStudyHeader();
    FStudent->PanelOkCanc.SetVisible(true);
    study.Edit();
    // Must come before the typed values are set. The validation tells an entered value from one
    // that was there before, and a snapshot taken later would make the two look the same.
    SavedRowValues = SaveFieldValues(study);
    // QVariantMap is sorted by key, so the columns are set in alphabetical order and not as a
    // table row lists them: SDSTAV goes before SSTAV.
    for (auto value = typed.begin(); value != typed.end(); ++value) study[value.key()].Set(value.value());
    // Parks the focus on a control that no table row expects. If a refusal forgot to lead the user
    // to the fault, the check of the focus would fail instead of passing by luck.
    FStudent->GStudVyber.SetFocus();
  }
  // The snapshot is not a member of the window; without the reset the next test would begin with
  // the old values of this one.
  ~EditWindow() { SavedRowValues.reset(); }
};

}  // namespace

TEST_CASE("save of a study: a coming day of the enrolment or the state is asked about only when it is entered") {
  // kStudies ends without a semicolon, so SQL appended to it has to start with one. The update
  // puts both days on 4 January 2027, which is still to come on 21 December 2026.
  TestHouse house(QString(kStudies) + R"(;
    update STUDIUM set SSTAV = 'X', SDSTAV = date '2027-01-04', SDSTUPR = date '2027-01-04' where SIDENT = 901)");
  EditWindow window;
  // The first round types only a note and leaves both coming days as they were, so no question is
  // expected. The other two enter 5 January 2027 for the state and 3 January 2027 for the
  // enrolment, and each has to be asked about.
  for (const QVariantMap& typed : { QVariantMap{ { "SPOZN", "telefonoval" } },
                                    { { "SSTAV", "S" }, { "SDSTAV", "5.1.2027" } },
                                    { { "SDSTUPR", "3.1.2027" } } }) {
    window.Edit(typed);
    SetStudyEditability(true, false);
    ShownMessages said({ "Ano" });
    // The result is dropped on purpose: this test is about whether the question is asked, not
    // about whether the study can be saved.
    ValidateStudyBeforeSave(false);
    // Compares two truths: a question about a coming day was shown, and the round was not the one
    // with the note. A missing question and a needless one both fail.
    CHECK((said.Take().find("budoucí datum") != std::string::npos) == !typed.contains("SPOZN"));
    window->QStud1.Cancel();
  }
}

TEST_CASE("save of a study: what is wrong, and where the user is led") {
  // The added rows feed single cases. The exam of 5 December 2026 lies behind an interruption from
  // 1 December, so that one is asked about. HIST has year 1 in 2025, so repeating year 2 raises a
  // question and repeating year 1 does not. Appeal 60 hangs on document 71, sent on 15 November
  // 2026; it matters when the study ends with SZSTAV 1, but not with 3.
  TestHouse house(QString(kStudies) + R"(;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZDATUM)
    values (901, '00001', '1', 'INF101', '2026', '2026', '1', 'K', '1', 'S', date '2026-12-05');
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HSKR, HROC, HTRIDA)
    values (901, 'S', 'S', 'S', date '2025-09-15', '2025', '1', '6');
    delete from SPREZKUMY;
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMODESLANI) values (71, 901, 'ROZUKS', date '2026-11-15');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR, IDPUVDOC) values (60, 901, 'F', '8', 'N', 'V', 71))");
  EditWindow window;
  StudyStateVExpired = true;
  // Cancels whatever dialog opens. The insurance row depends on it: it is refused with no message
  // at all, only with the focus on DChBSPlusCSSZ.
  AtModal = [](TForm& asked) { asked.ModalResult = mrCancel; };  // since when is somebody insured?
  const struct {
    const char* What;
    // A date typed without a year gets the current one, 2026. So "1.10." with "30.6." becomes 1
    // October 2026 to 30 June 2026 and is refused because the end precedes the start, while "1.2."
    // with "30.6." is in order but long past, and is only asked about.
    QVariantMap Typed;
    // Used up in the order of the questions. The row with another programme says "Ano" to the
    // first and "Ne" to the second, so both texts are expected, one after the other. A row without
    // answers expects no question; its message, if it has one, refuses by itself.
    QStringList Answers;
    // Said is the whole text, compared exactly; empty means that nothing may be shown. The order
    // of the checks shows here too: an enrolment on 10 December during an interruption from 1
    // December is asked about before the exam of 5 December, and "Ne" ends the validation there.
    const char *Said, *Focus;  // no focus: it can be saved
  } cases[] = {
    { "nothing", {}, {}, "", "" },
    { "private school",
      { { "SFINANCE", "10" }, { "SDFINANCE", "1.12.2026" } },
      {},
      "Student nemůže mít financování 10 (školné na soukromých VŠ)",
      "EditSFINANCE" },
    { "self-payer in Czech",
      { { "SFINANCE", "6" } },
      {},
      "Kombinace financování 6 a jazyk výuky \"čeština\" není povolena.",
      "EditSFINANCE" },
    { "only the value",
      { { "SUCIT", "00021" } },
      { "Ne" },
      "\"Datum od kdy platí \"učitel/školitel\"\": původní hodnota může být zachována jen při změně od zápisu do st. programu. Opravdu je to oprava chyby ?",
      "EditSDUcit" },
    { "teacher's date alone",
      { { "SDUCIT", "1.12.2026" } },
      {},
      "Není-li vyplněn školitel, nelze vyplnit \"datum od kdy je školitelem\"",
      "EditSDUcit" },
    { "diploma handed over last December",
      { { "SDDIPLPREDAN", "18.12.2027" } },
      { "Ne" },
      "Diplom předán: zadali jste budoucí datum. Je to v pořádku ?",
      "EditSDDiplPredan" },
    { "diploma at a ceremony far ahead",
      { { "SDDIPL", "18.12.2027 10:00" }, { "SDDIPLPREDAN", "18.12.2027" } },
      {},
      "",
      "" },
    { "follow-up",
      { { "SNAVAZ", "A" } },
      {},
      "Navazující studijní program smí být pouze u druhu studia = navazující",
      "chbSNavaz" },
    { "another programme",
      { { "SFID", 2 }, { "SDRUH", "N" }, { "SOBOR", "NINF" }, { "SVZDPREDCH", "R" }, { "SPLAN", "NINF2020" } },
      { "Ano", "Ne" },
      "\"Datum od kdy platí obor studia\": původní hodnota může být zachována jen při změně od zápisu do st. programu. Opravdu je to oprava chyby ?\nMění se stud. program - problémy v matrice MŠ.\nOpravdu chcete změnit st. program studenta ?",
      "btFID" },
    { "no state", { { "SSTAV", "" } }, {}, "Vyplňte položku: studijní stav nebo NOVÝ studijní stav", "cbSStav" },
    { "only the next state",
      { { "SSTAV", "" }, { "SNSTAV", "S" } },
      {},
      "Student přijatý v roce 2025 musí mít vyplněný aktuální stav",
      "cbSStav" },
    { "next state: graduated", { { "SNSTAV", "A" } }, {}, "Nový stav nesmí být \"absolvuje\"", "cbSNStav" },
    { "next state: stay abroad",
      { { "SNSTAV", "V" } },
      {},
      "Nový studijní stav \"výjezd na stáž\" smí být jen u studenta ve výjezdu na stáž",
      "cbSNStav" },
    { "back to the first year",
      { { "SNSTAV", "S" }, { "SDNSTAV", "1.10.2027" }, { "SNROC", 1 } },
      { "Ne" },
      "Opravdu chcete zadat nový ročník 1, když je student už v ročníku 2 ?",
      "editSNRoc" },
    { "state of last year",
      { { "SSTAV", "O" }, { "SDSTAV", "1.12.2026" }, { "SSKR", 2025 } },
      {},
      "Akademický rok (u stud. stavu S,O,D,R,V) nesmí být menší než 2026",
      "EditSSkr" },
    { "repeats a year in which he has not been",
      { { "SSTAV", "O" }, { "SDSTAV", "1.12.2026" } },
      { "Ne" },
      "V minulém akad. roce byl student v ročníku 1.\nOpravdu má opakovat ročník 2 ?",
      "EditSRoc" },
    { "repeats his year", { { "SSTAV", "O" }, { "SDSTAV", "1.12.2026" }, { "SROC", 1 } }, {}, "", "" },
    { "interrupted without an end",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" } },
      {},
      "Vyplňte položku: do kdy platí studijní stav",
      "editSDoStav" },
    { "enrolled while interrupted",
      { { "SSTAV", "P" },
        { "SPSTAV", "1" },
        { "SDSTAV", "1.12.2026" },
        { "SDOSTAV", "30.6.2027" },
        { "SDZAPIS", "10.12.2026" } },
      { "Ne" },
      "Opravdu chcete zadat zápis 10.12.2026, když je studium od 01.12.2026 přerušeno ?",
      "EditSDZapis" },
    { "results behind the interruption",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.6.2027" } },
      { "Ne" },
      "Student má po tomto dni výsledky zkoušek: INF101 05.12.2026.\nOpravdu chcete zadat studijní stav od 01.12.2026 ?",
      "editSDStav" },
    { "reference number", { { "SCJ", "UZ/2/2026" } }, {}, "Číslo jednací musí být jedinečné.", "EditSCJ" },
    { "plan without a reason",
      { { "SDISP", "1.12.2026" } },
      {},
      "Není-li vyplněn důvod ISP, nelze vyplnit datum od kdy do kdy platí",
      "EditSDISP" },
    { "social scholarship until spring",
      { { "SDSOCSTIP", "1.10." }, { "SDOSOCSTIP", "30.6." } },
      {},
      "Konec sociálního stipendia musí být >= než\njeho začátek, tj. 01.10.2026",
      "EditSDoSocStip" },
    { "social scholarship of the coming spring",
      { { "SDSOCSTIP", "1.2." }, { "SDOSOCSTIP", "30.6." } },
      { "Ne" },
      "Sociální stipendium: období od 01.02.2026 do 30.06.2026 už dávno uplynulo. Je to v pořádku ?",
      "EditSDSocStip" },
    { "social scholarship since last December",
      { { "SDSOCSTIP", "1.12.2027" } },
      { "Ne" },
      "datum od (soc. stipendium): zadali jste budoucí datum. Je to v pořádku ?",
      "EditSDSocStip" },
    { "enrolled last December",
      { { "SDZAPIS2", "15.12.2027" } },
      { "Ne" },
      "Zápis do léta: zadali jste budoucí datum. Je to v pořádku ?",
      "EditSDZapis2" },
    { "last day to enrol in the coming spring",
      { { "SDNTPRER", "5.2." } },
      { "Ne" },
      "Po přerušení zapsat do: datum 05.02.2026 už dávno uplynulo. Je to v pořádku ?",
      "EditSDNTPrer" },
    { "interrupted until the next autumn",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.10.2026" }, { "SDOSTAV", "31.10." } },
      { "Ne" },
      "do kdy platí studijní stav: datum 31.10.2026 už dávno uplynulo. Je to v pořádku ?",
      "editSDoStav" },
    { "plan of the coming spring",
      { { "SDSTUPR", "1.10.2025" }, { "SISP", "R" }, { "SDISP", "1.2." }, { "SDOISP", "30.6." } },
      { "Ne" },
      "ISP: období od 01.02.2026 do 30.06.2026 už dávno uplynulo. Je to v pořádku ?",
      "EditSDISP" },
    { "plan before the study",
      { { "SISP", "1" }, { "SDISP", "1.9.2025" } },
      {},
      "Začátek ISP musí být >= než\nzápis do stud. programu, tj. 15.09.2025",
      "EditSDISP" },
    { "plan of another faculty",
      { { "SPLAN", "BHIS2020" } },
      {},
      "studijní plán: \nzadaný kód není v číselníku",
      "EditSPlan" },
    { "left without a name",
      { { "SSTAV", "Z" }, { "SZSTAV", "3" }, { "SDSTAV", "1.12.2026" } },
      {},
      "Vyplňte položku: příjmení při ukončení studia",
      "EditSArcPrijmeni" },
    { "ended although the rectorate has granted his appeal",
      { { "SSTAV", "Z" },
        { "SZSTAV", "1" },
        { "SDSTAV", "10.12.2026" },
        { "SARCPRIJMENI", "Černá" },
        { "SARCJMENO", "Eva" } },
      { "Ne" },
      "Proti rozhodnutí o ukončení studia ze dne 15.11.2026 bylo podáno odvolání, kterému bylo vyhověno, nebo které ještě není vyřízené.\nOpravdu chcete studium ukončit ?",
      "cbSStav" },
    { "left by himself after it",
      { { "SSTAV", "Z" },
        { "SZSTAV", "3" },
        { "SDSTAV", "10.12.2026" },
        { "SARCPRIJMENI", "Černá" },
        { "SARCJMENO", "Eva" } },
      {},
      "",
      "" },
    { "insurance", { { "SPLUSCSSZ", "A" } }, {}, "", "DChBSPlusCSSZ" },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.What));
    window.Edit(one.Typed);
    // Made after Edit, so the prepared answers are there for the questions of the validation and
    // not for the opening of the study.
    ShownMessages said(one.Answers);
    const bool passed = ValidateStudyBeforeSave(false);
    CHECK(said.Take() == std::string(one.Said));
    // One comparison covers both outcomes. A save that passes gives an empty name, so it fails
    // where a control is expected; a refusal gives the name of the focused control, so it fails
    // where the row expects none.
    CHECK((passed ? QString() : FStudent->ActiveControl->Name) == one.Focus);
    // Ends the edit state and drops the typed values, so that the next row can open the study
    // afresh.
    window->QStud1.Cancel();
  }
  // Has to follow the loop: with document 71 in state S, the same ending of the study brings a
  // different question, and the row about the granted appeal would no longer get its text.
  house.Run("update DORUCOVANI set STAV = 'S' where ID = 71");
  window.Edit({ { "SSTAV", "Z" },
                { "SZSTAV", "1" },
                { "SDSTAV", "10.12.2026" },
                { "SARCPRIJMENI", "Černá" },
                { "SARCJMENO", "Eva" } });
  ShownMessages said({ "Ne" });
  CHECK(!ValidateStudyBeforeSave(false));
  // Only this part of the question is fixed; the rest of its wording may change without breaking
  // the test.
  CHECK(said.Take().find("ze dne 15.11.2026 je stornované") != std::string::npos);
  window->QStud1.Cancel();
  // The hook would otherwise go on cancelling dialogs in the tests that run after this one.
  AtModal = nullptr;
}

TEST_CASE("save of a study: columns that follow from the others") {
  TestHouse house(kStudies);
  // The two FDOPARAM rows differ from study 901 in one column each: 31 has DRUH R, 32 has FST E.
  // Typing SFST E must therefore find 32, because B, E and BINF fit that row alone of the two.
  house.Run(
      "update PARAMS set PAZKZAMEKTRVALE = 'T';"
      "insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI) values (31, '90010', 'R', 'D', 'BINF', 'T');"
      "insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI) values (32, '90010', 'B', 'E', 'BINF', 'T')");
  // Has to come after the update of PARAMS and before the first Edit, which picks the parameters
  // of the study's faculty.
  LoadFacultyParams();
  EditWindow window;
  // The day of an interruption decides which enrolment goes. From 1 October 2026 SDZAPIS is
  // emptied and SDZAPIS2 stays; one day later, from 2 October, it is the other way round; from 1
  // April 2027 SDZAPIS2 stays and SDNZAPIS is emptied. On a return from 1 October 2026 the
  // enrolment of September 2025 is emptied, but one typed anew, 10 September 2026, is kept.
  const struct {
    // Pasted between "set" and "where", so it cannot be empty. A row that needs no other start
    // says SROC = 2, which the study has anyway.
    const char *What, *Before;  // Before: of the row
    // Then lists only the columns to compare, as the dataset shows them, so days and months have
    // two digits there though not in Typed. SDZMSOCSTIP gets today, 21 December 2026, when a
    // scholarship is entered, but the day of the state, 1 December, when graduation ends it.
    QVariantMap Typed, Then;
  } cases[] = {
    { "leaves",
      "SROC = 2",
      { { "SSTAV", "Z" },
        { "SZSTAV", "3" },
        { "SDSTAV", "1.12.2026" },
        { "SARCPRIJMENI", "Černá" },
        { "SARCJMENO", "Eva" } },
      { { "SZAMSKRSEM", "99992" }, { "SDZAPIS", "14.09.2026" } } },
    { "studies after all", "SZAMSKRSEM = '99992'", {}, { { "SZAMSKRSEM", "20252" } } },
    { "interrupted from the first day",
      "SDZAPIS2 = date '2026-12-10'",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.10.2026" }, { "SDOSTAV", "30.9.2027" } },
      { { "SDZAPIS", "" }, { "SDZAPIS2", "10.12.2026" } } },
    { "interrupted in the semester",
      "SDZAPIS2 = date '2026-12-10'",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "2.10.2026" }, { "SDOSTAV", "30.9.2027" } },
      { { "SDZAPIS", "14.09.2026" }, { "SDZAPIS2", "" } } },
    { "interrupted in the summer semester",
      "SDZAPIS2 = date '2026-12-10', SDNZAPIS = date '2026-12-11', SNSTAV = 'S', SNROC = 3, "
      "SDNSTAV = date '2027-10-01'",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.4.2027" }, { "SDOSTAV", "30.9.2027" } },
      { { "SDZAPIS2", "10.12.2026" }, { "SDNZAPIS", "" } } },
    { "interrupted from the first day of the year into which he has advanced",
      "SSKR = 2027, SROC = 3, SDSTAV = date '2027-10-01', SDZAPIS = date '2027-09-14'",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDOSTAV", "30.9.2028" } },
      { { "SDZAPIS", "" } } },
    { "interrupted in last year's summer, not advanced yet",
      "SSKR = 2025, SROC = 1, SDSTAV = date '2025-09-15', SDZAPIS = date '2025-09-14'",
      { { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "20.9.2026" }, { "SDOSTAV", "30.9.2027" } },
      { { "SDZAPIS", "14.09.2025" } } },
    { "back from an interruption",
      "SSTAV = 'P', SPSTAV = '1', SSKR = 2025, SDSTAV = date '2025-12-01', SDOSTAV = date '2026-09-30', "
      "SDZAPIS = date '2025-09-14'",
      { { "SSTAV", "S" }, { "SSKR", 2026 }, { "SDSTAV", "1.10.2026" }, { "SDOSTAV", "" } },
      { { "SDZAPIS", "" }, { "SPSTAV", "" } } },
    { "back from an interruption, enrolled before the semester",
      "SSTAV = 'P', SPSTAV = '1', SSKR = 2025, SDSTAV = date '2025-12-01', SDOSTAV = date '2026-09-30', "
      "SDZAPIS = date '2025-09-14'",
      { { "SSTAV", "S" }, { "SSKR", 2026 }, { "SDSTAV", "1.10.2026" }, { "SDOSTAV", "" }, { "SDZAPIS", "10.9.2026" } },
      { { "SDZAPIS", "10.09.2026" } } },
    { "no next state",
      "SNSTAV = 'S', SNROC = 3, SDNSTAV = date '2027-10-01', SDNZAPIS = date '2027-09-14'",
      { { "SNSTAV", "" } },
      { { "SDNZAPIS", "" }, { "SNROC", "" } } },
    { "another form is typed", "SROC = 2", { { "SFST", "E" } }, { { "SFID", "32" } } },
    { "social scholarship", "SROC = 2", { { "SDSOCSTIP", "1.12.2026" } }, { { "SDZMSOCSTIP", "21.12.2026" } } },
    { "graduates",
      "SDRUH = 'R', SFID = 31, SDSOCSTIP = date '2026-10-01'",
      { { "SSTAV", "A" }, { "SDSTAV", "1.12.2026" }, { "SARCPRIJMENI", "Černá" }, { "SARCJMENO", "Eva" } },
      { { "SDOSOCSTIP", "01.12.2026" }, { "SDZMSOCSTIP", "01.12.2026" }, { "SABSPRUM", "0" } } },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.What));
    // Written to the table before Edit, so these values get into the snapshot and count as old
    // ones, unlike those in Typed.
    house.Run("update STUDIUM set " + QString(one.Before) + " where SIDENT = 901");
    window.Edit(one.Typed);
    ShownMessages said({ "Ano" });
    CHECK(ValidateStudyBeforeSave(false));
    // The texts are not compared in this test; they only accompany a failed check of the columns.
    CAPTURE(said.Take());
    for (auto column = one.Then.begin(); column != one.Then.end(); ++column) {
      CAPTURE(column.key());
      CHECK(window->QStud1[column.key()].Text() == column.value().toString());
    }
    window->QStud1.Cancel();
    // The update has changed the stored study, so it is built again for the next row. kStudies
    // empties STUDIUM by itself but not OSOBA, so person 911 has to be deleted before it is
    // inserted once more.
    house.Run("delete from OSOBA where OIDENT = 911");
    house.Run(kStudies);
  }
}

TEST_CASE("save of a new study: a trainee has an end, who comes next year has only the next state, or its year") {
  TestHouse house(kStudies);
  EditWindow window;
  const struct {
    QVariantMap Typed;
    const char *Said, *Focus;
    // Compared after a refusal too: the last two rows answer "Ne" and still expect SSKR. It
    // follows the day of the state and not SROKP, which is 2027 in both: 15 September 2027 gives
    // 2027, but 15 February 2027 still belongs to the year begun in autumn 2026 and gives 2026.
    QVariantMap Then;
  } cases[] = {
    { { { "SFINANCE", "11" }, { "SSTAZ", "E" }, { "SSTAZSTAT", "276" } },
      "Pozor, u nového studia s financováním 11 není vyplněno\ndo kdy platí studijní stav.\nStudent nebude mít nárok na průkaz.\n Má \"do kdy\" zůstat nevyplněné ?",
      "editSDoStav",
      {} },
    { { { "SSTAV", "" },
        { "SNSTAV", "S" },
        { "SDNSTAV", "15.9.2027" },
        { "SNROC", 1 },
        { "SROKP", 2027 },
        { "SDSTUPR", "15.9.2027" } },
      "",
      "",
      { { "SSKR", "2027" }, { "SROC", "" }, { "SKREDITNI", "A" } } },
    { { { "SDSTAV", "15.9.2027" }, { "SROKP", 2027 }, { "SDSTUPR", "15.9.2027" } },
      "od kdy platí studijní stav: zadali jste budoucí datum. Je to v pořádku ?",
      "editSDStav",
      { { "SSKR", "2027" } } },
    { { { "SDSTAV", "15.2.2027" }, { "SROKP", 2027 }, { "SDSTUPR", "15.2.2027" } },
      "od kdy platí studijní stav: zadali jste budoucí datum. Je to v pořádku ?",
      "editSDStav",
      { { "SSKR", "2026" } } },
  };
  for (const auto& one : cases) {
    window.Edit({});
    // Takes the values of 901 as a pattern and empties SavedRowValues in the same step, since a
    // new study has no old values to be compared with.
    const SavedFieldValues like = std::exchange(SavedRowValues, {});
    Dataset& study = window->QStud1;
    // The edit of 901 has to be given up before the insert, or the changes would concern the
    // existing study.
    study.Cancel();
    study.Insert();
    NewStudyMode = true;
    RestoreFieldValues(study, like);
    // The pattern has brought the keys of study 901 and person 911; they are replaced so that the
    // new row does not pass for the old one.
    study["SIDENT"].Set(0);
    study["SOIDENT"].Set(912);
    // Set after the pattern, so that a typed value wins over the copied one, including an empty
    // SSTAV.
    for (auto value = one.Typed.begin(); value != one.Typed.end(); ++value) study[value.key()].Set(value.value());
    // The second row asks nothing and leaves this answer unused; in the others "Ne" makes the
    // question a refusal.
    ShownMessages said({ "Ne" });
    const bool passed = ValidateStudyBeforeSave(true);
    CHECK(said.Take() == std::string(one.Said));
    CHECK((passed ? QString() : FStudent->ActiveControl->Name) == one.Focus);
    for (auto column = one.Then.begin(); column != one.Then.end(); ++column)
      CHECK(study[column.key()].Text() == column.value().toString());
    study.Cancel();
    // Must be down before the next round, which begins with Edit on an existing study, and before
    // any later test.
    NewStudyMode = false;
  }
}
