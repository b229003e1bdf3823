// What stands in a FROM: tables, views, subqueries, WITH members, table functions and Oracle's own views.
#include "platform/sql/binder.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/stored_code.h"

// A secret column of a table comes back as null, just like one that does not exist. Sources
// without a table search Own, and the pointer then points into that list, so it holds while the
// list stays unchanged.
const CatalogueColumn* BoundSource::Find(const QString& column) const {
  if (Table) {
    const CatalogueColumn* found = Table->Find(column);
    return found && !found->Secret ? found : nullptr;
  }
  const auto found =
      std::find_if(Own.begin(), Own.end(), [&](const CatalogueColumn& own) { return own.Name == column; });
  return found == Own.end() ? nullptr : &*found;
}

// A view that only gives a table another name: the table itself is read and written.
static const QStringList* SecondName(const CatalogueTable& view) {
  if (!view.IsView || !view.ViewNames().isEmpty()) return nullptr;
  const Select& query = view.ViewQuery();
  // A filter, a grouping, a join or a second item rules the view out: SELECT * FROM T passes,
  // SELECT * FROM T WHERE A = 1 does not.
  const bool plain = query.Items.size() == 1 && query.Items[0].What->What == Expr::Star && query.From.size() == 1 &&
                     query.From[0].What == TableSource::Table && query.From[0].Inside.empty() && !query.Distinct &&
                     !query.Where && !query.ConnectBy && query.GroupBy.empty() && query.Rest.empty() &&
                     query.With.empty() && !query.FetchFirst;
  return plain ? &query.From[0].Path : nullptr;
}

const CatalogueTable* Binder::FindTable(const QStringList& path, int offset) {
  const CatalogueTable* table = catalogue_.Find(path);
  if (!table) {
    const QStringList near = catalogue_.NearestTables(path.last());
    const DbError plain = OraError(942, offset);
    // The text gains the names of similar tables, but number and position are carried over, so
    // code that looks at Ora still sees 942.
    DbError error(plain.Text + ": \"" + path.join('.') + '"' +
                  (near.isEmpty() ? "" : " (podobné: " + near.join(", ") + ')'));
    error.Ora = plain.Ora;
    error.Offset = plain.Offset;
    throw error;
  }
  // Renaming views are followed in a chain: V2 over V1 over T ends at T. The walk stops early when
  // the base is not in the catalogue or a view names itself, and the view reached so far is used.
  while (const QStringList* other = SecondName(*table)) {
    const CatalogueTable* base = catalogue_.Find(*other);
    if (!base || base == table) break;
    table = base;
  }
  if (table->IsView) resolve_(*table);
  return table;
}

namespace {
// Oracle's views of its own catalogue, as far as the programs and users' queries read them.
struct SystemView {
  const char* Name;
  const char* Columns;  // # behind a name: a number
  // Its result has to bear the names in Columns, since the binder knows the view by that list
  // alone.
  QString (*Query)(bool onServer);
};
}  // namespace

static QString DualQuery(bool) { return R"(SELECT CAST('X' AS TEXT) AS "DUMMY")"; }

static QString ColumnsQuery(bool onServer) {
  if (onServer) return R"(SELECT * FROM "~COLUMNS")";
  // SQLite keeps the type as written, so it is taken apart here: VARCHAR2(30) gives DATA_TYPE
  // VARCHAR2 and, from the tenth character on, DATA_LENGTH 30; types other than VARCHAR2 report
  // 22. cid counts from 0, COLUMN_ID from 1.
  return "SELECT 'STDOWNER' AS \"OWNER\", m.name AS \"TABLE_NAME\", c.name AS \"COLUMN_NAME\", "
         "CASE WHEN instr(c.type, '(') THEN substr(c.type, 1, instr(c.type, '(') - 1)"
         " WHEN c.type = 'INTEGER' THEN 'NUMBER' ELSE c.type END AS \"DATA_TYPE\", "
         "CASE WHEN c.type LIKE 'VARCHAR2(%' THEN CAST(substr(c.type, 10) AS INTEGER) ELSE 22 END AS \"DATA_LENGTH\", "
         "c.cid + 1 AS \"COLUMN_ID\", CASE WHEN c.\"notnull\" THEN 'N' ELSE 'Y' END AS \"NULLABLE\" "
         "FROM sqlite_schema m JOIN pragma_table_info(m.name) c WHERE m.type IN ('table', 'view')"
         " AND m.name NOT LIKE 'sqlite%'";
}

static QString TablesQuery(bool onServer) {
  if (onServer) return R"(SELECT 'STDOWNER' AS "OWNER", "NAME" AS "TABLE_NAME" FROM "~SCHEMA" WHERE "KIND" = 'table')";
  return "SELECT 'STDOWNER' AS \"OWNER\", name AS \"TABLE_NAME\" FROM sqlite_schema WHERE type = 'table'"
         " AND name NOT LIKE 'sqlite%'";
}

