/*
 * Checks the reading of birth numbers, the splitting and filtering of address texts, and the rules
 * for Czech addresses. The first two are plain calls with expected results; the address check
 * works on edit controls, so a small window with a single data row feeds it. The messages and the
 * focus show what a user would meet after a refusal.
 */
#include "domain/persons/birth_numbers_and_addresses.h"

#include <doctest/doctest.h>

#include "platform/data/memory_table.h"
#include "shell/base_window.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("birth numbers tell the date of birth") {
  TestHouse house;  // in 2026
  // Month 51 is January, women having 50 added to the month. The year depends on the present one:
  // 26 gives 2026 but 27 would lie ahead and gives 1927. A day that never was, such as 29 February
  // 1953, gives an empty text.
  const std::pair<const char*, const char*> cases[] = {
    { "0051010001", "01.01.2000" },
    { "2612310001", "31.12.2026" },
    { "2712310001", "31.12.1927" },
    { "9951010001", "01.01.1999" },
    { "995101001", "01.01.1999" },
    { "530229123", "" },
    { "0013010001", "" },
    { "00510", "" },
    { "ABCDEF", "" },
  };
  for (const auto& [number, date] : cases) {
    CAPTURE(number);
    CHECK(BirthNumberToDateText(number) == date);
  }
  CHECK(BirthNumberToYear("0051010001") == "2000");
}

TEST_CASE("house numbers are cut from streets, characters filtered") {
  // Only a last word that begins with a digit is cut off, so the 28 of "28. října 5" stays in the
  // street and "-5" is no number.
  const char* const cases[][3] = {
    { "Hlavní 12/3", "Hlavní", "12/3" },
    { "28. října 5", "28. října", "5" },
    { "Nábřeží", "Nábřeží", "" },
    { "Dlouhá -5", "Dlouhá -5", "" },
  };
  for (const auto& [text, street, number] : cases) {
    const StreetAndNumber parts = SplitAddressNumber(text);
    CHECK(parts.Street == street);
    CHECK(parts.Number == number);
  }
  CHECK(KeepCharsOfClass("Nováková-Dvořáková", CharClass::Names) == "Nováková-Dvořáková");
  CHECK(KeepCharsOfClass("č. p. 12/a", CharClass::Digits) == "12");
  CHECK(KeepCharsOfClass("Żółta 5, \"B\"", CharClass::AddressWords) == "Żółta,B");
}

namespace {
// The edits show the one row of Row through Source, which points to it and is therefore declared
// after it.
struct AddressWindow : TVanteroForm {
  UI(TDBEdit, EditULICE, EditCISLO, EditSTAT, EditMESTO)
  MemoryTable Row;
  DataSource Source{ &Row };
  AddressWindow() : TVanteroForm("FAdresa", "Adresa") {
    Body({ EditULICE, EditCISLO, EditSTAT, EditMESTO });
    for (const char* column : { "ULICE", "CISLO", "STAT", "MESTO" }) Row.AddField(column, DataType::Text, 50);
    for (TDBEdit* edit : { &EditULICE, &EditCISLO, &EditSTAT, &EditMESTO }) edit->SetDataSource(&Source);
  }
  bool Passes(const QString& street, const QString& number, const QString& country = "203") {
    Row.Clear();
    Row.Append({ street, number, country, "Brno" });
    return CheckCzechAddress({ .Street = &EditULICE,
                               .Number = &EditCISLO,
                               .Country = &EditSTAT,
                               .Town = &EditMESTO,
                               .Label = "trvalé adresy" });
  }
};
}  // namespace

TEST_CASE("Czech addresses pass only when the registers accept them") {
  TestHouse house;
  AddressWindow window;
  window.Show();
  ShownMessages said;
  for (const char* street : { "", "28. pluku", "Nám. T. G. M.", "Jana Nerudy", "Na Příkopě-východ" }) {
    CAPTURE(street);
    CHECK(window.Passes(street, "12"));
  }
  // Digits are accepted only as an ordinal at the beginning. A space must follow a full stop, and
  // an abbreviation may not end the name.
  for (const char* street :
       { "Sídliště 2", "Palackého nám.", "Ulice 1. máje 2.", "Nám.Míru", "-Dlouhá", "Dlouhá?", "B2. pole" }) {
    CAPTURE(street);
    CHECK_FALSE(window.Passes(street, "12"));
  }
  for (const char* number : { "12", "12a", "12/3", "12a/3b", "1\\2" }) CHECK(window.Passes("Dlouhá", number));
  for (const char* number : { "", "012", "12/", "12ab", "12 a", "a12", "12/a", "1/2/3" }) {
    CAPTURE(number);
    CHECK_FALSE(window.Passes("Dlouhá", number));
  }
  // The same address passes for country 703 and fails for the default 203, so the rules bind only
  // Czech addresses.
  CHECK(window.Passes("Sídliště 2", "0", "703"));
  said.Take();
  CHECK_FALSE(window.Passes("Sídliště 2", "0"));
  // Both faults are reported in one message, and the focus goes to the first faulty field.
  CHECK(said.Take() == "Špatně vyplněná ulice trvalé adresy.\nŠpatně vyplněné číslo popisné/orientační trvalé adresy.");
  CHECK(window.EditULICE.Focused());
}
