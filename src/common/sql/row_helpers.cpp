/*
 * Builds small statements from a table, columns and a Where, runs them and turns the outcome into
 * a text, a count or a key. SetStatement translates both parts of the text and binds the values
 * for most of them. The Select helpers throw when a statement fails, whereas the writing ones
 * report it by their result. Keys of new rows come from a returning clause, from the dataset after
 * posting, or from a search for the highest key. PostAndGetId shares the caller's error list
 * through PostErrorList while the post runs.
 */
#include "common/sql/row_helpers.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "platform/files/code_page.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

QString Where::Sql() const { return Text.isEmpty() ? Text : PrepareSql(Text); }

// An empty condition adds no where clause, and the statement then covers the whole table. Callers
// that update or delete must therefore pass a condition unless they mean every row.
static void SetStatement(Query& query, const QString& sql, const Where& where) {
  query.Sql = { PrepareSql(sql) };
  if (!where.Text.isEmpty()) query.Sql << " where " + where.Sql();
  query.Bind(where.Values);
}

// The message names the error file only when the statement could be saved there.
static void ReportStatement(const QString& message, const QStringList& sql, QStringList* errors) {
  const QString place = SaveErrorFile(sql, {}) ? "\r\n(viz soubor " + ErrorFileName() + "): " : ": ";
  TellOrCollect("Chyba" + place + message, errors);
}

// "Failed" must never look like "none": the callers decide on what they read.
static void OpenOrThrow(Query& query) {
  if (!ExecQuery(query)) throw Error("Nepodařilo se načíst data z databáze");
}

QString SelectValues(const QString& table, const QString& columns, const Where& where, const SelectOptions& options) {
  Query query;
  // A single column is wrapped in NVL, which takes exactly two arguments. A list of columns must
  // therefore come with a FieldCount of 2 or more, or contain an NVL of its own.
  const bool plain = options.FieldCount < 2 && !columns.contains("NVL", Qt::CaseInsensitive);
  SetStatement(query, "Select " + (plain ? "NVL(" + columns + ", \"\")" : columns) + " from " + table, where);
  if (IsDebugAccount() && !options.DebugName.isEmpty()) SaveDebugSql(query, options.DebugName, "txt");
  OpenOrThrow(query);

  const std::vector<Field*> fields = query.Fields();
  const auto rowText = [&] {
    if (fields.empty()) return QString();
    if (options.FieldCount < 2) return fields[0]->Text();
    QString text;
    // The two columns 12 and Novák give "12~Novák~". Such a text is not empty even when its
    // columns are, so the loop below does not skip the row.
    for (int i = 0; i < options.FieldCount && i < int(fields.size()); ++i) text += fields[i]->Text() + "~";
    return text;
  };
  if (query.Empty()) return {};
  QStringList values;
  for (query.First(); !query.Eof(); query.Next()) {
    const QString text = rowText();
    // Only empty texts at the start are dropped: rows "", "A", "", "B" give "A, , B".
    if (text.isEmpty() && values.isEmpty() && options.AllRows) continue;  // no separator stands before the first text
    if (!options.Distinct || !values.contains(text)) values << text;
    // Without AllRows the first row decides, even if its text is empty.
    if (!options.AllRows) break;
  }
  QString result = values.join(options.Separator + " ");
  if (!options.InsertAfterLast.isEmpty()) {
    query.Last();
    const QString last = rowText();
    if (const int at = result.indexOf(last); at >= 0) result.insert(at + last.size(), options.InsertAfterLast);
  }
  return result;
}

QByteArray SelectFirstAnsi(const QString& table, const QString& columns, const Where& where) {
  Query query;
  SetStatement(query, "Select " + columns + " from " + table, where);
  OpenOrThrow(query);
  return query.Empty() ? QByteArray() : ToCodePage(query.Fields().at(0)->Text(), 1250);
}

QString SelectFirstLogged(const QString& table, const QString& columns, const Where& where, const QString& debugName) {
  Query query;
  SetStatement(query, "Select " + columns + " from " + table, where);
  SaveDebugSql(query, debugName, "txt");
  OpenOrThrow(query);
  return query.Empty() ? QString() : query.Fields().at(0)->Text();
}

std::optional<int> CountRows(const QString& table, const Where& where, const QString& errorCaption) {
  Query query;
  SetStatement(query, "Select count(*) POCET from " + table, where);
  if (!ExecQuery(query, { .Caption = errorCaption })) return {};
  return query["POCET"].AsInt();
}

int CountQueryRows(const QString& sqlText) {
  Query query;
  query.SetSql(sqlText);
  return ExecQuery(query, { .ShowError = false }) ? query.Count() : 0;
}

// Values become binds named after their columns, while Expressions enter the statement as they are
// and must not carry typed text. A column may stand in one of the two maps only, otherwise the
// insert names it twice.
int InsertRow(const NewRow& row) {
  QStringList columns, values;
  for (auto value = row.Values.begin(); value != row.Values.end(); ++value) {
    columns << value.key();
    values << ":" + value.key();
  }
  for (auto value = row.Expressions.begin(); value != row.Expressions.end(); ++value) {
    columns << value.key();
    values << value.value().toString();
  }
  Query query;
  query.SetSql(
      PrepareSql("Insert into " + row.Table + " (" + columns.join(", ") + ") values (" + values.join(", ") + ")"));
  query.Bind(row.Values);
  if (row.ReturningColumn.isEmpty()) return ExecQuery(query, { .Execute = true });
  // The message ends in this local list, so the caller learns of a failure by the -1 alone.
  QStringList errors;
  return ExecInsertReturning(query, row.ReturningColumn, &errors);
}

