// What the applicant and appeals windows share about an appeal: its result in the applicant's request, and the words
// for the state of his file.
#pragma once

enum class AppealResultOf {
  Dean,   // only a result "D", which grants the request
  Given,  // the date and the code of the call
  Any     // whatever result the application has
};
struct AppealResult {
  QString Application = {};  // current or archived
  AppealResultOf Source = AppealResultOf::Any;
  QDate Date = {};
  QString Code = {};  // S granted, Z refused, K stopped; X open again, without a date
};
void SyncAppealRequestResult(const AppealResult& result);  // into the newest request of type P

QString GetFileStateText(const QString& state);  // as the running program says it
