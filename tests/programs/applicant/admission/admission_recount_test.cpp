/*
 * Sets up applications, limits and dispatch records with SQL, puts them through a recount, a
 * single command or a save in the applicant window, then compares the stored rows and the texts
 * shown. RecountApplications walks the window's own query, ChangeApplication posts one application
 * without the form, and Edit followed by Save goes through the form, where questions can be put.
 * The answers handed to ApplicantWindow are the replies to those questions. Said gathers the texts
 * and Take empties it, so each check sees only what came since the last Take. Columns are read
 * back joined by bars, mostly points, result and admission.
 */
#include "programs/applicant/admission/admission_recount.h"

#include "common/feature_switches.h"
#include "common/sql/sql_conditions.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/open_applications.h"

// The fixed order lets the rows be compared as a list, and 805 stays out of it. An empty column
// leaves nothing between its bars, as in "90||N".
static const QString kResults = "select UVPR, UZK, UPRIJAT from PRIHLASKA where UIDENT <= 804 order by UIDENT";

TEST_CASE("recount: the listed applications follow the new limit, except closed ones and one that fails") {
  TestHouse house(kOpenApplications + "update PRIHLASKA set UZK1 = 25, UZK2 = 20");
  ApplicantWindow window;
  REQUIRE(PracovniQuery({ "UIDENT = :ID", { { "ID", 801 } } }));
  // Only 801 has its total so far, 25 + 20 = 45, and the limit in force still refuses him with 30.
  CHECK(house.Rows(kResults) == QStringList{ "30|45|N", "90||N", "90||N", "90||N" });

  house.Run("update FDOPARAM set MINPRIJAT = 45; update PRIHLASKA set UPODKLADY = 'N' where UIDENT = 802");
  LocateApplication(805);
  CHECK(RecountApplications(window->QUchaVyber).Why == WalkEnd::Finished);
  // A total equal to the limit admits: 45 against 45 gives 10. 802 has the same result but UPRIJAT
  // stays N, because his UPODKLADY was set to N; result and admission are separate columns and
  // must be checked together.
  CHECK(house.Rows(kResults) == QStringList{ "10|45|A", "10|45|N", "90||N", "90||N" });
  CHECK(window.Said.Take() == "");
}

TEST_CASE("results follow the limits that a colleague has just changed, also by commands that do something else") {
  TestHouse house(kOpenApplications +
                  "update PRIHLASKA set UZK1 = 30, UZK2 = 30, UZK = 60, UVPR = '10', UPRIJAT = 'A'");
  ApplicantWindow window;
  LocateApplication(802);
  // The limit changes behind the back of the open window, so a value read when the window was
  // opened would give the wrong result below.
  house.Run("update FDOPARAM set MINPRIJAT = 90 where FID = 1");
  ChangeApplication(802, [](Dataset& application) { application["USTCISLO"].Set("7"); });
  // Only 802, the application being posted, falls to 30, since 60 is below 90. The others keep 10
  // until something posts or recounts them.
  CHECK(house.Rows(kResults) == QStringList{ "10|60|A", "30|60|N", "10|60|A", "10|60|A" });
}

// 801 has a dispatched decision, 802 one that the rector has annulled, and 805 is of the year before.
static const QString kDecided = kOpenApplications + R"(
  update PARAMS set PAUCHSKR = '2027';
  update PRIHLASKA set UFID = 1, UZK1 = 30, UZK2 = 30, UZK = 60, UVPR = '10', UPRIJAT = 'A', UVZDELANI = 'A', UPODKLADY = 'A';
  update PRIHLASKA set UVPRPREZKUM = 'Z', UREF = null where UIDENT = 802;
  update PRIHLASKA set USKR = '2026' where UIDENT = 805;
  insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (801, 'ROZH', 'N', sysdate);
  insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (802, 'ROZH', 'N', sysdate);
  update FDOPARAM set MINPRIJAT = 90 where FID = 1)";

