/*
 * Tests of the batch work on examinations: enrolling subjects for a list of students, importing
 * results from a text file, and deleting or timetabling in bulk. A typical test puts rows into the
 * database, opens the exams window, starts the batch through its dialog as a user would, and
 * compares the stored rows and the texts that were told. Generation prepares two students, and its
 * Run makes one complete pass through the dialog; tests of several runs in one open dialog do
 * those steps themselves. Handlers of further dialogs are registered in Windows before the click
 * that opens them. Where no study is named, rows are put in and read back for study 2, so study 1
 * often serves as the comparison.
 */
#include <QFile>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "colleague.h"
#include "common/text/data_lines.h"
#include "domain/checks/exam_lines.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/study_averages.h"
#include "programs/student/exams/block_subjects.h"
#include "programs/student/exams/data_file.h"
#include "programs/student/exams/exam_generation.h"
#include "programs/student/exams/exams_window.h"
#include "programs/student/exams/graduate_results.h"

using enum GenerationMode;

namespace {

// Writes the given bytes to a file in a temporary folder. The folder goes with the object, so the
// object has to live as long as a run may still read Path.
struct DataFile {
  QTemporaryDir Folder;
  // Members are initialised in the order of their declaration, so Folder has to stand before Path,
  // which is made from it.
  const QString Path = Folder.filePath("data.csv");
  explicit DataFile(const QByteArray& bytes) {
    // The file is local, so it is flushed and closed when the constructor ends, and a later run
    // reads it complete.
    QFile file(Path);
    REQUIRE(file.open(QIODevice::WriteOnly));
    file.write(bytes);
  }
};

// The studies 1 and 2 are in the second year of the same field; nobody else studies.
struct Generation : ExamsWindow {
  // The rows of a test are run after the common statements, so they can override what is set here,
  // such as the state or the year of a study. The common part ends with a semicolon; a test that
  // joins several statements has to separate its own.
  explicit Generation(const QString& rows, const QStringList& answers = { "Ano" })
      : ExamsWindow(R"(
          delete from BLOK;
          update STUDIUM set SSTAV = 'Z' where SIDENT > 2;
          update STUDIUM set SFAK = '90010', SDRUH = 'B', SFST = 'D', SOBOR = 'BINF', SSTAV = 'S', SSKR = '2026', SROC = '2'
           where SIDENT in (1, 2);)" +
                        rows,
                    answers) {}
  // Returns the list of errors.
  QString Run(GenerationMode mode, const QString& file = {}) {
    // Collects both channels of messages: what the click on the start button told, and the list
    // the batch may have saved to a file.
    QString errors;
    QTemporaryDir folder;
    // The name for the saved list has to be set before the batch starts, since the saving takes
    // place during the click below.
    Windows.SavesAs(folder.filePath("errors.txt"));
    Click(FStudent->MHromGenerZk);
    const Window dialog{ *FindForm("FZkGener") };
    CHECK_FALSE(dialog.Get<TButton>("BZmiz").Focused());  // Enter begins the next run, too
    // The enumerator is used as the index of the radio button, so GenerationMode has to keep the
    // order of the items in the dialog.
    dialog.Get<TRadioGroup>("RGudaje").SetItemIndex(int(mode));
    dialog.Get<TRadioGroup>("RGSkr").SetItemIndex(0);
    dialog.Get<TEdit>("eSoubor1").SetText(file);
    errors = QString::fromStdString(Click(dialog.Get<TButton>("BPracuj")));
    // Leaves the focus on the closing button on purpose: when Run is called again, the check at
    // its start shows that the dialog does not open with the focus still there.
    dialog.Get<TButton>("BZmiz").SetFocus();
    dialog.Form.Close();
    // The folder is empty if no list was saved, and then the loop adds nothing.
    for (const QFileInfo& saved : QDir(folder.path()).entryInfoList(QDir::Files))
      errors += ReadDataLines(saved.filePath()).join('\n');
    // Line breaks and repeated spaces become one space, so a test can look for a text that runs
    // over a line end, and a run without messages gives an empty string.
    return errors.simplified();
  }
};

// Faculty, kind, form and year equal those that Generation gives to studies 1 and 2, so the field
// alone decides whether the block is theirs: "BI%" and "BINF" fit, "BHIS" does not. In `subjects`
// each code begins ten characters after the one before it.
QString BlockOfField(const QString& field, const QString& subjects) {
  return RowOf("BLOK", { { "BID", NextNumber() },
                         { "BFAK", "90010" },
                         { "BDRUH", "B" },
                         { "BFST", "D" },
                         { "BROC", "2" },
                         { "BOBOR", field },
                         { "BSPEC", "%" },
                         { "BMEMO", subjects } });
}

// Marks the subject by the double click a user would make. The row has to be found first, because
// the handler gets no subject, just the grid; without the REQUIRE the mark could land on another
// row.
void MarkSubject(Window picker, const char* subject) {
  auto& subjects = picker.Get<DataGrid>("GPredmety");
  REQUIRE(subjects.Data()->Locate({ "POVINN" }, { subject }));
  subjects.OnDblClick(&subjects);
}

}  // namespace

// A row is written as subject, year and year of study. Study 2 has C|2025|1 in every case because
// Failed("C") put it there beforehand; what follows or precedes it comes from the run.
TEST_CASE("generation of examinations: each source of subjects, and a second run adds nothing") {
  // The last column is the year of study. It says 1 although the student is in the second year, so
  // the case SubjectsOfFile expects D|2026|1 and not D|2026|2.
  const DataFile file("2;2026;1;D;1\r\n");
  // First holds the rows expected for study 1 and Second those for study 2, the same after both
  // rounds.
  const struct {
    GenerationMode Mode;
    const char *First, *Second;
  } cases[] = {
    { Blocks, "A|2026|2 B|2026|2", "A|2026|2 B|2026|2 C|2025|1" },
    { BlocksShown, "A|2026|2 B|2026|2", "A|2026|2 B|2026|2 C|2025|1" },
    { GivenSubjects, "A|2026|2", "A|2026|2 C|2025|1" },
    { BlocksOnlyChecked, "", "C|2025|1" },
    { BlocksIntoPreEnrolment, "", "C|2025|1" },
    { WebEnrolment, "D|2026|2", "C|2025|1" },
    { UnfulfilledWithResults, "", "C|2025|1 C|2026|2" },
    { UnfulfilledOfGroups, "", "C|2025|1 C|2026|2" },
    { UnfulfilledWithoutResults, "", "C|2025|1 C|2026|2" },
    { SubjectsOfFile, "", "C|2025|1 D|2026|1" },
    { StateExamParts, "", "C|2025|1 SZINF|2026|2" },
    { CompulsoryOfKind, "", "B|2026|2 C|2025|1" },
    { CompulsoryOfPlan, "", "B|2026|2 C|2025|1" },
  };
  for (const auto& one : cases) {
    CAPTURE(int(one.Mode));
    // Each source gets its own subjects, so that a mode reading the wrong one shows up: the blocks
    // of the field give A and B, the plan gives B, the web gives D to study 1, the failed
    // examination gives C. The block BHIS and the plan SUB are there to be passed over: the first
    // is for another field, the second is for F1 while the students have F2.
    Generation batch(
        BlockOfField("BI%", "A         B") + BlockOfField("BHIS", "D") + Failed("C") + Block("A", "B") +
        Block("B", "C") + RowOf("POVINNSZ", { { "POVINN", "SZINF" }, { "TERMKONTR", "SZ" }, { "PLANKOD", "PLAN" } }) +
        SubPlanOf("SUB", { { "OBORSIMS", "F1" } }) + PlanItem("M", "ABS", { { "POVINN", "D" } }, "SUB") +
        RowOf("POVINNSZ", { { "POVINN", "D" }, { "TERMKONTR", "SZ" }, { "PLANKOD", "SUB" } }) +
        "update PLKONTR set DIPLOMNI = 'D' where LKOD = 'SUB'; update STUDIUM set SDIPLOBOR = 'F2';"
        "update BLOK set BROC = '2', BSEM = '1' where BPLAN = 'PLAN';"
        "update PARAMS set PAHROMZAPISEXAMB = 'A'; update POVINN set VTYP = 'B' where POVINN = 'B';"
        "insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZVERSE) values (1, 'D', '2026', '1', '1');");
    // The handlers are registered for all modes, and a mode that opens neither dialog is not
    // affected by them.
    batch.Windows["DlgVyberSkupin"] = [](Window choice) { choice.Form.ModalResult = mrOk; };
    batch.Windows["PredmetyGrid"] = [&](Window picker) {
      // A is marked in the one mode where the user chooses the subjects; in any other mode the
      // picker is just confirmed.
      if (one.Mode == GivenSubjects) MarkSubject(picker, "A");
      picker.Click("BOK");
    };
    // The second round repeats the run on its own results. The expected rows do not change, so a
    // subject enrolled twice would be seen as a further row.
    for (int round = 0; round < 2; ++round) {
      const QString errors = batch.Run(one.Mode, file.Path);
      INFO(errors);
      CHECK(batch.Stored("ZPOVINN, ZSKR, ZROC", 1) == one.First);
      CHECK(batch.Stored("ZPOVINN, ZSKR, ZROC", 2) == one.Second);
    }
    CHECK(batch.House.Value("select count(*) from ZKOUS where ZIDENT > 2") == "0");
    // One row was put in for the web. The mode that writes there adds A and B for two students, 1
    // + 2 * 2 = 5, and the second round must not raise it.
    CHECK(batch.House.Value("select count(*) from PZAPIS") == (one.Mode == BlocksIntoPreEnrolment ? "5" : "1"));
  }
}

