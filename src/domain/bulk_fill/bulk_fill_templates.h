// "Šablony hromadného vyplňování": the way into every bulk filling. The user keeps his templates here and runs one.
#pragma once

// P fees, R requests for their review, else the records of the main list. What was stored is marked in CurrentFilters;
// the caller reads its list again.
void ShowBulkFillTemplates(QChar kind = 'S');
