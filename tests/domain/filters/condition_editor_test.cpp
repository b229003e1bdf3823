/*
 * Drives the editor of filter conditions through its controls, with a new TestHouse for each test
 * case. A field's definition is read from FF and given to the editor; values then go in as lists,
 * texts, bounds, codes, variants or picks, and become entries of lvPodminky, which the checks
 * compare as text. Answers to questions are handed to ShownMessages before the click that raises
 * them.
 */
#include "domain/filters/condition_editor.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/picker_window.h"
#include "domain/filters/filter_slots.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// Reads the definition from the table itself, so a change to FF has to be made before this call to
// reach the editor.
static TPolozka_Row Field(const QString& number) {
  Query ff;
  ff.SetSql("SELECT * FROM FF WHERE VSELE = 'STUD' AND TYP = 'P' AND CISLO = :CISLO");
  ff.Params["CISLO"].Value = number;
  ff.Open();
  return FilterItemFromFF(ff);
}

// One line per condition, in list order; a part without a value stays empty, so a single value
// ends with a bar, as in Nová|RX|Nová|.
static std::string Chosen(const TFiltryNovePodm& editor) {
  QStringList all;
  for (const auto& item : editor.lvPodminky.ListItems()) {
    const auto& condition = item->As<TPodm_Row>();
    all << item->Caption() + '|' + condition.Relace + '|' + condition.Hodnota1 + '|' + condition.Hodnota2;
  }
  return all.join('\n').toStdString();
}

TEST_CASE("conditions: a list of values holds single ones, patterns and ranges; what is wrong stays to be corrected") {
  // The surname Bílá-Nová must exist in the data: the editor then takes BÍLÁ-Nová, in spite of its
  // capitals, as one value, while Bílá-Stará is split at the hyphen into a range. For field 8,
  // with its T set to Q, 4-5 is no range but a text found anywhere.
  TestHouse house(R"(
    update FF set T = 'Q' where VSELE = 'STUD' and CISLO = '8';
    update OSOBA set OPRIJMENI = 'Bílá-Nová' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1))");
  // In the third case Nová is added, but A- lacks its upper bound, so that line and the B after it
  // stay typed. An open end of a date range is closed with the current date on Ano and dropped on
  // Ne, which leaves a single date; an open start becomes 01.01.1348 without a question.
  const struct {
    const char *Field, *Typed, *Answer, *Added, *Left, *Said;
  } cases[] = {
    { "2", "A-C\nAB%\nO'Neil\na@b\n", "", "<A..C>|RR|A|C\nAB%|LX|AB%|\nO'Neil|RX|O''Neil|\na@b|RX|aZAVINACb|", "", "" },
    { "2", "BÍLÁ-Nová\nBílá-Stará", "", "BÍLÁ-Nová|RX|BÍLÁ-Nová|\n<Bílá..Stará>|RR|Bílá|Stará", "", "" },
    { "2", "Nová\nA-\nB", "", "Nová|RX|Nová|", "A-\r\nB", "Obě meze v rozsahu musí být vyplněny" },
    { "2", "", "", "", "", "Hodnota položky není vyplněná." },
    { "8", "123\n4-5", "", "%123|LX|%123|\n%4-5|LX|%4-5|", "", "" },
    { "46", "1.1.2020-", "Ano", "<01.01.2020..21.12.2026>|RR|01.01.2020|21.12.2026", "", "Doplnit dnešní datum ?" },
    { "46", "1.1.2020-", "Ne", "01.01.2020|RX|01.01.2020|", "", "Doplnit dnešní datum ?" },
    { "46", "-1.9.2024", "", "<01.01.1348..01.09.2024>|RR|01.01.1348|01.09.2024", "", "" },
  };
  for (const auto& each : cases) {
    CAPTURE(each.Typed);
    ShownMessages said({ each.Answer });
    TFiltryNovePodm editor(tbSTUD, Field(each.Field));
    editor.mPolozkaMaska.SetText(each.Typed);
    editor.btnPridajTyp5.Click();
    CHECK(Chosen(editor) == each.Added);
    CHECK(editor.mPolozkaMaska.Text().toStdString() == each.Left);
    CHECK(said.Take() == each.Said);
  }
}

TEST_CASE("conditions: a typed number of a group means it alone, other texts what begins with them") {
  TestHouse house;
  // No comparison is chosen here, so the default shows: field 17 takes 1 exactly, while field 2
  // gets the pattern 1%, which would also match 10.
  for (const auto& [field, added] : { std::pair("17", "~1|RDN|1|"), std::pair("2", "~1%|ZDN|1|") }) {
    TFiltryNovePodm editor(tbSTUD, Field(field));
    editor.edPolozkaShoda.SetText("1");
    editor.btnPridajTyp3.Click();
    CHECK(Chosen(editor) == added);
  }
}

