// Stands between the main session and its connection: the tools of the tests that stop or fail a chosen statement use
// it.
#pragma once
#include "platform/sql/connection.h"

class StatementTap {
 public:
  // Called before every statement, stored routine and "commit"; what it throws is the statement's fault.
  explicit StatementTap(std::function<void(const QString& sql)> before);
  ~StatementTap();
  StatementTap(const StatementTap&) = delete;

 private:
  struct Tapped;
  Tapped* connection_;  // of the main session meanwhile
};
