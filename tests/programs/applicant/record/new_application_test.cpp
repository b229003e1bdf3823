/*
 * Drives the entry of applications, typed from paper or taken over from the web, and checks what
 * reaches the database and what the clerk is told. A test builds a TestHouse from SQL text,
 * usually opens an ApplicantWindow with a PersonUser who answers the dialogs, saves, and then
 * compares table rows and the messages taken from Said. The key of the last saved application
 * travels through the global NewApplication, and the preselected field through
 * LastApplicationPresets, so tests that set the presets clear them again. Races are played by
 * changing rows behind an open window or by a Colleague who acts at a named locking statement. The
 * last tests count the places of a course and check the warning about its capacity.
 */
#include "programs/applicant/record/new_application.h"

#include "colleague.h"
#include "common/feature_switches.h"
#include "domain/documents/attachments/attachment_approval.h"
#include "domain/persons/person_hands.h"
#include "domain/persons/web_application_list.h"
#include "programs/applicant/record/application_removal.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/record/course_substitutes.h"
#include "programs/applicant/record/new_application_followups.h"
#include "programs/applicant/record/open_applications.h"
#include "programs/applicant/record/web_applications.h"

// 1 and 2 wait; 3 is a substitute in a full course.
static const QString kWeb = kOpenApplications + R"(
  update PARAMS set PAPOPLATKYPR = 'A', PAUCHZAPLMAIL = 'A';
  update CZV set SKR = '2027', MAXPOC = 1;
  insert into WUCHA (UIDENT, USKR, UPLATNA, UFAK, UFID, UDRUH, UFST, UOBOR, UBEH, URODC, UPOHL, UOBC, UPRIJMENI, UJMENO,
                     UTRVCR, UULICE, UCPORI, UMESTO, UPSC, UKROK, UOBEC, USTAT, URSTAT, UMAIL, UODKUD, URMAT, UICO, USTATSS, UDT)
  select ID, '2027', 'A', '90010', 1, 'B', 'D', 'BINF', '1', RC, '2', '203', 'Webová', 'Beata', 'A', 'Lipová', '7',
         'Zkušebov', '90010', '9001', '900001', '203', '203', 'w' || ID || '@posta.test', '2', '2027', '900000010', '203',
         date '2026-12-10'
    from (select 1 ID, '0553150004' RC from DUAL union select 2, '0553150015' from DUAL union select 3, '0553150026' from DUAL);
  update WUCHA set UPLATNA = 'F', UCZV = 'CZVINF' where UIDENT = 3;
  update WUCHA set UKURZCASTKA = 300 where UIDENT = 1;
  insert into WUCHA_ZNAMKY (ZNIDENT, ZNRADEK, ZNNAZEV, ZNZNAMKA1) values (1, 1, 'Matematika', 2);
  insert into WUCHAMAIL (ID, EMAIL) values (901, 'w1@posta.test');
  insert into PRIHL2WUCHAMAIL (IDU, IDPRIHL) values (901, 1);
  insert into UPPRILOHA (UPPID, UPUWEBID, UPSKR, UPPAPLIKACE) values (901, 1, '2027', 'DSS');
)";

// Lists the web numbers that an application refers to. An empty result after a refused save shows
// that no half-made application was left behind.
static const QString kTakenOver = "select UWEBID from PRIHLASKA where UWEBID is not null order by 1";

// No application is entered here: the key is simply put into NewApplication, and the follow-up
// step is called while the session has no connection. The message has to name 801, because by then
// the application itself is stored and the clerk must be able to find it.
TEST_CASE("new application: whoever loses the connection before its fee is made hears which one it is") {
  TestHouse house(kWeb);
  ShownMessages said;
  NewApplication = {};
  NewApplication.Saved = 801;
  const QString user = MainSession().User;
  // The swap hands back the connection that was in use. It has to be kept, since the session gets
  // it back two lines below, before the house is torn down.
  std::unique_ptr<Connection> database = MainSession().AttachForTests(nullptr, user);
  ErrorsShown([] { CompleteNewApplication(); });
  MainSession().AttachForTests(std::move(database), user);
  CHECK(said.Take().c_str() == doctest::Contains("Přihláška ID 801 je uložena, ale spojení s databází se přerušilo"));
  // NewApplication is global, so 801 would otherwise still be there for the test that runs next.
  NewApplication = {};
}

