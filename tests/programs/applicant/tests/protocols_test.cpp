/*
 * Checks the commands and windows that bring results into applications: the preparation of exam
 * records, the transfer of national test scores, the average of an earlier study and school
 * grades. Three of the tests run one command repeatedly over the same database and change a few
 * rows in between, so later expectations build on the earlier state and the order of the steps
 * matters. Where a command would overwrite better or evaluated data, it asks, and the tests cover
 * both what it asks about and what it does unasked.
 */
#include "common/feature_switches.h"
#include "domain/rules/exams.h"
#include "programs/applicant/tests/partial_exams.h"
#include "programs/applicant/tests/school_grades.h"
#include "test_desk.h"

// Mathematics and an interview, both with partial exams; 802 lacks the committee of the interview.
static const QString kExams = R"(
  update PARAMS set PAUCHPOCZKOUS = '2';
  update FDOPARAM set TERM1 = 1, TERM2 = 3, UZKCAST1 = 'MA', UZKCAST2 = 'PO' where FID in (1, 2);
  delete from UZKCASTI; delete from UZKCASTIDZK;
  insert into UZKCASTI (KOD, NAZEV, ZKRATKA) values ('MA', 'Matematika', 'Mat');
  insert into UZKCASTI (KOD, NAZEV, ZKRATKA) values ('PO', 'Pohovor', 'Poh');
  insert into UZKCASTIDZK (ID, UZKKOD, NAZEV, PORADI) values (11, 'MA', 'Algebra', 1);
  insert into UZKCASTIDZK (ID, UZKKOD, NAZEV, PORADI) values (12, 'MA', 'Geometrie', 2);
  update PRIHLASKA set UPDAT1 = date '2027-06-14', UKOMISE1 = '2', UUDAT1 = date '2027-06-15', UKOMISE3 = '3', UZK1 = 31.5;
  update PRIHLASKA set UKOMISE3 = null where UIDENT = 802;
  update PRIHLASKA set UKOMISE1 = null, UKOMISE3 = null where UIDENT = 805)";

// Gives one row per record, columns parted by | and rows by a blank, with null as nothing. In
// 1|0|31.5|2|1|90010 the ZKCAST 0 stands for the exam itself; 11 and 12 are IDs from UZKCASTIDZK.
static QString Records(TestDesk& desk, const QString& application) {
  return desk.House
      .Rows("select UZKCIS, ZKCAST, BODY, KOMISE, TERMIN, FAKULTA from NUCHZKOUS where UIDENT = " + application +
            " order by UZKCIS, ZKCAST")
      .join(' ');
}

