// Where new examinations go and what the checks of obligations compare with. The settings are kept for the whole run of
// the program, and the user changes them in the dialog "Nastavení".
#pragma once

struct TZkouskaKAM {
  bool Vim = false;         // the dialog has been shown
  int ROK = 0;              // academic year of new examinations
  bool OnlyHere = false;    // the user has chosen ROK or UDuvod; with the next study the usual ones come back
  int Rocnik = 0;           // their year of study
  bool ZadostiWQZ = false;  // from the web only requests for a transfer of courses
  QString UDuvod = {};      // why examinations are recognised, UDUVOD.KOD
  QString KTermin = {};     // KTERMIN.KOD, or one of the terms in check_definitions.h
  QString KPlan = {};       // plan to check against; empty = the study's own
  int KRok = 0;             // academic year whose checks hold
  int RozvrhROK = 0;        // timetable
  int RozvrhSEM = 0;        // 1 winter, 2 summer
};
inline TZkouskaKAM ExamCheckSettings;

struct SettingsRequest {
  bool Force = false;       // else the dialog comes once, and again only while there is no year for new examinations
  bool BySemester = false;  // the faculty's relative terms count semesters
  bool ShowChecks = true, ShowTimetable = true;
  std::function<int(int academicYear)> YearOfStudy = {};  // of the current study
};
bool AskExamCheckSettings(const SettingsRequest& request);  // false: the user left the dialog by "Návrat"
