// "Statistiky PŘ": how the applicants of the faculty combine its fields of study. Each statistic is a table for the
// spreadsheet program.
#pragma once
#include "platform/data/memory_table.h"

struct OpenField {  // of the faculty's parameters, open to applicants
  QString Form = {}, Kind = {}, Code = {}, Name = {};
};
std::vector<OpenField> FieldsForStatistics();

void CountApplications(MemoryTable& table);  // for each field, and in all
void CountCombinations(MemoryTable& table);  // of two fields and more
// The others are about chosen fields. withoutExempt leaves out who was admitted without an examination.
void ListSeveralApplications(MemoryTable& table, const std::vector<OpenField>& fields, bool withoutExempt);
void ListNamesakes(MemoryTable& table, const std::vector<OpenField>& fields, bool withoutExempt);
