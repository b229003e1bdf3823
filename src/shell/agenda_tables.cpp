/*
 * Expands one list of tables into rows, and from them builds two arrays indexed by table number at
 * compile time. The lookup by name searches the rows themselves.
 */
#include "shell/agenda_tables.h"

namespace {
struct AgendaTable {
  int Number;
  const char *Name, *Caption;
};
}  // namespace
static constexpr AgendaTable kTables[] = {
#define TABLE(number, table, caption) { number, #table, caption },
#define PAIR(number, name, code, caption) { number, code, caption },
#include "shell/agenda_tables.inc"
#undef TABLE
#undef PAIR
};

static constexpr std::array<const char*, tbNic> ByNumber(const char* AgendaTable::*text) {
  std::array<const char*, tbNic> texts{};
  // Free numbers get an empty text, so readers of the arrays never meet a null pointer.
  for (const char*& each : texts) each = "";
  for (const AgendaTable& table : kTables) texts[size_t(table.Number)] = table.*text;
  return texts;
}
constexpr std::array<const char*, tbNic> TableNames = ByNumber(&AgendaTable::Name),
                                         TableCaptions = ByNumber(&AgendaTable::Caption);

tCo GetTableIndex(const QString& name, bool filterableOnly) {
  if (name.isEmpty()) return tbSTUD;
  for (const AgendaTable& table : kTables) {
    if (name.compare(QLatin1String(table.Name), Qt::CaseInsensitive) != 0) continue;
    // With filterableOnly, number 88 is the last one accepted; a match above it gives tbNic.
    return filterableOnly && table.Number >= FilterableTables ? tbNic : tCo(table.Number);
  }
  return tbNic;
}
