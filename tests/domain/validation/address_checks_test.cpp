/*
 * Tests CheckAddressCodes with code lists in which postcode 60200 and town 11 belong to district
 * BM, and town part 111 to town 11. The edits hold the typed codes, and the check compares them in
 * pairs. A postcode and district that disagree bring a question the user may answer with yes; a
 * town that disagrees with its district or part is refused outright.
 */
#include "domain/validation/address_checks.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "entry_form.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("codes of a Czech address must agree with each other") {
  TestHouse house(
      "insert into PSC (KOD, NAZEV, KROK) values ('60200', 'Brno', 'BM');"
      "insert into OBEC (KOD, NAZEV, KROK) values ('11', 'Brno', 'BM');"
      "insert into COBEC (KOD, NAZEV, OBEC) values ('111', 'Veveří', '11')");
  LoadCodeListMetadata("TSTUDENT");
  EntryForm form;
  // Gives "+" or "-" followed by the shown text, so one comparison covers both. The new
  // ShownMessages in each call keeps answers from reaching the next case.
  const auto check = [&](const char* country, const char* postcode, const char* district,
                         const QStringList& answers = {}) {
    ShownMessages said(answers);
    form.First.SetText(postcode);
    form.Second.SetText(district);
    const bool passes = CheckAddressCodes({ .Country = country,
                                            .Postcode = &form.First,
                                            .District = &form.Second,
                                            .PostcodeLabel = "PSČ",
                                            .DistrictLabel = "Okres" });
    return (passes ? "+" : "-") + said.Take();
  };
  CHECK(check("203", "60200", "BM") == "+");
  // 60200 and PH disagree, yet with country 703 nothing is asked.
  CHECK(check("703", "60200", "PH") == "+");
  const std::string question = "Položky \"PSČ\" a \"Okres\" se dle číselníku neshodují.\nJe to v pořádku ?";
  CHECK(check("203", "60200", "PH", { "Ano" }) == "+" + question);
  CHECK(check("203", "60200", "PH", { "Ne" }) == "-" + question);
  CHECK(form.Second.Focused());

  ShownMessages said;
  form.First.SetText("11");
  form.Second.SetText("PH");
  TEdit district("District", &form), part("Part", &form);
  part.SetText("111");
  district.SetText("PH");
  const AddressCodes address{ .Country = "203",
                              .District = &district,
                              .Town = &form.First,
                              .TownPart = &part,
                              .DistrictLabel = "Okres",
                              .TownLabel = "Obec",
                              .TownPartLabel = "Část" };
  CHECK_FALSE(CheckAddressCodes(address));
  CHECK(said.Take() == "Položky \"Okres\" a \"Obec\" se dle číselníku neshodují. Opravte jednu z těchto položek.");
  // The address points at the edits, so a new text counts in the next check.
  district.SetText("BM");
  CHECK(CheckAddressCodes(address));
  // Part 111 belongs to town 11, not 12. The empty district leaves only this pair to compare.
  form.First.SetText("12");
  district.SetText("");
  CHECK_FALSE(CheckAddressCodes(address));
  CHECK(
      said.Take() ==
      "Položky \"Obec\" a \"Část\" se dle číselníku neshodují. Opravte jednu z těchto položek.\nČást obce nemusí být vyplněná");
}