TEST_CASE("a decision that has left the house and last year's results stand, and who should have another is named") {
  TestHouse house(kDecided);
  ApplicantWindow window;
  const QString results =
      "select UIDENT, UZK, UVPR, UVPRPREPOCITAT from PRIHLASKA where UIDENT in (801, 802, 805) order by 1";
  RecountApplications(window->QUchaVyber);
  // The event queue is run before Said is read, so that a report delivered through it is counted
  // in the check that follows.
  ProcessMessages();
  CHECK(house.Rows(results) == QStringList{ "801|60|10|N", "802|60|10|N", "805|60|10|N" });
  const std::string named = window.Said.Take();
  CHECK_MESSAGE(named.find("Černá Eva (801): zůstává 10, podle bodů by byl 30") != std::string::npos, named);
  CHECK(named.find("(805)") == std::string::npos);

  // Only the limits differ: nobody is told at every other command.
  ChangeApplication(801, [](Dataset& application) { application["USTCISLO"].Set("7"); });
  ProcessMessages();
  CHECK(window.Said.Take() == "");
  // Points are really altered now, unlike the telephone number above, so both applications have to
  // be named, including last year's, which the recount passed over in silence.
  for (const int corrected : { 801, 805 })
    ChangeApplication(corrected, [](Dataset& application) { application["UZK1"].Set(5); });
  ProcessMessages();
  // 801 takes the new total, 5 + 30 = 35, but keeps his result, and UVPRPREPOCITAT turns to A to
  // mark the difference. 805 does not even take the points: his total stays 60.
  CHECK(house.Rows(results) == QStringList{ "801|35|10|A", "802|60|10|N", "805|60|10|N" });
  const std::string corrected = window.Said.Take();
  CHECK_MESSAGE((corrected.find("(801)") != std::string::npos && corrected.find("(805)") != std::string::npos),
                corrected);
}

TEST_CASE("a save asks before it changes the result of a dispatched decision") {
  // The first element spells out std::pair so that the type of the list can be deduced; the bare
  // braces after it are converted to that type. Each pass builds its own house, so one answer
  // can't influence the other.
  for (const auto& [answer, stored] : { std::pair("Ne", "35|10|A|N"), { "Ano", "35|20|N|N" } }) {
    TestHouse house(kDecided);
    ApplicantWindow window({ answer });
    window.Edit(801, { { "UZK1", 5 } });
    Save(window);
    const std::string said = window.Said.Take();
    CHECK_MESSAGE(said.find("rozhodnutí děkana už bylo odesláno") != std::string::npos, said);
    // UVPRPREPOCITAT ends as N after either answer, whereas the same correction by a command
    // leaves A: here somebody has been asked, so nothing remains to be settled.
    CHECK(house.Rows("select UZK, UVPR, UPRIJAT, UVPRPREPOCITAT from PRIHLASKA where UIDENT = 801") ==
          QStringList{ stored });
  }
}

TEST_CASE("who was admitted by his place and fails after a correction is named, and the save asks") {
  const QString stored = "select UZK, UVPR, UPRIJAT, UVPRPREPOCITAT from PRIHLASKA where UIDENT = 801";
  for (const auto& [answer, settled] : { std::pair("Ne", "15|10|A|N"), { "Ano", "15|20|N|N" } }) {
    TestHouse house(kOpenApplications + R"(
      update FDOPARAM set MINPRIJAT = null where FID = 1;
      update PRIHLASKA set UZK1 = 30, UZK2 = 10, UZK = 40, UVPR = '10', UPRIJAT = 'A' where UIDENT = 801)");
    ApplicantWindow window({ answer });
    RecountApplications(window->QUchaVyber);
    ProcessMessages();
    // With MINPRIJAT null there is no limit on the total to contradict his admission, so the
    // recount has nothing to report.
    CHECK(window.Said.Take() == "");
    // A minimum for the first part alone now fails him: his UZK1 is 30, below 35, so by points he
    // would be 20 although the total hasn't moved.
    house.Run("update FDOPARAM set MINB1 = 35 where FID = 1");
    RecountApplications(window->QUchaVyber);
    ProcessMessages();
    CHECK(window.Said.Take().c_str() == doctest::Contains("(801): zůstává 10, podle bodů by byl 20"));
    // The minimum goes back below his 30 points first, so that the next message can come only from
    // the correction: 5 is below 10.
    house.Run("update FDOPARAM set MINB1 = 10 where FID = 1");
    ChangeApplication(801, [](Dataset& application) { application["UZK1"].Set(5); });
    ProcessMessages();
    CHECK(window.Said.Take().c_str() == doctest::Contains("zůstává 10, podle bodů by byl 20"));
    CHECK(house.Rows(stored) == QStringList{ "15|10|A|A" });  // no decision is made of it
    // Nothing is edited, yet the save has to ask, because the command above left the result at
    // odds with the points. Either answer then returns UVPRPREPOCITAT to N.
    window.Edit(801);
    Save(window);
    CHECK(window.Said.Take().c_str() == doctest::Contains("uchazeč byl přijat podle pořadí"));
    CHECK(house.Rows(stored) == QStringList{ settled });
  }
}

