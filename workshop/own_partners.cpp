#include "workshop/own_partners.h"

#include <QDir>

#include "common/sql/statements.h"
#include "programs/start/installation_record.h"
#include "shell/organisation_settings.h"

static void Set(const QString& name, const QString& value) {
  OrganisationSettings& settings = SettingsForTests();
// Each entry of the included list becomes one comparison, so a name that matches none changes
// nothing.
#define TEXT(setting, before) \
  if (name == #setting) settings.setting = value;
#define SECRET(setting, before) TEXT(setting, before)
#define NUMBER(setting, before) \
  if (name == #setting) settings.setting = value.toInt();
#define CODES(setting, before) \
  if (name == #setting) settings.setting = { value };
#include "shell/organisation_settings.inc"
#undef TEXT
#undef SECRET
#undef NUMBER
#undef CODES
}

OwnPartners::OwnPartners(const QString& database, const QString& folder) {
  PartnerSetup setup{ .Database = database, .Folder = folder, .Waits = true };
  QDir().mkpath(folder);
  for (const auto& [name, start] : DemoPartner::All()) {
    running_.push_back(start(setup));
  }
  for (const auto& values : { setup.Settings, setup.Secrets }) {
    for (auto value = values.begin(); value != values.end(); ++value) Set(value.key(), *value);
  }
  for (auto column = setup.Installation.begin(); column != setup.Installation.end(); ++column)
    Change("update PARINST set " + column.key() + " = :HODNOTA", { { "HODNOTA", *column } });
  LoadInstallationRecord();
  Round = setup.Round;
}
