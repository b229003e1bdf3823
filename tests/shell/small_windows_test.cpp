#include <doctest/doctest.h>

#include "shell/error_list_window.h"
#include "shell/progress_window.h"
#include "shell/saved_field_values.h"
#include "shell/scratch_memo_window.h"
#include "shell/text_list_window.h"
#include "shell/window_list_window.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

TEST_CASE("window list: F9 lists the open windows, the chosen one comes to the front") {
  TFNotysek& notes = TFNotysek::The();
  TFPokrok& progress = TFPokrok::The();
  TFOkna& list = TFOkna::The();
  list.LBMoznosti = { { "Pokrok", [&] { return &progress; } }, { "Skok", [] { return nullptr; } }, { QString(50, 'x'), [&] { return &notes; } } };
  const auto back = qScopeGuard([&] {
    list.LBMoznosti.clear();
    notes.Hide();
    progress.Hide();
  });
  progress.Show();
  notes.Show();
  ProcessMessages();
  Press("F9");
  CHECK(list.Visible());
  CHECK(list.LBOken.Items() == QStringList{ "Pokrok", QString(44, 'x') });
  CHECK(list.LBOken.ItemIndex() == 1);
  Press("Up");
  Press("Enter");
  CHECK_FALSE(list.Visible());
  CHECK(ActiveForm() == &progress);
}

TEST_CASE("progress window: a batch learns of start, interruption and closing") {
  TFPokrok& progress = TFPokrok::The();
  Later([&] { progress.BZmiz.Click(); });
  CHECK_FALSE(progress.WaitForStart("Výpočet", "Spusťte výpočet"));
  CHECK_FALSE(progress.Visible());
  Later([&] { progress.Close(); });
  CHECK_FALSE(progress.WaitForStart("Výpočet", "Spusťte výpočet"));

  Later([&] { progress.btnPDF.Click(); });
  CHECK(progress.WaitForStart("Výpočet", "Spusťte výpočet"));
  CHECK(progress.AGenerujPDF);
  int done = 0;
  while (progress.Step(QString::number(done)) && ++done < 10) {
    if (done == 3) Later([&] { progress.BCancel.Click(); });
  }
  CHECK(done == 3);
  CHECK(progress.Close());
}

TEST_CASE("list of lines: one is picked; a text is read only") {
  const TextList two = { .Lines = { "1Z", "1L" }, .Caption = "Semestr" };
  const auto with = [](const char* keys, const TextList& list) {
    AtModal = [&](TForm&) {
      Press("Down");
      Press(keys);
    };
    const auto back = qScopeGuard([] { AtModal = nullptr; });
    return ShowTextList(list).toStdString();
  };
  CHECK(with("Enter", two) == "1L");
  CHECK(with("Esc", two) == "");
  CHECK(with("Esc", { .Lines = two.Lines, .CloseMode = true }) == "");
  AtModal = [](TForm& window) {
    CHECK(window.Caption() == "Výběr ze seznamu");
    CHECK_FALSE(dynamic_cast<TButton*>(window.FindComponent("BOK"))->Enabled());
    window.Close();
  };
  ShowTextList({});
  AtModal = nullptr;
}

TEST_CASE("list of errors: only Ano goes on after warnings") {
  TestHouse house("insert into KOA_DEFINICE (ID, INFO, INFO_EN) values (901, 'Chybí abstrakt', 'No abstract')");
  for (const auto& [keys, answer] : { std::pair("Enter", mrYes), { "Esc", mrNo } }) {
    TSeznamChyb window;
    window.OtevriVarovani("901, 1 or 1=1", "Archivace");
    CHECK(window.sgSeznam.RowTexts(1) == QStringList{ " 1", "Chybí abstrakt" });
    CHECK(window.sgSeznam.RowCount() == 2);
    AtModal = [keys = keys](TForm&) { Press(keys); };
    CHECK(window.ShowModal() == answer);
    AtModal = nullptr;
  }
  TSeznamChyb window;
  window.OtevriChyby("901", "Archivace", false);
  CHECK(window.sgSeznam.Cell(1, 1) == "No abstract");
  AtModal = [](TForm&) { Press("Esc"); };
  CHECK(window.ShowModal() == mrOk);
  AtModal = nullptr;
}

TEST_CASE("saved field values: some or all go back, a missing one is told") {
  TestHouse house("insert into KOA_DEFINICE (ID, NAZEV, INFO) values (901, 'a', 'b')");
  Query row;
  row.SetSql("select ID, NAZEV, INFO from KOA_DEFINICE where ID = 901");
  row.Open();
  SavedFieldValues saved = SaveFieldValues(row);
  row["NAZEV"].Set("x");
  row["INFO"].Set("y");
  RestoreFieldValues(row, saved, "*Nazev*");
  CHECK(row["NAZEV"].Text() == "a");
  CHECK(row["INFO"].Text() == "y");
  ShownMessages said;
  CHECK(GetSavedFieldValue("info", saved) == "b");
  FreeFieldValues(saved);
  CHECK(GetSavedFieldValue("info", saved) == "");
  CHECK(said.Take() == "Nenalezena položka info v uložených hodnotách");
}
