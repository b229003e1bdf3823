// What windows call on themselves and on their grids.
#include <doctest/doctest.h>

#include "common/forms/form_entries.h"
#include "common/forms/form_texts.h"
#include "common/forms/grid_columns_and_drawing.h"
#include "common/forms/grid_hints.h"
#include "common/forms/grid_layout_store.h"
#include "common/forms/zoom_and_forms.h"
#include "platform/data/memory_table.h"
#include "platform/ui/user_hands.h"
#include "shell/session_state.h"
#include "test_house.h"

namespace {
// A window with one control of each kind that the helpers treat differently: labels, a password, a
// hidden entry, a memo, choices and a grid. Its single row holds a text with blanks at both ends,
// one of blanks alone, and a date.
struct FieldsWindow : TForm {
  UI(TLabel, LNazev, LKlic, LCislo)
  UI(TCheckBox, ChHotovo)
  UI(TEdit, ENazev, EdtHeslo, ESkryty)
  UI(TMemo, Memo)
  UI(TRadioGroup, Volba)
  UI(TDBGrid, Grid)
  MemoryTable Rows;
  // Declared after Rows, whose address it takes.
  DataSource Source{ &Rows };
  FieldsWindow() : TForm("FFields", "Pole") {
    Body({ Lines({ { LNazev("Název"), ENazev }, { LKlic("Klíč"), EdtHeslo }, { LCislo("&1. číslo"), ESkryty } }),
           ChHotovo, Memo, Volba, Fill(Grid) }, 500, 500);
    Volba.SetItems({ "ano", "ne" });
    ESkryty.SetVisible(false);
    for (const char* name : { "A", "B", "C", "ID" }) Rows.AddField(name, DataType::Text, 40);
    Rows.AddField("KDY", DataType::Date);
    Rows.Append({ " dlouhý text, který se do sloupce nevejde ", "   ", "x", "7", QDate(2026, 1, 2) });
    Rows.First();
    Grid.SetDataSource(&Source);
  }
};
}  // namespace

TEST_CASE("values of a window come back from text, hidden fields only when named, the password never") {
  FieldsWindow window;
  window.ENazev.SetText("a:b");
  window.EdtHeslo.SetText("tajné");
  window.ESkryty.SetText("skryté");
  window.ChHotovo.SetChecked(true);
  window.Memo.SetText("první\r\ndruhý");
  window.Volba.SetItemIndex(1);
  // A label is collected when it is named, without regard to case; LKlic and LCislo stay out. The
  // hidden entry is collected unasked, and the password is left out here already, so it cannot
  // come back later.
  const QStringList values = CollectFormValues(window, { "LNAZEV" });
  CHECK(values == QStringList{ "LNazev:Název", "ChHotovo:1", "ENazev:a:b", "ESkryty:skryté", "Memo:první\r\ndruhý",
                               "Volba:1", "__FAKULTA__:" + CurrentFaculty });
  for (const bool named : { false, true }) {
    FieldsWindow other;
    // The values are split at the first colon, so "ENazev:a:b" returns as a:b. The hidden entry is
    // filled in the second round, which names it.
    RestoreFormValues(values, other, named ? QStringList{ "ESkryty" } : QStringList());
    CHECK(other.ENazev.Text() == "a:b");
    CHECK(other.EdtHeslo.Text() == "");
    CHECK(other.ESkryty.Text() == (named ? "skryté" : ""));
    CHECK(other.ChHotovo.Checked());
    CHECK(other.Memo.Text() == "první\r\ndruhý");
    CHECK(other.Volba.ItemIndex() == 1);
  }
}

TEST_CASE("labels take the faculty's wording, cut to their room") {
  TestHouse house(
      "insert into WLANG (LMODUL, LNAME, LFAK, LDEF_CS, LVALUE_CS)"
      " values ('dipl_uc', 'Nazev', '90010', 'Název práce', 'Velmi dlouhý název závěrečné práce');"
      "insert into WLANG (LMODUL, LNAME, LFAK, LDEF_CS) values ('dipl', 'KLIC', '90010', 'Klíč 2')");
  FieldsWindow window;
  // The parts between the @ signs are the module, the name, the default wording and a last part
  // that is looked up later. Names are compared without regard to case: NAZEV finds the row Nazev.
  window.LNazev.Hint = "dipl_uc@NAZEV@Název@DNazev";
  // Too narrow for the faculty's wording, so that the caption must be cut and end in dots.
  window.LNazev.SetWidth(80);
  window.LKlic.Hint = "dipl@Klic@Klíč@";
  window.ChHotovo.Hint = "dipl@jiny@Hotovo@DHotovo";
  const QStringList modules = CollectWlangModules(window);
  // Two controls use dipl, yet the module is listed once.
  CHECK(modules == QStringList{ "dipl_uc", "dipl" });
  ApplyWlangTexts(window, modules);
  CHECK(window.LNazev.Caption().endsWith("..."));
  CHECK(window.LNazev.TextWidth(window.LNazev.Caption()) <= 80);
  CHECK((window.LNazev.ShowHint && window.LNazev.Hint == "Velmi dlouhý název závěrečné práce"));
  // The row of KLIC has no LVALUE_CS, so its LDEF_CS is taken; it fits, and no hint is needed.
  CHECK((window.LKlic.Caption() == "Klíč 2" && !window.LKlic.ShowHint));
  // WLANG has no row for this name, so the default in the hint is used.
  CHECK(window.ChHotovo.Caption() == "Hotovo");
  // The hint has been overwritten with the full wording by now, yet the last part is still found
  // by the name of the label.
  CHECK(FindWlangText("LNazev") == "DNazev");

  int asked = 0;
  const Event history = [&](TComponent*) { ++asked; };
  HookLabelHelp(window, history, "ZZZL_STUDIUM");
  Fire(window.LNazev.OnDblClick, &window.LNazev);
  Fire(window.LCislo.OnDblClick, &window.LCislo);  // its caption is an access key with a number
  CHECK(asked == 1);
  window.LKlic.SetCaption("?");
  HookLabelHelp(window, history, "ZZZL_NENI");
  // A label that shows nothing but a question mark is hidden when there is no history table for
  // it.
  CHECK(!window.LKlic.Visible());
}

