// The conditions of letters about an admission, its requests and its appeals, in a file of their own. For
// letter_conditions.cpp, which has those about studies and the steps that both share.
#pragma once
#include "domain/letters/dispatcher/letter_run.h"

using Condition = void (*)(const Letter& letter);  // throws LetterRefused
using LetterConditions = std::map<QString, std::vector<Condition>>;
LetterConditions AdmissionLetterConditions();

// Of an applicant who was called to mend his application, or his request: he still has time for it, or has answered.
// Else empty.
QString WhyDefectsAreNotLeft(const QString& application);
QString WhyDefectsAreNotLeft(Dataset& request);
// What he has handed in since he was called to mend his appeal, perhaps to the other office. Empty: nothing.
QString WhyAppealIsMended(const QString& application);
// Invalid = he was not called to add anything, or has answered. An appeal may also lack nothing any more.
QDate LastDayToMend(Dataset& request);
QDate LastDayToMendAppeal(const QString& application);

// letter_conditions.cpp
void Refuse(bool refused, const QString& why);
void Impossible(bool refused, const QString& why);
void RequireElapsed(const QDate& lastDay, const QString& period);
QDate LastDayOf(const QDate& begins, int days);  // what ends on a day off goes on until the next working day
void StudyHasNotEnded(const Letter& letter);
void MayStillStudy(const Letter& letter);
// Nobody knows when a call on its way arrives. By then the post has brought it or sends it back.
constexpr int kDaysOnTheWay = 15;
