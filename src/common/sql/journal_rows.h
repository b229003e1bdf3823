// What the journal of a table (ZZZL_…) keeps of its rows.
#pragma once
#include "common/sql/statements.h"

struct JournalOf {
  QString Table, Key;  // "OSOBA", "OIDENT"
};
QueryRows RowAsOf(const QVariant& moment, const JournalOf& journal, const QVariant& id);  // a later one as it began
