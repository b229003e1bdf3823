// The functions of the field catalogue, by their numbers in FF.FUNKCE. Only item_values calls them.
#pragma once
#include "domain/reports/item_values.h"

struct ItemColumns {  // those that one item reads of the active row
  const LayoutItem& Item;
  const ReportRows& Rows;

  int Count() const { return int(Item.Places.size()); }
  const Field* At(int index) const;  // null when the query lacks it
  QString Text(int index) const;     // kHiddenValue when the user may not read it
  QString Name(int index) const { return Item.Columns.value(index).section('.', -1); }
  QString Stem(int index) const { return Name(index).mid(1); }               // without the letter of its table
  QString Named(const QString& name) const;                                  // by its name or its stem
  QString CodeText(const QString& code, const QString& faculty = {}) const;  // by the item's code list and mode
};

std::optional<QString> ComposeOfColumns(const ItemColumns& columns);  // none: the function is not of this kind
QString ConvertValue(const ItemColumns& columns);                     // the functions of one column

int SubjectYear(const QString& year);    // without one, that of the newest variant
QString DateInWords(const QDate& date);  // "5. březen 2001"
QString PostalCodeText(const QString& code);
inline const QString kOwnCountry = "203";  // is not printed in addresses
