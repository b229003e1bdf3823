// The window "Editace záznamu číselníku": shows, edits or makes one row of any code table. Only the code-list picker
// opens it, by way of domain/codelists/code_list_maintenance.
#pragma once
#include "domain/codelists/code_list_maintenance.h"

struct RowToEdit {
  QString Table = {}, Code = {};  // Code: of the picker's current row
  QVariantMap Key = {};           // all columns of the table's key, of the same row; none for a new one
  QString Faculty = {};           // of the row; for a new one that of the picker
  QString PickerFaculty = {};
  TableColumns Columns = {};
  bool FacultyInKey = false, MayEdit = false, New = false;
  Dataset* Source = nullptr;  // a new row begins as a copy of its current one
  CopyKind Copy = CopyKind::None;
  QString Accreditation = {};  // for OBOR: "STUPR*STUPR2*NOBOR1*NOBOR2*JAZYK*code of AKRFDOPARAM"
};
QString EditCodeListRow(const RowToEdit& row);  // the code of the saved row; "-1" = none
