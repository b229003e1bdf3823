// The checks that look at whole blocks of a plan: compulsory subjects of earlier parts of the study, repeated
// enrolments and credits in a foreign language. Those that work on the running check are declared in running_check.h.
#pragma once

// Does a plan of the planning program ask at this term that the compulsory subjects of earlier semesters be fulfilled?
bool HasCompulsorySubjectsCheck(const QString& plan, const QString& term);  // throws DbError
