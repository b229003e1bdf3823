/*
 * Translates between report items and text lines with fixed columns counted from 1. The getters
 * cut a value out by its span, and the Compose functions build a line from left to right, padding
 * it up to the next span. The letter in column 41 decides how the columns after it are read, so
 * the spans of different item types overlap. An expression too long for its span is replaced by a
 * reference to its field, which is resolved through the catalogue on reading. The functions for
 * select lists split column lists at their outer commas and gather them without repeats.
 */
#include "domain/reports/layout_lines.h"

#include "common/sql/code_table_columns.h"
#include "common/sql/sql_dialect.h"
#include "common/text/text_functions.h"
#include "domain/reports/field_catalogue.h"
#include "platform/one_of.h"

// ---- select lists

QStringList SplitColumns(const QString& columns) {
  // The list starts with one empty part so that back() is valid from the first character; parts
  // that stay empty are dropped at the end.
  QStringList parts{ "" };
  int depth = 0;
  QChar quote;
  for (const QChar c : columns) {
    // Only the character that opened a literal closes it, so commas and brackets inside do not
    // count. A doubled quote closes the literal and opens it again at once, which comes to the
    // same.
    if (!quote.isNull()) {
      if (c == quote) quote = QChar();
    } else if (c == '"' || c == '\'') {
      quote = c;
    } else if (c == '(' || c == ')') {
      depth += c == '(' ? 1 : -1;
    } else if (c == ',' && depth == 0) {
      parts << "";
      // The separating comma goes into no part: "NVL(A,0), B" gives "NVL(A,0)" and "B", because
      // the first comma stands at depth 1.
      continue;
    }
    parts.back() += c;
  }
  for (QString& part : parts) part = part.trimmed();
  parts.removeAll("");
  return parts;
}

void AddSelectColumns(const QString& columns, QStringList& selectList) {
  for (const QString& column : SplitColumns(columns)) {
    // The first entry gets a blank and later ones a comma, so the entries can follow one another
    // directly in a select.
    if (IndexOfColumnItem(selectList, column) < 0) selectList << (selectList.isEmpty() ? ' ' : ',') + column;
  }
}

void CollectSelectColumns(const QStringList& lines, QStringList& selectList, bool prepare) {
  if (!prepare) selectList.clear();
  for (const QString& line : lines) {
    const QString column = GetSortItemColumn(line);
    AddSelectColumns(prepare ? PrepareSql(column) : column, selectList);
  }
}

QString GetSortItemCaption(const QString& line) { return line.left(40).trimmed(); }
QString GetSortItemFieldNo(const QString& line) { return line.mid(40, 5).trimmed(); }
// The expression runs from column 55 to the end of the line; RefreshLayout writes sort lines in
// the same form.
QString GetSortItemColumn(const QString& line) { return StripSortKeywords(CopyFrom(line, 55)); }

// ---- reading item lines

namespace {
struct Span {  // columns of a line, counted from 1, both included
  int First, Last;
  int Length() const { return Last - First + 1; }
};
// Which spans apply depends on the type: in a run, column 42 is the character and 43 to 45 the
// count, while in a data item 42 to 46 hold the width.
constexpr Span kCaption{ 1, 40 }, kFont{ 42, 80 }, kText{ 42, 141 }, kWidth{ 42, 46 }, kDown{ 47, 51 },
    kCount{ 43, 45 }, kAnchor{ 46, 48 }, kCodeList{ 48, 57 }, kMode{ 58, 58 }, kFunction{ 59, 61 }, kHeading{ 62, 101 },
    kHeadingFont{ 102, 140 }, kSql{ 141, 188 }, kShortName{ 190, 199 }, kFieldNo{ 200, 204 }, kName{ 225, 255 };
constexpr int kType = 41, kFlag = 47, kDataType = 189;
const QString kReference = "** P ";  // stands for an expression that is too long, before the number of its field

QString Raw(const QString& line, Span span) { return line.mid(span.First - 1, span.Length()); }
QString Trimmed(const QString& line, Span span) { return Raw(line, span).trimmed(); }

int NumberOf(const QString& text, const QString& line) {
  bool isNumber = false;
  const int number = text.toInt(&isNumber);
  // Blank text is no number either, so a line cut off before the span ends up here.
  // IsLayoutItemWhole relies on this throw.
  if (!isNumber) throw Error("Položka sestavy \"" + GetLayoutItemCaption(line) + "\" je poškozená.");
  return number;
}

int Number(const QString& line, Span span) { return NumberOf(Trimmed(line, span), line); }

QString With(const QString& line, Span span, const QString& value) {
  // A line shorter than the span is first padded up to it, and what stands behind the span keeps
  // its place. On a short line the result ends exactly at span.Last, which the Compose functions
  // use to append the next column.
  return PadOrCut(line, span.First - 1) + PadOrCut(value, span.Length()) + line.mid(span.Last);
}
}  // namespace

