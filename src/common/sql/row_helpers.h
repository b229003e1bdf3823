// Reads single values and writes single rows of a table, and finds the keys of new rows. Texts are in the programs'
// notation of SQL (sql_dialect.h). Conditions carry their values beside the text, so typed text never becomes SQL.
#pragma once
#include "common/sql/transactions.h"
#include "platform/data/query.h"

// A condition in the programs' notation. Whoever puts it into a statement takes Sql(), not Text.
struct Where {
  QString Text = {};        // "OIDENT = :ID"; without the word where
  QVariantMap Values = {};  // {{"ID", id}}
  Where() = default;
  Where(const QString& text, const QVariantMap& values = {}) : Text(text), Values(values) {}
  Where(const char* text, const QVariantMap& values = {}) : Text(text), Values(values) {}
  QString Sql() const;  // the text as Oracle SQL
};

struct SelectOptions {
  bool AllRows = false;  // every row, joined by the separator and a blank; else the first one
  bool Distinct = false;
  int FieldCount = 0;            // 2 and more: that many columns of a row, each followed by "~"
  QString InsertAfterLast = {};  // put behind the place where the last row's text first occurs
  QString Separator = ",";
  QString DebugName = {};  // of the trace that debug accounts get
};

// The text of the first row, or of all. Throws when the statement fails: "failed" never looks like "none".
QString SelectValues(const QString& table, const QString& columns, const Where& where = {},
                     const SelectOptions& options = {});
QByteArray SelectFirstAnsi(const QString& table, const QString& columns, const Where& where = {});
QString SelectFirstLogged(const QString& table, const QString& columns, const Where& where, const QString& debugName);
// Returns nothing when the statement failed; a message has then been shown.
std::optional<int> CountRows(const QString& table, const Where& where, const QString& errorCaption = {});
int CountQueryRows(const QString& sqlText);  // 0 when the statement fails

struct NewRow {
  QString Table = {};
  QVariantMap Values = {};       // column → value, bound
  QVariantMap Expressions = {};  // column → SQL text written by the program ("SYSDATE", "SEQ.NEXTVAL")
  QString ReturningColumn = {};
};
int InsertRow(const NewRow& row);  // the returned key (-1 = failed), or 1 and 0 without a returning column
// UpdateRows("STUDIUM", "SROC = :ROC, SDT = SYSDATE", { "SIDENT = :ID", { { "ROC", year }, { "ID", id } } })
bool UpdateRows(const QString& table, const QString& setClause, const Where& where);
bool DeleteRows(const QString& table, const Where& where, bool showError = true);

struct PostOptions {
  QString Table = {}, IdField = {};
  Where Condition = {};  // narrows the search for the highest key when the insert did not return it
  bool PersonMode = false;
  QStringList* Errors = nullptr;  // takes the messages; null = they are shown
};
// Posts the row in edit. The key; -1 = failed and the edit is cancelled; -100 and -1000 = refused by the registry of
// persons, the row stays in edit.
int PostAndGetId(Dataset& dataset, const PostOptions& options);
int ExecInsertReturning(Query& query, const QString& idColumn, QStringList* errors = nullptr);
// Returns the key of the row that the INSERT made, or -1. After any other statement it returns the highest key.
int ExecAndGetMaxId(Query& query, const QString& table, const QString& idColumn, const Where& where = {},
                    QStringList* errors = nullptr);
int GetNextSequenceValue(const QString& sequence, bool showError = true, QStringList* errors = nullptr);
QDateTime GetServerDateTime();

// While PostAndGetId posts: takes what follow-ups of the row have to report.
inline QStringList* PostErrorList = nullptr;
