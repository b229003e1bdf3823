/*
 * Transfers admitted applicants into studies through the dialog FUchStud and compares what the
 * database and the user get with what is expected. Each case builds a TestHouse from kAdmitted and
 * its own SQL, then a RunningWindow whose list holds the answers to questions, and then lets
 * RunTransfer fill in the dialog and start it. Results are read back with house.Rows and
 * house.Value, the texts shown to the user with window.Said.Take(). The house comes before the
 * window because the window works on its data. The last case goes through another dialog,
 * FDuplUSt, which marks people who have both a study and an application.
 */
#include "programs/student/changes/applicant_transfer_dialog.h"

#include <QFile>
#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <QUrl>

#include "failing_statement.h"
#include "platform/desktop/open_file.h"
#include "programs/student/running_window.h"
#include "shell/organisation_settings.h"
#include "statement_tap.h"
#include "window_hand.h"

// Černá (801) studies already and has two applications for one programme. Nový (802) is new. The others are not
// admitted, of another faculty, or have refused; 807 was admitted a year ago and never came, and 808 has died.
static const QString kAdmitted = kStudies + R"(;
  delete from PRIHLASKA;
  update PARAMS set PAUCHNZK1 = 'Matematika', PAUCHJAKZK = 0;
  update OSOBA set OMAIL = 'eva@stara.test', OVZDPR = 'K' where OIDENT = 911;
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, OMAIL) values (913, 'Nový', 'Jan', '203', 'jan@stara.test');
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, OZEMREL) values (914, 'Zemřelý', 'Jan', '203', 'A');
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UDRUH, UFST, UOBOR, USTUPR, UNOBOR1, UVYJAZYK, USKR, UPRIJAT, UZAPIS,
                         USPIS, UMAIL, UZK1, UDSTAV, UUREZ1)
  select U, O, F, 'B', 'D', decode(F, '90010', 'BINF', 'BHIS'), 'B9001', '9001R001', 'CZE', '2027', P, Z, 'O',
         'nova@posta.test', 55, decode(U, 802, date '2027-09-07'), decode(U, 802, 'NENI')
    from (select 801 U, 911 O, '90010' F, 'A' P, null Z from DUAL union all select 802, 913, '90010', 'A', 'B' from DUAL
          union all select 803, 911, '90010', 'A', null from DUAL union all select 804, 912, '90010', 'N', null from DUAL
          union all select 805, 912, '90020', 'A', null from DUAL union all select 806, 912, '90010', 'A', 'N' from DUAL
          union all select 807, 912, '90010', 'A', null from DUAL union all select 808, 914, '90010', 'A', null from DUAL);
  update PRIHLASKA set USKR = '2026' where UIDENT = 807)";

// Being a static of the function, the folder is made at the first call and lives until the process
// ends. All transfers share it, and notes written there can still be read after RunTransfer has
// returned, as the first case does.
static const QTemporaryDir& NotesFolder() {
  static const QTemporaryDir folder;
  return folder;
}

// A RunningWindow must be alive, since the menu item is clicked through FStudent. The values
// filled in here are defaults: choose runs after them and before BPracuj, so a case can overrule
// them, or start something that should begin just before the transfer, as the case with the
// failing statement does.
static void RunTransfer(const std::function<void(TForm&)>& choose = {}) {
  const QScopedValueRollback documents(DocumentsDir, QString(NotesFolder().path() + "/"));
  // The hook reports success without starting a desktop program for the notes. It is emptied again
  // below, so that it does not outlast this call.
  OpenOnDesktop = [](const QUrl&) { return true; };
  const InWindow dialog("FUchStud", [&](TForm& form) {
    Fill(form, "ESDStav", "6.9.2027");
    // Unticked by default, because 802 has the value NENI in UUREZ1, and with the box ticked the
    // transfer stops at that value, as the first case shows.
    Named<TCheckBox>(form, "chbRezerva1").SetChecked(false);
    if (choose) choose(form);
    Click(form, "BPracuj");
  });
  FStudent->MUcha.Click();
  // Without this, a dialog that did not open would look like a transfer that rightly changed
  // nothing.
  CHECK(dialog.Shown == 1);
  OpenOnDesktop = {};
}

// The join over USIDENT leaves out applicants without a study. The inner select must give at most
// one value, so a second HIST row of type A for the same study would make the whole query fail
// instead of passing unseen.
static const QString kNewStudies = R"(
  select UIDENT, USPIS, SSTAV, to_char(SDSTUPR, 'DD.MM.'), to_char(SDZAPIS, 'DD.MM.'), SVZDPREDCH, OMAIL,
         (select HPOZN from HIST where HIDENT = SIDENT and HTYP = 'A')
    from PRIHLASKA, STUDIUM, OSOBA where USIDENT = SIDENT and OIDENT = SOIDENT order by UIDENT)";

