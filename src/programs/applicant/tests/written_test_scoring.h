// Turns the answer sheets of written tests into the points of their applications.
#pragma once
#include "programs/applicant/tests/written_test.h"
#include "shell/list_walk.h"

struct TestKeys {  // of the admission of the user's faculty
  std::map<QString, AnswerKey> ByNumber = {};
  QStringList Missing = {};  // "Mgr.3"
};
TestKeys LoadTestKeys();

// By the column of the subject: the points of the applicant's sheet that are more than those of this row of PRIHLASKA.
// "Uložení do Zkoušek a Čísel 1 až 4" takes them over.
QVariantMap MorePointsFromSheet(Dataset& application, const TestKeys& keys);
// Likewise those that are fewer since a right answer or the sheet was corrected, not the points themselves.
QVariantMap FewerPointsFromSheet(Dataset& application, const TestKeys& keys);

// "Černá Eva (801)": the applications of this admission in which somebody has put right points of the test. Only the
// key by which they were computed tells.
QStringList WithCorrectedPoints();

// The rows of a list with UIDENT and the name, each in a transaction of its own. Who has written no test is passed
// over.
WalkEnd ScoreTests(Dataset& list, const TestKeys& keys);
