/*
 * Sends requests to the web application under one-time keys and judges what comes back. A
 * WebHandOver writes the request to XPOMTAB and the address carries its key, so the row must exist
 * before SendWebRequest is called and last until it returns. SendWebRequest picks the address by
 * Kind, checks a downloaded file before saving it, and turns a failure into a text that it shows
 * or returns. AskForStoredFile goes through the whole round for one stored file, and both the
 * download and the size query rest on it.
 */
#include "domain/services/web_application/web_requests.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/services/partner_wait.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/controls.h"
#include "platform/ui/screen.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static void WriteLine(const QString& folder, QString name, const QString& line, bool append) {
  QFile file(QDir(folder).filePath(name.replace('/', '_').replace('\\', '_')));  // a reference number holds slashes
  // A file that cannot be opened is passed over silently: a log must not stop the work it records.
  if (file.open(append ? QIODevice::Append : QIODevice::WriteOnly)) file.write((line + "\r\n").toUtf8());
}

void LogToTextFile(const QString& name, const QString& line) {
  // Only names with TIMESTAMP_ gather lines; for others the file keeps just the latest one.
  WriteLine(WorkDir, "LOG_" + name + ".TXT", line, name.contains("TIMESTAMP_", Qt::CaseInsensitive));
}

void TraceWebRequest(const QString& name, const QString& text) {
  if (IsDebugAccount() && !Settings().DebugFolder.isEmpty())
    WriteLine(Settings().DebugFolder, name + ".txt", text, false);
}

QString CopyTypeSuffix(int copyType) { return copyType == 1 ? "_orig" : copyType == 2 ? "_stej" : ""; }

QString OneTimeKey(const QString& subject) { return subject + "_" + RandomString(15); }

// Messages and logs name a request by the subject of its key: the rest of it would fetch the document.
static QString WithoutSecret(QString text, const WebRequest& request) {
  // Must match what OneTimeKey makes: for a subject 4711 the underscore and the 15 characters go
  // and "4711" stays. A key of another shape is left whole.
  static const QRegularExpression drawn("_[A-Za-z0-9]{15}$");
  // Kind 1 carries its one-time key at the end of Redirect, and its Key holds something else.
  const QString secret = drawn.match(request.Kind == 1 ? request.Redirect : request.Key).captured();
  return secret.isEmpty() ? text : text.remove(secret);
}

WebHandOver::WebHandOver(const QString& name, const QString& key, const QString& parameters) {
  Query insert;
  insert.SetSql(R"(
      insert into XPOMTAB (NAZEV, HODNOTA, PARAMETRY, KDO, KDY)
      values (:NAZEV, :SECRET, :PAR, :KDO, sysdate) returning ID into :ID)",
                { { "NAZEV", name }, { "SECRET", key }, { "PAR", parameters }, { "KDO", CurrentLogin } });
  // The database draws the ID; the destructor and Answer find the row by it.
  insert.Params["ID"].Direction = ParamDirection::Out;
  RunQuery(insert, "Nepodařilo se předat požadavek webové aplikaci");
  id_ = insert.Params["ID"].Value.toInt();
}

WebHandOver::~WebHandOver() {
  // If the constructor throws, this does not run, so there is no row to look for.
  if (!kept_) DeleteRows("XPOMTAB", { "ID = :ID", { { "ID", id_ } } }, false);
}

QString WebHandOver::Answer() const {
  return Value("select PARAMETRY from XPOMTAB where ID = :ID", { { "ID", id_ } }, "Chyba při čtení z pomocné tabulky")
      .toString()
      .trimmed();
}

bool IsWholePdf(const QByteArray& bytes) {
  // The marks may lie anywhere in the first 1024 and the last 4096 bytes, so a few stray bytes
  // around the PDF do no harm, while a download cut short lacks the end mark.
  return bytes.left(1024).contains("%PDF-") && bytes.right(4096).contains("%%EOF");
}

static void CheckFile(const QString& fileName, const QByteArray& bytes) {
  const QString kind = QFileInfo(fileName).suffix().toLower();
  const QByteArray begin = bytes.left(200).trimmed().toLower();
  if (bytes.isEmpty()) throw Error("Odpověď je prázdná.");
  // A page is accepted only where the target itself is named .htm or .html.
  if (!kind.startsWith("htm") && (begin.startsWith("<!doctype html") || begin.startsWith("<html")))
    throw Error("Místo souboru přišla chybová stránka.");
  if (kind == "pdf" && !IsWholePdf(bytes)) throw Error("Odpověď není celý soubor PDF.");
}

// Kind 1 splits Redirect at "~" into nazev and hodnota. Kind 3 sends the key alone, which is why
// SendWebRequest lets its Redirect be empty.
static QString AddressOf(const WebRequest& request) {
  if (request.Kind == 1)
    return WebAppUrl + "/prezkumy_st/redir.php?redir=rozhodnuti&nazev=" + GetPart(request.Redirect, 1, '~') +
           "&hodnota=" + GetPart(request.Redirect, 2, '~') + "&cisjed=" + request.Key;
  if (request.Kind == 3) return WebAppUrl + "/texty_adm/redir.php?key=" + request.Key;
  return WebAppUrl + (request.Kind == 7 ? "/dipl_uc" : "/stev") + "/redir.php?redir=" + request.Redirect +
         "&key=" + request.Key + (request.Kind == 8 ? "&storage_type=" + request.StorageType : QString());
}

