// Who signed in and the roles of that user: which of them may run this program, and what choosing one means for the
// whole session. The login window shows them.
#pragma once

// A line of UserRoleList: fixed columns, see RoleLine::Text.
struct RoleLine {
  QString Name = {}, Faculty = {}, Department = {}, Referent = {};  // "---" stands for no department or referent
  int RoleId = -1;
  QString PersonId = {}, Login = {};  // Login: of the role's owner, for administrative accounts only
  QString Text() const;
  static RoleLine Of(const QString& text);
};

bool FindUser();              // the person of CurrentLogin or of CurrentUserPersonalNo; false = there is none
QStringList ReadRoleLines();  // of CurrentUserId, only those that may run this program; throws DbError
bool IsRoleStillGiven(const RoleLine& role);  // the list may have been read in the morning

// Sets every value of the session that depends on the role. False: nobody can work for this faculty, nothing changed.
bool TakeRole(const RoleLine& role, const QString& faculty);
bool SetFeesAcademicYear();  // false: the calendar could not be read, and the year stays