bool IsDataItem(ItemType type) { return type == itData || type == itLongText; }
bool IsPlacedItem(ItemType type) { return IsOneOf(QChar(type), "ADEKLPRSTUWYZ"); }
bool IsLineEnd(ItemType type) { return IsOneOf(QChar(type), "BGMN"); }
bool IsHeadFootSpecial(ItemType type) { return IsOneOf(QChar(type), "ABDEKLRSY"); }

// The name of a field may begin like a marker, but its line is longer.
QChar GetLayoutMarker(const QString& line) { return line.size() < kType && IsOneOf(line, "*$%") ? line[0] : QChar(); }

ItemType GetLayoutItemType(const QString& line) { return ItemType(GetCharAt(line, kType).toLatin1()); }
QString GetLayoutItemCaption(const QString& line) { return Trimmed(line, kCaption); }
QString GetLayoutItemParam(const QString& line) { return Raw(line, kFont); }
QPoint GetLayoutItemShift(const QString& line) { return { Number(line, kWidth), Number(line, kDown) }; }

int GetLayoutItemWidth(const QString& line) {
  const QString text = Trimmed(line, kWidth);  // in old lines three characters of a field number come first
  // Present lines have at most three digits here, so longer text must be the old form: "12320" is
  // field number 123 and width 20.
  return NumberOf(text.size() > 3 ? text.mid(3) : text, line);
}

QString GetLayoutItemText(const QString& line) { return Trimmed(line, kText); }
QChar GetLayoutItemChar(const QString& line) { return GetCharAt(line, kText.First); }
int GetLayoutItemCount(const QString& line) { return Number(line, kCount); }
QString GetLayoutItemCharRun(const QString& line) { return { GetLayoutItemCount(line), GetLayoutItemChar(line) }; }
int GetLayoutItemAnchor(const QString& line) { return Number(line, kAnchor); }
QString SetLayoutItemAnchor(const QString& line, int anchor) { return With(line, kAnchor, QString::number(anchor)); }
bool IsLayoutItemUpper(const QString& line) { return IsOneOf(GetCharAt(line, kFlag), "CU"); }
bool IsLayoutItemCentred(const QString& line) { return IsOneOf(GetCharAt(line, kFlag), "Cc"); }
bool IsLayoutItemSummed(const QString& line) { return GetCharAt(line, kFlag) == 'x'; }
int GetLayoutItemMode(const QString& line) { return Number(line, kMode); }

QString GetLayoutItemCodeList(const QString& line) {
  const QString name = Trimmed(line, kCodeList);
  // ComposeDataItem writes a name that it had to cut in lower case, so a small first letter means
  // that the full name must be looked up. If the lookup finds nothing, the cut name is used in
  // capitals.
  const QString whole = GetCharAt(name, 1).isLower() ? GetFullCodeTableName(name) : QString();
  return whole.isEmpty() ? name.toUpper() : whole;
}

// Unlike Number, this does not throw: a blank or unreadable function counts as 0.
int GetLayoutItemFunction(const QString& line) { return Trimmed(line, kFunction).toInt(); }
QString GetLayoutItemHeading(const QString& line) { return Trimmed(line, kHeading); }
QString GetLayoutItemHeadingFont(const QString& line) { return Raw(line, kHeadingFont); }
QString SetLayoutItemHeadingFont(const QString& line, const QString& font) { return With(line, kHeadingFont, font); }

QString GetLayoutItemSql(const QString& line, const QStringList& tables) {
  const QString sql = Trimmed(line, kSql);
  if (!sql.startsWith(kReference)) return sql;
  for (const QString& table : tables) {
    // The first table whose catalogue knows the number wins, so the order of the tables matters.
    const QString whole = GetFieldCatalogueSql(sql.mid(kReference.size()).toInt(), table);
    if (!whole.isEmpty()) return whole;
  }
  throw Error("Položka sestavy \"" + GetLayoutItemCaption(line) + "\" už není v katalogu položek.");
}

QChar GetLayoutItemDataType(const QString& line) { return GetCharAt(line, kDataType); }

QString GetLayoutItemDbfName(const QString& line) {
  const QString name = Trimmed(line, kName);
  // The long name has 31 columns and the short one 10; lines without the long one fall back to the
  // short.
  return name.isEmpty() ? Trimmed(line, kShortName) : name;
}

QString GetLayoutItemFieldNo(const QString& line) { return Trimmed(line, kFieldNo); }

bool IsLayoutItemWhole(const QString& line) {
  try {
    const ItemType type = GetLayoutItemType(line);
    if (IsDataItem(type) || type == itPageSum) {
      // Column 189, the data type, is the last one a data item must reach. The comparisons with 0
      // also make the getters run, and these throw when the text is no number.
      return line.size() >= kDataType && GetLayoutItemWidth(line) >= 0 && GetLayoutItemMode(line) >= 0 &&
             !Trimmed(line, kSql).isEmpty();
    }
    if (IsOneOf(QChar(type), "KLRWZ")) return GetLayoutItemCount(line) >= 0;
    if (type == itUnder) return GetLayoutItemAnchor(line) >= 0;
    // Called only for its throw; a shift may well be negative, so its values are not compared.
    if (type == itShift) GetLayoutItemShift(line);
    return line.size() >= kType;
  } catch (const Error&) {
    return false;
  }
}

