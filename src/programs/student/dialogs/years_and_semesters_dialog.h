// Asks which academic years and semesters a print of results is to hold.
#pragma once

struct YearsAndSemesters {
  QStringList Items = {};  // the year, then 1 for winter, 2 for summer or 3 for both
  bool OnlyPassed = false;
  QString Language = "CZE";
};
std::optional<YearsAndSemesters> ChooseYearsAndSemesters(int from, int to);  // none = cancelled; never without an item
