// What the tabs "Poplatky" of the main windows share: calculated columns, and the colours of cells.
#pragma once

#include "platform/ui/data_grid.h"

class Dataset;

void AddFeeTabColumns(Dataset& fees);  // CTYP, CCASTKA_KC and CVYSEDLUHU
// Of the cells that tell how far the collection of the fee has come; none for the others.
std::optional<Color> CollectionColor(Dataset& fee, const QString& column, bool consolidated = false);
