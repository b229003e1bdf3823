// What the rows of single code tables must hold before they are saved: foreign schools, scholarship types, fee types,
// fields of study with their accreditation. The row editor asks in this order.
#pragma once
#include "platform/data/dataset.h"

struct RowFault {
  QString Message = {};  // empty = the user was told already
  QString Column = {};   // that he is led to
};
std::optional<RowFault> FindMissingColumn(const QString& table, Dataset& row);

// Programme, fields and language must belong together, and for codes of new accreditations to an accredited programme.
struct FieldOfStudyRules {
  bool NewAccreditation = false;  // words the messages
  QString Faculty = {};           // that the picker edits for
};
std::optional<RowFault> FindFieldOfStudyFault(Dataset& row, const FieldOfStudyRules& rules);
bool IsNewAccreditationCombination(const QString& stupr, const QString& nobor1, const QString& nobor2);

struct CodeOfTable {
  QString Table = {}, Code = {}, Faculty = {};
};
QString FindNewCodeFault(const CodeOfTable& code);  // the message; "" = none
bool IsFixedFeeType(const QString& code);           // of the system itself: nobody edits or adds one
