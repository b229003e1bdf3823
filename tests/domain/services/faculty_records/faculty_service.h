// The user's faculty hosts a records service of its own, which is the stand-in. Study 1 arose from application 1, and
// that from the web application 501.
#pragma once
#include <QRegularExpression>

#include "../../../../workshop/partners/faculty_records_service.h"
#include "domain/codelists/code_list_metadata.h"
#include "records_service_in_use.h"

// The surname carries <&> so that tests can see how markup characters reach a request. The closing
// semicolon lets a test append statements of its own.
inline const QString kWebApplication = R"(
  update FDOPARAM set FDUREF = 'REFP';
  update REFERENT set SPISID = '31' where KOD = 'REFP';
  update ZEM set ALFAKOD = 'CZ' where KOD = '203';
  update PRIHLASKA set USIDENT = 1, UWEBID = 501, UOIDENT = 1000001, USKR = '2026', UDT = timestamp '2026-02-03 04:05:06'
   where UIDENT = 1;
  update STUDIUM set SSTCISLO = 'PR00001' where SIDENT = 1;
  insert into WUCHA (UIDENT, USKR, UFAK, UFID, UDRUH, UOBOR, UJMENO, UPRIJMENI, UMESTO, UULICE, UCPORI, UPSC, USTAT, UDT)
  values (501, '2026', '90010', 1, 'B', 'BINF', 'Adam', 'Vzorný <&>', 'Zkušebov', 'Školní', '11/2a', '90010', '203',
          timestamp '2026-02-03 04:05:06');)";

struct FacultyService : FacultyRecordsStandIn, PatientPartners {
  // The flag puts the current faculty into FacultyCodeG instead of FacultyCodeP. Address and
  // accounts go to both slots, so a test chooses between them by the code alone.
  explicit FacultyService(bool second = false) {
    LoadCodeListMetadata("TSTUDENT");
    OrganisationSettings& settings = SettingsForTests();
    (second ? settings.FacultyCodeG : settings.FacultyCodeP) = CurrentFaculty;
    settings.FacultyRecordsAddressP = settings.FacultyRecordsAddressG = Server.Address("/essws/BbmEssWsPort");
    settings.SpslAccountsFacultyP = settings.SpslAccountsFacultyG = kAccounts;
    settings.FacultyRecordsPrefixes = kPrefixes;
    settings.EssNamespace = "urn:ess";
    ParJenTest = false;
  }
  // The body of a request, counted back from the last, with short forms of its identifiers.
  QString Body(size_t back = 0) const {
    const std::vector<PartnerRequest> requests = Server.Requests();
    // With too few requests the unsigned index wraps round to a huge number and at() throws, so no
    // wrong request is returned. Line breaks must go first, as the patterns below allow nothing
    // between two elements.
    QString body = QString(requests.at(requests.size() - 1 - back).Body).remove("\r\n");
    // Braces mark the source before the value and parentheses the value before the source, so the
    // order sent stays visible: value 31 of BBM.SPS.P.OSB_ID becomes {P.OSB_ID=31} or
    // (31=P.OSB_ID).
    body.replace(
        QRegularExpression(
            R"(<v:Identifikator><v:ZdrojID>BBM\.SPS\.([\w.]+)</v:ZdrojID><v:HodnotaID>([^<]*)</v:HodnotaID></v:Identifikator>)"),
        "{\\1=\\2}");
    body.replace(
        QRegularExpression(
            R"(<v:Identifikator><v:HodnotaID>([^<]*)</v:HodnotaID><v:ZdrojID>BBM\.SPS\.([\w.]+)</v:ZdrojID></v:Identifikator>)"),
        "(\\1=\\2)");
    // A request without an envelope gives an empty string here.
    return body.section("<soapenv:Body>", 1).section("</soapenv:Body>", 0, 0);
  }
};