// One window goes through three attempts for the same person: the first is stored, the second is
// refused as a repetition, and the third loses a race against a colleague.
TEST_CASE("new application: on paper it gets its person, its fee and its mail, and is not made twice") {
  TestHouse house(kWeb);
  ApplicantWindow window;
  PersonUser user;
  user.Enters("0553150004");
  user.Saves(kAtHome + QVariantMap{ { "OJMENO", "Eva" }, { "OPRIJMENI", "Nová" }, { "ORSTAT", "203" } });
  std::string refused;  // with nothing typed: one refusal names all that is missing
  // Saves twice on purpose: first with the fields still empty, keeping the refusal, then with them
  // filled. Take empties the messages, so what is in Said afterwards belongs to the second save
  // alone.
  const auto enter = [&] {
    window->MStNovy.Click();
    REQUIRE(window->Editing());
    Save(window);
    refused = user.Said.Take();
    Fill(window->QUcha1, { { "UICO", "900000010" }, { "URMAT", "2027" }, { "UMAIL", "eva@posta.test" } });
    Save(window);
  };
  LastApplicationPresets = { .Fid = "1" };
  // The house starts with another year, and the row expected below has 2028 in USKR. The year
  // therefore has to be read when the application is entered, and not remembered from the login.
  house.Run("update PARAMS set PAUCHSKR = '2028'");  // since the login
  enter();
  CHECK(refused == "Vyplňte:\nrok maturity\nIZO střední školy (maturuje-li letos)");
  CHECK(user.Said.Take() == "");
  const QString key = QString::number(NewApplication.Saved);
  CHECK(window->CurrentKey() == key);
  // UOBOR comes from the preset Fid 1, since nobody types it. The date has no time of day,
  // although the fee and the mail are made in the same save.
  CHECK(house.Rows("select UOBOR, USTUPR, USKR, UVPR, UPLATBA, UDPRIHL from PRIHLASKA where UIDENT = " + key) ==
        QStringList{ "BINF|B9001|2028|90|N|2026-12-21 00:00:00" });
  CHECK(house.Rows("select TYP, CASTKA from POPLATKY where TYP like 'U%' and PIDENT = " + key) ==
        QStringList{ "UPRIZP|850" });
  CHECK(house.Rows("select SUBJECT from JOB_MAIL_TEXT") == QStringList{ "Přihláška byla zaregistrována" });

  // The person is known from the first attempt, so the dialog is saved without filling anything
  // in.
  user.Saves({});
  window->TCV.Click();
  TForm& cv = *FindForm("FSNotes");
  const TControl& change = Named(cv, "bZmena");
  REQUIRE(change.Visible());
  // Same person, same field and same year as the application just stored: the second save inside
  // has to be refused, which leaves the window in editing.
  enter();
  CHECK(window->Editing());
  CHECK_FALSE(change.Visible());  // it would change that of the listed applicant
  cv.Close();
  CHECK(user.Said.Take() != "");
  window->TSmlouva.Click();  // the agreement would be another applicant's
  CHECK(user.Said.Take() == "Přihlášku je třeba nejprve uložit.");

  // With the first application gone, the check for a repetition passes for both clerks, and what
  // decides is the lock on the person's row.
  house.Run("delete from PRIHLASKA where UIDENT = " + key);  // both clerks find none when they check
  // The text names the statement that locks the person, which is where the colleague saves the
  // same form. His answer is Editing() written as a number: "0" means that his save went through,
  // "1" that he was refused.
  Colleague other(house, "from OSOBA where OIDENT = :KEY for update",
                  [&] { return Save(window), std::to_string(window->Editing()); });
  Save(window);
  CHECK(other.Answer() == "0");
  // One of the two wins. The loser stays in editing with his values still in the form and is told
  // that somebody else was faster.
  CHECK(window->Editing());
  CHECK(user.Said.Take().find("mezitím založil") != std::string::npos);
  LastApplicationPresets = {};
}

// A missing price must not prevent the application from being stored. The mail about payment is
// held back until the fee exists, and then goes out once.
TEST_CASE("new application: how to pay is told when the fee is there, which may lack its price at first") {
  // The price is set to null rather than its row deleted, so the fee type is still known and
  // merely cannot be charged. The old fees are removed as well.
  TestHouse house(kWeb + "update POPCENY set CENA = null where TYP = 'UPRIZP'; delete from POPLATKY");
  ApplicantWindow window;
  PersonUser user({ "Ano" });
  user.Enters("0553150004");
  user.Saves(kAtHome + QVariantMap{ { "OJMENO", "Eva" }, { "OPRIJMENI", "Nová" }, { "ORSTAT", "203" } });
  LastApplicationPresets = { .Fid = "1" };
  // The dialog is answered by doing nothing in it.
  user.In["FVyberUR"] = [](TForm&) {};
  // A failed REQUIRE leaves the test by an exception. The guard clears the global presets on that
  // way out, too.
  const auto off = qScopeGuard([] { LastApplicationPresets = {}; });
  window->MStNovy.Click();
  REQUIRE(window->Editing());
  Fill(window->QUcha1, { { "UICO", "900000010" }, { "URMAT", "2027" }, { "UMAIL", "eva@posta.test" } });
  Save(window);
  CHECK(user.Said.Take().find("nemohl být založen. E-mail, jak zaplatit, odejde") != std::string::npos);
  // No mail may be queued yet: it would have to name an amount that nobody has set.
  CHECK(house.Rows("select MAIL from JOB_MAIL").isEmpty());

  house.Run("update POPCENY set CENA = 850 where TYP = 'UPRIZP'");
  // The second run finds the fee already made. If it sent the mail again, told would have two rows
  // instead of one.
  for (int run = 0; run < 2; ++run) window->MDoplnChybejiciPoplPR.Click();
  const QString key = QString::number(NewApplication.Saved);
  const QStringList told =
      house.Rows("select TEXT from JOB_MAIL_TEXT join JOB_MAIL using (MAIL) where KOMU_UIDENT = " + key);
  REQUIRE(told.size() == 1);
  CHECK(told[0].contains("Poplatek 850 CZK uhraďte na účet"));
}

// Enters an application for field 2 for a person who is already registered; callers find it by
// UFID = 2. The person dialog is saved unchanged, so a caller must first complete the row of
// person 811 in OSOBA. The presets stay set on return, and callers clear them with a guard.
// Returns what the clerk was told.
static std::string EnterSecondApplication(const QVariantMap& more = {}) {
  ApplicantWindow window;
  PersonUser user;
  user.Enters("0853031234");
  user.Saves({});
  LastApplicationPresets = { .Fid = "2" };
  window->MStNovy.Click();
  REQUIRE(window->Editing());
  Fill(window->QUcha1, { { "UICO", "900000010" }, { "URMAT", "2027" }, { "UODKUD", "2" } });
  // Filled after the defaults, so a caller can add fields or replace one of those above.
  Fill(window->QUcha1, more);
  Save(window);
  // Taken before the check, so that a refused save shows its reason in the failure report.
  const std::string said = user.Said.Take();
  CHECK_MESSAGE(!window->Editing(), said);
  return said;
}

