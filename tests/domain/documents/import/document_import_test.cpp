/*
 * Runs the import of PDF files into delivery records against a test database and checks what is
 * stored, what is refused and which questions are asked. A case seeds rows in a TestHouse, writes
 * small PDFs under meaningful file names into a temporary folder, and then calls the folder
 * import, the one-file-for-all import or the single-person import. The outcome is read back from
 * three sides: the report lines, the DORUCOVANI rows, and the documents themselves through
 * Documents. Where one case imports several times, the later steps build on the rows left by the
 * earlier ones, so their order matters. Program, signing mode and modal handler are globals that a
 * case sets before the import that depends on them.
 */
#include <QDir>

#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/delivery_record_creation.h"
#include "domain/documents/import/import_steps.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/services/records_service/document_registration.h"
#include "records_service_in_use.h"

// Each document as "study:its last word".
static QString Documents(TestHouse& house) {
  QStringList documents;
  // Sorting by study and then by row makes the joined string predictable: a study with two letters
  // shows the lower row ID first, as in "1:první 2:druhý 2:třetí". The expected strings below rely
  // on it.
  for (const QString& row : house.Rows("select SIDENT, ID from DORUCOVANI order by SIDENT, ID"))
    documents << row.section('|', 0, 0) + ":" + TextOfPdf(StoredPdf(row.section('|', 1).toInt())).section(' ', -1);
  // With no rows at all this is an empty string, which is how some cases check that nothing was
  // stored.
  return documents.join(' ');
}

TEST_CASE("import from a folder: each file reaches the person of its name, and replaces only what has not left") {
  // Study 4 alone is moved to faculty 90020; the others stay in 90010. That sets up the refusal of
  // a person who is in the list but outside the role's scope.
  TestHouse house(kNoDeliveries + "update STUDIUM set SFAK = decode(SIDENT, 4, '90020', '90010')");
  const QTemporaryDir folder;
  const auto put = [&](const QString& name, const QByteArray& bytes) { SaveFile(folder.filePath(name), bytes); };
  put("SDELSZ_S-1_a.pdf", PdfSaying("první"));
  // S-11 begins with S-1, so a match by mere prefix would give this file to study 1. It has to end
  // up among the unused files instead.
  put("SDELSZ_S-11_a.PDF", PdfSaying("cizí"));
  put("SDELZZ_S-1_a.PDF", PdfSaying("jiný"));
  put("SDELSZ_S-2_a.PDF", PdfSaying("druhý"));
  // Both names get the same content, so study 2 is to receive it once. The file b is stored and b1
  // is reported as unused.
  for (const char* name : { "SDELSZ_S-2_b.PDF", "SDELSZ_S-2_b1.PDF" }) put(name, PdfSaying("třetí"));
  // Cutting off the last 200 bytes leaves a file that still starts like a PDF but has lost its
  // end, so the import must look further than the first bytes.
  put("SDELSZ_S-3_a.PDF", PdfSaying("useknutý").chopped(200));
  put("Kopie - SDELSZ_S-1_b.pdf", PdfSaying("kopie"));
  put("SDELSZ_S-4_a.pdf", PdfSaying("odešel"));  // to another faculty, since the list was read
  // The order 3, 1, 2, 4 is deliberately not sorted: files are matched to people by the number in
  // the name, not by position in this list.
  const FolderImport import{ folder.path(), { "3", "1", "2", "4" } };
  const QString report = ImportDleDir(import, { .Type = "SDELSZ", .Multi = true }).join('\n');
  CHECK(report.contains("SDELSZ_S-3_a.PDF není celý dokument PDF"));
  CHECK(report.contains(
      "NEPOUŽITÉ SOUBORY: Kopie - SDELSZ_S-1_b.pdf, SDELSZ_S-11_a.PDF, SDELSZ_S-2_b1.PDF, SDELSZ_S-3_a.PDF"));
  CHECK(report.contains("VŠECHNY PATŘÍ JÍ: SDELSZ_S-2_a.PDF, SDELSZ_S-2_b.PDF\n"));
  // The three are one file for study 1 and two for study 2. Study 3 had only the truncated file
  // and study 4 is out of scope.
  CHECK(report.contains("ULOŽENÉ SOUBORY (3), OVĚŘTE JMÉNA: SDELSZ_S-1_a.pdf - Vzorný Adam; "));
  CHECK(report.contains("už je mimo rozsah vaší role"));
  CHECK(report.endsWith("Import byl dokončen"));
  CHECK(Documents(house) == "1:první 2:druhý 2:třetí");
  // Removes the later letter of study 2, "třetí", so that each of the two studies goes on with
  // exactly one.
  house.Run("delete from DORUCOVANI where ID = (select max(ID) from DORUCOVANI where SIDENT = 2)");
  // Without Multi a person who has a document of this type gets no second one, so studies 1 and 2
  // are both reported and nothing changes.
  CHECK(ImportDleDir(import, { .Type = "SDELSZ" }).filter("JIŽ BYL DŘÍVE PŘIDÁN").size() == 2);
  // A row whose document is empty must not count as already added. Study 1 therefore gets the file
  // anew, and only study 2 is reported, which lowers the count from 2 to 1.
  house.Run(  // the connection ended before the file was stored
      "update DOCY set DOCUMENT = null where DOCID in (select DOCYID from DORUCOVANI where SIDENT = 1)");
  CHECK(ImportDleDir(import, { .Type = "SDELSZ" }).filter("JIŽ BYL DŘÍVE PŘIDÁN").size() == 1);
  // Drops the emptied row, which the import left beside the new one. Documents would otherwise try
  // to read a PDF that is not there.
  house.Run("delete from DORUCOVANI where DOCYID in (select DOCID from DOCY where DOCUMENT is null)");
  CHECK(Documents(house) == "1:první 2:druhý");

  // Exported names: one for its own row, one for a dispatched row.
  for (const QString& name : QDir(folder.path()).entryList(QDir::Files)) QFile::remove(folder.filePath(name));
  house.Run("update DORUCOVANI set DATUMODESLANI = sysdate where SIDENT = 2");
  // An exported name carries the row, its document and the study, so the import can find the very
  // row that the file came from instead of just the person.
  for (Dataset& row : Rows("select ID, DOCYID, SIDENT from DORUCOVANI"))
    put(ExportFileName({ "SDELSZ", row["ID"].Text(), row["DOCYID"].Text(), row["SIDENT"].Text(), "Jméno" }),
        PdfSaying("nový"));
  ImportDleDir(import, { .Type = "SDELSZ", .Multi = true });  // what has left does not become a new letter
  CHECK(Documents(house) == "1:první 2:druhý");
  // Only with Replace does the file go back over its own row, and only for study 1. The row of
  // study 2 has a dispatch date and keeps "druhý".
  ImportDleDir(import, { .Type = "SDELSZ", .Multi = true, .Replace = true });
  CHECK(Documents(house) == "1:nový 2:druhý");
  house.Run("delete from DORUCOVANI where SIDENT = 1");  // nor does what a colleague has deleted meanwhile
  // The file for study 1 now names a row that is gone. Even with Multi it is reported and not
  // stored as a new letter.
  const QStringList again = ImportDleDir(import, { .Type = "SDELSZ", .Multi = true });
  CHECK(again.filter("BYLA OD EXPORTU VYMAZÁNA").size() == 1);
  CHECK(Documents(house) == "2:druhý");
}

