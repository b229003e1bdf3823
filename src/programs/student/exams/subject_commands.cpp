// The commands of the student window that open the catalogue of subjects, blocks, plans and practices.
#include "domain/checks/check_settings.h"
#include "domain/checks/obligations_run.h"
#include "domain/filters/filter_slots.h"
#include "domain/subjects/plan_blocks.h"
#include "domain/subjects/plan_checks_window.h"
#include "domain/subjects/practice_stages.h"
#include "domain/subjects/study_plan_viewer.h"
#include "domain/subjects/subject_picker.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"

// With no current student the viewer is called with an empty plan and study 0.
static void ShowPlanOfCurrentStudy() {
  const QString study = FStudent->CurrentKey();
  ShowStudyPlan(study.isEmpty() ? QString() : FStudent->QStudVyber["SPLAN"].Text(), study.toInt());
}

static void bObsahSPlanuClick(TComponent*) {
  if (FStudent->CurrentKey().isEmpty()) {
    ShowMsg("Není komu ...");
    return;
  }
  // A year set for the examination checks goes first; 0 means that none is set, and pmAktSkr of
  // the faculty is used. The legend is prepared for that year before the plan is shown.
  const int year = ExamCheckSettings.KRok != 0 ? ExamCheckSettings.KRok : StudyFacultyParams.pmAktSkr;
  SetStudyPlanLegend(CheckYearAt(StudyFaculty, year));
  ShowPlanOfCurrentStudy();
}

static void MPredmetyClick(TComponent*) {
  // The filter of the examinations is marked as changed even when another tab is open; the refresh
  // itself runs at once only on the tab of the examinations.
  if (!BrowseSubjects()) return;
  CurrentFilters[tbZKOUS].Zmeneno = true;
  if (FStudent->SNotes.ActivePage() == &FStudent->TSZkousky) MObnovaClick();
}

static const StudyFollower follower([](StudyEvent event) {
  // Keeps the viewer on the study of the current row. Unlike the button, it leaves the legend
  // alone and says nothing when the list is empty.
  if (event == StudyEvent::Row || event == StudyEvent::Refresh) ShowPlanOfCurrentStudy();
});

static const StudentCommands commands([](TFStudent& f) {
  f.MBloky.OnClick = [](TComponent*) { BrowsePlanBlocks(); };
  f.MPredmety.OnClick = MPredmetyClick;
  f.MHromGenerPraxe.OnClick = [](TComponent*) {
    ShowPracticeGeneration();
    RefreshStudentList({ .Reopen = false });  // the filter on students may be another one now
  };
  f.TZobrPlan.OnClick = [&f](TComponent*) { ShowPlanChecks(f.EditSPlan.Text()); };
  f.bObsahSPlanu.OnClick = bObsahSPlanuClick;
});
