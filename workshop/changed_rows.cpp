/*
 * Reports row by row how a SQLite file differs from an image of it taken earlier. DatabaseMoment
 * reads the file into memory, opens the image as a second database and notes which table each page
 * belongs to. Changes first compares pages to leave out untouched tables, then walks the rest in
 * both states side by side by rowid. Each differing row gets its owner, which Owners finds by
 * following key columns from table to table, and the marks of MarksOf. PutBack writes the image
 * back.
 */
#include "changed_rows.h"

#include <QFile>
#include <QRegularExpression>

#include <sqlite3.h>

#include "platform/files/file_bytes.h"

using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;
using Database = std::unique_ptr<sqlite3, decltype(&sqlite3_close)>;

// The statement must be gone before its database is closed, as sqlite3_close refuses while one is
// still open. Callers therefore declare the database first and the statement after it.
static Statement Prepare(sqlite3* database, const QString& sql) {
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(database, sql.toUtf8(), -1, &statement, nullptr) != SQLITE_OK)
    throw Error(QString::fromUtf8(sqlite3_errmsg(database)) + " in " + sql);
  return { statement, sqlite3_finalize };
}

static Database OpenFile(const QString& file, int flags) {
  sqlite3* database = nullptr;
  const int opened = sqlite3_open_v2(file.toUtf8(), &database, flags, nullptr);
  // SQLite usually hands out a connection even when opening fails. It is owned before the check,
  // so that the error text can be read from it and the throw still closes it.
  Database owned(database, sqlite3_close);
  if (opened != SQLITE_OK) throw Error(file + ": " + sqlite3_errmsg(database));
  // Waits up to five seconds for another program's lock instead of failing at once.
  sqlite3_busy_timeout(database, 5000);
  return owned;
}

static QByteArray ImageOf(sqlite3* database) {
  sqlite3_int64 size = 0;
  unsigned char* bytes = sqlite3_serialize(database, "main", &size, 0);
  if (!bytes) throw Error("the database cannot be copied");
  // With the flags at 0 SQLite allocates the image itself, so the bytes are copied here and then
  // given back with sqlite3_free.
  const QByteArray image(reinterpret_cast<const char*>(bytes), size);
  sqlite3_free(bytes);
  return image;
}

// ---- whose a row is

namespace {
// One step from a row towards its owner: the value in Column is the rowid of a row in To. {
// "SPREZKUMY", "IDENT", "STUDIUM" } leads from a row of SPREZKUMY to the study that its IDENT
// names. An empty To ends the search with nobody.
struct Pointer {
  const char *Table, *Column;  // Table: empty = of every table that has the column
  const char* To;
};
}  // namespace

