/*
 * Drives the ranking, mass admission and half-field forms against a test database and checks what
 * they write to the applications. Each case builds an AdmissionBatch from SQL column settings,
 * opens a form from its menu item, lets a callback fill in controls, and compares both the
 * messages and the columns read back. The list of answers given to a batch replies to the form's
 * questions in turn, so the order of the runs matters. QuickSelectionWhere, CurrentFaculty and
 * SettingsForTests() are shared state outside the batch, and a case sets them before the run that
 * depends on them.
 */
#include <QScopedValueRollback>

#include "failing_statement.h"
#include "programs/applicant/admission/admission_batch.h"
#include "programs/applicant/record/application_before_post.h"

// First and last place of a tied group. Applications() puts "|" between columns and a space
// between rows, leaves a null empty, and goes by application number whatever SortBy did to the
// list.
static const QString kPlaces = "UPORADI, UPORADI2";

TEST_CASE("ranking by the total: ties share a range, and every field begins anew") {
  AdmissionBatch batch(
      Applicant(1, "A", "UZK = 85, UVPR = '30'") + Applicant(2, "B", "UZK = 90, UVPR = '30'") +
      Applicant(3, "C", "UZK = 85, UVPR = '10'") +
      Applicant(4, "Uzavřený", "UZK = 85, UVPR = '30', USPIS = 'U', UPORADI = 9, UPORADI2 = 9") +
      Applicant(5, "Pod limitem", "UZK = 95, UVPR = '20'") + Applicant(6, "Bez zkoušky", "UVPR = '71'") +
      Applicant(7, "Jiný obor", "UZK = 10, UVPR = '30', UOBOR = 'NINF'") +
      Applicant(8, "Jiná fakulta", "UZK = 99, UFAK = '90020'") +
      Applicant(9, "Loňský", "UZK = 99, UVPR = '30', USKR = '2026'") +
      Applicant(10, "Druhý běh", "UZK = 88, UVPR = '30', UBEH = '2'") + Applicant(11, "Nepřišel", "UVPR = '21'"));
  // Who needs no examination is the first; closed files hold their places, and who is below a minimum comes behind.
  CHECK(batch.WorkInModal(batch->MPoradi, "FGenPor", [](TForm&) {}) == "");
  // Application 6 is first and 2 second with 90 points. Applications 1, 3 and 4 share 85 and so
  // the range 3 to 5, though 4 is closed and keeps its stored 9|9. Application 5 is sixth in spite
  // of its 95 points, and 11 is seventh. Another field, year or round starts from 1, and the other
  // faculty gets nothing.
  CHECK(batch.Applications(kPlaces) == "3|5 2|2 3|5 9|9 6|6 1|1 1|1 | 1|1 1|1 7|7");

  QuickSelectionWhere = "UIDENT in (1, 2, 7)";
  CHECK(batch.WorkInModal(batch->MPoradi, "FGenPor", [](TForm& form) { Fill(form, "EPoradiOd", "101"); }) == "");
  // Only the three selected rows change. Application 1 no longer ties with 3 and 4, which are
  // outside the selection, and with a starting number given the count runs on into the other
  // field, so 7 gets 103.
  CHECK(batch.Applications(kPlaces) == "102|102 101|101 3|5 9|9 6|6 1|1 103|103 | 1|1 1|1 7|7");

  CHECK(batch.WorkInModal(batch->MPoradi, "FGenPor", [](TForm& form) { Tick(form, { "chbNull" }); })
            .starts_with("Počet uchazečů ze seznamu, kteří mají pořadí: 3"));
  CHECK(batch.Applications(kPlaces) == "| | 3|5 9|9 6|6 1|1 | | 1|1 1|1 7|7");
}

TEST_CASE("ranking a part of a field: the office is asked when others have places there, but for another round") {
  AdmissionBatch batch(Applicant(1, "A", "UZK = 50, UVPR = '30', UPORADI = 1") +
                           Applicant(2, "Bez pořadí", "UZK = 90, UVPR = '30'") +
                           Applicant(3, "Jiný obor", "UZK = 60, UVPR = '30', UPORADI = 1, UFID = 2, UOBOR = 'NINF'"),
                       { "Ne" });
  QuickSelectionWhere = "UIDENT = 2";
  const auto rank = [&] { return batch.WorkInModal(batch->MPoradi, "FGenPor", [](TForm&) {}); };
  batch.House.Run("insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (951, 1, 'ROZH', sysdate)");
  // Only application 1 is counted: 3 also has a place outside the selection, but in another field.
  // The answer "Ne" leaves application 2 without a place.
  CHECK(rank().find("pořadí mají a v seznamu nejsou: 1") != std::string::npos);
  CHECK(batch.Applications("UPORADI") == "1  1");
  // In another round application 2 competes with nobody who has a place, so no question comes and
  // it may also be first.
  batch.House.Run("update PRIHLASKA set UBEH = '2' where UIDENT = 2");
  CHECK(rank() == "");
  CHECK(batch.Applications("UPORADI") == "1 1 1");
}

