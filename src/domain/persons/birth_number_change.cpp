/*
 * Gives the person shown in the window another birth number. Both entry points read the person
 * anew and then obtain the new values, one from the birth number window, the other from the person
 * search, which works on the shared PersonState.Entered. They meet in StoreBirthNumber, which asks
 * for the document of the change and hands ChangeShownPerson two callbacks, one filling the
 * person's row, the other writing the history and the notes on diplomas.
 */
#include "domain/persons/birth_number_change.h"

#include "common/sql/statements.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/persons/birth_number_dialog.h"
#include "domain/persons/change_document_dialog.h"
#include "domain/persons/matching_persons.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_save.h"
#include "domain/persons/person_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static bool StoreBirthNumber(TFStudos& f, const EnteredPerson& entered, const QString& failure) {
  const std::optional<ChangeDocument> document = AskChangeDocument({});
  if (!document) return false;
  // Number, sex and birth date are kept from before the change, for the history row and the
  // comparisons made in the second callback.
  const QString former = f.Now("ORODC"), sex = f.Now("OPOHL");
  const QDate born = f.QOsoba["ODATNAR"].AsDay();
  const auto change = [&](Dataset& person) {
    // Thrown before the first assignment, so a number held by another person leaves this row
    // untouched.
    if (IsBirthNumberOfAnother(person, entered.BirthNumber)) throw Error("Zadané rodné číslo už existuje");
    SetBirthNumber(person, entered.BirthNumber);
    if (!document->IsCorrection()) {
      person["ODRODC"].Set(document->Since);
      // Must precede the assignment of OPOHL below, after which the two would no longer differ.
      if (person["OPOHL"].Text() != entered.Sex) person["ODPOHL"].Set(document->Since);
    }
    person["OPOHL"].Set(entered.Sex);
    person["OOBCIDOS"].Set(entered.ForeignId);
    person["ODUVODZMEN"].Set(document->Code);
  };
  const auto history = [&](QStringList& notes) {
    QStringList written;
    if (!UsesPersonRegistry) WriteBirthNumberHistory(f.QOsoba["OIDENT"].AsInt(), former, "změna rod. čísla", written);
    if (!written.isEmpty()) notes << "Zápis do historie: rod. číslo";
    const int person = f.QOsoba["OIDENT"].AsInt();
    const bool onDiploma =
        document->IsCorrection() && entered.Sex != sex && CorrectSexAtEnd(person, entered.Sex, notes);
    if (onDiploma || f.QOsoba["ODATNAR"].AsDay() != born) NoteSentDiplomas(person, notes);
  };
  if (!ChangeShownPerson({ .Change = change, .Failure = failure, .AlsoStore = history })) return false;
  if (CheckUsedBirthNumbers) RecordUsedValue(entered.BirthNumber, UsedValue::BirthCode);
  if (!PersonState.NewStudyPersonPending) RefreshHostList();
  return true;
}

static EnteredPerson ShownPerson(TFStudos& f) {
  return { .BirthNumber = f.Now("ORODC"),
           .ForeignId = f.Now("OOBCIDOS"),
           .Sex = f.Now("OPOHL"),
           .CitizenshipMarker = f.Now("OOBC") };
}

// The person is read anew: what a colleague has changed since the window showed him stays.
static bool MayChangeBirthNumber(TFStudos& f) {
  if (RefuseDeferredEdit()) return false;
  PersonState.BulkImportActive = false;
  return f.OpenQOsoba(f.Now("OIDENT"));
}

void CorrectBirthNumber() {
  TFStudos& f = PersonWindow();
  if (!MayChangeBirthNumber(f)) return;
  BirthNumberEntry entry{ .Person = ShownPerson(f), .PersonId = f.Now("OIDENT") };
  if (EnterBirthNumber(entry)) StoreBirthNumber(f, entry.Person, "Nepodařilo se opravit rodné číslo: ");
}

void ReplaceBirthNumberByCode() {
  TFStudos& f = PersonWindow();
  if (!MayChangeBirthNumber(f)) return;
  PersonState.Entered = ShownPerson(f);
  {
    const QString person = f.Now("OIDENT");
    const auto back = qScopeGuard([&] { PersonState.PersonId = person; });
    // A person identifier left by the search ends the action. The block closes before storing, so
    // the guard has put the original identifier back by then.
    if (!FindMatchingPersons({ .For = MatchFor::BirthCode, .RecordId = person }) || !PersonState.PersonId.isEmpty())
      return;
  }
  const EnteredPerson withCode = std::exchange(PersonState.Entered, {});
  if (StoreBirthNumber(f, withCode, "Nepodařilo se změnit rodné číslo: ")) ShowMsg("Rodné číslo změněno");
}
