/*
 * Tests the checks that run when a study changes its state: the new state as a whole, then
 * decisions, examinations, theses, rewards and ceremonies. StateForm connects a query on study 901
 * with edits and pickers, so values set in the query are what the checks find in the controls.
 * Order matters: rows go into the database first, the form then opens its query, and
 * ReadStudyState takes the old values before new ones are typed. The clock stands at 21 December
 * 2026, on which the verdicts about future dates rest.
 */
#include "domain/validation/study_state_checks.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {

// The fields of a study's state as the student window has them.
struct StateForm : TForm {
  UI(TDBEdit, EditSSTAV, EditSDSTAV, EditSDOSTAV, EditSPSTAV, EditSZSTAV, EditSNSTAV, EditSSTAZ, EditSSTAZSTAT,
     EditSSTAZSML, EditSPOSTAZ)
  UI(TComboBox, CBState, CBInterruption, CBLeaving, CBStay)
  UI(TSpeedButton, BCountry, BContract)
  Query Study;
  // Takes the address of Study and is therefore declared after it: members are built in the order
  // of declaration and destroyed in reverse.
  DataSource Source{ &Study };
  // Filled by position. The edits share one type and the pickers another, so two swapped names
  // would still compile and a check would look at the wrong control.
  StudyStateControls Controls{ EditSSTAV,      EditSDSTAV, EditSDOSTAV, EditSPSTAV, EditSZSTAV,    CBState,
                               CBInterruption, CBLeaving,  EditSNSTAV,  EditSSTAZ,  EditSSTAZSTAT, EditSSTAZSML,
                               EditSPOSTAZ,    CBStay,     BCountry,    BContract };

  StateForm() : TForm("StateForm", "Stav studia") {
    Body({ EditSSTAV, CBState, EditSDSTAV, EditSDOSTAV, EditSPSTAV, CBInterruption, EditSZSTAV, CBLeaving, EditSNSTAV,
           EditSSTAZ, CBStay, EditSSTAZSTAT, BCountry, EditSSTAZSML, BContract, EditSPOSTAZ });
    BindFields(*this, Source);
    // The row has to exist when the form is built, so TestHouse with RunningStudy comes before
    // StateForm in the tests.
    Study.SetSql("select * from STUDIUM where SIDENT = 901");
    Study.Open();
    // The state is the one code marked as required here. Reasons and stays may be empty as far as
    // the binding goes; the state check demands them depending on the state, such as SPSTAV for P.
    BindCodeListEdit({ .Table = "STAV", .CodeEdit = &EditSSTAV, .Picker = &CBState, .Required = true });
    BindCodeListEdit({ .Table = "PSTAV", .CodeEdit = &EditSPSTAV, .Picker = &CBInterruption });
    BindCodeListEdit({ .Table = "ZSTAV", .CodeEdit = &EditSZSTAV, .Picker = &CBLeaving });
    BindCodeListEdit({ .Table = "STAZ", .CodeEdit = &EditSSTAZ, .Picker = &CBStay });
    BindCodeListEdit({ .Table = "ZEM", .CodeEdit = &EditSSTAZSTAT, .Picker = &BCountry });
    BindCodeListEdit({ .Table = "SMLOUVY", .CodeEdit = &EditSSTAZSML, .Picker = &BContract });
    Show();
  }
};

}  // namespace

// A bachelor study that runs since October 2025, on 21 December 2026.
static const char* const RunningStudy =
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SSKR, SDSTUPR, SDSTAV)"
    " values (901, 911, '90010', 'B', 'S', '2026', date '2025-10-01', date '2025-10-01');"
    "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA)"
    " values (901, 'S', 'S', 'O', date '2025-10-01', '6')";

