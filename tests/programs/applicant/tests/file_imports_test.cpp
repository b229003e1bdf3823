// Every layout of a file that the applicants' program takes, read by its window: a row of a table for each.
#include <doctest/doctest.h>

#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "common/feature_switches.h"
#include "common/text/text_file_output.h"
#include "failing_statement.h"
#include "platform/desktop/open_file.h"
#include "platform/files/code_page.h"
#include "platform/files/dbf_table.h"
#include "platform/files/file_bytes.h"
#include "programs/applicant/applicant_window.h"
#include "programs/applicant/tests/point_import_dialog.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "user_hand.h"
#include "window_hand.h"

namespace {

// 801 and 802 can be changed, 803 is closed, 804 is another faculty's, 805 is last year's application of the first
// person.
const QString kRound = kApplications + R"(;
  update FDOPARAM set UPLATI = 'N';
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USKR, USPIS) values (805, 811, '90010', 1, 'B', 'D', 'BINF', '2026', 'O');
  update PRIHLASKA set USTCISLO = 'T' || UIDENT, UCJ = 'CJ/' || UIDENT, UWEBID = UIDENT - 800, UUREZ2 = 'PUL';
  update PRIHLASKA set USTCISLO = 'T801' where UIDENT = 805;
  update OSOBA set ORODC = '0001011009' where OIDENT = 813;
  update FDOPARAM set UCHAZKOUS = 'VSP*BI*MAT', PERCENTIL = 'N', TYP1 = 'P', TYP2 = 'P', UPLATI = 'T', UZKCAST1 = 'VSP', UZKCAST2 = 'MAT' where FID = 1;
  insert into UREZ2 (KOD, NAZEV) values ('PUL', 'Půlobor'))";

// A database, the main window and a folder for one import, with the global hooks turned to them.
// The order of the members matters: Documents takes its path from Folder, and as members are
// destroyed in reverse, the hooks are put back before the folder, the window and the database go.
struct ImportHouse {
  TestHouse House{ kRound };
  ApplicantWindow Main{ { "Ano" } };
  QTemporaryDir Folder;
  // The name that the file dialog will return. ChooseVariant sets it, so a case that wants another
  // kind of file must change it after that call and before Write.
  QString Chosen = "data.txt";
  // The imports write their protocols to this directory, where Protocol reads them.
  const QScopedValueRollback<QString> Documents{ DocumentsDir, Folder.path() + "/" };
  // Claims success without opening anything on the desktop of whoever runs the tests.
  const QScopedValueRollback<decltype(OpenOnDesktop)> Open{ OpenOnDesktop, [](const QUrl&) { return true; } };
  // Reads Chosen when the dialog opens, so the name may change between two runs. The cast takes it
  // for granted that the dialogs met here are file dialogs.
  const QScopedValueRollback<decltype(AtDialog)> Choice{ AtDialog, [this](CommonDialog& dialog) {
                                                          static_cast<FileDialog&>(dialog).FileName =
                                                              Folder.filePath(Chosen);
                                                          return true;
                                                        } };

  // Also turns coded parts off, so a case that needs them must set ExamPartsAreCoded after this
  // call.
  void ChooseVariant(const QString& variant) {
    SettingsForTests().ImportVariantOfFaculty = CurrentFaculty + "=" + variant;
    ExamPartsAreCoded = false;
    // The kind of file follows from the variant: WrittenOralTables and ThreeExamsInstallation read
    // data.dbf, HalfField reads data.csv, and the others read data.txt.
    Chosen = variant.contains("Table") || variant.startsWith("Three") ? "data.dbf"
             : variant == "HalfField"                                 ? "data.csv"
                                                                      : "data.txt";
  }
  // The first line of a table names its fields.
  void Write(const QStringList& lines) {
    // A text file takes the lines as they are, a head among them. Only for a .dbf does the first
    // line become the structure of the table.
    if (!Chosen.endsWith(".dbf")) return WriteTextFile(Folder.filePath(Chosen), lines);
    std::vector<DbfField> fields;
    for (const QString& name : lines[0].split(';')) fields.push_back({ .Name = name, .Size = 12 });
    DbfTable table(fields);
    for (const QString& line : lines.mid(1)) {
      const int record = table.Append();
      const QStringList values = line.split(';');
      // Goes by the values of the line and not by the fields, so a short line leaves the rest of
      // its record unset: "CJ/803;1" fills two of 21 fields. That is how a case leaves something
      // empty in a table.
      for (int field = 0; field < values.size(); ++field) table.SetText(record, field, values[field]);
    }
    table.Save(Folder.filePath(Chosen));
  }
  // Opens the window by its command, prepares it, and presses "&Pracuj".
  std::string Run(TMenuItem& command, const QString& window, const std::function<void(TForm&)>& choose) {
    // The handler must be in place before the command, as the window is opened and worked within
    // the click below. First the case makes its choices, then the import starts.
    const InWindow dialog(window, [&](TForm& form) {
      choose(form);
      Click(form, "bPracuj");
    });
    command.Click();
    ProcessMessages();
    // Hands over what the main window has said so far and empties it, so that the next run is
    // judged by its own messages.
    return Main.Said.Take();
  }
  std::string Protocol(const QString& name = "PROTOKOL.TXT") {
    // The protocol is in Windows-1250. Line breaks and runs of blanks become single blanks, which
    // is why the expected protocols stand on one line.
    return FromCodePage(LoadFile(Folder.filePath(name)), 1250).simplified().toStdString();
  }
  // One group for each application in the order of UIDENT, with a blank between groups and nothing
  // for null. Of five applications, "7    " therefore means that 801 has 7 and the other four are
  // empty; the number of blanks counts.
  std::string Applications(const QString& columns) {
    return House.Rows("select " + columns + " from PRIHLASKA order by UIDENT").join(' ').toStdString();
  }
};

// One file and what it must leave behind. Columns is the list that Applications selects, Stored
// its result and Protocol the whole text of the protocol, so that a message too many is also
// found.
struct Layout {
  const char* Variant;
  int Exam;  // place in the list of exams
  QStringList Lines;
  const char *Columns, *Stored, *Protocol;
  const char* File = nullptr;  // set: not the variant's usual kind
};

}  // namespace

TEST_CASE("points from files: every layout writes what it names, and nothing else") {
  // In the first layout "00801;12,50" finds 801 in spite of the zeros, and the comma becomes a
  // point: UZK2 is 12.5, as exam 1 is the second in the list. 802 gets 7, the closed and the
  // former application and the unknown number get nothing and are named. Not all variants refuse
  // closed ones: ThreeExamsInstallation writes 4, 5 and 6 to 803.
  const Layout layouts[] = {
    { "ApplicationNumber",
      1,
      { "00801;12,50", "803;9", "804;9", "805;9", "900;9", "802;7" },
      "UZK2, UVPRPREPOCITAT",
      "12.5|A 7|A | | |",
      "803: přihláška je uzamčena pro úpravy\" (Zelený Jan ) 804: nenalezen uchazeč s tímto ident. číslem 805: Černá Eva, přihláška je z dřívějšího přijímacího řízení 900: nenalezen uchazeč s tímto ident. číslem" },
    { "PersonWide", 3, { "801;7;Z2" }, "UZK5, UREZC1", "7|2 | | | |", "" },
    { "TestNumberResult4", 0, { "801;7;33", "802;8" }, "UZK1, UREZC4", "7|33 8| | | |", "" },
    { "TestNumberNullable",
      0,
      { "T801;7", "T802;null", "T803;1" },
      "UZK1",
      "7    ",
      "T803: přihláška je uzamčena pro úpravy\" (Zelený Jan )" },
    { "ShiftedExams", 0, { "801;x;7", "802;x;" }, "UZK4", "7    ", "" },
    { "TestNumberExtraFields", 0, { "T801;7;a;b" }, "UZK1", "7    ", "" },
    { "OpticalOrProtocol", 0, { "T801;7;3" }, "UZK3", "7    ", "" },
    { "OpticalOrProtocol", 1, { "802;7;4" }, "UZK4", " 7   ", "" },
    { "AllExamsInstallation", 0, { "801;7;55", "802;8" }, "UZK7, UBODY1", "7|55 8| | | |", "" },
    { "FieldTestList", 1, { "801;7" }, "UZK2", "7    ", "" },
    { "FieldTestListTalent",
      0,
      { "801;1;2,5;3;;", "802;1;2;3;4;5", "803;1;2;3;" },
      "UZK4, UZK5, UZK6, UZK7, UZK8, UVPRPREPOCITAT",
      "1|2.5|3|||A 1|2|3|4||A ||||| ||||| |||||",  // the last part follows from the grades at school
      "802: Zk.8 se počítá z jiných údajů přihlášky, body se nenačetly 803: přihláška je uzamčena pro úpravy\" (Zelený Jan )",
      "talent.csv" },
    { "FieldTestListTalent", 0, { "801;7;A1" }, "UZK1, UUREZ1", "7|A1 | | | |", "" },
    { "TestNames", 2, { "801;7", "802;8" }, "UZK3", "7 8   ", "" },
    { "FourResults",
      0,
      { "801;10;12,5;;8;", "803;1;1;1;1;" },
      "UREZC1, UREZC2, UREZC3, UREZC4, UUREZ2",
      "10|12.5||8|FO ||||PUL ||||PUL ||||PUL ||||PUL",
      "803: přihláška je uzamčena pro úpravy" },
    { "HalfField",
      0,
      { "poř.;rč;body", "1;0853031234;7;9", "2;0001011009;7" },
      "UZK1",
      "7    ",
      "0001011009: přihláška je uzamčena pro úpravy" },
    { "HalfField",
      0,
      { "801;7", "901;8" },
      "UZK1",
      "7    ",
      "901: nenalezen uchazeč s tímto ident. číslem a půloborem PUL",
      "data.txt" },
    { "WrittenOralTables",
      0,
      { "C;A;B;D;Z1;Z2;Z3;Z4", "T801;;;;1;2;3;4.5", "T803;;;;1;2;3;4" },
      "UZK1, UZK2, UZK3, UZK4",
      "1|2|3|4.5 ||| ||| ||| |||",
      "\"T803\": přihláška je uzamčena pro úpravy" },
    { "WrittenOralTables", 1, { "C;B", "T802;7" }, "UZK4", " 7   ", "" },
    { "ThreeExamsInstallation",
      0,
      { "C;B1;B2;B3", "T801;1;2;3", "T803;4;5;6" },
      "UZK1, UZK2, UZK3",
      "1|2|3 || 4|5|6 || ||",
      "" },
    { "ReferenceTable",
      0,
      { "CISPRIH;PORADI;ROZHDAT;FLAG;ZKDAT1;ZKCAS1;ZKDAT2;ZKCAS2;ZKDAT3;ZKCAS3;ZKDAT4;ZKCAS4;BODY;TEST1;TEST2;TEST3;TEST4;TEST5;TEST6;TEST7;TEST8",
        "CJ/801;3;01.06.2027;PRML;02.05.2027;09:30;;;;;;;80;40;40", "CJ/802;4;01.06.2027;PRBP;02.05.2027", "CJ/803;1" },
      "UPORADI, UDROZH, UPDAT1, UZK, UZK1, UVPR, UVPRDOPLNOVACI",
      "3|2027-06-01 00:00:00|2027-05-02 09:30:00|80|40|30|A 4|2027-06-01 00:00:00||||71|X |||||90|X |||||90|X ||||||",
      "CJ/801: Eva Černá podle bodů a parametrů oboru je přijat(a) - na základě přijímací zkoušky, přepočet výsledek z tabulky změní CJ/803: přihláška je uzamčena pro úpravy" },
  };
  for (const Layout& layout : layouts) {
    CAPTURE(layout.Variant);
    // A new database for each layout, since an earlier one would leave its points in the same five
    // applications.
    ImportHouse house;
    house.ChooseVariant(layout.Variant);
    SettingsForTests().ImportKindsOfFaculty = CurrentFaculty + "=Písemná,Ústní Mgr.,Biologie,Zeměpis";
    const QString variant = layout.Variant;
    // The ending can change the meaning: HalfField looks for birth numbers in data.csv, but for
    // application numbers in data.txt.
    if (layout.File) house.Chosen = layout.File;
    house.Write(layout.Lines);
    const std::string said = house.Run(house.Main->MCistBody, "FUBImpo", [&](TForm& form) {
      // With this box off the run goes on after a line that was refused: in the first layout 802
      // stands last and still gets its 7.
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      if (variant == "HalfField") Named<TEdit>(form, "EPulobor").SetText("PUL");
      Named<TCheckBox>(form, "chbTalent").SetChecked(house.Chosen.startsWith("talent"));
      // The variants that begin with FieldTestList choose the exam in a list of their own, LBZk.
      if (variant.startsWith("FieldTestList")) Named<TList>(form, "LBZk").SetItemIndex(layout.Exam);
      // The list depends on the variant and may be shorter than the place wanted, so it is set
      // only where that place exists.
      if (Named<TList>(form, "rgZk").Count() > layout.Exam) Named<TList>(form, "rgZk").SetItemIndex(layout.Exam);
    });
    CHECK(said == "");
    CHECK(house.Applications(layout.Columns) == layout.Stored);
    CHECK(house.Protocol() == layout.Protocol);
  }
}

