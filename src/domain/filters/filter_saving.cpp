/*
 * Stores filters and sorts as a header row with item rows under its key, and deletes them again.
 * WriteFilter and WriteSort settle the key, write the header, then replace item rows with those
 * built from CurrentFilterHolder or CurrentSortHolder. They expect the caller's transaction and
 * throw on failure; the functions that return bool supply one through Whole and turn an Error into
 * a message and false. For a current definition, FiltersAtLogin and SortsAtLogin decide which
 * tables are rewritten, so SaveCurrentFilters renews them after a successful save.
 */
#include "domain/filters/filter_saving.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "shell/icon_message_windows.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

static QVariant Flag(bool set) { return set ? QVariant("T") : QVariant(); }
static QVariant Key(int key) { return key > 0 ? QVariant(key) : QVariant(); }

// ---- rows of many columns at once

namespace {
// Collects rows as one list per column, so that a single INSERT can bind a list to each parameter:
// two rows of three columns become three lists of two values.
class NewRows {
 public:
  NewRows(const QString& table, const QStringList& columns)
      : table_(table), columns_(columns), values_(columns.size()) {}
  void Add(const QVariantList& row) {
    // Values meet their columns by position alone. A row with too few values would leave the last
    // lists short, and values of later rows would move up into it.
    for (qsizetype i = 0; i < row.size(); ++i) values_[i] << row[i];
  }
  bool operator==(const NewRows&) const = default;
  void Insert(const QString& failure) {
    if (values_[0].isEmpty()) return;
    QVariantMap lists;
    for (qsizetype i = 0; i < columns_.size(); ++i) lists[columns_[i]] = values_[i];
    Change("INSERT INTO " + table_ + " (" + columns_.join(", ") + ") VALUES (:" + columns_.join(", :") + ')', lists,
           failure);
  }

 private:
  QString table_;
  QStringList columns_;
  QList<QVariantList> values_;  // of each column
};

// ---- the header, the same for filters and sorts

struct Kind {
  QString Table, Key;
  void (*Remove)(int key);
};
const Kind filters{ "FILTRY", "FILTRID", RemoveFilter }, sorts{ "TRIDENI", "TRIDID", RemoveSort };
}  // namespace

static Where OwnRows() {
  return { "FOIDENT = :ID AND FIDXX = :ROLEROW", { { "ID", CurrentUserId.toInt() }, { "ROLEROW", RoleRowId } } };
}

// The one current definition of the role's line; older ones go.
static int TakeCurrentKey(const Kind& kind) {
  const Where own = OwnRows();
  Query rows;
  // Newest first, the higher key deciding between equal times, so the first row is the one to
  // keep.
  rows.SetSql(QString("SELECT %2 FROM %1 WHERE %3 AND AKTUALNI = 'T' ORDER BY XDT DESC, %2 DESC")
                  .arg(kind.Table, kind.Key, own.Text));
  rows.Bind(own.Values);
  rows.Open();
  const int newest = rows.Empty() ? 0 : rows[kind.Key].AsInt();
  // Starting with Next spares the newest row, whose key is already taken; only older ones are
  // deleted.
  for (rows.Next(); !rows.Eof(); rows.Next()) kind.Remove(rows[kind.Key].AsInt());
  return newest;
}

// Filters of somebody else are never rewritten, nor those of another agenda.
static bool MayRewriteFilter(int key, const QString& kind) {
  Where own = OwnRows();
  AddCondition(own, { "FILTRID = :FID", { { "FID", key } } });
  // For kinds H and A the stored AKTUALNI must match too; otherwise user and role decide. On a
  // false answer WriteFilter saves a new row instead.
  if (kind == "H" || kind == "A") AddCondition(own, { "AKTUALNI = :KIND", { { "KIND", kind } } });
  Query rows;
  rows.SetSql("SELECT FILTRID FROM FILTRY WHERE " + own.Text);
  rows.Bind(own.Values);
  rows.Open();
  return !rows.Empty();
}

