#include "student/window/study_list.h"

StudyListTab::StudyListTab() {
  QStudVyber.ReadOnly = true;
  GStudVyber.SetDataSource(&SStudVyber);
}

Item StudyListTab::ListPage() {
  return In(TSVyber("Výběr"), { Fill(GStudVyber), In(pLegVyber, { Row({ Label("Barvy:"), pLeg1("šedivý text"), shLeg01, shLeg02, shLeg09, shLeg03, shLeg04, shLeg05, shLeg06, shLeg07, shLeg08, shLeg11, Spring }) }) });
}

void SetOpenQStudVyber(bool) {}
