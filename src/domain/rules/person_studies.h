// A person's other studies, and small procedures on the record of a study that several windows share.
#pragma once
#include "common/sql/row_helpers.h"

struct TControl;

struct PersonStudies {
  bool Any = false;  // for N and O also applications
  int Count = -1;    // of studies; -1 = not counted
};
// Groups: C lifelong learning, M degrees since 1999, N degrees, O as M, P degrees of the last 180 days, S running, Z
// not finished but for the excluded one. Any other: all studies of an applicant; of students it is not asked.
PersonStudies CountPersonStudies(int person, QChar group, int excludedStudy = 0);

// Keys (OIDENT) of all whose death is recorded. Letters over a list leave them out and name them.
QSet<QString> DeadPeople();
inline const QString kPersonDied = "osoba zemřela";
// The studies and open applications of a person that still run, a line each: "90020: studium 305, BINF".
QStringList WhatStillRuns(int person);

struct DuplicateStudy {
  bool OfApplicant = false;
  int Person = 0, Year = 0;  // year of admission
  QString Faculty = {}, Programme = {}, Kind = {}, Form = {}, Field = {}, Course = {};
  TControl* Focus = nullptr;
};
bool IsDuplicateStudy(const DuplicateStudy& study);  // true: it must not be saved
struct DuplicateReport {
  int Level = 4;
  bool OfApplicant = false, HasCourse = false;
  TControl* Focus = nullptr;
};
bool ReportDuplicateStudy(const DuplicateReport& report);  // true: the user saves it all the same

// The person's name and titles as they are at the graduation; the row is being edited. Throws when they cannot be read:
// no study ends without them.
void SetArchiveNames(Dataset& study);
void ClearArchiveNames(Dataset& study);  // no longer graduated

Where BuildSpecializationCondition(const QString& kind, const QString& field);  // on SPEC

bool WriteLogLines(const QStringList& lines, const QString& type, int ident = 0);

QDate GetApprovedAttachmentValidTo(int study, const QString& type);  // null = none
bool IsParentAttachmentType(int attachment);
void LinkApplicationAttachment(int attachment, int application = 0, int parent = 0);  // in the applicant program only
