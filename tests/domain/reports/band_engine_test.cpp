/*
 * Prints small layouts over a few database rows and compares the characters that land on the
 * paper. A case first sets up a TestHouse with its rows and builds a layout, then Printed drives
 * it through ReportData and RunReportBands onto a RecordingCanvas. ReportPages asks for a sheet
 * when it needs one, and the pages gathered that way are joined into one string. The rich text
 * case goes round the bands and checks single drawn pieces.
 */
#include "domain/reports/band_engine.h"

#include <doctest/doctest.h>

#include "domain/reports/rich_text.h"
#include "recording_canvas.h"
#include "sample_reports.h"
#include "test_house.h"

namespace {
using enum BandKind;
const QString kNewLine = ComposeSpecialItem(itNewLine), kCount = ComposeSpecialItem(itCount);
// Brno has two rows that sum to 12.5 and Cheb three that sum to 1009, so 1021.5 in all; the
// expected totals and page sums below rest on these figures.
const QString kRows = BankRows({ "Brno/Adam/10", "Brno/Bára/2.5", "Cheb/Cyril/1000", "Cheb/Dana/4", "Cheb/Eva/5" });

// The pages one below another with "~" between them; each has 30 columns and so many lines.
QString Printed(const InformaceOSestavach& report, const ReportRunState& run = {}, int lines = 40) {
  RecordingCanvas sheet;
  QStringList pages;
  const auto next = [&]() -> Canvas& {
    pages << sheet.Lines().join('\n');
    sheet.Wipe();
    return sheet;
  };
  ReportData data(report, run);
  ReportPages output({ .Area = { 0, 0, 300, lines * 20 }, .NextSheet = next }, run.FirstPage, run.LastPage);
  try {
    // A run may stop early with RunEnded, and the pages printed by then still count.
    // NothingToPrint is not caught here and reaches the caller.
    RunReportBands(data, output);
  } catch (const RunEnded&) {
  }
  // Nothing asks for a sheet after the last page, so it is collected by hand. The first entry is
  // the blank canvas from before page one and is dropped.
  next();
  return pages.mid(1).join("\n~\n");
}

InformaceOSestavach Grouped(int amountWidth = 6) {
  return BankReport(
      { { Report, -1, {}, { ComposeSpecialItem(itSumRow), ComposeTextItem("vše"), kCount } },
        { Group, 0, { Column("ANAZEV", 6) }, { ComposeSpecialItem(itSumRow), Column("ANAZEV", 6), kCount } },
        { Detail, -1, { Column("NAZEV", 6, ' ', { .Heading = "Kdo" }), Summed("VARSYMB", amountWidth) } } });
}
}  // namespace

TEST_CASE("bands: groups count and sum their rows, and the report those of its groups") {
  TestHouse house(kRows);
  CHECK(Printed(Grouped(), { .Groups = { { { true, true } } } }) == R"(Brno
Adam        10
Bára       2.5
          12,5
Brno        2
Cheb
Cyril     1000
Dana         4
Eva          5
          1009
Cheb        3
        1021,5
vše      5)");
  // A level that is not shown still hands its figures up; so do rows that are not shown.
  CHECK(Printed(Grouped(), { .Detail = {} }) == "        1021,5\nvše      5");
}

TEST_CASE("bands: a sort by names keeps the groups of two codes apart that have the same name") {
  TestHouse house(BankRows({ "90010/Adam/1", "90020/Bára/1", "90010/Cyril/1", "90020/Dana/1" }) +
                  "; update FAK set NAZEV = 'Fakulta informatiky'");
  InformaceOSestavach report = Grouped();
  // The subselect gives the same name for both codes, so by name and NAZEV alone the rows would
  // mix as Adam, Bára, Cyril, Dana. The code has to split them before NAZEV counts.
  report.OrderBy = "(select max(nazev) from FAK where kod = ANAZEV) DESC, NAZEV";
  report.SortLines = { QString("Fakulta").leftJustified(54) + "ANAZEV", QString("Kdo").leftJustified(54) + "NAZEV" };
  CHECK(Printed(report, { .Groups = { { { true } } } }).simplified() ==
        "90010 Adam 1 Cyril 1 90020 Bára 1 Dana 1 4 vše 4");
}