// Columns of a definition by name; a new row also gets those of `onlyNew`.
static int WriteHeader(const Kind& kind, int key, QVariantMap values, const QVariantMap& onlyNew) {
  QStringList set;
  ParamList params;
  if (key == 0) values.insert(onlyNew);
  for (auto value = values.begin(); value != values.end(); ++value) {
    set << value.key() + " = :" + value.key();
    params.push_back({ .Name = value.key(), .Value = value.value() });
  }
  Query header;
  if (key != 0) {
    // Renewing XDT makes this row the newest for TakeCurrentKey. The columns of `onlyNew` are not
    // in the map here, so folder and faculty stay as stored.
    header.SetSql(QString("UPDATE %1 SET %3, XDT = SYSDATE, XKDO = USER WHERE %2 = :OLDKEY")
                      .arg(kind.Table, kind.Key, set.join(", ")));
    header.Params = params;
    header.Params["OLDKEY"].Value = key;
    header.Execute();
    if (header.RowsAffected() > 0) return key;
    // With key 0 the repeated call takes the insert branch, so it goes one level deep at most.
    return WriteHeader(kind, 0, values, onlyNew);  // somebody deleted it meanwhile
  }
  const QStringList columns = values.keys();
  header.SetSql(QString("INSERT INTO %1 (%3, XDT, XKDO) VALUES (:%4, SYSDATE, USER) RETURNING %2 INTO :NEWKEY")
                    .arg(kind.Table, kind.Key, columns.join(", "), columns.join(", :")));
  header.Params = params;
  // The insert names no key column, so the key given by the database has to come back through an
  // output parameter.
  header.Params["NEWKEY"].Direction = ParamDirection::Out;
  header.Params["NEWKEY"].Type = DataType::Number;
  header.Execute();
  const int made = header.Params["NEWKEY"].Value.toInt();
  if (made <= 0) throw Error("Databáze nesdělila klíč nového záznamu.");
  return made;
}

// AKTUALNI serves two purposes: T marks the current definition that TakeCurrentKey looks for, any
// other definition stores its Kind there.
static QVariantMap HeaderValues(const SavedDefinition& definition) {
  return {
    { "FOIDENT", CurrentUserId.toInt() },
    { "FIDXX", RoleRowId },
    { "AKTUALNI", definition.Current ? "T" : definition.Kind },
    { "NAZEV", definition.Name },
    { "POZNAMKA", definition.Note },
    { "POPIS", definition.Description },
    { "TABULKA", definition.Table == tbNic ? "*" : TableNames[size_t(definition.Table)] },
    { "VEREJNY", Flag(definition.Public) },
    { "APLVERZE", QString(AgendaLetter()) + ' ' + ExeVersion },
  };
}

static QVariantMap NewHeaderValues(const SavedDefinition& definition) {
  return { { "PREDEKID", definition.Parent == -1 ? QVariant() : definition.Parent },
           { "FAKULTA", definition.Faculty } };
}

// Of the current definition those that were changed since the login; the others stay as another program stored them.
template <class Holder, class Rows>
static std::vector<tCo> TablesToWrite(const SavedDefinition& definition, const Holder& now, const Holder& atLogin,
                                      Rows rowsOf) {
  if (!definition.Current) return { definition.Table };
  std::vector<tCo> changed;
  for (int table = 0; table < FilterableTables; ++table) {
    // Both sides are compared as the rows that would be stored, so a difference that never reaches
    // the database causes no rewrite.
    if (!(rowsOf(now, tCo(table)) == rowsOf(atLogin, tCo(table)))) changed.push_back(tCo(table));
  }
  return changed;
}

// `from` has to end in the key column, because the comparison is appended to it. A saved
// definition loses all its rows, a current one only those of `tables`, so rows of unchanged tables
// survive.
static void DeleteRows(const QString& from, int key, const SavedDefinition& definition, const std::vector<tCo>& tables,
                       const QString& failure = {}) {
  if (!definition.Current) return void(Change("DELETE FROM " + from + " = :KEY", { { "KEY", key } }, failure));
  for (const tCo table : tables) {
    Change("DELETE FROM " + from + " = :KEY AND TABULKA = :NAME",
           { { "KEY", key }, { "NAME", TableNames[size_t(table)] } }, failure);
  }
}