TEST_CASE("transfer of applicants: the admitted become students once, and the notes say what was changed") {
  TestHouse house(kAdmitted + R"(;
    update PARAMS set PAAKTSKR = 2027, PAUCHSKR = 2028; -- whose first applicant is there, but no calendar
    update PRIHLASKA set UVPR = decode(UPRIJAT, 'A', '10', '90'), USKR = decode(UIDENT, 804, '2028', USKR);
    delete from HAR where SKR >= '2028')");
  RunningWindow window({ "Ano" });
  // The ticked box makes the transfer look at UUREZ1, where 802 has NENI, a value that the list
  // SREZ1 lacks. The next call leaves the box unticked again through the default of RunTransfer.
  RunTransfer([](TForm& form) { Named<TCheckBox>(form, "chbRezerva1").SetChecked(true); });
  CHECK(window.Said.Take() == "Nelze přenést Rezervu 1. Doplňte nejprve chybějící hodnoty NENI do číselníku SREZ1");

  RunTransfer();
  // 801 and 803 have no UZAPIS, so they get the state X and no day of enrolment; 802 has B there
  // and gets S, with his own UDSTAV of 7 September for both days. 801 keeps the day typed in the
  // dialog, while 803, the second application of the same person, is moved to 3 September. The
  // other five are missing: 804 is refused, 805 belongs to another faculty, 806 has N in UZAPIS,
  // 807 is of 2026 and 808 is dead.
  CHECK(house.Rows(kNewStudies) == QStringList{ "801|P|X|06.09.||K|eva@stara.test|Zk.: Matematika:55",
                                                "802|P|S|07.09.|07.09.|K|nova@posta.test|Zk.: Matematika:55",
                                                "803|P|X|03.09.||K|eva@stara.test|Zk.: Matematika:55" });
  // Two studies come from kStudies and three are new. The count is taken from the list in the
  // window, so it also shows that the list was read again after the transfer.
  CHECK(window->QStudVyber.Count() == 5);
  QFile notes(NotesFolder().filePath("CHYBY_prevod.z.uchazece.txt"));
  // The notes have to name the change of day that the user did not type, here that of 803. REQUIRE
  // ends the case if there is no file, since reading it would then say nothing.
  REQUIRE(notes.open(QFile::ReadOnly));
  CHECK(notes.readAll().contains("z 06.09.2027 na 03.09.2027"));

  house.Run("update PRIHLASKA set UVPR = '40' where UIDENT = 804");  // admitted early, which hinders no latecomers
  RunTransfer();
  // The admitted of 2027 have their studies by now, so the search turns to 2028, where 804 has
  // just been admitted. The calendar rows in HAR from 2028 on were deleted above, hence the
  // complaint about the missing event.
  CHECK(window.Said.Take().find("Chybí událost AKADSEM pro rok 2028") != std::string::npos);
  // The type of the list is deduced from its first element, which is why that one is spelled out
  // as std::pair and the second can be plain braces. Kind 7 gets past the missing calendar of 2028
  // and finds nobody; kind 0 in 2027 finds nobody because the admitted are linked to their studies
  // already.
  for (const auto& [kind, year] : { std::pair(7, "2028"), { 0, "2027" } }) {  // rigorous procedures begin at once
    const auto search = [&] {
      RunTransfer([&](TForm& form) {
        Named<TRadioGroup>(form, "rgJakyDruh").SetItemIndex(kind);
        Fill(form, "eRok", year);
      });
    };
    CHECK(ErrorsShown(search) == "Uchazeči pro převod nenalezeni");
  }
  // Still the two old and three new studies: the repeated transfers have added none.
  CHECK(house.Value("select count(*) from STUDIUM") == "5");
}

