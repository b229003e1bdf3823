// What the database says about the columns of a table, and datasets that take their shape from it.
#pragma once
#include "platform/data/memory_table.h"
#include "platform/data/query.h"

void NastavSize(Dataset& dataset, const QString& table);  // text fields take the sizes of the table's columns
bool TableColumnExists(const QString& table, const QString& column = {});
void CopyFieldDefsToVirtualTable(MemoryTable& target, Query& source);
