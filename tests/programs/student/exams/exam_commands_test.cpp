/*
 * Runs the commands of a student's examinations window against a test database and compares what
 * is stored afterwards. Each case hands its rows to ExamsWindow as SQL text, then clicks menu
 * commands or calls the functions behind them. Handlers put into tab.Windows under the name of a
 * form answer that form when it opens, while message boxes are answered from a list, and the texts
 * shown come back from Click or Main.Said.Take. Stored gives the rows of study 2, or of study 1
 * when 1 is passed, with a bar between columns and a space between rows. Copying, deleting and
 * recognising work on marked examinations, so marking comes first.
 */
#include <QScopedValueRollback>

#include "colleague.h"
#include "common/feature_switches.h"
#include "domain/checks/exam_lines.h"
#include "domain/rules/study_averages.h"
#include "failing_statement.h"
#include "programs/student/exams/exam_record_editor.h"
#include "programs/student/exams/exams_from_requests.h"
#include "programs/student/exams/exams_of_other_study.h"
#include "programs/student/exams/exams_window.h"
#include "programs/student/exams/new_exams.h"
#include "shell/message_window.h"

// The row waits as long as PZVERSE is 1. Settling it turns the value into 2, which is why the
// cases below count the rows with PZVERSE = '1' as still open.
static QString PreEnrolled(const QString& study, const QString& subject, const QString& semester = "1") {
  return RowOf("PZAPIS", { { "PZSIDENT", study },
                           { "PZPOVINN", subject },
                           { "PZSKR", "2026" },
                           { "PZSEMZAC", semester },
                           { "PZVERSE", "1" } });
}

// The 9 credits of the whole subject are split into 3 and 6, so a test can tell the two semesters
// apart by ZBODY alone. With begins 1 both parts fall into one academic year; with 2 the second
// part falls into semester 1 of the next year.
static QString TwoSemesters(const QString& code, const QString& begins) {
  return Subjects(code, { { "VTYP", "ZK" },
                          { "VSEMZAC", begins },
                          { "VSEMPOC", "2" },
                          { "VEBODY", "9" },
                          { "V1EBODY", "3" },
                          { "V2EBODY", "6" } });
}

TEST_CASE("new examinations: typed codes become a record for each semester, and stand marked") {
  ExamsWindow tab(TwoSemesters("W", "1") + TwoSemesters("L", "2") +
                  Passed("A", "20.01.2026", { { "ZMARX", "00007" } }));
  // The handler must be in place before the click, because the form opens while the command is
  // running.
  tab.Windows["FZkouskyMemo"] = [](Window codes) {
    // The four lines cover a code in lower case with a leading space, an empty line that is passed
    // over, an unknown code and a plain one. The unknown code is reported but does not stop the
    // other two.
    codes.Get<TMemo>("Memo1").SetLines({ " w", "", "nic", "L" });
    codes.Click("BOKNeukazovat");
  };
  CHECK(tab.Click(tab->MZkNovaPredm).starts_with("Nenalezeny předměty: NIC"));
  // Rows come by subject, then by year and semester. The highest number so far is 00007, so W,
  // typed first, gets 00008 and L gets 00009, and both semesters of a subject share the number.
  // All 9 credits stand in ZBODYCELK of the first part and the second has 0. L begins in 2026/2
  // and goes on in 2027/1, still with year of study 2.
  CHECK(tab.Stored("ZMARX, ZPOVINN, ZSKR, ZSEM, ZROC, ZBODY, ZBODYCELK, ZSPLSEM") ==
        "00007|A|2025|1|1|5|5|S 00009|L|2026|2|2|3|9|N 00009|L|2027|1|2|6|0|N "
        "00008|W|2026|1|2|3|9|N 00008|W|2026|2|2|6|0|N");
  // Four records were added but there are two marks: one for each subject, not one for each
  // semester.
  CHECK(tab->LBzkousky.Count() == 2);
}

TEST_CASE("new examinations: a semester that is to hold for further subjects holds for those of the same block") {
  const auto block = [](const char* name, const char* subject) {
    return RowOf("BLOK", { { "BID", NextNumber() }, { "BFAK", "90010" }, { "BNAZEV", name }, { "BMEMO", subject } });
  };
  // VSEMZAC 3 leaves the semester open, so the command has to ask for it. Each block holds one
  // subject, which lets the result show which block an answer was applied to.
  ExamsWindow tab("delete from BLOK; update POVINN set VSEMZAC = '3';" + block("1 winter", "A") +
                  block("2 summer", "B"));
  // The handlers capture this pointer by reference and read it when the forms open, so the loop
  // below chooses both the block and the semester by setting it before the click.
  const char* semester = "";
  int asked = 0;
  tab.Windows["FUplanyGrid"] = [&](Window blocks) {
    ProcessMessages();  // the list has the focus
    // The list starts at the first block, so one step down reaches the summer one.
    if (*semester == '2') Press("Down");
    blocks.Click("BOK");
  };
  tab.Windows["PrSemEdit"] = [&](Window question) {
    ++asked;
    // Ticking this box is what makes the answer hold for later subjects; the count of questions at
    // the end depends on it.
    question.Get<TCheckBox>("chbDalsi").SetChecked(true);
    Press(semester);
    Press("Enter");
  };
  for (const char* study : { "2", "1" }) {
    REQUIRE(tab->LocateRecord(study));
    for (const char* one : { "1", "2" }) {
      semester = one;
      CHECK(tab.Click(tab->MZkNovaUP) == "");
    }
  }
  CHECK(tab.Stored("ZPOVINN, ZSEM") == "A|1 B|2");
  CHECK(tab.Stored("ZPOVINN, ZSEM", 1) == "A|1 B|2");
  // Four commands ran but only two questions came: one for each block with study 2, and none with
  // study 1. The remembered semester thus outlasts the change of student, yet does not pass from
  // the winter block to the summer one.
  CHECK(asked == 2);
}

