/*
 * Writes what was sent to a records service, or what it answered, to an XML file in a folder for
 * the day, and hands a full exchange to the web application as well. WriteRecordsServiceLog
 * creates a LogWriter for one call; its constructor fixes the time, the folder word and the file
 * name, and Write then uses them for both copies. The hand-over comes first and may fail without
 * harm to the file. Errors end inside WriteRecordsServiceLog, so the caller's work goes on.
 */
#include "domain/services/records_service/exchange_log.h"

#include <QDir>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/separated_text.h"
#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/services/records_service/answer_status_and_log.h"
#include "domain/services/service_logs.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/data/database_places.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/records_service_use.h"

namespace {

class LogWriter {
 public:
  explicit LogWriter(const ExchangeLog& log);
  void Write();

 private:
  void HandOver() const;
  void Complain(const QString& where) const;

  // Only a reference is held, so the log must outlive the writer.
  const ExchangeLog& log_;
  const QDateTime now_ = Clock();
  // This is taken from now_, which must stay declared before it. One reading of the clock keeps
  // the day folder and the time in the file name in step, even around midnight.
  const QString day_ = now_.toString("yyyyMMdd");
  // A request or an answer alone is no exchange: it goes to the file but not to the web
  // application, and problems with the folder are not shown for it.
  const bool exchange_ = log_.Response && !log_.Request.isEmpty();
  QString folderWord_, fileName_;
};

LogWriter::LogWriter(const ExchangeLog& log) : log_(log) {
  const bool applicant = RunningProgram == 'U' || log.Name.contains("soap_OtevriSpisUchazece", Qt::CaseInsensitive);
  const QString letter = RunningProgram == 'O' ? QString("O") + AgendaLetter() : applicant ? "U" : "S";
  folderWord_ = RunningProgram == 'O' ? "ODVOLANI" : applicant ? "UCHAZEC" : "STUDENT";
  const QString time = now_.toString("yyyyMMdd_HHmmss-zzz");
  fileName_ = JoinFilled({ letter, time, FilterChars(log.PersonName, 1, true), log.Name }, "_") + ".xml";
}

void LogWriter::HandOver() const {
  // The web application could not see rows that are not committed.
  if (WebAppUrl.isEmpty() || MainSession().InTransaction()) return;
  const QString text = "Request:\r\n" + IndentXmlText(WithoutEncodedFile(log_.Request)) +
                       "\r\n-------------------------------------\r\nResponse:\r\n" +
                       IndentXmlText(QString::fromUtf8(*log_.Response));
  // The text travels as a stored document, and the web request carries just a key that leads to
  // it. The row is needed until the request has ended, and is deleted below whether that succeeded
  // or threw.
  const int document = InsertStoredDocument("ESSLOG", ToCodePage(MaskPasswords(text), 1250));
  const QString key = OneTimeKey(QString::number(document));
  const QString place = QStringList{ folderWord_, "LOG", day_, CurrentFaculty, CurrentLogin, fileName_ }.join('\\');
  try {
    const WebHandOver handOver("Spisovka_log", key, QString::number(document) + '|' + place);
    SendWebRequest({ .Key = key, .Redirect = "spisovka_log" });
  } catch (const Error&) {  // the copy is removed all the same
  }
  Change("delete from DOCY where DOCID = :ID", { { "ID", document } });
}

void LogWriter::Complain(const QString& where) const {
  if (exchange_ && log_.ShowErrors)
    ShowMsg("Nepovedlo se zapsat log do " + where + " složky, kontaktujte svého správce");
}

void LogWriter::Write() {
  QString base = DefaultIfEmpty(qEnvironmentVariable("LOCALAPPDATA"), DataFolder()) + '/' + folderWord_ + '/';
  const bool ownFolder = QDir().mkpath(base);
  if (!ownFolder) {
    Complain("LOCALAPPDATA");
    base = DefaultIfEmpty(WorkDir, QDir::homePath() + '/' + folderWord_ + '/');
  }
  try {
    const MayFail copy;
    if (exchange_) HandOver();
  } catch (const Error&) {  // the file below is the log that counts
  }

  const QString logs = base + "LOG";
  const QString today = logs + '/' + day_;
  // This has to be read before mkpath creates the folder; afterwards the day would never look new
  // and old folders would stay.
  const bool newDay = !QDir(today).exists();
  // The requests hold whole documents and personal data.
  const bool ready =
      QDir().mkpath(today) && QFile::setPermissions(logs, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
  // Without a folder closed to other users nothing is written at all, so a failure to set the
  // permissions counts like a missing folder.
  if (!ready) {
    if (ownFolder) Complain(Quoted(today));
    return;
  }
  // The clean-up runs with the first log of a day, and not in the fallback folder.
  if (newDay && ownFolder) DeleteOldSubfolders(logs);
  QString text = log_.Response ? QString::fromUtf8(*log_.Response) : log_.Request;
  if (RunningProgram == 'U') text = WithoutEncodedFile(text);
  text = MaskPasswords(text);
  SaveFile(today + '/' + fileName_, (IsSpslActive() ? IndentXmlText(text) : text).toUtf8());
}

}  // namespace

void WriteRecordsServiceLog(const ExchangeLog& log) {
  try {
    LogWriter(log).Write();
  } catch (const Error&) {  // a full disk must not undo or hide what the service has done
  }
}
