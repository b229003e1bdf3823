/*
 * Drives the batch windows of the applicant program as a user would and checks what they leave in
 * the database. Each test builds an AdmissionBatch with its own applicants and answers, fills a
 * window through Work or WorkInModal, and compares columns read by Applications in the order of
 * UIDENT, where an empty value shows as a doubled or trailing space. Batch windows stay open, so a
 * null command means one more run in the same window. The list is shared state: a filter has to be
 * set before the list is reopened, and an update made after that plays a colleague's change.
 */
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "common/feature_switches.h"
#include "failing_statement.h"
#include "platform/desktop/open_file.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "programs/applicant/admission/admission_batch.h"
#include "programs/one_by_one.h"
#include "statement_tap.h"

// Epocet counts persons. With 2, the first run puts person 1001 and both applications of person
// 1002 into group 7, which makes three rows for two places. The closed application 4 keeps its x
// and uses no place, so 5 and 6 are left for the next group.
TEST_CASE("groups: a group is filled with people, not with their further applications") {
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "B") + Applicant(3, "B", "UOIDENT = 1002") +
                       Applicant(4, "Uzavřený", "USPIS = 'K', UKOM = 'x'") + Applicant(5, "C") + Applicant(6, "D"));
  // Just the persons 1001 and 1002 get birth numbers, 0801010001 and 0801010002. Oracle puts nulls
  // last in an ascending sort, so these two lead the list and the applications 2 and 3 of one
  // person stand side by side.
  batch.House.Run("update OSOBA set ORODC = '080101000' || (OIDENT - 1000) where OIDENT in (1001, 1002)");
  batch.SortBy({ "URODC", "UIDENT" });
  batch.Work(&batch->MSkup, "FUchKruh", [](TForm& form) {
    Fill(form, "Ekruh", "7");
    Fill(form, "Epocet", "2");
    Tick(form, { "chbDleRC", "chbPrerusovat" });
  });
  CHECK(batch.Applications("UKOM") == "7 7 7 x  ");
  // Nobody without a birth number is taken for the same person.
  TForm& window = *FindForm("FUchKruh");
  // After a run the window steps on by itself: the field already offers group 8, while the label
  // still reports the finished group 7 with its 2 persons. The next run therefore needs no input.
  CHECK(Named(window, "Ekruh").Text() == "8");
  CHECK(Named(window, "Ltext").Text() == "Skupina: 7 Počet: 2");
  batch.Work(nullptr, "FUchKruh", [](TForm&) {});
  CHECK(batch.Applications("UKOM") == "7 7 7 x 8 8");

  batch.SortBy({ "UIDENT" });
  // With the cycle ticked, Epocet is the number of groups and not their size: the applicants get
  // 1, 2, 3 and then 1, 2 again. The closed application 4 takes no turn, so 5 starts the second
  // round. Here the two applications of person 1002 get different groups, 2 and 3.
  batch.Work(&batch->MSkup, "FUchKruh", [](TForm& form) {
    Choose(form, "RGod", 0);
    Fill(form, "Ekruh", "1");
    Fill(form, "Epocet", "3");
    Tick(form, { "chbCyklus" });
  });
  CHECK(batch.Applications("UKOM") == "1 2 3 x 1 2");
  Click(window, "BZmiz");
}

TEST_CASE("groups: latecomers get one beside those who keep theirs, and a further application that of its person") {
  // The same data runs under both answers. With Ne, 1 and 5 keep their groups 3 and 4, application
  // 3 takes over the 3 of its person 1001, and 2 and 4 get the new 8. With Ano everybody ends in
  // 8.
  for (const auto& [answer, groups] : { std::pair("Ne", "3 8 3 8 4"), { "Ano", "8 8 8 8 8" } }) {
    // No birth number is set here. Application 3 is still matched with 1, because both point to
    // person 1001.
    AdmissionBatch batch(Applicant(1, "A", "UKOM = '3'") + Applicant(2, "B") + Applicant(3, "A", "UOIDENT = 1001") +
                             Applicant(4, "C") + Applicant(5, "D", "UKOM = '4'"),
                         { answer });
    batch.SortBy({ "URODC", "UIDENT" });
    const std::string said = batch.Work(&batch->MSkup, "FUchKruh", [](TForm& form) {
      Fill(form, "Ekruh", "8");
      // Nine places for five applications, so the count does not decide who gets a group.
      Fill(form, "Epocet", "9");
      Tick(form, { "chbCyklus" }, false);
      Tick(form, { "chbDleRC" });
    });
    // The two are 1 and 5. Application 3 is not counted among them, as it has no group of its own
    // yet, only one to take over.
    CHECK_MESSAGE(said.find("už mají vyplněnou skupinu: 2") != std::string::npos, said);
    CHECK(batch.Applications("UKOM") == groups);
    Click(*FindForm("FUchKruh"), "BZmiz");
  }
}

TEST_CASE("examinations: whoever has a term or a result keeps it, unless the user wants otherwise") {
  // There is one applicant for each case: 1 and 4 have nothing, 2 has a term, 3 has a result
  // without a term, and 5 has a substitute term on the 20th.
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "B", "UPDAT1 = date '2027-06-01'") +
                           Applicant(3, "C", "UZK1 = 50") + Applicant(4, "D") +
                           Applicant(5, "Náhradní", "UNT1 = 'A', UPDAT1 = date '2027-06-20'") +
                           "; update FDOPARAM set UZKCAST1 = 'MAT', TERM1 = 1 where FID = 1",
                       { "Storno", "Ne", "Ano" });
  TMenuItem* command = &batch->MZkous;
  // The rounds use up the three answers in turn. Storno writes nothing, not even for 1 and 4 who
  // were free. Ne gives the 10th to 1 and 4. Ano gives it to 2 and 3 as well, but the substitute
  // term of 5 stays on the 20th even then.
  for (const char* days : { " 01.   20.", "10. 01.  10. 20.", "10. 10. 10. 10. 20." }) {
    // The exchange hands over the menu item once and leaves null behind, so the first round opens
    // the window and the other two work on in it.
    const std::string said = batch.Work(std::exchange(command, nullptr), "FUchZkouNew", [](TForm& form) {
      // Item 0 begins at the top of the list again. Without it a round would go on behind the last
      // applicant of the round before, and the answers could not be compared on the same people.
      Choose(form, "RGod", 0);
      Choose(form, "rgPro", 0);
      Tick(form, { "chbMist", "chbUKomise" }, false);
      Tick(form, { "chbDH" });
      Fill(form, "eDH", "10.6.2027 8:00");
      Fill(form, "Epocet", "4");
    });
    CHECK_MESSAGE(said.find("nebo mají její výsledek: ") != std::string::npos, said);
    CHECK(batch.Applications("to_char(UPDAT1, 'DD.')") == days);
  }
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("terms and groups: after a look at somebody else the next run goes on where the last one stopped") {
  QString applicants;
  for (int key = 1; key < 5; ++key) applicants += Applicant(key, "A", "UPDAT1 = date '2027-06-01'");
  AdmissionBatch batch(applicants, { "Ano", "Ne" });  // the former terms are to be replaced
  const auto terms = [](const QString& day) {
    // The day is copied into the returned function, so that it does not depend on how long the
    // argument lives.
    return [day](TForm& form) {
      Choose(form, "rgPro", 0);
      Tick(form, { "chbMist", "chbUKomise" }, false);
      Tick(form, { "chbDH" });
      Fill(form, "eDH", day + ".6.2027 8:00");
      Fill(form, "Epocet", "2");
    };
  };
  batch.Work(&batch->MZkous, "FUchZkouNew", terms("10"));
  // This moves the list to applicant 1, as when the user looks somebody up between two runs. The
  // next run must not start from there: 3 and 4 get the 11th, while 1 and 2 keep the 10th from the
  // first run.
  LocateApplication(1);
  batch.Work(nullptr, "FUchZkouNew", terms("11"));
  CHECK(batch.Applications("to_char(UPDAT1, 'DD.')") == "10. 10. 11. 11.");
  Click(*FindForm("FUchZkouNew"), "BZmiz");

  batch.Work(&batch->MSkup, "FUchKruh", [](TForm& form) {
    Tick(form, { "chbCyklus", "chbDleRC" }, false);
    Tick(form, { "chbPrerusovat" });
    Fill(form, "Ekruh", "1");
    Fill(form, "Epocet", "2");
  });
  LocateApplication(1);
  // Nothing is typed. The window has stepped on from group 1 to 2 and keeps the count of 2, so
  // applicants 3 and 4 get group 2, although the list was moved back to 1.
  batch.Work(nullptr, "FUchKruh", [](TForm&) {});
  CHECK(batch.Applications("UKOM") == "1 1 2 2");
  Click(*FindForm("FUchKruh"), "BZmiz");
}

TEST_CASE("terms and groups: last year's applicants get none beside the present ones, but when they are listed alone") {
  // Applicants 1 and 2 both have USKR 2026, but 2 also has UBEH 2 and is treated as a present one.
  // So 1 alone is left over from an earlier procedure.
  AdmissionBatch batch(Applicant(1, "Loňský", "USKR = '2026', UPDAT1 = date '2026-06-01', UKOM = '3'") +
                       Applicant(2, "Letní semestr", "USKR = '2026', UBEH = '2'") + Applicant(3, "A"));
  // Runs the terms and then the groups over the same filter and returns what both have said,
  // joined into one text. Each window is closed after its run, so the next call can open it anew.
  const auto divide = [&](const QString& listed) {
    // The filter has to be in the slot before SortBy is called, because it is SortBy that reopens
    // the list. In the other order the batch would run over the former list.
    CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList(listed);
    batch.SortBy({ "UIDENT" });
    std::string said = batch.Work(&batch->MZkous, "FUchZkouNew", [](TForm& form) {
      Choose(form, "RGod", 0);
      Choose(form, "rgPro", 0);
      Tick(form, { "chbMist", "chbUKomise" }, false);
      Tick(form, { "chbDH" });
      Fill(form, "eDH", "10.6.2027 8:00");
      Fill(form, "Epocet", "9");
    });
    Click(*FindForm("FUchZkouNew"), "BZmiz");
    said += batch.Work(&batch->MSkup, "FUchKruh", [](TForm& form) {
      Choose(form, "RGod", 0);
      Fill(form, "Ekruh", "7");
      Fill(form, "Epocet", "9");
    });
    Click(*FindForm("FUchKruh"), "BZmiz");
    return said;
  };
  const QString columns = "to_char(UPDAT1, 'YYYY'), UKOM";
  // He is expected twice, since the batch of terms and the batch of groups each name him once.
  CHECK(
      QString::fromStdString(divide("UIDENT < 9")).count("Loňský Jan: přihláška je z dřívějšího přijímacího řízení") ==
      2);
  CHECK(batch.Applications(columns) == "2026|3 2027|7 2027|7");
  // Now the last year's applicant is listed without a present one beside him. He is taken like
  // anybody else, and his term of 2026 and group 3 are replaced by 2027 and 7.
  divide("UIDENT = 1");
  CHECK(batch.Applications(columns) == "2027|7 2027|7 2027|7");
}

static const QString kTerm = "to_char(UPDAT1, 'HH24:MI'), UPMIS1, UPBUD1, UKOMISE1, UNT1";

