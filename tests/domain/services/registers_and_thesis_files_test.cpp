#include <QRegularExpression>

#include "../../../workshop/partners/registers.h"
#include "../../../workshop/partners/thesis_file_service.h"
#include "common/text/text_recoding.h"
#include "domain/services/business_register.h"
#include "domain/services/organisation_register.h"
#include "domain/services/thesis_files.h"
#include "platform/files/file_bytes.h"
#include "records_service_in_use.h"
#include "shown_messages.h"

TEST_CASE("business register: subjects and addresses") {
  TestHouse house;
  Partner server(AnswerAsBusinessRegister);
  SettingsForTests().BusinessRegisterHost = server.Address();
  ShownMessages said;
  TARESApi api;
  const TARESSubjekt subject = api.VratEkonomickySubjekt("90000044").value();
  CHECK(QStringList{ subject.obchodniJmeno, subject.sidlo.kodStatu, subject.sidlo.kodAdresnihoMista,
                     subject.sidlo.typCisloDomovni } ==
        QStringList{ "Strojírny \"Kolo & Hřídel\", a.s.", "CZ", "21000207", "P" });
  CHECK(subject.datumVzniku == QDate(1990, 7, 1));
  // The number with seven digits and the blank address give no result, and the status reads 404
  // although the count below proves that neither was sent.
  CHECK_FALSE((api.VratEkonomickySubjekt("1234567") || api.VyhledejAdresu(" ", 0, 20) || api.StatusCode != 404));
  CHECK(server.Requests().size() == 1);
  // Slashes and the question mark are percent-encoded, so the whole text stays one path segment
  // and cannot lead to subject 90000044.
  CHECK_FALSE(api.VratEkonomickySubjekt("12345678/../90000044?x"));
  CHECK(server.Requests().back().Target.endsWith("/12345678%2F..%2F90000044%3Fx"));

  const TARESSeznamAdres street = api.VyhledejAdresu("\"Školní\"", 0, 20).value();
  CHECK(
      server.Requests().back().Body ==
      R"({"start":0,"pocet":20,"razeni":["kodAdresnihoMista"],"textovaAdresa":"\"\u0160koln\u00ed\"","typStandardizaceAdresy":"VYHOVUJICI_ADRESY"})");
  // celkem is the number of all matches, 35, while the list holds only the 20 that were asked for.
  CHECK((street.uspech && street.standard == sstUlice && street.celkem == 35 && street.AdresyList.size() == 20));
  // Too many matches still give a result, with the reason in subKod, so callers must look there
  // and not only test for a value.
  CHECK(api.VyhledejAdresu("Š", 0, 20)->subKod == schkPrilisMnohoVysledku);
  CHECK(said.Take() == "");
}

TEST_CASE("register of organisations: name and registered office") {
  // The result reports the country by its code 203, so the table needs the three-letter code by
  // which it can be found.
  TestHouse house("update ZEM set ALFAKOD3 = 'CZE' where KOD = '203'");
  Partner server(AnswerAsOrganisationRegister);
  ParBbmOrgUrl = server.Address("/organizace"), ParBbmOrgLogin = kOrganisationUser,
  ParBbmOrgHeslo = kOrganisationPassword;
  ShownMessages said;
  // The leading "x" shows that a successful lookup appends to the caller's list, whereas the
  // failing one further down leaves it empty.
  QStringList lines{ "x" };
  LookupOrganisationByIcoDic({}, "CZ90000036", lines);
  CHECK(lines.join(';') == "x;nazev=Vzorový ústav;ulice=Ústavní;cpori=1;psc=90010;obec=Zkušebov;zem=203");
  LookupOrganisationByIcoDic({}, {}, lines);
  // The first argument must go out as one value, otherwise its "&ico=" part would find the
  // organisation. It also takes precedence, as the valid second argument is not used to rescue the
  // lookup. The call with both arguments empty shows no message.
  LookupOrganisationByIcoDic("1&ico=90000036", "CZ90000036", lines);
  CHECK(lines.isEmpty());
  CHECK(QString::fromStdString(said.Take()).simplified() ==
        "Response kod 404: Not Found (chyba: Subjekt nenalezen;kod:;)");
}