TEST_CASE("bands: a number too wide for its column still counts in the sum") {
  TestHouse house(BankRows({ "Brno/Adam/1000", "Brno/Bára/-900" }));
  CHECK(Printed(Grouped(3)) == "Adam    ***\nBára    ***\n        100\nvše      2");
}

TEST_CASE("bands: pages") {
  TestHouse house(kRows);
  InformaceOSestavach report = Grouped();
  const QString pageSum = ComposePageSumItem({ .Number = "VARSY", .Sql = "VARSYMB" });
  report.SetSection(Report, -1, true, { ComposeTextItem("konec") });

  SUBCASE("every page has its head with the page's own sum, its headings and its foot, the last one too") {
    report.SetSection(Page, -1, false, { pageSum });
    report.SetSection(Page, -1, true, { ComposeSpecialItem(itRight), ComposeSpecialItem(itPage) });
    const QString foot = QString(24, ' ');
    // Six lines hold head, headings, three rows and foot, so the first head says 10 + 2.5 + 1000 =
    // 1012,5. Removing the blanks before the page number joins it to the line above: "Cyril 10001"
    // is 1000 on page 1.
    CHECK(Printed(report, { .HeadingMode = Headings::Plain }, 6).remove("\n" + foot).replace('\n', '/').simplified() ==
          "1012,5/Kdo/Adam 10/Bára 2.5/Cyril 10001/~/ 9/Kdo/Dana 4/Eva 5/konec2");
    // Without headings, seven lines take the five rows exactly, so the closing text gets a page
    // whose own sum is 0. With two lines, head and foot leave no room for a row.
    CHECK(Printed(report, {}, 7).endsWith("1\n~\n         0\nkonec\n" + foot + '2'));
    CHECK_THROWS_AS(Printed(report, {}, 2), NothingToPrint);
  }
  SUBCASE("the header of a group is not left alone at the bottom") {
    // Brno and its rows fill three of the four lines. The header of Cheb would fit on the fourth
    // but its first row would not, so both move on.
    CHECK(Printed(report, { .Report = {}, .Groups = { { { true } } } }, 4).simplified() ==
          "Brno Adam 10 Bára 2.5 ~ Cheb Cyril 1000 Dana 4 Eva 5");
  }
  SUBCASE("a break after each row waits for the footer of its group") {
    // The third flag of Detail breaks the page after a row. Page 1 has Adam, the break after Bára
    // comes only below the footer of Brno, and Cyril is alone on page 3.
    const ReportRunState run{
      .FirstPage = 2, .LastPage = 3, .Detail = { true, false, true }, .Groups = { { { false, true } } }
    };
    CHECK(Printed(report, run).simplified() == "Bára 2.5 12,5 Brno 2 ~ Cyril 1000");
  }
  SUBCASE("a row higher than a page goes on over the pages") {
    report.TZ = { { Detail, -1, { Column("NAZEV", 6), kNewLine, Column("KOD", 4), kNewLine, Column("ANAZEV", 6) } } };
    CHECK(Printed(report, { .LastPage = 3 }, 2).simplified() == "Adam 1000 ~ Brno Bára ~ 1001 Brno");
  }
}

TEST_CASE("bands: items are centred, set to the right and under others") {
  TestHouse house(BankRows({ "Brno/Adam/10" }));
  // The number given to the item set under another is an index into this list, marks included: 2
  // is "střed", so "pod" starts in its column.
  const QStringList lines{ ComposeTextItem("ab"),
                           ComposeSpecialItem(itCentre),
                           ComposeTextItem("střed"),
                           ComposeSpecialItem(itRight),
                           Column("NAZEV", 4),
                           kNewLine,
                           ComposeSpecialItem(itUnder, "2  "),
                           ComposeTextItem("pod"),
                           ComposeSpecialItem(itRule),
                           ComposeSpecialItem(itRun, "*3  "),
                           ComposeSpecialItem(itBar),
                           ComposeSpecialItem(itShift, "50   0    "),
                           ComposeTextItem("dál") };
  CHECK(Printed(BankReport({ { Detail, -1, lines } })) == R"(ab   |     střed        Adam
     |     pod
------------------------------
***  |       dál)");
}

