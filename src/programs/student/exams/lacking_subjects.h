#pragma once
#include "programs/student/exams/block_subjects.h"

// Codes of compulsory subjects of lower years of study that the student has not fulfilled, and that no generation
// brings back: he was away, or lacked a requisite. Of a small group each member is named behind it.
QStringList CompulsorySubjectsLacking(int study, const QString& plan, int year, const QString& yearOfStudy);

// Those of the subjects for which the student has passed another one: a course from abroad, or their former code. It
// stands for one of them, as in the checks: for itself where the plan or `others` name it, then for what the plan asks.
QStringList PassedOtherwise(int study, const PlanYear& of, const QStringList& subjects, const QStringList& others = {});

// Those of the subjects that he has passed before their requisite. No list enrols him in them again.
QStringList PassedBeforeRequisite(int study, QStringList subjects);
