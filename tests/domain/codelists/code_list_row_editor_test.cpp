/*
 * Works through the adding, correcting and copying of code list rows as a user would, and then
 * reads the tables back. One function in AtModal gets the windows as they open, and because they
 * nest, it tells them apart by type, name, table or by whether the code can be written. A click
 * that opens an editor returns once that editor is closed, so the checks after it see the saved
 * row. The table of cases takes a shorter way: Save calls EditCodeListRow from inside an open
 * picker and turns the outcome into one string.
 */
#include "domain/codelists/code_list_row_editor.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/codelists/code_list_row_checks.h"
#include "domain/codelists/picker_window.h"
#include "failing_statement.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// Opens the picker of a table to a user who may maintain it. The hand gets every window that opens, the picker first.
static void Maintain(const QString& table, const std::function<void(TForm&)>& hand, const QString& code = {}) {
  LoadCodeListMetadata("TSTUDENT");
  // Rights and AtModal are global, and both have to be in place before PickCode opens the window.
  // The exchange in the guard's capture installs the new hook while the guard is being built; on
  // leaving, the guard puts the old hook back and clears the rights, even if a check throws.
  CurrentRights.akNum = CurrentRights.akSpravaDat = CurrentRights.akFdoparam = true;
  const auto restore = qScopeGuard([before = std::exchange(AtModal, hand)] {
    AtModal = before;
    ClearRights();
  });
  CodeChoice choice;
  choice.Table = table;
  choice.AllowEdit = true;
  choice.Code = code;
  PickCode(choice);
}

// The name must be that of a component in the window, as the pointer is dereferenced at once; a
// component that is not a TEdit ends the test with an exception.
static TEdit& EditOf(TForm& form, const char* name) { return dynamic_cast<TEdit&>(*form.FindComponent(name)); }

TEST_CASE("code lists: a row is added and corrected from the picker, by keyboard") {
  TestHouse house("insert into USTAV (KOD, NAZEV, FAKULTA, SEKCE) values ('ZZZ', 'Ústav starý', '90010', 'H')");
  ShownMessages said;
  // Three kinds of windows arrive here: the picker, the editor of a new row, whose DBKod can be
  // written, and the editor of an existing row, whose DBKod is read only. The editors run while
  // the picker's branch waits in its Press calls.
  Maintain("USTAV", [&](TForm& form) {
    ProcessMessages();  // the window has the focus
    if (form.Name == "FNum") {
      auto& picker = dynamic_cast<TFNum&>(form);
      picker.EVNazvu.SetText("starý");
      picker.BVyber.Click();
      picker.bNovy.SetFocus();
      Press("Space");
      CHECK(picker.Rows()["KOD"].Text() == "01-NOV");  // the new row is the current one, also when the search hid it
      picker.Rows().Locate({ "KOD" }, { "ZZZ" });
      Press("Alt+P");
      CHECK(picker.Rows()["NAZEV"].Text() == "Ústav opravený");
      Press("Esc");
    } else if (!EditOf(form, "DBKod").ReadOnly()) {
      CHECK(EditOf(form, "DBKod").Focused());
      Type("nov");
      Press("Enter");
      CHECK(said.Take() == "Název musí být vyplněn!");
      // The refusal moves the focus to the missing name, which is why the typing below needs no
      // click.
      CHECK(EditOf(form, "DBnazev").Focused());
      Type("  Ústav nový ");
      Press("Alt+O");
      CHECK(said.Take() == "Vyplňte položku: Sekce");
      EditOf(form, "Edit4").SetFocus();
      Type("I");
      Press("Enter");
    } else {
      Press("Ctrl+A");
      Type("Ústav opravený");
      Press("Enter");
    }
  });
  CHECK(said.Take() == "");
  CHECK(house
            .Rows("select KOD, NAZEV, FAKULTA, SEKCE from USTAV where NAZEV like 'Ústav nový%' or KOD = 'ZZZ'"
                  " order by NAZEV")
            .join(' ') == "01-NOV|Ústav nový|90010|I ZZZ|Ústav opravený|90010|H");
}