TEST_CASE("who was admitted by his place stays so with fewer points, and the office is told") {
  // The decode gives FID 1 no limit and every other FID a limit of 50, so the two applicants
  // differ only in how they came to be admitted.
  TestHouse house(kOpenApplications + R"(
    update FDOPARAM set MINPRIJAT = decode(FID, 1, null, 50);
    update PRIHLASKA set UZK1 = 40, UZK2 = 30, UZK = 70, UVPR = '10', UPRIJAT = 'A' where UIDENT in (801, 802);
    update PRIHLASKA set UFID = 2, UDRUH = 'N', UOBOR = 'NINF' where UIDENT = 802)");  // admitted by a limit
  ApplicantWindow window;
  // Both drop from 70 to 60. For 802 that still meets his limit of 50, so only 801, whose place
  // depended on his points, is named.
  for (const int key : { 801, 802 }) ChangeApplication(key, [](Dataset& application) { application["UZK1"].Set(30); });
  ProcessMessages();
  const std::string named = window.Said.Take();
  CHECK_MESSAGE((named.find("(801): zůstává 10 (uchazeč byl přijat podle pořadí)") != std::string::npos &&
                 named.find("(802)") == std::string::npos),
                named);
  // 25 + 30 = 55, fewer than the 60 stored before.
  window.Edit(801, { { "UZK1", 25 } });
  Save(window);
  CHECK(window.Said.Take().c_str() == doctest::Contains("má teď méně bodů"));
  // 35 + 30 = 65 is still below the original 70 but more than before this save, so nothing is
  // said: the comparison is with the last points, not with those he was admitted on.
  window.Edit(801, { { "UZK1", 35 } });
  Save(window);
  CHECK(window.Said.Take() == "");
  CHECK(house.Rows("select UZK, UVPR from PRIHLASKA where UIDENT in (801, 802) order by UIDENT").join(' ') ==
        "65|10 60|10");
}

TEST_CASE(
    "who was refused by his place and reaches somebody admitted by a correction is named when his refusal has left") {
  TestHouse house(kOpenApplications + R"(
    update FDOPARAM set MINPRIJAT = null, PRIJUCHPORADI = 'T' where FID = 1;
    update PRIHLASKA set UFID = 1, UZK1 = 25, UZK2 = 30, UZK = 55, UVPR = '30', UPRIJAT = 'N';
    update PRIHLASKA set UZK1 = 40, UZK = 70, UVPR = '10', UPRIJAT = 'A' where UIDENT = 804;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, STORNO, DATUMODESLANI)
      select UIDENT, 'ROZH', 'N', 'N', sysdate from PRIHLASKA where UIDENT in (801, 802))");  // 803 awaits his decision
  ApplicantWindow window;
  const auto correct = [](int application, int points) {
    ChangeApplication(application, [points](Dataset& row) { row["UZK1"].Set(points); });
  };
  // The lowest admitted total is 70, held by 804. With 30 points in the second part, 39 makes 69
  // and just misses it, while 40 makes 70 and draws level, which is enough.
  correct(801, 39);
  correct(802, 40);
  correct(803, 40);
  ProcessMessages();
  const std::string named = window.Said.Take();
  // 803 has the same 70 points as 802 but no dispatched refusal, so he isn't named.
  CHECK_MESSAGE((named.find("(802): zůstává 30 (má teď aspoň tolik bodů") != std::string::npos &&
                 named.find("(801)") == std::string::npos && named.find("(803)") == std::string::npos),
                named);
  window.Edit(801, { { "UZK1", 45 } });
  Save(window);
  CHECK(window.Said.Take().c_str() == doctest::Contains("aspoň tolik bodů jako někdo z přijatých"));
  // 42 + 30 = 72 still reaches 70, but it is less than the 75 of the save before, so this
  // correction brings him nothing new.
  window.Edit(801, { { "UZK1", 42 } });
  Save(window);
  CHECK(window.Said.Take() == "");
}

