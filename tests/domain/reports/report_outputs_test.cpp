/*
 * Sends reports to real files in a temporary folder, reads them back and compares what other
 * programs would find there. Outputs does the writing and decoding, while the cases set the rows,
 * the rights and the filters first, since a report takes its conditions from these. The first
 * cases compare the formats and the choice of rows, the middle ones make runs fail and look at the
 * message and the file left behind. The seed cases load layouts stored in the test database and
 * print them over prepared rows.
 */
#include <doctest/doctest.h>

#include <QImage>
#include <QProcess>
#include <QTemporaryDir>

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/reports/layout_text.h"
#include "domain/reports/output_targets.h"
#include "failing_statement.h"
#include "platform/files/code_page.h"
#include "platform/files/dbf_table.h"
#include "platform/files/file_bytes.h"
#include "platform/files/zip_archive.h"
#include "sample_reports.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
using enum BandKind;

// Owns the folder, so a file lives only as long as this object. Outputs().Text(...) on a temporary
// still works, because the text is returned by value before the folder goes.
struct Outputs {
  QTemporaryDir Folder;
  QString File(const InformaceOSestavach& report, OutputChoice choice, const ReportRunState& run = {}) {
    // Indexed by the number of the OutputForm, so the order must be that of the enum. Two outputs
    // of the same form write to the same name, and the later one replaces the earlier.
    const QStringList endings{ "", "", "pdf", "txt", "csv", "dbf", "xlsx" };
    choice.FileName = Folder.filePath("sestava." + endings[int(choice.Form)]);
    CHECK(RunReportOutput(*PrintableReport(report), run, choice));
    return choice.FileName;
  }
  QString Text(const InformaceOSestavach& report, OutputForm form, const ReportRunState& run = {}) {
    return FromCodePage(LoadFile(File(report, { form }, run)), 1250);
  }
  QString Pdf(const InformaceOSestavach& report) {
    // The program pdftotext has to be installed; the "-" makes it write to its standard output.
    // The blanks and line breaks are then collapsed, so a comparison sees the words in order but
    // not where they stand.
    QProcess reader;
    reader.start("pdftotext", { "-layout", File(report, { OutputForm::Pdf }), "-" });
    REQUIRE(reader.waitForFinished());
    return QString::fromUtf8(reader.readAll()).simplified();
  }
};
}  // namespace

TEST_CASE("report outputs: every kind of file") {
  // The second row gets the name =a;"b", which looks like a formula and holds both the separator
  // and quotes. chr(59) writes the semicolon because the script itself uses it between statements.
  TestHouse house(BankRows({ "Brno/Šťastný/0012", "Cheb/x/2.5" }) +
                  R"(; update BANKA set NAZEV = '=a' || chr(59) || '"b"', DOD = '05.03.2001' where KOD = '1001')");
  const auto report = BankReport(
      { { Page, -1, { ComposeTextItem("hlava") } },
        { Detail,
          -1,
          { ComposeSpecialItem(itCount), Column("NAZEV", 8), ComposeTextItem(""), ComposeSpecialItem(itNewLine),
            Column("VARSYMB", 5, 'I'), Column("DOD", 10, 'D'), Column("ANAZEV", 999, 'M') } } });
  Outputs outputs;
  // Items without a column of their own are headed T__1 and T__2. The name that starts with "="
  // gets an apostrophe before it, and since it also has a semicolon and quotes, it is quoted with
  // the inner quotes doubled.
  CHECK(
      outputs.Text(report, OutputForm::Csv) ==
      "T__1;NAZEV;T__2;VARSYMB;DOD;ANAZEV;\r\n1;Šťastný;;0012;;Brno;\r\n2;\"'=a;\"\"b\"\"\";;2.5;05.03.2001;Cheb;\r\n");
  CHECK(LoadFile(outputs.File(report, { OutputForm::Csv, CharacterSet::Utf8 })).startsWith("\xEF\xBB\xBFT__1"));
  // A row is one line filled up to 80 characters: the new line item does not break it, and neither
  // the page head nor the column of 999 is printed.
  CHECK(outputs.Text(report, OutputForm::Text) == QString("    1 Šťastný    0012").leftJustified(80) + "\r\n" +
                                                      QString("    2 =a;\"b\"      2.5 05.03.2001").leftJustified(80) +
                                                      "\r\n");

  const DbfTable table = DbfTable::Load(outputs.File(report, { OutputForm::Dbf }));
  // The count and the empty text have no field here, which leaves NAZEV, VARSYMB, DOD and ANAZEV.
  REQUIRE(table.Fields().size() == 4);
  CHECK(table.Fields()[3].Type == 'M');
  CHECK(table.Text(0, table.FieldIndex("NAZEV")) == "Šťastný");
  CHECK(table.Text(1, 3) == "Cheb");

  const auto sheet = [&](bool allText) {
    return ZipReader::Open(outputs.File(report, { .Form = OutputForm::Sheet, .Apostrof = allText }))
        .Read("xl/worksheets/sheet1.xml");
  };
  // 2.5 is stored as a number, but 0012 is not, since as 12 it would lose its zeros. The date
  // becomes the day number 36955, unless the output asks for text throughout, and the value with
  // "=" must not turn into a formula.
  CHECK(sheet(false).contains("<v>2.5</v>"));
  CHECK_FALSE(sheet(false).contains("<v>12</v>"));
  CHECK(sheet(false).contains("<v>36955</v>"));
  CHECK_FALSE(sheet(false).contains("<f>"));
  CHECK_FALSE(sheet(true).contains("<v>36955</v>"));

  CHECK(outputs.Pdf(report).startsWith("hlava 1 Šťastný 0012 Brno 2"));
}

