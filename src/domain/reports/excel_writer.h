// The one writer of spreadsheets: values go in cell by cell, columns grow with them, and the file is saved as .xlsx or
// .xls by its ending. Reports and the export of datasets use it. No text ever becomes a formula.
#pragma once
#include "platform/files/workbook.h"

struct SheetPlace {
  int Radek = 1, Sloupec = 1;  // row and column, from 1
};

class TFTiskXLS {
 public:
  QString FileName = {};
  bool Apostrof = true;          // everything stays text, as it is written
  bool String_na_Cislo = false;  // else texts that are numbers become numbers
  QStringList ColumnsName = {};
  Workbook WorkB;  // for fonts, colours, formats, alignments and the name of the sheet

  void AddColumn(const QString& name);  // its caption stands in the first row
  void Vypis_Excel(SheetPlace place, const QString& text);
  void WriteNumber(SheetPlace place, const QString& text);  // keeps its decimals; what is no number stays text
  void WriteDate(SheetPlace place, const QDateTime& time, const QString& text);

  // When the file cannot be saved, the user is shown why and may choose another one; throws Error when he does not.
  void Done_excel(bool open);

 private:
  void Widen(int column, const QString& text);
};

std::optional<QString> ChooseExcelFile(const QString& name = "SESTAVA");
