/*
 * Checks the reports and statistics on applicants against small sets of applications whose results
 * can be worked out by hand. Some tests call the calculation directly and read its tables or
 * NUCHPOCT and NUCHSTAT; others click the menu item and read the grid while the result window is
 * open. Most start from kExamined, where person 811 has several applications, so that counts of
 * applications and counts of people differ.
 */
#include "domain/reports/run_state.h"
#include "platform/files/file_bytes.h"
#include "programs/applicant/applicant_window.h"
#include "programs/applicant/statistics/applicant_backup.h"
#include "programs/applicant/statistics/distractor_analysis.h"
#include "programs/applicant/statistics/faculty_statistics.h"
#include "programs/applicant/statistics/rectorate_report_rows.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "window_hand.h"

// Moves the table's own cursor and leaves it at the end. An empty value still takes its place
// between the bars.
static QStringList RowsOf(MemoryTable& table) {
  QStringList rows;
  for (table.First(); !table.Eof(); table.Next()) {
    QStringList values;
    for (const Field* field : table.Fields()) values << field->Text();
    rows << values.join('|');
  }
  return rows;
}

// 801 and 805 are of one person, 802 and 803 of others; 804 is another faculty's. 805 is for the summer semester
// before, 810 for that of the next admission.
static const QString kExamined = kApplications + R"(;
  update PRIHLASKA set UZK1 = decode(UIDENT, 801, 40, 802, 20, 803, 30), UZK2 = 10,
                       UVPR = decode(UIDENT, 801, '10', 802, '30', 803, '71', '91'), UPRIJAT = decode(UIDENT, 801, 'A', 803, 'A', 'N');
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, UVYJAZYK, USKR, UBEH, UVPR, UPRIJAT, UZK1)
  select U, 811, '90010', 'O', 2, 'N', 'D', 'NINF', 'N9001', 'CZE', R, '2', '10', 'A', Z
    from (select 805 U, '2026' R, 50 Z from DUAL union all select 810, '2027', null from DUAL);
  update PRIHLASKA set UOBOR = 'BHIS', USTUPR = 'B9002' where UIDENT = 804;
  update PARAMS set PAUCHJAKZK = '2';
  update UZKCASTI set TYP = 'P';
  update FDOPARAM set TYP1 = 'P', TYP2 = 'P', UPLATI = 'T')";

TEST_CASE("rectorate's report: every person and result is counted once, and others keep their rows") {
  TestHouse house(kExamined + "; insert into NUCHPOCT (FAK, KDO) values ('90020', 'KOLEGA')");
  ApplicantWindow window;
  int steps = 0;
  RectorateReport report([&] { ++steps; });
  report.Clear();
  report.StoreResults();
  report.StoreCounts();
  CHECK(report.Remarks.join('\n') == "");
  CHECK(steps == 10);
  const QString mine = " where KDO = 'REFERENT'";
  // Faculty 90010 has four applications, 801, 802, 803 and 805, from three people, since 801 and
  // 805 are both of 811. Three of them are admitted: 801, 803 and 805. 810 belongs to the next
  // admission and is left out.
  CHECK(house.Rows("select FAK, DRUH, PRIHLCELKD, PRIJCELKD, KONALD, PRIHLLIDID, PRIHLLIDIE from NUCHPOCT" + mine +
                   " and DRUH = 'ZZ' order by FAK") == QStringList{ "90010|ZZ|4|3|3|3|2", "90020|ZZ|1|0|0|1|0" });
  CHECK(house.Rows("select PRIHLCELKD from NUCHPOCT" + mine + " and FAK = '90010' and OBOR <> 'ZZZZZ' order by OBOR") ==
        QStringList{ "3", "1" });
  // The points are the sums of both parts: 40 + 10, 20 + 10 and 30 + 10, so 50, 30 and 40 with a
  // mean of 40. The deviation divides by the count, not by one less: the root of (100 + 100 + 0) /
  // 3 is 8.165.
  CHECK(house.Rows("select PSALO, PRUMER, MINBODY, MAXBODY, DECI5, ODCHYLKA from NUCHSTAT" + mine +
                   " and FAK = '90010' and STUPR = 'B9001' and PISEMKA like 'Ze%'") ==
        QStringList{ "3|40|30|50|40|8.165" });
  CHECK(house.Value("select count(*) from NUCHPOCT where KDO = 'KOLEGA'") == "1");

  // A run that is stopped leaves an empty table, not a part of one.
  RectorateReport stopped([&] { throw Abort(); });
  // Clear must not report progress, because the callback throws and this call stands outside the
  // check. It also removes the rows of the finished run above, so the zero below covers both runs.
  stopped.Clear();
  CHECK_THROWS_AS(stopped.StoreCounts(), Abort);
  CHECK(house.Value("select count(*) from NUCHPOCT" + mine) == "0");
}

