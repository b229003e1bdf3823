/*
 * Turns the rows of FILTRY, TRIDENI and the field catalogue FF into the filters and sorts in
 * force. LoadCurrentFilters clears what was there, loads filters, sorts and links, and then
 * reports lost items, asks about a slow filter and makes the backup. ReadItems and ReadSorts serve
 * both the login and the saved filters and sorts; they fill a local holder, and the shared one
 * changes after the read has succeeded. Conditions are read apart from their items, matched to
 * them afterwards, and get their SQL built anew.
 */
#include "domain/filters/filter_loading.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/table_columns.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_sql_builder.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

// Tables that only some faculties work with.
static void OfferTablesOfFaculty() {
  // The static copy is made at the first call, so a later login starts from that same set and not
  // from what the previous faculty left.
  static const std::set<int> all = ShownAgendaTables;
  ShownAgendaTables = RunningProgram == 'O' ? std::set<int>{ CurrentAgendaTable } : all;
  ShownAgendaTables.erase(tbNUCHTEST);
  ShownAgendaTables.erase(tbPREZKUMY);
  if (SameCode(Settings().FacultyCodeE, CurrentFaculty)) {
    ShownAgendaTables.insert(tbNUCHTEST);
  } else if (IsRestrictedMode || (WorksForWholeUniversity() && CurrentAgendaTable == tbNUCHA)) {
    ShownAgendaTables.insert(tbPREZKUMY);
  }
}

// Compares the filter with the links of LoadAktVazby too, so both must be loaded before. It warns
// and leaves the items as they are.
static void WarnOfLostItems(tCo table) {
  const QStringList lost =
      LostItems(CurrentFilterHolder.GetValue(table).Polozky, LinkItemHolder.GetValue(table).Polozky);
  if (lost.isEmpty()) return;
  const QString text =
      "Filtr nad tabulkou %1 nevybere žádný záznam, protože obsahuje položky nebo varianty, které už neexistují: %2.\r\nSestavte ho znovu, nejprve stiskněte \"Odstraň všechny položky\".";
  ShowWarning(text.arg(TableCaptions[size_t(table)], lost.join(", ")));
}

void LoadCurrentFilters() {
  OfferTablesOfFaculty();
  ClearCurrentFilters();
  // Programs F and K go on with cleared filters and sorts; nothing is read, asked or backed up.
  if (RunningProgram == 'F' || RunningProgram == 'K') return;
  LoadAktFN();
  LoadAktTN();
  LoadAktVazby();
  for (int table = 0; table < FilterableTables; ++table) WarnOfLostItems(tCo(table));
  // A refusal switches items off, so the question comes before the states are refreshed and the
  // backup is made.
  if (RunningProgram != 'O') KontrolaDelky(tbSTUD);
  RefreshAllFilterStates();
  BackupCurrentFilters();
}

static QString Value(const QString& sql, const ParamList& params) {  // the first one; throws without a message
  Query query;
  query.SetSql(sql);
  query.Params = params;
  query.Open();
  return query.Empty() ? QString() : query.Fields().at(0)->Text();
}

// The newest one of the role's line; 0 = none yet.
static int CurrentKey(const QString& table, const QString& key) {
  const QString sql = "SELECT MAX(%2) FROM %1 WHERE FOIDENT = :ID AND FIDXX = :ROLEROW AND AKTUALNI = 'T'";
  // MAX over no rows still returns one row, holding NULL. Its text is no number, toInt gives 0,
  // and the callers then load nothing.
  return Value(sql.arg(table, key), { { "ID", CurrentUserId.toInt() }, { "ROLEROW", RoleRowId } }).toInt();
}

// ---- filters

