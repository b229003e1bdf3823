/*
 * Helpers for the clients of outside services: an answer is parsed or refused with an Error, its
 * status is put into words, and a failure is logged and then shown.
 */
#include "domain/services/partner_failures.h"

#include <QJsonDocument>

#include "domain/services/records_service/answer_status_and_log.h"
#include "platform/web/http_client.h"
#include "shell/message_window.h"

QJsonDocument JsonOf(const HttpAnswer& answer) {
  const QJsonDocument document = QJsonDocument::fromJson(answer.Body);
  if (document.isNull()) throw Error("Odpověď služby není platný JSON.");
  return document;
}

QString StatusText(const HttpAnswer& answer) {
  // Trimmed because an empty Reason would leave a blank at the end.
  return QString("Služba odpověděla stavem %1 %2").arg(answer.Status).arg(answer.Reason).trimmed();
}

void ReportPartnerFailure(const QString& text, const QString& operation) {
  LogSpslErrorToWlog({ .ErrorText = text, .Method = operation, .Mark = "[API]" });
  ShowMsg(text);
}
