// For as long as it lives, all faculties of the house use the central records service, which is the stand-in. Pauses
// take no time, the logs go into a folder of the test, and a message inside a transaction fails the test.
//
//   TestHouse house;
//   RecordsServiceInUse service(house);
#pragma once
#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "../workshop/partners/records_service.h"
#include "domain/services/partner_wait.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "test_house.h"

class PatientPartners {  // the same for the clients of other services
 public:
  PatientPartners() {
    qputenv("LOCALAPPDATA", Logs.path().toUtf8());
    AtPartnerPause = [](int) {};
    AtWaitInTransaction = [] { FAIL_CHECK("a partner is called inside a transaction"); };
  }
  ~PatientPartners() {
    qunsetenv("LOCALAPPDATA");
    AtPartnerPause = {};
    AtWaitInTransaction = before_;
  }
  const QTemporaryDir Logs;

 private:
  const std::function<void()> before_ = AtWaitInTransaction;
};

struct RecordsServiceInUse : RecordsServiceStandIn, PatientPartners {
  explicit RecordsServiceInUse(TestHouse& house) : RecordsServiceStandIn(house.File()) {
    OrganisationSettings& settings = SettingsForTests();
    settings.SpslTestBase = settings.SpslProductionBase = Server.Address();
    settings.SpslDefaultUser = kUser;
    settings.SpslDefaultPassword = kPassword;
    house.Run("update PARAMS set PAZALTYPSPIS = date '2018-01-01'");
    ReloadParameters();
  }
  static void ReloadParameters() {
    const QString folder = WorkDir;
    LoadFacultyParams();
    WorkDir = folder;
  }
  QString LastRequest() const { return QString::fromUtf8(Server.Requests().back().Body); }
};
