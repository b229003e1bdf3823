// The correction of one student's call, when it is to hold for the calls of a list. The university makes it in the
// print dialog, the other schools in the dialog of the call.
#pragma once
#include "domain/letters/student_calls.h"

class DocumentPerson;

class CallCorrection {
 public:
  CallCorrection(const StudentCall& before, const StudentCall& now) : before_(before), now_(now) {}
  // Corrects a stored call alike. What it has said otherwise stays; an Error when that is what has been corrected.
  void Apply(DocumentPerson& student, QString callId);
  void ShowDifferent() const;  // names whose calls still say something else

 private:
  const StudentCall before_, now_;
  QStringList different_;
  std::map<QString, QStringList> reasons_;  // of calls that differ in nothing else, with their students
};
