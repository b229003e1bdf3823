#pragma once
#include <QStringList>

// Codes of compulsory subjects of lower years of study that the student has not fulfilled, and that no generation
// brings back: he was away, or lacked a requisite. Of a small group each member is named behind it.
QStringList CompulsorySubjectsLacking(int study, const QString& plan, int year, const QString& yearOfStudy);