TEST_CASE("new examinations: another year than the faculty's is asked for again with the next student") {
  ExamsWindow tab("update FDOPARAM set MAXROC = 2");  // the last year of the study 2, not that of the study 1
  QStringList offered;
  // Notes the year that the form offers before anything is typed. The first two times 2027 is
  // typed over it; the third time the offered 2026 is accepted.
  tab.Windows["FZkKam"] = [&](Window settings) {
    offered << settings.Get<TEdit>("ESKR").Text();
    if (offered.size() < 3) settings.TypeInto("ESKR", "2027");
    settings.Click("BOk");
  };
  tab.Windows["FZkouskyMemo"] = [&](Window codes) {
    // The settings form comes before this one and has already lengthened the list. The first two
    // commands therefore enrol A, and the last two enrol B.
    codes.Get<TMemo>("Memo1").SetLines({ offered.size() < 3 ? "A" : "B" });
    codes.Click("BOKNeukazovat");
  };
  ExamCheckSettings.Vim = false;
  ExamCheckSettings.KRok = 2026;
  // The students alternate so that each command meets another student than the one before. A year
  // of 2027 typed for study 2 must not be carried over to study 1 unasked.
  for (const char* study : { "2", "1", "2", "1" }) {
    REQUIRE(tab->LocateRecord(study));
    tab.Click(tab->MZkNovaPredm);
  }
  CHECK(offered.join(' ') == "2026 2026 2026");  // the last one goes on with the faculty's
  // In 2027 study 1 rises from year 1 to 2, while study 2 is already in year 2 and stays there
  // because MAXROC is 2. In 2026 each keeps the present year.
  CHECK(tab.House.Rows("select ZPOVINN, ZIDENT, ZSKR, ZROC from ZKOUS order by 1, 2").join(' ') ==
        "A|1|2027|2 A|2|2027|2 B|1|2026|1 B|2|2026|2");
}

TEST_CASE("new examinations: the user decides about a subject whose prerequisite is not met") {
  // Enrolled lists the subjects stored for study 2, and Waiting the studies whose enrolments in
  // advance are still open. BZapsatBezChyb leaves B out for its unmet prerequisite A, yet settles
  // its enrolment in advance as well; after BStorno both rows of study 2 go on waiting. Study 1
  // keeps its row in all three cases.
  const struct {
    const char *Button, *Enrolled, *Waiting;
  } cases[] = { { "BZapsat", "B C", "1" }, { "BZapsatBezChyb", "C", "1" }, { "BStorno", "", "1 2 2" } };
  for (const auto& one : cases) {
    CAPTURE(one.Button);
    ExamsWindow tab(Rule("B P A") + PreEnrolled("2", "B") + PreEnrolled("2", "C") + PreEnrolled("1", "C"));
    tab.Windows["FZkouskyMemo"] = [](Window codes) { codes.Click("BOKNeukazovat"); };
    int asked = 0;
    // Only the first opening gets the button under test. If the findings come up again, they are
    // confirmed with BZapsat so that the command can finish.
    tab.Windows["FChybyZapisu"] = [&](Window findings) { findings.Click(asked++ ? "BZapsat" : one.Button); };
    tab.Click(tab->MZkNovaVolit);
    CHECK(tab.Stored("ZPOVINN") == one.Enrolled);
    CHECK(tab.House.Rows("select PZSIDENT from PZAPIS where PZVERSE = '1' order by 1").join(' ') == one.Waiting);
  }
}

TEST_CASE(
    "new examinations: an enrolment in advance is settled although the subject is now taught in the other semester") {
  // B was enrolled in advance for semester 1 but now begins in 2, while C may begin in either and
  // waits in both. The row of study 1 shows that settling is limited to the student at hand.
  ExamsWindow tab(
      "update POVINN set VSEMZAC = '2' where POVINN = 'B'; update POVINN set VSEMZAC = '3' where POVINN = 'C';" +
      PreEnrolled("2", "B") + PreEnrolled("2", "C") + PreEnrolled("2", "C", "2") + PreEnrolled("1", "B"));
  NaplnAPridejPredmety({ .Subjects = { "B", WriteSelectionLine({ .Subject = "C", .Semester = 1 }) } });
  CHECK(tab.Stored("ZPOVINN, ZSEM") == "B|2 C|1");
  // B is settled although it was stored under semester 2. Of the two rows for C only the one for
  // the enrolled semester 1 is settled, and the one for semester 2 stays open.
  CHECK(tab.House.Rows("select PZSIDENT, PZPOVINN, PZSEMZAC from PZAPIS where PZVERSE = '1' order by 1").join(' ') ==
        "1|B|1 2|C|2");
}

TEST_CASE("new examinations: a subject that a colleague enrols while the findings are read is not enrolled again") {
  // The rule on B makes the findings form open, which gives the moment for the colleague's change.
  // Study 1 already has B, and that must not keep study 2 from enrolling it.
  ExamsWindow tab(Rule("B P A") + Enrolled("B", { { "ZIDENT", "1" } }));
  tab.Windows["FChybyZapisu"] = [&](Window findings) {
    // Runs while the form is open, after the findings were worked out and before anything is
    // stored. C therefore has to be looked up again once the user has agreed.
    tab.House.Run(Enrolled("C"));
    findings.Click("BZapsat");
  };
  NaplnAPridejPredmety({ .Subjects = { "B", "C" } });
  CHECK(tab.Main.Said.Take() == "C - mezitím jej zapsal jiný uživatel do 2026/1");
  // C appears once, as the colleague's record, and B is enrolled all the same: a subject that was
  // taken meanwhile drops out alone.
  CHECK(tab.Stored("ZPOVINN") == "B C");
}

TEST_CASE(
    "new examinations: whichever statement fails, all are made or none, and the enrolment in advance goes along") {
  ExamsWindow tab(TwoSemesters("W", "1") + PreEnrolled("2", "A"));
  tab.Windows["FChybyZapisu"] = [](Window findings) { findings.Click("BStorno"); };
  // Lets the first statement fail, then the second, and so on, until a round ends without reaching
  // the chosen number. This covers each statement of the enrolment without the test knowing how
  // many there are.
  for (int number = 1;; ++number) {
    CAPTURE(number);
    // created keeps this false when the call is left by an exception, so a round that fails counts
    // as nothing created.
    bool created = false, reached = false;
    {
      // The inner block ends the failure before the queries below run; otherwise they could be the
      // statement that fails. Reached has to be read while the object still exists.
      const FailingStatement failing(tab.House, number);
      ErrorsShown([&] { Attempt([&] { created = NaplnAPridejPredmety({ .Subjects = { "A", "W" } }); }); });
      reached = failing.Reached();
    }
    const std::string state = tab.Stored("ZPOVINN") + tab.House.Value("select PZVERSE from PZAPIS").toStdString();
    // Either all three records are there and the enrolment in advance has turned to 2, or there
    // are no records, it is still 1 and the call did not report success. Any mixture, such as A
    // without W, ends the test.
    REQUIRE((state == "A W W2" || (state == "1" && !created)));
    // Leaves before the rows are cleared, so that the check after the loop sees the result of the
    // undisturbed round.
    if (!reached) break;
    tab.House.Run("delete from ZKOUS; update PZAPIS set PZVERSE = '1'");
  }
  CHECK(tab.Stored("ZPOVINN") == "A W W");
}

