/*
 * Sorts, changes and filters the same three rows of a MemoryTable, to show that a value written
 * through RowScope survives the Refresh.
 */
#include <doctest/doctest.h>

#include "platform/data/memory_table.h"

TEST_CASE("rows in memory are sorted, filtered and marked where they stand") {
  MemoryTable table;
  table.AddField("ID", DataType::Number);
  table.AddField("NAZEV", DataType::Text, 20);
  for (const int i : { 3, 1, 2 }) table.Append({ i, "řádek " + QString::number(i) });
  table.SortBy("ID");
  CHECK(table["ID"].AsInt() == 1);
  {
    // After the sort row 2 holds ID 3, which also passes the filter.
    const Dataset::RowScope last(table, 2);
    table["NAZEV"].Set("poslední");
  }
  table.Shows = [&] { return table["ID"].AsInt() > 1; };
  table.Refresh();
  CHECK(table.Count() == 2);
  table.Last();
  CHECK(table["NAZEV"].Text() == "poslední");
}
