/*
 * Calls the stored functions and procedures of the database the way the programs do and compares
 * their answers. Each test makes its own TestHouse, changes a few of its rows to suit the case,
 * and so does not depend on the others. Functions are asked in a select through the house, while
 * procedures mostly run through MainSession with a ParamList, in which their results come back.
 * Both work on the same database, so what a procedure has written can be read through the house.
 */
#include <doctest/doctest.h>

#include "test_house.h"

TEST_CASE("stored functions answer in SQL") {
  // Study 2 gets a start and an interruption for the longest time of study. Study 3 gets a
  // programme without an English name, and study 4 becomes a course without a programme. The last
  // row is an applicant to compare with a person.
  TestHouse house(
      "update STUDIUM set SDSTUPR = '15.09.2025', SSTAV = 'S' where SIDENT = 2;"
      "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HINFO) values (2, 'S', 'S', 'P', '01.02.2026', '2');"
      "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA) values (2, 'S', 'S', 'S', '11.02.2026', '6');"
      "update PARAMS set PAPOCETZAPOCET = 2 where PATAG = '90010';"
      "insert into STUPR (KOD, NAZEV) values ('BNOVY', 'Nový program'); update STUDIUM set SSTUPR = 'BNOVY' where SIDENT = 3;"
      "insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('HVEZDY', '90010', '2027', 'Noční obloha');"
      "update STUDIUM set SSTUPR = null, SDRUH = 'C', SFST = 'E', SCZV = 'HVEZDY' where SIDENT = 4;"
      "insert into WUCHA (UIDENT, URODC, UPRIJMENI, UJMENO, UOBC) values (5, '0503149999', 'VZORNÝ', 'Adam', '203')");
  const struct {
    const char* Expression;
    const char* Value;
  } cases[] = {
    { "to_char(rc2dn('0457029210'), 'DD.MM.YYYY')", "02.07.2004" },
    { "to_char(rc2dn('540229123'), 'DD.MM.YYYY')", "" },
    { "to_char(rc2dn('500228123'), 'DD.MM.YYYY')", "28.02.1950" },
    { "to_char(rc2dn('9805309503'), 'DD.MM.YYYY')", "30.05.1998" },
    { "rc2dn('cizinec')", "" },
    { "to_char(FUN_MAX_DELKA_STUDIA_DATUM(2), 'DD.MM.YYYY')", "24.09.2030" },  // five years and ten days interrupted
    { "FUN_MAX_DELKA_STUDIA_DATUM(7)", "" },                                   // not enrolled yet
    { "fce_vrat_pocty_zkpokusu('K', 'B', '90010', null)", "3" },
    { "fce_vrat_pocty_zkpokusu('Z', 'B', '90010', null)", "0" },
    { "fce_vrat_pocty_zappokusu('*', 'B', '90010', null)", "2" },
    { "fce_vrat_pocty_zappokusu('Z', 'B', '90010', 3)", "3" },
    { "fce_vrat_pocty_zappokusu('K', 'B', '90010', 3)", "0" },
    { "fun_format_osoba('Ing.', 'Alena', 'Nová', 'Ph.D.')", "Ing. Alena Nová, Ph.D." },
    { "fun_format_osoba_id(2)", "Bc. Tomáš Referent" },
    { "fun_format_osoba_id(1, 'sident', 0)", "Adam Vzorný" },
    { "fun_popis_studia(1, 'S', 1, 'N', 'CZE', null)",
      "bakalářského studijního programu Informatika, studijního oboru Obecná informatika, v prezenční formě studia" },
    { "fun_popis_studia(1, 'U', 2, 'A', 'ENG')",
      "Computer Science - General Computer Science (full-time bachelor), Faculty of Science" },
    { "fun_popis_studia(3, 'S', 2, 'N', 'ENG')",  // it has no English name yet
      "Nový program - General History (full-time bachelor)" },
    { "fun_popis_studia(4, 'S', 2)", "Noční obloha (kombinované celoživotní vzdělávání)" },
    { "fun_nahrad_dle_ciselniku('S,Z', 'STAV', '; ')", "studuje; zanechal/a studia" },
    { "CompareOsoba(1000001, null, 5, 0)", "9" },
    { "CompareOsoba(1000001, null, 6, 0)", "0" },
    { "Fun_Filtr_Clovek('STUD', 'SROC = ''1''', null, null, 1, null)", "1" },
    { "Fun_Filtr_Clovek('STUD', 'SROC = ''1''', 1000002, null, null, null)", "0" },
    { "STDOWNER.Pkg_Auth.Get_Password_Status(90000002)", "NOT_SET" },
  };
  for (const auto& [expression, value] : cases) {
    CAPTURE(expression);
    // A NULL answer reads as an empty text, which is how the cases above expect it.
    CHECK(house.Value(QString("select %1 from dual").arg(expression)) == value);
  }
  // The search ignores case and accents: PRIKL finds Příkladná.
  CHECK(house.Rows("select OPRIJMENI from OSOBA where OPRIJMENI in (select *"
                   " from table(search_osoba_translit('PRIKL', 1, 0)))") == QStringList{ "Příkladná" });
  house.Run("insert into WUCHA (UPRIJMENI) values ('Žluťoučký')");  // not a person yet
  CHECK(house.Value("select * from table(search_osoba_translit('zlu%cky', 0, 1))") == "Žluťoučký");
  CHECK(house.Value("select * from table(search_osoba_translit('zlu', 1, 1))") == "");
}

