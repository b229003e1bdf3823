// Settings of a user for one program module, kept in the database as keys and values.
#pragma once

class TExeProfil {
 public:
  QString Prefix = {};  // of a group: with "okno" the key "sirka" stands for "okno-sirka"

  void NactiZDB(int roleRow, const QString& module);
  void UlozDoDB();  // under what was loaded last; a value that fails is told and ends the saving
  QString VratHodnotu(const QString& key) const;
  int HodnotaInt(const QString& key, int otherwise) const;
  void UlozHodnotu(const QString& key, const QString& value);
  void SmazHodnoty();  // of the group, or all

 private:
  struct AnyCase {
    bool operator()(const QString& a, const QString& b) const { return a.compare(b, Qt::CaseInsensitive) < 0; }
  };
  QString Group() const { return Prefix.isEmpty() ? QString() : Prefix + '-'; }

  std::map<QString, QString, AnyCase> values_;
  int roleRow_ = 0;
  QString module_;
};
inline TExeProfil ExeProfil;  // of the chosen role
