/*
 * Rewrites stored layouts and fills in the archived names of studies. ForEachItem walks the lines
 * of a layout and hands over items to be changed in place, remembering the band and marker above
 * them. RefreshLayout uses it to take over the present catalogue data while keeping the choices
 * made in the report, and RestructureLayout to add the field number column to old lines. Both work
 * on copies and return the result, so storing it is left to the caller. FillArchiveNames, in
 * contrast, writes to the database directly.
 */
#include "domain/reports/layout_maintenance.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/reports/layout_lines.h"

// Calls `visit` for every line that is an item of a section or of the sort, with the marker above it: "$" or "%".
static void ForEachItem(QStringList& lines,
                        const std::function<void(QString& line, QChar marker, bool ofDetail)>& visit) {
  // Still null before the first marker and '*' right after a band line; items in either place are
  // not visited.
  QChar marker;
  bool ofDetail = false;
  // The first line of a layout text is reserved and holds no item.
  for (qsizetype i = 1; i < lines.size(); ++i) {
    if (const QChar own = GetLayoutMarker(lines[i]); !own.isNull()) {
      marker = own;
      // The digit after the asterisk is the kind of the band, and 5 takes its fields from the
      // detail catalogue. The sort stands before the bands and therefore uses the master.
      if (own == '*') ofDetail = GetCharAt(lines[i], 2) == '5';
    } else if (marker == '$' || marker == '%') {
      visit(lines[i], marker, ofDetail);
    }
  }
}

// ---- from the catalogue

static QString RefreshedDataItem(const QString& line, const CatalogueField& field) {
  const bool number = field.DataType == 'I';
  QChar flag = GetCharAt(line, 47);
  // The field may have changed its type since the line was written: capitals make no sense for a
  // number, nor a sum for anything else. The centring flags stay.
  if ((flag == 'U' && number) || (flag == 'x' && (!number || field.Function == "5"))) flag = ' ';
  // The decimals are the choice of whoever made the report; the catalogue knows nothing of them.
  const int function = GetLayoutItemFunction(line);
  // Only functions 101 to 109 are kept, and only while the catalogue prescribes none of its own.
  const bool ownDecimals = number && field.Function.isEmpty() && function >= 101 && function <= 109;
  const bool hasModes = field.Coded() || field.DataType == 'D';
  const QString fresh =
      ComposeDataItem(field, { .Flag = flag,
                               .Mode = hasModes ? std::max(0, GetCharAt(line, 58).digitValue()) : 0,
                               .Function = ownDecimals ? QString::number(function) : field.Function });
  // Padding to 255 keeps the pieces below in their columns even when the old line is shorter.
  const QString old = PadRight(line, 255);  // its type, width, heading, number and places stay
  // Taken from the catalogue are columns 1 to 40, 47 to 61, 141 to 199 and 225 to 255; the old
  // line supplies 41 to 46, 62 to 140 and 200 to 224. The lengths must add up to 255, or the later
  // spans shift.
  return fresh.left(40) + old.mid(40, 6) + fresh.mid(46, 15) + old.mid(61, 79) + fresh.mid(140, 59) + old.mid(199, 25) +
         fresh.mid(224);
}

RefreshedLayout RefreshLayout(const QStringList& lines, const FieldCatalogue& master, const FieldCatalogue& detail) {
  static const QStringList leftAlone{ "139",  "142",  "318",  "643",  "2023", "2024",
                                      "2025", "3087", "3088", "3089", "3090", "3091" };  // of the master
  RefreshedLayout layout{ lines };
  QStringList sort;
  ForEachItem(layout.Lines, [&](QString& line, QChar marker, bool ofDetail) {
    const QString number = marker == '%' ? GetSortItemFieldNo(line) : GetLayoutItemFieldNo(line);
    const CatalogueField* field = FindCatalogueField(ofDetail ? detail : master, number);
    // The exception holds for master fields only; the same number in a detail band is still
    // refreshed.
    if (!ofDetail && leftAlone.contains(number)) field = nullptr;
    if (marker == '%') {
      if (field)
        line = PadOrCut(field->Name, 40) + PadOrCut(number, 5) + field->SubType + PadOrCut(field->CodeList, 8) +
               field->Sql;
      // Runs also for an item without a catalogue field, so the caption names the whole sort in
      // its order.
      sort << GetSortItemCaption(line);
    } else if (field && GetLayoutItemType(line) == itData) {
      line = RefreshedDataItem(line, *field);
    } else if (field && GetLayoutItemType(line) == itPageSum) {
      // Replaces just the expression, the data type and the short name, columns 141 to 199.
      line = line.left(140) + ComposePageSumItem(*field).mid(140, 59) + line.mid(199);
    }
  });
  layout.SortCaption = sort.join(',');
  return layout;
}

