// How the answers of the written multiple-choice tests were chosen, question by question of the base variant.
#pragma once
#include "domain/letters/admission/distractor_statistics.h"

struct TestSubject {
  const char* Name;
  int First, Last;  // its questions in the base variant
};

struct TestGroup {
  QChar Letter;
  const char* Caption;
  const char* Fields;  // what the codes of its fields of study begin with, separated by commas
  std::vector<TestSubject> Subjects;
  int LastQuestion() const { return Subjects.back().Last; }
};
const std::vector<TestGroup>& TestGroups();

// The shares of all questions of the group. Of a variant without its key the user is asked; Abort when he gives up.
std::vector<QuestionShares> AnalyseDistractors(const TestGroup& group);
