// Joins the person window to the student window: its commands, and that it follows the list.
#include "domain/persons/person_host.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/specific_needs.h"
#include "domain/rules/application_followups.h"
#include "domain/rules/study_codes.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "programs/student/window/window_rights.h"
#include "shell/rights.h"

static void ShowSpecificNeedsOfStudy(TFStudent& f) {
  const NeedsQuestion study{ .Kind = "S", .Id = f.CurrentKey().toInt(), .Person = ListedValue("OIDENT").toInt() };
  f.LZdravOmez.SetText(GetSpecificNeedsSummary(study));
}

static void EditSpecificNeedsOfStudy(TFStudent& f) {
  if (CurrentRights.akZdravOmez == 0) throw Error("Nemáte nastavené právo \"Specifické potřeby\"");
  if (f.CurrentKey().isEmpty()) return;
  ShowSpecificNeeds({ .Record = f.Detail(),
                      .Kind = 'S',
                      .RecordId = f.CurrentKey(),
                      .PersonId = ListedValue("OIDENT"),
                      .MayEdit = MayEditSpecificNeeds() && !IsEnded(ListedValue("STAV")) });
  ShowSpecificNeedsOfStudy(f);
}

static const StudentCommands commands([](TFStudent& f) {
  f.TZdravOmez.OnClick = [&f](TComponent*) { EditSpecificNeedsOfStudy(f); };
  f.MStOsoba.OnClick = [](TComponent*) { ShowListedPerson(PersonMode::Show); };
  f.MStEditOsoba.OnClick = [](TComponent*) { ShowListedPerson(PersonMode::Edit); };
  PersonHost = { .QuickSelection = [] { FStudent->MRychlyFiltr.Click(); },
                 .RefreshData = [] { FStudent->MObnovaClick(); },
                 .SpecificNeedsChanged = [] { ShowSpecificNeedsOfStudy(*FStudent); } };
});

static const StudyFollower follower([](StudyEvent event) {
  if (event == StudyEvent::Row || event == StudyEvent::NewList) FollowListedPerson();
});
