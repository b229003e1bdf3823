// The fields that reports can print, as the table FF describes them. The item editor offers them; default bands and
// the maintenance of layouts make items of them.
#pragma once
#include "shell/agenda_tables.h"

struct CatalogueField {
  QString Number = {};  // within its table
  QString Name = {}, Heading = {}, DbfName = {};
  QString Sql = {};  // a column, an expression, or the columns that its function reads
  QString CodeList = {}, Function = {};
  QString Width = {};    // empty = the usual one
  QChar DataType = ' ';  // I number, D date, M long text
  QChar SubType = ' ';
  bool Sorts = false;  // sorts offer it, too

  bool Folder() const { return Sql == "-"; }
  bool Coded() const { return !CodeList.isEmpty() || Function == "26"; }  // it has a code and names
};
using FieldCatalogue = std::vector<CatalogueField>;

// The tables whose catalogues serve an agenda, and the table that joins it to its master, if there is one.
QStringList CatalogueTables(tCo agenda, tCo link = tbNic);
FieldCatalogue LoadFieldCatalogue(const QStringList& tables);  // in the order of lists; throws Error
const CatalogueField* FindCatalogueField(const FieldCatalogue& catalogue, const QString& number);  // null = none