// The earlier application 801 has 35 in UZK1 and 12 in UZK2. MAT is the common part: it is the
// first one in field 1 and the second one in field 2, where POH comes first. What is carried over
// therefore depends on whether parts are matched by code or by position.
TEST_CASE("new application: what the person has already sat for another one counts for it, too") {
  TestHouse house(kWeb + R"(
    delete from PRIHLASKA where UIDENT = 805;
    update PARAMS set PAUCHSKR = '2027', PAUCHVZDSPOL = 'A';
    update PRIHLASKA set UZK1 = 35, UZK2 = 12, UDRUH = 'N', UVZDELANI = 'A' where UIDENT = 801;
    update OSOBA set OMESTO = 'Zkušebov', OULICE = 'Nová', OCPORI = '1', OPSC = '90010', OKROK = '9001', OOBEC = '900001',
                     OSTAT = '203', OTRVCR = 'A', OPOHL = '2' where OIDENT = 811;
    delete from UZKCASTI;
    insert into UZKCASTI (KOD, NAZEV, ZKRATKA, TYP, SPOLECNA) values ('MAT', 'Matematika', 'M', 'P', 'A');
    insert into UZKCASTI (KOD, NAZEV, ZKRATKA, TYP) values ('POH', 'Pohovor', 'P', 'U');
    update FDOPARAM set UZKCAST1 = decode(FID, 1, 'MAT', 'POH'), UZKCAST2 = decode(FID, 1, 'POH', 'MAT') where FID in (1, 2))");
  // doctest runs the whole test again for each innermost SUBCASE, here four times. Without the
  // guard the flag set in one run would still hold in the next.
  const auto off = qScopeGuard([] {
    ExamPartsAreCoded = false;
    LastApplicationPresets = {};
  });
  QString expected;
  SUBCASE("fields with a common part") {
    // Matched by code, the 35 for MAT moves from UZK1 to UZK2. The 12 for POH is dropped, because
    // that part is not marked as common, and so UZK1 stays empty.
    ExamPartsAreCoded = true;
    expected = "|35|A";  // it is the second one there
  }
  // The flag stays false, so the results keep their positions: 35 in UZK1 and 12 in UZK2.
  SUBCASE("fields with one examination") { expected = "35|12|A"; }
  // The refusal was sent on 2026-12-02, before the new application is entered, so neither result
  // may count again. The education in UVZDELANI is no examination and is still carried over, which
  // gives "||A" in both inner cases.
  SUBCASE("unless he was refused with it before he applies, and sits it anew") {
    SUBCASE("in parts") { ExamPartsAreCoded = true; }
    SUBCASE("as a whole") {}
    house.Run(R"(
      update FDOPARAM set TERM1 = 1, TERM2 = 1 where FID in (1, 2); update PRIHLASKA set UVPR = '30' where UIDENT = 801;
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (801, 'ROZH', 'N', date '2026-12-02'))");
    expected = "||A";
  }
  EnterSecondApplication();
  CHECK(house.Rows("select UZK1, UZK2, UVZDELANI from PRIHLASKA where UFID = 2").join(' ') == expected);
}

// Of the attachments inserted, two may come over: DVS with its name, and DSS of 2027. FOTO is not
// approved for this person (Z), and the approved ones belong to other people. ZIV stays behind
// although it is approved, and the DSS of 2026 must not add a second row.
TEST_CASE("new application: shared proofs that are approved in the person's other one are approved here, too") {
  TestHouse house(kWeb + R"(
    delete from PRIHLASKA where UIDENT = 805;
    update PARAMS set PAUCHSKR = '2027', PAUCHVZDELANIDLEPRILOH = 'A';
    update PRIHLASKA set UDRUH = 'N', USPIS = 'U', UPRS1 = 180 where UIDENT = 801;
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (2, 'DVS', '1');
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO, UPPNAZEVS) values (801, '2027', 'DVS', 'A', 'diplom');
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) values (801, '2027', 'DSS', 'A');
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) values (801, '2027', 'FOTO', 'Z');
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) values (801, '2027', 'ZIV', 'A');
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) values (801, '2026', 'DSS', 'A');
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) select UIDENT, '2027', 'FOTO', 'A' from PRIHLASKA where UOIDENT <> 811;
    update OSOBA set OMESTO = 'Zkušebov', OULICE = 'Nová', OCPORI = '1', OPSC = '90010', OKROK = '9001', OOBEC = '900001',
                     OSTAT = '203', OTRVCR = 'A', OPOHL = '2' where OIDENT = 811)");
  const auto off = qScopeGuard([] { LastApplicationPresets = {}; });
  // The other application has an average of 180 and here 110 is typed, so the save goes through
  // but the message names 801 as the one that differs.
  const std::string said = EnterSecondApplication({ { "UPRS1", 110 } });
  CHECK(said.find("kde je jiný průměr ze střední školy: 801 (BINF).") != said.npos);
  CHECK(house.Rows("select UVZDELANI, UPODKLADYPREPOCITAT, UPPAPLIKACE, UPSCHVALENO, UPPNAZEVS"
                   "  from PRIHLASKA join UPPRILOHA on UPUIDENT = UIDENT where UFID = 2 order by UPPAPLIKACE") ==
        QStringList{ "A|A|DSS|A|", "A|A|DVS|A|diplom" });
  // Both attachments are turned to N and the same step is called again directly. Any must be
  // false: a row that the application already has is not overwritten by the approval in the other
  // one, so a clerk's later decision stands.
  const int key = NewApplication.Saved;  // what it has by now stays as it is
  house.Run("update UPPRILOHA set UPSCHVALENO = 'N' where UPUIDENT = " + QString::number(key));
  CHECK(!TakeApprovedAttachments(key, "2027", { 811, "90010", "N" }).Any);
}

// Persons 6 and 7 are made from web applications 1 and 2 and have a running study. Person 6 gets
// the street Nová where the web says Lipová, and both have A in OSDELENI where the web says N.
TEST_CASE("new application: a student is asked to prove what differs from his record, but not what he agrees to") {
  TestHouse house(kWeb + R"(
    insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, OPOHL, OTRVCR, OULICE, OCPORI, OMESTO, OPSC, OKROK, OOBEC,
                       OSTAT, ORSTAT, OSDELENI)
    select 5 + UIDENT, UPRIJMENI, UJMENO, URODC, UOBC, UPOHL, UTRVCR, decode(UIDENT, 1, 'Nová', UULICE), UCPORI, UMESTO, UPSC,
           UKROK, UOBEC, USTAT, URSTAT, 'A' from WUCHA where UIDENT < 3;
    insert into STUDIUM (SIDENT, SOIDENT, SDRUH, SSTAV, SFAK) select 900 + OIDENT, OIDENT, 'B', 'S', '90010' from OSOBA where OIDENT in (6, 7);
    update WUCHA set USDELENI = 'N')");
  FeatureFlags.prepend("25147-0=A");
  ApplicantWindow window;
  for (const QString web : { "1", "2" }) {
    PersonUser user;
    user.Saves({});
    // The dialog that shows the differences is confirmed, so the web's values are accepted and
    // both saves can finish.
    user.In["FUZmeny"] = [](TForm& form) { Named(form, "BOK").Click(); };
    REQUIRE(NovaPrihlaska({ .WebNumber = web }));
    Save(window);
    CHECK_FALSE(window->Editing());
  }
  const QStringList mails = house.Rows("select TEXT from JOB_MAIL_TEXT where SUBJECT like 'Osobní údaje%'");
  // One mail for two applications: the first applicant is asked about his street, while the second
  // differs in OSDELENI alone and gets none. The exact text below also proves that the first is
  // not asked about OSDELENI either.
  REQUIRE(mails.size() == 1);
  CHECK(mails[0].contains("liší tyto údaje: \"Ulice\"."));
}