TEST_CASE("the points that a file leaves empty stay as they are") {  // it may be that of the latecomers
  // An empty field and the word null both mean "no statement" and not "delete". From 60 and 33,
  // "801;" keeps both, "801;50" changes only the first, and "802;8;44" changes both.
  const std::tuple<const char*, QStringList, const char*> files[] = {
    { "ApplicationNumber", { "801;", "802;8" }, "60|33 8|33 | | |" },
    { "TestNumberNullable", { "T801;", "T802;null" }, "60|33 |33 | | |" },
    { "TestNumberResult4", { "801;50", "802;8;44" }, "50|33 8|44 | | |" },  // a file that only corrects points
    { "HalfField", { "poř.;rč;body", "1;0853031234;", "2;0801011232;8" }, "60|33 8|33 | | |" },
  };
  for (const auto& [variant, lines, stored] : files) {
    CAPTURE(variant);
    ImportHouse house;
    house.ChooseVariant(variant);
    // Both values must be there beforehand; on empty columns a wrongly written null would not be
    // seen.
    house.House.Run("update PRIHLASKA set UZK1 = 60, UREZC4 = 33 where UIDENT in (801, 802)");
    house.Write(lines);
    house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TEdit>(form, "EPulobor").SetText("PUL");
    });
    CHECK(house.Applications("UZK1, UREZC4") == stored);
  }
}

TEST_CASE(
    "a number is found without the zeros before it, which a spreadsheet drops, and a birth number with its slash") {
  ImportHouse house;
  // 801 has 002700801 and 802 only 2700, with which the number in the file begins. 2700801 must
  // find the first and not be content with the second.
  house.House.Run(
      "update PRIHLASKA set USTCISLO = '002700' || UIDENT; update PRIHLASKA set USTCISLO = '2700' where UIDENT = 802");
  SettingsForTests().FacultyImportByApplicationNumber = CurrentFaculty;
  // Serves two windows that do not have the same boxes, so it sets only those that it finds.
  const auto import = [&](TMenuItem& command, const QString& window, const QString& line) {
    house.Write({ line });
    house.Run(command, window, [](TForm& form) {
      if (form.FindComponent("EPulobor")) Named<TEdit>(form, "EPulobor").SetText("PUL");
      if (form.FindComponent("chbMistnost")) Named<TCheckBox>(form, "chbMistnost").SetChecked(false);
    });
  };
  // The four lines go through three commands: points and a term by the application number, then
  // two scores by birth number, one without its leading zero and one with a slash. They must reach
  // 801 and the persons 811 and 812.
  house.ChooseVariant("TestNumberNullable");
  import(house.Main->MCistBody, "FUBImpo", "2700801;7");
  import(house.Main->MImportDat, "FUBImpo2", "2700801;8.6.2027 9:00");
  import(house.Main->MSCIO, "FUBImpo", "853031234;80");
  import(house.Main->MSCIO, "FUBImpo", "080101/1232;70");
  CHECK(house.Applications("UZK1, to_char(UPDAT1, 'DD')") == "7|08 | | | |");
  CHECK(house.House.Rows("select SCOIDENT from SCIOTEST order by SCOIDENT") == QStringList{ "811", "812" });
}

TEST_CASE("an exam that was chosen by its name in one field is another one elsewhere") {
  for (const QString variant : { "ApplicationNumber", "FieldTestList" }) {
    // With "Ne" only 801 gets points; with "Ano" 802 gets its 8 into the same column, though there
    // it is another exam.
    for (const auto& [answer, points] : { std::pair("Ne", "7    "), { "Ano", "7 8   " } }) {
      CAPTURE(variant);
      ImportHouse house;
      // Field 1 has the exams in the order BI, MAT and field 2 in the order MAT, BI, and 802 moves
      // to field 2. Exam 1 is thus BI for 801 and MAT for 802.
      house.House.Run(R"(
        update PARAMS set PAUCHJAKZK = '2';
        update FDOPARAM set UCHAZKOUS = decode(FID, 1, 'BI*MAT*', 'MAT*BI*') where FID in (1, 2);
        update PRIHLASKA set UFID = 2, UOBOR = 'NINF' where UIDENT = 802)");
      {
        // LoadFacultyParams takes over the changed PARAMS. Whatever it does to the two directories
        // is undone at the end of the block, since the house needs DocumentsDir to stay with its
        // own folder.
        const QScopedValueRollback documents(DocumentsDir), work(WorkDir);
        LoadFacultyParams();
      }
      house.ChooseVariant(variant);
      // The one located last is current when the window opens, so the exam is chosen by the name
      // that it has for 801.
      for (const int shown : { 802, 801 }) LocateApplication(shown);
      ShownMessages said({ answer });
      house.Write({ "801;7", "802;8" });
      house.Run(house.Main->MCistBody, "FUBImpo", [](TForm&) {});
      CHECK(said.Take().starts_with("Adam Petr, obor NINF: zkouška 1 je MAT, ne BI."));
      CHECK(house.Applications("UZK1") == points);
    }
  }
}

TEST_CASE("points of an examination that is still ahead may be last year's, and are taken only after a question") {
  for (const char* answer : { "Ne", "Ano" }) {
    CAPTURE(answer);
    ImportHouse house;
    ShownMessages said({ answer });
    house.ChooseVariant("TestNumberNullable");
    // On 5 June the exam of 801 was yesterday and that of 802 is in three days, so the question is
    // about 802 alone. "Ne" drops its points and not those of 801.
    house.House.SetNow("2027-06-05 10:00:00");
    house.House.Run(R"(
      update FDOPARAM set TERM1 = 1 where FID = 1;
      update PRIHLASKA set UPDAT1 = decode(UIDENT, 801, date '2027-06-04', date '2027-06-08'))");
    house.Write({ "T801;7", "T802;8" });
    house.Run(house.Main->MCistBody, "FUBImpo",
              [](TForm& form) { Named<TCheckBox>(form, "chbPrerus").SetChecked(false); });
    CHECK(said.Take().starts_with("Adam Petr má zkoušku až 08.06.2027"));
    CHECK(house.Applications("UZK1") == (answer == QString("Ano") ? "7 8   " : "7    "));
  }
}

TEST_CASE("points of a late round are taken until the applicant's own faculty turns to the next admission") {
  ImportHouse house;
  house.ChooseVariant("ApplicationNumber");
  // 801 and 804 are both put into the round of 2026, but only the faculty of 804, 90020, still has
  // 2026 as its year in PARAMS. So the same kind of late points is taken for 804 and refused for
  // 801.
  house.House.Run(R"(
    update PRIHLASKA set USKR = '2026', USPIS = 'O' where UIDENT in (801, 804);
    delete from PARAMS where PATAG = '90020'; insert into PARAMS (PATAG, PAUCHSKR) values ('90020', '2026'))");
  {
    const QScopedValueRollback documents(DocumentsDir), work(WorkDir);
    LoadFacultyParams();
  }
  const QScopedValueRollback faculties(IsMultiFaculty, false);
  // Without a filter of the role, so that 804 of the other faculty is within reach at all.
  const QScopedValueRollback role(CurrentRights.UFiltr[tbNUCHA], QString());
  house.Write({ "801;8", "804;9" });
  house.Run(house.Main->MCistBody, "FUBImpo",
            [](TForm& form) { Named<TCheckBox>(form, "chbPrerus").SetChecked(false); });
  // Three blanks before the 9: it belongs to the fourth application, 804.
  CHECK(house.Applications("UZK1") == "   9 ");
  CHECK(house.Protocol() == "801: Černá Eva, přihláška je z dřívějšího přijímacího řízení");
}