TEST_CASE("a study's new state: each change with what the user is told") {
  TestHouse house(RunningStudy, "2026-12-21 10:00:00");
  house.Run(
      "insert into OSOBA2RODIC (ROIDENT, RODOD, RODDO, PLATNY) values (911, date '2026-11-01', date '2027-06-30', 'A');"
      "insert into ZSTAV (KOD, NAZEV) values ('I', 'obhájeno jinde')");
  LoadCodeListMetadata("TSTUDENT");
  // Typed maps columns to the text a user would enter; columns left out keep the values of
  // RunningStudy. Answer is the reply to a question, and Said must equal the messages joined by
  // line breaks. Financing stands last and has a default, so that the incoming intern is the one
  // case that names it.
  const struct {
    const char* What;
    QVariantMap Typed;
    const char *Answer, *Said;
    bool Passes;
    const char* Financing = "1";
  } cases[] = {
    { "an incoming intern graduates",
      { { "SSTAV", "A" }, { "SDSTAV", "1.12.2026" } },
      "",
      "Student nemůže absolvovat, protože je to přijíždějící stážista",
      false,
      "11" },
    { "no date until",
      { { "SSTAV", "P" }, { "SDSTAV", "1.12.2026" }, { "SPSTAV", "1" } },
      "",
      "Vyplňte datum do kdy platí studijní stav",
      false },
    { "interrupted",
      { { "SSTAV", "P" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.9.2027" }, { "SPSTAV", "1" } },
      "",
      "",
      true },
    { "without a reason",
      { { "SSTAV", "P" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.9.2027" } },
      "",
      "Vyplňte položku: důvod přerušení",
      false },
    { "ends before it begins",
      { { "SSTAV", "P" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.9.2026" }, { "SPSTAV", "1" } },
      "",
      "Datum \"od\" zadejte menší než \"do\"",
      false },
    { "parenthood",
      { { "SSTAV", "P" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.6.2027" }, { "SPSTAV", "2" } },
      "",
      "Doba přerušení studia z Vámi zvoleného důvodu se\nnezapočítává do celkové doby přerušení studia\nani do maximální doby studia.",
      true },
    { "serious reasons",
      { { "SSTAV", "P" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.6.2027" }, { "SPSTAV", "Z" } },
      "",
      "Doba přerušení studia z Vámi zvoleného důvodu se\nnezapočítává do celkové doby přerušení studia\nani do maximální doby studia.",
      true },
    { "parenthood not recognised",
      { { "SSTAV", "P" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "1.7.2027" }, { "SPSTAV", "2" } },
      "",
      "Nelze zadat studijní stav \"Přerušeno z důvodu rodičovství\", neboť není evidován odpovídající záznam v evidenci uznané doby rodičovství",
      false },
    { "left at once",
      { { "SSTAV", "Z" }, { "SDSTAV", "1.10.2025" }, { "SZSTAV", "3" } },
      "",
      "Datum zanechání musí být větší než datum zápisu do studijního programu",
      false },
    { "left with an end",
      { { "SSTAV", "Z" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.9.2027" }, { "SZSTAV", "3" } },
      "Ano",
      "U stud. stavu Absolvoval nebo Zanechal se\n\"Datum do kdy platí stud. stav\" nevyplňuje.\nMám ho smazat ?",
      true },
    { "reason of doctors",
      { { "SSTAV", "Z" }, { "SDSTAV", "1.12.2026" }, { "SZSTAV", "I" } },
      "",
      "Důvod zanechání \"obhájeno jinde\" lze použít\npouze u doktorského studia",
      false },
    { "admitted later",
      { { "SSTAV", "X" }, { "SDSTAV", "1.12.2026" } },
      "",
      "\"Přijat ke studiu\" je určeno pouze pro první studijni stav. \nDatum od kdy platí musí být stejné jako datum zápisu do studijního programu",
      false },
    { "only the date, 41 days",
      { { "SDSTAV", "11.11.2025" } },
      "Ne",
      "Původní stud. stav se neukládá do průběhu studia,\nprotože se nezměnil stud. stav, ale pouze \"datum od\"\naktuálního stavu (o víc než 40 dní).\nChcete změnu data stud. stavu skutečně provést ?",
      false },
    { "only the date, 40 days", { { "SDSTAV", "10.11.2025" } }, "", "", true },
    { "as in the history",
      { { "SSTAV", "O" }, { "SDSTAV", "1.10.2025" } },
      "Ano",
      "Opravdu zůstalo datum od kdy platí akt. stud. stav (01.10.2025) stejné i po změně stud. stavu ?\nDatum od kdy platí studijní stav vyplňte větší než nejvyšší datum \"Od\" v Průběhu studia 01.10.2025",
      false },
    { "stay without a kind",
      { { "SSTAV", "V" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.6.2027" } },
      "",
      "Vyplňte typ stáže",
      false },
    { "stay without a country",
      { { "SSTAV", "V" }, { "SDSTAV", "1.12.2026" }, { "SDOSTAV", "30.6.2027" }, { "SSTAZ", "E" } },
      "",
      "Vyplňte stát stáže",
      false },
    { "stay",
      { { "SSTAV", "V" },
        { "SDSTAV", "1.12.2026" },
        { "SDOSTAV", "30.6.2027" },
        { "SSTAZ", "E" },
        { "SSTAZSTAT", "276" } },
      "",
      "",
      true },
    { "left-over stay",
      { { "SSTAV", "O" }, { "SDSTAV", "1.12.2026" }, { "SSTAZ", "E" } },
      "Ano",
      "Student není přijíždějící ani vyjíždějící stážista, ale má vyplněné údaje o stáži. Chcete je smazat ?",
      true },
    { "graduates tomorrow",
      { { "SSTAV", "A" }, { "SDSTAV", "22.12.2026" } },
      "Ano",
      "od kdy platí studijní stav: zadali jste budoucí datum. Je to v pořádku ?\nDatum studijního stavu \"Absolvoval\"\nnemůže být vyšší než dnešní datum",
      false },
    { "graduates without an examination",
      { { "SSTAV", "A" }, { "SDSTAV", "1.12.2026" } },
      "",
      "Student nemůže absolvovat.\nNenalezeno žádné datum plnění poslední části SZ.",
      false },
  };
  // Every case starts from the stored row through a form of its own. From 1.10.2025 to 10.11.2025
  // it is 40 days and the date moves without a question; to 11.11.2025 it is 41 and the user is
  // asked. Where a question and a refusal are expected together, Ano to the first lets the check
  // go on to the second.
  for (const auto& one : cases) {
    CAPTURE(std::string(one.What));
    StateForm form;
    // Must come before the typing, because the same query holds the new values afterwards and no
    // change could be recognised.
    const StudyStateValues before = ReadStudyState(form.Study);
    form.Study.Edit();
    for (auto typed = one.Typed.begin(); typed != one.Typed.end(); ++typed) form.Study[typed.key()].Set(typed.value());
    // An empty Answer becomes an empty list, not a list with one empty reply.
    ShownMessages said(*one.Answer ? QStringList{ one.Answer } : QStringList());
    FoundRecords found;
    CHECK(CheckNewStudyState({ .Controls = form.Controls,
                               .Study = form.Study,
                               .Before = before,
                               .Year = "2026",
                               .Faculty = "90010",
                               .Financing = one.Financing },
                             found) == one.Passes);
    CHECK(said.Take() == one.Said);
    // These extra checks are chosen by the text in What, so a renamed case would lose its check
    // without any failure. The first expects the record that justified the interruption, the other
    // two that Ano really emptied the column.
    if (std::string(one.What) == "parenthood") CHECK(found.Parenthood > 0);
    if (std::string(one.What) == "left with an end") CHECK(form.Study["SDOSTAV"].IsNull());
    if (std::string(one.What) == "left-over stay") CHECK(form.Study["SSTAZ"].IsNull());
    // Drops the typed values, so that they do not reach the row from which the next case starts.
    form.Study.Cancel();
  }
}

TEST_CASE("a course that has its certificate is no longer graduated only when the user says so") {
  TestHouse house(RunningStudy, "2026-12-21 10:00:00");
  // Turns the study into a graduated course of kind C with a certificate row for the same code K1.
  // This must run before the form is built, as its constructor opens the query.
  house.Run(
      "update STUDIUM set SDRUH = 'C', SSTAV = 'A', SCZV = 'K1' where SIDENT = 901;"
      "insert into CZV_MC_MUNI (SIDENT, CID, PLATNY, STAV, DZADANI) values (901, 'K1', 1, 'D', SYSDATE)");
  LoadCodeListMetadata("TSTUDENT");
  StateForm form;
  const StudyStateValues before = ReadStudyState(form.Study);
  form.Study["SSTAV"].Set("S");
  // No answer is prepared, so the warning about cancelling the graduation stays unconfirmed and
  // the change is refused.
  ShownMessages said;
  FoundRecords found;
  CHECK_FALSE(CheckNewStudyState(
      { .Controls = form.Controls, .Study = form.Study, .Before = before, .Year = "2026", .Faculty = "90010" }, found));
  CHECK(said.Take().starts_with("POZOR!\nChystáte se zrušit absolvování"));
}

TEST_CASE("a new state is compared with the decision that the student has") {
  TestHouse house(RunningStudy, "2026-12-21 10:00:00");
  // The printed decision says state Z with reason 3. Leaving for reason 3 agrees with it; reason 2
  // does not and raises a question.
  house.Run(
      "insert into STUDTISK (STID, SIDENT, DTISKROZH, STAV, DUVODZ) values (1, 901, date '2026-11-20', 'Z', '3')");
  LoadCodeListMetadata("TSTUDENT");
  StateForm form;
  // Read once for both calls, so the second is also compared with the running state and not with
  // what the first one typed.
  const StudyStateValues before = ReadStudyState(form.Study);
  const auto leaves = [&](const char* reason) {
    form.Study["SSTAV"].Set("Z");
    form.Study["SDSTAV"].Set("1.12.2026");
    form.Study["SZSTAV"].Set(reason);
    // New in each call, so the messages do not mix; with no answer prepared, the question about
    // the decision ends in refusal.
    ShownMessages said;
    FoundRecords found;
    return CheckNewStudyState(
               { .Controls = form.Controls, .Study = form.Study, .Before = before, .Year = "2026", .Faculty = "90010" },
               found)
               ? "+"
               : said.Take();
  };
  CHECK(leaves("3") == "+");
  CHECK(
      leaves("2") ==
      "Upozornění!\n\nZměněný studijní stav/důvod nesouhlasí s naposledy\ntisknutým Rozhodutím k datu 20.11.2026 pro stud. stav\n\"zanechal/a studia - zanechání studia\"\n\nJe to v pořádku ?");
}

TEST_CASE("a graduation needs every part of the state examination, and its date") {
  TestHouse house(RunningStudy, "2026-12-21 10:00:00");
  LoadCodeListMetadata("TSTUDENT");
  StateForm form;
  // Adds one examination record to study 901: type also fills ZMARX and ZPOVINN, passed goes to
  // ZSPLCELK and day to ZDATUM.
  const auto exam = [&](const char* type, const char* passed, const char* day) {
    house.Run(QString("insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZTYP, ZSPLCELK, ZDATUM, ZSKR)"
                      " values (901, '%1', '1', '%1', '%1', '%2', date '%3', '2026')")
                  .arg(type, passed, day));
  };
  exam("1", "S", "2026-12-10");
  int thesis = 0;
  // One passed part, dated 10.12.2026, is enough here to complete the examination.
  CHECK(CheckStateExamsCompleted({ form.EditSSTAV }, { 901, "B" }, thesis));
  // The state must begin on the very day of the last part: the 9th is refused, the 10th passes.
  form.Study["SDSTAV"].Set("9.12.2026");
  ShownMessages said;
  // Works on the control itself, so each call judges the date that stands there at that moment.
  const auto fits = [&] { return CheckGraduatedStateDate({ form.EditSDSTAV }, "A", "B", 901); };
  CHECK_FALSE(fits());
  CHECK(said.Take() ==
        "Datum studijního stavu \"Absolvoval\"\nnení shodné s datem plnění poslední části SZ (10.12.2026).");
  form.Study["SDSTAV"].Set("10.12.2026");
  CHECK(fits());
  // A record of type K does not move the date of the last part, which stays the 10th, but being
  // five days later it makes the check ask.
  exam("K", "S", "2026-12-15");
  CHECK_FALSE(fits());
  CHECK(
      said.Take() ==
      "Ve zkouškách studenta je záznam s datem plnění (15.12.2026) vyšším než je datum splnění poslední části SZ.\nChcete studenta přesto absolvovat ?");

  // A part of type D with N is not passed, so the examination that was complete above no longer
  // is.
  exam("D", "N", "2026-12-10");
  // With a list supplied the error is collected there instead of being shown, which the empty Take
  // confirms.
  QStringList errors;
  CHECK_FALSE(CheckStateExamsCompleted({ .Control = form.EditSSTAV, .Errors = &errors }, { 901, "B" }, thesis));
  CHECK(errors.size() == 1);
  CHECK(said.Take() == "");
  // From 21.12.2026 to 19.2.2027 it is exactly 60 days: 10 in December, 31 in January and 19 in
  // February.
  form.Study["SDSTAV"].Set("19.2.2027");
  CHECK(CheckGraduatedStateDate({ form.EditSDSTAV }, "A", "C", 901));  // sixty days for courses
}

TEST_CASE("theses, rewards of supervisors and ceremonies") {
  TestHouse house(RunningStudy, "2026-12-21 10:00:00");
  // The second thesis, with DUZAVRENO V and DEXPORT N, is not counted as active, so one remains.
  // The reward row is valid from 1.1.2020 and has an amount in OKCASTKA1 alone.
  house.Run(
      "insert into DIPL (DIDENT, DTYP, DZAMEK, DFAK) values (901, 'B', 'A', '90010');"
      "insert into DIPL (DIDENT, DTYP, DZAMEK, DFAK, DUZAVRENO, DEXPORT) values (901, 'B', 'A', '90020', 'V', 'N');"
      "insert into ODMENAKOEF (OKVER, OKPLATNA, OKDATUMOD, OKCASTKA1) values (77, 'A', date '2020-01-01', 100)");
  const std::optional<ActiveTheses> theses = CountActiveTheses(901);
  REQUIRE(theses);
  CHECK(theses->Count == 1);
  CHECK(theses->Thesis > 0);
  // Faculties are passed between asterisks. The active thesis belongs to 90010, so it is listed as
  // lying outside 90020, and the list is empty once 90010 itself is given.
  CHECK(ListActiveThesesOutside(901, "*90020*") == QStringList{ QString::number(theses->Thesis) + "*01.01.2900" });
  CHECK(ListActiveThesesOutside(901, "*90010*").isEmpty());

  ShownMessages said;
  // The flags are global, so both variants set them: without the flag the missing amounts do not
  // matter, with it they raise a question.
  FeatureFlags = QStringList();
  CHECK(CheckRewardCoefficients("U1", { 2026, 12, 1 }));
  FeatureFlags = QStringList{ "28359-0=N" };  // then every year of study has its amount
  CHECK_FALSE(CheckRewardCoefficients("U1", { 2026, 12, 1 }));
  CHECK(
      said.Take() ==
      "Chybí výše odměna pro některý rok studia (nemůže být autom. generován návrh na odměny), informujte VESK.\nChcete studenta přesto absolvovat ?");
  // Two complaints at once, joined by a plus sign: there is no supervisor, and a date in 2019 lies
  // before the reward row begins.
  CHECK_FALSE(CheckRewardCoefficients("", { 2019, 12, 1 }));
  CHECK(said.Take().starts_with("Student nemá zadaného školitele + Chybí záznam"));

  LoadCodeListMetadata("TSTUDENT");
  StateForm form;
  TEdit date("EditSDDipl", &form), term("Term", &form), third("Third", &form);
  date.SetText("1.10.2009");
  // Without a term, 1.10.2009 is just past the latest moment allowed; with term 12 the same date
  // passes.
  CHECK_FALSE(CheckCeremonyDate({ date }, { .State = "A" }));
  CHECK(said.Take() == "Nejpozdější termín promoce\nmůže být 30.09.2009 23:59");
  CHECK(CheckCeremonyDate({ date }, { .Term = "12", .State = "A" }));

  term.SetText("12");
  // The state goes from A to S, so the study is no longer graduated and its ceremony is to be
  // removed.
  const CeremonyRemoval removal{ .StateCombo = form.CBState,
                                 .Term = term,
                                 .Date = date,
                                 .Third = third,
                                 .StateBefore = "A",
                                 .StateNow = "S",
                                 .Study = 901 };
  // Without an answer the removal is refused, and the term must survive.
  CHECK_FALSE(ConfirmCeremonyRemoval(removal));
  CHECK(term.Text() == "12");
  // A second collector with Ano ready takes over, and the same removal now clears the fields.
  // Joining both texts shows in one comparison that term and date are empty.
  ShownMessages agrees({ "Ano" });
  CHECK(ConfirmCeremonyRemoval(removal));
  CHECK((term.Text() + date.Text()).isEmpty());
}
