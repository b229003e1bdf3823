/*
 * Runs the export items of the applicant window's menu and compares the files they write with rows
 * prepared in a test database. Each test creates one Exports, changes data through its House, and
 * calls Run, which answers the dialogs and leaves the new files in a temporary folder for Files
 * and Lines to read. Parameters changed by SQL count only after LoadFacultyParams, so a test that
 * moves the admission year calls it before the next Run.
 */
#include <QDir>
#include <QTemporaryDir>

#include "common/feature_switches.h"
#include "platform/files/code_page.h"
#include "platform/files/dbf_table.h"
#include "platform/files/file_bytes.h"
#include "programs/applicant/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "window_hand.h"

// Six bachelors of the faculty, one of another. 801 studies, 802 was admitted and has not come, 805 studies for a
// master's degree, 806 was refused, 807 applied after the day of the statistics, 808 stopped the procedure.
static const QString kAdmission = kApplications + R"(;
  update PRIHLASKA set UDPRIHL = date '2027-02-01', UVZDELANI = 'A', UPODKLADY = 'A', UICO = '900000010', USTCISLO = '27' || UIDENT,
                       UPMIS1 = 'M1', UPDAT1 = date '2027-06-10', UUMIS1 = 'M2', UUDAT1 = date '2027-06-11', UUJAKAADR = 'T';
  update OSOBA set OSTAT = '203', OMESTO = 'Zkušebov', OPSC = '90010', OULICE = 'Lipová', OCPORI = '7', OOBEC = '900001'
   where OIDENT > 810;
  update OSOBA set OSTAT = '703', OMESTO = 'Žilina', OPSC = '101' where OIDENT = 813;
  delete from PRIHLASKA where UIDENT = 803;
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USTUPR, USKR, UDPRIHL, UDROZH, UVPR, UPRIJAT,
                         UVPRDOPLNOVACI, UVPRPREZKUM, UPREZKUM, UVZDELANI, UPODKLADY, USIDENT)
  select U, O, '90010', 1, 'B', 'D', 'BINF', 'B9001', '2027', D, date '2027-06-20', V, P, 'X', 'X', A, 'A', 'A', S
    from (select 805 U, 811 O, date '2027-02-01' D, '10' V, 'A' P, 'N' A, 2 S from DUAL
          union all select 806, 813, date '2027-02-01', '30', 'N', 'A', null from DUAL
          union all select 807, 813, date '2027-11-01', '90', 'N', 'N', null from DUAL
          union all select 808, 813, date '2027-02-01', '90', 'N', 'N', null from DUAL);
  update PRIHLASKA set UVPR = '10', UPRIJAT = 'A', UDROZH = date '2027-06-20', USIDENT = decode(UIDENT, 801, 1) where UIDENT in (801, 802);
  update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'X' where UIDENT = 808;
  update STUDIUM set SDRUH = 'B', SDSTUPR = date '2027-09-15', SFAK = '90010', SNOBOR1 = '9009R001', SDOBOR = date '2027-11-02' where SIDENT = 1;
  update STUDIUM set SDRUH = 'N' where SIDENT = 2)";

namespace {
// The order of the members matters: they are constructed from top to bottom, so the database and
// its clock of 20 November 2027 exist before the window opens, and they outlive it on destruction.
struct Exports {
  TestHouse House{ kAdmission, "2027-11-20 10:00:00" };
  ApplicantWindow Window{ { "Ano" } };
  QTemporaryDir Folder;
  QStringList Files() const { return QDir(Folder.path()).entryList(QDir::Files, QDir::Name); }
  // Empty parts are skipped, so the line break at the end of a file does not count as a row.
  QStringList Lines(const QString& file) const {
    return FromCodePage(LoadFile(Folder.filePath(file)), 1250).split("\r\n", Qt::SkipEmptyParts);
  }
  void Run(TMenuItem& item) {
    // Files of the run before are removed first, so that Files and Lines can only show what this
    // run has written.
    for (const QString& former : Files()) QFile::remove(Folder.filePath(former));
    // The three hands must exist before the click and live until it returns, since the dialogs are
    // answered while OnClick is still running.
    const InWindow choice("FUchPUIV", [](TForm& form) { Click(form, "bOK"); });
    const InWindow label("FVyberBT", [](TForm& form) {
      Named<TRadioGroup>(form, "RGPro").SetItemIndex(2);
      Click(form, "bOK");
    });
    const InWindow export_("FTinlib", [this](TForm& form) {
      Fill(form, "EAdresar", Folder.path());
      Click(form, "BPracuj");
    });
    item.OnClick(nullptr);
  }
};
}  // namespace

