// The form that the committee of an entrance examination fills in for one applicant, on the fine page or the printer.
// Its parts follow from the topics of the field in KATEDRA_TEMA.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct ExamSitting {
  enum Way { Unset, InPerson, Remotely };
  QString Committee = {};
  Way Form = Unset;
};

struct ExamProtocol {
  QString Date = {};
  ExamSitting Sitting = {};
  ExamSitting FirstSitting = {};                  // of the written part, when an oral one follows
  QString WrittenPoints = {}, OralPoints = {};    // empty: not known yet
  QString WrittenMaximum = {}, OralMaximum = {};  // empty or "0": not given
  QString OralType = "U";                         // of TYPUZK; "U" is a plain oral part
  bool TwoFields = false;
  QString Supervisor = {};  // suggested for a doctoral study
};
void PrintExamProtocol(const LetterInputs& letter, const ExamProtocol& protocol);

struct CommitteeNames {
  QString Chairs = {}, Members = {};  // with their titles, joined by commas
};
CommitteeNames LoadCommitteeMembers(const QString& faculty, const QString& committee);
