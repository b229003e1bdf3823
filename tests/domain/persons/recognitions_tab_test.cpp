// The person window in the applicant program: recognitions of education, and the data box of a web application.
#include "all_or_nothing.h"
#include "common/sql/statements.h"
#include "domain/persons/person_hands.h"
#include "domain/persons/person_mails.h"
#include "failing_statement.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"

namespace {

// Switches the running program to the applicant variant U for as long as the object lives and back
// to S when it ends, also when a check ends the case early. The cases prepare tables, open the
// person window, change values and save, then read back which applications, persons or mails were
// reached. The object is created after the TestHouse and so ends before it. The case about the
// study office does without it and runs in the ordinary variant.
struct InApplicantProgram {
  InApplicantProgram() { ChooseVariant(RunningProgram = 'U'); }
  ~InApplicantProgram() { ChooseVariant(RunningProgram = 'S'); }
};

}  // namespace

TEST_CASE("recognition: its result reaches the applications of its year whose files are open, all or nothing") {
  // Of the person's applications only number 1 qualifies: 2 has USPIS U, and those above 2 are for
  // 2026.
  TestHouse house(R"(
    update PRIHLASKA set UOIDENT = 1000007, USKR = '2027', UFAK = '90010', UVZDELANI = 'N', UVPRPREPOCITAT = null, USPIS = 'P',
                         UABSVS_ZAHRDOKLAD = '60', UABSVS_ZAHR = 1;
    update PRIHLASKA set USPIS = 'U' where UIDENT = 2;
    update PRIHLASKA set USKR = '2026' where UIDENT > 2;
    delete from VZDELANIPRED;
    insert into VZDELANIPRED (PUOIDENT, PUFAK, PUSKR, PVYSL, PDOKLAD, PZAHRSKOLA, PDUHRADA) values (1000007, '90010', '2027', 'X', '60', 1, sysdate))");
  const InApplicantProgram program;
  CHECK(
      house
          .Rows("select KOD from VZDZAHRDOKLAD where STUPENVZD = 'S' and KOD > '25' or STUPENVZD = 'V' and KOD <= '25'")
          .isEmpty());  // the level of a proof follows from its code
  PersonUser user;
  SwitchOn("28216-0");
  TFStudos& f = PersonWindow();
  const auto type = [&] {
    f.OpenQOsoba("1000007");
    REQUIRE(f.bOprUznani.Enabled());
    f.qUznani.Edit();
    Fill(f.qUznani, { { "PVYSL", "A" }, { "PDVYSL", "1.12.2026" } });
  };
  CHECK(CheckAllOrNothing(house, { .Row = f.qUznani, .Type = type, .Save = [&] { f.bUznOK.Click(); } }) >= 2);
  // The save adds the deciding faculty and user. PUHRADA becomes N, so the payment date from the
  // setup has to be cleared.
  CHECK(house.Rows("select PFAKVYSL, PKDOVYSL, PUHRADA, PDUHRADA from VZDELANIPRED") ==
        QStringList{ "90010|" + CurrentUserId + "|N|" });
  const QString proven = "select UIDENT, UVPRPREPOCITAT from PRIHLASKA where UVZDELANI = 'A'";
  CHECK(house.Rows(proven) == QStringList{ "1|A" });

  // Sets the one record in state X aside; saving it makes the program weigh the remaining approved
  // record against the applications again. Each scenario below must therefore put a record back to
  // X first, or Locate fails.
  const auto setAside = [&] {
    f.OpenQOsoba("1000007");
    REQUIRE(f.qUznani.Locate({ "PVYSL" }, { "X" }));
    f.qUznani.Edit();
    f.qUznani["PVYSL"].Set("S");
    f.bUznOK.Click();
  };
  // A second request for the same is set aside; the approved one counts.
  house.Run(R"(
    insert into VZDELANIPRED (PUOIDENT, PUFAK, PUSKR, PVYSL, PDOKLAD, PZAHRSKOLA, PUHRADA) values (1000007, '90010', '2027', 'X', '60', 1, 'N'))");
  setAside();
  CHECK(house.Rows("select PVYSL from VZDELANIPRED order by PVYSL") == QStringList{ "A", "S" });
  CHECK(house.Rows(proven) == QStringList{ "1|A" });
  // A bachelor's degree opens no doctoral study, and a master's does.
  house.Run(R"(
    update PRIHLASKA set UDRUH = 'D' where UIDENT = 1; update VZDELANIPRED set PSTUPENVZD = 'B' where PVYSL = 'A';
    update VZDELANIPRED set PVYSL = 'X' where PVYSL = 'S')");
  // Application 1 is now for study D and the approved proof has level B, so the A gained earlier
  // must be taken back.
  setAside();
  CHECK(house.Rows(proven).isEmpty());
  house.Run(
      "update VZDELANIPRED set PSTUPENVZD = 'M' where PVYSL = 'A'; update VZDELANIPRED set PVYSL = 'X' where PVYSL = 'S'");
  setAside();
  CHECK(house.Rows(proven) == QStringList{ "1|A" });
  // The secondary school that such an application also names is recognised as one.
  house.Run(R"(
    update PRIHLASKA set UABSSS_ZAHRDOKLAD = '25', UABSSS_ZAHR = 1 where UIDENT = 1;
    update VZDELANIPRED set PDOKLAD = '25', PSTUPENVZD = 'S', PVYSL = decode(PVYSL, 'S', 'X', PVYSL))");
  // The decode turned the S record back into X and left the approved one, so there is again one of
  // each, both now with code 25 and level S.
  setAside();
  CHECK(house.Rows(proven) == QStringList{ "1|A" });
  house.Run(R"(
    update VZDELANIPRED set PDOKLAD = '60', PSTUPENVZD = 'M' where PVYSL = 'A';
    update VZDELANIPRED set PVYSL = 'X' where PVYSL = 'S')");
  setAside();
  CHECK(house.Rows(proven) == QStringList{ "1|A" });  // the study asks for the university alone
  house.Run("update VZDELANIPRED set PDOKLAD = '60', PSTUPENVZD = 'M'");
  // One for another school proves nothing of this one.
  house.Run(R"(
    update VZDELANIPRED set PZAHRSKOLA = 2, PVYSL = 'X' where PVYSL = 'S';
    update PRIHLASKA set UABSVS_ZAHR = 2, UVZDELANI = 'N' where UIDENT = 1)");
  // The approved record is for school 1, while the application names school 2, as does the record
  // being set aside, so UVZDELANI stays N.
  setAside();
  CHECK(house.Rows(proven).isEmpty());
  // An application that names its school in words may be about either.
  house.Run(R"(
    update VZDELANIPRED set PVYSL = 'X' where PVYSL = 'S';
    update PRIHLASKA set UABSVS_ZAHR = null, UVZDELANI = 'A' where UIDENT = 1)");
  setAside();
  CHECK(house.Rows(proven) == QStringList{ "1|A" });
  house.Run("delete from VZDELANIPRED where PVYSL = 'S'");
  f.OpenQOsoba("1000007");

  user.Said.Take();
  f.Notes.SetActivePage(f.tsVzd);
  // The second field comes first and must give A2, then the first must give A1, so each pass has
  // to change what is stored.
  for (TDBEdit* date : { &f.editDUhrada2, &f.editDUhrada }) {  // its way of payment is chosen with it
    user.In["FStudos"] = [&](TForm&) {
      date->SetFocus();
      Type("1.12.2026");
      Press("Enter");
    };
    f.bOprUznani.Click();
    CHECK(house.Value("select PUHRADA from VZDELANIPRED") == (date == &f.editDUhrada ? "A1" : "A2"));
  }
  user.In["FStudos"] = [&](TForm&) {
    f.qUznani["PVYSL"].Set("N");
    f.bUznOK.Click();
    CHECK(f.qUznani.Editing());
  };
  f.bOprUznani.Click();
  CHECK(user.Said.Take() == "Vyplňte položku: Důvod nesplnění");
  house.Run("update VZDELANIPRED set PUFAK = '90020'");
  f.OpenQOsoba("1000007");
  CHECK_FALSE(f.bOprUznani.Enabled());
}