TEST_CASE("who was admitted in the supplementary procedure is not admitted by his points, too") {
  const QString stored = "select UZK, UVPR, UPRIJAT from PRIHLASKA where UIDENT = 801";
  for (const char* answer : { "Ne", "Ano" }) {
    CAPTURE(answer);
    TestHouse house(kOpenApplications + R"(
      update PRIHLASKA set UZK1 = 5, UZK2 = 5, UZK = 10, UVPR = '30', UVPRDOPLNOVACI = 'A', UDOPLNOVACI = 'A', UPRIJAT = 'A',
                           UDVPRDOPLNOVACI = date '2026-12-01', UVZDELANI = 'A', UPODKLADY = 'A' where UIDENT = 801)");
    ApplicantWindow window({ answer });
    ChangeApplication(801, [](Dataset& application) { application["UZK1"].Set(30); });
    // The total follows the correction, 30 + 5 = 35, while the refusal of the first round and the
    // admission from the supplementary one both stand.
    CHECK(house.Rows(stored) == QStringList{ "35|30|A" });
    window.Edit(801, { { "UZK2", 30 } });
    Save(window);
    // The QString makes this a comparison of text; two plain const char pointers would compare
    // addresses.
    const bool insists = answer == QString("Ano");
    const std::string said = window.Said.Take();
    CHECK_MESSAGE(said.find("přijat v doplňovacím řízení") != std::string::npos, said);
    CHECK((said.find("nemůže být nastaveno doplňovací řízení") != std::string::npos) == insists);
    // Insisting makes the save fail as a whole, so even the new points are missing and 35 remains.
    // Declining stores 30 + 30 = 60 and leaves the result alone.
    CHECK(house.Rows(stored) == QStringList{ insists ? "35|30|A" : "60|30|A" });
    // A refused save leaves the form in editing, which has to be closed before the next command
    // posts the same application.
    if (window->Editing()) EndApplicationEdit([] {});

    house.Run("update PRIHLASKA set UVPR = '90' where UIDENT = 801");  // there was no first decision at all
    ChangeApplication(801, [](Dataset& application) { application["UVPR"].Set("10"); });
    // Only the end of the row is compared, because the total is 35 or 60 depending on the answer
    // above.
    CHECK(house.Rows(stored)[0].endsWith("|90|A"));
  }
}

TEST_CASE("a typed result replaces that of a dispatched decision only after a question, and by no third one") {
  // A typed 20 is stored in neither case: Ne keeps the dispatched 30, and Ano gives 10 with
  // admission. A typed 71 is kept once the question is answered with Ano.
  for (const auto& [answer, typed, stored] : { std::tuple("Ne", "20", "30|N"),
                                               { "Ano", "20", "10|A" },
                                               { "Ne", "71", "30|N" },
                                               { "Ano", "71", "71|A" },
                                               { "Ne", "90", "30|N" } }) {
    CAPTURE(typed);
    TestHouse house(kOpenApplications + R"(
      update PRIHLASKA set UZK1 = 30, UZK2 = 30, UZK = 60, UVPR = '30', UPRIJAT = 'N' where UIDENT = 801;
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (801, 'ROZH', 'N', sysdate))");
    ApplicantWindow window({ answer });
    window.Edit(801, { { "UVPR", typed } });
    Save(window);
    CHECK(house.Rows("select UVPR, UPRIJAT from PRIHLASKA where UIDENT = 801") == QStringList{ stored });
  }
}

TEST_CASE("beside an appeal only its result admits, also after the rector has annulled the decision") {
  for (const QString review : { "X", "N", "Z", "M" }) {
    CAPTURE(review);
    // One call of arg fills every %1, so the review result and the condition for its date always
    // agree: X has no date, the others have one.
    TestHouse house(kOpenApplications + QString(R"(
      delete from UPREZKUM;
      update PRIHLASKA set UZK1 = 30, UZK2 = 30, UZK = 60, UVPR = '30', UDROZH = date '2026-12-01', UCJ = 'UZ/1',
                           UREF = 'REFP', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05', UVPRPREZKUM = '%1',
                           UDVPRPREZKUM = case '%1' when 'X' then null else date '2026-12-18' end where UIDENT = 801)")
                                            .arg(review));
    ApplicantWindow window({ "Ano" });
    const auto stored = [&] { return house.Rows("select UZK, UVPR, UPRIJAT from PRIHLASKA where UIDENT = 801"); };
    RecountApplications(window->QUchaVyber);  // the limit is below his points now
    ProcessMessages();
    CHECK(stored() == QStringList{ "60|30|N" });
    window.Said.Take();
    // A save that touches only the note must stay silent, though points and result already
    // disagree; the message is due when the points change.
    window.Edit(801, { { "UPOZN", "x" } });
    Save(window);
    CHECK(window.Said.Take() == "");
    window.Edit(801, { { "UZK1", 35 } });
    Save(window);
    const std::string said = window.Said.Take();
    CHECK_MESSAGE(said.find("lze přijmout jen položkou") != std::string::npos, said);
    // The window answers Ano to whatever it is asked, and the refusal stands all the same; only
    // the total moves, 35 + 30 = 65.
    CHECK(stored() == QStringList{ "65|30|N" });
  }
}

