// The window that shows, from the journal of a table, who changed one item of a record and when.
#pragma once
#include "common/sql/row_helpers.h"
struct TComponent;
struct TForm;

struct FieldHistory {
  TComponent* Label = nullptr;  // the one that was double-clicked
  QString JournalTable = {};
  Where Record = {};          // on the journal
  QString ReasonColumn = {};  // set: the window also shows since when each value held
  TForm* EditForm = nullptr;  // whose edits name the grouped columns of a payment
};
void ShowFieldHistory(const FieldHistory& history);