TEST_CASE("points by birth number go to nobody who is in two rounds of the year at once") {
  ImportHouse house;
  house.ChooseVariant("HalfField");
  // 805 belongs to the same person as 801. In round 2 of 2027 it makes the birth number 0853031234
  // point to two running rounds.
  house.House.Run("update PRIHLASKA set USKR = '2027', UBEH = '2' where UIDENT = 805");
  house.Write({ "poř.;rč;body", "1;0853031234;7", "2;0801011232;8" });
  const auto import = [&] {
    house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TEdit>(form, "EPulobor").SetText("PUL");
    });
    return house.Applications("UZK1");
  };
  for (const char* year : { "2026", "2027" }) {  // the summer semester of the former one is still ahead
    // In January 2027 the round of 2026 still counts as running, so the points stay unassigned for
    // both years. The other person, with one application, gets 8 each time.
    house.House.SetNow("2027-01-20 10:00:00");
    house.House.Run(QString("update PRIHLASKA set USKR = '%1' where UIDENT = 805").arg(year));
    CHECK(import() == " 8   ");
    CHECK(house.Protocol() == "0853031234: uchazeč má přihlášky ve dvou bězích, body nelze přiřadit");
  }
  // Three ways in which the first round can be over for 801: a decision, a stopped procedure or a
  // closed application. With any one of them the points go to 805.
  for (const char* over : { "UDROZH = date '2027-06-20'", "UZASTAVENEPRIJRIZ = 'A'", "USPIS = 'U'" }) {
    CAPTURE(over);  // the first round, for him
    // Clears what the former pass has set, so that each pass tests its own condition alone.
    house.House.Run("update PRIHLASKA set UZK1 = null, UDROZH = null, UZASTAVENEPRIJRIZ = 'N', USPIS = null");
    house.House.Run(QString("update PRIHLASKA set %1 where UIDENT = 801").arg(over));
    CHECK(import() == " 8   7");
  }
  {  // it may also be a correction for the round that is over
    // 801 is still closed from the last pass and 805 has 7. The file now says 6, which might be
    // meant for the former round; after "Ne" the 7 stays and the protocol says why.
    ShownMessages said({ "Ne" });
    house.Write({ "poř.;rč;body", "1;0853031234;6" });
    CHECK(import() == " 8   7");
    CHECK(said.Take().find("Černá Eva má i přihlášku z běhu, který už pro něj skončil") != std::string::npos);
    CHECK(house.Protocol() == "0853031234: Černá Eva, běh už pro něj skončil, body se nenačetly");
  }
  // Where results are also taken for closed applications, the first round may still be the one that is meant.
  house.ChooseVariant("ThreeExamsInstallation");
  // T801 is the number of 801 and of 805. With this variant a closed application does not drop out
  // of the choice, so the number stays ambiguous and nothing is written.
  house.Write({ "C;B1;B2;B3", "T801;1;2;3" });
  CHECK(import() == " 8   7");
}

TEST_CASE("a table of results changes nobody who has withdrawn, cannot be admitted, is decided or appeals") {
  ImportHouse house;
  // Each of the first four has another reason to be left alone: 801 is stopped, 802 cannot be
  // admitted, 803 appeals and 804 has its decision sent. 805 has none and shows that the table
  // does work.
  house.House.Run(R"(
    update PRIHLASKA set USPIS = 'O', UVPR = '30' where UIDENT <= 804;
    update PRIHLASKA set UFAK = '90010', UFID = 1, UDRUH = 'B', UFST = 'D', UOBOR = 'BINF', USKR = '2027' where UIDENT <= 805;
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 801;
    update PRIHLASKA set UNELZEPR = 'A', UVPR = '21' where UIDENT = 802;
    update PRIHLASKA set UPREZKUM = 'A' where UIDENT = 803;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (804, 'ROZH', 'N', sysdate);
    update PRIHLASKA set UCJ = 'CJ/805' where UIDENT = 805)");
  house.ChooseVariant("ReferenceTable");
  QStringList lines{
    "CISPRIH;PORADI;ROZHDAT;FLAG;ZKDAT1;ZKCAS1;ZKDAT2;ZKCAS2;ZKDAT3;ZKCAS3;ZKDAT4;ZKCAS4;BODY;TEST1;TEST2;TEST3;TEST4;TEST5;TEST6;TEST7;TEST8"
  };
  // All five lines say the same, so whatever differs afterwards comes from the state of the
  // application.
  for (int application = 801; application <= 805; ++application) lines << QString("CJ/%1;3;;PRBP").arg(application);
  const auto import = [&](const QStringList& table) {
    house.Write(table);
    house.Run(house.Main->MCistBody, "FUBImpo",
              [](TForm& form) { Named<TCheckBox>(form, "chbPrerus").SetChecked(false); });
    return house.Applications("UVPR");
  };
  // PRBP becomes 71 for 805 only. The 21 of 802 shows that a refusal set before is not replaced by
  // an admission.
  CHECK(import(lines) == "30 21 30 30 71");
  // Kept here because the imports below write the protocol anew.
  const std::string protocol = house.Protocol();
  for (const char* line : { "CJ/801: přijímací řízení je zastavené", "CJ/802: uchazeče nelze přijmout",
                            "CJ/803: výsledek se nezměnil", "CJ/804: výsledek se nezměnil" })
    CHECK_MESSAGE(protocol.find(line) != std::string::npos, protocol);
  // A later table may put right what the first one has said, and not what the dean has granted.
  const QStringList refused{ lines[0], "CJ/805;3;;NEP" };
  // The 71 came from a table, so NEP may turn it into 30. The 40 that is set next did not, and the
  // same line leaves it.
  CHECK(import(refused) == "30 21 30 30 30");
  house.House.Run("update PRIHLASKA set UVPR = '40' where UIDENT = 805");
  CHECK(import(refused) == "30 21 30 30 40");
}

TEST_CASE("a table of results: what it leaves empty stays, and points that were put right are named or stop it") {
  ImportHouse house;
  // Both applications begin with full data, so that each column that a line does not fill can be
  // seen to stay.
  house.House.Run(R"(
    update PRIHLASKA set USPIS = 'O', UVPR = '10', UZK = 80, UZK1 = 50, UZK2 = 30, UPDAT1 = date '2027-05-02', UPORADI = 1
     where UIDENT in (801, 802);
    update FDOPARAM set MINPRIJAT = 75 where FID = 1)");
  house.ChooseVariant("ReferenceTable");
  // With stops, chbVyplneno is on, and a line whose points differ from the stored ones is not
  // written.
  const auto import = [&](const QStringList& lines, bool stops) {
    house.Write(
        QStringList{
            "CISPRIH;PORADI;ROZHDAT;FLAG;ZKDAT1;ZKCAS1;ZKDAT2;ZKCAS2;ZKDAT3;ZKCAS3;ZKDAT4;ZKCAS4;BODY;TEST1;TEST2;TEST3;TEST4;TEST5;TEST6;TEST7;TEST8" } +
        lines);
    house.Run(house.Main->MCistBody, "FUBImpo", [&](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TCheckBox>(form, "chbVyplneno").SetChecked(stops);
    });
    return house.House
        .Rows("select UPORADI, to_char(UPDAT1, 'DD.MM.'), UZK, UZK1, UZK2 from PRIHLASKA where UIDENT < 803 order by 1")
        .join(' ')
        .toStdString();
  };
  // The first line has only an order and the second also a flag. UPORADI changes to 2 and 3, while
  // date and points stay, and nothing is reported.
  CHECK(import({ "CJ/801;2", "CJ/802;3;;PR" }, false) == "2|02.05.|80|50|30 3|02.05.|80|50|30");
  CHECK(house.Protocol() == "");
  // Eight empty fields for dates and times stand between NEP and the total 70, followed by 40 and
  // 30 for the first two exams. Against 50 and 30 only the first exam differs, so the protocol
  // below names Zk1 and the former result, but not Zk2.
  const QString former = "CJ/801;2;;NEP;;;;;;;;;70;40;30";
  CHECK(import({ former }, true) == "2|02.05.|80|50|30 3|02.05.|80|50|30");
  CHECK(import({ former }, false) == "2|02.05.|70|40|30 3|02.05.|80|50|30");
  CHECK(house.Protocol() == "CJ/801: uchazeč s tímto číslem jednacím (Eva Černá) má jiné údaje: Zk1 50, výsledek 10");
  // With a limit of 60, the 405 is named in the protocol, as a number that has lost its comma
  // would be.
  house.House.Run("update FDOPARAM set MAXB1 = 60 where FID = 1");
  import({ "CJ/801;2;;;;;;;;;;;70;405" }, false);
  CHECK(house.Protocol().ends_with("Eva Černá, zadáno bodů: 405, nejvýš jich lze získat 60. Zkontrolujte je"));
}