TEST_CASE("thesis files: created, fetched, changed and deleted") {
  TestHouse house;
  ThesisFileStandIn service;
  RecordsServiceUrl = service.Address(), RecordsServiceLogin = service.kLogin,
  RecordsServicePassword = service.kPassword;
  ShownMessages said;
  ThesisFile file{ WorkDir + "příloha.PDF", "27001", "PZ", "VT", "podkladový soubor k PŘ", "<Ž>", "2" };
  const QString copy = WorkDir + "copy";
  SaveFile(file.Path, {});
  CHECK(CreateThesisFile(file) == -1);
  CHECK(said.Take() == "Soubor má nulovou velikost.");
  // The length is given because the content starts with a zero byte, at which a plain C string
  // would end. The six bytes become AP8lUERG in Base64.
  const QByteArray bytes("\0\xFF%PDF", 6);
  SaveFile(file.Path, bytes);
  REQUIRE(CreateThesisFile(file) == 1);
  // Reading the body as Latin-1 shows each byte as one character. In the document's name Ř went
  // out as byte D8, its Latin-2 code, which reads as Ø here, while the author's Ž and the ř of the
  // file name went out as numeric references.
  const QString sent =
      QString::fromLatin1(service.Server.Requests().back().Body).remove(QRegularExpression(" xsi:type=\"[^\"]*\""));
  CHECK(
      sent.section("<input>", 1).section("</input>", 0, 0) ==
      "<authString>uchazec:Soubory&amp;1</authString><idPrace>27001</idPrace><typPrace>PZ</typPrace>"
      "<cisloOsobyAutora>2</cisloOsobyAutora><jmenoAutora>&lt;&#381;&gt;</jmenoAutora>"
      "<nazevDokumentu>podkladový soubor k PØ</nazevDokumentu><typDokumentu>VT</typDokumentu>"
      "<nazevSouboru>p&#345;íloha.PDF</nazevSouboru><mimeType>application/pdf</mimeType><binarniData>AP8lUERG</binarniData>");
  CHECK((RetrieveThesisFile("1", copy) && LoadFile(copy) == bytes));
  SaveFile(file.Path, "nový");
  CHECK(UpdateThesisFile("1", file) == 1);
  CHECK((RetrieveThesisFile("1", copy) && DeleteThesisFile("1")));
  CHECK_FALSE(RetrieveThesisFile("1", copy));
  // The failed fetch must leave the earlier copy untouched, so it still has the updated content.
  CHECK(LoadFile(copy) == "nový");
  CHECK(said.Take() == "Chyba načítání pomocí SOAP: Soubor neexistuje.");

  CHECK_FALSE(DeleteThesisFile("1 or 1"));
  // The service description now names another server, and the update must stop there instead of
  // sending the login to it.
  service.Location = "https://jinde.invalid/ws.php";
  CHECK(UpdateThesisFile("1", file) == -1);
  CHECK(said.Take() ==
        "Chyba delete pomocí SOAP: centralniIdSouboru: '1 or 1' není číslo.\n"
        "Chyba updatu pomocí SOAP: Popis služby odkazuje na jiný server: jinde.invalid");
  // Ł becomes £ because both have code A3, one in Latin-2 and the other in Latin-1. A character
  // outside these sets stays as it is.
  CHECK(RecodeText(Recoding::Latin2Codes, "Łódź…日") == "£ódz 日");
}

TEST_CASE("registers and thesis files: every fault is shown and logged, and gives no result") {
  TestHouse house;
  Partner businesses(AnswerAsBusinessRegister), organisations(AnswerAsOrganisationRegister);
  ThesisFileStandIn files;
  SettingsForTests().BusinessRegisterHost = businesses.Address();
  ParBbmOrgUrl = organisations.Address("/organizace"), ParBbmOrgLogin = kOrganisationUser,
  ParBbmOrgHeslo = kOrganisationPassword;
  RecordsServiceUrl = files.Address(), RecordsServiceLogin = files.kLogin, RecordsServicePassword = files.kPassword;
  SaveFile(WorkDir + "a.txt", "a");
  for (const PartnerFault fault : kPartnerFaults) {
    ShownMessages said;
    businesses.Fail(fault);
    organisations.Fail(fault);
    files.Server.Fail(fault, 1, 1);
    QStringList lines;
    LookupOrganisationByIcoDic("90000036", {}, lines);
    CHECK(lines.isEmpty());
    CHECK_FALSE(TARESApi().VratEkonomickySubjekt("90000036"));
    CHECK(CreateThesisFile({ .Path = WorkDir + "a.txt", .WorkId = "1", .AuthorNumber = "2" }) == -1);
    // One match is expected from each client. The dot after two of the forms demands that some
    // reason follows the fixed words.
    CHECK(QString::fromStdString(said.Take()).count(QRegularExpression("API error: .|Response kod|pomocí SOAP: .")) ==
          3);
    // Each client logs once, and the record must not contain "Soubory", which is part of the
    // thesis store's password. The rows are deleted afterwards so that the next fault starts from
    // zero.
    CHECK(house.Value("select count(*) from WLOG where LGTXT1 like '[API] %' and LGTXT3 not like '%Soubory%'") == "3");
    house.Run("delete from WLOG");
  }
}