TEST_CASE("examinations: one after another around the break, and the next run goes on") {
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "Uzavřený", "USPIS = 'U', UPMIS1 = 'M1'") + Applicant(3, "B") +
                       Applicant(4, "C") + Applicant(5, "D") + Applicant(6, "E"));
  const auto work = [&](const QString& start, const QString& count) {
    // The start time also tells the first call from the second: 11:20 clicks the menu item,
    // another time works on in the open window. Whoever changes the first time must change this
    // condition with it.
    return batch.Work(start == "11:20" ? &batch->MZkous : nullptr, "FUchZkouNew", [&](TForm& form) {
      Choose(form, "rgPro", 0);
      Tick(form, { "chbMist", "chbUKomise", "chbDH" });
      Fill(form, "EMistZkr", "P1");
      Fill(form, "eUKomise", "2");
      Fill(form, "eDH", "10.6.2027 " + start);
      Fill(form, "EOdstup", "20");
      Fill(form, "EPauzaOd", "12:00");
      Fill(form, "EPauzaDo", "12:30");
      Fill(form, "Epocet", count);
    });
  };
  CHECK(work("11:20", "3") == "");
  // With steps of 20 minutes the three get 11:20, 11:40 and 12:00, but 12:00 falls into the break
  // and becomes 12:30, its end. The place typed as P1 is stored as room M2 and building B2. The
  // closed application 2 keeps its M1 and takes no time, and 5 and 6 are beyond the count of 3.
  CHECK(batch.Applications(kTerm) == "11:20|M2|B2|2|N |M1||| 11:40|M2|B2|2|N 12:30|M2|B2|2|N |||| ||||");
  // Two applicants are left for a count of 9. The run goes to the end of the list, gives them
  // 14:00 and 14:20 and says nothing about the unused places.
  CHECK(work("14:00", "9") == "");
  CHECK(batch.Applications("to_char(UPDAT1, 'HH24:MI')") == "11:20  11:40 12:30 14:00 14:20");
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("examinations: who is called for another field at the same time is named") {
  // The first person applies for two fields, the second one sits a common part in one room.
  AdmissionBatch batch(
      Applicant(1, "A", "UUDAT1 = date '2027-06-10' + 8/24, UUMIS1 = 'M1'") + Applicant(2, "A") +
      Applicant(3, "B", "UUDAT1 = date '2027-06-10' + 8.5/24, UUMIS1 = 'M2'") + Applicant(4, "B") +
      "; update PRIHLASKA set UOIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 1) where UIDENT = 2"
      "; update PRIHLASKA set UOIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 3) where UIDENT = 4");
  // The list holds just the second application of each person. The times of the applications 1 and
  // 3, which are outside it, must still be found through the person.
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList("UIDENT in (2, 4)");
  batch.SortBy({ "UIDENT" });
  const std::string said = batch.Work(&batch->MZkous, "FUchZkouNew", [](TForm& form) {
    Choose(form, "rgPro", 0);
    Tick(form, { "chbMist", "chbDH" });
    Tick(form, { "chbUKomise" }, false);
    Fill(form, "EMistZkr", "P1");
    Fill(form, "eDH", "10.6.2027 8:10");
    Fill(form, "EOdstup", "20");
    Fill(form, "Epocet", "2");
  });
  // Person 1001 is called to room M1 at 08:00 and now gets 08:10 for application 2, which is a
  // clash. The other person gets 08:30 in P1, the room stored as M2, where application 3 already
  // has him at 08:30. That is one sitting, so the message has to end with the first person.
  CHECK_MESSAGE(said.ends_with("10.06.2027 08:00 (1) a BINF 08:10 (2)"), said);
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("examinations: the next list begins where the committee is free") {
  // Applicant 1 occupies committee 2 at 09:00. He is kept out of the list by the filter below, so
  // the batch has to look for him in the database and not among the listed ones.
  AdmissionBatch batch(Applicant(1, "A", "UPDAT1 = date '2027-06-10' + 9/24, UPMIS1 = 'M2', UKOMISE1 = '2'") +
                           Applicant(2, "B") + Applicant(3, "C"),
                       { "Ne" });
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList("UIDENT in (2, 3)");
  batch.SortBy({ "UIDENT" });
  const auto work = [&](const QString& hour) {
    return batch.Work(hour == "8:40" ? &batch->MZkous : nullptr, "FUchZkouNew", [&](TForm& form) {
      Choose(form, "rgPro", 0);
      Tick(form, { "chbUKomise", "chbDH" });
      Tick(form, { "chbMist" }, false);
      Fill(form, "eUKomise", "2");
      Fill(form, "eDH", "10.6.2027 " + hour);
      Fill(form, "EOdstup", "20");
      Fill(form, "Epocet", "9");
    });
  };
  // From 8:40 in steps of 20 minutes the second applicant would come at 9:00, when the committee
  // has applicant 1. The answer Ne stops the run before anything is stored.
  CHECK(work("8:40").c_str() == doctest::Contains("má v tu dobu už jiné uchazeče: 1"));
  // 9:20 is just one step after the 9:00 of the other applicant, so it does not count as a clash.
  // The exact times below also prove that the refused run has left nothing behind.
  CHECK(work("9:20") == "");
  CHECK(batch.Applications("to_char(UPDAT1, 'HH24:MI')") == "09:00 09:20 09:40");
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("examinations: more than fit into a day are not called at night, but on the next day") {
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "B") + Applicant(3, "C") + Applicant(4, "D"), { "Ne" });
  const auto work = [&](const QString& start) {
    // Both starts on the 10th click the menu item, so the second one does it while the window is
    // already open. The start on the 11th works on in that window.
    return batch.Work(start.startsWith("10.") ? &batch->MZkous : nullptr, "FUchZkouNew", [&](TForm& form) {
      Choose(form, "rgPro", 0);
      Tick(form, { "chbMist", "chbUKomise" }, false);
      Tick(form, { "chbDH" });
      Fill(form, "eDH", start);
      Fill(form, "EOdstup", "20");
      Fill(form, "Epocet", "4");
    });
  };
  CHECK(work("10.6.2027").c_str() == doctest::Contains("datum a čas zkoušky"));  // an hour is needed to begin with
  // Four applicants from 19:20 would get 19:20, 19:40, 20:00 and 20:20. The time 20:00 is the
  // first one that is questioned, and the answer Ne ends the run there, but the two terms before
  // it stay stored.
  CHECK(work("10.6.2027 19:20").c_str() == doctest::Contains("termín by vyšel až na 10.06.2027 20:00"));
  // The run goes on with the third applicant, who had got nothing, and the times start anew from
  // the typed one: 08:00 and 08:20.
  CHECK(work("11.6.2027 8:00") == "");
  CHECK(batch.Applications("to_char(UPDAT1, 'DD. HH24:MI')") == "10. 19:20 10. 19:40 11. 08:00 11. 08:20");
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("examinations: all come to a written one at once and in person, whatever was chosen for the list before") {
  // The switch is global, so the rollback puts it back when the test ends, also when it ends by an
  // exception.
  const QScopedValueRollback coded(ExamPartsAreCoded, true);
  // The same two examinations are set once by the code of the part and once by the number of the
  // term, and both ways must store the same. By the term, the number 3 is item 2 of rgPro and 1 is
  // item 0.
  for (const bool byPart : { true, false }) {
    CAPTURE(byPart);
    // TERM1 and TERM2 say in which term the first and the second part are held, here the terms 1
    // and 3.
    AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "B") + "; update FDOPARAM set TERM1 = 1, TERM2 = 3");
    const auto divide = [&](const char* part, int term, const std::function<void(TForm&)>& choose) {
      batch.Work(&batch->MZkous, "FUchZkouNew", [&](TForm& form) {
        Choose(form, "rgPro", byPart ? 5 : term - 1);
        if (byPart) Fill(form, "eCastZk", part);
        Tick(form, { "chbMist", "chbUKomise" }, false);
        Tick(form, { "chbDH" });
        Fill(form, "eDH", "10.6.2027 8:00");
        Fill(form, "Epocet", "2");
        // This is called last, so that each examination can add its own fields to the common ones
        // filled above.
        choose(form);
      });
      Click(*FindForm("FUchZkouNew"), "BZmiz");
    };
    // The oral one is set first, with a gap of 15 minutes and a note for those who take it from a
    // distance. Both would spoil the written one if they were carried over to the next window.
    divide("POH", 3, [](TForm& form) {
      Tick(form, { "chbUPoznDist" });
      Fill(form, "eUPoznDist", "z domova");
      Fill(form, "EOdstup", "15");
    });
    // Nothing is added here, neither a gap nor the note. The first examination gave 08:00 and
    // 08:15, but this one must give 08:00 to both, and UPOZNDIST1 must stay empty.
    divide("MAT", 1, [](TForm&) {});
    CHECK(batch.Applications("to_char(UUDAT1, 'HH24:MI'), UPOZNDIST3, to_char(UPDAT1, 'HH24:MI'), UPOZNDIST1") ==
          "08:00|z domova|08:00| 08:15|z domova|08:00|");
  }
}

