#include "domain/applicants/appeal_request_result.h"

#include "common/sql/statements.h"
#include "shell/session_state.h"

void SyncAppealRequestResult(const AppealResult& result) {
  const QVariantMap key{ { "ID", result.Application } };
  const QVariant request = Value("select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P'", key);
  if (request.isNull()) return;
  QueryRows application = Rows(R"(
      select 1 PLACE, UPREZKUMPREDAN from PRIHLASKA where UIDENT = :ID
      union all
      select 2, UPREZKUMPREDAN from AUCHA where UIDENT = :ID
      order by 1)",
                               key);
  QVariantMap values{ { "ID", request }, { "HANDED", application["UPREZKUMPREDAN"].Value() } };
  const bool open = result.Code == "X", decided = open || (result.Date.isValid() && !result.Code.isEmpty());
  if (decided) values.insert({ { "DECIDED", open ? QDate() : result.Date }, { "CODE", result.Code } });
  Change(QString("update UZADOSTI set PREDANO = :HANDED%1 where ID = :ID")
             .arg(decided ? ", DVYSLEDEKZ = :DECIDED, VYSLEDEKZ = :CODE" : ""),
         values, "Nepodařilo se upravit tabulku UZADOSTI");
}

QString GetFileStateText(const QString& state) {
  static const QMap<QString, QString> texts{ { "O", "Otevřený" },
                                             { "P", "Převedený" },
                                             { "K", "K uzavření" },
                                             { "U", "Uzavřený" },
                                             { "R", "Otevřený pro rektorát" } };
  if (RunningProgram == 'O') return texts.value(state);
  return state == "R" ? "Otevřený pro VESK" : texts.value(state, "Nezaložený");
}