TEST_CASE("exam records: each part with a committee and a term gets its records, and who lacks them is named") {
  TestDesk desk(kExams);
  ExamPartsAreCoded = true;
  const auto restore = qScopeGuard([] { ExamPartsAreCoded = false; });
  std::string said = desk.Run(FUchazec->MGKomise);
  CHECK(said.find("Příprava protokolů dokončena") != std::string::npos);
  // The 2 are 802, which has no UKOMISE3, and 805, which has neither committee.
  CHECK(said.find("2 / 4 uchazečů nemá dostatečná data") != std::string::npos);
  // TERM1 = 1 takes committee 2 from UKOMISE1, and TERM2 = 3 takes committee 3 from UKOMISE3. The
  // 31.5 of UZK1 goes into record 0, while the parts begin without points.
  const QString both = "1|0|31.5|2|1|90010 1|11||2|1|90010 1|12||2|1|90010 2|0||3|3|90010";
  CHECK(Records(desk, "801") == both);
  // Cut before the record of the second exam: a missing committee there does not cost 802 the
  // records of the first.
  CHECK(Records(desk, "802") == both.left(both.indexOf(" 2|0")));
  CHECK(desk.House.Value("select count(*) from NUCHZKOUS where UIDENT > 802") == "0");

  // A locked record keeps its points. What left the procedure goes, but evaluated records only after a question.
  desk.House.Run(R"(
    update NUCHZKOUS set BODY = 12, ZAMEK = decode(ZKCAST, 11, '1', '0') where ZKCAST > 0;
    update NUCHZKOUS set HODNOCENI = 'výborně' where UIDENT = 801 and ZKCAST = 12;
    delete from UZKCASTIDZK where ID = 12;
    update PRIHLASKA set UZK1 = 40)");
  said = desk.Run(FUchazec->MGKomise);
  CHECK(said.find("Některá dílčí zkouška zk. 1 nemá být") == 0);
  // The new UZK1 of 40 replaces 31.5 in record 0, while the locked part 11 keeps its 12. Part 12
  // has left the code list. For 801 its HODNOCENI is filled, so it stays when the question is not
  // agreed to; for 802 it goes at once.
  CHECK(Records(desk, "801") == "1|0|40|2|1|90010 1|11|12|2|1|90010 1|12|12|2|1|90010 2|0||3|3|90010");
  CHECK(Records(desk, "802") == "1|0|40|2|1|90010 1|11|12|2|1|90010");

  // Last year's applicant, who is still listed, keeps the protocol of his own examination.
  desk.House.Run(R"(
    update PRIHLASKA set USKR = '2026' where UIDENT = 802; update NUCHZKOUS set USKR = '2026' where UIDENT = 802;
    update UZKCASTIDZK set ID = 13 where ID = 11)");
  // Part 11 has the ID 13 during this run, so a rebuilt protocol of 802 would show a different
  // ZKCAST.
  CHECK(desk.Run(FUchazec->MGKomise).find("přihláška je z dřívějšího přijímacího řízení") != std::string::npos);
  CHECK(Records(desk, "802") == "1|0|40|2|1|90010 1|11|12|2|1|90010");
  desk.House.Run(R"(
    update PRIHLASKA set USKR = '2027' where UIDENT = 802; update NUCHZKOUS set USKR = '2027' where UIDENT = 802;
    update UZKCASTIDZK set ID = 11 where ID = 13)");

  // The committee has put its points right since, and the records are prepared for latecomers.
  desk.House.Run("update NUCHZKOUS set BODY = 45 where UIDENT = 802 and ZKCAST = 0");
  // UZK1 is still the 40 of the earlier run, and the record alone has moved to 45. A changed UZK1
  // was carried over above; an unchanged one must not overwrite the record.
  desk.Run(FUchazec->MGKomise);
  CHECK(Records(desk, "802") == "1|0|45|2|1|90010 1|11|12|2|1|90010");

  const InWindow window("FDilciZk", [](TForm& form) { CHECK(form.Caption() == "Dílčí zkoušky pro Matematika"); });
  LocateApplication(801);
  FUchazec->TDilciZk[1].OnClick(nullptr);
  CHECK(window.Shown == 1);
  // The code list has parts for MA alone, so the second exam, PO, gives a message and opens no
  // window.
  FUchazec->TDilciZk[2].OnClick(nullptr);
  CHECK(desk.Window.Said.Take() == "Tato zkouška nemá žádnou dílčí zkoušku");

  // He gets another field after the first examination, which is no longer his.
  desk.House.Run("update NUCHZKOUS set DATUM = date '2026-12-22'");
  // The clock stands one day after DATUM, so the first examination already lies in the past when
  // the field changes.
  desk.House.SetNow("2026-12-23 10:00:00");
  desk.House.Run(R"(
    insert into UZKCASTI (KOD, NAZEV, ZKRATKA) values ('DE', 'Dějepis', 'Děj');
    update FDOPARAM set UZKCAST1 = 'DE' where FID = 2;
    update PRIHLASKA set UFID = 2, UZK1 = null where UIDENT = 801)");
  const QString before = Records(desk, "801");
  // The records still hold points and an evaluation, so the command asks and nothing changes. Once
  // BODY, ZAMEK and HODNOCENI are cleared below, the records of the old exam go without a
  // question, and DE, which has no parts, gets record 0 alone.
  CHECK(desk.Run(FUchazec->MGKomise).starts_with("Zk. 1 má záznam o zkoušce předchozího oboru. Má být smazán"));
  CHECK(Records(desk, "801") == before);
  desk.House.Run("update NUCHZKOUS set BODY = null, ZAMEK = '0', HODNOCENI = null where UIDENT = 801");
  CHECK(desk.Run(FUchazec->MGKomise).starts_with("Příprava protokolů dokončena"));
  CHECK(Records(desk, "801") == "1|0||2|1|90010 2|0||3|3|90010");

  desk.House.Run("delete from NUCHZKOUS; update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 801");
  desk.Run(FUchazec->MGKomise);  // who has withdrawn since he got his term is not examined
  CHECK(Records(desk, "801") == "");
  // Proves that the run did make records, so the empty result of 801 comes from its withdrawal.
  CHECK(Records(desk, "802") != "");
}