static QString AppendResponseBody(const QString& body, const QString& text) {
  // The error for a bad status already quotes the body; this keeps it from appearing twice.
  return body.isEmpty() || text.contains(body, Qt::CaseInsensitive) ? text : text + " - " + body;
}

QString SendWebRequest(const WebRequest& request) {
  if (request.Key.isEmpty() || (request.Redirect.isEmpty() && request.Kind != 3)) {
    ShowMsg("Nepodařilo se poslat požadavek do Tevor, neznámý klíč");
    return {};
  }
  const bool uploads = request.Kind == 5 || request.Kind == 8;
  const bool onlySize = request.FileName == "-1";
  const QString address = AddressOf(request);
  const QString subject = WithoutSecret(request.Key, request);
  const QString trace =
      QString("Tevor_%1_%2%3").arg(request.Kind).arg(request.Redirect, CopyTypeSuffix(request.CopyType));
  TraceWebRequest(WithoutSecret(trace, request),
                  WithoutSecret("URL: " + address + "\r\nFileName: " + request.FileName, request));

  HttpAnswer answer;
  QString failure;
  try {
    // Unwinding runs this before the handler below, so the message appears under the former
    // pointer and not the hourglass.
    const auto restore = qScopeGuard([before = ScreenPointer()] { SetScreenPointer(before); });
    if (WebAppUrl.isEmpty()) throw Error("V Parametrech není nadefinována cesta k webu Tevor.");
    if (!onlySize) SetScreenPointer(Pointer::Wait);
    answer = ExchangeWithPartner(
        { .Address = address, .UploadFile = uploads ? request.FileName : QString(), .Timeout = kWebRequestTimeout });
    if (answer.Status != 200)
      throw Error(QString("Status kód funkce GET = %1 : %2 - %3").arg(answer.Status).arg(answer.Reason, answer.Text()));
    if (onlySize) return QString::number(answer.Body.size());
    // For a decision an empty body is a result of its own, told apart from a failure by "0".
    if (request.Kind == 1 && answer.Body.isEmpty()) return "0";
    if (!uploads && !request.FileName.isEmpty()) {
      // Checked before saving, so a bad answer does not overwrite a file that is already there.
      CheckFile(request.FileName, answer.Body);
      SaveFile(request.FileName, answer.Body);
      return request.FileName;
    }
  } catch (const Error& error) {
    failure = "HTTP.get: chyba při posílání požadavku [" + subject + "] do Tevor: " + error.Text;
    if (answer.Status != 200) failure = AppendResponseBody(answer.Text(), failure);
    failure = WithoutSecret(failure, request);
    // With a file name, "-1" and uploads included, the failure is shown here and the caller gets
    // an empty text. Without one it travels on in failure.
    if (!request.FileName.isEmpty()) {
      ShowMsg(failure);
      return {};
    }
  }

  const QString text = answer.Text();
  // Kind 5 answers in parts: "a:12" gives "12".
  if (uploads) return request.Kind == 5 && text.contains(':') ? text.section(':', 1, 1) : text;
  if (request.Kind == 4) {
    if (answer.Status == 404) LogToTextFile(subject, WithoutSecret(text, request));
    // The web application's own words win even after a bad status; failure serves when it sent
    // none.
    return text.isEmpty() ? failure : text;
  }
  if (failure.isEmpty() && text.trimmed().toUpper() == "OK") return "OK";
  LogToTextFile(subject, WithoutSecret(text, request));
  const QString refused = "Nepodařilo se odeslat požadavek pro zpracování dokumentu v Tevor [" + subject + "]";
  if (request.Kind == 6) return failure.isEmpty() ? refused : failure;
  // When the request went through but was not answered with OK, failure is empty and the text
  // begins with the line break.
  return failure + "\r\n" + refused;
}

static QString AskForStoredFile(const WebDownload& download, const QString& target) {
  // Nothing is stored under this ID, so no row is written and no message shown.
  if (download.Id == "-1") return {};
  if (WebAppUrl.isEmpty()) {
    ShowMsg("V Parametrech není nadefinována cesta k webu Tevor, není možné podat žádost o stažení záznamu.");
    return {};
  }
  QString answer;
  Attempt([&] {
    const QString key = OneTimeKey(download.Id);
    // Deleted at the end of this block, when the answer is already in hand.
    const WebHandOver row(download.Name, key, download.Id);
    answer = SendWebRequest({ .Key = key, .Redirect = download.Redirect, .FileName = target });
  });
  return answer;
}

// Relies on FileName being set: only then is a failure shown and answered with an empty text.
bool DownloadViaWeb(const WebDownload& download) { return !AskForStoredFile(download, download.FileName).isEmpty(); }
qint64 SizeViaWeb(const WebDownload& download) { return AskForStoredFile(download, "-1").toLongLong(); }

bool ShowAndFocus(TControl* control) {
  if (!control) return false;
  control->SetVisible(true);
  control->BringIntoView();
  // Even when the answer is false, the control has been made visible and brought into view.
  if (!control->CanFocus()) return false;
  control->SetFocus();
  return true;
}
