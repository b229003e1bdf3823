/*
 * Keeps the templates in two tables: EDITSABLONY has the nodes of the tree, EDITSABPOLOZKY the
 * ordered columns of each template. ReadFillItems joins those columns with the field catalogue for
 * a filling, while LoadTemplateItems gives them as they were saved. Changes that touch both tables
 * run in one DbTransaction and commit last, so an exception or an early return leaves both as they
 * were. ConvertLegacyDefinitions fills the tables from VYPLN while no template has any column yet.
 */
#include "domain/bulk_fill/template_store.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/bulk_fill/process_state.h"
#include "shell/session_state.h"

constexpr int kFirstOwnFolder = 6;  // the folders shown before it belong to the program

std::vector<TEditSabl_Row> LoadTemplates(tCo table, const QString& pattern) {
  // Public folders are shown whatever the pattern, or the templates below them would lose their
  // parent. Public templates must match it, unless it is null; a user's own are shown to him alone
  // and without the pattern. The TABULKA '*' belongs to every list.
  const QString visible = R"(
    select * from EDITSABLONY
     where TABULKA in ('*', :TABULKA)
       and (VEREJNY = 'T' and (SLOZKA = 'T' or :OMEZENI is null or NAZEV like :OMEZENI)
            or VEREJNY is null and FOIDENT = :OWNER)
     order by ZOBRAZENI, NAZEV, EDITID)";
  const QVariantMap values{ { "TABULKA", TableNames[table] },
                            { "OMEZENI", pattern },
                            { "OWNER", CurrentUserId.toInt() } };
  std::vector<TEditSabl_Row> nodes;
  for (Dataset& row : Rows(visible, values, "Chyba 2: ")) {
    // A folder with ZOBRAZENI 5 is protected, one with 6 is not; a template never is.
    const bool folder = row["SLOZKA"].Text() == "T";
    nodes.push_back({ .Id = row["EDITID"].AsInt(),
                      .ParentId = row["PREDEKID"].AsInt(),
                      .Name = row["NAZEV"].Text(),
                      .Note = row["POZNAMKA"].Text(),
                      .Who = row["KDO"].Text(),
                      .Changed = row["KDY"].Text(),
                      .Folder = folder,
                      .Protected = folder && row["ZOBRAZENI"].AsInt() < kFirstOwnFolder,
                      .Shown = row["ZOBRAZENI"].AsInt() });
  }
  return nodes;
}

TemplateItems LoadTemplateItems(int id) {
  TemplateItems items;
  // The order matters beyond display: SaveTemplateItems compares the whole list with what the user
  // began from.
  for (Dataset& row : Rows("select * from EDITSABPOLOZKY where EDITID = :ID order by PORADI", { { "ID", id } }))
    items.push_back({ row["CISLO"].Text(), row["NAZEV"].Text(), row["JENCIST"].Text() == "T" });
  return items;
}

// What the catalogue no longer lets anybody change is only shown, whatever the template says.
std::vector<FillItem> ReadFillItems(int id, tCo table) {
  // A column that has left the catalogue drops out through the join, though it is still among the
  // saved items.
  const QString sql = R"(
    select f.*, p.JENCIST from EDITSABPOLOZKY p join FF f on f.CISLO = p.CISLO
     where p.EDITID = :ID and f.VSELE = :TABULKA and f.TYP = 'P' and f.SQL <> '-'
     order by p.PORADI)";
  std::vector<FillItem> items;
  for (Dataset& row : Rows(sql, { { "ID", id }, { "TABULKA", TableNames[table] } })) {
    items.push_back(FillItemOf(row));
    items.back().Editable = row["JENCIST"].Text() != "T" && row["HUSED"].Text() == "T";
  }
  return items;
}

static void InsertItems(int id, const QString& table, const TemplateItems& items) {
  // PORADI counts from 0 in the order given. There is no transaction here; the callers hold one.
  int position = 0;
  for (const TEditSabPol_Row& item : items) {
    Change(R"(
      insert into EDITSABPOLOZKY (EDITID, TABULKA, CISLO, JENCIST, NAZEV, PORADI)
      values (:ID, :TABULKA, :CISLO, :JENCIST, :NAZEV, :PORADI))",
           { { "ID", id },
             { "TABULKA", table },
             { "CISLO", item.Number },
             { "JENCIST", item.OnlyShown ? "T" : "" },
             { "NAZEV", item.Name },
             { "PORADI", position++ } });
  }
}

static int InsertNode(const QString& table, const TEditSabl_Row& row, bool isPublic) {
  Query insert;
  // EDITID goes in as 0, and the number that the row really got comes back from
  // ExecInsertReturning. A negative one means failure.
  insert.SetSql(R"(
    insert into EDITSABLONY (EDITID, PREDEKID, NAZEV, POZNAMKA, TABULKA, VEREJNY, FOIDENT, KDO, KDY)
    values (0, :PARENT, :NAZEV, :POZNAMKA, :TABULKA, :VEREJNY, :OWNER, :KDO, sysdate))",
                { { "PARENT", row.ParentId },
                  { "NAZEV", row.Name },
                  { "POZNAMKA", row.Note },
                  { "TABULKA", table },
                  { "VEREJNY", isPublic ? "T" : "" },
                  { "OWNER", CurrentUserId.toInt() },
                  { "KDO", row.Who } });
  QStringList errors;
  const int id = ExecInsertReturning(insert, "EDITID", &errors);
  if (id < 0) throw Error(errors.join("\r\n"));
  return id;
}

