/*
 * Follows stored layouts as they are saved, loaded under the same or another sort, edited in the
 * item list and brought up to date by maintenance. A layout is a list of text lines whose items
 * have fixed columns, so several cases cut or overwrite characters at a given offset. What a load
 * does depends on the sort that the report was made with, on what the stored text says and, where
 * the two sorts differ, on the answers queued in ShownMessages.
 */
#include "domain/reports/layout_text.h"

#include <doctest/doctest.h>

#include "domain/filters/filter_slots.h"
#include "domain/reports/item_list.h"
#include "domain/reports/layout_maintenance.h"
#include "domain/reports/page_preview.h"
#include "failing_statement.h"
#include "sample_reports.h"
#include "shown_messages.h"
#include "test_house.h"

using enum BandKind;

// A report takes its sort from CurrentFilters when it is made, so the slot is swapped just for
// that call and put back once the result exists. In a sort line the number starts at 40 and the
// column at 54.
static InformaceOSestavach SortedBy(const QString& number, const QString& column) {
  const QString line = QString("Třídění").leftJustified(40) + number.leftJustified(14) + column;
  const FilTrid before = std::exchange(
      CurrentFilters[tbSTUD],
      { .AktualniSQLTrideni = column + " DESC", .AktualniTextTrideni = column, .AktualniPolozkyTrideni = { line } });
  const auto restore = qScopeGuard([&] { CurrentFilters[tbSTUD] = before; });
  return ReportOf(tbSTUD);
}

// The sorted column is looked for in the third line of the group's footer; value(2) gives an empty
// string when the footer is shorter.
static QString GroupColumn(const InformaceOSestavach& report) {
  const TReportBand* group = report.Band(Group, 0);
  return group ? GetLayoutItemSql(group->FooterLines.value(2), { "STUD" }) : QString();
}

TEST_CASE("stored reports: groups belong to the sort that was saved with them") {
  const QString expression = "SROC || substr(SOBOR, 1, 3) || substr(SOBOR, 4, 3) || SFST";
  // Number 7 of the catalogue gets the same 58 characters that SortedBy puts into the sort line
  // under that number.
  TestHouse house("update FF set SQL = '" + expression + "' where VSELE = 'STUD' and TYP = 'P' and CISLO = '7'");
  InformaceOSestavach made = SortedBy("7", expression);
  ReportDefinition definition = NewReportLayout(made);
  made.SetSection(Detail, -1, false, { Column("SPRIJMENI", 20) });
  made.SetSection(Group, 0, false, {});
  CHECK(GroupColumn(made) == expression);  // too long for its columns, and yet whole
  definition.SaveSort = true;
  const int sorted = SaveReportLayout(definition, made).Rid;
  definition.SaveSort = false;
  const int plain = SaveReportLayout(definition, made).Rid;

  // The answers are used in turn: the first takes over the stored sort, the second refuses it. The
  // two loads before them must not ask, since one has the same sort and the other none saved.
  ShownMessages said({ "Ano", "Ne" });
  InformaceOSestavach same = SortedBy("7", expression), adopted = SortedBy("5", "SOBOR"), kept = adopted,
                      fresh = adopted;
  CHECK(LoadReportLayout(sorted, same, true).SaveSort);
  CHECK(same.TZ == made.TZ);
  LoadReportLayout(plain, fresh, true);
  CHECK(GroupColumn(fresh) == "SOBOR");
  CHECK(said.Take() == "");

  CHECK(LoadReportLayout(sorted, adopted, true).SaveSort);
  CHECK(adopted.TZ == made.TZ);
  CHECK(adopted.OrderBy == expression + " DESC");
  CHECK_FALSE(LoadReportLayout(sorted, kept, true).SaveSort);
  CHECK(kept.TZ == fresh.TZ);
}

TEST_CASE("stored reports: what was not read whole cannot be saved over") {
  TestHouse house;
  const QString item = Column("SPRIJMENI", 20), whole = "\r\n*4 -1\r\n$HLAVA\r\n" + item + "\r\n";
  CHECK_FALSE(ReadLayoutText("cokoli" + whole).Damaged);
  // In turn: an item cut short, a band without a section, a section name cut short, an item
  // outside a section, a level that is no number, an unknown kind, letters inside an item, a
  // section before its band, and one band nine times over.
  for (const QString& text : QStringList{
           whole + item.left(120), whole + "*5 -1", whole + "*5 -1\r\n$HL", whole + "*5 -1\r\n" + item, whole + "*3 x",
           whole + "*9 -1", whole + QString(item).replace(43, 2, "xx"), "\r\n$HLAVA" + whole, whole.repeated(9) }) {
    CHECK_MESSAGE(ReadLayoutText(text).Damaged, text);
  }

  InformaceOSestavach report = ReportOf(tbSTUD);
  ShownMessages said;
  {
    FailingStatement failing(house, 1);
    CHECK_FALSE(LoadReportLayout(1, report, true).MaySave);
    CHECK(said.Take().starts_with("Nelze otevřít popis sestavy"));
  }
  // Cutting the last 150 characters leaves a text that can be read from the table but is not
  // whole. The report still has its page band afterwards.
  house.Run("update SESTAVA set POPIS = substr(POPIS, 1, length(POPIS) - 150) where RID = 1");
  CHECK_FALSE(LoadReportLayout(1, report, true).MaySave);
  CHECK(said.Take() == "Chyba v uloženém popisu sestavy");
  CHECK(report.Band(Page));
}

