// The window "Průměry, body a trojky": a study's points by academic years and its averages by years of study. The tab
// of examinations opens it.
#pragma once

struct StudyAverages {
  int Study = 0;
  QString Faculty = {};
  int AverageKind = 0;  // see GetPointsMode
  int PointsMode = 0;   // pmBody
};
void ShowStudyAverages(const StudyAverages& study);
