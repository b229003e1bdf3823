// The cells of a Workbook as its two kinds of file are written from them. Nobody else needs it.
#pragma once
#include "platform/files/workbook.h"

struct CellLook {
  TextFont Font = { .Size = 10 };
  Color Ink = clBlack;
  QString Format = "General";
  CellAlignment Alignment = CellAlignment::General;
  bool Lines = false;  // a text of several lines shows them all
  bool operator==(const CellLook&) const = default;
};

struct SheetCell {
  QString Text = {};
  std::optional<double> Number = {};
  int Look = 0;
  bool Empty() const { return Text.isEmpty() && !Number; }
};

struct Sheet {
  QString Name = "List1";
  std::vector<std::vector<SheetCell>> Rows = {};
  std::vector<CellLook> Looks = { {} };  // each once; the first is that of untouched cells
  std::map<int, int> Widths = {};        // column, characters
};

inline constexpr int kLongestCellText = 32767;

QByteArray XlsxOf(const Sheet& sheet);
QByteArray XlsOf(const Sheet& sheet);