TEST_CASE("examinations: who has withdrawn takes no place, and a new committee leaves a substitute term one") {
  AdmissionBatch batch(Applicant(1, "A", "UNT1 = 'A', UPDAT1 = date '2027-06-20'") +
                       Applicant(2, "Vzal zpět", "UZASTAVENEPRIJRIZ = 'A', UKOMISE1 = '1'") + Applicant(3, "B"));
  // Giving no command means a second run in the same window. Item 0 of RGod makes both runs begin
  // with applicant 1.
  const auto give = [&](TMenuItem* command, const QString& committee) {
    return batch.Work(command, "FUchZkouNew", [&](TForm& form) {
      Choose(form, "RGod", 0);
      Choose(form, "rgPro", 0);
      Tick(form, { "chbMist", "chbDH" }, false);
      Tick(form, { "chbUKomise" });
      Fill(form, "eUKomise", committee);
      Fill(form, "Epocet", "2");
    });
  };
  const std::string said = give(&batch->MZkous, "2");
  CHECK_MESSAGE(said.find("Vzal zpět Jan: přijímací řízení je zastavené") != std::string::npos, said);
  // The count of 2 is filled by 1 and 3, because 2 has withdrawn and takes no place. He keeps his
  // committee 1. Applicant 1 changes the committee, but his mark A of a substitute term must not
  // be lost by it.
  CHECK(batch.Applications("UKOMISE1, UNT1") == "2|A 1| 2|");
  // An empty committee takes it away. This time the withdrawn applicant is not passed over: 1 and
  // 2 are the two that are counted, both are emptied, and 3 keeps committee 2.
  give(nullptr, "");
  CHECK(batch.Applications("UKOMISE1, UNT1") == "|A | 2|");
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("the day of the enrolment is not given to the refused, unless an examination is held then") {
  // The second value of each pair is the list of days. Without an examination in term 5 the
  // refused 3, 5 and 6 get no day, while 4, who was admitted on appeal, gets one. When TERM2 is 5,
  // an examination is held in that term, and all six get the 10th.
  for (const auto& [term, days] : { std::pair("null", "10. 10.  10.  "), { "5", "10. 10. 10. 10. 10. 10." } }) {
    CAPTURE(term);
    AdmissionBatch batch(QString("; update FDOPARAM set TERM2 = %1 where FID = 1").arg(term) +
                         Applicant(1, "Přijatý", "UVPR = '10', UPRIJAT = 'A'") + Applicant(2, "Nerozhodnutý") +
                         Applicant(3, "Nepřijatý", "UVPR = '20'") +
                         Applicant(4, "Na odvolání", "UVPR = '20', UVPRPREZKUM = 'R', UPRIJAT = 'A'") +
                         Applicant(5, "Nedostavil se", "UVPR = '91', UDROZH = date '2026-12-01'") +
                         Applicant(6, "Nepřijatý od rána", "UVPR = '10', UPRIJAT = 'A'"));
    // The list was read by the constructor, when applicant 6 was still admitted. The batch has to
    // decide by what the database says now, otherwise he would get a day with the admitted ones.
    batch.House.Run("update PRIHLASKA set UVPR = '20', UPRIJAT = 'N' where UIDENT = 6");
    batch.Work(&batch->MZkous, "FUchZkouNew", [](TForm& form) {
      Choose(form, "RGod", 0);
      // Item 4 is the fifth term, so the day is stored in UDAT5.
      Choose(form, "rgPro", 4);
      Tick(form, { "chbMist", "chbUKomise" }, false);
      Tick(form, { "chbDH" });
      Fill(form, "eDH", "10.9.2027 8:00");
      Fill(form, "Epocet", "6");
    });
    CHECK(batch.Applications("to_char(UDAT5, 'DD.')") == days);
    Click(*FindForm("FUchZkouNew"), "BZmiz");
  }
}

TEST_CASE("examinations: a person sits once for all his listed applications") {
  const QString again = "UOIDENT = 1001";
  // Person 1001 has the applications 1, 2, 3 and 5, of which 3 is closed. Applicant 4 is the
  // second person.
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "A", again) + Applicant(3, "A", again + ", USPIS = 'U'") +
                       Applicant(4, "B") + Applicant(5, "A", again));
  // The quick selection leaves application 5 out, though it is of the same person, and so it must
  // stay empty.
  QuickSelectionWhere = "UIDENT < 5";
  batch.Work(&batch->MZkous, "FUchZkouNew", [](TForm& form) {
    Choose(form, "rgPro", 3);
    Tick(form, { "chbMist", "chbUKomise", "chbDH" }, false);
    Tick(form, { "chbUPoznDist", "chbDleRC", "chbNT" });
    Fill(form, "eUPoznDist", "z domova");
    Fill(form, "Epocet", "2");
  });
  // The count of 2 means two persons here: 1001 with the applications 1 and 2, and 1004 with 4.
  // Application 3 is closed and 5 is not listed. If applications were counted, 4 would get
  // nothing.
  CHECK(batch.Applications("UPOZNDIST4, UNT4") == "z domova|A z domova|A | z domova|A |");
  Tick(*FindForm("FUchZkouNew"), { "chbUPoznDist" }, false);
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("examinations by their part: a common one is set for all applications of a person") {
  // Application 2 belongs to the person of 1, but to another field, where the same part is held in
  // term 2. Applicant 4 has a field with the part and without a term for it. The added statements
  // start with a semicolon, since they are joined to the insert before them.
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "A", "UOIDENT = 1001, UFID = 2, UOBOR = 'NINF', UDRUH = 'N'") +
                       Applicant(3, "Přijatý", "UVPR = '71'") + Applicant(4, "Bez termínu", "UFID = 9, UOBOR = 'XXX'") +
                       Applicant(5, "A", "UOIDENT = 1001, USPIS = 'U'") + R"(;
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UZKCAST1) values (9, '90010', 'B', 'D', 'XXX', 'MAT');
    update FDOPARAM set TERM1 = 2 where FID = 2)");
  const QScopedValueRollback coded(ExamPartsAreCoded, true);
  const std::string said = batch.Work(&batch->MZkous, "FUchZkouNew", [&](TForm& form) {
    Choose(form, "rgPro", 5);
    Fill(form, "eCastZk", "MAT");
    Tick(form, { "chbMist", "chbUKomise", "chbDH" }, false);
    Tick(form, { "chbDH" });
    Fill(form, "eDH", "10.6.2027 8:00");
    Fill(form, "EOdstup", "30");
    Fill(form, "Epocet", "50");
  });
  // There is no term column into which the time of applicant 4 could be written, so his field is
  // named to the user instead of being passed over in silence.
  CHECK_MESSAGE(said.find("Přihlášky s oborem: XXX") != std::string::npos, said);
  // The person of 1 and 2 gets one time, 08:00, stored in UPDAT1 for the first field and in UPDAT2
  // for the second. With a gap of 30 minutes a second time would be 08:30. The admitted applicant
  // 3 and the closed 5 get none.
  CHECK(batch.Applications("to_char(UPDAT1, 'HH24:MI'), to_char(UPDAT2, 'HH24:MI')") == "08:00| |08:00 | | |");
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE(
    "examinations by their term: a common part is sat once, also when the other application is in the next group") {
  // The text ends with an open assignment, to which each applicant adds the key of his field.
  const QString also = "UOIDENT = 1001, UDRUH = 'N', UOBOR = 'NINF', UFID = ";
  // Person 1001 has three applications: 1 and 3 are examined in MAT, 2 in FYZ. Applicant 4 is
  // another person with MAT.
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "A", also + "9") + Applicant(3, "A", also + "2") +
                       Applicant(4, "B") + R"(;
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UZKCAST1, TERM1) values (9, '90010', 'N', 'D', 'NFYZ', 'FYZ', 1);
    insert into UZKCASTI (KOD, NAZEV, ZKRATKA, SPOLECNA) values ('FYZ', 'Fyzika', 'F', 'A');
    update FDOPARAM set UZKCAST1 = 'MAT', TERM1 = 1 where FID in (1, 2))");
  const QScopedValueRollback coded(ExamPartsAreCoded, true);
  // Runs one group of two and returns the terms of all four, so that each check also shows that
  // the others have not moved.
  const auto work = [&](TMenuItem* command, const QString& when) {
    batch.Work(command, "FUchZkouNew", [&](TForm& form) {
      Choose(form, "rgPro", 0);
      Tick(form, { "chbMist", "chbUKomise" }, false);
      Tick(form, { "chbDH" });
      Fill(form, "eDH", when);
      Fill(form, "EOdstup", "30");
      Fill(form, "Epocet", "2");
    });
    return batch.Applications("to_char(UPDAT1, 'DD. HH24:MI')");
  };
  // Application 2 is of the same person as 1, but of another part, so it gets a time of its own,
  // 08:30, and fills the second place.
  CHECK(work(&batch->MZkous, "10.6.2027 8:00") == "10. 08:00 10. 08:30  ");
  // Application 3 has the part of 1 and takes over its time from the 10th. It does not use up a
  // time of the new day: applicant 4 gets 10:00, the first one, and not 10:30.
  CHECK(work(nullptr, "11.6.2027 10:00") == "10. 08:00 10. 08:30 10. 08:00 11. 10:00");
  batch->QUchaVyber.First();  // everybody gets a new day
  // Moving the list to its start makes this run take 1 and 2 again. Application 3 still shows the
  // former time of 1, because it belongs to the next group and is not written before its turn.
  CHECK(work(nullptr, "17.6.2027 8:00") == "17. 08:00 17. 08:30 10. 08:00 11. 10:00");
  // Now 3 follows the new time of 1, 17. 08:00, and 4 gets the first time of this run, 09:00.
  CHECK(work(nullptr, "17.6.2027 9:00") == "17. 08:00 17. 08:30 17. 08:00 17. 09:00");
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("examinations: a later application takes over the term of a common part that is not in its list") {
  const QString also = "USKR = '2027', UOIDENT = 1001, UFID = 2, UOBOR = 'NINF', UDRUH = 'N'";
  const QString given = "UPMIS1 = 'M1', UPDAT1 = to_date('10.06.2027 09', 'DD.MM.YYYY HH24')";
  // The choice 0 goes by the term and 5 by the code of the part. Both have to give the same times.
  for (const int kind : { 0, 5 }) {  // by the term, by the part
    for (const char* answer : { "Ne", "Ano" }) {
      CAPTURE(kind);
      CAPTURE(answer);
      // The list below leaves out 1, 4 and 7. Each stands for a term that the batch has to find in
      // the database: 1 has a coming one of the person of 2 and 8, 4 has one that is over, and 7
      // has the same one as the listed 6.
      AdmissionBatch batch(Applicant(1, "A", given) + Applicant(2, "A", also) + Applicant(3, "B") +
                               Applicant(4, "C", "UPDAT1 = date '2026-12-01'") +  // he did not come then
                               Applicant(5, "C", "UOIDENT = 1004") + Applicant(6, "D", given) +
                               Applicant(7, "D", given + ", UOIDENT = 1006") +
                               Applicant(8, "A", "UOIDENT = 1001, UFID = 992, UOBOR = 'BINFX'") +
                               "; insert into OBOR (KOD, MATKA) values ('BINFX', 'BINF');"  // in the supplementary one
                               "insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UZKCAST1, TERM1) values"
                               " (992, '90010', 'B', 'D', 'BINFX', 'MAT', 1);"
                               "update UZKCASTI set SPOLECNA = 'A' where KOD = 'MAT';"
                               "update FDOPARAM set UZKCAST1 = 'MAT', TERM1 = 1 where FID in (1, 2)",
                           { answer });
      const QScopedValueRollback coded(ExamPartsAreCoded, true);
      // The filter is set after the constructor has opened the list, so it takes effect with the
      // reopening on the next line.
      CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList("UIDENT in (2, 3, 5, 6, 8)");
      SetOpenQUchaVyber();
      const std::string said = batch.Work(&batch->MZkous, "FUchZkouNew", [&](TForm& form) {
        Choose(form, "rgPro", kind);
        if (kind == 5) Fill(form, "eCastZk", "MAT");
        Tick(form, { "chbMist", "chbUKomise" }, false);
        Tick(form, { "chbDH" });
        Fill(form, "eDH", "12.6.2027 13:00");
        // Without a gap all who need a new time get the same one, 13:00.
        Fill(form, "EOdstup", "");
        Fill(form, "Epocet", "50");
      });
      // Under both answers 2 takes the time of 1, while 5 gets a new one instead of the past one
      // of 4. Application 8 gets a new one too, as its field BINFX belongs to the supplementary
      // round. The answer decides about 6 alone: Ano moves him to the 12th, Ne leaves him on the
      // 10th. The unlisted 1, 4 and 7 do not change.
      CHECK(batch.Applications("to_char(UPDAT1, 'DD. HH24')") ==
            (*answer == 'A' ? "10. 09 10. 09 12. 13 01. 00 12. 13 12. 13 10. 09 12. 13"
                            : "10. 09 10. 09 12. 13 01. 00 12. 13 10. 09 10. 09 12. 13"));
      // When 6 is moved, application 7 of the same person keeps the former time, and the user has
      // to learn of it. With Ne both stay together, so nothing may be said. The first letter of
      // the answer is enough to tell the two apart.
      const bool told = said.find("D Jan (7): 10.06.2027 09:00") != std::string::npos;
      CHECK_MESSAGE(told == (*answer == 'A'), said);
      Click(*FindForm("FUchZkouNew"), "BZmiz");
    }
  }
}

TEST_CASE("examinations: whoever applies again gets a new time, not the one he had then") {
  // The text starts with a comma, since it is added to another change of the same update.
  const QString failed = ", UVPR = '20', UPDAT1 = date '2026-06-10'";
  for (const int kind : { 0, 5 }) {  // by the term, by the part
    // There are three pairs of an old and a new application of one person. They differ in the
    // year, in UBEH within the same year, or in nothing but an examination that has been held
    // already.
    AdmissionBatch batch(Applicant(1, "A", "USKR = '2026'" + failed) + Applicant(2, "A", "UOIDENT = 1001") +
                             Applicant(3, "B", "UBEH = '1'" + failed) +
                             Applicant(4, "B", "UBEH = '2', UOIDENT = 1003") +
                             Applicant(5, "C", "UPDAT1 = date '2026-12-01', UVPR = '20'") +
                             Applicant(6, "C", "UOIDENT = 1005") +  // in the same round, for another field
                             "; update UZKCASTI set SPOLECNA = 'A' where KOD = 'MAT'",
                         { "Ne" });  // who has a time keeps it
    const QScopedValueRollback coded(ExamPartsAreCoded, true);
    batch.Work(&batch->MZkous, "FUchZkouNew", [&](TForm& form) {
      Choose(form, "rgPro", kind);
      if (kind == 5) Fill(form, "eCastZk", "MAT");
      Tick(form, { "chbMist", "chbUKomise" }, false);
      Tick(form, { "chbDH" });
      Fill(form, "eDH", "10.6.2027 8:00");
      Fill(form, "EOdstup", "30");
      Fill(form, "Epocet", "50");
    });
    // The old applications 1, 3 and 5 keep their terms of 2026 and use up no time, so the new ones
    // follow each other at 08:00, 08:30 and 09:00. A part marked as common must not pull the old
    // time over to them.
    CHECK(batch.Applications("to_char(UPDAT1, 'YYYY HH24:MI')") ==
          "2026 00:00 2027 08:00 2026 00:00 2027 08:30 2026 00:00 2027 09:00");
    Click(*FindForm("FUchZkouNew"), "BZmiz");
  }
}

TEST_CASE("examinations: when those who wait are moved, whoever has his decision keeps the day of his own") {
  // The two groups are those who were refused after an examination in December and those who wait
  // for one in March.
  const QString refused = "UVPR = '20', UPDAT1 = date '2026-12-07'", waits = "UPDAT1 = date '2027-03-20'";
  for (const int kind : { 0, 5 }) {  // by the term, by the part
    // Applicant 3 was refused like 1, but his decision has been cancelled, which is what
    // UVPRPREZKUM Z stands for here, so he is examined again. Both have a decision that was sent,
    // hence the sending alone must not keep him out.
    AdmissionBatch batch(Applicant(1, "Nepřijatý", refused) + Applicant(2, "Čekající", waits) +
                         Applicant(3, "Zrušené", refused + ", UVPRPREZKUM = 'Z'") +
                         Applicant(4, "Bez zkoušky", "UVPR = '71'") + Applicant(5, "Čekající", waits) + R"(;
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI)
        select 900 + UIDENT, UIDENT, 'ROZH', date '2026-12-19' from PRIHLASKA where UVPR = '20')");
    const QScopedValueRollback coded(ExamPartsAreCoded, true);
    const std::string said = batch.Work(&batch->MZkous, "FUchZkouNew", [&](TForm& form) {
      Choose(form, "rgPro", kind);
      if (kind == 5) Fill(form, "eCastZk", "MAT");
      Tick(form, { "chbMist", "chbUKomise" }, false);
      Tick(form, { "chbDH" });
      Fill(form, "eDH", "27.3.2027 8:00");
      Fill(form, "EOdstup", "30");
      Fill(form, "Epocet", "50");
    });
    CHECK_MESSAGE(said.find("Nepřijatý Jan: přijímací zkoušku už neskládá") != std::string::npos, said);
    // Applicant 1 keeps the 7th and 4, who is admitted without an examination, stays empty. The
    // others follow each other without a gap for these two: 08:00, 08:30 and 09:00.
    CHECK(batch.Applications("to_char(UPDAT1, 'DD. HH24:MI')") == "07. 00:00 27. 08:00 27. 08:30  27. 09:00");
    // An empty time with the box still ticked takes the terms away. Item 0 goes back to the top,
    // as the first run has gone through the whole list. Applicant 1 has to keep his day here, too.
    batch.Work(nullptr, "FUchZkouNew", [&](TForm& form) {  // it is called off
      Choose(form, "RGod", 0);
      Fill(form, "eDH", "");
    });
    CHECK(batch.Applications("to_char(UPDAT1, 'DD.')") == "07.    ");
    Click(*FindForm("FUchZkouNew"), "BZmiz");
  }
}

TEST_CASE("examinations: a day of the coming spring that is typed in autumn without its year is asked about") {
  AdmissionBatch batch(Applicant(1, "A", "UPDAT1 = date '2026-12-07'") + Applicant(2, "B"), { "Ne" });
  // The clock of the test stands in December, so that a day in March typed without a year is
  // completed to 20.03.2026, nearly nine months back.
  batch.House.SetNow("2026-12-10 08:00:00");
  const std::string said = batch.Work(&batch->MZkous, "FUchZkouNew", [](TForm& form) {
    Choose(form, "rgPro", 0);
    Tick(form, { "chbMist", "chbUKomise" }, false);
    Tick(form, { "chbDH" });
    Fill(form, "eDH", "20.3. 9:00");
    Fill(form, "Epocet", "50");
  });
  // The whole text is compared, so this is the sole question. Applicant 1 has a term already, but
  // whether it may be replaced is not asked once the date itself is refused with Ne.
  CHECK(said == "Zkouška: datum 20.03.2026 už dávno uplynulo. Je to v pořádku ?");
  CHECK(batch.Applications("to_char(UPDAT1, 'YYYY')") == "2026 ");
  Click(*FindForm("FUchZkouNew"), "BZmiz");
}