TEST_CASE("rectorate's statistics: a row for each field and language, by default Czech; who is admitted counts once") {
  // decode without a default gives null, so 801 has no language and falls under Czech. The archive
  // gets 801 under its own number and 803 as 903, without a language. Czech informatics therefore
  // counts 801, 802 and 903, with 801 only once although it stands in both tables.
  TestHouse house(kExamined + R"(;
    update PRIHLASKA set UVYJAZYK = decode(UIDENT, 802, 'CZE', 803, 'ENG'), UVPRDOPLNOVACI = 'X',
                         UVPRPREZKUM = decode(UIDENT, 803, 'X', 'D') where UIDENT < 804;
    insert into AUCHA (UIDENT, UFAK, USKR, UDRUH, UFST, UOBOR, USTUPR, UVPR)
    select UIDENT + case when UIDENT = 803 then 100 else 0 end, UFAK, USKR, UDRUH, UFST, UOBOR, USTUPR, '90' from PRIHLASKA where UIDENT in (801, 803))");
  ApplicantWindow window;
  QStringList rows;
  const InWindow result("FSQLStat", [&](TForm& form) {
    Dataset& fields = *Named<DataGrid>(form, "GSQL").Data();
    for (fields.First(); !fields.Eof(); fields.Next())
      rows << QStringList{ fields["STUDIJNI_OBOR"].Text(), fields["POCET_PRIHLASEK"].Text(), fields["CELKEM"].Text() }
                  .join('|');
  });
  window->MStatistikaR.OnClick(nullptr);
  CHECK(rows ==
        QStringList{ "Obecná informatika|3|2", "Obecná informatika (výuka v ENG)|1|1", "Softwarové systémy|1|1" });
}

TEST_CASE("deciles: below the first and above the last value they are that value") {
  CHECK(Deciles({ 7 }) == std::array<double, 9>{ 7, 7, 7, 7, 7, 7, 7, 7, 7 });
  // The expected values fit ranks taken from n + 1: for eight values the first, fifth and ninth
  // deciles fall at 0.9, 4.5 and 8.1. The first is held at 1, the last at 8, and the middle one
  // lies halfway between 4 and 5.
  const std::array<double, 9> eight = Deciles({ 1, 2, 3, 4, 5, 6, 7, 8 });
  CHECK(eight[0] == 1);
  CHECK(eight[4] == 4.5);
  CHECK(eight[8] == 8);
}

