/*
 * Checks what text a report item makes of its fields, mostly one function of the catalogue at a
 * time. ValueOf turns a line of a table of cases into a composed item and a query of constants on
 * DUAL, opens it and takes the value as cut for the column. Some functions look further, into code
 * lists or the rows inserted at the start, so these are loaded before the cases run.
 */
#include "domain/reports/item_values.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "sample_reports.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
// Code is the number of the function. With 0 the text comes from CodeList or Type, and Mode picks
// among forms, as 0 to 3 do for a date.
struct Case {
  int Code;
  QString Row;  // "COLUMN=value" with blanks of their own as "_"
  QString Printed;
  QString CodeList = {};
  int Mode = 0;
  QChar Type = ' ';
};

QString ValueOf(const Case& c, tCo agenda = tbZKOUS) {
  QStringList names, values;
  for (const QString& cell : c.Row.split(' ')) {
    names << cell.section('=', 0, 0);
    // The values are strings under the names of their columns. A blank marked "_" can be put back
    // only here, after the row was split at its blanks.
    values << "'" + cell.section('=', 1).replace('_', ' ') + "' " + names.last();
  }
  const CatalogueField field{ .Sql = names.join(','), .CodeList = c.CodeList, .DataType = c.Type };
  Section items =
      ReadSection({ ComposeDataItem(field, { .Width = "70", .Mode = c.Mode, .Function = QString::number(c.Code) }) });
  ReportRows rows;
  rows.Agenda = agenda;
  rows.Collect(items);
  // The select is set by hand, so the item gets exactly the listed columns and no table of the
  // agenda is read for them.
  rows.Data.SetSql("select " + values.join(',') + " from DUAL");
  rows.Data.Open();
  rows.Fields = rows.Data.Fields();
  if (agenda == tbSTUD) SetFieldGroupTags(rows.Data, tbSTUD);
  return CutItemValue(items[0], GetLayoutItemValue(items[0], rows, {}));
}
}  // namespace