TEST_CASE("only interruptions for serious reasons prolong the longest time of study") {
  TestHouse house;
  // A number of days from a fixed date, so that two answers can be subtracted.
  const QString last = "select FUN_MAX_DELKA_STUDIA_DATUM(1) - date '2030-01-01' from dual";
  const int plain = house.Value(last).toInt();
  // The finished interruption lasts 31 days, from 1.1. to 1.2.2026. The current one runs from
  // 1.10.2026 to 30.9.2027, which is 365 days with both ends counted. Reason 1 adds neither.
  for (const auto& [reason, days] : { std::pair("1", 0), { "2", 365 + 31 }, { "Z1", 365 + 31 } }) {
    // The history is cleared first, so the interruptions of one reason do not add up with those of
    // the next.
    house.Run(QString(R"(
      delete from HIST where HIDENT = 1;
      insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM)
      values (1, 'S', 'S', 'P', '%1', '1.1.2026'), (1, 'S', 'S', 'S', null, '1.2.2026');
      update STUDIUM set SSTAV = 'P', SPSTAV = '%1', SDSTAV = '1.10.2026', SDOSTAV = '30.9.2027' where SIDENT = 1)")
                  .arg(reason));
    CHECK(house.Value(last).toInt() - plain == days);
  }
}

TEST_CASE("a registered session signs the changes it makes") {
  TestHouse house;
  ParamList params{ { "WHO", "90000002" }, { "PROGRAM", "VanteroStudentExe @W64" }, { "VERSION", "25.01" } };
  // Must come before the change below, which is signed with the session registered here.
  MainSession().Run("BEGIN ASERP_SESSION_LOGIN_UZIV(:WHO, :PROGRAM, :VERSION); END;", params);
  house.Run("update OSOBA set OJMENO = 'Adam Petr' where OIDENT = 1000001");
  // Takes the session from the newest signed entry in LMT_MASTER, so it also proves that the
  // change was tied to a session.
  const QString who =
      "select AUT_LOGIN, STAV from ALT_PERS_SESSION where PERS_SESSION_ID = (select max(PERS_SESSION_ID)"
      " from LMT_MASTER)";
  CHECK(house.Rows(who) == QStringList{ "REFERENT|1ACT" });
  // The newest journal row carries the change and its author. The older one was written outside a
  // registered session and names nobody.
  CHECK(house.Rows("select z.OJMENO, p.KDO, p.OIDENT, p.NAZEV from ZZZL_OSOBA z, table(fce_vrat_pachatele(z.MASTER_ID))"
                   " p where z.OIDENT = 1000001 order by z.MASTER_ID desc") ==
        QStringList{ "Adam Petr|REFERENT|2|Tomáš Referent", "Adam|||" });
  MainSession().Run("BEGIN ASP_SESSION_LOGOUT_DB; END;");
  CHECK(house.Rows(who) == QStringList{ "REFERENT|2END" });
}

