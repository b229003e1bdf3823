// Whom the statistics of an admission count: the applications of the agenda, and those that lie in the archive already.
// A stopped one may do so in the middle of the season.
#pragma once

QString ApplicationsOfAdmission(const QString& columns);  // in brackets, for "from"
