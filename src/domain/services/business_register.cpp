/*
 * Asks the state's register over HTTP and turns its JSON into the TARES structures. Both methods
 * of TARESApi first set StatusCode to 404 and leave with nothing when the question is not worth
 * sending. Otherwise AskRegister overwrites StatusCode, and the parsed answer goes to SubjectOf,
 * FoundAddresses or RefusedSearch. An Error thrown on the way is caught in the public method and
 * reported, and the caller gets an empty optional, so StatusCode has to be read to tell why
 * nothing came.
 */
#include "domain/services/business_register.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QUrl>

#include "domain/services/partner_failures.h"
#include "domain/services/partner_wait.h"
#include "platform/web/json_writer.h"
#include "shell/organisation_settings.h"

// Codes come as numbers or as texts.
static QString TextOf(const QJsonObject& object, const char* key) {
  // A number 19000 becomes "19000"; a missing key, null or a boolean becomes an empty text.
  const QJsonValue value = object[key];
  return value.isDouble() ? QString::number(value.toInteger()) : value.toString();
}

static TARESAdresa AddressOf(const QJsonObject& object) {
// One name gives both the JSON key and the member, so a member must be spelled exactly as the
// register's key.
#define KEY(name) \
  { #name, &TARESAdresa::name }
  static const std::pair<const char*, QString TARESAdresa::*> texts[] = {
    KEY(kodStatu),
    KEY(nazevStatu),
    KEY(kodKraje),
    KEY(nazevKraje),
    KEY(kodOkresu),
    KEY(nazevOkresu),
    KEY(kodObce),
    KEY(nazevObce),
    KEY(kodSpravnihoObvodu),
    KEY(nazevSpravnihoObvodu),
    KEY(kodMestskehoObvodu),
    KEY(nazevMestskehoObvodu),
    KEY(kodMestskeCastiObvodu),
    KEY(nazevMestskeCastiObvodu),
    KEY(kodCastiObce),
    KEY(nazevCastiObce),
    KEY(kodUlice),
    KEY(nazevUlice),
    KEY(cisloDomovni),
    KEY(cisloOrientacni),
    KEY(cisloOrientacniPismeno),
    KEY(doplnekAdresy),
    KEY(cisloDoAdresy),
    KEY(psc),
    KEY(textovaAdresa),
    KEY(kodAdresnihoMista),
    KEY(kodStavebnihoObjektu),
  };
#undef KEY
  // Code 1 gives "P" and 2 gives "E"; another code, or none, gives an empty text.
  const auto kind = [&](const char* key) {
    return TextOf(object, key) == "1" ? "P" : TextOf(object, key) == "2" ? "E" : "";
  };
  TARESAdresa address{ .typCisloDomovni = kind("typCisloDomovni"),
                       .typStavebnihoObjektu = kind("typStavebnihoObjektu"),
                       .standardizaceAdresy = object["standardizaceAdresy"].toBool() };
  for (const auto& [key, member] : texts) {
    // A key missing from the answer leaves the member's default, so kodStatu stays "CZ".
    if (object.contains(key)) address.*member = TextOf(object, key);
  }
  return address;
}

static TARESSubjekt SubjectOf(const QJsonObject& object) {
  // The first ten characters hold the day: "2024-05-01T00:00:00" gives 1 May 2024. A missing date
  // gives an invalid QDate.
  const auto date = [&](const char* key) { return QDate::fromString(TextOf(object, key).left(10), Qt::ISODate); };
  // An answer without a company number counts as a failure: VratEkonomickySubjekt catches the
  // error and reports it, while StatusCode stays 200.
  if (TextOf(object, "ico").isEmpty()) throw Error("Odpověď rejstříku neuvádí subjekt.");
  return { .ico = TextOf(object, "ico"),
           .obchodniJmeno = TextOf(object, "obchodniJmeno"),
           .sidlo = AddressOf(object["sidlo"].toObject()),
           .pravniForma = TextOf(object, "pravniForma"),
           .financniUrad = TextOf(object, "financniUrad"),
           .datumVzniku = date("datumVzniku"),
           .datumZaniku = date("datumZaniku"),
           .datumAktualizace = date("datumAktualizace") };
}

static TARESSeznamAdres FoundAddresses(const QJsonObject& object) {
  // The order must follow TARESStavStandardizace from sstNeuspesna on. "UPLNA" has index 2 and
  // becomes 3, sstUplna; an unknown text has index -1 and becomes 0, sstNeznama.
  static const QStringList states = { "NEUSPESNA",          "USPESNA",      "UPLNA", "CASTECNA_ULICE",
                                      "CASTECNA_CAST_OBCE", "CASTECNA_OBEC" };
  TARESSeznamAdres list{ .zacatek = object["request"]["start"].toInt(-1),
                         .pocet = object["request"]["pocet"].toInt(-1),
                         .celkem = object["pocetCelkem"].toInt(-1),
                         .standard = TARESStavStandardizace(states.indexOf(TextOf(object, "stavStandardizace")) + 1),
                         .kodChyby = chkUspech };
  // Relies on the order of the enum: the partial matches by street, part of a municipality and
  // municipality stand above sstUspesna and count as success too.
  list.uspech = list.standard >= sstUspesna;
  for (const QJsonValue& address : object["standardizovaneAdresy"].toArray())
    list.AdresyList.push_back(AddressOf(address.toObject()));
  return list;
}

static TARESSeznamAdres RefusedSearch(const QJsonObject& object) {
  static const QStringList reasons = { "VYSTUP_PRILIS_MNOHO_VYSLEDKU", "VSTUP_NEVALIDNI_FORMAT_ATRIBUTU" };
  TARESSeznamAdres list{ .popisChyby = TextOf(object, "popis") };
  // Another code leaves kodChyby at chkNeznamy, and the caller has just the register's description
  // to show.
  if (TextOf(object, "kod") != "CHYBA_VSTUPU") return list;
  list.kodChyby = chkChybaVstupu;
  // Same shift by one as in FoundAddresses, so an unknown reason ends as schkNeznamy.
  list.subKod = TARESSubKodChyby(reasons.indexOf(TextOf(object, "subKod")) + 1);
  return list;
}

// The statuses 400 and 404 are answers to the question; any other but 200 is a failure of the register.
static HttpAnswer AskRegister(const QString& path, const QString& json, int& status) {
  constexpr qint64 kLongestAnswer = 4 << 20;
  // Replaces the caller's 404 before anything can throw, so a missing setting or a failed exchange
  // leaves 0, no answer.
  status = 0;
  const QString& host = Settings().BusinessRegisterHost;
  if (host.isEmpty()) throw Error("Není nastavena adresa rejstříku (nastavení BusinessRegisterHost).");
  const HttpAnswer answer = ExchangeWithPartner(
      { .Address = (host.contains("://") ? host : "https://" + host) + "/ekonomicke-subjekty-v-be/rest" + path,
        .Body = json.toUtf8(),
        .ContentType = json.isEmpty() ? "" : "application/json",
        .Headers = { { "Accept", "application/json" } },
        .Limit = kLongestAnswer });
  // Set before the check below throws, so that the caller's StatusCode keeps a status such as 500
  // although the answer is lost.
  status = answer.Status;
  if (status != 200 && status != 400 && status != 404) throw Error(StatusText(answer));
  return answer;
}

std::optional<TARESSubjekt> TARESApi::VratEkonomickySubjekt(const QString& ico) {
  StatusCode = 404;
  if (!ico.contains(QRegularExpression("[0-9]{8}"))) return {};
  try {
    const HttpAnswer answer = AskRegister("/ekonomicke-subjekty/" + QUrl::toPercentEncoding(ico), {}, StatusCode);
    if (StatusCode == 200) return SubjectOf(JsonOf(answer).object());
  } catch (const Error& error) {
    ReportPartnerFailure("API error: " + error.Text, "VratEkonomickySubjekt");
  }
  return {};
}

std::optional<TARESSeznamAdres> TARESApi::VyhledejAdresu(const QString& text, int start, int count) {
  StatusCode = 404;
  if (text.trimmed().isEmpty()) return {};
  JsonWriter question;
  // start and count choose a part of the matches; the fixed order by kodAdresnihoMista keeps one
  // part from overlapping another.
  question.BeginObject().Member("start", start).Member("pocet", count);
  question.Name("razeni").BeginArray().Value("kodAdresnihoMista").EndArray();
  question.Member("textovaAdresa", text).Member("typStandardizaceAdresy", "VYHOVUJICI_ADRESY").EndObject();
  try {
    const HttpAnswer answer = AskRegister("/standardizovane-adresy/vyhledat", question.Text(), StatusCode);
    if (StatusCode == 200) return FoundAddresses(JsonOf(answer).object());
    // A refusal comes back as a list with its reason, whereas a 404 falls through to an empty
    // result without a report.
    if (StatusCode == 400) return RefusedSearch(JsonOf(answer).object());
  } catch (const Error& error) {
    ReportPartnerFailure("API error: " + error.Text, "VyhledejAdresu");
  }
  return {};
}
