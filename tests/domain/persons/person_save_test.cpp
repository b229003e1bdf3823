// The edit of a known person: its checks, change dates, history and mails, and that a save is whole or nothing.
#include "all_or_nothing.h"
#include "domain/appeals/appeal_record.h"
#include "domain/persons/person_hands.h"
#include "domain/validation/checked_item.h"
#include "platform/ui/screen.h"
#include "records_service_in_use.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "user_hand.h"

// Opens the person window in edit mode, and the cases below drive it as a user would. A case
// prepares a TestHouse database, tells PersonUser what to type and how to answer, runs the edit,
// then reads back the tables and the messages from user.Said. Handlers put in user.In under a
// window's name run while that window is shown, so they must be set before it opens, and they
// serve later edits until replaced.
static void Edit(const QString& person = "1000001") { UkazOsoba({ .Mode = PersonMode::Edit, .Id = person }); }

TEST_CASE("person: the first fault is shown, leads to its field, and nothing is saved") {
  // The other person holds OOBC 276 with OVZPREGC 77, so the row below that types the same pair
  // must fail on uniqueness.
  TestHouse house("update OSOBA set OOBC = '276', OVZPREGC = '77', OCIPCISLO = 'C1' where OIDENT = 1000002");
  // Typed is laid over the stored person, so a row names only what makes it wrong. The first row
  // has two faults, a blank surname and an empty OOBC, and expects the surname's, which pins down
  // the order of the checks.
  const struct {
    QVariantMap Typed;
    std::string Field, Said;
  } cases[] = {
    { { { "OPRIJMENI", " " }, { "OOBC", "" } }, "EditOPrijmeni", "příjmení" },
    { { { "OOBC", "999" } }, "EditOObc", "U kvalifikátoru \"občan\" nesmí být občanství 999" },
    { { { "OOBCQ", "0" } }, "EditOObc", "zadejte občanství 999" },
    { { { "OOBC2", "203" } }, "EditOObc2", "nemůže být shodné s hlavním" },
    { { { "OOBC", "804" }, { "OOBC2", "203" }, { "ORODC", "05031490A1" } }, "EditOObc", "s písmenem" },
    { { { "OJMENO", "Adam2" } }, "EditOJmeno", "Jméno" },
    { { { "OTRVCR", "N" } }, "EditOKrok", "Při trvalém pobytu mimo ČR" },
    { kAbroad + QVariantMap{ { "OCOBEC", "9000011" } }, "EditOCobec", "nesmí být vyplněna část obce" },
    { kAbroad + QVariantMap{ { "OOBEC", "900001" } }, "EditOKrok", "Okres a obec trvalé adresy" },
    { { { "OMESTO", "Jinde" } }, "EditOObec", "\"Obec\" a \"Obec - kód\" se dle číselníku neshodují" },
    { { { "OJAKAADR", "P" } }, "EditOMestoP", "doručovací adresu 1, musíte ji vyplnit" },
    { { { "OBYTP", "3" } }, "EditOMestoP", "U doručovací adresy musí být vyplněna obec" },
    { { { "OMAILNE", "A" } }, "chbOMailNe", "Osoba má aktivní studium" },
    { { { "OPREDMOBIL", "420" } }, "EditOPredMobil", "předvolba mobil" },
    { { { "OVZPREGC", "1" } }, "EditOVZPRegC", "nelze vyplnit u občanů ČR" },
    { { { "OOBC", "276" }, { "OVZPREGC", "77" } }, "EditOVZPRegC", "jedinečnosti" },
    { { { "OUCET", "19" } }, "EditOBanka", "Banka" },
    { { { "OZBANKANAZEV", "Bank" } }, "EditOZIBAN", "budou vymazány" },
    { { { "ORKROK", "7777" }, { "ORSTAT", "203" } }, "EditORKrok", "Okres a stát narození" },
    { { { "OTITUL", "Ing." } }, "CBOVzdPr", "neodpovídá vyplněným titulům" },
    { { { "OPRIJMENI", "Jiný" }, { "OPRIJMENI3", "Vzornému" } }, "EditOPrijmeni3", "Změnilo se \"Příjmení\"" },
  };
  PersonUser user({ "Ne" });
  SwitchOn("15253-0");
  for (const auto& one : cases) {
    CAPTURE(one.Said);
    user.In["FStudos"] = [&](TForm& form) {
      Fill(FStudos->QOsoba, one.Typed);
      FStudos->BOK.Click();
      const std::string said = user.Said.Take();
      CAPTURE(said);
      CHECK(said.find(one.Said) != std::string::npos);
      CHECK(form.ActiveControl->Name.toStdString() == one.Field);
      CHECK(FStudos->QOsoba.Editing());
    };
    Edit();
  }
  // A save writes the user into OKDO, as the next case shows with REFERENT, so an empty value
  // after all rounds proves that none of them wrote the person.
  CHECK(house.Value("select OKDO from OSOBA where OIDENT = 1000001") == "");
}