TEST_CASE("transfer of applicants: no study is made before the user has seen how many there will be") {
  TestHouse house(kAdmitted);
  // No answers are given, so the question before the transfer is not confirmed. The same house can
  // therefore be asked again and again below, with only the text of the question changing.
  RunningWindow window;
  RunTransfer();
  const std::string said = window.Said.Take();
  CHECK_MESSAGE(said.find("založí studium: 3") != std::string::npos, said);
  CHECK_MESSAGE(said.find("datum stud. stavu 06.09.2027") != std::string::npos, said);  // or that of the last transfer
  // The question announced three studies, yet just the two from kStudies exist.
  CHECK(house.Value("select count(*) from STUDIUM") == "2");
  // Lines about deleted studies and missing interest are left out of the question as long as they
  // would count nobody. Both appear further down, once there is somebody to count.
  CHECK(said.find("bylo smazáno") == std::string::npos);
  CHECK(said.find("zájem o zápis") == std::string::npos);
  house.Run("update PRIHLASKA set UZAPISU = 'N'");  // 802 has enrolled all the same
  RunTransfer();
  // All three get N in UZAPISU, but 802 has B in UZAPIS and is not counted, which leaves 801 and
  // 803.
  CHECK(window.Said.Take().find("nemají zájem o zápis: 2") != std::string::npos);
  // The link is set to an existing study and then emptied again. Null alone would change nothing,
  // as 801 had no link before; it is the link that was there and is gone which the question
  // reports.
  for (const char* study : { "901", "null" })  // he did not come
    house.Run(QString("update PRIHLASKA set USIDENT = %1 where UIDENT = 801").arg(study));
  RunTransfer();
  CHECK(window.Said.Take().find("studium bylo smazáno: 1") != std::string::npos);

  // What the office has given by hand stands; 55 points admit nobody any more.
  const auto outdated = [&](const QString& result) {
    house.Run("update FDOPARAM set MINPRIJAT = 60; update PRIHLASKA set UFID = 1, UVPR = '" + result + "'");
    RunTransfer();
    return QString::fromStdString(window.Said.Take()).section("přepočítat výsledek nebo podklady: ", 1).left(1);
  };
  // The result 40 is left alone although the points no longer suffice. The result 10 is to be
  // computed again for 801, 802 and 803, hence 3.
  CHECK(outdated("40") == "");
  CHECK(outdated("10") == "3");
}

TEST_CASE(
    "transfer of applicants: who has no field to study in is named, and points keep the names of their examination") {
  // 801 and 802 apply for BSPEC, whose FDOPARAM row sets UPLATI but not SPLATI. 802 also has BINF
  // in UOBORZAPIS and can study there, so 801 alone remains without a field. 804 is linked to
  // study 902, which has the kind 7, and is counted separately.
  TestHouse house(kAdmitted + R"(;
    insert into OBOR (KOD, NAZEV, FAKULTA, STUPR, NOBOR1) select 'BSPEC', NAZEV, FAKULTA, STUPR, NOBOR1 from OBOR where KOD = 'BINF';
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UPLATI, UZK1NAZ, UCHAZKOUS) values (99, '90010', 'B', 'D', 'BSPEC', 'T', 'Dějepis', 'DEJ*');
    update PARAMS set PAUCHJAKZK = 2;
    update PRIHLASKA set UOBOR = 'BSPEC', UFID = 99 where UIDENT in (801, 802);
    update PRIHLASKA set UOBORZAPIS = 'BINF' where UIDENT = 802;
    update PRIHLASKA set UVPRDOPLNOVACI = 'A', UZASTAVENEPRIJRIZ = 'A' where UIDENT = 803;
    update STUDIUM set SDRUH = '7' where SIDENT = 902;
    update PRIHLASKA set UPRIJAT = 'A', USIDENT = 902 where UIDENT = 804)");
  RunningWindow window({ "Ano" });
  RunTransfer();
  const std::string said = window.Said.Take();
  // The name and number must follow the count directly, on the next line. Contains is used with
  // said.c_str() so that a failure prints the whole text.
  CHECK(said.c_str() == doctest::Contains("neplatí pro studenty: 1\nČerná Eva (801)"));
  CHECK(said.c_str() == doctest::Contains("už studují podle §60: 1\n"));
  // With PAUCHJAKZK at 2 the points are labelled DEJ, from the UCHAZKOUS value DEJ* of the
  // application's own parameters, and not with Dějepis from UZK1NAZ or Matematika from PARAMS. 801
  // is absent because it had no field to go to.
  CHECK(house.Rows("select UIDENT, HPOZN from PRIHLASKA join HIST on HIDENT = USIDENT and HTYP = 'A'").join(' ') ==
        "802|Zk.: DEJ:55");  // 803 has withdrawn
}

