// Stored functions and table functions as the engine calls them. There is one function and one virtual table for
// all; each routine gives them its name, parameters and columns.
#include "platform/sql/engine_call.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/stored_calls.h"

namespace {

// What SQLite hands back to the callbacks. RegisterStoredCode makes one for each function and
// table function, and SQLite deletes it through `destroy`. The connection is only pointed to, so
// it must outlive the registration.
struct Bound {
  const Routine* What;
  Connection* Database;
};

void RunFunction(sqlite3_context* context, int count, sqlite3_value** values) {
  const Bound& bound = *static_cast<const Bound*>(sqlite3_user_data(context));
  EngineCall call(context, count, values);
  call.Run([&] { CallStoredFunction(*bound.What, *bound.Database, call); });
}

struct Table : sqlite3_vtab {
  const Bound* What;
};

struct Cursor : sqlite3_vtab_cursor {
  // Belongs to one cursor, so repeated arguments are answered from memory only within the same
  // scan of a statement.
  std::map<QByteArray, std::shared_ptr<RowSet>> Known = {};  // by arguments: outer rows often repeat them
  std::shared_ptr<RowSet> Rows = {};
  int Row = 0;
};

const Routine& RoutineOf(const sqlite3_vtab* table) { return *static_cast<const Table*>(table)->What->What; }

// The columns, then a hidden one for each parameter.
int Connect(sqlite3* engine, void* bound, int, const char* const*, sqlite3_vtab** table, char** message) {
  const Routine& routine = *static_cast<const Bound*>(bound)->What;
  QStringList columns;
  for (const ResultColumn& column : routine.Columns) {
    const QString size = column.Size ? '(' + QString::number(column.Size) + ')' : QString();
    // Indexed by the value of DataType, so the order here must follow that enum.
    const char* const types[] = { "VARCHAR2", "NUMBER", "DATE", "CLOB", "BLOB" };
    columns << '"' + column.Name + "\" " + types[int(column.Type)] + size;
  }
  // The equals sign keeps a parameter apart from a result column of the same name. SQLite assigns
  // the arguments of a table function to the hidden columns from left to right.
  for (const RoutineParam& param : routine.Params) columns << "\"=" + param.Name + "\" HIDDEN";
  const int code = sqlite3_declare_vtab(engine, QString("CREATE TABLE X(" + columns.join(", ") + ")").toUtf8());
  if (code != SQLITE_OK) {
    *message = sqlite3_mprintf("%s", sqlite3_errmsg(engine));
    return code;
  }
  *table = new Table{ {}, static_cast<const Bound*>(bound) };
  return SQLITE_OK;
}

// The Bound stays: it belongs to the module and serves later connects.
int Disconnect(sqlite3_vtab* table) {
  delete static_cast<Table*>(table);
  return SQLITE_OK;
}

// Arguments are conditions on the hidden columns. A plan that does not know one of them yet is refused, so the
// function runs after the tables its arguments come from.
int BestIndex(sqlite3_vtab* table, sqlite3_index_info* info) {
  const int columns = int(RoutineOf(table).Columns.size());
  // Sorted by parameter, so the values reach Filter in declared order, however SQLite lists the
  // conditions.
  std::map<int, int> given;  // parameter, condition
  for (int i = 0; i < info->nConstraint; ++i) {
    const auto& constraint = info->aConstraint[i];
    if (constraint.iColumn < columns || constraint.op != SQLITE_INDEX_CONSTRAINT_EQ) continue;
    if (!constraint.usable) return SQLITE_CONSTRAINT;
    given[constraint.iColumn - columns] = i;
  }
  int argument = 0;
  for (const auto& [param, constraint] : given) {
    // The bits tell Filter which parameters are given. With the first and third, idxNum is 1 + 4 =
    // 5, and their values arrive as numbers one and two.
    info->idxNum |= 1 << param;
    info->aConstraintUsage[constraint].argvIndex = ++argument;
    // SQLite must not check the condition again: Column gives NULL for a parameter, so the
    // comparison would drop every row.
    info->aConstraintUsage[constraint].omit = 1;
  }
  // Fixed guesses; the routine is not asked how many rows it will return.
  info->estimatedCost = 10'000;
  info->estimatedRows = 50;
  return SQLITE_OK;
}

int Open(sqlite3_vtab*, sqlite3_vtab_cursor** cursor) {
  *cursor = new Cursor;
  return SQLITE_OK;
}

int Close(sqlite3_vtab_cursor* cursor) {
  delete static_cast<Cursor*>(cursor);
  return SQLITE_OK;
}

// Starts a scan, and starts it anew for each row of an outer table. `i` counts the declared
// parameters, `next` only the values that came, so a parameter left out does not shift the ones
// behind it.
int Filter(sqlite3_vtab_cursor* base, int given, const char*, int count, sqlite3_value** values) {
  auto* cursor = static_cast<Cursor*>(base);
  const Bound& bound = *static_cast<const Table*>(base->pVtab)->What;
  const Routine& routine = *bound.What;
  try {
    EngineCall call(nullptr, count, values);
    QVariantList arguments;
    QByteArray key;
    int next = 0;
    for (size_t i = 0; i < routine.Params.size(); ++i) {
      if (!(given >> i & 1)) {
        if (!routine.Params[i].Optional) ThrowOra(6553, -1, routine.Name);
        arguments.append(QVariant());
        key += '\1';
        continue;
      }
      arguments.append(ArgumentOf(call, next, routine.Params[i].Type));
      // The key joins all arguments: a 5 followed by an omitted parameter gives "5", a zero byte
      // and a one byte.
      key += QByteArray::fromStdString(std::string(call.IsNumber(next) ? call.Text(next) : call.Raw(next)));
      key += '\0';
      ++next;
    }
    std::shared_ptr<RowSet>& known = cursor->Known[key];
    // If the routine throws, the entry stays null, and the same arguments run it again next time.
    if (!known) known = CallStoredTable(routine, *bound.Database, arguments);
    cursor->Rows = known;
    cursor->Row = 0;
    // Must come last, since it invalidates `known`. The cursor's own pointer in Rows keeps the
    // current answer alive while it is read.
    if (cursor->Known.size() > 500) cursor->Known.clear();
    return SQLITE_OK;
  } catch (const std::exception& error) {
    // SQLite frees this text with sqlite3_free, so it has to come from sqlite3_mprintf, and an
    // older one must be released first.
    sqlite3_free(base->pVtab->zErrMsg);
    base->pVtab->zErrMsg = sqlite3_mprintf("%s", Refusal(error).what());
    return SQLITE_ERROR;
  }
}

int Next(sqlite3_vtab_cursor* cursor) {
  ++static_cast<Cursor*>(cursor)->Row;
  return SQLITE_OK;
}

int Eof(sqlite3_vtab_cursor* base) {
  const auto* cursor = static_cast<const Cursor*>(base);
  // A cursor without rows counts as finished, so Column and RowNumber find a valid row whenever
  // this is false.
  return !cursor->Rows || cursor->Row >= cursor->Rows->Count();
}

int Column(sqlite3_vtab_cursor* base, sqlite3_context* context, int column) {
  const auto* cursor = static_cast<const Cursor*>(base);
  const RowSet& rows = *cursor->Rows;
  // Parameters are not read back.
  if (column >= int(rows.Columns.size()) || rows.IsNull(cursor->Row, column)) return SQLITE_OK;
  const QByteArrayView cell = rows.Cell(cursor->Row, column);
  const DataType type = rows.Columns[size_t(column)].Type;
  const std::string_view text(cell.data(), size_t(cell.size()));
  EngineCall answer(context, 0, nullptr);
  const bool good = answer.Run([&] {
    // Cells are stored as text; a number is converted so that SQL compares and calculates with it
    // as a number.
    if (type == DataType::Number) return answer.Answer(TextToNumber(text));
    type == DataType::Blob ? answer.AnswerBytes(text) : answer.Answer(text);
  });
  return good ? SQLITE_OK : SQLITE_ERROR;
}

int RowNumber(sqlite3_vtab_cursor* cursor, sqlite3_int64* row) {
  *row = static_cast<const Cursor*>(cursor)->Row + 1;
  return SQLITE_OK;
}

// xCreate stays null, which lets SQLite use the table by its name alone and forbids CREATE VIRTUAL
// TABLE on it.
sqlite3_module Module() {
  sqlite3_module module = {};
  module.xConnect = Connect;
  module.xDisconnect = Disconnect;
  module.xBestIndex = BestIndex;
  module.xOpen = Open;
  module.xClose = Close;
  module.xFilter = Filter;
  module.xNext = Next;
  module.xEof = Eof;
  module.xColumn = Column;
  module.xRowid = RowNumber;
  return module;
}

}  // namespace

void RegisterStoredCode(sqlite3* engine, Connection& database) {
  // SQLite keeps the pointer and makes no copy, so the module must live as long as any engine.
  static const sqlite3_module module = Module();
  const auto destroy = [](void* bound) { delete static_cast<Bound*>(bound); };
  for (const Routine* routine : AllRoutines()) {
    const QByteArray name = routine->Name.toUtf8();
    if (routine->What == Routine::Function) {
      // The -1 accepts any number of arguments; ArgumentsOf checks the count in each call.
      // Procedures are not registered here, as they run through CallRoutine.
      sqlite3_create_function_v2(engine, name, -1, SQLITE_UTF8, new Bound{ routine, &database }, RunFunction, nullptr,
                                 nullptr, destroy);
    } else if (routine->What == Routine::Table) {
      sqlite3_create_module_v2(engine, name, &module, new Bound{ routine, &database }, destroy);
    }
  }
}
