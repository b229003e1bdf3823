/*
 * Values live in a map in memory: loading empties it, saving leaves it as it is, and an unknown
 * key reads as an empty string.
 */
#include "shell/user_settings.h"

void TExeProfil::NactiZDB(int, const QString&) { values_.clear(); }
void TExeProfil::UlozDoDB() {}
QString TExeProfil::VratHodnotu(const QString& key) const { return values_.value(key); }
void TExeProfil::UlozHodnotu(const QString& key, const QString& value) { values_[key] = value; }
