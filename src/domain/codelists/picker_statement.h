// The statement behind the code-list picker: which rows of a code table it lists, and in which order.
#pragma once
#include "common/sql/row_helpers.h"

struct PickerList {
  QString Table = {};      // upper case
  QString Faculty = {};    // chosen in the picker; empty = any
  bool OfFaculty = false;  // the table's rows belong to faculties
  bool HasValidity = true;
  // What the user filters by:
  QString CodeBegins = {}, NameHolds = {}, Column = {}, ColumnHolds = {};
  bool Exact = false, MostUsed = false, AlsoInvalid = false;
  // What the caller limits the choice to. For OBOR "conditions on FDOPARAM*conditions on OBOR".
  Where Restriction = {};
  bool OfProgrammes = false;  // OBOR: only fields that the faculty's programmes have
  QString StartCode = {};     // of the row that is listed also when it ended or is seldom used
  bool ByName = false;
  QString Sort = {};  // "NAZEV DESC", after a click on a title; empty = by name or code
};
Where PickerStatement(const PickerList& list);  // the whole SELECT with its values

// A SELECT of them; its values go to where.
QString MostUsedCodes(const QString& table, const QString& faculty, Where& where);