// The takeover writes into several tables, and all of it has to stand or fall together. After
// that, the states that can change while the window is open are checked again at the save.
TEST_CASE("new application: one of the web comes with all that belongs to it, or not at all, and only once") {
  TestHouse house(kWeb);
  ApplicantWindow window;
  PersonUser user;
  user.Saves({});
  REQUIRE(NovaPrihlaska({ .WebNumber = "1" }));
  // Renaming the table makes the transfer of tests fail in the middle of the save. The mark is
  // renamed to M so that the count below can tell whether a mark written by the same save was
  // undone.
  house.Run("update WUCHA_ZNAMKY set ZNNAZEV = 'M'; alter table NUCHA_TESTY rename to AWAY");
  Save(window);
  CHECK(user.Said.Take().c_str() == doctest::Contains("Přenos testů z webové přihlášky se nezdařil"));
  CHECK(house.Value("select count(*) from NUCHA_ZNAMKY where ZNNAZEV = 'M'") == "0");
  CHECK(house.Rows(kTakenOver).isEmpty());
  REQUIRE(window->Editing());

  // The window has stayed in editing, so the same save is simply repeated. Nothing left by the
  // failed attempt may get in its way.
  house.Run("alter table AWAY rename to NUCHA_TESTY");
  Save(window);
  CHECK(user.Said.Take() == "");
  const QString key = QString::number(NewApplication.Saved);
  // The date is the UDT of the web application, not the day of the takeover. The mail address
  // record 901, which had no person before, now belongs to the new one; the join on OIDENT would
  // otherwise give no row.
  CHECK(house.Rows(R"(
    select UDPRIHL, UMAIL, ZNZNAMKA1, UPPAPLIKACE, m.ID
      from PRIHLASKA, NUCHA_ZNAMKY, UPPRILOHA, WUCHAMAIL m
     where UWEBID = 1 and ZNIDENT = UIDENT and UPUIDENT = UIDENT and m.OIDENT = UOIDENT)") ==
        QStringList{ "2026-12-10 00:00:00|w1@posta.test|2|DSS|901" });
  // The web application is charged UPRIZ with 800, whereas the one on paper above got UPRIZP with
  // 850. The 300 comes from UKURZCASTKA and is a fee of its own in EUR.
  CHECK(house.Rows("select TYP, CASTKA, MENA from POPLATKY where VYROZUMENI = 'U' and PIDENT = " + key +
                   " order by 1") == QStringList{ "UPRIZ|800|CZK", "WKURZ|300|EUR" });
  // Already taken over, so it is refused at the start and no form is opened for it.
  CHECK_FALSE(NovaPrihlaska({ .WebNumber = "1" }));

  REQUIRE(NovaPrihlaska({ .WebNumber = "2" }));
  // Changed after the form was filled from it. The save must look at the row again instead of
  // relying on what it saw when the window opened.
  house.Run("update WUCHA set UPLATNA = 'S' where UIDENT = 2");  // its applicant withdraws it meanwhile
  Save(window);
  CHECK(user.Said.Take().ends_with("Webová přihláška ID 2 byla mezitím stornována."));
  CHECK(house.Rows(kTakenOver) == QStringList{ "1" });
  house.Run("update WUCHA set UPLATNA = 'A' where UIDENT = 2");
  // The web application is valid again, but application 804 now refers to it. The message names
  // 804, and this time the editing ends, whereas after the withdrawal the form stayed open for
  // another save.
  house.Run("update PRIHLASKA set UWEBID = 2 where UIDENT = 804");  // a colleague is faster
  Save(window);
  CHECK(user.Said.Take().ends_with("Webová přihláška ID 2 už je převedena (ID přihlášky 804)."));
  CHECK_FALSE(window->Editing());
}

// Person 5 is copied from web application 1 with its birth number, so the takeover recognises him.
// His application 903 for another field has the same mail address at first, and a phone number
// that the web one lacks.
static const QString kWithEarlierOne = kWeb + R"(
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC, OOBC, OPOHL, OTRVCR, OULICE, OCPORI, OMESTO, OPSC, OKROK, OOBEC,
                     OSTAT, ORSTAT)
  select 5, UPRIJMENI, UJMENO, URODC, UOBC, UPOHL, UTRVCR, UULICE, UCPORI, UMESTO, UPSC, UKROK, UOBEC, USTAT, URSTAT
    from WUCHA where UIDENT = 1;
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USKR, UMAIL, UMOBIL)
    values (903, 5, '90010', 2, 'N', 'D', 'NINF', '2027', 'w1@posta.test', '601222333');
)";

