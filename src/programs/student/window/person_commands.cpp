// Joins the person window to the student window: its two commands, and that it follows the list.
#include "domain/persons/person_host.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/rules/application_followups.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"

static void ShowSpecificNeedsOfStudy(TFStudent& f) {
  const NeedsQuestion study{ .Kind = "S", .Id = f.CurrentKey().toInt(), .Person = ListedValue("OIDENT").toInt() };
  f.LZdravOmez.SetText(GetSpecificNeedsSummary(study));
}

static const StudentCommands commands([](TFStudent& f) {
  f.MStOsoba.OnClick = [](TComponent*) { ShowListedPerson(PersonMode::Show); };
  f.MStEditOsoba.OnClick = [](TComponent*) { ShowListedPerson(PersonMode::Edit); };
  PersonHost = { .QuickSelection = [] { FStudent->MRychlyFiltr.Click(); },
                 .RefreshData = [] { FStudent->MObnovaClick(); },
                 .SpecificNeedsChanged = [] { ShowSpecificNeedsOfStudy(*FStudent); } };
});

static const StudyFollower follower([](StudyEvent event) {
  if (event == StudyEvent::Row || event == StudyEvent::NewList) FollowListedPerson();
});
