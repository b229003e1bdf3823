/*
 * Turns the rows kept for a role into the rights of the session, and marks the fields of datasets
 * with their groups. LoadRights empties CurrentRights, collects the rows in a structure of its own
 * and takes it over only when all could be read, so a failure leaves no rights. Each row is tried
 * as the right to a table first and as a single right after that. LoadFieldGroups writes lines in
 * the format that ApplyFieldGroupTags takes apart.
 */
#include "shell/rights.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

void ClearRights() { CurrentRights = {}; }

// "STUD" is the table's filter, "STUD_PRREAD" the right to read it. False when the name says nothing of a table.
static bool TakeTableRight(TPrava& rights, const QString& name, const QString& value, const QString& text) {
  // The position in the list is the bit in URec: "STUD_PRINSERT" is at 2 and sets 1 << 2 = 4.
  static const QStringList actions = { "PRREAD", "PRWRITE", "PRINSERT", "PRDELETE" };
  for (int table = 0; table < TPrava::Tables; ++table) {
    const QString tableName = TableNames[table];
    if (name == tableName) {
      rights.UFiltr[table] = value.trimmed().isEmpty() ? QString() : "(" + value + ")";  // an OR in it stays inside
      rights.UTextFiltr[table] = text;
      return true;
    }
    // The underscore keeps "STUDPOLOZKYCIST" from being taken for a right to STUD. After it, an
    // unknown action grants nothing, but the name still counts as dealt with.
    if (name.startsWith(tableName + "_")) {
      if (const int action = int(actions.indexOf(name.mid(tableName.size() + 1))); action >= 0)
        rights.URec[table] |= 1 << action;
      return true;
    }
  }
  return false;
}

static int Level(const QString& name, const QString& value) {
  // Text that is no number becomes 0 and passes as the lowest level; 256 or -1 ends the loading.
  const int level = value.toInt();
  if (level < 0 || level > 255) throw Error("Chybná hodnota práva " + name + ": " + value);
  return level;
}