// Earlier versions could write an item several times, also once in use and once not.
static void RemoveDoubles(int filter) {
  // The short list finds rows of the same item whatever their state, the long one rows that agree
  // in the other listed columns too. With AKTIVNI T, T and NULL, the three rows are doubles by the
  // first list, but just the two T rows by the second.
  const QString item = "TABULKA, TYP, CISLO, VAZBA",
                wholeItem = item + ", AKTIVNI, NAZEV, NEGACE, VYPLNENO, PRESNASHODA, SABLONA";
  const QString wholeCondition =
      "TABULKA, TYP, CISLO, VZTAH, IDENTIFIKATOR, PROMENNA, RELACE, HODNOTA1, HODNOTA2, PORADI, TYPPODM, PODMTEXT";
  // Picks the rows of a group except the one with the lowest ROWID, so a deletion leaves one row
  // of each group.
  const auto doubles = [](const QString& table, const QString& columns) {
    return QString("FILTRID = :FID AND ROWID NOT IN (SELECT MIN(ROWID) FROM %1 WHERE FILTRID = :FID GROUP BY %2)")
        .arg(table, columns);
  };
  const ParamList key{ { "FID", filter } };
  try {
    const auto none = [&](const QString& table, const QString& columns) {
      return Value("SELECT COUNT(*) FROM " + table + " WHERE " + doubles(table, columns), key) == "0";
    };
    // Without doubles no transaction is opened and nothing is written.
    if (none("FILTRYPOLOZKY", item) && none("FILTRYPOLOZKYPODM", wholeCondition)) return;
  } catch (const Error& error) {
    // A failed check is shown but not thrown on, so LoadAktFN still goes on to read the filter.
    return ShowError("Chyba zjišťování duplicit ve filtrech: " + error.Text);
  }
  // The order matters. T, T, NULL becomes T, NULL in the first step, and the third removes the
  // NULL row. Two equal NULL rows become one in the first step, so the third finds no group above
  // one row; run earlier, it would delete both. NVL is needed because NULL equals nothing in SQL,
  // and IN would miss items without VAZBA.
  const QString steps[] = {
    "FILTRYPOLOZKY WHERE " + doubles("FILTRYPOLOZKY", wholeItem),
    "FILTRYPOLOZKYPODM WHERE " + doubles("FILTRYPOLOZKYPODM", wholeCondition),
    "FILTRYPOLOZKY WHERE FILTRID = :FID AND AKTIVNI IS NULL AND (TABULKA, TYP, CISLO, NVL(VAZBA, 'NIC')) IN "
    "(SELECT TABULKA, TYP, CISLO, NVL(VAZBA, 'NIC') FROM FILTRYPOLOZKY"
    " WHERE FILTRID = :FID GROUP BY TABULKA, TYP, CISLO, NVL(VAZBA, 'NIC') HAVING COUNT(*) > 1)",
  };
  int step = 0;
  try {
    DbTransaction transaction;
    Query remove;
    remove.Params = key;
    for (const QString& rows : steps) {
      ++step;
      remove.SetSql("DELETE FROM " + rows);
      remove.Execute();
    }
    transaction.Commit();
  } catch (const Error& error) {
    ShowError(QString("Chyba odstraňování duplicit ve filtrech (%1): ").arg(step) + error.Text);
  }
}

namespace {
// VariantSql without a value means that no row of VARIANTY was found, which is not the same as a
// variant with empty SQL. GiveCondition decides by it whether the condition is lost.
struct SavedCondition {
  TPodm_Row Row = {};
  std::optional<QString> VariantSql = {};
  QString VariantTable = {};
  bool IsVariant() const { return Row.Typ == ckVariant || Row.Typ == ckVariantWithArguments; }
};
}  // namespace

