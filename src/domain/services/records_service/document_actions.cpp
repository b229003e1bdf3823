/*
 * Carries out the operations on documents and files in the records service: it reads profiles,
 * changes states, cancels, records deliveries, and opens or closes the files of applicants. Nearly
 * every action lists its values in a fixed order, sends them through one helper and hands back the
 * service's answer, which some actions first show to the user if it failed. Several actions look
 * before they write, at the document's state in the service or at a local table, because the right
 * request depends on it. A few also keep local tables in step with the answer.
 */
#include "domain/services/records_service/document_actions.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "domain/services/records_service/message_values.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/records_service/soap_exchange.h"
#include "shell/message_window.h"

// The values have no names, so their order must be the one that the message of this kind reads.
// Mostly the document's identifier and source come first.
static SpslAnswer Send(SpslKind kind, const QString& name, const QStringList& values) {
  return SendSpslRequest({ .Kind = kind, .PersonName = name, .Params = values });
}

// Shows the failure below its heading, where the caller wants that.
static SpslAnswer Told(const SpslAnswer& answer, const SpslCase& matter, const QString& heading = {}) {
  // Only shows; the answer goes back unchanged, so a caller must still test it. A failure without
  // text is not shown.
  if (!answer && matter.ShowError && !answer.ErrorText.isEmpty())
    ShowMsg(heading.isEmpty() ? answer.ErrorText : heading + '\r' + answer.ErrorText);
  return answer;
}

// ---- profiles

static SpslAnswer AskProfile(const SpslCase& matter, const SpslId& document) {
  return Send(SpslKind::DocumentProfile, matter.Name, { document.Value, document.Source, matter.Ident });
}

// Joins the values with '~' in the order of Names. Two names give a text with at least one '~'
// even if both values are blank, while a failed request gives an empty text, so with several names
// the two can be told apart.
QString ReadSpslDocumentProfile(const SpslCase& matter, const SpslId& document, const ProfileQuestion& question) {
  const SpslAnswer answer = AskProfile(matter, document);
  if (!answer) return {};
  const XmlElement* element = FindSoapElement(answer, question.Path, question.FileDescription);
  QStringList values;
  for (const QString& name : question.Names) values << ChildText(element, name);
  return values.join('~');
}

// An application that came through the filing office ("N12", "W34") is known under the identifier that it got there.
static SpslId RegisteredId(const SpslId& formed) {
  // For "N12" the number is 12 and the source "N". An identifier whose rest is not a number, such
  // as "ZADOST-…", gives 0 and is used as it stands. Where several rows match, the one with the
  // lowest SPSLID counts.
  const qint64 number = formed.Value.mid(1).toLongLong();
  if (number == 0) return formed;
  QueryRows row = Rows("select SPSLJID, SPSLZDROJ from FISPODAT where ZDROJ = :SOURCE and UIDENT = :ID order by SPSLID",
                       { { "SOURCE", formed.Value.left(1).toUpper() }, { "ID", number } });
  return row["SPSLJID"].IsNull() ? formed : SpslId{ row["SPSLJID"].Text(), row["SPSLZDROJ"].Text() };
}

