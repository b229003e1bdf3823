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
    if (!record->Empty()) break;
  }
  return record;
}

Field* LetterPerson::Find(const QString& column) const {
  const QChar agenda = WorksOnApplications() ? 'U' : 'S';
  const QString name = agenda + column;
  if (Field* listed = row_->FindField(name)) return listed;
  const QString key = (*row_)[QString(agenda + QString("IDENT"))].Text();
  if (!record_ || key != recordKey_) {
    record_ = ReadRecord(agenda, key);
    recordKey_ = key;
  }
  return record_->FindField(name);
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
