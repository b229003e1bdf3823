// Whether the stored result of an application (UVPR) is still the one that its points and the limits of its field give.
// Whoever tells a result to the applicant, or makes a study of it, asks here.
#pragma once
#include "domain/applicants/admission_evaluation.h"
class Dataset;

// Of a whole row of PRIHLASKA. AdmissionParams of its field are loaded.
EvaluatedApplication InputsOf(Dataset& application);
double MostPointsOf(int part);  // of the field whose parameters are in use

// What is wrong with these points typed for a part of its examination: a slip has made more of them than anybody can
// get. Empty = nothing. AdmissionParams stay those of the application in the window.
QString WhyTooManyPoints(Dataset& application, int part, double points);

// The limits of the field have changed since the stored result was computed, and it would be another one now. False
// when the result stands whatever they say (domain/rules/application_result). Loads AdmissionParams; throws.
bool FollowsFormerLimits(Dataset& application);

// The points have changed since. Whoever was admitted by an appeal or in the supplementary procedure stays so whatever
// they say, and no computation would end it. Of a whole row of PRIHLASKA, too.
bool AwaitsItsPoints(Dataset& application);

// Likewise, or its points or the approval of its documents have changed since. Of the application with this key; false
// when there is none.
bool AwaitsItsResult(const QString& application);
