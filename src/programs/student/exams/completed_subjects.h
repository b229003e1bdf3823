// "Splněné předměty vybraného studia pro kopírování": the user marks what a person has passed in another study and is
// to be recognised in this one.
#pragma once

struct CompletedSubjectsQuery {
  int TargetStudy = 0, SourceStudy = 0;
  QString Language = {};  // of the names of subjects
};
struct RecognisedSubjects {
  QStringList Pairs = {};  // ZMARX in the source study
  QDate Date = {};
  bool WithResultU = false, WithoutCredits = false;
};
std::optional<RecognisedSubjects> ShowCompletedSubjects(const CompletedSubjectsQuery& query);  // none = cancelled
