// The letters that tell a student that the study has ended by withdrawal.
#pragma once
#include "common/text/wording.h"
#include "domain/letters/engine/letter_inputs.h"

struct WithdrawalNotice {
  QString MeasureNumber = {};  // of the dean's measure with the calendar; NEZP01
  QString CallId = {};         // STUD2VYZVA.SVID
  QString CallReference = {}, CallDate = {};
  QString SubstituteTerm = {};
  QString OriginalTerm = {};                       // of the enrolment after the interruption; NEZP02
  QString DecisionType = {}, DecisionTypeEn = {};  // that set it
};
// The decision that set the term of the enrolment after an interruption: that to interrupt, or that to end it.
Wording DecisionAboutInterruption(bool interrupts);

// The day that the letter of the call `v` bears. The call gets a new stamp when it is restored, and the letter when it
// is made again without a change.
inline const QString kDayOfCall = R"(
    (select least(v.SVDT, nvl(min(made.KDY), v.SVDT)) from DORUCOVANI made
      where made.SIDENT = v.SVSIDENT and made.TYPSOUBORU = v.SVKOD and made.POZNAMKA = to_char(v.SVID)))";

// NEZP01: not enrolled in the next part of the study. NEZP02: not enrolled after an interruption. PREK01: the maximum
// period ran out during one.
void GenerateNEZP(const LetterInputs& letter, const WithdrawalNotice& notice);
QString LastDayOfStudy(const LetterPerson& student);  // of its maximum period
// For NEZP02 of a whole list: the student's newest call to re-enrol, with its terms. Returns why no letter can answer
// it, or nothing.
QString TakeNewestCall(const QString& study, WithdrawalNotice& notice);

struct DeclaredWithdrawal {
  QString Delivered = {};  // the day on which the student's declaration came
};
void GenerateSDELZS(const LetterInputs& letter, const DeclaredWithdrawal& withdrawal);
