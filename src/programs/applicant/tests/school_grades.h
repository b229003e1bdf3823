// The applicant's results at secondary school: the window of his grades by subject, and the small one that computes the
// average of the leaving examination.
#pragma once

struct SchoolGrades {
  int Application = 0;
  QString Year = {};      // of the admission
  QString Profiles = {};  // subjects of the profile, "*a*b*"
  bool MayEdit = false;
};
struct GradeChanges {
  bool Any = false;
  bool OfProfile = false;  // the points of the application may rest on them
};
GradeChanges ShowSchoolGrades(const SchoolGrades& grades);

std::optional<int> ComputeLeavingExamAverage();  // in hundredths; none = cancelled
