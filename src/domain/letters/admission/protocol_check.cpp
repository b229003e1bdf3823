/*
 * Decides whether the protocol of one examination term can be made for an application, and puts a
 * refusal into words. Three conditions count: the applicant takes part in the term, the file is
 * not held elsewhere, and a protocol made before has not been sent. The delivery records are
 * queried only when the first two hold, and a refusal names the first condition that fails.
 */
#include "domain/letters/admission/protocol_check.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/letters/engine/letter_inputs.h"
#include "shell/message_window.h"

// An application without a protocol ID passes at once. Otherwise the newest delivery record that
// is not cancelled must carry that same ID, and it passes only while DATUMODESLANI is null.
static bool MayGenerateAgain(const LetterPerson& application, int term) {
  const QString protocol = application["PROT" + QString::number(term)];
  if (protocol.isEmpty()) return true;
  QueryRows stored = Rows(R"(
      select ID, DATUMODESLANI from DORUCOVANI
       where UIDENT = :ID and POZNAMKA = :NOTE and TYPSOUBORU = 'PROT' and STAV is null and STORNO = 'N'
       order by ID desc)",
                          { { "ID", application["IDENT"] }, { "NOTE", "UPROT" + QString::number(term) } });
  if (IsDebugAccount()) SaveDebugSql(stored, "sablona 24_kontrola lze tisknout", "txt");
  if (stored["ID"].Text() == protocol) return stored["DATUMODESLANI"].IsNull();
  ShowMsg("Neshoda dat: ID písemnosti v přihlášce a doručování se liší (" + protocol + " x " + stored["ID"].Text() +
          ")");
  return false;
}

ProtocolVerdict CheckProtocolPreconditions(Dataset& row, int term, bool silent) {
  const LetterPerson application(row);
  // Term 5 reads DAT5 and KOMISE5. A term outside 1 to 5 gives an empty column name and so nobody
  // takes part; within the range either a committee or a date is enough.
  const QString date = QStringList{ "PDAT1", "PDAT2", "UDAT1", "UDAT2", "DAT5" }.value(term - 1);
  ProtocolVerdict verdict;
  verdict.TakesPart = !date.isEmpty() && !(application["KOMISE" + QString::number(term)] + application[date]).isEmpty();
  const bool open = !IsApplicantFileElsewhere(application["SPIS"]);
  verdict.MayGenerate = verdict.TakesPart && open && MayGenerateAgain(application, term);
  if (verdict) return verdict;
  const auto refuse = [&](const QString& brief, const QString& message) {
    verdict.Reason = silent ? brief : message + "\r\nAkce bude přerušena";
    if (!silent) ShowMsg(verdict.Reason);
    return verdict;
  };
  if (!verdict.TakesPart)
    return refuse("nesplňuje parametry pro generování", "Uchazeč nesplňuje parametry pro generování dané písemnosti.");
  if (!open)
    return refuse("přihláška je uzamčena pro úpravy (uzavřený spis)",
                  "Přihláška je uzamčena pro úpravy (uzavřený spis).");
  return refuse("má už vypravený protokol", "Osoba už má protokol vypravený.");
}
