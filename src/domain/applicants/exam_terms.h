// An application has five terms of its entrance examination, whose columns are named irregularly.
#pragma once

inline constexpr int kExamTerms = 5;
inline constexpr int kExamParts = 8;

struct TermColumns {  // of PRIHLASKA; all empty for a term that does not exist
  QString Committee = {}, Building = {}, Substitute = {}, DistanceNote = {}, Date = {}, Room = {}, Protocol = {};
};
TermColumns GetTermColumns(int term);  // 1 and 2 are written, 3 and 4 oral, 5 a further one
