/*
 * Turns a typed value, a code or a list of keys into catalogue items whose conditions already
 * carry their SQL. WithValue, WithCode and WithKeys work on their own copy of the item, drop the
 * conditions it had, build new ones through ConditionOn and Add, and finish in InUse. StudyingItem
 * does the same for a variant stored in the database. ParseIdList checks typed text and answers
 * either a problem for the user or keys as digit strings.
 */
#include "domain/filters/quick_selection_conditions.h"

#include <QRegularExpression>

#include "domain/filters/quick_selection_items.h"
#include "platform/data/query.h"

// An item of type F keeps the text that NaplnRadek took from its heading; for the others the text
// is composed from the conditions, so these must be complete before the call.
TPolozka_Row InUse(TPolozka_Row item) {
  item.aktivni = item.zmeneno = true;
  if (item.typ != "F") item.PodminkyText = ConditionsText(item);
  return item;
}

// The catalogue row whose expression takes the value, or the column itself.
static TPodm_Row ConditionOn(const TPolozka_Row& item, ConditionKind kind) {
  TPodm_Row condition{ .PolTyp = item.typ, .PolCislo = item.cislo, .Typ = kind };
  if (item.DTyp == "V" || item.DTyp == "G") condition.Identifikator = item.bcislo;
  condition.Promenna = item.DTyp == "V" ? "#POCET#" : item.DTyp == "G" ? QString() : item.SQLDotaz;
  return condition;
}

// The SQL is built last, from the finished condition, so a field set after this call would not
// reach it.
static void Add(TPolozka_Row& item, TPodm_Row condition) {
  condition.SQL = BuildConditionSql(condition, item);
  item.podminky.push_back(std::move(condition));
}

TPolozka_Row WithValue(TPolozka_Row item, const QString& typed, const MatchHow& how) {
  TPodm_Row condition = ConditionOn(item, ckMatch);
  condition.Hodnota1 = StoredValue(typed);
  condition.Relace = MatchCode(how);
  // ConditionText reads the condition itself, so the value and the relation have to be filled in
  // before it.
  condition.PodminkaText = ConditionText(condition);
  item.podminky.clear();
  Add(item, condition);
  return InUse(std::move(item));
}

TPolozka_Row WithCode(TPolozka_Row item, const QString& code) {
  TPodm_Row condition = ConditionOn(item, ckCode);
  condition.Hodnota1 = condition.PodminkaText = code;
  item.podminky.clear();
  Add(item, condition);
  return InUse(std::move(item));
}

TPolozka_Row WithKeys(TPolozka_Row item, const QStringList& keys) {
  item.podminky.clear();
  for (const QString& key : keys) {
    TPodm_Row condition = ConditionOn(item, ckMatch);
    condition.Hodnota1 = condition.PodminkaText = key;
    condition.Relace = MatchCode({ .AccentSensitive = true, .CaseSensitive = true });
    // The size before adding numbers the conditions from 0: keys 12 and 15 get 0 and 1.
    condition.Poradi = int(item.podminky.size());
    Add(item, condition);
  }
  return InUse(std::move(item));
}

std::vector<TPolozka_Row> ReadCatalogueItems(const QString& condition, const QVariantMap& values) {
  Query rows;
  rows.SetSql("select * from FF where " + condition);
  rows.Bind(values);
  std::vector<TPolozka_Row> items;
  for (rows.Open(); !rows.Eof(); rows.Next()) items.push_back(NaplnRadek(rows));
  return items;
}

TPolozka_Row StudyingItem() {
  std::vector<TPolozka_Row> items = ReadCatalogueItems("VSELE = 'STUD' and TYP = 'P' and CISLO = '21'");
  Query variant;
  variant.SetSql("select ID, NAZEV, SQL from VARIANTY where TABULKA = 'STUD' and KLIC = 20");
  variant.Open();
  if (items.empty() || variant.Empty()) throw Error("V definici filtrů chybí podmínka \"Jen studující\".");
  // The copy lends BuildConditionSql the SQL of the variant, while the item that is returned keeps
  // its own SQLDotaz.
  TPolozka_Row item = std::move(items.front()), condition = item;
  condition.SQLDotaz = variant["SQL"].Text();
  TPodm_Row studying{ .PolTyp = item.typ,
                      .PolCislo = item.cislo,
                      .Identifikator = variant["ID"].Text(),
                      .PodminkaText = variant["NAZEV"].Text(),
                      .Typ = ckVariant };
  studying.SQL = BuildConditionSql(studying, condition);
  item.podminky = { studying };
  return InUse(std::move(item));
}

IdList ParseIdList(const QString& typed) {
  // At most nine digits, so that a key still fits an int: KeysOfNobody compares keys as numbers.
  static const QRegularExpression number("^[0-9]{1,9}$");
  const QString text = typed.trimmed().replace('\n', ',');  // a column of a sheet
  if (text.size() > LongestIdList)
    return {
      QString("Seznam ID může mít nejvýše %1 znaků. Zadaný seznam má %2 znaků.").arg(LongestIdList).arg(text.size())
    };
  if (text.isEmpty()) return { "Zadejte alespoň jedno ID. Více ID oddělte čárkami." };
  IdList list;
  for (const QString& part : text.split(',')) {
    const QString key = part.trimmed();
    // Each earlier part has become a key, so the next place is one more than their count: "12,,15"
    // is refused at position 2.
    const qsizetype place = list.Keys.size() + 1;
    if (key.isEmpty()) return { QString("ID na pozici %1 je prázdné. Zkontrolujte oddělení čárkami.").arg(place) };
    if (!number.match(key).hasMatch()) return { QString("ID na pozici %1 není platné číslo.").arg(place) };
    list.Keys << key;
  }
  return list;
}