TEST_CASE("report outputs: a name or an address longer than its column is whole in a file for other programs") {
  TestHouse house(BankRows({ "Brandýs nad Labem-Stará Boleslav/x/1234567" }));
  const auto report = BankReport({ { Detail, -1, { Column("ANAZEV", 10), Column("VARSYMB", 5, 'I') } } });
  Outputs outputs;
  // The widths 10 and 5 bind only some outputs. Here and in the sheet the values are whole, while
  // the text output cuts the name and puts stars for the number, as part of a number would
  // mislead. The DBF field cuts the name too.
  CHECK(outputs.Text(report, OutputForm::Csv).endsWith("\r\nBrandýs nad Labem-Stará Boleslav;1234567;\r\n"));
  const QByteArray sheet =
      ZipReader::Open(outputs.File(report, { .Form = OutputForm::Sheet })).Read("xl/worksheets/sheet1.xml");
  CHECK(sheet.contains("<v>1234567</v>"));
  CHECK(outputs.Text(report, OutputForm::Text).trimmed() == "Brandýs na *****");
  CHECK(DbfTable::Load(outputs.File(report, { OutputForm::Dbf })).Text(0, 0) == "Brandýs na");
}

TEST_CASE("report outputs: money of applicants with a student's number, of other faculties and removed fees stay out") {
  // Fees 1 to 4 have the same PIDENT and differ in type and state, which is what must keep 2, 3
  // and 4 out; 7 belongs to another study, for the check under a narrowed right.
  TestHouse house(R"(
    delete from POPLATKY; delete from FISPRIJ;
    insert into POPLATKY (ID, PIDENT, TYP, STAV) values
      (1, 1, 'SDE', 'S'), (2, 1, 'UPRIZ', 'S'), (3, 1, 'XNOSTRI', 'S'), (4, 1, 'XSAMO', 'O'), (7, 2, 'SDE', 'S');
    delete from STIP; insert into STIP (STIPID, SIDENT) values (8, 1), (9, 2);
    delete from HIST; insert into HIST (HID, HIDENT, HTAB, HTRIDA) values (10, 1, 'S', '6'), (11, 1, 'S', '8');
    insert into FISPRIJ (ID, FAKULTA) values (5, '90010'), (6, '90020');
    delete from DORUCOVANI; insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, STORNO) values (12, 1, 'ROZS', 'N'), (13, 1, 'ROZS', 'A'))");
  Outputs outputs;
  const auto rows = [&](tCo agenda, const char* column) {
    // These two agendas are pairs: the study with the key 1 is the master, and the column asked
    // for goes into the rows below it. So their output has two columns where the others have one.
    const bool ofStudent = agenda == tbSTUDPOPL || agenda == tbSTUDPISEMNOSTI;
    InformaceOSestavach report = ReportOf(agenda, ofStudent ? "1" : "");
    report.TZ = { { Detail, -1, { Column(ofStudent ? "SIDENT" : column, 5) } } };
    if (ofStudent) report.TZ.push_back({ SubDetail, -1, { Column(column, 5) } });
    return outputs.Text(report, OutputForm::Csv).simplified();
  };
  CHECK(rows(tbPOPLATKY, "ID") == "ID; 1; 7;");
  // The right is given for studies alone, and yet it has to narrow the fees and scholarships that
  // hang on them.
  CurrentRights.UFiltr[tbSTUD] = "SIDENT = 2";
  CHECK(rows(tbPOPLATKY, "ID") == "ID; 7;");
  CHECK(rows(tbSTIP, "SIDENT") == "SIDENT; 2;");
  CurrentRights.UFiltr[tbSTUD].clear();
  CHECK(rows(tbFISPRIJ, "ID") == "ID; 5;");
  CHECK(rows(tbHIST, "HID") == "HID; 10;");  // the other one was cancelled
  CHECK(rows(tbSTUDPOPL, "ID") == "SIDENT;ID; 1;1;");
  CHECK(rows(tbSTUDPISEMNOSTI, "ID") == "SIDENT;ID; 1;12;");
}

