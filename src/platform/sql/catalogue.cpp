/*
 * Builds a lookup of tables, views and sequences from the schema's texts, and parses a definition
 * only when its columns, key or query are asked for. Catalogue::Of keeps the last few catalogues
 * by their whole text, so callers with the same schema share one object and what it has already
 * read. A table fills itself through ReadTable; a view has no columns until Resolve has got them
 * from the binder. Both work under one recursive lock, and the Read flag lets later calls for
 * columns pass without it.
 */
#include "platform/sql/catalogue.h"

#include <atomic>
#include <deque>

#include "platform/sql/ora_errors.h"
#include "platform/sql/parser.h"

// Tables are read when somebody asks for their columns: a session sees some dozens of the hundreds. One lock guards
// all first uses; it is recursive because a view asks for the tables and views that it reads.
static std::recursive_mutex& FirstUse() {
  static std::recursive_mutex mutex;
  return mutex;
}

static bool IsSecret(const QString& table, const QString& column) {
  static const QSet<QString> secret = { "PARINST.PISOAPHESLO", "PARINST.PIBBMORGHESLO", "PARINST.PISALTMAIL",
                                        "OSOBALOGIN.HESLO" };
  return secret.contains(table + '.' + column);
}

struct CatalogueTable::Content {
  QByteArray Sql;  // as the database keeps it
  // Raised last, when Columns, Places and PrimaryKey are complete. Readers test it without the
  // lock, so raising it earlier would show them half a table.
  std::atomic<bool> Read = false;
  // True while the binder works out this view's columns; Resolve uses it to notice a view that
  // reads itself.
  bool Resolving = false;
  Statement Made;  // of a view
  std::vector<CatalogueColumn> Columns;
  // The keys borrow the characters of those names, so changing a Name or replacing Columns
  // afterwards would leave them dangling.
  QHash<QStringView, int> Places;  // by the names that Columns holds
  QStringList PrimaryKey;

  void SetColumns(std::vector<CatalogueColumn> columns) {
    Columns = std::move(columns);
    for (int i = 0; i < int(Columns.size()); ++i) {
      CatalogueColumn& column = Columns[size_t(i)];
      column.Position = i;
      // Of two columns with the same name the first is found by name; the second still has its
      // Position.
      if (!Places.contains(column.Name)) Places.insert(column.Name, i);
    }
    Read = true;
  }

  void ReadTable(const QString& name) {
    if (Read) return;
    const std::scoped_lock lock(FirstUse());
    // Tested again under the lock, for another thread may have read the table meanwhile. A second
    // reading would replace columns to which callers already hold references.
    if (Read) return;
    const Definition made = ParseStoredTable(QString::fromUtf8(Sql));
    std::vector<CatalogueColumn> columns;
    for (const ColumnDefinition& definition : made.Columns) {
      CatalogueColumn& column = columns.emplace_back();
      column.Name = definition.Name;
      column.Type = definition.Type.Type;
      column.Size = definition.Type.Size;
      column.Precision = definition.Type.Precision;
      column.Scale = definition.Type.Scale;
      // A column of the primary key counts as NOT NULL even when its own definition does not say
      // so.
      column.NotNull = definition.NotNull || made.PrimaryKey.contains(definition.Name);
      column.Computed = definition.IsComputed;
      column.Secret = IsSecret(name, column.Name);
      column.SourceTable = name;
      column.SourceColumn = definition.Name;
    }
    PrimaryKey = made.PrimaryKey;
    SetColumns(std::move(columns));
  }

  void ReadView() {
    const std::scoped_lock lock(FirstUse());
    // Define doubles as the mark that the view is parsed. Parsing again would throw away the names
    // and types that the binder has put into the query.
    if (Made.Define) return;
    // A view made by a statement keeps that in a comment, for the rest is the engine's SQL.
    QString text = QString::fromUtf8(Sql);
    const qsizetype written = text.indexOf("/*="), end = text.indexOf("=*/", written);
    if (written >= 0 && end > written) text = text.mid(written + 3, end - written - 3).replace("*\\/", "*/");
    Made = ParseSql(text);
  }
};

