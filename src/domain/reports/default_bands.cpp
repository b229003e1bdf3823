/*
 * Derives the groups of a report from its sort and composes the items of its standard bands.
 * FillGroupLevels matches the sorted columns with catalogue fields and stores them in Groups;
 * AddDefaultBands then writes a head and a foot for them. The two share the SortLines of the
 * report, so both have to see the same sort.
 */
#include "domain/reports/default_bands.h"

#include "common/text/text_functions.h"
#include "domain/letters/print_page_state.h"
#include "domain/reports/layout_lines.h"

// Several fields may print one column: the one that the sort names comes first, then one that sorts offer.
static const CatalogueField* FieldOfSort(const FieldCatalogue& catalogue, const QString& column,
                                         const QString& number) {
  // An exact field number ends the search. Otherwise the last field with Sorts wins, or the first
  // match when none has it: with 5 (no Sorts), 7 and 9 (both Sorts), an unknown number gives 9.
  // Null means that the catalogue lacks the column.
  const CatalogueField* best = nullptr;
  for (const CatalogueField& field : catalogue) {
    if (field.Sql.compare(column, Qt::CaseInsensitive) != 0) continue;
    if (field.Number == number) return &field;
    if (!best || field.Sorts) best = &field;
  }
  return best;
}

// Level is the position in the sort, not in Groups. When the second of three columns has no field,
// the levels are 0 and 2.
void FillGroupLevels(InformaceOSestavach& report) {
  report.Groups.clear();
  const QStringList order = SplitColumns(report.OrderBy);
  for (int level = 0; level < std::min<qsizetype>(order.size(), kGroupLevels); ++level) {
    // A sort by the name of a code orders by a subquery; its line still names the column.
    const QString line = report.SortLines.value(level);
    // Without a sort line the column is taken from the ORDER BY text itself, freed of its sort
    // keywords.
    const QString column = line.isEmpty() ? StripSortKeywords(order[level]) : GetSortItemColumn(line);
    const CatalogueField* field = FieldOfSort(report.Catalogue, column.trimmed(), GetSortItemFieldNo(line));
    if (field) report.Groups.push_back({ level, *field });
  }
}

// A coded field prints in mode 1 at width 20, whatever its own width. Others keep their width: "8"
// stays "8", and an empty one becomes "20".
static QString GroupItem(const CatalogueField& field) {
  const bool coded = !field.CodeList.isEmpty();
  return ComposeDataItem(field, { .Width = coded || field.Width.isEmpty() ? "20" : field.Width,
                                  .Mode = coded ? 1 : 0,
                                  .Function = field.Function,
                                  .Heading = field.Heading,
                                  .HeadingFont = DefaultPrintFontSpec });
}

void AddDefaultBands(InformaceOSestavach& report, bool newReport) {
  const QString rule = ComposeSpecialItem(itRule), count = ComposeSpecialItem(itCount);
  // Only a new report gets these two bands; a stored one keeps its own. Level -1 marks bands
  // outside groups, and the third argument tells foot from head.
  if (newReport) {
    report.SetSection(BandKind::Report, -1, true, { rule, ComposeTextItem("Celkový počet:"), count });
    report.SetSection(BandKind::Page, -1, false,
                      { ComposeSpecialItem(itDate), ComposeSpecialItem(itTime), ComposeSpecialItem(itCentre),
                        ComposeTextItem({}, itTitle), ComposeSpecialItem(itRight), ComposeTextItem("Str."),
                        ComposeSpecialItem(itPage) });
  }
  QStringList names;  // of this level and those above it
  for (const GroupLevel& group : report.Groups) {
    // Levels rise through Groups, so once one has no sort line the later ones have none either.
    if (group.Level >= report.SortLines.size()) break;
    // The list grows from level to level: the band of the second group names the first group, a
    // comma and then itself.
    if (!names.isEmpty()) names << ComposeTextItem(" ,  ");
    names << ComposeTextItem(group.Field.Heading) << GroupItem(group.Field);
    // The items are appended to a temporary list, so `names` stays free of rules and counts for
    // the next level.
    report.SetSection(BandKind::Group, group.Level, false,
                      QStringList{ ComposeSpecialItem(itNewLine) } << names << rule);
    report.SetSection(BandKind::Group, group.Level, true,
                      QStringList{ rule } << names << ComposeTextItem(" - počet:") << count);
  }
}