// A and SZINF belong to the group VOLBA of the plan. Study 2 already has A from it and so does not
// get SZINF; study 1 has neither and gets both.
TEST_CASE("generation of examinations: whoever has chosen his part of the state examination does not get the others") {
  Generation batch(Enrolled("A") + RowOf("POVINNSZ", { { "POVINN", "VOLBA" }, { "PLANKOD", "PLAN" } }) + R"(
    update STUDIUM set SPLAN = 'PLAN' where SIDENT = 1;
    insert into POVINN (POVINN, VPLATIOD, VPLATIDO, PSKUPINA, VSMINLIMIT) values ('VOLBA', '1348', '9999', 'M', -1);
    insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO) values ('VOLBA', 'A', '1348', '9999');
    insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO) values ('VOLBA', 'SZINF', '1348', '9999'))");
  // Both studies need the plan for this: study 1 is given it by the update above.
  batch.Run(StateExamParts);
  CHECK(batch.Stored("ZPOVINN", 1) == "A SZINF");
  CHECK(batch.Stored("ZPOVINN", 2) == "A");
}

// The dialog stays open over three runs, so each run has to go back to the start of the list by
// itself. The file of the first run names study 2 only; a second run that went on from there would
// leave study 1 without A.
TEST_CASE("generation of examinations: another file, and the list after it, begin with their first student") {
  const DataFile latecomer("2;2026;1;D;1\r\n"), all("1;2026;1;A;2\r\n2;2026;1;A;2\r\n3;2026;1;A;2\r\n");
  Generation batch(
      "insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZVERSE) values (1, 'D', '2026', '1', '1')");
  QTemporaryDir folder;
  batch.Windows.SavesAs(folder.filePath("errors.txt"));
  batch.Click(FStudent->MHromGenerZk);
  const Window dialog{ *FindForm("FZkGener") };
  // The first element is written as a std::pair to fix the type of the list; the others are
  // converted to it. The path is of no use to the web enrolment and is left empty.
  for (const auto& [mode, path] :
       { std::pair(SubjectsOfFile, latecomer.Path), { SubjectsOfFile, all.Path }, { WebEnrolment, "" } }) {
    dialog.Get<TRadioGroup>("RGudaje").SetItemIndex(int(mode));
    dialog.Get<TEdit>("eSoubor1").SetText(path);
    batch.Click(dialog.Get<TButton>("BPracuj"));
  }
  // Study 1 has A from the second file and D from the web; study 2 has D from the first file and A
  // from the second.
  CHECK(batch.Stored("ZPOVINN", 1) == "A D");
  CHECK(batch.Stored("ZPOVINN", 2) == "A D");
  dialog.Form.Close();
}

// Between two runs the user moves the list to another student. The second run still has to cover
// both, also the one above the current row.
TEST_CASE("generation of examinations: after a look at somebody the next kind of subjects is for the whole list, too") {
  Generation batch(BlockOfField("BINF", "A") + Failed("C", { { "ZIDENT", "1" } }) + Failed("C"), { "Ne" });
  QTemporaryDir folder;
  batch.Windows.SavesAs(folder.filePath("errors.txt"));
  batch.Click(FStudent->MHromGenerZk);
  const Window dialog{ *FindForm("FZkGener") };
  dialog.Get<TRadioGroup>("RGSkr").SetItemIndex(0);
  for (const GenerationMode mode : { Blocks, UnfulfilledWithoutResults }) {
    dialog.Get<TRadioGroup>("RGudaje").SetItemIndex(int(mode));
    batch.Click(dialog.Get<TButton>("BPracuj"));
    // Leaves study 2 as the current row. If the next run began there, study 1 would end without
    // C|2026.
    FStudent->LocateRecord("2");
  }
  for (const int study : { 1, 2 }) CHECK(batch.Stored("ZPOVINN, ZSKR", study) == "A|2026 C|2025 C|2026");
  dialog.Form.Close();
}

// The block names NONE, which is no subject. The first run then enrols nothing, not even the A
// that stands before it, and the second run, with the block corrected, has to begin with study 1
// again.
TEST_CASE("generation of examinations: once a faulty block is put right, its first student gets the subjects, too") {
  Generation batch(BlockOfField("BINF", "A         NONE"), { "Ne" });
  QTemporaryDir folder;
  batch.Windows.SavesAs(folder.filePath("errors.txt"));
  batch.Click(FStudent->MHromGenerZk);
  const Window dialog{ *FindForm("FZkGener") };
  dialog.Get<TRadioGroup>("RGSkr").SetItemIndex(0);
  // The values are what both students have after the first and after the second run. The dialog is
  // not closed in between, and its kind of subjects stays as it opened.
  for (const char* enrolled : { "", "A" }) {
    batch.Click(dialog.Get<TButton>("BPracuj"));
    for (const int study : { 1, 2 }) CHECK(batch.Stored("ZPOVINN", study) == enrolled);
    // Corrects the block for the second pass. After that pass it is run once more and changes
    // nothing that is checked.
    batch.House.Run("update BLOK set BMEMO = 'A'");
  }
  dialog.Form.Close();
}

// B is in the plan but is marked as not taught. Both students still get A.
TEST_CASE("generation of examinations: a subject of the plan that is not taught does not keep the others back") {
  Generation batch(Block("A", "A         B") +
                   "update BLOK set BROC = '2', BSEM = '1' where BPLAN = 'PLAN';"
                   "update STUDIUM set SPLAN = 'PLAN' where SIDENT = 1;"
                   "update POVINN set PVYUCOVAN = 'N' where POVINN = 'B'");
  // The question about enrolling the other subjects appears once, although it concerns two
  // students: the answer is not asked for again at the second one.
  CHECK(batch.Run(CompulsoryOfPlan).count("ostatní předměty zapsat") == 1);
  for (const int study : { 1, 2 }) CHECK(batch.Stored("ZPOVINN", study) == "A");
}

// The lines hold one usable subject, A1, which the catalogue does not have, D for another year,
// and a study that is not listed. A|2026 is enrolled and each of the others is reported, so one
// odd line does not stop the file.
TEST_CASE("generation of examinations: a file of two years enrols one, and names what the catalogue does not have") {
  const DataFile file("1;2026;1;A;2\r\n1;2026;1;A1;2\r\n1;2027;1;D;3\r\n88;2026;1;A;2\r\n");
  Generation batch("");
  const QString said = batch.Run(SubjectsOfFile, file.Path);
  CHECK_MESSAGE(said.contains("do roku 2026. V souboru jsou i jiné roky"), said);
  CHECK_MESSAGE(said.contains("nenalezeny předměty: A1"), said);
  CHECK_MESSAGE(said.contains("nejsou v seznamu: 88 "), said);
  CHECK(batch.Stored("ZPOVINN, ZSKR", 1) == "A|2026");

  // A1 again is unknown to the catalogue. B is moved to the faculty 90020, whose enrolment on the
  // web lasts from yesterday to tomorrow, so the batch reports it as still open.
  batch.House.Run(
      "insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZVERSE)"
      " select 1, column1, '2026', '1', '1' from (select 'A1' column1 from DUAL union all select 'B' from DUAL);"
      "update POVINN set PFAKULTA = '90020' where POVINN = 'B';"
      "insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, \"DO\")"
      " values (1, 'WPREDMST', '2026', '1', '90020', sysdate - 1, sysdate + 1)");
  const QString ofWeb = batch.Run(WebEnrolment);
  CHECK_MESSAGE(ofWeb.contains("nenalezeny předměty: A1"), ofWeb);
  CHECK_MESSAGE(ofWeb.contains("ještě trvá zápis po webu: B"), ofWeb);

  // The enrolments are emptied so that A is not passed over as already there; it has to be refused
  // because it belongs to the other faculty.
  batch.House.Run("delete from ZKOUS; update STUDIUM set SFAK2 = '90020'");
  // The rights are global. The rollback restores them even when a check ends the test early, so
  // later tests do not run with the rights of the second faculty.
  const QScopedValueRollback second(CurrentRights.akRef2, true);
  const QString told = batch.Run(SubjectsOfFile, file.Path);
  CHECK_MESSAGE(told.contains("předměty jiné fakulty: A"), told);
}

