/*
 * Turns the rows of a sort into an ORDER BY list and the rows of a filter into captions for the
 * user. Sort rows become SQL expressions, plain lists or fixed-width lines. For filters,
 * BuildFilterCaption asks ItemCaption for each active item, which in turn joins the texts of its
 * conditions through ConditionsText. ConditionText makes the text of a single condition from its
 * type, relation code and values.
 */
#include "common/text/text_functions.h"
#include "domain/filters/filter_sql_builder.h"

// ---- sorts

// Years of study are stored as texts, in which 10 would come before 2.
static const QStringList kYearsInText{ "SROC", "SNROC", "HROC", "BROC" };

QString BuildSortOrderBy(const std::vector<TTrideniPol_Row>& items, tCo table) {
  QStringList fields;
  for (const TTrideniPol_Row& item : items) {
    QString field = item.SQLVysledek;
    // The order of the branches matters: sorting by name replaces the code with a subselect, so
    // the padding of numbers below applies only to fields sorted by their own value.
    if (item.TrNazev && item.TrInum) {
      field = QString("(select inazev from inum where inum = '%1' and ikod = %2)").arg(item.Inum, field);
    } else if (item.TrNazev) {
      // Inside the subselect a bare OBOR would mean the code list's own column if it has one, so
      // the outer table is named.
      const bool ambiguous = table == tbFDOPARAM && field.toUpper() == "OBOR";
      // "max", as courses have the same code in several years.
      field = QString("(select max(nazev) from %1 where kod = %2)")
                  .arg(item.Ciselnik, (ambiguous ? "FDOPARAM." : "") + field);
    } else if (kYearsInText.contains(field, Qt::CaseInsensitive)) {
      field = "LPad(" + field + ", 2, '0')";
    } else if (HoldsNumbersInText(field)) {
      // Group 10 does not stand behind group 1; one with a letter keeps its place.
      field = "LPad(regexp_substr(" + field + ", '^[0-9]+'), 10, '0') || " + field;
    }
    fields << field + (item.TrDesc ? " DESC" : "") + (item.TrNull ? " NULLS LAST" : "");
  }
  return fields.join(", ");
}

static QString Joined(const std::vector<TTrideniPol_Row>& items, QString TTrideniPol_Row::*text) {
  QStringList texts;
  for (const TTrideniPol_Row& item : items) texts << item.*text;
  return texts.join(',');
}

QString BuildSortSingleItems(const std::vector<TTrideniPol_Row>& items) {
  return Joined(items, &TTrideniPol_Row::SQLVysledek);
}

QString BuildSortCaption(const std::vector<TTrideniPol_Row>& items) { return Joined(items, &TTrideniPol_Row::Nazev); }

QStringList BuildSortItemList(const std::vector<TTrideniPol_Row>& items) {
  QStringList lines;
  for (const TTrideniPol_Row& item : items) {
    // The columns take 40, 5, 1 and 8 characters, so the SQL text starts at offset 54.
    lines << PadOrCut(item.Nazev, 40) + PadOrCut(item.Kod, 5) + PadOrCut(item.DPodTyp, 1) + PadOrCut(item.Ciselnik, 8) +
                 item.SQLVysledek;
  }
  return lines;
}

// ---- captions

QString BuildFilterCaption(const std::vector<TPolozka_Row>& items, const TPolozka_Row* extra) {
  QString caption;
  for (const TPolozka_Row& item : items) {
    if (!item.aktivni) continue;
    caption += ItemCaption(item);
    if (extra) caption += ';' + ItemCaption(*extra);
    if (&item != &items.back()) caption += ';';
  }
  return caption.left(500);
}

QString ItemCaption(const TPolozka_Row& item) {
  if (item.typ == "F") return item.Nadpis;
  return item.typ == "P" ? item.Nadpis + ':' + ConditionsText(item) : QString();
}

QString ConditionsText(const TPolozka_Row& item) {
  QStringList conditions;
  for (const TPodm_Row& condition : item.podminky) conditions << condition.PodminkaText;
  QString text = conditions.join(", ");
  // One linked row with another value is enough.
  if (item.negace) text = (item.Vazba.isEmpty() ? "Ne(" : "Jiné než (") + text + ')';
  // Filled or unfilled stands before the conditions: with one condition "5" the text is "Vyplněno,
  // 5", and without conditions just "Vyplněno".
  if (!item.vyplneno && !item.nevyplneno) return text;
  return (item.vyplneno ? "Vyplněno" : "Nevyplněno") + (text.isEmpty() ? text : ", " + text);
}

QString ConditionText(const TPodm_Row& condition, const QString& variantName) {
  const QString value1 = TypedValue(condition.Hodnota1), value2 = TypedValue(condition.Hodnota2),
                &code = condition.Relace;
  switch (condition.Typ) {
    case ckMatch: {
      const QString full = FullMatchCode(code);
      // A code starting with Z fixes the start and gives "~ab%" for ab, K fixes the end and gives
      // "~%ab", and R fixes both. Other codes give "~%ab%".
      const QString before = full.mid(1) == "DP" ? "" : "~";
      const bool start = full.startsWith('R') || full.startsWith('Z'),
                 end = full.startsWith('R') || full.startsWith('K');
      return before + (start ? "" : "%") + value1 + (end ? "" : "%");
    }
    case ckInterval: {
      // V at either end of the code makes that bound inclusive: VV with 1 and 5 gives "<1..5>". A
      // missing bound is shown as N, so VV with only 1 gives "<1..N)".
      const QString close = code.endsWith('V') ? ">" : ")";
      if (value1.isEmpty()) return "(-N.." + value2 + close;
      const QString lower = (code.startsWith('V') ? "<" : "(") + value1 + "..";
      return lower + (value2.isEmpty() ? "N)" : value2 + close);
    }
    case ckList:
      if (code.endsWith('X')) return value1;
      return code.size() == 2 ? '<' + value1 + ".." + value2 + '>' : QString();
    case ckVariantWithArguments:
      return variantName + '(' + value1 + (value2.isEmpty() ? "" : ',' + value2) + ')';
    case ckPlaceholder:
      return "Zástupné hodnoty";
    default:
      return {};
  }
}
