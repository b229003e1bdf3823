/*
 * Follows a templated mail from its template to the rows in JOB_MAIL_TEXT and JOB_MAIL. Tags are
 * filled into the subject and text, the text is stored once, and the recipient lists are then read
 * side by side, one row for each position that names somebody. The tests also hold the sending to
 * all or nothing inside whatever transaction the caller has open.
 */
#include "domain/documents/mail/templated_mail.h"

#include <doctest/doctest.h>

#include "common/sql/row_helpers.h"
#include "failing_statement.h"
#include "shown_messages.h"

// The last statement has no semicolon, so a test that appends another must begin it with one.
static const QString kTemplates = R"(
  insert into WTEMPLATE_MAIL (APLIKACE, MAIL, FAKULTA, SUBJECT, TEXT) values ('t', 'm', '90000', 'Všem <a>', '<a>|<b>');
  insert into WTEMPLATE_MAIL (APLIKACE, MAIL, FAKULTA, SUBJECT, TEXT) values ('t', 'm', '90010', 'PřF <a>', '<b>');
  update UCITNUM set UMAIL = 'ucitel@skola.test' where UKOD = '00013')";

// Equal positions in the lists mean one recipient: 1000001 goes with study 1, and 13 with teacher
// 00013. The fourth position is empty in every list and gives no row. The value of <a> contains
// <b>, to show that filled-in text is not filled again.
static TemplatedMail MailOf(const QString& faculty) {
  return { .Application = "t",
           .Template = "m",
           .Faculty = faculty,
           .Tags = { { "<a>", "<b>\nO'Neil" }, { "<b>", "2" } },
           .Persons = { "1000001", "", "13" },
           .Mails = { "", "o'neil@skola.test" },
           .Studies = { "1" },
           .Teachers = { "", "", "00013", "" } };
}

TEST_CASE("templated mail: one row for each recipient, from the faculty's template or else the installation's") {
  TestHouse house(kTemplates);
  CHECK(SendMailNG(MailOf("90020")));
  CHECK(SendMailNG_Kopie(MailOf("90010"), "referent@skola.test"));
  // Faculty 90020 has no template, so that of 90000 serves. The line break in the value becomes a
  // space in the subject but stays in the text.
  CHECK(house.Rows("select SUBJECT, TEXT from JOB_MAIL_TEXT order by MAIL") ==
        QStringList{ "Všem <b> O'Neil|<b>\nO'Neil|2", "KOPIE: PřF <b> O'Neil|2" });
  // The copy has a single row: it goes to the given address but keeps the person and study of the
  // first recipient.
  CHECK(house.Rows("select MAIL, OD_OIDENT, KOMU, KOMU_OIDENT, KOMU_SIDENT, POSLANO from JOB_MAIL order by MAIL_ID") ==
        QStringList{ "1|-1||1000001|1|F", "1|-1|o'neil@skola.test|||F", "1|-1|ucitel@skola.test|13||F",
                     "2|-1|referent@skola.test|1000001|1|F" });
}

TEST_CASE("templated mail: whoever has died gets none, and the others theirs") {
  TestHouse house(kTemplates + "; update OSOBA set OZEMREL = 'A' where OIDENT = 1000001");
  CHECK(SendMailNG(MailOf("90020")));
  CHECK(house.Rows("select KOMU, KOMU_SIDENT from JOB_MAIL order by MAIL_ID") ==
        QStringList{ "o'neil@skola.test|", "ucitel@skola.test|" });
  QStringList errors;
  // With nobody left to write to, the mail fails, and the reason goes to Errors.
  CHECK_FALSE(SendMailNG(
      { .Application = "t", .Template = "m", .Faculty = "90010", .Persons = { "1000001" }, .Errors = &errors }));
  CHECK(errors == QStringList("osoba zemřela"));
}

TEST_CASE("templated mail: a mail that fails leaves nothing, and none commits for its caller") {
  TestHouse house(kTemplates);
  ShownMessages said;
  TemplatedMail wrong = MailOf("90010");
  // The line break would let the address add a header of its own to the mail.
  wrong.Mails[1] = "a@skola.test\r\nBcc: b";
  CHECK_FALSE(SendMailNG(wrong));
  CHECK(said.Take().starts_with("Nastala chyba: ORA-20000: chybná e-mailová adresa"));
  CHECK_FALSE(SendMailNG({ .Application = "t", .Template = "m", .Faculty = "90010", .Persons = { "" } }));
  wrong = MailOf("90010");
  wrong.Mails[1] = QString(300, 'a') + "@skola.test";  // refused only when the first recipient is queued already
  CHECK_FALSE(SendMailNG(wrong));
  {
    // The transaction is dropped at the end of the block without a commit. The mail sent inside
    // must vanish with it, which it would not if SendMailNG committed.
    const DbTransaction givenUp;
    house.Run("delete from HIST");
    CHECK(SendMailNG(MailOf("90010")));
  }
  // One sum covers the three refused mails and the one given up: neither a row nor a text may
  // remain.
  CHECK(house.Value("select (select count(*) from JOB_MAIL) + (select count(*) from JOB_MAIL_TEXT) from DUAL") == "0");
}
