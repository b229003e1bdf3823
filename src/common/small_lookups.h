// Short helpers that many windows share: parts of separated texts, lists between asterisks, and single answers from
// the database about fees, applicants and persons.
#pragma once

// Parts of a text; a separator at its end is optional.
// Counted from 1; above their count the last, below 1 the first.
QString GetPart(const QString& text, int number, QChar separator);
int CountParts(const QString& text, QChar separator);
// From 0, without regard to case; -1 = none.
int IndexOfPart(const QString& item, const QString& text, QChar separator);
bool IsInStarList(const QString& item, const QString& list);  // "*A*B*"

inline int MaxOf(int a, int b) { return std::max(a, b); }
inline int MinOf(int a, int b) { return std::min(a, b); }
inline QString IfThenStr(bool condition, const QString& a, const QString& b) { return condition ? a : b; }
inline int IfThenInt(bool condition, int a, int b) { return condition ? a : b; }

// K finished, K ended, S studies, P interrupted, ?; or in words.
QString GetStudyStateGroup(QChar state, bool asLetter);
QChar GetSubstituteCodeLetter(const QString& installation);  // of substitute birth numbers
bool ForceDirectoryPath(const QString& path);                // makes all missing folders

struct FeePaymentQuery {
  QString PersonId = {}, FeeId = {};
  QString Condition = {};   // written by the program
  QString FisFaculty = {};  // also payments whose record is missing there
};
QString GetFeePaymentText(const FeePaymentQuery& query);  // how a fee was paid
QString GetFieldBoardChair(const QString& field);         // teacher who chairs the doctoral board today
QString GetFieldCatalogueSql(int number);
QString GetFullCodeTableName(const QString& name);  // the first table whose name begins so
struct DuplicityLevel {
  int Level = 4;       // 0 allowed to 4 refused
  bool Fixed = false;  // by the kind of study, not by the faculty
};
DuplicityLevel GetDuplicityLevel(const QString& faculty, const QString& kind);
enum class PersonKey { Ident, Login };
QString GetPersonOidos(const QString& key, PersonKey kind);
struct AdmissionResult {
  // UFAK, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM, UPRIJAT.
  QString Faculty = {}, Result = {}, Supplementary = {}, Review = {}, Admitted = {};
};
bool IsAdmissionFinal(const AdmissionResult& result, const QString& documentCode);  // for a decision of that document
bool IsAdmissionFinal(const QString& applicant, const QString& documentCode);
void MiniSqlTool();  // in a debug session only
