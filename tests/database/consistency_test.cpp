/*
 * Checks Contradictions, which returns a list of lines that start with the name of a rule and end
 * with the row. Two cases expect no line, for demonstration data made on different days and for a
 * new installation. The third starts from study data that are sound, does one kind of damage at a
 * time and expects exactly one line for it.
 */
#include "database/consistency.h"

#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "common/sql/transactions.h"
#include "database/database_image.h"
#include "database/demo/demo_database.h"
#include "platform/data/session.h"
#include "platform/house.h"
#include "programs/student/running_window.h"

static std::string Found(Connection& database) { return Contradictions(database).join('\n').toStdString(); }

TEST_CASE("consistency: the demonstration data contradict themselves nowhere") {
  const QTemporaryDir folder;
  for (const QDate& today : { QDate(2026, 12, 21), QDate(2027, 7, 5), QDate(2027, 10, 2) }) {
    CAPTURE(today.toString().toStdString());
    // The clock stands at 9:00 of the chosen day while the data are made and checked, and gets its
    // old function back before the next round.
    const auto clock = std::exchange(Clock, [today] { return QDateTime(today, QTime(9, 0)); });
    const QString file = folder.filePath(today.toString("yyyyMMdd"));
    // Only the December round makes the data with DifficultOffice.
    MakeDemoDatabase(file, { .DifficultOffice = today.month() == 12 });
    CHECK(Found(*Connection::Open(file)) == "");
    Clock = clock;
  }
}

TEST_CASE("consistency: an office's own database begins without contradictions, and without invented people") {
  const QTemporaryDir folder;
  const QString file = folder.filePath("office.db");
  MakeInstallation(file);
  CHECK(Found(*Connection::Open(file)) == "");
}

TEST_CASE("consistency: each contradiction is named with its rows, and sound ones beside it are not") {
  // Empties tables on top of the study data, then adds fees 51 and 52, each of 300 and fully paid.
  // Damage to 51 leaves 52 as the sound row beside it.
  TestHouse house(kStudies +
                  R"(; delete from POPLATKY; delete from POPSPLATKY; delete from FISPRIJ; delete from FISMEZI;
    delete from ZKOUS; delete from DIPL; delete from PRIHLASKA; delete from DORUCOVANI; delete from UPREZKUM;
    delete from UZADOSTI; delete from UPPRILOHA; delete from STIP; delete from PZAPIS; delete from AUCHA;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, CASTKA, ACASTKA, UHRAZENO, MENA)
    select 50 + N, 901, 'XKOPIE', 'F', 300, 300, 300, 'CZK' from (select 1 N from DUAL union all select 2 from DUAL))");
  Connection& database = MainSession().Database();
  // Without a sound start the count of one below would say nothing about the damage.
  CHECK(Found(database) == "");
  // Some damages and what they clash with: a state that begins on 14 September ends on 1
  // September; fee 51 has 100 paid of 300; a payment names fee 99, while only 51 and 52 exist;
  // INF101 gets a second validity from 2027 inside the one from 1348 to 9999. In PSKUP INF101
  // stands twice in group G and INF102 once, so only INF101 may be named.
  const struct {
    const char *Damage, *Rule, *Row;
  } cases[] = {
    { "update STUDIUM set SDOSTAV = date '2026-09-01' where SIDENT = 901", "state-ends-before-it-begins",
      "SIDENT 901, SSTAV S, SDSTAV 14.09.2026, SDOSTAV 01.09.2026" },
    { "update STUDIUM set SNROC = '2' where SIDENT = 902", "next-state-remains", "SIDENT 902, SNROC 2" },
    { "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA)"
      " select 901, 'S', 'S', 'P', date '2026-10-01', C from (select '6' C from DUAL union all select '7' from DUAL)",
      "history-after-present", "HPODTYP P, HDATUM 01.10.2026, SSTAV S, SDSTAV 14.09.2026" },
    { "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZVYSL, ZSPLSEM, ZSPLCELK, ZDATUM)"
      " values (902, '00001', '1', 'INF101', '4', 'S', 'S', date '2026-12-01')",
      "examination-fulfilment", "ZIDENT 902, ZMARX 00001, ZNSEM 1, ZPOVINN INF101, ZVYSL 4, ZSPLSEM S" },
    { "update POPLATKY set UHRAZENO = 100 where ID = 51", "fee-settled-and-owed",
      "ID 51, PIDENT 901, TYP XKOPIE, ACASTKA 300, UHRAZENO 100" },
    { "insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (1, '90010', 99, sysdate, 300)",
      "payment-of-no-fee", "ID_FIS 1, FAKULTA 90010, ID_DLUH 99" },
    { "insert into POVINN (POVINN, VPLATIOD, VPLATIDO) select 'INF101', '2027', '9999' from DUAL",
      "subject-valid-twice", "POVINN INF101, VPLATIOD 1348, VPLATIDO 9999, OTHER 2027" },
    { "insert into POPCENY (FAK, SKROK, TYP, CENA) values ('90010', '2027', 'UPRIZP', 950)", "price-for-nobody",
      "FAK 90010, SKROK 2027, TYP UPRIZP, CENA 950" },
    { "insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO) select 'G', 'INF101', '2020', '9999' from DUAL"
      " union all select 'G', 'INF101', '2020', '9999' from DUAL union all select 'G', 'INF102', '2020', '9999' from DUAL",
      "group-member-twice", "POVINN G, PSPOVINN INF101, PSOD 2020, PSDO 9999" },
    { "insert into PREQ (POVINN, REQPOVINN, REQTYP, REQOD, REQPLAN) values ('INF101', 'INF102', 'Z', '2027', '*')",
      "catalogue-without-year", "POVINN INF101, OTHER INF102, SINCE 2027" },
    { "update POVINN set VEBODY = 7 where POVINN = 'INF101'", "subject-credits", "VEBODY 7, V1EBODY 6" },
    { "update POVINN set VPLATIDO = '2026' where POVINN = 'INF201'", "plan-subject-ended",
      "KIND BLOK, ID 3, SUBJECT INF201" },
    { "insert into PREQ (POVINN, REQPOVINN, REQTYP, REQOD, REQDO) values ('INF101', 'INF099', 'P', '1348', '9999')",
      "requisite-subject-ended", "POVINN INF101, REQPOVINN INF099, REQTYP P" },
    { "update POVINN set VSEMZAC = '1' where POVINN = 'INF102'", "subject-semester",
      "BPLAN BINF2020, BROC 1, BSEM 2, POVINN INF102, VSEMZAC 1" },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Rule));
    // Never committed, so the damage is undone at the end of each round and the next starts from
    // sound data.
    DbTransaction damage;
    house.Run(one.Damage);
    const QStringList found = Contradictions(database);
    CHECK(found.size() == 1);
    // value(0) gives empty text for an empty list, so a missing finding fails the check without
    // stopping the loop.
    CHECK(found.value(0).startsWith(one.Rule));
    CHECK(found.value(0).endsWith(one.Row));
  }
}