TEST_CASE("duplicates: everybody learns how many applications he has, within what is counted") {
  // All but 3 are applications of person 1001: 1 and 2 are ordinary, 4 is closed, 5 is at another
  // faculty and 6 is of another year. The numbers in UREZC2 are old ones that have to be put
  // right.
  AdmissionBatch batch(Applicant(1, "A", "UREZC2 = 2") + Applicant(2, "A", "UOIDENT = 1001") +
                       Applicant(3, "B", "UREZC2 = 1") + Applicant(4, "A", "UOIDENT = 1001, USPIS = 'U'") +
                       Applicant(5, "A", "UOIDENT = 1001, UFAK = '90020'") +
                       Applicant(6, "A", "UOIDENT = 1001, USKR = '2026'"));
  CHECK(batch.WorkInModal(batch->MDupl, "FUchDupl", [](TForm&) {}) == "");
  // 1 and 2 get 3 instead of 2 and nothing, so one more application is counted beside them that
  // gets no number itself. The year is counted apart, which gives 6 a 1. The closed 4 and the 5 of
  // the other faculty are not written.
  CHECK(batch.Applications("UREZC2") == "3 3 1   1");
  QuickSelectionWhere = "UIDENT < 3";
  batch.WorkInModal(batch->MDupl, "FUchDupl", [](TForm& form) {
    // Item 4 stores the number in another column, UBODY2, and item 1 of rgKomu limits the counting
    // to the quick selection. There 1 and 2 have just each other, so they get 2 and not 3.
    Choose(form, "RGzmena", 4);
    Choose(form, "rgKomu", 1);
  });
  CHECK(batch.Applications("UBODY2") == "2 2    ");
  batch.House.Run("update PRIHLASKA set UREZC3 = 1.5 where UIDENT = 3");  // points
  // The target is now UREZC3, where applicant 3 has points. He is the one reported in the message,
  // and after the answer Ano his 1.5 is replaced by the count 1. Without the limit the numbers are
  // those of the first run again.
  const std::string said = batch.WorkInModal(batch->MDupl, "FUchDupl", [](TForm& form) { Choose(form, "RGzmena", 1); });
  CHECK_MESSAGE(said.find("(počet uchazečů: 1)") != std::string::npos, said);
  CHECK(batch.Applications("UREZC3") == "3 3 1   1");
}

TEST_CASE("admission: so many of each field, as far as its rules allow") {
  const QString master = "UFID = 2, UDRUH = 'N', UOBOR = 'NINF'";
  // Applicants 1 to 3 are of one field and 4 to 6 of another, where 5 is closed. The limit is
  // taken from the first field, so it does not stand in the way.
  AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = null where FID = 1" + Applicant(1, "A") + Applicant(2, "B") +
                           Applicant(3, "C") + Applicant(4, "D", master) +
                           Applicant(5, "Uzavřený", master + ", USPIS = 'U'") + Applicant(6, "E", master),
                       { "Ne" });
  batch.SortBy({ "UOBOR", "UZK desc" });
  // The two places are meant for each field, so a run ends with the field it has started in.
  const auto admit = [&](TMenuItem* command) {
    return batch.Work(command, "FUchPrij", [](TForm& form) {
      Fill(form, "eVPR", "71");
      Fill(form, "ePocet", "2");
      Choose(form, "RGzmena", 2);
    });
  };
  CHECK(admit(&batch->MHromPrij) == "");
  CHECK(batch.Applications("UVPR, UPRIJAT") == "71|A 71|A 90|N 90|N 90|N 90|N");
  // The list is moved to the last applicant of the second field. The run must still begin with 4:
  // he and 6 get the two places, and the closed 5 is named and takes none. Applicant 3 stays at
  // 90, as the places of his field were given in the first run.
  LocateApplication(6);  // who has asked about his result; the better ones are not passed over
  const std::string leftOut = admit(nullptr);
  CHECK_MESSAGE(leftOut.find("Uzavřený Jan: přihláška je uzamčena pro úpravy") != std::string::npos, leftOut);
  CHECK(batch.Applications("UVPR") == "71 71 90 71 90 71");
  Click(*FindForm("FUchPrij"), "BZmiz");

  // The places of one field are not offered for the next one.
  CHECK(batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm&) {}) == "Vyplňte položku: počet");
  // Ten means by the examination, which nobody has sat.
  const std::string said = batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "6"); });
  CHECK(said.find("podle bodů a parametrů oboru má výsledek") != std::string::npos);
  CHECK(batch.Applications("UVPR") == "71 71 90 71 90 71");
  Click(*FindForm("FUchPrij"), "BZmiz");
}

TEST_CASE(
    "admission by order: the office learns who equals the last one that it has admitted, and who stays so behind him") {
  // Each applicant gets 30 points in the second part and the rest in the first, so 70 means 40 and
  // 30. The total is what the list is sorted by.
  const auto points = [](int total) { return QString("UVPR = '30', UZK1 = %1 - 30, UZK2 = 30, UZK = %1").arg(total); };
  // The order is 1 with 70, then 2, 3, 5 and 6 with 60, then 4 with 59. Applicant 5 is of another
  // field and 6 has withdrawn, so neither may be named as equal to the last one admitted.
  AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = null" + Applicant(1, "A", points(70)) +
                       Applicant(2, "B", points(60)) + Applicant(3, "C", points(60)) + Applicant(4, "D", points(59)) +
                       Applicant(5, "Jiný obor", points(60) + ", UFID = 2") +
                       Applicant(6, "Vzal zpět", points(60) + ", UZASTAVENEPRIJRIZ = 'A'"));
  batch.SortBy({ "UZK desc", "UIDENT" });
  TMenuItem* command = &batch->MHromPrij;
  const auto admit = [&](const char* places) {
    // Each run begins at the top, and those admitted before are counted among its places. After 1
    // and then 2 places two applicants are admitted, not three.
    return batch.Work(std::exchange(command, nullptr), "FUchPrij", [=](TForm& form) {
      Fill(form, "ePocet", places);
      Choose(form, "RGod", 0);
    });
  };
  CHECK(admit("1") == "");
  // The second place goes to applicant 2. Of the others with 60 points just 3 is named, who is in
  // the same field and still takes part.
  const std::string said = admit("2");
  CHECK_MESSAGE(said.ends_with("kteří přijati nejsou:\n\nC Jan (3)"), said);
  CHECK(admit("3") == "");
  // One behind him was admitted by the limit of last year, which the field has no more.
  batch.House.Run("update PRIHLASKA set UVPR = '10' where UIDENT in (4, 5)");
  // The three places go to 1, 2 and 3. Applicant 4 stands behind them with 59 points and is
  // admitted, so he is named but not changed. Applicant 5 is admitted as well, but in another
  // field.
  const std::string before = admit("3");
  CHECK_MESSAGE(before.ends_with("kteří už přijati jsou:\n\nD Jan (4)"), before);
  // The fourth place would go to 5, who has 60 points and stands before 4, but he is of another
  // field.
  CHECK(admit("4").find("z jiného oboru: Jiný obor Jan") != std::string::npos);
  Click(*FindForm("FUchPrij"), "BZmiz");
}

TEST_CASE("admission: the first of a list are the best of one field, or the office says that it wants them") {
  // A case gives the order of the list, the number of places, a part of the message and the
  // results afterwards. The default results are the initial ones, for the cases in which the
  // question is refused and nobody is admitted. An empty message means that nothing may be said.
  const struct {
    QStringList Order;
    const char *Places, *Told, *Admitted = "20 30 30 30";
  } cases[] = {
    { {}, "1", "není seřazen" },  // a new user has no order yet
    { { "UPRIJMENI" }, "1", "není seřazen" },
    { { "UZK" }, "1", "není seřazen" },
    { { "UPORADI" }, "1", "není seřazen" },  // nobody has a place yet
    { { "UPRIJMENI" }, "4", "A Jan: podle bodů", "20 10 10 10" },
    { { "UOBOR", "UZK desc" }, "2", "", "20 10 10 30" },
    { { "UOBOR", "UZK desc" }, "3", "z jiného oboru: D Jan (NINF)", "20 10 10 30" },  // A has failed
    { { "UZK desc" }, "2", "z jiného oboru: B Jan (BINF)", "20 30 30 10" },
  };
  // In the order by field and points, BINF goes 2, 3, 1 and then comes 4 of NINF. Two places are
  // filled within BINF. With three, the failed 1 takes none, so the third would go to 4, which is
  // asked about. By points alone 4 leads with 80, and 2 of the other field is asked about.
  for (const auto& [order, places, told, admitted] : cases) {
    CAPTURE(order.join(' '));
    CAPTURE(places);
    const auto points = [](int total) {
      return QString("UVPR = '30', UZK1 = %1 - 30, UZK2 = 30, UZK = %1").arg(total);
    };
    AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = null" +
                             Applicant(1, "A", "UVPR = '20', UZK1 = 5, UZK2 = 50, UZK = 55") +
                             Applicant(2, "B", points(70)) + Applicant(3, "C", points(60)) +
                             Applicant(4, "D", points(80) + ", UFID = 2, UOBOR = 'NINF', UDRUH = 'N'"),
                         { "Ne" });
    batch.SortBy(order);
    const std::string said =
        batch.Work(&batch->MHromPrij, "FUchPrij", [&](TForm& form) { Fill(form, "ePocet", places); });
    // When all four are to be admitted, the order by surname does no harm, so the case with 4
    // places gets no question about it.
    CHECK_MESSAGE((*told ? said.find(told) != std::string::npos : said.empty()), said);
    CHECK(batch.Applications("UVPR") == admitted);
    // Just the case that stopped before the applicant of NINF gets here. The next run starts with
    // him and counts the places for his field from the beginning, so there is nothing to ask.
    if (said.find("(NINF)") != std::string::npos) {  // which has places of its own
      CHECK(batch.Work(nullptr, "FUchPrij", [](TForm&) {}) == "");
      CHECK(batch.Applications("UVPR") == "20 10 10 10");
    }
    Click(*FindForm("FUchPrij"), "BZmiz");
  }
}

TEST_CASE("admission: Enter after the last place closes the window and admits nobody else") {
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "B") + Applicant(3, "C"));
  batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm& form) {
    Fill(form, "eVPR", "71");
    Fill(form, "ePocet", "2");
  });
  // Both places are given, so the key must not start another run: a third applicant with 71 would
  // show it. The window is hidden and not destroyed, which is why it can still be found below.
  Press("Enter");
  CHECK(batch.Applications("UVPR") == "71 71 90");
  CHECK(!FindForm("FUchPrij")->Visible());
}

TEST_CASE("admission by order: whom the dean has admitted without the examination stays so, on one of the places") {
  // Applicant 1 has code 79 and is the first to take a place. With 1 place nobody else is
  // admitted, with 2 the next is 2 with his 50 points. His own code must not change to 10 in
  // either case.
  for (const auto& [places, admitted] : { std::pair("1", "79 30 30"), { "2", "79 10 30" } }) {
    AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = null where FID = 1" +
                         Applicant(1, "Výjimka", "UVPR = '79', UPRIJAT = 'A', UZK1 = 25, UZK2 = 25") +
                         Applicant(2, "A", "UVPR = '30', UZK1 = 30, UZK2 = 20, UZK = 50") +
                         Applicant(3, "B", "UVPR = '30', UZK1 = 20, UZK2 = 20, UZK = 40"));
    batch.SortBy({ "UZK desc" });
    CHECK(batch.Work(&batch->MHromPrij, "FUchPrij", [&](TForm& form) { Fill(form, "ePocet", places); }) == "");
    CHECK(batch.Applications("UVPR") == admitted);
    Click(*FindForm("FUchPrij"), "BZmiz");
  }
  // He may take the last place of somebody who was admitted before.
  AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = null where FID = 1" +
                       Applicant(1, "Výjimka", "UVPR = '40', UPRIJAT = 'A', UPORADI = 1") +
                       Applicant(2, "A", "UVPR = '10', UZK1 = 30, UZK2 = 20, UZK = 50, UPORADI = 2"));
  batch.SortBy({ "UPORADI", "UIDENT" });
  const std::string said = batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "1"); });
  CHECK_MESSAGE(said.ends_with("kteří už přijati jsou:\n\nA Jan (2)"), said);
  Click(*FindForm("FUchPrij"), "BZmiz");
}

