/*
 * Takes documents through the records service from reservation of a number to file upload,
 * dispatch, delivery, settling and cancelling. Letter wraps one delivery row with its identifier
 * in the service, and its methods perform the steps that must follow one another. Other cases deal
 * with failures in mid-course, with the rules on who needs a file, and with numbers and
 * identifiers. The last two bring scans from the filing office into requests and reviews. Results
 * are read both from the database and from what the service has recorded, since the two have to
 * agree.
 */
#include <QFileInfo>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record_creation.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/filing_office_files.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/records_service/soap_exchange.h"
#include "domain/services/records_service/typed_files.h"
#include "failing_statement.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/pdf/pdf_document.h"
#include "records_service_in_use.h"
#include "shown_messages.h"

static const SpslCase kAdam{ .Name = "Vzorný Adam", .Ident = "1" };

namespace {

// Creating a Letter already registers a document with the service, so the study's file must be
// open or absent, and the service must be in use beforehand.
struct Letter {
  explicit Letter(const QByteArray& pdf = "%PDF-1") {
    // Id is derived from Row.Id, so the row has to be created first. REQUIRE ends the test at once
    // if that fails, as nothing after it could work.
    REQUIRE(CreateDeliveryRecord({ .RecordKey = "1", .PersonKey = "1000001", .DocumentType = "PROT" }, Row));
    Id = DeliveryLinkFields(Row.Id, "PISEMNOST-90010-" + Row.Id, kSourceDocument);
    Store(pdf);
  }
  // Storing again overwrites the main content of the same row, which is how the tests produce a
  // new version.
  void Store(const QByteArray& pdf) const { WriteDeliveryDocument(Row.Id.toInt(), DocumentSlot::Main, pdf); }
  // The argument is a copy, so a test may fill in just the source or file name and the rest is
  // completed here. The result is the word sent or the error text, and one comparison covers both.
  QString Upload(DocumentFile file = {}) const {
    file.Ident = "1", file.Surname = "Vzorný", file.FirstName = "Adam", file.Description = "Protokol";
    file.DeliveryId = Row.Id.toInt();
    QString error;
    return SendDocumentFileToSpsl(file, error) ? "sent" : error;
  }
  SpslAnswer Dispatch(int type, const QString& street = "Školní") const {
    // The service takes its parameters by position, so empty places between bars must stay. All
    // marks are replaced in one pass, which leaves a percent sign in the street alone, but a bar
    // in it would shift the places after it. The document's identifier goes in twice, as %2.
    const QString values = "Adam|Vzorný|||Zkušebov|%1|11||90010|203|box1|||1|9001|%2||TYP|1|%3|S1|%4|%2|%5";
    return SendSpslRequest(
        { .Kind = SpslKind::UpdateDispatch,
          .Params = values.arg(street, Id.Value, QString::number(type), Row.Id, Id.Source).split('|') });
  }
  SpslAnswer Deliver() const {
    // The dispatch carries the same identifier as its document, matching what Dispatch sends.
    return RecordSpslDelivery(
        kAdam, { .Document = Id, .Dispatch = Id.Value, .When = Clock(), .WithLegalForce = true, .DeliveryId = Row.Id });
  }
  DeliveryRecord Row;
  SpslId Id;
};

}  // namespace

