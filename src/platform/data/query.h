// A dataset over a statement. Post writes the changed columns of the one table that the query updates,
// also through a join.
//
// Post never overwrites a colleague's save. When a column that it would write was changed since the row was read, it
// throws an Error that names the column, and the edit goes on from the stored row with all that was typed: a second
// Post is the user's decision. The stamps of the last change (…KDO, …DT, …KDY) are written regardless.
#pragma once
#include "platform/data/session.h"

class Query : public Dataset {
 public:
  QStringList Sql = {};  // lines, edited in place before opening
  ParamList Params = {};
  QString UpdatedTable = {};        // what Post writes; empty = the first table of the query
  QStringList KeyColumns = {};      // of that table; empty = its primary key, else ROWID
  QStringList GuardedColumns = {};  // a colleague's change of these refuses Post, too: the save depends on them
  bool ReadOnly = false;
  bool CheckRecord = false;  // Edit fails when the row was changed since it was read or is locked elsewhere

  explicit Query(Session& session = MainSession());
  ~Query() override;
  bool CanModify() const override { return !ReadOnly; }
  void SetSql(const QString& text);
  void SetSql(const QString& text, const QVariantMap& values);  // the values replace all parameters
  void Bind(const QVariantMap& values);  // adds to the parameters; a QVariantList holds one value for each run
  QString SqlText() const;
  void Execute();  // a statement that gives no rows; the same as Open for one that does
  int RowsAffected() const { return affected_; }
  void Describe();  // makes the fields without opening
  Session& Database() const { return *session_; }
  void SetDatabase(Session& session) { session_ = &session; }

 protected:
  std::shared_ptr<RowSet> Load() override;
  bool Writable(const ResultColumn& column) const override;
  void Store() override;
  void Remove() override;
  void RowEditBegins() override;
  void RowEditEnds() override;

 private:
  QString WrittenTable() const;
  bool HasNumber() const;  // the cursor's row is known by its number in the written table
  QString KeyCondition(const QString& table, ParamList& params, bool afterPost = false);
  std::vector<Field*> FieldsOf(const QString& table);
  QString ColumnOf(const Field& field) const;
  void InsertRow(const QString& table, const std::vector<Field*>& written);
  void UpdateRow(const QString& table, const std::vector<Field*>& written);
  std::optional<Cells> ReadStored(const QString& table, const QString& condition, ParamList& params, Cells cells);
  void RefuseConflict(const QString& table, const std::vector<Field*>& compared);
  void ReadBack(const QString& table, qint64 number);

  Session* session_;
  int affected_ = 0;
  // Of the statement as it was opened; Sql and Params may already be meant for the next one.
  QString openedSql_, firstTable_;
  ParamList openedParams_;
  std::vector<qint64> numbers_;  // of the rows of stored_ in firstTable_; empty = not known
  qint64 locked_ = 0;
};
