// The window "Příprava a tisk výkazu vytíženosti": shows and prints the workload statement that the database gives as
// VYTIZEN, and keeps saved states of it in an archive.
#pragma once

void ShowWorkloadReport();