TEST_CASE("report outputs: rows that name no faculty are those of the role's studies and applications") {
  // In these tables the row 2 belongs to study or application 2, the only ones the role may see,
  // and row 1 does not. The rows numbered 3 reach the role's limits another way: through the
  // person of study 1, or through application 1 with no study given. So the answer is 2 for each
  // agenda.
  TestHouse house(R"(
    delete from HIST; delete from ZKOUS; delete from PUBLIKACE; delete from STAZ2STUD; delete from SULOZ;
    delete from SPREZKUMY; delete from POPREZKUM; delete from POPLATKY; delete from KUPONY; delete from AUCHA;
    insert into HIST (HID, HIDENT, HTAB) values (1, 1, 'S'), (2, 2, 'S');
    insert into HIST (HID, HIDENT, HTAB) select 3, SOIDENT, 'O' from STUDIUM where SIDENT = 1;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM) values (1, '00001', '1'), (2, '00001', '1');
    insert into PUBLIKACE (PUSIDENT) values (1), (2);
    insert into STAZ2STUD (ID, SIDENT) values (1, 1), (2, 2);
    insert into SULOZ (ID, SIDENT, UIDENT) values (1, 1, null), (2, 2, null), (3, null, 1);
    insert into SPREZKUMY (ID, IDENT, UIDENT) values (1, 1, null), (2, 2, null), (3, -1, 1);
    insert into POPLATKY (ID, PIDENT) values (1, 1), (2, 2);
    insert into POPREZKUM (ID, POPID) values (1, 1), (2, 2);
    insert into KUPONY (KID, KOIDENT) select SIDENT, SOIDENT from STUDIUM where SIDENT in (1, 2);
    insert into AUCHA (UIDENT, UFAK) values (1, '90020'), (2, '90010'))");
  Outputs outputs;
  CurrentRights.UFiltr[tbSTUD] = "SIDENT = 2";
  CurrentRights.UFiltr[tbNUCHA] = "UIDENT = 2";
  IsMultiFaculty = true;
  const std::pair<tCo, const char*> agendas[] = {
    { tbHIST, "HID" },     { tbZKOUS, "ZIDENT" }, { tbPUBLIKACE, "PUSIDENT" },
    { tbSTAZ2STUD, "ID" }, { tbSULOZENE, "ID" },  { tbSPREZKUMY, "ID" },
    { tbPOPREZKUM, "ID" }, { tbKUPONY, "KID" },   { tbAUCHA, "UIDENT" },
  };
  for (const auto& [agenda, column] : agendas) {
    InformaceOSestavach report = ReportOf(agenda);
    report.TZ = { { Detail, -1, { Column(column, 8) } } };
    CHECK(outputs.Text(report, OutputForm::Csv).simplified() == QString(column) + "; 2;");
  }
}