TEST_CASE("ranking by an examination follows the list, and asks when the list is in another order") {
  AdmissionBatch batch(Applicant(1, "A", "UZK2 = 20") + Applicant(2, "B", "UZK2 = 30") +
                           Applicant(3, "C", "UZK2 = 20") + Applicant(4, "Loňský", "UZK2 = 25, USKR = '2026'"),
                       { "Ne" });
  SettingsForTests().RankingByExamAllowed.Stars = "*";
  const auto byInterview = [](TForm& form) { Choose(form, "RGUZk", 2); };
  CHECK(batch.WorkInModal(batch->MPoradi, "FGenPor", byInterview).find("není seřazen") != std::string::npos);
  CHECK(batch.Applications(kPlaces) == "| | | |");
  batch.SortBy({ "UZK2 desc" });
  CHECK(batch.WorkInModal(batch->MPoradi, "FGenPor", byInterview) == "");
  // Last year's 25 points stand between the 30 and the 20s in the sorted list, yet take no place
  // from this year: 30 is first, both 20s share 2 to 3, and application 4 is first in its own
  // year.
  CHECK(batch.Applications(kPlaces) == "2|3 1|1 2|3 1|1");
}

TEST_CASE("ranking by an examination, or by the sum of places: who has missed it stands behind all others") {
  AdmissionBatch batch(
      Applicant(1, "Nepřišel", "UZK_PORADI = 0") + Applicant(2, "B", "UVPR = '30', UZK1 = 30, UZK_PORADI = 2") +
          Applicant(3, "C", "UVPR = '20', UZK1 = 20, UZK_PORADI = 6") +
          Applicant(4, "Odešel", "UVPR = '21', UZK1 = 25, UZK_PORADI = 1") + Applicant(5, "Bez zkoušky", "UVPR = '71'"),
      { "Ne" });
  SettingsForTests().RankingByExamAllowed.Stars = "*";
  SettingsForTests().PerExamRankingFaculty = "90010";
  // The expected places go by application number. By UZK1 the order is 5, 2, 4, 3, 1, so UVPR 21
  // does not push application 4 back when its 25 points count. By the sum of places it is 5, 2, 3,
  // 1, 4: a sum of 0 or UVPR 21 puts 1 and 4 last, although their sums are the smallest.
  const std::tuple<QString, int, std::string> rankings[] = { { "UZK1 desc", 1, "5 2 4 3 1" },
                                                             { "UZK_PORADI", 9, "4 2 3 5 1" } };
  for (const auto& [order, exam, places] : rankings) {
    // The list must already follow the chosen ranking, or the form asks about its order. Nulls
    // come first, so applications 1 and 5 lead the list and the form itself has to tell the one
    // who missed the test from the one who needs none.
    batch.SortBy({ order + " nulls first", "UIDENT" });
    CHECK(batch.WorkInModal(batch->MPoradi, "FGenPor", [&](TForm& form) { Choose(form, "RGUZk", exam); }) == "");
    CHECK(batch.Applications("UPORADI") == places);
  }
  {  // Half of his answer sheet was not read. Where the tests are written, that leaves his result as it is.
    // Application 4 now has UVPR 30 but no UZK2, while 2 and 3 have both tests. It still ends
    // fifth with the smallest sum.
    batch.House.Run(
        "update PRIHLASKA set UZK2 = 5, UZK2_PORADI = 1 where UIDENT in (2, 3); update PRIHLASKA set UVPR = '30' where UIDENT = 4");
    CHECK(batch.WorkInModal(batch->MPoradi, "FGenPor", [](TForm& form) { Choose(form, "RGUZk", 9); }) == "");
    CHECK(batch.Applications("UPORADI") == "4 2 3 5 1");
    batch.House.Run(
        "update PRIHLASKA set UZK2 = null, UZK2_PORADI = null; update PRIHLASKA set UVPR = '21' where UIDENT = 4");
  }
  batch.House.Run("update PRIHLASKA set UZK1_PORADI = decode(UIDENT, 2, 1, 4, 2, 3, 3)");
  const auto bySum = [&] {
    return batch.WorkInModal(batch->MPoradi, "FGenPor", [](TForm& form) { Choose(form, "RGUZk", 9); });
  };
  CHECK(bySum() == "");
  // Places 1, 2, 3 matched 30, 25 and 20 points. With 28 points application 3 beats application 4
  // but still holds the place behind it.
  batch.House.Run("update PRIHLASKA set UZK1 = 28 where UIDENT = 3");  // a corrected test
  CHECK(bySum().find("neodpovídá bodům: 1") != std::string::npos);
}

