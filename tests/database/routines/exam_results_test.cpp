// The stored routine that writes results, through the program's own call of it.
#include "programs/student/exams/exam_result_writer.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {

// 21.12.2026. Three enrolled subjects: an examination, a course credit with an examination, two semesters.
const QString kExams =
    "update PARAMS set PASMIPROPAD = 'A', PAPOCETZAPOCET = 2 where PATAG = '90010';"
    "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTAV)"
    " values (901, 1000002, '90010', 'B', 'S', date '2025-09-15');"
    "insert into POVINN (VID, POVINN, VPLATIOD, VPLATIDO, PFAKULTA) values (9001, 'EXAM', '1348', '9999', '90010');"
    "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK)"
    " values (901, '00001', '1', 'EXAM', '2026', '2026', '1', 'K', '-', 'N', 'N');"
    "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK)"
    " values (901, '00002', '1', 'EXAM', '2025', '2025', '1', '*', '-', 'N', 'N');"
    "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK)"
    " values (901, '00003', '1', 'EXAM', '2024', '2024', '1', 'ZK', '-', 'N', 'N');"
    "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK)"
    " values (901, '00003', '2', 'EXAM', '2024', '2024', '2', 'ZK', '-', 'N', 'N')";

// Writes with these values of the row, as a window of results has them in edit.
WrittenExam Write(const char* record, const QStringList& changes, bool wholeExam = true) {
  // The row is changed in the query's edit buffer and handed to the routine from there. Each call
  // reads the stored row again, so consecutive writes build on each other.
  Query exam;
  // The record is ZMARX and ZNSEM run together: "000032" means the row 00003 of semester 2.
  exam.SetSql(
      QString("select z.*, SFAK, SDRUH, SSTAV, SDSTAV from ZKOUS z, STUDIUM where ZIDENT = SIDENT and ZIDENT = 901"
              " and ZMARX || ZNSEM = '%1'")
          .arg(record));
  exam.Open();
  // Only the first equals sign divides the name from the value. "ZKVYSL2=" therefore sets an empty
  // value, which is how an attempt is taken back.
  for (const QString& change : changes) exam[change.section('=', 0, 0)].Set(change.section('=', 1));
  return ZavolejZapisVysledek(exam, wholeExam);
}

}  // namespace