TEST_CASE("marked examinations: a copy takes the fulfilled course credit along, but never a passed subject") {
  // X has a course credit that is fulfilled and an examination that was failed with 4, so a copy
  // can take the one without the other.
  ExamsWindow tab(Subjects("X", { { "VTYP", "*" } }) + Passed("A") +
                  Failed("X", { { "ZTYP", "*" },
                                { "ZZAPVYSL", "Z" },
                                { "ZZAPSPLSEM", "S" },
                                { "ZZVYSL1", "Z" },
                                { "ZZDATUM1", "10.01.2026" },
                                { "ZKVYSL1", "4" },
                                { "ZKDATUM1", "20.01.2026" } }));
  tab.Windows["FChybyZapisu"] = [](Window findings) { findings.Click("BZapsat"); };
  tab.Mark("A");
  tab.Click(tab->MZkCopy);
  CHECK(tab.Click(tab->MZkNovaPasteVysl) == "Předmět: A. SPLNĚNOU povinnost nelze kopírovat s výsledky");
  tab.Mark("X");
  tab.Click(tab->MZkCopy);
  tab.Click(tab->MZkNovaPasteZap);
  // The copy of X in 2026 keeps the credit result Z but is marked U where the original has S,
  // which tells a credit taken over from one earned that year. The failed 4 is not copied, and the
  // semester stays unfulfilled. A was refused and has no second record.
  CHECK(tab.Stored("ZPOVINN, ZSKR, ZZVYSL1, ZZAPSPLSEM, ZKVYSL1, ZSPLSEM") ==
        "A|2025||||S X|2025|Z|S|4|N X|2026|Z|U||N");
}

TEST_CASE("marked examinations: a deletion takes sign-ups and the timetable along, and leaves a trace when locked") {
  // SZAMSKRSEM 20251 locks 2025/1, where A stands, but not the later semester of B. One deletion
  // thus meets a locked and an open semester, and B also has a sign-up and a timetable entry.
  // Study 1 has the same subject as a control.
  const QString rows = Passed("A") + Enrolled("B C") + Enrolled("B", { { "ZIDENT", "1" } }) + InTimetable(2, "B") +
                       InTimetable(1, "B") + "update STUDIUM set SZAMSKRSEM = '20251' where SIDENT = 2;" +
                       RowOf("ZKTERMIN", { { "ZTID", "77" }, { "ZTSKR", "2026" }, { "ZTDATUM", "12.01.2027" } }) +
                       RowOf("ZKTRMST", { { "STUDENT", "2" },
                                          { "TERMIN", "77" },
                                          { "ZTSTTYP", "K" },
                                          { "ZTSTZPOV", "B" },
                                          { "ZTSTSKR", "2026" },
                                          { "ZTSTSEM", "1" },
                                          { "ZTSTVERSE", "1" } });
  // Before the deletion this gives 1|3: one sign-up, and timetable entries of studies 2 and 1,
  // whose numbers add up to 3. The 0|1 expected afterwards means that just the entry of study 2
  // has gone, which a plain count could not show.
  const QString left = "select (select count(*) from ZKTRMST), (select sum(RSSTUDENT) from ROZVST) from DUAL";
  SUBCASE("agreed") {
    ExamsWindow tab(rows);
    tab.Mark("A B");
    CHECK(tab.Click(tab->MZkDel).starts_with("2025/1 A Opravdu chcete smazat splněnou zkoušku v uzamčeném semestru"));
    CHECK(tab.Stored("ZPOVINN") == "C");
    CHECK(tab.Stored("ZPOVINN", 1) == "B");
    CHECK(tab.House.Rows(left) == QStringList{ "0|1" });
    // The credits of the deleted examination survive in the text of the history entry.
    CHECK(tab.House.Value("select HPOZN from HIST where HIDENT = 2 and HTYP = 'E' and HPODTYP = '-'")
              .endsWith("body: 5"));
    CHECK(tab.House.Rows("select UDALOST from table(FCE_HISTORIE_TERMIN(2, 'B')) order by PORADI").last() == "del");
  }
  SUBCASE("the student stays on his term") {
    // The first question is agreed to and the one about the term is refused. That refusal stops
    // the whole deletion, so the timetable entry stays together with the examination and the
    // sign-up.
    ExamsWindow tab(rows, { "Ano", "Ne" });
    tab.Mark("B");
    CHECK(tab.Click(tab->MZkDel).ends_with("jeho zrušní jste nepotvrdili."));
    CHECK(tab.Stored("ZPOVINN") == "A B C");
    CHECK(tab.House.Rows(left) == QStringList{ "1|3" });
  }
}

TEST_CASE("marked examinations: those that were just enrolled stay when the user marks another one, or says so") {
  ExamsWindow tab(Enrolled("A D") + "update POVINN set VSEMZAC = '1'", { "Ne" });
  // The subject is marked by its own enrolment, so mark decides whether the deletion meets that
  // mark alone or one that the user has set after it.
  const auto enrolAndDelete = [&](const char* subject, const std::function<void()>& mark) {
    NaplnAPridejPredmety({ .Subjects = { subject } });
    mark();
    return tab.Click(tab->MZkDel);
  };
  const auto markA = [&] {
    REQUIRE(tab->QZkous.Locate({ "ZPOVINN" }, { "A" }));
    FocusExamGrid();
    Press("Ctrl+Space");
  };
  // Marking A by hand replaces the automatic mark of B. A is deleted without a message and B
  // stays.
  CHECK(enrolAndDelete("B", markA) == "");
  CHECK(tab.Stored("ZPOVINN") == "B D");
  // With no mark of the user's own the deletion would hit what was just enrolled, so it asks
  // first, and the answer Ne keeps C.
  CHECK(enrolAndDelete("C", [] {}).starts_with("Označené jsou právě zapsané předměty: C"));
  CHECK(tab.Stored("ZPOVINN") == "B C D");
  NaplnAPridejPredmety({ .Subjects = { "A" } });
  tab.Click(tab->MZkVyberNesplSem);
  // All four subjects are unfulfilled. A command that selects by a condition marks the one just
  // enrolled along with the others.
  CHECK(tab->LBzkousky.Count() == 4);
}