TEST_CASE("a faulty file: the record stands in the protocol with its reason, and no closed application changes") {
  // The bytes are given as they are, since Write would always make a well-formed file. The UTF-16
  // text needs its length of 10, because QByteArray would otherwise stop at the first zero byte.
  // The mark of UTF-8 is a literal of its own, or its last escape would take in the digits 801.
  const struct {
    const char* Fault;
    const char* Variant;
    QByteArray Bytes;
    const char *Protocol, *Stored;
  } cases[] = {
    { "empty", "ApplicationNumber", "", "je prázdný.", "    " },
    { "cut", "ApplicationNumber", "801;5\r\n80", "???? : 80 Chybný záznam v souboru:", "5    " },
    { "UTF-8", "ApplicationNumber",
      "\xEF\xBB\xBF"
      "801;5\n",
      "", "5    " },
    { "UTF-16", "ApplicationNumber",
      QByteArray("8\0"
                 "0\0"
                 "1\0;\0"
                 "5\0",
                 10),
      "nelze otevřít: Soubor není textový, nebo není v kódování UTF-8 či Windows-1250.", "    " },
    { "a head", "ApplicationNumber", "UIDENT;body\n801;5", "", "5    " },
    { "somebody twice", "ApplicationNumber", "801;5\n801;6", "801: uchazeč s tímto číslem (Černá Eva ) má jiné body",
      "6    " },
    { "the same by his birth number", "HalfField", "p;rc;b\n1;0853031234;5\n2;0853031234;6",
      "0853031234: uchazeč s tímto číslem (Černá Eva ) má jiné body", "6    " },
    { "a number of two people", "TestNumberNullable", "T801;5\nSAME;6",
      "SAME: odpovídá více uchazečům, body nelze přiřadit", "5    " },
    { "text for a number", "ApplicationNumber", "801;5\n802;devět\n801;7", "ORA-01722: invalid number", "5    " },
    { "no dBASE table", "ThreeExamsInstallation", "T801;5", "není tabulka DBF, nebo je poškozený.", "    " },
    { "a damaged head", "ThreeExamsInstallation",
      QByteArray("\x03\x7E\x01\x01\xFF\xFF\xFF\x7F\x41\x00\x00\x00", 12) + QByteArray(60, '\1'),
      "není tabulka DBF, nebo je poškozený.", "    " },
  };
  for (const auto& each : cases) {
    CAPTURE(each.Fault);
    ImportHouse house;
    // 802 and 803 share a number that only one of the files uses, that for two people. Points for
    // it must go to neither.
    house.House.Run("update PRIHLASKA set USTCISLO = 'SAME' where UIDENT in (802, 803)");
    house.ChooseVariant(each.Variant);
    SaveFile(house.Folder.filePath(house.Chosen), each.Bytes);
    // The whole rows of 803, 804 and 805, to be compared after the run. That also finds a change
    // in a column that no other check reads.
    const QString before =
        house.House.Rows("select * from PRIHLASKA where UIDENT not in (801, 802) order by UIDENT").join('\n');
    house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TEdit>(form, "EPulobor").SetText("PUL");
    });
    // Compares the end, as the name of the file or the faulty record can stand before the reason.
    CHECK(house.Protocol().ends_with(each.Protocol));
    // What came before the fault stays: 801 has 5 after "801;5" and the cut record. Of two lines
    // for one person the later wins with 6. After the error of the database for "devět" the run
    // ends, so the 7 that follows is not stored.
    CHECK(house.Applications("UZK1") == each.Stored);
    CHECK(house.House.Rows("select * from PRIHLASKA where UIDENT not in (801, 802) order by UIDENT").join('\n') ==
          before);
  }
}

TEST_CASE("an import that is stopped or fails keeps whole records, and can begin anew") {
  ImportHouse house;
  house.ChooseVariant("TestNames");
  // One record now writes two rows, since both applications belong to one person in one year. Only
  // so can it be seen whether a record is kept whole.
  house.House.Run("update PRIHLASKA set UOIDENT = 811, USKR = '2027' where UIDENT in (801, 802)");  // one person's
  house.Write({ "801;5", "801;6", "801;7" });
  // Declared outside the handler because it is queued again and again and refers to itself; it
  // must still exist when its turn comes.
  std::function<void()> interrupt;  // after the first record
  // The window is shown and has the focus before the run begins, so that the Enter that is queued
  // here reaches bPracuj while the import is working. It must not start a second run.
  house.Run(house.Main->MCistBody, "FUBImpo", [&](TForm& form) {
    form.Show();
    ProcessMessages();
    Named(form, "bPracuj").SetFocus();
    Later([] { Press("Enter"); });  // an impatient one, during the run
    // Waits until LTextU shows something, which is the sign that a record has been handled, and
    // then presses BPrerus. A click at once could come before the first record.
    interrupt = [&] { Named(form, "LTextU").Text().isEmpty() ? Later(interrupt) : Click(form, "BPrerus"); };
    Later(interrupt);
  });
  // The first record, 5, stands in both applications, and neither 6 nor 7 was written.
  CHECK(house.Applications("UZK1") == "5 5   ");
  // Each pass fails one statement later than the last, until the import ends without reaching it.
  // A failure must leave both rows empty and the count at 0; a full run gives 8 to both.
  for (int n = 1; n < 20; ++n) {
    house.House.Run("update PRIHLASKA set UZK1 = null");
    bool reached = false;
    house.Write({ "801;8" });
    const InWindow dialog("FUBImpo", [&](TForm& form) {
      // Lives only in the handler, around the click, so that it counts the statements of the
      // import and not those of the checks after it.
      const FailingStatement failing(house.House, n);
      Click(form, "bPracuj");
      reached = failing.Reached();
      CHECK(Named(form, "LPocet").Text() == (reached ? "Počet nahraných záznamů: 0" : "Počet nahraných záznamů: 1"));
    });
    house.Main->MCistBody.Click();
    CHECK(house.Applications("UZK1") == (reached ? "    " : "8 8   "));
    if (!reached) break;
    CHECK(house.Protocol().starts_with("???? : 801;8"));
  }
}

TEST_CASE("a part of the examination goes to the exam that each field has it in, a common one to all applications") {
  ImportHouse house;
  // MAT is the second part of field 1 and the first of field 991, where the result is a
  // percentile. 806 and 807 are the same person's applications for 991 and differ in their round.
  house.House.Run(R"(
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UPLATI, UZKCAST1, PERCENTIL) values (991, '90010', 'B', 'E', 'BINF', 'T', 'MAT', 'A');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, USPIS, UBEH)
      select 805 + BEH, 811, '90010', 991, USKR, 'O', BEH from PRIHLASKA, (select 1 BEH from DUAL union all select 2 from DUAL)
       where UIDENT = 801;
    insert into OBOR (KOD, MATKA) values ('BINFX', 'BINF');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UOBOR, USKR, USPIS) select 808, UOIDENT, UFAK, UFID, 'BINFX', USKR, 'O' from PRIHLASKA where UIDENT = 806;
    delete from UZKCASTI; insert into UZKCASTI (KOD, NAZEV, ZKRATKA, SPOLECNA) values ('MAT', 'Matematika', 'M', 'A'))");
  // An application that is already admitted gets no points, which the protocol says for T802.
  house.House.Run("update PRIHLASKA set UVPR = '71' where UIDENT = 802");
  // The limit only leads to a warning: 12.5 is above 10 and is stored all the same.
  house.House.Run("update FDOPARAM set MAXB2 = 10 where FID = 1");
  // With coded parts the user names a part and not a column; the parameters of each field say
  // which column that is.
  ExamPartsAreCoded = true;
  QuickSelectionWhere = "UIDENT = 801";
  house.Write({ "T801;12,5", "T802;8", "T803;1" });
  const auto import = [&] {
    house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TEdit>(form, "eCastZk").SetText("MAT");
    });
  };
  import();
  CHECK(QuickSelectionWhere == "UIDENT = 801");  // the next command still works on whom the user has selected
  // 801 gets 12.5 as its second exam. In 806 the same points go to UBODY1 and not to UZK1, which
  // is kept for the percentile. 807, in the other round, gets nothing.
  CHECK(house.Applications("UIDENT, UZK1, UZK2, UBODY1") ==
        "801||12.5| 802||| 803||| 804||| 805||| 806|||12.5 807||| 808|||");
  CHECK(house.Protocol() ==
        "T801: Černá Eva, zadáno bodů: 12.5, nejvýš jich lze získat 10. Zkontrolujte je "
        "T802: uchazeč s tímto číslem přihlášky je už přijat T803: přihláška je uzamčena pro úpravy (Zelený Jan )");

  // New points do not touch the stored percentile of 85. As it no longer follows from them, the
  // protocol asks to have it computed again.
  house.House.Run("update PRIHLASKA set UZK1 = 85 where UIDENT = 806");  // the percentile, computed outside
  house.Write({ "T801;9" });
  import();
  CHECK(house.Protocol().ends_with("má jiné body, percentil zůstává 85, nechte ho znovu vypočítat"));
}

TEST_CASE("a part that is sat for each field by itself counts for several under one number only after a question") {
  ImportHouse house;
  // 806 is a second application of the person under the number T801, for the same field. SPOLECNA
  // is N, so the part is not a common one and one result does not simply count for both.
  house.House.Run(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, USPIS, USTCISLO) select 806, UOIDENT, UFAK, UFID, USKR, USPIS, USTCISLO from PRIHLASKA where UIDENT = 801;
    delete from UZKCASTI; insert into UZKCASTI (KOD, NAZEV, ZKRATKA, SPOLECNA) values ('MAT', 'Pohovor', 'P', 'N'))");
  ExamPartsAreCoded = true;
  house.Write({ "T801;12", "T802;8" });
  const auto import = [&](const QString& answer) {
    ShownMessages said({ answer });
    house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TEdit>(form, "eCastZk").SetText("MAT");
    });
    return house.Applications("UZK2");
  };
  // "Ne" gives neither 801 nor 806 any points and names the person, while the next line is still
  // taken. After "Ano" both have 12.
  CHECK(import("Ne") == " 8    ");
  CHECK(house.Protocol().find("Černá Eva má s tímto číslem víc přihlášek") != std::string::npos);
  CHECK(import("Ano") == "12 8    12");
}