TEST_CASE("report outputs: a row of a file for each detail, within the rights and the filters in force") {
  // HIDENT is a study where HTAB is 'S' and a person where it is 'O'. So row 2 belongs to study 1
  // through its person, while row 3 has the same number 1 but is of somebody else. Row 4 is kept
  // out by the right on HID, and row 5 is there for study 4.
  TestHouse house(R"(delete from HIST;
    insert into HIST (HID, HIDENT, HTAB, HINFO) values (1, 1, 'S', 'studium');
    insert into HIST (HID, HIDENT, HTAB, HINFO) select 2, SOIDENT, 'O', 'osoba' from STUDIUM where SIDENT = 1;
    insert into HIST (HID, HIDENT, HTAB, HINFO) values (3, 1, 'O', 'cizí');
    insert into HIST (HID, HIDENT, HTAB, HINFO) values (4, 1, 'S', 'skrytá');
    insert into HIST (HID, HIDENT, HTAB, HINFO) values (5, 4, 'S', 'jiné'))");
  const auto restore = qScopeGuard([before = CurrentFilters] { CurrentFilters = before; });
  CurrentRights.UFiltr[tbSTUD] = "SIDENT = 1 or SIDENT = 2 or SIDENT = 4";
  // These conditions have a bare "or" on purpose of the check: joined to others by "and" without
  // brackets, the second half would let rows in past the rest.
  CurrentRights.UFiltr[tbHIST] = "HID < 4 or HID = 5";
  CurrentFilters[tbSTUD] = { .AktualniSQLFiltr = { "SIDENT < 4", "or SIDENT > 4" }, .AktualniSQLTrideni = "SIDENT" };
  CurrentFilters[tbHIST].AktualniSQLTrideni = "HID";
  InformaceOSestavach report = ReportOf(tbSTUDHIST);
  report.TZ = { { Detail, -1, { Column("SIDENT", 3) } }, { SubDetail, -1, { Column("HINFO", 9) } } };
  Outputs outputs;
  // The master's column is repeated in the row of each detail. Study 2 passes the filter but has
  // no details, so it shows up only in the next check, with its line filled up to 90 characters.
  const QString details = "SIDENT;HINFO;\r\n1;studium;\r\n1;osoba;\r\n";
  CHECK(outputs.Text(report, OutputForm::Csv) == details);
  CHECK(outputs.Text(report, OutputForm::Csv, { .OnlyWithDetails = false }) ==
        details + QString("2;").leftJustified(90) + "\r\n");

  // The filter leaves study 4 out and the right lets it in, so finding it proves that the quick
  // selection took the place of the filter. The conditions must be built again after such a
  // change, as the report holds those from when it was made.
  QuickSelectionWhere = "SIDENT = 4";  // the list shows this study now, whatever the filter says
  BuildAgendaConditions(report, true);
  CHECK(report.FilterCaption == "rychlý výběr");
  CHECK(outputs.Text(report, OutputForm::Csv) == "SIDENT;HINFO;\r\n4;jiné;\r\n");
  QuickSelectionWhere.clear();

  CurrentFilters[tbHIST].AktualniSQLFiltr = { "HID <> 2" };  // left from another task: the report says so
  CurrentFilters[tbHIST].AktualniTextFiltr = "ID:<> 2";
  BuildAgendaConditions(report, true);
  CHECK(report.FilterCaption == "bez omezení; Průběh studia: ID:<> 2");
  CHECK(outputs.Text(report, OutputForm::Csv) == "SIDENT;HINFO;\r\n1;studium;\r\n");

  // A key set on the report also goes before the filter: study 4 is printed although the filter
  // excludes it, and the filter on HIST still applies.
  report.ReportKey = "4";
  BuildAgendaConditions(report, true);
  CHECK(outputs.Text(report, OutputForm::Csv) == "SIDENT;HINFO;\r\n4;jiné;\r\n");
}