TEST_CASE(
    "admission by order: more than the places that the decisions name are admitted only when the office says so") {
  // The field has MAXUCH 1. One place is within it and is given without a question. Two places are
  // more, and since the answer is Ne, not even the first applicant is admitted.
  for (const auto& [places, admitted] : { std::pair("1", "10 30"), { "2", "30 30" } }) {
    AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = null, PRIJUCHPORADI = 'T', MAXUCH = '1' where FID = 1" +
                             Applicant(1, "A", "UVPR = '30', UZK1 = 30, UZK2 = 20, UZK = 50") +
                             Applicant(2, "B", "UVPR = '30', UZK1 = 20, UZK2 = 20, UZK = 40"),
                         { "Ne" });
    batch.SortBy({ "UZK desc" });
    batch.Work(&batch->MHromPrij, "FUchPrij", [&](TForm& form) { Fill(form, "ePocet", places); });
    CHECK(batch.Applications("UVPR") == admitted);
    Click(*FindForm("FUchPrij"), "BZmiz");
  }
}

TEST_CASE("admission by order: who failed a part or has not come is named and takes no place, limit or not") {
  // The limit shows that both rules work together. Applicant 1 has 55 points, more than 45, but he
  // failed the first part with 5. Without a limit the two places go to 3 and 4. With 45, applicant
  // 4 falls out with 40 and 5 with 35, so one place stays free.
  for (const auto& [limit, admitted] : { std::pair("null", "20 90 10 10 30"), { "45", "20 90 10 30 30" } }) {
    CAPTURE(limit);
    AdmissionBatch batch(QString("; update FDOPARAM set MINPRIJAT = %1 where FID = 1").arg(limit) +
                         Applicant(1, "Neuspěl", "UVPR = '20', UZK1 = 5, UZK2 = 50, UZK = 55") +
                         Applicant(2, "Nepřišel") + Applicant(3, "A", "UVPR = '30', UZK1 = 30, UZK2 = 20, UZK = 50") +
                         Applicant(4, "B", "UVPR = '30', UZK1 = 25, UZK2 = 15, UZK = 40") +
                         Applicant(5, "C", "UVPR = '30', UZK1 = 20, UZK2 = 15, UZK = 35"));
    const std::string said = batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "2"); });
    // Both are named with the result that their points give, so the office sees why the list was
    // passed over at its start.
    for (const char* name : { "Neuspěl Jan: podle bodů", "Nepřišel Jan: podle bodů" })
      CHECK_MESSAGE(said.find(name) != std::string::npos, said);
    CHECK(batch.Applications("UVPR") == admitted);
    Click(*FindForm("FUchPrij"), "BZmiz");
  }
}

TEST_CASE("admission by order: no latecomer gets the place of who stands before him and whose refusal has left") {
  // The last three fields are set just where a case departs from the usual: whether the field
  // admits by order, the rank of the latecomer, and whether the refusal of applicant 2 has a date
  // of sending.
  const struct {
    QString Order, Places, Listed;
    const char *Admitted, *Told, *ByOrder = "T", *LatePlace = "3", *Sent = "sysdate";
  } cases[] = {
    { "UPORADI", "2", "", "10 30 30", "Nepřijatý Jan: rozhodnutí děkana už bylo odesláno" },
    { "UPORADI", "2", "", "10 30 10", "Nepřijatý Jan: rozhodnutí děkana už bylo odesláno", "N" },  // by a committee
    { "UPORADI", "3", "", "10 30 10", "odešlo rozhodnutí o nepřijetí:\n\nNepřijatý Jan (2)" },
    { "UPORADI", "1", "UIDENT = 3", "10 30 10", "odešlo rozhodnutí o nepřijetí:\n\nNepřijatý Jan (2)" },
    { "UZK desc", "1", "UIDENT = 3", "10 30 10", "odešlo rozhodnutí o nepřijetí:\n\nNepřijatý Jan (2)" },
    // Latecomers who were ranked apart.
    { "UPORADI", "1", "UIDENT = 3", "10 30 10", "odešlo rozhodnutí o nepřijetí:\n\nNepřijatý Jan (2)", "T", "1" },
    // At the other schools refusals leave on paper.
    { "UPORADI", "1", "UIDENT = 3", "10 30 10", "odešlo rozhodnutí o nepřijetí:\n\nNepřijatý Jan (2)", "T", "3",
      "null" },
  };
  // The rollback keeps a copy of all the settings and restores it when the test ends.
  const QScopedValueRollback settings(SettingsForTests());
  // Applicant 2 with 50 points has a refusal that has left, and 3 with 40 came late. In the first
  // case 2 still holds the second place, so 3 gets none. By a committee the place goes on to 3.
  // Where 3 is admitted otherwise, because of a third place or because he is listed alone, the
  // message must name 2, whom he has overtaken.
  for (const auto& [order, places, listed, admitted, told, byOrder, latePlace, sent] : cases) {
    // The setting stays on for the rest of the loop, so a case with a refusal on paper has to
    // stand last. Its refusal has KDY filled in and no date of sending.
    if (QString(sent) == "null") SettingsForTests().UniversityInstallation = "1";
    AdmissionBatch batch(
        QString("; update FDOPARAM set MINPRIJAT = null, PRIJUCHPORADI = '%1' where FID = 1").arg(byOrder) +
        Applicant(1, "Přijatý", "UVPR = '10', UPRIJAT = 'A', UZK1 = 30, UZK2 = 30, UZK = 60, UPORADI = 1") +
        Applicant(2, "Nepřijatý", "UVPR = '30', UZK1 = 30, UZK2 = 20, UZK = 50, UPORADI = 2") +
        Applicant(3, "Pozdní", QString("UVPR = '30', UZK1 = 20, UZK2 = 20, UZK = 40, UPORADI = ") + latePlace) +
        QString(R"(;
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, KDY, DATUMODESLANI) values (1, 'ROZH', 'N', sysdate, sysdate);
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, KDY, DATUMODESLANI) values (2, 'ROZH', 'N', sysdate, %1))")
            .arg(sent));
    // This has to come before SortBy, which reopens the list with the filter.
    if (!listed.isEmpty()) CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList(listed);
    batch.SortBy({ order });
    const std::string said =
        batch.Work(&batch->MHromPrij, "FUchPrij", [&](TForm& form) { Fill(form, "ePocet", places); });
    CHECK_MESSAGE(said.find(told) != std::string::npos, said);
    CHECK(batch.Applications("UVPR") == admitted);
    Click(*FindForm("FUchPrij"), "BZmiz");
  }
}

TEST_CASE(
    "admission: who is decided, appeals or has withdrawn is named and takes no place, and the order is the present one") {
  const QString points = "UZK1 = 30, UZK2 = 30, UZK = ";
  // Before the last places come those who cannot be admitted: a decision was sent to 1, 2 appeals,
  // 3 has withdrawn, 7 and 8 are of 2026, and 9 is in a course. All of them have more points than
  // 4, so each would take a place if he were counted.
  AdmissionBatch batch(
      "; update PARAMS set PAUCHSKR = '2027'; update FDOPARAM set MINPRIJAT = null where FID = 1" +
      Applicant(1, "Doručeno", "UVPR = '30', " + points + "90") +
      Applicant(2, "Odvolává se", "UVPR = '30', UPREZKUM = 'A', " + points + "85") +
      Applicant(3, "Vzal zpět", "UZASTAVENEPRIJRIZ = 'A', " + points + "80") + Applicant(4, "A", points + "75") +
      Applicant(5, "B", points + "70") + Applicant(6, "C", points + "65") +
      Applicant(7, "Loňský", "USKR = '2026', " + points + "94") +
      Applicant(8, "Loni přijatý", "USKR = '2026', UVPR = '71', UPRIJAT = 'A', " + points + "93") +
      Applicant(9, "Kurz", "UDRUH = 'C', " + points + "99") +
      "; insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (1, 'ROZH', 'N', sysdate)");
  batch.SortBy({ "UZK desc", "UIDENT" });
  // The list was read with 65 points for applicant 6. With 95 he is the best of those who may be
  // admitted, and the batch has to find that out from the database.
  batch.House.Run("update PRIHLASKA set UZK = 95 where UIDENT = 6");  // by a colleague
  const std::string said = batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm& form) {
    Fill(form, "eVPR", "71");
    Fill(form, "ePocet", "2");
  });
  for (const char* name : { "Doručeno Jan: rozhodnutí děkana už", "Odvolává se Jan: proti", "Vzal zpět Jan: přijímací",
                            "Loňský Jan: přihláška je z dřívějšího", "Loni přijatý Jan: přihláška je z dřívějšího",
                            "Kurz Jan: o kurzech a o matričním studiu" })
    CHECK_MESSAGE(said.find(name) != std::string::npos, said);
  // The two places go to 6 with 95 points and 4 with 75. Applicant 5 has 70 and gets none. The 71
  // of applicant 8 is the one he had before.
  CHECK(batch.Applications("UVPR") == "30 30 90 71 90 71 90 71 90");
  Click(*FindForm("FUchPrij"), "BZmiz");
  // With code 50 just the course application 9 changes. Applicant 5 could have been taken with
  // nine places but stays at 90, so the code is not given to the other kinds of study.
  batch.Work(&batch->MHromPrij, "FUchPrij", [](TForm& form) {
    Fill(form, "eVPR", "50");
    Fill(form, "ePocet", "9");
  });
  CHECK(batch.Applications("UVPR") == "30 30 90 71 90 71 90 71 50");
  Click(*FindForm("FUchPrij"), "BZmiz");
}

TEST_CASE("who has been admitted is refused with the rest of the list only when the office says so") {
  AdmissionBatch batch(Applicant(1, "Adam", "UVPR = '10'") + Applicant(2, "Beran") + Applicant(3, "Cerny"), { "Ne" });
  // The argument is the item of RGod: 0 goes from the top of the list, 1 from the applicant on
  // whom it stands.
  const auto refuse = [&](int first) {
    const std::string said = batch.Work(&batch->MHromPrij, "FUchPrij", [=](TForm& form) {
      Fill(form, "eVPR", "32");
      Fill(form, "ePocet", "9");
      Named<TList>(form, "RGod").SetItemIndex(first);
    });
    Click(*FindForm("FUchPrij"), "BZmiz");
    return said;
  };
  CHECK(refuse(0).find("kteří už jsou přijati: 1") != std::string::npos);
  // The answer Ne leaves the whole list as it was, so 2 and 3 are not refused either.
  CHECK(batch.Applications("UVPR") == "10 90 90");
  // This puts the list on the second applicant. The run starts behind the admitted one and has
  // nothing to ask.
  batch->QUchaVyber.GoTo(1);
  CHECK(refuse(1) == "");
  CHECK(batch.Applications("UVPR") == "10 32 32");
}

TEST_CASE("a bulk admission that is taken back in bulk leaves the dean's exceptions admitted") {
  // Applicant 1 was admitted with code 71, an exception, and 2 and 3 with 10, by the examination.
  AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = null where FID = 1" +
                           Applicant(1, "Adam", "UVPR = '71', UZK1 = 30, UZK2 = 20") +
                           Applicant(2, "Beran", "UVPR = '10', UZK1 = 35, UZK2 = 20") +
                           Applicant(3, "Cerny", "UVPR = '10', UZK1 = 30, UZK2 = 25"),
                       { "Ano", "Ne" });
  const std::string said = batch.Work(&batch->MHromPrij, "FUchPrij", [=](TForm& form) {
    Fill(form, "eVPR", "30");
    Fill(form, "ePocet", "9");
  });
  Click(*FindForm("FUchPrij"), "BZmiz");
  CHECK_MESSAGE(said.find("na základě přijímací zkoušky: 1") != std::string::npos, said);
  // Just the results that came from the examination are taken back to 30. The exception keeps his
  // 71.
  CHECK(batch.Applications("UVPR") == "71 30 30");
  batch.SortBy({ "UZK desc" });
  // The selection uses the same window under another command, so the former one had to be closed
  // first. Both places go to 2 and 3, and the first applicant stays without a mark.
  batch.Work(&batch->MVyber2, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "2"); });  // of those who sit it
  Click(*FindForm("FUchPrij"), "BZmiz");
  CHECK(batch.Applications("UBODY1") == " 1 1");
}

TEST_CASE("who was admitted in bulk by mistake gets the result that his points give when it is taken back in bulk") {
  // All have points for a different outcome: 1 has 50, 2 has 55, 3 has none and 4 has 40. The
  // limit is 52.
  AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = 52, MINB1 = 10 where FID = 1" +
                       Applicant(1, "Adam", "UVPR = '79', UZK1 = 30, UZK2 = 20") +
                       Applicant(2, "Beran", "UVPR = '79', UZK1 = 35, UZK2 = 20") +
                       Applicant(3, "Cerny", "UVPR = '79'") +
                       Applicant(4, "Dana", "UVPR = '32', UZK1 = 20, UZK2 = 20"));
  batch.Work(&batch->MHromPrij, "FUchPrij", [=](TForm& form) {
    Fill(form, "eVPR", "90");
    Fill(form, "ePocet", "9");
  });
  Click(*FindForm("FUchPrij"), "BZmiz");
  // The typed 90 is stored for applicant 3 alone, who has no points. With 50 and 40 the applicants
  // 1 and 4 get 30, and 2 with 55 has passed, so he ends with 10 and stays admitted.
  CHECK(batch.Applications("UVPR, UPRIJAT") == "30|N 10|A 90|N 30|N");
}

