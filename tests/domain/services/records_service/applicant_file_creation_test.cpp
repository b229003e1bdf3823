/*
 * Follows an applicant's file through the records service: founding, filling, closing, reopening
 * and the handling of appeals. The first case goes the whole way against the common service, the
 * second updates a file whose number was stored beforehand, and the third uses a faculty's own
 * service. Each builds the database first, then the service on top of it, and sets the running
 * program before calling the code under test. Later steps rely on rows and documents left by
 * earlier ones, so their order matters.
 */
#include "domain/services/records_service/applicant_file_creation.h"

#include "../faculty_records/faculty_service.h"
#include "common/sql/statements.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_registration.h"
#include "shown_messages.h"

// Source and Ident together name the file and its first document: W and 501 give SPW501 and W501.
static const NewApplicantFile kFromWeb{ .Source = "W", .Ident = "501", .Application = "1", .Person = "1000001" };

TEST_CASE("applicant's file: made with its application, filled, closed and opened again") {
  TestHouse house(kWebApplication);
  LoadCodeListMetadata("TUCHAZEC");
  RecordsServiceInUse service(house);
  RunningProgram = 'U';
  ShownMessages said;
  const DocumentRegistration letter{ .DocumentType = "POZV",
                                     .Name = "Pozvánka",
                                     .Ident = "1",
                                     .WebId = "501",
                                     .DeliveryId = 70,
                                     .Settle = true,
                                     .ReturnAfter = true };
  // A letter needs the applicant's file to exist, so registering it first is refused.
  CHECK(RegisterDocumentInSpsl(letter).ErrorText.startsWith("Není založen spis uchazeče"));
  service.Refuse("SpisZalozeniRequest");
  CHECK(CreateApplicantSpis(kFromWeb).ReferenceNumber == "-1");
  CHECK(said.Take() == "Chyba při ukládání spisu: 2000 - Požadavek byl odmítnut.");
  // The two counts are joined as text: 0 numbers stored and 1 line in the log.
  CHECK(house.Value("select count(*) from FISPODAT") + house.Value("select count(*) from WLOG") == "01");
  // An empty reason lifts the refusal.
  service.Refuse("SpisZalozeniRequest", "");

  for (int twice = 0; twice < 2; ++twice) {  // the second time the service refuses, but names the file
    const ApplicantFile made = CreateApplicantSpis(kFromWeb);
    // One row with the same number and version after both rounds shows that repeating the call
    // adds nothing.
    CHECK(house.Rows("select ZDROJ, UIDENT, CJ, PID, VERZE from FISPODAT") ==
          QStringList{ "W|501|" + made.ReferenceNumber + "|1|2" });
  }
  CHECK(service.File("SPW501")["Nazev"] == "U90001001/1 - Vzorný  Adam");
  CHECK(service.Document("W501")["TypDokumentu"] == "TEVOR-PRIHLASKA");

  const RegisteredDocument registered = RegisterDocumentInSpsl(letter);
  // The document is known by its kind, the faculty and the delivery number 70 given in the letter.
  const RecordsServiceStandIn::Record known = service.Document("PISEMNOST-90010-70");
  CHECK(QStringList{ registered.ReferenceNumber, registered.Pid, registered.Created, "SPW501", "nevyřízen" } ==
        QStringList{ known["CisloJednaci"], known["BarCode"], "21.12.2026 10:00:00", known["Spis"],
                     known["StavDokumentu"] });

  const SpslCase applicant{ .Ident = "1", .WebId = "501" };
  // All applications are marked closed, so that the check after reopening would show if more than
  // application 1 had been touched.
  house.Run("update PRIHLASKA set USPIS = 'K'");
  CHECK(CloseApplicantSpis(applicant, "REFP").Ok);
  CHECK_FALSE(IsSpisNotClosed({}, { "SPW501", "TEVORPRIHLASKA" }));
  // Opening a file that is already open succeeds as well.
  for (int twice = 0; twice < 2; ++twice) CHECK(OpenApplicantSpis(applicant).Ok);
  CHECK(house.Rows("select UIDENT from PRIHLASKA where USPIS = 'O'") == QStringList{ "1" });

  service.Receive("P1", {}, "sken");  // an application on paper, and then an appeal
  CHECK(CreateApplicantSpis({ .Ident = "3", .Application = "3", .FirstDocument = { "P1", "4" } }).Pid == "3");
  // A file not coming from the web takes N and the application's number, here SPN3, and the
  // received document is put into it.
  CHECK(service.Document("P1")["Spis"] == "SPN3");
  CHECK(QuerySpslDocumentProfile({}, { "N3", "TEVORPRIHLASKA" }, "2027").Order == "3");
  service.Receive("P2", {}, "odvolání");
  CHECK(RegisterDocumentInSpsl({ .Ident = "3", .Given = { "P2", "TmapEss", "", "4", "2026" } }).Pid ==
        "vquzes00000004");
  CHECK(service.Document("P2")["Spis"] == "SPN3");
  // This row links the application to the appeal P2. Without it MoveAppealToSpslNode would have no
  // document to move, as it is given nothing but the application.
  house.Run("insert into UZADOSTI (ID, UIDENT, TYP, SPSLPODID, SPSLPODZDROJ) values (900, 3, 'P', 'P2', 'TmapEss')");
  CHECK(MoveAppealToSpslNode({ .Application = "3", .Target = "55" }));
  CHECK(service.Document("P2")["VlastniKdo"] == "55");
  QueryRows decision = Rows("select 900 ID_ZADOSTI, 'ROZHOD' TYPSOUBORU from DUAL");
  // Settling reports success for both results, but N leaves the appeal open and Z settles it.
  for (const auto& [result, state] : { std::pair{ "N", "nevyřízen" }, { "Z", "vyřízen" } }) {
    house.Run(QString("update UZADOSTI set VYSLEDEKZ = '%1' where ID = 900").arg(result));
    CHECK(SettleRequestSource(decision, { .Ident = "3" }, "90010"));
    CHECK(service.Document("P2")["StavDokumentu"] == state);
  }
  // An appeal that the faculty has registered by itself, and one from before the service was used.
  CHECK(RegisterDocumentInSpsl({ .Name = "Odvolání", .SourcePrefix = "ZADOST", .Ident = "3", .DeliveryId = 901 })
            .ErrorText == "");
  // The row names no received document, so the appeal is found as ZADOST, faculty and row number.
  // It is this newer row that gets moved, not 900.
  house.Run("insert into UZADOSTI (ID, UIDENT, TYP, SPSLJID) values (901, 3, 'P', 'vquzes')");
  CHECK(MoveAppealToSpslNode({ .Application = "3", .Target = "56" }));
  CHECK(service.Document("ZADOST-90010-901")["VlastniKdo"] == "56");
  // This appeal has a number but no trace of the service, so the move returns false and shows no
  // message.
  house.Run("insert into UZADOSTI (ID, UIDENT, TYP, CJZ) values (902, 3, 'P', 'UZ/3')");
  CHECK_FALSE(MoveAppealToSpslNode({ .Application = "3", .Target = "57" }));
  CHECK(said.Take() == "");
}