// The student is in year 2 in 2026, so a line without the fifth column gives 1 for 2025, 2 for
// 2026 and, by the next year already stored, 3 for 2027.
TEST_CASE("generation of examinations: where a file does not name the year of study, it is that of the student") {
  for (const auto& [year, own] : { std::pair("2025", "1"), { "2026", "2" }, { "2027", "3" } }) {
    CAPTURE(year);
    // The one argument replaces %1 in both lines. Study 2 has a fifth column, 5, which is taken
    // and reported; the count of one shows that study 1 is not reported.
    const DataFile file(QString("1;%1;1;A\r\n2;%1;1;A;5\r\n").arg(year).toUtf8());
    Generation batch("update STUDIUM set SROC = '2', SNROC = '3', SNSTAV = 'S', SSKR = '2026', SROKP = '2024'");
    CHECK(batch.Run(SubjectsOfFile, file.Path).count("ročník podle souboru: 5") == 1);
    CHECK(batch.Stored("ZROC", 1) == own);
    CHECK(batch.Stored("ZROC", 2) == "5");
  }
}

// C was failed in the second semester, and the value '3' in the catalogue lets it stay there, so
// the copy keeps semester 2. A is asked for in semester 2 by the file, but is moved to 1.
TEST_CASE("generation of examinations: a failed subject is enrolled in its own semester, and a changed one is named") {
  const DataFile file("1;2026;2;A;2\r\n");  // A is taught in the winter only
  Generation batch(Failed("C", { { "ZSEM", "2" } }) + "update POVINN set VSEMZAC = '3' where POVINN = 'C'");
  batch.Run(UnfulfilledWithoutResults);
  CHECK(batch.Stored("ZPOVINN, ZSKR, ZSEM") == "C|2025|2 C|2026|2");
  // After this change the next run must neither add a second copy nor move the existing one back;
  // it just names C.
  batch.House.Run("update ZKOUS set ZSEM = '1' where ZSKR = '2026'");  // he goes there in the winter
  CHECK(batch.Run(UnfulfilledWithoutResults).contains("zapsané v druhém semestru: C"));
  CHECK(batch.Stored("ZPOVINN, ZSKR, ZSEM") == "C|2025|2 C|2026|1");
  const QString errors = batch.Run(SubjectsOfFile, file.Path);
  CHECK_MESSAGE(errors.contains("změněn semestr podle výuky předmětu: A z 2 do 1"), errors);
  CHECK(batch.Stored("ZPOVINN, ZSEM, ZROC", 1) == "A|1|2");
}

// Semester 0 stands for the whole year. F is left out because it has ended and A replaces it; E
// has ended too but stays, as nothing replaces it, and G stays although it begins later. C, which
// has '3', is given with the first semester and not again with the second.
TEST_CASE("generation of examinations: by semesters a plan gives each subject when it is taught") {
  const Generation batch(Subjects("E F", { { "VPLATIDO", "2025" } }) + Subjects("G", { { "VPLATIOD", "2027" } }) +
                         Rule("A Z F") + Block("A", "A B C E F G") +
                         "update BLOK set BROC = '2', BSEM = '1' where BPLAN = 'PLAN';"
                         "update POVINN set VSEMZAC = decode(POVINN, 'B', '2', '3') where POVINN in ('B', 'C');");
  for (const auto& [semester, subjects] : { std::pair(0, "A B C E G"), { 1, "A C E G" }, { 2, "B" } }) {
    QStringList codes;
    // The function returns lines as used in a selection, so the code has to be read out of each
    // before comparing. Their order is part of the check.
    for (const QString& line : GetCompulsoryPlanSubjects({ "PLAN", 2026, "2", semester }))
      codes << ReadSelectionLine(line).Subject;
    CHECK(codes.join(' ').toStdString() == subjects);
  }
}

TEST_CASE("generation of examinations: compulsory subjects of earlier years that no copy will have are named") {
  for (const GenerationMode mode : { Blocks, CompulsoryOfPlan }) {
    // A has replaced C, which was failed last year; B was failed before. D is enough for the group, E has time, F
    // begins next year, H and I have ended, of which A has replaced I, and J was passed before its requisite.
    Generation batch(Failed("B C") + Passed("D") + Subjects("E") + Subjects("F", { { "VPLATIOD", "2027" } }) +
                     Subjects("H I", { { "VPLATIDO", "2025" } }) + Rule("A Z I") + SmallGroup("G", -1, "A D") +
                     Block("A", "E") + "update BLOK set BROC = '0';" + Block("A", "A B C D F G H I J") + Rule("A Z C") +
                     Subjects("J") + Passed("J", "20.01.2025", { { "ZSPLCELK", "N" } }) +
                     "update ZKOUS set ZSKR = '2024', ZSKR2 = '2024' where ZPOVINN in ('B', 'J')");
    const QString errors = batch.Run(mode);
    // The equals sign follows the last subject of the list, so the check also fails if another
    // subject is named after H.
    CHECK_MESSAGE(errors.contains("nižších ročníků, zapište je jednotlivě: A B H ="), errors);
  }
}

// A credit for C arrives in the 2025 record after the 2026 copy was made. The next run completes
// the copy, however it came about, unless the student has been examined in the copy since.
TEST_CASE("generation of examinations: who has a failed subject enrolled again already gets what he has passed of it") {
  const struct {
    GenerationMode First;
    bool Examined;  // since it was enrolled again
  } cases[] = { { CompulsoryOfPlan, false }, { CompulsoryOfPlan, true }, { UnfulfilledWithResults, false } };
  for (const auto& [first, examined] : cases) {
    CAPTURE(int(first));
    Generation batch(Failed("C") + Block("A", "C") +
                     "update BLOK set BROC = '2', BSEM = '1' where BPLAN = 'PLAN';"
                     "update POVINN set VTYP = '*' where POVINN = 'C';"
                     "update ZKOUS set ZTYP = '*' where ZPOVINN = 'C'");
    batch.Run(first);
    // The late credit goes into the old record only; the copy of 2026 stays without it until the
    // batch is run again.
    batch.House.Run(  // the credit comes late
        "update ZKOUS set ZZAPVYSL = 'Z', ZZAPSPLSEM = 'S', ZZAPVT = 1, ZZVYSL1 = 'Z', ZZDATUM1 = date '2026-01-10'"
        " where ZPOVINN = 'C' and ZSKR = '2025'");
    if (examined) batch.House.Run("update ZKOUS set ZZAPVYSL = 'K', ZZAPVT = 1 where ZPOVINN = 'C' and ZSKR = '2026'");
    const QString errors = batch.Run(UnfulfilledWithResults);
    INFO(errors);
    CHECK(errors.contains("doplněny výsledky splněných částí: C") == !examined);
    // In the copy the credit has Z with the mark U, taken over, where the old record has S. With
    // an examination since, the copy keeps its own K and no mark.
    CHECK(batch.Stored("ZPOVINN, ZSKR, ZZAPVYSL, ZZAPSPLSEM, ZSPLSEM", 2) ==
          (examined ? "C|2025|Z|S|N C|2026|K||N" : "C|2025|Z|S|N C|2026|Z|U|N"));
  }
}