int InsertTemplate(tCo table, const TEditSabl_Row& row, bool isPublic, const TemplateItems& items) {
  // If an item fails, no node without its columns is left behind.
  DbTransaction together;
  const int id = InsertNode(TableNames[table], row, isPublic);
  InsertItems(id, TableNames[table], items);
  together.Commit();
  return id;
}

static void Stamp(int id, const QString& assignments = {}, QVariantMap values = {}) {
  values.insert({ { "ID", id }, { "KDO", CurrentLogin } });
  // No row updated means that the template is gone. Extra assignments must end with a comma, as
  // KDO follows them.
  if (Change("update EDITSABLONY set " + assignments + "KDO = :KDO, KDY = sysdate where EDITID = :ID", values) == 0)
    throw Error("Šablonu mezitím někdo smazal.");
}

bool SaveTemplateItems(int id, tCo table, const TemplateItems& before, const TemplateItems& items) {
  DbTransaction together;
  // Stamp comes first: its update locks the node, so a second user who saves the same template
  // waits here and then compares with what the first one stored.
  Stamp(id);
  // Somebody has changed the items since they were loaded. Leaving without Commit takes the stamp
  // back, too, and the caller learns of it by false.
  if (LoadTemplateItems(id) != before) return false;
  Change("delete from EDITSABPOLOZKY where EDITID = :ID", { { "ID", id } });
  InsertItems(id, TableNames[table], items);
  together.Commit();
  return true;
}

void RenameTemplate(int id, const QString& name, const QString& note) {
  Stamp(id, "NAZEV = :NAZEV, POZNAMKA = :POZNAMKA, ", { { "NAZEV", name }, { "POZNAMKA", note } });
}

// A folder may hold templates that this user does not see.
void DeleteTemplate(int id) {
  DbTransaction together;
  // The deletion comes before the check on children; the Error below then undoes both deletes.
  for (const QString table : { "EDITSABPOLOZKY", "EDITSABLONY" })
    Change("delete from " + table + " where EDITID = :ID", { { "ID", id } });
  if (Value("select count(*) from EDITSABLONY where PREDEKID = :ID", { { "ID", id } }).toInt() > 0)
    throw Error("Nelze smazat. Složka není prázdná.");
  together.Commit();
}

// ---- older definitions

// A line has the number of its item in the columns 33 to 37.
static TemplateItems ItemsOfDefinition(Dataset& definition) {
  TemplateItems items;
  for (const QString& line : definition["VPOPIS"].Text().split('\n')) {
    // A line that is too short, or whose number the catalogue does not know, gives no item and is
    // passed over.
    QueryRows item = Rows("select * from FF where TYP = 'P' and VSELE = :TABULKA and CISLO = :CISLO",
                          { { "TABULKA", definition["VSELE"].Text() }, { "CISLO", line.mid(32, 5).trimmed() } });
    if (!item.Empty()) items.push_back({ item["CISLO"].Text(), item["NAZEV"].Text(), item["HUSED"].Text() != "T" });
  }
  return items;
}

void ConvertLegacyDefinitions() {
  // Asked twice: first to leave quickly, then again under the lock.
  const auto converted = [] { return Value("select count(*) from EDITSABPOLOZKY").toInt() > 0; };
  if (converted()) return;
  QueryRows definitions = Rows("select * from VYPLN order by VID");
  if (definitions.Empty()) return;
  const int root = Value("select EDITID from EDITSABLONY where ZOBRAZENI = :ROOT", { { "ROOT", kPublicRoot } }).toInt();
  if (root == 0) throw Error("Není inicializovaný strom položek! Asi není provedena DB změna.");

  ProcessState progress("Konverze dat. Prosím čekejte.", definitions.Count());
  DbTransaction together;
  // Only one session can hold this lock. A second one waits until the first commits, and then
  // finds the items and leaves; plain reading goes on meanwhile.
  Change("lock table EDITSABPOLOZKY in share row exclusive mode");
  if (converted()) return;  // by a colleague, just now
  // No template has any item at this point, so all nodes that are not folders are empty and make
  // room for the converted ones.
  Change("delete from EDITSABLONY where SLOZKA is null", {}, "Chyba čištění prázdnych šablon");
  for (Dataset& definition : definitions) {
    const QString table = definition["VSELE"].Text();
    const TEditSabl_Row row{ .ParentId = root, .Name = definition["VNAZEV"].Text(), .Who = "AUTOMAT" };
    // A definition without any known column makes no node. If none gives an item, the table stays
    // empty and the next call tries again.
    if (const TemplateItems items = ItemsOfDefinition(definition); !items.empty())
      InsertItems(InsertNode(table, row, true), table, items);
    progress.Step();
  }
  together.Commit();
}
