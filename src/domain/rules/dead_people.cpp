#include "domain/rules/dead_people.h"

#include "common/sql/statements.h"

QSet<QString> DeadPeople() {
  QSet<QString> dead;
  for (Dataset& person : Rows("select OIDENT from OSOBA where OZEMREL = 'A'")) dead << person["OIDENT"].Text();
  return dead;
}
