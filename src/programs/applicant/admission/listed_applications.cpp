#include "programs/applicant/admission/listed_applications.h"

#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/filters/batch_dialog.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/session_state.h"

Event OpeningBatch(const std::function<TForm&()>& window, const std::function<void()>& start, const QString& refusal) {
  return WithApplication(
      [=](TFUchazec&) {
        if (!BroughtToFront(window())) start();
      },
      refusal);
}

QString NameOfListedApplicant(Dataset& listed) {
  return "Uchazeč: " + listed["UPRIJMENI"].Text() + " " + listed["UJMENO"].Text();
}

void WriteListedApplication(Dataset& listed, const QString& columns, const QVariantMap& values) {
  QVariantMap all = values;
  all.insert({ { "LOGIN", CurrentLogin }, { "ID", listed["UIDENT"].Value() } });
  const int written =
      Change("update PRIHLASKA set UDT = sysdate, UKDO = :LOGIN, " + columns + " where UIDENT = :ID and " + kOpenFile,
             all, "Nepodařil se zápis do databáze");
  if (written == 0) throw LeftOut{ "přihlášku mezitím někdo uzavřel nebo smazal" };
}
