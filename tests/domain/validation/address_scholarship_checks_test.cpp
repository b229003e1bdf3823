/*
 * Tests checks that compare form values with rules kept in the database or the settings: address
 * codes, the yearly limit of a scholarship, courses of lifelong learning, sources of money, texts
 * matched by stored patterns and domains of mail. The tests insert the rows their cases need, call
 * the check and read the message from ShownMessages. Take clears what it returns, so a shown text
 * has to be taken before the next one is compared.
 */
#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/address_email_scholarship_checks.h"
#include "entry_form.h"
#include "shell/organisation_settings.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("codes of a Czech address must agree with each other") {
  TestHouse house(
      "insert into PSC (KOD, NAZEV, KROK) values ('60200', 'Brno', 'BM');"
      "insert into OBEC (KOD, NAZEV, KROK) values ('11', 'Brno', 'BM');"
      "insert into COBEC (KOD, NAZEV, OBEC) values ('111', 'Veveří', '11')");
  LoadCodeListMetadata("TSTUDENT");
  EntryForm form;
  // The result joins pass or fail with the message; a bare "+" proves that nothing was shown.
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
  district.SetText("BM");
  CHECK(CheckAddressCodes(address));
  // With no district to compare, the message speaks of the town and its part alone: 111 is a part
  // of 11, not of 12.
  form.First.SetText("12");
  district.SetText("");
  CHECK_FALSE(CheckAddressCodes(address));
  CHECK(
      said.Take() ==
      "Položky \"Obec\" a \"Část\" se dle číselníku neshodují. Opravte jednu z těchto položek.\nČást obce nemusí být vyplněná");
}

TEST_CASE("a scholarship stays below the year's maximum of its group") {
  // Studies 901 and 902 belong to person 1, 903 to person 2, and types T1 and T2 share group G.
  // For 2026 person 1 has 400.50 in STIP and 500 in STIPARCH, in sum 900.50. The payment with
  // VYPLATIT 'N', the one of person 2 and the one of December 2025 do not count.
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT) values (901, 1);"
      "insert into STUDIUM (SIDENT, SOIDENT) values (902, 1);"
      "insert into STUDIUM (SIDENT, SOIDENT) values (903, 2);"
      "insert into TSTIPNAD (KOD, NAZEV, MAXSTIP) values ('G', 'Skupina', 1000);"
      "insert into TSTIP (KOD, NAZEV, STIPX) values ('T1', 'První', 'G');"
      "insert into TSTIP (KOD, NAZEV, STIPX) values ('T2', 'Druhý', 'G');"
      "insert into TSTIP (KOD, NAZEV) values ('T3', 'Bez skupiny');"
      "insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES)"
      " values (1, 901, 'T1', 400.50, 'A', '202601');"
      "insert into STIP (STIPID, SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES) values (2, 901, 'T1', 999, 'N', '202602');"
      "insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES) values (902, 'T2', 500, 'A', '202603');"
      "insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES) values (903, 'T2', 500, 'A', '202603');"
      "insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES) values (901, 'T2', 500, 'A', '202512')");
  const auto pays = [](const char* type, qint64 amount, int id = 0) {
    return CheckMaxScholarship({ .Study = 901, .Year = 2026, .Id = id, .Type = type, .Amount = amount });
  };
  ShownMessages said;
  // Amount is in hundredths: 900.50 + 99.50 = 1000.00 reaches the maximum and still passes, while
  // one hundredth more is refused.
  CHECK(pays("T1", 9950));
  CHECK(said.Take() == "");
  CHECK_FALSE(pays("T1", 9951));
  CHECK(said.Take() ==
        "Příliš velké stipendium, student by překročil max. povolenou hodnotu tohoto typu (T1) za rok 2026 - 1000 Kč.");
  // Without payment 1 the sum is 500, so another 500.00 just fits.
  CHECK(pays("T1", 50000, 1));  // the payment being edited counts once
  // T3 has no group and hence no maximum.
  CHECK(pays("T3", 99999999));
  // A maximum of -1 means no limit.
  house.Run("update TSTIPNAD set MAXSTIP = -1");
  CHECK(pays("T1", 99999999));
}

