// Small text operations that the whole system shares. Positions count from 1; a character asked for outside the
// text is the character 0.
#pragma once
#include "platform/drawing/canvas.h"
#include "platform/one_of.h"

// Positions and slices
QChar GetCharAt(const QString& text, int pos);
QString CopyFrom(const QString& text, int pos);  // the tail from pos on
QString CutAtSecondDash(const QString& text);    // the part before the second "-"
int ChooseInt(bool condition, int a, int b);
QString ChooseStr(bool condition, const QString& a, const QString& b);

// Padding and cutting for output of a fixed width
QString PadOrCut(const QString& text, int length);
QString RepeatToLength(const QString& text, int length);
QString PadLeft(const QString& text, int length, QChar with = ' ');
QString PadRight(const QString& text, int length, QChar with = ' ');
QString PadLeftForProportional(const QString& text, int length);      // two spaces for every missing character
QString FitToWidth(const QString& text, int width, bool alignRight);  // asterisks when it does not fit
int AddIndentedLine(QStringList* list, int level, const QString& text);
QString CutToByteLength(const QString& text, int maxBytes);  // a character above U+0080 counts as two bytes

// Words of SQL fragments
inline int FoundWordPos = 0;     // position of the last whole word found, 0 = none
inline int FoundItemIndex = -1;  // of the last FindPrefixInList
bool ContainsWholeWord(const QString& word, const QString& text);
QString GetWordAt(int pos, const QString& text);
QString GetWordAtNoUnderscore(int pos, const QString& text);
QString RemoveWord(const QString& text, const QString& word);  // word in upper case
QString StripSortKeywords(const QString& item);                // "SURNAME DESC NULLS LAST" → "SURNAME"
QString ReplaceAllRepeated(const QString& text, const QString& pattern, const QString& replacement);
bool FindPrefixInList(const QStringList& list, const QString& prefix);
int IndexOfColumnItem(const QStringList& list, const QString& text);
QString RemoveSpaces(const QString& text);
bool ContainsDigit(const QString& text);
bool IsFailedResult(const QString& result);  // an exam result that begins with "-" or "="

// Case, accents, letters
QString SetFirstLetterCase(const QString& text, bool lower);
QString RemoveDiacritics(const QString& text);              // as long as the text
bool FirstLetterBefore(const QString& text, QChar letter);  // in the Czech alphabet
QString Quoted(const QString& text);  // puts it between double quotes for a message; never for SQL
QString EscapeXml(const QString& text);
QString MakeStarList(const QString& text);

// Numbers
bool IsIntegerTextInRange(const QString& text, int min, int max);
QString NormalizeDecimalSeparator(const QString& text);
double StrToFloatSafe(const QString& text);
QString FormatDecimal(int decimals, bool decimalComma, double value);  // negative decimals: without needless zeros
QString FormatAcademicYear(const QString& year, int digits);           // "2023", 2 → "2023/24"

// Fonts travel as texts of 39 characters: name 33, size 2, then B, I, U, S or spaces.
TextFont ReadFontSpec(const QString& spec);
QString MakeFontSpec(const TextFont& font);

// Lists kept flat: a line with the number of items, then the items
void AddCountedStrings(QStringList& flat, const QStringList* items);
void ReadCountedStrings(const QStringList& flat, int& index, QStringList& items);
void CopyStringArray(const QStringList& source, QStringList& target);

inline int MaxOf(int a, int b) { return std::max(a, b); }
inline int MinOf(int a, int b) { return std::min(a, b); }
inline QString IfThenStr(bool condition, const QString& a, const QString& b) { return condition ? a : b; }
inline int IfThenInt(bool condition, int a, int b) { return condition ? a : b; }

QString RandomString(int length);  // letters and digits
QString FormatNow(const QString& format);
QString DefaultIfEmpty(const QString& text, const QString& otherwise);
bool IsValidIdentifier(const QString& text, bool letterFirst);
