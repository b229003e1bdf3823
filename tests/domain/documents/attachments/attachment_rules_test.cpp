/*
 * Seeds two attachments of UPUIDENT 77 in a test database and checks the end of validity and the
 * parent link that the rules derive from such rows.
 */
#include "domain/documents/attachments/attachment_rules.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "shell/session_state.h"
#include "test_house.h"

TEST_CASE("attachments: until when one holds, and its application form") {
  TestHouse house(
      "insert into UPPRILOHA (UPPID, UPPAPLIKACE, UPUIDENT) values (1, 'PRIHL', 77);"
      "insert into UPPRILOHA (UPPID, UPPAPLIKACE, UPUIDENT, UPSIDENT, UPSCHVALENO, UPDPLATIDO)"
      " values (2, 'FOTO', 77, 901, 'A', date '2027-03-01')",
      "2026-12-21 10:00:00");
  LoadCodeListMetadata("TUCHAZEC");
  CHECK(GetApprovedAttachmentValidTo(901, "FOTO") == QDate(2027, 3, 1));
  // The PRIHL row has no UPSIDENT and no end date, hence the null date.
  CHECK(GetApprovedAttachmentValidTo(901, "PRIHL").isNull());
  RunningProgram = 'U';
  LinkApplicationAttachment(2);
  CHECK(house.Value("select UPPARENT from UPPRILOHA where UPPID = 2") == "1");
}