TEST_CASE("exam results: what follows from the attempts is written and handed back") {
  TestHouse house(kExams);
  // Joins the derived columns of one record with bars. A record that does not exist gives an empty
  // text, so the comparison fails instead of the access.
  const auto stands = [&](const char* record) {
    return house
        .Rows(QString("select ZVYSL, ZPOKUS, ZVT, ZDATUM, ZSPLSEM, ZSPLCELK, ZZAPVYSL, ZZAPVT, ZZAPSPLSEM from ZKOUS"
                      " where ZIDENT = 901 and ZMARX || ZNSEM = '%1'")
                  .arg(record))
        .value(0);
  };
  // A failure, a forfeited term and a pass with 2. The result and date come from the third term,
  // so ZVT is 3, while ZPOKUS counts 2 because the forfeited one is left out.
  WrittenExam written = Write("000011", { "ZKVYSL1=4", "ZKDATUM1=10.12.2026", "ZKVYSL2=-", "ZKDATUM2=14.12.2026",
                                          "ZKVYSL3=2", "ZKDATUM3=18.12.2026", "ZKUCIT3=00021", "ZKPOZN3=ústně" });
  CHECK(written.Result == 1);
  CHECK(written.Values["P_VYSL"].Value.toString() == "2");
  CHECK(written.Values["P_SPLSEM"].Value.toString() == "S");
  CHECK(written.Values["P_POKUS"].Value.toInt() == 2);  // one was forfeited
  CHECK(written.Values["P_DATUM"].Value.toDate() == QDate(2026, 12, 18));
  CHECK(written.Values["P_ZKPOZN3"].Value.toString() == "ústně");
  CHECK(stands("000011") == "2|2|3|2026-12-18 00:00:00|S|S|-|0|N");
  // ZKDO holds the user who wrote the result, here followed by the examiner entered for the third
  // term.
  CHECK(house.Value("select ZKDO || ZKUCIT3 from ZKOUS where ZIDENT = 901 and ZMARX = '00001'") == "REFERENT00021");

  // The credit alone fills ZVYSL with Z and its own columns, but ZSPLSEM stays N and no
  // examination attempt is counted.
  Write("000021", { "ZZVYSL1=Z", "ZZDATUM1=10.12.2026" });
  CHECK(stands("000021") == "Z|0|0|2026-12-10 00:00:00|N|N|Z|1|S");  // the examination is still due
  // The stored credit stays as it is, and the examination now completes both ZSPLSEM and ZSPLCELK.
  Write("000021", { "ZKVYSL1=1", "ZKDATUM1=11.12.2026" });
  CHECK(stands("000021") == "1|1|1|2026-12-11 00:00:00|S|S|Z|1|S");

  // The semester is fulfilled, but ZSPLCELK remains N while the second semester is open.
  Write("000031", { "ZZVYSL1=Z", "ZZDATUM1=10.12.2026" });
  CHECK(stands("000031").contains("|S|N|"));
  // Written to the second semester, yet looked up at the first: ZSPLCELK has to change in the
  // other row of the same ZMARX too.
  Write("000032", { "ZKVYSL1=3", "ZKDATUM1=11.12.2026" });
  CHECK(stands("000031").contains("|S|S|"));  // both semesters
  // Correcting the 3 to a 4 must take that back from the first semester as well.
  Write("000032", { "ZKVYSL1=4" });
  CHECK(stands("000031").contains("|S|N|"));
}

TEST_CASE("exam results: a defence stands at its thesis until it is corrected or taken back") {
  // Only Grafy may be touched: the second thesis has another DTYP, and the third belongs to
  // another student.
  TestHouse house(kExams + R"(;
    update ZKOUS set ZTYP = 'D' where ZIDENT = 901 and ZMARX = '00001';
    delete from DIPL;
    insert into DIPL (DIDENT, DTYP, DZAMEK, DNAZEV) values (901, 'B', 'Z', 'Grafy');
    insert into DIPL (DIDENT, DTYP, DZAMEK, DNAZEV) values (901, 'S', 'Z', 'Seminární práce');
    insert into DIPL (DIDENT, DTYP, DZAMEK, DNAZEV) values (1, 'B', 'Z', 'Stromy'))");
  // Writes to the defence and lists each thesis that has an outcome, in order of DID. N stands for
  // a failed defence and O for a passed one, followed by its day. A thesis without an outcome is
  // absent from the list.
  const auto after = [&](const QStringList& result) {
    CHECK(Write("000011", result).Result == 1);
    return house
        .Rows(
            "select DNAZEV, DOBHAJOBA, to_char(DDUSPECH, 'DD.MM.') from DIPL where DOBHAJOBA is not null order by DID")
        .join(' ')
        .toStdString();
  };
  CHECK(after({ "ZKVYSL1=4", "ZKDATUM1=10.12.2026" }) == "Grafy|N|10.12.");
  CHECK(after({ "ZKVYSL2=1", "ZKDATUM2=18.12.2026" }) == "Grafy|O|18.12.");  // with the same thesis
  CHECK(after({ "ZKDATUM2=17.12.2026" }) == "Grafy|O|17.12.");
  // With the second attempt gone, the thesis falls back to the failure of the first.
  CHECK(after({ "ZKVYSL2=", "ZKDATUM2=" }) == "Grafy|N|10.12.");
  const QStringList second{ "ZKVYSL1=4", "ZKDATUM1=10.12.2026", "ZKVYSL2=2", "ZKDATUM2=18.12.2026" };
  // The pass is first entered as attempt one, over the failure. The next write moves it to attempt
  // two, and the thesis must keep the pass of 18.12. and not the failure of 10.12.
  CHECK(after({ "ZKVYSL1=2", "ZKDATUM1=18.12.2026" }) == "Grafy|O|18.12.");
  CHECK(after(second) == "Grafy|O|18.12.");  // it had been entered as the first one
  CHECK(after({ "ZKVYSL2=", "ZKDATUM2=" }) == "Grafy|N|10.12.");

  // A new thesis of the same type gives the second attempt something of its own to stand at, so
  // the failure remains at Grafy.
  house.Run("insert into DIPL (DIDENT, DTYP, DZAMEK, DNAZEV) values (901, 'B', 'Z', 'Toky')");
  CHECK(after({ "ZKVYSL2=2", "ZKDATUM2=18.12.2026" }) == "Grafy|N|10.12. Toky|O|18.12.");
  // A correction of the first attempt finds its own thesis and leaves the second one alone.
  CHECK(after({ "ZKDATUM1=11.12.2026" }) == "Grafy|N|11.12. Toky|O|18.12.");
  CHECK(after({ "ZKVYSL2=", "ZKDATUM2=" }) == "Grafy|N|11.12.");
  CHECK(after({ "ZKVYSL1=3", "ZKDATUM1=19.12.2026" }) == "Grafy|N|11.12. Toky|O|19.12.");  // written over the failure
  // Taking back the pass clears Toky. The failure at Grafy stays, although the record no longer
  // has an attempt for it.
  CHECK(after({ "ZKVYSL1=", "ZKDATUM1=" }) == "Grafy|N|11.12.");
}