// Without saveUnderYear it only reads. With it the profile is also written to the local filing
// records, provided that the service returned both an order and a reference number.
SpslProfile QuerySpslDocumentProfile(const SpslCase& matter, const SpslId& document,
                                     const std::optional<QString>& saveUnderYear) {
  const SpslAnswer answer = Told(AskProfile(matter, RegisteredId(document)), matter);
  if (!answer) return { .ErrorText = answer.ErrorText };
  // Taken from the identifier that the caller gave, not from the one that RegisteredId may have
  // put in its place for the question: the letter and number are needed below to save the row.
  const QString id = document.Value.toUpper();
  // This exit reports success with every field blank, so Ok alone does not mean that a reference
  // number was found.
  if (id.isEmpty() || (saveUnderYear && !IsOneOf(id, "NSW"))) return { .Ok = true };

  const XmlElement* found = FindSoapElement(answer, ProfileQuestion().Path);
  SpslProfile profile{ .Ok = true,
                       .Order = ChildText(found, "PodaciDenikPoradi"),
                       .ReferenceNumber = ChildText(found, "CisloJednaci"),
                       .BarCode = ChildText(found, "BarCode"),
                       .Created = ChildText(found, "DatumCasVytvoreni") };
  // The first 19 characters reach to the seconds. A time of 14:07:09.123+01:00 is shown as
  // 14:07:09: the fraction and the zone are cut off without conversion.
  if (profile.Created.contains('T'))
    profile.Created = QDateTime::fromString(profile.Created.left(19), Qt::ISODate).toString("dd.MM.yyyy HH:mm:ss");
  if (!saveUnderYear || profile.Order.isEmpty() || profile.ReferenceNumber.isEmpty()) return profile;
  // The order and the reference number each fill two fields. The identifier is split, so that
  // "N12" gives the source "N" and the number "12", which goes to Application or Study by its
  // letter.
  FispodatRow row{ .Source = id.left(1),
                   .Cj = profile.ReferenceNumber,
                   .Pid = profile.Order,
                   .FileMark = profile.ReferenceNumber,
                   .RegisterOrder = profile.Order,
                   .RegisterYear = ChildText(found, "PodaciDenikRok"),
                   .Year = *saveUnderYear,
                   .Faculty = CurrentFaculty };
  (IsOneOf(id, "NW") ? row.Application : row.Study) = id.mid(1);
  SaveFispodatSpsl(row);
  return profile;
}

// The state of an applicant's file is read from its first document, the application.
bool IsSpisNotClosed(const QString& name, const SpslId& file) {
  // A formed file identifier is the document's own with "SP" before it: "SPN12" becomes "N12". Any
  // other value is asked for unchanged.
  const bool formed = file.Value.contains("SPN") || file.Value.contains("SPW");
  const QString state = ReadSpslDocumentProfile({ .Name = name }, { file.Value.mid(formed ? 2 : 0), file.Source },
                                                { .Names = { "StavDokumentu" } });
  // An empty state, as after a failed request, gives false, so a file whose state is unknown does
  // not count as open.
  return !state.isEmpty() && !state.contains("uzavren", Qt::CaseInsensitive);
}

QString GetStudySpis(const QString& sident) {
  if (sident.isEmpty()) return {};
  return Value("select SSPIS from STUDIUM where SIDENT = :ID", { { "ID", sident } }).toString();
}

// ---- states of documents

SpslAnswer SettleSpslDocument(const SpslCase& matter, const SpslId& document, const QString& manner) {
  // The manner is the third value. RevokeSpslSettlement uses the same request with "storno".
  return Told(Send(SpslKind::Settlement, matter.Name, { document.Value, document.Source, manner, matter.Ident }),
              matter, "Nepodařilo se zdroj " + document.Source + " ve SPSL označit za vyřízený.");
}

// To revoke a settlement that does not exist would cancel the document, for good.
SpslAnswer RevokeSpslSettlement(const SpslCase& matter, const SpslId& document) {
  // An unknown state stops here with an error, since revoking blindly is what must not happen. A
  // document that is not settled counts as success and nothing is sent; the comparison runs over
  // the ToAscii form, so the prefix is written without accents.
  const QString state = ReadSpslDocumentProfile(matter, document, { .Names = { "StavDokumentu" } }).trimmed();
  if (state.isEmpty()) return { .ErrorText = "Nepodařilo se zjistit stav dokumentu ve spisovce." };
  if (ToAscii(state).startsWith("nevyriz", Qt::CaseInsensitive)) return { .Ok = true };
  return SettleSpslDocument(matter, document, "storno");
}

SpslAnswer ReturnSpslDocument(const SpslCase& matter, const SpslId& document) {
  return Told(Send(SpslKind::ReturnDocument, matter.Name, { document.Value, document.Source }), matter,
              "Nepodařilo se zdroj " + document.Source + " ve SPSL označit za nevyřízený.");
}