static void TakeRight(TPrava& rights, const QString& name, const QString& value) {
  if (name == "STUDPOLOZKYCIST") rights.StudPolozkyCist = value.toInt();
  if (name == "STUDPOLOZKYPSAT") rights.StudPolozkyPsat = value.toInt();
  if (name == "AKDRUH4FDOP") rights.akDruh4FDOP = value;
// The macros compare with the member's name in capitals, and only "1" grants a yes-or-no right; a
// name that matches nothing is passed over.
#define RIGHT(right) \
  if (name == QStringLiteral(#right).toUpper()) rights.right = value == "1";
  RIGHTS_YES_OR_NO(RIGHT)
#undef RIGHT
#define RIGHT(right) \
  if (name == QStringLiteral(#right).toUpper()) rights.right = Level(name, value);
  RIGHTS_BY_LEVEL(RIGHT)
#undef RIGHT
}

// The level of special functions and the flags that stand for its values agree afterwards.
static void SettleSpecialFunctions(TPrava& rights) {
  // A level in the data overrules the flags: 4 sets akWWWStudent, clears the other four and sets
  // akWWW to 1, as 3 and 5 do.
  if (const int level = rights.akSpecFunkce; level != 0) {
    rights.akFakFis = level == 1;
    rights.akFakViews = level == 2;
    rights.akWWWStudent = level == 4;
    rights.akWWWUcitel = level == 5;
    rights.akFakPodat = level == 6;
    if (level >= 3 && level <= 5) rights.akWWW = 1;
    return;
  }
  // Without a level the first of these flags that is set decides, so akFakViews with akWWWUcitel
  // gives 2, and akWWW alone gives 3.
  rights.akSpecFunkce = rights.akFakViews     ? 2
                        : rights.akWWWUcitel  ? 5
                        : rights.akWWWStudent ? 4
                        : rights.akWWW != 0   ? 3
                                              : 0;
}

static QString FacultyColumn(tCo table) {
  switch (table) {
    case tbSTUD:
      return CurrentRights.akRef2 ? "SFAK2" : "SFAK";
    case tbBLOK:
      return "BFAK";
    case tbDIPL:
      return AtUniversity() ? "DFAK" : "";
    case tbPREZKUMY:
      return "UFAK";
    case tbVYTIZEN:
      return "FAKULTA";
    case tbNUCHA:
    case tbNUCHA2TERMINY:
      return CurrentRights.akRef2 ? "UFAK2" : "UFAK";
    case tbAKCE_TERMIN:
      return "FAK";
    default:
      return "";
  }
}

static void AddFacultyConditions() {
  for (int table = 0; table < TPrava::Tables; ++table) {
    const QString column = FacultyColumn(tCo(table));
    if (column.isEmpty()) continue;
    QString &filter = CurrentRights.UFiltr[table], &text = CurrentRights.UTextFiltr[table];
    const QString condition = column + "=" + FormatSqlString(CurrentFaculty, true);
    // Has to come before the filter changes, as it asks whether there was one. A filter "(A or B)"
    // is then joined to the faculty condition by "and", so both must hold.
    text = filter.isEmpty() ? "F" : "F " + text;
    filter = filter.isEmpty() ? condition : condition + " and " + filter;
  }
}

bool LoadRights(int role, bool addFacultyConditions) {
  ClearRights();
  Query query;
  query.SetSql("select PRNAZEV, PRHODNOTA, PRTEXT from ROLEPRAVA where PRID = :ROLE");
  query.Params["ROLE"].Value = role;
  if (!OpenQuery(query)) return false;
  TPrava rights;
  try {
    for (; !query.Eof(); query.Next()) {
      const QString name = query["PRNAZEV"].Text().trimmed(), value = query["PRHODNOTA"].Text();
      if (!TakeTableRight(rights, name, value, query["PRTEXT"].Text())) TakeRight(rights, name, value);
    }
  } catch (const Error& error) {
    ShowMsg(error.Text);
    return false;
  }
  SettleSpecialFunctions(rights);
  CurrentRights = rights;
  // FacultyColumn reads akRef2 from CurrentRights, so the loaded rights must stand there by now.
  if (addFacultyConditions && !WorksForWholeInstallation()) AddFacultyConditions();
  return true;
}

bool OpenFieldGroupQuery(Query& query, tCo table) {
  query.SetSql("select SQL, GRUPA, NADPIS from FF where TYP = 'P' and VSELE = :TABLE_NAME");
  query.Params["TABLE_NAME"].Value = QString(TableNames.at(table));
  return OpenQuery(query);
}

QStringList LoadFieldGroups(tCo table, QStringList* captions) {
  QStringList groups;
  Query query;
  if (!OpenFieldGroupQuery(query, table)) {  // without groups, all fields would count as those of group 0
    CurrentRights.StudPolozkyCist = CurrentRights.StudPolozkyPsat = 0;
    ShowMsg("Nepodařilo se zjistit, které položky smíte vidět. Zůstanou skryté, dokud znovu nezvolíte roli.");
    return groups;
  }
  for (; !query.Eof(); query.Next()) {
    const QString column = query["SQL"].Text().toUpper();
    const QChar first = GetCharAt(column, 1);
    // An entry with a comma or an exclamation mark is not one plain column and gets no line. Group
    // 12 of SFAK gives "12 SFAK": three places for the group, then the column.
    if (first >= 'A' && first <= 'Z' && !column.contains(',') && !column.contains('!'))
      groups << PadOrCut(query["GRUPA"].Text(), 3) + column;
    if (!captions) continue;
    for (QString& line : *captions) {
      // A caption line carries the column's name in its first 20 places; what follows them is
      // replaced by the heading.
      if (line.left(20).trimmed().toUpper() != column) continue;
      line = PadOrCut(line, 20) + query["NADPIS"].Text();
      break;
    }
  }
  return groups;
}

void ApplyFieldGroupTags(Dataset& dataset, const QStringList& groups) {
  QHash<QString, int> group;  // by the column's name without the letter of its table; the last line counts
  // Position 3 is the letter of the table, so "12 SFAK" gives FAK the group 12.
  for (const QString& line : groups) group[line.mid(4)] = line.left(3).trimmed().toInt();
  for (Field* field : dataset.Fields()) {
    if (const auto found = group.find(field->Name.mid(1).toUpper()); found != group.end()) field->Group = *found;
  }
}

void SetFieldGroupTags(Dataset& dataset, tCo table) {
  Query query;
  if (!OpenFieldGroupQuery(query, table)) throw Abort();  // it has been shown; without groups all fields would be seen
  for (; !query.Eof(); query.Next()) {
    // Here the full name is looked up, and a column that the dataset lacks is passed over.
    if (Field* field = dataset.FindField(query["SQL"].Text())) field->Group = query["GRUPA"].AsInt();
  }
}
