#include "programs/student/record/study_notices.h"

#include "common/text/dates_and_holidays.h"
#include "shell/message_window.h"

void CheckDatesAfterStudyEnd(const EndedStudyDates&) {
  ShowMsg("Kontrola dat po ukončení studia není k dispozici. Zkontrolujte je prosím ručně.");
}

void SendVisaObligationMail(const VisaNotice& notice) {
  const QString text = "Vízová povinnost pro: " + notice.Name + " - " + notice.Citizenship +
                       ". E-mail o vízové povinnosti se nezdařilo odeslat.";
  if (notice.Lines) {
    *notice.Lines << text;
  } else {
    ShowMsg(text);
  }
}

void SendInternshipTakeoverMail(Dataset&, const QString&) {
  ShowMsg("E-mail o převzetí stáže studijním oddělením není k dispozici.");
}
