// Lets the user stop a statement that takes long, such as a query that he typed himself.
#pragma once
#include <chrono>

// While it lives, running statements ask `goOn` about ten times a second, the first time after `patience`
// milliseconds. When it answers false, the statement fails with ORA-01013.
class StatementWatch {
 public:
  explicit StatementWatch(std::function<bool()> goOn, int patience = 1000);
  ~StatementWatch();
  StatementWatch(const StatementWatch&) = delete;

  static bool GivesUp();  // connections call it often

 private:
  const std::function<bool()> goOn_;
  std::chrono::steady_clock::time_point next_;
  StatementWatch* const outer_;
};