// Types "COLUMN=value;..." into the editor and confirms; what the user was told, or the code of the saved row.
static std::string Save(TFNum& picker, const QString& typed) {
  ShownMessages said({ "Ne" });
  // While the editor is open this hook stands in for that of Maintain, which therefore sees the
  // picker alone.
  const auto restore = qScopeGuard([before = std::exchange(AtModal, [&](TForm& form) {
                                      for (const QString& item : typed.split(';')) {
                                        for (TComponent* component : form.Components) {
                                          auto* edit = dynamic_cast<TDBEdit*>(component);
                                          // The text before the first = names the column and the
                                          // rest is the value, so "KOD=" sets an empty code. A
                                          // column that no edit of the form is bound to is passed
                                          // over.
                                          if (edit && edit->Source() && edit->DataField == item.section('=', 0, 0))
                                            edit->BoundField()->Set(item.section('=', 1));
                                        }
                                      }
                                      dynamic_cast<TButton&>(*form.FindComponent("Bok")).Click();
                                      // A refused save leaves the window open with mrNone; it has
                                      // to be cancelled so that EditCodeListRow can return.
                                      if (form.ModalResult == mrNone)
                                        dynamic_cast<TButton&>(*form.FindComponent("BCancel")).Click();
                                    })] { AtModal = before; });
  const QString saved = EditCodeListRow({ .Table = picker.Table(),
                                          .Faculty = picker.HasFaculty() ? "90010" : "",
                                          .PickerFaculty = "90010",
                                          .Columns = picker.Columns(),
                                          .FacultyInKey = picker.FacultyInKey(),
                                          .MayEdit = true,
                                          .New = true });
  return saved == "-1" ? said.Take() : saved.toStdString();
}