static std::vector<SavedCondition> ReadConditions(int filter) {
  Query rows;
  // Types 2 and 6 are ckVariant and ckVariantWithArguments, the same pair as in IsVariant. In
  // other kinds IDENTIFIKATOR is a field number and must not meet a variant with the same ID. The
  // rows are ordered because VZTAH joins a condition to the one before it.
  rows.SetSql(
      R"(
        select P.*, V.ID as VARIANT, V.SQL as VARIANTSQL, V.TABULKA as VARIANTTABLE
          from FILTRYPOLOZKYPODM P
          left join VARIANTY V on P.TYPPODM in (2, 6) and to_char(V.ID) = P.IDENTIFIKATOR
         where P.FILTRID = :FID
         order by P.ROWID)");
  rows.Params["FID"].Value = filter;
  std::vector<SavedCondition> conditions;
  for (rows.Open(); !rows.Eof(); rows.Next()) {
    const auto text = [&](const char* column) { return rows[column].Text(); };
    SavedCondition saved{ .VariantTable = text("VARIANTTABLE") };
    saved.Row = {
      .PolTabulka = GetTableIndex(text("TABULKA"), true),
      .PolTyp = text("TYP"),
      .PolCislo = text("CISLO"),
      .Vztah = text("VZTAH"),
      .Identifikator = text("IDENTIFIKATOR"),
      .Promenna = text("PROMENNA"),
      .PodminkaText = text("PODMTEXT"),
      .Relace = text("RELACE"),
      .Hodnota1 = text("HODNOTA1"),
      .Hodnota2 = text("HODNOTA2"),
      .Typ = rows["TYPPODM"].AsInt(),
      .Poradi = rows["PORADI"].AsInt(),
    };
    if (!rows["VARIANT"].IsNull()) saved.VariantSql = text("VARIANTSQL");
    conditions.push_back(saved);
  }
  return conditions;
}

// Conditions are stored without the link path of their item, and tables number their fields each for itself: what a
// condition compares tells whose it is.
static bool IsAbout(const SavedCondition& condition, const TPolozka_Row& item) {
  // A variant belongs to the last table of the link path: POVINN for ZKOUS.POVINN, the item's own
  // table when the path is empty. PolTabulka serves as an index here, so ReadItems leaves out
  // conditions with tbNic beforehand.
  if (condition.IsVariant())
    return condition.VariantTable ==
           (item.Vazba.isEmpty() ? TableNames[size_t(condition.Row.PolTabulka)] : item.Vazba.section('.', -1));
  return condition.Row.Identifikator.isEmpty() ? condition.Row.Promenna == item.SQLDotaz
                                               : condition.Row.Identifikator == item.bcislo;
}

// Items with the right typ and cislo are candidates, and those that IsAbout accepts take the
// condition. If it accepts none, every candidate gets it, so the condition is not dropped
// silently; a deleted variant, which has no table to compare, arrives this way. The pointers hold
// because items is not resized meanwhile.
static void GiveCondition(const SavedCondition& condition, std::vector<TPolozka_Row>& items) {
  std::vector<TPolozka_Row*> takers, all;
  for (TPolozka_Row& item : items) {
    if (item.typ != condition.Row.PolTyp || item.cislo != condition.Row.PolCislo) continue;
    all.push_back(&item);
    if (IsAbout(condition, item)) takers.push_back(&item);
  }
  for (TPolozka_Row* item : takers.empty() ? all : takers) {
    // The variant's SQL replaces SQLDotaz in a copy, as the item itself must keep its own.
    TPolozka_Row compared = *item;
    if (condition.IsVariant()) compared.SQLDotaz = condition.VariantSql.value_or("");
    item->podminky.push_back(condition.Row);
    TPodm_Row& given = item->podminky.back();
    // A lost variant becomes 1=2, which is true for no record. Leaving it out instead could let
    // the filter select more than the user asked for.
    given.Lost = condition.IsVariant() && !condition.VariantSql;
    given.SQL = given.Lost ? "1=2" : BuildConditionSql(condition.Row, compared);
  }
}

