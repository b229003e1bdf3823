/*
 * Lists, reads, saves and deletes the queries in SELECTY together with the tables that assign them
 * to faculties, keywords and roles. The three lists take their where clause from Conditions, so
 * the filter and the user's rights act alike on all of them. A save of an existing query first
 * locks its row and compares it with the caller's copy, then writes the row and after it the
 * assignments. Each save or deletion is one transaction, and an Error on the way leaves it before
 * Commit.
 */
#include "domain/codelists/sql_vault_queries.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// ---- lists

static Where Conditions(const VaultFilter& filter) {
  QStringList conditions;
  QVariantMap values;
  const auto bind = [&](const QString& prefix, const QString& value) {
    // The number of values so far makes each name unique: two faculties and a keyword give F0, F1
    // and K2. The callers add ME and O0, O1 and so on, so these prefixes must stay unused here.
    const QString name = prefix + QString::number(values.size());
    values[name] = value;
    return ":" + name;
  };
  if (!filter.Faculties.isEmpty()) {
    QStringList faculties;
    for (const QString& faculty : filter.Faculties) faculties << bind("F", faculty);
    // One of the faculties is enough, whereas each keyword below adds a condition of its own and
    // all of them must hold.
    conditions << "SELID in (select SFID from SELECTYFAK where SFAKULTA in (" + faculties.join(", ") + "))";
  }
  if (filter.WithoutKeywords) {
    // Takes precedence over chosen keywords. A null SELID in that table would make NOT IN true for
    // no query at all; the same goes for RSELID in the condition on roles.
    conditions << "SELID not in (select SELID from SELECTY2SELKLIC)";
  } else {
    for (const QString& keyword : filter.Keywords)
      conditions << "SELID in (select SELID from SELECTY2SELKLIC where SKID = " + bind("K", keyword) + ")";
  }
  if (filter.Favourites)
    conditions << "SELID in (select OUSELID from SELECTY2OSOBAUZIV where OUID = " + bind("U", CurrentUserId) + ")";
  if (!filter.NameHolds.isEmpty())
    conditions << "UPPER(NAZEV) like '%' || UPPER(" + bind("N", filter.NameHolds) + ") || '%'";
  // Stands here and not in a single list, so that keywords and most used queries do not reveal
  // what the user may not see. A query without any row in SELECTY2ROLE is open to every role.
  if (!CurrentRights.akCreaSelect) {
    conditions << "TYP in ('1', '2')"
               << "(SELID in (select RSELID from SELECTY2ROLE where RID = " +
                      bind("R", QString::number(CurrentRoleId)) +
                      ") or SELID not in (select RSELID from SELECTY2ROLE))";
  }
  // Brings its own blank and "where", as the callers append it directly to the table name; without
  // conditions it is empty.
  return { conditions.isEmpty() ? QString() : " where " + conditions.join(" and "), values };
}

// OBLIBENY counts the current user's own rows, so ME is bound even if the filter does not ask for
// favourites.
bool OpenVaultList(Query& list, const VaultFilter& filter) {
  Where where = Conditions(filter);
  where.Values["ME"] = CurrentUserId;
  list.Close();
  list.SetSql(
      "select SELID, NAZEV, POPIS, TYP, (select count(*) from SELECTY2OSOBAUZIV where OUSELID = SELID"
      " and OUID = :ME) OBLIBENY from SELECTY" +
          where.Text + " order by NAZEV",
      where.Values);
  return ExecQuery(list, { .Caption = "Nepodařilo se otevřít dotaz do tabulky SELECTY" });
}

// The keywords already chosen are left out, because every query found has them and they would
// narrow nothing. With WithoutKeywords the result is empty, as the queries found have none.
bool OpenVaultKeywords(Query& list, const VaultFilter& filter) {
  const Where where = Conditions(filter);
  QVariantMap values = where.Values;
  QString others;
  for (int i = 0; i < filter.Keywords.size(); ++i) {
    values["O" + QString::number(i)] = filter.Keywords[i];
    others += " and KOD <> :O" + QString::number(i);
  }
  list.Close();
  list.SetSql(
      "select distinct KOD, NAZEV from SELKLIC where KOD in (select SKID from SELECTY2SELKLIC"
      " where SELID in (select SELID from SELECTY" +
          where.Text + "))" + others + " order by NAZEV",
      values);
  return ExecQuery(list, { .Caption = "Chyba při načítání klíčových slov" });
}