TEST_CASE("applicant's file: one that the web module has made is updated, and keeps its own number") {
  TestHouse house(kWebApplication + R"(
    insert into WUCHAMAIL (ID, NIA) values (900, 'x');
    insert into PRIHL2WUCHAMAIL (IDU, IDPRIHL) values (900, 501);
    insert into FISPODAT (UIDENT, ZDROJ, CJ) values (1, 'W', 'VQUZ/666/2026-1'))");
  LoadCodeListMetadata("TUCHAZEC");
  RecordsServiceInUse service(house);
  RunningProgram = 'U';
  // The setup has stored a number for the application but no PID, and this call obtains one.
  const ApplicantFile made = CreateApplicantSpis(kFromWeb);
  const ApplicantFile updated = CreateApplicantSpis(kFromWeb);
  // The second call has to send a change of the file, not found another one. Number and PID stay
  // as the first call returned them.
  CHECK(service.LastRequest().contains("<v:SpisUprava"));
  CHECK(updated.ReferenceNumber + updated.Pid == made.ReferenceNumber + "1");
  ShownMessages said;
  // An application without data gives the PID -1 and a message, not an exception.
  CHECK(CreateApplicantSpis({ .Ident = "999" }).Pid == "-1");
  CHECK(said.Take() == "Nenalezena data potřebná pro vytvoření čísla jednacího k přihlášce ID 999");
}

TEST_CASE("applicant's file: at a faculty's own service the document comes first") {
  TestHouse house(kWebApplication);
  FacultyService service;
  RunningProgram = 'U';
  ShownMessages said;
  // Here the reference number is the study's own, PR00001, while the PID has a longer form built
  // around it.
  const ApplicantFile made = CreateApplicantSpis(kFromWeb);
  CHECK(made.Pid + ' ' + made.ReferenceNumber == "UZ26XPR00001 PR00001");
  // Body(1) is the request before the last, so the document went out ahead of the file. The two
  // name the same identifiers in a different order; 31 is the SPISID that the setup gives REFP.
  CHECK(service.Body(1).startsWith(
      "<ess:vlozDokument><Dokument>(31=P.OSB_ID)(101=P.SSUIDNO)<v:DatumCasVytvoreni>2026-02-03T04:05:06.000<"));
  // The surname's <&> stays readable because the description is sent as CDATA.
  CHECK(service.Body().startsWith(
      "<ess:vlozSpis><Spis>(101=P.SSUIDNO)(31=P.OSB_ID)<v:Popis><![CDATA[2026 Vzorný <&> Adam B BINF PR00001/U]]>"
      "</v:Popis><v:SpisovaZnacka>VQPRF-6400-1/26/U</v:SpisovaZnacka>"));
  service.Refuse("vlozSpis");
  CHECK(CreateApplicantSpis(kFromWeb).Pid == "-1");
  CHECK(said.Take() == "Chyba při ukládání spisu: 20009: Požadavek byl odmítnut.");
  house.Run("update WUCHA set UDRUH = 'R'");  // gets a number, but no file
  // The numbers go from PR00001 to PR00003, because the refused attempt in between used one up.
  CHECK(CreateApplicantSpis(kFromWeb).ReferenceNumber == "PR00003");
  // An empty answer is reported as an error in reading the identifier and gives the PID -1, like a
  // refusal.
  service.Server.Fail(PartnerFault::Empty);
  CHECK(CreateApplicantSpis(kFromWeb).Pid == "-1");
  CHECK(said.Take() == "Error při čtení ID z XML: Prázdný soubor");
}