TEST_CASE("marked examinations: without its prerequisite a subject is no longer fulfilled, where requisites count") {
  for (const bool count : { true, false }) {
    CAPTURE(count);
    // The parameter is global, so it is set back at the end of each round even if a check throws;
    // other tests would otherwise run under the changed rule.
    const QScopedValueRollback rule(ParSplnDleReq, count);
    ExamsWindow tab(Rule("B P A") + Passed("A B C"));
    tab.Mark("A");
    tab.Click(tab->MZkDel);
    // Only ZSPLCELK of B changes, as B requires A. C has no requisite and stays fulfilled in both
    // rounds.
    CHECK(tab.Stored("ZPOVINN, ZSPLCELK") == (count ? "B|N C|S" : "B|S C|S"));
    // Sets B back to fulfilled so that the recognition of C has to find the unmet prerequisite by
    // itself. The examinations are then reopened, since this change went past the window.
    tab.House.Run("update ZKOUS set ZSPLCELK = 'S'");
    ReopenExams();
    tab.Mark("C");
    tab.Windows["FVyberUDuvod"] = [](Window reason) { reason.Click("BOk"); };
    tab.Click(tab->TZkUznat);  // the recognition of another subject judges by the same rule
    CHECK(tab.Stored("ZPOVINN, ZSPLSEM, ZSPLCELK") == (count ? "B|S|N C|U|S" : "B|S|S C|U|S"));
  }
}

TEST_CASE("marked examinations: a deleted defence takes its result from the thesis, but not from a finalised one") {
  enum { Only, Finalised, AlsoAtTheRightSubject };
  // Only: the thesis loses its result with the defence. Finalised: the deletion is refused and
  // both stay. AlsoAtTheRightSubject: a second defence under P remains, so O may go and the thesis
  // keeps its result.
  for (const int thesis : { Only, Finalised, AlsoAtTheRightSubject }) {
    CAPTURE(thesis);
    const bool finalised = thesis == Finalised, right = thesis == AlsoAtTheRightSubject;
    ExamsWindow tab(Subjects("O P", { { "VTYP", "D" } }) +
                    Passed(right ? "O P" : "O", "20.01.2026", { { "ZTYP", "D" } }) +
                    "delete from DIPL where DIDENT in (1, 2);"
                    "insert into DIPL (DID, DIDENT, DTYP, DZAMEK, DOBHAJOBA, DDUSPECH)"
                    " select SIDENT, SIDENT, 'B', 'Z', 'O', date '2026-01-20' from STUDIUM where SIDENT in (1, 2);" +
                    (finalised ? "update DIPL set DUZAVRENO = 'V' where DIDENT = 2" : ""));
    tab.Mark("O");
    const std::string said = tab.Click(tab->MZkDel);
    CHECK_MESSAGE((said.find("finalizovaná práce") != std::string::npos) == finalised, said);
    CHECK(tab.Stored("ZPOVINN") == (finalised ? "O" : right ? "P" : ""));
    // Study 1 has a thesis with the same result, and it must keep its O in all three cases.
    CHECK(tab.House.Rows("select DIDENT, DOBHAJOBA from DIPL where DIDENT in (1, 2) order by 1") ==
          QStringList{ "1|O", finalised || right ? "2|O" : "2|" });
  }
}

TEST_CASE("marked examinations: only unfulfilled ones move into another year") {
  // The two answers are used up by the two mass moves further down: the first is refused and the
  // second agreed to. Moving the marked examinations takes neither.
  ExamsWindow tab(Passed("A") + Failed("B C", { { "ZROC2", "1" } }), { "Ne", "Ano" });
  tab.Windows["FRok"] = [](Window year) { year.Click("BOk"); };
  tab.Mark("A B");
  CHECK(tab.Click(tab->MPosunZk) == "Zkoušku A (2025-1) nelze posunout: Semestr je splněn.");
  // Moving B from 2025 to 2026 also raises its ZROC2 from 1 to 2. The refusal of A does not hold B
  // back, and C was not marked.
  CHECK(tab.Stored("ZPOVINN, ZSKR2, ZROC2") == "A|2025| B|2026|2 C|2025|1");

  const char* target = "2026";
  // target is read when the form opens, so this one handler serves the moves to 2026 and the later
  // ones to 2027.
  tab.Windows["FZkHromPosunP"] = [&](Window shift) {
    shift.Get<TEdit>("eRok2").SetText(target);
    shift.Get<TEdit>("ePredmet").SetText("C");
    shift.Get<TRadioGroup>("rgSem").SetItemIndex(0);
    shift.Click("BtnOK");
    REQUIRE(shift.Form.ModalResult == mrOk);
  };
  const std::string asked = tab.Click(tab->MZkHromPosunP);  // no command brings them back
  CHECK_MESSAGE(asked.find("Počet záznamů: 1") != std::string::npos, asked);
  CHECK(tab.Stored("ZSKR2") == "2025 2026 2025");
  CHECK(tab.Click(tab->MZkHromPosunP).ends_with("Posun zkoušky C proběhl v pořádku."));
  CHECK(tab.Stored("ZSKR2, ZROC2") == "2025| 2026|2 2026|2");
  target = "2027";
  // The three values are SROC, SNROC and the ZROC2 expected after the move from 2026 to 2027. An
  // SROC of 2 gives 3 and an SROC of 3 stays 3, while an SNROC of 2 is taken as it is. ZROC2 is
  // not reset between rounds, so the last one has to come down from 3, which rules out simply
  // adding to the stored year.
  for (const auto& [now, next, stored] : { std::tuple("3", "", "3"), { "2", "", "3" }, { "2", "2", "2" } }) {
    tab.House.Run(QString("update ZKOUS set ZSKR2 = '2026' where ZPOVINN = 'C';"
                          "update STUDIUM set SROC = '%1', SNROC = '%2' where SIDENT = 2")
                      .arg(now, next));
    tab.Click(tab->MZkHromPosunP);
    CHECK(tab.House.Value("select ZSKR2 || ZROC2 from ZKOUS where ZPOVINN = 'C'") == QString("2027") + stored);
  }
}

TEST_CASE("marked examinations: what a colleague has passed or deleted meanwhile is neither moved nor asked about") {
  ExamsWindow tab(Failed("B C", { { "ZROC2", "1" } }));
  tab.Windows["FRok"] = [](Window year) { year.Click("BOk"); };
  // Runs after the window has loaded its rows. The window still shows B as unfulfilled and C as
  // present, which is why both can be marked; the commands have to look at the database again.
  tab.House.Run("update ZKOUS set ZVYSL = '1', ZSPLSEM = 'S'; delete from ZKOUS where ZPOVINN = 'C'");
  tab.Mark("B");
  CHECK(QString::fromStdString(tab.Click(tab->MPosunZk)).contains("mezitím změnil jiný uživatel"));
  tab.Mark("C");
  CHECK(tab.Click(tab->MZkDel) == "Zkoušku C mezitím smazal jiný uživatel.");
  CHECK(tab.Stored("ZPOVINN, ZSKR2") == "B|2025");
}

