// The values that belong to one organisation (codes of installations and faculties with rules of their own,
// accounts, addresses, debug aids). Nearly every rule that differs by organisation asks Settings().
#pragma once

// A set of codes written "*90010*90020*". An empty list matches nothing, a single "*" every code that is not empty.
struct CodeList {
  QString Stars = {};
  bool Contains(const QString& code) const;
  QStringList Codes() const;
};

struct OrganisationSettings {
#define TEXT(name, value) QString name = QStringLiteral(value);
#define SECRET(name, value) QString name = QStringLiteral(value);
#define NUMBER(name, value) int name = value;
#define CODES(name, value) CodeList name = { QStringLiteral(value) };
#include "shell/organisation_settings.inc"
#undef TEXT
#undef SECRET
#undef NUMBER
#undef CODES
};

// Read once, from "organisation.conf" and, for secrets, "secrets.conf" in the settings folder: lines "Name = value",
// "#" begins a comment line. Secrets are taken only from a file that nobody but the user can read.
const OrganisationSettings& Settings();
QStringList SettingsProblems();  // lines that were not understood, files that were refused: without any value
void StoreSecret(const QString& name, const QString& value);  // a secret that this computer drew for itself
OrganisationSettings& SettingsForTests();                     // tests change them and put them back

// An equal code that is not empty: an unset setting never matches, nor does an unknown code.
inline bool SameCode(const QString& setting, const QString& code) { return !setting.isEmpty() && setting == code; }
// AtInstallation(Settings().InstallationB) is true where the program runs at the installation that the setting names.
bool AtInstallation(const QString& setting);
bool AtUniversity();                                             // the same for the setting UniversityInstallation
QString ValueOfCode(const QString& pairs, const QString& code);  // "code=value;code=value" → value, or empty
