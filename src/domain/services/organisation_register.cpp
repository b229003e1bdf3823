/*
 * A lookup of one organisation becomes "key=value" lines that are appended to the caller's list.
 * The query goes out through ExchangeWithPartner, the first element of the JSON array that comes
 * back is read into lines, and its country code is translated through table ZEM. A status other
 * than 200, or an Error thrown inside the try block, ends in ReportPartnerFailure and leaves the
 * caller's list as it was.
 */
#include "domain/services/organisation_register.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUrl>

#include "common/sql/statements.h"
#include "domain/services/partner_failures.h"
#include "domain/services/partner_wait.h"
#include "shell/session_state.h"

// Flattens nested JSON by recursion. toArray and toObject give empty containers for other types,
// so a number or a null ends the descent and leaves just its key. {"a":"x","b":{"c":"y"}} becomes
// "a: x;b:;c: y;".
static QString DetailsOf(const QJsonValue& value) {
  QString details;
  for (const QJsonValue& item : value.toArray()) details += DetailsOf(item);
  const QJsonObject object = value.toObject();
  for (auto member = object.begin(); member != object.end(); ++member)
    details += member.key() + (member->isString() ? ": " + member->toString() + ';' : ":;" + DetailsOf(*member));
  return details;
}

static QString RefusalOf(const HttpAnswer& answer) {
  const QJsonDocument body = QJsonDocument::fromJson(answer.Body);
  // A body that is not JSON gives an empty object here, so the message then consists of the status
  // line alone.
  const QString details = DetailsOf(body.isArray() ? QJsonValue(body.array()) : QJsonValue(body.object()));
  return QString("Response kod %1: %2").arg(answer.Status).arg(answer.Reason) +
         (details.isEmpty() ? "" : "\r\n\r\n(" + details + ')');
}

static QStringList LinesOf(const QJsonValue& organisation) {
  if (!organisation.isObject()) throw Error("Organizace nebyla nalezena.");
  QStringList lines{ "nazev=" + organisation["SbjNazev"].toString() };
  for (const QJsonValue& address : organisation["Adresy"].toArray()) {
    // Goes through toVariant because a JSON number would turn into an empty text with toString
    // alone.
    const auto of = [&](const char* key) { return address[key].toVariant().toString(); };
    if (of("Sidlo") != "+") continue;
    QStringList countries;
    // Several countries may share the three-letter code. Their KODs are joined with commas, and an
    // unknown code leaves "zem=" empty.
    for (Dataset& country :
         Rows("select KOD from ZEM where ALFAKOD3 = :CODE order by KOD", { { "CODE", of("ZmeId").trimmed() } }))
      countries << country["KOD"].Text();
    lines << "ulice=" + of("Ul") << "cpori=" + of("Cp") << "psc=" + of("Psc") << "obec=" + of("MstNazev")
          << "zem=" + countries.join(',');
  }
  return lines;
}

void LookupOrganisationByIcoDic(const QString& ico, const QString& dic, QStringList& lines) {
  constexpr qint64 kLongestAnswer = 4 << 20;
  if (ico.isEmpty() && dic.isEmpty()) return lines.clear();
  const QString question = QString("ekjid=1&extsys=STD&") + (ico.isEmpty() ? "dic=" : "ico=") +
                           QUrl::toPercentEncoding(ico.isEmpty() ? dic : ico);
  try {
    if (ParBbmOrgUrl.isEmpty()) throw Error("Není nastavena adresa registru organizací (PARINST.PIBBMORGURL).");
    const HttpAnswer answer =
        ExchangeWithPartner({ .Address = ParBbmOrgUrl + (ParBbmOrgUrl.contains('?') ? '&' : '?') + question,
                              .Headers = { { "Accept", "application/json" } },
                              .UserName = ParBbmOrgLogin,
                              .Password = ParBbmOrgHeslo,
                              .Limit = kLongestAnswer });
    if (answer.Status != 200) return ReportPartnerFailure(RefusalOf(answer), "LookupOrganisationByIcoDic");
    // at(0) of an empty array, or of an answer that is no array, is undefined, which LinesOf
    // reports as not found. It throws before anything is appended.
    lines += LinesOf(JsonOf(answer).array().at(0));
  } catch (const Error& error) {
    ReportPartnerFailure("API error: " + error.Text, "LookupOrganisationByIcoDic");
  }
}