TEST_CASE("exam results: a recognition, a further attempt, and attempts that are not given") {
  TestHouse house(kExams);
  // The fourth note is stored directly, to see later whether a write that is not of the whole exam
  // preserves it.
  house.Run(
      "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZKVYSL1 = '1', ZKDATUM1 = date '2026-12-01', ZKPOZN4 ="
      " 'dříve' where ZIDENT = 901 and ZMARX = '00001'");
  CHECK(Write("000011", { "ZSPLSEM=U", "ZZACOU=V", "ZPUVDATUM=01.06.2024" }).Values["P_SPLSEM"].Value.toString() ==
        "U");
  // With wholeExam false, the first note is written and the fourth has to survive. The recognition
  // stays as well.
  CHECK(Write("000011", { "ZKPOZN1=opis" }, false).Values["P_ZACOU"].Value.toString() == "V");
  CHECK(house.Value("select ZKPOZN1 || ZKPOZN4 from ZKOUS where ZIDENT = 901 and ZMARX = '00001'") == "opisdříve");
  // A correction of the date alone or of the result alone keeps the recognition. Both together, as
  // below, count as a new result.
  for (const char* correction : { "ZKDATUM1=02.12.2026", "ZKVYSL1=3" })
    CHECK(Write("000011", { correction }).Values["P_ZACOU"].Value.toString() == "V");
  WrittenExam ended = Write("000011", { "ZKVYSL1=2", "ZKDATUM1=03.12.2026" });  // a result of its own ends it
  CHECK(ended.Values["P_SPLSEM"].Value.toString() == "S");
  // Both columns of the recognition are emptied, so joining them gives an empty text.
  CHECK(house.Value("select ZZACOU || ZPUVDATUM from ZKOUS where ZIDENT = 901 and ZMARX = '00001'") == "");

  // Three failures and a pass at the fourth attempt, which is refused with 104 until ZREPAK is set
  // to 0.
  const QStringList four = { "ZKVYSL1=4", "ZKDATUM1=01.12.2026", "ZKVYSL2=4", "ZKDATUM2=02.12.2026",
                             "ZKVYSL3=4", "ZKDATUM3=03.12.2026", "ZKVYSL4=3", "ZKDATUM4=04.12.2026" };
  CHECK(Write("000011", four).Codes == "104");
  house.Run("update ZKOUS set ZREPAK = '0' where ZIDENT = 901 and ZMARX = '00001'");
  CHECK(Write("000011", four).Values["P_REPAK"].Value.toString() == "1");  // used up
  // Turns the fourth attempt into a failure and adds a fifth. The permission was used up by the
  // fourth, so this is refused until it is given again.
  const QStringList fifth = { "ZKVYSL4=4", "ZKVYSL5=3", "ZKDATUM5=05.12.2026" };
  CHECK(Write("000011", fifth).Codes == "104");
  house.Run("update ZKOUS set ZREPAK = '0' where ZIDENT = 901 and ZMARX = '00001'");
  // Correcting an earlier attempt must not use up the permission: ZREPAK stays 0 and the fifth
  // attempt below can still take it.
  CHECK(Write("000011", { "ZKDATUM1=30.11.2026" }).Values["P_REPAK"].Value.toString() == "0");
  CHECK(Write("000011", fifth).Values["P_REPAK"].Value.toString() == "1");
}

