/*
 * Checks the e-mail that tells an applicant how to pay an application fee. The tests prepare a
 * TestHouse database, load the TSTUDENT code list, send through SendApplicationFeeMail and read
 * the finished text back from JOB_MAIL_TEXT. Mails pile up within one database, so the newest text
 * is taken by the highest MAIL.
 */
#include "domain/fees/application_fee_mail.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "shell/faculty_parameters.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("application fee: the e-mail tells how to pay") {
  TestHouse house(
      "update WTEMPLATE_MAIL set TEXT = '<prijmeni> <rr><mm><mm50><dd> <obor>: <castka> <mena> <ucet>/<banka>"
      " <varsymb> <jmeno>' where MAIL = 'zmena_1'");
  LoadCodeListMetadata("TSTUDENT");
  // The third and fourth digits of ORODC are 55, which the template asks for both as 05 and as 55.
  // The first name looks like a placeholder and must come out as it stands, not as the amount.
  house.Run(
      "update OSOBA set ORODC = '0655149108', OPRIJMENI = 'Nová', OJMENO = '<castka>'"
      " where OIDENT = 1000007; update POPCENY set PREDCISLI = '19' where TYP = 'UPRIZ'");
  const auto sent = [&] {
    return house.Value("select TEXT from JOB_MAIL_TEXT where MAIL = (select max(MAIL) from JOB_MAIL)").toStdString();
  };
  // Without a fee the call still reports success, but it queues no mail.
  CHECK(SendApplicationFeeMail(ApplicationFee::None, 1));
  CHECK(house.Value("select count(*) from JOB_MAIL") == "0");
  CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
  CHECK(sent() == "Nová 06055514 BINF - Obecná informatika: 800 CZK 19-9000000001/9010 9010002 <castka>");
  CHECK(house.Rows("select OD_OIDENT, KOMU_OIDENT, KOMU_UIDENT from JOB_MAIL").join(" ") == "-1|1000007|1");
  // Here 75 loses 70 for <mm> and is kept for <mm50>, so 0675149106 gives 06, 05, 75 and 14.
  house.Run("update OSOBA set ORODC = '0675149106' where OIDENT = 1000007");
  CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
  CHECK(sent().find("Nová 06057514 ") == 0);
  // With the fee in state O the mail still goes out, with question marks for the amount, currency,
  // account and bank. The backslashes below keep the compiler from reading trigraphs.
  house.Run("update POPLATKY set STAV = 'O' where ID = 2");
  CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
  CHECK(sent().find(": \?\?\? \?\?\? \?\?\?/\?\?\? ") != std::string::npos);
  CHECK(SendApplicationFeeMail(ApplicationFee::Paid, 1));
  CHECK(sent().find("(BINF - Obecná informatika) jsme přijali.") != std::string::npos);

  house.Run(
      "update POPLATKY set STAV = 'S', MENA = 'EUR' where ID = 2;"
      "update PARAMS set PAPOPCIZIUCET = '88', PAPOPCIZIBANKA = '9010', PAPOPCIZIMENA = 'EUR'");
  // PARAMS has changed in the database, so the parameters are loaded again before the euro account
  // 88/9010 is expected.
  LoadFacultyParams();
  CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
  CHECK(sent().find("800 EUR 88/9010 ") != std::string::npos);
  // An IBAN of the price list in the currency of the fee goes before account 88 of PARAMS.
  house.Run("update POPCENY set UCET = null, IBAN = 'DE99', MENA = 'EUR' where TYP = 'UPRIZ'");
  CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
  CHECK(sent().find("800 EUR DE99/9010 ") != std::string::npos);

  house.Run("delete from WTEMPLATE_MAIL");
  ShownMessages said;
  CHECK_FALSE(SendApplicationFeeMail(ApplicationFee::Paid, 1));
  CHECK(
      said.Take() ==
      "Nastala chyba: ORA-20000: chybí šablona e-mailu zmena_2\nOdeslání e-mailu (1000007) o zaevidování/zaplacení přihlášky se nezdařilo.");
}

TEST_CASE("application fee: the e-mail of a new installation names both symbols by which the payment is found") {
  TestHouse house("update POPLATKY set SPECSYMB = '777' where ID = 2");
  LoadCodeListMetadata("TSTUDENT");
  CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
  CHECK(house.Value("select TEXT from JOB_MAIL_TEXT").contains("variabilní symbol 9010002, specifický symbol 777."));
}

TEST_CASE("application fee: the e-mail names an application on paper, which has no number of the web, by its own") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  // UWEBID 7001 is quoted when it is there; when it is null, the mail falls back on UIDENT, here
  // 1.
  for (const auto& [web, number] : { std::pair("7001", "7001"), { "null", "1" } }) {
    house.Run(QString("update PRIHLASKA set UWEBID = %1 where UIDENT = 1").arg(web));
    CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
    CHECK(house.Value("select TEXT from JOB_MAIL_TEXT where MAIL = (select max(MAIL) from JOB_MAIL)")
              .contains(QString("přihláška č. %1 (BINF").arg(number)));
  }
}
