// How often each answer of a test's questions was chosen, and how well a question tells better applicants from worse.
#pragma once

// In per cent: the answers 1 (the right one) to 5, no answer, then Pl, Ph and ULI, which are -1 when there is none.
using QuestionShares = std::array<double, 9>;

struct DistractorStatistics {
  QString Subject = {}, Group = {};
  QString Applicants = {}, Year = {};
  std::vector<QuestionShares> Questions = {};  // of the subject
};
// Draws one fine page and writes the same table into the working folder. Throws Error when that file is not written.
void PrintDistractorStatistics(const DistractorStatistics& statistics);
