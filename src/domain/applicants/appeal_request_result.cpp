/*
 * Copies the state of an appeal into the applicant's request for it, and words the state of his
 * file. The request is found by the applicant alone, so the newest one is taken unless the day of
 * the decision points to an earlier one. Without a request nothing is written.
 */
#include "domain/applicants/appeal_request_result.h"

#include "common/sql/statements.h"
#include "shell/session_state.h"

void SyncAppealRequestResult(const AppealResult& result) {
  const QVariantMap key{ { "ID", result.Application } };
  const QString newest = "select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P'";
  const QVariant request = Value(newest, key);
  if (request.isNull()) return;
  QueryRows application = Rows(R"(
      select 1 PLACE, UPREZKUMPREDAN from PRIHLASKA where UIDENT = :ID
      union all
      select 2, UPREZKUMPREDAN from AUCHA where UIDENT = :ID
      order by 1)",
                               key);
  const QString failure = "Nepodařilo se upravit tabulku UZADOSTI";
  // Written before the result is looked at, so the handover is kept up to date even when the
  // result stays.
  Change("update UZADOSTI set PREDANO = :HANDED where ID = :ID",
         { { "ID", request }, { "HANDED", application["UPREZKUMPREDAN"].Value() } }, failure);
  const bool open = result.Code == "X";
  if (!open && (!result.Date.isValid() || result.Code.isEmpty())) return;
  // One that came after the decision is another appeal. The day of a single one may have been entered late.
  const QVariant decided = open ? QVariant()
                                : Value(newest + " and nvl(trunc(DZADOST), :DECIDED) <= :DECIDED",
                                        { { "ID", result.Application }, { "DECIDED", result.Date } });
  // With requests from the 2nd and the 20th and a decision on the 10th, the first gets the result.
  // An undated request counts as in time; if none is early enough, the newest is taken. An appeal
  // that is open again has its date emptied.
  Change("update UZADOSTI set DVYSLEDEKZ = :DECIDED, VYSLEDEKZ = :CODE where ID = :ID",
         { { "ID", decided.isNull() ? request : decided },
           { "DECIDED", open ? QDate() : result.Date },
           { "CODE", result.Code } },
         failure);
}

QString GetFileStateText(const QString& state) {
  static const QMap<QString, QString> texts{ { "O", "Otevřený" },
                                             { "P", "Převedený" },
                                             { "K", "K uzavření" },
                                             { "U", "Uzavřený" },
                                             { "R", "Otevřený pro rektorát" } };
  // Here an unknown state gives an empty text, in the other programs "Nezaložený".
  if (RunningProgram == 'O') return texts.value(state);
  return state == "R" ? "Otevřený pro VESK" : texts.value(state, "Nezaložený");
}