TEST_CASE("marked examinations: those of a study that a colleague has ended meanwhile go only after a question") {
  // With the 1 of A and the 3 of B the average is 2,00, stored as 200. Once B is deleted the 1
  // alone is left, and SABSPRUM must follow to 100.
  ExamsWindow tab(Passed("A") +
                  Passed("B", "20.01.2026", { { "ZVYSL", "3" }, { "ZKVYSL1", "3" }, { "ZKDATUM1", "20.01.2026" } }));
  tab.Mark("B");
  // The study ends only after the window was opened, so the commands must not judge by the state
  // that was loaded with it.
  tab.House.Run(
      "update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01', SSKR = '2025', SABSPRUM = 200 where SIDENT = 2");
  const std::string said = tab.Click(tab->MZkDel);
  CHECK_MESSAGE(said.find("z absolvovaného studia") != std::string::npos, said);
  CHECK(tab.House.Value("select SABSPRUM from STUDIUM where SIDENT = 2") == "100");
  CHECK(NaplnAPridejPredmety({ .Subjects = { "C" } }));
  CHECK(tab.Main.Said.Take().starts_with("Studium skončilo v akad. roce 2025."));
}

TEST_CASE("marked examinations: what is passed while the deletion asks about the timetable is not deleted") {
  ExamsWindow tab(Enrolled("B") + InTimetable(2, "B"));
  // The text picks out the statement that locks the rows for update, and the pass is stored at
  // that point. What the user agreed to delete is by then no longer what stands in the database.
  const Colleague examiner(tab.House, "order by ZSKR, ZSEM for update", [&] {
    tab.House.Run("update ZKOUS set ZVYSL = '1', ZSPLSEM = 'S'");
    return std::string();
  });
  tab.Mark("B");
  const std::string said = tab.Click(tab->MZkDel);
  CHECK_MESSAGE(said.find("Zkoušku 2026/1 B mezitím změnil jiný uživatel.") != std::string::npos, said);
  CHECK(tab.Stored("ZPOVINN, ZVYSL") == "B|1");
  // The timetable entry is still there: it goes with the examination or not at all.
  CHECK(tab.House.Value("select count(*) from ROZVST") == "1");
}

TEST_CASE("marked examinations: the subject that gets the number of a deleted one gets nothing else of it") {
  // Both studies get the same rows under the number 00002. PHD_PAR is given no study here; it is
  // tied to one through PHD_POV and PHD_PLAN, and since all the keys equal SIDENT, the POVID in
  // the result tells whose row it is.
  const QString taken =
      "insert into ZKOUS_DIST (ZIDENT, ZMARX, ZSEM, ZPOVTYP) select SIDENT, '00002', '1', 'K'"
      " from STUDIUM where SIDENT in (1, 2);"
      "insert into PHD_PLAN (PLANID, SIDENT) select SIDENT, SIDENT from STUDIUM where SIDENT in (1, 2);"
      "insert into PHD_POV (POVID, PLANID) select SIDENT, SIDENT from STUDIUM where SIDENT in (1, 2);"
      "insert into PHD_PAR (POVID, ZMARX) select SIDENT, '00002' from STUDIUM where SIDENT in (1, 2);";
  ExamsWindow tab("delete from ZKOUS_DIST; delete from PHD_PLAN; delete from PHD_POV; delete from PHD_PAR;" +
                  Enrolled("A", { { "ZMARX", "00001" } }) + Enrolled("B", { { "ZMARX", "00002" } }) + taken);
  tab.Mark("B");
  tab.Click(tab->MZkDel);
  NaplnAPridejPredmety({ .Subjects = { "C" } });
  // B had the highest number, so its 00002 is free after the deletion and C gets it. Anything
  // still stored under that number for study 2 would now count as belonging to C.
  CHECK(tab.Stored("ZPOVINN, ZMARX") == "A|00001 C|00002");
  CHECK(tab.House.Rows("select ZIDENT from ZKOUS_DIST") == QStringList{ "1" });
  // The row in PHD_PAR stays for study 2 with its number emptied, whereas the one in ZKOUS_DIST is
  // deleted. Study 1 keeps both, so the clean-up has to go by study and number together.
  CHECK(tab.House.Rows("select POVID, ZMARX from PHD_PAR order by 1") == QStringList{ "1|00002", "2|" });
}

TEST_CASE(
    "recognition: a passed examination leaves the timetable, and gets its subject's credits back when withdrawn") {
  // The record of A holds 2 credits although the subject now has 5. The difference shows whether a
  // step keeps the credits of the record or takes those of the subject.
  ExamsWindow tab("update POVINN set V1EBODY = 5 where POVINN = 'A';" +
                  Passed("A", "10.12.2026", { { "ZSKR", "2026" }, { "ZBODY", "2" } }) + Enrolled("B") +
                  InTimetable(2, "A") + InTimetable(2, "B"));
  tab.Windows["FVyberUDuvod"] = [](Window reason) { reason.Click("BOk"); };
  tab.Mark("B");
  CHECK(tab.Click(tab->TZkUznat) == "Uznat lze jen splněný semestr povinnosti");
  tab.Mark("A");
  tab.Click(tab->TZkUznat);
  CHECK(tab.Stored("ZSPLSEM, ZZACOU, ZBODY") == "U|Z|2 N||5");
  CHECK(tab.House.Rows("select RSZPOVINN from ROZVST") == QStringList{ "B" });
  // The same command withdraws the recognition when the marked examination is already recognised.
  // Only then are the credits taken from the subject, 5 in place of 2, and the message names both
  // values.
  CHECK(tab.Click(tab->TZkUznat) == "Uznání předmětu A je zrušeno. Jako uznaný měl body: 2, nyní má body: 5.");
  CHECK(tab.Stored("ZSPLSEM, ZZACOU, ZBODY, ZBODYCELK") == "S||5|5 N||5|5");
}

TEST_CASE("recognition and credits of a graduate's examination: the data for his diploma have to be sent again") {
  // SDKONTRTISKDIPL is the date on which the data were sent, and the warning quotes it. A is
  // recognised from the start with 2 credits, so that the editor has something to change.
  ExamsWindow tab(Passed("A", "20.01.2026", { { "ZSPLSEM", "U" }, { "ZBODY", "2" } }) + Passed("B") +
                  "update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01', SDKONTRTISKDIPL = date '2026-12-12';");
  // Each call carries out the command and does not merely look for the warning, so the number and
  // order of the calls below matter.
  const auto outdated = [&](auto& command) {
    return tab.Click(command).find("odeslány už 12.12.2026") != std::string::npos;
  };
  tab.Windows["FVyberUDuvod"] = [](Window reason) { reason.Click("BOk"); };
  tab.Windows["ZkouskyEdit"] = [&](Window editor) {
    tab->QZkous["ZBODY"].Set(4);
    editor.Click("Bok");
  };
  tab.Mark("B");
  for (int change = 0; change < 2; ++change) CHECK(outdated(tab->TZkUznat));  // recognised, and withdrawn
  tab.Mark("A");
  CHECK(outdated(tab->MZkEdit));
  // The handler sets 4 credits once more. As they are stored already, the record stays the same
  // and no warning may come.
  CHECK_FALSE(outdated(tab->MZkEdit));  // nothing has changed
}

