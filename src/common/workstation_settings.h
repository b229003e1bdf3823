// What the programs keep on this computer for its user: folders, the last login, the place of the main window. The
// start-up window reads it at the start and writes it at the end.
#pragma once

struct TForm;

inline const QString RegistryBaseKey = "Software\\Vantero\\";  // a program's own key is this and Variant().SettingsKey
inline QString RegistrySmtpServer, RegistryMainWindow;         // RegistryTemporary and RegistryDocuments: shell/session_state
inline int CardPrinterIndex = -2;                              // -2 not read yet, -10 none
inline QString UnicodeSetting;                                 // "1" the database's characters are Unicode, "0" not, "" never connected

void ReadRegistrySettings(const QString& key);
void WriteRegistrySettings(const QString& key);
void ReadRegistryUnicode(const QString& baseKey);
void WriteRegistryUnicode(const QString& baseKey);
