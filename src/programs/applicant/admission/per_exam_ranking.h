// The order of applicants in every single examination (UZK1_PORADI to UZK4_PORADI) and the sum of these places, at the
// faculty that admits by them. The ranking dialog offers it.
#pragma once

struct ExamRanking {
  const char *Label, *Fields;  // Fields: a condition on PRIHLASKA
  int Exams;
  bool LateTest = false;  // of those who came later: they are placed among the others, whose places stay
};
const std::vector<ExamRanking>& ExamRankings();

void RankInExams(const ExamRanking& ranking);  // all or nothing; throws

// Of the open applications that the condition on NUCHA selects, those whose place in an examination no longer follows
// from its points.
int CountOutdatedPlacesInExams(const QString& applicants);
