#include "domain/services/web_application/web_requests.h"

#include <QDir>
#include <QFile>
#include <QScopeGuard>

#include "common/sql/sql_execution.h"
#include "common/text/separated_text.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/controls.h"
#include "platform/ui/screen.h"
#include "platform/web/http_client.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static void WriteLine(const QString& folder, QString name, const QString& line, bool append) {
  QFile file(QDir(folder).filePath(name.replace('/', '_').replace('\\', '_')));  // a reference number holds slashes
  if (file.open(append ? QIODevice::Append : QIODevice::WriteOnly)) file.write((line + "\r\n").toUtf8());
}

void LogToTextFile(const QString& name, const QString& line) {
  WriteLine(WorkDir, "LOG_" + name + ".TXT", line, name.contains("TIMESTAMP_", Qt::CaseInsensitive));
}

void TraceWebRequest(const QString& name, const QString& text) {
  if (IsDebugAccount() && !Settings().DebugFolder.isEmpty())
    WriteLine(Settings().DebugFolder, name + ".txt", text, false);
}

QString CopyTypeSuffix(int copyType) { return copyType == 1 ? "_orig" : copyType == 2 ? "_stej" : ""; }

static QString AddressOf(const WebRequest& request) {
  if (request.Kind == 1)
    return WebAppUrl + "/prezkumy_st/redir.php?redir=rozhodnuti&nazev=" + GetPart(request.Redirect, 1, '~') +
           "&hodnota=" + GetPart(request.Redirect, 2, '~') + "&cisjed=" + request.Key;
  if (request.Kind == 3) return WebAppUrl + "/texty_adm/redir.php?key=" + request.Key;
  return WebAppUrl + (request.Kind == 7 ? "/dipl_uc" : "/stev") + "/redir.php?redir=" + request.Redirect +
         "&key=" + request.Key + (request.Kind == 8 ? "&storage_type=" + request.StorageType : QString());
}

static QString AppendResponseBody(const QString& body, const QString& text) {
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
  TraceWebRequest(QString("Tevor_%1_%2%3").arg(request.Kind).arg(request.Redirect, CopyTypeSuffix(request.CopyType)),
                  "URL: " + address + "\r\nFileName: " + request.FileName);

  HttpAnswer answer;
  QString failure;
  try {
    const auto restore = qScopeGuard([before = ScreenPointer()] { SetScreenPointer(before); });
    if (!onlySize) SetScreenPointer(Pointer::Wait);
    answer = Exchange(
        { .Address = address, .UploadFile = uploads ? request.FileName : QString(), .Timeout = kWebRequestTimeout });
    if (answer.Status != 200)
      throw Error(QString("Status kód funkce GET = %1 : %2 - %3").arg(answer.Status).arg(answer.Reason, answer.Text()));
    if (onlySize) return QString::number(answer.Body.size());
    if (request.Kind == 1 && answer.Body.isEmpty()) return "0";
    if (!uploads && !request.FileName.isEmpty()) {
      SaveFile(request.FileName, answer.Body);
      return request.FileName;
    }
  } catch (const Error& error) {
    failure = "HTTP.get: chyba při posílání požadavku [" + request.Key + "] do Tevor: " + error.Text;
    if (answer.Status != 200) failure = AppendResponseBody(answer.Text(), failure);
    if (!request.FileName.isEmpty()) {
      ShowMsg(failure);
      return {};
    }
  }

  const QString text = answer.Text();
  if (uploads) return request.Kind == 5 && text.contains(':') ? text.section(':', 1, 1) : text;
  if (request.Kind == 4) {
    if (answer.Status == 404) LogToTextFile(request.Key, text);
    return text;
  }
  if (failure.isEmpty() && text.trimmed().toUpper() == "OK") return "OK";
  LogToTextFile(request.Key, text);
  const QString refused = "Nepodařilo se odeslat požadavek pro zpracování dokumentu v Tevor [" + request.Key + "]";
  if (request.Kind == 6) return failure.isEmpty() ? refused : failure;
  return failure + "\r\n" + refused;
}

bool ShowAndFocus(TControl* control) {
  if (!control) return false;
  control->SetVisible(true);
  control->BringIntoView();
  if (!control->CanFocus()) return false;
  control->SetFocus();
  return true;
}
