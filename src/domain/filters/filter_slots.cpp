/*
 * Holds the filter and sort of the agenda tables as SQL and captions, and hands them to lists and
 * queries. Refresh derives a slot from CurrentFilterHolder and CurrentSortHolder;
 * AddFilterToQuery, GetListConditions and the caption functions read only the slots, so a change
 * in the holders shows up there after a refresh. GetTableOwnerCondition works from the role's
 * rights instead. Other parts copy a saved filter in the database, build filter items from
 * catalogue rows and convert the user's lists to text and back.
 */
#include "domain/filters/filter_slots.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "common/workstation_settings.h"
#include "domain/filters/agenda_fee_types.h"
#include "domain/filters/filter_dialog.h"
#include "domain/filters/filter_words.h"
#include "domain/filters/title_sorting.h"
#include "shell/icon_message_windows.h"
#include "shell/rights.h"
#include "shell/session_state.h"

std::set<int> ShownAgendaTables{ 0,  1,  2,  3,  4,  5,  7,  8,  10, 11, 15, 18, 19, 20, 21, 23, 24, 25, 26, 27, 28,
                                 29, 30, 31, 32, 39, 43, 47, 50, 51, 52, 53, 59, 61, 62, 63, 64, 67, 71, 78, 169 };

// ---- the slots

void ClearCurrentFilters() { CurrentFilters = {}; }

// One level only: a second backup overwrites the first. The holders are not included, so a refresh
// after the restore derives the slots from them anew.
void BackupCurrentFilters() { BackupFilters = CurrentFilters; }

void RestoreCurrentFilters() { CurrentFilters = BackupFilters; }

static void Refresh(int number) {
  const tCo table = tCo(number);
  FilTrid& slot = CurrentFilters[size_t(number)];
  slot.Zmeneno = CurrentFilterHolder.GetValue(table).Zmeneno;
  slot.AktualniSQLFiltr = CurrentFilterHolder.GetSQLWhere(table).split('\n');
  slot.AktualniTextFiltr = CurrentFilterHolder.GetFilterCaption(table);
  TakeSort(table, CurrentSortHolder);
}

void RefreshAllFilterStates() {
  for (int table = 0; table < FilterableTables; ++table) Refresh(table);
}

void RefreshFilterState() {
  Refresh(FilterTable);
  if (FilterTable == CurrentAgendaTable) QuickSelectionWhere.clear();  // else the main list goes on showing it
}

namespace {
// The member initializers copy the globals when an object is made, so the bare emplace_back in
// BackupFiltersAndSorts takes the whole snapshot.
struct FiltersInForce {
  TFiltryN Filters = CurrentFilterHolder;
  TTRideniN Sorts = CurrentSortHolder;
  std::array<FilTrid, FilterableTables> States = CurrentFilters;
  QString QuickSelection = QuickSelectionWhere;
};
}  // namespace

static std::vector<FiltersInForce> putAside;  // several: one such window opens another

void BackupFiltersAndSorts() { putAside.emplace_back(); }

void RestoreFiltersAndSorts() {
  if (putAside.empty()) return;
  const FiltersInForce& before = putAside.back();
  CurrentFilterHolder = before.Filters;
  CurrentSortHolder = before.Sorts;
  CurrentFilters = before.States;
  QuickSelectionWhere = before.QuickSelection;
  // Has to come last, because `before` refers to the element that is removed here.
  putAside.pop_back();
}

// ---- lists of records

static void Explain(DataGrid& grid, const QString& filter) {
  grid.SetText(filter.isEmpty() ? QString() : "Nic neodpovídá filtru: " + filter);
}

void ExplainEmptyList(const Query& query, const QString& filter) {
  const auto* list = dynamic_cast<const TOraQuery*>(&query);
  if (list && list->ParentDBGrid) Explain(*list->ParentDBGrid, filter);
}

void ExplainEmptyList(const Query& query, tCo table) {
  ExplainEmptyList(query, CurrentFilters.at(size_t(table)).AktualniTextFiltr.trimmed());
}

void ExplainEmptyList(DataGrid& grid, const std::vector<tCo>& tables) {
  QStringList filters;
  for (const tCo table : tables) {
    // The quick selection belongs to the main list, so it replaces the caption for
    // CurrentAgendaTable only.
    const bool quickly = table == CurrentAgendaTable && !QuickSelectionWhere.isEmpty();
    filters << (quickly ? "rychlý výběr" : CurrentFilters.at(size_t(table)).AktualniTextFiltr.trimmed());
  }
  filters.removeAll(QString());
  Explain(grid, filters.join("; "));
}

