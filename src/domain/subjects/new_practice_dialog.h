// The dialog "Nová praxe", which asks for the subject and the first academic year of a new definition of a practice.
#pragma once

struct Practice {
  QString Subject = {};
  int Year = 0;
};
// For a copy pass the definition that is copied: its subject then stays. The answer is a pair without a definition so
// far; none = cancelled.
std::optional<Practice> AskNewPractice(const Practice& copied = {});
