/*
 * Answers questions about codes without any code list behind them: names fall back on the code
 * itself, other texts and lists are empty, and validity is '9'. Nothing is stored, so loading,
 * reloading and freeing change no later answer.
 */
#include "codelists/code_list_metadata.h"

void LoadCodeListMetadata(const QString&) {}
void ReloadCachedCodeList(const QString&) {}
void FreeSessionCaches() {}
QString GetCodeName(const QString&, const QString& code) { return code.isEmpty() ? QString() : "??? " + code; }
QString GetCodeNameEn(const QString& table, const QString& code) { return GetCodeName(table, code); }
QString GetCharCodeName(const QString&, const QString&, int, bool) { return {}; }
QString GetCodeNameForFaculty(const QString&, const QString&, const QString&) { return {}; }
QString GetCodeByAbbreviation(const QString&, const QString&, const QString&) { return {}; }
QString GetCodeListColumn(const QString&, const QString&, const QString&) { return {}; }
QString GetCodeListColumnWhere(const QString&, const QString&, const QString&, const Where&) { return {}; }
QString GetFdoparamColumn(const QString&, const ProgrammeKey&) { return {}; }
QString GetFdoparamColumnById(const QString&, const QString&) { return {}; }
QChar GetCodeValidity(const QString&, const QString&) { return '9'; }
QChar GetCodeValidity(const QString&, const TComboBox&, int) { return '9'; }
// Passes only an empty code that is not required. A filled code such as "12" gives false, required
// or not.
bool CodeExists(const CodeQuestion& question) { return question.Code.isEmpty() && !question.Required; }
bool IsCodeListsLoaded() { return false; }
bool IsCachedCodeList(const QString&) { return false; }
bool IsKnownCodeList(const QString&) { return false; }
QString CodeListTitle(const QString&) { return {}; }
bool IsOrderedByCode(const QString&) { return false; }
bool HasFacultyColumn(const QString&) { return false; }
bool HasFacultyKey(const QString&) { return false; }
bool IgnoresFacultyForRooms(const QString&) { return false; }
QStringList GetCachedCodes(const QString&, bool) { return {}; }
QStringList GetCachedNames(const QString&, bool) { return {}; }