TEST_CASE("an export that comes back signed replaces neither a letter made anew nor one that is no longer true") {
  // The file is always dated 17 December at 11:00. A letter made on the 16th is older than its
  // export and may be replaced; one made on the 18th is newer, so the file belongs to an earlier
  // version. In the last case the dates agree, but the examination date has moved from 1 to 8
  // February since the letter was made. A null Refusal means that the import has to succeed.
  const struct {
    QString Made, Change;
    const char* Refusal;
  } cases[] = {
    { "2026-12-16 11:00:00", "", nullptr },
    { "2026-12-18 11:00:00", "", "OD EXPORTU SOUBORU" },
    { "2026-12-16 11:00:00", "update PRIHLASKA set UPDAT1 = date '2027-02-08'", "termín přijímací zkoušky" },
  };
  for (const auto& [made, change, refusal] : cases) {
    // The second argument sets the clock at which the letter is stored; SetNow moves it on to the
    // day of the import further down.
    TestHouse house(kNoDeliveries + "update PRIHLASKA set UPDAT1 = date '2027-02-01'", made);
    RunningProgram = 'U';
    StoreDelivery(1, "POZV", PdfSaying("pozvánka"), "SIDENT = null, UIDENT = 1");
    const QTemporaryDir folder;
    const QString path =
        folder.filePath(ExportFileName({ "POZV", "1", house.Value("select DOCYID from DORUCOVANI"), "1", "Jméno" }));
    // The stored bytes with a tail appended imitate a signature added to the exported file: the
    // beginning is unchanged, only the end is new.
    SaveFile(path, StoredPdf(1) + "\n%podpis\n%%EOF\n");
    QFile file(path);
    // QFile sets a file time only on an open file, and the time has to be set after the last
    // write, which would otherwise change it again.
    REQUIRE(file.open(QIODevice::ReadWrite));
    file.setFileTime(QDateTime({ 2026, 12, 17 }, { 11, 0 }), QFileDevice::FileModificationTime);
    file.close();
    house.SetNow("2026-12-21 11:00:00");
    // Has to come after the letter was stored, so that its text is out of date against the
    // application. In the first two cases the statement is empty.
    house.Run(change);
    const QString report =
        ImportDleDir({ folder.path(), { "1" } }, { .Type = "POZV", .Multi = true, .Replace = true }).join('\n');
    INFO(report);
    // IMPORTFILENAME is filled when a file has been taken over, so it must be empty exactly in the
    // cases that expect a refusal.
    CHECK(house.Value("select IMPORTFILENAME from DORUCOVANI").isEmpty() == (refusal != nullptr));
    CHECK(report.contains(refusal ? refusal : "Import proběhl v pořádku"));
  }
}

TEST_CASE("an export that is signed only after its letter was made anew does not come back over it") {
  TestHouse house(kNoDeliveries);
  QueryRows study = Rows("select * from STUD where SIDENT = 1");
  const QTemporaryDir folder;
  // Each pass stores the letter for the same study and type and exports it at once. The second
  // save takes the place of the first, so the first file carries the marks of a letter that is no
  // longer there.
  for (const char* text : { "mylné", "opravené" }) {
    const QString id = QString::number(
        SaveDeliveryRecord({ .PersonRow = &study, .DocType = "ROZUKS", .PdfFile = FileWith(PdfSaying(text)) }).RowId);
    SaveFile(folder.filePath(ExportFileName({ "ROZUKS", id, house.Value("select DOCYID from DORUCOVANI"), "1", "A" })),
             StoredPdf(id.toInt()) + "\n%podpis\n%%EOF\n");
  }
  house.SetNow("2026-12-22 11:00:00");
  const QString report = ImportDleDir({ folder.path(), { "1" } }, { .Type = "ROZUKS", .Replace = true }).join('\n');
  // One refusal for two files: the export of "mylné" is turned down and that of "opravené" is
  // accepted.
  CHECK(report.count("VYHOTOVENA ZNOVU") == 1);
  CHECK(Documents(house) == "1:opravené");
  // The text alone cannot show this, as the letter said "opravené" before the import too. The file
  // name proves that the signed export was really taken over.
  CHECK(house.Value("select IMPORTFILENAME from DORUCOVANI") != "");
}