// The subject lasts two semesters. The first run takes over the passed first half, the second run
// adds the credit that came late for the second half, and the third run has nothing left to add.
TEST_CASE(
    "generation of examinations: a late credit of the second semester follows the first one, which was taken over") {
  const Cells half{ { "ZMARX", "00001" }, { "ZTYP", "**" }, { "ZSPLCELK", "N" } };
  // Both halves have the same cells, and the second one adds just its number and semester.
  Cells second = half;
  second.insert({ { "ZNSEM", "2" }, { "ZSEM", "2" } });
  Generation batch(Passed("C", "20.01.2026", half) + Failed("C", second) +
                   "update POVINN set VTYP = '**', VSEMPOC = '2' where POVINN = 'C'");
  batch.Run(UnfulfilledWithResults);
  batch.House.Run("update ZKOUS set ZZAPVYSL = 'Z', ZZAPSPLSEM = 'S', ZZAPVT = 1 where ZSKR = '2025' and ZNSEM = '2'");
  CHECK(batch.Run(UnfulfilledWithResults).contains("doplněny výsledky splněných částí: C"));
  // In 2025 the first half is S and the credit of the second is S; in 2026 both are marked U,
  // while the second half as a whole stays N, since its examination is still open.
  CHECK(batch.Stored("ZSKR, ZNSEM, ZSPLSEM, ZZAPSPLSEM", 2) == "2025|1|S| 2025|2|N|S 2026|1|U| 2026|2|N|U");
  CHECK(!batch.Run(UnfulfilledWithResults).contains("doplněny"));
}

// The first run copies B and C into 2026. When C of 2025 is passed afterwards, the copy is in
// vain, so the next run names C with the year of the copy; the first run had no reason to.
TEST_CASE("generation of examinations: made again, copies of failed subjects name those that were passed since") {
  for (const GenerationMode mode : { UnfulfilledWithResults, UnfulfilledWithoutResults }) {
    Generation batch(Failed("B C"));
    CHECK_FALSE(batch.Run(mode).contains("už má splněné"));
    batch.House.Run(  // a teacher enters the result on the web
        "update ZKOUS set ZVYSL = '1', ZVT = 1, ZSPLSEM = 'S', ZSPLCELK = 'S' where ZPOVINN = 'C' and ZSKR = '2025'");
    const QString errors = batch.Run(mode);
    CHECK_MESSAGE(errors.contains("zapsané předměty, které už má splněné: C (2026)"), errors);
  }
}

// The rule lets D stand for C, and D is passed, so C is dropped with a message while B is copied.
// Once a block holds D itself, it no longer stands for C, and C is enrolled as well.
TEST_CASE("generation of examinations: a failed subject that another one replaces is not enrolled again") {
  Generation batch(Failed("B C") + Passed("D") + Rule("C Z D"));
  const QString errors = batch.Run(UnfulfilledWithResults);
  CHECK_MESSAGE(errors.contains("vyřazeno: splněno záměnným předmětem: C "), errors);
  CHECK(batch.Stored("ZPOVINN, ZSKR") == "B|2025 B|2026 C|2025 D|2025");
  batch.House.Run(Block("B", "D"));  // each counts for itself
  batch.Run(UnfulfilledWithResults);
  CHECK(batch.Stored("ZPOVINN, ZSKR") == "B|2025 B|2026 C|2025 C|2026 D|2025");
}

// The student has passed D, which has ended and which C follows. He gets A alone, while study 1,
// without D, gets A and C. Both the batch and the command for one student have to decide alike.
TEST_CASE("generation of examinations: who has passed a subject under its former code does not get it once more") {
  for (const char* block : { "A C", "A C D" }) {  // D may stay there
    Generation batch(
        Passed("D") + Rule("C Z D") + Block("A", block) +
        "update POVINN set VPLATIDO = '2025' where POVINN = 'D'; update BLOK set BROC = '2'; update STUDIUM set SPLAN = 'PLAN'");
    const QString errors = batch.Run(CompulsoryOfPlan);
    CHECK_MESSAGE(errors.contains("vyřazeno: splněno záměnným předmětem: C "), errors);
    CHECK(batch.Stored("ZPOVINN, ZSKR") == "A|2026 D|2025");
    CHECK(batch.Stored("ZPOVINN, ZSKR", 1) == "A|2026 C|2026");

    batch.House.Run("delete from ZKOUS where ZSKR = '2026'");
    // The command works on the current student, so study 2 has to be made current before the
    // click.
    REQUIRE(batch->LocateRecord("2"));
    const std::string said = batch.Click(batch->MZkNovaPlan);
    CHECK_MESSAGE(said.find("splněno záměnným předmětem: C") != said.npos, said);
    CHECK(batch.Stored("ZPOVINN, ZSKR") == "A|2026 D|2025");

    // With 'T' the subject may be repeated, so the passed D no longer keeps C back. The year is
    // emptied first to let the batch decide anew.
    batch.House.Run("delete from ZKOUS where ZSKR = '2026'; update POVINN set PLZEOPAKOVAT = 'T' where POVINN = 'C'");
    batch.Run(CompulsoryOfPlan);  // as sports are taken
    CHECK(batch.Stored("ZPOVINN, ZSKR") == "A|2026 C|2026 D|2025");
  }
  // The same holds for the parts of the state examination: D stands for SZINF in study 2, and
  // study 1 gets SZINF.
  Generation parts(Passed("D", "20.01.2026", { { "ZTYP", "1" } }) + Rule("SZINF Z D") +
                   RowOf("POVINNSZ", { { "POVINN", "SZINF" }, { "PLANKOD", "PLAN" } }) +
                   "update STUDIUM set SPLAN = 'PLAN'");
  parts.Run(StateExamParts);
  CHECK(parts.Stored("ZPOVINN") == "D");
  CHECK(parts.Stored("ZPOVINN", 1) == "SZINF");
}

// C was passed in 2025 but counts as unfinished until its requisite B is passed. Study 2 therefore
// gets B again but not C; study 1 has done neither and gets all three.
TEST_CASE("generation of examinations: who repeats a year does not get what he has passed before its requisite") {
  Generation batch(Failed("B") + Passed("C", "20.01.2026", { { "ZSPLCELK", "N" } }) + Rule("C P B P") +
                   Block("A", "A B C") + "update BLOK set BROC = '2'; update STUDIUM set SPLAN = 'PLAN'");
  const QString errors = batch.Run(CompulsoryOfPlan);
  CHECK_MESSAGE(errors.contains("vyřazeno: splněno, čeká na rekvizitu: C "), errors);
  CHECK(batch.Stored("ZPOVINN, ZSKR") == "A|2026 B|2025 B|2026 C|2025");
  CHECK(batch.Stored("ZPOVINN, ZSKR", 1) == "A|2026 B|2026 C|2026");

  // The same decision is expected of the command for one student, so the year is emptied and the
  // enrolment repeated there.
  batch.House.Run("delete from ZKOUS where ZSKR = '2026'");
  REQUIRE(batch->LocateRecord("2"));
  const std::string said = batch.Click(batch->MZkNovaPlan);
  CHECK_MESSAGE(said.find("splněno, čeká na rekvizitu: C") != said.npos, said);
  CHECK(batch.Stored("ZPOVINN, ZSKR") == "A|2026 B|2025 B|2026 C|2025");
}

// B and C both replace D, but one passed D may stand for just one of them. It is used up by B, and
// C is enrolled.
TEST_CASE("generation of examinations: who has passed a subject that was split in two since gets one of them") {
  Generation batch(Passed("D") + Rule("B Z D") + Rule("C Z D") + Block("A", "B C") +
                   "update BLOK set BROC = '2'; update STUDIUM set SPLAN = 'PLAN'");
  const QString errors = batch.Run(CompulsoryOfPlan);
  // The equals sign ends the list right after B, so C is not named as dropped.
  CHECK_MESSAGE(errors.contains("vyřazeno: splněno záměnným předmětem: B ="), errors);
  CHECK(batch.Stored("ZPOVINN, ZSKR") == "C|2026 D|2025");
  // The report of subjects enrolled though already passed has to count the same way, otherwise it
  // would name C.
  CHECK(PassedButEnrolled(2).isEmpty());
}

// The copy of C keeps the sign R and its 0 credits instead of taking the usual number, and the
// copy of B keeps the T for its waived requisites. It is the same whether the copy comes from the
// failed record or from the web.
TEST_CASE(
    "generation of examinations: in the new year a difference examination has no credits, and waived requisites stay so") {
  for (const GenerationMode mode : { UnfulfilledWithResults, UnfulfilledWithoutResults, WebEnrolment }) {
    CAPTURE(int(mode));
    Generation batch(Failed("B", { { "ZUZNANEREQ", "T" } }) +
                     Failed("C", { { "ZSIGN", "R" }, { "ZBODY", "0" }, { "ZBODYCELK", "0" } }) +
                     "insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZVERSE)"
                     " select 2, POVINN, '2026', '1', '1' from POVINN where POVINN in ('B', 'C');");
    batch.Run(mode);
    CHECK(batch.Stored("ZPOVINN, ZSKR, ZSIGN, ZBODYCELK, ZUZNANEREQ") ==
          "B|2025||5|T B|2026||5|T C|2025|R|0| C|2026|R|0|");
  }
}

