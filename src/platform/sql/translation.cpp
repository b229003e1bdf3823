/*
 * Turns Oracle statements into what the engine runs, and values into what it takes. A statement
 * given as text is first sought in the cache that hangs on its catalogue; otherwise it is parsed,
 * bound to the catalogue by a Binder and written by an Emitter, which also gets the list of binds
 * to fill. Views met while binding are resolved on the way, and their texts stay in the same cache
 * for later statements. Both Translate functions hold the cache's lock for the whole work. The
 * value functions at the end need neither cache nor catalogue.
 */
#include "platform/sql/translation.h"

#include "platform/sql/catalogue.h"
#include "platform/sql/date_formats.h"
#include "platform/sql/emitter.h"
#include "platform/sql/function_call.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser.h"

// What is kept for one schema. Statements with pasted values come and go, so only those asked for lately stay.
struct TranslationCache {  // declared in the header
  ViewTexts Views;
  // Numbers the views as they are resolved, so that each gets a mark of its own.
  int LastView = 0;
  // Two generations: new and refound entries go to Recent. When it is full it becomes Older, and
  // what was still in Older is dropped.
  QHash<QString, std::shared_ptr<const Translation>> Recent, Older;
  // Recursive, so the thread that holds it may enter Translate again without blocking itself.
  std::recursive_mutex Lock;

  // Counts Recent only; Older may hold about as much again.
  qsizetype Weight = 0;

  static constexpr qsizetype Most = 8'000'000;  // bytes, roughly
  // Gives null when neither generation knows the text. An entry from Older is taken out and kept
  // anew, so it survives the next change of generations.
  std::shared_ptr<const Translation> Find(const QString& sql) {
    if (const auto found = Recent.constFind(sql); found != Recent.constEnd()) return *found;
    const std::shared_ptr<const Translation> old = Older.take(sql);
    if (old) Keep(sql, old);
    return old;
  }
  void Keep(const QString& sql, const std::shared_ptr<const Translation>& translation) {
    // Two bytes for each UTF-16 unit of the key, and a flat 100 for a column: 200 characters
    // giving 300 bytes of SQL and 5 columns weigh 400 + 300 + 500 = 1200.
    Weight += sql.size() * 2 + translation->Sql.size() + qsizetype(translation->Columns.size()) * 100;
    if (Weight > Most) {
      Older = std::exchange(Recent, {});
      Weight = 0;
    }
    Recent.insert(sql, translation);
  }
};

// The static lock guards only the making of the cache, so that two threads cannot each make one
// for the same catalogue. Use of the cache is guarded by its own Lock.
static TranslationCache& CacheOf(const Catalogue& catalogue) {
  static std::mutex lock;
  const std::scoped_lock guard(lock);
  if (!catalogue.Translations) catalogue.Translations = std::make_shared<TranslationCache>();
  return *catalogue.Translations;
}

static ResultColumn ResultOf(const CatalogueColumn& column) {
  return { column.Name,        column.Type == NoType ? DataType::Text : column.Type,
           column.Size,        column.Precision,
           column.Scale,       column.SourceTable,
           column.SourceColumn };
}

// The columns of a view, and its text for all statements to come.
static void ResolveView(const CatalogueTable& view, const Catalogue& catalogue, TranslationCache& cache) {
  // A view may be built on other views: the binder's callback leads back here for them, with the
  // same cache.
  view.Resolve([&](const CatalogueTable&) {
    Select& query = view.ViewQuery();
    Binder binder(catalogue, [&](const CatalogueTable& other) { ResolveView(other, catalogue, cache); }, {});
    // Taken before Bind, which may come back here for inner views and raise LastView. The local
    // copy keeps this view's marks apart from theirs: the third view gets "~v3" and 3000.
    const int number = ++cache.LastView;
    binder.Mark = "~v" + QString::number(number);
    Binding binding = binder.Bind(query);
    std::vector<CatalogueColumn> columns;
    std::vector<OutputColumn>& outputs = binding.Selects.at(&query).Outputs;
    for (size_t i = 0; i < outputs.size(); ++i) {
      // A reference into the binding, so the names and types set here are in place when the
      // Emitter below writes the view. Declared names belong to the outputs by position.
      CatalogueColumn& column = outputs[i].Column;
      if (!view.ViewNames().isEmpty()) column.Name = view.ViewNames()[qsizetype(i)];
      if (column.Type == NoType) column.Type = DataType::Text;
      columns.push_back(column);
    }
    std::vector<BindPlace> binds;
    // The key is the address of the catalogue's table, so the entry is good only while that table
    // stays where it is.
    cache.Views[&view] = Emitter(binding, cache.Views, binds, number * 1000).Query(query, true);
    return columns;
  });
}

