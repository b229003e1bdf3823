/*
 * Checks the rules that decide whether an appeal may be saved, returned to the faculty or
 * cancelled. Most tests open the valid appeal, type into it, ask CheckAppealDecision and cancel
 * the edit, so the stored row stays as it was for the next check. A fault names the column it
 * concerns, and where the rule asks a question, the prepared answer "Ne" turns it into a fault
 * while "Ano" lets it pass.
 */
#include "domain/appeals/appeal_rules.h"

#include <doctest/doctest.h>

#include <QScopedValueRollback>

#include "domain/appeals/appeal_house.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/appeal_return.h"
#include "domain/bulk_fill/common_value_dialog.h"

TEST_CASE("an appeal has one result, and the ticks that contradict it are refused") {
  AppealHouse house('O');
  const char* const flags[] = { "UPMAVADY",     "UPZPETVZETI", "UPVYSLEDEK", "UPVYRAZEN",
                                "UPZRUSENOVPR", "UPIROPOZD",   "UPIRNEOPR" };
  house.House.Run("update UPREZKUM set UPZVEREJNIT = 'A', UPDVYSLEDEK = date '2026-12-18', UPREFERENT = '00021'");
  // The number is read as seven bits, bit i ticking flags[i], so all 128 combinations are tried.
  // For example 5 is 101 in binary and ticks UPMAVADY and UPVYSLEDEK.
  for (int ticked = 0; ticked < 128; ++ticked) {
    CAPTURE(ticked);
    QString set;
    for (int i = 0; i < 7; ++i) set += QString("%1 = '%2', ").arg(flags[i], ticked >> i & 1 ? "A" : "N");
    // Every pair added to the list ends with a comma, so a column set to itself closes it without
    // changing anything.
    house.House.Run("update UPREZKUM set " + set + "UPSKR = UPSKR where UPID = 901");
    QueryRows appeal = ValidAppeal("801");
    // The result is worked out once in C++ and once in SQL; the two must agree even for
    // combinations that the check refuses.
    CHECK(ResultOfAppeal(appeal) ==
          house.House.Value("select " + kPublishedResultOfAppeal + " from UPREZKUM p where UPID = 901"));
    // 4 is the bit of UPVYSLEDEK, a granted appeal. It stands alone only when ticked is exactly 4;
    // with 5 the defects contradict it and the fault must be on UPVYSLEDEK.
    const bool granted = ticked & 4;
    const auto fault = CheckAppealDecision(appeal);
    CHECK((fault && fault->Column == "UPVYSLEDEK") == (granted && ticked != 4));
  }
}

TEST_CASE(
    "whoever stops an appeal for its defects is asked when the appellant has handed in something since the call") {
  // The call was sent on 1.12. and delivered on 2.12. An attachment of 10.12. came after it and
  // raises the question, one of 30.11. came before it and does not. A withdrawn appeal raises
  // none, whatever was handed in.
  for (const auto& [mark, day, asked] : { std::tuple("UPMAVADY", "2026-12-10", true),
                                          { "UPMAVADY", "2026-11-30", false },
                                          { "UPZPETVZETI", "2026-12-10", false } }) {
    AppealHouse house('O', { "Ne" },
                      QString(R"(
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI, DATUMDORUCENI)
      values (801, 'VYZVOO', 'N', date '2026-12-01', date '2026-12-02');
      insert into UPPRILOHA (UPPID, UPUIDENT, UPPAPLIKACE, UPPDVLOZENI) values (7801, 801, 'ODVROZ', date '%1'))")
                          .arg(day));
    Query appeal;
    OpenValidAppeal(appeal, "801");
    appeal.Edit();
    for (const char* tick : { mark, "UPZVEREJNIT" }) appeal[tick].Set("A");
    appeal["UPDVYSLEDEK"].Set(QDate(2026, 12, 18));
    // The answer is "Ne", so being asked and being refused come to the same here.
    CHECK(CheckAppealDecision(appeal).has_value() == asked);
    CHECK((house.Said.Take().find("po výzvě předložil přílohu") != std::string::npos) == asked);
    appeal.Cancel();
  }
}