TEST_CASE("person: a change gets its document and date, its history, and the other referents get the report") {
  // One of the person's studies is a newcomer's, without a state, the other one has ended.
  TestHouse house(R"(
    delete from HIST;
    update OSOBA set ODOBC = date '2020-01-02', OBANKA = '9010', OUCET = '19' where OIDENT = 1000001;
    update STUDIUM set SOIDENT = 1000001, SREF = decode(SIDENT, 2, 'REFH', 'REFU'), SSTAV = decode(SIDENT, 3, 'Z')
     where SIDENT in (2, 3);
    delete from FDOP2PRILOHY; insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'DSS', '2');
    delete from PRIHLASKA; insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR) values (801, 1000001, '90010', 1, '2027');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR) values (802, 1000001, '90010', 2, '2027');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR) values (803, 1000002, '90010', 1, '2027'))");
  PersonUser user({ "Ano" });
  RoleReferent = "REFP";
  SwitchOn("15253-0");
  // The save has to tidy up much of this: blanks around the surname, a prefix starting with 00,
  // gaps in the number, and two citizenships in the wrong order of priority. Bank and account are
  // emptied.
  const QVariantMap typed{ { "OPRIJMENI", " Nový " }, { "OOBC", "804" },
                           { "OOBC2", "276" },        { "OULICE", "Lipová" },
                           { "OUCET", "" },           { "OBANKA", "" },
                           { "OPREDMOBIL", "00420" }, { "OMOBIL", "600 100 200" } };
  user.Saves(typed);
  // ODOBC already holds 2.1.2020 and a new date has to be later, so the very same day is refused.
  user.Documents("cestovní pas", "2.1.2020");
  Edit();
  CHECK(user.Said.Take().ends_with("Datum změny musí být větší než původní datum změny (02.01.2020)"));

  user.Documents("cestovní pas", "1.12.2026");
  Edit();
  CHECK(
      user.Said.Take() ==
      "Stát dalšího občanství (Německo) má vyšší prioritu a byl přenastaven jako hlavní občanství\nZápis do historie: stát občanství, banka-účet");
  // In order: Nový without its blanks, 276 moved to the front with 804 behind it, +420 from 00420,
  // 600100200 without gaps, then C for the reason and REFERENT for the user.
  CHECK(house.Value("select OPRIJMENI || OOBC || OOBC2 || OPREDMOBIL || OMOBIL || ODUVODZMEN || OKDO from OSOBA"
                    " where OIDENT = 1000001") == "Nový276804+420600100200CREFERENT");
  // Surname, address and citizenship were changed and get the document's date; ODJMENO stays
  // empty, since the first name was not touched.
  const QString dates = "select ODPRIJMENI, ODADR, ODOBC, ODJMENO from OSOBA where OIDENT = 1000001";
  const QStringList dated{ "2026-12-01 00:00:00|2026-12-01 00:00:00|2026-12-01 00:00:00|" };
  CHECK(house.Rows(dates) == dated);
  // The history keeps the former values: citizenship 203 with the date it had until now, and
  // account 19 at bank 9010 with 2026-12-21, the day that other cases here also get when they give
  // no date.
  CHECK(house.Rows("select HTAB, HIDENT, HTYP, HPODTYP, HINFO, HPOZN, HDATUM from HIST order by HTYP") ==
        QStringList{ "O|1000001|M|S|203||2020-01-02 00:00:00", "O|1000001|Z|U|9010|účet: 19|2026-12-21 00:00:00" });
  // Two studies were given to other referents above, yet one mail is enough, because study 3 is in
  // state Z.
  CHECK(house.Rows("select KOMU from JOB_MAIL") == QStringList{ "studijni.ff@skola.test" });
  // A field asks foreigners for more documents.
  CHECK(house.Rows("select UIDENT from PRIHLASKA where UPODKLADYPREPOCITAT = 'A'") == QStringList{ "801" });
  CHECK(
      house.Value("select TEXT from JOB_MAIL_TEXT")
          .contains(
              "STÁTNÍ OBČANSTVÍ\r\n----------------\r\nPůvodní záznam:\r\n--> Státní občanství: Česká republika\r\n\r\nNový záznam:\r\n--> Státní občanství: Německo"));

  // Correcting an error must leave the change dates as they were, which the last check compares
  // with the list from the first save.
  user.Saves({ { "OPRIJMENI", "Novák" } });
  user.Documents("oprava chyby");
  Edit();
  CHECK(FStudos->Caption() == "Novák Adam - 14.03.2005");
  QStringList names;
  user.In["FOldVal"] = [&](TForm& form) {
    for (Dataset& rows = *Named<DataGrid>(form, "DBGrid1").Data(); !rows.Eof(); rows.Next())
      names << rows["CPOL"].Text();
  };
  FStudos->EditOPrijmeni.SetFocus();
  Press("Alt+Up");
  CHECK(names.mid(0, 2) == QStringList{ "Novák", "Nový" });
  CHECK(house.Rows(dates) == dated);
}

