/*
 * Tests a text against a pattern stored in REGEXP_KONTROLY, and a mail address against the domains
 * of the faculty and the school. Both checks return whether the value may stay and explain a
 * refusal in a message. An address in a subdomain of the school lies between the two: it passes
 * once the user agrees.
 */
#include "domain/validation/email_checks.h"

#include <doctest/doctest.h>

#include "entry_form.h"
#include "shell/organisation_settings.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("texts with a rule of their own, and addresses of mail in the faculty's domain") {
  TestHouse house(
      "insert into REGEXP_KONTROLY (RKOD, REXPR, REXPRMATCH, RPOPISCHYBY)"
      " values ('spz', '^[A-Z]{3}$', 'ic', 'Jen tři velká písmena.')");
  EntryForm form;
  ShownMessages said({ "Ano" });
  const auto rule = [&](const char* name, const char* value) {
    return CheckByRegexRule({ .Value = value, .Rule = name, .Control = &form.First });
  };
  CHECK(rule("SPZ", "ABC"));
  CHECK(rule("spz", ""));
  // An unknown rule passes while ShowErrors is off; with it on, the unknown name below is refused.
  CHECK(CheckByRegexRule({ .Value = "x", .Rule = "missing", .ShowErrors = false }));
  CHECK(said.Take() == "");
  CHECK_FALSE(rule("spz", "abc"));  // "c" takes the "i" back
  CHECK(said.Take() == "Jen tři velká písmena.");
  CHECK_FALSE(rule("x' or '1'='1", "ABC"));
  CHECK(said.Take() == "Neexistuje kontrola \"x' or '1'='1\"");

  // Put back at the end, since the setting outlives this test.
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
  CHECK_FALSE(mail("jan@jinde.test"));
  CHECK(
      said.Take() ==
      "Doména uvedená v e-mailu položky \"E-mail\"\nmusí být shodná s parametrem\n\"Doména pro fakultní e-mail. adresy\" (@skola.test)\nnebo s doménou \".skola.test\"");
  SettingsForTests().SchoolEmailDomain = before;
}
