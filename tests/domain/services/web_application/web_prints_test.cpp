#include "domain/services/web_application/web_prints.h"

#include <doctest/doctest.h>

#include <QDir>
#include <QTimer>

#include "../../../../workshop/partners/web_application.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/files/file_bytes.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
// The inserted session number 7654321 is what the addresses below carry as key=7654321, which is
// why the failure test searches the reports for that same number. The base TestHouse is built
// first, so File() can already be used when the Web member is set up.
struct Printing : TestHouse {
  Printing()
      : TestHouse(
            "insert into ALT_PERS_SESSION (PERS_SESSION_ID, STAV, DATABASE_LOGIN, DBKLIENT_APLIKACE, ZACATEK)"
            " values (7654321, '1ACT', 'REFERENT', 'VanteroStudentExe', sysdate)") {
    // WorkDir is shared by the whole program; pointing it at the temporary folder sends the error
    // reports there. The slash at the end is needed because file names are appended to it
    // directly. Folder is a member and so is ready before this body runs.
    WorkDir = Folder.path() + '/';
  }
  WebApplicationStandIn Web{ File() };
  ShownMessages Said;
  // QTemporaryDir removes the folder with its content when the fixture ends, so files from one
  // test can't meet those of another.
  const QTemporaryDir Folder;
  QueryRows Study = ::Rows("select * from STUD where SIDENT = 5");
  // Gives a single print of study 5 in Czech; fields that are not named here keep their defaults,
  // and a test changes what it needs before printing. The folder is the one in which the tests
  // look for the file.
  WebPrint Order(int document, const QString& params) {
    return { .Record = Study,
             .Document = document,
             .Params = params,
             .Language = "CZE",
             .Name = "list",
             .Folder = Folder.path() };
  }
  // Takes the newest request, so it may be called only after a print that has reached the server;
  // back() on an empty list is undefined.
  QString Asked() { return Web.Server.Requests().back().Target; }
};
}  // namespace

TEST_CASE("web prints: each document has its address, its file and its message") {
  Printing house;
  const std::string saved = "Ukládání PDF souboru proběhlo v pořádku.";
  // SequenceNo falls back to 0 for the rows that leave it out, which makes them single prints. The
  // file names show the rule for bulk: number 1 gives list.pdf and number 2 gives list2.pdf, while
  // a single print of document 16 carries study and language, as in list_5_cze.pdf.
  const struct {
    int Document;
    QString Params, Language, Address, File;
    int SequenceNo = 0;
  } cases[] = {
    { 2, "?sident=5", "ENG", "/zkous_st/redir.php?sident=5&key=7654321&lang=en", "vysledky_5_eng.pdf" },
    { 2, "&sident=5", "CZE", "/zkous_st/redir.php?redir=pdf_vysledky&sident=5&key=7654321", "list.pdf", 1 },
    { 5, "?sident=5", "CZE", "/phdisp/redir.php?sident=5&typ=Tisk_plan_ISP&key=7654321", "list2.pdf", 2 },
    { 9, "?sident=5", "CZE", "/transcript/redir.php?sident=5&key=7654321&jazyk=cs",
      "Potvrzeni_O_Absolvovani_5_cze.pdf" },
    { 11, "&cert=1", "CZE", "/stev/redir.php?redir=storage_download", "Potvrzeni_O_Studiu_5_cze.pdf" },
    { 16, "&sident=5", "CZE", "/omne/redir.php?redir=zaplist&sident=5&key=7654321&lang=cs&uziv=2", "list_5_cze.pdf" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Address);
    WebPrint print = house.Order(one.Document, one.Params);
    print.Language = one.Language;
    // Sets both fields at once: the number is stored first and the stored value is compared, so 1
    // and 2 turn bulk on and 0 leaves it off.
    print.Bulk = (print.SequenceNo = one.SequenceNo) > 0;
    if (print.Bulk) print.SaveFolder = house.Folder.path();
    print.WebParams = R"({"a":"b"})";
    CHECK(PrintDocumentViaWeb(print));
    // Only the beginning is compared, because an address may go on with further parameters, as the
    // short one of document 11 does.
    CHECK(house.Asked().startsWith(one.Address));
    CHECK(IsWholePdf(LoadFile(house.Folder.filePath(one.File))));
    CHECK(house.Said.Take() == saved);
  }
  // The last case above has left list_5_cze.pdf in this folder, so the same order now meets an
  // existing file. It still succeeds, but the message begins with the notice about that file.
  WebPrint again = house.Order(16, "&sident=5");
  CHECK(PrintDocumentViaWeb(again));
  CHECK(house.Said.Take().starts_with("PDF soubor již existuje"));
  WebPrint unknown = house.Order(22, {});
  CHECK_FALSE(PrintDocumentViaWeb(unknown));
  CHECK(house.Said.Take() == "Špatný kód!");
  // Neither the successful prints nor the refused one may leave rows behind in XPOMTAB.
  CHECK(house.Value("select count(*) from XPOMTAB") == "0");
}

