/*
 * Fills the matriculation fields of the main window for the current study and lets a button change
 * what they show. ShowMatriculationInfo is the one place that writes them; it runs when another
 * row becomes current, if the feature is on, and after each use of the button.
 */
#include "programs/student/ceremonies/matriculation_info.h"

#include "common/feature_switches.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static QString OfStudy(const char* column) {
  return FStudent->QStud1.Active() ? FStudent->QStud1[column].Text() : QString();
}

static Matriculated CurrentStudy() { return { FStudent->CurrentKey().toInt(), OfStudy("SROKP") }; }

void ShowMatriculationInfo() {
  TFStudent& f = *FStudent;
  MatriculationData data;
  // If there is no study or loading fails, `data` keeps its defaults, so the fields are cleared
  // instead of showing the previous study.
  if (!f.CurrentKey().isEmpty()) Attempt([&] { data = LoadMatriculationData(CurrentStudy()); });
  f.eSIdImatUSA.SetText(data.Row ? QString::number(data.Row) : QString());
  f.eSIdImat.SetText(data.Term);
  f.eSDatImat.SetText(data.Date.toString("dd.MM.yyyy hh:mm"));
  f.eSDatImat.SetCaret(0);
  f.stSDMail.SetText(data.Mailed.toString("dd.MM.yyyy HH:mm"));
  SetVisible({ f.LSDMail, f.stSDMail }, !data.Mailed.isNull());
  f.TSIdImat.SetVisible(!AtInstallation(Settings().InstallationF) && IsFacultyView &&
                        OfStudy("SROKP") == OfStudy("SSKR"));
  ShowCeremonyTerm(FindListedTerm(data.Term), &f.LSIdImatKde, &f.LSIdImatKdy);
}

static const StudentCommands commands([](TFStudent& f) {
  f.TSIdImat.OnClick = [&f](TComponent*) {
    if (f.CurrentKey().isEmpty()) return;
    // Runs on leaving the handler, after RefreshList and also after an exception, so the fields
    // show the stored state.
    const auto showStored = qScopeGuard([] { ShowMatriculationInfo(); });
    if (HasGraduationCeremonies) {
      if (EditMatriculationTerm(CurrentStudy(), f.eSIdImat.Text())) NactiPromoce();
    } else {
      EnterMatriculationDate(CurrentStudy());
    }
    f.RefreshList();
  };
});

static const StudyFollower follower([](StudyEvent event) {
  if (event == StudyEvent::Row && IsFeatureOn(Feature::MatriculationTerms)) ShowMatriculationInfo();
});
