// Makes one statement of a test fail, as a lost network or a full disk would: saves must be whole or not at all.
//
//   for (int n = 1;; ++n) {
//     FailingStatement failing(house, n);  // the n-th one from here on
//     Save();
//     if (!failing.Reached()) break;       // it needs fewer, and went through
//     CHECK(...);                          // nothing is half saved
//   }
#pragma once
#include "statement_tap.h"
#include "test_house.h"

class FailingStatement {
 public:
  explicit FailingStatement(int number);  // of the main session, for tools
  FailingStatement(const TestHouse&, int number) : FailingStatement(number) {}
  bool Reached() const { return left_ <= 0; }
  int Counted() const { return number_ - left_; }  // the statements so far

 private:
  const int number_;
  int left_;
  StatementTap tap_;
};
