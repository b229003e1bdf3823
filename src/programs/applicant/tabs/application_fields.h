// The components of one column of the application, declared by its name; and their places in a line of a layout.
#pragma once
#include "platform/ui/forms.h"

// clang-format off
#define FIELD(column) UI(TLabel, L##column) UI(TDBEdit, Edit##column)
#define NAMED(column) FIELD(column) UI(TEdit, e##column)     // with the name of its code
#define PICKED(column) NAMED(column) UI(TBitBtn, bt##column)  // and a picker
#define LISTED(column) FIELD(column) UI(TComboBox, cb##column)

#define AS_FIELD(column, caption) L##column(caption), Edit##column
#define AS_NAMED(column, caption) L##column(caption), Coded(Edit##column, e##column)
#define AS_PICKED(column, caption) L##column(caption), Coded(Edit##column, e##column, bt##column)
#define AS_LISTED(column, caption) L##column(caption), Coded(Edit##column, cb##column)
// clang-format on
