// The layout of the three calls to a student and of the notice that cancels a document. study_calls_run uses them.
#pragma once
#include "domain/letters/options/letter_options.h"

struct CallLetter {
  StudentCall Call = {};  // the letter's code says which kind it is
  QDate Date = {};
  int CurrentYear = 0;                     // stands in for a call that names no academic year
  int StudyYear = 0;                       // of VYZVYZ; 0 = the year of the call
  std::optional<OfficeTexts> Office = {};  // none = those of the student's referent
};
void PrintCallLetter(const LetterInputs& letter, const CallLetter& call);
void PrintCancellationNotice(const LetterInputs& letter, const QDate& date, const QString& text);

// The academic year that the faculty's calendar has open on 1 November. 0, after a message, when there is none.
int CalendarYearOfStudy(const LetterPerson& student);