TEST_CASE("national tests: the weighted score goes into the part that takes it, and a missing one changes nothing") {
  TestDesk desk(R"(
    update FDOPARAM set UZK1SCIO = 'OSP', SCIOKOEF1 = 0.5, UZK2SCIO = 'MAT' where FID in (1, 2);
    insert into SCIOTEST (SCOIDENT, SCSKR, SCVSP, SCOSP) values (811, '2027', 80, 90);
    insert into SCIOTEST (SCOIDENT, SCSKR, SCOSP) values (812, '2026', 90);
    update PRIHLASKA set UZK2 = 15)",
                { "Ano" });
  // 90 points times SCIOKOEF1 0.5 give 45. The score of 812 is from 2026 and is not used. There is
  // no MAT score at all, so UZK2 keeps its 15 instead of being cleared.
  desk.Run(FUchazec->MPrenosNSZUzk);
  CHECK(desk.House.Rows("select UIDENT, UZK1, UZK2 from PRIHLASKA order by UIDENT").join(' ') ==
        "801|45|15 802||15 803||15 804||15 805|45|15");

  ExamPartsAreCoded = true;  // the parts come from their code list
  const auto restore = qScopeGuard([] { ExamPartsAreCoded = false; });
  desk.House.Run(R"(
    update FDOPARAM set UZKCAST2 = 'VSP' where FID = 1;
    insert into UZKCASTI (KOD, NAZEV, ZKRATKA, SCIO) values ('VSP', 'Předpoklady', 'VSP', 'VSP'))");
  // The part VSP is set for FID 1 alone, so 801 takes the 80 from SCVSP, while 805 stays at 15
  // until it is moved to UFID 1 below.
  desk.Run(FUchazec->MPrenosNSZUzk);
  CHECK(desk.House.Rows("select UIDENT, UZK2 from PRIHLASKA order by UIDENT").join(' ') ==
        "801|80 802|15 803|15 804|15 805|15");

  // Who has more points from the faculty's own examination keeps them where the office wants so. Who did better in a
  // later test gets its points without a question.
  desk.House.Run("update PRIHLASKA set UFID = 1, UZK2 = decode(UIDENT, 801, 85, 70) where UIDENT in (801, 805)");
  // The "Ne" declines to lower points: 801 keeps its 85 against 80, and 805 rises from 70 to 80.
  ShownMessages said({ "Ano", "Ne" });
  desk.Run(FUchazec->MPrenosNSZUzk);
  CHECK(said.Take().find("mají víc bodů: 1\n") != std::string::npos);
  CHECK(desk.House.Rows("select UIDENT, UZK2 from PRIHLASKA where UIDENT in (801, 805) order by UIDENT").join(' ') ==
        "801|85 805|80");
}

TEST_CASE("the best average of a bachelor's study: a better one from elsewhere is replaced only after a question") {
  const std::vector<Exam> exams = { { .Subject = "INF101", .Result = "2" }, { .Subject = "INF102", .Result = "2" } };
  TestDesk desk("delete from ZKOUS where ZIDENT = 1;" + Insert(1, exams) + R"(
    update STUDIUM set SOIDENT = 812, SDRUH = 'B', SSTAV = 'A' where SIDENT = 1;
    update PRIHLASKA set UDRUH = 'N';
    update PRIHLASKA set UBODY1 = 120 where UIDENT in (801, 802))",
                { "Ne" });
  const auto averages = [&] { return desk.House.Rows("select UBODY1 from PRIHLASKA order by UIDENT").join(' '); };
  // Two grades of 2 make an average of 200, as it is kept in hundredths, and the lower one is
  // better. 802 keeps its 120 after "Ne"; the 250 set below is worse than 200 and is replaced
  // unasked.
  CHECK(desk.Run(FUchazec->MPrumDoBody1).find("lepší průměr (120)") != std::string::npos);
  CHECK(averages() == "120 120   ");
  desk.House.Run("update PRIHLASKA set UBODY1 = 250 where UIDENT = 802");
  desk.Run(FUchazec->MPrumDoBody1);
  CHECK(averages() == "120 200   ");
}

