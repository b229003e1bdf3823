#include "programs/student/exams/graduate_results.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_codes.h"
#include "shell/message_window.h"

bool ConfirmChangeAfterEnd(const QString& state, const QString& exam, const QString& question) {
  return !IsEnded(state) || AskYesNoBold("!!! POZOR !!!\r\n\r\n" + exam + "\r\n" + question + "\r\n" +
                                         (state == "Z" ? "ze zanechaného" : "z absolvovaného") + " studia");
}

AverageOfGraduate::AverageOfGraduate(int study, const QString& state) {
  if (state != "A") return;
  QueryRows row = Rows("select SFAK, SABSPRUM from STUDIUM where SIDENT = :STUDY and SABSPRUM is not null",
                       { { "STUDY", study } }, "Nepodařilo se zjistit průměr při absolvování.");
  if (row.Empty() || row["SABSPRUM"].AsInt() != AverageAtGraduation(study, row["SFAK"].Text())) return;
  study_ = study;
  before_ = row["SABSPRUM"].AsInt();
  faculty_ = row["SFAK"].Text();
}

QString AverageOfGraduate::Follow() const {
  const int now = study_ ? AverageAtGraduation(study_, faculty_) : before_;
  if (now == before_) return {};
  Change("update STUDIUM set SABSPRUM = :AVERAGE where SIDENT = :STUDY", { { "AVERAGE", now }, { "STUDY", study_ } },
         "Nepodařilo se změnit průměr při absolvování.");
  const auto shown = [](int average) { return FormatDecimal(2, true, average / 100.0); };
  return "Průměr při absolvování se změnil z " + shown(before_) + " na " + shown(now) + ". Zkontrolujte i vyznamenání.";
}
