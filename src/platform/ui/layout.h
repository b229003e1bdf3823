// How the components of a window stand: one nested value, read from top to bottom. The layer makes margins,
// label columns and button widths equal.
#pragma once
#include "platform/ui/controls.h"

struct Item;
using Items = std::vector<Item>;

struct Item {  // one node of a layout
  enum Kind { Control, Text, RowKind, ColumnKind, GridKind, LinesKind, GapKind, SpringKind, BoxKind, FreeKind };
  Kind What;
  TControl* Member = nullptr;
  int Number = 0;  // columns of a grid, pixels of a gap
  Items Inside = {};
  bool Grows = false;
  QString Caption = {};
  Item(TControl& control) : What(Control), Member(&control) {}
  Item(Kind what, int number = 0, Items inside = {}) : What(what), Number(number), Inside(std::move(inside)) {}
};

inline Item Row(Items items) { return { Item::RowKind, 0, std::move(items) }; }     // side by side
inline Item Col(Items items) { return { Item::ColumnKind, 0, std::move(items) }; }  // one below another
inline Item Grid(int columns, Items items) { return { Item::GridKind, columns, std::move(items) }; }
inline Item Gap(int pixels) { return { Item::GapKind, pixels }; }
inline const Item Spring{ Item::SpringKind };

inline Item In(TControl& box, Items items) {  // a box and its content, one below another
  Item item{ Item::BoxKind, 0, std::move(items) };
  item.Member = &box;
  return item;
}

inline Item Label(const QString& text) {  // a text that nobody needs by name
  Item item{ Item::Text };
  item.Caption = text;
  return item;
}

inline Item Fill(Item item) {  // takes the rest
  item.Grows = true;
  return item;
}

// Lines({{label, edit, name, picker, label, edit}, ...}): aligned lines; every label starts a new column.
inline Item Lines(std::vector<Items> lines) {
  Item all{ Item::LinesKind };
  for (Items& line : lines) all.Inside.push_back(Row(std::move(line)));
  return all;
}

// Free({a, b}): an area whose controls the window places itself by SetBounds.
inline Item Free(Items items) { return { Item::FreeKind, 0, std::move(items) }; }