TEST_CASE("recount: who is no longer admitted leaves his place at the matriculation to another one, and is named") {
  // The stored total of 60 is wrong for 801, whose parts make 30 + 10 = 40. He loses his admission
  // only if the recount adds the parts up again; 802 really has 60 and keeps it.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UZK1 = 30, UZK2 = 10, UZK = 60, UVPR = '10', UPRIJAT = 'A';
    update PRIHLASKA set UZK2 = 30 where UIDENT = 802;
    delete from IMAT2USA; delete from PROMOCE_TERMIN;
    insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA, TOD, TTYP) values (901, 'O', 'AULA', date '2027-09-20', 'I');
    insert into IMAT2USA (UIDENT, SKR, IDIMAT) values (801, '2027', 901);
    insert into IMAT2USA (UIDENT, SKR, IDIMAT) values (802, '2027', 901))");
  ApplicantWindow window;
  FeatureFlags.prepend("17660-0=A");
  RecountApplications(window->QUchaVyber);
  ProcessMessages();
  // Giving up the place turns the sign of IDIMAT instead of deleting the row, so the term he had
  // can still be read from it.
  CHECK(house.Rows("select UIDENT, IDIMAT from IMAT2USA order by UIDENT").join(' ') == "801|-901 802|901");
  const std::string said = window.Said.Take();
  CHECK_MESSAGE(said.find("Černá Eva (801)") != std::string::npos, said);
  CHECK(said.find("(802)") == std::string::npos);
}

TEST_CASE("the result and the matriculation of somebody who studies already stand, whatever his application is told") {
  // 801 and 802 have equal points and results and differ in USIDENT, which only 801 has. The
  // number 901 serves both as his SIDENT and as the term; the rows compared below show the term.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UFID = 1, UZK1 = 30, UZK2 = 30, UZK = 60, UVPR = '10', UPRIJAT = 'A' where UIDENT in (801, 802);
    update PRIHLASKA set USIDENT = 901, USPIS = 'P' where UIDENT = 801;
    update FDOPARAM set MINPRIJAT = 90 where FID = 1;
    delete from IMAT2USA; delete from PROMOCE_TERMIN;
    insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA, TOD, TTYP) values (901, 'O', 'AULA', date '2027-09-20', 'I');
    insert into IMAT2USA (UIDENT, SKR, IDIMAT, SIDENT) values (801, '2027', 901, 901);
    insert into IMAT2USA (UIDENT, SKR, IDIMAT) values (802, '2027', 901))");
  ApplicantWindow window({ "Ne" });
  FeatureFlags.prepend("17660-0=A");
  const auto stored = [&] {
    return house.Rows(R"(
      select p.UIDENT, UZK, UVPR, UPRIJAT, IDIMAT from PRIHLASKA p join IMAT2USA i on i.UIDENT = p.UIDENT order by 1)");
  };
  RecountApplications(window->QUchaVyber);
  ProcessMessages();
  // 60 is below the new limit of 90, so 802 loses result, admission and place, while 801 keeps all
  // three.
  CHECK(stored() == QStringList{ "801|60|10|A|901", "802|60|30|N|-901" });
  window.Said.Take();

  ChangeApplication(801, [](Dataset& application) { application["UZK1"].Set(5); });
  ProcessMessages();
  const std::string named = window.Said.Take();
  CHECK_MESSAGE(named.find("převeden do studia") != std::string::npos, named);
  // UVZDELANI is changed together with the points to show that admission may fall to N for a
  // missing document while the result and the matriculation remain.
  window.Edit(801, { { "UVZDELANI", "N" }, { "UZK1", 6 } });
  Save(window);
  const std::string asked = window.Said.Take();
  CHECK_MESSAGE(asked.find("převeden do studia") != std::string::npos, asked);
  CHECK(stored().first() == "801|36|10|N|901");  // his documents are missing, which his admission outlasts
  window.Edit(801, { { "UVPR", "20" } });        // which his points say, too
  Save(window);
  CHECK(stored().first() == "801|36|10|N|901");
}

