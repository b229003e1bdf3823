// The overall result of a state examination from its parts, the data of its certificate, and when a study met the
// conditions of its state-exam subjects. The student window, certificates and graduation use it.
#pragma once

class Dataset;

struct StateExamTotalQuery {
  int Study = 0;
  QString Faculty = {}, Result = {};  // the overall result until now
  bool CreditStudy = false;
  bool Write = false;      // a changed result into the study
  bool WithParts = false;  // also the data of the certificate
};
struct StateExamPart {
  QString Year = {}, Subject = {}, Result = {};
  QDate Date = {};
};
struct StateExamTotal {
  QString Result = {};
  // Four marks for the certificate, 0 = fine. The second: 1 the defence was not passed, 2 there is more than one. The
  // third: 1 parts were not passed, 2 there are more than ten, 3 there is no overall result. The others are the
  // certificate's own.
  QString ErrorCode = "0000";
  QDate LastPart = {};                    // null when no part was read
  std::array<StateExamPart, 10> Parts{};  // of subjects; those that are missing are empty
  StateExamPart Defence = {};             // the last one that was passed, else the first
  int DefenceCount = 0;
  bool FromTerms = false;  // the result was entered with the terms
};
StateExamTotal ComputeStateExamTotal(const StateExamTotalQuery& query);

QString LoadTermStateExamResult(int study);
// False: a part can no longer be passed, and `result` says how the examination ended.
bool CheckExhaustedStateExamParts(int study, QString& result);

struct StateExamFulfilmentQuery {
  int Study = 0, AcademicYear = 0;
  QString LogFile = {}, LogSuffix = {};
};
bool UpdateStateExamFulfilment(const StateExamFulfilmentQuery& query, QString& error);  // false: something failed

bool ConfirmStateExamConditionsBeforeGraduation(Dataset& study);  // may ask the user

// Of a running study (condition on STUDIUM): he has defended, or passed a part of an examination without a thesis.
extern const QString kHasPassedStateExam;
// Nor is there another part that he has to pass. The office enters the graduation some days later.
bool AwaitsGraduation(int study);
QDate AwaitsGraduationSince(int study);  // the day of his last examination; null for any other study
