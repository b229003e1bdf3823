// The rules of the entrance examination of one field: its parts, their names, minima and weights. The transfer of
// applicants into studies, the window of applicants and letters read AdmissionParams after LoadAdmissionParams. A field
// has one set of them, which each admission year changes.
#pragma once
#include "shell/faculty_parameters.h"

using poleNazvu = NumberedValues<QString, 1, 8>;

struct TAdmissionParams {  // parts of the examination count from 1 to 8
  bool AnyMinimum = false, ByPoints = false, ByOrder = false, FirstRoundAlone = false, Percentile = false;
  int KfMaturita = 0;
  // By types of the parts that count; CountedExams: all other types.
  int CountedExams = 0, CountAMX = 0, CountF = 0, CountI = 0, CountJ = 0;
  int CountAMXFirstRound = 0, CountOtherFirstRound = 0;
  double MinTalent = 0, MinAdmit = 0, MinAdmit2 = 0, MinAdmitFirstRound = 0, MinPointsFirstRound = 0;
  int Year = 0, SecondRoundYear = 0;  // for whose admissions the limits hold; 0 = for all
  QString LoadedFid = {};             // of whom all this is; empty = of none
  QString NamesOf = {};  // the faculty whose common names of the parts are held; empty = they are the field's own
  QString MaxApplicants = {}, MaxPointsFirstRound = {}, MaxPoints = {}, FirstRoundMaxSum = {}, TwoFields = {},
          Name = {}, EnglishName = {};
  QString Profiles = {};  // "*a*b*"
  NumberedValues<bool, 1, 8> InviteFlags = {}, FirstRoundFlags = {}, Counted = {}, CommonFlags = {};
  NumberedValues<int, 1, 8> Terms = {}, MaxPartPoints = {};
  NumberedValues<double, 1, 8> MinPoints = {};  // -999999 = none
  NumberedValues<double, 1, 8> Weights = {};
  poleNazvu ScioCodes = {}, ShortNames = {}, Names = {}, EnglishNames = {}, Codes = {};
  NumberedValues<QChar, 1, 8> Types = {};
};
inline TAdmissionParams AdmissionParams;

// Reads the field's parameters as they are now: a colleague may have changed them. False = failed, which was told.
bool LoadAdmissionParams(const QString& fid, const QString& faculty = CurrentFaculty);