bool OpenMostUsedQueries(Query& list, const VaultFilter& filter) {
  const Where where = Conditions(filter);
  list.Close();
  // ROWNUM is given out before an order by of the same select takes effect, hence the sorted inner
  // select; "< 6" leaves five rows. Oracle puts nulls first in a descending order, so queries
  // without a count need "nulls last".
  list.SetSql("select SELID, NAZEV from (select SELID, NAZEV from SELECTY" + where.Text +
                  " order by ABAKUS desc nulls last, NAZEV asc) where ROWNUM < 6",
              where.Values);
  return ExecQuery(list, { .Caption = "Chyba (Top5)" });
}

// The row itself is the mark: it exists for a favourite and is deleted otherwise.
bool SetVaultFavourite(const QString& query, bool favourite) {
  Query row;
  row.SetSql(favourite ? "insert into SELECTY2OSOBAUZIV (OUSELID, OUID) values (:ID, :ME)"
                       : "delete from SELECTY2OSOBAUZIV where OUSELID = :ID and OUID = :ME",
             { { "ID", query }, { "ME", CurrentUserId } });
  return ExecQuery(row, { .Execute = true,
                          .Caption = favourite ? "Přidání dotazu mezi Oblíbené se nezdařilo"
                                               : "Odebrání dotazu z Oblíbených se nezdařilo" });
}

// ---- saving

namespace {
// Describes one table that links queries with keys. Keys points to the member of SavedQuery that
// holds them, which lets one loop serve all the tables. Table and column names go into the SQL as
// text and have to be constants.
struct Assignment {
  const char *Table, *QueryColumn, *KeyColumn;
  const char* Failure;
  std::optional<QStringList> SavedQuery::*Keys;
};
}  // namespace
// SaveQuery and DeleteQuery both go through this list, so a further kind of assignment needs a
// line here and a member in SavedQuery.
static constexpr Assignment kAssignments[] = {
  { "SELECTYFAK", "SFID", "SFAKULTA", "Nepodařilo se uložit fakulty.", &SavedQuery::Faculties },
  { "SELECTY2SELKLIC", "SELID", "SKID", "Nepodařilo se uložit klíčová slova.", &SavedQuery::Keywords },
  { "SELECTY2ROLEWEB", "RWSELID", "RWID", "Nepodařilo se uložit web. role.", &SavedQuery::WebRoles },
  { "SELECTY2ROLE", "RSELID", "RID", "Nepodařilo se uložit exe role.", &SavedQuery::Roles },
};

static void DeleteAssigned(const Assignment& assignment, const QString& id, const QString& failure) {
  Change(QString("delete from %1 where %2 = :ID").arg(assignment.Table, assignment.QueryColumn), { { "ID", id } },
         failure);
}

static const QString kSaveFailure = "Nepodařilo se uložit změny.";

// Both selects that feed it must name all these columns. The assignments stay none, which a save
// understands as "leave them as they are".
static SavedQuery QueryOfRow(Dataset& row) {
  return { .Id = row["SELID"].Text(),
           .Name = row["NAZEV"].Text(),
           .Text = row["DOTAZ"].Text(),
           .Description = row["POPIS"].Text(),
           .Audience = row["TYP"].Text() };
}

std::optional<SavedQuery> ReadQuery(const QString& id, const QString& failure) {
  Query row;
  row.SetSql("select SELID, NAZEV, DOTAZ, POPIS, TYP from SELECTY where SELID = :ID", { { "ID", id } });
  if (!ExecQuery(row, { .Caption = failure }) || row.Empty()) return {};
  return QueryOfRow(row);
}

// Also locks the row until the end of the transaction.
static void RefuseIfChangedMeanwhile(SavedQuery& read) {
  // The lock closes the gap between comparison and write: nobody can change the row until the
  // transaction ends.
  QueryRows row = Rows("select SELID, NAZEV, DOTAZ, POPIS, TYP from SELECTY where SELID = :ID for update",
                       { { "ID", read.Id } }, kSaveFailure);
  if (row.Empty()) throw Error("Dotaz mezitím někdo vymazal.");
  // The caller's copy is replaced before the comparison, and this lets the second attempt through.
  // If the window has read A and a colleague has saved B, the first save throws and leaves B in
  // `read`; the next one compares B with B and writes.
  const SavedQuery now = QueryOfRow(row), before = std::exchange(read, now);
  if (now.Name == before.Name && now.Text == before.Text && now.Description == before.Description &&
      now.Audience == before.Audience)
    return;
  throw Error("Dotaz mezitím změnil jiný uživatel. Dalším uložením jeho změnu přepíšete. Uloženo je nyní:\r\n" +
              now.Name + "\r\n" + now.Text);
}

