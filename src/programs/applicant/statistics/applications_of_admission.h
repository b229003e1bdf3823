// Whom the statistics of an admission count: the applications of the agenda, and those that lie in the archive already.
// A stopped one may do so in the middle of the season. To the admission of a year also belong those for the summer
// semester before its studies begin.
#pragma once
#include <QString>

QString ApplicationsOfAdmission(const QString& columns, int year);  // in brackets, for "from"
