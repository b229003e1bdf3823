// Writes the results of one examination with all its attempts: the database checks them, derives what follows and gives
// everything back as it stands now. The windows of results and the import of results write through it.
#pragma once
#include "platform/sql/connection.h"

class Dataset;

struct WrittenExam {
  int Result = 0;  // 1 = written; 0 = the call failed, which the user has been told; else it was refused
  QString Codes = {}, Items = {};  // why, and in which columns; both separated by "|"
  ParamList Values = {};           // what stands in the row now: Values["P_VYSL"], "P_ZKDATUM1", ...
};
// The dataset stands on a row of ZKOUS with SFAK, SDRUH, SSTAV and SDSTAV of its study. Without the whole examination
// the attempts 4 and 5 stay as they are stored. Inside a transaction `errors` must take the text of a failed call.
WrittenExam ZavolejZapisVysledek(Dataset& exam, bool wholeExam, QStringList* errors = nullptr);

// Examinations before the autumn may belong to the academic year of an enrolment already. An earlier day is mistyped,
// as the former year is in January, or comes with a recognised result.
inline QDate FirstDayOfResults(const QString& academicYear) { return QDate(academicYear.toInt(), 7, 1); }

// The last day for results while many of one study are written; null = asked each time.
inline QDate CachedMaxStudyDate;