// The first that is filled says whose the row is, directly or by a row between.
static constexpr Pointer kPointers[] = {
  { "WUCHA", "UIDENT", "" },  // people who have not been taken over yet are nobody here
  { "WUCHA_ZNAMKY", "ZNIDENT", "" },
  { "WSTAZU", "UIDENT", "" },
  { "PRIHLASKA", "UIDENT", "PRIHLASKA" },
  { "AUCHA", "UIDENT", "AUCHA" },
  { "SPREZKUMY", "IDENT", "STUDIUM" },
  { "MATRIKA", "SIDENT", "STUDIUM" },
  { "ODMENA", "ID", "STUDIUM" },
  { "OSVED", "OIDENT", "STUDIUM" },
  { "POPCHYBY", "IDSTUD", "STUDIUM" },
  { "KOA_ZAZNAMY", "IDENTIFIKATOR", "STUDIUM" },
  { "PHD_HODNOCENI", "PLAN", "PHD_PLAN" },
  { "", "SIDENT", "STUDIUM" },
  { "", "BSIDENT", "STUDIUM" },
  { "", "SISIDENT", "STUDIUM" },
  { "", "ZIDENT", "STUDIUM" },
  { "", "PZSIDENT", "STUDIUM" },
  { "", "PKSIDENT", "STUDIUM" },
  { "", "RSSTUDENT", "STUDIUM" },
  { "", "RCSIDENT", "STUDIUM" },
  { "", "STUDENT", "STUDIUM" },
  { "", "ZTHSTUDENT", "STUDIUM" },
  { "", "ZTHCSTUDENT", "STUDIUM" },
  { "", "SID", "STUDIUM" },
  { "", "PSIDENT", "STUDIUM" },
  { "", "DIDENT", "STUDIUM" },
  { "", "DSIDENT", "STUDIUM" },
  { "", "PUSIDENT", "STUDIUM" },
  { "", "WIDENT", "STUDIUM" },
  { "", "MSIDENT", "STUDIUM" },
  { "", "SVSIDENT", "STUDIUM" },
  { "", "UPSIDENT", "STUDIUM" },
  { "", "QSIDENT", "STUDIUM" },
  { "", "ZOSIDENT", "STUDIUM" },
  { "", "KOMU_SIDENT", "STUDIUM" },
  { "", "UIDENT", "PRIHLASKA" },
  { "", "ZNIDENT", "PRIHLASKA" },
  { "", "TIDENT", "PRIHLASKA" },
  { "", "UPUIDENT", "PRIHLASKA" },
  { "", "ZOUIDENT", "PRIHLASKA" },
  { "", "PUIDENT", "PRIHLASKA" },
  { "", "KOMU_UIDENT", "PRIHLASKA" },
  { "", "IDPOP", "POPLATKY" },
  { "", "POPID", "POPLATKY" },
  { "", "ID_DLUH", "POPLATKY" },
  { "", "IDSPREZ", "SPREZKUMY" },
  { "", "SPREZID", "SPREZKUMY" },
  { "", "UPPREZKUM", "SPREZKUMY" },
  { "", "UPDUPID", "UPREZKUM" },
  { "", "UPZADOST", "UZADOSTI" },
  { "", "OIDENT", "OSOBA" },
  { "", "ROIDENT", "OSOBA" },
  { "", "OVOIDENT", "OSOBA" },
  { "", "KOIDENT", "OSOBA" },
  { "", "QOIDENT", "OSOBA" },
  { "", "ZOOIDENT", "OSOBA" },
  { "", "PUOIDENT", "OSOBA" },
  { "", "SCOIDENT", "OSOBA" },
  { "", "UPOIDENT", "OSOBA" },
  { "", "KOMU_OIDENT", "OSOBA" },
  { "", "ID_OSOBA", "OSOBA" },
};

namespace {
// Looks rows up in one state of the database.
class Owners {
 public:
  explicit Owners(sqlite3* database) : database_(database) {}
  RowOwner Of(const QString& table, const RowValues& row);
  const RowValues& Row(const QString& table, qint64 number);

 private:
  sqlite3* database_;
  // Rows already looked up, by table and rowid. Nothing refreshes them, so an Owners serves only
  // as long as its database stays as it is.
  QHash<std::pair<QString, qint64>, RowValues> rows_;
};
}  // namespace

// Starts at column first: 1 skips the rowid that Changes selects in front, 0 takes a plain select
// *. NULL is left out, so a missing key means NULL, while an empty text is kept as a value.
static RowValues ValuesOf(sqlite3_stmt* row, int first) {
  RowValues values;
  for (int i = first; i < sqlite3_column_count(row); ++i) {
    const int type = sqlite3_column_type(row, i);
    if (type == SQLITE_NULL) continue;
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(row, i));
    const int size = sqlite3_column_bytes(row, i);
    // A blob is represented by its length and a hash in hexadecimal, which keeps it short and
    // still shows that it changed. qHash has no seed here, so equal bytes give equal text in both
    // states.
    values[sqlite3_column_name(row, i)] =
        type == SQLITE_BLOB ? QString("%1 bytes, %2").arg(size).arg(qHash(QByteArrayView(bytes, size)), 0, 16)
                            : QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(row, i)));
  }
  return values;
}

