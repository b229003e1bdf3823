// Settings of a user for one program module, kept in the database as keys and values.
#pragma once

class TExeProfil {
 public:
  void NactiZDB(int roleRow, const QString& module);
  void UlozDoDB();
  QString VratHodnotu(const QString& key) const;
  void UlozHodnotu(const QString& key, const QString& value);

 private:
  QMap<QString, QString> values_;
};
inline TExeProfil ExeProfil;  // of the chosen role