TEST_CASE("recognition: an assessment by the study office reaches the admission which still waits for it") {
  // The decode gives school 1 to applications 1 and 2 and school 2 to the rest. Only number 1
  // still waits, with UVZDELANI N. The recognition itself names no school.
  TestHouse house(R"(
    update PRIHLASKA set UOIDENT = 1000007, USKR = '2026', UFAK = '90010', UVPRPREPOCITAT = null, USPIS = 'P', UDRUH = 'N',
                         UVZDELANI = decode(UIDENT, 1, 'N', 'A'), UABSVS_ZAHRDOKLAD = '60', UABSVS_ZAHR = decode(UIDENT, 1, 1, 2, 1, 2);
    delete from VZDELANIPRED;
    insert into VZDELANIPRED (PUOIDENT, PUFAK, PUSKR, PVYSL, PDOKLAD, PZAHRSKOLA, PSTUPENVZD, PUHRADA)
    values (1000007, '90010', '2026', 'X', '60', null, 'B', 'B'))");
  PersonUser user({ "Ano" });
  SwitchOn("28216-0");
  TFStudos& f = PersonWindow();
  const QString state = "select UIDENT, UVZDELANI, UVPRPREPOCITAT from PRIHLASKA where UIDENT < 3 order by UIDENT";
  // Setting aside comes first and must change nothing; the approval that follows on the same
  // record reaches application 1. Number 2 was proven already, so it is not marked for
  // recalculation.
  for (const char* result : { "S", "A" }) {
    f.OpenQOsoba("1000007");
    REQUIRE(f.bOprUznani.Enabled());
    f.qUznani.Edit();
    Fill(f.qUznani, { { "PVYSL", result }, { "PDVYSL", "1.12.2026" } });
    f.bUznOK.Click();
    CHECK_MESSAGE(!f.qUznani.Editing(), user.Said.Take());
    // The std::string makes this compare text; two char pointers would compare addresses.
    const bool proven = result == std::string("A");
    CHECK(house.Rows(state) == QStringList{ proven ? "1|A|A" : "1|N|", "2|A|" });
  }
}