TEST_CASE("person: without the switch each moved address asks for its own date") {
  TestHouse house("delete from KVIRREAL where KVIR_ID = 15253");
  PersonUser user;
  user.Saves({ { "OULICE", "Lipová" }, { "OOP", "123" } });
  user.Documents("občanský průkaz");
  user.In["FPjNDatum"] = [](TForm& form) {
    Named(form, "EDatum").SetText("5.12.2026");
    Named(form, "BtnOK").Click();
  };
  Edit();
  // The typed 5.12.2026 goes to the address only. ODOP takes 2026-12-21, since the document came
  // without a date, and ODADRP stays empty because the contact address was not touched.
  CHECK(house.Rows("select ODADR, ODOP, ODADRP from OSOBA where OIDENT = 1000001") ==
        QStringList{ "2026-12-05 00:00:00|2026-12-21 00:00:00|" });
}

TEST_CASE("person: who moves after his appeal was handed over gets the decision at his new address") {
  // 802 names an address for the decision alone, 803 is another's, 804 has a contact address, 805 was withdrawn.
  TestHouse house(R"(
    delete from PRIHLASKA; delete from UPREZKUM; update OSOBA set OSTAT = '203';
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USKR, UUJAKAADR, UULICEP2, UCPORIP2, UMESTOP2)
    select U, decode(U, 803, 1000002, 1000001), '90010', '2027', decode(U, 804, '2', 'T'), 'Krátká', '7', 'Zlín'
      from (select 801 U from DUAL union all select 802 from DUAL union all select 803 from DUAL
            union all select 804 from DUAL union all select 805 from DUAL))");
  for (const int application : { 801, 802, 803, 804, 805 }) CreateAppealRecord(application);
  house.Run("update UPREZKUM set UPULICE = 'U babičky 1' where UPUIDENT = 802");
  house.Run("update UPREZKUM set UPNEPLATNY = 'A' where UPUIDENT = 805");
  const QString addresses = "select UPUIDENT, UPULICE, UPTRVADR from UPREZKUM order by UPUIDENT";
  // Read after the two exceptions were made but before the move, so the list holds exactly what
  // the records other than 801 must still show.
  QStringList expected = house.Rows(addresses);
  // Index 3 is 804, as the rows are sorted by UPUIDENT. It must have taken the contact address,
  // otherwise its staying the same later would prove nothing.
  REQUIRE(expected[3] == "804|Krátká 7|N");
  PersonUser user;
  SwitchOn("15253-0");
  user.Saves({ { "OULICE", "Lipová" }, { "OCPORI", "12" } });
  user.Documents("oprava chyby");
  Edit();
  expected[0] = "801|Lipová 12|A";
  CHECK(house.Rows(addresses) == expected);
}

