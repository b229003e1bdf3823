// Makes one statement of a test fail, as a lost network or a full disk would: saves must be whole or not at all.
//
//   for (int n = 1;; ++n) {
//     FailingStatement failing(house, n);  // the n-th one from here on
//     Save();
//     if (!failing.Reached()) break;       // it needs fewer, and went through
//     CHECK(...);                          // nothing is half saved
//   }
#pragma once
#include "test_house.h"

class FailingStatement {
 public:
  explicit FailingStatement(int number);  // of the main session, for tools
  FailingStatement(const TestHouse&, int number) : FailingStatement(number) {}
  ~FailingStatement();
  FailingStatement(const FailingStatement&) = delete;
  bool Reached() const;
  int Counted() const;  // the statements so far

 private:
  struct Counting;
  const int number_;
  Counting* connection_;  // of the main session meanwhile
};