// In the program for applications the request goes out only if the filing record has VERZE "2";
// otherwise a default answer without an error text comes back and nothing is sent. A web
// identifier takes precedence as the key. The extra values start at position 3, after identifier,
// source and study or application.
static SpslAnswer SendCancellation(SpslKind kind, const SpslCase& matter, const SpslId& document,
                                   const QStringList& more = {}) {
  if (WorksOnApplications()) {
    const FispodatKey key =
        matter.WebId.isEmpty() ? FispodatKey{ .Application = matter.Ident } : FispodatKey{ .WebId = matter.WebId };
    if (ReadFispodat("VERZE", key) != "2") return {};
  }
  return Send(kind, matter.Name, QStringList{ document.Value, document.Source, matter.Ident } + more);
}

// The note becomes value 3 and the flag value 4, where DocumentNoteBody reads them.
SpslAnswer MarkSpslDocumentCancelled(const SpslCase& matter, const SpslId& document, const CancellationNote& note) {
  return SendCancellation(SpslKind::DocumentNote, matter, document, { note.Text, note.AfterDispatch ? "1" : "0" });
}

// The filing record is passed source first, unlike the two pairs before it, because
// DispatchCancellationBody expects that order.
SpslAnswer CancelSpslDispatch(const SpslCase& matter, const SpslId& document, const CancelledDispatch& dispatch) {
  return SendCancellation(
      SpslKind::CancelDispatch, matter, document,
      { dispatch.Dispatch.Value, dispatch.Dispatch.Source, dispatch.FilingRecord.Source, dispatch.FilingRecord.Value });
}

SpslAnswer CancelSpslDocument(const SpslCase& matter, const SpslId& document) {
  return SendCancellation(SpslKind::CancelDocument, matter, document);
}

SpslAnswer UpdateSpslDocumentType(const QString& name, const SpslId& document, const QString& type) {
  return Send(SpslKind::DocumentType, name, { document.Value, document.Source, type, {} });
}

SpslAnswer ChangeSpslDocumentProcessor(const QString& name, const SpslId& document, const NewProcessor& to) {
  return Send(SpslKind::Processor, name, { document.Value, document.Source, to.IdOrg, to.Processor, to.Reason });
}

// Up to three requests in sequence: the delivery, the legal force if wanted, and the return of the
// document. Ok speaks for the delivery alone. If a later step fails, Ok stays true and ErrorText
// holds that step's heading and message, so a caller who needs the whole sequence has to look at
// both.
SpslAnswer RecordSpslDelivery(const SpslCase& matter, const SpslDelivery& delivery) {
  const SpslId& document = delivery.Document;
  SpslAnswer delivered =
      Told(Send(SpslKind::Delivery, matter.Name,
                { document.Value, document.Source, delivery.State, delivery.When.toString("yyyy-MM-dd"),
                  delivery.When.toString("HH:mm:ss"), "1", matter.Ident, delivery.Dispatch }),
           matter, "Nepodařilo se zaznamenat datum doručení do spisovky.");
  if (!delivered) return delivered;
  // From here on any text in the answer comes from a later step, so what the service may have sent
  // along with the successful delivery is dropped.
  delivered.ErrorText.clear();
  const auto follows = [&](const SpslAnswer& answer, const QString& heading) {
    if (!Told(answer, matter, heading)) delivered.ErrorText = heading + '\r' + answer.ErrorText;
    return answer.Ok;
  };
  if (delivery.WithLegalForce) {
    const QString type =
        Value("select TYPSOUBORU from DORUCOVANI where ID = :ID", { { "ID", delivery.DeliveryId } }).toString();
    // Nine values in the order that LegalForceBody reads, with blanks at positions 0, 2 and 6. The
    // source in the ninth place makes the blank kind at position 6 irrelevant. The time is written
    // as text here and parsed again there.
    const SpslAnswer inForce = Send(SpslKind::LegalForce, matter.Name,
                                    { {},
                                      delivery.When.toString("dd.MM.yyyy HH:mm:ss"),
                                      {},
                                      FacultyIdOrg(),
                                      type,
                                      document.Value,
                                      {},
                                      matter.Ident,
                                      document.Source });
    // If the legal force was not stored, the document is not returned either.
    if (!follows(inForce, "Nepovedlo se uložit datum právni moci do spisovky.")) return delivered;
  }
  // The result is not needed, as nothing follows; a failure has already been written into the
  // answer.
  follows(Send(SpslKind::ReturnDocument, matter.Name, { document.Value, document.Source }),
          "Nepodařilo se dokument vrátit do drzeni ESS.");
  return delivered;
}