// ---- filters

static QVariant Filled(const TPolozka_Row& item) {
  // Three states share one column: T filled, F not filled, NULL neither. If both are set, vyplneno
  // wins.
  if (item.vyplneno) return "T";
  return item.nevyplneno ? QVariant("F") : QVariant();
}

namespace {
// Items and conditions are held together so that one comparison notices a change in either. The
// column lists must keep the order in which Add passes values.
struct FilterRows {
  NewRows Items{ "FILTRYPOLOZKY",
                 { "FILTRID", "TABULKA", "TYP", "CISLO", "AKTIVNI", "NAZEV", "NEGACE", "VYPLNENO", "SABLONA",
                   "VAZBA" } };
  NewRows Conditions{ "FILTRYPOLOZKYPODM",
                      { "FILTRID", "TABULKA", "TYP", "CISLO", "VZTAH", "IDENTIFIKATOR", "PROMENNA", "RELACE",
                        "HODNOTA1", "HODNOTA2", "PORADI", "TYPPODM", "PODMTEXT" } };
  bool operator==(const FilterRows&) const = default;
  void Add(const TFiltryN& filters, tCo table, int key, bool current);
};
}  // namespace

// The current ones with all their items, others with those in use.
void FilterRows::Add(const TFiltryN& filters, tCo table, int key, bool current) {
  const QString name = TableNames[size_t(table)];
  for (const TPolozka_Row& item : filters.GetValue(table).Polozky) {
    if (!item.aktivni && !current) continue;
    if (item.typ.isEmpty() || item.cislo.isEmpty()) {
      // An incomplete item in use stops the save, since dropping it would change what the filter
      // selects; an unused one is left out.
      if (item.aktivni) throw Error("Filtr obsahuje položku bez platné definice. Nelze ji uložit.");
      continue;
    }
    Items.Add({ key, name, item.typ, item.cislo, Flag(item.aktivni), item.nazev, Flag(item.negace), Filled(item),
                Flag(item.Sablona), item.Vazba });
    if (item.typ == "F") continue;
    for (const TPodm_Row& condition : item.podminky) {
      Conditions.Add({ key, name, item.typ, item.cislo, condition.Vztah, condition.Identifikator, condition.Promenna,
                       condition.Relace, condition.Hodnota1, condition.Hodnota2, condition.Poradi, condition.Typ,
                       condition.PodminkaText });
    }
  }
}

static void WriteItems(int key, const SavedDefinition& definition) {
  const std::vector<tCo> tables =
      TablesToWrite(definition, CurrentFilterHolder, FiltersAtLogin, [](const TFiltryN& filters, tCo table) {
        // The same key 0 on both sides keeps the key out of the comparison; `true` includes unused
        // items, as current filters are stored with them.
        FilterRows rows;
        rows.Add(filters, table, 0, true);
        return rows;
      });
  // The old rows must go before the new ones are inserted, or items that were kept would be stored
  // twice.
  DeleteRows("FILTRYPOLOZKYPODM WHERE FILTRID", key, definition, tables);
  DeleteRows("FILTRYPOLOZKY WHERE FILTRID", key, definition, tables);
  FilterRows rows;
  for (const tCo table : tables) rows.Add(CurrentFilterHolder, table, key, definition.Current);
  rows.Items.Insert("Chyba ");
  rows.Conditions.Insert("Chyba při vkládání podmínek položky filtru: ");
}

