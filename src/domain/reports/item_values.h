// What a field of a report prints for the current row: its column, the name of its code, or what the function of its
// catalogue entry makes of one or several columns. Pages and files get their values here.
#pragma once
#include "domain/reports/report_queries.h"

inline const QString kHiddenValue = "#####";  // in place of what the user may not read

struct RowValues {
  int Record = 0;  // number of the row, for function 4
  double Sum = 0;  // of the summed items before this one, for function 5
};
// Of the active row, as long as it comes. Throws Error when a look-up fails.
QString GetLayoutItemValue(const LayoutItem& item, const ReportRows& rows, const RowValues& row);

QString WholeItemValue(const LayoutItem& item, QString value);  // in its form, however long it is
// These give it its form and width; a number that does not fit becomes asterisks.
QString CutItemValue(const LayoutItem& item, QString value);                               // without blanks around it
QString PadItemValue(const LayoutItem& item, const QString& value);                        // exactly so many characters
QString FitItemValue(const LayoutItem& item, const QString& value, const Canvas& canvas);  // in the canvas's font

struct CodeValue {
  QString Table = {}, Code = {};
  int Mode = 0;  // 0 the code, 1 its name, 2 in English, 3 in Latin; of subjects also 9, in Czech
  QString Year = {}, Faculty = {};
};
QString FormatCodeValue(const CodeValue& value);