TEST_CASE("report values: functions of the catalogue") {
  // X1 has two versions: the year 2019 must find "Stará", while function 21, given no year, must
  // give the 2/3 of the newer one.
  TestHouse house(R"(
    insert into KOLEJ (KOD, NAZEV, PSC) values ('K9', 'Kolej', '60200');
    insert into POVINN (POVINN, VPLATIOD, VPLATIDO, PNAZEV, VROZSAHPR2, VROZSAHCV2) values ('X1', '2000', '2019', 'Stará', '1', '1');
    insert into POVINN (POVINN, VPLATIOD, VPLATIDO, PNAZEV, VROZSAHPR2, VROZSAHCV2) values ('X1', '2020', '9999', 'Nová', '2', '3');
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSEM, ZZDATUM1, ZZDATUM2)
      values (1, '99', '1', 'X1', '2020', '1', '01.02.2021', '09.02.2021'))");
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said;
  const QString name = "STITUL=Mgr. SJMENO=Eva SPRIJMENI=*Malá", failed = GetCodeName("ZVYSL", "4");
  // Two to trace: in 0153050000 the month is 53 because 50 is added for women, which leaves March
  // 2001; and 1.5 + 2, with the empty XC adding nothing, is 3,50.
  const Case cases[] = {
    { 1, name + " SROZEN=Velká STITULZA=Ph.D.", "Mgr. Eva *Malá, roz. Velká, Ph.D." },
    { 6, name + " STITULZA=", "Mgr. Eva Malá" },
    { 8, "XA=1 XB= XC=3", "1-3" },
    { 17, "SRODC=0153050000 SRMISTO=Brno", "5. březen 2001, Brno" },
    { 14, "XA=1.5 XB=2 XC=", "3,50" },
    { 10, "ZVYSL=2 ZNSEM=2 ZTYP=KQ", "P" },
    { 10, "ZVYSL=2 ZNSEM=1 ZTYP=KQ", "" },
    { 11, "ZVYSL=1 ZPOKUS=2", failed, "ZVYSL", 1 },
    { 12, "ZVYSL=1 ZPOKUS=2", "1" },
    { 13, "ZVYSL=1 ZPOKUS=2", "" },
    { 16, "SDSTAV=01.10.2025 SSTAV=S", "21.12.2026" },
    { 16, "SDSTAV=01.10.2025 SSTAV=A", "01.10.2025" },
    { 25, "SPSC=11000 SPSCP=60200 SMESTOP=Brno", "602 00" },
    { 33, "SSTAT=203 SSTATP=703 SMESTOP=", "" },
    { 31, "SJAKAADR=K SPSC=1 SPSCP=2 SPSCP2=3 SKOLEJ=K9 SPSCS=5", "602 00" },
    { 31, "SJAKAADR=T SPSC=00-950", "00-950" },
    { 30, "SJAKAADR=2 SPSC=1 SPSCP=2 SPSCP2=3 SKOLEJ=K9 SPSCS=5", "3" },
    { 24, "UFST=E UDRUH=B", "ke kombinovanému studiu bakalářského studijního programu" },
    { 24, "UFST=X UDRUH=N", "ke studiu navazujícího magisterského studijního programu" },
    { 28, "ZSKR=2019 ZPOVINN=X1", "Stará" },
    { 21, "ZPOVINN=X1 ZNSEM=2", "2/3" },
    { 50, "ZIDENT=1 ZPOVINN=X1 ZNSEM=1 ZSEM=1 ZSKR=2020", "09.02.2021" },
    { 2, "SRODC=0153050000", "015305/0000" },
    { 103, "XA=2.5", "2,500", "", 0, 'I' },
    { 102, "XA=", "", "", 0, 'I' },
    { 205, "OCHYBA=0010", "***  Chybí známka diplomové práce." },
    { 208, "DRUH=ZZ", "" },
    { 212, "SSKR=2023", "2023/2024" },
    { 213, "ZPOKUS=3", "2" },
    { 215, "CAS=05.03.2024_08:05:00", "08:05" },
    { 220, "XA=32", "ANO" },
    { 235, "XA=05.03.2024", "dne 5. března 2024" },
    { 236, "OVYSL=4", "neprospěl/a" },
    { 236, "OVYSL=P", "prospěl/a" },  // of a doctoral student
    { 236, "OVYSL=C", "prospěl/a" },
    { 236, "OVYSL=", "" },
    { 202, "OVYSL=", "" },
    { 203, "OVYSL=", "" },
    { 241, "OVYSL=", "" },
    { 802, "XA=a//b//c", "b" },
    { 0, "OVYSL1=C", "C", "ZVYSL", 1 },  // as certificates name it
    { 0, "XA=05.03.2001_10:00:00", "05.03.2001", "", 0, 'D' },
    { 0, "XA=05.03.2001", "5.3.2001", "", 1, 'D' },
    { 0, "XA=05.03.2001", "5. březen 2001", "", 2, 'D' },
    { 0, "XA=05.03.2001", "5.března 2001", "", 3, 'D' },
  };
  for (const Case& c : cases) {
    CAPTURE(c.Code);
    CHECK(ValueOf(c) == c.Printed);
  }
  // Empty fields are among the cases, and they too must pass without a message.
  CHECK(said.Take() == "");
}

TEST_CASE("report values: nothing is made of a field that the role may not read") {
  TestHouse house;
  CurrentRights.StudPolozkyCist = ~(1 << 1);  // all but the person
  // An empty SRODC prints the same marks as a filled one, so the paper does not tell which it is.
  // In the last case only the name is hidden and the 2 stays.
  const Case cases[] = { { 0, "SRODC=0153050000", "#####" },
                         { 3, "SRODC=0153050000", "#####" },
                         { 252, "SRODC=", "#####" },
                         { 9, "SROC=2 SPRIJMENI=Malá", "2, #####" } };
  for (const Case& c : cases) CHECK(ValueOf(c, tbSTUD) == c.Printed);
}