TEST_CASE("new application: one of the web names what was put right in the person's others since it was sent") {
  const struct {
    const char *Corrected, *To;
    bool Told;
  } cases[] = { { "2026-12-10", "jina@posta.test", true },
                { "2026-12-01", "jina@posta.test", false },
                { "2026-12-10", "w1@posta.test", false } };
  for (const auto& [corrected, to, told] : cases) {
    CAPTURE(corrected);
    CAPTURE(to);
    TestHouse house(kWithEarlierOne + "update WUCHA set UDUZAVRENO = date '2026-12-05' where UIDENT = 1",
                    "2026-11-25 10:00:00");
    // The clock is moved before the update, because the day on which 903 is corrected is what the
    // cases differ in. It is then moved on to the day of the takeover.
    house.SetNow(QString(corrected) + " 10:00:00");
    // The phone is emptied in all three cases and must not be named: the web application has none
    // either, so there is no difference to report.
    house.Run(QString("update PRIHLASKA set UMAIL = '%1', UMOBIL = null where UIDENT = 903").arg(to));
    house.SetNow("2026-12-21 10:00:00");
    ApplicantWindow window;
    PersonUser user;
    user.Saves({});
    REQUIRE(NovaPrihlaska({ .WebNumber = "1" }));
    Save(window);
    CHECK_FALSE(window->Editing());
    const std::string said = user.Said.Take();
    CAPTURE(said);
    // The whole sentence is compared, including the end of the list, so a second item beside the
    // e-mail would fail the first case.
    CHECK((said.find("opraveny v dalších přihláškách uchazeče:\n\n903 (NINF): e-mail\n\n") != said.npos) == told);
  }
}

// The two runs differ in UZK1UZN of application 903 alone. With A the clerk is told the part and
// the number of the application where it is recognised; with N the takeover says nothing of it.
TEST_CASE("new application: a common part that is recognised in another one only is named, so that nobody is absent") {
  for (const char* recognised : { "A", "N" }) {
    CAPTURE(recognised);
    TestHouse house(kWithEarlierOne +
                    QString("update PRIHLASKA set UZK1UZN = '%1' where UIDENT = 903").arg(recognised));
    ApplicantWindow window;
    PersonUser user;
    user.Saves({});
    REQUIRE(NovaPrihlaska({ .WebNumber = "1" }));
    Save(window);
    CHECK_FALSE(window->Editing());
    CHECK((user.Said.Take().find("Zk. 1 (v přihlášce 903 je uznaná)") != std::string::npos) == (*recognised == 'A'));
  }
}

// The takeover refuses an application whose UPLATNA is still null. The refusal has to release the
// row as well, or the applicant could not confirm it while the clerk's window stays open.
TEST_CASE("web applications: one that cannot be taken over yet is free for its applicant to confirm") {
  TestHouse house(kWeb + "update WUCHA set UPLATNA = null where UIDENT = 1");
  ApplicantWindow window;
  PersonUser user;
  CHECK_FALSE(NovaPrihlaska({ .WebNumber = "1" }));
  CHECK(user.Said.Take().c_str() == doctest::Contains("ještě není uzavřena"));
  // A second connection to the same database stands for the applicant. Its update would fail if
  // the refused takeover still held the row.
  const std::unique_ptr<Connection> applicant = Connection::Open(house.File());
  ParamList none;
  CHECK_NOTHROW(applicant->Run("update WUCHA set UPLATNA = 'A' where UIDENT = 1", none));
  user.Saves({});
  CHECK(NovaPrihlaska({ .WebNumber = "1" }));
}

// Web application 1 is taken over four times, for three different persons. Each time, the records
// that hang on it have to move to the new application and its person, while those of others stay
// where they are.
TEST_CASE(
    "web applications: one that was taken over for the wrong person goes to the right one with all that it brings") {
  TestHouse house(kWeb + R"(
    insert into ZDRAVOMEZ (ZOUWEBID, ZOZDRAVI) values (1, 'Z');
    insert into WUCHAMAIL (ID, EMAIL, OIDENT) values (902, 'jina@posta.test', 811))");
  SwitchOn("34311-0");
  ApplicantWindow window;
  PersonUser user({ "Ano" });
  // Takes over web application 1 and returns the person it ended up with. doctest evaluates the
  // message of REQUIRE_MESSAGE on failure alone, so after a success the texts are still in Said
  // for the caller to check.
  const auto takeOver = [&] {
    user.Saves({});
    REQUIRE(NovaPrihlaska({ .WebNumber = "1" }));
    Save(window);
    REQUIRE_MESSAGE(!window->Editing(), user.Said.Take());
    return house.Value("select UOIDENT from PRIHLASKA where UWEBID = 1");
  };
  const QString wrong = takeOver();
  LocateApplication(NewApplication.Saved);
  window->MStZrus.OnClick(nullptr);
  user.Said.Take();
  // The person is looked up by birth number. Once the wrong one has a different number, the web's
  // 0553150004 matches nobody and the next takeover makes a new person.
  house.Run("update OSOBA set ORODC = '0553150037' where OIDENT = " + wrong);  // it was another's birth number
  const QString right = takeOver();
  CHECK(right != wrong);
  // Address 901 has moved from the wrong person to the right one, and 902 is untouched.
  CHECK(house.Rows("select OIDENT from WUCHAMAIL order by ID") == QStringList{ right, "811" });
  CHECK(house.Rows("select UPOIDENT, ZOOIDENT from UPPRILOHA, ZDRAVOMEZ where UPUWEBID = 1 and ZOUWEBID = 1") ==
        QStringList{ right + "|" + right });
  // Cancelling the application must not leave the web one cancelled, too, or it would be passed
  // over from then on.
  CHECK(house.Value("select UZRUSENO from WUCHA where UIDENT = 1") == "N");

  // Deleted with the unpaid ones, it comes back, and so does what he had asked for by then.
  house.Run(R"(
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PUFAK, PUSKR)
    select 901, UOIDENT, UIDENT, UFAK, USKR from PRIHLASKA where UWEBID = 1;
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PUFAK, PUSKR)
    select 902, UOIDENT, UIDENT, UFAK, '2026' from PRIHLASKA where UWEBID = 1;
    insert into ZDRAVOMEZ (ZOUIDENT, ZOOIDENT, ZOZDRAVI) select UIDENT, UOIDENT, 'S' from PRIHLASKA where UWEBID = 1;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) select 901, UIDENT, 'N', 'S' from PRIHLASKA where UWEBID = 1;
    insert into DORUCOVANI (ID, UIDENT, OIDENT, TYPSOUBORU, ID_ZADOSTI, DATUMODESLANI)
    select 901, UIDENT, UOIDENT, 'ROZHNT', 901, sysdate from PRIHLASKA where UWEBID = 1;
    insert into DORUCOVANI (ID, UIDENT, OIDENT, TYPSOUBORU, DATUMODESLANI)
    select 902, UIDENT, UOIDENT, 'USNEZP', sysdate from PRIHLASKA where UWEBID = 1;
    insert into UPPRILOHA (UPPID, UPUIDENT, UPOIDENT, UPSKR, UPZADOST)
    select 951, UIDENT, UOIDENT, USKR, 901 from PRIHLASKA where UWEBID = 1)");
  // Remembered because some records are expected to keep this key even after the application is
  // gone.
  const int deleted = NewApplication.Saved;
  // Neither value is in the web application, so the next takeover cannot restore them. The clerk
  // is told both by name and can type them again.
  house.Run("update PRIHLASKA set UPRS1 = 185, UNT1 = 'A' where UWEBID = 1");
  VymazPrihlasku(deleted, Removal::DeleteUnpaid);
  // The birth number still matches, so the same person is found, and just the application gets a
  // new key.
  CHECK(takeOver() == right);
  CHECK(user.Said.Take().c_str() == doctest::Contains("nepřevzaly:\n\nprůměr ze střední školy, náhradní termín\n\n"));
  const QString again = QString::number(NewApplication.Saved);
  // S was tied to the deleted application by its key and Z by the web number. Both end up with the
  // new key.
  CHECK(house.Rows("select ZOZDRAVI, ZOUIDENT from ZDRAVOMEZ where ZOUIDENT > 900 or ZOUWEBID = 1 order by 1") ==
        QStringList{ "S|" + again, "Z|" + again });
  CHECK(house.Rows("select UIDENT, UPUIDENT, UPOIDENT from UZADOSTI join UPPRILOHA on UPZADOST = ID where ID = 901") ==
        QStringList{ again + "|" + again + "|" + right });
  // Delivery 901 answers request 901 and follows it. Delivery 902 has no request, so it stays with
  // the deleted application as a record of what was sent for it.
  CHECK(house.Rows("select UIDENT, OIDENT from DORUCOVANI where ID in (901, 902) order by ID") ==
        QStringList{ again + "|" + right, QString::number(deleted) + "|" + right });
  // Row 901 is of the year of the application and moves with it; row 902 is of 2026 and keeps the
  // old key.
  CHECK(house.Rows("select PUIDENT from VZDELANIPRED where PID > 900 order by PID") ==
        QStringList{ again, QString::number(deleted) });

  VymazPrihlasku(again.toInt(), Removal::DeleteUnpaid);
  // Now the person changes along with the key, so what is tied to the request must get both a new
  // application and a new person.
  house.Run("update OSOBA set ORODC = '0553150048' where OIDENT = " + right);  // his was another's, too
  const QString last = takeOver();
  CHECK(last != right);
  CHECK(house.Rows("select OIDENT, UPOIDENT from DORUCOVANI join UPPRILOHA on UPZADOST = ID_ZADOSTI") ==
        QStringList{ last + "|" + last });
}

