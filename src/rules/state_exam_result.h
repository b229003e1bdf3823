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
struct StateExamTotal {
  QString Result = {};
  QString ErrorCode = "0000";  // 2: defence, 3: result and parts; 1 and 4 belong to the certificate
  QDate LastPart = {};
  QStringList Parts = {};  // ten texts ",2024,SUBJECT,1,date", each an SQL literal
  QString Defence = {};    // ",1,date"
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
  QStringList* ExamLines = nullptr;  // takes the fulfilled examinations; null = not wanted
};
bool UpdateStateExamFulfilment(const StateExamFulfilmentQuery& query, QString& error);  // false: something failed

bool ConfirmStateExamConditionsBeforeGraduation(Dataset& study);  // may ask the user
