// How the person of a new study or application is found or entered.
#include "all_or_nothing.h"
#include "domain/persons/application_comparison.h"
#include "domain/persons/birth_code_generator.h"
#include "domain/persons/person_hands.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"

// Values on the right of + win over those on the left, so a test can overwrite parts of an
// address.
static const QVariantMap kEva = kAtHome + QVariantMap{ { "OJMENO", "Eva" }, { "OPRIJMENI", "Nová" } };
static const QVariantMap kHans =
    kAbroad + QVariantMap{ { "OJMENO", "Hans" }, { "OPRIJMENI", "Weber" }, { "OPOHL", "1" } };

// An empty result means that no person was chosen or entered.
static QString NewStudy(const QString& field = "1") { return UkazOsoba({ .FieldId = field }).Id; }

TEST_CASE("new person: by the birth number he is found or entered, and never twice") {
  TestHouse house;
  PersonUser user;
  // A ten-digit birth number must be divisible by 11. 0553150004 is, so the same number ending in
  // 5 is refused.
  user.Enters("0553150005");
  CHECK(NewStudy() == "");
  CHECK(user.Said.Take() != "");

  user.Enters("0553150004");
  user.In["FStudos"] = [&](TForm& form) {
    CHECK(form.Caption() == "Nová osoba 0553150004");
    Fill(FStudos->QOsoba, kEva);
    // The row appears after the number was looked up but before the save, so the save itself has
    // to notice the duplicate.
    house.Run("insert into OSOBA (OIDENT, ORODC) values (5, '0553150004')");  // another office is faster
    FStudos->BOK.Click();
  };
  CHECK(NewStudy() == "");
  CHECK(user.Said.Take().starts_with("Mezitím někdo založil osobu se stejným rodným číslem"));
  house.Run("delete from OSOBA where OIDENT = 5");

  user.Saves(kEva);
  const QString eva = NewStudy();
  // Sex and birth date come from the number: 05 is 2005, month 53 is 3 + 50 for a woman, day 15.
  // Citizenship and OTRVCR were not typed either; the window filled them in.
  CHECK(house.Rows("select OIDENT, OPOHL, ODATNAR, OOBC, OTRVCR from OSOBA where ORODC = '0553150004'") ==
        QStringList{ eva + "|2|2005-03-15 00:00:00|203|A" });
  // The same number now finds the saved person, so nothing needs typing and no second row appears.
  user.Saves({});
  CHECK(NewStudy() == eva);
  user.In["FStudos"] = [](TForm&) {};
  CHECK(NewStudy() == "");
  CHECK(user.Said.Take() == "");

  // Month 72 is 2 + 70, the additional series for women, so this is 01.02.2005.
  user.Enters("0572011000");  // of the second series of a day
  user.Saves(kEva);
  NewStudy();
  CHECK(house.Rows("select OPOHL, ODATNAR from OSOBA where ORODC = '0572011000'") ==
        QStringList{ "2|2005-02-01 00:00:00" });
}

TEST_CASE("new person: foreigners without a birth number stay apart unless the user says that they are one") {
  // Person 5 has neither a number nor a birth date and must not be offered as a match.
  TestHouse house(
      "update FDOPARAM set DRUH = 'V' where FID = 2; insert into OSOBA (OIDENT, OPRIJMENI) values (5, 'Bez data')");
  PersonUser user;
  user.Enters({}, "7.4.2001");
  user.Saves(kHans);
  // No handler for FRC_Shoda is set yet, so if the list of matches opened here, the check in
  // PersonUser would fail.
  const QString first = NewStudy("2");  // nobody is offered
  // Row 0 stands for no choice at all. It is refused with a message, and no person comes back.
  user.Chooses(0);
  CHECK(NewStudy("2") == "");
  CHECK(user.Said.Take() == "Vyberte ze seznamu existující osobu nebo založení nové osoby");
  user.Chooses(1);
  const QString second = NewStudy("2");
  CHECK(house.Rows("select OIDENT from OSOBA where OPRIJMENI = 'Weber' and ORODC is null order by 1") ==
        QStringList{ first, second });
  user.In["FRC_Shoda"] = [](TForm& form) {
    Named(form, "edFiltrPrijmeni").SetText("wéber");  // as in other searches, accents do not matter
    Named(form, "bHledat").Click();
    // Row 1 is the new person, so row 2 is the first Weber and row 3 the second.
    Named<DataGrid>(form, "GOsoba").Data()->GoTo(3);
    Named(form, "BOK").Click();
  };
  CHECK(NewStudy("2") == second);
  CHECK(user.Said.Take() == "");
}