TEST_CASE("entries are trimmed before a save; a memo of 4000 bytes takes no more") {
  FieldsWindow window;
  TrimDataSetFields(window.Rows);
  CHECK(window.Rows["B"].Text() == "   ");  // not edited
  window.Rows.Edit();
  // Now that the row is being edited, the outer blanks go, a text of blanks becomes null, and the
  // date is left alone.
  TrimDataSetFields(window.Rows);
  CHECK(window.Rows["A"].Text() == "dlouhý text, který se do sloupce nevejde");
  CHECK(window.Rows["B"].IsNull());
  CHECK(window.Rows["KDY"].Text() == "02.01.2026");
  window.Rows.Post();
  // This letter takes two bytes in UTF-8: 1500 of them are 3000 bytes, so there is still room and
  // the limit stays at 4000.
  window.Memo.SetText(QString(1500, QChar(0x159)));
  SetMemoMaxLengthUtf8(window.Memo, 4000);
  CHECK(window.Memo.MaxLength() == 4000);
  // 2000 letters fill the 4000 bytes, so the limit drops to the present length and nothing more
  // can be typed.
  window.Memo.SetText(QString(2000, QChar(0x159)));
  SetMemoMaxLengthUtf8(window.Memo, 4000);
  CHECK(window.Memo.MaxLength() == 2000);
}

TEST_CASE("a grid shows the listed columns, unless the user has arranged just these") {
  TestHouse house;
  FieldsWindow window;
  // Describes the visible columns from left to right as title=width, so that one comparison covers
  // choice, order and width.
  const auto shown = [&] {
    QStringList titles;
    for (const GridColumn* column : window.Grid.Columns()) {
      if (column->Visible()) titles << QString("%1=%2").arg(column->Title()).arg(column->Width());
    }
    return titles.join(' ').toStdString();
  };
  // The lists run in parallel, divided by semicolons; the width x is no number and becomes 10.
  const ColumnLists lists{ .Fields = "B;A", .Captions = "Druhý;První", .Widths = "50;x", .Alignments = "<;>" };
  SetupGridColumns(window.Grid, lists);
  CHECK(shown() == "Druhý=50 První=10");
  CHECK(window.Grid.FindColumn("A")->Alignment() == Align::Right);
  window.Grid.XMLColumn = "<DBgridCols><sloupec nazev='A'><poradi>0</poradi><sirka>90</sirka></sloupec></DBgridCols>";
  SetupGridColumns(window.Grid, lists);
  CHECK(shown() == "Druhý=50 První=10");  // it knows one of them only
  window.Grid.XMLColumn =
      "<DBgridCols><sloupec nazev='A'><poradi>0</poradi><sirka>90</sirka></sloupec><sloupec nazev='B'>"
      "<poradi>9</poradi><sirka>70</sirka></sloupec></DBgridCols>";
  SetupGridColumns(window.Grid, lists);
  CHECK(shown() == "První=90 Druhý=50");  // there is no place 9
  window.Grid.XMLColumn = "<DBgridCols><sloupec nazev='A'><poradi>1";
  // The XML breaks off in the middle: the answer is the sort index -1, and the grid keeps the
  // columns it had.
  CHECK(ApplyGridLayoutXml(window.Grid, *window.Grid.XMLColumn, "").Index == -1);
  CHECK(shown() == "První=90 Druhý=50");

  // Columns and sort order must survive the way to XML and back.
  const GridSort sort = ApplyGridLayoutXml(window.Grid, GridLayoutToXml(window.Grid, { "A desc", 3 }), "");
  CHECK((sort.Text == "A desc" && sort.Index == 3));
  SaveGridColumnsToDb("FFields", window.Grid);
  // Spoils one width, so that the 90 seen below can have come from the database alone.
  window.Grid.FindColumn("A")->SetWidth(20);
  LoadGridColumnsFromDb("FFields", window.Grid);
  CHECK(shown() == "První=90 Druhý=50");
}

TEST_CASE("a long entry is told in lines") {
  FieldsWindow window;
  window.Show();
  window.ENazev.SetWidth(200);
  Settle();
  // The text fits into the entry, so it gets no hint.
  SetWrappedHint(window.ENazev, "krátký", 100);
  CHECK(window.ENazev.Hint == "");
  // The text is too long for the entry but fits into a line of 300, so the hint has no break;
  // without a given width it is broken below.
  SetWrappedHint(window.ENazev, "Souhlasím se zpracováním svých osobních údajů", 300);
  CHECK(window.ENazev.Hint == "Souhlasím se zpracováním svých osobních údajů");
  SetWrappedHint(window.ENazev, "Souhlasím se zpracováním svých osobních údajů");
  CHECK(window.ENazev.Hint.contains("\r\n"));
}

TEST_CASE("sizes in code follow the zoom") {
  TestHouse house;
  SaveZoomLevel(1);
  CHECK(ZoomSize(50) == 55);
  // Growth goes in steps: 50 becomes 55, but 51 already jumps to 66.
  CHECK(ZoomSize(51) == 66);
  SaveZoomLevel(0);
  CHECK(ZoomSize(51) == 51);
}
