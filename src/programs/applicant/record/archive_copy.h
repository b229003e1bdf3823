// Copies applications with their persons' data into the archive of applicants.
#pragma once

struct ArchiveCopy {  // the first of Stopped, Course and Year that is given chooses the rows
  QString Faculty = {};
  QString Stopped = {};  // the key of one application whose procedure is stopped, or "*" for all of them
  QString Course = {};
  QString Year = {}, Round = {};  // up to this year, without courses
  // From the archive itself, only those of Year that became students are copied.
  QString Source = "NUCHA", Target = "AUCHA";
};
int CopyApplicationsToArchive(const ArchiveCopy& copy);  // how many; throws
