/*
 * Sends requests about files and documents to the faculty's records service and keeps the outcome
 * in the object. Each operation describes its elements and how to fill them; one common method
 * builds the envelope, adjusts its text, sends it, reads the status and logs both directions.
 * Searches and changes find their file by the shared identifiers, so these must be set beforehand.
 * Creating a document leaves its PID, title, description and reference number behind, and creating
 * a file uses them.
 */
#include "domain/services/faculty_records/faculty_client.h"

#include <QRandomGenerator>

#include "common/text/text_functions.h"
#include "domain/services/faculty_records/record_contents.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/records_service/exchange_log.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/records_service/soap_exchange.h"
#include "domain/services/records_service/soap_text.h"
#include "platform/house.h"
#include "platform/security/digests.h"
#include "platform/web/http_client.h"
#include "platform/web/xml_element.h"
#include "shell/organisation_settings.h"

// Run uses the description only while it is being called, so Fill may capture the caller's local
// variables by reference.
struct TiFISFunct::Operation {      // declared in the header
  QString Name = {}, Content = {};  // the elements of the operation and of what it carries
  std::function<void(XmlElement& content)> Fill = {};
  QStringList Prefixed = {};  // besides the identifiers, these elements get the prefix v
  QList<std::pair<QString, QString>> Renamed = {};
  QString LogName = {}, AnswerLog = {}, FinalLog = {};  // an empty AnswerLog is LogName and "Result"
  QString Procedure = {};                               // for the log; empty = LogName
};

QString AddXmlTagPrefix(QString xml, const QString& tag, const QString& prefix) {
  // Works on the text of the request: `Nazev` in angle brackets becomes `v:Nazev`, in the opening
  // and the closing tag. A tag that already has a prefix does not match, so it does not get a
  // second one.
  return xml.replace('<' + tag + '>', '<' + prefix + ':' + tag + '>', Qt::CaseInsensitive)
      .replace("</" + tag + '>', "</" + prefix + ':' + tag + '>', Qt::CaseInsensitive);
}

static XmlDocument BuildIfisEnvelope() {
  XmlDocument document("soapenv:Envelope");
  XmlElement& envelope = document.Root();
  envelope.SetAttribute("xmlns:ess", Settings().EssNamespace);
  envelope.SetAttribute("xmlns:soapenv", kSoapNamespace);
  envelope.SetAttribute("xmlns:v", kFacultyInterfaceNamespace);
  envelope.SetAttribute("xmlns:v20", kDataBoxNamespace);
  XmlElement& security = envelope.Add("soapenv:Header").Add("Security");
  security.SetAttribute("xmlns", kWsseNamespace);
  security.SetAttribute("xmlns:mustUnderstand", "1");
  security.SetAttribute("xmlns:wsse", kWsseNamespace);
  security.SetAttribute("xmlns:wsu", kWsuNamespace);
  XmlElement& token = security.Add("UsernameToken");
  token.SetAttribute("wsu:Id", "UsernameToken-4");
  token.Add("Username").SetText(soap::ServiceAccount(false));
  const auto add = [&](const char* name, const std::pair<QString, QString>& attribute, const QString& text) {
    XmlElement& element = token.Add(name);
    element.SetAttribute(attribute.first, attribute.second);
    element.SetText(text);
  };
  // The time has whole seconds only; the random number from 10000 to 19999 makes it unlikely that
  // two requests within one second get the same nonce.
  const QString seed = Clock().toString("yyyy-MM-ddTHH:mm:ss") + "ZiFISVantero" +
                       QString::number(QRandomGenerator::global()->bounded(10000, 20000));
  add("Password", { "Type", kPasswordText }, soap::ServiceAccount(true));
  add("Nonce", { "EncodingType", kBase64Binary }, Md5Hex(seed.toUtf8()).toUpper());  // hexadecimal all the same
  add("Created", { "xmlns", kWsuNamespace }, soap::TokenTime(Clock()));
  return document;
}

// The element inside the operation's response; whatever else came is an Error.
static XmlElement& ResultOf(const SpslAnswer& answer) {
  const XmlElement* body = FindSoapElement(answer, {});
  // A Fault has to be looked for first, because it would be the body's first child and its own
  // first child would pass for a result. The reference returned points into the answer's tree and
  // must not outlive it.
  XmlElement* result = FindChildNode(body, "Fault") ? nullptr : ChildAt(ChildAt(body, 0), 0);
  if (!result) throw Error(DefaultIfEmpty(answer.ErrorText, "Odpověď spisové služby neuvádí stav."));
  return *result;
}

TiFISFunct::TiFISFunct() : test_(IsSpslTestMode()), address_(GetSpslEndpoint()) {}

