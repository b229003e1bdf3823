#include "domain/appeals/appeal_pages.h"

#include "domain/appeals/appeal_record.h"
#include "shell/not_built_yet.h"

Item AppealPages::BasicPage() {
  Items boxes = PapersAndAddresses();
  boxes.push_back(Spring);
  return In(TSzakladni("  Základní informace  "), { In(sbZakladni, boxes) });
}

Item AppealPages::DecisionPage() {
  return In(TSioduvod("  Rozhodnutí  "), { In(sbRozhodnuti, { DecisionBoxes(), Spring }) });
}

void AppealPages::ConnectAppeal(const AppealHost& host) {
  host_.emplace(host);
  DescribeFields();
  QPrezkumy.ReadOnly = true;
  DSUPrezkum.AutoEdit = false;
  for (TDBEdit* ofApplication : { &dbedtEmail, &dbedtDS }) ofApplication->SetDataSource(&SPrezkumy);
  BindFields(TSzakladni, DSUPrezkum);
  BindFields(TSioduvod, DSUPrezkum);
}

void AppealPages::BindAppealCodes() {}

void AppealPages::ShowAppeal(const QString& application) {
  application_ = application;
  OpenValidAppeal(QUPrezkum, application);
}

bool AppealPages::MayEditAppeal() { return !application_.isEmpty(); }
void AppealPages::EditAppeal() { NotBuiltYet("Oprava odvolání"); }
bool AppealPages::SaveAppealEdit() { return true; }
bool AppealPages::CancelAppealEdit() { return true; }