// A row that does not exist comes back empty, and that answer is remembered too, so the same key
// is queried once.
const RowValues& Owners::Row(const QString& table, qint64 number) {
  const std::pair key(table, number);
  auto found = rows_.find(key);
  if (found == rows_.end()) {
    const Statement row = Prepare(database_, QString("select * from \"%1\" where rowid = %2").arg(table).arg(number));
    found = rows_.insert(key, sqlite3_step(row.get()) == SQLITE_ROW ? ValuesOf(row.get(), 0) : RowValues());
  }
  return *found;
}

static QString OwnFaculty(const RowValues& row) {
  for (const char* column : { "FAKULTA", "FAK", "SFAK", "UFAK", "DFAK", "FFAK", "PFAKULTA", "KFAK" }) {
    if (const QString faculty = row.value(column); !faculty.isEmpty()) return faculty;
  }
  return {};
}

// STUDIUM, OSOBA, PRIHLASKA and AUCHA are owners themselves and end the search. Other tables go on
// through a key column, if need be over several rows. A column that is NULL reads as 0 or an empty
// text.
RowOwner Owners::Of(const QString& table, const RowValues& row) {
  if (table == "STUDIUM") return { table, row["SIDENT"].toLongLong(), row["SOIDENT"].toLongLong(), row["SFAK"] };
  if (table == "OSOBA") return { table, row["OIDENT"].toLongLong(), row["OIDENT"].toLongLong(), {} };
  if (table == "PRIHLASKA" || table == "AUCHA")
    return { table, row["UIDENT"].toLongLong(), row["UOIDENT"].toLongLong(), row["UFAK"] };
  const auto through = [&](const QString& to, qint64 key) -> RowOwner {
    // NULL and text that is no number both become 0, which names nobody.
    if (key == 0) return {};
    if (const RowValues& next = Row(to, key); !next.isEmpty()) return Of(to, next);
    // An application's key that PRIHLASKA does not have is tried in AUCHA.
    return to == "PRIHLASKA" && !Row("AUCHA", key).isEmpty() ? Of("AUCHA", Row("AUCHA", key)) : RowOwner();
  };
  if (table == "HIST") return through(row["HTAB"] == "S" ? "STUDIUM" : "OSOBA", row["HIDENT"].toLongLong());
  if (table == "POPLATKY") {
    const QString type = row["TYP"];
    // PIDENT of a POPLATKY row holds an application's or a study's key, depending on the type. A
    // TYP that starts with W leads to PRIHLASKA when VYROZUMENI is "U", and to STUDIUM otherwise.
    const bool course = type.startsWith('W') && row["VYROZUMENI"] == "U";
    return through(type.startsWith('U') || type == "XNOSTRI" || course ? "PRIHLASKA" : "STUDIUM",
                   row["PIDENT"].toLongLong());
  }
  // The order of kPointers decides: entries for one table stand before the general ones. A filled
  // column whose row cannot be found, or has no owner, does not end the search. For a row with
  // only SPREZID 7, row 7 of SPREZKUMY is read, and its IDENT then names the study.
  for (const Pointer& pointer : kPointers) {
    if (*pointer.Table && table != pointer.Table) continue;
    const auto value = row.find(pointer.Column);
    if (value == row.end()) continue;
    // Has to leave the loop: going on, the general UIDENT entry further down would take a WUCHA
    // row for one of PRIHLASKA.
    if (!*pointer.To) break;
    const RowOwner owner = through(pointer.To, value->toLongLong());
    if (!owner.Table.isEmpty()) return owner;
  }
  return { .Faculty = OwnFaculty(row) };
}

// ---- what nobody expects to change