TEST_CASE("faculty's statistics: fields, combinations and namesakes") {
  TestHouse house(kExamined + R"(;
    insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, ORODC) values (814, 'Adam', 'Petr', '0802021235');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, UVYJAZYK, USKR, UVPR)
    values (806, 814, '90010', 1, 'B', 'D', 'BINF', null, '2027', '10'))");
  const std::vector<OpenField> fields = FieldsForStatistics();
  // The result keeps the order of the fields, not of the codes, and a code that no field has is
  // passed over silently.
  const auto chosen = [&](const QStringList& codes) {
    std::vector<OpenField> some;
    for (const OpenField& field : fields) {
      if (codes.contains(field.Code)) some.push_back(field);
    }
    return some;
  };
  MemoryTable all, combinations, several, namesakes;
  CountApplications(all);
  // Five applications come from four people, because 811 applied for both fields. That is why the
  // last row is lower than the one above it.
  CHECK(RowsOf(all) == QStringList{ "Obecná informatika|BINF|D|4|0|1|3|2", "Softwarové systémy|NINF|D|1|0|0|1|1",
                                    "duplicitnich prihlasek||-|0|0|0|0|0", "celkem prihlasek||-|5|0|1|4|3",
                                    "celkem uchazecu||-|4|0|1|3|2" });
  CountCombinations(combinations);
  CHECK(RowsOf(combinations) == QStringList{ "BINF+NINF|1" });
  ListSeveralApplications(several, chosen({ "BINF", "NINF" }), false);
  CHECK(RowsOf(several) ==
        QStringList{ "0Celkem||1||", "0Celkem bez PR|||0|0", "0Dostavilo se|||1|1", "Černá|Eva|0853031234||" });
  ListNamesakes(namesakes, chosen({ "BINF" }), false);
  // The total of 1 is the one shared name; the two people behind it are told apart by birth number
  // and numbered 1 and 2.
  CHECK(RowsOf(namesakes) ==
        QStringList{ "0Celkem||1|||", "Adam|Petr|1|0801011232|BINF|", "Adam|Petr|2|0802021235|BINF|" });
}

TEST_CASE("backup of applicants: what changed since is told, application by application") {
  // The note has a line break inside the value, so the first comparison also shows that such text
  // comes back from the file unchanged.
  TestHouse house(kApplications + "; update PRIHLASKA set UPREZKUMPOZN = 'první\r\ndruhý řádek' where UIDENT = 801");
  const BackupRows rows{ .Faculty = "90010" };
  const QByteArray file = BackupOfApplicants(rows);
  // Each call compares the same file with the database as it is at that moment. Empty lines of the
  // protocol show as slashes standing side by side.
  const auto protocol = [&] { return CompareWithBackup(file, rows).Protocol.join('/'); };
  CHECK(protocol() == "//Kontrola skončena, počet chyb 0");
  house.Run(R"(
    delete from PRIHLASKA where UIDENT = 801;
    update PRIHLASKA set UVPR = '10' where UIDENT = 802;
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK) values (790, 811, '90010');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK) values (809, 811, '90010'))");
  const QString stars = "******************** Id = ";
  // Differences come in the order of Id. 790 lies before the first application in the file and is
  // told as new, while 809 lies beyond the last one and is told as the file having too few
  // records. With 801 deleted and 802 changed that makes four.
  CHECK(protocol() == stars + "790 ... nový záznam v databázi/" + stars + "801 ... záznam již neexistuje v databázi/" +
                          stars + "802 ... záznam má změněné hodnoty/UVPR             90| ... 10|" +
                          "///Málo záznamů v záložním souboru ... od Id = 809///Kontrola skončena, počet chyb 4");
}