TEST_CASE("export files: the ministry's table and text tell the same of who applied, was admitted and enrolled") {
  Exports office;
  office.Run(office.Window->MUIV);
  REQUIRE(office.Files() == QStringList{ "UCH90017.DBF", "UCH90017.TXT" });
  const DbfTable table = DbfTable::Load(office.Folder.filePath("UCH90017.DBF"));
  QStringList rows;
  for (int row = 0; row < table.Count(); ++row) {
    QStringList values;
    for (const char* field : { "RODC", "RDAT", "STATB", "PSCB", "VYPR", "DAT_VYPR", "ZAPS", "DAT_ZAPS" })
      values << table.Text(row, table.FieldIndex(field));
    rows << values.join('|');
  }
  // The rows are those of 802, 801 and 806. 801 has a study, hence 1 and its start on 15
  // September; 802 was admitted without one, hence 2 and the day of the statistics, 31 October;
  // 806 was refused, hence 0 and no date.
  CHECK(rows.join('\n') ==
        "0801011232|20271031|203|90010|10|20062027|2|31102027\n"
        "0853031234|20271031|203|90010|10|20062027|1|15092027\n|20271031|703||22|20062027|0|");
  const QStringList lines = office.Lines("UCH90017.TXT");
  REQUIRE(lines.size() == table.Count());
  CHECK(lines[1].count('|') == 27);
  CHECK(lines[1].left(46) == "20271031|90010|0853031234|203|900001|90010|203");
  // The change of field is dated 2 November, two days after the day of the statistics, though
  // before the clock's 20 November.
  CHECK(!lines[1].contains("9009R001"));  // his field since November

  // The office has put one of them into the archive. Later the next year of the admission begins.
  office.House.Run(R"(
    insert into AUCHA (UIDENT, UOIDENT, UFAK, UDRUH, USKR, URODC, UDPRIHL) select 806, 811, '90010', 'B', '2027', '1', date '2027-02-01' from DUAL;
    delete from PRIHLASKA where UIDENT = 806)");
  office.Run(office.Window->MUIV);
  CHECK(office.Lines("UCH90017.TXT").size() == 3);
  // The archive row holds '1' as the birth number, so this value can only come from the person's
  // own record.
  CHECK(office.Lines("UCH90017.TXT").last().contains("|0853031234|"));  // corrected since
  office.House.Run("update PARAMS set PAUCHSKR = 2028");
  LoadFacultyParams();
  office.Run(office.Window->MUIVloni);
  CHECK(office.Lines("UCH90017.TXT").size() == 3);
}

TEST_CASE("export files: the ministry's file holds who applied for the summer semester of its year") {
  Exports office;
  office.House.Run(R"(
    update PRIHLASKA set UBEH = '2', USKR = '2026', UDPRIHL = date '2026-12-01' where UIDENT = 806;
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USTUPR, USKR, UBEH, UDPRIHL, UVPR, UPRIJAT)
      select 809, 813, '90010', 1, 'B', 'D', 'BINF', 'B9001', '2027', '2', date '2027-10-20', '90', 'N' from DUAL;
    update PARAMS set PAUCHSKR = 2027, PAUCHSKR2 = 2026)");
  // The tests change PARAMS by SQL, so the parameters are loaded again before every run.
  const auto lines = [&](TMenuItem& item) {
    LoadFacultyParams();
    office.Run(item);
    return office.Lines("UCH90017.TXT");
  };
  const QStringList present = lines(office.Window->MUIV);
  // 806, now for the summer semester of 2026, stays beside 801 and 802. 809 applied on 20 October,
  // before the day of the statistics, but for the summer semester of 2027, so it has no row.
  CHECK(present.size() == 3);
  office.House.Run("update PARAMS set PAUCHSKR2 = 2027");  // the next summer semester admits already
  CHECK(lines(office.Window->MUIV) == present);
  office.House.Run("update PARAMS set PAUCHSKR = 2028");
  CHECK(lines(office.Window->MUIVloni) == present);
}

TEST_CASE("export files: addresses, labels and appeals hold the listed applications") {
  Exports office;
  ExamPartsAreCoded = true;  // the term is chosen
  SettingsForTests().BarcodeOnePerPersonFaculty = "90010";
  office.Run(office.Window->MRUK);
  const QStringList addresses = office.Lines("ADR90010.TXT");
  // Three lines of heading, then a line for each of the faculty's six applications: 801, 802 and
  // 805 to 808.
  REQUIRE(addresses.size() == 3 + 6);
  CHECK(addresses[2].trimmed() == QString(40, '*') + "9001 Obecná informatika bakalářské prezenční");
  // The columns have fixed widths: 90 for the name, 30 for the street and 8 for the postcode, so
  // the town starts at 90 + 30 + 8 = 128.
  CHECK(addresses[3].startsWith(QString("Petr Adam").leftJustified(90) + QString("Lipová 7").leftJustified(30) +
                                "900   10Zkušebov"));
  CHECK(addresses.last().indexOf("ŽILINA") == 128);  // its code is shorter
  office.House.Run(
      "update OSOBA set OPSC = '00-950', OULICE = 'Náměstí Československé armády', OCPORI = '1234/56' where OIDENT = 813");
  office.Run(office.Window->MRUK);
  // The street has 30 characters. "Náměstí Československé" takes 22, a space and "1234/56" the
  // other 8, so the last word of the street is dropped and the house number stays whole.
  CHECK(office.Lines("ADR90010.TXT").last().contains("Náměstí Československé 1234/5600-950  ŽILINA"));

  office.Run(office.Window->MSouborStitky);
  // Six applications give three labels, one for each person. Zelený has no number or term because
  // 806 to 808 were inserted after the update that sets them.
  CHECK(office.Lines("BT_90010.TXT").join('\n') ==
                     "Adam;Petr;27802;M2;11.06.2027;\nČerná;Eva;27801;M2;11.06.2027;\nZelený;Jan;;;;");

  office.Run(office.Window->MVESK);
  const QStringList appeals = office.Lines("9001_NEP.TXT");
  REQUIRE(appeals.size() == 6);
  CHECK(appeals[0].startsWith(
      "0801011232|90010|Adam|Petr|Lipová 7|900 10|Zkušebov|203|203|B|P|B9001|Obecná informatika|"));
  CHECK(appeals[0].endsWith("|0|10"));
  // This is 806, refused with 30 in UVPR, which the ministry's table above also gives as 22.
  CHECK(appeals.filter("|1|22").size() == 1);
}