static QStringList MarksOf(const QString& table, const RowValues& before, const RowValues& row, const RowValues& file) {
  // The first three marks exclude each other, the strongest first: a row with both DATUMODESLANI
  // and DATUMDORUCENI is "delivered" only. They look at the state before, which is empty for a new
  // row. The marks further down are added independently.
  QStringList marks;
  const auto was = [&](const char* column, const char* value) { return before.value(column) == value; };
  // Only NULL is missing from the values, so an empty text counts as filled.
  const auto filled = [&](const char* column) { return before.contains(column); };
  if (was("STORNO", "A") || was("UPSTORNO", "T") || was("UPNEPLATNY", "A") || was("SVSTAV", "S") ||
      (table == "HIST" && before.value("HTRIDA") >= "7") || (table == "POPLATKY" && filled("NEPLATNA"))) {
    marks << "cancelled";
  } else if (filled("DATUMDORUCENI") || filled("UPDDORUCENI") || filled("SVDDORUCENI")) {
    marks << "delivered";
  } else if (filled("DATUMODESLANI") || filled("DATUMVYPRAVENI") || filled("UPDVYPRAVENI") || filled("SVDODESLANI")) {
    marks << "sent";
  }
  static const QSet<QString> inFiles = { "DORUCOVANI", "UPPRILOHA", "UZADOSTI", "SPREZKUMY",
                                         "STUD2VYZVA", "UPREZKUM",  "PRIHLASKA" };
  // The file is the owner's record. For a row that is nobody's it is empty and gives no mark.
  if (inFiles.contains(table)) {
    const QString state = file.value("USPIS");
    if (file.value("SUZAVRENYSPIS") == "T" || state == "K" || state == "U") marks << "closed file";
    if (state == "R") marks << "file at the rectorate";
  }
  if (row.value("REKTORATNI") == "A") marks << "rectorate";
  return marks;
}

// ---- the comparison

bool IsStamp(const QString& column) {
  // At most three capitals may stand before the ending: SKDO and UPDT are stamps, POZNDT with its
  // four is not.
  static const QRegularExpression stamp("^[A-Z]{0,3}(KDO|DT|KDY)$");
  return column.contains(stamp);
}

QStringList ChangedRow::Columns() const {
  QStringList columns;
  // Both sides are walked, because a column that is NULL on one side is found only on the other. A
  // missing value compares equal to an empty text, so a row that went from NULL to '' is a changed
  // row without columns.
  for (const RowValues* side : { &Before, &After }) {
    for (auto value = side->begin(); value != side->end(); ++value) {
      const RowValues& other = side == &Before ? After : Before;
      if (other.value(value.key()) != value.value() && !columns.contains(value.key())) columns << value.key();
    }
  }
  columns.sort();
  return columns;
}

QString ChangedRow::Text() const {
  QStringList values;
  for (const QString& column : Columns()) {
    // Line breaks become blanks and long texts are cut at 60 characters, which keeps the row on
    // one line. Two texts that differ only further on look alike here.
    const auto shown = [&](const RowValues& row) { return row.value(column).simplified().left(60); };
    values << column + ' ' +
                  (Added()     ? shown(After)
                   : Deleted() ? shown(Before)
                               : shown(Before) + " -> " + shown(After));
  }
  QString text = QString("%1 %2 %3").arg(Added() ? "+" : Deleted() ? "-" : "~", Table).arg(Number);
  if (!Owner.Table.isEmpty()) text += QString(" (%1 %2, %3)").arg(Owner.Table).arg(Owner.Key).arg(Owner.Faculty);
  if (!Marks.isEmpty()) text += " !" + Marks.join(", ");
  return text + ": " + values.join(", ");
}

// What the programs remember of a user, journals, numbers given.
static bool IsLeftOut(const QString& table) {
  static const QSet<QString> some = { "ALT_PERS_SESSION", "LMT_MASTER", "WLOG",         "LOGCHYBY",      "POUZITO",
                                      "EPROFIL",          "XPOMTAB",    "ROLEDATA",     "RYCHLYVYBER",   "UZMEMO",
                                      "TABSPARAMGRID",    "SEQUENCES",  "SLOUPCEGRIDU", "DATABASE_MARKS" };
  // Tables that begin with sqlite_ are the engine's own.
  return table.startsWith("sqlite_") || table.startsWith("ZZZL_") || table.startsWith("FILTR") ||
         table.startsWith("TRIDENI") || some.contains(table);
}

// The texts and colours that a user keeps with his role.
static bool IsMemo(const ChangedRow& row) {
  // Also true for a row of XX without any differing column, since all_of holds for an empty list.
  return row.Table == "XX" &&
         std::ranges::all_of(row.Columns(), [](const QString& name) { return name == "XMEMO" || name == "XCOLORU"; });
}