TEST_CASE("a decision that was exported to be signed comes back as positive as it went") {
  TestHouse house(kNoDeliveries);
  RunningProgram = 'U';
  const QTemporaryDir folder;
  // Applicant 1 has a positive decision (A) and applicant 2 a negative one (N). With both values
  // present, an import that wrote one fixed value would be noticed.
  for (const int id : { 1, 2 }) {
    StoreDelivery(id, "ROZH", PdfSaying("rozhodnutí"),
                  QString("SIDENT = null, UIDENT = %1, KLADNEROZH = '%2'").arg(id).arg(id == 1 ? "A" : "N"));
    const QString content = house.Value(QString("select DOCYID from DORUCOVANI where ID = %1").arg(id));
    SaveFile(folder.filePath(ExportFileName({ "ROZH", QString::number(id), content, QString::number(id), "Jméno" })),
             PdfSaying("podepsáno"));
  }
  ImportDleDir({ folder.path(), { "1", "2" } }, { .Type = "ROZH", .Replace = true });
  // Both rows must have been imported and still hold their own KLADNEROZH, since a signed copy
  // does not change what was decided.
  CHECK(house.Rows("select nvl2(IMPORTFILENAME, 'imported', null), KLADNEROZH from DORUCOVANI order by ID") ==
        QStringList{ "imported|A", "imported|N" });
}

TEST_CASE("a decision that was made elsewhere keeps neither the figures nor the original of the one that it replaces") {
  // The same expectation is checked through both entries, the folder import and the one file for
  // all, so that they cannot drift apart.
  for (const bool folder : { true, false }) {
    CAPTURE(folder);
    TestHouse house(kNoDeliveries);
    RunningProgram = 'U';
    const ShownMessages said({ "Ano" });
    // The replaced letter has a note and a second document in DOCYID2. Both describe that letter,
    // not the file which comes from elsewhere, so both must be empty after the import.
    StoreDelivery(1, "ROZH", PdfSaying("stejnopis"),
                  "SIDENT = null, UIDENT = 1, POZNAMKA = 'body', DOCYID2 = " +
                      QString::number(InsertStoredDocument("ROZH", PdfSaying("originál"))));
    const QTemporaryDir files;
    // This is a short name without row and document, which marks the file as made elsewhere. U-
    // stands before an applicant's number where S- stands before a study's.
    const QString file = files.filePath("ROZH_U-1_opravené.pdf");
    SaveFile(file, PdfSaying("oprava"));
    folder ? ImportDleDir({ files.path(), { "1" } }, { .Type = "ROZH", .Replace = true })
           : ImportDleFile(file, { "1" }, { .Type = "ROZH", .Replace = true });
    CHECK(house.Rows("select nvl2(IMPORTFILENAME, 'imported', null), POZNAMKA, DOCYID2 from DORUCOVANI").join(' ') ==
          "imported||");
  }
}

TEST_CASE("import from a folder: of a type that one has once, a person gets one, and only he a date of decision") {
  TestHouse house(kNoDeliveries + "update PRIHLASKA set UDROZH = date '2026-12-01'");
  RunningProgram = 'U';
  const QTemporaryDir folder;
  // Two files for one applicant, of a type imported without Multi. One is stored and the other
  // reported as unused; the check names only their common beginning and so leaves open which one
  // it is.
  for (const char* name : { "ROZH_U-1_a.pdf", "ROZH_U-1_b.pdf" }) SaveFile(folder.filePath(name), PdfSaying(name));
  const QString report = ImportDleDir({ folder.path(), { "1", "2" } },
                                      { .Type = "ROZH", .DecisionDate = QDate(2026, 12, 20), .OverwriteDate = true })
                             .join('\n');
  CHECK(report.contains("NEPOUŽITÉ SOUBORY: ROZH_U-1_"));
  CHECK(house.Rows("select UIDENT from DORUCOVANI").join(' ') == "1");
  // Applicant 1 got a document and with it the 20th as the date of decision. Applicant 2 was in
  // the list but had no file, so the 1st stays although OverwriteDate is set.
  CHECK(house.Rows("select to_char(UDROZH, 'DD') from PRIHLASKA where UIDENT < 3 order by UIDENT").join(' ') ==
        "20 01");
}

TEST_CASE("import from a folder: the undispatched documents go only when the new one is signed") {
  TestHouse house(kNoDeliveries);
  StoreDelivery(1, "SDELSZ", PdfSaying("starý"));
  const QTemporaryDir folder;
  SaveFile(folder.filePath("SDELSZ_S-1_a.pdf"), PdfSaying("nový"));
  // Both passes share one database. The wrong password comes first and must leave the old letter
  // in place, because the second pass needs it there to show that a successful signature removes
  // it.
  for (const auto& [password, kept] : { std::pair("jiné", "1:starý"), std::pair("heslo", "1:nový") }) {
    SigningMode = kSignWithKeyFile;
    ImportDleDir({ .Folder = folder.path(), .Idents = { "1" }, .DeleteUnsent = true },
                 { .Type = "SDELSZ", .Multi = true, .Key = { TestKeyFile(), password } });
    CHECK(Documents(house) == kept);
  }
}

TEST_CASE("import from a folder: a scan about one fee or examination takes no letter about another one away") {
  // The matter of a letter is held in a different column by type: the fee in POPLATEKID, the
  // examination in POZNAMKA. The %1 is filled with the letter's number, so that letters 1, 2 and 3
  // are about three different matters.
  for (const auto& [type, matter] :
       { std::pair(QString("VYZVP1"), "POPLATEKID = %1"), { "ZKPOTV", "POZNAMKA = '%1'" } }) {
    // An old letter can make way in two ways, by replacement or by deletion of what is
    // undispatched. Neither may take away a letter about something else.
    for (const bool replaces : { false, true }) {
      TestHouse house(kNoDeliveries);
      // Both letters belong to study 1 and are about matters 1 and 2. A scan named only by the
      // person cannot tell which of them it should replace.
      for (const int id : { 1, 2 }) StoreDelivery(id, type, PdfSaying("dopis"), QString(matter).arg(id));
      StoreDelivery(3, type, PdfSaying("dopis"), "SIDENT = 2, " + QString(matter).arg(3));
      const QTemporaryDir folder;
      for (const char* person : { "1", "2" })
        SaveFile(folder.filePath(type + "_S-" + person + "_a.pdf"), PdfSaying("sken"));
      const QString report =
          ImportDleDir({ .Folder = folder.path(), .Idents = { "1", "2" }, .DeleteUnsent = !replaces },
                       { .Type = type, .Multi = true, .Replace = replaces })
              .join('\n');
      CHECK(report.count("V RŮZNÝCH VĚCECH") == 1);
      // Study 1 keeps both letters and gets no scan, while study 2, with a single matter, has its
      // letter replaced.
      CHECK(Documents(house) == "1:dopis 1:dopis 2:sken");
      // The scan has inherited matter 3 from the letter it replaced. Joining the two columns works
      // for both types, since the unused one is empty.
      CHECK(house.Value("select POPLATEKID || POZNAMKA from DORUCOVANI where SIDENT = 2") == "3");
    }
  }
}