TEST_CASE("web prints: a failure is told, spares the file that was there, and writes no key down") {
  Printing house;
  WebPrint print = house.Order(5, "?sident=5");
  const QString file = house.Folder.filePath("list_5_cze.pdf");
  SaveFile(file, "starý");
  for (const PartnerFault fault : kPartnerFaults) {
    CAPTURE(int(fault));
    // The fault is replaced on every round and stays set after the loop, hence the reset to None
    // further down.
    house.Web.Server.Fail(fault);
    CHECK_FALSE(PrintDocumentViaWeb(print));
    CHECK(house.Said.Take().starts_with("Chyba"));
  }
  CHECK(QFile::exists(file + ".html"));
  // The server must answer normally again, or the next failure would come from the last fault and
  // not from the message the application sends.
  house.Web.Server.Fail(PartnerFault::None);
  house.Web.PrintError = "Student nemá plán.";
  CHECK_FALSE(PrintDocumentViaWeb(print));
  CHECK(house.Said.Take().ends_with("Student nemá plán."));
  CHECK(LoadFile(file) == "starý");
  // The pattern begins with the study number and the kind of document. The failures above leave
  // three such reports, and none of them may hold the session key, although the address that
  // failed contained it.
  const QStringList reports = QDir(WorkDir).entryList({ "5_Tisk_plan_ISP_Err_S*" });
  CHECK(reports.size() == 3);
  for (const QString& report : reports) CHECK_FALSE(LoadFile(WorkDir + report).contains("7654321"));

  house.Web.PrintError.clear();
  // With Seals off the print doesn't finish by itself, so the user has to break it off. The timer
  // plays that user, and it can fire only while the print lets events through.
  house.Web.Seals = false;
  WebPrint sealed = house.Order(11, "&cert=1");
  QTimer user;
  user.callOnTimeout([] {
    // Ticks may come before the progress window is shown, so the click waits until it is visible.
    if (TFPokrok::The().Visible()) TFPokrok::The().BCancel.Click();
  });
  user.start(10);
  CHECK_FALSE(PrintDocumentViaWeb(sealed));
  CHECK(house.Said.Take() == "Chyba PDF: Akce přerušena užívatelem");
}

TEST_CASE("web prints: a decree is stored in the row that the web application made, and an error page never") {
  Printing house;
  // Three rows compete for the decree: 69 has type S but an end date, 70 is open but of type K,
  // and 71 is open with type S. The address expected below names 71.
  house.Run(
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DDO) values (69, 5, '21', 'S', date '2020-01-01');"
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP) values (70, 5, '21', 'K');"
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP) values (71, 5, '21', 'S')");
  WebPrint print = house.Order(21, "&funkce=21&kdo=%%%");
  print.AppointmentType = "S";
  // The fault is given for one request, so the second print goes through without a reset. Its
  // success shows that the failed attempt doesn't block the row.
  house.Web.Server.Fail(PartnerFault::ErrorPage, 1);
  CHECK_FALSE(PrintDocumentViaWeb(print));
  CHECK(house.Said.Take().starts_with("Chyba PDF: Chybí hlavička PDF."));
  CHECK(PrintDocumentViaWeb(print));
  // The placeholder %%% in the parameters has become REFP, and the chosen row's number has taken
  // the place of funkce.
  CHECK(house.Asked() == "/phdisp/redir.php?typ=dekret&zsid=71&kdo=REFP&key=7654321");
  CHECK(IsWholePdf(ReadStoredDocument(house.Value("select DOCYID from DORUCOVANI where SIDENT = 5").toInt())));
}
