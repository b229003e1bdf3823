// The password and the roles with which a teacher or an employee works in the web applications. The teacher window
// opens the dialog, and its save gives and takes roles by the functions below.
#pragma once

struct WebUser {
  QString Code = {}, PersonId = {}, Login = {}, Faculty = {}, PersonNo = {}, Department = {};
  bool IsTeacher = true, Active = true;
};

bool ProgramManagesWebAccess();           // only some kinds of program offer the dialog and the default role
void ShowWebAccess(const WebUser& user);  // does nothing without a login

QString DefaultRoleDepartment(const WebUser& user);  // for which a new role holds; "---" = none
// These two show nothing and throw what fails, so they may run inside a save.
void StoreWebRole(const WebUser& user, const QString& roleId, const QString& department);
struct WebRoles {
  QString PersonId = {}, Faculty = {};  // without a faculty those of all
  QString Code = {};                    // set: only those of this one record of the teacher
  bool OfTeachersOnly = false;
};
void RemoveWebRoles(const WebRoles& which);