void TiFISFunct::SetTest(bool test) {
  // SpslTestFlag is shared outside this object, so the switch also concerns other code that reads
  // it.
  SpslTestFlag = test_ = test;
  const SpslConfig config = LoadSpslConfig();
  address_.IdPrefix = (test ? config.Test : config.Production).IdPrefix;
}

// Always false, so that a caller can record a failure and return it in one statement.
bool TiFISFunct::Failed(const QString& code, const QString& message) {
  StatusKod = code;
  StatusMessage = message;
  return false;
}

QString TiFISFunct::ErrorReport() const {
  // Code 0002 with the message "Chyba" gives "KOD: 0002 - Chyba". A failure without a code, such
  // as an exception caught in Run, shows its message alone.
  return (StatusKod.isEmpty() ? "" : "KOD: " + StatusKod + " - ") + StatusMessage;
}

bool TiFISFunct::Run(const Operation& operation, Metadata& result) {
  // A search is recognised by the object that receives its answer, so it must be given
  // ResultDejSpisH itself and not a copy.
  const bool query = &result == &ResultDejSpisH;
  QString request;
  SpslAnswer answer;
  const auto logRequest = [&](const char* heading) {
    ErrorLog << heading << MaskPasswords(request).toUtf8().toBase64();
  };
  // Runs on each way out, also after an error, and logs the request as it is by then.
  const auto finalLog = qScopeGuard([&] {
    if (!operation.FinalLog.isEmpty()) WriteRecordsServiceLog({ .Name = operation.FinalLog, .Request = request });
  });
  // Emptied before anything can fail, so that after an error nobody reads the previous answer.
  // Nothing that Fill reads may therefore lie in this result.
  result.Clear();
  try {
    const XmlDocument document = BuildIfisEnvelope();
    // Filling happens inside the try, so an Error thrown while the contents are put together ends
    // as a failed operation with a message, like a failed transfer.
    operation.Fill(document.Root().Add("soapenv:Body").Add("ess:" + operation.Name).Add(operation.Content));
    request = document.ToText();
    // The prefixes are added to the finished text, and the renaming comes after them, so its
    // search texts must be written as the tags look by then.
    for (const QString& tag : operation.Prefixed + QStringList{ "Identifikator", "HodnotaID", "ZdrojID" })
      request = AddXmlTagPrefix(request, tag, "v");
    for (const auto& [before, after] : operation.Renamed) request.replace(before, after);
    // Logged before sending, so that there is a trace of the request even if the service does not
    // answer.
    WriteRecordsServiceLog({ .Name = operation.LogName, .Request = request });
    logRequest("    XML Send (Zakódováno BASE64) :");
    try {
      // The line breaks are removed from `request` itself, so the later logs hold the text that
      // was sent.
      answer = ParseSpslStatus(PostToRecordsService(address_, request.remove("\r\n")).Body);
    } catch (const Error& error) {
      ErrorLog << "    Chyba při odeslání spisu (procedura Odešli_XML) : " + error.Text;
      // Passed on to the outer handler, which stores the message as the status; here only the
      // stage of the failure is noted.
      throw;
    }
    WriteRecordsServiceLog(
        { .Name = DefaultIfEmpty(operation.AnswerLog, operation.LogName + "Result"), .Response = answer.Body });
    result.NactiXML({ ResultOf(answer), query ? "TGetMetadataOutput" : "TSpslStatus" });
    // The answer to a search has its status one level deeper, beside the data found, while the
    // answer to a change is itself the status.
    const Metadata& status = query ? result["Status"] : result;
    StatusKod = status.Get("StatusCode");
    StatusMessage = status.Get("StatusMessage");
    if (StatusKod == LoadSpslConfig().SuccessCode) return true;
    // StatusKod and StatusMessage stay set, so the caller can still see why nothing was found, but
    // no error is logged.
    if (query) return false;  // a file that is not there is no fault
  } catch (const Error& error) {
    ErrorLog << "     Chyba v proceduře " + Quoted(DefaultIfEmpty(operation.Procedure, operation.LogName)) + ' ' +
                    error.Text;
    logRequest("     XML Send (Zakódováno BASE64) : ");
    Failed({}, error.Text);
  }
  // Reached after an exception and after a change that the service refused. When no XML came back,
  // the response is logged as empty.
  LogSpslErrorToWlog({ .ErrorText = ErrorReport(),
                       .Method = operation.Name,
                       .Request = request,
                       .Response = answer.Xml ? QString::fromUtf8(answer.Body) : QString() });
  return false;
}

// ---- finding

