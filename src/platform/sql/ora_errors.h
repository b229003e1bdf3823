// The database errors by number: one table holds number, text and kind. Everything below Session throws through
// here, so that messages read the same wherever they come from.
#pragma once

// The text is the table's, with `detail` put where it has a place for one ("%1"). `offset` is where in the
// statement the fault stands. A number that the table does not know keeps `detail` as its text.
DbError OraError(int number, int offset = -1, const QString& detail = {});
[[noreturn]] void ThrowOra(int number, int offset = -1, const QString& detail = {});

QString WithoutPasswords(const QString& sql);  // a statement as errors, logs and files may show it
