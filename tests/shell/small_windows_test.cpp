/*
 * Works through the small helper windows and the saved field values: window list, progress, lists
 * of lines and of errors, and the jump to a record. Some windows are single objects got by The()
 * and keep their state from test to test, so guards hide and empty them. Calls that wait for the
 * user are served in advance, either by Later(), which queues an action for the waiting loop, or
 * by the hook AtModal. The rest is done by setting controls and pressing buttons directly, then
 * reading which row or answer came out.
 */
#include <doctest/doctest.h>

#include <QFile>
#include <QTemporaryDir>
#include <QUrl>

#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/jump_window.h"
#include "platform/data/memory_table.h"
#include "platform/desktop/open_file.h"
#include "platform/ui/dialogs.h"
#include "shell/error_list_window.h"
#include "shell/progress_window.h"
#include "shell/rights.h"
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
  // A title goes with a function that finds its window. One that returns nullptr is left out, so
  // two of the three are listed, and the long title is cut to 44 characters.
  list.LBMoznosti = { { "Pokrok", [&] { return &progress; } },
                      { "Skok", [] { return nullptr; } },
                      { QString(50, 'x'), [&] { return &notes; } } };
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
  // The window in front, here the notes, is preselected at index 1, so a single Up reaches the
  // progress window.
  CHECK(list.LBOken.ItemIndex() == 1);
  Press("Up");
  Press("Enter");
  CHECK_FALSE(list.Visible());
  CHECK(ActiveForm() == &progress);
}

TEST_CASE("progress window: a batch learns of start, interruption and closing") {
  TFPokrok& progress = TFPokrok::The();
  // The click has to be queued beforehand, since WaitForStart() returns only after an answer. The
  // button BZmiz and the cross both mean that the batch must not run.
  Later([&] { progress.BZmiz.Click(); });
  CHECK_FALSE(progress.WaitForStart("Výpočet", "Spusťte výpočet", "&Spočítat"));
  CHECK_FALSE(progress.Visible());
  Later([&] { progress.Close(); });
  CHECK_FALSE(progress.WaitForStart("Výpočet", "Spusťte výpočet", "&Spočítat"));

  Later([&] { progress.btnPDF.Click(); });
  CHECK(progress.WaitForStart("Výpočet", "Spusťte výpočet", "&Spočítat"));
  CHECK(progress.AGenerujPDF);
  progress.BZmiz.SetEnabled(true);
  // The focus is left on BZmiz as after an earlier run. The next wait has to move it to the start
  // button, or the Enter below would dismiss the window instead of starting.
  progress.BZmiz.SetFocus();  // where the outcome was confirmed
  CHECK(progress.Close());
  Later([] { Press("Enter"); });
  CHECK(progress.WaitForStart("Výpočet", "Spusťte výpočet", "&Spočítat"));
  int done = 0;
  // Step() handles waiting clicks and tells whether to go on. When done reaches 3 the cancel is
  // queued; the next Step() meets it and returns false before the counter grows, so done stays 3.
  while (progress.Step(QString::number(done)) && ++done < 10) {
    if (done == 3) Later([&] { progress.BCancel.Click(); });
  }
  CHECK(done == 3);
  CHECK(progress.Close());

  progress.StartAtOnce("Výpočet");
  // Enter and Space pressed out of impatience must not interrupt a running batch; the shortcut
  // Alt+R does.
  for (const char* impatient : { "Enter", "Space" }) {
    Press(impatient);
    CHECK(progress.Step());
  }
  Press("Alt+R");
  CHECK_FALSE(progress.Step());
  CHECK(progress.Close());
}

TEST_CASE("list of lines: one is picked; a text is read only") {
  const TextList two = { .Lines = { "1Z", "1L" }, .Caption = "Semestr" };
  // Down moves from "1Z" to "1L" before the key under test, so an accepted choice differs from the
  // line selected at the start. Esc returns an empty text.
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
  // An empty list still opens, under a default caption, but nothing can be picked and so BOK is
  // disabled.
  AtModal = [](TForm& window) {
    CHECK(window.Caption() == "Výběr ze seznamu");
    CHECK_FALSE(dynamic_cast<TButton*>(window.FindComponent("BOK"))->Enabled());
    window.Close();
  };
  ShowTextList({});
  AtModal = nullptr;
}