// B is a subject of the second semester. An interruption until 30 September 2027 covers it, so
// nothing is added; one that ends on 31 January leaves the summer free and B is enrolled. Study 1
// is not interrupted and gets B in both cases.
TEST_CASE(
    "generation of examinations: nobody is enrolled who is away the whole year, but who returns in the summer is") {
  for (const bool wholeYear : { true, false }) {
    CAPTURE(wholeYear);
    Generation batch(Failed("B", { { "ZSEM", "2" } }) + Failed("B", { { "ZSEM", "2" }, { "ZIDENT", "1" } }) +
                     "update POVINN set VSEMZAC = '3' where POVINN = 'B';" +
                     QString("update STUDIUM set SSTAV = 'P', SDSTAV = date '2026-10-01', SDOSTAV = date '%1'"
                             " where SIDENT = 2")
                         .arg(wholeYear ? "2027-09-30" : "2027-01-31"));
    const QString errors = batch.Run(UnfulfilledWithoutResults);
    CHECK(errors.contains("přerušené studium v roce, do kterého se generuje") == wholeYear);
    CHECK(batch.Stored("ZSKR") == (wholeYear ? "2025" : "2025 2026"));
    CHECK(batch.Stored("ZSKR", 1) == "2025 2026");
  }
}

// Study 2 still stands in 2025. The copying of failed subjects passes it over with a message, but
// a file that names the student enrols D for 2026.
TEST_CASE("generation of examinations: whom the advance has left behind gets only what is chosen for him") {
  const DataFile file("2;2026;1;D;1\r\n");
  Generation batch(Failed("C") + Failed("C", { { "ZIDENT", "1" } }) +
                   "update STUDIUM set SSKR = '2025' where SIDENT = 2");
  const QString errors = batch.Run(UnfulfilledWithResults);
  CHECK_MESSAGE(errors.contains("má akad. rok 2025, není zapsán v roce, do kterého se generuje"), errors);
  batch.Run(SubjectsOfFile, file.Path);
  CHECK(batch.Stored("ZPOVINN, ZSKR", 1) == "C|2025 C|2026");
  CHECK(batch.Stored("ZPOVINN, ZSKR", 2) == "C|2025 D|2026");
}

TEST_CASE("generation of examinations: who is interrupted in one semester gets none of its subjects") {
  // Away is placed between "update STUDIUM set " and " where SIDENT = 1". A case with a second
  // statement has its own condition in the first one and ends so that the added condition
  // completes the second.
  const struct {
    // A belongs to the winter, B to the summer. In the first case the interruption runs from 13
    // February 2027 to 12 February 2028, so B is left out and A|2026 added. In the third, one of
    // the planned interruptions lies in 2028 and must not be taken for the one of this year. In
    // the fifth, the student is there for a part of both semesters and loses nothing.
    const char *Away, *Left, *Stored;
  } cases[] = {
    { "SSTAV = 'P', SDSTAV = date '2027-02-13', SDOSTAV = date '2028-02-12'", "B", "A|2025 A|2026 B|2025" },
    { "SNSTAV = 'P', SDNSTAV = date '2027-02-13', SDONSTAV = date '2027-09-30'", "B", "A|2025 A|2026 B|2025" },
    { "SNSTAV = null where SIDENT = 1; insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD, BSTAVDO)"
      " select 1, SIDENT, 'P', date '2028-02-13', date '2028-09-30' from STUDIUM where SIDENT = 1 union all"
      " select 2, SIDENT, 'P', date '2027-02-13', date '2027-09-30' from STUDIUM",
      "B", "A|2025 A|2026 B|2025" },
    { "SSTAV = 'P', SDSTAV = date '2026-02-13', SDOSTAV = date '2027-02-12'", "A", "A|2025 B|2025 B|2026" },
    { "SSTAV = 'P', SDSTAV = date '2026-11-13', SDOSTAV = date '2027-09-30', SNSTAV = 'S', SDNSTAV = date '2027-02-13'",
      "", "A|2025 A|2026 B|2025 B|2026" },
    { "SDSTAV = date '2027-02-01' where SIDENT = 1; insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM)"
      " select SIDENT, 'S', 'S', 'P', date '2026-10-05' from STUDIUM",  // back after the winter semester
      "A", "A|2025 B|2025 B|2026" },
    { "SDSTAV = date '2027-02-15', SDSTUPR = date '2027-02-15'", "A", "A|2025 B|2025 B|2026" },  // begins in summer
    { "SDSTAV = date '2027-02-15', SDSTUPR = date '2027-02-15' where SIDENT = 1; insert into HIST (HIDENT, HTAB, HTYP, HINFO, HPOZN)"
      " select SIDENT, 'S', '*', '3', 'Převod z progr: B' from STUDIUM",  // has studied before the transfer, too
      "", "A|2025 A|2026 B|2025 B|2026" },
  };
  for (const auto& one : cases) {
    Generation batch(
        Failed("A B", { { "ZIDENT", "1" } }) + Failed("A B") +
        "update ZKOUS set ZSEM = '2' where ZPOVINN = 'B'; update POVINN set VSEMZAC = '3' where POVINN = 'B';" +
        "update STUDIUM set " + one.Away + " where SIDENT = 1");
    const QString errors = batch.Run(UnfulfilledWithoutResults);
    // With an empty Left the text is the bare phrase, so the check below then demands that no
    // subject at all is reported.
    const QString left = QString("ve kterém nestuduje: ") + one.Left;
    CHECK_MESSAGE(errors.contains(left) == (*one.Left != 0), errors);
    CHECK(batch.Stored("ZPOVINN, ZSKR", 1) == one.Stored);
    CHECK(batch.Stored("ZPOVINN, ZSKR") == "A|2025 A|2026 B|2025 B|2026");  // the next study in the list
  }
}

// A is already enrolled and B is taught in the winter. On 12 February the run adds C, a subject of
// the summer, and says that the winter is over.
TEST_CASE("generation of examinations: in February nobody gets the winter's subjects, unless it alone is chosen") {
  for (const GenerationMode mode : { Blocks, CompulsoryOfPlan }) {
    Generation batch(Enrolled("A") + BlockOfField("BI%", "A         B         C") + Block("A", "A B C") +
                     "update BLOK set BROC = '2'; update STUDIUM set SPLAN = 'PLAN';"
                     "update POVINN set VSEMZAC = '2' where POVINN = 'C'");
    // The time has to be set before the run, as it decides which semester counts as finished.
    batch.House.SetNow("2027-02-12 10:00:00");
    const QString errors = batch.Run(mode);
    CHECK_MESSAGE(errors.contains("...zimní semestr už skončil"), errors);
    CHECK(batch.Stored("ZPOVINN") == "A C");

    // With the summer switched off the winter alone is chosen, and then B is enrolled in spite of
    // the date.
    auto& summer = Window{ *FindForm("FZkGener") }.Get<TCheckBox>("cbPlanLS");
    summer.SetChecked(false);
    batch.Run(mode);
    CHECK(batch.Stored("ZPOVINN") == "A B C");
    // The next mode again expects both semesters to be chosen at its first run.
    summer.SetChecked(true);
  }
}

// Both studies have a state that begins in February. Study 1 was interrupted in October, so A is
// left out and B enrolled; study 2 has no such record and gets both.
TEST_CASE("new examinations from the plan: who was away in the winter gets only the subjects of the summer") {
  Generation batch(
      Block("A", "A B") +
      "update BLOK set BROC = '2'; update POVINN set VSEMZAC = '2' where POVINN = 'B';"
      "update STUDIUM set SPLAN = 'PLAN', SDSTAV = date '2027-02-01';"
      "update STUDIUM set SDSTUPR = date '2027-09-01' where SIDENT = 2;"  // recognises this year from another study
      "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (1, 'S', 'S', 'P', date '2026-10-05')");
  for (const int study : { 1, 2 }) {
    REQUIRE(batch->LocateRecord(QString::number(study)));
    const std::string said = batch.Click(batch->MZkNovaPlan);
    // Compares the message with the study, so it has to appear for study 1 and must not appear for
    // study 2.
    CHECK_MESSAGE((said.find("v jejich semestru nestuduje: A") != said.npos) == (study == 1), said);
    CHECK(batch.Stored("ZPOVINN", study) == (study == 1 ? "B" : "A B"));
  }
}

