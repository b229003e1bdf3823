#include "domain/staff/teacher_editor.h"

#include "shell/not_built_yet.h"

bool EditTeacher(const TeacherToEdit&) { NotBuiltYet("Záznam o učiteli"); }

NewTeacherRecord NewTeacher(const QString&, bool) { NotBuiltYet("Založení učitele"); }