bool UpdateRows(const QString& table, const QString& setClause, const Where& where) {
  Query query;
  SetStatement(query, "update " + table + " set " + setClause, where);
  return ExecQuery(query, { .Execute = true, .Caption = "Nepodařilo se upravit tabulku " + table });
}

bool DeleteRows(const QString& table, const Where& where, bool showError) {
  Query query;
  SetStatement(query, "Delete from " + table, where);
  return ExecQuery(
      query, { .Execute = true, .ShowError = showError, .Caption = "Nepodařilo se smazat záznam v tabulce " + table });
}

// What the registry of persons refuses comes as the text of its trigger, between its mark and the next error code.
static int RegistryRefusal(const QString& message, bool personMode, QString& text) {
  // Skips the eight characters of the mark and two more: "#Nomvar#: Text ORA-06512" leaves "Text".
  text = message.mid(message.indexOf("#Nomvar#") + 10).section("ORA", 0, 0).trimmed();
  // This refusal has its own code in either mode; the others give -100 in person mode and
  // otherwise -1, which makes PostAndGetId cancel the edit.
  if (text.contains("Osobě bylo přiděleno číslo osoby") || text.contains("[E-001]")) return -1000;
  return personMode ? -100 : -1;
}

// An edited row already has its key, so it is read before posting and returned afterwards. A new
// row gets its key from the dataset, or else from a select of the highest key.
int PostAndGetId(Dataset& dataset, const PostOptions& options) {
  const bool inserting = dataset.State() == DatasetState::Insert;
  const int id = inserting ? 0 : dataset[options.IdField].AsInt();
  try {
    PostErrorList = options.Errors;
    // Clears the pointer also when Post throws; otherwise it would outlive the caller's list.
    const auto clear = qScopeGuard([] { PostErrorList = nullptr; });
    dataset.Post();
  } catch (const Error& error) {
    // For this table a row deleted meanwhile counts as done: its key is returned without a
    // message.
    if (options.Table == "HAR" && error.Text == "Záznam mezitím smazal jiný uživatel.") return id;
    QString text = error.Text;
    const bool registry = UsesPersonRegistry && text.contains("#Nomvar#");
    const int result = registry ? RegistryRefusal(error.Text, options.PersonMode, text) : -1;
    TellOrCollect("Chyba: " + text, options.Errors);
    if (result == -1) dataset.Cancel();
    return result;
  }
  if (!inserting) return id;
  if (const int key = dataset[options.IdField].AsInt(); key != 0) return key;  // the insert brought it back
  try {
    Query query;
    // Condition has to describe the new row closely, since the highest key among all matching rows
    // is taken for its own.
    SetStatement(query, "Select MAX(" + options.IdField + ") from " + options.Table, options.Condition);
    if (IsDebugAccount()) SaveDebugSql(query, "MujPost_" + options.Table, "txt");
    query.Open();
    return query.Empty() ? 0 : query.Fields().at(0)->AsInt();
  } catch (const Error& error) {
    TellOrCollect("Chyba při zjišťování ID nového záznamu (" + options.Table + "): " + error.Text, options.Errors);
    // The row itself has been posted by now, hence 0 for an unknown key and not the -1 of a failed
    // post.
    return 0;
  }
}

int ExecInsertReturning(Query& query, const QString& idColumn, QStringList* errors) {
  const QStringList sql = query.Sql;
  const ParamList params = query.Params;
  // The clause and the out parameter are added to the caller's query. Restoring both on every way
  // out lets the caller run it again without a second returning clause.
  const auto restore = qScopeGuard([&] {
    query.Sql = sql;
    query.Params = params;
  });
  query.Sql << "returning " + idColumn + " into :" + idColumn;
  Param& id = query.Params[idColumn];
  id.Direction = ParamDirection::Out;
  id.Type = DataType::Number;
  try {
    query.Execute();
    // The result is read before the guard puts the old parameters back.
    return query.Params[idColumn].Value.toInt();
  } catch (const Error& error) {
    ReportStatement(error.Text, query.Sql, errors);
    return -1;
  }
}

int ExecAndGetMaxId(Query& query, const QString& table, const QString& idColumn, const Where& where,
                    QStringList* errors) {
  // Holds the statement now running, so that an error is reported with the insert or with the
  // search, whichever failed.
  QStringList running = query.Sql;
  try {
    // Run directly on the database because its result tells the ROWID of the inserted row. When
    // that is not above 0, the search falls back on the caller's condition.
    const qint64 inserted = query.Database().Run(query.SqlText(), query.Params, query.Name).InsertedRow;
    Query highest;  // of the new row alone: the highest key of the table may be a colleague's
    SetStatement(highest, "Select MAX(" + idColumn + ") from " + table,
                 inserted > 0 ? Where("ROWID = :NEW_ROW", { { "NEW_ROW", inserted } }) : where);
    running = highest.Sql;
    highest.Open();
    return highest.Empty() ? 0 : highest.Fields().at(0)->AsInt();
  } catch (const Error& error) {
    ReportStatement(error.Text, running, errors);
    return -1;
  }
}

// With showError false and no list, a failure is told by -1 alone.
int GetNextSequenceValue(const QString& sequence, bool showError, QStringList* errors) {
  try {
    Query query;
    query.SetSql("Select " + sequence + ".NextVal GEN from DUAL");
    query.Open();
    return query["GEN"].AsInt();
  } catch (const Error& error) {
    const QString text = "Chyba při získávání kódu z generátoru: " + error.Text;
    if (showError) {
      ShowMsg(text);
    } else if (errors) {
      *errors << text;
    }
    return -1;
  }
}

// Catches nothing, so a failing statement reaches the caller as an error instead of an invalid
// time.
QDateTime GetServerDateTime() {
  Query query;
  query.SetSql("select sysdate from dual");
  query.Open();
  return query.Fields().at(0)->AsDate();
}
