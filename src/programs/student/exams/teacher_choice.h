// Finds a teacher by name or by code while the user types. The grid of results and the window of supervisors ask here.
#pragma once

struct TeacherSearch {
  QString Typed = {};    // the search begins with it
  QString Faculty = {};  // only its teachers; empty = all
  bool ByCode = false;   // else by the name
};
std::optional<QString> ChooseTeacher(const TeacherSearch& search);  // UCIT.KOD; none = "Návrat"