TEST_CASE("records service: a student's document from its number to its delivery") {
  // Markup characters, quotes, a CDATA end mark and accented letters must survive the way to the
  // service and back.
  const QString odd = "Ž<&]]>\"'ů";
  TestHouse house("update PRIHLASKA set USIDENT = 1 where UIDENT in (1, 3)");
  // The name goes in as a parameter because its apostrophe would end an SQL literal.
  Change("update OSOBA set OPRIJMENI = :NAME where OIDENT = 1000001", { { "NAME", odd } });
  LoadCodeListMetadata("TSTUDENT");
  RecordsServiceInUse service(house);

  // The setup ties applications 1 and 3 to study 1, so the request for its file must name both.
  REQUIRE(OverZalozSpisStudenta("1").Ok);
  CHECK(service.LastRequest().contains("<uchazecIdent>1</uchazecIdent>\r\n<uchazecIdent>3</uchazecIdent>"));
  // The bar in ts7|1 belongs to SSPISJID itself: three columns are read, although the row looks
  // like four.
  CHECK(house.Rows("select SIDENT, SSPIS, SSPISJID from STUDIUM where SSPIS is not null") ==
        QStringList{ "1|VQUZ/S/1|ts7|1" });
  CHECK(house.Rows("select UIDENT from PRIHLASKA where USPIS = 'P' order by 1") == QStringList{ "1", "3" });

  service.Server.Fail(PartnerFault::TimeOut, 1);  // the second post finds the document made
  const Letter letter;
  RecordsServiceStandIn::Record known = service.Document(letter.Id.Value);
  // The name has to arrive unchanged, with all its special characters.
  CHECK(known["Prijmeni"] == odd);
  CHECK(known["Spis"] == "TS1");
  // The number and PID kept in the delivery row must be those that the service gave.
  CHECK(house.Rows("select CJ, PID from DORUCOVANI where ID = " + letter.Row.Id) ==
        QStringList{ known["CisloJednaci"] + "|vquzes00000001" });
  CHECK(IsRecordsServiceCj(letter.Row.ReferenceNumber));

  service.AddDataBox({ { "dbID", "box1" } });
  // Delivery needs a dispatch and dispatch needs a file. Both refusals are checked before the
  // upload makes the rest possible.
  CHECK(letter.Deliver().ErrorText == "Dokument nebyl vypraven.");
  CHECK(letter.Dispatch(1).ErrorText == "Dokument nemá soubor.");
  CHECK(letter.Upload() == "sent");
  CHECK(house.Value("select GUIDCUL from DORUCOVANI where IDCUL is not null").startsWith("soubor-"));
  CHECK(letter.Dispatch(2, odd).Ok);
  CHECK(service.Dispatch(letter.Id.Value)["Ulice"] == odd);
  // The first dispatch is withdrawn, and the document can then be dispatched once more in another
  // way.
  CHECK(CancelSpslDispatch(kAdam, letter.Id, { .Dispatch = letter.Id }).Ok);
  CHECK(letter.Dispatch(1).Ok);
  CHECK(service.Dispatch(letter.Id.Value)["Stav"] == "vypraveno");

  service.Refuse("DokumentVraceni");  // the delivery stands all the same
  const SpslAnswer delivered = letter.Deliver();
  CHECK(delivered.Ok);
  // The answer is a success and still carries a text, so a caller must not take a filled ErrorText
  // for failure.
  CHECK(delivered.ErrorText.startsWith("Nepodařilo se dokument vrátit do drzeni ESS."));
  CHECK(service.Document(letter.Id.Value)["DatumPM"] == "2026-12-21 10:00:00.000");

  ShownMessages said;
  CHECK(SettleSpslDocument(kAdam, letter.Id).Ok);
  // Settling a second time fails, and ShowError turns that failure into a message.
  CHECK_FALSE(SettleSpslDocument({ .ShowError = true }, letter.Id).Ok);
  CHECK(said.Take().starts_with("Nepodařilo se zdroj TEVORSTUDENT ve SPSL označit za vyřízený."));
  CHECK(RequestDocumentForwarding("PODATELNA", letter.Id).Ok);
  // Values are joined by a tilde. The unknown name Nic gives an empty first part, and the second
  // is found in spite of its prefix and lower case.
  CHECK(ReadSpslDocumentProfile(kAdam, letter.Id, { .Names = { "Nic", "ns1:stavdokumentu" } }) == "~vyřízen");
  // The settled document cannot be cancelled, a fresh one can, and an unknown one gives status
  // 1003.
  CHECK_FALSE(CancelSpslDocument(kAdam, letter.Id).Ok);
  CHECK(CancelSpslDocument(kAdam, Letter().Id).Ok);
  CHECK(CancelSpslDocument(kAdam, { "PISEMNOST-90010-999", "TEVORSTUDENT" }).Status == "1003");

  REQUIRE(CloseStudentFile("1").Ok);
  // The count is taken before the attempt, so that a row left behind by the refusal would show.
  const QString rows = house.Value("select count(*) from DORUCOVANI");
  DeliveryRecord refused;
  CHECK_FALSE(CreateDeliveryRecord({ .RecordKey = "1", .PersonKey = "1000001", .DocumentType = "PROT" }, refused));
  CHECK(refused.ErrorText == "Spis není otevřen.");
  CHECK(house.Value("select count(*) from DORUCOVANI") == rows);
  // The file has to be open again, or the next Letter could not be created.
  CHECK(ReopenStudentFile("1").Ok);

  const Letter marked;  // is dispatched by the process outside
  // The row is marked directly in the database, and the next call takes up rows so marked. P is
  // reported until the delivery and nothing after it.
  house.Run("update DORUCOVANI set SPSLVYPRAVENI = 'PD', SPSLPV = 'PD' where ID = " + marked.Row.Id);
  service.TakeMarkedRows();
  CHECK(GetDispatchIdents(marked.Row.Id, "PROT") == "P");
  service.DeliverDispatches();
  CHECK(GetDispatchIdents(marked.Row.Id, "PROT") == "");
  CHECK(house.Value("select SPSLVYPRAVENIIDENT from DORUCOVANI where DATUMDORUCENI is not null and ID = " +
                    marked.Row.Id) == marked.Id.Value);
}

