// Numbers in the admission: those of written tests, and counts and ranks as letters and imports write them.
#pragma once

// Eight digits: the year, a check digit, the term, and a serial number in the range of the kind (X, P, B, Y, A).
// The variant says which terms there are: '4' and '5' that many, 'N' only the fifth.
bool IsValidTestNumber(const QString& number, QChar kind, QChar variant);  // of this calendar year

QString FormatCzechCount(const QString& count, const QString& noun, bool asIs = false);  // "3 body", "1,5 bodu"
QString EnglishOrdinal(const QString& number);                                           // "22nd"
QString FormatDecimalPadded(int width, int decimals, double value);
QString FormatDateOrDefault(const QString& format, const QString& otherwise, const QDateTime& date);
QChar StarListPosition(const QString& list, const QString& item);  // the first digit of its place in "a*b*"; 0 = none
