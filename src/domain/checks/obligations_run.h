// The run of a study's checks against its plan, and the subjects that the plan's blocks hold.
#pragma once

struct PlanBlockQuery {
  QString Plan = {};
  int Year = 0;       // academic year
  QChar Block = 'A';  // A compulsory, B by choice
  bool WithInterchangeable = false;
};
bool LoadPlanBlockSubjects(const PlanBlockQuery& query, QStringList& subjects);  // adds those that are not in the list