// ---- requests

SpslAnswer RequestDocumentForwarding(const QString& name, const SpslId& document) {
  return Send(SpslKind::Forwarding, name, { document.Value, document.Source });
}

SpslAnswer RequestSpslFile(const QString& name, const SpslId& file) {
  return Send(SpslKind::StoredFile, name, { file.Value, file.Source });
}

SpslAnswer RequestSpslCodeList(const SpslCase& matter, const QString& code, const QString& extra) {
  return Told(Send(SpslKind::CodeList, matter.Name, { code, extra }), matter);
}

SpslAnswer RequestAssignedList(const SpslCase& matter, const AssignedPage& page) {
  // Calls SendSpslRequest directly because Send has no way to set AcceptAlternative.
  return Told(SendSpslRequest({ .Kind = SpslKind::AssignedList,
                                .PersonName = matter.Name,
                                .Params = { QString::number(page.Size), page.Actor, FacultyIdOrg(page.Faculty),
                                            QString::number(page.Number) },
                                .AcceptAlternative = true }),
              matter);
}

// ---- files of applicants

static QString OwnerOfApplication(const SpslCase& matter) {
  // The application's number is preferred, and the web identifier serves only when there is none.
  // PRIHLASKA is asked before AUCHA, and a null owner in the first leads on to the second. Table
  // and column names cannot be bound as parameters, so they are inserted from fixed words, while
  // the identifier is bound.
  const bool byWebId = matter.Ident.isEmpty();
  for (const char* table : { "PRIHLASKA", "AUCHA" }) {
    const QVariant owner =
        Value(QString("select r.SPISOIDOS from %1 a join REFERENT r on r.KOD = a.UREF where a.%2 = :ID")
                  .arg(table, byWebId ? "UWEBID" : "UIDENT"),
              { { "ID", byWebId ? matter.WebId : matter.Ident } });
    if (!owner.isNull()) return owner.toString();
  }
  return {};
}

// A file has the identifier under which it was made, also when its first document came through the filing office.
static SpslId ApplicantFile(const SpslCase& matter) {
  return { ApplicantFileId(matter.Ident, matter.WebId), "TEVORPRIHLASKA" };
}

// Opens the file and, when no owner is sent, also marks the application's row as open. With
// withOwner the referent's identifier is added as a fifth value and the row is left alone.
SpslAnswer OpenApplicantSpis(const SpslCase& matter, bool withOwner) {
  const SpslId file = ApplicantFile(matter);
  QStringList values{ file.Value, file.Source, matter.Ident, WorksOnStudies() ? "U" : "" };
  if (withOwner) values << OwnerOfApplication(matter);
  SpslAnswer answer = Send(SpslKind::OpenFile, matter.Name, values);
  // This status does not settle whether the file can be used, so its state is read and decides. It
  // has to happen before the update below, which relies on the corrected Ok; ErrorText and Status
  // keep what the first answer brought.
  if (!answer && answer.Status == "1000") answer.Ok = IsSpisNotClosed(matter.Name, file);
  if (answer && !withOwner) Change("update PRIHLASKA set USPIS = 'O' where UIDENT = :ID", { { "ID", matter.Ident } });
  return answer;
}

// The owner is looked up by the code of the given referent, not by the one assigned to the
// application as OpenApplicantSpis does it.
SpslAnswer CloseApplicantSpis(const SpslCase& matter, const QString& referent) {
  const SpslId file = ApplicantFile(matter);
  const QString owner = Value("select SPISOIDOS from REFERENT where KOD = :CODE", { { "CODE", referent } }).toString();
  return Send(SpslKind::CloseFile, matter.Name, { file.Value, file.Source, matter.Ident, owner });
}