TEST_CASE("report outputs: what goes wrong is said, and an older file stays") {
  TestHouse house;
  QTemporaryDir folder;
  const QString path = folder.filePath("starý.csv");
  SaveFile(path, "starý");
  const QString lost = ComposeDataItem({ .Number = "777", .Name = "Zrušená", .Sql = QString(49, 'X') }, {});
  // An empty Line stands for a detail without items. /dev/full opens but refuses what is written
  // to it, and a path below an ordinary file cannot be opened at all, so the two cases fail at
  // different steps.
  const struct {
    QString Line, Where, File, Message;
  } cases[] = {
    { Column("NENI", 5), "1 = 1", path, "\"NENI\": invalid identifier" },
    { lost, "1 = 1", path, "Položka sestavy \"Zrušená\" už není v katalogu položek." },
    { Column("1/0", 5), "1 = 1", path, "ORA-01476" },
    { Column("KOD", 5), "1 = 0", path, "Není co tisknout! Zkuste změnit filtr" },
    { "", "1 = 1", path, "Není definován detail sestavy." },
    { Column("KOD", 5), "1 = 1", "/dev/full", "Do souboru nelze psát. Zkusit znovu?" },
    { Column("KOD", 5), "1 = 1", path + "/x", "nelze otevřít, výstup byl zrušen." },
  };
  for (const auto& c : cases) {
    InformaceOSestavach report =
        BankReport({ { Detail, -1, c.Line.isEmpty() ? QStringList() : QStringList{ c.Line } } });
    report.Where << c.Where;
    ShownMessages said;
    CHECK_FALSE(RunReportOutput(*PrintableReport(report), {}, { .Form = OutputForm::Csv, .FileName = c.File }));
    const QString message = QString::fromStdString(said.Take());
    CHECK_MESSAGE(message.contains(c.Message), message);
    // An error must not be followed by the notice that there is nothing to print, which would hide
    // the real cause; it may come only where it is the expected message.
    CHECK(message.count("Není co tisknout") == c.Message.count("Není co tisknout"));
  }
  ShownMessages said;
  const auto onePage = BankReport({ { Detail, -1, { Column("KOD", 5) } } });
  CHECK_FALSE(
      RunReportOutput(*PrintableReport(onePage), { .FirstPage = 2 }, { .Form = OutputForm::Pdf, .FileName = path }));
  CHECK(said.Take() == "Není co tisknout! Sestava končí stránkou 1.");
  // Most of the runs above were aimed at this very file, so it would be empty or gone if a run had
  // touched it before it had something to write.
  CHECK(LoadFile(path) == "starý");
}

TEST_CASE("report outputs: whichever statement fails, no file is made") {
  for (const OutputForm form : { OutputForm::Csv, OutputForm::Pdf }) {
    // The first statement fails in the first round, the second in the next, and so on, with a new
    // database each time. The loop ends with the first round in which the run finishes before it
    // gets to the failing number, so it needs no count of the statements.
    for (int number = 1;; ++number) {
      CAPTURE(number);
      TestHouse house;
      LoadCodeListMetadata("TSTUDENT");
      InformaceOSestavach report = ReportOf(tbSTUD, "1");
      LoadReportLayout(1, report, false);
      QTemporaryDir folder;
      const OutputChoice choice{ .Form = form, .FileName = folder.filePath("x") };
      ShownMessages said;
      // Set up only after the layout is loaded, so that the numbers count the statements of the
      // output and not those of the preparation.
      const FailingStatement failing(house, number);
      const bool done = RunReportOutput(*PrintableReport(report), {}, choice);
      // The three go together: either the run succeeds with a file and no message, or it fails
      // with a message and no file.
      CHECK(done == !failing.Reached());
      CHECK(QFile::exists(choice.FileName) == done);
      CHECK(said.Take().empty() == done);
      if (!failing.Reached()) break;
    }
  }
}

