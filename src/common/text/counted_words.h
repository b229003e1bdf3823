// A number with the form of the Czech word that goes with it: "1 studium", "3 studia", "138 studií".
#pragma once

struct CountedWord {
  const char *One, *Few, *Many;  // for 1, for 2 to 4, for the rest
};

inline QString Counted(qsizetype count, const CountedWord& word) {
  return QString("%1 %2").arg(count).arg(count == 1 ? word.One : count >= 2 && count <= 4 ? word.Few : word.Many);
}