// ---- old layouts

// Three old numbers stood for several fields each; a further digit tells them apart.
static QString NumberEnding(const QString& number, const QString& column, const QString& reportCode) {
  static const QHash<QString, QString> own{ { "100", "SFAK" }, { "101", "SREF" }, { "102", "SPRUKAZ" } };
  static const QHash<QString, QString> endings{ { "SUCIT2", "0" },    { "DVEDOUCI", "1" },  { "DOPONENT", "2" },
                                                { "VPLATIOD", "2" },  { "DOPONENT2", "3" }, { "VPLATIDO", "3" },
                                                { "DOPONENT3", "4" }, { "DOPONENT4", "5" }, { "KUOSCISLO", "6" },
                                                { "KUBODY2", "7" },   { "KUPOSTUP", "9" } };
  // Number 100 with column SUCIT2 becomes 1000, and 101 with DVEDOUCI becomes 1011. In report STUD
  // the number keeps its three digits when the column is its own, and a column that is not listed
  // adds nothing.
  return !own.contains(number) || (reportCode == "STUD" && own[number] == column) ? QString() : endings.value(column);
}

std::optional<QStringList> RestructureLayout(const QStringList& lines, const QString& reportCode) {
  QStringList changed = lines;
  bool present = false;
  ForEachItem(changed, [&](QString& line, QChar marker, bool) {
    const ItemType type = GetLayoutItemType(line);
    if (marker != '$') return;
    // Lines that ComposeDataItem makes are 255 long, so a single one of that length shows that the
    // layout has the present form.
    present = present || (IsDataItem(type) && line.size() >= 255);
    if (type != itData && type != itPageSum) return;
    const QString number = line.mid(41, 3), column = line.mid(140, 48).trimmed().toUpper();
    // The old number in columns 42 to 44 is copied into 200 to 204 but also stays where it was,
    // which GetLayoutItemWidth allows for.
    line = PadRight(line, 199).insert(199, PadOrCut(number + NumberEnding(number, column, reportCode), 5));
  });
  // Known only after the whole pass; the changes made to the copy until then are thrown away.
  return present ? std::nullopt : std::optional(changed);
}

// ---- names at the end of a study

QStringList FillArchiveNames(const std::function<void(int done)>& progress) {
  // Picks the highest journal row dated up to the end of the day in SDSTAV, or the lowest one when
  // the journal begins later. The left join keeps studies without any journal row, so that they
  // can be reported.
  static const QString names = R"(
    select SIDENT, SOIDENT, z.MASTER_ID, z.OPRIJMENI, z.OJMENO, z.OTITUL, z.OTITULZA, z.OPOHL
      from STUDIUM
      left join ZZZL_OSOBA z on z.OIDENT = SOIDENT and z.MASTER_ID = nvl(
             (select max(MASTER_ID) from ZZZL_OSOBA e where e.OIDENT = SOIDENT and e.ODT < trunc(SDSTAV) + 1),
             (select min(MASTER_ID) from ZZZL_OSOBA f where f.OIDENT = SOIDENT))
     where SSTAV in ('A', 'Z') and SARCPRIJMENI is null
     order by SIDENT)";
  // Asks again for an empty SARCPRIJMENI, so a name filled in since the select is not overwritten.
  static const QString fill = R"(
    update STUDIUM
       set SARCPRIJMENI = :OPRIJMENI, SARCJMENO = :OJMENO, SARCTITUL = :OTITUL, SARCTITULZA = :OTITULZA, SARCPOHL = :OPOHL
     where SIDENT = :SIDENT and SARCPRIJMENI is null)";
  QStringList missing;
  for (Dataset& row : Rows(names)) {
    QVariantMap values;
    for (const char* column : { "SIDENT", "OPRIJMENI", "OJMENO", "OTITUL", "OTITULZA", "OPOHL" })
      values[column] = row[column].Value();
    if (row["MASTER_ID"].IsNull()) {
      // A person with several such studies is listed once for each.
      missing << row["SOIDENT"].Text();
    } else {
      Change(fill, values);
    }
    progress(row.Row() + 1);
  }
  return missing;
}
