/*
 * Checks the rules that tie a study to the state's codes: whether a field is accredited for a
 * purpose on a given day, which title it leads to, and how programme, field and course codes are
 * derived from the code lists. The tests change the code lists by SQL, load the metadata and
 * compare answers packed into short strings. In the accreditation test the order counts, since
 * switches, periods and the clock change on the way.
 */
#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/state_register_codes.h"
#include "programs/start/post_login_setup.h"
#include "shown_messages.h"
#include "test_house.h"

// Field 1 is the bachelor's BINF of faculty 90010, accredited from 2020 to 2039.
static AccreditationQuestion AboutBachelor(AccreditedFor purpose, const QDate& date) {
  // Only purpose and day vary between the checks; the codes stay those of the accredited field, so
  // a refusal must come from the period.
  return { .Fid = "1", .Programme = "B9001", .Field1 = "9001R001", .Date = date, .Purpose = purpose };
}

TEST_CASE("accreditation: by purpose and date") {
  TestHouse house(
      "update AKRFDOPARAM set OD_KDY_AKRED = date '2020-01-01', DO_KDY_AKRED = date '2024-12-31' where AFID = 1");
  LoadCodeListMetadata("TSTUDENT");
  // Packs verdict and message into one string: "+" is a silent yes, "" a silent no, and text
  // without a plus a no with its reason. The condition is evaluated before Take, so the message is
  // already there.
  const auto check = [](const AccreditationQuestion& question) {
    ShownMessages said;
    return CheckAccreditation(question) ? "+" + said.Take() : said.Take();
  };
  // Both ends of the period belong to it, as the checks of first and last show, and after is the
  // very next day.
  const QDate first(2020, 1, 1), last(2024, 12, 31), after(2025, 1, 1);
  CHECK(check(AboutBachelor(AccreditedFor::Graduation, after)) == "+");  // not watched here
  // Until now a day outside the period was accepted. The switch is set before the initialisation,
  // and from here on the same question is refused.
  FeatureFlags = QStringList{ "3733-0=A" };
  InitAfterLogin("TSTUDENT");
  const std::string study = " - fakulta 90010 - FST D - stud.prg. B9001 - obor 9001R001";
  CHECK(check(AboutBachelor(AccreditedFor::Graduation, first)) == "+");
  CHECK(check(AboutBachelor(AccreditedFor::Graduation, last)) == "+");
  CHECK(check(AboutBachelor(AccreditedFor::Graduation, after)) ==
        "Datum absolvování nespadá do období akreditace" + study);
  CHECK(check(AboutBachelor(AccreditedFor::Decision, last)) == "+");
  // On the last day of the period a graduation and a decision still pass, but the question about
  // expiry is already answered with a refusal.
  CHECK(check(AboutBachelor(AccreditedFor::Expiry, last)) == "Oboru vypršela akreditace" + study);
  CHECK(check(AboutBachelor(AccreditedFor::ListMark, after)) == "+");
  house.Run(
      "update AKRFDOPARAM set DO_KDY_AKRED = date '2025-12-31' where AFID = 1");  // renewed while the program runs
  // The clock is moved on after the period was extended. The question about 1 January 2025,
  // refused above, must now be answered from the new period.
  house.SetNow("2030-01-01 10:00:00");
  CHECK(check(AboutBachelor(AccreditedFor::Graduation, after)) == "+");
  AccreditationQuestion unknown = AboutBachelor(AccreditedFor::ListMark, first);
  unknown.Programme = "B9999";
  CHECK(check(unknown) == "");  // a mark of the list says nothing
  unknown.Purpose = AccreditedFor::Existence;
  CHECK(check(unknown).starts_with("Neakreditovaný obor - "));
  // Another unknown programme code gets a different message: its accreditation is said to be not
  // yet approved.
  unknown.Programme = "B0613123A1";
  CHECK(check(unknown).starts_with("Studijní program nemá dosud schválenou akreditaci - "));

  // 1 January 2025 lies within the extended period, which ends on 31 December 2025, so the title
  // is found. One day after that end the answer is an empty string.
  const TitleQuestion title{ .Faculty = "90010",
                             .Kind = "B",
                             .Form = "D",
                             .Programme = "B9001",
                             .Field1 = "9001R001",
                             .Language = "CZE",
                             .Date = after };
  CHECK(GetAccreditedTitle(title) == "Bc.");
  TitleQuestion later = title;
  later.Date = QDate(2026, 1, 1);
  CHECK(GetAccreditedTitle(later) == "");
}

TEST_CASE("state register: codes of the programme and its fields") {
  // NEWM and WRONG differ only in the case of one letter, and only 0613tA01 is in the list of
  // fields. OLD has a question mark where the listed code 9001RX01 has R.
  TestHouse house(
      "insert into STUPR (KOD, NAZEV) values ('M0613A', 'Nový');"
      "insert into NOBOR (KOD, NAZEV) values ('0613tA01', 'Nový');"
      "insert into NOBOR (KOD, NAZEV) values ('9001RX01', 'Starý');"
      "insert into OBOR (KOD, NAZEV, STUPR, NOBOR1) values ('NEWM', 'Nový', '0613A', '0613tA01');"
      "insert into OBOR (KOD, NAZEV, STUPR, NOBOR1) values ('WRONG', 'Jiný', '0613A', '0613TA01');"
      "insert into OBOR (KOD, NAZEV, STUPR, NOBOR1) values ('OLD', 'Starý', '9001', '9001?X01');"
      "insert into OBOR (KOD, NAZEV, STUPR, NOBOR1) values ('NONE', 'Bez kódu', null, '---');"
      "insert into CZV (KOD, FAKULTA, DRUH, SKR, OBOR, NEVEREJNY) values ('K1', '90010', 'C', '2026', 'OLD', 'P')");
  LoadCodeListMetadata("TSTUDENT");
  // Joins the three codes and the verdict with bars, and switches messages off so that failed
  // lookups stay quiet.
  const auto codes = [](const char* kind, const char* field) {
    const SimsCodes found = DeriveSimsCodesByKeys({ .Faculty = "90010", .Kind = kind, .Form = "D", .Field = field },
                                                  2026, { .ShowErrors = false });
    return QStringList{ found.Programme, found.Field1, found.Course, found.Ok() ? "+" : "-" }.join('|');
  };
  CHECK(codes("B", "OLD") == "B9001|9001RX01||+");
  CHECK(codes("M", "NEWM") == "M0613A|0613tA01||+");
  // The programme is found even though the field is not, so a partial result comes back together
  // with a failed verdict.
  CHECK(codes("M", "WRONG") == "M0613A|||-");
  CHECK(codes("B", "NONE") == "|||-");
  // For kind C the course code stands alone; programme and field stay empty, and the result still
  // counts as good.
  CHECK(codes("C", "OLD") == "||K1|+");

  SimsCodes found;
  CHECK(CheckSimsCodes("1", 2026, AccreditedFor::Existence, found));
  CHECK(found.Programme == "B9001");
  ShownMessages said;
  // The options are left out here, so the defaults apply and the same failure as above is now
  // reported to the user.
  CHECK_FALSE(DeriveSimsCodesByKeys({ .Faculty = "90010", .Kind = "B", .Form = "D", .Field = "NONE" }, 2026).Ok());
  CHECK(
      said.Take() ==
      "Nevyplněn nebo chybný st. program nebo obor SIMS v číselníku oborů (pro obor=\"NONE\", druh=\"B\", akad. rok=\"2026\", fakultu=\"90010\")");
}