TEST_CASE("new person: whatever statement fails, there is one person or none, and what was typed stays") {
  TestHouse house;
  PersonUser user;
  TFStudos& f = PersonWindow();
  // Sets up by hand what the birth-number dialog would leave behind. Entered and NewPerson must be
  // set before BeginPersonEdit, and the row can be filled once the edit has begun. OIDENT is
  // given, so the person is the same one whenever this runs.
  const auto type = [&] {
    PersonState.Entered = { .BirthNumber = "0553150004", .Sex = "2" };
    PersonState.Edit.NewPerson = true;
    REQUIRE(f.BeginPersonEdit());
    Fill(f.QOsoba, kEva + QVariantMap{ { "OIDENT", 77 } });
  };
  CHECK(CheckAllOrNothing(house, { .Row = f.QOsoba, .Type = type, .Save = [&] { f.BOK.Click(); } }) > 2);
}

TEST_CASE("new person: with the registry a given-up one leaves no row, and a known one waits for his study") {
  TestHouse house;
  PersonUser user;
  UsesPersonRegistry = true;
  user.Enters("0553150004");
  // The window stays untouched and PersonUser cancels it; the count below shows that nothing of
  // the person remains in OSOBA.
  user.In["FStudos"] = [](TForm&) {};
  CHECK(NewStudy() == "");
  CHECK(house.Value("select count(*) from OSOBA where ORODC = '0553150004'") == "0");
  user.Saves(kEva);
  const QString eva = NewStudy();
  CHECK(house.Rows("select OIDENT, OSTAVREPLIKACE from OSOBA where ORODC = '0553150004'") == QStringList{ eva + "|X" });
  CHECK(NewStudy() == eva);
  FStudos->BOprava.Click();
  const std::string deferred =
      "Opravit osobní údaje u již existující osoby bude možné až po založení nové přihlášky nebo studia";
  // Nothing was taken from Said earlier in this test, so this covers the whole of it: the refusal
  // is told twice and there is no other message.
  CHECK(user.Said.Take() == deferred + '\n' + deferred);
}

TEST_CASE("birth codes: the next free one, and the other case when the letters are used up") {
  // X9 is taken by a person and X8 just by POUZITO, which counts because CheckUsedBirthNumbers is
  // on; counting down, the next free code ends in X7. For 50040790 the statement uses up the
  // letters A to Z.
  TestHouse house(R"(
    insert into OSOBA (ORODC) values ('01040790X9');
    insert into POUZITO (TYP, HODNOTA) values ('R', '01040790X8');
    insert into OSOBA (ORODC) select '50040790' || chr(64 + level) from DUAL connect by level <= 26)");
  ShownMessages said({ "Ne", "Ano" });
  CheckUsedBirthNumbers = true;
  CHECK(GenerateBirthCode("0104079999") == "01040790X7");
  // The same call twice: the answer "Ne" to using small letters gives no code, "Ano" gives one
  // with a small x.
  CHECK_FALSE(GenerateBirthCode("500407999"));
  CHECK(GenerateBirthCode("500407999") == "50040790x");
}

// Applications 1 and 3 have the same birth number and differ just in their year; 2 is another
// person. The text ends without a semicolon, so whatever a test appends has to start with one.
static const QString kWebApplications = R"(
  insert into WUCHA (UIDENT, USKR, UPLATNA, UFAK, UFID, UDRUH, UFST, UOBOR, UBEH, URODC, UPOHL, UOBC, UPRIJMENI, UROZEN,
                     UJMENO, UTRVCR, UULICE, UCPORI, UMESTO, UPSC, UKROK, UOBEC, USTAT, UMAIL, UZASTUPCE, UOP)
  select ID, YEAR, 'A', '90010', 2, 'N', 'D', 'NINF', '1', RC, '2', '203', 'Webová', 'Webová',
         'Beata', 'A', 'Lipová', '7', 'Zkušebov', '90010', '9001', '900001', '203', 'w@skola.test', 'matka', '555'
    from (select 1 ID, '2027' YEAR, '0553150004' RC from DUAL union select 2, '2027', '0457029210' from DUAL
          union select 3, '2026', '0553150004' from DUAL))";

