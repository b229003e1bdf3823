// The results of one application as decisions, invitations and the tab of the decision put them into words, and the
// attachments that it has to have.
#pragma once
#include "shell/faculty_parameters.h"
class Dataset;

void LoadParamsOfApplication(Dataset& application);  // AdmissionParams of its field; Abort after a message

struct ExamSummary {
  QChar Recognition = 'C';  // of foreign education: C not needed, A approved, X undecided, N none
  QString SchoolAverage = {}, Total = {}, FirstRound = {};
  NumberedValues<QString, 1, 8> Points = {};     // "+" counts without points, "*" is missing
  NumberedValues<QString, 1, 8> RawPoints = {};  // behind the percentiles of the first four parts
  NumberedValues<bool, 1, 8> BelowMinimum = {}, Recognised = {};
  int RecognisedCount = 0;
  QString AccreditationId = {};
};
// Of a row of PRIHLASKA; an empty result is its own. It loads AdmissionParams of the row's field, and throws.
ExamSummary SummariseExams(Dataset& application, const QString& result = {});

struct CompulsoryAttachment {
  QString Type = {}, Name = {}, EnglishName = {};
  bool Approved = false;
  bool Judged = false;  // somebody has decided on one that the applicant has handed in
};
// By the field, the citizenship and the countries of the schools as they stand in the row, which need not be saved.
// Ordered by type. Both throw.
std::vector<CompulsoryAttachment> CompulsoryAttachments(Dataset& application);
std::vector<CompulsoryAttachment> PovinnePrilohy(int application);  // the first eight, as letters list them
