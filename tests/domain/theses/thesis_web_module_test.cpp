/*
 * Runs requests to the web application against a Partner server inside the test. WebApplication
 * points the global WebAppUrl at that server; a test sets Status and Answer, sends a request, then
 * compares the result and the address kept in Asked. The second test takes the same path through
 * the thesis functions, with a database session row that supplies the key.
 */
#include "domain/theses/thesis_web_module.h"

#include <QDir>

#include "../../../workshop/partners/partner.h"
#include "domain/services/web_application/web_requests.h"
#include "domain/theses/theses.h"
#include "platform/files/file_bytes.h"
#include "shell/session_state.h"

namespace {
// The order of the members matters: Server's handler reads Status and Answer and writes Asked, and
// Before needs Server's address to replace the URL. The destructor puts the URL back while Server
// still exists.
struct WebApplication {
  int Status = 200;
  QByteArray Answer = "OK";
  QString Asked;
  Partner Server{ [this](const PartnerRequest& request) -> PartnerAnswer {
    Asked = request.Target;
    return { .Body = Answer, .Status = Status };
  } };
  const QString Before = std::exchange(WebAppUrl, Server.Address());
  ~WebApplication() { WebAppUrl = Before; }
};
}  // namespace

TEST_CASE("web requests: each kind has its address and reads its answer") {
  TestHouse house;
  WebApplication web;
  const QString refused = "Nepodařilo se odeslat požadavek pro zpracování dokumentu v Tevor [K]";
  const QString file = QDir(WorkDir).filePath("odpoved.txt");
  // The answer is read by kind and target: "obsah" goes to a file whose path is the result, but
  // with "-1" the result is its length, 5. Kind 5 cuts "id:17" to 17.
  const struct {
    WebRequest Request;
    QByteArray Answer;
    QString Address, Result;
  } cases[] = {
    { { 0, "K", "r", file }, "obsah", "/stev/redir.php?redir=r&key=K", file },
    { { 0, "K", "r", "-1" }, "obsah", "/stev/redir.php?redir=r&key=K", "5" },
    { { 1, "K", "A~B", file }, "", "/prezkumy_st/redir.php?redir=rozhodnuti&nazev=A&hodnota=B&cisjed=K", "0" },
    { { 3, "K" }, "OK", "/texty_adm/redir.php?key=K", "OK" },
    { { 5, "K", "r", file }, "id:17", "/stev/redir.php?redir=r&key=K", "17" },
    { { 6, "K", "r" }, "ne", "/stev/redir.php?redir=r&key=K", refused },
    { { 7, "K", "r" }, "", "/dipl_uc/redir.php?redir=r&key=K", "\r\n" + refused },
  };
  for (const auto& [request, answer, address, result] : cases) {
    web.Answer = answer;
    CHECK(SendWebRequest(request) == result);
    CHECK(web.Asked == address);
  }
  web.Status = 500;
  web.Answer = "OK";
  CHECK(SendWebRequest({ 7, "K", "r" }).contains("Status kód funkce GET = 500"));
}

TEST_CASE("thesis files: a student's file name stays inside the folder, and no key outlives its request") {
  ThesisHouse house(ThesisConfig("zadani_spisovka", "1") +
                    "insert into ALT_PERS_SESSION (PERS_SESSION_ID, STAV, DATABASE_LOGIN, DBKLIENT_APLIKACE, ZACATEK)"
                    " values (77, '1ACT', 'REFERENT', 'VanteroStudentExe', sysdate)");
  WebApplication web;
  ShownMessages said({ "Ano" });
  // Folders before either kind of slash are cut off, so the file lands in WorkDir as prace.pdf.
  const ThesisDownload file{ .Name = "../..\\prace.pdf", .Thesis = 801, .File = 3, .AskWhere = false };
  web.Answer = QByteArray(300, 'x');
  const QString path = DownloadThesisFile(file);
  CHECK(path == QDir(WorkDir).filePath("prace.pdf"));
  CHECK(web.Asked == "/dipl_uc/redir.php?redir=soubor&did=801&fid=3&key=77");

  // A failed download must leave the 300 bytes saved earlier on disk.
  web.Answer = "CHYBA 1";
  CHECK(DownloadThesisFile(file).isEmpty());
  CHECK(said.Take() == "Chyba při ukládání souboru: Ukládání souboru selhalo (0)");
  CHECK(LoadFile(path).size() == 300);
  CHECK_FALSE(CopyThesisFiles(801, 802));
  CHECK_FALSE(SendOpponentLoginMail(801, 1, "Novák"));
  CHECK_FALSE(PrintThesisAssignment(801, 901, AssignmentPrints::Any));

  web.Answer = "ok";
  CHECK(SendOpponentLoginMail(801, 1, "Novák"));
  CHECK(PrintThesisAssignment(801, 901, AssignmentPrints::All));
  CHECK(house.Value("select count(*) from XPOMTAB") == "0");
}
