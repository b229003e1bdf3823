/*
 * Runs the SQL behind one tree of saved filters or saved sorts. The statements written here all
 * pass through Set, which rewords them for sorts, so each is written once, for filters. Value,
 * Change and Insert wrap a Query that yields one value, a row count or a new key, while Read and
 * Find turn rows into TSeznam_Row through RowOf. Save, MakeFolder, Move and Remove work inside a
 * DbTransaction and commit last, so an Error thrown by a check on the way skips the commit. Rows
 * handed out are copies that may be out of date by the next call, so several changes look again
 * whether their target is still there.
 */
#include "domain/filters/saved_filter_rows.h"

#include "common/sql/row_helpers.h"
#include "domain/filters/filter_saving.h"
#include "shell/icon_message_windows.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

// Statements are written for filters; sorts have the same columns under other names.
void SavedRows::Set(Query& query, QString sql, const QVariantMap& values) const {
  // "select min(FILTRID) from FILTRY" becomes "select min(TRIDID) from TRIDENI" for sorts. The
  // replacement is plain text and works on the by-value copy, so these two words must not occur in
  // a statement in another sense. Bound values are not touched by it.
  query.SetSql(Sorts ? sql.replace("FILTRY", "TRIDENI").replace("FILTRID", "TRIDID") : sql);
  query.Bind(values);
}

// Gives the first column of the first row as text, or a null string when there is no row. A
// count(*) always yields a row, so callers can compare its result with "0".
QString SavedRows::Value(const QString& sql, const QVariantMap& values) const {
  Query query;
  Set(query, sql, values);
  query.Open();
  return query.Empty() ? QString() : query.Fields()[0]->Text();
}

int SavedRows::Change(const QString& sql, const QVariantMap& values) const {
  Query query;
  Set(query, sql, values);
  query.Execute();
  return query.RowsAffected();
}

int SavedRows::Insert(const QVariantMap& values) const {
  // The one key list gives both the columns and the placeholders, so the two stay in step: NAZEV
  // and SLOZKA give "(NAZEV, SLOZKA, XDT, XKDO) values (:NAZEV, :SLOZKA, SYSDATE, USER)". The map
  // must not be empty, and its keys become SQL text, so they have to be column names fixed in the
  // code.
  const QStringList columns = values.keys();
  Query query;
  Set(query,
      "insert into FILTRY (" + columns.join(", ") + ", XDT, XKDO) values (:" + columns.join(", :") +
          ", SYSDATE, USER) returning FILTRID into :NEWKEY",
      values);
  // The key comes back through this output parameter, so its direction and type have to be set
  // before Execute.
  query.Params["NEWKEY"].Direction = ParamDirection::Out;
  query.Params["NEWKEY"].Type = DataType::Number;
  query.Execute();
  return query.Params["NEWKEY"].Value.toInt();
}

// ---- reading

void SavedRows::EnsureRoleFolder() const {
  // Names the step under way, so that the one handler at the end can say what failed.
  QString doing = "ověřování uživatelské složky";
  try {
    const QVariantMap own{ { "ID", CurrentUserId.toInt() }, { "ROLEROW", RoleRowId } };
    // The literal 5 is TSeznam_Row::Role. Any such folder of this user and role ends the work, so
    // repeated calls do not add a second one.
    if (Value("select count(*) from FILTRY where FOIDENT = :ID and FIDXX = :ROLEROW and SLOZKA = 'T' and ZOBRAZENI = 5",
              own) != "0")
      return;
    QString role;
    try {
      role = Value("select XNAZEV from XX where IDXX = :ROLEROW", { { "ROLEROW", RoleRowId } });
    } catch (const Error& error) {
      // A role name that cannot be read does not stop the folder from being made: role stays empty
      // and the number stands in, as in "Role 7".
      ShowError("Došlo k chybě při zjišťování názvu role: " + error.Text);
    }
    doing = "vytváření uživatelské složky";
    const QString number = QString::number(RoleRowId);
    // VEREJNY is left out and so stays null, which makes Read show the folder to its owner alone.
    // The parent is the lowest key among the rows of kind 3, Users.
    Insert({ { "FOIDENT", CurrentUserId.toInt() },
             { "FIDXX", RoleRowId },
             { "NAZEV", "Role " + (role.isEmpty() ? number : role) },
             { "POZNAMKA", "Uživatelská složka pro roli " + number + (role.isEmpty() ? "" : " - " + role) },
             { "TABULKA", "*" },
             { "PREDEKID", Value("select min(FILTRID) from FILTRY where ZOBRAZENI = 3") },
             { "SLOZKA", "T" },
             { "ZOBRAZENI", int(TSeznam_Row::Role) } });
  } catch (const Error& error) {
    ShowError("Došlo k chybě při " + doing + ": " + error.Text);
  }
}