TEST_CASE("import from a folder: what takes the place of a waiting letter is about the same request and decision") {
  for (const bool replaces : { false, true }) {
    // The decision in DP_ROZHODNUTI and the scholarship in WSTIP both refer to letter 5. If that
    // letter goes, these references have to move to its successor.
    TestHouse house(kNoDeliveries + R"(
      delete from DP_ROZHODNUTI; delete from WSTIP; delete from SPREZKUMY;
      insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (880, 1, 'E', '2', 'N');
      insert into DP_ROZHODNUTI (ID, SIDENT, SKR, OBDOBIOD, ID_ROZHODNUTI) values (1, 1, 2026, '202612', 5);
      insert into WSTIP (WID, WIDENT, TYPSTIP, ROKMES, IDROZH) values (1, 1, 'DOK', '202612', 5))");
    // The letter says X while request 880 has the result N, so the check below can tell whether
    // the value was copied from the letter or taken from the request.
    StoreDelivery(5, "ROZS12", PdfSaying("program"), "ID_SPREZKUMY = 880, KLADNEROZH = 'X'");  // was corrected
    const QTemporaryDir folder;
    SaveFile(folder.filePath("ROZS12_S-1_a.pdf"), PdfSaying("sken"));
    ImportDleDir({ .Folder = folder.path(), .Idents = { "1" }, .DeleteUnsent = !replaces },
                 { .Type = "ROZS12", .Multi = true, .Replace = replaces });
    CHECK(Documents(house) == "1:sken");
    // The differences are 0 when both references point to the row that is there now, whatever its
    // ID is. KLADNEROZH has become N, as in the request.
    CHECK(house.Rows(R"(
      select ID_SPREZKUMY, KLADNEROZH, ID - (select ID_ROZHODNUTI from DP_ROZHODNUTI), ID - (select IDROZH from WSTIP)
        from DORUCOVANI)") == QStringList{ "880|N|0|0" });
  }
}

TEST_CASE("a file that takes the place of an answer is about the same request, though another one waits") {
  // LEVEL 1 gives request 880 with result N and LEVEL 2 gives request 881 with result V. Only 880
  // has a letter, so 881 is still waiting for one.
  TestHouse house(kNoDeliveries + R"(
    delete from SPREZKUMY;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, DSTAV)
    select 879 + LEVEL, 1, 'C', '2', decode(LEVEL, 1, 'N', 'V'), sysdate from DUAL connect by LEVEL < 3)");
  StoreDelivery(5, "ROZPOP", PdfSaying("program"), "ID_SPREZKUMY = 880, KLADNEROZH = 'N'");
  const QTemporaryDir folder;
  SaveFile(folder.filePath("ROZPOP_S-1_a.pdf"), PdfSaying("sken"));
  ImportDleDir({ .Folder = folder.path(), .Idents = { "1" }, .DeleteUnsent = true },
               { .Type = "ROZPOP", .Multi = true });
  CHECK(Documents(house) == "1:sken");
  // The file follows the letter it displaces and stays with 880. Going by what waits would have
  // led to 881 and the opposite result V.
  CHECK(house.Rows("select ID_SPREZKUMY, KLADNEROZH from DORUCOVANI") == QStringList{ "880|N" });
}

TEST_CASE("a decision that the office has written itself belongs to the request that waits for one") {
  // Every case starts from request 60 of type C, in state 2, with result N. The file is linked
  // only if exactly one suitable request waits. A different type or state, a decision that is
  // already there and not cancelled, or a second waiting request 61 all leave both columns empty,
  // which reads as "|".
  const struct {
    const char *Requests, *Result, *Type = "ROZPOP";
  } cases[] = {
    { "", "60|N" },
    { "update SPREZKUMY set TYP = 'E1'", "60|N", "ROZS" },
    { "update SPREZKUMY set TYP = 'I'", "|" },
    { "update SPREZKUMY set STAV = '1'", "|" },
    { "insert into DORUCOVANI (SIDENT, TYPSOUBORU, ID_SPREZKUMY, STORNO) values (1, 'ROZPOP', 60, 'N')", "|" },
    { "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, DSTAV) values (61, 1, 'C', '2', 'V', sysdate)", "|" },
  };
  for (const auto& [requests, result, type] : cases) {
    CAPTURE(requests);
    TestHouse house(kNoDeliveries + R"(delete from SPREZKUMY;
      insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, DSTAV) values (60, 1, 'C', '2', 'N', sysdate);)" +
                    requests);
    const QTemporaryDir folder;
    const QString file = folder.filePath(QString(type) + "_S-1_a.pdf");
    SaveFile(file, PdfSaying("vlastní"));
    const ImportChoices choices{ .Type = type, .Multi = true };
    PersonImport alone{ .File = file, .Ident = "1" };
    // Both routes have to choose the same request, so each case goes first through the folder and
    // then through the import for one person.
    for (const bool folderRun : { true, false }) {
      folderRun ? ImportDleDir({ folder.path(), { "1" } }, choices) : ImportDleFileIS(alone, choices);
      // The row that one of the cases inserts has no document. The condition on DOCYID leaves it
      // out, so that only the imported row is compared.
      CHECK(house.Rows("select ID_SPREZKUMY, KLADNEROZH from DORUCOVANI where DOCYID is not null") ==
            QStringList{ result });
      // Removes the imported row alone. Otherwise the first route's decision would already answer
      // request 60 and the second route would find nothing waiting.
      house.Run("delete from DORUCOVANI where DOCYID is not null");
    }
  }
}

