// Writes a row that may be there already, as rows from outside registers are.
#pragma once

// Updates the row with the key, or inserts it when there is none; both map columns to values. It locks the table
// until the caller's transaction ends, and throws when a statement fails.
void MergeRow(const QString& table, const QVariantMap& key, const QVariantMap& values);
