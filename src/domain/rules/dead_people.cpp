/*
 * Reads recorded deaths from OSOBA, where OZEMREL = 'A' marks them, for all people or for one.
 */
#include "domain/rules/dead_people.h"

#include "common/sql/statements.h"

QSet<QString> DeadPeople() {
  QSet<QString> dead;
  for (Dataset& person : Rows("select OIDENT from OSOBA where OZEMREL = 'A'")) dead << person["OIDENT"].Text();
  return dead;
}

bool IsDead(int person) {
  return Value("select OZEMREL from OSOBA where OIDENT = :PERSON", { { "PERSON", person } }).toString() == "A";
}