void AddFilterToQuery(Query& query, tCo table) {
  ExplainEmptyList(query, table);
  const FilTrid& slot = CurrentFilters.at(size_t(table));
  if (!slot.AktualniSQLFiltr.isEmpty()) {
    const bool narrowed = std::any_of(query.Sql.begin(), query.Sql.end(),
                                      [](const QString& line) { return ContainsWholeWord("WHERE", line.toUpper()); });
    // The brackets keep an "or" inside the filter from escaping the conditions before it. The sort
    // is appended afterwards, since "order by" must follow the whole condition.
    query.Sql << (narrowed ? "AND (" : "where (") << slot.AktualniSQLFiltr << ")";
  }
  if (!slot.AktualniSQLTrideni.isEmpty()) query.Sql << "order by " << slot.AktualniSQLTrideni;
  PrepareSql(query.Sql, 0, 0, true);
}

QStringList GetListConditions(tCo table) {
  QStringList conditions;
  if (table < TPrava::Tables && !CurrentRights.UFiltr[size_t(table)].isEmpty())
    conditions << "(" + CurrentRights.UFiltr[size_t(table)] + ")";
  // The closing bracket stands on a line of its own, so a line comment at the end of the filter
  // cannot swallow it.
  if (table < FilterableTables && !CurrentFilters[size_t(table)].AktualniSQLFiltr.isEmpty())
    conditions << "(" + CurrentFilters[size_t(table)].AktualniSQLFiltr.join("\n") + "\n)";
  return conditions;
}

QString GetFilterCaptionWithRights(tCo table) {
  return table >= FilterableTables ? QString() : FilterInWords(table, CurrentFilters[size_t(table)].AktualniTextFiltr);
}

QString GetSortCaption(tCo table) {
  return table < FilterableTables ? CurrentFilters[size_t(table)].AktualniTextTrideni : QString();
}

// Rows that have no faculty belong to a study, an application or the person behind a study.
static QString OfTheseIn(const QString& column, const QString& key, tCo table) {
  // Without a restriction on the owners' table, a filled column is enough; otherwise its value
  // must be among the keys of the rows that the role sees.
  const QString& seen = CurrentRights.UFiltr[size_t(table)];
  if (seen.isEmpty()) return column + " is not null";
  return column + " in (select " + key + " from " + TableNames[size_t(table)] + " where " + seen + ")";
}

static QString ByTheirOwners(tCo table) {
  static const std::map<tCo, QString> ofStudies = {
    { tbZKOUS, "ZIDENT" },          { tbSZZKOUS, "SID" },   { tbPUBLIKACE, "PUSIDENT" },
    { tbSTAZ2STUD, "SIDENT" },      { tbSTIP, "SIDENT" },   { tbSTIPARCH, "SIDENT" },
    { tbSTIP_PHD_NAROK, "SIDENT" }, { tbMCHYBY, "SIDENT" }, { tbSOCKA, "SIDENT" },
  };
  const bool allStudies = CurrentRights.UFiltr[tbSTUD].isEmpty();
  if (const auto found = ofStudies.find(table); found != ofStudies.end())
    return allStudies ? QString() : OfTheseIn(found->second, "SIDENT", tbSTUD);
  const QString study = table == tbSPREZKUMY ? "IDENT" : "SIDENT";
  switch (table) {
    case tbKUPONY:
      return allStudies ? QString() : OfTheseIn("KOIDENT", "SOIDENT", tbSTUD);
    case tbHIST:
      if (allStudies) return {};
      // HIDENT holds a study's key when HTAB is S and a person's when it is O. The outer brackets
      // let the caller join the pair with "and".
      return R"((HTAB = "S" and )" + OfTheseIn("HIDENT", "SIDENT", tbSTUD) + R"( or HTAB = "O" and )" +
             OfTheseIn("HIDENT", "SOIDENT", tbSTUD) + ")";
    case tbSULOZENE:
    case tbSPREZKUMY:
      // The condition may be dropped only if both owners are unrestricted. With only applications
      // restricted, tbSULOZENE gives "(SIDENT is not null or UIDENT in (...))", so rows of studies
      // all stay visible.
      if (allStudies && CurrentRights.UFiltr[tbNUCHA].isEmpty()) return {};
      return "(" + OfTheseIn(study, "SIDENT", tbSTUD) + " or " + OfTheseIn("UIDENT", "UIDENT", tbNUCHA) + ")";
    case tbPOPREZKUM:
      return FeesOfRole().isEmpty() ? QString() : "POPID in (select ID from POPLATKY where " + FeesOfRole() + ")";
    default:
      return {};
  }
}

