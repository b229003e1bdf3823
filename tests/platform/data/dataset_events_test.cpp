// What windows rely on: which hooks run in which order, what state follows, and what the controls are told.
#include <doctest/doctest.h>

#include <QScopedValueRollback>

#include "platform/data/data_source.h"
#include "platform/data/memory_table.h"
#include "platform/house.h"

namespace {
// A table of three rows that writes down whatever happens to it.
struct Watched {
  QStringList Log;
  MemoryTable Table;
  DataSource Source;

  // The rows are 1 a, 2 b and 3 c. The table is closed again before the hooks are set, so filling
  // it leaves nothing in the log.
  Watched() : Source(&Table) {
    Table.AddField("ID", DataType::Number);
    Table.AddField("NAME", DataType::Text, 10);
    Table.AddCalculated("SHOWN", DataType::Text);
    for (int i = 1; i <= 3; ++i) Table.Append({ i, QString(QChar('a' + i - 1)) });
    Table.Close();
    const std::pair<Hook*, const char*> hooks[] = {
      { &Table.BeforeOpen, "BeforeOpen" },     { &Table.AfterOpen, "AfterOpen" },
      { &Table.BeforeClose, "BeforeClose" },   { &Table.AfterClose, "AfterClose" },
      { &Table.BeforeEdit, "BeforeEdit" },     { &Table.AfterEdit, "AfterEdit" },
      { &Table.BeforeInsert, "BeforeInsert" }, { &Table.AfterInsert, "AfterInsert" },
      { &Table.BeforePost, "BeforePost" },     { &Table.AfterPost, "AfterPost" },
      { &Table.BeforeCancel, "BeforeCancel" }, { &Table.AfterCancel, "AfterCancel" },
      { &Table.BeforeDelete, "BeforeDelete" }, { &Table.AfterDelete, "AfterDelete" },
      { &Table.AfterScroll, "AfterScroll" }
    };
    for (const auto& [hook, name] : hooks) *hook = [this, name = name] { Log << name; };
    // Without a field the whole row may have changed, and the log says "row".
    Source.OnDataChange = [this](Field* field) { Log << (field ? "changed " + field->Name : "row"); };
  }

  void Do(const QString& action) {
    if (action == "open") Table.Open();
    if (action == "close") Table.Close();
    if (action == "refresh") Table.Refresh();
    if (action == "edit") Table.Edit();
    if (action == "insert") Table.Insert();
    if (action == "post") Table.Post();
    if (action == "cancel") Table.Cancel();
    if (action == "delete") Table.Delete();
    if (action == "next") Table.Next();
    if (action == "last") Table.Last();
    if (action.startsWith("name=")) Table["NAME"].Set(action.mid(5));
    if (action == "hold") {
      // While this lives, the controls are told nothing, though the hooks run as usual; one "row"
      // follows when it ends.
      const Dataset::Hold still(Table);
      Table.Last();
      Table["NAME"].Set("held");
      Table.Post();
      Table.First();
    }
  }

  // RowScope gives the current row back after each turn, so Row() can still be checked afterwards.
  // An empty name shows as two blanks in a row: "a  b c".
  QString Names() {
    QStringList names;
    for (int row = 0; row < Table.Count(); ++row) {
      const Dataset::RowScope at(Table, row);
      names << Table["NAME"].Text();
    }
    return names.join(' ');
  }
};
}  // namespace

