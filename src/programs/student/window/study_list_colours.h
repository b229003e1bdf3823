// Which cells of the list of studies stand out, and what the user reads when he points at them.
#pragma once
#include "platform/drawing/canvas.h"

class Dataset;

// clWindow and no hint: an ordinary cell. column: the name of the field, in capitals.
Color GetStudyListCellColour(Dataset& row, const QString& column, QString& hint);