TEST_CASE("school grades: subjects are numbered and checked, and the averages follow them") {
  TestDesk desk(R"(
    insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('prijimacky', 'prumerznamek', '90010', 'pocitej');
    update FDOPARAM set UCHPROFIL = 'matematika*fyzika';
    insert into NUCHA_ZNAMKY (ZNIDENT, ZNSKR, ZNRADEK, ZNNAZEV, ZNZNAMKA1) values (801, '2027', 4, 'Dějepis', 2))",
                { "Ano" });
  LocateApplication(801);
  const InWindow window("FZnamkySS", [](TForm& form) {
    auto& grid = Named<TDBGrid>(form, "GZnamky");
    grid.SetFocus();
    grid.SetCurrentColumn(*grid.FindColumn("ZNZNAMKA2"));
    // Lets the change of focus and column take effect before keys are typed. The 1 then goes into
    // ZNZNAMKA2 and, after Tab, the 3 into ZNZNAMKA3.
    ProcessMessages();
    Type("1");
    Press("Tab");
    Type("3");
    Press("Enter");
    const auto add = [&](const QString& subject, const QString& column, int grade) {
      Click(form, "BNovy");
      (*grid.Data())["ZNNAZEV"].Set(subject);
      (*grid.Data())[column].Set(grade);
    };
    add("Matematika", "ZNZNAMKA1", 1);
    add("Fyzika", "ZNZNAMKA1", 2);
    add("Čeština", "ZNZNAMKA5", 7);
    // 7 is not accepted as a grade, and the window refuses to close until it is put right.
    CHECK_FALSE(form.Close());
    (*grid.Data())["ZNZNAMKA5"].Set(3);
    Press("Down");  // below the new subject there is none whose name could be typed over
    CHECK((*grid.Data())["ZNNAZEV"].Text() == "Čeština");
    CHECK(form.Close());
  });
  FUchazec->TZnamkySS.OnClick(nullptr);
  // New subjects are numbered on from the 4 that was there. UCHPROFIL is written in lower case and
  // still marks Matematika and Fyzika with T.
  CHECK(desk.House.Rows("select ZNRADEK, ZNNAZEV, ZNPROFIL from NUCHA_ZNAMKY order by ZNRADEK").join(' ') ==
        "4|Dějepis| 5|Matematika|T 6|Fyzika|T 7|Čeština|");
  CHECK(desk.House.Value("select ZNZNAMKA2 || ZNZNAMKA3 from NUCHA_ZNAMKY where ZNRADEK = 4") == "13");
  // UPRS1 is (2 + 1 + 2) / 3 = 1.67, kept as 167. UCPRS is (2 + 1 + 3 + 1 + 2) / 5 = 1.8, so the 3
  // in ZNZNAMKA5 is not part of it.
  CHECK(desk.House.Value(
            "select UPRS1 || ' ' || UPRS2 || ' ' || UPRS6 || ' ' || UCPRS from PRIHLASKA where UIDENT = 801") ==
        "167 100 300 1.8");

  const InWindow average("FMatPrum", [](TForm& form) {
    Fill(form, "EZnamka1", "1");
    Click(form, "BSpocitej");
    // A single grade is not enough, and the dialog stays open. With 1 and 2 the average is 1.5,
    // returned as 150.
    CHECK(form.ModalResult == mrNone);
    Fill(form, "EZnamka8", "2");
    Click(form, "BSpocitej");
  });
  CHECK(ComputeLeavingExamAverage() == 150);
}

TEST_CASE("school grades: points that are the average of profile grades follow a grade that is put right") {
  TestDesk desk(R"(
    update PARAMS set PAUCHZK8 = '3';
    update PRIHLASKA set UZK8 = 100, UOIDENT = 811 where UIDENT in (801, 802);
    insert into NUCHA_ZNAMKY (ZNIDENT, ZNSKR, ZNRADEK, ZNNAZEV, ZNPROFIL, ZNZNAMKA1, ZNZNAMKA2)
    values (801, '2027', 1, 'Matematika', 'T', 1, 1))");
  LocateApplication(801);
  const InWindow window("FZnamkySS", [](TForm& form) {
    Dataset& grades = *Named<TDBGrid>(form, "GZnamky").Data();
    grades.Edit();
    grades["ZNZNAMKA2"].Set(4);
    CHECK(form.Close());
  });
  // UZK8 was 100, exactly the average of the grades 1 and 1, so it follows them to (1 + 4) / 2 =
  // 2.5, kept as 250. 802 was given the same UOIDENT and is named in the message.
  FUchazec->TZnamkySS.OnClick(nullptr);
  CHECK(desk.House.Value("select UZK8 from PRIHLASKA where UIDENT = 801") == "250");
  CHECK(desk.Window.Said.Take().c_str() == doctest::Contains("802 (BINF): průměr ze střední školy"));
}