// Visible columns come first, then the hidden ones in the order of the list. Both places and
// RowidUsed must be settled before emitter.Query writes the text.
static void AddQuery(Translation& made, const Select& select, Binding& binding, Emitter& emitter) {
  const BoundSelect& bound = binding.Selects.at(&select);
  for (const OutputColumn& output : bound.Outputs) made.Columns.push_back(ResultOf(output.Column));
  const auto source = [&](int place) -> BoundSource& { return binding.Sources[size_t(place)]; };
  const BoundSource* first = bound.Sources.empty() ? nullptr : &source(bound.Sources[0]);
  if (first && first->Table) made.Table = first->Table->Name;

  // Hidden columns: the number of the first table's row, and of each row to be locked.
  QStringList hidden;
  // Only then does a row of the answer stand for one row of each table, so that its number means
  // something.
  const bool rows = !select.Distinct && !bound.Grouped && select.Rest.empty() && !select.ConnectBy;
  if (rows && first && first->Stored()) {
    made.RowNumber = int(made.Columns.size());
    source(bound.Sources[0]).RowidUsed = true;
    hidden.append("ROW NUMBER");
  }
  for (int place : bound.Sources) {
    // FOR UPDATE without OF locks the rows of all stored sources; with OF only those of the
    // sources whose columns it names.
    const bool chosen =
        select.LockOf.empty() || std::any_of(select.LockOf.begin(), select.LockOf.end(),
                                             [&](const ExprPtr& column) { return column->Source == place; });
    if (select.Lock == Select::None || !rows || !chosen || !source(place).Stored()) continue;
    source(place).RowidUsed = true;
    // The place is counted before the name is appended. With 3 visible columns ROW NUMBER stands
    // at 3, the first lock at 4, the next at 5.
    made.Locks.push_back({ source(place).Table->Name, int(made.Columns.size()) + int(hidden.size()) });
    hidden.append("ROW LOCK " + QString::number(place));
  }
  made.LockMode = select.Lock == Select::NoWait       ? Translation::NoWait
                  : select.Lock == Select::SkipLocked ? Translation::SkipLocked
                                                      : Translation::Wait;
  SelectText text = emitter.Query(select, false, nullptr, hidden);
  if (binding.OnServer) made.Order = emitter.OrderAsFile(text, select);
  made.Sql = text.Text().toUtf8();
}

// The binder must finish before the emitter writes, since the emitter works from the binding.
// Kinds that enter none of the three branches keep an empty Sql, but still have What, Table and
// LockMode.
static std::shared_ptr<const Translation> Translated(Statement& statement, const Catalogue& catalogue,
                                                     TranslationCache& cache, const VariableTest* isVariable) {
  auto made = std::make_shared<Translation>();
  made->What = statement.What;
  // The last part of a qualified name. A bound target replaces it below with the name from the
  // catalogue.
  if (!statement.Table.isEmpty()) made->Table = statement.Table.last();
  if (statement.What == Statement::LockTable)
    made->LockMode = statement.NoWait ? Translation::NoWait : Translation::Wait;

  const auto resolve = [&](const CatalogueTable& view) { ResolveView(view, catalogue, cache); };
  Binder binder(catalogue, resolve, statement.Text, isVariable);
  Binding binding = binder.Bind(statement);
  Emitter emitter(binding, cache.Views, made->Binds);
  made->Writes = binding.Writes;
  // A target means that the statement changes a table, so it counts as writing whatever the binder
  // found.
  if (binding.Target >= 0) {
    made->Writes = true;
    made->Table = binding.Sources[size_t(binding.Target)].Table->Name;
    made->Sql = emitter.Change(statement).toUtf8();
    for (const OutputColumn& output : binding.Returning) made->Columns.push_back(ResultOf(output.Column));
  } else if (statement.What == Statement::Query) {
    AddQuery(*made, *statement.Select, binding, emitter);
  } else if (statement.What == Statement::Definition) {
    made->Sql = emitter.Define(statement).toUtf8();
  }
  // ":ID" becomes "ID", the form in which BindPlace has its names; a name without a colon stays.
  for (const QString& into : statement.Into) made->ReturningInto.append(into.startsWith(':') ? into.mid(1) : into);
  return made;
}