TEST_CASE("conditions: a chosen one goes back into the fields; flags and the template follow what is chosen") {
  TestHouse house;
  ShownMessages said;
  TPolozka_Row item = Field("2");
  TFiltryNovePodm editor(tbSTUD, item);
  editor.edPolozkaShoda.SetText("Nov");
  editor.rbObsahuje.SetChecked(true);
  editor.chbDiakritika.SetChecked(false);
  editor.btnPridajTyp3.Click();
  // O comes from rbObsahuje, where rbZacina gives Z and rbRovna R; the N after it replaces D
  // because chbDiakritika is off.
  CHECK(Chosen(editor) == "~%Nov%|ONN|Nov|");
  CHECK_FALSE(editor.chbSablona.Enabled());

  // Another button is switched on first, so that the double click really has to bring rbObsahuje
  // back. It also takes the condition off the list, which enables the template box again.
  editor.rbZacina.SetChecked(true);
  editor.lvPodminky.OnDblClick(&editor.lvPodminky);
  CHECK(editor.edPolozkaShoda.Text() == "Nov");
  CHECK(editor.rbObsahuje.Checked());
  CHECK(editor.chbSablona.Enabled());

  editor.btnPridajTyp4.Click();
  CHECK(said.Take() == "Alespon jedna z hodnot musí být vyplněna.");
  editor.chbNegace.SetChecked(true);
  editor.chbVyplneno.SetChecked(true);
  editor.chbNevyplneno.SetChecked(true);
  CHECK_FALSE(editor.chbVyplneno.Checked());
  editor.BOK.Click();
  editor.Store(item);
  CHECK_FALSE(item.negace);  // of nothing
  CHECK(item.PodminkyText == "Nevyplněno");
}

TEST_CASE("conditions: a value that stands typed beside chosen ones is asked about; one that was put back is not") {
  TestHouse house;
  ShownMessages said({ "Ne", "Ano" });
  TFiltryNovePodm editor(tbSTUD, Field("2"));
  editor.Show();
  editor.pcMoznosti.SelectPage(editor.tsRozsah);
  editor.edPolozkaShoda.SetFocus();
  Type("BINF");
  Press("Enter");
  // BINF returns to its field without being typed there again, so the OK below must not ask about
  // it.
  editor.lvPodminky.OnDblClick(&editor.lvPodminky);
  editor.edHodnota1.SetText("A");
  editor.btnPridajTyp4.Click();
  editor.BOK.Click();
  CHECK(said.Take() == "");

  editor.edPolozkaShoda.SetFocus();
  Press("Ctrl+A");
  Type("BMAT");
  // Ne has to leave ModalResult at mrNone, Ano has to give mrOk. The reset before each click keeps
  // the result of an earlier click from passing for this one's.
  for (const int result : { mrNone, mrOk }) {
    editor.ModalResult = mrNone;
    editor.BOK.Click();
    CHECK(said.Take() == "Hodnota \"BMAT\" není mezi vybranými podmínkami. Pokračovat bez ní ?");
    CHECK(editor.ModalResult == result);
  }
}

