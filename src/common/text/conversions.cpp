/*
 * Looks up a MIME type by file ending and writes numbers in Roman numerals, both from fixed
 * tables.
 */
#include "common/text/conversions.h"

QString GetMimeTypeForFile(const QString& fileName) {
  static const QHash<QString, QString> types = {
    { "arj", "application/arj" },   { "bmp", "image/bmp" },  { "doc", "application/msword" },
    { "gif", "image/gif" },         { "jpg", "image/jpeg" }, { "jpeg", "image/jpeg" },
    { "pdf", "application/pdf" },   { "png", "image/png" },  { "txt", "text/plain" },
    { "xls", "application/excel" },
  };
  // Only the part after the last dot counts, in any case: "thesis.v2.PDF" is a pdf. Unknown or
  // missing endings fall back to plain binary data.
  return types.value(fileName.contains('.') ? fileName.section('.', -1).toLower() : QString(),
                     "application/octet-stream");
}

QString IntToRoman(int number) {
  static constexpr std::pair<int, const char*> numerals[] = { { 1000, "M" }, { 900, "CM" }, { 500, "D" }, { 400, "CD" },
                                                              { 100, "C" },  { 90, "XC" },  { 50, "L" },  { 40, "XL" },
                                                              { 10, "X" },   { 9, "IX" },   { 5, "V" },   { 4, "IV" },
                                                              { 1, "I" } };
  QString roman;
  // The table must stay in descending order with the subtractive pairs included; 1994 then becomes
  // M, CM, XC, IV.
  for (const auto& [value, letters] : numerals) {
    for (; number >= value; number -= value) roman += letters;
  }
  return roman;
}
