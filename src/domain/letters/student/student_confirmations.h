// Four short documents about a student, each started from a window of its own.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct BirthCertificateRequest {
  QString Notified = {};  // the day on which the pregnancy was notified
  QString Days = {};
};
void GenerateVYZVRL(const LetterInputs& letter, const BirthCertificateRequest& request);

struct NurseQualification {
  QString Place = {};  // with " dne" when it was chosen
  QString PrintDate = {};
  QString SubjectName = {}, ExamDate = {};
};
void GeneratePRSE(const LetterInputs& letter, const NurseQualification& qualification);
bool MayQualifyAsNurse(const QString& faculty, const QString& kind, int yearOfStudy);  // by studying medicine

struct FileRecord {  // always in Czech
  QString Place = {};
  QString Name = {}, Function = {};  // of who made it
  QStringList Lines = {};            // with marks; they are joined as they are, and an empty one ends a paragraph
};
void GenerateINFOS(const LetterInputs& letter, const FileRecord& record);

struct ExamParticipation {    // always in both languages, without a signature
  QString PlaceAndDate = {};  // of issue
  QString Exam = {}, Date = {}, Time = {}, Place = {};
  QString Contact = {};
};
void GenerateZKPOTV(const LetterInputs& letter, const ExamParticipation& exam);