TEST_CASE("post: points for school, the installation's reference number and the rectorate's record of an appeal") {
  TestHouse house(kOpenApplications + R"(
    update PARAMS set PAUCHZK8 = '1';
    update PRIHLASKA set UPRS1 = 95, UPRS2 = 120, UPRS3 = 130, UOBOR = 'B10', UPREZKUMPREDAN = 'A' where UIDENT = 801;
    update PRIHLASKA set UCJ = 'PA-0001-0041/SO-2027' where UIDENT = 803)");
  ApplicantWindow window;
  ChangeApplication(801);
  // 125 is the mean of 120 and 130; all three values together would give 115, so the 95 is left
  // out.
  CHECK(house.Value("select UZK8 from PRIHLASKA where UIDENT = 801") == "125");
  window.Edit(801);
  CHECK((window->EditUZk[8].ReadOnly() && !window->EditUZk[7].ReadOnly()));  // nobody types what is computed
  EndApplicationEdit([] {});
  SettingsForTests().InstallationD = InstallationCode;
  ChangeApplication(801);
  // The number continues from the one 803 holds, 0041, and keeps its prefix and its ending.
  CHECK(house.Value("select UCJ from PRIHLASKA where UIDENT = 801") == "PA-0001-0042/SO-2027");
  // The application has been posted twice by now, and there is still a single record of the
  // appeal.
  CHECK(house.Rows("select UPSKR, UPNEPLATNY from UPREZKUM where UPUIDENT = 801") == QStringList{ "2027|N" });
}

TEST_CASE("post: an admitted applicant owes one deposit, which is cancelled with his admission") {
  TestHouse house(
      kOpenApplications + "delete from FISMEZI; delete from FISPRIJ;" +
      "update PRIHLASKA set UOBOR = 'AVSEOB' where UIDENT = 801; delete from POPCENY where TYP = 'UDEPOZIT';" +
      "update OSOBA set OIDOS = '10000801'");
  // The answers are used in turn, so the order of the first two calls of deposits matters: the
  // first declines the amount, the second accepts it.
  ApplicantWindow window({ "Ne", "Ano" });
  SettingsForTests().FacultyCodeE = "90010";
  // Each call posts a result and reads back every deposit of 801, so a second one would show up in
  // the joined text.
  const auto deposits = [&](const QString& result) {
    ChangeApplication(801, [=](Dataset& application) { application["UVPR"].Set(result); });
    return house.Rows("select CASTKA, STAV from POPLATKY where PIDENT = 801 and TYP = 'UDEPOZIT'").join(' ');
  };
  CHECK(deposits("71") == "");  // the default amount is declined
  CHECK(deposits("71") == "60000|S");
  CHECK(house.Value("select VARS from POPLATKY where TYP = 'UDEPOZIT'") == "10000801");
  // The price for the new field is added only after the deposit exists, so that the two amounts
  // differ, 60000 against 70000.
  house.Run(R"(
    insert into POPCENY (ID, FAK, SKROK, TYP, DRUH, FST, STUPR, OBOR, USTAV, JAZYK, CID, CENA, MENA)
      values (9900, '90010', (select USKR from PRIHLASKA where UIDENT = 801), 'UDEPOZIT', '-', '-', '-', 'AZUBNI18', '-', '-', '-', 70000, 'CZK'))");
  window.Said.Take();
  ChangeApplication(801, [](Dataset& application) { application["UOBOR"].Set("AZUBNI18"); });
  CHECK(window.Said.Take() ==
        "Depozit je 60000, pro opravený obor má podle ceníku být 70000.\nZkontrolujte ho v detailu poplatku.");
  // A different admitting result neither adds a deposit nor applies the new price; correcting the
  // amount is left to the user.
  CHECK(deposits("79") == "60000|S");
  // Pairs a payment with the deposit, whose ID has to be looked up because the post created it.
  // Cancelling must then undo the pairing as well as change the state.
  house.Run(R"(
    insert into FISPRIJ (ID, FAKULTA, CASTKA) values (1, '90010', 60000);
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO)
      select 1, '90010', ID, sysdate, 60000 from POPLATKY where PIDENT = 801 and TYP = 'UDEPOZIT')");
  CHECK(deposits("90") == "60000|O");
  CHECK(house.Rows("select ID_DLUH from FISMEZI").isEmpty());
}
