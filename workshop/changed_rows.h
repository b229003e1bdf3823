// What became of a database file since a moment: every changed row, and whose it is. The walks through all commands and
// the random office days stand on it; tests may include it, too.
//
//   const DatabaseMoment before(MainSession().DatabaseFile());
//   …                                                        // work in the programs
//   for (const ChangedRow& row : before.Changes()) puts(qPrintable(row.Text()));
//   before.PutBack();                                        // then ReadAhead and open datasets know nothing of it
//
// Left out are journals, sequences, and what the programs remember of a user: layouts, filters, sessions.
#pragma once

struct sqlite3;

struct RowOwner {
  QString Table = {};  // STUDIUM, PRIHLASKA, AUCHA or OSOBA; empty = nobody's
  qint64 Key = 0;
  qint64 Person = 0;     // OSOBA.OIDENT
  QString Faculty = {};  // of the study or application; of a row that is nobody's its own
  bool operator==(const RowOwner&) const = default;
};

using RowValues = QMap<QString, QString>;  // by column; those that are NULL are missing

struct ChangedRow {
  QString Table = {};
  qint64 Number = 0;                  // the engine's number of the row; its key where that is one number
  RowValues Before = {}, After = {};  // every column; empty where the row is not there
  RowOwner Owner = {};
  // Why nobody expects that the row changes: "cancelled", "delivered", "sent", "closed file", "rectorate". Of how it
  // was before; a new row has only the last two.
  QStringList Marks = {};

  bool Added() const { return Before.isEmpty(); }
  bool Deleted() const { return After.isEmpty(); }
  QStringList Columns() const;  // that differ
  QString Text() const;         // one line: "~ STUDIUM 162 (STUDIUM 162, 90010): SSTAV S -> Z"
};

bool IsStamp(const QString& column);  // who changed the row, and when

class DatabaseMoment {
 public:
  explicit DatabaseMoment(const QString& file);
  ~DatabaseMoment();
  DatabaseMoment(const DatabaseMoment&) = delete;

  // By table and number. Without a name, of the file that this is a moment of.
  std::vector<ChangedRow> Changes(const QString& file = {}) const;
  void PutBack(const QString& file = {}) const;  // also makes a file that is not there

 private:
  QSet<QString> TouchedTables(sqlite3* now) const;
  const QString file_;
  QByteArray image_;              // the bytes of the file
  sqlite3* copy_ = nullptr;       // the same as a database
  std::vector<QString> tableOf_;  // by page of the file, from 1
};
