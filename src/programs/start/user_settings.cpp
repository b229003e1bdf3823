/*
 * Keeps one module's settings of a role in a map: NactiZDB fills it, the other methods read and
 * change it only in memory, and UlozDoDB writes it back under the row and module of the last load.
 * Keys are matched without regard to case, and Prefix decides which group a key belongs to.
 */
#include "programs/start/user_settings.h"

#include "common/sql/sql_execution.h"

void TExeProfil::NactiZDB(int roleRow, const QString& module) {
  values_.clear();
  roleRow_ = roleRow;
  module_ = module;
  Query profile;
  profile.SetSql("SELECT KLIC, HODNOTA FROM EPROFIL WHERE IDXX = :ROLEROW AND MODUL = :MODULE");
  profile.Params = { { "ROLEROW", roleRow }, { "MODULE", module } };
  if (!ExecQuery(profile, { .Caption = "Nelze načíst profil." })) return;
  for (; !profile.Eof(); profile.Next()) values_[profile["KLIC"].Text()] = profile["HODNOTA"].Text();
}

void TExeProfil::UlozDoDB() {
  if (module_.isEmpty()) return;
  Query profile;
  // Deleting first also removes the keys that SmazHodnoty took out of the map.
  profile.SetSql("DELETE FROM EPROFIL WHERE IDXX = :ROLEROW AND MODUL = :MODULE");
  profile.Params = { { "ROLEROW", roleRow_ }, { "MODULE", module_ } };
  if (!ExecQuery(profile, { .Execute = true, .Caption = "Nelze vymazat profil." })) return;
  profile.SetSql("INSERT INTO EPROFIL (IDXX, MODUL, KLIC, HODNOTA) VALUES (:ROLEROW, :MODULE, :KEY, :VALUE)");
  for (const auto& [key, value] : values_) {
    profile.Params["KEY"].Value = key;
    profile.Params["VALUE"].Value = value;
    if (!ExecQuery(profile, { .Execute = true, .Caption = "Nelze uložit profil." })) return;
  }
}

QString TExeProfil::VratHodnotu(const QString& key) const {
  const auto found = values_.find(Group() + key);
  return found == values_.end() ? QString() : found->second;
}

int TExeProfil::HodnotaInt(const QString& key, int otherwise) const {
  bool number = false;
  const int value = VratHodnotu(key).toInt(&number);
  // A missing key gives an empty text, which is no number, so it too ends in otherwise.
  return number ? value : otherwise;
}

void TExeProfil::UlozHodnotu(const QString& key, const QString& value) {
  values_[Group() + key] = value;
  if (!Prefix.isEmpty()) values_[Group()] = "@";  // marks the group
}

void TExeProfil::SmazHodnoty() {
  // Without a Prefix the group is empty and every key starts with it, so all go.
  std::erase_if(values_,
                [group = Group()](const auto& entry) { return entry.first.startsWith(group, Qt::CaseInsensitive); });
}