// Study 1 has the value '11' in SFINANCE. Without a plan it is reported and gets nothing from the
// blocks; with a plan it is treated like study 2.
TEST_CASE("generation of examinations: a visitor from abroad chooses his subjects, unless he has a plan") {
  for (const bool planned : { false, true }) {
    Generation batch(BlockOfField("BI%", "A         B") + "update STUDIUM set SFINANCE = '11', SPLAN = " +
                     (planned ? "'PLAN'" : "null") + " where SIDENT = 1");
    const QString errors = batch.Run(Blocks);
    CHECK_MESSAGE(errors.contains("je na stáži ze zahraničí") != planned, errors);
    CHECK(batch.Stored("ZPOVINN", 1) == (planned ? "A B" : ""));
    CHECK(batch.Stored("ZPOVINN", 2) == "A B");
  }
}

// After the deletion study 2 has A left and study 1 has nothing. With "Ano" both get A and B
// again; with "Ne" study 1 stays empty and study 2 keeps A.
TEST_CASE("generation of examinations: a run for latecomers asks before it brings back what was deleted") {
  for (const bool back : { false, true }) {
    Generation batch(BlockOfField("BI%", "A         B"), { back ? "Ano" : "Ne" });
    batch.Run(Blocks);
    batch.House.Run("delete from ZKOUS where ZIDENT = 1 or ZPOVINN = 'B'");
    const QString errors = batch.Run(Blocks);
    INFO(errors);
    CHECK(batch.Stored("ZPOVINN", 1) == (back ? "A B" : ""));
    CHECK(batch.Stored("ZPOVINN", 2) == (back ? "A B" : "A"));  // the answer to the first question holds for all
    // The question is asked whatever the answer is, but the list names the deleted B only if it
    // was not brought back.
    CHECK(errors.contains("Mají se smazané předměty zapsat znovu"));
    CHECK(errors.contains("smazány: B") != back);

    // Subjects that the user picks by hand fall under the same question: the deleted A returns
    // just with "Ano".
    batch.Windows["PredmetyGrid"] = [](Window picker) {
      MarkSubject(picker, "A");
      picker.Click("BOK");
    };
    batch.House.Run("delete from ZKOUS where ZIDENT = 1");
    batch.Run(GivenSubjects);
    CHECK(batch.Stored("ZPOVINN", 1) == (back ? "A" : ""));

    // The same for the enrolment in advance: two students with A and B make 4 rows, and the
    // deletion of A leaves 2. "Ano" brings them back to 4, "Ne" leaves 2.
    batch.House.Run("delete from ZKOUS");
    batch.Run(BlocksIntoPreEnrolment);
    batch.House.Run("delete from PZAPIS where PZPOVINN = 'A'");  // they do not want it
    batch.Run(BlocksIntoPreEnrolment);
    CHECK(batch.House.Value("select count(*) from PZAPIS") == (back ? "4" : "2"));
  }
}

// Of the lines for study 2 those of A and F are stored. A had a 4 as the first attempt, so the 1
// becomes the second, giving 41, and the note stays. The others leave their rows as they were and
// are reported.
TEST_CASE("import of results: a line becomes the next attempt, and what was not used is listed") {
  Generation batch(Enrolled("A", { { "ZKVYSL1", "4" }, { "ZKDATUM1", "01.12.2026" }, { "ZZPOZN1", "ústně" } }) +
                   Enrolled("B C D") + Enrolled("E", { { "ZKVYSL1", "2" }, { "ZKDATUM1", "11.12.2026" } }) +
                   Enrolled("F") + Enrolled("A", { { "ZIDENT", "1" } }));
  // Reasons for refusal are, besides those noted below, a day written with dots, the result 9, a
  // year in which D is not enrolled, and a day later than the 2 that E already has. The last line
  // repeats the first one.
  const DataFile file(
      "2;2026;;1;A;K;1;;20261210;S;;;;00022\n"  // of another faculty
      "2;2026;;1;F;K;3;;20261210;;;;;99999\n"
      "2;2026;;1;B;K;1;;10.12.2026;S;;;;\n"
      "2;2026;;1;C;K;9;;20261210;S;;;;\n"
      "2;2025;;1;D;K;1;;20261210;S;;;;\n"
      "2;2026;;1;E;K;1;;20261215;S;;;;\n"
      "2;2026;;1;D;K;1;;20260115;S;;;;\n"  // a day before the enrolment
      "2;2026;;1;A;K;1;;20261210;S;;;;00022\n");
  // The import must not change which students are listed, so their number is compared before and
  // after.
  const int listed = batch->QStudVyber.Count();
  const QString errors = batch.Run(ResultsOfFile, file.Path);
  CHECK(batch.Stored("ZVYSL, ZSPLCELK, ZKUCIT2, ZKVYSL1 || ZKVYSL2 || ZZPOZN1") ==
        "1|S|00022|41ústně -|N|| -|N|| -|N|| -|N||2 3|S||3");
  CHECK(batch.Stored("ZVYSL", 1) == "-");
  for (const char* line : { "Učitel 99999", "B;K;1;;10.12.2026", "2;2025;;1;D", "2;2026;;1;D", "2;2026;;1;E",
                            "00022 - je v souboru víckrát", "Chyby v zápisu výsledků: 2: C - " })
    CHECK_MESSAGE(errors.contains(line), errors);
  CHECK(batch->QStudVyber.Count() == listed);
}

// A line can say that the subject is fulfilled while its results say otherwise. A has no mark, B
// has a 4, and D is of the type '*', where the examination alone is not enough; C has a 1 that
// agrees and so is not named.
TEST_CASE("import of results: what the file has as fulfilled is named where its results are not enough") {
  Generation batch(Enrolled("A B C") + Enrolled("D", { { "ZTYP", "*" } }));
  const DataFile file(
      "2;2026;;1;A;K;;;20261210;U;V\n"
      "2;2026;;1;B;K;4;;20261210;S\n"
      "2;2026;;1;C;K;1;;20261210;S\n"
      "2;2026;;1;D;*;1;;20261210;S\n");
  const QString errors = batch.Run(ResultsOfFile, file.Path);
  for (const char* subject : { "A", "B", "C", "D" })
    CHECK(errors.contains(QString("2: %1 - podle souboru je splněn").arg(subject)) == (*subject != 'C'));
}

// The lines are not in the order of days. By day A has 4, 4 and 2, so 442 is expected, whether the
// first 4 was stored already or comes from this file. For the credit of C the later Z takes the
// place of the K.
TEST_CASE("import of results: all attempts of a student are taken from one file, also those after a former file") {
  const QString failed =
      Enrolled("A", { { "ZVYSL", "4" }, { "ZKVYSL1", "4" }, { "ZKDATUM1", "01.12.2026" } }) +
      Enrolled("C", { { "ZTYP", "Z" }, { "ZVYSL", "K" }, { "ZZVYSL1", "K" }, { "ZZDATUM1", "01.12.2026" } });
  for (const QString& stored : { Enrolled("A") + Enrolled("C", { { "ZTYP", "Z" } }), failed }) {
    Generation batch(stored + Enrolled("A", { { "ZIDENT", "1" } }));
    const DataFile file(
        "2;2026;;1;A;K;2;;20261215;;;;;\n"
        "2;2026;;1;A;K;4;;20261201;;;;;\n"
        "2;2026;;1;A;K;4;;20261208;;;;;\n"
        "2;2026;;1;C;Z;;K;20261201;;;;;\n"
        "2;2026;;1;C;Z;;Z;20261215;;;;;\n");  // there is one attempt at a credit
    CHECK(batch.Run(ResultsOfFile, file.Path) == "");
    // The second import of the same file runs on a later day, so any record written again would
    // show by its date of change.
    batch.House.SetNow("2027-02-10 10:00:00");
    CHECK(batch.Run(ResultsOfFile, file.Path) == "");
    CHECK(batch.Stored("ZVYSL, ZKVYSL1 || ZKVYSL2 || ZKVYSL3, ZZVYSL1 || ZZVYSL2") == "2|442| Z||Z");
    // Else all would count as having passed something since their obligations were evaluated.
    CHECK(batch.House.Value("select count(*) from ZKOUS where ZDT >= date '2027-02-10'") == "0");
    CHECK(batch.Stored("ZVYSL", 1) == "-");
  }
}

