// "Hromadné vyplňování": the columns of a template for all records of the list, edited like a spreadsheet. Each row is
// checked and stored when the user leaves it.
#pragma once
#include "domain/bulk_fill/filled_records.h"

void OpenBulkFillGrid(FillKind kind, const std::vector<FillItem>& items);