TEST_CASE("list of lines: printing writes a file and opens it") {
  const QTemporaryDir folder;
  QString opened;
  // Checks the proposed name and then replaces it by a path in the temporary folder, so that
  // nothing is written elsewhere.
  AtDialog = [&](CommonDialog& dialog) {
    auto& file = dynamic_cast<FileDialog&>(dialog);
    CHECK(file.FileName == "TEXTY.txt");
    file.FileName = folder.filePath("seznam.txt");
    return true;
  };
  // Keeps the path instead of starting a program; the file is then read from the very place that
  // was handed to the desktop.
  OpenOnDesktop = [&](const QUrl& target) {
    opened = target.toLocalFile();
    return true;
  };
  AtModal = [](TForm& window) {
    dynamic_cast<TButton&>(*window.FindComponent("BTisk")).Click();
    window.Close();
  };
  const auto back = qScopeGuard([] {
    AtDialog = nullptr;
    OpenOnDesktop = nullptr;
    AtModal = nullptr;
  });
  ShowTextList({ .Lines = { "a", QString(300, 'b') }, .Print = true, .CloseMode = true });
  QFile file(opened);
  CHECK(file.open(QIODevice::ReadOnly));
  // Lines have a fixed width of 250: "a" is filled up with 249 spaces and the 300 letters are cut.
  CHECK(file.readAll() == "a" + QByteArray(249, ' ') + "\r\n" + QByteArray(250, 'b') + "\r\n");
}

TEST_CASE("list of errors: only Ano goes on after warnings") {
  TestHouse house("insert into KOA_DEFINICE (ID, INFO, INFO_EN) values (901, 'Chybí abstrakt', 'No abstract')");
  for (const auto& [keys, answer] : { std::pair("Enter", mrYes), { "Esc", mrNo } }) {
    TSeznamChyb window;
    // The list of numbers is text, and its second part is not a number. It must not get into the
    // query as a condition: the heading and the row for 901 are all there is.
    window.OtevriVarovani("901, 1 or 1=1", "Archivace");
    CHECK(window.sgSeznam.RowTexts(1) == QStringList{ " 1", "Chybí abstrakt" });
    CHECK(window.sgSeznam.RowCount() == 2);
    AtModal = [keys = keys](TForm&) { Press(keys); };
    CHECK(window.ShowModal() == answer);
    AtModal = nullptr;
  }
  TSeznamChyb window;
  // With false as the last argument the text comes from INFO_EN. Errors leave nothing to decide,
  // so even Esc gives mrOk, whereas for warnings it gives mrNo.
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
  // The names stand between stars and their case does not matter: NAZEV goes back to "a", while
  // INFO is not listed and keeps "y".
  RestoreFieldValues(row, saved, "*Nazev*");
  CHECK(row["NAZEV"].Text() == "a");
  CHECK(row["INFO"].Text() == "y");
  ShownMessages said;
  CHECK(GetSavedFieldValue("info", saved) == "b");
  // Once freed, a value is reported as missing and read as empty; the reading before it told
  // nothing.
  FreeFieldValues(saved);
  CHECK(GetSavedFieldValue("info", saved) == "");
  CHECK(said.Take() == "Nenalezena položka info v uložených hodnotách");
}