TEST_CASE(
    "transfer of applicants: documents are awaited of who may still bring them, not of who was refused for them") {
  // The installation is changed in each round below; the former settings come back when the case
  // ends, also after a failed REQUIRE.
  const QScopedValueRollback settings(SettingsForTests());
  // At the other schools neither letter is marked as positive or sent; from the deadline on they refuse.
  for (const auto& [university, letters] : { std::pair("90000", "decode(UIDENT, 802, 'N', 'A'), sysdate, sysdate"),
                                             { "1", "'N', decode(UIDENT, 802, sysdate, sysdate - 90), null" } }) {
    SettingsForTests().UniversityInstallation = university;
    TestHouse house(kAdmitted + QString(R"(;
      update PARAMS set PAUCHDPODKLADY = trunc(sysdate) - 9, PAUCHSKR = null;
      update PRIHLASKA set UPRIJAT = 'N', UVPR = '10' where UIDENT in (801, 802);
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, KDY, DATUMODESLANI)
      select UIDENT, 'ROZH', %1 from PRIHLASKA where UIDENT in (801, 802))")
                                    .arg(letters));
    RunningWindow window({ "Ano" });
    RunTransfer([](TForm& form) { Named<TCheckBox>(form, "chbBezVzdelani").SetChecked(true); });
    // 803 is admitted in the ordinary way. 801 is taken although UPRIJAT is N, because the
    // documents may still come; 802 was refused for them and must be missing in both rounds.
    CHECK(house.Rows("select UIDENT from PRIHLASKA where USIDENT is not null order by UIDENT") ==
          QStringList{ "801", "803" });
  }
}

TEST_CASE("transfer of applicants: a failure leaves nothing of its application and stops no other") {
  // Without 803 just 801 and 802 can be transferred. If one of them fails, the number of links
  // must then be exactly 1, which is checked below.
  TestHouse house(kAdmitted + "; delete from PRIHLASKA where UIDENT = 803");
  RunningWindow window({ "Ano" });
  int leftOut = 0;
  // Round n lets the nth statement fail. The loop ends with the first round in which so many
  // statements are not reached, that is, after an undisturbed transfer.
  for (int n = 1;; ++n) {
    // Every round starts from the same state. The address of 913 has to be put back as well,
    // because a transfer overwrites it with the one from the application.
    house.Run(
        "delete from STUDIUM where SIDENT > 902; delete from HIST; update PRIHLASKA set USIDENT = null;"
        "update OSOBA set OMAIL = 'jan@stara.test' where OIDENT = 913");
    // The counting starts inside choose, when the dialog is open and filled in, so n counts
    // statements of the transfer and not those that open the dialog. The optional lets the object
    // be made there and ended here.
    std::optional<FailingStatement> failing;
    ErrorsShown([&] { RunTransfer([&](TForm&) { failing.emplace(house, n); }); });
    // Reached is asked before the object goes, and the object goes before the queries below, so
    // that these cannot become the statement that fails.
    const bool reached = failing->Reached();
    failing.reset();
    CAPTURE(n);
    const QString linked = house.Value("select count(USIDENT) from PRIHLASKA");
    // The two studies of kStudies are subtracted. Studies, links and HIST rows of type A must
    // agree in number after any failure: a study without its link or without its history would be
    // a remainder of a broken application.
    CHECK(house.Value("select count(*) - 2 from STUDIUM") == linked);
    CHECK(house.Value("select count(*) from HIST where HTYP = 'A'") == linked);
    // This message means that one application was left out while the transfer went on, so the
    // other one must have got its study.
    if (window.Said.Take().find("nebyl převeden") != std::string::npos) {
      CHECK(linked == "1");
      ++leftOut;
    }
    if (!reached) break;
  }
  // Guards the case itself: if the failures had struck only before or after the work on single
  // applications, the checks above would hold without having shown anything.
  CHECK(leftOut > 10);
}

TEST_CASE("transfer of applicants: the number of the application becomes that of the student, whatever its length") {
  // Gives all applications the same UCJ and USTCISLO, transfers them and returns the numbers of
  // the new studies. Through distinct the three equal numbers become one; if the studies differed,
  // the joined string would hold more than one and match nothing.
  const auto numbers = [](const std::function<void(OrganisationSettings&)>& choose,
                          const QString& number = "27000309") {
    TestHouse house(kAdmitted + "; update PRIHLASKA set UCJ = 'UZ/P1000295/2026', USTCISLO = '" + number + "'");
    choose(SettingsForTests());
    RunningWindow window({ "Ano" });
    RunTransfer();
    return house.Rows("select distinct SSTCISLO from STUDIUM where SIDENT > 902").join(' ');
  };
  // A faculty listed here takes the reference number from UCJ, all 16 characters of it, instead of
  // USTCISLO.
  CHECK(numbers([](auto& settings) { settings.ReferenceNumberFaculties = { "*90010*" }; }) == "UZ/P1000295/2026");
  // The suffix is added to USTCISLO: 27000309 and the year 2027 give 27000309-27.
  CHECK(numbers([](auto& settings) { settings.YearSuffixFaculty = "90010"; }) == "27000309-27");
  CHECK(numbers([](auto& settings) { settings.YearSuffixFaculty = "90010"; }, "") == "");
}

