// The menu "Hromadné" itself and its commands that open no batch window. Each batch connects its own item.
#include "domain/persons/consent_values.h"
#include "domain/rules/study_averages.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/progress_window.h"
#include "shell/text_list_window.h"

// For those who look after the installation: does the program compute the same averages as the database?
static void CompareAverages(TComponent*) {
  if (!HasListedStudies("Není co počítat")) return;
  constexpr int kOfDatabase = 5;
  QStringList lines;
  TFPokrok::The().StartAtOnce("Porovnání průměrů");
  const ListWalk walk{ .StopAtFault = false, .InTransaction = false, .Name = NameOfListedStudent };
  const WalkEnd end = WalkInProgressWindow(FStudent->QStudVyber, walk, [&](Dataset& study) {
    const auto average = [&](int kind) {
      return ComputeStudyAverage({ .Study = study["SIDENT"].AsInt(), .Faculty = study["SFAK"].Text(), .Kind = kind });
    };
    const int own = average(DefaultAverageKind()), stored = average(kOfDatabase);
    lines << QString("%1sident %2: D %3 / O %4")
                 .arg(own == stored ? "" : "!!!", study["SIDENT"].Text())
                 .arg(own)
                 .arg(stored);
  });
  ShowTextList({ .Lines = lines + end.Faults,
                 .Caption = "Průměry: program (D) a databáze (O)",
                 .Width = 300,
                 .Height = 600,
                 .CloseMode = true });
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHromVlozSouhlasS.OnClick = [&f](TComponent*) {
    if (HasListedStudies("Není komu") && AddConsentToListedPeople()) f.MObnovaClick();
  };
  f.Funkceprumery1.OnClick = CompareAverages;
});