TEST_CASE("a common part that was sat again after a decision counts for the application that the file names") {
  ImportHouse house;
  // 801 was refused and the decision has been sent; ten days after the date of that decision the
  // person sits the same part for 806. 807 is another faculty's with the same number T806, which
  // must not make the number ambiguous.
  house.House.Run(R"(
    update FDOPARAM set TERM2 = 1 where FID = 1;
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UPLATI, UZKCAST1, TERM1) values (991, '90010', 'B', 'E', 'BINF', 'T', 'MAT', 1);
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, USPIS, USTCISLO, UPDAT1)
    values (806, 811, '90010', 991, '2027', 'O', 'T806', date '2026-12-10');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, USPIS, USTCISLO) values (807, 812, '90020', 4, '2027', 'O', 'T806');
    update PRIHLASKA set UZK2 = 14, UDROZH = date '2026-12-01', UPDAT1 = date '2026-11-20' where UIDENT = 801;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (951, 801, 'ROZH', 'N', date '2026-12-02');
    delete from UZKCASTI; insert into UZKCASTI (KOD, NAZEV, ZKRATKA, SPOLECNA) values ('MAT', 'Matematika', 'M', 'A'))");
  ExamPartsAreCoded = true;
  const auto read = [&](const QString& line) {
    house.Write({ line });
    house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TEdit>(form, "eCastZk").SetText("MAT");
    });
    return house.House.Rows("select UZK1, UZK2 from PRIHLASKA where UIDENT in (801, 806) order by UIDENT").join(' ');
  };
  // The 35 goes to 806 only, as the 14 is what the refusal of 801 rests on. In the next line the
  // file names 801, and then 806 keeps its 35.
  CHECK(read("T806;35") == "|14 35|");
  CHECK(read("T801;16") == "|16 35|");
  {
    const QScopedValueRollback settings(SettingsForTests());
    // Here a decision without a date of sending counts as well, so 801 keeps its 16. The date is
    // put back for the steps that follow.
    SettingsForTests().UniversityInstallation = "1";  // elsewhere it has left on paper
    house.House.Run("update DORUCOVANI set DATUMODESLANI = null where ID = 951");
    CHECK(read("T806;36") == "|16 36|");
    house.House.Run("update DORUCOVANI set DATUMODESLANI = date '2026-12-02' where ID = 951");
  }
  // Admitted early without it, he sits it for the other field alone, perhaps under the first number.
  house.House.Run(
      "update PRIHLASKA set UVPR = '40', UZK2 = null where UIDENT = 801; update PRIHLASKA set UZK1 = null where UIDENT = 806");
  // 801 is admitted with 40 and has no points in this part. Even under its own number the 27 goes
  // to 806, not to 801.
  CHECK(read("T801;27") == "| 27|");
  // Now both applications have the same day of examination and 801 is refused without a decision
  // after it, so one result counts for both.
  house.House.Run("update PRIHLASKA set UVPR = '21', UPDAT1 = date '2026-12-10' where UIDENT = 801");  // refused early
  CHECK(read("T801;28") == "|28 28|");
  // Nor does what he sits for the other field replace his certificate.
  house.House.Run("update PRIHLASKA set UZK2 = 40, UZK2UZN = 'A' where UIDENT = 801");
  CHECK(read("T801;29") == "|40 29|");
  // Without points there is nothing for the mark to protect: 31 fills both, and the correction to
  // 32 replaces both.
  house.House.Run("update PRIHLASKA set UZK2 = null where UIDENT = 801");
  CHECK(read("T801;31") == "|31 31|");
  CHECK(read("T801;32") == "|32 32|");  // corrected
  // The mark alone does not hold points either: both applications have the same 32, and 30
  // replaces it in both.
  house.House.Run("update PRIHLASKA set UZK1UZN = 'A' where UIDENT = 806");
  CHECK(read("T806;30") == "|30 30|");
}

TEST_CASE(
    "an examination that was sat again after a decision counts for the named application, whatever the file's layout") {
  // One variant that takes a line for the person and one that chooses among named exams; the rule
  // about decisions must hold in both.
  for (const char* variant : { "PersonWide", "TestNames" }) {
    CAPTURE(variant);
    ImportHouse house;
    house.ChooseVariant(variant);
    // 801 has been decided with 14 points, and 806 and 807 for the same field were examined later
    // on one day. New points belong to these two and not to 801.
    house.House.Run(R"(
      update FDOPARAM set TERM2 = 1 where FID = 1;
      insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, USPIS, UPDAT1)
        select 806, 811, '90010', 1, '2027', 'O', date '2026-12-10' from DUAL union all select 807, 811, '90010', 1, '2027', 'O', date '2026-12-10' from DUAL;
      update PRIHLASKA set UDRUH = 'M';
      update PRIHLASKA set UZK2 = 14, UDROZH = date '2026-12-01', UPDAT1 = date '2026-11-20' where UIDENT = 801;
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (951, 801, 'ROZH', 'N', date '2026-12-02'))");
    const auto read = [&](const QString& line) {
      house.Write({ line });
      house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
        Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
        // The second item stands for UZK2, the column that is read back.
        Named<TList>(form, "rgZk").SetItemIndex(1);
      });
      return house.House.Rows("select UZK2 from PRIHLASKA where UIDENT in (801, 806, 807) order by UIDENT").join(' ');
    };
    CHECK(read("806;35") == "14 35 35");
    // From here on 807 has 50 by a certificate. New points go to 806 alone, even when the file
    // names 807, as in the line with 37.
    house.House.Run("update PRIHLASKA set UZK2 = 50, UZK2UZN = 'A' where UIDENT = 807");  // by a certificate
    CHECK(read("806;36") == "14 36 50");
    CHECK(read("807;37") == "14 37 50");
    // The mark stays but the points are gone, so 39 fills 807 and the following 40 replaces it.
    house.House.Run("update PRIHLASKA set UZK2 = null where UIDENT = 807");
    CHECK(read("806;39") == "14 39 39");
    CHECK(read("806;40") == "14 40 40");
    // 806 is now marked, too, but has the same 40 as 807, so the 38 replaces both.
    house.House.Run("update PRIHLASKA set UZK2UZN = 'A' where UIDENT = 806");
    CHECK(read("806;38") == "14 38 38");
  }
}

TEST_CASE("points of an examination that fields share go to all applications of the person, as when one is saved") {
  ImportHouse house;
  house.ChooseVariant("ApplicationNumber");
  house.House.Run(R"(
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UPLATI, SPOLZPR) values (991, '90010', 'B', 'E', 'BINF', 'T', 'S');
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UPLATI) values (992, '90010', 'B', 'K', 'BINF', 'T');
    update FDOPARAM set SPOLZPR = 'S' where FID = 1;
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, USPIS)
      select 806, 811, '90010', 991, '2027', 'O' from DUAL union all select 807, 811, '90010', 992, '2027', 'O' from DUAL
      union all select 808, 811, '90010', 991, '2027', 'U' from DUAL)");
  // 806 is for a field that shares its exams with field 1, 807 for one that does not, and 808
  // shares them but is closed. So 8 goes to 801 and 806, and the protocol names 808.
  house.Write({ "801;8" });
  const auto import = [&] {
    house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
      // The list of exams is used on this page, so the page is made active first.
      Named<TPageControl>(form, "pcPanel").SetActivePage(Named<TTabSheet>(form, "tsOstatni"));
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TList>(form, "rgZk").SetItemIndex(0);
    });
  };
  import();
  CHECK(house.Applications("UZK1") == "8     8  ");
  CHECK(house.Protocol().starts_with("ID přihlášky 808: přihláška je uzamčena"));
  // 806 is marked as if by a certificate, but its 8 is the one taken over from 801, so the 7
  // replaces it.
  house.House.Run("update PRIHLASKA set UZK1UZN = 'A' where UIDENT = 806");  // without points of its own
  house.Write({ "801;7" });
  import();
  CHECK(house.Applications("UZK1") == "7     7  ");

  // Parts with codes: the common one, wherever the other field has it. What the file leaves empty takes nothing away.
  house.House.Run(R"(
    insert into UZKCASTI (KOD, NAZEV, SPOLECNA) values ('SPOL', 'Společná', 'A');
    update FDOPARAM set UZKCAST1 = 'SPOL' where FID = 1; update FDOPARAM set UZKCAST2 = 'SPOL' where FID = 991;
    update PRIHLASKA set UZK1 = null)");
  // From here the exam is found by the code of its part, which is first in field 1 and second in
  // field 991.
  const QScopedValueRollback coded(ExamPartsAreCoded, true);
  // The 9 for 801 also goes to the second exam of 806. The empty line for 806 that follows must
  // not delete it.
  house.Write({ "801;9", "806;" });
  import();
  CHECK(house.Applications("UZK1 || '/' || UZK2") == "9/ / / / / /9 / /");
}

TEST_CASE("national tests: one score of the person in the year, whatever his applications") {
  ImportHouse house;
  house.House.Run("update PRIHLASKA set USKR = '2026', UBEH = '2' where UIDENT = 803");  // still goes on
  // He has been refused before, another one has applied for the next year, too.
  house.House.Run(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USKR, UBEH, USPIS, UDROZH)
      select 800, 813, '90010', 1, 'B', 'D', 'BINF', '2026', '1', 'O', date '2026-06-20' from DUAL
      union all select 806, 812, '90010', 1, 'B', 'D', 'BINF', '2026', '2', 'O', null from DUAL)");
  // Three known people and a birth number that nobody has, which the protocol must name.
  house.Write({ "0853031234;80,5", "0801011232;70", "0001011009;55", "9999999999;1" });
  // Takes the last item of the list, whatever their number is.
  const auto import = [&] {
    return house.Run(house.Main->MSCIO, "FUBImpo", [](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      TList& tests = Named<TList>(form, "rgZk");
      tests.SetItemIndex(int(tests.Items().size()) - 1);
    });
  };
  import();
  import();
  // The second import adds no rows. 812 has applications in two running rounds and gets a score
  // for 2026 and one for 2027; 813 has two of the same year and gets one row; 811 gets none for
  // last year's application.
  CHECK(house.House.Rows("select SCOIDENT, SCSKR, SCOSP, SCKDO from SCIOTEST order by SCOIDENT, SCSKR").join(' ') ==
        "811|2027|80.5|REFERENT 812|2026|70|REFERENT 812|2027|70|REFERENT 813|2026|55|REFERENT");
  CHECK(house.Protocol() == "9999999999: nenalezena osoba s tímto rodným číslem");

  // The next term: one did worse, one did not come.
  house.Write({ "0853031234;60,5", "0801011232;" });
  // A lower score replaces a better one only after "Ano": 80.5 stays or becomes 60.5. The empty
  // field of the second person leaves both his rows at 70 without a question.
  for (const auto& [answer, score] : { std::pair("Ne", "80.5"), { "Ano", "60.5" } }) {
    ShownMessages said({ answer });
    import();
    CHECK(said.Take().find(" má lepší výsledek (80.5), než je v souboru (60.5).") != std::string::npos);
    CHECK(house.House.Rows("select SCOSP from SCIOTEST order by SCOIDENT") == QStringList{ score, "70", "70", "55" });
    // The protocol names the loss only when the lower score was really taken.
    CHECK((house.Protocol().find("má teď méně") != std::string::npos) == (answer == QString("Ano")));
  }

  // A percentile cannot be above 100, so 805 is named as one whose comma was probably lost.
  house.Write({ "0853031234;805" });
  import();
  CHECK(house.Protocol().find("Černá Eva, percentil 805 je nad 100. Zkontrolujte ho") != std::string::npos);

  house.Write({ "0853031234;80,5", "0801011232;70" });
  // The command for ordinary points now offers these three kinds. The second, BIO, is stored with
  // the person in ONSZBIO and not in his applications.
  SettingsForTests().ImportKindsOfFaculty = CurrentFaculty + "=OSP,BIO,MAT";
  house.Run(house.Main->MCistBody, "FUBImpo", [](TForm& form) {
    Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
    Named<TList>(form, "rgZk").SetItemIndex(1);
  });
  CHECK(house.House.Rows("select OIDENT, ONSZOSP, ONSZBIO from OSOBA where OIDENT in (811, 812, 813) order by OIDENT")
            .join(' ') == "811||80.5 812||70 813||");
}