TEST_CASE("code lists: each table has rules of its own for a row") {
  const auto restore = qScopeGuard(
      [before = std::exchange(SettingsForTests().OrgFac07, "90010")] { SettingsForTests().OrgFac07 = before; });
  // These rows give the cases their partners: PHALF1 and XH2 are the two halves of a field code,
  // and the AKRFDOPARAM row is the accredited combination to be met. Its STUPR BB0001A001 answers
  // to the typed B0001A001, which lacks the first letter.
  TestHouse house(
      "insert into AKRFDOPARAM (AFID, KOD_FAK, STUPR, OBOR1, JAZYK)"
      " values (901, '90010', 'BB0001A001', 'B0001A0001F', 'CZE');"
      "insert into STUPR (KOD, NAZEV) values ('BB0001A001', 'P'); insert into NOBOR (KOD, NAZEV)"
      " values ('B0001A0001F', 'F');"
      "delete from NOBORFAK where KOD = 'XXXXX';"
      "insert into NOBORFAK (KOD, NAZEV, FAKULTA) values ('XXXXX', 'Společný základ', '90020');"
      "insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('PK1', '90010', '2026', 'a');"
      "insert into KATEDRA (KOD, NAZEV) values ('PHALF1', 'A'); insert into KATEDRA (KOD, NAZEV) values ('XH2', 'B')");
  // The cases share one database and run in order. x99 is saved as X99, and the next case meets it
  // as a duplicate. For CZV the year belongs to the key: K1 becomes PK1, which exists for 2026 and
  // is free for 2027. XXXXX exists for faculty 90020 and can still be added for 90010.
  const struct {
    const char *Table, *Typed;
    // For OBOR the halves of the code are looked up in turn: PHALF0 fails on the first, PHALF1XH0
    // on the second, and PHALF1XH2 passes both. With the same STUPR and NOBOR1, JAZYK=ENG is
    // refused and CZE is saved.
    std::string Expected;
  } cases[] = {
    { "ZAHRSKOLA", "NAZEV=Uni", "Vyplňte položku STAT" },
    { "ZAHRSKOLA", "NAZEV=Uni;STAT=703", "Vyplňte položku MESTO" },
    { "ZAHRSKOLA", "NAZEV=Uni;STAT=xxx;MESTO=Nitra", "Stát: \nzadaný kód není v číselníku" },
    { "POTYPX", "KOD=S99;NAZEV=a", "Ručně není možné zadávat kódy začínající písmenem S, W a U." },
    { "POTYPX", "KOD=A99;NAZEV=a",
      "Kód z číselníku \"Typy poplatků\", musí začínat písmenem S (poplatky za studium), U (uchazečské poplatky), X (ostatní poplatky) nebo W" },
    { "POTYPX", "KOD=x99;NAZEV=a", "X99" },
    { "POTYPX", "KOD=X99;NAZEV=a", "Řádka s tímto kódem již existuje" },
    { "POTYPX", "KOD=X9%;NAZEV=a", "Kód číselníku: \nobsahuje chybný znak/-y.: %" },
    { "POTYPX", "KOD=;NAZEV=a", "Vyplňte kod" },
    { "STUPR", "KOD=B0231A010001;NAZEV=a", "B0231A010001" },
    { "ZPUSOBPLATBY", "KOD=Y;NAZEV=a;ZAPLACENO=A", "Y" },
    { "TSTIPNAD", "KOD=X;NAZEV=a;MAXSTIP=500000", "X" },         // the yearly limit of a group of scholarships
    { "RN_MISTNOST", "KOD=AULA;ZKRATKA=Aula", "PAULA" },         // its name has a column of its own
    { "NOBORFAK", "KOD=XXXXX;NAZEV=Společný základ", "XXXXX" },  // each faculty has one
    { "CZV", "KOD=K1;NAZEV=a", "Vyplňte položku SKR" },
    { "CZV", "KOD=K1;NAZEV=a;SKR=2026", "Řádka s tímto kódem již existuje" },
    { "CZV", "KOD=K1;NAZEV=a;SKR=2027", "PK1" },  // the course goes on
    { "STUPR", "KOD=B0231A0100010000A0001;NAZEV=a", "Kód může mít nejvýše 20 znaků." },
    { "REFERENT", "KOD=RX;NAZEV=a;EMAIL=nesmysl", "E-mail není správně vyplněn." },
    { "OBOR", "KOD=PHALF1;NAZEV=a;STUPR=9001;NOBOR1=B0001A0001F",
      "Oba kódy STUPR a NOBOR1 musí být jen ze starých akreditací" },
    { "OBOR", "KOD=PHALF1;NAZEV=a;STUPR=B0001A001", "Vyplňte položku NOBOR1" },
    { "OBOR", "KOD=PHALF1;NAZEV=a;STUPR=B0001A001;NOBOR1=B0001A0001F", "Vyplňte položku JAZYK" },
    { "OBOR", "KOD=PHALF1;NAZEV=a;STUPR=B0001A001;NOBOR1=B0001A0001F;JAZYK=ENG",
      "Zadaná kombinace STUPR, NOBOR1, NOBOR2, JAZYK neodpovídá žádné akreditaci pro fakultu Přírodovědecká fakulta" },
    { "OBOR", "KOD=PHALF0;NAZEV=a", "Zadaný kód oboru \"PHALF0\" není v číselníku Půlobor." },
    { "OBOR", "KOD=PHALF1XH0;NAZEV=a", "Druhá část kódu oboru \"XH0\" není v číselníku Půlobor." },
    { "OBOR", "KOD=PHALF1XH2;NAZEV=a;STUPR=B0001A001;NOBOR1=B0001A0001F;JAZYK=CZE", "PHALF1XH2" },
  };
  TFNum* picker = nullptr;
  for (const auto& one : cases) {
    CAPTURE(one.Typed);
    Maintain(one.Table, [&](TForm& form) {
      picker = dynamic_cast<TFNum*>(&form);
      CHECK(Save(*picker, one.Typed) == one.Expected);
      Press("Esc");
    });
  }
}

