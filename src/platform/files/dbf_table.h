// dBASE tables: results of examinations, payments and registers are read from them, reports and statistics written.
// The whole table is in memory; records count from 0 and deleted ones are left out.
#pragma once

struct DbfField {
  QString Name = {};  // a new table cuts it to 10 characters, and numbers those that would be equal
  char Type = 'C';    // C text, N number, D date, L yes or no, M long text (kept in a file of its own beside the table)
  int Size = 10;
  int Decimals = 0;
};

class DbfTable {
 public:
  explicit DbfTable(std::vector<DbfField> fields);
  static DbfTable Load(const QString& path, int codePage = 0);  // 0: as the file says, else 1250

  const std::vector<DbfField>& Fields() const { return fields_; }
  int FieldIndex(const QString& name) const;  // in any case; -1 when there is none
  int Count() const { return static_cast<int>(records_.size()); }
  int DeclaredCount() const { return declared_; }  // as the file's head says, deleted ones included
  QDate Changed() const { return changed_; }       // as the file's head says

  // Trimmed; a date as dd.mm.yyyy, a number with its decimal point, L as T or F.
  QString Text(int record, int field) const;
  QDate Date(int record, int field) const;
  int Append();                                              // a new empty record, its number
  void SetText(int record, int field, const QString& text);  // as Text() gives it
  void Remove(int record);
  // Texts are cut to their field, a number or date that does not fit is an Error.
  void Save(const QString& path, int codePage = 1250) const;

 private:
  std::vector<DbfField> fields_;
  std::vector<QStringList> records_;
  int declared_ = 0;
  QDate changed_;
};