TEST_CASE("transfer of applicants: who no longer meets the conditions when his turn comes stays an applicant") {
  TestHouse house(kAdmitted);
  RunningWindow window({ "Ano" });
  // The condition holds for all three while they are selected, with two studies present. The first
  // transfer makes it three studies, so 3 < 3 fails for the other two. One link in the end shows
  // that the filter is asked again for each applicant at his turn.
  CurrentRights.UFiltr[tbNUCHA] = "(select count(*) from STUDIUM) < 3";  // true until the first one is transferred
  RunTransfer();
  // The rights are global, so a filter left here would also restrict the cases that follow.
  CurrentRights.UFiltr[tbNUCHA].clear();
  CHECK(house.Value("select count(USIDENT) from PRIHLASKA") == "1");
}

TEST_CASE("transfer of applicants: a field that is corrected while the user is asked is that of the study") {
  TestHouse house(kAdmitted + R"(; delete from PRIHLASKA where UIDENT not in (801, 802);
    insert into OBOR (KOD, NAZEV) values ('BOPR', 'Opravený');
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI) values (99, '90010', 'B', 'D', 'BOPR', 'T'))");
  RunningWindow window({ "Ano" });
  {
    // The block ends the tap before the result is read, so that the last query is not watched any
    // more.
    bool corrected = false;
    // The tap sees each statement as it is run. The one with UPODKLADYPREPOCITAT belongs to the
    // question, which comes after the selection and before the transfer; that is the moment in
    // which the colleague changes the field. The flag keeps this to a single time.
    const StatementTap colleague([&](const QString& sql) {
      if (corrected || !sql.contains("UPODKLADYPREPOCITAT")) return;  // what the question says of the selected ones
      corrected = true;
      house.Run("update PRIHLASKA set UOBOR = 'BOPR', UFID = 99 where UIDENT = 802");
    });
    RunTransfer();
  }
  // 802 must have both the new field and its parameters, BOPR with 99. BINF with 99 or BOPR with 1
  // would mean that the two were read at different times. 801 was not touched.
  CHECK(house.Rows("select UIDENT, SOBOR, SFID from PRIHLASKA, STUDIUM where USIDENT = SIDENT order by UIDENT") ==
        QStringList{ "801|BINF|1", "802|BOPR|99" });
}

TEST_CASE(
    "transfer of applicants: a thesis whose supervisor has enough of them stays free, and the user is told once") {
  // With a limit of 0 the supervisor 00021 already has too many with this one thesis.
  TestHouse house(kAdmitted + R"(; delete from PRIHLASKA where UIDENT <> 802; update UCITNUM set UMAXPRACVEDOUCI = 0;
    delete from DIPL;
    insert into DIPL (DNAZEV, DTYP, DSKR, DFAK, DVEDOUCI) values ('Téma', 'B', '2026', '90010', '00021');
    update PRIHLASKA set UDIPL = (select DID from DIPL))");
  RunningWindow window({ "Ano" });
  RunTransfer();
  // The limit stops the link to the thesis, not the study: 802 becomes a student and DIDENT stays
  // empty.
  CHECK(house.Value("select count(USIDENT) from PRIHLASKA") == "1");
  CHECK(house.Value("select DIDENT from DIPL").isEmpty());
  // The last line alone is compared, as the question about the transfer is among the texts too.
  CHECK(QString::fromStdString(window.Said.Take()).section('\n', -1) ==
        "Uchazeč (Jan Nový, 802) má navrženou práci, u které je překročen max. počet přidělených stud. prací pro"
        " vedoucího / oponenta. Převod práce neproběhne.");
}

TEST_CASE("transfer of applicants: letters and attachments end in the study, whether or not a course comes before it") {
  const QScopedValueRollback settings(SettingsForTests());
  SettingsForTests().PreparatoryCourseFaculty = "90010";
  // Both differences are 0 when the row points to the study in USIDENT. A row left at the
  // preparatory course, whose study is in USIDENTCZV, would give another number.
  const QString letters = "select SIDENT - USIDENT from DORUCOVANI d join PRIHLASKA a on a.UIDENT = d.UIDENT",
                attachments = "select UPSIDENT - USIDENT from UPPRILOHA join PRIHLASKA on UIDENT = UPUIDENT";
  for (const bool courseFirst : { false, true }) {
    TestHouse house(kAdmitted + R"(;
      insert into OBOR (KOD, NAZEV, FAKULTA) values ('AVSEOB', 'Lékařství', '90010');
      delete from PRIHLASKA where UIDENT <> 802; update FDOPARAM set DRUH = 'M' where OBOR = 'NINF';
      update PRIHLASKA set UDRUH = 'M', UOBOR = 'AVSEOB', UOBORZAPIS = 'NINF';
      delete from DORUCOVANI; delete from UPPRILOHA;
      insert into DORUCOVANI (ID, UIDENT, OIDENT, TYPSOUBORU) values (1, 802, 913, 'ROZH');
      insert into UPPRILOHA (UPPID, UPUIDENT, UPOIDENT, UPSKR) values (1, 802, 913, '2027'))");
    RunningWindow window({ "Ano" });
    // Runs the two transfers in both orders: course and then study, or study and then course. Item
    // 4 of rgCoVsechno is the course and needs a code from CZV; item 0 is the study.
    for (const bool course : { courseFirst, !courseFirst }) {
      RunTransfer([&](TForm& form) {
        Named<TRadioGroup>(form, "rgCoVsechno").SetItemIndex(course ? 4 : 0);
        if (course) Fill(form, "editKurzCZV", house.Value("select min(KOD) from CZV"));
      });
    }
    // In SQL a comparison with null is not true, so this counts the application only if both links
    // are filled and lead to different studies.
    CHECK(house.Value("select count(*) from PRIHLASKA where USIDENT <> USIDENTCZV") == "1");
    CHECK(house.Value(letters) == "0");
    CHECK(house.Value(attachments) == "0");
  }
}

