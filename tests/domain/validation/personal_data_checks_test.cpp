/*
 * Tests the checks of birth numbers, foreign identifiers, postcodes, bank accounts and the country
 * of a school. Small lambdas put the typed values into the form, run one check and turn its
 * outcome and message into a text to compare. Some checks also change what they are given: a
 * postcode loses its space, an empty country is filled in, and a birth number's check remembers
 * that the user accepted it.
 */
#include "domain/validation/personal_data_checks.h"

#include <doctest/doctest.h>

#include "entry_form.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("birth numbers: date, sex, length, eleven, and substitute codes of foreigners") {
  TestHouse house;
  EntryForm form;
  // Strict sets UsesPersonRegistry, which turns the question about divisibility by 11 into a
  // refusal: 8502011001 is 11 * 772910091, and 8502011002 leaves 1. Women have 50 added to the
  // month, so 52 is February. The second series adds 20 more, so 22 and 72 are February too,
  // accepted for 2005 but not for 1985. Nine digits are enough for 1950 and too few for 1985. A
  // letter in the ninth place marks a substitute code, which DigitsOnly refuses.
  const struct {
    const char *Number, *Sex, *Said;
    bool Passes = false, Strict = false, DigitsOnly = false;
  } cases[] = {
    { "8502011001", "1", "", true, true },
    { "8502011002", "1", "Rodné číslo nevyhovuje dělitelnosti 11.", false, true },
    { "8502011002", "1", "Rodné číslo nevyhovuje dělitelnosti 11.\nChcete jej přesto uložit ?", true },
    { "8552011007", "2", "Rodné číslo nevyhovuje dělitelnosti 11.\nChcete jej přesto uložit ?", true },
    { "8502011001", "2", "Nesouhlasí měsíc v rodném čísle s pohlavím" },
    { "0522011006", "1", "", true, true },  // the second series of a day
    { "0572011000", "2", "", true, true },
    { "0572011000", "1", "Nesouhlasí měsíc v rodném čísle s pohlavím" },
    { "8522011003", "1", "Chybně prvních 6 číslic rodného čísla (RRMMDD, u žen je MM = měsíc narození + 50)" },
    { "8502311236", "1", "Chybně prvních 6 číslic rodného čísla (RRMMDD, u žen je MM = měsíc narození + 50)" },
    { "850201123", "1", "Vyplňte celé Rodné číslo" },
    { "500201123", "1", "", true },
    { "5002011234", "1", "Rodné číslo je příliš dlouhé" },
    { "85020190X1", "1", "", true },
    { "85020190X1", "1", "Rodné číslo: Vyplňte pouze číslice", false, false, true },
    { "85020111X1", "1",
      "Umělý kód cizince: 7. a 8. místo číslice (VŠ), 9. místo písmeno, u narozených po 1953 je 10. místo číslice. Chcete nechat jiný kód ?",
      true },
    { "850201A121", "1", "V rodném kódu jsou v 9. pozici přípustná jen písmena bez diakritiky." },
    { "", "1", "Vyplňte položku: Rodné číslo" },
  };
  const bool before = UsesPersonRegistry;
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Number));
    ShownMessages said({ "Ano" });
    UsesPersonRegistry = one.Strict;
    form.First.SetText(one.Number);
    // Lives outside the lambda so that the second call sees the consent given in the first and
    // stays silent.
    bool accepted = false;
    const auto check = [&] {
      return CheckBirthNumber({ .Control = form.First, .Required = true },
                              { .Sex = one.Sex, .DigitsOnly = one.DigitsOnly, .Accepted = &accepted });
    };
    CHECK(check() == one.Passes);
    CHECK(said.Take() == one.Said);
    if (accepted) CHECK((check() && said.Take() == ""));  // not asked again
  }
  UsesPersonRegistry = before;
}

