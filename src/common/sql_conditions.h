// Builds the conditions that many windows share. Values always travel beside the text.
#pragma once
#include "common/row_helpers.h"

enum class Match { BeginsWith,
                   Contains,
                   OneOf,  // the value is what stands between the brackets: a list or a SELECT written by the program
                   Equals };
struct SearchCondition {
  QString Column = {}, Value = {};
  Match Kind = Match::Contains;
  bool Exact = false;  // else without regard to case and accents
};
void AddSearchCondition(Where& where, const SearchCondition& search);  // joined by "and"; % and _ stay as typed
QString NormalizeSearchText(const QString& text, bool keep);           // trimmed; unless keep, in capitals without accents
