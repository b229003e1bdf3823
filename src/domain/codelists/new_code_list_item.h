// A new row of a code table whose keys nobody types: the user gives the names, the database the key.
#pragma once
#include "domain/codelists/code_list_maintenance.h"

struct NewItem {
  QString Table = {}, Faculty = {};
  bool FacultyInKey = false;
  TableColumns Columns = {};  // captions and hints of the columns
};
QString NewCodeListItem(const NewItem& item);  // the key; "-1" = cancelled or not saved, "" = the table cannot be read