TEST_CASE("an identifier from the country of citizenship is for young Slovaks and follows their birth number") {
  // Person 901 already has this identifier, so person 902 below cannot use it.
  TestHouse house("insert into OSOBA (OIDENT, OOBCIDOS) values (901, '9502011024')");
  EntryForm form;
  const auto said = [&](const char* number, const char* country, const char* birthNumber) {
    ShownMessages messages({ "Ano" });
    form.First.SetText(number);
    const bool passes = CheckForeignPersonId(
        { form.First, "ID" }, { .Citizenship = country, .BirthNumber = birthNumber, .Sex = "1", .Person = 902 });
    return (passes ? "+" : "") + messages.Take();
  };
  CHECK(said("9502011013", "203", "9502011002") == "Položka \"ID\" musí být prázdná.");
  // Country 703 alone is not enough: someone born in 1991 must leave the field empty, while the
  // cases of 1995 may fill it.
  CHECK(said("9102011006", "703", "9102011017") == "Položka \"ID\" musí být prázdná.");
  CHECK(said("9502011024", "703", "9502011002") == "\"ID osoby v zemi občanství\": \nnesplňuje podmínku jedinečnosti");
  CHECK(said("9502011002", "703", "9502011002") ==
        "Zadané \"ID osoby v zemi občanství\"\nje shodné s \"Rodným číslem\".\nNelze použít.");
  // 950202 in the identifier does not match 950201 in the birth number.
  CHECK(said("9502021001", "703", "9502011002") ==
        "Prvních šest číslic položek \"ID osoby v zemi občanství\"\na \"Rodné číslo\" se musí shodovat.");
  CHECK(said("9502011013", "703", "9502011002") == "+");
  CHECK(said("", "203", "") == "+");
}

TEST_CASE("postcodes, bank accounts and schools") {
  TestHouse house;
  EntryForm form;
  // On success the text of the field is returned too, which shows that "602 00" was rewritten as
  // 60200.
  const auto postcode = [&](const char* code, const char* country) {
    ShownMessages messages;
    form.First.SetText(code);
    const bool passes = CheckPostcode({ .Control = form.First, .Label = "PSČ", .Required = true }, country);
    return (passes ? "+" + form.First.Text() : QString()).toStdString() + messages.Take();
  };
  CHECK(postcode("602 00", "203") == "+60200");
  CHECK(postcode("6020", "203") == "PSČ: vyplňte 5 číslic bez mezer");
  CHECK(postcode("6020A", "703") == "PSČ: \nVyplňte pouze číslice");
  CHECK(postcode("SW1A 2AA", "826") == "+SW1A 2AA");
  CHECK(postcode("SW1A/2", "826") == "Zahraniční kód (PSČ): \nobsahuje chybný znak/-y.: /");
  CHECK(postcode("", "826") == "Vyplňte položku: PSČ");

  const auto account = [&](const char* number) {
    ShownMessages messages;
    form.First.SetText(number);
    return CheckBankAccount(form.First, "účet") ? "+" : messages.Take();
  };
  // The prefix and the number are each weighed modulo 11: prefix 19 gives 9 * 1 + 1 * 2 = 11 and
  // passes, 18 gives 10 and fails. The hyphen may be left out, and an empty account passes.
  for (const char* good : { "19-2000145399", "2000145399", "192000145399", "" }) CHECK(account(good) == "+");
  // Besides wrong sums, a second hyphen and a prefix that is too long are refused.
  for (const char* bad : { "19-2000145398", "18-2000145399", "1-19-2000145399", "1000000000019-2000145399" })
    CHECK(account(bad) != "+");
  CHECK(account("19-200014539A") == "Neplatné znaky v čísle účtu.\n\núčet");

  const auto country = [&](const char* state, const char* school) {
    ShownMessages messages;
    form.First.SetText(state);
    form.Second.SetText(school);
    return CheckSchoolCountry({ form.First, "Stát SŠ" }, form.Second) ? form.First.Text().toStdString()
                                                                      : messages.Take();
  };
  // A Czech school fills an empty country with 203, but does not overwrite another one.
  CHECK(country("", "000001234") == "203");
  CHECK(country("703", "000001234") == "Jedná-li se o školu v ČR,\nStát SŠ musí být také ČR!");
  CHECK(country("703", "999999999") == "703");
}
