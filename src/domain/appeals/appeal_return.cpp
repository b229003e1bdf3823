/*
 * Takes an appeal back: one function cancels it in the database, the other hands its documents in
 * the records service over to the applicant's clerk at the faculty. Neither calls the other.
 * Cancelling runs in one transaction and throws when the result has to stand. Returning goes on
 * after a document that fails, and at the end shows the failures or adds them to the caller's
 * list.
 */
#include "domain/appeals/appeal_return.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/message_values.h"
#include "platform/ui/hourglass.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/records_service_use.h"
#include "shell/session_state.h"

void CancelAppeal(const QString& application) {
  const QVariantMap key{ { "ID", application } };
  // In the applicant program its number goes back, too.
  const QString number = Variant().Appeals.WholeRecord ? "" : ", UPCJ = null";
  DbTransaction together;
  // Checked before the first change, so a refusal leaves the appeal untouched.
  if (const QString why = WhyAppealStands(application); !why.isEmpty())
    throw Error(why + ", odvolání nelze stornovat.");
  // Read before the cancellation below, after which ValidAppeal() would not find the row any more;
  // whether a result has to be withdrawn depends on it.
  QueryRows appeal = ValidAppeal(application);
  const bool published = !appeal.Empty() && appeal["UPZVEREJNIT"].AsFlag();
  const bool decided = published || !appeal["UPDVYSLEDEK"].IsNull();
  if (published) {
    Change("update UPREZKUM set UPZVEREJNIT = 'N' where UPID = :ID", { { "ID", appeal["UPID"].Value() } });
    TransferAppealResultToApplication({ .Application = application, .Year = appeal["UPSKR"].Text(), .Result = "X" });
  }
  Change(
      "update UPREZKUM set UPNEPLATNY = 'A'" + number +
          " where UPUIDENT = :ID and UPNEPLATNY <> 'A' and UPSKR = (select USKR from UCHA_ODVOLANI where UIDENT = :ID)",
      key, "Nepodařilo se stornovat odvolání");
  // The application is in PRIHLASKA or else in AUCHA; a count of 0 from the first table leads to
  // the second.
  if (Change("update PRIHLASKA set UPREZKUMPREDAN = 'N' where UIDENT = :ID", key) == 0)
    Change("update AUCHA set UPREZKUMPREDAN = 'N' where UIDENT = :ID", key);
  // Only the newest request of type P is reset. Its VYSLEDEKZ is overwritten only if the appeal
  // had a result; otherwise a value such as 'K' stays, which EndedAtFaculty() reads.
  Change(QString("update UZADOSTI set PREDANO = 'N'") + (decided ? ", VYSLEDEKZ = 'X', DVYSLEDEKZ = null" : "") + R"(
     where ID = (select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P'))",
         key);
  OutdateAllAppealLetters(application);
  together.Commit();
}

void ReturnDocumentsToFaculty(const QString& application, QStringList* errors) {
  const QVariantMap key{ { "ID", application } };
  QueryRows applicant = Rows(R"(
    select a.UFAK, a.UPRIJMENI || ' ' || a.UJMENO JMENO, r.SPISOIDOS
      from UCHA_ODVOLANI a
      left join REFERENT r on r.KOD = trim(a.UREF)
     where a.UIDENT = :ID)",
                             key);
  if (!IsSpslActive(applicant["UFAK"].Text(), true)) return;
  // Without the clerk's SPISOIDOS there is nobody to hand over to. The applicant's name goes in
  // front only in a collected message, where several applicants may stand together.
  if (applicant["SPISOIDOS"].IsNull()) {
    const QString text =
        "Nepovedlo se dohledat referenta uchazeče, nebudou ve spisovce navráceny dokumenty referentovi.";
    return TellOrCollect(errors ? applicant["JMENO"].Text() + ": " + text : text, errors);
  }
  const Hourglass wait;
  const NewProcessor faculty{ .IdOrg = FacultyIdOrg(Settings().AppealsUnitCode),
                              .Processor = applicant["SPISOIDOS"].Text() };
  // What the records service itself did not register has a name made of its row here.
  QueryRows documents =
      Rows(R"(
    select 1 PLACE, ID, 'žádost' KIND, CJZ CJ, nvl(SPSLPODID, 'ZADOST-' || :FACULTY || '-' || ID) DOCUMENT,
           nvl(SPSLPODZDROJ, 'TEVORPRIHLASKA') SOURCE
      from UZADOSTI
     where ID = (select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P')
       and (SPSLPODID is not null or SPSLJID is not null)
    union all
    select 2, UPPID, 'příchozí', UPSPSLCJ, nvl(UPSPSLPODID, 'PRILOHA-' || :SCHOOL || '-' || UPPID),
           nvl(UPSPSLPODZDROJ, 'TEVORPRIHLASKA')
      from UPPRILOHA
     where UPUIDENT = :ID and UPSPSLCJ like 'VQVESK/%' and nvl(UPSTORNO, 'X') <> 'T'
    union all
    select 3, ID, 'odchozí', CJ, nvl(SPSLPODID, 'PISEMNOST-' || :SCHOOL || '-' || ID),
           nvl(SPSLPODZDROJ, 'TEVORPRIHLASKA')
      from DORUCOVANI
     where UIDENT = :ID and CJ like 'VQVESK/%' and STORNO = 'N'
     order by 1, 2)",
           { { "ID", application }, { "SCHOOL", InstallationCode }, { "FACULTY", applicant["UFAK"].Text() } });
  QString failed;
  for (Dataset& document : documents) {
    // Request 123 without its own SPSLPODID goes out as "ZADOST-", the faculty's code and "-123";
    // the prefix keeps it apart from an attachment or letter with the key 123.
    const SpslId id{ document["DOCUMENT"].Text(), document["SOURCE"].Text() };
    // A failed document is noted and the loop goes on; those already handed over stay so.
    if (!ChangeSpslDocumentProcessor(applicant["JMENO"].Text(), id, faculty))
      failed += "- " + document["KIND"].Text() + ": " + document["CJ"].Text() + "\r\n";
  }
  if (failed.isEmpty()) return;
  const QString text = "Nepovedlo se nastavit změnu vlastníka pro:\r\n\r\n" + failed;
  // Both branches are cast to void because the conditional operator needs a common type.
  errors ? void(*errors << applicant["JMENO"].Text() + ": " + text) : void(ShowMsg(text, { .AsMemo = true }));
}