TEST_CASE(
    "code lists: of several rows with one code the one under the cursor is edited, and a failed save keeps it all") {
  // KOD alone fits three rows, so the editor has to find its row by code, faculty and year
  // together.
  TestHouse house(
      "insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('K1', '90010', '2025', 'Kurz 2025');"
      "insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('K1', '90010', '2026', 'Kurz 2026');"
      "insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('K1', '90020', '2026', 'Cizí kurz')");
  ShownMessages said;
  Maintain("CZV", [&](TForm& form) {
    if (auto* picker = dynamic_cast<TFNum*>(&form)) {
      REQUIRE(picker->Rows().Locate({ "KOD", "FAKULTA", "SKR" }, { "K1", "90010", "2026" }));
      picker->BEdit.Click();
      CHECK(picker->Rows()["NAZEV"].Text() == "Kurz nový");
      Press("Esc");
      return;
    }
    CHECK(EditOf(form, "DBnazev").Text() == "Kurz 2026");
    EditOf(form, "DBnazev").SetFocus();
    Press("Ctrl+A");
    Type("Kurz nový");
    auto& ok = dynamic_cast<TButton&>(*form.FindComponent("Bok"));
    {
      // The failure lasts for this block, so the same button succeeds on the next click.
      const FailingStatement failing(house, 1);
      ok.Click();
    }
    CHECK(said.Take().find("Nepovedlo se uložit záznam") == 0);
    CHECK((form.ModalResult == mrNone && EditOf(form, "DBnazev").Text() == "Kurz nový"));
    ok.Click();
  });
  // The other year and the other faculty must come through unchanged; an update by code alone
  // would rename them too.
  CHECK(house.Rows("select FAKULTA, SKR, NAZEV from CZV where KOD = 'K1' order by FAKULTA, SKR") ==
        QStringList{ "90010|2025|Kurz 2025", "90010|2026|Kurz nový", "90020|2026|Cizí kurz" });
}

TEST_CASE("code lists: a field of study is copied for its second run") {
  TestHouse house(
      "insert into OBOR (KOD, NAZEV, FAKULTA, STUPR, NOBOR1, JAZYK)"
      " values ('PXA', 'Dějiny', '90010', '9001', '9001R001', 'CZE');"
      "insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR) values (901, '90010', 'B', 'D', 'PXA')");
  ShownMessages said;
  Maintain("OBOR", [&](TForm& form) {
    auto* picker = dynamic_cast<TFNum*>(&form);
    if (!picker) {
      CHECK(EditOf(form, "DBnazev").Text() == "Dějiny");
      EditOf(form, "DBKod").SetFocus();
      Type("PXB");
      Press("Enter");
      return;
    }
    picker->Rows().Locate({ "KOD" }, { "PXA" });
    CHECK_FALSE(picker->chbKopieStandard.Enabled());  // an old accreditation
    // Choosing chbKopieBeh takes the mark off chbKopieDopln, so the copy below is made as a second
    // run.
    picker->chbKopieDopln.SetChecked(true);
    picker->chbKopieBeh.SetChecked(true);
    CHECK_FALSE(picker->chbKopieDopln.Checked());
    picker->bNovy.Click();
    Press("Esc");
  });
  CHECK(said.Take() == "");
  // BEH becomes 2 and MATKA points to the row that was copied.
  CHECK(house.Rows("select NAZEV, FAKULTA, STUPR, NOBOR1, JAZYK, BEH, MATKA from OBOR where KOD = 'PXB'").join(' ') ==
        "Dějiny|90010|9001|9001R001|CZE|2|PXA");
}

TEST_CASE("code lists: a new field of study is made from an accredited programme") {
  TestHouse house(
      "insert into AKRFDOPARAM (AFID, KOD_FAK, STUPR, OBOR1, JAZYK, DRUH, NAZEV, ANAZEV)"
      " values (901, '90010', 'BB0001A001', 'B0001A0001F', 'CZE', 'B', 'Nová fyzika', 'New Physics');"
      "insert into AKRFDOPARAM (AFID, KOD_FAK, STUPR, OBOR1, JAZYK, DRUH, NAZEV)"
      " values (902, '90010', 'RB0001A002', 'B0001A0002F', 'CZE', 'R', 'Rigorózní')");
  ShownMessages said;
  // Two different pickers and an editor pass through here. A form that is no TFNum is the editor,
  // and the table tells the pickers apart: the one that is not OBOR offers the accredited
  // programmes.
  Maintain("OBOR", [&](TForm& form) {
    auto* picker = dynamic_cast<TFNum*>(&form);
    if (!picker) {
      CHECK(EditOf(form, "DBnazev").Text() == "Nová fyzika");
      CHECK(EditOf(form, "Edit2").ReadOnly());
      ProcessMessages();
      Type("PXC");
      Press("Enter");
    } else if (picker->Table() == "OBOR") {
      // Set before bNovy is clicked, as it limits the programmes offered: with B, 901 is there and
      // 902, of DRUH R, is not.
      CurrentRights.akDruh4FDOP = "*B*";
      picker->bNovy.Click();
      Press("Esc");
    } else {
      CHECK_FALSE(picker->Rows().Locate({ "AFID" }, { "902" }));
      CHECK(picker->Rows().Locate({ "AFID" }, { "901" }));
      picker->Button1.Click();
      picker->BOk.Click();
    }
  });
  CHECK(said.Take() == "");
  CHECK(house.Rows("select NAZEV, ANAZEV, FAKULTA, STUPR, NOBOR1, JAZYK, OBOR, BEH from OBOR where KOD = 'PXC'")
            .join(' ') == "Nová fyzika|New Physics|90010|B0001A001|B0001A0001F|CZE|Nová fyzika|1");
}

