// Verification of persons by their electronic identity documents. The system has no client for the state's verifier,
// and both commands say so.
#pragma once

void OpenEDokladySearch();
void OpenEDokladyAdmin();
