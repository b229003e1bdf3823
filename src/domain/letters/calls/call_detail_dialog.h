// "Detail výzvy": asks for the texts and dates of one call, or for those that many calls share. It stores nothing.
#pragma once
#include "domain/letters/student_calls.h"

struct CallNumbers {  // for the students of a bulk run who have no file number
  QString Prefix = {}, Number = "1", Suffix = {};
};

struct CallDetail {
  QString Id = {};        // empty = a new call, whose kind the user chooses
  StudentCall Call = {};  // comes back with the values of its kind only
  CallNumbers Numbers = {};
  // Answers. Without Generate the numbers come back empty.
  bool Bulk = false, Generate = false, CheckDuplicates = false;
};
bool ShowCallDetail(CallDetail& detail);  // false = cancelled, and it is as it was

bool AskImportCallDefaults(StudentCall& call);  // those of its Kind, for all calls of an import; false = cancelled

QStringList CallKinds();
QStringList InterruptionDecisions();  // a call to enrol again keeps the index of one as its Text
