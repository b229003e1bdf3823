// The roles of a user: which of them may run this program, what choosing one means for the whole session, and the
// change of role in a running program.
#pragma once

// A line of UserRoleList and of the login window: fixed columns, see RoleLine::Text.
struct RoleLine {
  QString Name = {}, Faculty = {}, Department = {}, Referent = {};  // "---" stands for no department or referent
  int RoleId = -1;
  QString PersonId = {}, Login = {};  // Login: of the role's owner, for administrative accounts only
  QString Text() const;
  static RoleLine Of(const QString& text);
};

bool IsAdminAccount(const QString& login);  // signs in with the password as typed and works as any user
bool MayRunProgram();                       // CurrentRights include the right of this program
QStringList ReadRoleLines();                // of CurrentUserId, only those that may run this program

bool ChooseRole(bool reselect);  // reselect: a running program changes its role; false = everything stays as it was
void SetFeesAcademicYear();
