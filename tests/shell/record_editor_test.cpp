/*
 * Runs a record editor in a small window over a real table, to show that a change is stored whole
 * or not at all. The editor takes the rows, the buttons and the callbacks; OK calls Check and then
 * Store, and Návrat gives the edit up after a question. The tests type and click as a user would,
 * then read the database directly, because the window alone could show values that were never
 * stored.
 */
#include "shell/record_editor.h"

#include <doctest/doctest.h>

#include "all_or_nothing.h"
#include "common/sql/row_helpers.h"
#include "failing_statement.h"
#include "shell/base_window.h"
#include "shown_messages.h"
#include "user_hand.h"

namespace {

const QString kGoods = R"(
  create table GOODS (ID number not null primary key, NAME varchar2(20), PRICE number);
  create table MOVES (NAME varchar2(20));
  insert into GOODS values (1, 'ink', 10);
  insert into GOODS values (2, 'pen', 20))";

// Its check looks something up and swallows a failure; its save writes a second table.
struct GoodsWindow : TVanteroForm {
  // The controls stand before Editor because its initializer refers to them. Added gives a new row
  // the key 3, which is free since the table starts with 1 and 2.
  UI(TOraQuery, Goods)
  UI(TDBGrid, List)
  UI(TPanel, Fields)
  UI(TDBEdit, EditNAME, EditPRICE)
  UI(TButton, New, Edit, Delete, Print, Ok, Cancel)
  RecordEditor Editor{ { .Rows = Goods,
                         .Key = "ID",
                         .Ok = Ok,
                         .Cancel = Cancel,
                         .New = &New,
                         .Edit = &Edit,
                         .Delete = &Delete,
                         .Grid = &List,
                         .Fields = &Fields,
                         .FirstField = &EditNAME,
                         .Added = [this] { Goods["ID"].Set(3); },
                         .Save = { .Check = [this] { return Check(); },
                                   .Store = [this](QStringList&) { Store(); } } } };

  GoodsWindow() : TVanteroForm("FGoods", "Zboží") {
    Body({ List, In(Fields, { EditNAME, EditPRICE }), Row({ New, Edit, Delete, Print, Ok, Cancel }) });
    Goods.SetSql("select * from GOODS order by NAME");
    Goods.Open();
    Editor.Start();
    Show();
    ProcessMessages();
  }
  bool Check() {
    // An empty price is filled with the number of rows in the table, so a row added to the first
    // two gets 2.
    if (Goods["PRICE"].IsNull()) Goods["PRICE"].Set(CountQueryRows("select * from GOODS"));
    return true;
  }
  void Store() {
    // The row is posted first and MOVES written second; a failure of the second must take the
    // first back as well.
    Goods.Post();
    InsertRow({ .Table = "MOVES", .Values = { { "NAME", Goods["NAME"].Text() } } });
  }
};

}  // namespace

TEST_CASE("record editor: an edit ends only by OK or by a confirmed Návrat") {
  TestHouse house(kGoods);
  // The first "Ne" answers the closing of the window, the second the first Esc, and "Ano" the
  // second Esc, which restores "ink".
  ShownMessages said({ "Ne", "Ne", "Ano" });
  GoodsWindow window;
  CHECK(window.EditNAME.ReadOnly());
  window.Edit.Click();
  Type("oil");
  CHECK_FALSE(window.Print.Enabled());
  // Moving away or closing the rows would lose the edit silently, so both throw while it lasts.
  CHECK_THROWS_AS(window.Goods.Next(), Error);
  CHECK_THROWS_AS(window.Goods.Close(), Error);
  CHECK_FALSE(window.Close());
  Press("Esc");
  CHECK(window.EditNAME.Text() == "oil");
  Press("Esc");
  CHECK(window.EditNAME.Text() == "ink");
  CHECK(window.Print.Enabled());
  said.Take();

  window.New.Click();
  Type("zip");
  Press("Tab");
  Type("x");
  // The bad number keeps the edit open, so the price can be typed again and confirmed.
  CHECK(ErrorsShown([] { Press("Enter"); }) == "\"x\" není číslo (PRICE).");
  window.EditPRICE.SelectAll();
  Type("5");
  Press("Enter");
  CHECK_FALSE(window.Editor.Editing());
  // Rows are sorted by NAME and counted from 0: ink, pen, zip. First() then goes to ink, the one
  // that is deleted.
  CHECK(window.Goods.Row() == 2);
  window.Goods.First();
  window.Delete.Click();
  CHECK(said.Take() == "Zrušit vybraný záznam ?");
  CHECK(house.Rows("select * from GOODS order by ID") == QStringList{ "2|pen|20", "3|zip|5" });
}

TEST_CASE("record editor: a statement that fails in the check or in the save refuses it") {
  TestHouse house(kGoods);
  ShownMessages said({ "Ano" });
  GoodsWindow window;
  // Starts each attempt from what the table really holds, and leaves the price empty so that Check
  // has to run its query.
  const auto type = [&] {
    window.Goods.Refresh();
    window.New.Click();
    Type("zip");
  };
  CHECK(CheckAllOrNothing(house, { .Row = window.Goods, .Type = type, .Save = [&] { window.Ok.Click(); } }) >= 4);
  CHECK(house.Value("select PRICE from GOODS where ID = 3") == "2");

  window.Goods.First();
  // The failing statement moves on by one with each try. Once n is beyond the last statement of a
  // deletion nothing fails, the record goes and the loop ends.
  for (int n = 1; window.Goods.Count() == 3; ++n) {  // the user tries again until the record is gone
    const FailingStatement failing(house, n);
    window.Delete.Click();
  }
  CHECK(house.Rows("select NAME from GOODS order by ID") == QStringList{ "pen", "zip" });
}

TEST_CASE("record editor: a colleague's save is overwritten only by a second OK") {
  TestHouse house(kGoods);
  ShownMessages said;
  GoodsWindow window;
  window.Edit.Click();
  Type("oil");
  house.Run("update GOODS set NAME = 'gum', PRICE = 11 where ID = 1");
  window.Ok.Click();
  // The first OK stores nothing and says what the colleague changed. The typed "oil" stays, while
  // the untouched price takes over his 11, so the second OK writes both.
  CHECK(said.Take().find("Záznam mezitím změnil jiný uživatel.\nNAME: nyní \"gum\"") != std::string::npos);
  CHECK(window.EditNAME.Text() == "oil");
  CHECK(window.EditPRICE.Text() == "11");
  CHECK(house.Value("select NAME from GOODS where ID = 1") == "gum");
  window.Ok.Click();
  CHECK(house.Rows("select * from GOODS order by ID") == QStringList{ "1|oil|11", "2|pen|20" });
}
