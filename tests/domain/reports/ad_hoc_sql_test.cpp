/*
 * Checks that only plain queries pass as typed SQL, and that the results of a script reach their
 * files. The script case saves s.sql in a temporary folder, and doctest runs it from the top for
 * each SUBCASE, so both start with the same script and no results yet.
 */
#include "domain/reports/ad_hoc_sql.h"

#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "domain/reports/sql_script.h"
#include "platform/files/file_bytes.h"
#include "shell/program_variant.h"
#include "shown_messages.h"
#include "test_house.h"
#include "window_scripts.h"

TEST_CASE("typed SQL: only queries pass") {
  // A forbidden word inside a longer name such as T_DELETE does no harm, and leading comments and
  // brackets are skipped.
  for (const char* text :
       { "select * from T_DELETE", "-- a\n/* b */ (select 1 from DUAL)", "with t as (select 1) select 2" })
    CHECK_MESSAGE(IsPlainSelect(text), text);
  // The check errs on the side of refusal: DROP inside a string literal is enough, and a select in
  // a comment or an argument does not help.
  for (const char* text :
       { "select 1 from T where A = 'DROP'", "select * from T for update", "truncate table T -- select",
         "-- select\nalter table T", "merge into T using (select 1 from DUAL)", "call F((select 1))", "" })
    CHECK_MESSAGE(!IsPlainSelect(text), text);
}

TEST_CASE("typed SQL: scripts and their results") {
  TestHouse house;
  QTemporaryDir folder;
  SaveFile(
      folder.filePath("s.sql"),
      "\nselect 'Žďár' MESTO, 1 A\n  from DUAL; -- a:\\out/prvni.txt\nselect NENI from DUAL;\n\nselect 3 C from DUAL");
  ShownMessages said;
  WindowScripts user;
  user.SavesAs(folder.filePath("s.sql"));

  SUBCASE("the first statement is shown, and its comment names the file") {
    user["FSQLStat"] = [&](Window window) {
      window.Get<TRadioGroup>("RGKod").SetItemIndex(2);
      window.Click("BUloz");
      window.Click("BDalsi");
      window.Click("BPredchozi");
      CHECK(window.Get<TMemo>("MSQL").Lines() == QStringList{ "select 'Žďár' MESTO, 1 A", "  from DUAL" });
      window.Get<TMemo>("MSQL").SetText("select 1 from DUAL; truncate table BANKA");
      window.Click("BVykonej");
      CHECK_FALSE(window.Get<TButton>("BUloz").Enabled());
      window.Form.Close();
    };
    RunSqlScriptFile();
    CHECK(LoadFile(folder.filePath("prvni.TXT")) == "MESTO|A\r\n\x92\x83\xA0r|1\r\n");
    CHECK(house.Value("select count(*) from BANKA") != "0");
  }
  SUBCASE("the applicant program runs them all; a statement that fails leaves no file") {
    ChooseVariant('U');
    const auto restore = qScopeGuard([] { ChooseVariant('S'); });
    SaveFile(folder.filePath("SQL2.TXT"), "last year's");
    RunSqlScriptFile();
    // The second statement asks for an unknown column, so last year's SQL2.TXT must go rather than
    // pass for a new result.
    CHECK(QDir(folder.path()).entryList({ "*.TXT" }) == QStringList{ "SQL1.TXT", "SQL3.TXT" });
  }
  CHECK(said.Take().starts_with("Takový SQL dotaz nelze otevřít"));
}
