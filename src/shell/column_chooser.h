// A small window in which the user ticks the columns that a data grid shows.
#pragma once
#include "shell/grid_classes.h"

void ChooseColumns(TDBGrid& grid);