TEST_CASE("whoever takes back the mark that has ended a published appeal is asked whether it is refused now") {
  // Columns are the mark that ended the appeal, the column then changed, the value typed and
  // whether a question follows. Taking back the publication together with the mark still set asks
  // nothing, nor does turning a granted appeal into a refused one.
  const std::tuple<const char*, const char*, const char*, bool> cases[] = {
    { "UPMAVADY", "UPMAVADY", "N", true },      { "UPZPETVZETI", "UPZPETVZETI", "N", true },
    { "UPVYRAZEN", "UPVYRAZEN", "N", true },    { "UPMAVADY", "UPZVEREJNIT", "N", false },
    { "UPVYSLEDEK", "UPVYSLEDEK", "N", false },
  };
  for (const auto& [ended, column, typed, asked] : cases) {
    AppealHouse house('O', { "Ne" });
    house.House.Run(
        QString("update UPREZKUM set %1 = 'A', UPZVEREJNIT = 'A', UPDVYSLEDEK = date '2026-12-18'").arg(ended));
    Query appeal;
    OpenValidAppeal(appeal, "801");
    appeal.Edit();
    appeal[column].Set(typed);
    CAPTURE(QString(ended));
    CHECK(CheckAppealDecision(appeal).has_value() == asked);
    CHECK((house.Said.Take().find("tím bylo zamítnuté") != std::string::npos) == asked);
    appeal.Cancel();
  }
}

TEST_CASE("what the faculty has decided after an annulment is not lost when the rectorate corrects its record") {
  // Both the rectorate's annulment and the faculty's new decision are in place: request P, its day
  // 20.12. and the admission. These are the values that must survive.
  AppealHouse house('O', { "Ano" }, R"(
    update UPREZKUM set UPZRUSENOVPR = 'A', UPZVEREJNIT = 'A', UPDVYSLEDEK = date '2026-12-18';
    update PRIHLASKA set UVPRPREZKUM = 'P', UDVPRPREZKUM = date '2026-12-20', UPRIJAT = 'A' where UIDENT > 800)");
  Query appeal;
  OpenValidAppeal(appeal, "801");
  appeal.Edit();
  appeal["UPDVYSLEDEK"].Set(QDate(2026, 12, 17));
  CHECK_FALSE(CheckAppealDecision(appeal));
  CHECK(house.Said.Take().find("už bylo vydáno nové") != std::string::npos);
  // Storing the corrected day must leave the faculty's decision on 801 alone; the rows read at the
  // end show it.
  StorePublication(appeal, PublicationOf(appeal));
  CHECK_THROWS_AS(CancelAppeal("802"), Error);
  appeal.Cancel();
  OpenValidAppeal(appeal, "803");
  appeal.Edit();
  appeal["UPZVEREJNIT"].Set("N");  // it goes with the annulment
  // For 803 the publication is only computed, not stored, so withdrawing it would reset the
  // request to X without touching the table.
  CHECK(PublicationOf(appeal).Request == "X");
  appeal.Cancel();
  // 801 went through StorePublication and 802 through a refused cancelling, and both still carry
  // the faculty's decision.
  CHECK(house.House.Rows("select UVPRPREZKUM, to_char(UDVPRPREZKUM, 'DD.MM.'), UPRIJAT from PRIHLASKA where UIDENT in "
                         "(801, 802)") == QStringList{ "P|20.12.|A", "P|20.12.|A" });
}

