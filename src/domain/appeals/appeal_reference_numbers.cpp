/*
 * Gives an appeal its reference number and records the applicant's request that belongs to it,
 * both in one transaction. The application is read and checked first; the number is then taken
 * under a table lock, written to the appeal and passed on to the new request. The PDF of the
 * request follows once both are committed.
 */
#include "domain/appeals/appeal_reference_numbers.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/application_and_request_pdfs.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static const QString kAppeal = "P";  // type of the request

// The lock keeps two users from taking one number.
static QString TakeNumber(int appeal, const QString& year, const QString& faculty, const AppealReceipt& receipt) {
  Change("lock table UPREZKUM in exclusive mode");
  // Read after the lock, so that a cancellation or return which another user has just committed is
  // seen before a number is used up.
  QueryRows now = Rows("select UPNEPLATNY, UPVRACENONAFAK from UPREZKUM where UPID = :ID", { { "ID", appeal } });
  if (now["UPNEPLATNY"].AsFlag()) throw LeftOut{ "odvolání mezitím stornoval jiný uživatel" };
  if (now["UPVRACENONAFAK"].AsFlag()) throw LeftOut{ "odvolání mezitím vrátil na fakultu jiný uživatel" };
  // Numbers run separately for each year of UPSKR: after 11 comes 12, written as "0012", and an
  // empty year begins with 1. CancelAppeal() may clear UPCJ but leaves UPSEKVROK, so a cancelled
  // appeal's number is not given again.
  const int next = Value("select nvl(max(UPSEKVROK), 0) + 1 from UPREZKUM where UPSKR = :YEAR", { { "YEAR", year } },
                         "nepodařilo se zjistit číslo jednací")
                       .toInt();
  const QString number =
      QString("PŘ/VQVESK/%1/%2/%3").arg(next, 4, 10, QChar('0')).arg(year, GetCodeName("FAK", faculty));
  // A count that was not given is stored as null, which differs from 0 sheets.
  const auto count = [](const std::optional<int>& given) { return given ? QVariant(*given) : QVariant(); };
  if (Change(R"(
        update UPREZKUM
           set UPCJ = :REFERENCE, UPDPRIJETIVESK = :RECEIVED, UPPOCETLISTU = :SHEETS, UPPOCETPRILOH = :ATTACHMENTS,
               UPSEKVROK = :NEXT
         where UPID = :ID and UPCJ is null)",
             { { "REFERENCE", number },
               { "RECEIVED", receipt.Received },
               { "SHEETS", count(receipt.Sheets) },
               { "ATTACHMENTS", count(receipt.Attachments) },
               { "NEXT", next },
               { "ID", appeal } },
             "nepodařilo se zapsat číslo jednací") == 0)
    throw LeftOut{ "číslo jednací již existuje" };
  return number;
}

void GiveReferenceNumber(int appeal, const AppealReceipt& receipt) {
  QueryRows row = Rows("select UPUIDENT, UPSKR from UPREZKUM where UPID = :ID", { { "ID", appeal } });
  const QString ident = row["UPUIDENT"].Text();
  QueryRows application = Rows("select * from " + ApplicationTable(ident) + " where UIDENT = :ID", { { "ID", ident } });
  if (application.Empty()) throw LeftOut{ "přihláška " + ident + " neexistuje" };
  if (IsApplicantFileElsewhere(application["USPIS"].Text())) throw LeftOut{ "spis je uzavřen nebo předán" };
  const QVariant filed = application["UPDPRIJETI"].Value();
  // Number and request stand or fall together: an exception before the commit leaves neither.
  DbTransaction together;
  const QString number = TakeNumber(appeal, row["UPSKR"].Text(), application["UFAK"].Text(), receipt);
  // DZADOST takes the day of receipt from the application, and the day at the rectorate only when
  // that is null, because FirstAppealed() reads it as the day of the appeal.
  const int request = InsertRow({ .Table = "UZADOSTI",
                                  .Values = { { "ID", 0 },
                                              { "UIDENT", ident },
                                              { "TYP", kAppeal },
                                              { "STAV", "0" },
                                              { "DZADOST", filed.isNull() ? QVariant(receipt.Received) : filed },
                                              { "KDO", CurrentUserId },
                                              { "CJZ", number },
                                              { "PREZKUM", "A" },
                                              { "PREDANO", "A" } },
                                  .Expressions = { { "DT", "SYSDATE" } },
                                  .ReturningColumn = "ID" });
  if (request <= 0) throw Error("nepodařilo se založit žádost");
  together.Commit();
  // This comes after the commit, so trouble with the PDF cannot take the number back, and other
  // users do not wait for the table while it is made.
  Attempt([&] {
    StoreRequestPdfAsAttachment(application, { .RequestId = QString::number(request),
                                               .RequestType = kAppeal,
                                               .RequestTypeName = GetCodeName("TZADOSTI", kAppeal),
                                               .ReferenceNumber = number });
  });
}