TEST_CASE("places and admissions do not rest on totals that wait to be computed again, unless the user says so") {
  AdmissionBatch batch(Applicant(1, "A", "UZK1 = 9, UZK = 1, UVPRPREPOCITAT = 'A'") + Applicant(2, "B", "UZK = 2") +
                           Applicant(3, "Jinde", "UFAK = '90020', UVPRPREPOCITAT = 'A'"),
                       { "Ne", "Ne", "Ano" });
  const auto rank = [&] { return batch.WorkInModal(batch->MPoradi, "FGenPor", [](TForm&) {}); };
  // Application 3 waits for a new total too, but belongs to another faculty and is not counted.
  CHECK(rank().find("nutno přepočítat výsledek přijímacího řízení: 1") != std::string::npos);
  CHECK(batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "1"); }) != "");
  CHECK(batch.Applications(kPlaces + ", UVPR") == "||90 ||90 ||90");
  Click(*FindForm("FUchPrij"), "BZmiz");
  // The third answer is "Ano", so the stored totals decide: application 1 is second with UZK 1,
  // although its UZK1 is 9.
  rank();
  CHECK(batch.Applications(kPlaces) == "2|2 1|1 |");
}

TEST_CASE(
    "who has failed only by the former limits loses his place behind all others, and the order waits for a new one") {
  AdmissionBatch batch(R"(;
    update FDOPARAM set MINPRIJAT = null, MINB2 = 10)" +
                           Applicant(1, "A", "UZK1 = 30, UZK2 = 20") + Applicant(2, "B", "UZK1 = 55, UZK2 = 5"),
                       { "Ne" });
  const auto recount = [] {
    for (const int key : { 1, 2 }) ChangeApplication(key);
  };
  recount();
  CHECK(batch.WorkInModal(batch->MPoradi, "FGenPor", [](TForm&) {}) == "");
  // Application 2 has more points, but its UZK2 of 5 is under the minimum of 10, so it gets UVPR
  // 20 and stands behind.
  CHECK(batch.Applications("UZK, UVPR, UPORADI") == "50|30|1 60|20|2");
  batch.House.Run("update FDOPARAM set MINB2 = 5");
  recount();
  // With the minimum at 5 the same result passes. The recount clears the place that rested on the
  // failure and leaves the place of application 1 alone.
  CHECK(batch.Applications("UZK, UVPR, UPORADI") == "50|30|1 60|30|");

  batch.SortBy({ "UPORADI" });
  const std::string asked = batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "1"); });
  CHECK_MESSAGE(asked.find("nemají pořadí: 1") != std::string::npos, asked);
  CHECK(batch.Applications("UVPR") == "30 30");
}

TEST_CASE("ranking that fails gives nobody a place without those beside him") {
  AdmissionBatch batch(Applicant(1, "A", "UZK = 3") + Applicant(2, "B", "UZK = 2"));
  QStringList outcomes;
  // Pass n makes the nth statement of the ranking fail, until a pass ends without reaching it;
  // that one is the undisturbed run. The limit of 50 outcomes only stops a loop that would never
  // get there.
  for (int n = 1; outcomes.size() < 50; ++n) {
    batch.House.Run("update PRIHLASKA set UPORADI = null, UPORADI2 = null");
    bool reached = false;
    const InWindow window("FGenPor", [&](TForm& form) {
      // Created inside the callback, so that neither the reset above nor the reading of places
      // below counts as a statement or fails.
      const FailingStatement failing(batch.House, n);
      Click(form, "BPracuj");
      reached = failing.Reached();
    });
    const std::string said = batch.Run(batch->MPoradi);
    outcomes << QString::fromStdString(batch.Applications(kPlaces));
    if (!reached) break;
    CHECK_MESSAGE(said != "", n);
  }
  outcomes.removeDuplicates();
  // Duplicates keep their first position, so the empty outcome has to come first and the complete
  // one second; a single place without the other would add a third entry.
  CHECK(outcomes == QStringList{ "| |", "1|1 2|2" });
}

