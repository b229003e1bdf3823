// The window with all studies or applications of one person.
#pragma once

struct DuplicateStudies {
  QString PersonId = {};  // beginning with "*": the person has no records
  // To be looked at: S studies, U applications, A the archive of applicants, J applications that share a reference
  // number. To choose another study than the main window's: T any, F at another faculty, Q one that is only admitted
  // and can be merged.
  QChar Mode = 'S';
};
QString ShowDuplicateStudies(const DuplicateStudies& studies);  // SIDENT of the chosen study; empty = none
