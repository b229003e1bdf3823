// The spelling of Czech texts, checked by the dictionary installed on this computer. The dialog for it is its callers'.
#pragma once

struct Misspelling {
  int Start = 0, Length = 0;  // in the text
  QString Word = {};
  QStringList Suggestions = {};
};

// Error when there is no dictionary.
std::vector<Misspelling> CheckSpelling(const QString& text, const QString& dictionary = "cs_CZ");