TEST_CASE("code lists: keywords of stored queries get the next free number") {
  TestHouse house("delete from SELKLIC");
  // The next number of the sequence would be last + 1, and the row inserted below takes it. If
  // last is 7, then 8 is occupied and the save has to move on to 9.
  const int last = house.Value("select SELKLIC_GEN.nextval from dual").toInt();
  house.Run(QString("insert into SELKLIC (KOD, NAZEV) values (%1, 'obsazené')").arg(last + 1));
  ShownMessages said;
  Maintain("SELKLIC", [&](TForm& form) {
    if (auto* picker = dynamic_cast<TFNum*>(&form)) {
      picker->bNovy.Click();
      CHECK(picker->Rows()["NAZEV"].Text() == "Zkoušky");
      Press("Esc");
      return;
    }
    ProcessMessages();
    Type("  ");
    Press("Enter");
    CHECK(said.Take() == "Název musí být vyplněn!");
    Type("Zkoušky");
    Press("Enter");
  });
  CHECK(house.Value("select KOD from SELKLIC where NAZEV = 'Zkoušky'").toInt() == last + 2);
}

TEST_CASE("code lists: names are corrected in the list itself, and new rows come from their own window") {
  TestHouse house("delete from SEKCE; insert into SEKCE (KOD, NAZEV) values ('S', 'Sekce')");
  ShownMessages said;
  Maintain("ZEM", [&](TForm& form) {
    if (auto* picker = dynamic_cast<TFNum*>(&form); picker && picker->Table() == "ZEM") {
      // ZEM is just the window from which the list of SEKCE is opened; with Browse off, the names
      // can be changed in the grid.
      OpenCodeListBrowser(
          { .Table = "SEKCE", .Caption = "Sekce", .Browse = false, .AllowEdit = true, .AllowNew = true });
      Press("Esc");
      return;
    }
    if (form.Name != "FNum") {  // the row's own window
      // BEdit opened this window: it already shows the name just written in the grid, and closing
      // it adds nothing.
      if (EditOf(form, "DBnazev").Text() == "Napsáno") return void(form.Close());
      ProcessMessages();
      Type("N");
      Press("Tab");
      Type("Další");
      Press("Enter");
      return;
    }
    auto& list = dynamic_cast<TFNum&>(form);
    CHECK(list.Caption() == "Oprava číselníku Sekce");
    // The list takes no row of its own, so new ones have to go through bNovy.
    CHECK_THROWS_AS(list.Rows().Insert(), Abort);
    list.Rows()["NAZEV"].Set(" ");
    // A blank name stops the closing with Abort, and the window stays open for the correction.
    CHECK_THROWS_AS(list.Close(), Abort);
    CHECK(said.Take() == "Vyplňte název");
    list.Rows()["NAZEV"].Set("Napsáno");
    list.BEdit.OnClick(&list.BEdit);
    // Still being edited when bNovy is clicked, this change must survive the other window and lose
    // its blanks.
    list.Rows()["NAZEV"].Set(" Nová sekce ");
    list.bNovy.Click();
    list.BZmiz.Click();
  });
  CHECK(house.Rows("select KOD || ':' || NAZEV from SEKCE order by KOD").join(' ') == "N:Další S:Nová sekce");
  CHECK(GetCodeName("SEKCE", "S") == "Nová sekce");
}
