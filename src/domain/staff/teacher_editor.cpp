#include "domain/staff/teacher_editor.h"

#include "shell/message_window.h"

bool EditTeacher(const TeacherToEdit&) {
  ShowMsg("Záznam o učiteli není k dispozici.");
  return false;
}

NewTeacherRecord NewTeacher(const QString&, bool) {
  ShowMsg("Založení učitele není k dispozici.");
  return {};
}
