// What the journal of a table (ZZZL_…) keeps of its rows.
#pragma once
#include "common/sql/statements.h"

struct JournalOf {
  QString Table, Key;  // "OSOBA", "OIDENT"
};
// As it was then. Of a row that the journal knows only from later on, the first entry.
QueryRows RowAsOf(const QVariant& moment, const JournalOf& journal, const QVariant& id);