TEST_CASE("exam results: only the state examination of a graduate may be put right to a day after his graduation") {
  // The state of graduate dates from 04.12.2026. Type K keeps that day because the later
  // correction is refused, while types 1 and D accept 07.12.
  for (const auto& [type, stored] : { std::pair("K", "04.12."), std::pair("1", "07.12."), std::pair("D", "07.12.") }) {
    TestHouse house(kExams +
                    ";update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-04' where SIDENT = 901;"
                    "update ZKOUS set ZTYP = '" +
                    type + "' where ZIDENT = 901 and ZMARX = '00001'");
    // The first write is on the day of graduation itself and is accepted for each type, so the
    // second is a correction of a stored result.
    for (const char* day : { "4.12.2026", "7.12.2026" }) Write("000011", { "ZKVYSL1=1", QString("ZKDATUM1=") + day });
    CHECK(house.Value("select to_char(ZDATUM, 'DD.MM.') from ZKOUS where ZIDENT = 901 and ZMARX = '00001'") == stored);
  }
}

TEST_CASE("exam results: what was recognised without a course credit of its own is not lost by a correction") {
  // The record is of the type with a credit and an examination, but it was recognised and has no
  // credit result stored.
  TestHouse house(kExams + R"(;
    update ZKOUS set ZSPLSEM = 'U', ZSPLCELK = 'S', ZVYSL = '1', ZKVYSL1 = '1', ZKDATUM1 = date '2026-12-01'
     where ZIDENT = 901 and ZMARX = '00002')");
  // The corrections add up, since each starts from the row that the one before left.
  const auto after = [](const char* correction) {
    return Write("000021", { correction }).Values["P_SPLSEM"].Value.toString();
  };
  CHECK(after("ZKDATUM1=02.12.2026") == "U");
  CHECK(after("ZKVYSL1=3") == "U");
  // The failure ends the recognition. Going back to a 3 does not restore it, and the missing
  // credit now keeps ZSPLSEM at N.
  CHECK(after("ZKVYSL1=4") == "N");
  CHECK(after("ZKVYSL1=3") == "N");  // an ordinary examination by now
}