TEST_CASE("jump window: by surname, by the sort in force, by a bookmark") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  MemoryTable list;
  for (const char* column : { "SPRIJMENI", "SJMENO", "SSTAV", "SSKR", "SOBOR", "SROC", "SREF" })
    list.AddField(column, DataType::Text, 30);
  list.AddField("SIDENT", DataType::Number);
  list.Open();
  // The tests below count these rows from 0: Dvořák 0, Novák 1, Vanova 2, Nováková 3.
  list.Append({ "Dvořák", "Jan", "S", "2023", "BCES", "1", "", 11 });
  list.Append({ "Novák", "Petr", "Z", "2023", "BCES", "2", "", 12 });
  list.Append({ "Vanova", "Eva", "S", "2022", "BDEJ", "1", "", 13 });
  list.Append({ "Nováková", "Zuzana", "S", "2022", "BDEJ", "2", "", 14 });
  list.First();
  list["SPRIJMENI"].Group = 1;
  list["SOBOR"].Group = 2;
  // The captures copy the rights and sorts before the test changes them.
  const auto back = qScopeGuard([rights = CurrentRights, sorts = CurrentFilters[tbSTUD]] {
    CurrentRights = rights;
    CurrentFilters[tbSTUD] = sorts;
    TFSkok::The().Hide();
  });
  // An entry of the sort has its title padded to 54 characters and the column behind it, possibly
  // followed by a direction such as DESC.
  const auto field = [](const char* title, const char* column) { return QString(title).leftJustified(54) + column; };
  CurrentFilters[tbSTUD].AktualniPolozkyTrideni = { field("Obor", "SOBOR DESC NULLS LAST"), field("Ročník", "SROC") };
  TFSkok& window = TFSkok::The();

  // Bit n of the mask allows reading group n. With no bit the window does not open; with 0b011 the
  // surname of group 1 is readable but SOBOR of group 2 is not, so the box for the sort is hidden
  // until 0b111.
  CurrentRights.StudPolozkyCist = 0;
  ShowJumpWindow(list);
  CHECK_FALSE(window.Visible());
  CurrentRights.StudPolozkyCist = 0b011;
  ShowJumpWindow(list);
  CHECK(window.Visible());
  CHECK_FALSE(window.GroupBox1.Visible());
  CurrentRights.StudPolozkyCist = 0b111;
  ShowJumpWindow(list);
  CHECK(window.GroupBox1.Visible());

  // From is the row before the jump and To the row after it. "Nov" as next goes from 1 to 3, and
  // from 3 it finds nothing and stays. "novak" as an exact match ignores case and accents but
  // passes over Nováková.
  const struct {
    TRadioButton &Match, &Order;
    const char* Text;
    int From, To;
  } byName[] = {
    { window.RBZacina, window.RBPrvni, "Nov", 0, 1 },    { window.RBZacina, window.RBDalsi, "Nov", 1, 3 },
    { window.RBZacina, window.RBDalsi, "Nov", 3, 3 },    { window.RBZacina, window.RBPosledni, "Nov", 0, 3 },
    { window.RBObsahuje, window.RBPrvni, "anov", 0, 2 }, { window.RBStejne, window.RBPosledni, "novak", 0, 1 },
  };
  for (const auto& jump : byName) {
    CAPTURE(jump.Text);
    list.GoTo(jump.From);
    jump.Match.SetChecked(true);
    jump.Order.SetChecked(true);
    window.EJmeno.SetText(jump.Text);
    window.BJmeno.Click();
    CHECK(list.Row() == jump.To);
  }
  CHECK(window.LNenalezeno.Text() == "");
  ShownMessages said;
  window.EJmeno.SetText("Novk");
  window.BJmeno.Click();  // the list stands on the record of before, and the user must see it
  CHECK(said.Take() == "Nenalezeno");
  CHECK(list.Row() == 1);
  CHECK(window.LNenalezeno.Text() == "Nenalezeno");
  // The text that was not found is selected, so typing at once replaces it.
  CHECK((window.EJmeno.Focused() && window.EJmeno.SelectedText() == "Novk"));

  // The fields follow the sort in force and start with the values of the current row. A new SOBOR
  // empties the field behind it, whose old value belonged to the old SOBOR; BDEJ with 2 then leads
  // to row 3.
  list.First();
  CHECK(window.Edit[2].Text().toStdString() == "1");
  window.Edit[1].SetText("BDEJ");
  CHECK(window.Edit[2].Text().isEmpty());
  window.Edit[2].SetText("2");
  window.BHodnoty.Click();
  CHECK(list.Row() == 3);

  window.BPridatZalozkuClick();
  CHECK(window.GZalozky.LBZalozky.SelectedItem().toStdString() == "Nováková,Zuzana S      BDEJ     2            14");
  list.First();
  window.GZalozky.BZalozka.Click();
  CHECK(list.Row() == 3);
  list.First();
  // This bookmark ends in 14 as Nováková's does, but belongs to someone else. The number alone
  // must not be enough, so the list stays on row 0.
  window.GZalozky.LBZalozky.SetItems({ "Malá,Jana         2027 BDEJ     0            14" });  // of an application
  window.GZalozky.LBZalozky.SetItemIndex(0);
  window.GZalozky.BZalozka.Click();
  CHECK(list.Row() == 0);
  CHECK(window.LNenalezeno.Text() == "Nenalezeno");
  list.GoTo(2);
  list.Edit();
  // With state and year empty the bookmark has gaps in its columns, and it must still lead back to
  // row 2.
  for (const char* column : { "SSTAV", "SROC" }) list[column].Clear();  // newly admitted
  list.Post();
  window.BPridatZalozkuClick();
  list.First();
  window.GZalozky.BZalozka.Click();
  CHECK(list.Row() == 2);
  window.GZalozky.BSmazatZalozku.Click();
  list.GoTo(3);
  // Two bookmarks were left, so the second deletion needs a selection of its own. With none
  // remaining, the jump button must leave the list on row 3.
  window.GZalozky.LBZalozky.SetItemIndex(0);
  window.GZalozky.BSmazatZalozku.Click();
  CHECK(window.GZalozky.LBZalozky.Count() == 0);
  window.GZalozky.BZalozka.Click();
  CHECK(list.Row() == 3);
}

TEST_CASE("progress: the Enter of a value that was typed past its button starts no run, a click does") {
  TFPokrok& progress = TFPokrok::The();
  const auto back = qScopeGuard([&] { progress.Hide(); });
  progress.BPracuj.SetEnabled(true);
  progress.Show();
  progress.BPracuj.SetFocus();
  // The digits and the space land on the focused button, where a Space would normally press it.
  // The button is disabled once a run starts, so its state shows whether typing began one.
  Type("12 1");
  Press("Enter");
  CHECK(progress.BPracuj.Enabled());
  ClickOn(progress.BPracuj);
  CHECK_FALSE(progress.BPracuj.Enabled());
}