TEST_CASE("a document that the office has written itself is about the fee or scholarship that waits for one") {
  // The first statement is complete, with its semicolon; the second is left open after STORNO, so
  // that a case can close it with 'N' for a valid decision or 'A' for a cancelled one.
  const QString twoFees = "update POPLATKY set ASPLATNOST = date '2026-12-01', TYP = 'SDE' where ID = 2;",
                decided =
                    "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POPLATEKID, STORNO) values (7, 1, 'ROZP', 1, ";
  // Result reads fee|request|decision or scholarship. With one open fee ROZP belongs to fee 1,
  // with two it is ambiguous and stays empty, and once fee 1 has a valid decision only fee 2 is
  // left. A cancelled decision does not count, so fee 1 waits again.
  const struct {
    const char* Type;
    QString Records, Result;
  } cases[] = {
    { "ROZP", "", "1||" },
    { "ROZP", twoFees, "||" },
    { "ROZP", twoFees + decided + "'N')", "2||" },
    { "ROZP", decided + "'A')", "1||" },
    { "VYZVP1", "", "||" },  // nothing is overdue
    { "VYZVP1", twoFees, "2||" },
    { "ROZS04", "", "||14" },
    { "ROZS04", "update STIP set CASTKA = 900 where STIPID = 13", "||" },
    { "ROZSPHD", "", "|880|2" },
    { "ROZSPHD", "update DP_ROZHODNUTI set PREPOCITAT = 'A' where ID = 2", "||" },
  };
  for (const auto& [type, records, result] : cases) {
    CAPTURE(type);
    CAPTURE(records);
    // Fees 1 and 2 are due on 30 January 2027. Of the two decisions the first already has letter
    // 5, so only the second waits. Scholarships 12 to 14 are alike, 800 for 202612, while 11 has 5
    // for 202512. ROZS04 is linked to 14; as soon as 13 differs with 900, the group is no longer
    // uniform and nothing is linked.
    TestHouse house(kNoDeliveries + R"(
      delete from DP_ROZHODNUTI; delete from SPREZKUMY; delete from POPSPLATKY; delete from POPLATKY;
      insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, UHRAZENO, ASPLATNOST, SP1STAV)
      select LEVEL, 1, decode(LEVEL, 1, 'XSAMO', 'XKURZ'), 'S', 100, 0, date '2027-01-30', 'S' from DUAL connect by LEVEL < 3;
      insert into SPREZKUMY (ID, IDENT, TYP, STAV) values (880, 1, 'E', '2');
      insert into DP_ROZHODNUTI (ID, SIDENT, SKR, OBDOBIOD, ID_ROZHODNUTI, ID_ZADOSTI, PREPOCITAT)
      select LEVEL, 1, 2026, '202612', decode(LEVEL, 1, 5), 880, 'N' from DUAL connect by LEVEL < 3;
      delete from STIP; insert into TSTIP (KOD, STIPX) values ('PR', 'A');
      insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, ROKMES)
      select LEVEL + 10, 1, 'PR', decode(LEVEL, 1, 5, 800), decode(LEVEL, 1, '202512', '202612')
        from DUAL connect by LEVEL < 5;)" +
                    records);
    const QTemporaryDir folder;
    SaveFile(folder.filePath(QString(type) + "_S-1_a.pdf"), PdfSaying("vlastní"));
    ImportDleDir({ folder.path(), { "1" } }, { .Type = type, .Multi = true });
    // The last column looks from the other side, since decisions and scholarships hold the ID of
    // their letter. The nvl shows whichever of the two refers to the imported row.
    CHECK(house.Rows(R"(
      select POPLATEKID, ID_SPREZKUMY, nvl((select ID from DP_ROZHODNUTI where ID_ROZHODNUTI = d.ID),
                                           (select STIPID from STIP where IDROZH = d.ID))
        from DORUCOVANI d where DOCYID is not null)") == QStringList{ result });
  }
}

TEST_CASE("an import that is repeated for a latecomer stores what the others have once more only after a question") {
  for (const char* answer : { "Ne", "Ano" }) {
    CAPTURE(answer);
    const bool again = *answer == 'A';
    TestHouse house(kNoDeliveries);
    ShownMessages said({ answer });
    const ImportChoices choices{ .Type = "SDELSZ", .Multi = true };
    const QTemporaryDir folder;
    const auto put = [&](const QString& name) { SaveFile(folder.filePath(name), PdfSaying(name.section('_', -1))); };
    for (const char* name : { "SDELSZ_S-1_a.pdf", "SDELSZ_S-2_b.pdf" }) put(name);
    ImportDleDir({ folder.path(), { "1", "2" } }, choices);
    // Makes the letter of study 2 five months old. It then no longer counts as a repetition, and
    // its file is stored again without being asked about.
    house.Run("update DORUCOVANI set KDY = add_months(sysdate, -5) where SIDENT = 2");  // that was the last semester's
    // The first import has nothing to compare with and must not ask. Taking the messages here also
    // keeps them apart from those of the repeated import.
    CHECK(said.Take() == "");
    put("SDELSZ_S-1_c.pdf");
    ImportDleDir({ folder.path(), { "1", "2" } }, choices);
    // Only a.pdf of study 1 counts: c.pdf is new and b.pdf is too old. The answer decides about
    // a.pdf alone, so b.pdf appears twice after either answer.
    CHECK(QString::fromStdString(said.Take()).contains("z těchto souborů uloženy: 1"));
    CHECK(Documents(house) == (again ? "1:a.pdf 1:a.pdf 1:c.pdf 2:b.pdf 2:b.pdf" : "1:a.pdf 1:c.pdf 2:b.pdf 2:b.pdf"));

    house.Run("delete from DORUCOVANI");
    const QString file = FileWith(PdfSaying("pokyny"));
    // The same rule for one file for all: study 1 has the file already and study 2 is the
    // latecomer, who gets it whatever the answer is.
    ImportDleFile(file, { "1" }, choices);
    ImportDleFile(file, { "1", "2" }, choices);
    CHECK(Documents(house) == (again ? "1:pokyny 1:pokyny 2:pokyny" : "1:pokyny 2:pokyny"));
  }
}

