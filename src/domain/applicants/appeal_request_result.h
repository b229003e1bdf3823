// What the applicant and appeals windows share about an appeal: its result in the applicant's request, and the words
// for the state of his file.
#pragma once

struct AppealResult {
  QString Application = {};  // current or archived
  QDate Date = {};
  QString Code = {};  // S granted, Z refused, K stopped; X open again, without a date; empty = the result stays
};
void SyncAppealRequestResult(const AppealResult& result);  // into the newest request of type P that it can answer

QString GetFileStateText(const QString& state);  // as the running program says it
