// E-mails that follow a change of a study, and dates that no longer fit a study that has ended.
#pragma once

class Dataset;

struct EndedStudyDates {
  int Study = 0;
  int NewStudy = 0;  // the study that continues the ended one; 0 = none
  QDateTime End = {}, Enrolled = {};
};
void CheckDatesAfterStudyEnd(const EndedStudyDates& study);

struct VisaNotice {
  int Study = 0;
  QString Recipients = {};  // addresses, one a line
  QString Name = {}, Citizenship = {}, State = {};
  QString Faculty = {}, Kind = {}, Form = {}, Field = {};
  QDate Date = {};
  QStringList* Lines = nullptr;  // takes the report; null = it is shown
};
void SendVisaObligationMail(const VisaNotice& notice);
void SendInternshipTakeoverMail(Dataset& study, const QString& name);