TEST_CASE("records service: the first document of a study founds its file, and no other study's") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  RecordsServiceInUse service(house);
  // No file is founded explicitly here; registering the document has to do it.
  const Letter letter;
  CHECK(service.Document(letter.Id.Value)["Spis"] == "TS1");
  // The condition covers all studies, so a number written to a second one would add a row.
  CHECK(house.Rows("select SIDENT, SSPIS from STUDIUM where SSPIS is not null") == QStringList{ "1|VQUZ/S/1" });
}

TEST_CASE("records service: an interrupted reservation leaves nothing that the next one would take for made") {
  TestHouse house("update STUDIUM set SSPIS = 'S/1' where SIDENT = 1");
  LoadCodeListMetadata("TSTUDENT");
  RecordsServiceInUse service(house);
  // OnlyOne is what makes a remnant dangerous: a row left by a failed attempt would be taken for
  // the finished document, and no new one would be made.
  const DeliveryRequest request{ .RecordKey = "1", .PersonKey = "1000001", .DocumentType = "ROZS", .OnlyOne = true };
  const auto count = [&] { return house.Value("select count(*) from DORUCOVANI where TYPSOUBORU = 'ROZS'").toInt(); };
  // A document already there would satisfy OnlyOne and end the loop in its first round without
  // testing anything.
  house.Run("delete from DORUCOVANI where SIDENT = 1 and TYPSOUBORU = 'ROZS'");
  const int others = count();
  DeliveryRecord record;
  // Each round breaks a later statement: the first in round 1, the second in round 2, and so on.
  // Once the number exceeds the statements that the call runs, nothing fails and the loop ends.
  for (int statement = 1;; ++statement) {
    const FailingStatement broken(statement);
    try {
      // A false return and an exception both count as a failed attempt and must leave the same
      // state.
      if (CreateDeliveryRecord(request, record)) break;
    } catch (const Error&) {
    }
    CAPTURE(statement);
    // Stops the test if the call never succeeds, as the loop has no other limit.
    REQUIRE(statement < 200);
    // After a failure the count must be back where it began, whichever statement broke.
    REQUIRE(count() == others);
  }
  // The attempt that succeeds adds exactly one row.
  CHECK(count() == others + 1);
}

