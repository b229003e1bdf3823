// A second clerk, who works while the first one is in the middle of something:
//
//   Colleague other(house, "update STUDIUM set SKRUH", [] {
//     NumberDiplomas();                 // with windows and a session of his own
//     return said.Take();
//   });
//   NumberDiplomas();                   // stops before its first such statement until he has finished
//   CHECK(other.Answer() == "Hotovo");
//
// He is a copy of this process as it stands when he is made: make him before the first clerk's command begins, and let
// him answer by a text, as his variables and checks are gone with him.
#pragma once
#include "../workshop/side_by_side.h"
#include "statement_tap.h"
#include "test_house.h"

class Colleague {
 public:
  // `before`: a part of the statement, without regard to case and blanks; "commit" is one, too. The n-th one that has
  // it.
  Colleague(const TestHouse& house, const QString& before, std::function<std::string()> work, int number = 1);
  ~Colleague();
  Colleague(const Colleague&) = delete;
  std::string Answer();  // "(not reached)" when no such statement came, "(crashed)" when he did not live to answer

 private:
  void LetWork(char word);

  const QString before_;
  int left_;
  int signal_[2];
  SideBySide process_;
  std::string answer_ = "(not reached)";
  std::optional<StatementTap> tap_;
};
