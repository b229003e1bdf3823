/*
 * Pairs a column of a study with the column of its day, changes both together and builds the
 * history row of a former value. FindDatedValue supplies the pair that SetDatedValue and
 * FormerValue work with.
 */
#include "domain/rules/dated_values.h"

#include "platform/data/dataset.h"

const DatedValue* FindDatedValue(const QString& column) {
  static constexpr DatedValue values[] = {
    { "SFST", "SDDRUHFST", "F" },     { "SOBOR", "SDOBOR", "O" },       { "SVYOBEC", "SDVYOBEC", "M" },
    { "SVYJAZYK", "SDVYJAZYK", "J" }, { "SFINANCE", "SDFINANCE", "N" }, { "SSTAVPHDSTIP", "SDSTAVPHDSTIP", "G" },
    { "SUCIT", "SDUCIT", "S" },       { "SUCIT2", "SDUCIT2", "K" },
  };
  const auto found = std::find_if(std::begin(values), std::end(values),
                                  [&](const DatedValue& value) { return column == QLatin1String(value.Column); });
  // The pointer stays valid after the return because the table is static.
  return found == std::end(values) ? nullptr : found;
}

void SetDatedValue(Dataset& study, const DatedValue& column, const QVariant& value, const QDate& since) {
  const QString before = study[column.Column].Text();
  study[column.Column].Set(value);
  // Compared with what the dataset holds after the set, so a value that reads the same there is no
  // change.
  if (study[column.Column].Text() != before) study[column.Since].Set(since);
}

HistoryRow HistoryOf(const FormerValue& former) {
  // SUCIT and SUCIT2 give type U even when a correction day is filled, and the row then keeps the
  // former Since.
  const bool teacher = QLatin1String(former.Column.Column).startsWith(QLatin1String("SUCIT"));
  const bool corrected = !teacher && !former.Corrected.isNull();
  return { .Type = teacher     ? "U"
                   : corrected ? "N"
                               : "M",
           .Subtype = former.Column.Subtype,
           .Since = corrected ? former.Corrected : former.Since,
           .Info = former.Value };
}
