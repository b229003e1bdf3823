// Filters over linked tables and the details of reports count only rows that are still valid: fees that were not
// removed, documents, attachments and rows of the history that were not cancelled. The views named after them say what
// that means.
#pragma once

// The condition on the rows of the table; empty = they have no such mark. Who names the column that marks the cancelled
// ones in the statement's conditions or columns (`text`) asks for them, too. Removed fees are shown nowhere.
QString OnlyValidRows(const QString& table, const QString& text);

// The same for filters over linked tables, which also pass over archived theses: who has given up his topic, or came
// back after an interruption, is among those without a thesis.
QString OnlyCountedRows(const QString& table, const QString& text);

// What an empty column stands for, as filters write it: a "no" that nobody has entered, an amount of which nothing has
// come, the year of a fee. Empty = nothing.
QString ValueWhenEmpty(const QString& column);

// The condition for "Vyplněno" and "Nevyplněno". A box that is not ticked is not filled, nor is a result whose code
// says that there is none yet, a credit or a payment: some programs write that out, others leave the column empty.
QString FilledSql(const QString& column, bool filled);