TEST_CASE("an import takes last year's letters, which were posted by hand, away only after a question") {
  // When the undispatched letters are deleted, both old ones are at stake, so the question counts
  // 2. When they are replaced it counts 1: study 2 has a newer letter that gives way instead, and
  // its old one stays in any case. A "Ne" to the replacement leaves study 1 without the new
  // letter.
  for (const auto& [deletes, answer, kept] : { std::tuple(true, "Ne", "1:lonské 1:nový 2:lonské 2:nový"),
                                               { true, "Ano", "1:nový 2:nový" },
                                               { false, "Ne", "1:lonské 2:lonské 2:nový" },
                                               { false, "Ano", "1:nový 2:lonské 2:nový" } }) {
    CAPTURE(answer);
    TestHouse house(kNoDeliveries);
    for (const int id : { 1, 2 })
      StoreDelivery(id, "ROZP", PdfSaying("lonské"), QString("SIDENT = %1, KDY = sysdate - 360").arg(id));
    // This year's letter of study 2 is recent, so it goes without a question in all four cases.
    StoreDelivery(3, "ROZP", PdfSaying("letos"), "SIDENT = 2");
    const QTemporaryDir folder;
    for (const char* name : { "ROZP_S-1_a.pdf", "ROZP_S-2_a.pdf" }) SaveFile(folder.filePath(name), PdfSaying("nový"));
    ShownMessages said({ answer });
    ImportDleDir({ .Folder = folder.path(), .Idents = { "1", "2" }, .DeleteUnsent = deletes },
                 { .Type = "ROZP", .Multi = true, .Replace = !deletes });
    CHECK(QString::fromStdString(said.Take()).contains(deletes ? "měsíce: 2" : "měsíce: 1"));
    CHECK(Documents(house) == kept);
  }
}

TEST_CASE("import of one file for all: archival, signed, the source untouched, nothing stored with a wrong password") {
  TestHouse house(kNoDeliveries);
  // Study 1 already has a dispatched letter of this type. It must survive both attempts, and it
  // blocks a second one because the type is imported without Multi.
  StoreDelivery(1, "ROZUKS", PdfSaying("odeslané"), "DATUMODESLANI = sysdate");
  const QByteArray source = PdfSaying("oznámení");
  const QString file = FileWith(source);
  const auto import = [&](const QString& password) {
    SigningMode = kSignWithKeyFile;
    return ImportDleFile(file, { "1", "2" }, { .Type = "ROZUKS", .Key = { TestKeyFile(), password } }).join('\n');
  };
  CHECK(import("jiné").contains("import byl přerušen"));
  // With a wrong password study 2 must not get an unsigned document, nor may a row be left behind.
  CHECK(Documents(house) == "1:odeslané");
  CHECK(import("heslo").contains("SOUBOR TYPU ROZUKS JIŽ BYL DŘÍVE ODESLÁN"));
  CHECK(Documents(house) == "1:odeslané 2:oznámení");
  const QByteArray stored = StoredPdf(house.Value("select ID from DORUCOVANI where SIDENT = 2").toInt());
  CHECK(IsValidlySigned(stored));
  CHECK(DetectPdfAConformance(FileWith(stored)));
  // The stored copy was converted and signed, so its bytes differ from the source. The user's own
  // file has to stay as it was, byte for byte.
  CHECK(LoadFile(file) == source);
}

TEST_CASE("one file for all: a call is made for whom it concerns, and once") {
  // Study 2 gets state Z, the others S. No calls exist at the start, so the first run has to
  // create those for studies 1 and 3.
  TestHouse house(kNoDeliveries + R"(
    delete from STUD2VYZVA;
    update STUDIUM set SSTCISLO = 'S/' || SIDENT, SFAK = '90010', SSTAV = decode(SIDENT, 2, 'Z', 'S'))");
  LoadCodeListMetadata("TSTUDENT");
  int asked = 0;
  // Fills in the call's form in place of the user. If the click does not close the form, for
  // example because an entry is refused, it is cancelled, so that the test fails on a check
  // instead of hanging in the modal loop.
  AtModal = [&](TForm& form) {
    ++asked;
    for (const auto& [name, text] :
         { std::pair("edtDnyVyjadreni", "15"), { "edtStavVyzvy", "A" }, { "mmoDuvodVyzvy", "důvod" } })
      dynamic_cast<TControl*>(form.FindComponent(name))->SetText(text);
    dynamic_cast<TButton*>(form.FindComponent("btnBtnOK"))->Click();
    if (form.ModalResult == mrNone) form.ModalResult = mrCancel;
  };
  QStringList report;
  for (const int run : { 1, 2 }) {
    CAPTURE(run);
    report = ImportDleFile(FileWith(PdfSaying("výzva")), { "1", "2", "3" }, { .Type = "VYZVY", .Multi = true });
    CAPTURE(report.join('\n'));
    // The letter holds the ID of its call in POZNAMKA. The left join would show an empty second
    // field for a letter without a call.
    CHECK(house.Rows(
              "select d.SIDENT, v.SVSIDENT from DORUCOVANI d left join STUD2VYZVA v on to_char(v.SVID) = d.POZNAMKA"
              " order by 1") == QStringList{ "1|1", "3|3" });
  }
  // The handler refers to the local counter, so it must not outlive this test.
  AtModal = {};
  // The second run finds calls for studies 1 and 3 and a finished study 2. With nobody left to
  // call, the form must not open again.
  CHECK(asked == 1);
  CHECK(report.filter("má už výzvu").size() == 2);
  CHECK(report.filter("studium už skončilo").size() == 1);
}