TEST_CASE("transfer of applicants: a dissertation gets the teachers whom its topic left open") {
  // The topic names the consultant 00013 but no supervisor; the application names 00021 and 00013.
  TestHouse house(kAdmitted + R"(; delete from PRIHLASKA where UIDENT <> 802; delete from DIPL;
    insert into KVIRREAL (KVIR_ID, KROK, STAV) values (17109, 0, 'A');
    insert into DIPL (DNAZEV, DTYP, DSKR, DFAK, DKONZULT1) values ('Téma', 'I', '2026', '90010', '00013');
    update PRIHLASKA set UDIPL = (select DID from DIPL), UDRUH = 'D', UOBOR = 'DINF', USTUPR = 'P9001',
                         UNOBOR1 = '9001V001', UUCIT = '00021', UUCIT2 = '00013')");
  RunningWindow window({ "Ano" });
  RunTransfer([](TForm& form) { Named<TRadioGroup>(form, "rgJakyDruh").SetItemIndex(4); });
  // The open place is filled with 00021, and 00013 stays where the topic had it.
  CHECK(house.Value("select DVEDOUCI || ' ' || DKONZULT1 from DIPL where DIDENT is not null") == "00021 00013");
}

TEST_CASE("transfer of applicants: who is to defend a rigorous thesis is not asked to have one recognised") {
  // UKONECRIGO is O in one round and D in the other; the mail is expected for D alone.
  for (const auto& [end, mails] : { std::pair("O", "0"), { "D", "1" } }) {
    TestHouse house(kAdmitted + QString(R"(; delete from PRIHLASKA where UIDENT <> 802;
      insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI) values (90, '90010', 'R', 'D', 'BINF', 'T');
      update PRIHLASKA set UDRUH = 'R', UKONECRIGO = '%1')")
                                    .arg(end));
    RunningWindow window({ "Ano" });
    RunTransfer([](TForm& form) { Named<TRadioGroup>(form, "rgJakyDruh").SetItemIndex(7); });
    // Makes sure that the study came into being in both rounds. Otherwise the round that expects
    // no mail would also pass after a failed transfer.
    CHECK(house.Value("select count(*) from STUDIUM where SDRUH = 'R'") == "1");
    CHECK(house.Value("select count(*) from JOB_MAIL") == mails);
  }
}

TEST_CASE("transfer of applicants: what a graduate has told the office since he applied stays") {
  for (const bool since : { true, false }) {
    TestHouse house(kAdmitted + R"(;
      delete from PRIHLASKA where UIDENT <> 802;
      insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (950, 913, '90010', 'B', 'A');
      update PRIHLASKA set UDPRIHL = date '2026-11-20';
      update OSOBA set OTELEF1 = '778', OMESTOP = 'Zlín', OJAKAADR = 'T' where OIDENT = 913)");
    house.SetNow("2026-12-01 10:00:00");  // his web application was taken over later
    if (since) house.Run("update OSOBA set OMAIL = 'jan@nova.test' where OIDENT = 913");
    QStringList told{
      "update PRIHLASKA set UMOBIL = '601', URMAT = '2022', UTELEFON = '602', UULICEP2 = 'Stará', UMESTOP2 = 'Zlín', UKROKP2 = '3702', USTATP2 = '203', UUJAKAADR = '2'",
      "update OSOBA set OMOBIL = '777', OULICEP = 'Nová', ORMAT = '2021' where OIDENT = 913"
    };
    // The first change is dated 10 May and the second 11 May. Normally the person's own data are
    // the newer ones; after the swap the application is, and its values should win.
    if (!since) told.swapItemsAt(0, 1);
    house.SetNow("2027-05-10 10:00:00");
    house.Run(told[0]);
    house.SetNow("2027-05-11 10:00:00");
    house.Run(told[1]);
    RunningWindow window({ "Ano" });
    RunTransfer([](TForm& form) { Named<TRadioGroup>(form, "rgJakyDruh").SetItemIndex(0); });
    // The telephone 602 comes from the application both times, as 778 was older than either
    // change. When the office was told last, T stays beside the newer street; otherwise the 2 of
    // the application becomes P along with its street.
    CHECK(
        house.Value(
            "select OMOBIL || ' ' || OTELEF1 || ' ' || OULICEP || ' ' || OJAKAADR || ' ' || OMAIL || ' ' || ORMAT from OSOBA where OIDENT = 913") ==
        (since ? "777 602 Nová T jan@nova.test 2021" : "601 602 Stará P nova@posta.test 2022"));
  }
}

