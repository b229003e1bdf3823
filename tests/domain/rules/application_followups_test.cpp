// What goes from an application into the study, and the e-mail about its fee.
#include "domain/rules/application_followups.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "platform/data/query.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("application fee: the e-mail tells how to pay") {
  TestHouse house(
      "update WTEMPLATE_MAIL set TEXT = '<prijmeni> <rr><mm><mm50><dd> <obor>: <castka> <mena> <ucet>/<banka>"
      " <varsymb> <jmeno>' where MAIL = 'zmena_1'");
  LoadCodeListMetadata("TSTUDENT");
  // The birth number shows how the date parts come out: 0655149108 gives <rr> 06, <mm> 05 with the
  // 50 taken off, <mm50> 55 as it stands and <dd> 14, together 06055514. The first name is spelled
  // like a placeholder and must stay <castka> in the mail instead of turning into 800, so a value
  // once filled in is not expanded again.
  house.Run(
      "update OSOBA set ORODC = '0655149108', OPRIJMENI = 'Nová', OJMENO = '<castka>'"
      " where OIDENT = 1000007; update POPCENY set PREDCISLI = '19' where TYP = 'UPRIZ'");
  // Reads the mail with the highest MAIL, that is the latest one, so it has to be called right
  // after the sending it checks.
  const auto sent = [&] {
    return house.Value("select TEXT from JOB_MAIL_TEXT where MAIL = (select max(MAIL) from JOB_MAIL)").toStdString();
  };
  // With no fee to write about the call still counts as a success, it just queues nothing.
  CHECK(SendApplicationFeeMail(ApplicationFee::None, 1));
  CHECK(house.Value("select count(*) from JOB_MAIL") == "0");
  CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
  CHECK(sent() == "Nová 06055514 BINF - Obecná informatika: 800 CZK 19-9000000001/9010 9010002 <castka>");
  CHECK(house.Rows("select OD_OIDENT, KOMU_OIDENT, KOMU_UIDENT from JOB_MAIL").join(" ") == "-1|1000007|1");
  // With the fee in state O the mail still goes out, but amount, currency, account and bank are
  // replaced by question marks.
  house.Run("update POPLATKY set STAV = 'O' where ID = 2");
  CHECK(SendApplicationFeeMail(ApplicationFee::Registered, 1));
  CHECK(sent().find(": \?\?\? \?\?\? \?\?\?/\?\?\? ") != std::string::npos);
  CHECK(SendApplicationFeeMail(ApplicationFee::Paid, 1));
  CHECK(sent().find("(BINF - Obecná informatika) jsme přijali.") != std::string::npos);

  house.Run("delete from WTEMPLATE_MAIL");
  ShownMessages said;
  // A paid fee uses the template zmena_2, a registered one zmena_1. When the template is gone the
  // error is shown and reported as false, not thrown.
  CHECK_FALSE(SendApplicationFeeMail(ApplicationFee::Paid, 1));
  CHECK(
      said.Take() ==
      "Nastala chyba: ORA-20000: chybí šablona e-mailu zmena_2\nOdeslání e-mailu (1000007) o zaevidování/zaplacení přihlášky se nezdařilo.");
}

TEST_CASE("attachments follow from the web to the study") {
  TestHouse house("delete from UPPRILOHA");
  // Only the first attachment has a date of insertion, and the third belongs to another year.
  house.Run(
      "insert into UPPRILOHA (UPPID, UPUWEBID, UPSKR, UPPDVLOZENI) values (1, 50, '2027', SYSDATE);"
      "insert into UPPRILOHA (UPPID, UPUWEBID, UPSKR) values (2, 50, '2027');"
      "insert into UPPRILOHA (UPPID, UPUWEBID, UPSKR) values (3, 50, '2026')");
  const auto owners = [&] {
    return house.Rows("select UPUIDENT, UPSIDENT, UPPKDOVLOZIL from UPPRILOHA order by UPPID").join(" ");
  };
  CHECK(TransferAttachments({ .From = CarriedOver::FromWebApplication,
                              .Owner = 7,
                              .FormerOwner = 50,
                              .Year = "2027",
                              .InsertedBy = "1000007" }));
  // Both attachments of 2027 get the application 7, but only the dated one gets InsertedBy. The
  // one of 2026 stays without an owner.
  CHECK(owners() == "7||1000007 7|| ||");
  CHECK(TransferAttachments({ .From = CarriedOver::FromApplication, .Owner = 1, .FormerOwner = 7, .Year = "2027" }));
  CHECK(owners() == "7|1|1000007 7|1| ||");
  house.Run("update UPPRILOHA set UPSKR = '2026' where UPPID = 2");  // the year of new examinations
  // No year is given here, and only the attachment just moved to 2026 goes on to study 2. The
  // first one keeps study 1.
  CHECK(TransferAttachments({ .From = CarriedOver::FromStudy, .Owner = 2, .FormerOwner = 1 }));
  CHECK(owners() == "7|1|1000007 7|2| ||");
}