TEST_CASE("a result by the examination that is filled in for many admits only those who have passed") {
  AdmissionBatch batch("; update FDOPARAM set MINPRIJAT = null where FID = 1" +
                       Applicant(1, "Neuspěl", "UVPR = '20', UZK1 = 5, UZK2 = 50, UZK = 55") +
                       Applicant(2, "Nepřišel") + Applicant(3, "A", "UVPR = '30', UZK1 = 30, UZK2 = 20, UZK = 50"));
  // The value is filled in from the grid and not by the batch window, but the rules are the same:
  // 1 failed the first part with 5 points and 2 has none, so their results stay, and 3 is
  // admitted.
  FillForAll("NUCHA", "UVPR", "10");
  ProcessMessages();
  CHECK(batch.Applications("UVPR, UPRIJAT") == "20|N 90|N 10|A");

  batch.House.Run(R"(
    delete from POPLATKY; insert into POPLATKY (PIDENT, TYP, STAV) values (1, 'UPRIZ', 'F');
    update PRIHLASKA set UPLATBA = 'A')");
  // All three are marked as paid before this, but just applicant 1 has a fee in state F. His mark
  // stays, the other two are changed.
  FillForAll("NUCHA", "UPLATBA", "N");  // who has paid stays paid
  ProcessMessages();
  CHECK(batch.Applications("UPLATBA") == "A N N");
}

TEST_CASE("a run that failed is finished by the next one: it begins with the same applicant and takes only the rest") {
  const QString applicants = "; update FDOPARAM set MINPRIJAT = null where FID = 1" + Applicant(1, "A") +
                             Applicant(2, "B") + Applicant(3, "C") + Applicant(4, "D") + Applicant(5, "E") +
                             "; update PRIHLASKA set UPRIJAT = 'A'";
  // The command is a pointer to a member, because each round makes a new main window and a pointer
  // to one window's menu item would not survive the round.
  const auto failing = [&](TMenuItem TFUchazec::*command, const QString& name, const std::string& columns,
                           const std::string& whole, const std::function<void(TForm&)>& choose) {
    // Each round starts with fresh data and lets a later statement fail: the 2nd, the 5th, the 8th
    // and so on. When the run has ended before the statement was reached, there is nothing left to
    // break and the loop ends, after the result of that undisturbed run was checked, too.
    for (int n = 2;; n += 3) {
      AdmissionBatch batch(applicants);
      (FUchazec->*command).Click();
      TForm& window = *FindForm(name);
      choose(window);
      const auto stored = [&] { return batch.Applications(QString::fromStdString(columns)); };
      bool reached = false;
      {
        // The failure is limited to this block, so the run that finishes the work is not
        // disturbed. Whether it has happened must be read while the object still exists.
        const FailingStatement statement(batch.House, n);
        batch.Run(Named(window, "BPracuj"));
        reached = statement.Reached();
      }
      // The failure may have closed the list. It is opened again as the user would do it, since
      // the next run needs it.
      if (!batch->QUchaVyber.Active()) batch->MObnova.Click();
      // A failure after the last change leaves the work complete. Running again would then take
      // the next applicants, so this is done just when something is missing.
      if (stored() != whole) batch.Run(Named(window, "BPracuj"));
      CHECK(stored() == whole);
      Click(window, "BZmiz");
      if (!reached) break;
    }
  };
  // If the second run counted three places from the beginning, a fourth applicant would get 71.
  failing(&TFUchazec::MHromPrij, "FUchPrij", "UVPR", "71 71 71 90 90", [](TForm& form) {
    Fill(form, "eVPR", "71");
    Fill(form, "ePocet", "3");
  });
  failing(&TFUchazec::MImat, "FUchImat", "to_char(UDATIMAT, 'HH24')", "10 10 10  ", [](TForm& form) {
    Fill(form, "eDH", "20.9.2027 10:00");
    Fill(form, "Epocet", "3");
  });
  // Here the times have to go on as well: whoever is left gets the next step of 20 minutes after
  // those already stored, not 08:00 again.
  failing(&TFUchazec::MZkous, "FUchZkouNew", "to_char(UPDAT1, 'HH24:MI')", "08:00 08:20 08:40  ", [](TForm& form) {
    Choose(form, "rgPro", 0);
    Tick(form, { "chbMist", "chbUKomise" }, false);
    Tick(form, { "chbDH" });
    Fill(form, "eDH", "10.6.2027 8:00");
    Fill(form, "EOdstup", "20");
    Fill(form, "Epocet", "3");
  });
}

TEST_CASE(
    "selection names who stands on the last place, too, and who was selected before with points put right since") {
  // The two places go to 1 with 30 points and 2 with 20. Applicant 3 equals the last one, and 4
  // has the mark from before with just 10 points. Applicant 5 has 10 points and no mark, so there
  // is nothing to tell about him.
  AdmissionBatch batch(Applicant(1, "A", "UZK1 = 30, UZK = 30") + Applicant(2, "B", "UZK1 = 20, UZK = 20") +
                       Applicant(3, "C", "UZK1 = 20, UZK = 20") + Applicant(4, "D", "UZK1 = 10, UZK = 10, UBODY1 = 1") +
                       Applicant(5, "E", "UZK1 = 10, UZK = 10"));
  batch.SortBy({ "UZK desc" });
  const std::string said = batch.Work(&batch->MVyber2, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "2"); });
  Click(*FindForm("FUchPrij"), "BZmiz");
  CHECK(said ==
        "Stejně jako poslední vybraný se umístili i další uchazeči, kteří vybráni nejsou:\n\nC Jan (3)\n"
        "Hůře než poslední vybraný se umístili i další uchazeči, kteří už vybráni jsou:\n\nD Jan (4)");
  // The messages inform and do not change anything: 3 gets no mark and 4 keeps his.
  CHECK(batch.Applications("UBODY1") == "1 1  1 ");
}

TEST_CASE("selection: the mark of those who go on is written where it is missing") {
  // Applicant 2 is marked already and still takes one of the four places. The others go to 1, 3
  // and 5.
  AdmissionBatch batch(Applicant(1, "A", "UVPR = '1'") + Applicant(2, "B", "UBODY1 = 1") + Applicant(3, "C") +
                       Applicant(4, "D", "UZASTAVENEPRIJRIZ = 'A'") + Applicant(5, "E"));
  const std::string leftOut = batch.Work(&batch->MVyber2, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "4"); });
  CHECK_MESSAGE(leftOut.find("D Jan: přijímací řízení je zastavené") != std::string::npos, leftOut);
  CHECK(batch.Applications("UBODY1") == "1 1 1  1");  // whoever has withdrawn takes no place
  Click(*FindForm("FUchPrij"), "BZmiz");

  batch.House.Run("update PRIHLASKA set UBODY1 = 78.5 where UIDENT = 1");  // points
  batch->MObnova.Click();
  // UBODY1 may hold real points instead of the mark. The one applicant with 78.5 has to be
  // reported before the mark is written over them.
  const std::string said = batch.Work(&batch->MVyber2, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "2"); });
  CHECK_MESSAGE(said.find("(počet uchazečů: 1)") != std::string::npos, said);
  Click(*FindForm("FUchPrij"), "BZmiz");

  // The committee was late: his points of the first round are in the protocol only.
  batch.House.Run(R"(
    update FDOPARAM set TERM1 = 1 where FID = 1; insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, BODY) values (3, '2027', '1', 0, 44);
    update PRIHLASKA set UVPR = '90', UPDAT1 = date '2026-12-01', UZK1 = decode(UIDENT, 3, null, 40))");
  // Returns just the part of the message about examinations that have been held: the number and
  // the names up to the next empty line. When the phrase does not occur, section gives an empty
  // string, which is how the checks below recognise that nothing was asked.
  const auto asked = [&] {
    const std::string all = batch.Work(&batch->MVyber2, "FUchPrij", [](TForm& form) { Fill(form, "ePocet", "2"); });
    Click(*FindForm("FUchPrij"), "BZmiz");
    return QString::fromStdString(all).section("která už proběhla: ", 1).section("\n\n", 0, 0);
  };
  // Applicant 3 has no points in UZK1, but the protocol holds 44 for him. The others have 40, so
  // he is the one to be asked about.
  CHECK(asked() == "1\nC Jan (3)");

  // The average of one was forgotten, but it matters only when he has come to the examination.
  batch.House.Run(R"(
    delete from NUCHZKOUS;
    update FDOPARAM set UCHAZKOUS = 'MAT*-*-*-*-*-*-*PRU*', UZK1JE1K = 'A', TYP8 = 'A', UZK8JE1K = 'A' where FID = 1;
    update PRIHLASKA set UZK1 = decode(UIDENT, 5, null, 40), UZK8 = decode(UIDENT, 5, null, 20))");
  // Applicant 5 lacks both the points and the average. He has not come to the examination, so the
  // missing average is of no interest.
  CHECK(asked() == "");
  // With 40 points he has come, and his missing average is now a gap that has to be reported.
  batch.House.Run("update PRIHLASKA set UZK1 = 40");
  CHECK(asked() == "1\nE Jan (5)");
}

TEST_CASE("matriculation: terms are filled to their capacity, and a full one gives way to the next") {
  AdmissionBatch batch(
      R"(;
    delete from IMAT2USA; delete from PROMOCE_TERMIN; delete from PROMOCE_FAKULTA; delete from PROMOCE_KAPACITY;
    insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('MALA', 'I', '2026', 1);
    insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('AULA', 'I', '2026', 5);
    insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA, TOD, TTYP) values (1, 'O', 'MALA', date '2027-09-20', 'I');
    insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA, TOD, TTYP) values (2, 'O', 'AULA', date '2027-09-21', 'I');
    insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) select TIDTERMIN, '90010' from PROMOCE_TERMIN)" +
          Applicant(1, "A", "UPRIJAT = 'A'") + Applicant(2, "Přijatý teď") + Applicant(3, "B", "UPRIJAT = 'A'") +
          Applicant(4, "C", "UPRIJAT = 'A', USPIS = 'U'") + Applicant(5, "Loňský", "UPRIJAT = 'A', USKR = '2026'") +
          Applicant(6, "D", "UPRIJAT = 'A'") + Applicant(7, "Nezapsaný", "UPRIJAT = 'A', UZAPIS = 'N'") +
          Applicant(8, "Nemá zájem", "UPRIJAT = 'A', UZAPISU = 'N'") + Applicant(9, "Omluvený", "UPRIJAT = 'A'") +
          Applicant(10, "Z kurzu", "UPRIJAT = 'A', UDRUH = 'C'") +
          "; insert into IMAT2USA (UIDENT, SKR, IDIMAT) values (9, '2027', -2)",
      { "Ne" });
  // By a colleague, since the list was read.
  batch.House.Run("update PRIHLASKA set UPRIJAT = decode(UIDENT, 6, 'N', 'A') where UIDENT in (2, 6)");
  // The window for choosing a term opens during the click on BVyber, so its handler has to exist
  // before the batch is started.
  const InWindow picker("FImatrikulace", [](TForm& form) { Click(form, "bVybrat"); });
  const std::string said =
      batch.Work(&batch->MHromTerminImatr, "FImatrHrom", [](TForm& form) { Click(form, "BVyber"); });
  for (const char* line : { "Přidělování termínů imatrikulací bylo dokončeno.", "Loňský Jan: přihláška je z dřívějšího",
                            "Nezapsaný Jan: uchazeč se nezapsal", "Nemá zájem Jan: uchazeč se nezapsal nebo nemá",
                            "termín imatrikulace odebrán: 1", "Omluvený Jan: termín mu/jí byl odebrán",
                            "Z kurzu Jan: tento druh studia imatrikulaci nemá" })
    CHECK_MESSAGE(said.find(line) != std::string::npos, said);
  // The first term holds one person and is filled by 1. The next three go to the second term: 2,
  // admitted since the list was read, 3, and 4, whose closed application is no obstacle here.
  // Applicant 6 is not admitted any more. The -2 of applicant 9 marks a term taken away and must
  // not be replaced.
  CHECK(batch.House.Rows("select UIDENT, IDIMAT from IMAT2USA order by UIDENT") ==
        QStringList{ "1|1", "2|2", "3|2", "4|2", "9|-2" });
  Click(*FindForm("FImatrHrom"), "BZmiz");

  // The second batch writes a date straight into the application. Its five places go to 1, 2, 3, 4
  // and 9, as the term taken away in the other table does not count here.
  batch.Work(&batch->MImat, "FUchImat", [](TForm& form) {
    Fill(form, "eDH", "20.9.2027 10:00");
    Fill(form, "Epocet", "5");
  });
  CHECK(batch.Applications("to_char(UDATIMAT, 'DD.MM. HH24')") ==
        "20.09. 10 20.09. 10 20.09. 10 20.09. 10     20.09. 10 ");
  Click(*FindForm("FUchImat"), "BZmiz");
}