TEST_CASE("points of a protocol: from the file into the rows of the field, and from them into its applications") {
  ImportHouse house;
  // The protocols in NUCHZKOUS get three rows for each of three applications: ZKCAST 0 for the
  // examination as a whole, with 40 points, and 71 and 72 for its partial exams, still empty. All
  // applications begin with 99, so that a value not taken over can be told from one that was.
  house.House.Run(R"(
    delete from UZKCASTI; insert into UZKCASTI (KOD, NAZEV, ZKRATKA) values ('MAT', 'Matematika', 'M');
    delete from UZKCASTIDZK;
    insert into UZKCASTIDZK (ID, UZKKOD, NAZEV, PORADI) select 71, 'MAT', 'Algebra', 1 from DUAL union all select 72, 'MAT', 'Geometrie', 2 from DUAL;
    update PRIHLASKA set UZK2 = 99;
    insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, FAKULTA, ZAMEK, BODY)
      select UIDENT, USKR, '2', C, '90010', '0', case C when 0 then 40 end
        from PRIHLASKA, (select 0 C from DUAL union all select 71 from DUAL union all select 72 from DUAL)
       where UIDENT in (801, 802, 803))");
  ExamPartsAreCoded = true;
  // The first item of rgCast is Algebra, so this fills the rows with ZKCAST 71.
  const auto fill = [&] {
    return house.Run(house.Main->MCistBodyProt, "FUBImpo_Prot", [](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TList>(form, "rgZk").SetItemIndex(0);
      Named<TList>(form, "rgCast").SetItemIndex(0);
    });
  };
  // Points, an empty field, a closed application and an unknown number. Only the last two are
  // reported; the empty one changes nothing.
  house.Write({ "T801;12,5", "T802;", "T803;7", "T999;1" });
  fill();
  CHECK(
      house.Protocol() ==
      "T803: přihláška je uzamčena pro úpravy. Body nelze doplnit. T999: nenalezen uchazeč s tímto číslem přihlášky.");
  house.Write({ "T801;13,5" });  // corrected
  fill();
  CHECK(house.Protocol() == "T801: uchazeč s tímto číslem přihlášky má jiné body (12.5).");
  // ZAMEK goes from 0 to 1 in the row that has got points, and stays 0 in the two that have not.
  const auto points = [&] {
    return house.House.Rows("select UIDENT, ZKCAST, ZAMEK, BODY from NUCHZKOUS where ZKCAST = 71 order by UIDENT")
        .join(' ')
        .toStdString();
  };
  CHECK(points() == "801|71|1|13.5 802|71|0| 803|71|0|");

  // Who has all partial exams gets their sum.
  house.House.Run("update NUCHZKOUS set BODY = ZKCAST - 60 where UIDENT = 802 and ZKCAST > 0");
  // The second step: from the protocols into the applications. 801 lacks part 72, so its 40 from
  // the row of the whole is taken and not the 13.5 of one part.
  house.Run(house.Main->MImportBodyProt, "FUBImpo_Prot",
            [](TForm& form) { Named<TList>(form, "rgZk").SetItemIndex(0); });
  // Last year's application of the field, the closed one and who stands in no protocol keep their points.
  CHECK(house.Applications("UIDENT, UZK2, UVPRPREPOCITAT") == "801|40|A 802|23|A 803|99| 804|99| 805|99|");
  // What replaces or keeps other points must be named with both numbers, 40 and 99.
  const std::string protocol = house.Protocol();
  CHECK_MESSAGE(protocol.find("má v protokolu 40, v přihlášce bylo 99") != std::string::npos, protocol);
  CHECK_MESSAGE(protocol.find("nemá body v protokolu, v přihlášce zůstává 99") != std::string::npos, protocol);
  CHECK(protocol.ends_with("obor: BINF) " + std::string(91, '-') + " T801"));

  // A run for latecomers brings what the committee has changed, and asks about what the office has put right.
  house.House.Run(R"(
    update PRIHLASKA set UZK2 = 44 where UIDENT = 801; update NUCHZKOUS set BODY = ZKCAST - 59 where UIDENT = 802 and ZKCAST > 0)");
  // 801 was changed to 44 in the application, so it is the one that the question counts. 802 was
  // not touched there since, and its new sum of 12 and 13 is taken without asking: it has 25 after
  // either answer.
  for (const char* answer : { "Ne", "Ano" }) {
    ShownMessages said({ answer });
    house.Run(house.Main->MImportBodyProt, "FUBImpo_Prot",
              [](TForm& form) { Named<TList>(form, "rgZk").SetItemIndex(0); });
    CHECK(said.Take().starts_with(
        "Počet přihlášek, kde jsou body převzaté z protokolu od té doby opravené, v přihlášce nebo v protokolu jiného oboru: 1\n"));
    CHECK(house.Applications("UZK2") == std::string(answer == QString("Ne") ? "44" : "40") + " 25 99 99 99");
    CHECK(house.Protocol().find(answer == QString("Ne") ? "zůstává 44" : "bylo 44") != std::string::npos);
  }

  {  // Prepared again for them, a protocol has the points that the office has put right, not the sum.
    // The row of the whole now says 30 as the application does, while the partial exams still add
    // up to 25. After "Ne" the 30 stays.
    house.House.Run(R"(
      update PRIHLASKA set UZK2 = 30 where UIDENT = 802; update NUCHZKOUS set BODY = 30 where UIDENT = 802 and ZKCAST = 0)");
    ShownMessages said({ "Ne" });
    house.Run(house.Main->MImportBodyProt, "FUBImpo_Prot",
              [](TForm& form) { Named<TList>(form, "rgZk").SetItemIndex(0); });
    CHECK(said.Take().starts_with(
        "Počet přihlášek, kde jsou body převzaté z protokolu od té doby opravené, v přihlášce nebo v protokolu jiného oboru: 1\n"));
    CHECK(house.Applications("UZK2") == "40 30 99 99 99");
  }

  {  // more points than there are, for want of a comma or as a sum
    // 125 is reported while the protocol is being filled, for one partial exam. The 62 of 802,
    // twice 31, can only be seen in the second step, when the sum is made.
    house.House.Run("update FDOPARAM set MAXB2 = 40 where FID = 1");
    house.Write({ "T801;125" });
    fill();
    CHECK(house.Protocol().find("Černá Eva, zadáno bodů: 125, nejvýš jich lze získat 40. Zkontrolujte je") !=
          std::string::npos);
    house.House.Run(
        "update NUCHZKOUS set BODY = 12.5 where ZKCAST = 71 and UIDENT = 801;"
        "update NUCHZKOUS set BODY = 31 where ZKCAST > 0 and UIDENT = 802");
    house.Run(house.Main->MImportBodyProt, "FUBImpo_Prot",
              [](TForm& form) { Named<TList>(form, "rgZk").SetItemIndex(0); });
    CHECK(house.Protocol().find("Adam Petr, zadáno bodů: 62, nejvýš jich lze získat 40") != std::string::npos);
  }

  {  // the points from which a percentile is computed have a column of their own
    // Points from a protocol must not replace a percentile: after "Ne" the 85 of 801 stays.
    house.House.Run(
        "update FDOPARAM set PERCENTIL = 'A' where FID = 1; update PRIHLASKA set UZK2 = 85 where UIDENT = 801");
    ShownMessages said({ "Ne" });
    house.Run(house.Main->MImportBodyProt, "FUBImpo_Prot",
              [](TForm& form) { Named<TList>(form, "rgZk").SetItemIndex(0); });
    CHECK(said.Take().starts_with("U oboru BINF je výsledkem této zkoušky percentil"));
    CHECK(house.Applications("UZK2").starts_with("85 "));
    // Turned off again, so that what stops the next run is the setting for the test and no longer
    // the percentile. The same "Ne" answers it, and 85 stays again.
    house.House.Run("update FDOPARAM set PERCENTIL = 'N' where FID = 1");
    const QScopedValueRollback settings(SettingsForTests());
    SettingsForTests().FacultyCodeE = "90010";  // the next save would take it from the test again
    house.Run(house.Main->MImportBodyProt, "FUBImpo_Prot",
              [](TForm& form) { Named<TList>(form, "rgZk").SetItemIndex(0); });
    CHECK(said.Take().starts_with("Zk.2 se u oboru BINF počítá z jiných údajů přihlášky"));
    CHECK(house.Applications("UZK2").starts_with("85 "));
  }

  // Whoever has withdrawn after he got his protocol, and applied again, is examined by the new application.
  house.House.Run(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USKR, USPIS, UZASTAVENEPRIJRIZ)
    values (800, 811, '90010', 1, 'B', 'D', 'BINF', '2027', 'O', 'A');
    insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, FAKULTA, ZAMEK) values (800, '2027', '2', 71, '90010', '0'))");
  // The person now has two rows for the part, one of the withdrawn 800 and one of 801. The 9 must
  // go to the second and leave the first empty and unlocked.
  house.Write({ "T801;9" });
  fill();
  CHECK(points().starts_with("800|71|0| 801|71|1|9 "));

  // A number of last year's applicant for another field is mistyped; one of this year's is in a common file.
  house.House.Run(R"(
    update PRIHLASKA set UFID = 2, USTCISLO = 'T777', USKR = '2026' where UIDENT = 805;
    update PRIHLASKA set UFID = 2, USTCISLO = 'T778', UOIDENT = 812 where UIDENT = 804;
    update PRIHLASKA set UFID = 2 where UIDENT = 802)");
  // T777 is last year's number in another field and counts as not found. T778 stands twice, which
  // is reported although both lines say 9, since one of them may be meant for somebody else.
  house.Write({ "T777;9", "T778;9", "T778;9" });
  fill();
  CHECK(house.Protocol() ==
        "T777: nenalezen uchazeč s tímto číslem přihlášky. "
        "T778: je v souboru víckrát, jeden z řádků možná patří někomu jinému");
}