// The key is the exact text, so another space or letter case makes another entry. An error leaves
// by exception before Keep, so a faulty statement is not remembered and fails anew each time.
std::shared_ptr<const Translation> Translate(const QString& sql, const Catalogue& catalogue) {
  TranslationCache& cache = CacheOf(catalogue);
  const std::scoped_lock guard(cache.Lock);
  if (std::shared_ptr<const Translation> known = cache.Find(sql)) return known;
  Statement statement = ParseSql(sql);
  const std::shared_ptr<const Translation> made = Translated(statement, catalogue, cache, nullptr);
  // Passwords are not kept, nor is a definition, which changes the schema.
  if (statement.What != Statement::AlterUser && statement.What != Statement::Definition) cache.Keep(sql, made);
  return made;
}

// Neither looked up nor kept, because the result depends on the block's variables. The lock is
// still needed for the view texts, which are shared.
std::shared_ptr<const Translation> Translate(Statement& statement, const Catalogue& catalogue,
                                             const VariableTest& isVariable) {
  TranslationCache& cache = CacheOf(catalogue);
  const std::scoped_lock guard(cache.Lock);
  return Translated(statement, catalogue, cache, &isVariable);
}

QString ReadAs(const QString& text, DataType type) {
  const std::string utf8 = text.toStdString();
  if (type == DataType::Date) return QString::fromStdString(StoredDate(ParseDate(utf8)));
  // Called only for the error it throws on a text that is no number. The text itself is returned,
  // so no digit is lost in a double: " +12.50 " gives "12.50".
  TextToNumber(utf8);
  QString number = text.trimmed();
  if (number.startsWith('+')) number.remove(0, 1);
  return number;
}

bool ReadsAs(const QString& text, DataType type) {
  if (type != DataType::Date && type != DataType::Number) return true;
  try {
    ReadAs(text, type);
    return true;
  } catch (const DbError&) {
    return false;
  }
}

// The type of the value picks the branch, and the wanted type then decides between converting,
// passing on and refusing.
QVariant EngineValue(const QVariant& value, std::optional<DataType> type) {
  if (value.isNull()) return {};
  switch (value.typeId()) {
    case QMetaType::QDate:
    case QMetaType::QDateTime: {
      const QDateTime time = value.toDateTime();
      if (!time.isValid()) return {};
      if (type == DataType::Number) ThrowOra(932, -1, "NUMBER got DATE");
      // As text a date loses its time of day; otherwise the stored form keeps it, and sorts as
      // text in order of time.
      return time.toString(type && IsText(*type) ? "dd.MM.yyyy" : "yyyy-MM-dd HH:mm:ss");
    }
    case QMetaType::QByteArray:
      return value.toByteArray().isEmpty() ? QVariant() : value;
    case QMetaType::QString: {
      const QString text = value.toString();
      if (text.isEmpty()) return {};
      if (type == DataType::Date) return ReadAs(text, DataType::Date);
      // Text for a text column, or for no known type, goes on as it is; only a wanted number is
      // read.
      if (type != DataType::Number) return value;
      bool whole = false;
      // Tried first so that long whole numbers stay exact: "42" becomes a qint64, while "1.5" goes
      // through TextToNumber.
      const qint64 number = text.toLongLong(&whole);
      return whole ? QVariant(number) : QVariant(TextToNumber(text.toStdString()));
    }
    case QMetaType::Double:
    case QMetaType::Float: {
      const double number = value.toDouble();
      if (type == DataType::Date) ThrowOra(932, -1, "DATE got NUMBER");
      if (type && IsText(*type)) return QString::fromLatin1(NumberText(number));
      // Below 1e15 a whole double is exact and fits into a qint64: 3.0 goes as 3, while 2.5 and
      // 1e15 stay doubles.
      const bool whole = number == std::trunc(number) && std::fabs(number) < 1e15;
      return whole ? QVariant(qint64(number)) : QVariant(number);
    }
    default: {
      // Integers and bool come here; true goes as 1.
      if (type == DataType::Date) ThrowOra(932, -1, "DATE got NUMBER");
      return type && IsText(*type) ? QVariant(QString::number(value.toLongLong())) : QVariant(value.toLongLong());
    }
  }
}
