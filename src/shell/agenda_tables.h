// The agenda tables: those that the programs list, filter, report on and give rights on.
#pragma once

enum tCo {
#define TABLE(number, table, caption) tb##table = number,
#define PAIR(number, name, code, caption) tb##name = number,
#include "shell/agenda_tables.inc"
#undef TABLE
#undef PAIR
  tbNic = 1200  // no table
};
inline constexpr int FilterableTables = 89;  // the first ones

inline tCo CurrentAgendaTable = tbSTUD;  // of the main window's active list

// Indexed by tCo, not by tbNic: the table in the database, and what the user calls it. Empty for a free number.
extern const std::array<const char*, tbNic> TableNames, TableCaptions;
// Finds the table without regard to case. Returns tbNic when there is none, tbSTUD for an empty name.
tCo GetTableIndex(const QString& name, bool filterableOnly = false);