TEST_CASE("records service: a PDF that is there becomes a new version, and a document never stays without one") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  RecordsServiceInUse service(house);
  const Letter letter("first");
  const QString file = letter.Id.Value + "FILE";
  // Gives the stored content, a space and the owning document, so a file attached to nothing ends
  // with the space.
  const auto state = [&](const QString& id) {
    return QString(Base64ToStream(service.StoredFile(id)["Obsah"])) + ' ' + service.StoredFile(id)["Dokument"];
  };
  CHECK(letter.Upload() == "sent");
  // The content changes in the database while the service still holds the first version.
  letter.Store("second");
  service.Refuse("SouborNovaVerze");
  CHECK(letter.Upload() == "1 - Vzorný Adam se nepodařilo založit novou verzi souboru do SPSL Požadavek byl odmítnut.");
  // A refused version must not harm the earlier one: content and link to the document stay, and so
  // does the file's identifier in the row.
  CHECK(state(file) == "first " + letter.Id.Value);
  CHECK(house.Value("select count(IDCUL) from DORUCOVANI") == "1");
  // The mark A says that the row still has to be sent, and a successful upload clears it.
  CHECK(house.Value("select SPSLSEND from DORUCOVANI where ID = " + letter.Row.Id) == "A");
  service.Refuse("SouborNovaVerze", "");
  CHECK(letter.Upload() == "sent");
  CHECK(state(file) == "second " + letter.Id.Value);
  CHECK(house.Value("select SPSLSEND from DORUCOVANI where ID = " + letter.Row.Id).isEmpty());
  {
    const size_t before = service.Server.Requests().size();
    // Statements fail once a request has arrived, as if the database were lost after the service
    // had taken the file. The tap ends with the block, so the checks below can read the database
    // again.
    const StatementTap lineIsLost([&](const QString&) {
      if (service.Server.Requests().size() > before) throw DbError("ORA-03113: end-of-file on communication channel");
    });
    CHECK(letter.Upload() != "sent");
  }
  // The mark outlives the lost connection, so the upload counts as unfinished and can be repeated.
  CHECK(house.Value("select SPSLSEND from DORUCOVANI where ID = " + letter.Row.Id) == "A");
  CHECK(letter.Upload() == "sent");

  const QString receipt = "DORUCENKA-90010-" + letter.Row.Id;
  SaveFile(WorkDir + "receipt.pdf", "signed");
  // The receipt has an identifier of its own and joins the same document as a second file. Sending
  // it twice must not list it twice.
  for (int twice = 0; twice < 2; ++twice)
    CHECK(letter.Upload({ .SourceId = receipt, .FileName = WorkDir + "receipt.pdf" }) == "sent");
  CHECK(service.Document(letter.Id.Value)["Soubory"] == file + ' ' + receipt + "FILE");

  service.Receive("P1", { { "dmFileDescr", "sken.pdf" } }, "scan");
  // The row now points to a received document that brought its own file. The upload has to become
  // a new version of that file, P1F, although the file names differ.
  house.Run(
      "update DORUCOVANI set SPSLPODID = 'P1', SPSLPODZDROJ = 'TmapEss', IMPORTFILENAME = 'jiný.pdf' where ID = " +
      letter.Row.Id);
  CHECK(letter.Upload() == "sent");
  CHECK(state("P1F") == "second P1");

  const Letter other("third");
  service.Refuse("90000002");  // the user may upload nothing, the machine may; attaching is not tried twice
  CHECK(other.Upload().contains("se nepodařilo připojit soubor k dokumentu"));
  // The file was stored but belongs to no document, hence nothing after the space.
  CHECK(state(other.Id.Value + "FILE") == "third ");
  // Without content there is nothing to send, and the error speaks of the database, not of the
  // service.
  other.Store({});
  CHECK(other.Upload().endsWith("se nepodařilo načíst soubor z databáze."));
}