Metadata TiFISFunct::AddIfisIdentifiers() const {
  Metadata list("TIdentifikatorList");
  for (const char* kind : { "NAZEV", "SSUIDNO", "OSB_ID", "PID", "SSEIDNO", "SSDIDNO", "DMID", "DMZDROJ", "SSCSIDNO",
                            "SPZNACKA", "OWNER" }) {
    // Identifiers without a value are left out. With the prefix AB_, a PID goes out under the
    // source AB_PID, so the prefix must suit the environment that is addressed.
    if (!Identifiers[kind].isEmpty())
      list.Add().Set("ZdrojID", address_.IdPrefix + kind).Set("HodnotaID", Identifiers[kind]);
  }
  return list;
}

// Searches by whatever Identifiers holds at the moment, and the answer stays in ResultDejSpisH.
bool TiFISFunct::IfisDejSpisH() {
  return Run({ .Name = "dejSpisH",
               .Content = "Identifikatory",
               .Fill =
                   [this](XmlElement& list) {
                     AddIfisIdentifiers().VytvorXML({ list, "TIdentifikatorList" });
                   },
               .LogName = "dejSpisH",
               .Procedure = "DejSpisH" },
             ResultDejSpisH);
}

void TiFISFunct::SetOwners(const QString& referent, const QString& studyType, const QString& reference) {
  // The owner SSUIDNO depends on the reference and the type of study, OSB_ID on the clerk. Where
  // the settings have no value of their own, the general code is used.
  Identifiers["SSUIDNO"] = GetSpslMetadataValue(
      { .Item = "SSUIDNO", .Unit = reference, .Kind = studyType, .Default = GetIdentPrefixCode("SSUIDNO") });
  Identifiers["OSB_ID"] =
      GetSpslMetadataValue({ .Item = "OSB_ID", .Unit = referent, .Default = GetIdentPrefixCode("OSB_ID") });
}

bool TiFISFunct::LookUp(const QString& kind, const QString& value, const QString& referent) {
  // Data of the previous person must not be combined with the file that is now looked for.
  Person = {};
  SetOwners(referent, {});
  // Only the owners and this one kind are overwritten. Other identifiers that are still set go out
  // with the search as well.
  Identifiers[kind] = value;
  return IfisDejSpisH();
}

bool TiFISFunct::Nacti_Spis_Nazev(const QString& title, const QString& referent) {
  return LookUp("NAZEV", title, referent);
}
bool TiFISFunct::Nacti_Spis_PID(const QString& pid, const QString& referent) { return LookUp("PID", pid, referent); }
bool TiFISFunct::Nacti_Spis_SSCSIDNO(const QString& id, const QString& referent) {
  return LookUp("SSCSIDNO", id, referent);
}

bool TiFISFunct::Nacti_Spis_SPZNACKA(const QString& reference, const QString& referent, const QString& studyType) {
  Person = {};
  // The reason why LookUp is not used here: the owner is chosen by the reference and the type of
  // study too.
  SetOwners(referent, studyType, reference);
  Identifiers["SPZNACKA"] = reference;
  return IfisDejSpisH();
}

// ---- creating, changing, deleting

bool TiFISFunct::Zaloz_dokument(const QString& prefix) {
  ErrorLog << " Zakládám dokument : ";
  const RecordContents contents{ QSpis, prefix, address_.IdPrefix };
  const bool made = Run({ .Name = "vlozDokument",
                          .Content = "v:Dokument",
                          .Fill =
                              [&](XmlElement& document) {
                                contents.FillApplicationDocument({ document, "TDokument" }, {}, Identifiers["PID"]);
                              },
                          .Renamed = { { "v:Dokument>", "Dokument>" } },
                          .LogName = "vlozDokument",
                          .Procedure = "Zaloz_dokument" },
                        ResultSpslStatus);
  // After a failure the identifiers, the title and the description stay as they were.
  if (!made) return false;
  // The service assigns the PID. IfisVlozSpis later sends it with the new file.
  const QString pid = Identifiers["PID"] = ResultSpslStatus.IDSpisu();
  // Comes before the title and the description, which are made from Person.
  Person.Cj = ReferenceOfPid(pid);
  Identifiers["NAZEV"] = GetSpisNazev(Person, 1);
  description_ = GetSpisPopis(Person, 1);
  // At that service a study without a web application is known by its own number; in other cases
  // the number of the web application is used.
  const bool ofStudy = AtSecondOwnService() && Person.Program == "S" && Person.WebId == "0";
  // Studies without a web application all have the number 0, and must not share one reference number under it.
  if (!ofStudy && Person.WebId.toInt() == 0) return true;
  // The number goes with source "S" for a study and "W" for a web application, so equal numbers of
  // the two kinds stay apart. Its answer replaces the reference that was derived from the PID.
  Person.Cj = CJ_FispoDat({ .Application = ofStudy ? Person.Study : Person.WebId,
                            .Source = ofStudy ? "S" : "W",
                            .Cj = Person.Cj,
                            .Pid = pid,
                            .Year = Person.Year });
  return true;
}

