// What the menus "Tisky" of the applicant and appeals windows share: reports, the faculty's own generator and labels.
#pragma once
struct TForm;

inline const QString kNothingToPrint = "Není co tisknout";

// The items are found by their names. `nobody` is said when the generator has no record.
void ConnectPrintMenu(TForm& window, const QString& nobody);