TEST_CASE("accounts are made by those who may and let their owner in") {
  TestHouse house;
  ParamList params{
    { "P_DB_LOGIN", "novak" }, { "P_OU_LOGIN", "novak" }, { "P_AKCE", "CREATE" }, { "P_HESLO", "tajne1" }
  };
  // The user of the main session may not make accounts, so the same parameters are refused here
  // and accepted from SPRAVCE below.
  CHECK_THROWS_AS(MainSession().Call("STDOWNER.PROC_USER_CAD", params), DbError);
  const auto administrator = Connection::Open(house.File());
  administrator->SetUser("SPRAVCE");
  administrator->Call("PROC_USER_CAD", params);
  const auto other = Connection::Open(house.File());
  // The account was made as "novak" and is signed in to as "NOVAK".
  CHECK_NOTHROW(other->SignIn("NOVAK", "tajne1"));
  params["P_AKCE"].Value = "DROP";
  administrator->Call("PROC_USER_CAD", params);
  // The connection that signed in before is refused too, since the account no longer exists.
  CHECK_THROWS(other->SignIn("NOVAK", "tajne1"));
}

TEST_CASE("the conditions of a user are counted and the rare ones forgotten") {
  TestHouse house;
  ParamList params{ { "P_FOIDENT", 2 },  { "P_TABULKA", "STUD" }, { "P_TYP", "A" },     { "P_CISLO", "7" },
                    { "P_RELACE", "=" }, { "P_HODNOTA1", "x" },   { "P_TYPPODM", "1" }, { "P_PODMTEXT", "je x" } };
  // The same condition twice makes one row with a count of 2.
  for (int i = 0; i < 2; ++i) MainSession().Call("ZAPISPODMDOHIST", params);
  // 22 different values follow, once each, which makes 23 rows. Cleaning leaves 20, and the one
  // used twice must be among them.
  for (int i = 0; i < 22; ++i) {
    params["P_HODNOTA1"].Value = QString::number(i);
    MainSession().Call("ZAPISPODMDOHIST", params);
  }
  // Keeps the first four parameters, the ones the cleaning takes, so their order in the list above
  // matters.
  params.resize(4);
  MainSession().Call("VYCISTIPODMHIST", params);
  CHECK(house.Rows("select count(*), max(POCET) from FILTRYZADANIHIST") == QStringList{ "20|2" });
}

TEST_CASE("averages apply the caller's condition") {
  TestHouse house;
  ParamList params{ { "P_SIDENT", 2 } };
  MainSession().Call("STDOWNER.FCE_PRUMERY", params);
  // The two results are 200 for MAT101 and 100 for the other: 300 / 2 = 150. The condition below
  // leaves the first alone.
  CHECK(params["P_RESULT"].Value.toInt() == 150);
  CHECK(params["P_POCET"].Value.toInt() == 2);
  // A new list, so the results of the first call are not passed in again.
  params = { { "P_SIDENT", 2 }, { "P_SQL", "ZPOVINN = 'MAT101'" } };
  MainSession().Call("STDOWNER.FCE_PRUMERY", params);
  CHECK(params["P_RESULT"].Value.toInt() == 200);
}

TEST_CASE("a person is prepared for editing") {
  TestHouse house;
  // Takes an identifier, or -1 with a birth number, and returns the identifier of the person who
  // was found or made.
  const auto prepare = [](const QVariant& id, const QVariant& number) {
    ParamList params{ { "ID", id }, { "RC", number }, { "OID_OS", {} } };
    MainSession().Call("STDOWNER.DOPLN_STOSOBA", params);
    return params["RESULT"].Value.toInt();
  };
  CHECK(prepare(1000001, {}) == 1000001);
  CHECK(prepare(-1, "0457029210") == 1000002);
  // Nobody has this number, so a person is made. The month 52 is 2 with 50 added, hence the birth
  // date 2001-02-01.
  const int made = prepare(-1, "0152014321");
  CHECK(made == 1000011);
  CHECK(house.Value("select ODATNAR from STOSOBA where OIDENT = 1000011") == "2001-02-01 00:00:00");
  CHECK_THROWS(prepare(-2, {}));
}
