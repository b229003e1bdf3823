/*
 * Tests the rules for requests as plain functions, with no window: which fields may be changed,
 * what bars a new request, how the detail of a date follows the result and what is still missing.
 * Where a rule reads a request, the test prepares the tables in a TestHouse, fetches a row with
 * Rows and passes it in, together with facts that come from elsewhere.
 */
#include "domain/requests/request_rules.h"

#include <doctest/doctest.h>

#include "common/sql/statements.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "test_house.h"

// Gives one letter for each open field, always in the order ctdrDoAPx, so the expected strings
// must keep that order. Case matters: d is the date received, D the date of the result.
static QString OpenFields(const RequestAccess& may) {
  QString open;
  const std::pair<bool, char> fields[] = { { may.Reference, 'c' },  { may.Type, 't' },       { may.Received, 'd' },
                                           { may.Result, 'r' },     { may.ResultDate, 'D' }, { may.Reasons, 'o' },
                                           { may.AppealFlag, 'A' }, { may.PassedFlag, 'P' }, { may.Premature, 'x' } };
  for (const auto& [allowed, letter] : fields) {
    if (allowed) open += letter;
  }
  return open;
}

TEST_CASE("requests: the fields that may be changed follow the type, the result and the flags") {
  const QString decided = "VYSLEDEKZ = 'Z', DVYSLEDEKZ = sysdate, ODUVODNENIZ = 'a', CJZ = 'b', DZADOST = sysdate";
  // Facts carries what is passed in beside the row. For type N ctdro is open; Numbered takes away
  // c, while a full decision adds D and A. PREZKUM = 'A' on top of that leaves only AP, and
  // VYSLEDEKPR = 'S' closes these too.
  const struct {
    QString Row, Open;
    RequestFacts Facts = {};
  } cases[] = {
    { "TYP = 'N'", "ctdro" },
    { "TYP = 'N'", "tdro", { .Numbered = true } },
    { "TYP = 'N'", "", { .ReadOnly = true } },
    { "TYP = 'F'", "ctdo" },
    { "TYP = 'R'", "cdro" },
    { "TYP = 'N', " + decided, "ctdrDoA" },
    { "TYP = 'N', PREZKUM = 'A', " + decided, "AP" },
    { "TYP = 'N', PREZKUM = 'A', VYSLEDEKPR = 'S', " + decided, "" },
    { "TYP = 'J', PREZKUM = 'A'", "DoAP" },
    { "TYP = 'J', PREZKUM = 'A', PREDANO = 'A'", "" },
    { "TYP = 'P'", "ctdrox", { .NewestAppeal = true } },
    { "TYP = 'P', PREDANO = 'A'", "cd", { .NewestAppeal = true } },
    { "TYP = 'P', PREZKUM = 'A'", "dAPx", { .NewestAppeal = true } },
    { "TYP = 'P', PREZKUM = 'A', PREDANO = 'A'", "" },
    { "TYP = 'P', VYSLEDEKZ = 'S'", "ctdrDo", { .NewestAppeal = true } },
    { "TYP = 'P', VYSLEDEKZ = 'S'", "ctdo", { .NewestAppeal = true, .AppealDecided = true } },
    { "TYP = 'P', SPSLPODID = '7', PREZKUM = 'A'", "" },
    { "TYP = 'P', SPSLPODID = '7', " + decided, "" },
    { "TYP = 'J', SPSLPODID = '7', PREZKUM = 'A'", "rDoP" },
  };
  for (const auto& given : cases) {
    CAPTURE(given.Row);
    // The defaults go in by an update of their own, because a Row may set PREZKUM again and one
    // statement cannot set the same column twice.
    TestHouse house(
        "update UZADOSTI set PREZKUM = 'N', PREDANO = 'N', VYSLEDEKPR = 'X' where ID = 2;"
        "update UZADOSTI set " +
        given.Row + " where ID = 2");
    QueryRows request = Rows("select * from UZADOSTI where ID = 2");
    CHECK(OpenFields(AccessToRequest(request, given.Facts)) == given.Open);
  }
}

TEST_CASE("requests: what bars a new one of the same type") {
  // Applications 1, 3 and 4 are one person's at one faculty, 2 is at the other.
  TestHouse house(R"(
    update PRIHLASKA set UOIDENT = 1000007;
    delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VADAPREDODV) values (11, 3, 'P', 'N');
    insert into UZADOSTI (ID, UIDENT, TYP, VADAPREDODV) values (12, 4, 'P', 'A');
    insert into UZADOSTI (ID, UIDENT, TYP) values (13, 3, 'F');
    insert into UZADOSTI (ID, UIDENT, TYP) values (14, 3, 'N'))");
  // The parameter own is the ID of the request being edited, or 0 for a new one. The request is
  // selected from DUAL, so it need not exist in UZADOSTI.
  const auto verdict = [](int application, const QString& type, bool admitted = false, int own = 0) {
    QueryRows request = Rows("select :TYP TYP, :ID ID from DUAL", { { "TYP", type }, { "ID", own } });
    QueryRows row = Rows("select * from NUCHA where UIDENT = :ID", { { "ID", application } });
    RequestOwner owner = OwnerOfRequest(row);
    owner.Admitted = admitted;
    return WhyNoSuchRequest(request, owner, own == 0);
  };
  // Type P is judged by the application alone: 11 bars another for application 3, but not when 11
  // itself is edited. Application 4 is free in spite of 12, which has VADAPREDODV = 'A'.
  CHECK(verdict(3, "P").contains("u této přihlášky již evidovánu"));
  CHECK(verdict(3, "P", false, 11) == "");
  CHECK(verdict(4, "P") == "");
  CHECK(verdict(1, "P", true).endsWith("uchazeč je přijat."));
  // Type N may repeat, although 14 exists. Type F is barred for the same person within one
  // faculty, so 13 stops application 1 as well, but not 2.
  CHECK(verdict(3, "N") == "");
  CHECK(verdict(3, "F").contains("u této přihlášky"));
  CHECK(verdict(1, "F").contains("u jiné přihlášky na"));
  CHECK(verdict(2, "F") == "");
}

TEST_CASE("requests: the detail of a substitute date follows the result") {
  SubstituteDetail detail{ .Chosen = SubstituteDetail::NoObjection, .SubstituteDate = "1.2.2027" };
  // The calls build on one another: Z chooses the substitute date, S returns to NoObjection, and Z
  // with true turns to the regular date and clears the substitute one.
  FollowResult(detail, "Z", false);
  CHECK(detail.Chosen == SubstituteDetail::AfterSubstituteDate);
  FollowResult(detail, "S", false);
  CHECK(detail.Chosen == SubstituteDetail::NoObjection);
  FollowResult(detail, "Z", true);
  CHECK(detail.Chosen == SubstituteDetail::AfterRegularDate);
  CHECK(detail.SubstituteDate == "");

  TestHouse house("update UZADOSTI set VYSLEDEKZ = 'Z', DVYSLEDEKZ = sysdate, ODUVODNENIZ = 'a' where ID = 2");
  QueryRows request = Rows("select * from UZADOSTI where ID = 2");
  detail.RegularDate = "zítra";
  // The choice is still AfterRegularDate from above, so RegularDate is required, and zítra is no
  // date. The row is otherwise complete, which makes this the single item missing.
  CHECK(MissingInRequest(request, {}, detail).size() == 1);
  detail.RegularDate = "1.2.2027";
  CHECK(MissingInRequest(request, {}, detail).isEmpty());
}