// Leaves predekid at 0: Read fills it in afterwards from the path, and rows from Find keep the 0.
static TSeznam_Row RowOf(Query& rows, bool sorts) {
  TSeznam_Row row;
  row.id = rows[sorts ? "TRIDID" : "FILTRID"].AsInt();
  row.fidxx = rows["FIDXX"].AsInt();
  row.zobrazeni = rows["ZOBRAZENI"].AsInt();
  row.slozka = rows["SLOZKA"].Text() == "T";
  row.nazev = rows["NAZEV"].Text();
  row.poznamka = rows["POZNAMKA"].Text();
  row.popis = rows["POPIS"].Text();
  row.kdo = rows["XKDO"].Text();
  row.zmeneno = rows["XDT"].AsDate().toString("dd.MM.yyyy HH:mm");
  // The two links to a sort are read for filters alone; a sort keeps 0 in both, which means no
  // linked sort.
  if (sorts) return row;
  row.trideniDef = rows["NAVAZANETRIDENIDEF"].AsInt();
  row.trideniPrac = rows["NAVAZANETRIDENIPRAC"].AsInt();
  return row;
}

std::vector<TSeznam_Row> SavedRows::Read(const QString& user, const QString& faculty) const {
  Query rows;
  // Oracle applies these where conditions after connect by has built the tree, so a hidden folder
  // drops out while visible rows beneath it stay, with the hidden key still in their WAY. Ordering
  // siblings keeps parents ahead of their children.
  Set(rows,
      "select F.*, sys_connect_by_path(F.FILTRID, '/') as WAY from FILTRY F where AKTUALNI is null"
      " and TABULKA in ('*', :TABLENAME) "
      "and (FAKULTA is null or FAKULTA = :FACULTY) and (VEREJNY = 'T' or FOIDENT = :ID) "
      "start with PREDEKID is null connect by prior FILTRID = PREDEKID order siblings by ZOBRAZENI, NAZEV",
      { { "TABLENAME", TableNames[size_t(Table)] }, { "FACULTY", faculty }, { "ID", user.toInt() } });
  std::vector<TSeznam_Row> found;
  QSet<QString> seen;
  for (rows.Open(); !rows.Eof(); rows.Next()) {
    found.push_back(RowOf(rows, Sorts));
    // For WAY "/1/5/9" the list is 1, 5, 9. The row's own key 9 goes into seen, leaving 1, 5. If
    // folder 5 was not returned it is cut off and predekid becomes 1; if 1 is unseen too, predekid
    // stays 0. This relies on parents being read first.
    QStringList around = rows["WAY"].Text().split('/').mid(1);
    seen << around.takeLast();
    while (!around.isEmpty() && !seen.contains(around.last())) around.removeLast();
    if (!around.isEmpty()) found.back().predekid = around.last().toInt();
  }
  return found;
}

// A definition of another table is not in the way of a name, and would be replaced unseen.
std::optional<TSeznam_Row> SavedRows::Find(const SavedPlace& place, const QString& name, const QString& user) const {
  Query rows;
  // A null FACULTY lifts the faculty condition. FOIDENT limits the search to the given user's
  // rows, so an equal name owned by somebody else is not reported.
  Set(rows,
      "select * from FILTRY where PREDEKID = :FOLDER and upper(NAZEV) = upper(:NAME) and FOIDENT = :ID"
      " and AKTUALNI is null "
      "and TABULKA in ('*', :TABLENAME) and (:FACULTY is null or FAKULTA = :FACULTY) order by SLOZKA",
      { { "FOLDER", place.Folder },
        { "NAME", name },
        { "ID", user.toInt() },
        { "TABLENAME", TableNames[size_t(Table)] },
        { "FACULTY", place.Faculty } });
  rows.Open();
  return rows.Empty() ? std::optional<TSeznam_Row>() : RowOf(rows, Sorts);
}

// Counts without the conditions that Read applies, so rows the user cannot see also make a folder
// count as full.
bool SavedRows::IsEmpty(int folder) const {
  return Value("select count(*) from FILTRY where PREDEKID = :FOLDER", { { "FOLDER", folder } }) == "0";
}

// ---- changes

static QVariant Flag(bool set) { return set ? QVariant("T") : QVariant(); }

// Takes a row count from Change or a count query. Inside a transaction it has to be called before
// Commit, so that its Error prevents the commit.
static void MustBeThere(int rows) {
  if (rows == 0) throw Error("Záznam mezitím někdo smazal nebo přesunul.");
}

// Asked after the first write: from then on nobody else can delete it.
void SavedRows::FolderMustBeThere(const SavedPlace& place) const {
  MustBeThere(Value("select count(*) from FILTRY where FILTRID = :FOLDER", { { "FOLDER", place.Folder } }).toInt());
}