QString GetTableOwnerCondition(tCo table) {
  const auto mine = [](const char* column) { return column + FormatSqlString(CurrentLogin, true); };
  // Yields an empty condition for a role that is not bound to one faculty.
  const auto ofFaculty = [](const char* column) {
    return WorksForOneFaculty() ? column + FormatSqlString(CurrentFaculty, true) : "";
  };
  switch (table) {
    case tbOSVED:
      return mine("okdo=");
    case tbZZPRAVY:
      return mine("zzkdo=");
    case tbNUCHSTAT:
    case tbNUCHPOCT:
      return mine("kdo=");
    case tbMATRIKA:
      return ofFaculty("mfak=");
    case tbWUCHA:
    case tbAUCHA:
      return ofFaculty("UFAK=");
    default:
      break;
  }
  const QString own = table < TPrava::Tables ? CurrentRights.UFiltr[size_t(table)] : QString(),
                owners = ByTheirOwners(table);
  // If either part is empty, joining them gives just the other. `owners` needs no brackets here,
  // as ByTheirOwners returns a single "in" or an already bracketed "or".
  return own.isEmpty() || owners.isEmpty() ? own + owners : "(" + own + ") and " + owners;
}

// ---- batches that stop when a field of the sort changes

static std::map<const TRadioGroup*, QStringList> offeredFields;  // of the items behind "Ne"

// Offers at most the first four sort fields, last one first: a sort by A, B, C gives "Ne", C, B,
// A. In each line the title takes 40 characters and the code parts 14, so the expression starts at
// character 55. Without a sort only "Ne" remains.
void FillSortRadioGroup(TRadioGroup& group) {
  QStringList titles{ "Ne" }, fields;
  const QStringList& lines = CurrentFilters.at(size_t(CurrentAgendaTable)).AktualniPolozkyTrideni;
  for (qsizetype line = std::min<qsizetype>(lines.size(), 4) - 1; line >= 0; --line) {
    titles << lines[line].left(40).trimmed();
    fields << StripSortKeywords(CopyFrom(lines[line], 55));
  }
  // The exchange stands first so that the new fields are remembered in any case. If fields and
  // titles are unchanged, the user's choice is kept; otherwise it falls back to "Ne".
  if (std::exchange(offeredFields[&group], fields) == fields && group.Items() == titles) return;
  group.SetItems(titles);
  group.SetItemIndex(0);
}

std::vector<int> GetRadioSortFieldIndexes(Dataset& dataset, const TRadioGroup& group) {
  std::vector<int> indexes;
  if (group.ItemIndex() <= 0) return indexes;
  // The chosen field brings along those that precede it in the sort. With C, B, A offered,
  // choosing B is item 2, and mid(1) returns B and A, so a change in either can be noticed.
  for (const QString& name : offeredFields[&group].mid(group.ItemIndex() - 1)) indexes.push_back(dataset[name].Index());
  return indexes;
}

// ---- the dialog and saved filters

bool OpenFilterDialog() {
  FilterDialog().FiltryNove_New(FilterTable);
  return true;
}

bool OpenFilterDialogFixedTable() {
  // The guard allows the choice again on every way out, even if the dialog throws.
  TableChooserAllowed = false;
  const auto allow = qScopeGuard([] { TableChooserAllowed = true; });
  return OpenFilterDialog();
}