static QString ProceduresQuery(bool) {
  QStringList rows;
  for (const Routine* routine : AllRoutines()) {
    QStringList path = routine->Name.split('.');
    // PKG.RUN is listed as object PKG with procedure RUN, while RUN or STDOWNER.RUN is an object
    // of its own with no procedure name.
    const bool packaged = path.size() > 1 && path[path.size() - 2] != "STDOWNER";
    rows.append(QString("('STDOWNER', '%1', %2, '%3')")
                    .arg(packaged ? path[path.size() - 2] : path.last(), packaged ? '\'' + path.last() + '\'' : "NULL",
                         packaged                              ? "PACKAGE"
                         : routine->What == Routine::Procedure ? "PROCEDURE"
                                                               : "FUNCTION"));
  }
  // VALUES needs at least one row; the WHERE below drops this filler again.
  if (rows.isEmpty()) rows.append("(NULL, NULL, NULL, NULL)");
  return "SELECT column1 AS \"OWNER\", column2 AS \"OBJECT_NAME\", column3 AS \"PROCEDURE_NAME\", column4 AS"
         " \"OBJECT_TYPE\" FROM (VALUES " +
         rows.join(", ") + ") AS routines WHERE column1 IS NOT NULL";
}

static const SystemView* FindSystemView(const QString& name) {
  static const char* columns = "OWNER TABLE_NAME COLUMN_NAME DATA_TYPE DATA_LENGTH# COLUMN_ID# NULLABLE";
  static const SystemView views[] = {
    { "DUAL", "DUMMY", DualQuery },
    { "ALL_TAB_COLS", columns, ColumnsQuery },
    { "ALL_TAB_COLUMNS", columns, ColumnsQuery },
    { "USER_TAB_COLS", columns, ColumnsQuery },
    { "USER_TAB_COLUMNS", columns, ColumnsQuery },
    { "ALL_TABLES", "OWNER TABLE_NAME", TablesQuery },
    { "USER_TABLES", "OWNER TABLE_NAME", TablesQuery },
    { "ALL_PROCEDURES", "OWNER OBJECT_NAME PROCEDURE_NAME OBJECT_TYPE", ProceduresQuery },
  };
  const auto found =
      std::find_if(std::begin(views), std::end(views), [&](const SystemView& view) { return name == view.Name; });
  return found == std::end(views) ? nullptr : found;
}

BoundSource Binder::TableOrMember(const TableSource& written) {
  BoundSource source;
  source.Name = written.Path.last();
  // The search runs backwards so that the member added last hides earlier ones of the same name. A
  // path with an owner cannot mean a member and skips the loop.
  for (auto member = members_.rbegin(); written.Path.size() == 1 && member != members_.rend(); ++member) {
    if (member->Name != source.Name) continue;
    source.Member = member->EngineName;
    source.Own = member->Columns;
    return source;
  }
  // Just the last part of the path counts here, so SYS.DUAL finds DUAL, and a system view goes
  // before a table of the same name.
  const SystemView* system = FindSystemView(source.Name);
  if (!system) {
    source.Table = FindTable(written.Path, written.Offset);
    return source;
  }
  source.System = system->Query(catalogue_.OnServer);
  for (QString name : QString(system->Columns).split(' ')) {
    const bool number = name.endsWith('#');
    if (number) name.chop(1);
    source.Own.push_back(
        { .Name = name, .Type = number ? DataType::Number : DataType::Text, .Position = int(source.Own.size()) });
  }
  return source;
}

int Binder::Keep(BoundSource source, Scope& scope) {
  const int count = ++aliases_[source.Name];
  // The first EMP keeps its name, the second becomes EMP~2, and a source without a name starts at
  // ~1; Mark follows in each case.
  source.Alias =
      (count == 1 && !source.Name.isEmpty() ? source.Name : source.Name + '~' + QString::number(count)) + Mark;
  // One entry per column, so the columns must be complete by now.
  source.Used.resize(source.Columns().size());
  const int place = int(result_.Sources.size());
  result_.Sources.push_back(std::move(source));
  scope.Sources.push_back(place);
  if (scope.Block) scope.Block->Sources.push_back(place);
  return place;
}

