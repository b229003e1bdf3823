// Opens one thesis for reading or correcting, or begins a new one, empty or as a copy. The list of theses and the
// student window call it.
#pragma once

enum class ThesisCopy {
  None,
  SameStudent,
  Rigorous,           // a defended thesis, recognised in the student's rigorous study
  Offer,              // without the student and the dates
  AfterInterruption,  // for the same student, with the teachers that the study has now
};

struct ThesisOpening {
  int Thesis = 0;  // 0 = a new one; of a copy its source
  bool Editable = true;
  ThesisCopy Copy = ThesisCopy::None;
  QString Faculty = {};  // of the study that gets the copy
  int Study = 0;         // that gets a rigorous copy
};

int EditThesis(const ThesisOpening& opening);  // the key of the saved thesis; 0 = nothing was saved
