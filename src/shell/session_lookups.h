// Small look-ups around the session: names of subjects and groups, the calendar of academic years, logins.
#pragma once

struct TControl;
struct TEdit;

bool HasAdmPrefix(const QString& text);
bool IsReservedLogin(const QString& login);  // of an administrator, or kept for one

// Names; an unknown code gives "??? " and the code. Languages: "CZE", "ENG", "" = as the faculty calls it.
QString GetFeGroupName(const QString& id, const QString& language);
QString GetSzGroupName(const QString& id, const QString& language);
struct SubjectName {
  QString Name = {}, Faculty = {};
};
QString GetSubjectName(const QString& subject, const QString& language, int academicYear);
SubjectName GetSubjectNameAndFaculty(const QString& subject, const QString& language, int academicYear);
// The column is named by the program.
QString GetSubjectColumn(const QString& column, const QString& subject, int academicYear);

// The calendar. Terms are lists like "*20231*20232*": academic year and semester.
QString GetFacultiesOpenForStudy(const QStringList& events, int study, int academicYear);   // quoted, for a list in SQL
int GetLastAcademicYear(const QString& faculty, const QStringList& events, int otherwise);  // that has begun; 0 = none
struct EnrolmentQuery {
  QString Faculty = {};
  QStringList Events = {};
  int AcademicYear = 0, Study = 0;
};
QChar GetEnrolmentSemesterState(const EnrolmentQuery& query);  // '1', '2', or '3' = both or none
enum class WithoutTerm { WholeYear, Winter, Summer, Nothing };
struct OpenTermsQuery {
  QString Faculty = {}, Event = {};
  int AcademicYear = 0;
  WithoutTerm Otherwise = WithoutTerm::WholeYear;  // what the list holds when no term is open
};
QString GetOpenTermsToday(const OpenTermsQuery& query);
QString GetOpenTermsAt(const QString& faculty, const QString& event, const QDate& date);

QString GetMyDocumentsDir();  // ends with a separator
int GetFormTextIndex(const QString& formName);
QString GetModuleName();  // of the running program: "student", "uchazec" ...
void ShowWebLoginPerson(const QString& login, TEdit& email, TControl& name, QChar source = {});
struct BrowseChoice {
  QString Table = {}, Faculty = {}, Caption = {};
  QStringList Codes = {};
};
bool PickCodeBrowsing(BrowseChoice& choice);  // the picker over these codes, with buttons to the next and previous one