TEST_CASE("applicant: contacts are not edited with the person, and a data box that he did not get is mailed to him") {
  TestHouse house(R"(
    insert into WUCHA (UIDENT, USKR, UPLATNA, UFAK, UDRUH, URODC, UPOHL, UOBC, UPRIJMENI, UJMENO, UTRVCR, USTAT, UDS)
    values (1, '2027', 'A', '90010', 'B', '0553150004', '2', '203', 'Webová', 'Eva', 'A', '203', 'abc1234'))");
  const InApplicantProgram program;
  PersonUser user;
  user.In["FStudos"] = [](TForm&) {
    CHECK((FStudos->EditOMail.ReadOnly() && FStudos->EditOMestoP.ReadOnly() && !FStudos->EditOMesto.ReadOnly()));
    // Emptying ODS is how the user declines the data box from the web application; KeptDataBoxId
    // then supplies it to the mail below.
    Fill(FStudos->QOsoba, kAtHome + QVariantMap{ { "ODS", "" } });
    FStudos->BOK.Click();
  };
  CHECK(UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "1" }).Id != "");
  QueryRows application = Rows("select * from PRIHLASKA where UIDENT = 1");
  WebAppUrl = "https://web.test";
  EmailChybnaDS(application, "1", PersonState.KeptDataBoxId);
  const QString text = house.Value("select TEXT from JOB_MAIL_TEXT");
  CHECK((text.contains("abc1234") && text.contains("redir=osobni_udaje&uident=1&lang=en") && !text.contains('<')));
}

TEST_CASE("applicant: a click on OK goes on after the question about the data box") {
  TestHouse house;
  const InApplicantProgram program;
  InstallationCode = "90010";  // the university as a whole has its data boxes from elsewhere
  PersonUser user({ "Ano" });
  user.In["FStudos"] = [&](TForm&) {
    user.Said.Take();
    FStudos->editODS.SetFocus();
    Type("abc1234");
    FStudos->BOK.SetFocus();  // all that is left of the click
    ProcessMessages();
    const std::string said = user.Said.Take();
    CAPTURE(said);
    CHECK(said.starts_with("UPOZORNĚNÍ!"));
    CHECK_FALSE(FStudos->QOsoba.Editing());
  };
  UkazOsoba({ .Mode = PersonMode::Edit, .Id = "1000001" });
  // The answer Ano also makes the new box the contact address, hence the S behind it.
  CHECK(house.Value("select ODS || OJAKAADR from OSOBA where OIDENT = 1000001") == "abc1234S");
}

TEST_CASE("applicant: whatever statement fails before an edit, a student's name stays locked and his history is kept") {
  TestHouse house;
  const InApplicantProgram program;
  CurrentAgendaTable = tbNUCHA;
  PersonUser user;
  TFStudos& f = PersonWindow();
  // The number n picks the statement that is made to fail. The loop ends when n exceeds the
  // statements that beginning an edit runs, because then nothing fails and Reached is false.
  for (int n = 1, reached = true; reached; ++n) {
    CAPTURE(n);
    // Clears what the previous round found out, so PersonHasStudies can be true only if this round
    // established it.
    PersonState.Edit = {};
    PersonState.PersonId = "1000001";
    bool begun = false;
    {
      // Lives in a block of its own, so that the checks and Cancel below run without the fault.
      const FailingStatement failing(house, n);
      ErrorsShown([&] { begun = f.BeginPersonEdit(); });
      reached = failing.Reached();
    }
    if (begun) CHECK((PersonState.Edit.PersonHasStudies && f.EditOPrijmeni.ReadOnly()));
    f.QOsoba.Cancel();
    // An edit may fail to begin only if the fault was reached; in the last round it was not, so
    // there the edit must begin.
    CHECK((begun || reached));
  }
}