TEST_CASE("seed reports: received payments say what went back, and in which currency") {
  // Amounts are stored without a sign and ZNAMENKO tells the direction, so the 400 has to come out
  // as -400. The EUR row checks that the currency is taken from the row.
  TestHouse house(R"(
    delete from FISPRIJ;
    insert into FISPRIJ (ID, FAKULTA, ZNAMENKO, CASTKA, CASTKA_MENA) values
      (1, '90010', '+', 1000, 'CZK'), (2, '90010', '-', 400, 'CZK'), (3, '90010', '+', 20, 'EUR'))");
  InformaceOSestavach report = ReportOf(tbFISPRIJ);
  LoadReportLayout(26, report, false);
  report.OrderBy = "ID";
  const QString text = Outputs().Text(report, OutputForm::Csv);
  for (const char* amount : { ";1000;CZK;", ";-400;CZK;", ";20;EUR;" }) CHECK(text.contains(amount));
}

TEST_CASE("seed reports: fees name their state, and scholarships that are not paid out are not added") {
  TestHouse house(R"(
    delete from POPLATKY; delete from STIPARCH;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, VYROZUMENI) values
      (1, 1, 'XKURZ', 'N', 1800, 'S'), (2, 1, 'WKURZ', 'S', 7500, 'U');
    insert into STIPARCH (SIDENT, ROKMES, CASTKA, VYPLATIT) values (1, '202611', 500, 'N'), (1, '202611', 700, 'A'), (1, '202611', 90, null))");
  LoadCodeListMetadata("TSTUDENT");
  Outputs outputs;
  const auto printed = [&](tCo agenda, int stored) {
    InformaceOSestavach report = ReportOf(agenda);
    LoadReportLayout(stored, report, false);
    return outputs.Pdf(report);
  };
  CHECK(printed(tbPOPLATKY, 10).contains("1800 neplatný"));
  // Both fees have the PIDENT 1, so the number alone does not tell them apart; only the one of
  // type WKURZ may appear among the applications.
  const QString ofApplications = printed(tbNUCHPOPL, 61);
  CHECK_MESSAGE((ofApplications.contains("7500 otevřený") && !ofApplications.contains("1800")), ofApplications);
  // The row with VYPLATIT 'N' shows its 500 but adds 0, and the row with null adds like the one
  // with 'A': 700 + 90 = 790. The count still takes in all three.
  CHECK(printed(tbSTIPARCH, 12).contains("500 0 1 202611 700 700 1 202611 90 90 790 Celkový počet: 3"));
}

TEST_CASE("seed reports: specific needs are printed for the role that may see them") {
  TestHouse house(R"(
    delete from ZDRAVOMEZ; delete from ROLEPRAVA where PRNAZEV = 'AKZDRAVOMEZ';
    insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA) values (2, 'AKZDRAVOMEZ', '1');
    insert into ZDRAVOMEZ (ZOSIDENT, ZOUIDENT, ZOZDRAVI) values (1, null, 'A1'), (null, 1, 'D'))");
  LoadCodeListMetadata("TSTUDENT");
  const auto printed = [](tCo agenda, int stored) {
    InformaceOSestavach report = ReportOf(agenda);
    LoadReportLayout(stored, report, false);
    // The first line has the names of the columns, so one line break is taken off to get the
    // number of rows.
    return Outputs().Text(report, OutputForm::Csv).count("\r\n") - 1;
  };
  CHECK(printed(tbSTUDZDRAVOMEZ, 46) == 1);
  CHECK(printed(tbNUCHZDRAVOMEZ, 58) == 1);
  Change("delete from ROLEPRAVA where PRNAZEV = 'AKZDRAVOMEZ'");
  // The rows are still in ZDRAVOMEZ; only the right is gone, and that alone must bring the count
  // to 0.
  CHECK(printed(tbSTUDZDRAVOMEZ, 46) == 0);
}

TEST_CASE("seed reports: a certificate of the state examination names the field whole, and all parts") {
  const QString field = "Učitelství pro střední školy - český jazyk a literatura, historie a společenské vědy",
                subject = "Státní závěrečná zkouška z anglického jazyka a literatury s didaktikou pro 2. stupeň ZŠ";
  TestHouse house(
      "update OBOR set NAZEV = '" + field + "' where KOD = 'BINF'; update POVINN set PNAZEV = '" + subject +
      "' where POVINN = 'INF101'; delete from OSVED; insert into OSVED (OKDO, OIDENT, OOBOR, OSKR1, OCISPR1, ODATUM10)"
      " values ('REFERENT', 1, 'BINF', '2026', 'INF101', date '2026-06-10')");
  LoadCodeListMetadata("TSTUDENT");
  InformaceOSestavach report = ReportOf(tbOSVED);
  LoadReportLayout(18, report, false);
  // Pdf turns line breaks into blanks, so a long name is found even where it wraps, but not where
  // it was cut.
  const QString text = Outputs().Pdf(report);
  CHECK_MESSAGE((text.contains(field) && text.contains(subject) && text.contains("10.06.2026")), text);
}