TEST_CASE("a difference examination has no credits when its recognition is withdrawn, nor when it is copied") {
  // ZSIGN R marks a difference examination, which counts for 0 credits. The three subjects go
  // through the three ways in which credits could be filled in again from the subject: withdrawal,
  // copy, and cut and paste.
  const Cells difference{ { "ZSKR", "2025" }, { "ZSIGN", "R" }, { "ZBODY", "0" }, { "ZBODYCELK", "0" } };
  ExamsWindow tab(Passed("A", "10.01.2026", difference) + Failed("B C", difference));
  tab.Windows["FVyberUDuvod"] = [](Window reason) { reason.Click("BOk"); };
  tab.Mark("A");
  tab.Click(tab->TZkUznat);
  tab.Click(tab->TZkUznat);
  tab.Mark("B");
  tab.Click(tab->MZkCopy);
  tab.Click(tab->MZkNovaPasteVysl);
  tab.Mark("C");
  tab.Click(tab->MZkCut);
  tab.Click(tab->MZkNovaPaste);
  // A keeps 0 after the withdrawal, where an ordinary examination would get its subject's credits
  // back. B stands in both years since it was copied, C only in 2026 since it was cut.
  CHECK(tab.Stored("ZPOVINN, ZSKR, ZSPLSEM, ZSIGN, ZBODY, ZBODYCELK") ==
        "A|2025|S|R|0|0 B|2025|N|R|0|0 B|2026|N|R|0|0 C|2026|N|R|0|0");
}

TEST_CASE("a difference examination that was failed has no credits when the student enrols it again by the web") {
  const Cells difference{ { "ZSKR", "2025" }, { "ZSIGN", "R" }, { "ZBODY", "0" }, { "ZBODYCELK", "0" } };
  // A was failed only as a difference examination, B as such and also as an ordinary one under
  // 90000, and C is new to the student.
  ExamsWindow tab(Failed("A", difference) + Failed("B", difference) + Failed("B", { { "ZMARX", "90000" } }) +
                  PreEnrolled("2", "A") + PreEnrolled("2", "B") + PreEnrolled("2", "C"));
  tab.Windows["FZkouskyMemo"] = [](Window codes) { codes.Click("BOKNeukazovat"); };
  tab.Windows["FChybyZapisu"] = [](Window findings) { findings.Click("BZapsat"); };
  tab.Click(tab->MZkNovaVolit);
  // The sign R and the 0 credits pass on to A alone. An ordinary attempt at B is enough to make
  // the new enrolment an ordinary one with 5 credits.
  CHECK(tab.House.Rows("select ZPOVINN, ZSIGN, ZBODYCELK from ZKOUS where ZSKR = '2026' order by 1").join(' ') ==
        "A|R|0 B||5 C||5");
}

TEST_CASE("examinations of another study: copied whole, or as recognised with the last attempt only") {
  // Two attempts, failed with 4 and then passed with 1, so that a whole copy can be told from one
  // that keeps just the last attempt.
  const Cells source{
    { "ZIDENT", "1" },  { "ZMARX", "00001" },         { "ZPOKUS", "2" },  { "ZVT", "2" },
    { "ZKVYSL1", "4" }, { "ZKDATUM1", "10.01.2026" }, { "ZKVYSL2", "1" }, { "ZKDATUM2", "20.01.2026" }
  };
  ExamsWindow tab(Passed("A", "20.01.2026", source) + Failed("B", { { "ZIDENT", "1" }, { "ZMARX", "00002" } }) +
                  Enrolled("C", { { "ZMARX", "00004" } }));
  const QString columns = "ZMARX, ZPOVINN, ZSPLSEM, ZPOKUS, ZKVYSL1, ZKVYSL2, to_char(ZDATUM, 'DD.MM.')";
  SUBCASE("whole, and only once") {
    // The second round must add nothing. The copies get the numbers 00005 and 00006, as 00004 is
    // the highest one the student already has.
    for (int round = 0; round < 2; ++round) CopyExamsOfStudy(1, {});
    CHECK(tab.Stored(columns) == "00005|A|S|2|4|1|20.01. 00006|B|N|||| 00004|C|N|0|||");
  }
  SUBCASE("recognised") {
    tab.Windows["FDuplStDetail"] = [](Window subjects) {
      subjects.Get<TEdit>("EDatum").SetText("1.12.2026");
      subjects.Click("BOK");
    };
    CopyExamsOfStudy(1, ShowCompletedSubjects({ 2, 1 }));
    // The passing 1 of the second attempt becomes the first and only one, ZPOKUS falls from 2 to 1
    // and the date is the one typed into the form. B was failed in the other study and is not
    // taken.
    CHECK(tab.Stored(columns) == "00005|A|U|1|1||01.12. 00004|C|N|0|||");
  }
  SUBCASE("what was passed here, too, counts once; only some subjects may be repeated") {
    // Now A and B are passed in both studies, and only B may be repeated. A is therefore counted
    // once, and the form offers B alone.
    tab.House.Run(
        "update POVINN set PLZEOPAKOVAT = 'T' where POVINN = 'B'; update ZKOUS set ZSPLSEM = 'S', ZSPLCELK = 'S' "
        "where ZPOVINN = 'B';" +
        Passed("A B", "20.06.2026", { { "ZSEM", "2" } }));
    tab.Windows["FDuplStDetail"] = [](Window subjects) {
      Dataset& offered = *subjects.Get<TDBGrid>("gDuplStDetail").Data();
      CHECK(offered.Count() == 1);
      CHECK(offered["ZPOVINN"].Text() == "B");
      subjects.Click("BCancel");
    };
    CHECK(!ShowCompletedSubjects({ 2, 1 }));
    // The update above has also made B of study 1 fulfilled, so the check after the subcases,
    // which expects it unfulfilled, does not hold here.
    return;
  }
  CHECK(tab.Stored("ZSPLSEM", 1) == "S N");
}

