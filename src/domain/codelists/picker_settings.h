// What the code-list picker keeps per user and code table, on every computer: its size and place, the order and widths
// of the columns, and the filter worked with last.
#pragma once
#include "platform/ui/data_grid.h"

struct PickerLayout {  // texts "*KOD*NAZEV*": the fields in their order, and for each of them its widths
  QString FieldOrder = {}, DisplayWidths = {}, ColumnWidths = {};
};
// Sets the window's size and place, too; none = nothing is saved and the window stays as it is.
std::optional<PickerLayout> LoadCodeListWindowSettings(TForm& form, const QString& table, QSize designedSize);
void SaveCodeListWindowSettings(const TForm& form, const QString& table, const PickerLayout& layout);
void GetGridLayoutStrings(DataGrid& grid, PickerLayout& layout);
struct FieldWidths {
  int Display = 0, Column = 0;  // 0 = none is saved
};
FieldWidths GetFieldLayoutWidths(const QString& field, const PickerLayout& layout);
void ApplyFieldOrder(DataGrid& grid, const PickerLayout& layout);

struct PickerFilter {
  bool Active = false;  // "Pamatovat filtr pro příště"
  QString Code = {}, Name = {}, Third = {};
  bool ExactMatch = false, AlsoInvalid = false, MostUsed = false, AllRows = false;
};
std::optional<PickerFilter> LoadPickerFilter(const QString& table);
void SavePickerFilter(const QString& table, const PickerFilter& filter);