TEST_CASE("seed reports: the attendance list follows day, room and name, and names them") {
  // The update of application 3 has to come second, since the first one sets all rows. It gives
  // that application the earlier day and the other room, and so the first place in the list.
  TestHouse house(R"(
    update PRIHLASKA set UFAK = '90010', UPDAT1 = to_date('03.02.2027 09:00', 'DD.MM.YYYY HH24:MI'), UPMIS1 = 'M1';
    update PRIHLASKA set UPDAT1 = to_date('02.02.2027 13:30', 'DD.MM.YYYY HH24:MI'), UPMIS1 = 'M2' where UIDENT = 3)");
  LoadCodeListMetadata("TSTUDENT");
  InformaceOSestavach report = ReportOf(tbNUCHA2TERMINY);
  LoadReportLayout(34, report, false);
  const QStringList lines = Outputs().Text(report, OutputForm::Csv).split("\r\n");
  CHECK_MESSAGE(lines[1].startsWith("1;02.02.2027;13:30;Posluchárna P1;"), lines[1]);
  CHECK_MESSAGE(lines[2].startsWith("2;03.02.2027;09:00;Aula;"), lines[2]);
}

TEST_CASE("seed reports: every agenda of every program has one, and each of them runs") {
  TestHouse house(R"(
    insert into AKCE_TERMIN (ID, FAK) values (1, '90010'); insert into MATRIKA (MPOR, MFAK, SIDENT) values (1, '90010', 1);
    insert into OSVED (OKDO, OIDENT, OSKR1, OCISPR1) values ('REFERENT', 1, '2026', 'X'))");
  LoadCodeListMetadata("TSTUDENT");
  const auto restore = qScopeGuard([] { ChooseVariant('S'); });
  // Counted before the variant is changed; the loop below then goes through the agendas of 'O'.
  // The guard puts 'S' back even if a check throws, so later cases do not run in the wrong
  // variant.
  CHECK(PrintableAgendas().size() == 84);
  ChooseVariant('O');
  for (const tCo agenda : PrintableAgendas()) {
    const QString code = TableNames[agenda];
    CAPTURE(code);
    for (const CatalogueField& field : LoadFieldCatalogue(CatalogueTables(agenda))) {
      // With 1 = 0 no row is read, but the database still has to resolve the column or expression,
      // so a wrong one throws. Folders in the catalogue are skipped.
      if (!field.Folder()) CHECK_NOTHROW(Value(PrepareSql("select " + field.Sql + " from " + code + " where 1 = 0")));
    }
    QueryRows reports = Rows("select RID from SESTAVA where VSELE = :CODE", { { "CODE", code } });
    CHECK_FALSE(reports.Empty());
    for (Dataset& row : reports) {
      ShownMessages said;
      InformaceOSestavach report = ReportOf(agenda);
      CHECK(LoadReportLayout(row["RID"].AsInt(), report, true).MaySave);
      const ReportRunState run{ .HeadingMode = Headings::Underlined, .OnlyWithDetails = false };
      // ShowPage answers true so that the run goes on to its last page, and a preview 20 wide
      // keeps the drawing of so many reports cheap.
      RunReportOutput(*PrintableReport(report), run,
                      { .ShowPage = [](const QImage&) { return true; }, .PreviewWidth = 20 });
      const QString message = QString::fromStdString(said.Take());
      // An agenda may have no rows to print, and that is the one message accepted. Paired agendas
      // get no such excuse, because masters without details are let in by the run above.
      CHECK_MESSAGE((message.isEmpty() || (message.startsWith("Není co tisknout") && !report.Agenda.Paired())),
                    message);
    }
  }
}