TEST_CASE(
    "transfer of applicants: letters to whoever had left here before he applied go where he asked as an applicant") {
  // Former is where letters went before, Left the day on which the earlier study ended, Asked the
  // wish in the application. Told is a room reported later, empty if there was no report, and
  // Letters is the expected outcome.
  const struct {
    const char *Former, *Left, *Asked, *Told, *Letters;
  } cases[] = {
    { "K", "2024-09-10", "T", "", "T" },    { "K", "2024-09-10", "2", "", "P Nová" },
    { "P", "2024-09-10", "T", "", "T" },    { "P", "2024-09-10", "2", "", "P Nová" },
    { "K", "2027-06-20", "T", "", "K" },  // he has only just graduated
    { "K", "2024-09-10", "T", "213", "K" },
  };
  // The application is dated 20 November 2026. Somebody who left in September 2024 gets what he
  // asked for: T, or P with the new street for a 2. Somebody who left on 20 June 2027 was still
  // studying when he applied, so his K stays, and so it does when the room was reported after the
  // application.
  for (const auto& [former, left, asked, told, letters] : cases) {
    CAPTURE(former);
    CAPTURE(left);
    CAPTURE(asked);
    CAPTURE(told);
    TestHouse house(kAdmitted + QString(R"(;
      delete from PRIHLASKA where UIDENT <> 802;
      insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTAV) values (950, 913, '90010', 'B', 'A', date '%1'))")
                                    .arg(left),
                    "2023-10-01 10:00:00");
    house.Run(
        QString(
            "update OSOBA set OJAKAADR = '%1', OKOLEJ = 'K1', OKOLPOKOJ = '212', OULICEP = 'Stará', OMESTOP = 'Zlín'"
            " where OIDENT = 913")
            .arg(former));
    // The address above was entered under the clock of October 2023, so the wish in the
    // application is newer than it.
    house.SetNow("2026-12-01 10:00:00");
    house.Run(QString("update PRIHLASKA set UDPRIHL = date '2026-11-20', UUJAKAADR = '%1'").arg(asked));
    if (*asked == '2')
      house.Run("update PRIHLASKA set UULICEP2 = 'Nová', UMESTOP2 = 'Zlín', UKROKP2 = '3702', USTATP2 = '203'");
    house.SetNow("2027-07-01 10:00:00");
    if (*told) house.Run(QString("update OSOBA set OKOLPOKOJ = '%1' where OIDENT = 913").arg(told));
    house.SetNow("2027-07-10 10:00:00");
    RunningWindow window({ "Ano" });
    RunTransfer([](TForm& form) { Named<TRadioGroup>(form, "rgJakyDruh").SetItemIndex(0); });
    // The street is added for P alone, which is why the other expected values are a single letter.
    CHECK(house.Value("select OJAKAADR || decode(OJAKAADR, 'P', ' ' || OULICEP) from OSOBA where OIDENT = 913") ==
          letters);
  }
}