TEST_CASE("specific needs are told only to those who may know") {
  TestHouse house("delete from ZDRAVOMEZ");
  // One approved need hangs on the web application 50, one approved and one refused on application
  // 1, which itself points to web application 50 and study 7.
  house.Run(
      "insert into ZDRAVOMEZ (ZOSCHVALENO, ZOOIDENT, ZOUWEBID) values ('A', 1000007, 50);"
      " insert into ZDRAVOMEZ (ZOSCHVALENO, ZOOIDENT, ZOUIDENT) values ('A', 1000007, 1);"
      "insert into ZDRAVOMEZ (ZOSCHVALENO, ZOOIDENT, ZOUIDENT) values ('N', 1000007, 1); update PRIHLASKA"
      " set UWEBID = 50, USIDENT = 7 where UIDENT = 1");
  CurrentRights.akZdravOmez = 1;
  house.Run(
      "delete from ROLEPRAVA where PRNAZEV = 'AKZDRAVOMEZ'; insert into ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA)"
      " values (2, 'AKZDRAVOMEZ', '1')");
  // The summary counts approved and other needs, here one A and one N; the need of the web
  // application is not among them.
  CHECK(GetSpecificNeedsSummary({ .Kind = "U", .Id = 1 }) == "Specifické potřeby (1/1) ");
  CHECK(LinkSpecificNeeds(CarriedOver::FromApplication, 1000007));
  // Linking reached the need of the web application too, through UWEBID of the application, hence
  // two approved instead of one.
  CHECK(GetSpecificNeedsSummary({ .Kind = "S", .Id = 7 }) == "Specifické potřeby (2/1) ");
  CHECK(GetSpecificNeedsSummary({ .Kind = "PU", .WebApplication = 50 }) == "Specifické potřeby (1/0) ");
  CHECK(CountSpecificNeeds({ .Kind = "O", .Person = 1000007 }) == 3);
  // Without an id there is nothing to count, so only the label is left.
  CHECK(GetSpecificNeedsSummary({ .Kind = "S" }) == "Specifické potřeby ");
  // Deleting for a study only clears ZOSIDENT: all three rows stay.
  CHECK(DeleteSpecificNeeds('S', 7));
  // The application keeps them.
  CHECK(house.Value("select count(*) || '/' || count(ZOSIDENT) from ZDRAVOMEZ") == "3/0");
  // Deleting for the application removes the rows themselves, the one entered on the web included.
  CHECK(DeleteSpecificNeeds('U', 1));
  CHECK(house.Value("select count(*) from ZDRAVOMEZ") == "0");
  CurrentRights.akZdravOmez = 0;
  CHECK(GetSpecificNeedsSummary({ .Kind = "U", .Id = 1 }) == "Specifické potřeby ");
}

TEST_CASE("timetable entries of an examination") {
  TestHouse house("delete from ROZVST");
  CHECK(EnrolTimetableSlips(2, "2026", "1") == 1);
  // A second run adds nothing, because the entry is already there.
  CHECK(EnrolTimetableSlips(2, "2026", "1") == 0);
  Query exam;
  exam.SetSql("select * from ZKOUS where ZIDENT = 2 and ZPOVINN = 'INF201'");
  exam.Open();
  CHECK(CountTimetableEntries(exam) == 1);
  CHECK(DeleteTimetableEntries(exam));
  CHECK(CountTimetableEntries(exam) == 0);
}