TEST_CASE("each action runs its hooks in order and leaves its state") {
  // Before brings the table into its starting state, and only what Action does is compared with
  // Log. State, Names and Row are those after Action; a closed table has no names and the row -1.
  struct Case {
    const char *Before, *Action, *Log;
    DatasetState State;
    const char* Names;
    int Row;
  };
  using enum DatasetState;
  // Moving on posts an edit that changed something and cancels one that did not: compare "next"
  // after "open name=x" and after "open edit". Setting the value that is already there, as in
  // name=a, counts as no change. An untouched insert is cancelled in the same way, and deleting it
  // only cancels it, so that b stays. Closing does not post: it reports a changed edit as lost and
  // runs neither the post nor the cancel hooks.
  const Case cases[] = {
    { "", "open", "BeforeOpen row AfterOpen AfterScroll", Browse, "a b c", 0 },
    { "open", "open", "", Browse, "a b c", 0 },
    { "open", "edit", "BeforeEdit AfterEdit", Edit, "a b c", 0 },
    { "open", "name=x", "BeforeEdit AfterEdit changed NAME", Edit, "x b c", 0 },
    { "open edit", "name=a", "", Edit, "a b c", 0 },
    { "open name=x", "post", "BeforePost row AfterPost", Browse, "x b c", 0 },
    { "open name=x", "cancel", "BeforeCancel row AfterCancel", Browse, "a b c", 0 },
    { "open name=x", "next", "BeforePost row AfterPost row AfterScroll", Browse, "x b c", 1 },
    { "open edit", "next", "BeforeCancel row AfterCancel row AfterScroll", Browse, "a b c", 1 },
    { "open next", "insert", "BeforeInsert row AfterInsert AfterScroll", Insert, "a  b c", 1 },
    { "open name=x", "insert", "BeforePost row AfterPost BeforeInsert row AfterInsert AfterScroll", Insert, " x b c",
      0 },
    { "open next insert name=n", "post", "BeforePost row AfterPost", Browse, "a n b c", 1 },
    { "open next insert name=n", "cancel", "BeforeCancel row AfterCancel", Browse, "a b c", 1 },
    { "open next insert", "last", "BeforeCancel row AfterCancel row AfterScroll", Browse, "a b c", 2 },
    { "open next insert", "delete", "BeforeCancel row AfterCancel", Browse, "a b c", 1 },
    { "open last", "delete", "BeforeDelete row AfterDelete AfterScroll", Browse, "a b", 1 },
    { "open last", "next", "", Browse, "a b c", 2 },
    { "open name=x", "close", "BeforeClose lost row AfterClose", Closed, "", -1 },
    { "open edit", "close", "BeforeClose row AfterClose", Closed, "", -1 },
    { "open last", "refresh", "row", Browse, "a b c", 2 },
    { "open", "hold", "AfterScroll BeforeEdit AfterEdit BeforePost AfterPost AfterScroll row", Browse, "a b held", 0 },
    { "open", "post", "", Browse, "a b c", 0 },
  };
  for (const Case& one : cases) {
    CAPTURE(one.Before);
    CAPTURE(one.Action);
    Watched watched;
    // The handler from main would fail the test at a lost edit, which is expected here; the
    // rollback puts it back after each case.
    const QScopedValueRollback logged(Dataset::AtLostEdit);
    Dataset::AtLostEdit = [&](const Dataset&) { watched.Log << "lost"; };
    // An empty Before splits into one empty action, for which Do does nothing.
    for (const QString& action : QString(one.Before).split(' ')) watched.Do(action);
    watched.Log.clear();
    watched.Do(one.Action);
    CHECK(watched.Log.join(' ').toStdString() == one.Log);
    CHECK(watched.Table.State() == one.State);
    CHECK(watched.Names().toStdString() == one.Names);
    CHECK(watched.Table.Row() == one.Row);
  }
}

TEST_CASE("a hook that refuses leaves everything as it was") {
  Watched watched;
  MemoryTable& table = watched.Table;
  table.Open();
  table.BeforeEdit = table.BeforeInsert = table.BeforeDelete = [] { throw Abort(); };
  CHECK_THROWS_AS(table.Edit(), Abort);
  // Set on a row that is only browsed begins an edit first, so BeforeEdit can refuse it too.
  CHECK_THROWS_AS(table["NAME"].Set("x"), Abort);
  CHECK_THROWS_AS(table.Insert(), Abort);
  CHECK_THROWS_AS(table.Delete(), Abort);
  CHECK(table.State() == DatasetState::Browse);
  CHECK(watched.Names() == "a b c");

  table.BeforeEdit = {};
  // Next has to post the changed row before it can move. The hook writes to the row and then
  // refuses, which must leave the edit open on row 0 with the typed name and the old value still
  // known.
  table.BeforePost = [&] {
    table["ID"].Set(100);
    throw Abort();
  };
  table["NAME"].Set("typed");
  CHECK_THROWS_AS(table.Next(), Abort);
  CHECK(table.State() == DatasetState::Edit);
  CHECK(table.Row() == 0);
  CHECK(table["NAME"].Text() == "typed");
  CHECK(table["NAME"].OldValue() == "a");

  table.BeforePost = {};
  // Set opens the edit, the hook cancels it at once, and Set must then throw instead of writing
  // into a row that is not being edited. "typed" stays, as it was posted just before.
  table.AfterEdit = [&] { table.Cancel(); };  // a window that lets nobody edit now
  table.Post();
  CHECK_THROWS_AS(table["NAME"].Set("x"), Abort);
  CHECK(table["NAME"].Text() == "typed");
}