TEST_CASE(
    "conditions: codes, variants and those used before are added and taken back; what is no longer offered is left out") {
  // Four earlier conditions are stored, but two are offered: the code ? and variant 91, made for
  // faculty 90020, are left out although their counts, 9 and 8, are the highest.
  TestHouse house(
      "insert into VARIANTY (ID, TABULKA, CISLO, FAKULTA, NAZEV, SQL)"
      " values (90, 'STUD', '21', '*', 'zapsal předmět v roce',"
      " 'SIDENT in (select ZIDENT from ZKOUS where ZPOVINN like \"@N0předmět%\" and ZSKR = @R4rok)');"
      "insert into VARIANTY (ID, TABULKA, CISLO, FAKULTA, NAZEV, SQL)"
      " values (91, 'STUD', '21', '90020', 'jiné fakulty', '1=1');"
      "insert into FILTRYZADANIHIST (FOIDENT, TABULKA, TYP, CISLO, HODNOTA1, TYPPODM, POCET)"
      " values (2, 'STUD', 'P', '21', 'S', 1, 1);"
      "insert into FILTRYZADANIHIST (FOIDENT, TABULKA, TYP, CISLO, HODNOTA1, TYPPODM, POCET)"
      " values (2, 'STUD', 'P', '21', '?', 1, 9);"
      "insert into FILTRYZADANIHIST (FOIDENT, TABULKA, TYP, CISLO, IDENTIFIKATOR, TYPPODM, POCET)"
      " values (2, 'STUD', 'P', '21', '1', 2, 5);"
      "insert into FILTRYZADANIHIST (FOIDENT, TABULKA, TYP, CISLO, IDENTIFIKATOR, TYPPODM, POCET)"
      " values (2, 'STUD', 'P', '21', '91', 2, 8)");
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said;
  TFiltryNovePodm editor(tbSTUD, Field("21"));
  REQUIRE(editor.lvOblibene.Count() == 2);
  CHECK(editor.lvOblibene[0].Caption() == "studující");
  // The favourite and the code in lvCiselnik stand for one condition: checking the first marks the
  // second, and clearing the second removes the condition and both marks.
  editor.lvOblibene[1].SetChecked(true);
  CHECK(Chosen(editor) == "S   (studuje)||S|");
  ListItem* code = nullptr;
  for (const auto& each : editor.lvCiselnik.ListItems()) {
    if (each->Caption() == "S") code = each.get();
  }
  REQUIRE(code);
  CHECK(code->Checked());
  code->SetChecked(false);
  CHECK(Chosen(editor) == "");
  CHECK_FALSE(editor.lvOblibene[1].Checked());

  // The text behind @N0 becomes the caption of the first argument. The x is refused as a year and
  // nothing is added; with 2025, OK alone adds the variant. Only the marker is replaced, so the
  // percent sign behind it stays and gives "12%".
  editor.lvVarianty.SetItemIndex(editor.lvVarianty.Count() - 1);
  CHECK(editor.LArg1.Caption() == "předmět");
  editor.EArg1.SetText("12");
  editor.EArg2.SetText("x");
  editor.btnPridajTyp2.Click();
  CHECK(said.Take() != "");
  CHECK(Chosen(editor) == "");
  editor.EArg2.SetText("2025");
  editor.BOK.Click();
  CHECK(Chosen(editor) == "zapsal předmět v roce(12,2025)||12|2025");
  CHECK(editor.lvPodminky[0].As<TPodm_Row>().SQL.endsWith("like \"12%\" and ZSKR = 2025)"));
}

TEST_CASE("conditions: codes of a list that is not held in memory come from the picker, each once") {
  TestHouse house(
      "insert into STUPR (KOD, NAZEV) values ('Z1', 'Biologie');"
      "insert into STUPR (KOD, NAZEV) values ('Z2', 'Chemie');"
      "insert into STUPR (KOD, NAZEV) values ('Z3', 'Fyzika')");
  LoadCodeListMetadata("TSTUDENT");
  TPolozka_Row item = Field("16");
  TFiltryNovePodm editor(tbSTUD, item);
  CHECK_FALSE(editor.tsCiselnik.TabVisible());
  editor.edPolozkaShoda.SetText("Z1");
  editor.rbRovna.SetChecked(true);
  editor.btnPridajTyp3.Click();
  // The hook must be in place before the click on btnVyberJinak, which opens the picker. Z1 is
  // already listed there and must end up in the conditions once, still with the RDP of its typed
  // entry; codes that come from the picker have that part empty.
  const auto before = std::exchange(AtModal, [](TForm& form) {
    auto& picker = dynamic_cast<TFNum&>(form);
    CHECK(picker.lbVyber.Items() == QStringList("Z1"));
    picker.Button1.Click();
    picker.Rows().Locate({ "KOD" }, { "Z2" });
    picker.Button1.Click();
    picker.BOk.Click();
  });
  editor.btnVyberJinak.Click();
  AtModal = [](TForm& form) {  // a further one without a mark
    auto& picker = dynamic_cast<TFNum&>(form);
    picker.Rows().Locate({ "KOD" }, { "Z3" });
    picker.BOk.Click();
  };
  editor.btnVyberJinak.Click();
  AtModal = before;
  CHECK(Chosen(editor) == "Z1   (Biologie)|RDP|Z1|\nZ2   (Chemie)||Z2|\nZ3   (Fyzika)||Z3|");
}

TEST_CASE("conditions: a whole code that is typed means that code alone, the beginning of codes all of them") {
  TestHouse house(
      "insert into STUPR (KOD, NAZEV) values ('BINF', 'Informatika');"
      "insert into STUPR (KOD, NAZEV) values ('BINFD', 'Informatika (distanční)')");
  LoadCodeListMetadata("TSTUDENT");
  TPolozka_Row item = Field("16");
  TFiltryNovePodm editor(tbSTUD, item);
  // BINF is a whole code and gets RDP, although BINFD begins with it too; BIN is none, so it
  // becomes the pattern BIN%.
  for (const char* typed : { "BINF", "BIN" }) {
    editor.edPolozkaShoda.SetText(typed);
    editor.btnPridajTyp3.Click();
  }
  editor.edPolozkaShoda.SetText("BINF");
  editor.rbZacina.SetChecked(true);  // said on purpose
  editor.btnPridajTyp3.Click();
  CHECK(Chosen(editor) == "BINF   (Informatika)|RDP|BINF|\nBIN%|ZDP|BIN|\nBINF%|ZDP|BINF|");
}
