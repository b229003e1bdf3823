// Who may sign in to the web application: the access record of a person, its password and its end. The windows of
// persons, teachers and studies keep it by these procedures; the web application reads the same rows.
#pragma once

struct TLabel;

// In place of a password: the university's directory checks the person.
inline const QString DirectoryPassword = "LDAP_UC";
inline const QString StaffDirectoryPassword = "EQLV_CK";  // the same, as the windows of teachers write it

struct LoginChange {
  QString PersonId = {};
  QString Password = {};         // as typed, or DirectoryPassword; empty = none
  bool UseDbLogin = false;       // the person signs in with the database account
  QDate ValidTo = {};            // set: the access ends then
  bool CreateIfMissing = false;  // also opens an access that has ended
  bool Reopen = false;       // the caller knows of no lasting access: it is opened, also in place of one that is to end
  bool NotChanged = false;   // the password was not chosen by the person
  bool Interactive = false;  // asks first and tells when nothing was changed
};
bool SetPersonLoginPassword(const LoginChange& change);  // true when the access was changed; failures are told
// Lets the directory check a staff person who has no access record yet. Shows nothing and throws what fails.
void CreateDirectoryLogin(const QString& personId);

// Every active student without an access gets one; the birth number is the first password. goOn is asked before each.
void CreateInitialLoginPasswords(TLabel* progress = nullptr, const std::function<bool()>& goOn = {});
// After one of the person's studies has changed: the access ends on the day (null = today) when no study is active any
// more, and opens again for an active one. errors: takes the messages; null = they are shown.
void UpdateStudentLoginValidity(const QString& personId, const QDate& day = {}, QStringList* errors = nullptr);

void AddActiveStudyWhere(QStringList& lines);    // to a statement over STUD; further conditions begin with "and"
QDate DateOrToday(bool set, const QDate& date);  // the end of an access: null unless set, today without a date

// Among S persons, U users, else web accounts.
bool IsLoginFree(const QString& login, QChar kind, bool showMessage = true);
bool HasDbLogin(const QString& personId);
bool IsLoginBlocked(const QString& personId);  // true also for an empty id
bool HasLoginRecord(const QString& personId);
bool HasOpenLogin(const QString& personId);  // its record has not ended