int CopyFilter(int key) {
  // Each list serves both the INSERT and the SELECT, so a column added to a table is copied only
  // once it is named here.
  const QString head =
      "FOIDENT, FIDXX, AKTUALNI, NAZEV, POZNAMKA, TABULKA, VEREJNY, PREDEKID, SLOZKA, FAKULTA, ZOBRAZENI,"
      " POPIS, APLVERZE, TRVANI, "
      "NAVAZANETRIDENIDEF, NAVAZANETRIDENIPRAC";
  const QString item = "TABULKA, TYP, CISLO, AKTIVNI, NAZEV, NEGACE, VYPLNENO, PRESNASHODA, SABLONA, VAZBA";
  const QString condition =
      "TABULKA, TYP, CISLO, VZTAH, IDENTIFIKATOR, PROMENNA, RELACE, HODNOTA1, HODNOTA2, PORADI, TYPPODM, PODMTEXT";
  try {
    DbTransaction transaction;
    Query copy;
    copy.Params = { { "FID", key }, { "LOGIN", CurrentLogin } };
    copy.Params["COPY"].Direction = ParamDirection::Out;
    copy.SetSql(QString("INSERT INTO FILTRY (%1, XDT, XKDO) SELECT %1, SYSDATE, :LOGIN FROM FILTRY"
                        " WHERE FILTRID = :FID RETURNING FILTRID INTO :COPY")
                    .arg(head));
    copy.Execute();
    if (copy.RowsAffected() == 0) return -1;
    const int made = copy.Params["COPY"].Value.toInt();
    copy.Params = { { "FID", key }, { "COPY", made } };
    for (const auto& [table, columns] : { std::pair("FILTRYPOLOZKY", item), { "FILTRYPOLOZKYPODM", condition } }) {
      copy.SetSql(
          QString("INSERT INTO %1 (FILTRID, %2) SELECT :COPY, %2 FROM %1 WHERE FILTRID = :FID").arg(table, columns));
      copy.Execute();
    }
    transaction.Commit();
    return made;
  } catch (const Error& error) {
    ShowError(error.Text);
    return -1;
  }
}

// ---- items from the field catalogue

QString QualifyPlaceholders(const QString& sql, const QString& linkPath) {
  // With linkPath P, "@X becomes "@P.X, so the placeholder refers to the linked table. The copy is
  // needed because replace changes the string in place.
  return linkPath.isEmpty() ? sql : QString(sql).replace("\"@", "\"@" + linkPath + '.');
}

TPolozka_Row FilterFolderFromFF(Dataset& ff, const QString& linkPath) {
  TPolozka_Row folder;
  folder.druh = "Y";
  folder.typ = ff["TYP"].Text();
  folder.bcislo = ff["BCISLO"].Text();
  folder.cislo = "0";
  folder.nazev = ff["NAZEV"].Text();
  folder.Vazba = linkPath;
  return folder;
}

TPolozka_Row FilterItemFromFF(Dataset& ff, const QString& linkPath) {
  TPolozka_Row item = FilterFolderFromFF(ff, linkPath);
  item.druh = "Z";
  item.cislo = ff["CISLO"].Text();
  item.numname = ff["NUMNAME"].Text();
  item.DTyp = ff["DTYP"].Text().toUpper();
  // A link has a query with placeholders of its own, which must be qualified by the path that led
  // to it.
  const bool link = item.DTyp == "V";
  item.DPodTyp = link ? "i" : ff["T"].Text();
  if (link) item.DBFNadpis = ff["DBFNADPIS"].Text();
  item.SQLDotaz = link ? QualifyPlaceholders(ff["SQL"].Text(), linkPath) : ff["SQL"].Text();
  item.Nadpis = DefaultIfEmpty(ff["NADPIS"].Text(), item.nazev);
  item.PresnaShoda = true;
  item.Translit = ff["TRANSLIT"].Text() == "T";
  // Items of typ F end here and keep the defaults of the members set below; FilterRows::Add
  // likewise stores no conditions for them.
  if (item.typ == "F") {
    item.ikona = "1";
    item.PodminkyText = item.Nadpis;
    return item;
  }
  item.ikona = item.DTyp == "I" || link ? "I" : item.DTyp == "D" ? "D" : "A";
  item.rozsah = ff["SHOWAL"].Text() == "T";
  item.ciselnik = !item.numname.isEmpty();
  item.varianty = true;
  return item;
}

// ---- lists in the user's memo

static const QString begin = "--- (", end = "--- );";

QStringList UserStateListsToText() {
  QStringList lines;
  for (const UserStateList& list : UserStateLists) lines << list.Name << begin << list.Lines << end;
  return lines;
}

void UserStateListsFromText(const QStringList& lines) {
  UserStateLists.clear();
  for (qsizetype at = 0; at < lines.size();) {
    // The name is the line at `at`. For X, "--- (", a, b, "--- );" the markers are at 1 and 4,
    // mid(2, 2) yields a and b, and the next list starts at 5.
    const qsizetype from = lines.indexOf(begin, at);
    if (from < 0) return;
    const qsizetype to = lines.indexOf(end, from);
    // If the end marker is missing, the length -1 takes all remaining lines, and reading stops
    // after this list.
    UserStateLists.push_back({ lines[at], lines.mid(from + 1, to < 0 ? -1 : to - from - 1) });
    if (to < 0) return;
    at = to + 1;
  }
}
