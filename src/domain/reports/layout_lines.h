// Select lists made of the lines in which sorts and report layouts keep their columns. Every list that is sorted shows
// its sort columns, too.
#pragma once

// A select list has one column a line: " SIDENT", ",SROC". A column that is there is not added again.
void AddSelectColumns(const QString& columns, QStringList& selectList);  // separated by commas
// lines: as FilTrid::AktualniPolozkyTrideni. prepare: the columns are added, ready for the database; else they make the
// list anew as they stand.
void CollectSelectColumns(const QStringList& lines, QStringList& selectList, bool prepare);