TEST_CASE("distractors: answers are put back into the base variant, and last year's applicants are not counted") {
  // Question 41 of variant 3 is the second of its subject in the base variant, and its answer 4 the right one there.
  TestHouse house(kApplications + R"(;
    insert into NUCHTEST (CTESTU, UZJE) values ('27030000k', 'X');
    insert into NUCHTEST (CTESTU, UZJE) values ('27030000m', 'X');
    insert into NUCHTEST (CTESTU, UZJE, T41) values ('27130001', 'X', '4');
    insert into NUCHTEST (CTESTU, UZJE, T41) values ('27130002', 'X', '2');
    insert into NUCHTEST (CTESTU, UZJE, T41) values ('27130003', 'X', '9');
    insert into NUCHTEST (CTESTU, UZJE) values ('27140004', 'X');
    update PRIHLASKA set UOBOR = 'VSEOB1', UVPR = '10', UREZTXT2 = '2713000' || (UIDENT - 800), UZK = 70 - 20 * (UIDENT - 801);
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USKR, UVPR, UREZTXT2, UZK)
    values (805, 811, '90010', 1, 'M', 'P', 'VSEOB1', '2026', '10', '26130001', 70);
    update FDOPARAM set OBOR = 'VSEOB1', MINPRIJAT = 60 where FID = 1)");
  QString keys, answers;
  for (int question = 1; question <= 80; ++question) {
    const QString column = ", T" + QString::number(question).rightJustified(2, '0') + " = ";
    // Positions run from 1 to 20 within each block of twenty questions. Only 41 and 42 are
    // exchanged, so an answer to question 41 must turn up under question 42 of the base variant.
    const int position = question == 41 ? 2 : question == 42 ? 1 : (question - 1) % 20 + 1;
    keys += column + QString::number(position);
    answers += column + "'23415'";
  }
  // Every piece of keys and answers begins with a comma, so the statement needs an assignment
  // before them; UZJE gets the value it already has.
  house.Run("update NUCHTEST set UZJE = 'X'" + keys + " where CTESTU like '%k'; update NUCHTEST set UZJE = 'X'" +
            answers + " where CTESTU like '%m'");
  // The message asks whether to stop the calculation, as variant 4 has no key record. "Ne" lets it
  // go on with the three tests of variant 3.
  ShownMessages said({ "Ne" });
  const std::vector<QuestionShares> shares = AnalyseDistractors(TestGroups()[1]);
  CHECK(said.Take() == "Chybí K záznam pro variantu 4, test: 27140004. Chcete výpočet přerušit ?");
  // Index 41 is question 42. Through '23415' the answer 4 becomes 1 and the answer 2 becomes 3, so
  // shares 0 and 2 get one test of three each. The 9 becomes none of the answers, yet its test
  // stays in the divisor.
  const QuestionShares& chemistry = shares[41];
  CHECK(chemistry[0] == doctest::Approx(100.0 / 3));
  CHECK(chemistry[2] == doctest::Approx(100.0 / 3));
  CHECK(chemistry[5] == 0);
  CHECK(chemistry[6] == 1);
  CHECK(chemistry[7] == 0);
  // Nobody answered question 42 of the variant, which is 41 in the base, so the whole share falls
  // to index 5.
  CHECK(shares[40][5] == doctest::Approx(100));
}

TEST_CASE("statistics of the examination: with several applications a person counts once, with the points of either") {
  TestHouse house(kExamined + R"(;
    update PRIHLASKA set UZK1 = 20.75 where UIDENT = 802;
    update PRIHLASKA set UZK2 = null where UIDENT = 801; update PRIHLASKA set UZK2 = 12 where UIDENT = 805)");
  ApplicantWindow window({ "Ne" });
  QStringList rows;
  const InWindow result("FUchStat", [&](TForm& form) {
    rows = RowsOf(static_cast<MemoryTable&>(*Named<DataGrid>(form, "SGStat").Data()));
  });
  // Puts itself off until the progress window is visible, then clicks its button. It has to be
  // queued before the menu click, which returns only after the windows are done, and it must
  // outlive that click because it refers to itself.
  const std::function<void()> start = [&] {  // once the question is answered
    TFPokrok& progress = TFPokrok::The();
    progress.Visible() ? progress.BPracuj.Click() : Later(start);
  };
  Later(start);
  window->MStat.OnClick(nullptr);
  REQUIRE(rows.size() == 9);
  // (40 + 20.75 + 30) / 3 = 30.25, so person 811 counts with the 40 of 801 and not with the 50 of
  // 805.
  CHECK(rows[0].endsWith("|3|30.25|62"));
  // 801 has no points here, so 811 brings the 12 of 805: (12 + 10 + 10) / 3 = 10.67.
  CHECK(rows[1].endsWith("|3|10.67|1"));
}