// Study 1 has a 4 of 1 December and the file says 4 on 8 December: a further attempt or a
// corrected day. The line of study 2 decides. If a passed result is moved from the 1st to the 8th,
// the day was corrected and nothing is added; otherwise the second 4 is stored.
TEST_CASE("import of results: a file sent again with another day adds no attempt to who has failed") {
  const auto failed = [](const char* study) {
    return Enrolled("A", { { "ZIDENT", study }, { "ZVYSL", "4" }, { "ZKVYSL1", "4" }, { "ZKDATUM1", "01.12.2026" } });
  };
  const QString passed =
      Passed("A", "01.12.2026", { { "ZSKR", "2026" }, { "ZKVYSL1", "1" }, { "ZKDATUM1", "01.12.2026" } });
  for (const auto& [line, attempts, told] :
       { std::tuple("2;2026;;1;A;K;1;;20261208;;;;;", "4", true),        // the day of the term is corrected
         std::tuple("2;2026;;1;A;K;1;;20261201;;;;;", "44", false),      // a list of all terms until now
         std::tuple("2;2026;;1;B;K;1;;20261208;;;;;", "44", false) }) {  // a further term
    Generation batch(failed("1") + passed + Enrolled("B"));
    const DataFile file("1;2026;;1;A;K;4;;20261208;;;;;\n" + QByteArray(line) + "\n");
    const QString errors = batch.Run(ResultsOfFile, file.Path);
    CHECK(batch.Stored("ZKVYSL1 || ZKVYSL2", 1) == attempts);
    CHECK_MESSAGE(errors.contains("nezapsal jako další pokus: 1: A") == told, errors);
    CHECK_MESSAGE(!errors.contains("jen několik dní"), errors);
  }
  // Where everybody failed, no passed result shows which it is, so the user is asked to check the
  // day.
  Generation batch(failed("1") + failed("2"));  // all have failed
  const QString errors =
      batch.Run(ResultsOfFile, DataFile("1;2026;;1;A;K;4;;20261208;;;;;\n2;2026;;1;A;K;4;;20261202;;;;;\n").Path);
  CHECK_MESSAGE(errors.contains("Ověřte, zda soubor neopravuje den: 2: A"), errors);
}

// After the first import the office removes the second attempt of A and enters a 2 for B. The same
// file comes again: the removed attempt is not written back but named, and the 2 of B stays.
TEST_CASE("import of results: a file of all results until now leaves what was put right by hand") {
  const DataFile file(
      "2;2026;;1;A;K;4;;20261201;N;;;;\n2;2026;;1;A;K;4;;20261208;N;;;;\n"
      "2;2026;;1;B;K;4;;20261201;N;;;;\n2;2026;;1;C;K;4;;20261201;N;;;;\n");
  Generation batch(Enrolled("A B C"));
  CHECK(batch.Run(ResultsOfFile, file.Path) == "");
  batch.House.Run(R"(
    update ZKOUS set ZKVYSL2 = null, ZKDATUM2 = null, ZVT = '1' where ZPOVINN = 'A';
    update ZKOUS set ZKVYSL2 = '2', ZKDATUM2 = date '2026-12-08', ZVYSL = '2', ZSPLSEM = 'U', ZSPLCELK = 'S', ZZACOU = 'V'
     where ZPOVINN = 'B')");
  const QString errors = batch.Run(ResultsOfFile, file.Path);
  CHECK_MESSAGE(errors.contains("Znovu se nezapsaly: 2: A"), errors);
  CHECK(batch.Stored("ZKVYSL1 || ZKVYSL2, ZSPLSEM || ZZACOU") == "4|N 42|UV 4|N");
}

TEST_CASE("the office of the second faculty changes only examinations of its own subjects") {
  const DataFile file("2;2026;;1;A;K;1;;20261210;S;;;;\n2;2026;;1;B;K;1;;20261210;S;;;;\n");
  Generation batch(Enrolled("A B C") + "update POVINN set PFAKULTA = '90020' where POVINN in ('B', 'C');" +
                   "update STUDIUM set SFAK2 = '90010' where SIDENT = 2");
  // The rights are global, so the guard on the next line switches them off again however the test
  // ends.
  CurrentRights.akRef2 = true;
  const auto own = qScopeGuard([] { CurrentRights.akRef2 = false; });
  CHECK(StudyFaculty2 == "90010");
  const QString errors = batch.Run(ResultsOfFile, file.Path);
  CHECK_MESSAGE(errors.contains("2;2026;;1;B"), errors);
  // A belongs to the faculty 90010 and takes its result; B was moved to 90020 and is listed
  // instead.
  CHECK(batch.Stored("ZVYSL") == "1 - -");

  // Answers the question for the new year, so that the move is refused because of the faculty and
  // not for want of a year.
  batch.Windows["FRok"] = [](Window year) {
    year.Get<TEdit>("ERok").SetText("2027");
    year.Click("BOk");
  };
  batch.Mark("C");
  const std::string refused = "2. fakulta studenta", moved = batch.Click(batch->MPosunZk);
  CHECK_MESSAGE(moved.find(refused) != std::string::npos, moved);
  CHECK(batch.Stored("ZSKR2") == "2026 2026 2026");
  const std::string granted = batch.Click(batch->bDalsiPokusZK);
  CHECK_MESSAGE(granted.find(refused) != std::string::npos, granted);
}

// A colleague stores a 3 for B while the import is under way. The 3 stays and B is reported, and A
// still takes its result from the same file: one conflict does not undo the rest.
TEST_CASE("import of results: what a colleague enters meanwhile stays") {
  const DataFile file("2;2026;;1;A;K;1;;20261210;S;;;;\n2;2026;;1;B;K;1;;20261210;S;;;;\n");
  Generation batch(Enrolled("A B"));
  Colleague other(
      batch.House, "select * from ZKOUS_TMP",
      [] {
        MainSession().Run(
            "update ZKOUS set ZVYSL = '3', ZKVYSL1 = '3', ZKDATUM1 = date '2026-12-11', ZDT = sysdate where ZPOVINN = 'B'");
        return "";
      },
      2);
  const QString errors = batch.Run(ResultsOfFile, file.Path);
  CHECK(other.Answer() == "");
  CHECK(batch.Stored("ZVYSL") == "1 3");
  CHECK_MESSAGE(errors.contains("2: B mezitím změnil jiný uživatel"), errors);
}

// The file repeats the known result of A and brings a new one for B. The average of the graduate
// changes and has to be stored anew, and since the period is locked, the history keeps the former
// result of B.
TEST_CASE("import of results: a graduate's average follows, and a locked period keeps the former result") {
  const DataFile file("2;2025;;1;B;K;1;;20260610;;;;;\n2;2025;;1;A;K;1;;20260120;;;;;\n");
  Generation batch(
      Passed("A", "20.01.2026", { { "ZKVYSL1", "1" }, { "ZKDATUM1", "20.01.2026" }, { "ZPOKUS", "1" } }) + Failed("B") +
      Passed("C", "20.01.2026", { { "ZVYSL", "3" }, { "ZPOKUS", "1" } }) +
      "update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01', SZAMSKRSEM = '20252' where SIDENT = 2;");
  const auto average = [&] { return AverageAtGraduation(2, "90010"); };
  const int before = average();
  // Stores the average valid before the import, so that the later comparison shows the import
  // updated it.
  batch.House.Run(QString("update STUDIUM set SABSPRUM = %1 where SIDENT = 2").arg(before));
  const QString errors = batch.Run(ResultsOfFile, file.Path);
  INFO(errors);
  CHECK(average() != before);
  CHECK(batch.House.Value("select SABSPRUM from STUDIUM where SIDENT = 2").toInt() == average());
  // There is one entry, for B; the repeated result of A changed nothing and leaves no trace.
  CHECK(batch.House.Rows("select HPOZN from HIST where HIDENT = 2 and HTYP = 'E'") ==
        QStringList{ "B zkouška výsl:-" });
  CHECK(errors.contains("2: Průměr při absolvování se změnil"));
  CHECK(errors.contains("2: Studium už skončilo, ověřte, že mu výsledky patří: B"));  // the number may be mistyped
}

