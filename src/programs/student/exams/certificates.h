// The window "Příprava a tisk osvědčení": gathers the data of the certificates of the state examination in the work
// table OSVED, for the studies of the filter in force, and prints them.
#pragma once

int ShowCertificates();  // the study of the row on which the window was closed; 0 = none