TEST_CASE("records service: who keeps a file") {
  // Course H50 has the length 50 in 2026 but 10 in 2025, so the same course gives different
  // answers by year. The delivery row gives study 2 a number of the rectorate, which is enough to
  // require a file.
  TestHouse house(R"(
    delete from UCHADUPLICITY;
    insert into UCHADUPLICITY (FAKULTA, DRUH, SPIS_DS_MICROC) values ('90010', 'C', 40);
    insert into CZV (KOD, FAKULTA, SKR, DELKACIS) values ('H40', '90010', '2026', 40);
    insert into CZV (KOD, FAKULTA, SKR, DELKACIS) values ('H50', '90010', '2026', 50);
    insert into CZV (KOD, FAKULTA, SKR, DELKACIS) values ('H50', '90010', '2025', 10);
    update PARAMS set PASPSLCZVSTUD = 'A' where PATAG = '90010';
    insert into DORUCOVANI (ID, SIDENT, CJ, KDY) values (51, 2, 'VQUZ/1/2026-1', date '2026-01-01'))");
  RecordsServiceInUse service(house);
  // The pattern covers study 4, which therefore needs a file even for the year 2000.
  SettingsForTests().AlwaysSpisStudyIdents = { "*4*" };
  // Change is the SET part of an update, applied to the study before the question is asked.
  // Several rows are pairs around a limit: with SDRUH B the year 2019 requires a file and 2018
  // does not, unless the state is P.
  const struct {
    QString Study, Change;
    // Required is the exact value returned, and it is not a plain yes or no: state Z in 2026 gives
    // 2.
    int Year, Required;
  } cases[] = {
    { "1", "SDRUH = 'B'", 2019, 1 },
    { "1", "SDRUH = 'B'", 2018, 0 },
    { "1", "SSTAV = 'P'", 2018, 1 },
    { "1", "SSTAV = 'Z'", 2026, 2 },
    { "2", "SSTAV = 'Z'", 2010, 1 },  // has a number of the rectorate
    { "4", "SDRUH = 'O', SSTAV = 'A'", 2000, 1 },
    { "1", "SFINANCE = '11'", 2026, 0 },
    { "1", "SFINANCE = '11', SSPIS = 'x'", 2026, 1 },
    { "1", "SDRUH = 'P', SCZV = 'H50'", 2018, 1 },
    { "1", "SDRUH = 'P', SCZV = 'H50', SROKP = '2025'", 2026, 0 },
    { "1", "SDRUH = 'P', SCZV = 'H40'", 2026, 0 },
    { "3", "SDRUH = 'O'", 2026, 0 },
    { "1", "SDRUH = 'C', SCZV = 'H40'", 2000, 1 },
    { "1", "SDRUH = 'C'", 2026, 0 },
  };
  for (const auto& [study, change, year, required] : cases) {
    INFO(change.toStdString());
    house.Run("update STUDIUM set SDRUH = 'B', SSTAV = 'S', SFINANCE = '1', SSPIS = null, SCZV = null");
    house.Run("update STUDIUM set " + change + " where SIDENT = " + study);
    // SDRUH is read back from the database, because most changes do not name it or name it along
    // with other columns.
    CHECK(IsSpisRequired({ house.Value("select SDRUH from STUDIUM where SIDENT = " + study), year, study }) ==
          required);
  }
}

TEST_CASE("records service: identifiers and numbers of delivery rows") {
  // The list of forbidden dispatch types has a lower-case entry and a space after the comma. P and
  // KD must be recognised all the same, while K, being just a part of KD, must not.
  TestHouse house(R"(
    update TPISEMNOSTI set ZAKAZVYPR = 'p, KD' where KOD = 'PROT';
    insert into DORUCOVANI (ID, TYPSOUBORU, POZNAMKA, SPSLPODID) values (51, 'VYZVYZ', ' 8 ', 'P1');
    insert into DORUCOVANI (ID, TYPSOUBORU, POZNAMKA, SPSLPODID, SPSLPODZDROJ, CJ, DATUMODESLANI)
    values (52, 'PROT', '9', 'P2', 'TmapEss', 'UZ/2026', date '2026-01-01'))");
  QueryRows sent = Rows("select * from DORUCOVANI where ID = 52");
  // Before the service is in use nothing counts as sent without it, no type is forbidden and even
  // x passes as a number of the service. The same questions get stricter answers below.
  CHECK_FALSE(IsDispatchedWithoutSpsl(sent));
  CHECK_FALSE(IsDispatchTypeForbidden("PROT", "P"));
  CHECK(IsRecordsServiceCj("x"));
  RecordsServiceInUse service(house);
  CHECK(IsDispatchedWithoutSpsl(sent, { .Ident = "1" }));
  CHECK((IsDispatchTypeForbidden("prot", "P") && IsDispatchTypeForbidden("PROT", "KD") &&
         !IsDispatchTypeForbidden("PROT", "K")));
  CHECK_FALSE(IsRecordsServiceCj("VQUZ/1/2026-1/2"));
  // Three results joined: STUD2, then VYZVA8 from the trimmed note of row 51, then 52, since a row
  // of type PROT keeps its own number and ignores its note.
  CHECK(GetDocSourceTable("PISEMNOST", {}, "51") + GetDeliverySourceId("51") + GetDeliverySourceId("52") ==
        "STUD2VYZVA852");
  // Row 51 names a received document but no source, so the source follows from the kind 10.
  CHECK(DeliveryLinkFields("51", "A-B-51", 10).Source == "TEVOROSTATNI");
  // With no row number given, it is taken from the end of A-B-52, and row 52 leads to P2.
  CHECK(DeliveryLinkFields({}, "A-B-52", 0).Value == "P2");
  CHECK(SourceKindFromName("tevorstudent") == 0);
}

