/*
 * Shows the credit panels and the label about credits or points to suit the current study: its
 * kind and a faculty setting decide the panels, the credit flag in QStudVyber the label.
 */
#include "programs/student/tabs/study_details_tab_buttons.h"

#include "domain/rules/study_codes.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"

void KreditniSystem_Body() {
  TFStudent& f = *FStudent;
  const QString kind = f.QStud1["SDRUH"].Text().left(1);
  const bool degree = IsBachelorOrMaster(kind);
  const bool credits = f.QStudVyber.Active() && !f.QStudVyber.Empty() && f.QStudVyber["SKREDITNI"].AsFlag();
  f.PanelZobrKredit.SetVisible(degree);
  f.PanelKredit.SetVisible(!degree || StudyFacultyParams.pmKreditSKR == 9999);
  f.LKredit.SetText(credits ? "do zkoušek se zapisují kredity" : "do zkoušek se zapisují body");
}