const std::vector<CatalogueColumn>& CatalogueTable::Columns() const {
  if (!IsView) content_->ReadTable(Name);
  return content_->Columns;
}

const QStringList& CatalogueTable::PrimaryKey() const {
  // Nothing sets a key for a view, so its list stays empty.
  if (!IsView) content_->ReadTable(Name);
  return content_->PrimaryKey;
}

bool CatalogueTable::KeyIsRowNumber() const {
  // False for a view, for a key of several columns and for a key that is a text.
  return PrimaryKey().size() == 1 && Find(PrimaryKey().first())->Type == DataType::Number;
}

const CatalogueColumn* CatalogueTable::Find(QStringView column) const {
  // Must come before the lookup: the first call for a table is what fills Places.
  const std::vector<CatalogueColumn>& columns = Columns();
  const auto found = content_->Places.constFind(column);
  return found == content_->Places.constEnd() ? nullptr : &columns[size_t(*found)];
}

Select& CatalogueTable::ViewQuery() const {
  content_->ReadView();
  // This is the shared parsed query, not a copy: what one caller changes in it, the next one sees.
  return *content_->Made.Define->Query;
}

const QStringList& CatalogueTable::ViewNames() const {
  content_->ReadView();
  return content_->Made.Define->Names;
}

void CatalogueTable::Resolve(
    const std::function<std::vector<CatalogueColumn>(const CatalogueTable& view)>& infer) const {
  if (!IsView || content_->Read) return;
  const std::scoped_lock lock(FirstUse());
  if (content_->Read) return;
  // The lock lets its own thread in again, so when A reads B and B reads A, the second visit to A
  // arrives here and ends with ORA-01731 instead of recursing without end.
  if (content_->Resolving) ThrowOra(1731);
  content_->Resolving = true;
  // Also runs when infer throws. Read is then still false, and a later call can try again.
  const auto done = qScopeGuard([this] { content_->Resolving = false; });
  content_->SetColumns(infer(*this));
}

struct Catalogue::Content {
  QByteArray Schema;  // all texts it was made from
  // A deque, because ByName and Places point at its elements: adding at the end never moves those
  // already there, as a vector would.
  std::deque<CatalogueTable> Tables;
  std::vector<const CatalogueTable*> ByName;
  QHash<QString, CatalogueTable*> Places;
  QSet<QString> Sequences;
};

std::shared_ptr<const Catalogue> Catalogue::Of(const CatalogueTexts& texts) {
  using Row = CatalogueTexts::Row;
  const auto& [made, traits, sequences, onServer] = texts;
  // The engine is part of the key, so equal texts from a file and a server give two catalogues.
  // The marks after each text and each list keep "AB", "C" apart from "A", "BC".
  QByteArray schema = onServer ? "server" : "file";
  for (const std::vector<Row>* rows : { &made, &traits, &sequences }) {
    for (const Row& row : *rows) {
      for (const QByteArray& text : row) schema += text + '\0';
    }
    schema += '\1';
  }
  // The last few: tests and tools open one database after the other.
  static std::vector<std::shared_ptr<const Catalogue>> known;
  // Held until the new catalogue is in the list, so two threads with the same new schema get one
  // object.
  const std::scoped_lock lock(FirstUse());
  for (const auto& catalogue : known) {
    if (catalogue->content_->Schema == schema) return catalogue;
  }

  auto catalogue = std::make_shared<Catalogue>();
  catalogue->content_ = std::make_shared<Content>();
  Content& content = *catalogue->content_;
  content.Schema = schema;
  catalogue->OnServer = onServer;
  for (const Row& row : made) {
    const QString name = QString::fromUtf8(row[1]);
    // The first object of a name wins, so the order of the rows matters.
    if (content.Places.contains(name)) continue;  // a session's own copy of a table
    CatalogueTable& table = content.Tables.emplace_back();
    table.Name = name;
    table.IsView = row[0] == "view";
    table.content_ = std::make_shared<CatalogueTable::Content>();
    table.content_->Sql = row[2];
    content.Places.insert(name, &table);
    content.ByName.push_back(&table);
  }
  std::sort(content.ByName.begin(), content.ByName.end(),
            [](const CatalogueTable* a, const CatalogueTable* b) { return a->Name < b->Name; });
  for (const Row& row : traits) {
    CatalogueTable* table = content.Places.value(QString::fromUtf8(row[0]));
    if (!table) continue;
    table->GeneratedKey = QString::fromUtf8(row[1]);
    // A missing or unreadable number reads as 0 and, like a negative one, becomes 1.
    table->FirstKey = std::max(1LL, row[2].toLongLong());
    table->AlwaysNewKey = row[3] == "A";
    table->Private = row[4] == "A";
  }
  for (const Row& row : sequences) content.Sequences.insert(QString::fromUtf8(row[0]));

  known.push_back(catalogue);
  // Drops the one made first, not the one used least. Whoever still holds it keeps it alive.
  if (known.size() > 4) known.erase(known.begin());
  return catalogue;
}