void Binder::AddSource(TableSource& written, Scope& scope) {
  // Sources from this place on belong to the item being added, those before it to the left side of
  // its join.
  const size_t before = scope.Sources.size();
  if (!written.Inside.empty()) {
    for (TableSource& inside : written.Inside) AddSource(inside, scope);
  } else {
    BoundSource source;
    if (written.What == TableSource::Subquery) {
      // The sources beside it are not to be seen from inside.
      const BoundSelect& query = BindSelect(*written.Query, written.Lateral ? &scope : scope.Outer);
      for (const OutputColumn& output : query.Outputs) source.Own.push_back(output.Column);
    } else if (written.What == TableSource::Function) {
      // The arguments are bound while this item is not yet in the scope, so they can name sources
      // to its left but not the function's own columns.
      Bind(written.Call->Args, scope);
      const Routine* routine = FindRoutine(written.Call->Path, Routine::Table);
      if (!routine) Unknown(*written.Call, scope);
      BindStored(*written.Call, *routine);
      for (const ResultColumn& column : routine->Columns)
        source.Own.push_back(
            { .Name = column.Name, .Type = column.Type, .Size = column.Size, .Position = int(source.Own.size()) });
    } else {
      source = TableOrMember(written);
    }
    if (!written.Alias.isEmpty()) source.Name = written.Alias;
    Keep(std::move(source), scope);
  }

  const auto outer = [&](size_t from, size_t to) {
    for (size_t i = from; i < to; ++i) result_.Sources[size_t(scope.Sources[i])].Nullable = true;
  };
  // The side that may find no partner gives nulls: in A LEFT JOIN B, before is 1 and B, at place
  // 1, becomes Nullable; RIGHT marks A, and FULL both.
  if (written.Join == TableSource::Left || written.Join == TableSource::Full) outer(before, scope.Sources.size());
  if (written.Join == TableSource::Right || written.Join == TableSource::Full) outer(0, before);
  if (written.On) Bind(*written.On, scope);
  if (written.Natural || !written.Using.isEmpty()) JoinByNames(written, scope, before);  // makes its own, bound ON
}

// NATURAL and USING become ON; the column then has one place that answers for its plain name.
void Binder::JoinByNames(TableSource& written, Scope& scope, size_t before) {
  const auto find = [&](const QString& name, size_t from, size_t to) {
    for (size_t i = from; i < to; ++i) {
      if (result_.Sources[size_t(scope.Sources[i])].Find(name)) return scope.Sources[i];
    }
    return -1;
  };
  QStringList names = written.Using;
  if (written.Natural) {
    // The order follows the right side's columns; without a shared name the list stays empty and
    // the join gets no condition.
    for (size_t i = before; i < scope.Sources.size(); ++i) {
      for (const CatalogueColumn& column : result_.Sources[size_t(scope.Sources[i])].Columns()) {
        if (!column.Secret && find(column.Name, 0, before) >= 0) names.append(column.Name);
      }
    }
  }
  const auto column = [&](int source, const QString& name) {
    // The name is tied to its source by hand, as the plain name exists on both sides.
    auto expr = std::make_unique<Expr>(Expr::Name, written.Offset);
    expr->Path = { name };
    Take(*expr, { source, result_.Sources[size_t(source)].Find(name) });
    return expr;
  };
  for (const QString& name : names) {
    // A column merged by an earlier join goes first: in A JOIN B USING (ID) JOIN C USING (ID),
    // C.ID is compared with A.ID.
    const int left = scope.Merged.contains(name) ? scope.Merged[name].Source : find(name, 0, before);
    const int right = find(name, before, scope.Sources.size());
    if (left < 0 || right < 0) ThrowOra(904, written.Offset, '"' + name + '"');
    auto equal = std::make_unique<Expr>(Expr::Binary, written.Offset);
    equal->Text = "=";
    equal->Args.push_back(column(left, name));
    equal->Args.push_back(column(right, name));
    if (written.On) {
      auto both = std::make_unique<Expr>(Expr::Binary, written.Offset);
      both->Text = "AND";
      both->Args.push_back(std::move(written.On));
      both->Args.push_back(std::move(equal));
      written.On = std::move(both);
    } else {
      written.On = std::move(equal);
    }
    if (!scope.Merged.contains(name)) scope.MergedNames.append(name);
    // The plain name reads the side that is sure to have a row: the right one after RIGHT,
    // otherwise the left. After FULL either may be null, so both are kept.
    scope.Merged[name] = written.Join == TableSource::Right  ? MergedColumn{ right }
                         : written.Join == TableSource::Full ? MergedColumn{ left, right }
                                                             : MergedColumn{ left };
  }
}

int Binder::Target(Statement& statement, Scope& scope) {
  BoundSource source;
  source.Table = FindTable(statement.Table, statement.Offset);
  // FindTable has already followed renaming views to their table, so those can be written to; a
  // view that remains is refused.
  if (source.Table->IsView) ThrowOra(1732, statement.Offset);
  source.Name = statement.Alias.isEmpty() ? statement.Table.last() : statement.Alias;
  return result_.Target = Keep(std::move(source), scope);
}
