// The window "Příprava a tisk zkušebních zpráv": gathers the examinations of the filters in force, with their attempts,
// in the work table ZZPRAVY and prints them.
#pragma once

int ShowExamReports();  // the study of the row on which the window was closed; 0 = none
