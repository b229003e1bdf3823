#include "platform/sql/connection.h"

#include <sqlite3.h>

#include "platform/data/accounts.h"

Param* ParamList::Find(const QString& name) {
  for (Param& param : *this) {
    if (QStringView(param.Name).compare(name, Qt::CaseInsensitive) == 0) return &param;
  }
  return nullptr;
}

Param& ParamList::operator[](const QString& name) {
  if (Param* found = Find(name)) return *found;
  push_back({ name });
  return back();
}

namespace {

struct Finalize {
  void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using StatementHandle = std::unique_ptr<sqlite3_stmt, Finalize>;

DataType TypeOf(const QByteArray& declared) {
  if (declared.startsWith("DATE") || declared.startsWith("TIMESTAMP")) return DataType::Date;
  if (declared.startsWith("NUMBER") || declared.startsWith("INT")) return DataType::Number;
  if (declared.startsWith("CLOB") || declared.startsWith("LONG")) return DataType::Memo;
  if (declared.startsWith("BLOB") || declared.startsWith("RAW")) return DataType::Blob;
  return DataType::Text;
}

class EngineConnection : public Connection {
 public:
  EngineConnection(const QString& path, const ConnectionOptions& options) {
    const int mode = options.ReadOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | (options.Create || path.isEmpty() ? SQLITE_OPEN_CREATE : 0);
    const int code = sqlite3_open_v2(path.isEmpty() ? ":memory:" : path.toUtf8().constData(), &engine_, mode | SQLITE_OPEN_NOMUTEX, nullptr);
    if (code != SQLITE_OK) {
      sqlite3_close(engine_);
      throw DbError("Databázi " + path + " nelze otevřít.");
    }
    sqlite3_extended_result_codes(engine_, 1);
    sqlite3_busy_timeout(engine_, 10'000);
    sqlite3_db_config(engine_, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
    sqlite3_db_config(engine_, SQLITE_DBCONFIG_DQS_DDL, 0, nullptr);
    if (!options.Image.isEmpty()) {
      const auto size = options.Image.size();
      auto* bytes = static_cast<unsigned char*>(sqlite3_malloc64(sqlite3_uint64(size)));
      std::memcpy(bytes, options.Image.constData(), size_t(size));
      sqlite3_deserialize(engine_, "main", bytes, size, size, SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE);
    } else if (!path.isEmpty() && !options.ReadOnly) {
      Engine("PRAGMA journal_mode=WAL");
    }
    Engine("PRAGMA synchronous=NORMAL");
    Engine("PRAGMA mmap_size=1073741824");
    Engine("PRAGMA cache_size=-200000");
  }

  ~EngineConnection() override {
    statements_.clear();
    sqlite3_close(engine_);
  }

  SqlResult Run(const QString& sql, ParamList& params) override {
    sqlite3_stmt* statement = Prepare(sql);
    const auto reset = qScopeGuard([&] { sqlite3_reset(statement); });
    size_t runs = 1;
    for (const Param& param : params) runs = std::max(runs, size_t(param.Values.size()));
    SqlResult result;
    const bool own = runs > 1 && !InTransaction();
    if (own) Begin();
    try {
      for (size_t i = 0; i < runs; ++i) {
        Bind(statement, params, i);
        const int before = sqlite3_total_changes(engine_);
        if (sqlite3_column_count(statement) > 0) {
          Fetch(statement, result, sql);
        } else if (const int code = sqlite3_step(statement); code != SQLITE_DONE) {
          Fail(sql);
        }
        if (!sqlite3_stmt_readonly(statement)) result.Changed += sqlite3_total_changes(engine_) - before;
        sqlite3_reset(statement);
      }
    } catch (...) {
      if (own) Rollback();
      throw;
    }
    if (own) Commit();
    return result;
  }

  std::vector<ResultColumn> Describe(const QString& sql) override { return Columns(Prepare(sql)); }
  void Call(const QString& routine, ParamList&) override { throw DbError("ORA-06550: " + routine + ": není k dispozici"); }
  void Begin() override {
    if (!InTransaction()) Engine("BEGIN IMMEDIATE");
  }
  void Commit() override {
    if (InTransaction()) Engine("COMMIT");
  }
  void Rollback() override {
    if (InTransaction()) Engine("ROLLBACK");
  }
  bool InTransaction() const override { return !sqlite3_get_autocommit(engine_); }
  bool InWriteTransaction() const override { return sqlite3_txn_state(engine_, nullptr) == SQLITE_TXN_WRITE; }
  void SetUser(const QString& user) override { user_ = user; }

  void SignIn(const QString& user, const QString& password) override {
    ParamList params{ { "NAME", user.toUpper() } };
    const SqlResult found = Run("SELECT SALT, HASH, LOCKED FROM DBUCET WHERE NAME = :NAME", params);
    const auto text = [&](int column) { return QString::fromUtf8(found.Rows->Cell(0, column)); };
    if (found.Rows->Count() == 0 || !PasswordFits(password, text(0), text(1))) {
      DbError error("ORA-01017: invalid username/password; logon denied");
      error.Ora = 1017;
      throw error;
    }
    if (text(2) == "A") {
      DbError error("ORA-28000: the account is locked");
      error.Ora = 28000;
      throw error;
    }
    user_ = user.toUpper();
  }

 private:
  void Engine(const char* sql) {
    if (sqlite3_exec(engine_, sql, nullptr, nullptr, nullptr) != SQLITE_OK) Fail(QString::fromUtf8(sql));
  }

  [[noreturn]] void Fail(const QString& sql) {
    const int code = sqlite3_extended_errcode(engine_);
    const QString text = QString::fromUtf8(sqlite3_errmsg(engine_));
    const int ora = code == SQLITE_CONSTRAINT_UNIQUE || code == SQLITE_CONSTRAINT_PRIMARYKEY || code == SQLITE_CONSTRAINT_ROWID ? 1
                    : code == SQLITE_CONSTRAINT_NOTNULL                                                                         ? 1400
                    : (code & 0xff) == SQLITE_BUSY || (code & 0xff) == SQLITE_LOCKED                                            ? 54
                                                                                                                                : 900;
    DbError error(QString("ORA-%1: %2").arg(ora, 5, 10, QChar('0')).arg(text));
    error.Ora = ora;
    error.Kind = ora == 1 ? DbErrorKind::KeyViolation : ora == 54 ? DbErrorKind::Locked
                                                                  : DbErrorKind::Other;
    error.Sql = sql;
    error.Offset = sqlite3_error_offset(engine_);
    throw error;
  }

  sqlite3_stmt* Prepare(const QString& sql) {
    StatementHandle& kept = statements_[sql];
    if (!kept) {
      QString text = sql.trimmed();
      while (text.endsWith(';')) text.chop(1);
      sqlite3_stmt* made = nullptr;
      if (sqlite3_prepare_v3(engine_, text.toUtf8(), -1, SQLITE_PREPARE_PERSISTENT, &made, nullptr) != SQLITE_OK) Fail(sql);
      kept.reset(made);
    }
    return kept.get();
  }

  void Bind(sqlite3_stmt* statement, ParamList& params, size_t run) {
    for (int i = 1; i <= sqlite3_bind_parameter_count(statement); ++i) {
      const Param* param = params.Find(QString::fromUtf8(sqlite3_bind_parameter_name(statement, i) + 1));
      const QVariant value = !param ? QVariant() : run < size_t(param->Values.size()) ? param->Values[qsizetype(run)]
                                                                                      : param->Value;
      switch (value.typeId()) {
        case QMetaType::UnknownType:
          sqlite3_bind_null(statement, i);
          break;
        case QMetaType::Bool:
        case QMetaType::Int:
        case QMetaType::UInt:
        case QMetaType::LongLong:
          sqlite3_bind_int64(statement, i, value.toLongLong());
          break;
        case QMetaType::Double:
          sqlite3_bind_double(statement, i, value.toDouble());
          break;
        case QMetaType::QByteArray: {
          const QByteArray bytes = value.toByteArray();
          sqlite3_bind_blob64(statement, i, bytes.constData(), sqlite3_uint64(bytes.size()), SQLITE_TRANSIENT);
          break;
        }
        default: {
          const QByteArray text = (value.typeId() == QMetaType::QDateTime || value.typeId() == QMetaType::QDate ? value.toDateTime().toString("yyyy-MM-dd HH:mm:ss") : value.toString()).toUtf8();
          if (text.isEmpty()) {
            sqlite3_bind_null(statement, i);
          } else {
            sqlite3_bind_text64(statement, i, text.constData(), sqlite3_uint64(text.size()), SQLITE_TRANSIENT, SQLITE_UTF8);
          }
        }
      }
    }
  }

  std::vector<ResultColumn> Columns(sqlite3_stmt* statement) {
    std::vector<ResultColumn> columns;
    QSet<QString> names;
    for (int i = 0; i < sqlite3_column_count(statement); ++i) {
      ResultColumn column;
      const QString name = QString::fromUtf8(sqlite3_column_name(statement, i)).toUpper();
      column.Name = name;
      for (int n = 1; names.contains(column.Name); ++n) column.Name = name + '_' + QString::number(n);
      names.insert(column.Name);
      const QByteArray declared = QByteArray(sqlite3_column_decltype(statement, i)).toUpper();
      column.Type = TypeOf(declared);
      const QList<QByteArray> sizes = declared.mid(declared.indexOf('(') + 1).chopped(declared.contains('(') ? 1 : 0).split(',');
      if (column.Type == DataType::Text) column.Size = sizes[0].toInt();
      if (column.Type == DataType::Number) column.Precision = sizes[0].toInt(), column.Scale = sizes.value(1).toInt();
      column.Table = QString::fromUtf8(sqlite3_column_table_name(statement, i)).toUpper();
      column.Column = QString::fromUtf8(sqlite3_column_origin_name(statement, i)).toUpper();
      columns.push_back(column);
    }
    return columns;
  }

  void Fetch(sqlite3_stmt* statement, SqlResult& result, const QString& sql) {
    result.Rows = std::make_shared<RowSet>();
    RowSet& rows = *result.Rows;
    rows.Columns = Columns(statement);
    for (const ResultColumn& column : rows.Columns) {
      if (result.UpdatedTable.isEmpty()) result.UpdatedTable = column.Table;
    }
    const int count = int(rows.Columns.size());
    int code;
    while ((code = sqlite3_step(statement)) == SQLITE_ROW) {
      for (int i = 0; i < count; ++i) {
        const int type = sqlite3_column_type(statement, i);
        if (rows.Count() == 0 && rows.Columns[size_t(i)].Column.isEmpty() && (type == SQLITE_INTEGER || type == SQLITE_FLOAT)) rows.Columns[size_t(i)].Type = DataType::Number;
        if (type == SQLITE_NULL) {
          rows.AddNull();
        } else if (type == SQLITE_FLOAT) {
          rows.AddCell(QByteArray::number(sqlite3_column_double(statement, i), 'g', 15));
        } else {
          const auto* bytes = static_cast<const char*>(type == SQLITE_BLOB ? sqlite3_column_blob(statement, i) : static_cast<const void*>(sqlite3_column_text(statement, i)));
          rows.AddCell(bytes, sqlite3_column_bytes(statement, i));
        }
      }
      rows.EndRow();
    }
    if (code != SQLITE_DONE) Fail(sql);
  }

  sqlite3* engine_ = nullptr;
  std::unordered_map<QString, StatementHandle> statements_;
  QString user_;
};

}  // namespace

std::unique_ptr<Connection> Connection::Open(const QString& path, const ConnectionOptions& options) {
  return std::make_unique<EngineConnection>(path, options);
}