TEST_CASE("matriculation: a date of his own stays with an applicant when latecomers get theirs") {
  const QString common = "UPRIJAT = 'A', UDATIMAT = to_date('20.09.2027 10', 'DD.MM.YYYY HH24')";
  // Applicant 1 already has the very date that is typed, 2 has another one. 4 and 5 passed but
  // have not proved their education, and for 5 a negative decision has been sent about it.
  AdmissionBatch batch(Applicant(1, "A", common) + Applicant(2, "B", "UPRIJAT = 'A', UDATIMAT = date '2027-10-07'") +
                           Applicant(3, "C", "UPRIJAT = 'A'") + Applicant(4, "Doloží", "UVPR = '10', UVZDELANI = 'N'") +
                           Applicant(5, "Nedoložil", "UVPR = '10', UVZDELANI = 'N'") + R"(;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (95, 5, 'ROZH', 'N', date '2027-09-10'))",
                       { "Ne" });
  const std::string said = batch.Work(&batch->MImat, "FUchImat", [](TForm& form) {
    Fill(form, "eDH", "20.9.2027 10:00");
    Fill(form, "Epocet", "99");
  });
  // Just applicant 2 is counted. The date of 1 equals the new one, so it is no other term.
  CHECK_MESSAGE(said.find("jiný termín imatrikulace: 1") != std::string::npos, said);
  // With Ne, 2 keeps 7 October, while 3 and 4 get the common date. Applicant 5 gets none after his
  // negative decision.
  CHECK(batch.Applications("to_char(UDATIMAT, 'DD.MM. HH24')") == "20.09. 10 07.10. 00 20.09. 10 20.09. 10 ");
  Click(*FindForm("FUchImat"), "BZmiz");
}

TEST_CASE("matriculation: a day of the coming spring that is typed in autumn without its year is asked about") {
  AdmissionBatch batch(Applicant(1, "A", "UPRIJAT = 'A', USKR = '2026', UBEH = '2'"), { "Ne" });
  // On this day the typed 20.2. is completed to 20.02.2026, almost ten months back, though the
  // coming February was meant.
  batch.House.SetNow("2026-12-10 08:00:00");
  const std::string said = batch.Work(&batch->MImat, "FUchImat", [](TForm& form) {
    Fill(form, "eDH", "20.2. 10:00");
    Fill(form, "Epocet", "99");
  });
  CHECK(said == "Imatrikulace: datum 20.02.2026 už dávno uplynulo. Je to v pořádku ?");
  // The answer Ne leaves the date empty. The exact text above shows that no other question was
  // put.
  CHECK(batch.Applications("UDATIMAT") == "");
  Click(*FindForm("FUchImat"), "BZmiz");
}

TEST_CASE("stop: only undecided and unpaid applications lose their procedure and their fee") {
  // Each applicant stands for one way in which a fee can be paid, waived, still due or missing,
  // and his surname says which. Unless changed, the fee is 800, unpaid, with variable symbol 41
  // and the application's key as specific symbol. The rows of FISPRIJ are received payments that
  // match this exactly, in part, or by the name of the payer.
  AdmissionBatch batch(
      Applicant(1, "Platil loni", "UDPRIHL = date '2026-11-20'") + Applicant(2, "Zaplatil", "UPLATBA = 'B'") +
      Applicant(3, "Přijatý", "UVPR = '10'") + Applicant(4, "Uzavřený", "USPIS = 'U'") +
      Applicant(5, "Už zastavený", "UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'V'") +
      Applicant(6, "Zaplatil část", "UPLATBA = 'C'") + Applicant(7, "Má čas") +
      Applicant(8, "Přijatý později", "UVPRDOPLNOVACI = 'A'") + Applicant(9, "Čeká na prominutí") +
      Applicant(10, "Neprominuto") + Applicant(11, "Dluží kurz") + Applicant(12, "Bez poplatku") +
      Applicant(13, "Platil v eurech") + Applicant(14, "Vráceno") + Applicant(15, "Má doklad") +
      Applicant(16, "I za druhou", "UOIDENT = 1002") + Applicant(17, "Za druhou ne", "UOIDENT = 1011") +
      Applicant(18, "Platil na webu", "UWEBID = 7018") + Applicant(19, "Nepoznamenaný") + Applicant(20, "Černý") +
      Applicant(21, "Zaměnil") + Applicant(22, "Bez variabilního") + Applicant(23, "Překlep") +
      Applicant(24, "Platil jiné") + Applicant(25, "Marková") + Applicant(26, "Malá") +
      Applicant(27, "Poslal i papír") + Applicant(28, "Nejdřív jinam") + Applicant(29, "Cizí druh") +
      Applicant(30, "Znovu převzatý") + Applicant(31, "Žádné") + Applicant(32, "Rodné číslo") + R"(;
    update PARAMS set PAPOPLATKYPR = 'A'; delete from POPLATKY; delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (1, 9, 'R', 'Z'), (2, 9, 'R', 'X'), (3, 10, 'R', 'Z'), (4, 1, 'M', 'X');
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA) select UIDENT, 'UPRIZ', 'S', 800 from PRIHLASKA;
    update POPLATKY set ASPLATNOST = date '2026-12-21' where PIDENT = 7;
    update POPLATKY set STAV = 'F' where PIDENT in (2, 11, 19); update POPLATKY set STAV = 'O' where PIDENT = 12;
    insert into POPLATKY (PIDENT, TYP, STAV, VYROZUMENI, ASPLATNOST) values (11, 'XCZVZ', 'S', 'U', date '2026-12-31'),
      (10, 'XCZVZ', 'S', 'U', date '2026-12-01');
    update POPLATKY set VARS = '41', SPECSYMB = PIDENT;
    insert into FISPRIJ (ID, FAKULTA, VAR_SMB, SPEC_SMB, CASTKA, CASTKA_MENA) values (13, '90010', '41', '13', 32, 'EUR'), (14, '90010', '41', '14', 800, 'CZK'),
      (2, '90010', '41', '2', 1600, 'CZK'), (11, '90010', '41', '11', 800, 'CZK');
    insert into FISPRIJ (ID, FAKULTA, VAR_SMB, SPEC_SMB, CASTKA, PRIPSANO) values (1, '90010', '41', '1', 800, date '2025-12-01');
    insert into FISPRIJ (ID, FAKULTA, VAR_SMB, NAZEV_UCTU, CASTKA) values (20, '90010', '41', 'CERNY JAN', 800),
      (26, '90010', '41', 'MAREK PETR', 800), (27, '90010', '41', 'MALY PETR', 700);  -- fathers
    update POPLATKY set VARS = '58' where PIDENT = 4;
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, VARS, SPECSYMB) values (24, 'XKURZ', 'F', 800, '58', '24');
    insert into FISPRIJ (ID, FAKULTA, VAR_SMB, SPEC_SMB, NAZEV_UCTU, CASTKA, PRIPSANO) values
      (21, '90010', '21', '41', 'X', 800, date '2026-12-10'), (22, '90010', null, '22', 'X', 800, date '2026-12-10'),
      (23, '90010', '41', '0', 'PREKLEP JAN', 800, date '2026-12-10'), (24, '90010', '58', '24', 'X', 800, date '2026-12-10'),
      (25, '90010', '7001', '24', 'X', 3500, date '2026-12-10'), (29, '90010', '58', '29', 'X', 800, date '2026-12-10'),
      (31, '90010', '14', null, 'ZADNE JOSEF', 800, date '2026-12-10'), (32, '90010', '80101032', null, 'X', 800, date '2026-12-10');
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, POUZITO, DSPAROVANI) select ID, FAKULTA, ID, 800, sysdate from FISPRIJ where ID in (2, 11);
    update OSOBA set ORODC = '08010' || OIDENT where OIDENT in (1027, 1028, 1032);
    insert into WUCHA (UIDENT, URODC, UFAK, USKR, UZRUSENO) values (7027, '080101027', '90010', '2027', 'A'), (7028, '080101028', '90020', '2027', 'A');
    insert into POPLATKY (PIDENT, TYP, STAV, VARS, SPECSYMB, UHRAZENO) values (930, 'UPRIZ', 'O', '41', '30', 800), (26, 'UPRIZ', 'O', '41', '26', 800);
    insert into PLATBY (ID, UWEBID, ROK, STAV) select UIDENT, UIDENT, '2027', '0' from WUCHA where UIDENT in (7027, 7028)
      union all select 1, 7018, '2027', '0' from DUAL;
    insert into FISNEPAROVAT (FNID, FNFAKULTA, FNTYP) values (14, '90010', 'V');
    insert into UPPRILOHA (UPPID, UPUIDENT, UPPAPLIKACE, UPPTYPS, UPSCHVALENO) values (914, 14, 'ZAPL', 'pdf', 'Z'), (915, 15, 'ZAPL', 'pdf', 'N'))");
  // The folder is declared first and so is destroyed last, after the two settings below have been
  // put back.
  const QTemporaryDir folder;
  const QScopedValueRollback documents(DocumentsDir, folder.path() + "/");
  // The protocol would be opened in another program at the end of the batch. The replacement does
  // nothing and reports success.
  const QScopedValueRollback open(OpenOnDesktop, decltype(OpenOnDesktop)([](const QUrl&) { return true; }));
  batch.WorkInModal(batch->MZastaveniRizeni, "FHromZastavPr", [](TForm& form) {
    Fill(form, "eDatum", "20.12.2026");
    Fill(form, "eDuvod", "P");
  });
  // Newly stopped are 1, 10, 14, 17, 24, 26 and 28. The payment of 1 came a year before his
  // application, that of 14 is excluded from matching, 24 paid for something else, and the
  // withdrawn web application of 28 is at another faculty. Applicant 5 keeps his earlier reason V.
  CHECK(batch.Applications("UZASTAVENEPRIJRIZ, UDUVODZASTAVENI") ==
        "A|P | | | A|V | | | | A|P | | | A|P | | A|P | | | | | | A|P | A|P | A|P | | | |");
  // X is a cancelled fee. The applications stopped now lose their unpaid fees, and 10 loses both
  // of his. Paid ones stay, so 24 has X and F and 26 has X and O. The fee of 5, who was stopped
  // before, is not touched.
  CHECK(batch.House.Rows("select STAV from POPLATKY order by PIDENT, ID").join("") ==
        "XFSSSSSSSXXFSOSXSSXSFSSSSXFSXOSXSSSSO");
  // The protocol is written in code page 1250. Runs of spaces and line ends are folded into one
  // space, so the checks do not depend on its layout.
  const QString protocol =
      FromCodePage(LoadFile(folder.filePath("PROTOKOL_Hrom. zastaveni rizeni.txt")), 1250).simplified();
  // Each line names an application that was left out and why. The name is that of the person, so
  // application 16 appears as Zaplatil, whose second application it is. The deadlines count
  // against the typed 20.12.2026: 21 December is still ahead.
  for (const char* line :
       { "ID přihlášky 2 (Zaplatil Jan): Nelze zadat důvod", "ID přihlášky 4 (Uzavřený Jan): Nelze zastavit",
         "ID přihlášky 5 (Už zastavený Jan): uchazeč už má",
         "ID přihlášky 7 (Má čas Jan): lhůta k zaplacení ještě běží, do 21.12.2026",
         "ID přihlášky 9 (Čeká na prominutí Jan): žádost typu",
         "ID přihlášky 11 (Dluží kurz Jan): lhůta k zaplacení ještě běží, do 31.12.2026",
         "ID přihlášky 12 (Bez poplatku Jan): nemá platný poplatek",
         "ID přihlášky 13 (Platil v eurech Jan): předložil doklad", "ID přihlášky 15 (Má doklad Jan): předložil doklad",
         "ID přihlášky 16 (Zaplatil Jan): předložil doklad", "ID přihlášky 18 (Platil na webu Jan): předložil doklad",
         "ID přihlášky 19 (Nepoznamenaný Jan): předložil doklad", "ID přihlášky 20 (Černý Jan): předložil doklad",
         "ID přihlášky 27 (Poslal i papír Jan): předložil doklad" })
    CHECK_MESSAGE(protocol.contains(line), protocol);

  // Without the tick the same window lets the procedures go on. Application 17 stays stopped and
  // the closed 4 is not written at all. The others get N, also those that had not been stopped.
  batch.WorkInModal(batch->MZastaveniRizeni, "FHromZastavPr", [](TForm& form) { Tick(form, { "chbZastav" }, false); });
  // 17 has applied for the same field again.
  CHECK(batch.Applications("UZASTAVENEPRIJRIZ, UDUVODZASTAVENI") ==
        "N| N| N| | N| N| N| N| N| N| N| N| N| N| N| N| A|P N| N| N| N| N| N| N| N| N| N| N| N| N| N| N|");
  // The cancelled fees of 1 and 10 are due again, with 4 January as the new date, and so is the
  // second fee of 10, whose date had passed. A fee that was not cancelled keeps its date, as the
  // 21.12. of applicant 7 shows.
  CHECK(batch.House.Rows("select STAV, to_char(ASPLATNOST, 'DD.MM.') from POPLATKY where PIDENT < 11 order by PIDENT")
            .join(' ') == "S|04.01. F| S| S| S| S| S|21.12. S| S| S|04.01. S|04.01.");
}

