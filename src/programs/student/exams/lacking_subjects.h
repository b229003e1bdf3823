#pragma once
#include "programs/student/exams/block_subjects.h"

// Codes of compulsory subjects of lower years of study that the student has not fulfilled, and that no generation
// brings back: he was away, or lacked a requisite. Of a small group each member is named behind it.
QStringList CompulsorySubjectsLacking(int study, const QString& plan, int year, const QString& yearOfStudy);

// Tells of a subject whether the student has passed another one that stands for it: recognised from abroad, or its
// former code. One that the plan asks for as well, or that is given here, counts there for itself.
std::function<bool(const QString& subject)> PassedOtherwise(int study, const PlanYear& of, QStringList asked = {});