TEST_CASE("exam results: refused with a reason for each column, and nothing written") {
  // Record 00004 is an enrolment passed in 2026. Record 00001 is moved to ZSKR2 2027 so that the
  // cases of the table do not meet the rule about a second pass in one year, which is tried
  // separately below.
  TestHouse house(kExams +
                  ";insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)"
                  " values (901, '00004', '1', 'EXAM', '2026', '2026', '2', 'K', '1', 'S')"
                  ";update ZKOUS set ZSKR2 = '2027' where ZIDENT = 901 and ZMARX = '00001'"
                  ";insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA)"
                  " values (901, 'S', 'S', 'P', date '2025-03-01', '6')");
  const struct {
    const char* Record;
    QStringList Changes;
    // Several refusals are joined with bars, and the code and the column at the same position
    // belong together.
    const char *Codes, *Items;
  } cases[] = {
    { "000011", { "ZKVYSL1=Z", "ZKDATUM1=10.12.2026" }, "14", "ZVYSL" },
    { "000021", { "ZZVYSL1=1", "ZZDATUM1=10.12.2026" }, "13", "ZZVYSL1" },
    { "000011", { "ZKVYSL1=1" }, "108", "ZKDATUM1" },
    { "000011", { "ZKDATUM1=10.12.2026" }, "117", "ZVYSL" },
    { "000011", { "ZKVYSL1=1", "ZKDATUM1=22.12.2026" }, "109", "ZKDATUM1" },
    { "000011", { "ZKVYSL1=1", "ZKDATUM1=01.01.1991" }, "124", "ZKDATUM1" },
    { "000011", { "ZKVYSL1=1", "ZKDATUM1=01.09.2025" }, "121", "ZKDATUM1" },
    { "000011",
      { "ZKVYSL1=4", "ZKDATUM1=10.12.2026", "ZKVYSL2=1", "ZKDATUM2=09.12.2026", "ZKUCIT2=nikdo" },
      "110|100",
      "ZKDATUM2|ZKUCIT2" },
    { "000021", { "ZZVYSL1=-", "ZZDATUM1=10.12.2026" }, "115", "ZZVYSL1" },
    { "000011", { "ZKVYSL1=1", "ZKDATUM1=10.12.2026", "ZVYSLECTS=E" }, "123", "ZVYSLECTS" },
  };
  // A full picture of the rows, compared after the last case, proves that a refused write changes
  // nothing at all.
  const QString before = house.Rows("select * from ZKOUS where ZIDENT = 901").join('\n');
  for (const auto& one : cases) {
    const std::string changes = one.Changes.join(' ').toStdString();
    CAPTURE(changes);
    const WrittenExam written = Write(one.Record, one.Changes);
    // A result above 1 means refused, 1 means written, and 0 means that the call itself failed.
    CHECK(written.Result > 1);
    CHECK(written.Codes == one.Codes);
    CHECK(written.Items == one.Items);
  }
  CHECK(house.Rows("select * from ZKOUS where ZIDENT = 901").join('\n') == before);

  // Both enrolments are now in the same year, so the pass in 00004 refuses the new one with 122.
  house.Run("update ZKOUS set ZSKR2 = '2026' where ZIDENT = 901 and ZMARX = '00001'");
  // Passed in another enrolment of this year.
  CHECK(Write("000011", { "ZKVYSL1=1", "ZKDATUM1=10.12.2026" }).Codes == "122");
  house.Run("update ZKOUS set ZVYSL = null where ZIDENT = 901 and ZMARX = '00004'");  // recognised
  CHECK(Write("000011", { "ZKVYSL1=1", "ZKDATUM1=10.12.2026" }).Codes == "122");
  // A 3 in the other enrolment does not stand in the way of another attempt.
  house.Run("update ZKOUS set ZVYSL = '3' where ZIDENT = 901 and ZMARX = '00004'");
  CHECK(Write("000011", { "ZKVYSL1=1", "ZKDATUM1=10.12.2026" }).Codes == "");
  house.Run(
      "update ZKOUS set ZVYSL = '1' where ZIDENT = 901 and ZMARX = '00004';"
      "update ZKOUS set ZSPLSEM = 'N' where ZIDENT = 901 and ZMARX = '00001';"
      "update POVINN set PLZEOPAKOVAT = 'T' where POVINN = 'EXAM'");  // as physical education
  // The result alone is enough, because the write before the last change stored its date.
  CHECK(Write("000011", { "ZKVYSL1=2" }).Codes == "");
  // Has to exist before the call, so that the message is caught in it.
  ShownMessages said;
  // The changed ZMARX names a row that is not there. The routine raises an error, which the
  // program shows and answers with 0.
  CHECK(Write("000011", { "ZMARX=00009" }).Result == 0);
  CHECK(said.Take() == "Nepodařilo se spustit funkci ZapisVysledek! ORA-20000: zkouška už neexistuje");
}