TEST_CASE("web application: a new person takes its personal data, and the rest goes to the application") {
  TestHouse house(kWebApplications);
  PersonUser user;
  // Application 3 exists, but it is of 2026, not 2027 like the other two, and so it is not found.
  CHECK(UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "3" }).Id == "");
  CHECK(user.Said.Take().starts_with("Webová přihláška s číslem 3 nebyla nalezena"));
  user.In["FStudos"] = [](TForm&) {};  // the import confirms by itself
  const ChosenPerson chosen = UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "1", .BulkImport = true });
  // The birth name is left out because it equals the surname. The e-mail stays empty here and is
  // handed over in Transfer instead.
  CHECK(house.Rows("select OPRIJMENI, OROZEN, OULICE, OOP, OMAIL, OZASTUPCE from OSOBA where OIDENT = '" + chosen.Id +
                   "'") == QStringList{ "Webová||Lipová|555||matka" });
  CHECK(chosen.Transfer.join('|').simplified() ==
        "UFID 2|UFAK 90010|UDRUH N|UFST D|UOBOR NINF|UBEH 1|UMAIL w@skola.test");
}

TEST_CASE("web application: of a registered person the user chooses what is taken, but never an employee's name") {
  TestHouse house(kWebApplications +
                  "; update OSOBA set OZASTUPCE = 'otec', OCOBEC = '9000011', OTITUL = 'Bc.' where OIDENT = 1000002");
  PersonUser user({ "Ano" });
  SwitchOn("15253-0");
  user.Saves({});
  user.Documents("přihláška ke studiu");
  // Clicks the given buttons in the comparison and returns the stored person. The inner handler
  // refers to the buttons of this call and must not run after it, which is why a fresh one is set
  // each time.
  const auto takeOver = [&](const QStringList& buttons) {
    user.In["FUZmeny"] = [&](TForm& form) {
      for (const QString& name : buttons) {
        // A disabled button is passed over, so the same list of buttons also serves for an
        // employee, whose choices are restricted.
        if (Named(form, name).Enabled()) Named(form, name).Click();
      }
    };
    UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "2" });
    return house.Rows("select OPRIJMENI, OULICE, OCOBEC, OZASTUPCE from OSOBA where OIDENT = 1000002").join("");
  };
  int deleted = 0;
  PersonHost.DeleteNewApplication = [&] { ++deleted; };
  // Without BOK the window is cancelled: the person stays as he was and the new application is
  // deleted.
  CHECK(takeOver({ "BBB1" }) == "Příkladná|Školní|9000011|otec");
  CHECK(deleted == 1);
  house.Run("insert into OSUVAZKY (OUIDOS, OUPOCET) values ('90001002', 1)");
  // While he has a row in OSUVAZKY, name and address stay as registered, but the representative is
  // still taken over.
  CHECK(takeOver({ "BBB1", "BBB3", "BOK" }) == "Příkladná|Školní|9000011|matka");
  house.Run("delete from OSUVAZKY");
  // BBB3 takes the address as a whole. The application has no OCOBEC, so the old one is cleared
  // rather than left beside a new street.
  CHECK(takeOver({ "BBB3", "BOK" }) == "Příkladná|Lipová||matka");
  CHECK(takeOver({ "BBB1", "BOK" }) == "Webová|Lipová||matka");
  CHECK(house.Value("select OTITUL from OSOBA where OIDENT = 1000002") == "Bc.");  // left out on the web
}

TEST_CASE("web application: an earlier one puts back nothing by itself that he has written in a later one") {
  // Application 1 is closed on 05.12.2026 and the other one, linked to person 5 through UWEBID,
  // before or after it. If the other is later (10.12.), the registered Nová stays; if it is
  // earlier (01.12.), Lipová is taken over.
  for (const char* other : { "2026-12-01", "2026-12-10" }) {
    TestHouse house(QString(kWebApplications + R"(;
      update WUCHA set UDUZAVRENO = decode(UIDENT, 1, date '2026-12-05', date '%1');
      insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, OPOHL, OTRVCR, OULICE, OCPORI, OMESTO, OPSC, OKROK, OOBEC, OSTAT)
        values (5, 'Webová', 'Beata', '0553150004', '203', '2', 'A', 'Nová', '1', 'Zkušebov', '90010', '9001', '900001', '203');
      insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UWEBID) values (903, 5, '90010', 3))")
                        .arg(other));
    PersonUser user({ "Ano" });
    user.Saves({});
    user.Documents("přihláška ke studiu");
    // Confirms without touching any choice, so the result shows what the comparison has
    // preselected.
    user.In["FUZmeny"] = [](TForm& form) { Named(form, "BOK").Click(); };
    user.In["FPjNDatum"] = [](TForm& form) { Named(form, "BtnOK").Click(); };
    UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "1" });
    CHECK(house.Value("select OULICE from OSOBA where OIDENT = 5") ==
          (QString(other) == "2026-12-10" ? "Nová" : "Lipová"));
  }
}

