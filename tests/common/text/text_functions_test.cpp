/*
 * Checks small text functions by fixed examples, with weight on their limits: positions outside
 * the text, texts too long for their width, letters of several bytes and numbers that round.
 * ContainsWholeWord also leaves its result in the global FoundWordPos, which has to be read before
 * the next search.
 */
#include "common/text/text_functions.h"

#include "common/text/separated_text.h"
#include "common/text/test_numbers_and_number_words.h"

#include <doctest/doctest.h>

TEST_CASE("text functions: positions, padding and cutting") {
  // Positions count from 1, and one outside the text gives a null character.
  CHECK(GetCharAt("abc", 0) == QChar(0));
  CHECK(GetCharAt("abc", 3) == 'c');
  CHECK(GetCharAt("abc", 4) == QChar(0));
  CHECK(PadOrCut("abc", 5) == "abc  ");
  CHECK(PadOrCut("abcdef", 3) == "abc");
  CHECK(PadLeft("12345", 3, '0') == "12345");
  CHECK(FitToWidth("12345", 3, false) == "***");
  CHECK(FitToWidth("12", 4, true) == "  12");
  CHECK(CutToByteLength("čaj", 2) == "č");
  // In UTF-8 č takes two bytes, so one byte leaves no letter rather than half of one.
  CHECK(CutToByteLength("čaj", 1) == "");
  CHECK(CutToByteLength("abc", 10) == "abc");
  CHECK(GetDoubleSlashPart("a//b//c", 802) == "b");
  CHECK(GetDoubleSlashPart("a//b//c", 805) == "");
  CHECK(GetDoubleSlashPart("a//b//c", 800) == "");
  CHECK(CutAtSecondDash("12-34-56") == "12-34");
}

TEST_CASE("text functions: the ending of a place in English") {
  // 11, 12, 13 and 112 take th in spite of their last digit.
  for (const QString place :
       { "1st", "2nd", "3rd", "4th", "11th", "12th", "13th", "20th", "22nd", "43rd", "101st", "112th" })
    CHECK(EnglishOrdinal(place.chopped(2)) == place);
}

TEST_CASE("text functions: whole words") {
  CHECK(ContainsWholeWord("WHERE", "SELECT NOWHERE, X WHERE Y"));
  // The WHERE inside NOWHERE is passed over; the separate word begins at character 19, counted
  // from 1.
  CHECK(FoundWordPos == 19);
  CHECK_FALSE(ContainsWholeWord("WHERE", "WHEREABOUTS"));
  CHECK(FoundWordPos == 0);
  CHECK(StripSortKeywords("SURNAME DESC NULLS LAST") == "SURNAME");
  CHECK(StripSortKeywords("SURNAME DESCRIPTION") == "SURNAME DESCRIPTION");
  CHECK(StripSortKeywords("A NULLS FIRST") == "A FIRST");
}

TEST_CASE("text functions: letters and numbers") {
  CHECK(RemoveDiacritics("Žluťoučký kůň, Nguyễn") == "Zlutoucky kun, Nguyen");
  CHECK(FirstLetterBefore("Cyril", QChar(u'Č')));
  CHECK_FALSE(FirstLetterBefore("Čeněk", QChar(u'Č')));
  CHECK_FALSE(FirstLetterBefore("Dana", QChar(u'Č')));
  CHECK(MakeStarList("Novak\\\\Ext*Dvorak") == "*novak*dvorak*");
  // As a double 1.025 lies just below its written value, so plain rounding would give 1,02; a
  // negative number that rounds to zero loses its sign.
  CHECK(FormatDecimal(2, true, 1.025) + " " + FormatDecimal(2, true, -0.001) == "1,03 0,00");
  CHECK(FormatDecimal(2, true, 3.5) == "3,50");
  CHECK(FormatDecimal(-2, true, 3.5) == "3,5");
  CHECK(FormatDecimal(2, false, 3) == "3");
  CHECK(FormatDecimal(0, true, 10) == "10");
  CHECK(FormatAcademicYear("2023", 2) == "2023/24");
  CHECK(FormatAcademicYear("x", 2) == "");
  CHECK_FALSE(IsIntegerTextInRange("$10", 0, 99));
  CHECK(IsIntegerTextInRange("-5", -10, 0));
  CHECK(StrToFloatSafe("1,5") == 1.5);
  CHECK(StrToFloatSafe("INF") == 0);
}

TEST_CASE("text functions: fonts and counted lists come back as stored") {
  const TextFont font{ .Family = "Arial", .Size = 10, .Bold = true, .StrikeOut = true };
  CHECK(MakeFontSpec(font) == "Arial" + QString(28, ' ') + "10B  S");
  CHECK(ReadFontSpec(MakeFontSpec(font)) == font);
  QStringList flat, items;
  const QStringList two{ "a", "b" };
  AddCountedStrings(flat, nullptr);
  AddCountedStrings(flat, &two);
  int index = 0;
  ReadCountedStrings(flat, index, items);
  CHECK(items.isEmpty());
  ReadCountedStrings(flat, index, items);
  CHECK(items == two);
  // The null list takes one entry and the list of two takes three, its count and its items: 1 + 3
  // = 4.
  CHECK(index == 4);
}