// ---- records of the filing office

SpslId DocumentOfRequest(Dataset& request, const QString& faculty) {
  // The stored pair is used only when both halves are present. Otherwise an identifier is formed:
  // faculty "11" and request 57 give "ZADOST-11-57". The caller's query must have selected ID,
  // SPSLPODID and SPSLPODZDROJ.
  if (!request["SPSLPODID"].IsNull() && !request["SPSLPODZDROJ"].IsNull())
    return { request["SPSLPODID"].Text(), request["SPSLPODZDROJ"].Text() };
  return { "ZADOST-" + faculty + '-' + request["ID"].Text(), GetZdrojTyp(kSourceDocument) };
}

// Without a RequestId the application's request of type 'P' with the highest ID is moved; a given
// RequestId is taken whatever its type.
bool MoveAppealToSpslNode(const AppealMove& move) {
  const bool newest = move.RequestId.isEmpty();
  QueryRows request =
      Rows(QString("select ID, SPSLPODID, SPSLPODZDROJ, SPSLJID from UZADOSTI where %1 order by ID desc")
               .arg(newest ? "UIDENT = :ID and TYP = 'P'" : "ID = :ID"),
           { { "ID", newest ? move.Application : move.RequestId } });
  // With neither identifier there is no record to move, and false is returned without a message.
  // If only SPSLJID is filled, it passes this test but is not sent: DocumentOfRequest then forms
  // the identifier.
  if (request.Empty() || (request["SPSLPODID"].IsNull() && request["SPSLJID"].IsNull())) return false;
  QueryRows applicant =
      Rows("select UPRIJMENI, UJMENO, UFAK from " + ApplicationTable(move.Application) + " where UIDENT = :ID",
           { { "ID", move.Application } });
  const QString name = applicant["UPRIJMENI"].Text() + ' ' + applicant["UJMENO"].Text();
  // The applicant's own faculty identifies the document, while move.Faculty, if given, decides
  // which organisation receives it.
  const SpslAnswer answer = ChangeSpslDocumentProcessor(
      name, DocumentOfRequest(request, applicant["UFAK"].Text()),
      { .IdOrg = FacultyIdOrg(DefaultIfEmpty(move.Faculty, applicant["UFAK"].Text())), .Processor = move.Target });
  if (answer) return true;
  const QString what = move.Target == "-1" ? "Nepodařilo se vrátit záznam zpět do nezpracované podatelny."
                                           : "Nepodařilo se odvolání přesunout na spisový uzel OSZS VESK.";
  // Collected errors may concern many applicants, so each carries the name and stays on one line.
  // A message shown at once needs no name and puts the service's text on a new line.
  TellOrCollect(move.Errors ? name + ": " + what + ' ' + answer.ErrorText : what + '\r' + answer.ErrorText,
                move.Errors);
  return false;
}

// True also means that there was nothing to settle: no request behind the delivery, a document
// type that does not finish it, or a result that does not qualify. False comes only from a failed
// settlement.
bool SettleRequestSource(Dataset& delivery, const SpslCase& matter, const QString& faculty) {
  static const QStringList notFinal{ "ROZHUP", "ROZHNT", "ROZHMO", "VYZVP1", "VYZVP2" };
  const QString id = delivery["ID_ZADOSTI"].Text();
  if (id.isEmpty() || notFinal.contains(delivery["TYPSOUBORU"].Text(), Qt::CaseInsensitive)) return true;
  QueryRows request =
      Rows("select ID, VYSLEDEKZ, SPSLPODID, SPSLPODZDROJ from UZADOSTI where ID = :ID", { { "ID", id } });
  if (!IsOneOf(request["VYSLEDEKZ"].Text(), "SZ")) return true;
  // ShowError is set here whatever the caller's matter says, so a failed settlement is shown along
  // with the false result.
  return SettleSpslDocument({ .Name = matter.Name, .Ident = matter.Ident, .ShowError = true },
                            DocumentOfRequest(request, faculty))
      .Ok;
}
