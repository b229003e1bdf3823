/*
 * Checks the two steps that queue an e-mail, and the loading of templates. SaveMailText stores the
 * text and returns its number, which then goes into each recipient's MailId, so the text has to be
 * saved first. QueueMailRecipient writes one JOB_MAIL row or reports why it did not.
 */
#include "domain/documents/mail/mail_queue.h"

#include <doctest/doctest.h>

#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("mail queue: one text, a row for each recipient who can be reached") {
  TestHouse house;
  // A text without a body is refused with "-1" in place of a number.
  CHECK(SaveMailText({ .Subject = "Prázdný" }) == "-1");
  const QString mail = SaveMailText({ .Subject = "Zápis", .Text = "Dobrý den,\r\nzápis je \"zítra\"." });
  CHECK(house.Value("select TEXT from JOB_MAIL_TEXT where MAIL = " + mail) == "Dobrý den,\r\nzápis je \"zítra\".");

  const char* const missing = "Někerá hodnota chybí nebo není správně vyplněna...";
  // A person's number wins over the address: with To and ToPersonId both given, KOMU stays empty
  // and KOMU_OIDENT is 7. Priority 2 is stored as 5, and 3 stands when none is given.
  const struct {
    MailRecipient Recipient;
    QString Row;  // or why there is none
  } cases[] = {
    { { .From = "a@skola.test", .To = "b@skola.test" }, "a@skola.test||b@skola.test|||3|T|" },
    { { .FromPersonId = "2",
        .To = "b@skola.test",
        .ToPersonId = "7",
        .Reply = "R",
        .Cancellable = true,
        .Priority = 2 },
      "|2||7||5|R|T" },
    { { .FromPersonId = "2", .ToPersonId = "7", .ToStudyId = "9" }, "|2||7|9|3|T|" },
    // The study alone does not tell whose address.
    { { .From = "a@skola.test", .To = "b@skola.test", .ToStudyId = "9" }, missing },
    { { .From = "nikdo", .To = "b@skola.test" }, missing },
  };
  for (const auto& one : cases) {
    house.Run("delete from JOB_MAIL");
    QStringList errors;
    MailRecipient recipient = one.Recipient;
    recipient.MailId = mail;
    recipient.Errors = &errors;
    const bool queued = QueueMailRecipient(recipient);
    CHECK(queued == errors.isEmpty());
    // Rows and errors are joined into one string, so a refused recipient who still left a row
    // would fail the check.
    CHECK((house.Rows(
               "select OD, OD_OIDENT, KOMU, KOMU_OIDENT, KOMU_SIDENT, PRIORITY, REPLY, STORNOVATELNY from JOB_MAIL") +
           errors)
              .join("; ") == one.Row);
  }
}

TEST_CASE("mail queue: a template is filled or none") {
  TestHouse house(
      "insert into WTEMPLATE_MAIL (APLIKACE, MAIL, FAKULTA, SUBJECT, TEXT)"
      " values ('STUDENT', 'A', '90010', 'Věc', RPAD('x', 4001, 'x'));"
      "insert into WTEMPLATE_MAIL (APLIKACE, MAIL, FAKULTA, SUBJECT, TEXT)"
      " values ('STUDENT', 'B', '90010', null, 'text')");
  // The text of 4001 characters asked for above arrives as 4000.
  CHECK(LoadMailTemplate("STUDENT", "A", "90010")->Text.size() == 4000);
  // The row of faculty 90010 is not lent to 90020.
  CHECK_FALSE(LoadMailTemplate("STUDENT", "A", "90020"));
  // B has a text but no subject, and half a template counts as none.
  CHECK_FALSE(LoadMailTemplate("STUDENT", "B", "90010"));
}
