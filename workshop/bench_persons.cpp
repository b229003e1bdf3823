// Measures the person window on demonstration data with 100 000 studies.
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "database/demo/demo_database.h"
#include "domain/persons/matching_persons.h"
#include "domain/persons/person_window.h"
#include "workshop/bench.h"
#include "workshop/demo_session.h"

// Signs in once to a demonstration database for two cases: stepping through the person window, and
// searching for persons similar to a given one. Each case keeps its place between runs, so a run
// works with another person than the last. Both fail when nothing is found, so an empty answer
// cannot pass for a fast one.
static void SignInToPersons() {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("persons.db");
  if (MainSession().Server == file) return;
  MakeDemoDatabase(file, { .Studies = BenchRows });
  MainSession().Server = file;
  MainSession().AttachForTests(Connection::Open(file), "REFERENT");
  static const DemoSession referent;
}

static const Bench nextPerson("show the next person in the person window", Within{ 50 }, [] {
  SignInToPersons();
  // Raised before use: the first person shown is 1040001. The numbers must go on without a gap for
  // as long as there are runs.
  static int person = 1'040'000;
  PersonWindow().Show();
  if (!FStudos->OpenQOsoba(QString::number(++person))) throw Error("a person is missing");
  Settle();
});

// By a substitute code, for which the birth numbers of all persons are searched.
static const Bench similarPersons("find the persons similar to a foreigner", Within{ 300 }, [] {
  SignInToPersons();
  static QueryRows& foreigner =
      *new QueryRows("select OIDENT, ODATNAR from OSOBA where OOBC <> '203' and OPOHL = '1' order by OIDENT", {}, {});
  foreigner.Next();
  Query candidates;
  // The date of birth gives the first six characters: 5 March 1990 becomes 90030590X9.
  OpenMatchingPersons(candidates, { .BirthNumber = foreigner["ODATNAR"].AsDay().toString("yyMMdd") + "90X9" },
                      { .For = MatchFor::WebApplication, .RecordId = foreigner["OIDENT"].Text() });
  // The code is derived from the person's own date, so the search has to find at least that
  // person.
  if (candidates.Empty()) throw Error("the foreigner is not like himself");
});