TEST_CASE("marked examinations: a subject that was entered twice is still passed without one of its records") {
  ExamsWindow tab(Passed("B A A") + "update STUDIUM set SSMIPOSLSZ = 'A';");
  // Each round deletes one of the two records of A. After the first the other still counts as
  // passed and the permission stays A; after the second it turns to N.
  for (const char* permitted : { "A", "N" }) {
    tab.Mark("A");
    tab.Click(tab->MZkDel);
    CHECK(tab.House.Value("select SSMIPOSLSZ from STUDIUM where SIDENT = 2") == QString(permitted));
  }
  CHECK(tab.Stored("ZPOVINN") == "B");
}

TEST_CASE(
    "examinations of another study: a grade that a repeated subject has taken over counts once in the copy, too") {
  // ZSKR0 names the year from which the grade was taken over. This record repeats the 3 of 2025 in
  // 2026 and must not count as a second grade.
  const Cells again{
    { "ZIDENT", "1" }, { "ZMARX", "00002" }, { "ZSKR", "2026" }, { "ZSKR0", "2025" }, { "ZVYSL", "3" }
  };
  ExamsWindow tab(Passed("A", "20.01.2026", { { "ZIDENT", "1" }, { "ZMARX", "00001" }, { "ZVYSL", "3" } }) +
                  Passed("A", "20.01.2026", again) +
                  Passed("B", "20.01.2026", { { "ZIDENT", "1" }, { "ZMARX", "00003" } }));
  CopyExamsOfStudy(1, {});
  // The 3 of A and the 1 of B average to 2,00, that is 200. Counting the 3 twice would give 7 / 3,
  // about 233, so the copy has to keep the tie between the two records of A.
  for (const int study : { 1, 2 }) CHECK(GetDbAverage({ .Study = study }) == 200);
}

TEST_CASE("examinations of another study: those copied to a graduate change his average and his state examination") {
  ExamsWindow tab(Passed("A") + Passed("B", "20.01.2026", { { "ZIDENT", "1" }, { "ZVYSL", "3" } }) +
                  Passed("C", "20.06.2026", { { "ZTYP", "1" } }) +
                  Passed("D", "21.06.2026", { { "ZTYP", "1" }, { "ZIDENT", "1" }, { "ZVYSL", "3" } }) +
                  "update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01', SABSPRUM = 100, SCVYSLSZ = '1',"
                  " SDKONTRTISKDIPL = date '2026-12-12';");
  // In both rounds the copied grades raise the average from 100 to 200. The result of the state
  // examination is worked out anew, from 1 to 2, only where the setting names the faculty 90010;
  // otherwise it stays 1 and the user is told to check it.
  const std::pair<const char*, const char*> cases[] = { { "", "200|1" }, { "*90010*", "200|2" } };
  for (const auto& [computed, stored] : cases) {
    const QScopedValueRollback faculties(SettingsForTests().StateExamTotalFaculties.Stars, QString(computed));
    CopyExamsOfStudy(1, {});
    CHECK(tab.House.Rows("select SABSPRUM, SCVYSLSZ from STUDIUM where SIDENT = 2") == QStringList{ stored });
    CHECK(tab.Main.Said.Take() == std::string("Průměr při absolvování se změnil z 1,00 na 2,00. Celkový výsledek SZ ") +
                                      (*computed ? "se změnil z 1 na 2." : "zůstal 1, zkontrolujte jej.") +
                                      " Zkontrolujte i vyznamenání. Poslední část SZ je nyní ze dne 21.06.2026,"
                                      " datum absolvování zůstalo 01.12.2026. Údaje pro doklady o absolvování"
                                      " (ID studia 2) byly odeslány už 12.12.2026. Zkontrolujte a odešlete je znovu.");
    CopyExamsOfStudy(1, {});  // nothing is left to copy, so nothing has to be sent again
    CHECK(tab.Main.Said.Take().find("odeslány") == std::string::npos);
    // Takes the copies away and sets the average back, so that the next copy changes it again.
    // SCVYSLSZ can wait: the first round leaves it at 1, and it is reset after the loop.
    tab.House.Run("delete from ZKOUS where ZIDENT = 2 and ZPOVINN in ('B', 'D'); update STUDIUM set SABSPRUM = 100");
  }
  // With a failed part there is no result to follow.
  const QScopedValueRollback faculties(SettingsForTests().StateExamTotalFaculties.Stars, QString("*90010*"));
  tab.House.Run(
      "update STUDIUM set SCVYSLSZ = '1' where SIDENT = 2;"
      "update ZKOUS set ZVYSL = '4', ZSPLSEM = 'N', ZSPLCELK = 'N' where ZIDENT = 1 and ZPOVINN = 'D'");
  CopyExamsOfStudy(1, {});
  CHECK(tab.Main.Said.Take().find("Celkový výsledek SZ zůstal 1, zkontrolujte jej.") != std::string::npos);
  // A distinction may depend on each part.
  tab.House.Run(
      "delete from ZKOUS where ZIDENT = 2 and ZPOVINN = 'D';"
      "update ZKOUS set ZVYSL = '1', ZSPLSEM = 'S', ZSPLCELK = 'S' where ZIDENT = 1 and ZPOVINN = 'D'");
  CopyExamsOfStudy(1, {});
  CHECK(tab.Main.Said.Take().starts_with("Celkový výsledek SZ se nezměnil. Zkontrolujte i vyznamenání."));
}