TEST_CASE("web application: it puts back nothing by itself that the office has put right since it was sent") {
  // The office changes the street to Nová, and application 1 is of 05.12.2026. A correction on
  // 10.12. is newer and stays; one on 01.12. is older and gives way to Lipová. In the third case
  // his earlier application already said Nová, so the change does not count as the office's own
  // and Lipová wins in spite of the later date.
  const struct {
    const char *Corrected, *Elsewhere, *Street;  // elsewhere: in an earlier application of his
  } cases[] = { { "2026-12-10", "Polní", "Nová" },
                { "2026-12-01", "Polní", "Lipová" },
                { "2026-12-10", "Nová", "Lipová" } };
  for (const auto& [corrected, elsewhere, street] : cases) {
    CAPTURE(corrected);
    CAPTURE(elsewhere);
    TestHouse house(QString(kWebApplications + R"(;
      update WUCHA set UDUZAVRENO = date '2026-12-05' where UIDENT = 1;
      update WUCHA set UDUZAVRENO = date '2026-11-20', UULICE = '%1' where UIDENT = 3;
      insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UWEBID) values (903, 5, '90010', 3))")
                        .arg(elsewhere),
                    "2026-11-25 10:00:00");
    // Inserted while the clock stands at 25.11., before the application. The clock is then moved
    // ahead of the next statement, so that the change of street carries the day under test. The
    // house number already agrees with the application, which leaves the street to decide.
    house.Run(R"(
      insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, OPOHL, OTRVCR, OULICE, OCPORI, OMESTO, OPSC, OKROK, OOBEC, OSTAT)
        values (5, 'Webová', 'Beata', '0553150004', '203', '2', 'A', 'Stará', '7', 'Zkušebov', '90010', '9001', '900001', '203'))");
    house.SetNow(QString(corrected) + " 10:00:00");
    house.Run("update OSOBA set OULICE = 'Nová' where OIDENT = 5");
    house.SetNow("2026-12-21 10:00:00");
    PersonUser user({ "Ano" });
    user.Saves({});
    user.Documents("přihláška ke studiu");
    user.In["FUZmeny"] = [](TForm& form) { Named(form, "BOK").Click(); };
    user.In["FPjNDatum"] = [](TForm& form) { Named(form, "BtnOK").Click(); };
    UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "1" });
    CHECK(house.Value("select OULICE from OSOBA where OIDENT = 5") == street);
  }
}

TEST_CASE("web application: the titles of its day do not replace the one that he has gained here since") {
  // The application of 05.12.2026 says Bc., the register says Mgr. A study finished on 10.12. is
  // newer, so Mgr. stays; one finished on 01.12. was already over when he applied, so his Bc. is
  // taken.
  for (const char* graduated : { "2026-12-01", "2026-12-10" }) {
    TestHouse house(QString(kWebApplications + R"(;
      update WUCHA set UDUZAVRENO = date '2026-12-05', UTITUL = 'Bc.' where UIDENT = 2;
      update OSOBA set OTITUL = 'Mgr.' where OIDENT = 1000002;
      update STUDIUM set SSTAV = 'A', SDSTAV = date '%1' where SOIDENT = 1000002)")
                        .arg(graduated),
                    "2026-12-04 10:00:00");
    house.SetNow("2026-12-21 10:00:00");
    PersonUser user({ "Ano" });
    user.Saves({});
    user.Documents("přihláška ke studiu");
    user.In["FUZmeny"] = [](TForm& form) { Named(form, "BOK").Click(); };
    user.In["FPjNDatum"] = [](TForm& form) { Named(form, "BtnOK").Click(); };
    UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "2" });
    CHECK(house.Rows("select OPRIJMENI, OTITUL from OSOBA where OIDENT = 1000002").join("") ==
          (QString(graduated) == "2026-12-10" ? "Webová|Mgr." : "Webová|Bc."));
  }
}