// B of 2025 is passed late, so B of 2026 is in vain; D is passed and replaces A, so A of 2026 is,
// too.
TEST_CASE("import of results: a late result names the subjects that have been enrolled in vain meanwhile") {
  const DataFile file("2;2025;;1;B;K;1;;20260910;S;;;;\n2;2026;;1;D;K;1;;20261210;S;;;;\n");
  const Cells examined{ { "ZSKR0", "2025" }, { "ZVT", "1" }, { "ZZKSPLSEM", "U" } };  // before, without the credit
  Generation batch(Failed("B C") + Enrolled("A C D") + Enrolled("B", examined) + Rule("A Z D"));
  const QString named = "2: Už splněný předmět zůstává zapsán: A (2026), B (2026). ";
  const QString errors = batch.Run(ResultsOfFile, file.Path);
  CHECK_MESSAGE(errors.contains(named), errors);
  // The second file concerns C alone. What was named after the first one is not repeated.
  const QString again = batch.Run(ResultsOfFile, DataFile("2;2026;;1;C;K;1;;20261210;S;;;;\n").Path);
  CHECK_MESSAGE(!again.contains("zůstává zapsán"), again);
}

// The state holds since 1 October 2026. E has a result from September, before that day, so the
// state has to be checked. C is completed by the import as well, but just because its requisite B
// was passed now, and it is not named.
TEST_CASE(
    "import of results: the state is questioned by a late result, not by a subject that only lacked its requisite") {
  const DataFile file("2;2025;;1;E;K;1;;20260910;S;;;;\n2;2026;;1;B;K;1;;20261210;S;;;;\n");
  Generation batch(Failed("B E") + Enrolled("B") + Passed("C", "20.01.2026", { { "ZSPLCELK", "N" } }) +
                   Rule("C P B P") + "update STUDIUM set SSTAV = 'O', SDSTAV = date '2026-10-01' where SIDENT = 2;");
  // The setting is global, and the rollback returns it to its former value at the end of the test.
  const QScopedValueRollback byRequisites(ParSplnDleReq, true);
  const QString errors = batch.Run(ResultsOfFile, file.Path);
  CHECK(batch.House.Value("select ZSPLCELK from ZKOUS where ZPOVINN = 'C'") == "S");
  CHECK_MESSAGE(errors.contains(": E. Ověřte, zda stav platí."), errors);
}

// The last file has a correct line for A before the wrong one. A stays without a result, so the
// whole file is checked before anything is stored.
TEST_CASE("import of results: a file that is something else changes nothing") {
  // The length is given with the second case because its bytes contain zeros, at which a plain
  // literal would end.
  const std::pair<QByteArray, const char*> cases[] = {
    { "\r\n", "Soubor je prázdný." },
    { QByteArray("2\0;\0", 4), "Soubor není textový" },
    { QByteArray(5000, '2'), "Řádek 1 je příliš dlouhý." },
    { "2;2026;;1;A;K;1;;20261210;S\nstudium;rok", "řádek nemá očekávané sloupce" },
  };
  Generation batch(Enrolled("A"));
  for (const auto& [bytes, told] : cases) {
    const QString errors = batch.Run(ResultsOfFile, DataFile(bytes).Path);
    CHECK_MESSAGE(errors.contains(told), errors);
  }
  CHECK(batch.Stored("ZVYSL") == "-");
}

// The mask describes the columns: two whole numbers, a text of 5 characters and a decimal number.
// The last argument is the number of heading lines to skip; with 0 the word "rok" is read as a
// number and the format is refused.
TEST_CASE("a file of data as a table, and as statements") {
  const DataFile file("rok;den;text;cena\n26;32;d'Arc a spol.;1,5\n");
  TDataFile table;
  CHECK(table.LoadDataFromFile(file.Path + "x", "I", 0) == ecFileNotFound);
  CHECK(table.LoadDataFromFile(file.Path, "2Q", 1) == ecBadMask);
  CHECK(table.LoadDataFromFile(file.Path, "2I,A5,F", 0) == ecBadDataFormat);
  REQUIRE(table.LoadDataFromFile(file.Path, "2I,A5,F", 1) == ecOK);
  table.SetColumnNames("XYEAR;XDAY;;CENA");
  table.GenerateXDate = true;
  // The text is cut to d'Arc and its quote doubled, 1,5 becomes 1.5, and the column left without a
  // name is called Column2, counted from 0. The date comes from the year 26 and day 32 of it: 31
  // days of January and one more give 1 February 2026.
  CHECK(table.SQLInsert().startsWith(
      "INSERT INTO MyTable(XYEAR,XDAY,Column2,CENA,XDATE) VALUES (26,32,'d''Arc',1.5,str_to_date('01.02.2026 00:00:00'"));
}

// Each value of `attempted` marks the A of study 1 as used in a different way, and any of them has
// to keep it. The A of study 2 goes together with its row in the timetable, and the history gets
// an entry.
TEST_CASE("unattended examinations are deleted for all listed studies; an attempted one stays") {
  for (const QString attempted : { "ZVT = '1'", "ZZAPVT = '1'", "ZSPLSEM = 'U'" }) {
    CAPTURE(attempted);
    Generation batch(Enrolled("A B") + Enrolled("A", { { "ZIDENT", "1" } }) + InTimetable(2, "A") +
                     InTimetable(1, "A") +
                     "update STUDIUM set SZAMSKRSEM = '20261' where SIDENT = 2;"
                     "update ZKOUS set " +
                     attempted + " where ZIDENT = 1");
    batch.Windows["FZkMazat"] = [](Window dialog) {
      dialog.Get<TEdit>("EPovinn").SetText("A");
      // Chooses what is to be deleted; the dialog then shows how many were deleted, here 1 of the
      // 2 records of A.
      dialog.Get<TRadioGroup>("RGco").SetItemIndex(1);
      dialog.Click("BPracuj");
      CHECK(dialog.Get<TLabel>("LPocet").Text() == "1");
      dialog.Click("BZmiz");
    };
    batch.Click(batch->MHromMazatZk);
    CHECK(batch.Stored("ZPOVINN") == "B");
    CHECK(batch.Stored("ZPOVINN", 1) == "A");
    CHECK(batch.House.Rows("select RSSTUDENT from ROZVST") == QStringList{ "1" });
    CHECK(batch.House.Rows("select HIDENT from HIST where HTYP = 'E' and HPODTYP = '-'") == QStringList{ "2" });
  }
}

// Study 1 has A in its timetable already and is left as it is, so B is not added there; study 2
// has nothing and gets both.
TEST_CASE("the timetable is filled for those who have none") {
  for (const QString state : { "SSTAV = 'S'", "SSKR = '2025', SNSTAV = 'N'" }) {  // also before the advance
    CAPTURE(state);
    Generation batch(Enrolled("A B") + Enrolled("A B", { { "ZIDENT", "1" } }) + InTimetable(1, "A") +
                     "update STUDIUM set " + state + " where SIDENT = 2");
    batch.Main->MZapisRL.OnClick(nullptr);
    CHECK(batch.House.Rows("select RSSTUDENT || RSZPOVINN from ROZVST order by 1") == QStringList{ "1A", "2A", "2B" });
  }
}

// The filter lists whoever has A, which is study 2. Once A is deleted, study 2 no longer meets the
// filter, but the deletion of B still has to reach it, and the B of study 1, which was not listed,
// has to stay.
TEST_CASE("unattended examinations of a second subject are deleted for those whom the filter found by the first") {
  Generation batch(Enrolled("A B") + Enrolled("B", { { "ZIDENT", "1" } }));
  FilTrid& slot = CurrentFilters[tbSTUD];
  slot.AktualniSQLFiltr = { "exists (select 1 from ZKOUS where ZIDENT = SIDENT and ZPOVINN = \"A\")" };
  // The filter is set directly in the shared slot, so it has to be marked as changed before the
  // list is refreshed.
  slot.Zmeneno = true;
  batch.Main->RefreshList();
  batch.Windows["FZkMazat"] = [](Window dialog) {
    // Both deletions are made in one opening of the dialog, with no new choice of students between
    // them.
    for (const QString subject : { "A", "B" }) {
      dialog.Get<TEdit>("EPovinn").SetText(subject);
      dialog.Get<TRadioGroup>("RGco").SetItemIndex(1);
      dialog.Click("BPracuj");
    }
    dialog.Click("BZmiz");
  };
  batch.Click(batch->MHromMazatZk);
  CHECK(batch.Stored("ZPOVINN") == "");
  CHECK(batch.Stored("ZPOVINN", 1) == "B");
}