TEST_CASE("courses of a granted request become subjects and recognised examinations, all or none") {
  const Cells course{ { "SIDENT", "2" },     { "ID_ZADOSTI", "5" }, { "PREVOD", "A" },     { "PNAZEV", "Sítě" },
                      { "PANAZEV", "Nets" }, { "VTYP", "K" },       { "PSTAT", "276" },    { "PPROFAK", "TH" },
                      { "PVYJAZYK", "ENG" }, { "BODY", "4" },       { "VROZSAHPR1", "2" }, { "VROZSAHCV1", "0" },
                      { "VYSL", "2" },       { "SEM", "1" },        { "ID", "1" } };
  ExamsWindow tab(
      "delete from XPOVINN; delete from SPREZKUMY;"
      "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKR) values (5, 2, 'I', '8', 'V');"
      "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKR) values (6, 2, 'I', '8', 'N');" +
      RowOf("XPOVINN", course, { { "ZAMENNOST", "A" } }) +
      RowOf("XPOVINN", course, { { "ID", "2" }, { "PANAZEV", "" } }) +
      RowOf("XPOVINN", course, { { "ID", "3" }, { "ID_ZADOSTI", "6" } }));
  const QString taken = "select count(*) from POVINN where PNAZEV = 'Sítě'";
  ZapisCiziZkZeZadosti({ 5 });
  CHECK(tab.Main.Said.Take() == "Převod předmětu ID: 2 Sítě se nezdařil. Anglický název předmětu není vyplněn.");
  // The first course has nothing wrong with it, but it is not kept either, because the second one
  // of the same request fails.
  CHECK(tab.House.Value(taken) == "0");
  tab.House.Run("update XPOVINN set PANAZEV = 'Nets'");
  // The second round finds both courses already converted and reports 0, so repeating the command
  // makes no duplicates.
  for (int round = 0; round < 2; ++round) ZapisCiziZkZeZadosti({ 5 });
  CHECK(tab.Main.Said.Take() == "Převedeny 2 předměty.\nPřevedeno 0 předmětů.");
  CHECK(tab.House.Value(taken) == "2");
  CHECK(tab.Stored("ZVYSL, ZSPLSEM, ZBODY, ZZACOU") == "2|U|4|Z 2|U|4|Z");
  ZapisCiziZkZeZadosti({ 6 });  // its result was taken back
  CHECK(tab.Main.Said.Take().ends_with(
      "Převod předmětu ze žádosti č. 6 se nezdařil. Žádost mezitím změnil jiný uživatel."));
  tab.House.Run("update SPREZKUMY set VYSLEDEKR = 'V'");
  ShownMessages answers({ "Ne" });
  // Request 6 is now granted and brings a course of the same name as those of request 5. The user
  // is asked about it with the numbers of both requests, and the answer Ne leaves the two subjects
  // as they are.
  ZapisCiziZkZeZadosti({ 5, 6 });  // the same course again
  const QString said = QString::fromStdString(answers.Take());
  CHECK(said.contains("- Sítě (žádosti č. 5 a 6)"));
  CHECK(said.endsWith("Převedeno 0 předmětů."));
  CHECK(tab.House.Value(taken) == "2");
}

TEST_CASE(
    "courses of a granted request go into the student's academic year although new examinations are in the next") {
  // The student is in 2026 and year 2, while new examinations are set to 2027 and year 3. The
  // answer picks between the two pairs, and Storno converts nothing.
  for (const auto& [answer, year] :
       { std::pair("Do 2026/2027", "2026|2"), { "Až do 2027/2028", "2027|3" }, { "Storno", "" } }) {
    ExamsWindow tab(
        "delete from XPOVINN; delete from SPREZKUMY; update STUDIUM set SSKR = '2026', SROC = '2' where SIDENT = 2;"
        "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKR) values (5, 2, 'I', '8', 'V');"
        "insert into XPOVINN (ID, SIDENT, ID_ZADOSTI, PREVOD, PNAZEV, PANAZEV, VTYP, PSTAT, PPROFAK, PVYJAZYK, BODY,"
        " VROZSAHPR1, VROZSAHCV1, SEM) values (1, 2, 5, 'A', 'Sítě', 'Nets', 'K', '276', 'TH', 'ENG', 4, 2, 0, '2')");
    tab->QStud1.Refresh();
    ExamCheckSettings.ROK = 2027;
    ExamCheckSettings.Rocnik = 3;
    const ShownMessages said({ answer });
    ZapisCiziZkZeZadosti({ 5 });
    CHECK(tab.Stored("ZSKR, ZROC") == year);
    // The year chosen for the courses must not leak into the setting that later enrolments use.
    CHECK(ExamCheckSettings.ROK == 2027);
    // After Storno there is no examination to delete, so the rest applies to the first two
    // answers.
    if (tab->QZkous.Empty()) continue;
    const QScopedValueRollback switches(FeatureFlags, QStringList{ "18681-0=A" });
    const ShownMessages yes({ "Ano" });
    // While the request is granted, its examination resists deletion and the count stays 1. Once
    // the result is N the deletion goes through, so the order V, N is needed for both outcomes.
    for (const char* result : { "V", "N" }) {  // once it is taken back, the subject can be deleted and taken over anew
      tab.House.Run("update SPREZKUMY set VYSLEDEKR = '" + QString(result) + "'");
      tab.Mark("X00000001");
      tab.Click(tab->MZkDel);
      CHECK(tab.House.Value("select count(*) from ZKOUS, XPOVINN where XPOVINN = ZPOVINN") ==
            (*result == 'V' ? "1" : "0"));
    }
    // The course has lost its link to the created subject, which is what lets it be taken over
    // again.
    CHECK(tab.House.Value("select XPOVINN from XPOVINN") == "");
  }
}

TEST_CASE("the editor of an examination keeps both parts of a subject in step") {
  const Cells part{ { "ZMARX", "00001" }, { "ZTYP", "ZK" }, { "ZBODYCELK", "10" } };
  Cells second = part;
  second.insert({ { "ZNSEM", "2" }, { "ZSEM", "2" }, { "ZBODYCELK", "0" } });
  ExamsWindow tab(Enrolled("MAT101", part) + Enrolled("MAT101", second) + Enrolled("A"));
  // The second part is edited on purpose: the change then has to reach the first part, which the
  // editor was not opened on.
  REQUIRE(tab->QZkous.Locate({ "ZNSEM" }, { "2" }));
  tab.Windows["ZkouskyEdit"] = [&](Window editor) {
    tab->QZkous["ZROC"].Set("3");
    tab->QZkous["ZBODY"].Set(7);
    editor.Click("Bok");
    // The refused year leaves the form open, so the same handler can correct it and confirm again.
    CHECK(editor.Form.ModalResult != mrOk);  // later than the year in which it may be taken
    tab->QZkous["ZROC"].Set("1");
    editor.Click("Bok");
    REQUIRE(editor.Form.ModalResult == mrOk);
  };
  tab.Click(tab->MZkEdit);
  // Year 1 is stored in both parts although it was set in one. The total moves to the first part
  // as 5 + 7 = 12, and the second keeps 0. Subject A, with its year 2 and 5 credits, is not
  // touched.
  CHECK(tab.Stored("ZROC, ZBODY, ZBODYCELK") == "2|5|5 1|5|12 1|7|0");

  const struct {
    const char *Grade, *Result, *Fulfilment;
    // True where EctsGradeFault returns no text. A grade has to fit both the result and the
    // fulfilment: B goes with a 2 but A does not, and with a failed 4 only F is accepted, not E.
    bool Agrees;
  } grades[] = { { "B", "2", "S", true },  { "A", "2", "S", false }, { "F", "4", "N", true },
                 { "E", "4", "N", false }, { "A", "-", "N", false }, { "", "1", "S", true } };
  for (const auto& one : grades) CHECK(EctsGradeFault(one.Grade, one.Result, one.Fulfilment).isEmpty() == one.Agrees);
}