TEST_CASE("person: whatever statement fails, the person is saved with the history or not at all") {
  TestHouse house("update OSOBA set OBANKA = '9010', OUCET = '19'; update REFERENT set EMAIL = null");
  PersonUser user;
  SwitchOn("15253-0");
  user.Documents("cestovní pas");
  TFStudos& f = PersonWindow();
  // Begins the edit directly, without UkazOsoba, so that CheckAllOrNothing can do both the typing
  // and the saving. Citizenship and bank differ from the stored values, so the save has history to
  // write besides the person's row.
  const auto type = [&] {
    PersonState.PersonId = "1000001";
    REQUIRE(f.BeginPersonEdit());
    Fill(f.QOsoba, { { "OOBC", "276" }, { "OBANKA", "9020" }, { "OPOZNAMKA", "dlouho psaná" } });
  };
  CHECK(CheckAllOrNothing(house, { .Row = f.QOsoba, .Type = type, .Save = [&] { f.BOK.Click(); } }) > 3);
}

TEST_CASE("person: a corrected birth number brings its date, sex and history, is nobody else's, and leaves the rest") {
  TestHouse house(R"(
    delete from HIST; update STUDIUM set SSTAV = 'A', SDKONTRTISKDIPL = date '2026-12-12' where SIDENT in (1, 2);
    delete from POPSIMS; insert into POPSIMS (RODC) values ('0503149108');
    insert into POPSIMS (RODC) values ('0553150004'))");
  PersonUser user({ "Ano" });
  UkazOsoba({ .Mode = PersonMode::Show, .Id = "1000001" });
  user.Documents("občanský průkaz");
  user.Enters("0457029210");
  FStudos->BOprRC.Click();
  CHECK(user.Said.Take() == "Zadané rodné číslo už existuje");
  const QString foreignId = "select OOBCIDOS from OSOBA where OIDENT = 1000001";
  house.Run("update OSOBA set OOBCIDOS = 'DE1' where OIDENT = 1000001");  // a colleague's, while the window shows him
  // A birth number starts with year, month and day, with 50 added to the month for women. So
  // 0503149108 means a man born on 14.3.2005 and 0553150004 a woman born on 15.3.2005, and one
  // correction changes both date and sex.
  user.Enters("0553150004");
  FStudos->BOprRC.Click();
  // The window still holds the value it read before the colleague's change, and the correction
  // must not write that back.
  CHECK(house.Value(foreignId) == "DE1");
  CHECK(user.Said.Take().ends_with(
      "Opravdu chcete změnit i pohlaví ?\nZápis do historie: rod. číslo\nÚdaje pro doklady o absolvování (ID studia 1) byly odeslány už 12.12.2026. Zkontrolujte a odešlete je znovu."));
  CHECK(house.Rows("select ORODC, ODATNAR, OPOHL, ODPOHL, ODUVODZMEN from OSOBA where OIDENT = 1000001") ==
        QStringList{ "0553150004|2005-03-15 00:00:00|2|2026-12-21 00:00:00|O" });
  CHECK(house.Rows("select HIDENT, HPODTYP, HINFO from HIST") == QStringList{ "1000001|R|0503149108" });

  // 05531590X9 is now taken by the other person, so the button has to assign a different code, X8.
  // DE2 is again written behind the window's back.
  house.Run(
      "update OSOBA set OOBC = '276', OOBCIDOS = 'DE2' where OIDENT = 1000001;"
      " update OSOBA set ORODC = '05531590X9' where OIDENT = 1000002");
  user.Chooses(1);
  FStudos->bRKod.Click();
  CHECK(house.Value(foreignId) == "DE2");
  CHECK(user.Said.Take().ends_with("Rodné číslo změněno"));
  CHECK(FStudos->Now("ORODC") == "05531590X8");
  // What the state register has of him goes with a code, but did not come with the wrong number.
  CHECK(house.Rows("select RODC from POPSIMS order by RODC") == QStringList{ "0503149108", "05531590X8" });
}

