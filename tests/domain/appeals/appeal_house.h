// Three appeals for tests of their windows: 901 to 903 of the applications 801 to 803. The last is another faculty's.
#pragma once
#include "domain/codelists/code_list_metadata.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Seeds three appeals in a test database and sets the shell's global state as a chosen program
// would have it, so that windows and rules run against real rows. The script empties UPREZKUM and
// UZADOSTI, then derives both from the applications above 800, so people and applications must be
// inserted before them. An appeal's UPID is its UIDENT plus 100. A test's own rows run last in the
// same script and may change what was seeded.
inline const QString kAppeals = R"(
  delete from UPREZKUM; delete from UZADOSTI;
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OPOHL, OOBC, ODATNAR) values (811, 'Černá', 'Eva', '2', '203', date '2008-03-07');
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OPOHL, OOBC, ODATNAR) values (812, 'Adam', 'Petr', '1', '203', date '2008-01-01');
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, UNOBOR1, UVYJAZYK, USKR, UCJ, UVPR,
                         UPRIJAT, UVPRPREZKUM, UPREZKUM, UPREZKUMPREDAN, UDROZH, UVZDELANI, UPODKLADY)
  select U, O, F, 'O', 1, 'B', 'D', 'BINF', 'B9001', '9001R001', 'CZE', '2027', 'UZ/' || U, '30',
         'N', 'X', 'A', 'A', date '2026-12-01', 'A', 'A'
    from (select 801 U, 811 O, '90010' F from DUAL union all select 802, 812, '90010' from DUAL
          union all select 803, 812, '90020' from DUAL);
  insert into UZADOSTI (ID, UIDENT, TYP, STAV, CJZ) select UIDENT, UIDENT, 'P', '0', 'VQVESK/' || UIDENT from PRIHLASKA where UIDENT > 800;
  insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPCJ, UPNEPLATNY, UPVYSLEDEK, UPZVEREJNIT, UPVYRAZEN, UIOTISK, UPDPRIJETIVESK)
  select UIDENT + 100, UIDENT, '2027', 'VQVESK/' || UIDENT, 'N', 'N', 'N', 'N', 'N', date '2026-12-10'
    from PRIHLASKA where UIDENT > 800)";

struct AppealHouse {
  TestHouse House;
  ShownMessages Said;
  // The script ends without a semicolon, so one is put before the test's own rows; with none given
  // nothing is appended. The answers go to the messages that the test provokes.
  explicit AppealHouse(QChar program, const QStringList& answers = {}, const QString& rows = {})
      : House(kAppeals + (rows.isEmpty() ? "" : ";" + rows)), Said(answers) {
    // The assignment inside the call sets the global and passes its new value on, so both name the
    // same program.
    ChooseVariant(RunningProgram = program);
    CurrentAgendaTable = program == 'O' ? tbODVONUCHA : tbNUCHA;
    CurrentRights.akUchPrezk = 3;
    CurrentRights.akOdvolani = 2;
    CurrentRights.UFiltr = {};
    CurrentFaculty = InstallationCode;
    LoadCodeListMetadata("TUCHAZEC");
  }
  // The variant outlives this object, so it goes back to 'S' whatever the test has chosen.
  ~AppealHouse() { ChooseVariant('S'); }
  // Columns come separated by '|' and rows by a space. Without a number it reads 901, the appeal
  // of application 801.
  QString Stored(const QString& columns, int appeal = 901) {
    return House.Rows("select " + columns + " from UPREZKUM where UPID = " + QString::number(appeal)).join(' ');
  }
};