TEST_CASE("records service: the numbers of an application are stored once, and only its own") {
  // Application 2 gets the web number 1, the same as the plain number of application 1. Code that
  // mixes up the two kinds would write to the wrong one.
  TestHouse house(
      "update PRIHLASKA set UWEBID = 1, USPIS = 'K' where UIDENT = 2; delete from KVIRREAL where KVIR_ID = 28007");
  RecordsServiceInUse service(house);
  RunningProgram = 'U';
  const auto stored = [&] {
    return house.Rows("select ZDROJ, UIDENT, CJ, SPSLCJ, PID, VERZE from FISPODAT order by SPSLID").join(' ');
  };
  const auto applications = [&] {
    return house.Rows("select UCJ, USPIS from PRIHLASKA where UIDENT < 3 order by UIDENT").join(' ');
  };
  SaveFispodatSpsl({ .Application = "1", .Source = "N", .Cj = "a'1", .Pid = "1", .Faculty = "90010" });
  // The second save meets the existing row: the first number a'1 and the PID stay, the new number
  // goes to SPSLCJ and the version rises to 2.
  SaveFispodatSpsl({ .Application = "1", .Source = "N", .Cj = "a2", .Faculty = "90010" });
  CHECK(stored() == "N|1|a'1|a2|1|2");
  CHECK(applications() == "UZ/P1/2026|O UZ/P2/2026|K");
  FeatureFlags.prepend("28007-0=A");
  // With source W the 1 is a web number, so the reference number lands on application 2 while
  // application 1 keeps its own.
  CHECK(SaveFispodatCjPid({ .Application = "1", .Source = "W", .Cj = "w1", .Pid = "5", .Year = "2027" }));
  CHECK(stored() == "N|1|a'1|a2|1|2 W|1|w1|w1|5|2");
  CHECK(applications() == "UZ/P1/2026|O w1|K");
  // Nothing is stored for web number 7, so the row under the application's own number is used.
  CHECK(ReadFispodat("CJ", { .Application = "1", .WebId = "7" }) == "a'1");
  // The W row was saved for 2027, so asking for 2026 finds nothing and gives -1.
  CHECK(ReadFispodatCj("2026", "1", "W").Pid == "-1");
  // A number of 99 characters cannot be stored, and the call reports that by returning false.
  CHECK_FALSE(SaveFispodatCjPid({ .Application = "3", .Source = "W", .Cj = QString(99, 'x') }));
  CHECK_FALSE(CancelSpslDocument({ .Ident = "3" }, { "D", "Z" }).Ok);
  // The refused cancellation must have been stopped before anything was sent.
  CHECK(service.Server.Requests().empty());
}

TEST_CASE("filing office: a file is saved under a name that can do no harm") {
  TestHouse house;
  RecordsServiceInUse service(house);
  // Description, type and resulting name. A description that climbs out of the folder, has a
  // forbidden character or is missing is replaced by the file's identifier, with an ending taken
  // from the type: text/plain gives P1F.TXT, and no type gives plain P1F.
  const std::array<QString, 3> cases[] = {
    { "žádost.pdf", "application/pdf", "žádost.pdf" },      { "", "application/pdf", "P1F.pdf" },
    { "../../.bashrc", "text/plain", "P1F.TXT" },           { "..", "", "P1F" },
    { "a:b.xls", "application/vnd.ms-excel", "P1Fvnd.ms" },
  };
  for (const auto& [description, type, name] : cases) {
    service.Receive("P1", { { "dmFileDescr", description }, { "dmMimeType", type } }, "obsah");
    // Spaces around the parts and the empty entry after the tilde are tolerated, and the first
    // entry is still TmapEss with P1F.
    const FetchedFile file = ExtractFilingOfficeFile(FilingOfficeFilesOf(" TmapEss - P1F ~", "")[0].Id);
    CHECK(QFileInfo(file.Path).fileName() == name);
    CHECK(LoadFile(file.Path) == "obsah");
  }
  // A file that does not exist gives an error text naming source and identifier.
  CHECK(ExtractFilingOfficeFile({ "P2F", "TmapEss" }).ErrorText == "Záznam TmapEss/P2F nebyl nalezen.");
}