TEST_CASE("import for one person with the records service: numbered and uploaded, or taken from his file") {
  TestHouse house(kNoDeliveries);
  RecordsServiceInUse service(house);
  LoadCodeListMetadata("TSTUDENT");
  // The study needs its file in the records service before documents can be registered in it.
  // REQUIRE ends the test here, as nothing after it would make sense.
  REQUIRE(OverZalozSpisStudenta("1"));
  const ImportChoices choices{ .Type = "SDELSZ", .Multi = true };
  PersonImport import{ .File = FileWith(PdfSaying("první")), .Ident = "1" };
  // While the server fails, the import has to stop without leaving a row. The same import is then
  // repeated and goes through.
  service.Server.Fail(PartnerFault::ServerError);
  CHECK(ImportDleFileIS(import, choices).last() == "Import byl přerušen.");
  CHECK(Documents(house) == "");
  service.Server.Fail(PartnerFault::None);

  CHECK(ImportDleFileIS(import, choices).join('\n') == "\nImport proběhl v pořádku");
  const QString number = house.Value("select CJ from DORUCOVANI where IDCUL is not null");
  CHECK(!number.isEmpty());
  // The successful import has entered the new row in DeliveryId, and this one names it as the row
  // to replace. The letter must keep its reference number, and there must still be only one row.
  PersonImport again{ .File = FileWith(PdfSaying("druhý")), .Ident = "1", .ReplacedRow = import.DeliveryId };
  CHECK(ImportDleFileIS(again, choices).join('\n') == "\nImport proběhl v pořádku");
  CHECK(house.Rows("select CJ from DORUCOVANI") == QStringList(number));
  CHECK(Documents(house) == "1:druhý");

  DocumentPerson person("1");
  // A submission arrives in the person's file from outside. Importing it takes over its existing
  // number instead of asking for a new one, and afterwards it is no longer offered among the
  // documents of the file.
  service.Receive("77", { { "dmFileDescr", "podani.pdf" } }, PdfSaying("podání"));
  const std::vector<FiledDocument> filed = LoadFileDocuments(person);
  REQUIRE(filed.size() == 1);
  PersonImport known{ .File = import.File, .Ident = "1", .Filed = filed[0] };
  ImportDleFileIS(known, choices);
  CHECK(house.Rows("select CJ from DORUCOVANI where SPSLPODID = '77'") == QStringList(filed[0].Cj));
  CHECK(LoadFileDocuments(person).empty());
}

TEST_CASE(
    "one file for all, imported again: of a type that one has once, the new one takes the place of the waiting one") {
  TestHouse house(kNoDeliveries);
  RecordsServiceInUse service(house);
  LoadCodeListMetadata("TSTUDENT");
  REQUIRE(OverZalozSpisStudenta("1"));
  // Neither Multi nor Replace is set. The second pass still does not add a letter: the first has
  // not been dispatched, so the new one takes its place.
  for (const char* text : { "první", "opravený" })
    ImportDleFile(FileWith(PdfSaying(text)), { "1" }, { .Type = "ROZUKS" });
  CHECK(Documents(house) == "1:opravený");
}

TEST_CASE("an import that replaces, with the records service: whose letter cannot be replaced gets no further one") {
  TestHouse house(kNoDeliveries);
  RecordsServiceInUse service(house);
  LoadCodeListMetadata("TSTUDENT");
  for (const char* study : { "1", "2" }) REQUIRE(OverZalozSpisStudenta(study));
  // Only study 1 gets a letter. In the replacing import for both studies, study 2 then has nothing
  // to replace and must not receive a new letter instead.
  ImportDleFile(FileWith(PdfSaying("mylné")), { "1" }, { .Type = "SDELSZ", .Multi = true });
  const ImportChoices choices{ .Type = "SDELSZ", .Multi = true, .Replace = true };
  const QStringList report = ImportDleFile(FileWith(PdfSaying("opravené")), { "1", "2" }, choices);
  CHECK(report.filter("NENÍ CO NAHRADIT").size() == 1);
  CHECK(Documents(house) == "1:opravené");
  house.Run("update DORUCOVANI set CJ = 'UZ/5/2026', PID = null");  // as from an outage
  const QTemporaryDir folder;
  SaveFile(folder.filePath("SDELSZ_S-1_a.pdf"), PdfSaying("sken"));
  // With a number but no PID the letter cannot be replaced in the records service. The import
  // reports it and leaves the letter alone.
  CHECK(ImportDleDir({ folder.path(), { "1" } }, choices).filter("nemá číslo jednací").size() == 1);
  CHECK(Documents(house) == "1:opravené");
}

TEST_CASE("import from a folder: what was made with a reserved number keeps it, after a question") {
  for (const char* answer : { "Ano", "Ne" }) {
    CAPTURE(answer);
    TestHouse house(kNoDeliveries);
    RecordsServiceInUse service(house);
    LoadCodeListMetadata("TSTUDENT");
    for (const char* study : { "1", "2" }) REQUIRE(OverZalozSpisStudenta(study));
    DeliveryRecord reserved;
    // Reserves a number for study 1: a row without a document yet. Study 2 has none, which is why
    // the question speaks of one.
    REQUIRE(CreateDeliveryRecord(
        { .RecordKey = "1", .PersonKey = "1", .DocumentType = "SDELSZ", .KeepReservationTime = true }, reserved));
    const QTemporaryDir folder;
    for (const char* name : { "SDELSZ_S-1_a.pdf", "SDELSZ_S-2_b.pdf" })
      SaveFile(folder.filePath(name), PdfSaying("sken"));
    ShownMessages said({ answer });
    ImportDleDir({ folder.path(), { "1", "2" } }, { .Type = "SDELSZ", .Multi = true });
    CHECK(QString::fromStdString(said.Take()).contains("rezervované: 1"));
    const bool taken = *answer == 'A';
    // After "Ano" the scan fills the reserved row, so two rows exist in total. After "Ne" the
    // reservation stays empty and both studies get rows of their own, which makes three.
    CHECK(house.Value("select IMPORTFILENAME from DORUCOVANI where ID = " + reserved.Id) ==
          (taken ? "SDELSZ_S-1_a.pdf" : ""));
    CHECK(house.Value("select count(*) from DORUCOVANI") == (taken ? "2" : "3"));
  }
}

