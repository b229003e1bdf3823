/*
 * Makes, cancels and reopens applicants' files in the records service, and marks those that are to
 * be closed. A file is registered in FISPODAT under a source letter and a key, W with the web id
 * or N with the application's own. Making one goes from the number already recorded, through the
 * request to the service, to the new record; cancelling reads these records to choose its steps.
 * USPIS in the application holds the state that reopening and closing test and set.
 */
#include "domain/applicants/file_registration.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/file_commands.h"
#include "domain/applicants/filing_documents.h"
#include "domain/services/records_service/applicant_file_creation.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/one_of.h"
#include "shell/message_window.h"

SpslCase ApplicantCase(Dataset& application) {
  SpslCase matter{ PersonNameOf(&application).trimmed(), application["UIDENT"].Text(),
                   ColumnText(&application, "UWEBID") };
  // OSOBA is asked only when the row itself gives no name.
  if (matter.Name.isEmpty()) {
    matter.Name = Value("select OPRIJMENI || ' ' || OJMENO from OSOBA where OIDENT = :ID",
                        { { "ID", ColumnText(&application, "UOIDENT") } })
                      .toString();
  }
  return matter;
}

// ---- making a file

ApplicationToRegister ApplicationToRegisterOf(Dataset& application) {
  const auto text = [&](const char* column) { return application[column].Text(); };
  return { text("UIDENT"), text("UWEBID"), text("UOIDENT"), text("UDRUH").left(1), text("USKR") };
}

// Where the applications mirror the service's numbers, only a registration that has its file counts.
static QString RecordedNumber(const ApplicationToRegister& application, const FispodatRow& key, bool mirrored) {
  const QString number = ReadFispodatCj(key.Year, key.Application, key.Source).Cj;
  if (!mirrored) return number;
  // If the service's number is missing or differs, the answer is empty, and CreateApplicantFile
  // goes on as if nothing were recorded.
  const QString ofService = ReadFispodat(
      "SPSLCJ", { .Application = application.Application, .WebId = application.WebId, .Extra = "SPSLSZ is not null" });
  return ofService == number ? number : QString();
}

static void SettleApplicationDocument(const ApplicationToRegister& application, const SpslId& document) {
  QueryRows row = Rows("select UIDENT, UWEBID, UPRIJMENI, UJMENO from NUCHA where UIDENT = :ID",
                       { { "ID", application.Application } });
  SpslCase matter{ PersonNameOf(&row), application.Application, application.WebId, true };
  SettleSpslDocument(matter, document);
  matter.ShowError = false;
  // Without a barcode USPISJID keeps its value.
  if (const QString barcode = QuerySpslDocumentProfile(matter, document).BarCode; !barcode.isEmpty()) {
    Change("update PRIHLASKA set USPISJID = :JID where UIDENT = :ID",
           { { "JID", barcode }, { "ID", application.Application } });
  }
}

// Returns the file's number, or an empty text when there is no key, no file is required, the
// service gives none or the record cannot be saved. A number already recorded is returned even
// when the service is not active, and KnownMissing skips that lookup.
QString CreateApplicantFile(const ApplicationToRegister& application) {
  const bool active = IsSpslActiveApplicant(true), mirrored = active && IsFeatureOn(Feature::NumberOfRecordsService);
  const bool web = !application.WebId.isEmpty();
  // Application 801 with web id 55 is kept under W and 55, without a web id under N and 801.
  FispodatRow row{ .Application = web ? application.WebId : application.Application,
                   .Source = web ? "W" : "N",
                   .Year = application.Year };
  if (row.Application.isEmpty()) return {};
  const QString recorded = application.KnownMissing ? QString() : RecordedNumber(application, row, mirrored);
  if (!recorded.isEmpty() || !active) return recorded;
  if (IsSpisRequired({ application.StudyType, application.Year.toInt(), application.Application }) != 1) return {};

  const SpslId& incoming = application.FilingOffice.Document;
  const ApplicantFile file =
      CreateApplicantSpis({ row.Source, row.Application, application.Application, application.Person, incoming });
  // A -1 in either place counts as failure, and the function leaves before it records anything
  // about the file.
  if (file.Pid == "-1" || file.ReferenceNumber == "-1") return {};
  row.Cj = file.ReferenceNumber;
  row.Pid = file.Pid;
  SpslId document{ row.Source + row.Application, GetZdrojTyp(kSourcePersonFile) };
  // By default the document to settle is the application itself, such as W55 or N801. One from the
  // filing office takes its place and is recorded with the file, because cancelling has to find it
  // again by SPSLJID and send it back.
  if (!incoming.Value.isEmpty()) {
    document = { incoming.Value, SourceWordOf(DefaultIfEmpty(incoming.Source, QString::number(kSourceService))) };
    row.SpslJid = document.Value;
    row.SpslSource = document.Source;
    row.SpslPodId = application.FilingOffice.Barcode;
  }
  Attempt([&] { SettleApplicationDocument(application, document); });
  // The file already exists in the service at this point. If the record fails, the message is what
  // passes its number on, and UCJ and USPIS stay untouched.
  if (!SaveFispodatCjPid(row)) {
    ShowMsg("Spis " + row.Cj + " byl založen, ale nepodařilo se ho zaznamenat do databáze.");
    return {};
  }
  if (mirrored) {
    Change("update PRIHLASKA set UCJ = :CJ, USPIS = 'O' where UIDENT = :ID",
           { { "CJ", row.Cj }, { "ID", application.Application } });
  }
  return row.Cj;
}