TEST_CASE("filing office: scans reach their request or review whole, or not at all") {
  // Attachments 901 and 902 belong to requests 71 and 72 and have no content yet. Review 901
  // belongs to application 1.
  TestHouse house(R"(
    insert into UPPRILOHA (UPPID, UPPARENT, UPZADOST) values (901, 901, 71);
    insert into UPPRILOHA (UPPID, UPPARENT, UPZADOST) values (902, 902, 72);
    insert into SPREZKUMY (ID, IDENT) values (901, 1))");
  LoadCodeListMetadata("TUCHAZEC");
  RecordsServiceInUse service(house);
  RunningProgram = 'U';
  for (const QString id : { "A", "B" }) service.Receive(id, { { "dmFileDescr", id + ".PDF" } }, SamplePdf({ id }));
  service.Receive("X", { { "dmFileDescr", "x.exe" } }, "MZ");
  const auto files = [](const QString& ids) {
    // Builds the list from short names: A~X becomes TmapEss-AF~TmapEss-XF, with the short names
    // kept as descriptions.
    return FilingOfficeFilesOf("TmapEss-" + ids.split('~').join("F~TmapEss-") + 'F', ids);
  };
  const auto attachScan = [&](const QString& id) {
    return AttachFilingOfficeFiles(
        { .Files = files(id), .Application = "1", .RequestId = "-71", .ScanAttached = true });
  };
  // The type is checked by the ending, so x.exe is refused and request 71 is still free for the
  // next scan.
  CHECK(attachScan("X").Errors ==
        "Nepodařilo se připojit scan X.\rNepovolený typ souboru, nahrávání bude přerušeno.\r");
  CHECK(attachScan("A").Ok);
  // The request already has its scan from A, so B is refused and the row stays as it was.
  CHECK_FALSE(attachScan("B").Ok);
  CHECK(house.Rows("select UPPID, UPPTYPS from UPPRILOHA where UPPID > 900 and UPPSOUBOR is not null") ==
        QStringList{ "901|pdf" });

  // Ne is the prepared answer when X fails. A stays attached and B, which comes after X, is not.
  ShownMessages said({ "Ne" });
  const QString type = house.Value("select min(KOD) from TYPYPRILOH where KOD <> 'OBZ'");
  const AttachedFiles some = AttachFilingOfficeFiles(
      { .Files = files("A~X~B"), .Cj = "č'j", .Application = "1", .Year = "2027", .Type = type, .RequestId = "72" });
  CHECK_FALSE(some.Ok);
  CHECK(said.Take().find("Nepodařilo se zpracovat přílohu X z podatelny") != std::string::npos);
  // One new identifier and one row under this number show that A alone was attached. The
  // apostrophe is doubled for SQL and must have been stored as a single one.
  CHECK(house.Rows("select UPPID, UPSPSLNAZEVS, UPZADOST from UPPRILOHA where UPSPSLCJ = 'č''j'") ==
        QStringList{ some.NewIds.join(',') + "|A|72" });

  QString errors;
  // One file that cannot be read or has the wrong type fails the whole merge, even though A itself
  // is good.
  CHECK_FALSE(MergeFilingOfficeScans(files("A~Q"), "901", errors));
  CHECK(errors.startsWith("Nepodařilo se načíst přílohu Q."));
  CHECK_FALSE(MergeFilingOfficeScans(files("A~X"), "901", errors));
  // Neither failed merge may leave a document behind, not even one made of A alone.
  CHECK(house.Value("select count(*) from DOCY where DOCTYP = 'PREZKUM'") == "0");
  REQUIRE(MergeFilingOfficeScans(files("A~B"), "901", errors));
  // PdfKit loads from a path, so the stored content is written to the work folder first.
  SaveFile(WorkDir + "merged.pdf",
           ReadStoredDocument(house.Value("select ZADOSTPDF from SPREZKUMY where ID = 901").toInt()));
  PdfKit merged;
  merged.LoadFromFile(WorkDir + "merged.pdf");
  // One page from A and one from B.
  CHECK(merged.GetPageCount() == 2);

  SendAttachmentProcessedMail(
      { .Ids = some.NewIds, .Application = "1", .Date = "21.12.2026", .Cj = "č'j", .Faculty = "90010" });
  // Covers all since the last Take: neither the merges nor the mail may show a message, as errors
  // of a merge are returned in the argument.
  CHECK(said.Take() == "");
}
