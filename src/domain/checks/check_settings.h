// Where new examinations go and what the checks of obligations compare with; kept for the whole run of the program.
#pragma once

struct TZkouskaKAM {
  bool Vim = false;         // the user has confirmed them
  int ROK = 0;              // academic year of new examinations
  int Rocnik = 0;           // their year of study
  bool ZadostiWQZ = false;  // from the web only requests for a transfer of courses
  QString UDuvod = {};      // why examinations are recognised, UDUVOD.KOD
  // "0~!@#" this year of study, "1~!@#" the one before, "S~!@#" all of state examinations, or KTERMIN.KOD.
  QString KTermin = {};
  QString KPlan = {};  // plan to check against; empty = the study's own
  int KRok = 0;        // academic year whose checks hold
  int RozvrhROK = 0;   // timetable
  int RozvrhSEM = 0;   // 1 winter, 2 summer
};
inline TZkouskaKAM ExamCheckSettings;
