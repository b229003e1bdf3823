// A person's other studies: how many there are of a kind, what still runs, and what a transfer has ended.
#pragma once

class QueryRows;

struct PersonStudies {
  bool Any = false;  // for N and O also applications
  int Count = -1;    // of studies; -1 = not counted
};
// Groups: C lifelong learning, M degrees since 1999, N degrees, O as M, P degrees of the last 180 days, S running, Z
// not finished but for the excluded one. Any other: all studies of an applicant; of students it is not asked.
PersonStudies CountPersonStudies(int person, QChar group, int excludedStudy = 0);

// The studies and open applications of a person that still run, a line each: "90020: studium 305, BINF".
QStringList WhatStillRuns(int person);

// The keys of :STUDY and of those that it continues after transfers, as a list for "in".
QString StudyAndItsFormerOnes();
// Their SIDENT, SDRUH and SDSTUPR; the first one tells since when the student has studied.
QueryRows StudyWithFormerOnes(int study);
