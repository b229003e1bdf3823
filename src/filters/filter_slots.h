// The filter and the sort in force of every agenda table, and the texts in which the user's memo keeps lists of names.
#pragma once

struct FilTrid {                                          // of one agenda table
  bool Zmeneno = false;                                   // the filter was changed: the list must be read again
  QStringList AktualniFiltr = {}, AktualniSQLFiltr = {};  // AktualniSQLFiltr: the lines of its condition
  QString AktualniTextFiltr = {};                         // how the user reads it
  QString AktualniSQLTrideni = {}, AktualniTextTrideni = {};
  // One line for each field of the sort: 40 characters title, 5 code, 1 subtype, 8 code table, then the expression.
  QStringList AktualniPolozkyTrideni = {};
  QString JednotlivaPoleTrideni = {};  // the expressions, joined by commas
};
inline std::array<FilTrid, 89> CurrentFilters;  // by tCo

// Each of UserStateLists as its name, "--- (", its lines and "--- );".
QStringList UserStateListsToText();
void UserStateListsFromText(const QStringList& lines);
