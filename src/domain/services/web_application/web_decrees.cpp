/*
 * Makes the query of a decree's address and, once the PDF has come, signs it, stores it in its
 * delivery row and passes it on to SPSL where that is active. DecreeParams runs before the request
 * and CompleteDecree after the answer, both on the same WebPrint. What ties the answer to the
 * database is the ID of the delivery row. CompleteDecree stops at the first step that fails and
 * throws an Error.
 */
#include "domain/services/web_application/web_decrees.h"

#include <QFile>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/signing/pdf_signer.h"
#include "domain/services/records_service/document_registration.h"
#include "shell/records_service_use.h"

static QString Column(const WebPrint& print, const char* name) {
  // The agenda letter is the prefix: with the letter S, IDENT reads SIDENT. A column that the
  // record lacks reads as empty.
  const Field* field = print.Record.FindField(AgendaLetter() + QString(name));
  return field ? field->Text() : QString();
}

QString DecreeParams(const WebPrint& print) {
  QString params = print.Params;
  // A bulk run brings its query ready; only a single decree gets its beginning here.
  if (!print.Bulk) {
    // The leading & makes part 0 empty, so "&funkce=12&x=1" gives "funkce=12" and then "12". The
    // appointment must be the first parameter.
    QString appointment = params.section('&', 1, 1).section('=', 1);
    // A code other than 0 is swapped for the ID of the person's appointment that has not ended,
    // and leaves the query. Otherwise the value goes into zsid as it is and its parameter stays.
    if (appointment.toInt() != 0) {
      params.remove("&funkce=" + appointment);
      appointment = Value(R"(
          select ID from ZAM2STUDIUM
           where SIDENT = :SIDENT and ZAMKOD = :KOD and (TYP = :TYP or :TYP is null)
             and (DDO is null or DDO >= trunc(sysdate))
           order by ID)",
                          { { "SIDENT", print.Record["SIDENT"].Value() },
                            { "KOD", appointment },
                            { "TYP", print.AppointmentType } })
                        .toString();
    }
    params.prepend("?typ=dekret&zsid=" + appointment);
  }
  if (!params.contains("%%%")) return params;
  // REF wins over the current user; kdo_zdroj=referent stays only where the number did come from
  // REF.
  if (!Column(print, "REF").isEmpty()) return params.replace("%%%", Column(print, "REF"));
  return params.replace("%%%", CurrentUserId).replace("kdo_zdroj=referent", "kdo_zdroj=");
}

void CompleteDecree(const WebPrint& print, const QString& fileName, const DecreeRow& row) {
  // The text may join a list shared by many decrees, so it starts on a new line and names the
  // person.
  const auto failure = [&](const QString& text) {
    return Error("\r\n" + print.Record["SIDENT"].Text() + " - " + Column(print, "JMENO") + " " +
                 Column(print, "PRIJMENI") + " - " + text);
  };
  QueryRows delivery = Rows("select TYPSOUBORU, CJ, PID from DORUCOVANI where ID = :ID", { { "ID", row.DeliveryId } });
  if (delivery.Empty()) throw failure("nepovedlo se vygenerovat dekret");

  QString file = fileName;
  // One of the three is enough for signing; without them the PDF is stored as it came.
  if (!print.Signing.KeyFile.isEmpty() || TokenSlot != kNoToken || SigningMode == kSeal) {
    const SignedPdf result = SignPdfFile({ .FileName = fileName,
                                           .SignatureFile = print.Signing.KeyFile,
                                           .Password = print.Signing.Password,
                                           .Token = print.Signing.Token,
                                           .English = Column(print, "VYJAZYK") == "ENG" });
    if (result.Break || !QFile::exists(result.OutFile)) throw failure("nepodařilo se vytvořit podepsaný PDF soubor");
    file = result.OutFile;
  }
  // Set up only now that file has its final value. It also runs when a later step throws.
  const auto tidy = qScopeGuard([&] { QFile::remove(file); });

  const QString type = delivery["TYPSOUBORU"].Text();
  const SavedDelivery saved = SaveDeliveryRecord({ .Prefix = AgendaLetter(),
                                                   .PersonRow = &print.Record,
                                                   .DocType = type,
                                                   .PdfFile = file,
                                                   .RowId = row.DeliveryId,
                                                   .Cj = delivery["CJ"].Text(),
                                                   .Pid = delivery["PID"].Text(),
                                                   .SignDek = row.Signer,
                                                   .ShowErrors = false });
  if (!saved) throw failure("SELHALA AKTUALIZACE DOCY: " + saved.ErrorText);
  if (!IsSpslActive()) return;
  QString error;
  const bool sent = SendDocumentFileToSpsl({ .Ident = Column(print, "IDENT"),
                                             .Surname = Column(print, "PRIJMENI"),
                                             .FirstName = Column(print, "JMENO"),
                                             .DeliveryId = row.DeliveryId,
                                             .DocumentType = type,
                                             .Description = GetCodeName("TPISEMNOSTI", type),
                                             .ReferenceNumber = Column(print, "CJ") },
                                           error);
  // The delivery row is saved by now, and nothing here takes that back.
  if (!sent) throw failure("SELHALO ODESLANI PDF SOUBORU DO SPISOVKY: " + error);
}
