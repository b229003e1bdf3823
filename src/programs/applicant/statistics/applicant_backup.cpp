/*
 * Writes applications into one byte array, and later walks such an array and the database side by
 * side to report what differs. Both jobs get their rows from ForEachApplication in ascending
 * UIDENT and build values with ValueInFile, so equal data give equal bytes. The comparison rests
 * on that order: Comparison takes one database row at a time, pulls lines from BackupReader as it
 * needs them, and Finish closes the protocol after the last row.
 */
#include "programs/applicant/statistics/applicant_backup.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "platform/files/code_page.h"

static constexpr int kCodePage = 1250;

static QByteArray ValueInFile(const Field& field) { return ToCodePage(field.Text(), kCodePage) + '|'; }

// The rows come in blocks, so that the user sees the run move and can stop it.
static void ForEachApplication(const BackupRows& rows, const std::function<void(Dataset& row)>& take) {
  constexpr int kBlock = 500;
  QVariant last = -1;
  for (int done = 0;;) {
    // Each block goes on after the last UIDENT taken, so no application comes twice.
    QueryRows block = Rows("select * from " + rows.Table +
                               " where UIDENT > :LAST and UFAK = nvl(:FAK, UFAK) order by UIDENT fetch first " +
                               QString::number(kBlock) + " rows only",
                           { { "LAST", last }, { "FAK", rows.Faculty } });
    for (Dataset& row : block) {
      take(row);
      last = row["UIDENT"].Value();
      if (rows.Step) rows.Step(++done);
    }
    // A block that is not full is the last one: 1200 rows come as 500, 500 and 200, while exactly
    // 1000 need a third, empty query.
    if (block.Count() < kBlock) return;
  }
}

QByteArray BackupOfApplicants(const BackupRows& rows) {
  QByteArray file;
  ForEachApplication(rows, [&](Dataset& row) {
    for (const Field* field : row.Fields()) file += ValueInFile(*field);
    file += "\r\n";
  });
  return file;
}

// ---- the comparison

namespace {

class BackupReader {
 public:
  explicit BackupReader(const QByteArray& file) : file_(file) {}
  bool AtEnd() const { return at_ >= file_.size(); }
  QByteArray Value() {  // with its "|"
    const qsizetype end = file_.indexOf('|', at_);
    const qsizetype from = std::exchange(at_, end < 0 ? file_.size() : end + 1);
    return file_.mid(from, at_ - from);
  }
  void SkipLine() {
    const qsizetype end = file_.indexOf('\n', at_);
    at_ = end < 0 ? file_.size() : end + 1;
  }

 private:
  // Only a reference, so the bytes must outlive the reader.
  const QByteArray& file_;
  qsizetype at_ = 0;
};

class Comparison {
 public:
  explicit Comparison(const QByteArray& file) : reader_(file) {}
  void Take(Dataset& row);
  BackupCheck Finish();

 private:
  void Differs(const QString& line);
  void CompareValues(const std::vector<Field*>& fields);

  BackupReader reader_;
  std::optional<QByteArray> key_;  // read, but its line is that of a later application
  bool tooShort_ = false;
  BackupCheck check_;
};

QString Text(const QByteArray& value) { return FromCodePage(value, kCodePage); }

void Comparison::Differs(const QString& line) {
  ++check_.Changed;
  check_.Protocol << "******************** Id = " + line;
}

void Comparison::CompareValues(const std::vector<Field*>& fields) {
  bool differs = false;
  // Starts at 1 because Take has already read the id from the file.
  for (size_t i = 1; i < fields.size(); ++i) {
    const QByteArray before = reader_.Value(), now = ValueInFile(*fields[i]);
    if (before == now) continue;
    // An application counts once, however many of its values differ.
    if (!std::exchange(differs, true)) Differs(fields[0]->Text() + " ... záznam má změněné hodnoty");
    check_.Protocol << PadOrCut(fields[i]->Name, 17) + Text(before) + " ... " + Text(now);
  }
  reader_.SkipLine();
}

// Merges the two sides by id. With 5, 8, 9 in the file and 5, 7, 9 in the database, 7 meets key 8
// and is reported as new, while 8 stays in key_. Then 9 meets 8, reports it as gone, skips its
// line and matches the 9 that follows.
void Comparison::Take(Dataset& row) {
  const std::vector<Field*> fields = row.Fields();
  const QString id = fields[0]->Text();
  // Padded with zeros, the ids compare as text in the order of numbers; a bare "9" would come
  // after "10".
  const auto sortable = [](const QString& key) { return PadLeft(key, 20, '0'); };
  for (;;) {
    if (!key_ && reader_.AtEnd()) {
      ++check_.Changed;
      if (!std::exchange(tooShort_, true))
        check_.Protocol << ""
                        << "";
      check_.Protocol << "Málo záznamů v záložním souboru ... od Id = " + id;
      return;
    }
    if (!key_) key_ = reader_.Value();
    const QString key = Text(key_->chopped(key_->endsWith('|')));
    if (key == id) {
      key_.reset();
      return CompareValues(fields);
    }
    if (sortable(key) > sortable(id)) return Differs(id + " ... nový záznam v databázi");
    Differs(key + " ... záznam již neexistuje v databázi");
    for (size_t i = 1; i < fields.size(); ++i) reader_.Value();  // a value may hold line ends
    reader_.SkipLine();
    key_.reset();
  }
}

BackupCheck Comparison::Finish() {
  // Whatever is left in the file counts as one difference, and only its first id is shown.
  if (key_ || !reader_.AtEnd()) {
    ++check_.Changed;
    check_.Protocol << ""
                    << ""
                    << "Více záznamů v záložním souboru: " + Text(key_ ? *key_ : reader_.Value());
  }
  check_.Protocol << ""
                  << ""
                  << "Kontrola skončena, počet chyb " + QString::number(check_.Changed);
  return std::move(check_);
}

}  // namespace

BackupCheck CompareWithBackup(const QByteArray& file, const BackupRows& rows) {
  Comparison comparison(file);
  ForEachApplication(rows, [&](Dataset& row) { comparison.Take(row); });
  return comparison.Finish();
}
