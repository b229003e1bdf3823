// The subjects that a study gets without choosing: those of the blocks made for its field, or the compulsory ones of
// its plan. New examinations of one study and the generation for many take them as selection lines. Failures throw.
#pragma once

struct BlockKey {  // of a study in a year of study
  QString Faculty = {}, Kind = {}, Form = {}, YearOfStudy = {}, Field = {}, Specialisation = {};
  bool operator==(const BlockKey&) const = default;
};
QStringList GetBlockSubjects(const BlockKey& key);

struct PlanYear {
  QString Plan = {};
  int Year = 0;  // academic year
  QString YearOfStudy = {};
  int Semester = 0;  // 0 = both
};
QStringList GetCompulsoryPlanSubjects(const PlanYear& year);  // by code