TEST_CASE("one file for all takes the place of letters that the program has written only after a question") {
  for (const char* answer : { "Ano", "Ne" }) {
    TestHouse house(kNoDeliveries);
    const ImportChoices first{ .Type = "SDELSZ", .Multi = true }, again{ .Type = "SDELSZ", .Replace = true };
    ImportDleFile(FileWith(PdfSaying("mylné")), { "1" }, first);
    // The letter of study 2 is stored directly and has no imported file behind it, so it counts as
    // written by the program. The one of study 1 came from an import and is replaced without a
    // question.
    StoreDelivery(77, "SDELSZ", PdfSaying("osobní"), "SIDENT = 2");
    ShownMessages said({ answer });
    ImportDleFile(FileWith(PdfSaying("opravené")), { "1", "2" }, again);
    CHECK(QString::fromStdString(said.Take()).contains("vytvořená programem: 1"));
    CHECK(Documents(house) == (*answer == 'A' ? "1:opravené 2:opravené" : "1:opravené 2:osobní"));
  }
}

TEST_CASE("import: a call that is replaced by a signed or another file goes to the records service again") {
  TestHouse house(kNoDeliveries + R"(
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVDT) values (5, 1, 'VYZVYZ', 'A', sysdate))");
  const RecordsServiceInUse service(house);
  // The letter already has a number and a PID, so it is known to the records service. Its
  // replacement has to be marked for sending again.
  StoreDelivery(1, "VYZVYZ", PdfSaying("výzva"), "POZNAMKA = '5', CJ = 'VQUZ/1/2026-1', PID = 'vquzes1'");
  const QTemporaryDir folder;
  SaveFile(
      folder.filePath(ExportFileName({ "VYZVYZ", "5", house.Value("select DOCYID from DORUCOVANI"), "1", "Jméno" })),
      PdfSaying("podepsaná"));
  ImportDleDir({ folder.path(), { "1" } }, { .Type = "VYZVYZ", .Replace = true });
  CHECK(Documents(house) == "1:podepsaná");
  CHECK(house.Value("select SPSLSEND from DORUCOVANI") == "A");
  // Clears the mark as if the letter had been sent, so that the A below can only come from the
  // second replacement.
  house.Run("update DORUCOVANI set SPSLSEND = null");  // it is there
  ImportDleFile(FileWith(PdfSaying("společná")), { "1" }, { .Type = "VYZVYZ", .Replace = true });
  CHECK(Documents(house) == "1:společná");
  CHECK(house.Value("select SPSLSEND from DORUCOVANI") == "A");
}

TEST_CASE("notices of cancellations, which have no number, come back signed, and each to what it cancels") {
  const struct {
    QString Named;  // whose row the name holds; empty = a short name
    const char *Notices, *Result;
  } cases[] = {
    { "5", "5", "1:zrušeno 1:podepsáno" },  // exported alone: the document
    { "6", "5", "1:zrušeno 1:podepsáno" },  // in bulk: the notice itself
    { "", "5", "1:zrušeno 1:podepsáno" },
    { "", "5 7", "1:zrušeno 1:storno 1:zrušeno 1:storno" },
  };
  for (const auto& [named, notices, result] : cases) {
    CAPTURE(named);
    TestHouse house(kNoDeliveries);
    const RecordsServiceInUse service(house);
    for (const QString& letter : QString(notices).split(' ')) {
      // For each number given, the cancelled letter gets that ID and its notice the next one, with
      // the letter's ID in POZNAMKA: 5 and 6, then 7 and 8.
      StoreDelivery(letter.toInt(), "ROZUKS", PdfSaying("zrušeno"), "DATUMODESLANI = sysdate, STAV = 'S'");
      StoreDelivery(letter.toInt() + 1, "STORNO", PdfSaying("storno"), "POZNAMKA = '" + letter + "'");
    }
    const QTemporaryDir folder;
    const QString exported =
        ExportFileName({ "STORNO", named, house.Value("select DOCYID from DORUCOVANI where ID = 6"), "1", "Jméno" });
    // A short name says only whose notice it is. With one notice that is enough; with two it
    // cannot be decided, and both stay as they were.
    SaveFile(folder.filePath(named.isEmpty() ? "STORNO_S-1_a.pdf" : exported), PdfSaying("podepsáno"));
    ImportDleDir({ folder.path(), { "1" } }, { .Type = "STORNO", .Replace = true });
    CHECK(Documents(house) == result);
  }
}

TEST_CASE("import from a folder with the records service: a file that could not be signed is not in the way later") {
  TestHouse house(kNoDeliveries);
  RecordsServiceInUse service(house);
  LoadCodeListMetadata("TSTUDENT");
  REQUIRE(OverZalozSpisStudenta("1"));
  const QTemporaryDir folder;
  SaveFile(folder.filePath("SDELSZ_S-1_a.pdf"), PdfSaying("nový"));
  // The import runs without Multi, so a row left over from the failed signature would make the
  // second attempt look like a duplicate. The first pass must leave nothing.
  for (const auto& [password, stored] : { std::pair("jiné", ""), std::pair("heslo", "1:nový") }) {
    SigningMode = kSignWithKeyFile;
    ImportDleDir({ .Folder = folder.path(), .Idents = { "1" } },
                 { .Type = "SDELSZ", .Key = { TestKeyFile(), password } });
    CHECK(Documents(house) == stored);
  }
}