// An empty Id inserts, any other updates. Both note who saved and when.
static QString SaveRow(const SavedQuery& query) {
  QVariantMap values{ { "NAZEV", query.Name },
                      { "DOTAZ", query.Text },
                      { "POPIS", query.Description },
                      { "TYP", query.Audience },
                      { "KDO", CurrentLogin } };
  if (!query.Id.isEmpty()) {
    values["ID"] = query.Id;
    Change(
        R"(
          update SELECTY
             set NAZEV = :NAZEV, DOTAZ = :DOTAZ, POPIS = :POPIS, TYP = :TYP, KDO = :KDO, KDY = sysdate
           where SELID = :ID)",
        values, kSaveFailure);
    return query.Id;
  }
  // Set for a new query only; an update leaves the faculty that the row has.
  values["FAKULTA"] = CurrentFaculty;
  Query row;
  row.SetSql(
      R"(
        insert into SELECTY (NAZEV, DOTAZ, POPIS, TYP, KDO, KDY, FAKULTA)
        values (:NAZEV, :DOTAZ, :POPIS, :TYP, :KDO, sysdate, :FAKULTA))",
      values);
  QStringList errors;
  // The database gives the key and the insert returns it; the assignments need it. Zero or less
  // means that no row was made.
  const int id = ExecInsertReturning(row, "SELID", &errors);
  if (id <= 0) throw Error(kSaveFailure + "\r\n" + errors.join("\r\n"));
  return QString::number(id);
}

QString SaveQuery(const SavedQuery& query, SavedQuery& read) {
  DbTransaction together;
  // A new query has no row that could have changed.
  if (!query.Id.isEmpty()) RefuseIfChangedMeanwhile(read);
  const QString id = SaveRow(query);
  for (const Assignment& assignment : kAssignments) {
    const std::optional<QStringList>& keys = query.*assignment.Keys;
    // None leaves the table alone, whereas an empty list goes on: the old rows are deleted and
    // none is inserted. For roles this opens the query to every role.
    if (!keys) continue;
    DeleteAssigned(assignment, id, assignment.Failure);
    Query insert;
    const QString sql = "insert into %1 (%2, %3) values (:ID, :KEY)";
    for (const QString& key : *keys) {
      insert.SetSql(sql.arg(assignment.Table, assignment.QueryColumn, assignment.KeyColumn),
                    { { "ID", id }, { "KEY", key } });
      // Written before the insert runs, so that the text is there even if the insert fails.
      if (IsDebugAccount() && QString(assignment.Table).contains("ROLE"))
        SaveDebugSql(insert, "UlozRole_" + QString(assignment.Table), "txt");
      RunQuery(insert, assignment.Failure);
    }
  }
  together.Commit();
  return id;
}

// Touches text and audience only; name, description and assignments stay. Meant for a query that
// has a key already.
void SaveQueryText(SavedQuery& read, const QString& text, const QString& audience) {
  DbTransaction together;
  RefuseIfChangedMeanwhile(read);
  Change("update SELECTY set DOTAZ = :DOTAZ, TYP = :TYP, KDO = :KDO, KDY = SYSDATE where SELID = :ID",
         { { "ID", read.Id }, { "DOTAZ", text }, { "TYP", audience }, { "KDO", CurrentLogin } }, kSaveFailure);
  together.Commit();
}

// Deletes without comparing, so a colleague's later change goes, too. The rows that refer to the
// query go first, so that a foreign key could not hold it back.
void DeleteQuery(const QString& id) {
  static const QString failure = "Nepodařil se výmaz z tabulky ";
  DbTransaction together;
  for (const Assignment& assignment : kAssignments) DeleteAssigned(assignment, id, failure + assignment.Table);
  // The favourites of all users. They are no part of SavedQuery and hence not in kAssignments.
  Change("delete from SELECTY2OSOBAUZIV where OUSELID = :ID", { { "ID", id } }, failure + "SELECTY2OSOBAUZIV");
  Change("delete from SELECTY where SELID = :ID", { { "ID", id } }, failure + "SELECTY");
  together.Commit();
}
