#include "programs/student/record/study_notices.h"

#include "common/text/dates_and_holidays.h"
#include "shell/not_built_yet.h"

void CheckDatesAfterStudyEnd(const EndedStudyDates&) { TellNotBuiltYet("Kontrola dat po ukončení studia"); }

void SendVisaObligationMail(const VisaNotice& notice) {
  TellNotBuiltYet("E-mail o vízové povinnosti pro: " + notice.Name + " - " + notice.Citizenship, notice.Lines);
}

void SendInternshipTakeoverMail(Dataset&, const QString&) {
  TellNotBuiltYet("E-mail o převzetí stáže studijním oddělením");
}