TEST_CASE("person: what a colleague has changed since the edit began is no change of this one") {
  TestHouse house("delete from HIST; update OSOBA set OBANKA = '9010', OUCET = '19' where OIDENT = 1000001");
  PersonUser user({ "Ano" });
  user.Saves({ { "OPOZNAMKA", "Volat odpoledne" } });
  // The wrapper copies the handler left by Saves into its capture, so Saves has to come first; a
  // reference would make the wrapper call itself. The colleague's update thus falls after the edit
  // began and before the save.
  user.In["FStudos"] = [&house, save = user.In["FStudos"]](TForm& form) {
    house.Run("update OSOBA set OUCET = '27', OOBC = '276' where OIDENT = 1000001");
    save(form);
  };
  Edit();
  // The note was typed here and the 27 is the colleague's, so the save may write only what this
  // user changed, and the move from 19 to 27 must leave no history row either.
  CHECK(house.Value("select OPOZNAMKA || OUCET from OSOBA where OIDENT = 1000001") == "Volat odpoledne27");
  CHECK(house.Rows("select HINFO from HIST").isEmpty());
}

TEST_CASE("person: a sex that was entered wrongly is put right on the diploma still to come, too") {
  for (const auto& [document, onDiploma] : { std::pair("oprava chyby", "2"), std::pair("občanský průkaz", "1") }) {
    TestHouse house(R"(
      update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-11', SDDIPLPREDAN = null, SARCPOHL = '1' where SIDENT in (1, 2, 3);
      update STUDIUM set SOIDENT = 1000001, SDDIPLPREDAN = date '2026-12-15' where SIDENT = 3)");
    PersonUser user({ "Ano" });
    UkazOsoba({ .Mode = PersonMode::Show, .Id = "1000001" });
    user.Documents(document);
    user.Enters("0553150004");
    FStudos->BOprRC.Click();
    INFO(user.Said.Take());
    // Study 1 follows the correction of an error, but not a change by identity card, which takes
    // effect on 2026-12-21, after the study ended on 2026-12-11. Study 3 has its diploma handed
    // over, and study 2 was not assigned to this person, so both keep 1.
    CHECK(house.Rows("select SARCPOHL from STUDIUM where SIDENT in (1, 2, 3) order by SIDENT") ==
          QStringList{ onDiploma, "1", "1" });
  }
}

TEST_CASE("person: what can be typed follows the role and the person, also from one person to the next") {
  TestHouse house("insert into OSUVAZKY (OUIDOS, OUPOCET, OUKDE) values ('90001002', 1, 'PřF')");
  PersonUser user;
  // Returns the names of the fields that are visible and writable during the edit, each followed
  // by a blank. The handler refers to the local names, so it is good only for the Edit() in the
  // same call.
  const auto typable = [&](const QString& person) {
    QString names;
    user.In["FStudos"] = [&](TForm& form) {
      for (const char* name : { "OPrijmeni", "OMesto", "OMestoP", "OUcet", "OCPas1", "OZIBAN", "ORodC", "ODatNar" }) {
        const auto& edit = Named<TEdit>(form, QString("Edit") + name);
        if (edit.Visible() && !edit.ReadOnly()) names += QString(name) + ' ';
      }
    };
    Edit(person);
    return names;
  };
  CHECK(typable("1000002") == "OMestoP OUcet OZIBAN ");
  CHECK(user.Said.Take().find("hlašte změny personálnímu oddělení") != std::string::npos);
  CHECK(typable("1000001") == "OPrijmeni OMesto OMestoP OUcet OCPas1 OZIBAN ");
  house.Run("update OSOBA set ORODC = null where OIDENT = 1000001");
  FStudos->OpenQOsoba("1000001");
  CHECK(FStudos->BOprRC.Enabled());  // his first birth number is entered there, too
  CurrentRights.StudPolozkyCist &= ~(1 << 1);
  CHECK(typable("1000001") == "OMesto OMestoP ");
  CHECK_FALSE(FStudos->EditORodC.Visible());
  CurrentRights.URec[tbSTUD] = 1;
  FStudos->OpenQOsoba("1000001");
  // doctest cannot take an expression with || apart, hence the second pair of brackets.
  CHECK_FALSE((FStudos->BOprava.Enabled() || FStudos->BOprRC.Enabled()));
}