IfisDocument TiFISFunct::Zaloz_CJ(const IfisCall& call) {
  const RecordContents contents{ QSpis, call.Prefix, address_.IdPrefix };
  // This call must not disturb the status of the operation around it, so the old code and message
  // are kept and put back at the end.
  const QString codeBefore = StatusKod, messageBefore = StatusMessage;
  const bool made = Run({ .Name = "vlozDokument",
                          .Content = "v:Dokument",
                          .Fill =
                              [&](XmlElement& document) {
                                // The content is filled in as a delivery, and the renaming below
                                // turns v:Doruceni into v:Vypraveni, in the opening and the
                                // closing tags alike.
                                contents.FillCallDocument({ document, "TDokument" }, call.Name, call.FileReference);
                              },
                          .Renamed = { { "v:Dokument>", "Dokument>" }, { "v:Doruceni>", "v:Vypraveni>" } },
                          .LogName = "Zaloz_CJ" },
                        ResultSpslStatus);
  // Values in braces are evaluated from left to right; each exchange hands over this call's status
  // and restores the earlier one. ResultSpslStatus is not restored and keeps this call's answer.
  return { made, std::exchange(StatusKod, codeBefore), std::exchange(StatusMessage, messageBefore),
           ResultSpslStatus.CJ(), ResultSpslStatus.IDSpisu() };
}

bool TiFISFunct::IfisVlozSpis(const QString& prefix, const NewIfisFile& file) {
  ErrorLog << " Zakládám spis : ";
  const RecordContents contents{ QSpis, prefix, address_.IdPrefix, file.LifelongLearning };
  // The reference is composed only when Run calls this, so an error in it is reported like any
  // other failure of the operation.
  const auto fill = [&](XmlElement& spis) {
    // An application takes its year from SKR, other programs from SROKP in the current row.
    const QString reference =
        Spisova_Znacka({ .Year = Person.Program == "U" ? contents.Of("SKR") : ColumnText(&QSpis, "SROKP"),
                         .StudyType = contents.Of("DRUH"),
                         .Field = contents.Of("OBOR"),
                         .Cj = Person.Cj,
                         .Program = Person.Program,
                         .Person = contents.Of("OIDENT"),
                         .WebId = Person.WebId,
                         .Study = file.Study });
    // The title, description, reference number and PID are those that Zaloz_dokument left in this
    // object, so for a new document it has to succeed first.
    contents.FillIfisSpis({ spis, "TSpis" },
                          { Identifiers["NAZEV"], description_, reference, Person.Cj, Identifiers["PID"] });
  };
  return Run({ .Name = "vlozSpis",
               .Content = "Spis",
               .Fill = fill,
               .Prefixed = { "Nazev", "Popis", "DatumCasVytvoreni", "SpisovaZnacka", "TypDokumentu", "SpisovyZnak",
                             "SkartacniZnak", "SkartacniLhuta" },
               .LogName = "vlozSpis",
               .Procedure = "Zaloz_spis" },
             ResultSpslStatus);
}

bool TiFISFunct::IfisUpravSpis(const Metadata& spis) {
  ErrorLog << " Provádím změny spisu (Update): ";
  // What an earlier search found is out of date once the file changes. `spis` must therefore not
  // be a part of ResultDejSpisH, or it would be empty before it is written.
  ResultDejSpisH.Clear();
  const auto fill = [&](XmlElement& element) {
    // The identifiers say which file is meant, and the new values follow them in the same element.
    AddIfisIdentifiers().VytvorXML({ element, "TIdentifikatorList" });
    spis.VytvorXML({ element, "TSpis" });
  };
  return Run({ .Name = "upravSpis",
               .Content = "Spis",
               .Fill = fill,
               .Prefixed = { "Nazev", "Popis", "SpisovaZnacka" },
               .LogName = "upravSpis",
               .AnswerLog = "UpravSpisResult",
               .FinalLog = "upravSpisE" },
             ResultSpslStatus);
}

// The file is chosen by the identifiers alone, and each one that is set is sent. They must belong
// to the file that is to go, so look it up or set them first.
bool TiFISFunct::IfisZrusSpis() {
  ErrorLog << " Provádím změny spisu (Update): ";
  return Run({ .Name = "zrusSpis",
               .Content = "Identifikatory",
               .Fill =
                   [this](XmlElement& list) {
                     AddIfisIdentifiers().VytvorXML({ list, "TIdentifikatorList" });
                   },
               .LogName = "DeleteSpis",
               .FinalLog = "DeleteSpis" },
             ResultSpslStatus);
}
