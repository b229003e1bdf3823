// The window in which one request of a student, or the appeal of an applicant, is entered, corrected and deleted. The
// tab "Žádosti", the overview of reviews and the applicant program open it.
#pragma once

struct StudyRequest {
  int Id = 0;  // 0 = a new one
  int Study = 0;
  bool NewAllowed = true;
  QString Year = {};  // of a new one, when the calendar knows no running semester
  // Of a new one that came through the filing office:
  QDate Received = {};
  QString Reference = {};
};
int OpenSPrezkumy(const StudyRequest& request);  // the request that the window showed last; 0 = none

struct ApplicationRequest {
  int Id = 0;  // 0 = a new one
  int Application = 0;
  bool FileOpen = true;  // else it is only looked at
  bool MayChangeState = true;
};
int OpenUPrezkumy(const ApplicationRequest& request);  // the state that was saved; -1 = nothing was
