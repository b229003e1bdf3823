// The texts by which a person's file is found again in a faculty's own records service: title, description and
// reference. The two faculties (FacultyCodeP and FacultyCodeG) compose them differently.
#pragma once

class Dataset;

bool AtFirstOwnService();
bool AtSecondOwnService();

struct IfisPerson {
  QString FirstName = {}, Surname = {};
  QString Year = {}, AdmissionYear = {};
  QString StudyType = {}, Field = {};
  QString Cj = {};
  QString Program = {};  // "S" for a student, "U" for an applicant
  QString Person = {}, PersonNumber = {};
  QString Faculty = {}, WebId = {}, Study = {};
  QString Course = {};  // set for lifelong learning
};

// Version 1 begins the name with the surname, version 2 with the first name; 0 counts as 1, any other gives nothing.
QString GetSpisNazev(const IfisPerson& person, int version);  // at most 100 characters, as far as the name can give way
QString GetSpisPopis(const IfisPerson& person, int version);

// Empty where the faculty has none. A student without a known study is an Error, or goes into the report of a bulk run.
QString Spisova_Znacka(const IfisPerson& person, QString* errorReport = nullptr);

// Of the application document ("D") or of the file (anything else), from the row of a study or an application.
QString VratPopis(const QString& what, const QString& cj, Dataset& row);

struct FispodatRow;
QString CJ_FispoDat(const FispodatRow& made);  // the number that is stored already; else this one, which is then stored

// Reference numbers are cut out of the service's identifier of the application document.
QString ReferenceOfPid(const QString& pid);
