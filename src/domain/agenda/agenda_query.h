// The dataset of a main window's list. A university's has tens of thousands of rows, so after a save only those of one
// person are read again.
#pragma once
#include "shell/grid_classes.h"

class AgendaQuery : public TOraQuery {
 public:
  using TOraQuery::TOraQuery;
  // The person's rows as they are now, each where it belongs: one may have come to the list or left it. The cursor
  // keeps its place, not its record. False = nothing has changed, and the list must be read whole.
  bool ReadRowsOf(const QString& person);

 private:
  struct PersonRows;
};