// Column 0 is the rowid, which the caller has compared already. Types count as well, so the number
// 1 and the text '1' differ. The column count of a serves for both, which presumes the same
// columns in the two states.
static bool SameCells(sqlite3_stmt* a, sqlite3_stmt* b) {
  for (int i = 1; i < sqlite3_column_count(a); ++i) {
    const int size = sqlite3_column_bytes(a, i);
    if (sqlite3_column_type(a, i) != sqlite3_column_type(b, i) || size != sqlite3_column_bytes(b, i)) return false;
    // An empty value may have a null pointer, which memcmp must not get.
    if (size > 0 && std::memcmp(sqlite3_column_blob(a, i), sqlite3_column_blob(b, i), size_t(size)) != 0) return false;
  }
  return true;
}

DatabaseMoment::DatabaseMoment(const QString& file)
    : file_(file), image_(ImageOf(OpenFile(file, SQLITE_OPEN_READONLY).get())) {
  // These header bytes hold the write and read version of the format, where 2 stands for a
  // write-ahead log. A database in memory cannot have one and would not open. Page 1 may differ
  // from the file for this alone, which does no harm, as it is listed under no table.
  image_[18] = image_[19] = 1;  // without a log beside it
  copy_ = OpenFile(":memory:", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE).release();
  // SQLite works directly on the bytes of image_, without taking them over. They must therefore
  // stay unchanged and in place until copy_ is closed, and the read-only flag keeps statements
  // from writing into them.
  sqlite3_deserialize(copy_, "main", reinterpret_cast<unsigned char*>(image_.data()), image_.size(), image_.size(),
                      SQLITE_DESERIALIZE_READONLY);
  // dbstat gives for each page the table or index it belongs to. The join turns an index into its
  // table, so a change in an index page counts for the table. Pages of the schema itself get an
  // empty name.
  const Statement pages = Prepare(copy_, R"(
    select pageno, coalesce(tbl_name, '') from dbstat left join sqlite_schema using (name) order by pageno)");
  while (sqlite3_step(pages.get()) == SQLITE_ROW) {
    // Page numbers may have gaps, for instance free pages. After 2 and then 5 the vector grows to
    // 6 entries, and 3 and 4 stay empty. Entry 0 is unused.
    tableOf_.resize(size_t(sqlite3_column_int(pages.get(), 0)) + 1);
    tableOf_.back() = reinterpret_cast<const char*>(sqlite3_column_text(pages.get(), 1));
  }
}

DatabaseMoment::~DatabaseMoment() { sqlite3_close(copy_); }

void DatabaseMoment::PutBack(const QString& path) const {
  const QString file = path.isEmpty() ? file_ : path;
  // Where no file is, the image is written as it stands. An existing one is overwritten through
  // SQLite's backup, which respects the locks of programs that have it open.
  if (!QFile::exists(file)) return SaveFile(file, image_);
  const Database to = OpenFile(file, SQLITE_OPEN_READWRITE);
  sqlite3_exec(to.get(), "pragma synchronous = off", nullptr, nullptr, nullptr);
  sqlite3_backup* backup = sqlite3_backup_init(to.get(), "main", copy_, "main");
  const int done = backup ? sqlite3_backup_step(backup, -1) : SQLITE_ERROR;
  // Accepts null, and leaves the error in the target database, from which the message is read
  // afterwards.
  sqlite3_backup_finish(backup);
  if (done != SQLITE_DONE) throw Error("the database cannot be put back: " + QString(sqlite3_errmsg(to.get())));
}