// The sort that goes with a filter: the number of a predefined one, or the key under which the user's own one is saved
// now.
static void AddSort(const SavedDefinition& definition, QVariantMap& values) {
  // A predefined sort with Cislo 12 stores 12 in NAVAZANETRIDENIDEF and NULL in the other column.
  // A working sort with fields is written here and its key goes to NAVAZANETRIDENIPRAC. With no
  // sort, or a working one without fields, both are NULL.
  const TTrideniN_Row& sort = CurrentSortHolder.GetValue(definition.Table);
  int own = 0;
  if (!sort.Zadne && sort.Pracovni && !sort.Polozky.empty()) {
    // WriteSort, not UlozTrideni, so that the sort belongs to the same transaction as the filter.
    own =
        WriteSort({ .Name = "K filtru", .Note = "Pracovní třídění k filtru", .Table = definition.Table, .Kind = "F" });
  }
  values["NAVAZANETRIDENIDEF"] = Key(sort.Zadne || sort.Pracovni ? 0 : sort.Cislo.toInt());
  values["NAVAZANETRIDENIPRAC"] = Key(own);
}

int WriteFilter(const SavedDefinition& definition, int key) {
  if (definition.Current) {
    key = TakeCurrentKey(filters);
    // Against an empty base each table with items counts as changed, so the new definition is
    // written in full; otherwise filters untouched since login would be missing from it.
    if (key == 0) FiltersAtLogin = TFiltryN(FilterableTables);  // nothing is stored any more
  } else if (key != 0 && !MayRewriteFilter(key, definition.Kind)) {
    key = 0;
  }
  const tCo mainTable = WorksOnApplications() ? tbNUCHA : tbSTUD;
  QVariantMap values = HeaderValues(definition);
  values["TRVANI"] = CurrentFilterHolder.GetValue(definition.Current ? mainTable : definition.Table).Trvani;
  if (definition.WithSort && !definition.Current) AddSort(definition, values);
  // The header comes first because the items need its key, which may differ from the one passed
  // in.
  key = WriteHeader(filters, key, values, NewHeaderValues(definition));
  WriteItems(key, definition);
  return key;
}

// ---- sorts

static NewRows SortRows() {
  return { "TRIDENIPOLOZKY", { "TRIDID", "TABULKA", "CISLO", "KOD", "PORADI", "TRNAZEV", "TRDESC", "TRNULL" } };
}

// A working sort gives one row per field with CISLO NULL, a predefined one a single row with just
// its number, and no sort gives no row.
static void AddSortRows(const TTrideniN_Row& sort, tCo table, int key, NewRows& rows) {
  const QString name = TableNames[size_t(table)];
  if (sort.Pracovni) {
    for (const TTrideniPol_Row& item : sort.Polozky)
      rows.Add(
          { key, name, QVariant(), item.Kod, item.poradi, Flag(item.TrNazev), Flag(item.TrDesc), Flag(item.TrNull) });
  } else if (!sort.Zadne && !sort.Cislo.isEmpty()) {
    rows.Add({ key, name, sort.Cislo, QVariant(), QVariant(), QVariant(), QVariant(), QVariant() });
  }
}

int WriteSort(const SavedDefinition& definition, int key) {
  // The assignment runs only for a current definition; otherwise the key passed in stands. The
  // empty base forces a full write, as in WriteFilter.
  if (definition.Current && (key = TakeCurrentKey(sorts)) == 0) SortsAtLogin = TTRideniN(FilterableTables);
  key = WriteHeader(sorts, key, HeaderValues(definition), NewHeaderValues(definition));
  const std::vector<tCo> tables =
      TablesToWrite(definition, CurrentSortHolder, SortsAtLogin, [](const TTRideniN& holder, tCo table) {
        NewRows rows = SortRows();
        AddSortRows(holder.GetValue(table), table, 0, rows);
        return rows;
      });
  DeleteRows("TRIDENIPOLOZKY WHERE TRIDID", key, definition, tables, "Chyba při pokusu o update položek třídění: ");
  NewRows rows = SortRows();
  for (const tCo table : tables) AddSortRows(CurrentSortHolder.GetValue(table), table, key, rows);
  rows.Insert("Nastala chyba: ");
  return key;
}

// ---- deleting

static void RunSteps(int key, const std::vector<std::pair<QString, QString>>& steps) {
  for (const auto& [rows, failure] : steps) Change("DELETE FROM " + rows + " = :KEY", { { "KEY", key } }, failure);
}

