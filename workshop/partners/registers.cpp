/*
 * Answers HTTP requests in place of two registers from one small table of subjects and three
 * streets kept in memory. The business register takes an address search as a posted JSON question
 * or looks up a subject by the number at the end of the path; the register of organisations checks
 * a login and reads its question from query parameters. Both find the subject in kSubjects and
 * answer JSON, but the second builds its addresses with keys of its own instead of calling
 * Address. The static objects at the end tie each answer function to a Partner server and write
 * its address into the setup, so that the program under trial calls it.
 */
#include "registers.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

namespace {

// Must stay below 100: the search reads house numbers of at most two digits, and the address codes
// leave room for two digits per street.
constexpr int kHouses = 35;
const QStringList kStreets = { "Školní", "Ústavní", "Tovární" };

struct Subject {
  QString Name;
  // Street is an index into kStreets counted from 0, so { 1, 12 } means Ústavní 12.
  int Street, House;
};
const QMap<QString, Subject> kSubjects = { { "90000001", { "Univerzita ve Zkušebově", 0, 1 } },
                                           { "90000036", { "Vzorový ústav", 1, 1 } },
                                           { "90000044", { "Strojírny \"Kolo & Hřídel\", a.s.", 2, 7 } },
                                           { "90000052", { "Výzkumný ústav zkušební, v. v. i.", 1, 12 } } };

// The houses of the last street belong to no part of the town, and to no district, as in the capital.
QJsonObject Address(int street, int house) {
  // The code of the address is derived from the street and the house: street 1, house 12 gives
  // 21000000 + 100 + 12 = 21000112. The factor 100 keeps the codes of two streets apart.
  QJsonObject address{ { "kodObce", 900001 },
                       { "nazevObce", "Zkušebov" },
                       { "kodUlice", 700 + street },
                       { "nazevUlice", kStreets[street] },
                       { "cisloDomovni", house },
                       { "typCisloDomovni", 1 },
                       { "kodAdresnihoMista", 21000000 + 100 * street + house },
                       { "psc", 90010 },
                       { "standardizaceAdresy", true },
                       { "textovaAdresa", QString("%1 %2, 90010 Zkušebov").arg(kStreets[street]).arg(house) } };
  // For street 2 the three keys are missing from the object, not null, so a reader must cope with
  // their absence.
  if (street < 2) {
    address["kodOkresu"] = 9001;
    address["kodCastiObce"] = 800001;
    address["nazevCastiObce"] = "Staré Město";
  }
  return address;
}

PartnerAnswer Json(const QJsonObject& object, int status = 200) {
  return { .Body = QJsonDocument(object).toJson(), .ContentType = "application/json", .Status = status };
}

// The reason goes into subKod, under one general kod and status 400.
PartnerAnswer WrongInput(const QString& reason) {
  return Json({ { "kod", "CHYBA_VSTUPU" }, { "subKod", reason }, { "popis", "Požadavek nelze zpracovat." } }, 400);
}

PartnerAnswer SearchAddresses(const QJsonObject& question) {
  const QString text = question["textovaAdresa"].toString();
  // A missing pocet, or one that is not a number, reads as 0 and is refused here too.
  if (question["typStandardizaceAdresy"] != "VYHOVUJICI_ADRESY" || question["pocet"].toInt() < 1)
    return WrongInput("VSTUP_NEVALIDNI_FORMAT_ATRIBUTU");
  // A text of one or two characters is answered as having too many results, before anything is
  // searched.
  if (text.size() < 3) return WrongInput("VYSTUP_PRILIS_MNOHO_VYSLEDKU");
  // Takes the first number of one or two digits that stands alone. "Školní 12, 90010 Zkušebov"
  // gives 12, because the postcode is too long to match. Without a match the captured text is
  // empty and the number is 0, which below means the whole street.
  const int number = QRegularExpression(R"(\b\d{1,2}\b)").match(text).captured().toInt();
  QVariantList all;
  for (int street = 0; street < kStreets.size(); ++street) {
    // The street's name is tested in the loop condition, so a street that the text does not name
    // adds nothing, and a text that names two streets finds houses in both.
    for (int house = 1; house <= kHouses && text.contains(kStreets[street], Qt::CaseInsensitive); ++house) {
      if (number == 0 || number == house) all << Address(street, house);
    }
  }
  // The total counts the hits before the page is cut out. "Školní" with start 30 and pocet 10
  // gives pocetCelkem 35 and five addresses. A number above 35 finds nothing and yields NEUSPESNA.
  return Json({ { "request", question },
                { "pocetCelkem", all.size() },
                { "stavStandardizace", all.isEmpty() ? "NEUSPESNA"
                                       : number == 0 ? "CASTECNA_ULICE"
                                                     : "UPLNA" },
                { "standardizovaneAdresy",
                  QJsonArray::fromVariantList(all.mid(question["start"].toInt(), question["pocet"].toInt())) } });
}

}  // namespace