TEST_CASE("person: an employee gets his account however the personnel department writes his birthplace and address") {
  TestHouse house(R"(
    insert into OSUVAZKY (OUIDOS, OUPOCET, OUKDE) values ('90001002', 1, 'PřF');
    update OSOBA set ORMISTO = 'Praha 2', OULICE = 'K.H. Máchy', OCPORI = '12 a', OTRVCR = 'N', OBANKA = null,
                     OUCET = null)");
  PersonUser user;
  user.Saves({ { "OBANKA", "9010" }, { "OUCET", "19" } });
  user.Documents("osobní návštěva studenta");
  for (const char* person : { "1000001", "1000002" }) Edit(person);
  // 1000001 has the same address data but no row in OSUVAZKY, and his edit is refused. This shows
  // that the employee passes by exemption and not because the values are valid.
  CHECK(house.Rows("select OIDENT from OSOBA where OUCET = '19'") == QStringList{ "1000002" });
}

TEST_CASE("person: a damaged photograph and a pasted text that is too long get a message and change nothing") {
  TestHouse house("insert into STUDFOTO (OIDENT, FSIZE, FOTO) values (1000001, 'L', 'no picture')");
  PersonUser user;
  UkazOsoba({ .Mode = PersonMode::Show, .Id = "1000001" });
  CHECK(user.Said.Take().starts_with("Nelze zobrazit fotografii: "));
  user.In["FStudos"] = [&](TForm&) {
    user.Said.Take();
    // The text is a thousand times longer than the limit of 100; it must be refused whole, not cut
    // to fit.
    SetClipboardText(QString(100'000, 'x'));
    ProcessMessages();
    FStudos->EditOPrijmeni.SetFocus();
    Press("Ctrl+V");
    ProcessMessages();
    CHECK(user.Said.Take() == "Pozor! Vkládaný text je delší než povolených 100 znaků, proto nebyl vložen");
    CHECK(FStudos->EditOPrijmeni.Text() == "Vzorný");
  };
  FStudos->BOprava.Click();
}

TEST_CASE("person: the next one is edited where the user has clicked, also after a refusal that leads to another tab") {
  TestHouse house;
  PersonUser user;
  UkazOsoba({ .Mode = PersonMode::Show, .Id = "1000001" });
  FStudos->Notes.SelectPage(FStudos->tsIdentifikace);
  int edits = 0;
  // Runs once per edit. Only the first one clicks on the mail field; the second must find the tab
  // and the focus there by itself, although the first was led away to the address tab.
  user.In["FStudos"] = [&](TForm&) {
    CHECK(FStudos->Notes.ActivePage() == &FStudos->tsIdentifikace);
    if (++edits == 1) ClickOn(FStudos->EditOMail);
    CHECK(FStudos->EditOMail.Focused());
    LeadTo(FStudos->EditOPsc);
    CHECK(FStudos->Notes.ActivePage() == &FStudos->tsAdresa);
    FStudos->EditOUlice.SetFocus();  // as when he was led to a choice, which is off after the edit
  };
  for (int person = 0; person < 2; ++person) FStudos->BOprava.Click();
  CHECK(edits == 2);
}

TEST_CASE("person: a data box that a search has found since the list was read may stay his contact address") {
  // The passes differ only in VERIFIKACE: with A the box counts for the contact address S and the
  // edit is saved, with X it does not and the edit is refused.
  for (const char* letter : { "A", "X" }) {
    TestHouse house(QString(R"(
      update OSOBA set OJAKAADR = 'S', ODS = null where OIDENT = 1000001;
      insert into DATSCHR (KOD, TYP, STATE, PLATNA) values ('jeho', 'FO', 1, 'A');
      insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('jeho', 1000001, '%1'))")
                        .arg(letter));
    const RecordsServiceInUse service(house);
    PersonUser user({ "Ano" });
    user.Documents("občanský průkaz");
    user.Saves({ { "OMOBIL", "600100200" } });
    Edit();
    const std::string said = user.Said.Take();
    // OMOBIL has nothing to do with the box and merely shows whether the save went through.
    CHECK_MESSAGE((house.Value("select OMOBIL from OSOBA where OIDENT = 1000001") == "600100200") == (*letter == 'A'),
                  said);
  }
}

TEST_CASE("person: a date of death that was a mistake leaves nobody among the dead unasked") {
  TestHouse house;
  PersonUser user({ "Ne" });
  user.Saves({ { "ODZEMREL", "20.12.2026" } });
  Edit();
  CHECK(house.Value("select OZEMREL from OSOBA where OIDENT = 1000001") == "A");
  user.Said.Take();
  user.Saves({ { "ODZEMREL", "" } });
  Edit();
  CHECK(user.Said.Take().starts_with("Datum úmrtí bylo zrušeno. Má osoba zůstat vedena jako zesnulá ?"));
  // The answer Ne turns OZEMREL from A to N; the emptied date adds nothing to the joined text.
  CHECK(house.Value("select OZEMREL || ODZEMREL from OSOBA where OIDENT = 1000001") == "N");
}

TEST_CASE("person: the diploma still to come follows an error in his name and one that he had by then, no later one") {
  // A real change counts if its date is not later than SDSTAV, the day the study ended: 11.12.2026
  // is that very day and still counts, 12.12.2026 is one too late. The correction of an error
  // counts without a date.
  const struct {
    const char *Document, *Date;
    bool Corrected;
  } cases[] = { { "oprava chyby", "", true },
                { "cestovní pas", "11.12.2026", true },
                { "cestovní pas", "12.12.2026", false } };
  for (const auto& [document, date, corrected] : cases) {
    TestHouse house(R"(
      update STUDIUM set SOIDENT = 1000001, SSTAV = 'A', SDSTAV = date '2026-12-11', SDDIPLPREDAN = null,
                         SARCPRIJMENI = (select OPRIJMENI from OSOBA where OIDENT = 1000001),
                         SARCJMENO = (select OJMENO from OSOBA where OIDENT = 1000001)
       where SIDENT in (2, 3, 4);
      update STUDIUM set SDKONTRTISKDIPL = date '2026-12-12' where SIDENT in (2, 3);
      update STUDIUM set SDDIPLPREDAN = date '2026-12-15' where SIDENT = 3;
      update STUDIUM set SARCPRIJMENI = 'Svobodný' where SIDENT = 4)");
    const QString former = house.Value("select OPRIJMENI from OSOBA where OIDENT = 1000001");
    PersonUser user({ "Ano" });
    SwitchOn("15253-0");
    user.Saves({ { "OPRIJMENI", "Nový" } });
    user.Documents(document, date);
    Edit();
    // Study 2 follows the change. Study 3 keeps the former name because its diploma has been
    // handed over, and study 4 because its Svobodný was not the person's name before.
    CHECK(house.Rows("select SARCPRIJMENI from STUDIUM where SIDENT in (2, 3, 4) order by SIDENT") ==
          QStringList{ corrected ? "Nový" : former, former, "Svobodný" });
    const std::string said = user.Said.Take();
    CHECK((said.find("ID studia: 2") != std::string::npos) == corrected);
    CHECK((said.find("vraťte tam původní") != std::string::npos) == (*date == 0));
    CHECK((said.find("(ID studia 2) byly odeslány už 12.12.2026") != std::string::npos) == corrected);
  }
}

TEST_CASE("person: who enters a title late hears that the diploma still to come has the former ones") {
  TestHouse house(R"(
    update STUDIUM set SOIDENT = 1000001, SSTAV = 'A', SDRUH = 'N', SDSTAV = date '2026-12-11', SDDIPLPREDAN = null
     where SIDENT in (2, 3);
    update STUDIUM set SDDIPLPREDAN = date '2026-12-15' where SIDENT = 3)");
  PersonUser user({ "Ano" });
  // The note is the counter-check: an edit without a title must not bring the warning. Both passes
  // can share one database, as they write different columns.
  for (const auto& [column, told] : { std::pair("OPOZNAMKA", false), std::pair("OTITULZA", true) }) {
    user.Saves({ { column, "DiS." } });
    Edit();
    const std::string said = user.Said.Take();
    INFO(said);
    CHECK(house.Value(QString("select %1 from OSOBA where OIDENT = 1000001").arg(column)) == "DiS.");
    CHECK((said.find("nezměnily (ID studia: 2)") != std::string::npos) == told);
  }
}