// Opens no transaction, because TakeCurrentKey also calls it in the middle of a save. The header
// goes last, after the rows that carry its key.
void RemoveFilter(int key) {
  RunSteps(key, { { "FILTRYPOLOZKYPODM WHERE FILTRID", "Nastala chyba při mazání podmínek položek filtru. " },
                  { "FILTRYPOLOZKY WHERE FILTRID", "Nastala chyba při mazání položek filtru. " },
                  { "FILTRY WHERE FILTRID", "Nastala chyba při mazání filtru. " } });
}

void RemoveSort(int key) {
  RunSteps(key, { { "TRIDENIPOLOZKY WHERE TRIDID", "Nastala chyba při mazání položek třídění. " },
                  { "TRIDENI WHERE TRIDID", "Nastala chyba při mazání třídění. " } });
}

// ---- whole saves

static bool Whole(const std::function<void()>& work) {
  try {
    // If `work` throws, Commit is skipped and the transaction object is gone before the message is
    // shown. Exceptions other than Error pass on to the caller.
    DbTransaction transaction;
    work();
    transaction.Commit();
    return true;
  } catch (const Error& error) {
    ShowError(error.Text);
    return false;
  }
}

bool UlozFiltry(const SavedDefinition& definition, int& key) {
  // The result waits in a local, so the caller's key changes only once the commit has succeeded.
  int written = key;
  if (!Whole([&] { written = WriteFilter(definition, key); })) return false;
  key = written;
  return true;
}

bool UlozTrideni(const SavedDefinition& definition, int& key) {
  int written = key;
  if (!Whole([&] { written = WriteSort(definition, key); })) return false;
  key = written;
  return true;
}

bool VymazFiltr(int key) {
  return key <= 0 || Whole([&] { RemoveFilter(key); });
}

bool VymazTrideni(int key) {
  return key <= 0 || Whole([&] { RemoveSort(key); });
}

void SaveCurrentFilters() {
  int key = 0;
  // `key` brings nothing in, since the current row is looked up. After a failure the login copy
  // stays, so the next save still finds the changes.
  if (CurrentFiltersLoaded && UlozFiltry({ .Name = "Aktualni", .Note = "aktualni filtr", .Current = true }, key))
    FiltersAtLogin = CurrentFilterHolder;
  if (CurrentSortsLoaded && UlozTrideni({ .Name = "Aktualni", .Note = "aktualni trideni", .Current = true }, key))
    SortsAtLogin = CurrentSortHolder;
  RefreshAllFilterStates();  // the session may go on: the choice of another role was given up
}

static int SaveAgendaFilter(const QString& name, const QString& kind, int key, tCo table) {
  if (AgendaFilterHolder.Empty()) {
    ShowError("Chyba KlonujTN -> prázdny zdroj.");
    return key;
  }
  // WriteFilter reads CurrentFilterHolder, so the agenda's filter takes its place for the save;
  // the guard swaps them back on every way out, exceptions included.
  std::swap(CurrentFilterHolder, AgendaFilterHolder);
  const auto restore = qScopeGuard([] { std::swap(CurrentFilterHolder, AgendaFilterHolder); });
  // The caption is taken after the swap and so describes the agenda's filter. On failure the key
  // stays as passed in.
  UlozFiltry({ .Name = name,
               .Note = name,
               .Description = CurrentFilterHolder.GetFilterCaption(table),
               .Table = table,
               .Kind = kind },
             key);
  return key;
}

int UlozHarFiltr(int key, tCo table) { return SaveAgendaFilter("Filtr harmonogramu", "H", key, table); }
int UlozAkceFiltr(int key, tCo table) { return SaveAgendaFilter("Filtr termínů akcí", "A", key, table); }
int UlozFDOFiltr(int key, tCo table) { return SaveAgendaFilter("Filtr přiřazení k parametrům oborů", "F", key, table); }
int UlozZadFiltr(int key, tCo table) {
  return SaveAgendaFilter("Filtr přiřazení referentů k odvoláním", "Z", key, table);
}
int UlozMailFiltr(int key, tCo table) { return SaveAgendaFilter("Filtr mailových šablon", "M", key, table); }
