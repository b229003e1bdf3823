// Takes students off the terms of examinations. Windows and batches that delete or cut examinations call it.
#pragma once

struct ComingTerms {
  int Study = 0;
  QDate After = {};                                                    // its midnight: also terms of that day
  QString Subject = {}, FirstYear = {}, LastYear = {}, Semester = {};  // each empty = any
};
bool DeleteFutureExamTerms(const ComingTerms& terms);

struct TermSignUp {
  int Study = 0, Term = 0;
  QString Type = {}, Subject = {}, Semester = {}, Year = {};
};
// Off this term: 1 done, 6 closed by the committee, 7 a later part depends on it. Throws DbError.
int MoveExamTerm(const TermSignUp& signUp);