TEST_CASE("stored reports: a save never overwrites what another user has saved meanwhile") {
  for (const QString change : { "RKDO = 'JINY'", "POPIS = 'x' || POPIS" }) {
    CAPTURE(change);
    TestHouse house;
    InformaceOSestavach report = ReportOf(tbSTUD);
    ReportDefinition definition = LoadReportLayout(1, report, false);
    // The definition that a save returns has to go into the next one, so that the second save is
    // compared with the first and not with the load.
    for (const int width : { 5, 6 }) {  // the user's own saves are no conflict
      report.SetSection(Detail, -1, false, { Column("SPRIJMENI", width) });
      definition = SaveReportLayout(definition, report);
    }
    house.Run("update SESTAVA set " + change + " where RID = 1");
    const QStringList theirs = house.Rows("select RKDO, POPIS from SESTAVA where RID = 1");
    CHECK_THROWS_WITH(SaveReportLayout(definition, report), doctest::Contains("mezitím změnil jiný uživatel"));
    CHECK(house.Rows("select RKDO, POPIS from SESTAVA where RID = 1") == theirs);
  }
}

TEST_CASE("item list: anchors follow their items") {
  const QString a = ComposeTextItem("a"), b = ComposeTextItem("b"), line = ComposeSpecialItem(itNewLine);
  const auto under = [](int anchor) { return ComposeSpecialItem(itUnder, QString::number(anchor).leftJustified(3)); };
  QStringList lines{ a, b, line, under(0), under(1), under(0) };
  CHECK(AnchorCandidates(lines, 2).empty());
  CHECK(AnchorCandidates(lines, 4) == std::vector{ 0, 1 });
  // After the swap a stands at 1, so the anchors are renumbered. Deleting b then takes along the
  // item set under it, and those under a go from 1 to 0.
  SwapLayoutItems(lines, 0, 1);
  CHECK(lines == QStringList{ b, a, line, under(1), under(0), under(1) });
  DeleteLayoutItem(lines, 0);
  CHECK(lines == QStringList{ a, line, under(0), under(0) });

  const SectionPicture picture = MakeSectionPicture({ Column("A", 10), Column("B", 5), line, under(1), a }, 80);
  CHECK(picture.Boxes.at(0).Area.width() * 8 == picture.PageWidth);
  CHECK(picture.Boxes.at(2).Area.left() == picture.Boxes.at(1).Area.left());
}

TEST_CASE("maintenance: layouts take what the catalogue says now, and only once") {
  const CatalogueField date{ .Number = "8", .Name = "Den", .DbfName = "DEN", .Sql = QString(60, 'D'), .DataType = 'D' };
  const CatalogueField amount{ .Number = "2023", .Name = "Částka", .DbfName = "KC", .Sql = "KC", .DataType = 'I' };
  const auto item = [](const CatalogueField& field, QChar flag, int mode, const QString& function = {}) {
    return ComposeDataItem(field,
                           { .Width = "9", .Flag = flag, .Mode = mode, .Function = function, .Heading = "Nadpis" });
  };
  // Both old items have the SQL X. In band *4 the first catalogue applies: the date is taken anew
  // and the amount stays as it was. In *5 the second one applies, and the amount gets the new SQL
  // and mode 0 but keeps its flag and function.
  const QString oldDate = item({ .Number = "8", .Sql = "X", .DataType = 'I' }, 'x', 1);
  const QString oldAmount = item({ .Number = "2023", .Sql = "X", .DataType = 'I' }, 'x', 1, "102");
  const QStringList old{ "", "*4 -1", "$HLAVA", oldDate, oldAmount, "*5 -1", "$HLAVA", oldAmount };
  const QStringList fresh = RefreshLayout(old, { date, amount }, { amount }).Lines;
  CHECK(fresh[3] == item(date, ' ', 1));
  CHECK(fresh[4] == oldAmount);  // a number that is left alone in the master
  CHECK(fresh[7] == item(amount, 'x', 0, "102"));
  CHECK(RefreshLayout(fresh, { date, amount }, { amount }).Lines == fresh);

  CHECK_FALSE(RestructureLayout(fresh, "STUD"));
  const QString ancient = item({ .Sql = "DOPONENT" }, ' ', 0).replace(41, 5, "10120").left(199);
  const auto lines = RestructureLayout({ "", "*4 -1", "$HLAVA", ancient }, "DIPL");
  CHECK(GetLayoutItemFieldNo(lines.value().last()) == "1012");
  CHECK(GetLayoutItemWidth(lines.value().last()) == 20);
}

TEST_CASE("maintenance: an ended study gets the name that its student had then") {
  // The second update renames the same row, so "Tehdy" is no longer in it, yet the study ended a
  // day before the new name began and has to get the old one. Ended studies that have "stará" must
  // keep it.
  TestHouse house(R"(
    update STUDIUM set SARCPRIJMENI = 'stará' where SSTAV in ('A', 'Z');
    update OSOBA set OPRIJMENI = 'Tehdy', ODT = '30.06.2026' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1);
    update OSOBA set OPRIJMENI = 'Potom', ODT = '01.07.2026' where OPRIJMENI = 'Tehdy';
    update STUDIUM set SSTAV = 'A', SDSTAV = '30.06.2026', SARCPRIJMENI = null where SIDENT = 1)");
  CHECK(FillArchiveNames([](int) {}).isEmpty());
  CHECK(house.Rows("select SIDENT, SARCPRIJMENI from STUDIUM where SARCPRIJMENI <> 'stará'") ==
        QStringList{ "1|Tehdy" });
}