TEST_CASE("an appeal returns to the faculty with its published result, or is cancelled and leaves none") {
  AppealHouse house('O', { "Ne" });
  // Types the values into a fresh edit, returns the column at fault or an empty string, and throws
  // the edit away, so calls do not build on one another.
  const auto refused = [&](const QVariantMap& typed) {
    Query appeal;
    OpenValidAppeal(appeal, "801");
    appeal.Edit();
    for (const auto& [column, value] : typed.asKeyValueRange()) appeal[column].Set(value);
    const auto fault = CheckAppealDecision(appeal);
    appeal.Cancel();
    return fault ? fault->Column : QString();
  };
  // Nothing has been published yet, so there is no result to return with.
  CHECK(refused({ { "UPVRACENONAFAK", "A" } }) == "UPVRACENONAFAK");
  house.House.Run(R"(
    update UPREZKUM set UPVYSLEDEK = 'A', UPZVEREJNIT = 'A', UPDVYSLEDEK = date '2026-12-18' where UPID = 901;
    update PRIHLASKA set UVPRPREZKUM = 'R', UDVPRPREZKUM = date '2026-12-18', UPRIJAT = 'A' where UIDENT = 801;
    update UZADOSTI set VYSLEDEKZ = 'S' where UIDENT = 801)");
  CHECK(refused({ { "UPVRACENONAFAK", "A" } }) == "");

  // Once it has been dispatched, one who says so changes it, and no common value does.
  house.House.Run(
      "insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (801, 'ROZHOD', 'N', sysdate)");
  // The number of sheets is no part of the decision, so it can change after dispatch without a
  // question.
  CHECK(refused({ { "UPPOCETLISTU", 3 } }) == "");
  CHECK(refused({ { "UPVYSLEDEK", "N" } }) == "UPVYSLEDEK");
  CHECK(house.Said.Take().find("už bylo odesláno") != std::string::npos);
  CHECK(refused({ { "UPIRCHYBI", "A" } }) == "UPIRCHYBI");  // the letter gives another ground
  CHECK(house.Said.Take().find("už bylo odesláno") != std::string::npos);
  {
    // While a common value is being filled in for many rows, the change is refused outright and no
    // question appears. The previous value comes back at the end of the block.
    const QScopedValueRollback running(CommonValueRunning, true);
    CHECK(refused({ { "UPDVYSLEDEK", QDate(2026, 12, 19) } }) == "UPDVYSLEDEK");
    CHECK(house.Said.Take() == "");
  }
  CHECK_THROWS_AS(CancelAppeal("801"), Error);
  house.House.Run("update DORUCOVANI set TYPSOUBORU = 'USNEZPO' where UIDENT = 801");  // the proceedings were stopped
  CHECK_THROWS_AS(CancelAppeal("801"), Error);
  // The request is dated a day after the dispatch, so the letter that was sent answers an older
  // appeal and no longer stands in the way.
  house.House.Run("update UZADOSTI set DZADOST = sysdate + 1 where UIDENT = 801");  // he has appealed again since
  CHECK(WhyAppealStands("801") == "");
  house.House.Run(
      "insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (801, 'POZVZAP2', 'N', sysdate)");
  CHECK(WhyAppealStands("801") != "");  // the faculty has invited him by the rectorate's result
  const QString state = R"(
    select UPNEPLATNY, UPZVEREJNIT, UVPRPREZKUM, UDVPRPREZKUM, UPRIJAT, UPREZKUMPREDAN, VYSLEDEKZ
      from UPREZKUM join PRIHLASKA a on a.UIDENT = UPUIDENT join UZADOSTI z on z.UIDENT = a.UIDENT where UPID = 901)";
  // The refused cancellings have left all three tables as they were.
  CHECK(house.House.Rows(state) == QStringList{ "N|A|R|2026-12-18 00:00:00|A|A|S" });
  // With the deliveries gone, the transfer to studies alone has to prevent the cancelling.
  house.House.Run("delete from DORUCOVANI where UIDENT = 801; update PRIHLASKA set USIDENT = 901 where UIDENT = 801");
  CHECK_THROWS_AS(CancelAppeal("801"), Error);  // nothing else has admitted him
  CHECK(refused({ { "UPVYSLEDEK", "N" } }) == "UPVYSLEDEK");
  CHECK(house.Said.Take().find("převeden do studia") != std::string::npos);
  house.House.Run(
      "insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (801, 'ROZHOD', 'N', sysdate)");
  // Two reasons apply at once and are joined into one sentence.
  CHECK(WhyAppealStands("801") == "Rozhodnutí o odvolání už bylo odesláno a uchazeč podle něj převeden do studia");
  house.House.Run("delete from DORUCOVANI where UIDENT = 801; update PRIHLASKA set USIDENT = null where UIDENT = 801");
  CancelAppeal("801");
  // Cancelling undoes the publication on all sides: the request goes back to X without a day, the
  // admission and the hand-over to N, and the result on the request to X.
  CHECK(house.House.Rows(state) == QStringList{ "A|N|X||N|N|X" });
}