static void ReadItems(int filter, TFiltryN& into) {
  Query rows;
  // The join looks the field up in the last table of the path. For ZKOUS.POVINN, instr finds the
  // dot at 6 and substr from 7 gives POVINN; without a dot instr is 0 and the whole text is taken;
  // a NULL path falls back to TABULKA.
  rows.SetSql(R"(
    select P.TABULKA, P.TYP, P.CISLO, P.NAZEV, P.AKTIVNI, P.NEGACE, P.VYPLNENO, P.SABLONA, P.VAZBA,
           FF.NADPIS, FF.BCISLO, FF.NUMNAME, FF.SQL, FF.SHOWAL, FF.DBFNADPIS, FF.DTYP, FF.T, FF.TRANSLIT
      from FILTRYPOLOZKY P
      left join FF on FF.CISLO = P.CISLO and FF.TYP = P.TYP
                  and FF.VSELE = nvl(substr(P.VAZBA, instr(P.VAZBA, '.', -1) + 1), P.TABULKA)
     where P.FILTRID = :FID
     order by P.ROWID)");
  rows.Params["FID"].Value = filter;
  for (rows.Open(); !rows.Eof(); rows.Next()) {
    const tCo table = GetTableIndex(rows["TABULKA"].Text(), true);
    if (table == tbNic) continue;
    TPolozka_Row item = FilterItemFromFF(rows, rows["VAZBA"].Text());
    // BCISLO comes from FF, so NULL means that the join found no field. The heading is then
    // missing too and the stored name takes its place.
    item.Lost = rows["BCISLO"].IsNull();
    if (item.Lost) item.Nadpis = item.nazev;
    item.PresnaShoda = false;
    item.aktivni = rows["AKTIVNI"].Text() == "T";
    item.negace = rows["NEGACE"].Text() == "T";
    // VYPLNENO has three states: T filled, F empty, and otherwise neither is demanded.
    item.vyplneno = rows["VYPLNENO"].Text() == "T";
    item.nevyplneno = rows["VYPLNENO"].Text() == "F";
    item.Sablona = rows["SABLONA"].Text() == "T";
    into.GetValue(table).Polozky.push_back(std::move(item));
  }
  // Conditions wait until the items are complete, because GiveCondition has to see all candidates
  // before it chooses.
  for (const SavedCondition& condition : ReadConditions(filter)) {
    if (condition.Row.PolTabulka != tbNic) GiveCondition(condition, into.GetValue(condition.Row.PolTabulka).Polozky);
  }
  for (int table = 0; table < FilterableTables; ++table) {
    for (TPolozka_Row& item : into.GetValue(tCo(table)).Polozky) {
      if (item.typ != "F") item.PodminkyText = ConditionsText(item);
    }
  }
}

void LoadAktFN() {
  // The flag stays false and the holder empty until the read has succeeded; after an error they
  // remain so, and FiltersAtLogin is not touched. A user with no stored filter yet gets an empty
  // one that counts as loaded.
  CurrentFiltersLoaded = false;
  CurrentFilterHolder = TFiltryN(FilterableTables);
  try {
    if (const int key = CurrentKey("FILTRY", "FILTRID"); key != 0) {
      // Must precede ReadItems, which makes a separate item of every row it reads.
      RemoveDoubles(key);
      TFiltryN loaded(FilterableTables);
      ReadItems(key, loaded);
      loaded.GetValue(tbSTUD).Trvani =
          Value("SELECT TRVANI FROM FILTRY WHERE FILTRID = :FID", { { "FID", key } }).toInt();
      CurrentFilterHolder = std::move(loaded);
    }
    FiltersAtLogin = CurrentFilterHolder;
    CurrentFiltersLoaded = true;
  } catch (const Error& error) {
    ShowError("Chyba inicializace filtrů: " + error.Text);
  }
}