// ---- cancelling it

static bool IsRegistered(const char* source, const QString& ident) {
  // Only rows with VERZE 2 count, and an empty ident is answered without a query.
  return !ident.isEmpty() && !Value("select 1 from FISPODAT where ZDROJ = :SOURCE and UIDENT = :ID and VERZE = 2",
                                    { { "SOURCE", source }, { "ID", ident } })
                                  .isNull();
}

static SpslAnswer Prefixed(SpslAnswer answer, const QString& heading) {
  if (!answer) answer.ErrorText = heading + "\r\r" + answer.ErrorText;
  return answer;
}

static SpslAnswer CancelFile(const SpslCase& matter, const SpslId& file, const QString& actor) {
  return SendSpslRequest({ .Kind = SpslKind::CancelFile,
                           .PersonName = matter.Name,
                           .Params = { file.Value, file.Source, matter.Ident, actor } });
}

// The document that came through the filing office outlives the file, and goes back there.
static SpslAnswer CancelFileOfIncoming(const SpslCase& matter, const SpslId& document, const QString& actor) {
  // Each step is taken only when the one before it succeeded: revoke the settlement, take the
  // document out, cancel the file, return the document. Nothing here undoes the steps already
  // done, so the headings tell the user where it stopped; a failed cancelling passes on the
  // service's own text.
  SpslAnswer answer = Prefixed(RevokeSpslSettlement(matter, document), "Nepodařilo se zrušit vyřízení spisu.");
  if (!answer) return answer;
  answer = Prefixed(RemoveDocumentFromSpis(matter, { "SPN" + matter.Ident, GetZdrojTyp(kSourcePersonFile) }, document),
                    "Nepodařilo se ve spisovce vyjmout spis, zkontrolujte data ve spisovce.");
  if (answer) answer = CancelFile(matter, document, actor);
  if (!answer) return answer;
  return Prefixed(ReturnSpslDocument(matter, document),
                  "Nepodařilo se vrátit záznam zpět do podatelny, zkontrolujte data ve spisovce.");
}

// Three ways are tried in order: a recorded incoming document, a file under the web id, a file
// under the application's own number. For application 801 with web id 55 the last two are SPW55
// and SPN801. When none is registered there is nothing to cancel, and that counts as success. An
// Error becomes a failed answer and does not reach the caller.
SpslAnswer CancelApplicantFile(const SpslCase& given, const QString& actor) {
  const SpslCase matter{ given.Name, given.Ident, given.WebId };
  const QString ownSource = GetZdrojTyp(kSourcePersonFile);
  try {
    QueryRows incoming = Rows(R"(
      select SPSLJID, SPSLZDROJ from FISPODAT
       where ZDROJ = 'N' and UIDENT = :ID and SPSLJID is not null
       order by SPSLID)",
                              { { "ID", matter.Ident } });
    if (!incoming.Empty()) {
      const SpslId document{ incoming["SPSLJID"].Text(), DefaultIfEmpty(incoming["SPSLZDROJ"].Text(), ownSource) };
      return CancelFileOfIncoming(matter, document, actor);
    }
    if (IsRegistered("W", matter.WebId)) return CancelFile(matter, { "SPW" + matter.WebId, ownSource }, actor);
    if (IsRegistered("N", matter.Ident)) return CancelFile(matter, { "SPN" + matter.Ident, ownSource }, actor);
    return { .Ok = true };
  } catch (const Error& error) {
    return { .ErrorText = error.Text };
  }
}