TEST_CASE("transfer of applicants: of somebody whom another faculty has admitted, too, the newest contacts count") {
  // Here and There are the mails in the applications 802 and 805, Told one given to the office
  // later, and Kept the one expected in the end. The default of YearThere lets all rows but one
  // leave it out.
  const struct {
    const char *Here, *There, *Told;
    QString Kept;
    const char* YearThere = "2027";  // he may have been late for the former year, and have applied again meanwhile
  } cases[] = {
    { "jan@opraveny.test", "jan@stary.test", "", "jan@opraveny.test" },
    { "jan@opraveny.test", "jan@stary.test", "", "jan@opraveny.test", "2026" },
    { "jan@stary.test", "jan@opraveny.test", "", "jan@opraveny.test" },
    { "jan@opraveny.test", "jan@stary.test", "jan@studijni.test", "jan@studijni.test" },
  };
  for (const auto& [here, there, told, kept, yearThere] : cases) {
    CAPTURE(kept);
    TestHouse house(kAdmitted + R"(;
      delete from PRIHLASKA where UIDENT not in (802, 805);
      update PRIHLASKA set UOIDENT = 913, UDPRIHL = date '2026-11-20', UMAIL = 'jan@stary.test')");
    const auto at = [&](const char* time, const QString& change, const char* mail) {
      house.SetNow(time);
      house.Run("update " + change.arg(mail));
    };
    at("2027-06-10 10:00:00", "PRIHLASKA set UMAIL = '%1' where UIDENT = 802", here);
    at("2027-06-10 10:00:00", "PRIHLASKA set UMAIL = '%1' where UIDENT = 805", there);
    house.Run("insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (950, 913, '90020', 'B', 'X')");
    house.Run(QString("update PRIHLASKA set USIDENT = 950, USKR = '%1' where UIDENT = 805").arg(yearThere));
    // Stands for the transfer at the other faculty, which has written its own mail to the person.
    // In the first row this is the old address, written in July, and it must still give way to the
    // correction made in June.
    at("2027-07-10 10:00:00", "OSOBA set OMAIL = '%1' where OIDENT = 913", there);
    if (*told) at("2027-08-10 10:00:00", "OSOBA set OMAIL = '%1' where OIDENT = 913", told);
    house.SetNow("2027-09-01 10:00:00");
    RunningWindow window({ "Ano" });
    RunTransfer([](TForm& form) { Named<TRadioGroup>(form, "rgJakyDruh").SetItemIndex(0); });
    CHECK(house.Value("select OMAIL from OSOBA where OIDENT = 913") == kept);
  }
}

TEST_CASE("transfer of applicants: a graduate's school stays where the application states no other one") {
  for (const char* year : { "2023", "2024" }) {
    // The person has a school in OICO with the year 2023. One round applies with the same year,
    // the other with 2024, which cannot be the same leaving examination.
    TestHouse house(kAdmitted + R"(; delete from PRIHLASKA where UIDENT <> 802;
      insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (950, 913, '90010', 'B', 'A');
      update OSOBA set OICO = '900000010', ORMAT = '2023', OSTATSS = '203' where OIDENT = 913;
      update PRIHLASKA set URMAT = ')" +
                    year + "'");
    RunningWindow window({ "Ano" });
    RunTransfer();
    // With the same year the school and its country stay. With 2024 both are emptied, as they
    // would otherwise describe a school that the new year does not belong to.
    CHECK(house.Value("select OICO || '|' || ORMAT || '|' || OSTATSS from OSOBA where OIDENT = 913") ==
          (year == QString("2023") ? "900000010|2023|203" : "|2024|"));
  }
}

TEST_CASE("marks of applicants who study: who has no counterpart loses his mark, another one after a question") {
  // The applications 801, 802 and 803 remain, two of them of the person who has study 901. Study
  // 902 and application 802 have no counterpart. All of them carry the foreign mark o.
  TestHouse house(kAdmitted +
                  "; delete from PRIHLASKA where UOIDENT in (912, 914); update STUDIUM set SSIGN = 'o';"
                  "update PRIHLASKA set USIGNR = 'o'");
  // The first click on BPracuj is answered with Ne and must change nothing, the second with Ano.
  RunningWindow window({ "Ne", "Ano" });
  const InWindow dialog("FDuplUSt", [&](TForm& form) {
    Named<TRadioGroup>(form, "RGStud").SetItemIndex(1);
    Named<TRadioGroup>(form, "RGUch").SetItemIndex(2);
    Named<TCheckBox>(form, "cbOborDruh").SetChecked(true);
    Fill(form, "ESt", "s");
    Fill(form, "EUch", "u");
    Click(form, "BPracuj");
    CHECK(house.Value("select count(SSIGN) from STUDIUM") == "2");
    Click(form, "BPracuj");
    // One study and two applications have found each other.
    CHECK(Named(form, "LOznaceno").Text().endsWith("1 / 2"));
  });
  window->MOznDupl.Click();
  // The question counts all rows whose mark o would be lost, not just those that get a new one: 2
  // studies and 3 applications.
  CHECK(QString::fromStdString(window.Said.Take()).contains("i jiné značky, zasáhne to 2 studia a 3 přihlášky."));
  CHECK(house.Rows("select SSIGN from STUDIUM order by SIDENT") == QStringList{ "s", "" });
  CHECK(house.Rows("select USIGNR from PRIHLASKA order by UIDENT") == QStringList{ "u", "", "u" });
}