TEST_CASE("web application: a Slovak born since 1993 is known by his number at home, whatever his code and name") {
  // YY becomes 95 or 03, a birth on 21 February 1995 or 2003. Codes and names differ between
  // person and application, so YY5221/1 in OOBCIDOS is what connects them.
  for (const char* born : { "95", "03" }) {
    TestHouse house(QString(kWebApplications + R"(;
      insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, OOBCIDOS, OPOHL)
        values (5, 'Horváthová', 'Zuzana', 'YY522190X9', '703', 'YY5221/1', '2');
      update WUCHA set URODC = 'YY522190T5', UOBC = '703', UOBCIDOS = 'YY5221/1' where UIDENT = 1)")
                        .replace("YY", born));
    PersonUser user;
    QString compared;
    // Notes the caption and leaves the window to be cancelled. If the comparison never opened,
    // compared would stay empty and the check would fail.
    user.In["FUZmeny"] = [&](TForm& form) { compared = form.Caption(); };
    UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "1" });
    CHECK(compared.startsWith("Přihláška již evidované osoby - Zuzana Horváthová"));
  }
}

TEST_CASE("web application: a foreigner is offered as registered, also after a marriage; his new number is named") {
  // Once with the same surname and once with another. First name, citizenship and birth date agree
  // both times, since 0553150004 also means 15.03.2005.
  for (const QString surname : { "Webová", "Svobodná" }) {
    TestHouse house(QString(kWebApplications) + R"(;
      insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, ODATNAR, OOBC, OPOHL)
        values (5, ')" +
                    surname + R"(', 'Beata', '05531590X9', date '2005-03-15', '276', '2');
      update WUCHA set UOBC = '276' where UIDENT = 1)");
    PersonUser user({ "Ano" });
    // Row 1 would be a new person, row 2 is the registered one.
    user.Chooses(2);
    user.In["FUZmeny"] = [](TForm& form) { Named(form, "BOK").Click(); };
    QString person;
    user.In["FStudos"] = [&](TForm&) { person = FStudos->Now("OIDENT"); };
    UkazOsoba({ .Mode = PersonMode::WebApplication, .Id = "1" });
    CHECK(person == "5");
    // Calling front() on an empty list is undefined, so the test has to stop here if nothing was
    // noted.
    REQUIRE_FALSE(ItemsNotTakenOver.empty());
    CHECK(ItemsNotTakenOver.front().Name + " " + ItemsNotTakenOver.front().Applied == "Rodné číslo 0553150004");
  }
}

TEST_CASE("intern: the number of his application brings the field and the person") {
  // Person 5 has the same name and birth date as the intern but another code, so he is offered as
  // a match and the user has to decide.
  TestHouse house(R"(
    insert into WSTAZU (UIDENT, USKR, UPLATNA, UFAK, UFID, UDRUH, UFST, UOBOR, URODC, UPOHL, UOBC, UPRIJMENI, UJMENO,
                        UTRVCR, UMESTO, UKROK, USTAT, UPHOTO)
    values (8, '2026', 'A', '90010', 2, 'N', 'D', 'NINF', '01040790X9', '1', '276', 'Weber', 'Hans', 'N', 'Ulm', '7777', '276', 4);
    insert into OSOBA (OIDENT, ORODC, OPRIJMENI, OJMENO, OOBC, ODATNAR)
    values (5, '01040790X8', 'Weber', 'Hans', '276', date '2001-04-07'))");
  PersonUser user({ "Ano" });
  SettingsForTests().InternFaculties = { "*" };
  // For an intern the number field of the dialog takes the number of his application, here UIDENT
  // 8, not a birth number.
  user.Enters("8");
  user.Chooses(1);
  user.Saves({});
  const ChosenPerson chosen = UkazOsoba({ .Mode = PersonMode::Trainee });
  CHECK(chosen.FieldId == "2");
  CHECK(chosen.Transfer.join('|').simplified().startsWith("USKR 2026|UPHOTO 4|UIDENT 8|UFID 2"));
  // The choice of row 1 leaves person 5 as he was and adds a new one with the code of the
  // application. The application has no municipality; 999999 is filled in for this address abroad.
  CHECK(house.Rows("select OIDENT, ORODC, OOBEC from OSOBA where OPRIJMENI = 'Weber' order by 1") ==
        QStringList{ "5|01040790X8|", chosen.Id + "|01040790X9|999999" });

  // With a study in USIDENT the application counts as transferred: the same number is now refused,
  // and the message names the study.
  house.Run("update WSTAZU set USIDENT = 1");  // a colleague has made him a student
  CHECK(UkazOsoba({ .Mode = PersonMode::Trainee }).Id == "");
  CHECK(user.Said.Take().find("už je převedena (ID studia 1)") != std::string::npos);
}