TEST_CASE(
    "points of a protocol: who sits the part for each field by itself gets those of the field that the file names") {
  // Both people apply for both fields with the same part, but only their applications for field 1,
  // 801 and 802, have rows in the protocol.
  ImportHouse house;
  house.House.Run(R"(
    delete from UZKCASTI; insert into UZKCASTI (KOD, NAZEV, ZKRATKA) values ('POH', 'Pohovor', 'P');
    delete from UZKCASTIDZK; insert into UZKCASTIDZK (ID, UZKKOD, NAZEV, PORADI) values (71, 'POH', 'Pohovor', 1);
    update FDOPARAM set UZKCAST2 = 'POH' where FID in (1, 2);
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USKR, USPIS, USTCISLO)
      select 806, 811, '90010', 2, 'N', 'D', 'NINF', '2027', 'O', 'T806' from DUAL
      union all select 807, 812, '90010', 2, 'N', 'D', 'NINF', '2027', 'O', 'T807' from DUAL;
    insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, FAKULTA, ZAMEK)
      select UIDENT, USKR, '2', C, '90010', '0' from PRIHLASKA, (select 0 C from DUAL union all select 71 from DUAL)
       where UIDENT in (801, 802))");
  const QScopedValueRollback coded(ExamPartsAreCoded, true);
  // Makes a change in the data, then reads the same three lines again. The result is the points of
  // 801 and 802, in this order.
  const auto fill = [&](const char* change) {
    house.House.Run(change);
    house.Write({ "T801;9", "T806;30", "T807;25" });
    house.Run(house.Main->MCistBodyProt, "FUBImpo_Prot", [](TForm& form) {
      Named<TList>(form, "rgZk").SetItemIndex(0);
      Named<TList>(form, "rgCast").SetItemIndex(0);
    });
    return house.House.Rows("select BODY from NUCHZKOUS where ZKCAST = 71 order by UIDENT").join(' ').toStdString();
  };
  // 801 gets the 9 of its own line and not the 30 that was given for the other field. The only
  // points of 802's person are for NINF, so they are reported and not written.
  CHECK(fill("update NUCHZKOUS set BODY = null") == "9 ");
  CHECK(house.Protocol() == "T807: Adam Petr má v souboru body jen za obor NINF, sem se nezapsaly");
  // With 807 stopped, the 25 can only be meant for 802, whose row gets it.
  CHECK(fill("update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 807") == "9 25");  // he does not sit it there
  // Once the part is common, any line of the person counts: 30 comes after 9 in the file and
  // replaces it.
  CHECK(fill("update NUCHZKOUS set BODY = null; update UZKCASTI set SPOLECNA = 'A'") == "30 25");
}

TEST_CASE("points of a common part that its committee has put right are also corrected where they were taken over") {
  ImportHouse house;
  // The points of 801 were 30 and its committee now says 45. 806 and 807 have the same 30, 807
  // with the mark of a certificate; 808 has the mark and 50.
  house.House.Run(R"(
    delete from UZKCASTI; insert into UZKCASTI (KOD, NAZEV, ZKRATKA, SPOLECNA) values ('MAT', 'Matematika', 'M', 'A');
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UPLATI, UZKCAST1) values (991, '90010', 'B', 'E', 'BINF', 'T', 'MAT');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, USPIS, UZK1, UZK1UZN)
      select 806, 811, '90010', 991, '2027', 'O', 30, 'N' from DUAL union all select 807, 811, '90010', 991, '2027', 'O', 30, 'A' from DUAL
      union all select 808, 811, '90010', 991, '2027', 'O', 50, 'A' from DUAL;
    update PRIHLASKA set UZK2 = 30 where UIDENT = 801;
    insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, FAKULTA, BODY) values (801, '2027', '2', 0, '90010', 45))");
  ExamPartsAreCoded = true;
  // The 30 becomes 45 in the other applications, too, even in the marked 807, as it equals the
  // former points. The 50 of 808 differs from them and stays.
  house.Run(house.Main->MImportBodyProt, "FUBImpo_Prot",
            [](TForm& form) { Named<TList>(form, "rgZk").SetItemIndex(0); });
  // The last one has points of his certificate.
  CHECK(house.House.Rows("select nvl(UZK1, UZK2) from PRIHLASKA where UIDENT in (801, 806, 807, 808) order by UIDENT")
            .join(' ') == "45 45 45 50");
}

TEST_CASE("points of a protocol: those of an examination for the former field are left out, and named") {
  ImportHouse house;
  // Field 99 is a copy of field 1 in which only the first exam has another name. Protocols for
  // both exams are made with 41 and 42 points, dated the day before the import.
  house.House.Run(R"(
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, UPLATI, UCHAZKOUS, UZK1NAZ, UZK2NAZ)
      select 99, FAKULTA, DRUH, FST, 'BJINY', 'T', UCHAZKOUS, 'Dějepis', UZK2NAZ from FDOPARAM where FID = 1;
    update PARAMS set PAUCHJAKZK = '2';
    insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, FAKULTA, ZAMEK, BODY, DATUM)
      select UIDENT, USKR, C, 0, '90010', '0', 40 + C, date '2026-12-22'
        from PRIHLASKA, (select 1 C from DUAL union all select 2 from DUAL) where UIDENT in (801, 802))");
  {
    const QScopedValueRollback documents(DocumentsDir), work(WorkDir);
    LoadFacultyParams();
  }
  house.House.SetNow("2026-12-23 10:00:00");
  // Changes the field after the protocols were made, so they belong to an examination that 801 sat
  // for field 1.
  house.House.Run("update PRIHLASKA set UFID = 99, UOBOR = 'BJINY' where UIDENT = 801");
  for (const int part : { 0, 1 }) {
    for (const char* field : { "1", "99" }) {
      house.Run(house.Main->MImportBodyProt, "FUBImpo_Prot", [&](TForm& form) {
        // Chooses the field in the grid before the exam. All four pairs of field and exam are run,
        // so that 801 is met in its new field and 802 in the old one.
        Named<TDBGrid>(form, "DBGrid1").Source()->Data()->Locate({ "FID" }, { field });
        Named<TList>(form, "rgZk").SetItemIndex(part);
      });
      // Only here do the names differ: exam 1 of field 99 is not what 801 sat, so its 41 is left
      // out. The 42 of exam 2 is taken.
      if (part == 0 && QString(field) == "99")
        CHECK(house.Protocol().find("Černá Eva: protokol je ze zkoušky předchozího oboru") != std::string::npos);
    }
  }
  // The second part is the same examination in both fields.
  CHECK(house.Applications("UZK1, UZK2") == "|42 41|42 | | |");
}

TEST_CASE("items from a file: a new time of a common part is that of the person's other applications, too") {
  ImportHouse house;
  // The term of MAT is the first of field 1 but the second of field 2, so for 806 and 807 it
  // stands in UPDAT2. 807 is of another round, and 802 has already been sent an invitation.
  house.House.Run(R"(
    delete from UZKCASTI; insert into UZKCASTI (KOD, NAZEV, ZKRATKA, SPOLECNA) values ('MAT', 'Matematika', 'M', 'A');
    update FDOPARAM set UZKCAST1 = 'MAT', TERM1 = 1 where FID = 1; update FDOPARAM set UZKCAST1 = 'MAT', TERM1 = 2 where FID = 2;
    update PRIHLASKA set UPDAT1 = date '2027-06-01';
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (802, 'POZV', date '2026-12-10');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, UBEH, USPIS, UPDAT2, UPMIS2)
      select 806, 811, '90010', 2, '2027', '1', 'O', date '2027-06-01', 'M77' from DUAL
      union all select 807, 811, '90010', 2, '2027', '2', 'O', date '2027-06-01', 'M77' from DUAL)");
  const QScopedValueRollback coded(ExamPartsAreCoded, true);
  house.Write({ "801;8.6.2027 9:00;", "802;8.6.2027 9:30;" });
  // The main window answers "Ano" to this question, which lets the new term go on to the person's
  // other application.
  CHECK(house.Run(house.Main->MImportDat, "FUBImpo2", [](TForm& form) {
    for (const char* box : { "chbVyplneno", "chbMistnost" }) Named<TCheckBox>(form, box).SetChecked(false);
    Named<TList>(form, "rgCo").SetItemIndex(2);
  }) == "Došlo ke změně údajů o termínu zkoušky, mají se změnit i u dalších přihášek uchazeče ?");
  // 806 follows 801 to 8 June at 9:00, in its own column. 807 of the other round stays on 1 June.
  // 802 is moved although its invitation has left, and the protocol says so.
  CHECK(house.Applications("to_char(nvl(UPDAT2, UPDAT1), 'DD. HH24:MI')") ==
        "08. 09:00 08. 09:30 01. 00:00 01. 00:00 01. 00:00 08. 09:00 01. 00:00");
  CHECK(house.Applications("UPMIS2") == "     M77 M77");  // no room was entered in the file, or before
  const std::string protocol = house.Protocol("IMPORT.TXT");
  CHECK_MESSAGE(
      protocol.find("(Adam Petr ) měla jiný termín. Pozvánka nebo rozhodnutí už odešly.") != std::string::npos,
      protocol);
  CHECK(protocol.find("má uchazečů: 1.") != std::string::npos);
}

