// How the components of a window stand: one nested value, read from top to bottom. The layer makes margins,
// label columns and button widths equal.
#pragma once
#include "platform/ui/controls.h"

struct Item;
using Items = std::vector<Item>;

struct Item {  // one node of a layout
  enum Kind {
    Control,
    Text,
    RowKind,
    ColumnKind,
    GridKind,
    LinesKind,
    GapKind,
    SpringKind,
    BoxKind,
    FreeKind,
    ButtonsKind,
    CodedKind,
    FlowKind,
    LegendKind
  };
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

// Lines({ { label, Coded(code, name, picker), label, edit }, ... }): aligned lines; every label starts a new column.
// Both label columns are shared by all boxes of a page. A label that starts no column stands in a Row of its own.
inline Item Lines(std::vector<Items> lines) {
  Item all{ Item::LinesKind };
  for (Items& line : lines) all.Inside.push_back(Row(std::move(line)));
  return all;
}

// Free({a, b}): an area whose controls the window places itself by SetBounds.
inline Item Free(Items items) { return { Item::FreeKind, 0, std::move(items) }; }

// The bottom row of a window, last in its Body: help and destructive commands left; the main action, then "Návrat" or
// "Zmiz", right. It stays in view when the content scrolls.
// - Esc presses the right buttons with these two captions, or else the last one. Without a handler they close the
// window.
// - Enter presses the first right button, unless it cancels. SetDefault and SetCancel behind Body say otherwise.
Item Buttons(Items left, Items right);

// A code, its name and the button that chooses it. The code is short (up to three characters) or long; the name takes
// the rest. The picker gets its symbol, is no tab stop and keeps its place while it is hidden.
inline Item Coded(TControl& code, TControl& name, TControl& picker) {
  return { Item::CodedKind, 0, { code, name, picker } };
}
inline Item Coded(TControl& code, TControl& nameOrCombo) { return { Item::CodedKind, 0, { code, nameOrCombo } }; }

// Buttons under a grid, or check boxes: one row while they fit, more rows when they do not.
inline Item Flow(Items items) { return { Item::FlowKind, 0, std::move(items) }; }

// Legend({ Label("Barvy:"), shape, shape }): the hint of each shape stands beside it where there is room.
inline Item Legend(Items items) { return { Item::LegendKind, 0, std::move(items) }; }
