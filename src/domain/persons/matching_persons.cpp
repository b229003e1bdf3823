/*
 * Looks in OSOBA for people born alike and settles which of them, if any, the entered person is.
 * BornAlike makes the condition, OpenMatchingPersons adds the score and runs the query, and
 * FindMatchingPersons lets the user choose and writes the outcome to PersonState. When a known
 * person changes to a birth code and another person is chosen, the user is told to have the two
 * merged.
 */
#include "domain/persons/matching_persons.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/persons/birth_code_generator.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_choice_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static Where BornAlike(const EnteredPerson& entered) {
  if (entered.BirthDate.isValid()) return { "ODATNAR = :BORN", { { "BORN", entered.BirthDate } } };
  // Citizens are known by their birth numbers, so only foreigners can be registered under another one.
  Where alike("OOBC <> '203' and (ORODC like :STEM || '%'", { { "STEM", entered.BirthNumber.left(6) } });
  // Both endings close the parenthesis opened above, which keeps the alternatives under the
  // condition on OOBC and lets the caller append a further "and". Without the person registry the
  // date counts only for those who have no birth number; with it, for all foreigners.
  alike.Text += UsesPersonRegistry ? " or ODATNAR = :BORN)" : " or ORODC is null and ODATNAR = :BORN)";
  alike.Values["BORN"] = BirthNumberToDate(entered.BirthNumber);
  return alike;
}

void OpenMatchingPersons(Query& candidates, const EnteredPerson& entered, const MatchSearch& search) {
  if (entered.BirthNumber.size() < 6 && !entered.BirthDate.isValid()) return;
  Where alike = BornAlike(entered);
  // The query drops whoever scores 0. The constant -1 is not 0, so for a new person everyone born
  // alike is listed.
  QString score = "-1";
  if (search.For != MatchFor::NewPerson) {
    score = QString("CompareOsoba(OIDENT, %1, :RECORD, :INTERN)").arg(UsesPersonRegistry ? "OID_OSOBA" : "null");
    alike.Values.insert(
        { { "RECORD", search.RecordId.toLongLong() },
          { "INTERN", int(search.For == MatchFor::WebApplication && PersonState.InternApplicationMode) } });
  }
  // The known person was born alike too and would otherwise be offered as a match for himself.
  // RECORD is already bound by the branch above.
  if (search.For == MatchFor::BirthCode) alike.Text += " and OIDENT <> :RECORD";
  // The score is asked only of those who are born alike.
  const QString query = R"(
    select ORODC, OIDENT, OPRIJMENI, OJMENO, OOBC, OPOHL, OOBCIDOS, OSTREDJMENO, ORMISTO, ORSTAT, OULICE, OCPORI,
           OMESTO, OPSC, OSTAT, ODATNAR, OID_OSOBA, %1 HODNOCENI
      from OSOBA
     where case when %2 then %1 else 0 end <> 0 and %2
     order by HODNOCENI desc, OPRIJMENI, OJMENO, OIDENT)";
  candidates.SetSql(query.arg(score, alike.Text), alike.Values);
  if (!ExecQuery(candidates)) throw Abort();
}

static void AdviseMerge(const QString& kept, const QString& dropped) {
  const auto named = [](const QString& person) {
    const char query[] = "select OPRIJMENI || ' ' || OJMENO || ', OIDOS: ' || OIDOS from OSOBA where OIDENT = :ID";
    return Value(query, { { "ID", person } }).toString();
  };
  ShowMsg(
      "Pro dokončení změny rodného čísla na rodný kód je třeba\r\nv Parametrech podat návrh na sloučení těchto dvou osob:\r\n\r\nPonechaná osoba: " +
      named(kept) + "\r\nRušená osoba: " + named(dropped));
}

bool FindMatchingPersons(const MatchSearch& search) {
  EnteredPerson& entered = PersonState.Entered;
  const bool forCode = search.For == MatchFor::BirthCode;
  const bool keepsNumber = !forCode && IsRealBirthNumber(entered.BirthNumber);
  // A known person with a real birth number needs no search; what was entered is cleared and
  // PersonId stays.
  if (keepsNumber && !PersonState.PersonId.isEmpty()) {
    entered.BirthNumber.clear();
    entered.BirthDate = {};
    return true;
  }
  Query candidates;
  OpenMatchingPersons(candidates, entered, search);
  // For a birth code the choice is shown even without candidates, while the other searches end
  // here with PersonId as it was.
  if (!forCode && candidates.Empty()) return true;
  const std::optional<QString> chosen = ChoosePerson(candidates, search.Application, forCode);
  if (!chosen) return false;
  PersonState.PersonId = *chosen;
  if (keepsNumber) return true;
  // An empty choice or one with an asterisk leads to a generated code, provided a birth number was
  // entered. When none is free the result is false.
  if (chosen->isEmpty() || chosen->startsWith('*')) {
    if (entered.BirthNumber.isEmpty()) return true;
    const std::optional<QString> code = GenerateBirthCode(entered.BirthNumber);
    if (code) entered.BirthNumber = *code;
    return code.has_value();
  }
  if (forCode) AdviseMerge(*chosen, search.RecordId);
  entered.BirthNumber.clear();
  return true;
}