TEST_CASE("bands: a long text wraps, pushes down what follows and goes on after the page's foot and head") {
  TestHouse house(BankRows({ "Brno/x/1" }) +
                  "; update BANKA set NAZEV = 'Voda H<sub>2</sub>O a led jsou dvě podoby téže "
                  "látky' || chr(13) || chr(10) || 'Pára' || chr(10) || ' třetí'");
  const auto report =
      BankReport({ { Page, -1, { ComposeTextItem("hlava") }, { ComposeTextItem("pata") } },
                   { Detail, -1, { Column("ANAZEV", 4), Column("NAZEV", 999, 'M'), Column("KOD", 4) } } });
  // The lowered 2 is recorded as a line of its own but uses none of the five: hlava, Brno, two
  // lines of text and pata.
  CHECK(Printed(report, {}, 5) ==
        "hlava\nBrno\nVoda HO a led jsou dvě podoby\n      2\ntéže látky\npata\n~\n"
        "hlava\nPára třetí\n1000\npata");
}

TEST_CASE("rich text: indices, italics and Greek letters") {
  // A drawn piece reads as x,y, the size and the text. The raised 2 is half as wide as a letter,
  // so what follows it starts at 15.
  const std::pair<QString, QStringList> cases[] = {
    { "m<sup>2</sup>&alpha;-&Omega;&sigma;", { "0,0 10 m", "10,-1 5 2", "15,0 10 α-Ωσ" } },
    { "a<sub>&beta;", { "0,0 10 a", "10,6 5 &beta;" } },
    { "rod <i>Rosa</i> a<b & c;", { "0,0 10 rod ", "40,0 10BI Rosa", "80,0 10B  a<b & c;" } },
  };
  for (const auto& [text, drawn] : cases) {
    RecordingCanvas sheet;
    ReportPages pages({ .NextSheet = [&]() -> Canvas& { return sheet; } });
    DrawRichText(pages, {}, { .Size = 10 }, ReadRichText(text));
    CHECK(sheet.Texts().join('|') == drawn.join('|'));
  }
}

TEST_CASE("bands: details stand under their master, and masters without any can be left out") {
  TestHouse house(R"(delete from ZKOUS;
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN) values (2, '1', '1', 'MAT');
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN) values (2, '2', '1', 'FYZ'))");
  InformaceOSestavach report = ReportOf(tbSTUDZKOUS);
  report.Where << "SIDENT in (1, 2)";
  report.OrderBy = "SIDENT";
  report.PodOrderBy = "ZMARX";
  report.TZ = { { Report, -1, {}, { kCount } },
                { Detail, -1, { Column("SIDENT", 3) } },
                { SubDetail, -1, { kCount, Column("ZPOVINN", 3) } } };
  // Study 1 has no rows in ZKOUS, so it is neither printed nor counted: the last figure is 1 here
  // and 2 once such masters are let in.
  CHECK(Printed(report).simplified() == "2 1 MAT 2 FYZ 1");
  CHECK(Printed(report, { .OnlyWithDetails = false }).simplified() == "1 2 1 MAT 2 FYZ 2");
  // A group of which every row is left out does not begin.
  report.Where = QStringList{ "SIDENT in (1, 2, 3)" };
  report.SortLines = { QString("ID").leftJustified(54) + "SIDENT" };
  report.TZ.insert(report.TZ.begin() + 1, { Group, 0, { ComposeTextItem("od") }, { ComposeTextItem("do"), kCount } });
  CHECK(Printed(report, { .Groups = { { { true, true } } } }).simplified() == "od 2 1 MAT 2 FYZ do 1 1");
}