void KontrolaDelky(tCo table) {
  TFiltryN_Row& filter = CurrentFilterHolder.GetValue(table);
  // Trvani is in milliseconds, so the question comes above ten seconds; exactly 10,000 passes
  // without it.
  if (filter.Trvani <= 10'000) return;
  if (AskYesNo(
          "Nastavený hlavní filtr se může načítat delší dobu\r\n(desítky sekund až minuty).\r\nChcete ho přesto použít",
          true))
    return;
  // The items stay in the filter, switched off. With the duration at zero, another call does not
  // ask again.
  for (TPolozka_Row& item : filter.Polozky) item.aktivni = false;
  filter.Trvani = 0;
}

void LoadSavedFilter(int filter, tCo table) {
  // Reading goes into a local holder, so an error thrown up to the check below leaves the filter
  // in force untouched.
  TFiltryN loaded(FilterableTables);
  ReadItems(filter, loaded);
  // Nothing would be left in force, and the list would be that of everybody.
  if (loaded.GetValue(table).Polozky.empty() &&
      Value("select FILTRID from FILTRY where FILTRID = :FID", { { "FID", filter } }).isNull())
    throw Error("Filtr mezitím někdo smazal nebo uložil znovu, otevřete seznam filtrů ještě jednou.");
  TFiltryN_Row& row = CurrentFilterHolder.GetValue(table);
  for (TPolozka_Row& item : row.Polozky) item.aktivni = false;
  for (TPolozka_Row& item : loaded.GetValue(table).Polozky) {
    // Overrides the stored AKTIVNI: items saved as switched off come back switched on.
    item.aktivni = item.zmeneno = true;
    // The same typ, cislo and Vazba means the same item, which is replaced in its place.
    // RemoveDoubles is not run here, so of two saved doubles the later one wins.
    const auto same = std::find_if(row.Polozky.begin(), row.Polozky.end(),
                                   [&](const TPolozka_Row& other) { return other.IsSameItem(item); });
    if (same == row.Polozky.end()) {
      row.Polozky.push_back(std::move(item));
    } else {
      *same = std::move(item);
    }
  }
  WarnOfLostItems(table);
}

void PutFilterItem(tCo table, const TPolozka_Row& item) {
  std::vector<TPolozka_Row>& items = CurrentFilterHolder.GetValue(table).Polozky;
  const auto same =
      std::find_if(items.begin(), items.end(), [&](const TPolozka_Row& other) { return other.IsSameItem(item); });
  const bool field = item.typ == "P";
  // A ready condition speaks for itself. A field needs a condition, a demand to be filled or
  // empty, or to be a template; otherwise it is taken out.
  const bool says = !field || !item.podminky.empty() || item.vyplneno || item.nevyplneno || item.Sablona;
  // Switched off, a field with conditions stays stored as inactive, while a ready condition or a
  // template is erased.
  const bool keeps = item.aktivni || (field && !item.Sablona);  // what is switched off comes back with its conditions
  if (says && keeps) {
    TPolozka_Row stored = item;
    stored.zmeneno = true;
    if (same == items.end()) {
      items.push_back(std::move(stored));
    } else {
      *same = std::move(stored);
    }
  } else if (same != items.end()) {
    items.erase(same);
  }
}

// ---- the ways to linked tables

// More than none, unless the user says how many.
static TPodm_Row MakeLinkCountCondition(const TPolozka_Row& link) {
  TPodm_Row condition{ .PolTyp = link.typ,
                       .PolCislo = link.cislo,
                       .Identifikator = link.bcislo,
                       .Promenna = "#POCET#",
                       .Relace = RangeCode(false, false),
                       .Hodnota1 = "0",
                       .Typ = ckInterval };
  condition.PodminkaText = ConditionText(condition);
  condition.SQL = BuildConditionSql(condition, link);
  return condition;
}

namespace {
struct Link {
  QString Table = {};  // that it starts from
  TPolozka_Row Item = {};
};
}  // namespace

// Walks depth first from the last table of path, so a link stands before those that lead on from
// it. The recursion ends because each level adds a table that is not yet on the path.
static void AddLinkItems(const std::vector<Link>& links, const QString& path, std::vector<TPolozka_Row>& items) {
  const QStringList tables = path.split('.');
  for (const Link& link : links) {
    if (link.Table != tables.last() || tables.contains(link.Item.DBFNadpis)) continue;  // no circles
    TPolozka_Row item = link.Item;
    // The path begins with the agenda table itself, which Vazba leaves out: a path of one table
    // gives an empty Vazba, and two links further it reads like ZKOUS.POVINN.
    item.Vazba = path.section('.', 1);
    item.SQLDotaz = QualifyPlaceholders(item.SQLDotaz, item.Vazba);
    // Comes after the placeholders were qualified, since the SQL of the condition is built from
    // this item.
    item.podminky = { MakeLinkCountCondition(item) };
    items.push_back(std::move(item));
    // Takes the name from link, as item has been moved away by now.
    AddLinkItems(links, path + '.' + link.Item.DBFNadpis, items);
  }
}

void LoadAktVazby() {
  // Emptied before the read, so after an error no table has links, not even those read so far.
  LinkItemHolder = TFiltryN(FilterableTables);
  std::vector<Link> links;
  Query ff;
  ff.SetSql("SELECT * FROM FF WHERE TYP = 'P' AND DTYP = 'V' AND FUSED = 'T' ORDER BY BCISLO");
  try {
    for (ff.Open(); !ff.Eof(); ff.Next()) {
      links.push_back({ ff["VSELE"].Text(), FilterItemFromFF(ff) });
      // The copies made by AddLinkItems inherit this, so the links start as active.
      links.back().Item.aktivni = true;
    }
  } catch (const Error& error) {
    return ShowError("Chyba inicializace filtrů: " + error.Text);
  }
  for (int table = 0; table < FilterableTables; ++table)
    AddLinkItems(links, TableNames[size_t(table)], LinkItemHolder.GetValue(tCo(table)).Polozky);
}

// ---- sorts

TTrideniPol_Row SortItemFromFF(Dataset& ff) {
  TTrideniPol_Row item{ .DTyp = ff["DTYP"].Text().toUpper(),
                        .DPodTyp = ff["T"].Text(),
                        .Kod = ff["CISLO"].Text(),
                        .Nazev = ff["NAZEV"].Text(),
                        .SQLVysledek = ff["SQL"].Text(),
                        .Ciselnik = ff["NUMNAME"].Text().toUpper() };
  item.Ikona = item.DTyp == "I" || item.DTyp == "D" ? item.DTyp : "A";
  item.TrCiselnik = !item.Ciselnik.isEmpty();
  // A code table without a column KOD is itself put into Inum; with that column Inum stays empty.
  item.TrInum = item.TrCiselnik && !TableColumnExists(item.Ciselnik, "KOD");
  if (item.TrInum) item.Inum = item.Ciselnik;
  return item;
}

static void OpenSortFields(Query& fields, tCo table) {
  fields.SetSql("SELECT * FROM FF WHERE TYP = 'P' AND IUSED = 'T' AND VSELE = :TABLE ORDER BY BCISLO");
  fields.Params["TABLE"].Value = TableNames.at(size_t(table));
  fields.Open();
}

TTrideniN_Row FieldSort(const QString& number, tCo table) {
  TTrideniN_Row sort;
  Query fields;
  OpenSortFields(fields, table);
  // An unknown number returns the untouched row, whose Zadne is true.
  if (!fields.Locate({ "CISLO" }, { number })) return sort;
  sort.Polozky = { SortItemFromFF(fields) };
  sort.Polozky[0].poradi = 1;
  sort.Pracovni = true;
  sort.Cislo = "-1";
  sort.Zadne = false;
  return sort;
}

std::vector<TTrideniPol_Row> ParsePredefinedSort(const QString& codes, const QString& number, tCo table) {
  std::vector<TTrideniPol_Row> items;
  Query fields;
  OpenSortFields(fields, table);
  // Spaces are dropped and the first empty code ends the list: "12; 15;" gives 12 and 15, but
  // "12;;15" just 12. Codes that are not found are skipped without a gap in poradi.
  for (const QString& code : QString(codes).remove(' ').split(';')) {
    if (code.isEmpty()) break;
    if (!fields.Locate({ "CISLO" }, { code })) continue;
    TTrideniPol_Row item = SortItemFromFF(fields);
    item.Cislo = number;
    item.poradi = int(items.size()) + 1;
    // Unlike in FieldSort, the item loses its code table and keeps the field's own expression.
    item.Ciselnik = item.Inum = QString();
    item.TrCiselnik = item.TrInum = false;
    items.push_back(item);
  }
  return items;
}

TTrideniN_Row PredefinedSort(const QString& number, tCo table) {
  const QString codes = Value("SELECT KODY FROM FF WHERE CISLO = :NUMBER AND VSELE = :TABLE AND TYP = 'I'",
                              { { "NUMBER", number }, { "TABLE", TableNames.at(size_t(table)) } });
  TTrideniN_Row sort;
  sort.Polozky = ParsePredefinedSort(codes, number, table);
  // An unknown number yields no codes, hence no items, and the sort stays marked as none with an
  // empty Cislo.
  sort.Zadne = sort.Polozky.empty();
  if (!sort.Zadne) sort.Cislo = number;
  return sort;
}

static void ReadSorts(int key, TTRideniN& into) {
  Query rows;
  // T.CISLO is renamed because CISLO has to be that of FF, both for SortItemFromFF and for the
  // test of a vanished field.
  rows.SetSql(
      R"(
        select T.TABULKA, T.CISLO as PREDEFINED, T.PORADI, T.TRNAZEV, T.TRDESC, T.TRNULL, FF.*
          from TRIDENIPOLOZKY T
          left join FF on FF.VSELE = T.TABULKA and FF.TYP = 'P' and FF.CISLO = T.KOD
         where T.TRIDID = :KEY
         order by T.TABULKA, T.PORADI)");
  rows.Params["KEY"].Value = key;
  for (rows.Open(); !rows.Eof(); rows.Next()) {
    const tCo table = GetTableIndex(rows["TABULKA"].Text(), true);
    if (table == tbNic) continue;
    TTrideniN_Row& sort = into.GetValue(table);
    if (!rows["PREDEFINED"].IsNull()) {
      // Replaces the whole row of the table, including fields added to it before.
      sort = PredefinedSort(rows["PREDEFINED"].Text(), table);
      continue;
    }
    if (rows["CISLO"].IsNull()) continue;  // the field is no longer in the catalogue
    TTrideniPol_Row item = SortItemFromFF(rows);
    // Taken as stored, so a skipped field leaves a gap: 1, 3.
    item.poradi = rows["PORADI"].AsInt();
    item.TrNazev = rows["TRNAZEV"].Text() == "T";
    item.TrDesc = rows["TRDESC"].Text() == "T";
    item.TrNull = rows["TRNULL"].Text() == "T";
    sort.Polozky.push_back(item);
    sort.Pracovni = true;
    sort.Cislo = "-1";
    sort.Zadne = false;
  }
}

void LoadAktTN() {
  CurrentSortsLoaded = false;
  // The sort made by a click on a title is dropped as well. As with filters, an error leaves the
  // holders empty and the flag false.
  CurrentSortHolder = TemporarySortHolder = TTRideniN(FilterableTables);
  try {
    if (const int key = CurrentKey("TRIDENI", "TRIDID"); key != 0) {
      TTRideniN loaded(FilterableTables);
      ReadSorts(key, loaded);
      CurrentSortHolder = std::move(loaded);
    }
    SortsAtLogin = CurrentSortHolder;
    CurrentSortsLoaded = true;
  } catch (const Error& error) {
    ShowError("Chyba inicializace třídění 2: " + error.Text);
  }
}

void LoadSavedSort(int sort, tCo table) {
  TTRideniN loaded(FilterableTables);
  ReadSorts(sort, loaded);
  TTrideniN_Row& row = CurrentSortHolder.GetValue(table);
  // Unlike a filter, the sort is replaced whole and nothing of the old one stays.
  row = loaded.GetValue(table);
  row.Zmeneno = true;
  // A sort without fields still counts as composed by the user.
  if (row.Zadne) row.Pracovni = true;
}
