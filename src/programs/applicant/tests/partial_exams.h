// The partial exams into which a part of the entrance examination is divided, as the protocols have them.
#pragma once

struct ExamPartOfApplication {
  int Application = 0;
  QString Year = {};  // of the admission
  int Part = 1;       // 1 to 8
  QString Name = {};
};
void ShowPartialExams(const ExamPartOfApplication& exam);  // says so when there are none