// The list in the import form is read once and then grows old. Cancelling and importing both have
// to check the row in the database, and one that fails must not stop the others.
TEST_CASE("web applications: the import takes all that wait, and skips what a colleague took or cancelled meanwhile") {
  TestHouse house(kWeb + "update WUCHA set UPLATNA = 'A', UCZV = null, UPRBEZPR = 'T', UZVLASTNI = 'F', USKR = '2028'");
  ApplicantWindow window;
  PersonUser user;
  user.In["FStudos"] = [](TForm&) {};                // the import confirms by itself
  house.Run("update PARAMS set PAUCHSKR = '2028'");  // since the login
  window->MHromNacteniWucha.OnClick(nullptr);
  // FindForm gives a plain pointer; the unique_ptr takes the form over and deletes it at the end
  // of the test.
  const std::unique_ptr<TForm> import(FindForm("FImportWucha"));
  auto& listed = static_cast<TFImportWucha&>(*import);
  listed.QWucha.Last();
  const QString last = listed.QWucha["UIDENT"].Text();
  // The cursor stands on the last but one. When that row leaves the list after the cancellation,
  // the cursor should move on to the row after it, so the clerk can work downwards.
  listed.QWucha.Prior();
  listed.bZmenitZruseni.Click();
  CHECK(listed.QWucha["UIDENT"].Text() == last);  // the next one, and not the first
  house.Run("update WUCHA set UZRUSENO = 'N'");
  listed.bFiltrovat.Click();
  // The list still shows 3 as waiting although application 804 now refers to it. The cancellation
  // has to notice this and leave UZRUSENO at N.
  house.Run("update PRIHLASKA set UWEBID = 3 where UIDENT = 804");
  listed.QWucha.Locate({ "UIDENT" }, { "3" });
  listed.bZmenitZruseni.Click();
  CHECK(user.Said.Take().ends_with("Webová přihláška ID 3 už je převedena."));
  CHECK(house.Value("select UZRUSENO from WUCHA where UIDENT = 3") == "N");
  house.Run("update PRIHLASKA set UWEBID = null where UIDENT = 804");
  listed.bFiltrovat.Click();
  // Done after the list was filtered anew, so all three are still listed when the import starts,
  // though 2 is already taken and 3 is cancelled.
  house.Run("update PRIHLASKA set UWEBID = 2 where UIDENT = 804; update WUCHA set UZRUSENO = 'A' where UIDENT = 3");
  Named(*import, "bImport").Click();
  const std::string said = user.Said.Take();
  CHECK(said.c_str() == doctest::Contains("Webová přihláška ID 2 už je převedena (ID přihlášky 804)."));
  CHECK(said.c_str() == doctest::Contains("Webová přihláška ID 3 byla mezitím zrušena, bude přeskočena."));
  // Skipped ones count in the total: 3 were listed and just number 1 was transferred. Number 2
  // appears below because of application 804.
  CHECK(said.ends_with("Celkem: 3, převedeno: 1"));
  CHECK(house.Rows(kTakenOver) == QStringList{ "1", "2" });
  // The web's T and F are stored as A and N, and the empty bonus becomes N.
  CHECK(house.Rows("select UPRBEZPR, UZVLASTNI, UBONIFIKACE from PRIHLASKA where UWEBID = 1") ==
        QStringList{ "A|N|N" });
  CHECK(listed.QWucha.Empty());
}

