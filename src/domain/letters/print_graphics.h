// The pictures of letters and printed reports that stand in the database: logos, stamps and signatures of a faculty,
// in versions valid from a date.
#pragma once

class QImage;

struct PrintGraphic {
  QString Faculty = {};
  QString Type = {};      // "PR" belongs to a referent
  QString Referent = {};  // for "PR" only
  QString Date = {};      // of the print; empty = today
  bool English = false;
};
QImage LoadPrintGraphic(const PrintGraphic& graphic);  // the newest one valid then; null when there is none
// Also "L", the logo of the faculty; an English print takes the Czech one when it has no other.
QImage LoadReportPicture(const PrintGraphic& graphic);
