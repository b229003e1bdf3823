/*
 * Drives TiFISFunct, the client of a faculty's filing service, against a FacultyService that
 * records requests and keeps files. The tests look at three sides of a call: the XML sent, the
 * files the service then holds, and the rows left in FISPODAT and WLOG. Creating a file takes two
 * requests, first the document and then the file that encloses it. Many steps use a new client, so
 * nothing loaded by the step before can help them. Settings choose between two faculties, which
 * title and mark their files differently.
 */
#include "domain/services/faculty_records/faculty_client.h"

#include "common/sql/statements.h"
#include "faculty_service.h"

static const IfisApplication kApplication{ "501", "2026", "90010" };
// Registers application 501 in advance, so its file mark is built from PR00007 as 7/26. Without
// this row the application cannot be filed at all, as the last test shows. It has no closing
// semicolon and therefore goes last when joined to other SQL.
static const QString kRegistered = "insert into FISPODAT (UIDENT, ZDROJ, SKR, CJ) values (501, 'W', '2026', 'PR00007')";

TEST_CASE("faculty's service: titles and references") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  IfisPerson eva{ .FirstName = "Eva",
                  .Surname = "Nová Malá",
                  .Year = "2023",
                  .StudyType = "B",
                  .Field = "BIO",
                  .Cj = "PR001012",
                  .Program = "s",
                  .PersonNumber = "123" };
  // The current faculty is not set as FacultyCodeP yet, so there is no mark to build. The next
  // line makes it that faculty, and the same person then gets one.
  CHECK(Spisova_Znacka(eva) == "");
  SettingsForTests().FacultyCodeP = CurrentFaculty;
  // The number picks the version of the title: 0 puts the surname first, 2 the first name, and 3
  // does not exist and gives an empty text.
  CHECK(GetSpisNazev(eva, 0) == "2023 Nová Malá Eva B BIO PR001012/s");
  CHECK(GetSpisNazev(eva, 2) == "2023 Eva Nová Malá B BIO PR001012/s");
  CHECK(GetSpisNazev(eva, 3) == "");
  CHECK(Spisova_Znacka(eva) == "VQPRF-6400-1012/23/S");
  // A Cj that brings its own year needs no Year. It is also not trimmed at the end, so its last
  // space stays before "/S".
  CHECK(Spisova_Znacka({ .StudyType = "U", .Cj = " 1012/17 ", .Program = "S" }) == "VQPRF-6500-1012/17 /S");
  eva.Field = QString(69, 'x');
  // A title holds 100 characters. With a field of 69 the full text would have 101, so the first
  // name loses one letter and "Eva" becomes "Ev". The description has no such limit here and keeps
  // all 101.
  CHECK(GetSpisNazev(eva, 1).left(19) == "2023 Nová Malá Ev B");
  CHECK(GetSpisPopis(eva, 1).size() == 101);
  QueryRows study = Rows("select * from STUD where SIDENT = 1");
  CHECK(VratPopis("S", QString(300, '1'), study).left(9) == "2026  B B");  // the name is used up, and that ends it

  // The swap makes the current faculty the second one, whose titles are joined by underscores and
  // whose marks are keys such as SIDENT_2. That key is looked up through Person, which eva does
  // not have, so the last call throws.
  std::swap(SettingsForTests().FacultyCodeP, SettingsForTests().FacultyCodeG);
  eva.Field = "BIO";
  CHECK(GetSpisNazev(eva, 2) == "Nová_Malá_Eva_123_B_BIO_2023");
  CHECK(Spisova_Znacka({ .Year = "2025", .StudyType = "B", .Person = "1000002" }) == "SIDENT_2");
  CHECK_THROWS_AS(Spisova_Znacka(eva), Error);
}