TEST_CASE("items from a file: who is called to two examinations at once is named") {
  ImportHouse house;
  house.House.Run(R"(
    insert into MISTN (KOD, NAZEV, FAKULTA, BUDOVA) values ('M77', 'Posluchárna', '90010', 'B7'), ('M78', 'Učebna', '90010', 'B7');
    update PRIHLASKA set UPDAT1 = date '2027-06-08';
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UOBOR, USKR, USPIS)
      select 806, 811, '90010', 2, 'NINF', '2027', 'O' from DUAL)");
  // The third item of rgCo reads terms; with chbMistnost on, the third field of a line is the
  // room.
  const auto import = [&](const QStringList& lines) {
    house.Write(lines);
    return house.Run(house.Main->MImportDat, "FUBImpo2", [](TForm& form) {
      Named<TCheckBox>(form, "chbMistnost").SetChecked(true);
      Named<TList>(form, "rgCo").SetItemIndex(2);
    });
  };
  // Two people at the same hour are no clash, nor is one person at 9:00 and at 13:00.
  CHECK(import({ "801;8.6.2027 9:00;M77;", "802;8.6.2027 9:00;M78;", "806;8.6.2027 13:00;M78;" }) == "");
  // This file has only 806. That 801 is at 9:00, too, comes from the import before, so the clash
  // is looked for among the stored terms and not just within the file.
  CHECK(import({ "806;8.6.2027 9:00;M78;" }).ends_with("Černá Eva: BINF 08.06.2027 09:00 (801) a NINF 09:00 (806)"));
}

TEST_CASE("points and items from a file reach only applications that the role sees") {
  ImportHouse house;
  // Moves 802 to a field that the filter below does not let through, and gives both applications a
  // row in the protocols. Each way of importing must then find 801 alone.
  house.House.Run(
      "update PRIHLASKA set UOBOR = 'NINF', UFID = 2 where UIDENT = 802;"
      "insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, FAKULTA)"
      " select UIDENT, '2027', '1', 0, '90010' from PRIHLASKA where UIDENT in (801, 802)");
  const QScopedValueRollback role(CurrentRights.UFiltr[tbNUCHA], QString("(UOBOR = 'BINF' or UOBOR = 'BMAT')"));
  house.ChooseVariant("ApplicationNumber");
  house.Write({ "801;7", "802;8" });
  house.Run(house.Main->MCistBody, "FUBImpo", [](TForm&) {});
  // To this role 802 is a number that was not found, not one that is forbidden.
  CHECK(house.Protocol().starts_with("802: nenalezen"));
  house.Write({ "801;8.6.2027 9:00;", "802;8.6.2027 9:30;" });
  house.Run(house.Main->MImportDat, "FUBImpo2", [](TForm& form) {
    Named<TCheckBox>(form, "chbMistnost").SetChecked(false);
    Named<TList>(form, "rgCo").SetItemIndex(2);
  });
  CHECK(house.Applications("UZK1, to_char(UPDAT1, 'HH24:MI')") == "7|09:00 | | | |");
  // The grid offers one field, though protocols exist for two.
  house.Run(house.Main->MCistBodyProt, "FUBImpo_Prot",
            [](TForm& form) { CHECK(Named<TDBGrid>(form, "DBGrid1").Source()->Data()->Count() == 1); });
  house.Write({ "0853031234;80", "0801011232;70" });
  house.Run(house.Main->MSCIO, "FUBImpo", [](TForm& form) { Named<TList>(form, "rgZk").SetItemIndex(0); });
  // The score is stored with the person, but who has no application within the role gets none.
  CHECK(house.House.Rows("select SCOIDENT from SCIOTEST") == QStringList{ "811" });
}

TEST_CASE("items from a file: times with rooms, and the group of a course") {
  ImportHouse house;
  house.House.Run(
      "insert into MISTN (KOD, NAZEV, FAKULTA, BUDOVA) values ('M77', 'Posluchárna', '90010', 'B7');"
      "update PRIHLASKA set UPDAT1 = date '2027-06-01', UCZV = '1', UOBOR = '2A', UKOM = '3' where UIDENT = 802");
  // what is the item of rgCo: 1 reads courses and 2 reads terms. room says whether the file has a
  // field for the room.
  const auto import = [&](int what, bool room, const QStringList& lines) {
    house.Write(lines);
    return house.Run(house.Main->MImportDat, "FUBImpo2", [&](TForm& form) {
      Named<TCheckBox>(form, "chbPrerus").SetChecked(false);
      Named<TCheckBox>(form, "chbMistnost").SetChecked(room);
      Named<TList>(form, "rgCo").SetItemIndex(what);
    });
  };
  // The head is passed over and the quotes around 801 are dropped. A term without an hour is
  // taken, but asked about; 803 is closed; "zítra" is no date, and its line leaves the 9:30 of 801
  // as it was.
  CHECK(import(2, true,
               { "ID;termín;místnost;", "\"801\";2.6.2027 9:30;M77;", "802;2.6.2027;;", "803;2.6.2027;;",
                 "801;zítra;;" }) ==
        "Termín 02.06.2027 je v souboru bez hodiny, v pozvánkách bude chybět. Je to v pořádku ?\n"
        "Chybná data v souboru:\n801;zítra;; (zítra)");
  // The file names only the room M77; the building B7 comes from its row in MISTN.
  CHECK(house.Applications("UPDAT1, UPMIS1, UPBUD1") == "2027-06-02 09:30:00|M77|B7 2027-06-02 00:00:00|| || || ||");
  CHECK(house.Protocol("IMPORT.TXT") ==
        "802: osoba s touto přihláškou (Adam Petr ) měla jiný termín. 803: přihláška je uzamčena pro úpravy "
        "???? : 801;zítra;; Chybná data v souboru: (zítra) Identifikace uchazeče dle \"ID přihlášky\" (UIDENT)");
  // UNT1 marks a substitute term in 801, which the 2 June of the file must not replace.
  house.House.Run("update PRIHLASKA set UNT1 = 'A', UPDAT1 = date '2027-06-20' where UIDENT = 801");
  import(2, false, { "801;2.6.2027 9:30", "802;3.6.2027", "802;" });
  CHECK(house.Applications("UPDAT1") ==
        "2027-06-20 00:00:00 2027-06-03 00:00:00   ");  // the substitute term stays, and what the file leaves empty
  house.House.SetNow("2026-12-27 10:00:00");            // a spreadsheet has completed "4.6." by this year
  // Both lines have a date long past, but the question comes once, for the first of them. "Ne"
  // keeps 3 June 2027; "Ano" takes both lines, and the last, 5 June, remains.
  for (const auto& [answer, term] : { std::pair("Ne", "2027-06-03"), { "Ano", "2026-06-05" } }) {
    ShownMessages said({ answer });
    import(2, false, { "802;4.6.2026 9:00", "802;5.6.2026 9:00" });
    CHECK(said.Take() == "Termín: datum 04.06.2026 už dávno uplynulo. Je to v pořádku ?");
    CHECK(house.House.Value("select to_char(UPDAT1, 'YYYY-MM-DD') from PRIHLASKA where UIDENT = 802") == term);
  }
  SettingsForTests().FacultyCourseImport = CurrentFaculty;
  // "1" and "2A" are not "12" and "A".
  house.House.Run(
      "update PRIHLASKA set UFID = 2, UPORADI = 1, UOBORZAPIS = '2A' where UIDENT = 802;"
      "insert into CZV (KOD, FAKULTA, SKR, NAZEV, MAXPOC) values ('12', '90010', '2027', 'Kurz', 1)");
  // Here a line begins with the number in UWEBID, so 1 is 801 and 2 is 802; course, field and
  // group follow. Course 12 has one place: 802 takes it, and 801 is reported as over the capacity
  // but still gets the course and group 4. The lines with NINF and with course 13 are left out.
  CHECK(import(1, false, { "2;12;BINF;3", "1;12;NINF;3", "1;13;;3", "1;12;;4", "1;;;", "2;;BINF;" }) ==
        "");  // NINF: another kind of study
  const std::string protocol = house.Protocol("IMPORT.TXT");
  CHECK(protocol.find("kurz ČŽV 13 neexistuje") != std::string::npos);
  CHECK(protocol.find("2: kapacita") == std::string::npos);
  CHECK(protocol.find("měla jiný kurz (1), jiný obor (2A)") != std::string::npos);
  CHECK(protocol.find("se má zapsat do oboru 2A, zvoleného k předchozímu oboru") != std::string::npos);
  CHECK(protocol.find("1: kapacita kurzu ČŽV 12 je naplněna") != std::string::npos);
  // With the new course 802 also loses its UPORADI of 1. The later lines with empty fields take
  // nothing back.
  CHECK(house.Applications("UCZV, UOBOR, UFID, UKOM, UPORADI") ==
        "12|BINF|1|4| 12|BINF|1|3| |BINF|1|| |BINF|1|| |BINF|1||");
  // Makes 801 and 802 one person's applications of one year with courses 12 and 11. Moving 802 to
  // course 12 would give two alike, so it is refused.
  house.House.Run(
      "update PRIHLASKA set UOIDENT = 811, UCZV = '11', USPIS = 'O', USKR = '2027' where UIDENT in (801, 802);"
      "update PRIHLASKA set UCZV = '12' where UIDENT = 801");
  import(1, false, { "2;12;;" });
  CHECK(house.Protocol("IMPORT.TXT").find("už takovou přihlášku má") != std::string::npos);
  // 801 has gone over to studies and has a fee for its course, and either of these keeps it from
  // changing. 802 has neither.
  house.House.Run(
      "insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('14', '90010', '2027', 'Jiný kurz');"
      "update PRIHLASKA set USIDENT = 7 where UIDENT = 801;"
      "insert into POPLATKY (PIDENT, TYP, VYROZUMENI, ACASTKA) values (801, 'XCZVZ', 'U', 500)");
  import(1, false, { "1;14;;", "2;14;;" });
  const std::string kept = house.Protocol("IMPORT.TXT");
  // Both reasons must be named for 801, so the check does not end with the first one found.
  for (const char* what : { "1: Uchazeč má poplatek", "1: Uchazeč už byl převeden do studia" })
    CHECK_MESSAGE(kept.find(what) != std::string::npos, kept);
  // The person is the same, but the obstacles are tied to the application, so nothing is said
  // against 802.
  CHECK(kept.find("2: Uchazeč") == std::string::npos);
}