// Person 821 has the same birth number and name as web application 1, so he is completed without a
// question. Person 822 shares the birth number of web application 2 but is called Jiná, so a clerk
// has to decide.
TEST_CASE(
    "web applications: the import erases nothing of a registered person, and asks where the web names another one") {
  TestHouse house(kWeb + R"(
    delete from KVIRREAL where KVIR_ID = 15253;
    update WUCHA set UPLATNA = decode(UIDENT, 3, 'N', 'A');
    insert into OSOBA (OIDENT, ORODC, OPRIJMENI, OJMENO, OTITUL, OROZEN, ODS, OZASTUPCE, OOBC, ORSTAT, OTRVCR)
    values (821, '0553150004', 'Webová', 'Beata', 'Bc.', 'Dvořáková', 'abcdefg', 'matka', '203', '203', 'A');
    insert into OSOBA (OIDENT, ORODC, OPRIJMENI, OJMENO, OOBC, ORSTAT, OTRVCR)
    values (822, '0553150015', 'Jiná', 'Cecilie', '203', '203', 'A'))");
  ApplicantWindow window;
  PersonUser user;
  for (const char* confirmed : { "FStudos", "FPjNDatum", "FStudZmena_old" }) user.In[confirmed] = [](TForm&) {};
  int asked = 0;
  // The handler counts the question and does not confirm it, so application 2 is not transferred
  // and its person stays as he was.
  user.In["FUZmeny"] = [&](TForm&) { ++asked; };
  window->MHromNacteniWucha.OnClick(nullptr);
  const std::unique_ptr<TForm> import(FindForm("FImportWucha"));
  Named(*import, "bImport").Click();
  CHECK(asked == 1);
  CHECK(house.Rows(kTakenOver) == QStringList{ "1" });
  // Person 821 gains the town from the web and keeps his title, maiden name and the rest, for
  // which the web has nothing. Empty web fields must not overwrite known ones.
  CHECK(
      house.Rows(
          "select OPRIJMENI, OTITUL, OROZEN, ODS, OZASTUPCE, OMESTO from OSOBA where OIDENT in (821, 822) order by 1") ==
      QStringList{ "Jiná|||||", "Webová|Bc.|Dvořáková|abcdefg|matka|Zkušebov" });

  // What the school has not known comes along with the new name.
  house.Run("update WUCHA set UDS = 'abc2def', UZASTUPCE = 'otec' where UIDENT = 2");
  // This time the difference is confirmed, and the import is repeated in the same form.
  user.In["FUZmeny"] = [](TForm& form) { Named(form, "BOK").Click(); };
  Named(*import, "bImport").Click();
  CHECK(house.Rows("select OPRIJMENI, ODS, OZASTUPCE, OMESTO from OSOBA where OIDENT = 822") ==
        QStringList{ "Webová|abc2def|otec|Zkušebov" });
}

// The three applications stand for the three outcomes: 1 can be cancelled, 2 is already taken over
// by application 802, and 3 is a substitute, whose state is changed in another dialog.
TEST_CASE("web applications: a substitute is confirmed, and one that is taken over cannot be cancelled") {
  TestHouse house(kWeb + "update PRIHLASKA set UWEBID = 2 where UIDENT = 802");
  ApplicantWindow window;
  PersonUser user({ "Ano" });
  user.In["FStorno"] = [](TForm& form) {
    Named<TRadioGroup>(form, "rgAkce").SetItemIndex(0);
    // All three are tried within one opening of the dialog, so a refusal of one must not end it
    // for those after it.
    for (const char* number : { "1", "2", "3" }) {
      Named<DataGrid>(form, "gWucha").Data()->Locate({ "UIDENT" }, { number });
      Named(form, "bProvest").Click();
    }
  };
  ShowWebApplicationCancellation("90010", true);
  const std::string said = user.Said.Take();
  CHECK(said.c_str() == doctest::Contains("je již evidována v Uchazeči"));
  CHECK(said.c_str() == doctest::Contains("\"náhradník\" nelze měnit"));
  // S shows that 1 was cancelled; the other two keep the state they had.
  CHECK(house.Rows("select UPLATNA from WUCHA order by UIDENT") == QStringList{ "S", "A", "F" });

  user.In["FNahradaCZV"] = [](TForm& form) { Named(form, "bPotvrditPrevest").Click(); };
  // The dialog returns the number of the confirmed web application, and its state turns from F to
  // A.
  CHECK(ShowCourseSubstitutes("90010") == "3");
  CHECK(house.Value("select UPLATNA from WUCHA where UIDENT = 3") == "A");
}

// Applications 1 and 3 both wait as substitutes in a course with MAXPOC 1. Each clerk picks a
// different one, so no lock on the application itself would keep them apart; it is the row of the
// course that has to be locked.
TEST_CASE("web applications: two clerks give the last place of a course to one substitute") {
  TestHouse house(kWeb + "update WUCHA set UPLATNA = 'F', UCZV = 'CZVINF' where UIDENT = 1");
  ApplicantWindow window;
  PersonUser user({ "Ano" });
  const auto confirm = [&](const QString& number) {
    // The number is captured by value, because the handler stays in user.In after confirm has
    // returned.
    user.In["FNahradaCZV"] = [number](TForm& form) {
      Named<DataGrid>(form, "gNahrada").Data()->Locate({ "UIDENT" }, { number });
      Named(form, "bPotvrditPrevest").Click();
    };
    return ShowCourseSubstitutes("90010").toStdString();
  };
  // The colleague confirms 1 at the moment when the first clerk asks for the lock on the course.
  Colleague other(house, "and SKR = :SKR for update", [&] { return confirm("1"); });
  // The loser gets an empty result instead of a number, and application 3 remains F.
  CHECK(confirm("3") == "");
  CHECK(other.Answer() == "1");
  CHECK(user.Said.Take().c_str() == doctest::Contains("mezitím obsadil jiný uživatel"));
  CHECK(house.Rows("select UPLATNA from WUCHA order by UIDENT") == QStringList{ "A", "A", "F" });
}