TEST_CASE("faculty's service: the requests are what it expects") {
  TestHouse house(kWebApplication + kRegistered);
  FacultyService service;
  TiFISFunct client;
  REQUIRE(client.ZalozSpis_Uchazec(kApplication));
  // The same description of the application is sent twice: alone, with a request for a number, and
  // again inside the file, with the PID received and no such request. Its surname contains XML
  // marks, which have to arrive escaped.
  const auto application = [](const QString& pid, const QString& numbering) {
    return "<v:Nazev>el.přihláška č.501: B 2026 </v:Nazev><v:DatumCasVytvoreni>2026-02-03T04:05:06.000</v:DatumCasVytvoreni>"
           "<v:SpisovyZnak>D II/3</v:SpisovyZnak><v:SkartacniZnak>A</v:SkartacniZnak><v:SkartacniLhuta>10</v:SkartacniLhuta>"
           "{P.SSUIDNO=101}{P.OSB_ID=31}" +
           pid +
           "<v:DoplnujiciData><v:DoplnujiciDataSPSL><v:ZpusobDoruceni><v:ZpusobDoruceniId>-1</v:ZpusobDoruceniId>"
           "<v:ZpusobDoruceniText>Elektronická pošta</v:ZpusobDoruceniText></v:ZpusobDoruceni><v:TypDokumentu>"
           "<v:TypDokumentuId>5</v:TypDokumentuId><v:TypDokumentuText>Přihláška</v:TypDokumentuText></v:TypDokumentu>" +
           numbering +
           "<v:Vyrizeni><v:Vyrizeno><v:DatVyrSkut>2026-02-03</v:DatVyrSkut><v:ZpusobVyrId>3</v:ZpusobVyrId></v:Vyrizeno>"
           "<v:ZodpOsobaId>31</v:ZodpOsobaId><v:ZodpOsobaText>Referent PřF</v:ZodpOsobaText></v:Vyrizeni></v:DoplnujiciDataSPSL>"
           "</v:DoplnujiciData><v:Doruceni><v:Odesilatel><v:Subjekt><v:TypSubjektu>Fyzicka</v:TypSubjektu><v:Jmeno>Adam</v:Jmeno>"
           "<v:Prijmeni>Vzorný &lt;&amp;&gt;</v:Prijmeni></v:Subjekt><v:Adresa><v:AdresaPostovni><v:Obec>Zkušebov</v:Obec>"
           "<v:Ulice>Školní</v:Ulice><v:PopisneCislo>11</v:PopisneCislo><v:OrientacniCislo>2a</v:OrientacniCislo>"
           "<v:Psc>90010</v:Psc><v:Zeme>CZ</v:Zeme></v:AdresaPostovni></v:Adresa></v:Odesilatel><v:Adresat><v:Subjekt>"
           "<v:TypSubjektu>Neurceno</v:TypSubjektu></v:Subjekt><v:Adresa><v:AdresaPostovni>{P.SSUIDNO=101}</v:AdresaPostovni>"
           "</v:Adresa></v:Adresat><v:ZasilkaInfo><v:DatumVypraveni>2026-02-03T04:05:06.000</v:DatumVypraveni></v:ZasilkaInfo>"
           "</v:Doruceni>";
  };
  // Body counts back from the latest request, so 1 is the document and no argument is the file
  // sent after it.
  CHECK(service.Body(1) == "<ess:vlozDokument><Dokument>" + application("", "<v:GenerujCJ>A</v:GenerujCJ>") +
                               "</Dokument></ess:vlozDokument>");
  CHECK(
      service
          .Body() ==
                "<ess:vlozSpis><Spis>{P.SSUIDNO=101}{P.OSB_ID=31}<v:Nazev>2026 Vzorný Adam B BINF PR00001/U</v:Nazev>"
                "<v:Popis>2026 Vzorný Adam B BINF PR00001/U</v:Popis><v:DatumCasVytvoreni></v:DatumCasVytvoreni>"
                "<v:SpisovaZnacka>VQPRF-6400-7/26/U</v:SpisovaZnacka><v:TypDokumentu>Pro uzel</v:TypDokumentu>"
                "<v:SpisovyZnak>D II/3</v:SpisovyZnak><v:SkartacniZnak>A</v:SkartacniZnak><v:SkartacniLhuta>10</v:SkartacniLhuta>"
                "<VlozeneDokumenty><v:VlozenyDokument><v:Dokument>" +
                    application("{P.PID=UZ26XPR00001}", "") +
                    "</v:Dokument></v:VlozenyDokument></VlozeneDokumenty></Spis></ess:vlozSpis>");
  const QString envelope = service.Server.Requests().back().Body;
  CHECK(envelope.startsWith(
      R"(<?xml version="1.0" encoding="UTF-8"?><soapenv:Envelope xmlns:ess="urn:ess" xmlns:soapenv=)"));
  // The 32 hexadecimal digits and the hour are matched by shape and not by value.
  CHECK(envelope.contains(QRegularExpression(
      R"(xmlns:mustUnderstand="1".*"UsernameToken-4"><Username>provoz<.*Base64Binary">[0-9A-F]{32}<.*T\d\d:00:00.000Z<)")));
  // The log entry is in Base64, so it has to be decoded before the word can be looked for; in the
  // encoded text the check would pass whatever it held.
  CHECK_FALSE(QByteArray::fromBase64(client.ErrorLog.back().toLatin1()).contains("Heslo"));

  // Loads the student into this client, and Zaloz_CJ below relies on it, so both calls need the
  // same object. The number is 00002 because the application has already taken the first.
  REQUIRE(client.InitZaloz_Student("1", "2026", true));
  const IfisDocument call = client.Zaloz_CJ({ .Name = "Výzva", .FileReference = "Z1" });
  CHECK(call.Cj + ' ' + call.Pid == "00002/26 UZ26XPR00002");
  CHECK(service.Body().contains("<v:SpisovaZnacka>Z1</v:SpisovaZnacka>{P.SSUIDNO=101}{P.OSB_ID=31}{P.SPZNACKA=Z1}"));
  CHECK(service.Body().endsWith(
      "<v:DatumDoruceni>2026-12-22T10:00:00.000</v:DatumDoruceni></v:ZasilkaInfo></v:Vypraveni></Dokument></ess:vlozDokument>"));

  TiFISFunct other;
  other.SetTest(true);
  CHECK(other.RenameSpis_SSCSIDNO("1", { .FirstName = "A", .Surname = "B", .StudyType = "P" }, "REFP"));
  other.SetTest(false);
  // A rename reads the file first and then changes it, hence two requests. In test mode the
  // identifiers are marked TP instead of P. Parts of the title that are not filled in leave their
  // spaces and the slash behind, giving " B A P  /".
  CHECK(service.Body(1) ==
      "<ess:dejSpisH><Identifikatory>(101=TP.SSUIDNO)(31=TP.OSB_ID)(1=TP.SSCSIDNO)</Identifikatory></ess:dejSpisH>");
  CHECK(
      service
          .Body() ==
                "<ess:upravSpis><Spis>(102=TP.SSUIDNO)(31=TP.OSB_ID)(1=TP.SSCSIDNO)<v:Nazev> B A P  /</v:Nazev><v:Popis> B A P  /</v:Popis></Spis></ess:upravSpis>");
}

TEST_CASE("faculty's service: a file is made, switched, renamed and deleted, and its neighbour stays") {
  TestHouse house(kWebApplication);
  FacultyService service;
  const QString neighbour = "2025 Příkladná Beata B BINF PR00002/S|VQPRF-6400-2/25/S";
  // Cuts the untouched file out of the list, so that the checks see just the one being worked on.
  // Should the neighbour change in any way, its text is no longer found and stays in the result,
  // which fails the check.
  const auto file = [&] { return service.Files().join(" + ").remove(" + " + neighbour); };
  TiFISFunct client;
  REQUIRE(client.ZalozSpis_Student("1", "2026"));
  REQUIRE(client.ZalozSpis_Student("2", "2025"));
  CHECK_FALSE(service.Body(1).contains("P.PID"));
  CHECK(file() == "2026 Vzorný Adam B BINF PR00001/S|VQPRF-6400-1/26/S");
  // The number for study 1 is stored under its web application, source W and 501, and not under
  // its SIDENT.
  CHECK(house.Rows("select ZDROJ, UIDENT, CJ, PID from FISPODAT") == QStringList{ "W|501|PR00001|UZ26XPR00001" });

  CHECK(TiFISFunct().Update_student_to_uchazec("1", "REFP"));
  CHECK(file() == "2026 Vzorný Adam B BINF PR00001/U|VQPRF-6400-1/26/U");
  CHECK(TiFISFunct().Update_spis_uchazec_SPZNACKA("VQPRF-6400-1/26/U", "REFP"));  // nobody is loaded: the words stay
  CHECK(TiFISFunct().Update_uchazec_to_student(kApplication, "REFP"));
  CHECK(file() == "2026 Vzorný Adam B BINF PR00001/S|VQPRF-6400-1/26/S");

  // The names are swapped here, so the title with the surname first would read "Adam Vzorný" and
  // match no file. The version with the first name first gives "2026 Vzorný Adam B BINF
  // PR00001/S", which does.
  IfisPerson before{ .FirstName = "Vzorný",
                     .Surname = "Adam",
                     .Year = "2026",
                     .StudyType = "B",
                     .Field = "BINF",
                     .Cj = "PR00001",
                     .Program = "S" };
  IfisPerson now = before;
  now.Surname = "A<&]]>\"";
  // The refusal holds until Refuse({}) lifts it, so the same rename can be seen first to fail with
  // the service's reason and then to succeed.
  service.Refuse("upravSpis");
  TiFISFunct refused;
  CHECK_FALSE(refused.RenameSpis(before, now, "REFP"));
  CHECK(refused.ErrorReport() == "KOD: 20009 - ORA-20009: Požadavek byl odmítnut.");
  service.Refuse({});
  CHECK(TiFISFunct().RenameSpis(before, now, "REFP"));  // is found by the second version of its title
  TiFISFunct reader;
  REQUIRE(reader.Nacti_Spis("1", "REFP"));
  // The new surname includes "]]>", which would end a CDATA section early, and has to come back
  // unchanged. Only the title is renamed: the sender in the enclosed document is still Adam.
  CHECK(reader.ResultDejSpisH["Spis"].Get("Nazev") == "2026 Vzorný A<&]]>\" B BINF PR00001/S");
  CHECK(reader.ResultDejSpisH["Spis"]["VlozeneDokumenty"].Item(0)["Dokument"]["Doruceni"]["Odesilatel"]["Subjekt"].Get(
            "Jmeno") == "Adam");

  CHECK(TiFISFunct().Delete_Spis_SIDENT("1", "REFP"));
  CHECK_FALSE(TiFISFunct().Delete_Spis_SIDENT("1", "REFP"));
  CHECK(service.Files() == QStringList{ neighbour });
}

TEST_CASE("faculty's service: the second faculty refers to files by keys") {
  TestHouse house(kWebApplication + kRegistered);
  FacultyService service(true);
  REQUIRE(TiFISFunct().ZalozSpis_Uchazec(kApplication));
  const QString title = "Vzorný_Adam_90001001_B_BINF_2026|";
  CHECK(TiFISFunct().Update_spis_uchazec(kApplication, {}));
  CHECK(service.Files() == QStringList{ title + "UIDENT_501" });
  CHECK(TiFISFunct().Update_uchazec_to_student(kApplication, {}));
  CHECK(service.Files() == QStringList{ title + "SIDENT_1" });
  // This cuts the link from the study to its application. With no UIDENT to build the new key
  // from, the client throws instead of returning false.
  house.Run("update PRIHLASKA set USIDENT = null");
  CHECK_THROWS_WITH(TiFISFunct().Update_student_to_uchazec("1", {}), "Nesprávný identifikátor pro změnu spisu");
  REQUIRE(TiFISFunct().ZalozSpis_Student("5", "2025"));
  CHECK(service.Body().contains("{G.SSUIDNO=116}{G.OSB_ID=0}"));
  // Study 5 is stored under source S with its own SIDENT, unlike the study that came from
  // application 501.
  CHECK(house.Value("select CJ from FISPODAT where ZDROJ = 'S' and UIDENT = 5") == "260002");
}

TEST_CASE("faculty's service: after a failure nothing is stored, and the reason is kept") {
  TestHouse house(kWebApplication);
  FacultyService service;
  // Each call uses a new client and expects one row in WLOG without the password's name and none
  // in FISPODAT. It empties WLOG at the end, as the next call would otherwise count the old row
  // too.
  const auto fails = [&] {
    TiFISFunct client;
    CHECK_FALSE(client.ZalozSpis_Student("1", "2026"));
    CHECK(house.Rows("select LGTXT1 from WLOG where LGTXT3 not like '%Heslo%'").size() == 1);
    CHECK(house.Value("select count(*) from FISPODAT") == "0");
    house.Run("delete from WLOG");
    return client.ErrorReport();
  };
  for (const PartnerFault fault : kPartnerFaults) {
    service.Server.Fail(fault, 1);
    CHECK_FALSE(fails().isEmpty());
  }
  service.Refuse("vlozDokument");
  CHECK(fails().startsWith("KOD: 20009 - "));
  // The service still refuses documents at this point, yet the report is about the accounts: they
  // are checked before a document is sent.
  SettingsForTests().SpslAccountsFacultyP = "a;b;c;d";
  CHECK(fails() == "Neplatné přihlašovací údaje.");
  TiFISFunct client;
  CHECK_FALSE(client.ZalozSpis_Student("1", "1999"));
  CHECK(client.ErrorReport() ==
        "Nepodařilo se vyhledat informace o studentovi v DB tabulkach Stud, Nucha/Aucha, fispodat");
  // FISPODAT is empty after all the failures and this test does not add kRegistered, so the
  // application is not found there.
  CHECK_FALSE(client.ZalozSpis_Uchazec(kApplication));
  CHECK(client.ErrorReport() == "KOD: 2 - Uchazeč nenalezen v tabulce \"Fispodat\"");
}
