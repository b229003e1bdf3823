// What the signed-in user may do: the rights of the role chosen at the login. Every window asks CurrentRights before
// it offers an action, shows a field or lets a row be written.
#pragma once
#include "platform/data/query.h"
#include "shell/agenda_tables.h"

// Each right stands in the role's rows under its own name in capitals.
// clang-format off
#define RIGHTS_YES_OR_NO(X) \
  X(akStudUloz) X(akTiskUloz) X(akHromUloz) X(akStudHrom) X(akZkousHrom) X(akStudPostup) X(akRef2) X(akKontrolaDiplom) \
  X(akUchSpec) X(akUchZaplatil) X(akPojistovna) X(akPojistovnaKontrola) X(akDuplicity) X(akMatrika) X(akTrmPraxe) \
  X(akUcha) X(akDiplHrom) X(akNum) X(akParams) X(akPrihlStorno) X(akNovySkr) X(akHarmonogram) X(akFdoparam) \
  X(akSpravceUziv) X(akSpravceXX) X(akStudent) X(akUchazec) X(akImpoExpo) X(akSpravaDat) X(akParametry) X(akSpravce) \
  X(akBrisa) X(akStat) X(akPrepisFIS) X(akFakViews) X(akWWWUcitel) X(akWWWStudent) X(akStudUcit) X(akULoginy) \
  X(akDoplnOIDOS) X(akUzivMuzeVse) X(akUBezOidos) X(akemaily) X(akPisemnosti) X(akPrichoziDok) X(akLibSelect) \
  X(akCreaSelect) X(akPoplProhl) X(akPoplOprav) X(akPoplZaloz) X(akPoplSpecOprav) X(akPoplGener) X(akDeduplNavrh) \
  X(akDeduplSchval) X(akHromAtrPovinn) X(akDeduplStNavrh) X(akDeduplStSchval) X(akAdminFT) X(akFakTabCreate) \
  X(akFakTabRead) X(akFakTabWrite)
#define RIGHTS_BY_LEVEL(X) \
  X(akStipendia) X(akSpecFunkce) X(akWWW) X(akOdvolani) X(akMorvik) X(akTajemnik) X(akHTrida) X(akMetro) X(akUchPrezk) \
  X(akSPrezkumy) X(akDP) X(akOsFoto) X(akZdravOmez)
// clang-format on

struct TPrava {
  static constexpr int Tables = 16;                // the first agenda tables have rights of their own
  std::array<QString, Tables> UFiltr, UTextFiltr;  // condition on the records that the role sees, and its caption
  std::array<int, Tables> URec{};                  // 1 read, 2 write, 4 insert, 8 delete
  int StudPolozkyCist = 0, StudPolozkyPsat = 0;    // bit g: fields of group g
  QString akDruh4FDOP = "*";                       // kinds of study whose parameters may be edited
  bool akFakFis = false, akFakPodat = false;       // follow from akSpecFunkce
#define RIGHT(name) bool name = false;
  RIGHTS_YES_OR_NO(RIGHT)
#undef RIGHT
#define RIGHT(name) int name = 0;  // 0 = no right, higher values give more
  RIGHTS_BY_LEVEL(RIGHT)
#undef RIGHT

  bool MayRead(tCo table) const { return Has(table, 1); }
  bool MayWrite(tCo table) const { return Has(table, 2); }
  bool MayInsert(tCo table) const { return Has(table, 4); }
  bool MayDelete(tCo table) const { return Has(table, 8); }
  bool MayReadGroup(int group) const { return StudPolozkyCist >> group & 1; }
  bool MayWriteGroup(int group) const { return StudPolozkyPsat >> group & 1; }

 private:
  bool Has(tCo table, int bit) const { return table >= 0 && table < Tables && (URec[table] & bit); }
};

inline TPrava CurrentRights;

void ClearRights();
// False when they could not be read; there are none then. Faculty conditions narrow a role to its own faculty.
bool LoadRights(int role, bool addFacultyConditions);

// Groups of a table's fields, for MayReadGroup and MayWriteGroup.
bool OpenFieldGroupQuery(Query& query, tCo table);  // columns SQL, GRUPA, NADPIS
// Each line is the group padded to 3 and the column; each caption line is the column padded to 20 and its caption.
QStringList LoadFieldGroups(tCo table, QStringList* captions = nullptr);
// Sets Field::Group; also of same-named fields of another table.
void ApplyFieldGroupTags(Dataset& dataset, const QStringList& groups);
void SetFieldGroupTags(Dataset& dataset, tCo table);
