// The copies of all requests to a records service and of its answers: files in a private folder, kept 30 days, and one
// more copy of each exchange for the web application. None of them holds a password.
#pragma once

struct ExchangeLog {
  QString Name = {}, PersonName = {};
  QString Request = {};
  std::optional<QByteArray> Response = {};  // set: this is what the file holds
  bool ShowErrors = true;
};
void WriteRecordsServiceLog(const ExchangeLog& log);  // never throws