TEST_CASE("places in single examinations are dense, and the late test is placed among them") {
  // Ends in an open assignment, so whatever is appended must begin with the value of UZK1.
  const QString other = "UFAK = '90020', UOBOR = 'VSEOB', USPIS = null, UZK1 = ";
  AdmissionBatch batch(
      Applicant(1, "A", other + "28") + Applicant(2, "B", other + "30") + Applicant(3, "C", other + "28") +
      Applicant(4, "D", other + "25, UZK2 = 5") + Applicant(5, "Nepřišel", other + "null, UZK1_PORADI = 7") +
      Applicant(6, "Nejlepší později", other + "null, UDOD = '6'") +
      Applicant(7, "Poslední později", other + "null, UDOD = '6'") +
      Applicant(8, "Jinde", "UZK1 = 99, UOBOR = 'VSEOB'") + Applicant(9, "Loňský", other + "29, USKR = '2026'"));
  SettingsForTests().PerExamRankingFaculty = "90020";
  const QScopedValueRollback faculty(CurrentFaculty, QString("90020"));
  const auto rank = [&](int fields) {
    const InWindow window("FGenPor", [&](TForm& form) {
      Choose(form, "rgUzkPoradiObory", fields);
      Click(form, "Button1");
    });
    CHECK(batch.Run(batch->MPoradi).find("Generovani poradi dokonceno.") != std::string::npos);
  };
  rank(2);
  // Equal points share a place and leave no gap: 30, 28, 28, 25 give 1, 2, 2, 3. Application 4
  // adds its first place in UZK2 to make 4. The old place 7 of the absent applicant is cleared and
  // his sum is 0.
  CHECK(batch.Applications("UZK1_PORADI, UZK_PORADI") == "2|2 1|1 2|2 3|4 |0 |0 |0 | 1|1");
  batch.House.Run("update PRIHLASKA set UZK1 = 31 where UIDENT = 6; update PRIHLASKA set UZK1 = 1 where UIDENT = 7");
  rank(4);
  // Places already given do not move. The late 31 points share first place with 30, and the late 1
  // point gets the last existing place, 3, not a new fourth.
  CHECK(batch.Applications("UZK1_PORADI") == "2 1 2 3  1 3  1");
}

TEST_CASE("half-fields: places within the capacity, and who has a partner") {
  const QString half = "UFID = 901, UOBOR = 'AJ', UZK = ";
  AdmissionBatch batch(
      R"(;
      insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UPLATI, DVOUOBOR, MINB1, MINTALENT, MAXUCH)
      select U, '90010', 'B', 'D', O, 'T', '2', 20, 45, '3'
        from (select 901 U, 'AJ' O from DUAL union all select 902, 'NJ' from DUAL union all select 903, 'FJ' from DUAL);
      insert into KATEDRA_NESLUC (OBOR1, OBOR2) values ('FJ', 'AJ'))" +
      Applicant(1, "A", half + "50") + Applicant(2, "B", half + "48") + Applicant(3, "C", half + "48") +
      Applicant(4, "D", half + "46") + Applicant(5, "Málo", half + "40, UZK7 = 1, UZK8 = 1") +
      Applicant(6, "Uzavřený", half + "60, USPIS = 'U'") +
      Applicant(11, "A", "UOIDENT = 1001, UFID = 902, UOBOR = 'NJ', UZK = 46") +
      Applicant(12, "B", "UOIDENT = 1002, UFID = 903, UOBOR = 'FJ', UZK = 46") +
      Applicant(13, "C loni",
                "UOIDENT = 1003, UFID = 902, UOBOR = 'NJ', UZK = 99, USKR = '2026', UZK6 = 99, UZK7 = 4") +
      Applicant(14, "Vzal zpět", half + "70, UZASTAVENEPRIJRIZ = 'A'") +
      Applicant(15, "D vzal zpět", "UOIDENT = 1004, UFID = 902, UOBOR = 'NJ', UZK = 70, UZASTAVENEPRIJRIZ = 'A'"));
  SettingsForTests().HalfFieldFaculty = "90010";
  const auto run = [&](TMenuItem& round) {
    return batch.WorkInModal(round, "FUMCSkor", [](TForm& form) {
      Choose(form, "rgJazyk", 0);
      Choose(form, "rgPR", 0);
    });
  };
  CHECK(run(batch->MVyber1) == "");
  // Only 1 and 11 form a valid pair. The partner of 2 is in a field that may not be combined with
  // AJ, that of 3 is from last year, and that of 4 has withdrawn. The closed application and last
  // year's are not written to.
  CHECK(batch.Applications("UZK6") == "99 0 0 0 0  99 0 99 0 0");
  batch.House.Run("update PRIHLASKA set UZK6 = null, UVPRPREPOCITAT = decode(UIDENT, 1, 'A')");
  CHECK(run(batch->MVyber3).starts_with("Počet přihlášek, u nichž je nutno přepočítat výsledek přijímacího řízení: 1"));
  // The closed application takes the first place, a withdrawn one none; equal points at the end of the capacity are all
  // in.
  CHECK(batch.Applications("UZK7, UZK8") == "2|1 3|1 3|1 5| | | 1|1 1|1 4| | |");
  // The run marks this year's open applications for a new computation, withdrawn ones included;
  // the closed one and last year's stay unmarked.
  CHECK(batch.Applications("nvl(UVPRPREPOCITAT, '-')") == "A A A A A - A A - A A");
}