TEST_CASE("stop: the procedure does not go on by itself when a substitute has got the place in the course") {
  // One applicant in the course is active and one is stopped. With one place the stopped one would
  // be too many, so he stays A. With two places both fit, and he goes on.
  for (const int capacity : { 1, 2 }) {
    CAPTURE(capacity);
    AdmissionBatch batch(Applicant(1, "Zastavený", "UZASTAVENEPRIJRIZ = 'A', UCZV = 'CZVINF'") +
                         Applicant(2, "Náhradník", "UCZV = 'CZVINF'") +
                         QString("; update CZV set SKR = '2027', MAXPOC = %1").arg(capacity));
    batch.WorkInModal(batch->MZastaveniRizeni, "FHromZastavPr",
                      [](TForm& form) { Tick(form, { "chbZastav" }, false); });
    CHECK(batch.Applications("UZASTAVENEPRIJRIZ") == (capacity == 1 ? "A N" : "N N"));
  }
}

TEST_CASE("stop: also of who has only the average of his school so far, and no decision") {
  // Of the three with code 21 just 1 has neither a date of decision nor the mark of non-admission.
  // He is stopped, and his result goes back to 90. Applicant 4 with code 20 has a result and stays
  // as he is.
  AdmissionBatch batch(Applicant(1, "A", "UVPR = '21'") + Applicant(2, "B", "UVPR = '21', UDROZH = date '2026-12-01'") +
                       Applicant(3, "C", "UVPR = '21', UNELZEPR = 'A'") + Applicant(4, "D", "UVPR = '20'"));
  batch.WorkInModal(batch->MZastaveniRizeni, "FHromZastavPr", [](TForm& form) {
    Fill(form, "eDatum", "20.12.2026");
    Fill(form, "eDuvod", "V");
  });
  CHECK(batch.Applications("UZASTAVENEPRIJRIZ, UVPR") == "A|90 |21 |21 |20");
}

TEST_CASE("stop for defects: not of whom the call still gives time, or who has answered it") {
  // The calls were sent 30 days ago and delivered 28 days ago, but to 3 two days ago and to 7
  // eight days ago. Applicant 6 has a day of his own in the note. Both 4 and 5 have sent a file
  // since, and that of 5 was rejected.
  AdmissionBatch batch(Applicant(1, "Nevolaný") + Applicant(2, "Nedodal") + Applicant(3, "Má čas") +
                       Applicant(4, "Dodal") + Applicant(5, "Dodal špatně") + Applicant(6, "Má den") +
                       Applicant(7, "Má čas od neděle do pondělí") + R"(;
    delete from DORUCOVANI; delete from UPPRILOHA;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, POZNAMKA, DATUMODESLANI, DATUMDORUCENI)
      select UIDENT, decode(UIDENT, 6, 'VYZVPR', 'VYZVOV'), decode(UIDENT, 6, '31.12.2999'), sysdate - 30,
             sysdate - decode(UIDENT, 3, 2, 7, 8, 28) from PRIHLASKA where UIDENT > 1;
    insert into UPPRILOHA (UPPID, UPUIDENT, UPPAPLIKACE, UPSCHVALENO, UPPDVLOZENI)
      values (914, 4, 'DSS', 'N', sysdate - 25), (915, 5, 'DSS', 'Z', sysdate - 25))");
  const auto stops = [&batch] {
    batch.WorkInModal(batch->MZastaveniRizeni, "FHromZastavPr", [](TForm& form) {
      Fill(form, "eDatum", "20.12.2026");
      Fill(form, "eDuvod", "V");
    });
    return batch.Applications("UZASTAVENEPRIJRIZ");
  };
  // Stopped are 1, who has not been called, 2, who has not answered, and 5, whose answer was
  // rejected. For 3, 6 and 7 the time still runs, and 4 has answered.
  CHECK(stops() == "A A   A  ");
  SettingsForTests().UniversityInstallation = "1";  // where calls leave on paper, and stay unsent
  // The first run is undone and the calls become paper ones: the day of delivery moves to KDY and
  // both electronic dates are emptied. The same three must be stopped again, so the deadline has
  // to be counted from KDY as well.
  batch.House.Run(R"(
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N', UDZASTAVENEPRIJRIZ = null, UDUVODZASTAVENI = null;
    update DORUCOVANI set KDY = nvl(DATUMDORUCENI, DATUMODESLANI), DATUMODESLANI = null, DATUMDORUCENI = null)");
  CHECK(stops() == "A A N N A N N");
}

TEST_CASE("reason of non-admission: it is needed with the mark, and refused without it") {
  AdmissionBatch batch(Applicant(1, "A") + Applicant(2, "Uzavřený", "USPIS = 'U'") +
                       Applicant(3, "Přijatá", "UVPR = '71'"));
  // The mark and the reason are given separately, so that the two incomplete combinations can be
  // tried first. Neither may change anything.
  const auto run = [&](bool refused, const QString& reason) {
    return batch.WorkInModal(batch->MHromNelzePr, "FHromNelzePr", [&](TForm& form) {
      Tick(form, { "chbNelze" }, refused);
      Fill(form, "eDuvod", reason);
    });
  };
  CHECK(run(true, "") != "");
  CHECK(run(false, "Nedodal") != "");
  CHECK(batch.Applications("UNELZEPR") == "  ");
  // The quotes in the reason would end a text in SQL, so they show that it is stored unharmed.
  const std::string said = run(true, "Nedodal 'doklad'");
  for (const char* left : { "(Přijatá Jan): uchazeč je přijat", "(Uzavřený Jan): přihláška je uzamčena pro úpravy" })
    CHECK_MESSAGE(said.find(left) != std::string::npos, said);
  // Applicant 1 gets the mark and the reason, and his result changes from 90 to 21. The closed 2
  // and the admitted 3 are named and stay.
  CHECK(batch.Applications("UNELZEPR, UDUVODNELZEPR, UVPR") == "A|Nedodal 'doklad'|21 ||90 ||71");
  CHECK(said.find("neposoudil") == std::string::npos);

  batch.House.Run(R"(
    update PRIHLASKA set UPODKLADY = 'N', UNELZEPR = 'N', USPIS = 'O'; update PARAMS set PAUCHSKR = '2027';
    delete from FDOP2PRILOHY; insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'ZIV', '1');
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) select 900 + UIDENT, UIDENT, '2027', 'ZIV', decode(UIDENT, 1, 'Z') from PRIHLASKA)");
  // Now a required attachment exists for each of them, and just that of 1 has been judged. The
  // question counts 2 alone, because the admitted 3 would not be refused anyway.
  const std::string asked = run(true, "Nedodal 'doklad'");
  CHECK_MESSAGE(asked.find("neposoudil: 1\nUzavřený Jan (2)\n") != std::string::npos, asked);

  batch.House.Run("update PRIHLASKA set UNELZEPR = 'N'; update PRIHLASKA set UPODKLADY = 'A' where UIDENT = 1");
  // With UPODKLADY A at applicant 1 and a reason other than missing papers, the question does not
  // come, although the attachment of 2 is still not judged.
  CHECK(run(true, "Kapacita").find("neposoudil") == std::string::npos);

  SettingsForTests().UniversityInstallation = "1";  // elsewhere last year's refusals have left on paper
  batch.House.Run(R"(
    update PRIHLASKA set USKR = '2025', UVPR = '30', UNELZEPR = 'N' where UIDENT = 2;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY) values (2, 'ROZH', date '2025-06-21'))");
  // Application 2 is moved to 2025 with a decision that has KDY and no date of sending. It has to
  // count as sent, so its result stays 30.
  CHECK(run(true, "Kapacita").find("(Uzavřený Jan): rozhodnutí děkana už bylo odesláno") != std::string::npos);
  CHECK(batch.Applications("UVPR") == "21 30 71");
}

TEST_CASE("one decision for all whom the filter finds: who has left it since the list was read is named") {
  AdmissionBatch batch(Applicant(1, "A", "UPODKLADY = 'N'") + Applicant(2, "Dodal", "UPODKLADY = 'N'") +
                       Applicant(3, "Jiný"));
  // The filter writes texts in double quotes. It is set before SortBy, which reopens the list with
  // it, and finds 1 and 2.
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = { "UPODKLADY = \"N\"" };
  batch.SortBy({ "UIDENT" });
  batch.House.Run("update PRIHLASKA set UPODKLADY = 'A' where UIDENT = 2");  // by a colleague
  const auto refuse = [&] {
    return batch.WorkInModal(batch->MHromNelzePr, "FHromNelzePr", [](TForm& form) {
      Tick(form, { "chbNelze" });
      Fill(form, "eDuvod", "Nedodal podklady");
    });
  };
  {
    // The batch asks once more who still meets the filter. When that query fails, it must end with
    // the error and refuse nobody, since it cannot know who has left. The tap works just within
    // this block, so the next run is not disturbed.
    const StatementTap unread([](const QString& sql) {
      if (sql.startsWith("select UIDENT from (", Qt::CaseInsensitive)) throw DbError("ORA-03113: end-of-file");
    });
    CHECK(refuse().find("ORA-03113") != std::string::npos);
    CHECK(batch.Applications("UDUVODNELZEPR") == "  ");
  }
  // Applicant 2 is still in the list that was read but no longer meets the filter. He is named and
  // left out, and 1 alone is refused.
  const std::string said = refuse();
  CHECK_MESSAGE(said.find("(Dodal Jan): od načtení seznamu už neodpovídá filtru") != std::string::npos, said);
  CHECK(batch.Applications("UDUVODNELZEPR") == "Nedodal podklady  ");
  // The filters are global and would narrow the list of a later test.
  CurrentFilters[tbNUCHA] = {};
}

TEST_CASE("applicants of an agency are numbered by the order of their applications") {
  const QString agency = "UAGENTURA = 'A1', UAGPORADI = ";
  // In agency A1, 1 and 2 share the number 1 and 3 has none. Applicant 4 is of another agency and
  // 5 of another faculty.
  AdmissionBatch batch(Applicant(1, "A", agency + "1") + Applicant(2, "B", agency + "1") +
                       Applicant(3, "C", agency + "null") + Applicant(4, "D", "UAGENTURA = 'A2'") +
                       Applicant(5, "E", agency + "7, UFAK = '90020'"));
  SettingsForTests().LanguagePreparationFaculty = "90010";
  CHECK(batch.Run(batch->MPoradiUjop) == "Hotovo");
  // The numbers are given anew within each agency: 1, 2, 3 for A1 and 1 for A2. The 7 stays, as
  // application 5 is not at the faculty set above.
  CHECK(batch.Applications("UAGPORADI") == "1 2 3 1 7");
}

TEST_CASE("attendance list: a row for each applicant and term, also under a filter and a sort of its own") {
  AdmissionBatch batch(
      Applicant(1, "A", "UPDAT1 = date '2027-06-10', UPMIS1 = 'M2', UNT1 = 'N', UUDAT1 = date '2027-06-11'") +
      Applicant(2, "Bez termínu") + Applicant(3, "Jinde", "UFAK = '90020', UPDAT1 = date '2027-06-10'") +
      Applicant(4, "B", "UPDAT1 = date '2027-06-12', UNT1 = 'A'"));
  // Opens the list once and returns its rows as name, room, substitute mark and term. The handler
  // reads the grid while the window is open, so the text is complete when Run returns.
  const auto listed = [&] {
    std::string rows;
    const InWindow window("FPrezencniList", [&](TForm& form) {
      Dataset& list = *Named<TDBGrid>(form, "gPrez").Source()->Data();
      for (list.First(); !list.Eof(); list.Next())
        rows += (list["UJMENO2"].Text() + "|" + list["MISTNOST2"].Text() + "|" + list["NT2"].Text() + "|" +
                 list["TERMIN"].Text() + " ")
                    .toStdString();
    });
    CHECK(batch.Run(batch->MPrezencnilistiny) == "");
    return rows;
  };
  // Applicant 1 has two terms and so two rows, for the terms 1 and 3. The room M2 is shown as P1,
  // and the mark N as nothing. Applicant 2 has no term and 3 is at another faculty.
  CHECK(listed() == "A Jan|P1||1 A Jan|||3 B Jan||A|1 ");
  // This list has a slot of its own, apart from that of the applicants. The filter uses its column
  // TERMIN and drops the row of term 3, and the descending surname puts B before A.
  FilTrid& slot = CurrentFilters[tbNUCHA2TERMINY];
  slot.AktualniSQLFiltr = { "TERMIN = 1 and UOBOR = \"BINF\"" };
  slot.AktualniSQLTrideni = "UPRIJMENI desc, DATUM, BUDOVA, MISTNOST, UOBOR";
  CHECK(listed() == "B Jan||A|1 A Jan|P1||1 ");
  // The slot is global, so it is emptied for the tests that follow.
  slot = {};
}
