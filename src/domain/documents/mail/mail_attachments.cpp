/*
 * Asks the web application over HTTP to move the attachment of one mail text to its file manager,
 * and returns the failure as text instead of throwing the Errors it meets.
 */
#include "domain/documents/mail/mail_attachments.h"

#include <QUrl>

#include "domain/services/partner_wait.h"
#include "shell/session_state.h"

QString MoveMailAttachmentToFileManager(const QString& mail) {
  if (mail.isEmpty()) return {};
  QString failure;
  try {
    const HttpAnswer answer = ExchangeWithPartner(
        { .Address = WebAppUrl + "/stev/mail_attach.php?mail=" + QString::fromLatin1(QUrl::toPercentEncoding(mail)),
          .Timeout = 600000 });
    if (answer.Status != 200)
      throw Error("Status kód funkce GET = " + QString::number(answer.Status) + " : " + answer.Reason);
    // Status 200 alone is not enough: any other body falls through to the last return with
    // `failure` still empty, so the result then begins with a line break.
    if (answer.Text() == "OK") return {};
  } catch (const Error& error) {
    failure = "HTTP.get: chyba při přesouvání přílohy e-mailu [" + mail + "] do souborového manažeru: " + error.Text;
  }
  return failure + "\r\nNepodařilo se přesunout přílohu e-mailu do souborového manažeru. [" + mail + "]";
}
