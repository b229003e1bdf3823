// The keys to the written tests: their import from a file, and the question which of its two parts an English test has
// answered.
#pragma once

struct KeyFile {
  QString Path = {};
  QChar Kind = 'X';  // of the sheets: Y, X, A or P
  bool Csv = false;  // else ".222": two lines of head, and blanks between the fields
};
// Returns what may be a slip of the pen in the file. Throws what stops it; the variants before stay stored.
QStringList ImportAnswerKeys(const KeyFile& file);

struct TestWithChoice {
  QString Number = {};
  QStringList Physics = {}, Mathematics = {};  // the answers
};
QChar AskPhysicsOrMathematics(const TestWithChoice& test);  // F or M; a null character = cancelled
