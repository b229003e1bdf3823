// Writes the payments of a dBASE file (IDENT, KC, DATUM) into the histories of the studies.
#pragma once

void OpenPaymentsImport();
