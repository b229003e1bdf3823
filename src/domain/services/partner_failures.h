// What the smaller clients of outside services share: reading an answer in JSON, and telling of a failure.
#pragma once

struct HttpAnswer;
class QJsonDocument;

QJsonDocument JsonOf(const HttpAnswer& answer);  // throws when it is none
QString StatusText(const HttpAnswer& answer);    // "Služba odpověděla stavem 500 …"

// Shows the text, and keeps it in WLOG under the name of the operation.
void ReportPartnerFailure(const QString& text, const QString& operation);