// ---- opening and closing it

void ReopenApplicantFiles(Dataset& list, bool allRows) {
  const QString action = allRows ? "hromadné znovuotevření spisů pro všechny vyfiltrované uchazeče"
                                 : "znovuotevření spisu vybranému uchazeči";
  if (!IsSpslActiveApplicant(true) || !AskYesNo("Opravdu chcete spustit " + action, true)) return;
  const bool forRectorate = RunningProgram == 'O';
  const QString caption = "Znovuotevření spisu", types = StudyTypesWithFile();
  const auto reopen = [&](Dataset& row, QStringList&) {
    // One that the rectorate has opened comes back once its decision has left. Nobody else could edit or close it.
    if (!forRectorate && row["USPIS"].Text() == "R" && !WhyAppealStands(row["UIDENT"].Text()).isEmpty())
      return void(SetApplicantFileState(row["UIDENT"].AsInt(), row["UWEBID"].AsInt(), "O"));
    // The rectorate's program reopens only U. The others also take K, the state that
    // PrepareFilesToClose sets.
    if (!IsOneOf(row["USPIS"].Text(), forRectorate ? "U" : "UK")) throw Error("Spis nebyl uzavřený");
    if (!KeepsApplicantFile(row)) throw Error("Druh studia mimo povolený typ: " + types);
    const SpslCase matter = ApplicantCase(row);
    if (const SpslAnswer answer = OpenApplicantSpis(matter, forRectorate); !answer)
      throw Error(DefaultIfEmpty(answer.ErrorText, "Spis se nepovedlo znovuotevřít"));
    // The state is changed only after the service has opened the file; if it refuses, the throw
    // above leaves USPIS as it was.
    if (!SetApplicantFileState(matter.Ident.toInt(), matter.WebId.toInt(), forRectorate ? "R" : "O"))
      throw Error("Nepovedlo se znovuotevřít spis");
  };
  ShowFilesReport(caption, ForApplicantFiles(list, allRows, caption, reopen));
}

ClosureRequests PrepareFilesToClose(const QString& condition, const QStringList& leftOut) {
  // Oracle accepts at most 1000 items in one list. Thus 2500 keys make lists of 1000, 1000 and
  // 500, joined by "and", so a key in any of them keeps its row out.
  constexpr qsizetype kLongestList = 1000;
  const QString caption = "Chyba při hromadné přípravě spisů k uzavření (%1)";
  ClosureRequests requests;
  // The count has to run before the update, or the rows just turned to K would appear among the
  // other states. The line break ends a -- comment at the end of the condition, which would
  // otherwise swallow the closing bracket.
  for (Dataset& state : Rows("select count(*) POCET, USPIS from NUCHA where nvl(USPIS, '-') <> 'O' and (" + condition +
                                 "\n) group by USPIS order by USPIS",
                             {}, caption.arg(-1)))
    requests.OtherStates << GetFileStateText(state["USPIS"].Text()) + ":  " + state["POCET"].Text();

  QString update = "update PRIHLASKA set USPIS = 'K' where USPIS = 'O' and UIDENT in (select UIDENT from NUCHA where " +
                   condition + "\n)";
  for (qsizetype from = 0; from < leftOut.size(); from += kLongestList) {
    QStringList keys = leftOut.mid(from, kLongestList);
    // The keys are joined into the text of the statement, so each is turned into a number first;
    // one that is not a number becomes 0.
    for (QString& key : keys) key = QString::number(key.toLongLong());
    update += " and UIDENT not in (" + keys.join(',') + ")";
  }
  requests.Requested = Change(update, {}, caption.arg(1));
  return requests;
}

// An empty optional means that the id is not a number or that no row meets the condition. A row
// without a year gives an empty text instead, so callers have to tell the two apart.
std::optional<QString> ReadWebApplicationYear(const QString& webId, const QString& condition) {
  bool number = false;
  const qint64 key = webId.toLongLong(&number);
  if (!number) return {};
  QueryRows row = Rows("select USKR from WUCHA where UIDENT = :ID and (" + DefaultIfEmpty(condition, "1 = 1") + "\n)",
                       { { "ID", key } }, "Chyba při přípravě dat");
  if (row.Empty()) return {};
  return row["USKR"].Text();
}