int SavedRows::Save(const SavedPlace& place, const New& definition) const {
  const SavedDefinition saved{ .Name = definition.Name,
                               .Note = definition.Note,
                               .Description = Sorts ? QString() : CurrentFilterHolder.GetFilterCaption(Table),
                               .Public = place.Public,
                               .Table = Table,
                               .Parent = place.Folder,
                               .Faculty = place.Faculty,
                               .WithSort = definition.WithSort };
  DbTransaction transaction;
  const int key = Sorts ? WriteSort(saved) : WriteFilter(saved);
  FolderMustBeThere(place);
  // The old definition goes after the new one is written, so a sort that the new row also refers
  // to is still counted as in use and stays.
  if (definition.InPlaceOf) RemoveWithSort(*definition.InPlaceOf);
  transaction.Commit();
  return key;
}

int SavedRows::MakeFolder(const SavedPlace& place, const New& folder) const {
  DbTransaction transaction;
  // TABULKA '*' makes the folder appear in the tree of every table, whatever Table is here.
  const int key = Insert({ { "FOIDENT", CurrentUserId.toInt() },
                           { "FIDXX", RoleRowId },
                           { "NAZEV", folder.Name },
                           { "POZNAMKA", folder.Note },
                           { "TABULKA", "*" },
                           { "VEREJNY", Flag(place.Public) },
                           { "PREDEKID", place.Folder },
                           { "SLOZKA", "T" },
                           { "FAKULTA", place.Faculty },
                           { "ZOBRAZENI", int(TSeznam_Row::FolderOfUser) } });
  FolderMustBeThere(place);
  transaction.Commit();
  return key;
}

void SavedRows::Rename(int id, const QString& name, const QString& note) const {
  MustBeThere(Change("update FILTRY set NAZEV = :NAME, POZNAMKA = :NOTE where FILTRID = :ID",
                     { { "NAME", name }, { "NOTE", note }, { "ID", id } }));
}

// In a private place all becomes the user's: what stayed somebody else's would vanish before his eyes.
void SavedRows::Move(int id, const SavedPlace& place, const QString& user) const {
  // The moved row itself and everything beneath it, to any depth.
  const QString inside = "(select FILTRID from FILTRY start with FILTRID = :ID connect by prior FILTRID = PREDEKID)";
  DbTransaction transaction;
  // Changes no row, and so throws, when the target folder is gone or lies inside what is moved.
  // With 9 inside 4, moving 4 into 9 finds 9 in the set {4, 9} and is refused; otherwise the
  // branch would become a ring cut off from the root.
  MustBeThere(
      Change("update FILTRY set PREDEKID = :FOLDER where FILTRID = :ID and :FOLDER in (select FILTRID from FILTRY)"
             " and :FOLDER not in " +
                 inside,
             { { "ID", id }, { "FOLDER", place.Folder } }));
  // Passes the visibility of the new place to the whole branch. With VISIBLE 'T' nvl2 keeps each
  // FOIDENT, with null it puts in OWNER.
  Change(
      "update FILTRY set VEREJNY = :VISIBLE, FAKULTA = :FACULTY, FOIDENT = nvl2(:VISIBLE, FOIDENT, :OWNER)"
      " where FILTRID in " +
          inside,
      { { "ID", id }, { "VISIBLE", Flag(place.Public) }, { "FACULTY", place.Faculty }, { "OWNER", user.toInt() } });
  transaction.Commit();
}

// Opens no transaction of its own; Save and Remove call it within theirs.
void SavedRows::RemoveWithSort(const TSeznam_Row& definition) const {
  if (Sorts) return RemoveSort(definition.id);
  // The filter goes first, so that the count below sees only other users of the sort. With two
  // filters on sort 12, removing one leaves a count of 1 and the sort stays; removing the second
  // gives 0 and sort 12 goes too.
  RemoveFilter(definition.id);
  if (definition.trideniPrac <= 0) return;  // copies of a filter share its sort
  if (Value("select count(*) from FILTRY where NAVAZANETRIDENIPRAC = :SORTKEY",
            { { "SORTKEY", definition.trideniPrac } }) == "0")
    RemoveSort(definition.trideniPrac);
}

void SavedRows::Remove(const TSeznam_Row& definition) const {
  DbTransaction transaction;
  RemoveWithSort(definition);
  transaction.Commit();
}

bool SavedRows::RemoveFolder(int id) const {
  // Test and delete are one statement, so a folder filled since the caller last looked is kept.
  // When no row was deleted, IsEmpty tells the two reasons apart: contents give false, while a
  // folder already gone counts as removed and gives true.
  return Change("delete from FILTRY where FILTRID = :ID and not exists (select 1 from FILTRY I where I.PREDEKID = :ID)",
                { { "ID", id } }) > 0 ||
         IsEmpty(id);
}