// ---- writing item lines

static QString StoredSql(const CatalogueField& field) {
  // The span holds 48 characters. A longer expression of field 1234 is stored as "** P 1234",
  // which GetLayoutItemSql turns back into the whole expression.
  return field.Sql.size() > kSql.Length() ? kReference + field.Number : field.Sql;
}

static QString FileColumnName(const CatalogueField& field, int mode) {
  // The position in each list is the mode: a coded field gets K in mode 0 and no prefix in mode 1,
  // a date gets S in mode 1. A mode outside the list gives no prefix.
  static const QStringList ofCodes{ "K", "", "A", "L" }, ofDates{ "", "S", "C" };
  return (field.Coded() ? ofCodes.value(mode) : field.DataType == 'D' ? ofDates.value(mode) : "") + field.DbfName;
}

QString ComposeDataItem(const CatalogueField& field, const DataItemChoice& choice) {
  // Name in 1 to 40, type in 41, two blanks, width in 44 to 46 and the flag in 47.
  QString line = PadOrCut(field.Name, kCaption.Length()) + QChar(field.DataType == 'M' ? itLongText : itData) + "  " +
                 PadOrCut(choice.Width, 3) + choice.Flag;
  // Lower case marks a name that does not fit into the ten columns and will be cut.
  line = With(line, kCodeList, field.CodeList.size() > kCodeList.Length() ? field.CodeList.toLower() : field.CodeList);
  line = With(line, kMode, QString::number(choice.Mode));
  line = With(line, kFunction, choice.Function);
  line = With(line, kHeading, choice.Heading);
  line = With(line, kHeadingFont, choice.HeadingFont);
  // The line ends at column 140 before this step, so With makes it exactly 188 long and the
  // appended data type falls into 189. Writing a later span first would put it elsewhere.
  line = With(line, kSql, StoredSql(field)) + field.DataType;
  line = With(line, kShortName, FileColumnName(field, choice.Mode));
  line = With(line, kFieldNo, field.Number);
  return With(line, kName, FileColumnName(field, choice.Mode));
}

QString SpecialItemCaption(ItemType type) {
  static const std::map<ItemType, QString> captions{ { itNewLine, "Nová řádka" },
                                                     { itRule, "Vodorovná čára" },
                                                     { itBar, "Svislá čára" },
                                                     { itText, "Text" },
                                                     { itTitle, "Titulek" },
                                                     { itBlanks, "Prázdné znaky" },
                                                     { itRun, "Znak - vícekrát" },
                                                     { itShift, "Posun" },
                                                     { itFont, "Písmo" },
                                                     { itHeadingFont, "Písmo nadpisu" },
                                                     { itCentre, "Centrovat" },
                                                     { itRight, "Doprava" },
                                                     { itUnder, "Pod co" },
                                                     { itPage, "Číslo stránky" },
                                                     { itTime, "Čas vytvoření sestavy" },
                                                     { itDate, "Datum vytvoření sestavy" },
                                                     { itCount, "Počet záznamů" },
                                                     { itSumRow, "Součtová řádka" },
                                                     { itFilter, "Aktuální filtr" },
                                                     { itSort, "Aktuální třídění" },
                                                     { itUser, "Aktuální uživatel" },
                                                     { itPageSum, "Součet za" } };
  const auto found = captions.find(type);
  // Data items and long texts have no caption here, as their lines carry the name of the field.
  return found == captions.end() ? QString() : found->second;
}

QString ComposeSpecialItem(ItemType type, const QString& parameters) {
  const QString mark(9, IsHeadFootSpecial(type) ? '=' : '-');
  const bool aligns = type == itCentre || type == itRight || type == itUnder;
  // The mark, a blank and the caption fill 40 columns, so the type falls into 41. For the aligning
  // types four more columns are filled first, and the parameters begin in 46, where the anchor is
  // read.
  return mark + ' ' + PadOrCut(SpecialItemCaption(type), 30) + QChar(type) + (aligns ? " 0  " : "") + parameters;
}

QString ComposeTextItem(const QString& text, ItemType type) {
  return ComposeSpecialItem(type, PadOrCut(text, kText.Length()));
}

QString ComposePageSumItem(const CatalogueField& field) {
  // The parameters set the width to 10. The mode has to be written too, because IsLayoutItemWhole
  // rejects a page sum without one.
  const QString line = With(ComposeSpecialItem(itPageSum, "   10"), kMode, "0");
  return With(With(line, kSql, StoredSql(field)) + 'I', kFieldNo, field.Number);
}
