// Two small questions about a study: on which day the student enrolled, and what becomes of his preliminary enrolments
// when the study is deleted.
#pragma once

struct EnrolmentDateQuestion {
  bool ForNextState = false;
  QString State = {};  // the present one, or the next
  QDate Present = {}, StateDate = {};
  QString CaptionSuffix = {};
};
// Answers only a date that differs from the present one; a null date clears it.
std::optional<QDate> EditEnrolmentDate(const EnrolmentDateQuestion& question);

// Answers the other study of the person that takes them over, or 0 when they go with the study. No answer: it stays.
std::optional<int> AskPreliminaryEnrolments(int person, int deletedStudy);
