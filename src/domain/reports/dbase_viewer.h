// Shows a dBASE file, and saves the rows of any dataset as a file for the spreadsheet program: results of queries, fee
// lists, reports.
#pragma once

class Dataset;

void ShowDbfViewer(const QString& fileName = {});  // without a name the user chooses the file

struct ExcelExport {
  QString FileName = {};         // empty: the user chooses it
  bool AllText = false;          // everything stays as it is written, also numbers and dates
  bool NumbersFromText = false;  // texts that are numbers become numbers
};
// False = no file was chosen; throws Error when it cannot be saved.
bool ExportDatasetToExcel(Dataset& data, const ExcelExport& options = {});

inline const QString kSheetLimitWarning =
    "Upozornění: XLS soubor má omezený počet řádek a sloupců, takže se do něj nemusí uložit všechna data";
