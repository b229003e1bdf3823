// Batches over all studies or applications of a faculty that keep the codes of the ministry's register and the second
// faculty in order, and the codes in which the register's exports write faculties, schools and forms of study.
#pragma once
#include "common/sql/row_helpers.h"

// Derives the codes of all studies (S) or applications (U) of the faculty anew and shows what does not fit.
struct RegisterCheck {
  QChar Kind = 'S';
  Where Condition = "is not null";  // on their row of the fields' parameters
  bool EmptyFieldFails = true;
};
void RecalcSimsProgrammesBatch(const RegisterCheck& check);

struct SecondFaculty {
  QString Faculty = {}, Referent = {};  // empty: there is none
};
// none: the parameters could not be read, which was told.
std::optional<SecondFaculty> ReadSecondFaculty(const QString& fid);
bool FillSecondFacultyBatch();  // into all studies of the faculty

QString SimsFacultyCode(const QString& faculty);
QString SimsSchoolCode(const QString& school);
QChar SimsStudyFormCode(const QString& form);