PartnerAnswer AnswerAsBusinessRegister(const PartnerRequest& request) {
  const QString base = "/ekonomicke-subjekty-v-be/rest/";
  if (request.Target == base + "standardizovane-adresy/vyhledat" &&
      request.Header("Content-Type") == "application/json")
    return SearchAddresses(QJsonDocument::fromJson(request.Body).object());
  // Takes everything after the fourth slash, so the comparison below really checks the part before
  // it. A search with another content type also arrives here and ends as a 404, as its path
  // differs.
  const QString ico = request.Target.section('/', 4);
  if (request.Target != base + "ekonomicke-subjekty/" + ico) throw Refused(404, "Stránka neexistuje.");
  // The form is checked before the table: a malformed number gets 400, a well-formed but unknown
  // one 404.
  if (!ico.contains(QRegularExpression("^[0-9]{8}$"))) return WrongInput("VSTUP_NEVALIDNI_FORMAT_ATRIBUTU");
  if (!kSubjects.contains(ico)) return Json({ { "kod", "NENALEZENO" } }, 404);
  const Subject subject = kSubjects[ico];
  return Json({ { "ico", ico },
                { "obchodniJmeno", subject.Name },
                { "sidlo", Address(subject.Street, subject.House) },
                { "pravniForma", "601" },
                { "datumVzniku", "1990-07-01" } });
}

PartnerAnswer AnswerAsOrganisationRegister(const PartnerRequest& request) {
  if (!request.SignedInAs(kOrganisationUser, kOrganisationPassword)) return Json({ { "chyba", "Neplatný účet" } }, 401);
  if (request.Path() != "/organizace" || request.Parameter("ekjid") != "1" || request.Parameter("extsys") != "STD")
    return Json({ { "chyba", "Neplatný dotaz" } }, 400);
  // The question may carry either number; the first two characters of dic are dropped, so
  // "CZ90000036" finds 90000036. If both are sent, the joined digits match no subject.
  const QString ico = request.Parameter("ico") + request.Parameter("dic").mid(2);
  if (!kSubjects.contains(ico)) return Json({ { "chyba", "Subjekt nenalezen" }, { "kod", 7 } }, 404);
  const Subject subject = kSubjects[ico];
  // The seat is marked "+" and stands second in the list, after an address marked "-", so a reader
  // has to choose by Sidlo and not by position. ZmeId ends with a blank.
  const QJsonObject office{ { "Sidlo", "+" },   { "Ul", kStreets[subject.Street] }, { "Cp", subject.House },
                            { "Psc", "90010" }, { "MstNazev", "Zkušebov" },         { "ZmeId", "CZE " } };
  const QJsonObject organisation{ { "SbjNazev", subject.Name },
                                  { "Adresy",
                                    QJsonArray{ QJsonObject{ { "Sidlo", "-" }, { "Ul", "Skladová" } }, office } } };
  // The outermost value is an array, even for one organisation, which is why Json, made for
  // objects, is not used here.
  return { .Body = QJsonDocument(QJsonArray{ organisation }).toJson(), .ContentType = "application/json" };
}

static const DemoPartner businesses("business register", [](PartnerSetup& setup) {
  const auto server = std::make_shared<Partner>(AnswerAsBusinessRegister);
  setup.Settings["BusinessRegisterHost"] = server->Address();
  return server;
});

static const DemoPartner organisations("register of organisations", [](PartnerSetup& setup) {
  const auto server = std::make_shared<Partner>(AnswerAsOrganisationRegister);
  setup.Installation.insert({ { "PIBBMORGURL", server->Address("/organizace") },
                              { "PIBBMORGLOGIN", kOrganisationUser },
                              { "PIBBMORGHESLO", kOrganisationPassword } });
  return server;
});
