// E-mails that follow a change of a study, and dates that no longer fit a study that has ended. All but
// RestoreStudyValuesFromHistory belong behind the commit. A list of lines takes the report that is otherwise shown.
#pragma once
class Dataset;

struct EndedStudyDates {
  int Study = 0;
  int NewStudy = 0;  // the study that continues the ended one; 0 = none
  QDateTime End = {}, Enrolled = {};
};
void CheckDatesAfterStudyEnd(const EndedStudyDates& study);
// Changes that were to hold after the end pass to the new study, and the ended one gets back what it had. Throws.
void RestoreStudyValuesFromHistory(const EndedStudyDates& study);

bool IsGraduationMailEnabled(const QString& faculty, const QString& kind, QStringList* lines = nullptr);
void SendGraduationMail(Dataset& study, QStringList* lines = nullptr);

struct VisaNotice {
  Dataset& Study;
  QString Recipients = {};  // addresses, one a line
  QString Name = {}, Citizenship = {};
  QStringList* Lines = nullptr;
};
void SendVisaObligationMail(const VisaNotice& notice);
// Does nothing unless the main window shows that its student needs a visa.
void SendVisaMailOfCurrentStudy(const QString& recipients, QStringList* lines = nullptr);

void SendInternshipTakeoverMail(Dataset& study, const QString& name, int request);

struct AccreditationNotice {
  Dataset& Study;  // the new one
  QDate Date = {};
  QString CopyAddress = {};
};
struct NoticesSent {
  bool Sent = false, CopySent = false;
};
NoticesSent SendNewAccreditationMail(const AccreditationNotice& notice);  // shows nothing
