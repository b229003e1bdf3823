#include "common/workstation_settings.h"

#include "platform/desktop/settings_store.h"
#include "shell/session_state.h"

void ReadRegistrySettings(const QString& key) {
  const SettingsStore store(key);
  RegistryTemporary = store.Read("Temporary").trimmed();
  RegistrySmtpServer = store.Read("SMTPserver").trimmed();
  RegistryDocuments = store.Read("Documents").trimmed();
  CurrentLogin = store.ReadOwn("LastLogin").trimmed();
  RegistryMainWindow = store.ReadOwn("MainWindow").trimmed();
  bool ok = false;
  CardPrinterIndex = store.ReadOwn("PrukPRN").toInt(&ok);
  if (!ok) CardPrinterIndex = -10;
}

void WriteRegistrySettings(const QString& key) {
  try {
    SettingsStore store(key);
    store.Write("Temporary", RegistryTemporary);
    store.Write("Documents", RegistryDocuments);
    store.Write("SMTPserver", RegistrySmtpServer);
    store.Write("LastLogin", CurrentLogin);
    store.Write("MainWindow", RegistryMainWindow);
    store.Write("PrukPRN", QString::number(CardPrinterIndex));
    store.Write("NacistSemafor", LoadSemafor ? "A" : "N");
  } catch (const Error&) {  // the next start has the old values
  }
}

void ReadRegistryUnicode(const QString& baseKey) { UnicodeSetting = SettingsStore(baseKey).Read("Unicode").trimmed(); }

void WriteRegistryUnicode(const QString& baseKey) {
  try {
    SettingsStore(baseKey).Write("Unicode", UnicodeSetting);
  } catch (const Error&) {
  }
}
