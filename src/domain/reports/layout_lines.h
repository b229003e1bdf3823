// The lines in which sorts and the layouts of reports keep their items in fixed columns, and the select lists made of
// them. Everything that reads or writes such a line does it here; the columns are drawn in this folder's README.
#pragma once

// ---- select lists: one column a line, " SIDENT", ",SROC"

QStringList SplitColumns(const QString& columns);  // at the commas outside brackets and literals; trimmed
void AddSelectColumns(const QString& columns, QStringList& selectList);  // one that is there is not added again
// The lines are as FilTrid::AktualniPolozkyTrideni. With `prepare` the columns are added, ready for the database; else
// they make the list anew as they stand.
void CollectSelectColumns(const QStringList& lines, QStringList& selectList, bool prepare);

QString GetSortItemCaption(const QString& line);
QString GetSortItemFieldNo(const QString& line);
QString GetSortItemColumn(const QString& line);  // without DESC and NULLS LAST

// ---- item lines; a getter of a number throws Error when the line holds none

enum ItemType : char {  // the letter in column 41
  itCount = 'A',
  itSumRow = 'B',
  itBar = 'C',
  itDate = 'D',
  itTime = 'E',
  itFont = 'F',
  itRule = 'G',
  itShift = 'H',
  itHeadingFont = 'J',
  itFilter = 'K',
  itSort = 'L',
  itLongText = 'M',
  itNewLine = 'N',
  itCentre = 'O',
  itData = 'P',
  itRight = 'Q',
  itUser = 'R',
  itPage = 'S',
  itText = 'T',
  itTitle = 'U',
  itBlanks = 'W',
  itUnder = 'X',
  itPageSum = 'Y',
  itRun = 'Z'
};
bool IsDataItem(ItemType type);         // a field, also a long text
bool IsPlacedItem(ItemType type);       // a text or blanks that stand somewhere in a line
bool IsLineEnd(ItemType type);          // what follows it begins another line
bool IsHeadFootSpecial(ItemType type);  // offered only in headers and footers

QChar GetLayoutMarker(const QString& line);  // * a band, $ a section, % the sort; null for the line of an item
ItemType GetLayoutItemType(const QString& line);
QString GetLayoutItemCaption(const QString& line);
QString GetLayoutItemParam(const QString& line);  // the font of itFont and itHeadingFont
QPoint GetLayoutItemShift(const QString& line);
int GetLayoutItemWidth(const QString& line);
QString GetLayoutItemText(const QString& line);
QChar GetLayoutItemChar(const QString& line);
int GetLayoutItemCount(const QString& line);
QString GetLayoutItemCharRun(const QString& line);
int GetLayoutItemAnchor(const QString& line);
QString SetLayoutItemAnchor(const QString& line, int anchor);
bool IsLayoutItemUpper(const QString& line);
bool IsLayoutItemCentred(const QString& line);
bool IsLayoutItemSummed(const QString& line);
int GetLayoutItemMode(const QString& line);          // which name of a code, or which form of a date
QString GetLayoutItemCodeList(const QString& line);  // a shortened name is looked up
int GetLayoutItemFunction(const QString& line);      // 0 = none
QString GetLayoutItemHeading(const QString& line);
QString GetLayoutItemHeadingFont(const QString& line);
QString SetLayoutItemHeadingFont(const QString& line, const QString& font);
// A long expression is looked up in the catalogues of these tables; throws Error when it is there no more.
QString GetLayoutItemSql(const QString& line, const QStringList& tables);
QChar GetLayoutItemDataType(const QString& line);
QString GetLayoutItemDbfName(const QString& line);
QString GetLayoutItemFieldNo(const QString& line);
bool IsLayoutItemWhole(const QString& line);  // it is not cut, and its numbers are numbers

struct CatalogueField;

struct DataItemChoice {
  QString Width = "20";
  QChar Flag = ' ';  // x summed, U capitals, c centred, C both
  int Mode = 0;
  QString Function = {}, Heading = {}, HeadingFont = {};
};
QString ComposeDataItem(const CatalogueField& field, const DataItemChoice& choice);
QString ComposeSpecialItem(ItemType type, const QString& parameters = {});  // they begin in column 42
QString ComposeTextItem(const QString& text, ItemType type = itText);
QString ComposePageSumItem(const CatalogueField& field);
QString SpecialItemCaption(ItemType type);
