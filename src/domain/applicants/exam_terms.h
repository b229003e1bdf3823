// An application has five terms of its entrance examination, whose columns are named irregularly.
#pragma once

inline constexpr int kExamTerms = 5;
inline constexpr int kExamParts = 8;

struct TermColumns {  // of PRIHLASKA; all empty for a term that does not exist
  QString Committee = {}, Building = {}, Substitute = {}, DistanceNote = {}, Date = {}, Room = {}, Protocol = {};
};
TermColumns GetTermColumns(int term);  // 1 and 2 are written, 3 and 4 oral, 5 a further one

// An expression on the run and the field of study of an application, such as "a.UBEH" and "a.UOBOR". Applications of a
// person in one year for which it is equal share the common parts of the examination. The second run has its own, and
// so has the supplementary procedure, whose fields repeat others.
QString ExaminationRound(const QString& run, const QString& field);

// An expression on an application ("a.UIDENT", "a.USKR"): its points of a part, a number or a parameter, that its
// protocol has; null = none yet. Where the part has partial exams, they are entered and put right in these, and each
// must have its own; their sum reaches the record of the whole part only when the points are taken over.
QString PointsInProtocol(const QString& application, const QString& year, const QString& part);
