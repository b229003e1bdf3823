// The record of one teacher or supervisor, opened from studies, from the list of teachers and from its code list.
#pragma once

struct TeacherToEdit {
  QString Code = {}, Faculty = {};
  bool Editable = false;
  bool ByPerson = false;  // Code is the person's OIDENT
};
bool EditTeacher(const TeacherToEdit& teacher);  // true = saved

struct NewTeacherRecord {
  QString Code = {}, Login = {};  // empty = none was made
  bool Blocked = false;           // the login
};
NewTeacherRecord NewTeacher(const QString& faculty, bool byPerson = false);
