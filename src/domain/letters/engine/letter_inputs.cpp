/*
 * Finds the values of the person a letter is for: the agenda's letter is put before the column
 * name, and the field is sought in the list's row or in the person's own record. That record is
 * read when first needed and kept in record_, so that later lookups share it. Find chooses between
 * the two sources; operator[] and Born build on its choice.
 */
#include "domain/letters/engine/letter_inputs.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "shell/session_state.h"

// An application stands among the current ones or in the archive; for appeals the archive comes first.
static std::shared_ptr<Dataset> ReadRecord(QChar agenda, const QString& key) {
  const QStringList tables = agenda != 'U'           ? QStringList{ "STUD" }
                             : RunningProgram == 'O' ? QStringList{ "AUCHA", "NUCHA" }
                                                     : QStringList{ "NUCHA", "AUCHA" };
  std::shared_ptr<QueryRows> record;
  for (const QString& table : tables) {
    record = std::make_shared<QueryRows>("select * from " + table + " where " + agenda + "IDENT = :ID",
                                         QVariantMap{ { "ID", key } }, "Chyba při přípravě dat k tisku");
    // The first table with a row wins. When none has one, the last empty result is returned, and
    // Exists answers false.
    if (!record->Empty()) break;
  }
  return record;
}

static QChar Agenda() { return WorksOnApplications() ? 'U' : 'S'; }

LetterPerson LetterPerson::AsItIsNow(Dataset& row) {
  LetterPerson person(row);
  person.readsAnew_ = true;
  return person;
}

QString LetterPerson::Key() const { return (*row_)[QString(Agenda() + QString("IDENT"))].Text(); }

Dataset& LetterPerson::Record() const {
  // The list's row may have moved to another person since, so the kept record counts only for the
  // key it was read with.
  if (const QString key = Key(); !record_ || key != recordKey_) {
    record_ = ReadRecord(Agenda(), key);
    recordKey_ = key;
  }
  return *record_;
}

bool LetterPerson::Exists() const { return !Record().Empty(); }

Field* LetterPerson::Find(const QString& column) const {
  const QString name = Agenda() + column;
  Field* listed = row_->FindField(name);
  // IDENT stays with the list even when reading anew, because the record itself is looked up by
  // the list's key.
  if (listed && (!readsAnew_ || column == "IDENT")) return listed;
  Field* own = Record().FindField(name);
  return own ? own : listed;
}

QString LetterPerson::operator[](const QString& column) const {
  const Field* field = Find(column);
  return field ? field->Text().trimmed() : QString();
}

QString LetterPerson::Born() const {
  const QString number = (*this)["RODC"];
  if (!number.isEmpty()) return BirthNumberToDateText(number);
  const Field* born = Find("DATNAR");
  return born ? DateToText(born->AsDay()) : QString();
}