// Four applications are put into one course and then changed step by step; after each step the
// places taken are counted anew. MAXPOC is 9, so the limit plays no part.
TEST_CASE("courses: who was refused, or does not come, leaves his place to a substitute") {
  TestHouse house(kOpenApplications + R"(
    update CZV set SKR = '2027', MAXPOC = 9;
    update PRIHLASKA set UCZV = 'CZVINF', USKR = '2027', UFAK = '90010', UVPR = '10', UPRIJAT = 'A', UZAPIS = null,
                         UZASTAVENEPRIJRIZ = null where UIDENT in (801, 802, 803, 804);
    update PRIHLASKA set UZAPIS = 'N' where UIDENT = 802;
    update PRIHLASKA set UVPR = '31', UPRIJAT = 'N' where UIDENT = 803;
    update PRIHLASKA set UVPR = '31' where UIDENT = 804)");  // admitted on appeal
  const auto taken = [] { return PlacesOfCourse("CZVINF", "2027", "90010").Taken; };
  // 801 is admitted and 804 admitted on appeal. 802 does not come (UZAPIS is N) and 803 was
  // refused, which leaves two.
  CHECK(taken() == 2);
  house.Run("update PRIHLASKA set UZAPISU = 'N' where UIDENT = 804");  // has told so on the web
  CHECK(taken() == 1);
  house.Run(R"(
    update PRIHLASKA set UZAPISU = null, UVPR = '50', UPRIJAT = 'N' where UIDENT = 804;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, KDY, DATUMODESLANI)
    values (501, 804, 'ROZH', 'N', sysdate, sysdate))");  // refused for his documents
  CHECK(taken() == 1);
  // The same 804 without the sent refusal holds his place again, although UPRIJAT is N. For this
  // state it is the delivered decision that frees the place.
  house.Run("delete from DORUCOVANI where ID = 501");
  CHECK(taken() == 2);
  house.Run("update PRIHLASKA set UVPR = '90' where UIDENT = 803");
  CHECK(taken() == 3);
  // 803 now has a result of 40 points and a code for refusal, but no date of a decision. He gives
  // up his place, so the count falls from 3 to 2.
  house.Run("update PRIHLASKA set UVPR = '30', UDROZH = null, UPORADI = null, UZK1 = 40 where UIDENT = 803");
  CHECK(taken() == 2);
  SettingsForTests().UniversityInstallation = "1";  // where who has no points awaits his result with this one
  CHECK(taken() == 2);
  // With this setting the points decide: with 40 he was not counted, without them he is, and the
  // count is 3 again.
  house.Run("update PRIHLASKA set UZK1 = null where UIDENT = 803");
  CHECK(taken() == 3);
}

// 802 holds one place throughout and 801 is edited. The warning is due when the edit turns 801
// from one who is away into one who takes a place, and the places then exceed the capacity: 2
// against 1 warns, 2 against 2 does not.
TEST_CASE("courses: who comes back after a substitute has got his place is over the capacity") {
  const struct {
    const char* Away;
    QVariantMap Typed;
    int Capacity;
    bool Told;
  } cases[] = {
    { "UZASTAVENEPRIJRIZ = 'A'", { { "UZASTAVENEPRIJRIZ", "N" } }, 1, true },
    { "UZASTAVENEPRIJRIZ = 'A'", { { "UZASTAVENEPRIJRIZ", "N" } }, 2, false },
    { "UZASTAVENEPRIJRIZ = 'A'", { { "UPOZN", "volal" } }, 1, false },
    { "UZAPIS = 'N'", { { "UZAPIS", "A" } }, 1, true },
    { "UZAPIS = 'N'", { { "UZASTAVENEPRIJRIZ", "A" }, { "UZAPIS", "" } }, 1, false },
    { "UZAPISU = 'N'", { { "UZAPIS", "A" } }, 1, true },  // has told so on the web
    { "UZAPISU = 'N'", { { "UPOZN", "volal" } }, 1, false },
    { "UZAPIS = null", { { "UZAPIS", "A" } }, 1, false },
  };
  for (const auto& [away, typed, capacity, told] : cases) {
    CAPTURE(away);
    CAPTURE(typed.keys().join(' ').toStdString());
    CAPTURE(capacity);
    TestHouse house(kOpenApplications + QString(R"(
      update CZV set SKR = '2027', MAXPOC = %1;
      update PRIHLASKA set UCZV = 'CZVINF', USKR = '2027', UFAK = '90010', UVPR = '10', UPRIJAT = 'A', UZAPIS = null,
                           UZASTAVENEPRIJRIZ = null where UIDENT in (801, 802);
      update PRIHLASKA set %2 where UIDENT = 801)")
                                            .arg(capacity)
                                            .arg(away));
    ApplicantWindow window;
    window.Edit(801, typed);
    // Called while the edit is still open, so it has to compare the typed values with the stored
    // ones.
    CheckCourseCapacity(false);
    CHECK((window.Said.Take().find("nad stanovený limit") != std::string::npos) == told);
  }

  // Applications 1 and 2 of the web are in a course for one. If 1 was cancelled, its place went to
  // 2 and taking it over makes two; if not, it has been counted all along and nothing is said.
  for (const bool deleted : { true, false }) {  // with the unpaid ones, and has paid after all
    CAPTURE(deleted);
    TestHouse house(kWeb + "update WUCHA set UCZV = 'CZVINF' where UIDENT < 3; update WUCHA set UZRUSENO = '" +
                    (deleted ? "A" : "N") + "' where UIDENT = 1");
    ApplicantWindow window;
    PersonUser user;
    user.Saves({});
    REQUIRE(NovaPrihlaska({ .WebNumber = "1" }));
    CheckCourseCapacity(false);
    CHECK((user.Said.Take().find("nad stanovený limit") != std::string::npos) == deleted);
  }
}