const CatalogueTable* Catalogue::Find(const QStringList& path) const {
  // All schemas of the server are one here. STUDIUM.TITULY belongs to a schema that is named like a table.
  static const QSet<QString> schemas = { "STDOWNER", "STUDIUM", "SYS", "PUBLIC" };
  // A known schema is checked but does not choose the table: {STUDIUM, TITULY} and {TITULY} lead
  // to the same one.
  if (path.isEmpty() || path.size() > 2 || (path.size() == 2 && !schemas.contains(path.first()))) return nullptr;
  return content_->Places.value(path.last());
}

const std::vector<const CatalogueTable*>& Catalogue::Tables() const { return content_->ByName; }

bool Catalogue::HasSequence(QStringView name) const { return content_->Sequences.contains(name.toString()); }

QStringList Catalogue::NearestTables(const QString& name) const {
  QStringList names;
  for (const CatalogueTable* table : content_->ByName) names << table->Name;
  return NearestNames(name, names);
}

// How many letters must be added, left out, changed or swapped with their neighbour.
static int Distance(const QString& a, const QString& b) {
  // row[j] is the cost of turning the first i letters of a into the first j of b. Three rows are
  // enough, because a swap looks back two: "ROK" to "RKO" costs 1, not 2.
  std::vector<int> before, last, row(size_t(b.size()) + 1);
  for (size_t j = 0; j < row.size(); ++j) row[j] = int(j);
  for (int i = 1; i <= a.size(); ++i) {
    // Shifts the rows by one; row is copied, so it keeps its size and is then overwritten. In the
    // first round before is empty, which the test i > 1 allows for.
    before = std::exchange(last, row);
    row[0] = i;
    for (int j = 1; j <= b.size(); ++j) {
      const size_t at = size_t(j);
      row[at] = std::min({ last[at] + 1, row[at - 1] + 1, last[at - 1] + (a[i - 1] != b[j - 1]) });
      if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
        row[at] = std::min(row[at], before[at - 2] + 1);
    }
  }
  return row.back();
}

QStringList NearestNames(const QString& name, const QStringList& known) {
  // About one error in three letters: 5 letters allow 2, 4 allow 1, and a single letter allows
  // none.
  const int most = int(name.size() + 1) / 3;
  std::vector<std::pair<int, QString>> near;
  for (const QString& other : known) {
    // The distance is at least the difference in length, so this spares the costly comparison
    // without losing a name.
    if (std::abs(other.size() - name.size()) > most) continue;
    const int distance = Distance(name, other);
    if (distance <= most) near.emplace_back(distance, other);
  }
  std::sort(near.begin(), near.end());
  near.erase(std::unique(near.begin(), near.end()), near.end());
  QStringList names;
  // Names more than one step worse than the best are left out: of the distances 1, 2 and 3 the
  // first two stay.
  for (size_t i = 0; i < near.size() && i < 3 && near[i].first <= near[0].first + 1; ++i) names << near[i].second;
  return names;
}
