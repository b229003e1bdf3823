/*
 * Packs the choices of a condition into short letter codes and cuts a numbered part out of a text.
 * The SQL and caption builders give fixed results whatever their arguments: BuildFilterWhere a
 * condition that holds for every row, the others an empty string. ValidateConditionValue answers
 * false.
 */
#include "filters/filter_sql_builder.h"

// The position tells the meaning: place, accents, case. With both flags set the code ends in DP,
// with neither in NN.
QString MatchCode(const MatchHow& how) {
  return QString(QChar(how.Where)) + (how.AccentSensitive ? 'D' : 'N') + (how.CaseSensitive ? 'P' : 'N');
}

QString RangeCode(bool lowerIncluded, bool upperIncluded) { return QString(lowerIncluded ? "V" : "N") + (upperIncluded ? "V" : "N"); }

// A value with % or _ is a pattern, L, otherwise R; X stands for an empty second value. "No%" and
// "" give LX, "A" and "B_" give RL.
QString ListCode(const QString& value1, const QString& value2) {
  const auto pattern = [](const QString& value) { return value.contains('%') || value.contains('_'); };
  return QString(pattern(value1) ? "L" : "R") + (value2.isEmpty() ? "X" : pattern(value2) ? "L"
                                                                                          : "R");
}

QString BuildConditionSql(const TPodm_Row&, const TPolozka_Row&) { return {}; }
QString BuildItemSql(const TPolozka_Row&) { return {}; }
QString BuildFilterWhere(const std::vector<TPolozka_Row>&, const std::vector<TPolozka_Row>&, tCo) { return "((1=1)\n)"; }
QString BuildSortOrderBy(const std::vector<TTrideniPol_Row>&, tCo) { return {}; }
QString BuildSortSingleItems(const std::vector<TTrideniPol_Row>&) { return {}; }
QString BuildSortItemList(const std::vector<TTrideniPol_Row>&) { return {}; }
QString BuildSortCaption(const std::vector<TTrideniPol_Row>&) { return {}; }
QString BuildFilterCaption(const std::vector<TPolozka_Row>&, const TPolozka_Row*) { return {}; }
QString ItemCaption(const TPolozka_Row&) { return {}; }
QString ConditionsText(const TPolozka_Row&) { return {}; }
QString ConditionText(const TPodm_Row&, const QString&) { return {}; }
bool ValidateConditionValue(TEdit&, bool, const TPolozka_Row&) { return false; }
// Counts from 0: part 1 of "a;b" is "b". A number out of range gives an empty string.
QString GetNthPart(const QString& text, int number, const QString& separator) { return text.split(separator).value(number); }
