// The result of an admission as it follows from the points and the parameters of the field. It reads nothing but its
// arguments and the settings; every post of an application runs it (record/application_before_post).
#pragma once
#include "domain/rules/admission_parameters.h"

struct EvaluatedApplication {
  QString Faculty = {}, Kind = {}, Form = {}, Citizenship = {};
  QString Result = "90";                                    // UVPR before the evaluation
  NumberedValues<std::optional<double>, 1, 8> Points = {};  // UZK1 to UZK8
  NumberedValues<bool, 1, 8> Recognised = {};
  bool Stopped = false, CannotBeAdmitted = false;
  bool Documented = false;                                     // both the education and the other documents are proved
  bool Decided = false;                                        // the decision has its date
  QString Additional = {}, Reserve3 = {}, ChosenSubject = {};  // UDOD, UUREZ3, UREZTXT1
  bool CodedParts = false;  // the faculty divides its examination into the parts of the code list
};

struct AdmissionEvaluation {
  QString Result = {};
  std::optional<double> Total = {}, FirstRound = {};
  std::map<int, std::optional<double>> Parts = {};  // points that the faculty's rule sets or empties
};
// Whether he must pass the test of Czech (a part of type J), by his citizenship.
inline bool NeedsTestOfCzech(const QString& citizenship) { return citizenship != "203" && citizenship != "703"; }
// Whether he has anything to sit. Else an average decides alone, or the office does.
inline bool Examines(const TAdmissionParams& field, const QString& citizenship) {
  return field.CountedExams + field.CountF + field.CountI > 0 || (field.CountJ > 0 && NeedsTestOfCzech(citizenship));
}

AdmissionEvaluation EvaluateAdmission(const EvaluatedApplication& application, const TAdmissionParams& params);