TEST_CASE("courses of lifelong learning that a study can name") {
  TestHouse house(
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY) values ('K1', '90010', 'C', '2026', 'BINF', 'P');"
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY) values ('K2', '90010', 'C', '2026', null, 'U');"
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY, DDO)"
      " values ('K3', '90010', 'C', '2026', 'BINF', 'P', date '2026-01-01');"
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY) values ('K4', '90010', 'C', '2025', 'BINF', 'P')");
  CourseQuestion question{ .Faculty = "90010", .Kind = "C", .Field = "BINF", .Year = 2026 };
  // K3 meets the condition, but its DDO of 1 January 2026 keeps it out of the count, so K1 is the
  // only course.
  const CourseCount one = CountCzvCourses(question);
  CHECK(one.Count == 1);
  CHECK(one.OnlyCourse == "K1");
  CHECK(SelectValues("CZV", "KOD", one.Condition, { .AllRows = true }) == "K1, K3");
  question.Code = "K2";  // for every field
  CHECK(CountCzvCourses(question).Count == 1);
  // A course named by its code must still be of the asked year, and K4 is of 2025.
  question.Code = "K4";
  CHECK(CountCzvCourses(question).Count == 0);
}

TEST_CASE("a scholarship's source of money begins with the faculty's letter") {
  TestHouse house;
  ShownMessages said;
  for (const char* good : { "P123", "P-123" }) CHECK(CheckFundingSource({ .Code = good }));
  CHECK_FALSE(CheckFundingSource({ .Code = "P12A" }));
  CHECK(said.Take() == "Zdroj financování musí být \"P\" a číslo");
  CHECK_FALSE(CheckFundingSource({ .Code = "G12" }));
  CHECK(said.Take() == "Zdroj financování nezačíná písmenem P");
  // The letter depends on the faculty: G12 is refused when none is given and passes for 90020.
  CHECK(CheckFundingSource({ .Code = "G12", .Faculty = "90020" }));
}

TEST_CASE("texts with a rule of their own, and addresses of mail in the faculty's domain") {
  TestHouse house(
      "insert into REGEXP_KONTROLY (RKOD, REXPR, REXPRMATCH, RPOPISCHYBY)"
      " values ('spz', '^[A-Z]{3}$', 'ic', 'Jen tři velká písmena.')");
  EntryForm form;
  // The answer is for the one question of this test, about the mail subdomain.
  ShownMessages said({ "Ano" });
  const auto rule = [&](const char* name, const char* value) {
    return CheckByRegexRule({ .Value = value, .Rule = name, .Control = &form.First });
  };
  // The name of a rule is found in either case, and an empty value passes without a match.
  CHECK(rule("SPZ", "ABC"));
  CHECK(rule("spz", ""));
  // With ShowErrors off an unknown rule lets the value through; with it on, the unknown name below
  // is refused with a message.
  CHECK(CheckByRegexRule({ .Value = "x", .Rule = "missing", .ShowErrors = false }));
  CHECK(said.Take() == "");
  CHECK_FALSE(rule("spz", "abc"));  // "c" takes the "i" back
  CHECK(said.Take() == "Jen tři velká písmena.");
  // The quotes are part of the name looked up, and no row has such a name.
  CHECK_FALSE(rule("x' or '1'='1", "ABC"));
  CHECK(said.Take() == "Neexistuje kontrola \"x' or '1'='1\"");

  // The setting outlives this test, so the old value is kept and put back at the end.
  const QString before = std::exchange(SettingsForTests().SchoolEmailDomain, ".skola.test");
  const auto mail = [&](const char* address) {
    form.First.SetText(address);
    return CheckEmailDomain(
        { .Mode = MailDomain::Faculty, .Email = &form.First, .Label = "E-mail", .Faculty = "90010" });
  };
  CHECK(mail("Jan@skola.test"));
  CHECK(said.Take() == "");
  CHECK(mail("jan@mail.skola.test"));  // elsewhere in the school: asked about
  CHECK(said.Take().starts_with("UPOZORNĚNÍ\nDoména použitá v e-mailu položky \"E-mail\""));
  // jinde.test is neither the faculty's domain nor under the school's, so it is refused without a
  // question.
  CHECK_FALSE(mail("jan@jinde.test"));
  CHECK(
      said.Take() ==
      "Doména uvedená v e-mailu položky \"E-mail\"\nmusí být shodná s parametrem\n\"Doména pro fakultní e-mail. adresy\" (@skola.test)\nnebo s doménou \".skola.test\"");
  SettingsForTests().SchoolEmailDomain = before;
}
