// The code tables of the session: names, columns and validity of their codes. Nearly every window shows coded values
// through these look-ups. They may be called per row and per keystroke: a code asked for again costs no statement.
#pragma once
#include "common/sql/row_helpers.h"

struct TComboBox;

void LoadCodeListMetadata(const QString& programColumn);  // of TABNUM; once per login. Ends all bindings of controls
void ReloadCachedCodeList(const QString& table);          // after the rows of a held table were edited

// "??? " and the code when the table has no such code; empty for an empty code. Codes are told apart by case.
QString GetCodeName(const QString& table, const QString& code);
QString GetCodeNameEn(const QString& table, const QString& code);  // the Czech name when there is no English one
// Of one letter of the text, from 1.
QString GetCharCodeName(const QString& text, const QString& table, int position, bool english = false);
QString GetCodeNameForFaculty(const QString& table, const QString& faculty, const QString& code);
// "???" when there is none.
QString GetCodeByAbbreviation(const QString& table, const QString& faculty, const QString& abbreviation);

QString GetCodeListColumn(const QString& table, const QString& code, const QString& column);
QString GetCodeListColumnWhere(const QString& table, const QString& code, const QString& column,
                               const Where& condition);

struct ProgrammeKey {  // a row of the programme parameters: by its number, else by the four codes
  QString Fid = {}, Faculty = {}, Kind = {}, Form = {}, Field = {};
};
QString GetFdoparamColumn(const QString& column, const ProgrammeKey& programme);  // "#####" when a code is "#####"
QString GetFdoparamColumnById(const QString& column, const QString& fid);

// '0' valid, '1' expired, '2' invalid, '9' not found
QChar GetCodeValidity(const QString& table, const QString& code);
// Of a code that is being entered: a colleague may have ended it since the login. Runs a statement.
QChar ValidityOfEntry(const QString& table, const QString& code);
// Of an item of a combo that lists the table.
QChar GetCodeValidity(const QString& table, const TComboBox& combo, int index);

struct CodeQuestion {
  QString Table = {}, Code = {};
  QString Faculty = {};   // rows of this faculty and those of all; empty = any
  Where Condition = {};   // also narrows the rows
  QDate ValidOn = {};     // only codes that have not ended by then; null = any. Not asked for tables held in memory
  bool Required = false;  // what an empty code means
  bool Like = false;      // the code is a pattern
  bool ReportErrors = false;
};
bool CodeExists(const CodeQuestion& question);

bool IsCodeListsLoaded();
bool IsCachedCodeList(const QString& table);  // held in memory, and not one that all faculties share
bool IsKnownCodeList(const QString& table);   // this program offers it
QString CodeListTitle(const QString& table);  // "" when it is not known
bool IsOrderedByCode(const QString& table);   // else by name
bool HasFacultyColumn(const QString& table);  // rows may belong to one faculty
bool HasFacultyKey(const QString& table);
bool IgnoresFacultyForRooms(const QString& table);  // this faculty uses the buildings and rooms of all

// Codes and names of a table held in memory, in the same order; an empty last item unless required.
QStringList GetCachedCodes(const QString& table, bool required = true);
QStringList GetCachedNames(const QString& table, bool required = true);
void ForgetCodeLists();  // when the session ends