// Whoever changes a table changes one of the pages that it had before.
QSet<QString> DatabaseMoment::TouchedTables(sqlite3* now) const {
  // Has to be the page size of the file, since the pages are compared at multiples of it.
  constexpr qsizetype kPage = 4096;
  QFile file(sqlite3_db_filename(now, "main"));
  QByteArray bytes;
  sqlite3_exec(now, "select 1 from sqlite_schema limit 1", nullptr, nullptr, nullptr);  // finds the log
  // Moves the log into the file, so that the file's bytes are the current state. If that or the
  // mapping fails, a serialized copy is compared instead, which includes the log.
  const bool whole = sqlite3_wal_checkpoint_v2(now, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr) == SQLITE_OK;
  const uchar* mapped = whole && file.open(QIODevice::ReadOnly) ? file.map(0, file.size()) : nullptr;
  // fromRawData does not copy, so the mapping has to outlive bytes. It does, because file is
  // declared earlier.
  bytes = mapped ? QByteArray::fromRawData(reinterpret_cast<const char*>(mapped), file.size()) : ImageOf(now);
  QSet<QString> tables;
  for (size_t page = 1; page < tableOf_.size(); ++page) {
    const qsizetype at = qsizetype(page - 1) * kPage;
    // Page 3 starts at byte 8192. A page beyond the end of a file that has shrunk counts as
    // changed. Pages added since are not looked at.
    if (at + kPage > bytes.size() || std::memcmp(bytes.constData() + at, image_.constData() + at, kPage) != 0)
      tables << tableOf_[page];
  }
  return tables;
}

std::vector<ChangedRow> DatabaseMoment::Changes(const QString& file) const {
  // Opened for writing because the checkpoint in TouchedTables writes to the file.
  const Database now = OpenFile(file.isEmpty() ? file_ : file, SQLITE_OPEN_READWRITE);
  const QSet<QString> touched = TouchedTables(now.get());
  Owners ownersBefore(copy_), ownersNow(now.get());
  std::vector<ChangedRow> changes;
  // The list comes from the earlier state, so a table created since is not reported.
  const Statement tables = Prepare(copy_, "select name from sqlite_schema where type = 'table' order by name");
  while (sqlite3_step(tables.get()) == SQLITE_ROW) {
    const QString table = reinterpret_cast<const char*>(sqlite3_column_text(tables.get(), 0));
    if (!touched.contains(table) || IsLeftOut(table)) continue;
    const QString all = "select rowid, * from \"" + table + "\" order by rowid";
    const Statement before = Prepare(copy_, all), after = Prepare(now.get(), all);
    bool old = sqlite3_step(before.get()) == SQLITE_ROW, present = sqlite3_step(after.get()) == SQLITE_ROW;
    while (old || present) {
      // A side that has run out stands at the largest number, so the rest of the other side comes
      // out as added or deleted. With rows 1, 2, 4 before and 1, 3, 4 now, 2 is smaller than 3 and
      // was deleted, then 3 is smaller than 4 and was added. Both queries must be ordered by rowid
      // for this.
      const qint64 was = old ? sqlite3_column_int64(before.get(), 0) : std::numeric_limits<qint64>::max();
      const qint64 is = present ? sqlite3_column_int64(after.get(), 0) : std::numeric_limits<qint64>::max();
      // The cells are compared only when the numbers agree, so both statements stand on a row.
      if (was != is || !SameCells(before.get(), after.get())) {
        ChangedRow row{ .Table = table, .Number = std::min(was, is) };
        if (was <= is) row.Before = ValuesOf(before.get(), 1);
        if (is <= was) row.After = ValuesOf(after.get(), 1);
        const bool added = row.Added();
        // A new row may belong to a study or person that is new as well, so its owner is looked up
        // in the current state.
        Owners& owners = added ? ownersNow : ownersBefore;
        row.Owner = owners.Of(table, added ? row.After : row.Before);
        // Its file as it was before, also for a new row.
        const RowValues record =
            row.Owner.Table.isEmpty() ? RowValues() : ownersBefore.Row(row.Owner.Table, row.Owner.Key);
        row.Marks = MarksOf(table, row.Before, added ? row.After : row.Before, record);
        changes.push_back(std::move(row));
      }
      // Only the side with the smaller number moves on, and both when they are equal.
      if (was <= is) old = sqlite3_step(before.get()) == SQLITE_ROW;
      if (is <= was) present = sqlite3_step(after.get()) == SQLITE_ROW;
    }
  }
  std::erase_if(changes, IsMemo);
  return changes;
}
