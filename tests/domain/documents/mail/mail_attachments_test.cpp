/*
 * Checks what a caller hears when the web application cannot be reached: the returned string is
 * the failure text itself, naming the attachment's number.
 */
#include "domain/documents/mail/mail_attachments.h"

#include <doctest/doctest.h>

#include "shell/session_state.h"
#include "test_house.h"

TEST_CASE("attachments of e-mails: a file manager that does not answer is told") {
  TestHouse house;
  WebAppUrl = "http://127.0.0.1:1";
  // An empty number gives an empty answer although the address is already unreachable.
  CHECK(MoveMailAttachmentToFileManager("").isEmpty());
  const QString failure = MoveMailAttachmentToFileManager("12");
  CHECK(failure.startsWith("HTTP.get: chyba při přesouvání přílohy e-mailu [12] do souborového manažeru: "));
  CHECK(failure.endsWith("\r\nNepodařilo se přesunout přílohu e-mailu do souborového manažeru. [12]"));
  // The address is global, so it is emptied for the tests that follow.
  WebAppUrl.clear();
}