TEST_CASE("calculated columns are kept for each row until something changes") {
  Watched watched;
  MemoryTable& table = watched.Table;
  // Counts the calculations: reading row 2 twice and row 0 once must take two runs, not three.
  int runs = 0;
  table.CalcFields = [&] {
    ++runs;
    table["SHOWN"].Set(table["ID"].Text() + table["NAME"].Text());
  };
  table.Open();
  const auto shown = [&](int row) {
    const Dataset::RowScope at(table, row);
    return table["SHOWN"].Text();
  };
  CHECK(shown(2) == "3c");
  CHECK(shown(2) == "3c");
  CHECK(shown(0) == "1a");
  CHECK(runs == 2);
  CHECK(table.Row() == 0);
  // Both the change and its cancelling make the kept value stale, so SHOWN goes from 1a to 1x and
  // back.
  table["NAME"].Set("x");
  CHECK(shown(0) == "1x");
  table.Cancel();
  CHECK(table["SHOWN"].Text() == "1a");
  // Locate finds calculated values too. All the given columns must match in one row: ID 1 and the
  // name b belong to different rows, so the next search fails and leaves the current row where it
  // was.
  CHECK(table.Locate({ "SHOWN" }, { "2b" }));
  CHECK(table.Row() == 1);
  CHECK_FALSE(table.Locate({ "ID", "NAME" }, { "1", "b" }));
  CHECK(table.Row() == 1);

  // One column may be built on another; a fault is told once, not for every painted row.
  table.AddCalculated("TWICE", DataType::Text);
  int told = 0;
  // ReportError is global, so the other tests need it back even if this one ends early.
  const auto back = qScopeGuard([report = ReportError] { ReportError = report; });
  ReportError = [&](const std::exception&) { ++told; };
  // TWICE reads SHOWN within the same run, so SHOWN has to be set first. Rows with the ID 2 and 3
  // throw after their values are set: the values are kept, and the two faults make one report.
  table.CalcFields = [&] {
    table["SHOWN"].Set(table["NAME"].Text());
    table["TWICE"].Set(table["SHOWN"].Text() + table["SHOWN"].Text());
    if (table["ID"].AsInt() > 1) throw Error("no more");
  };
  table.Refresh();
  const Dataset::RowScope first(table, 0);
  CHECK(table["TWICE"].Text() == "aa");
  CHECK(shown(1) == "b");
  CHECK(shown(2) == "c");
  CHECK(told == 1);
}

TEST_CASE("text still in an editor is in the row before it is posted") {
  // Stands for a control whose text has not reached the field yet; the dataset asks for it through
  // StoreTypedText. It must be destroyed before the table, since its destructor calls Unwatch on
  // it.
  struct Editor : DatasetWatcher {
    MemoryTable& Table;
    QString Typed;
    explicit Editor(MemoryTable& table) : Table(table) { Table.Watch(this); }
    ~Editor() override { Table.Unwatch(this); }
    void StoreTypedText() override { Table["NAME"].Set(Typed); }
  };
  Watched watched;
  Editor editor(watched.Table);
  watched.Table.Open();
  watched.Table.Edit();
  editor.Typed = "late";
  // Typed text must be fetched even while the controls are told nothing. It also has to come
  // before Next decides: without it the edit has no change and would be cancelled, not posted.
  const Dataset::Hold still(watched.Table);
  watched.Table.Next();
  CHECK(watched.Names() == "late b c");
}

TEST_CASE("fields take what people type and give it back as each caller needs it") {
  MemoryTable table;
  table.AddField("N", DataType::Number);
  table.AddField("D", DataType::Date);
  table.AddField("T", DataType::Text, 20);
  table.Append({ {}, {}, {} });
  table.Edit();
  struct Case {
    const char* Column;
    QVariant Given;
    const char* Text;
  };
  // Numbers may have a decimal comma, blanks between thousands or leading zeros, and come back
  // with a point: "1 234,50" gives 1234.5. A date shows its time only if it has one. Empty text
  // makes any of the columns null, while blanks around a text are kept.
  const Case cases[] = {
    { "N", "1,5", "1.5" },
    { "N", "1 234,50", "1234.5" },
    { "N", "007", "7" },
    { "N", "-,5", "-0.5" },
    { "N", 0.1 + 0.2, "0.3" },
    { "N", 12345678901234LL, "12345678901234" },
    { "N", "", "" },
    { "D", "1.2.2024", "01.02.2024" },
    { "D", "1.2.2024 8:30", "01.02.2024 08:30:00" },
    { "D", QDate(1348, 1, 1), "01.01.1348" },
    { "D", QDateTime(), "" },
    { "T", QDate(2024, 12, 31), "31.12.2024" },
    { "T", 2.50, "2.5" },
    { "T", "  příliš ", "  příliš " },
    { "T", "", "" },
  };
  for (const Case& one : cases) {
    CAPTURE(one.Column);
    CAPTURE(one.Text);
    table[one.Column].Set(one.Given);
    CHECK(table[one.Column].Text().toStdString() == one.Text);
    CHECK(table[one.Column].IsNull() == (one.Text[0] == '\0'));
  }
  for (const auto& [column, text] : { std::pair("N", "1a"), std::pair("N", "1.2.3"), std::pair("N", "nan"),
                                      std::pair("D", "30.2.2024"), std::pair("D", "zítra") }) {
    CAPTURE(text);
    CHECK_THROWS_AS(table[column].Set(text), Error);
  }
  // A refused value leaves the field as it was, here null from the last number case above.
  CHECK(table["N"].IsNull());

  // Money is counted in whole hundredths, so 250010 is 2500.10.
  for (const qint64 money : { 0LL, 5LL, -5LL, 250010LL, -123456789012345LL }) {
    table["N"].SetMoney(money);
    CHECK(table["N"].AsMoney() == money);
  }
  table["N"].Set("1.005");
  // 1.005 is 100.5 hundredths and rounds up. The nearest double lies slightly below, so
  // multiplying and rounding that would give 100.
  CHECK(table["N"].AsMoney() == 101);
  CHECK(table["N"].AsInt() == 1);
}
