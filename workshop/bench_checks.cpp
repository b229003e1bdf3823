// Measures the check of obligations: studies with 60 examinations each against a plan of 100 subjects in nested groups.
#include <QFile>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "common/feature_switches.h"
#include "database/database_image.h"
#include "database/demo/tools.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_results.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/data/session.h"
#include "programs/start/installation_record.h"
#include "shell/faculty_parameters.h"
#include "workshop/bench.h"

// Checks studies one after another against a single plan and demands the same verdict from each.
// The database is built once from kRows; SignInToStudies then connects to it and sets the term and
// year of the check. CheckStudies loads a study, checks it and goes on to the next, and the three
// cases differ just in how many it takes. The table N numbers the subjects as well as the
// students, so the constant must not fall below 200.
constexpr int kStudies = 10'000;

// Every subject needs the one before it and may be replaced. A student has passed 55 subjects and failed five.
static const QByteArray kRows = R"(
  CREATE TEMP TABLE N AS
    WITH RECURSIVE c(I) AS (SELECT 1 UNION ALL SELECT I + 1 FROM c WHERE I < )" +
                                QByteArray::number(kStudies) + R"()
    SELECT I, 'P' || I CODE, 'G' || ((I - 1) / 10) GRP FROM c;
  UPDATE PARAMS SET PABODY = 4, PAZKMAXZAPIS = 2, PAPROCKRVOLUSEK = 20;
  UPDATE PARINST SET PISPLNDLEREQ = 'T';
  INSERT INTO PLANY (KOD, NAZEV, FAKULTA) VALUES ('BENCH', 'Plán', '90010');
  INSERT INTO POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PNAZEV, VTYP, VSEMZAC, VSEMPOC, PVYUCOVAN, VEBODY)
    SELECT CODE, '1348', '9999', '90010', 'Předmět ' || I, 'K', '1', '1', 'V', 3 FROM N WHERE I <= 200;
  INSERT INTO POVINN (POVINN, VPLATIOD, VPLATIDO, PNAZEV, PSKUPINA, VSMINLIMIT)
    SELECT GRP, '1348', '9999', 'Skupina', 'M', -8 FROM N WHERE I <= 110 AND I % 10 = 0;
  INSERT INTO PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX, PSBODY)
    SELECT GRP, IIF(I <= 100, CODE, 'G' || (I - 101)), '1348', '9999', I, 3 FROM N WHERE I <= 110;
  INSERT INTO PREQ (POVINN, REQPOVINN, REQTYP, REQOD, REQDO)
    SELECT CODE, 'P' || (I - 1), 'P', '1348', '9999' FROM N WHERE I BETWEEN 2 AND 100
    UNION ALL SELECT CODE, 'P' || (I + 100), 'Z', '1348', '9999' FROM N WHERE I <= 100;
  INSERT INTO BLOK (BPLAN, BROC, BBLOK, BMEMO)
    SELECT 'BENCH', '0', 'A', GROUP_CONCAT(PRINTF('%-10s', CODE), '') FROM N WHERE I <= 100 GROUP BY GRP;
  INSERT INTO KONTROLY (ID, TYP, TERMIN, POVINN, HODN1)
    VALUES (101, 'B', '2', NULL, '150'), (102, 'N', '2', 'G10', NULL);
  INSERT INTO PLKONTR (LKOD, KID) VALUES ('BENCH', 101), ('BENCH', 102);
  INSERT INTO STUDIUM (SIDENT, SOIDENT, SFAK, SFID, SDRUH, SFST, SOBOR, SPLAN, SSTAV, SROC, SSKR, SDSTUPR, SKREDITNI)
    SELECT I, I, '90010', 1, 'B', 'D', 'BINF', 'BENCH', 'S', '2', '2026', '2025-09-15 00:00:00', 'A' FROM N;
  INSERT INTO ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZBODY, ZBODYCELK, ZDATUM,
                     ZSPLSEM, ZSPLCELK, ZSPLVSESEM)
    SELECT s.I, PRINTF('%05d', e.I), '1', e.CODE, '2025', '2025', '1', '1', 'K', 3, 3, '2026-01-20 00:00:00', R, R, R
    FROM N s, (SELECT *, IIF(I <= 55, 'S', 'N') R FROM N WHERE I <= 60) e ORDER BY 1, 2;)";

static void SignInToStudies() {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("checks.db");
  if (MainSession().Server == file) return;
  // The session may have moved to another file since the last call; the database is then still
  // there, and connecting again is enough.
  if (!QFile::exists(file)) {
    sqlite3* database = nullptr;
    sqlite3_open(file.toUtf8(), &database);
    // Subjects P1 to P100 form the groups G0 to G9, ten in each: P10 falls into G0 and P11 into
    // G1. G10 holds those ten groups as its members, which gives the nesting. P101 to P200 stand
    // in for the first hundred, P101 for P1. With 60 examinations for each student, ZKOUS gets 600
    // 000 rows, sorted so that those of one student lie together.
    BuildDatabase(database, [&] { TableWriter(database).Run(kRows); });
    sqlite3_close(database);
  }
  MainSession().Server = file;
  MainSession().AttachForTests(Connection::Open(file), "REFERENT");
  CurrentLogin = "REFERENT";
  LoadFeatureList();
  LoadInstallationRecord();
  LoadFacultyParams();
  LoadCodeListMetadata("TSTUDENT");
  // The term and the year agree with the rows above: KONTROLY has term '2' and the studies have
  // the year 2026.
  ExamCheckSettings = { .KTermin = "2", .KRok = 2026 };
}

// As the student window does it, with every result stored.
static void CheckStudies(int count) {
  SignInToStudies();
  // Made anew on each call and kept through the loop, though the loop does not name it. A run over
  // one study thus begins with a new reader, while a run over 10 000 has one for them all.
  const CatalogueReader catalogue;
  for (int study = 1; study <= count; ++study) {
    const StudyCheck check = CheckStudyObligations(LoadCheckedStudy(study), "Student");
    // The students have the same results: P56 to P60 failed and P61 to P100 not taken. One
    // expected verdict therefore serves for all, and the lines of the protocol explain any other.
    if (check.Verdict != 'N') throw Error("a wrong verdict: " + check.Protocol.Lines.join('\n'));
  }
}

static const Bench oneStudy("check one study, its plan read anew", Within{ 50 }, [] { CheckStudies(1); });
static const Bench allStudies("check 10 000 studies", Within{ 60'000 }, [] { CheckStudies(kStudies); });
static const Bench growth(
    "check 10 000 studies against 1 000", 12, [] { CheckStudies(kStudies); }, [] { CheckStudies(kStudies / 10); });
