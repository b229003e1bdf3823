/*
 * Tells the name, validity and existence of codes from two sources: tables held whole in memory,
 * and tables asked for by a statement. LoadCodeListMetadata fills `tables` from TABNUM and has to
 * run before the look-ups, since a table not listed there is unknown to them. Held tables are
 * searched through PlaceOf, which may read the table anew before it answers, so an index is good
 * only until the next call. Other look-ups build a Question, often by RowOfCode, and pass it to
 * Ask, which keeps answers until the data mark or the connection changes.
 */
#include "domain/codelists/code_list_metadata.h"

#include "common/sql/code_table_columns.h"
#include "common/sql/sql_execution.h"
#include "common/sql/table_columns.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "platform/house.h"
#include "platform/sql/read_ahead.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// Codes, Names, EnglishNames and Validity share one index, and Places leads from a code to it. A
// held table that cannot be read stays in `tables` with Readable false and, apart from FAKX,
// without rows.
struct CodeTable {
  QString Title = {};
  bool Held = false, OrderByCode = false, HasFaculty = false;
  bool Readable = false;                                  // held, and the user may read it
  bool ForAllFaculties = false;                           // held, but not offered as a list of one faculty
  QStringList Codes = {}, Names = {}, EnglishNames = {};  // of a held table, in its order
  QString Validity = {};                                  // a character for each
  QHash<QString, int> Places = {};                        // of the codes
  qint64 LookedAt = 0, Mark = 0;  // when the held rows were last looked after, in seconds, and the data's mark then
};

QHash<QString, CodeTable> tables;
bool loaded = false;
QSet<QString> toldMissing;  // a list that paints names of a missing table must not tell it for every row

const CodeTable* Find(const QString& table) {
  const auto found = tables.constFind(table.toUpper());
  return found == tables.constEnd() ? nullptr : &*found;
}

const CodeTable* FindHeld(const QString& table) {
  const CodeTable* found = Find(table);
  return found && found->Held ? found : nullptr;
}

bool IsQueried(const QString& table) {
  const CodeTable* found = Find(table);
  return found && !found->Held;
}

// Tests and records in one call: true once for a text until the next LoadCodeListMetadata.
// GetCodeListColumn passes "table.column" too, so a missing column is told apart from a missing
// table.
bool FirstTime(const QString& missing) {
  if (toldMissing.contains(missing)) return false;
  toldMissing.insert(missing);
  return true;
}

void TellMissing(const QString& table) {
  if (FirstTime(table)) ShowStdMsg(5, table);
}

QChar Validity(const QString& mark, const QDate& validTo) {
  // The mark outweighs the date, so a code both marked and expired is '2'. The last day still
  // counts: with validTo 30 June the answer is '0' on 30 June and '1' on 1 July; without a date it
  // is '0'.
  if (!mark.isEmpty()) return '2';
  return validTo.isValid() && Clock().date() > validTo ? '1' : '0';
}

// ---- answers of the database

struct Answer {
  // Tells a failed or unsent statement from one that ran and found no row: both leave Cells empty.
  bool Ran = false;
  QStringList Cells = {};  // of the first row; none without a row
  QString Cell(int column = 0) const { return Cells.value(column); }
};

struct Question {
  QString Sql = {};
  QVariantMap Values = {};
  QString ErrorCaption = {};  // set: a failure is shown
};

// Kept until somebody changes the data, so that a look-up may stand in a list's painting.
Answer Ask(const Question& question) {
  static QHash<QString, Answer> kept;
  static const Connection* keptOf = nullptr;
  static qint64 keptAt = 0;
  if (!MainSession().Connected()) return {};
  Connection& database = MainSession().Database();
  const qint64 mark = database.DataMark();
  // The whole store goes at once, also when it has passed 100,000 answers, which bounds the memory
  // in a long session.
  if (keptOf != &database || keptAt != mark || kept.size() > 100'000) kept.clear();
  keptOf = &database;
  keptAt = mark;
  QString key = question.Sql;
  // The map yields its values sorted by name, so equal questions give equal keys. The zero
  // character keeps neighbours apart: without it "1", "23" and "12", "3" would share an answer.
  for (const QVariant& value : question.Values) key += QChar(0) + value.toString();
  if (const auto found = kept.constFind(key); found != kept.constEnd()) return *found;

  Query query;
  query.SetSql(question.Sql);
  query.Bind(question.Values);
  Answer answer;
  answer.Ran = ExecQuery(query, { .ShowError = !question.ErrorCaption.isEmpty(), .Caption = question.ErrorCaption });
  if (answer.Ran && !query.Empty()) {
    for (const Field* field : query.Fields()) answer.Cells << field->Text();
  }
  // "No row" is an answer and is kept; a failure is not, so the next call tries again.
  if (answer.Ran) kept[key] = answer;
  return answer;
}

// One code may stand for a row in each of several faculties and years: the user's own faculty and the newest year
// count.
Question RowOfCode(const QString& table, const QString& columns, const QString& code, const QString& condition = {}) {
  Question question{ "select " + columns + " from " + table + " where " + GetCodeTableKeyColumns(table).Key +
                         " = :CL_CODE" + condition,
                     { { "CL_CODE", code } } };
  const QStringList key =
      MainSession().Connected() ? MainSession().Database().PrimaryKey(table.toUpper()) : QStringList();
  // Ask reads just the first row, so the order decides. With a key of code, FAKULTA and SKR, the
  // rows own/2023, own/2024 and other/2025 give own/2024: the faculty is sorted before the year.
  QStringList order;
  if (key.contains("FAKULTA")) {
    order << "decode(FAKULTA, :CL_OWN_FACULTY, 0, 1)";
    question.Values["CL_OWN_FACULTY"] = CurrentFaculty;
  }
  if (key.contains("SKR")) order << "SKR desc";
  if (!order.isEmpty()) question.Sql += " order by " + order.join(", ");
  return question;
}

// ---- loading

QString AllRowsOf(const QString& name, const CodeTable& table) {
  const CodeTableColumns columns = GetCodeTableKeyColumns(name);
  // Valid codes sort first, expired ones second, marked ones last. Decode matches NULL with NULL,
  // which `=` would not. SYSDATE has a time of day, so one day is taken off: an end of 30 June
  // 00:00 still ranks 1 on 30 June at 15:00, in step with Validity. ReadRows takes the columns by
  // their position here.
  return "select " + columns.Key + "," + columns.Name + "," + columns.EnglishName + ",Neplatnost,DDo from " + name +
         " order by Decode(neplatnost, NULL, CASE WHEN ddo < SYSDATE - 1 THEN 2 ELSE 1 END, 3), " +
         (table.OrderByCode ? columns.Key : columns.Name);
}

// False: the user may not read the table. Any other failure throws: an empty list would refuse every code and print
// none.
bool ReadRows(const QString& name, CodeTable& table) {
  Query rows;
  rows.SetSql(AllRowsOf(name, table));
  try {
    RunQuery(rows, "Nelze načíst číselník " + name);
  } catch (const DbError& error) {
    constexpr int missing = 942, forbidden = 1031;
    // Oracle gives 942 also for a table that exists but on which the user has no right, so both
    // numbers lead to the same answer.
    if (error.Ora == missing || error.Ora == forbidden) return false;
    throw;
  }
  const std::vector<Field*> fields = rows.Fields();
  for (; !rows.Eof(); rows.Next()) {
    table.Codes << fields[0]->Text();
    table.Names << fields[1]->Text();
    table.EnglishNames << fields[2]->Text();
    table.Validity += Validity(fields[3]->Text(), fields[4]->AsDay());
  }
  return true;
}

// What was held so far stays until all rows are there.
void LoadCodeListRows(const QString& name, CodeTable& held, bool& report) {
  // Rows are gathered in a local table, so an exception leaves `held` untouched. The mark is taken
  // before the reading, so that FollowColleagues later notices a mark that changed meanwhile.
  CodeTable table{ .Title = held.Title,
                   .Held = held.Held,
                   .OrderByCode = held.OrderByCode,
                   .HasFaculty = held.HasFaculty,
                   .ForAllFaculties = held.ForAllFaculties,
                   .LookedAt = Clock().toSecsSinceEpoch(),
                   .Mark = MainSession().Database().DataMark() };
  const bool wholeUniversity = name == "FAKX";
  // FAKX is put together: the row for the whole university at place 0, then the rows of FAK if
  // there are several faculties. With one faculty nothing is read and it counts as readable.
  if (wholeUniversity) {
    table.Codes << InstallationCode;
    table.Names << "Celá VŠ";
    table.EnglishNames << QString();
    table.Validity = "0";
  }
  const bool read = wholeUniversity ? !IsMultiFaculty || ReadRows("FAK", table) : ReadRows(name, table);
  if (!read && std::exchange(report, false))
    ShowMsg("Tabulka " + name + " neexistuje nebo k ní uživatel nemá žádná práva");
  table.Readable = read;
  // The first of equal codes counts.
  for (int place = int(table.Codes.size()) - 1; place >= 0; --place) table.Places[table.Codes[place]] = place;
  held = std::move(table);
}

void ReadAgain(const QString& name) {
  bool report = false;
  try {
    LoadCodeListRows(name, tables[name], report);
  } catch (const DbError&) {  // what was held stays
  }
}

// An officer's code goes on under the name of the next one. Letters of a program that has been open since the morning,
// or for days, must not name the former.
void FollowColleagues(const QString& name, const CodeTable& held) {
  constexpr qint64 kSeconds = 300;
  const qint64 now = Clock().toSecsSinceEpoch();
  // Looked after at 8:00:00, the held rows are next compared at 8:05:00. The absolute value keeps
  // a clock that was set back from stopping the comparison until it catches up.
  if (std::abs(now - held.LookedAt) < kSeconds || !MainSession().Connected()) return;
  tables[name].LookedAt = now;  // also when the reading fails: names are asked for by each painted cell
  if (held.Mark != MainSession().Database().DataMark()) ReadAgain(name);
}

// Where a held table has the code; -1 = nowhere. One that a colleague has added since the login is read with the whole
// table: else letters would print "???" in its place, and the record that has it could not be saved.
int PlaceOf(const QString& table, const CodeTable& held, const QString& code) {
  const QString name = table.toUpper();
  // Must come before the search: it may replace the rows, and a place found earlier would point
  // into the old ones.
  if (held.Readable) FollowColleagues(name, held);
  const int place = held.Places.value(code, -1);
  if (place >= 0 || code.isEmpty() || !held.Readable || name == "FAKX") return place;
  // A key that only counts as equal ("01" and 1) would be sought in vain, and the table read for each painted cell.
  if (Ask(RowOfCode(name, GetCodeTableKeyColumns(name).Key, code)).Cell() != code) return -1;
  ReadAgain(name);
  return held.Places.value(code, -1);
}

QChar StoredValidity(const QString& table, const QString& code) {
  // The date is fetched as text in a fixed form, so that parsing it does not depend on the
  // session's date format. An empty DDO becomes an invalid date, which Validity takes as no end.
  Question question = RowOfCode(table.toUpper(), "NEPLATNOST, TO_CHAR(DDO, 'YYYY-MM-DD')", code);
  question.ErrorCaption = "chyba dohledání kódu v číselníku";
  const Answer row = Ask(question);
  return row.Cells.isEmpty() ? QChar('9') : Validity(row.Cell(), QDate::fromString(row.Cell(1), Qt::ISODate));
}

QSet<QString> TablesWithFaculty() {
  Query columns;
  columns.SetSql("select TABLE_NAME from sys.all_tab_cols where OWNER = 'STDOWNER' and COLUMN_NAME = 'FAKULTA'");
  QSet<QString> names;
  RunQuery(columns, "Nelze načíst číselníky");
  for (; !columns.Eof(); columns.Next()) names << columns["TABLE_NAME"].Text();
  return names;
}

// ---- names

QString NameOfCode(const QString& table, const QString& code, bool english) {
  // AKRFDOPARAM is asked for even if TABNUM does not list it, and without the message about a
  // missing table.
  const bool alwaysQueried = table.compare("AKRFDOPARAM", Qt::CaseInsensitive) == 0;
  const CodeTable* found = alwaysQueried ? nullptr : Find(table);
  if (found && found->Held) {
    if (code.isEmpty()) return {};
    const int place = PlaceOf(table, *found, code);
    if (place < 0) return "??? " + code;
    return english && !found->EnglishNames[place].isEmpty() ? found->EnglishNames[place] : found->Names[place];
  }
  if (!found && !alwaysQueried) {
    TellMissing(table);
    return {};
  }
  if (code.isEmpty()) return {};
  const QString name = table.toUpper();
  const CodeTableColumns columns = GetCodeTableKeyColumns(name);
  const Answer row = Ask(RowOfCode(name, english ? columns.EnglishName + "," + columns.Name : columns.Name, code));
  if (row.Cells.isEmpty()) return "??? " + code;
  return english && row.Cell().isEmpty() ? row.Cell(1) : row.Cell();
}

}  // namespace

void LoadCodeListMetadata(const QString& programColumn) {
  UnbindAllCodeLists();
  tables.clear();
  toldMissing.clear();
  loaded = false;
  Query rows;
  rows.SetSql("select TTABJMENO, TTYPNUM, TTABNAZEV from TABNUM where " + programColumn + " >= '0' order by TTYPNUM");
  RunQuery(rows, "Nelze načíst číselníky");
  const QSet<QString> withFaculty = TablesWithFaculty();
  QStringList held, statements;
  for (; !rows.Eof(); rows.Next()) {
    const QString name = rows["TTABJMENO"].Text().toUpper();
    // The letter carries two settings: its kind says whether the table is held, its case how it is
    // sorted. 'i' is held and ordered by code, 'I' held and ordered by name, 'E' and 'F' are known
    // but queried. Other letters leave the table unknown.
    const QChar type = rows["TTYPNUM"].AsLetter(), kind = type.toUpper();
    if (!QString("EFIJS").contains(kind)) continue;
    CodeTable& table = tables[name];
    table = { .Title = rows["TTABNAZEV"].Text(),
              .Held = kind == 'I' || kind == 'J' || kind == 'S',
              .OrderByCode = type.isLower(),
              .HasFaculty = withFaculty.contains(name),
              .ForAllFaculties = kind == 'J' };
    if (!table.Held) continue;
    held << name;
    statements << AllRowsOf(name, table);
  }
  // Gets the same texts that ReadRows will run, in the order of the loop below, and lives until
  // that loop has ended.
  const ReadAhead ahead(MainSession().Database(), statements);
  bool report = true;
  for (const QString& name : held) LoadCodeListRows(name, tables[name], report);
  loaded = true;
}

void ReloadCachedCodeList(const QString& table) {
  const auto found = tables.find(table.toUpper());
  if (found == tables.end() || !found->Held) return;
  bool report = true;
  try {
    LoadCodeListRows(found.key(), *found, report);
  } catch (const DbError& error) {  // the row is saved; the list shows it from the next reading on
    ShowMsg(error.Text);
    return;
  }
  RefillCodeListCombos(table);
}

void ForgetCodeLists() {
  UnbindAllCodeLists();
  tables.clear();
  loaded = false;
}

QString GetCodeName(const QString& table, const QString& code) { return NameOfCode(table, code, false); }
QString GetCodeNameEn(const QString& table, const QString& code) { return NameOfCode(table, code, true); }

QString GetCharCodeName(const QString& text, const QString& table, int position, bool english) {
  const QChar code = GetCharAt(text, position);
  return code.isNull() ? QString() : NameOfCode(table, code, english);
}

QString GetCodeNameForFaculty(const QString& table, const QString& faculty, const QString& code) {
  if (!IsQueried(table)) {
    TellMissing(table);
    return {};
  }
  if (code.isEmpty()) return {};
  const QString name = table.toUpper();
  // Nvl lets rows without a faculty pass for a given one. An empty faculty finds nothing, since in
  // Oracle an empty text is NULL and equals nothing.
  Question question =
      RowOfCode(name, GetCodeTableKeyColumns(name).Name, code, " and Nvl(FAKULTA, :CL_FACULTY) = :CL_FACULTY");
  question.Values["CL_FACULTY"] = faculty;
  const Answer row = Ask(question);
  return row.Cells.isEmpty() ? "??? " + code + "/" + faculty : row.Cell();
}

QString GetCodeByAbbreviation(const QString& table, const QString& faculty, const QString& abbreviation) {
  if (!IsQueried(table)) {
    TellMissing(table);
    return {};
  }
  if (abbreviation.trimmed().isEmpty()) return {};
  const QString name = table.toUpper();
  Question question{ "select " + GetCodeTableKeyColumns(name).Key + " from " + name +
                         " where ZKRATKA = :CL_ABBREVIATION",
                     { { "CL_ABBREVIATION", abbreviation.trimmed() } } };
  // Left out for an empty faculty, where the condition would refuse all rows.
  if (!faculty.trimmed().isEmpty()) {
    question.Sql += " and Nvl(FAKULTA, :CL_FACULTY) = :CL_FACULTY";
    question.Values["CL_FACULTY"] = faculty.trimmed();
  }
  const Answer row = Ask(question);
  return row.Cells.isEmpty() ? "???" : row.Cell();
}

QString GetCodeListColumn(const QString& table, const QString& code, const QString& column) {
  // The statement is tried first, whatever the table; the reasons are looked for only when it
  // fails. A code without a row gives an empty text and no message.
  const Answer row = Ask(RowOfCode(table, column, code));
  if (row.Ran) return row.Cell();
  if (!IsQueried(table)) {
    TellMissing(table);
  } else if (MainSession().Connected() && FirstTime(table + '.' + column) && !TableColumnExists(table, column)) {
    ShowMsg("V číselníku " + table + " chybí sloupec " + column + ".");
  }
  return {};
}

QString GetCodeListColumnWhere(const QString& table, const QString& code, const QString& column,
                               const Where& condition) {
  // The brackets keep an "or" of the condition from widening the comparison with the code: "A = 1
  // or B = 2" would otherwise let in rows of other codes.
  Question question =
      RowOfCode(table, column, code, condition.Text.isEmpty() ? QString() : " and (" + condition.Sql() + ")");
  // These replace values of the same name, so a condition must not use CL_CODE or CL_OWN_FACULTY
  // itself.
  question.Values.insert(condition.Values);
  const Answer row = Ask(question);
  if (!row.Ran && !IsQueried(table)) TellMissing(table);
  return row.Cell();
}

QString GetFdoparamColumnById(const QString& column, const QString& fid) {
  if (column.isEmpty() || fid.isEmpty()) return "#####";
  return Ask({ "select " + column + " from FDOPARAM where FID = :CL_FID", { { "CL_FID", fid } } }).Cell();
}

QString GetFdoparamColumn(const QString& column, const ProgrammeKey& programme) {
  const QStringList codes = { programme.Faculty, programme.Kind, programme.Form, programme.Field };
  // The order of the tests decides: "#####" in a code wins even over a given Fid, the Fid wins
  // over the codes, and one empty code of the four ends without a statement.
  if (column.isEmpty() || codes.contains("#####")) return "#####";
  if (!programme.Fid.isEmpty()) return GetFdoparamColumnById(column, programme.Fid);
  if (codes.contains(QString())) return {};
  return Ask({ "select " + column +
                   " from FDOPARAM where FAKULTA = :CL_FACULTY and DRUH = :CL_KIND and FST = :CL_FORM"
                   " and OBOR = :CL_FIELD",
               { { "CL_FACULTY", programme.Faculty },
                 { "CL_KIND", programme.Kind },
                 { "CL_FORM", programme.Form },
                 { "CL_FIELD", programme.Field } } })
      .Cell();
}

QChar GetCodeValidity(const QString& table, const QString& code) {
  if (code.isEmpty()) return '9';
  if (const CodeTable* held = FindHeld(table)) {
    const int place = PlaceOf(table, *held, code);
    return place < 0 ? QChar('9') : held->Validity[place];
  }
  return StoredValidity(table, code);
}

QChar ValidityOfEntry(const QString& table, const QString& code) {
  const QChar known = GetCodeValidity(table, code);
  const CodeTable* held = FindHeld(table);
  if (known == '9' || !held || table.compare("FAKX", Qt::CaseInsensitive) == 0) return known;
  const QChar now = StoredValidity(table, code);
  // '9' may come from a failed statement, so it does not overrule the held row. Held '0' and
  // stored '2' lead to a reading of the table and the answer '2', also when that reading fails.
  if (now == known || now == '9') return known;
  ReadAgain(table.toUpper());
  return now;
}

QChar GetCodeValidity(const QString& table, const TComboBox& combo, int index) {
  if (!FindHeld(table)) return '9';
  const QString code = combo.Data(index).toString();
  // LoadCodeListRows adds the code of the whole university to FAKX, not to FAK, so it is taken as
  // valid here without a search.
  const bool wholeUniversity = table.compare("FAK", Qt::CaseInsensitive) == 0 && code == InstallationCode;
  return wholeUniversity ? QChar('0') : GetCodeValidity(table, code);
}

bool CodeExists(const CodeQuestion& question) {
  if (question.Code.isEmpty()) return !question.Required;
  const QString name = question.Table.toUpper(), faculty = question.Faculty.trimmed();
  const CodeTable* table = Find(name);
  // Memory can answer only when neither a condition nor a faculty has to narrow the rows, because
  // the held rows keep no faculty.
  if (table && table->Held && question.Condition.Text.isEmpty() && (!table->HasFaculty || faculty.isEmpty()))
    return PlaceOf(name, *table, question.Code) >= 0;
  // Program 'K' may ask for tables that are not listed; there the statement decides.
  if (!table && RunningProgram != 'K') {
    if (question.ReportErrors) ShowStdMsg(5, question.Table);
    return false;
  }
  const QString key = GetCodeTableKeyColumns(name).Key;
  Question rows{ "select " + key + " from " + name + " where " + key + (question.Like ? " like " : " = ") + ":CL_CODE",
                 question.Condition.Values };
  rows.Values["CL_CODE"] = question.Code;
  if (question.ValidOn.isValid()) {
    rows.Sql += " and (DDO is null or DDO >= :CL_DAY)";
    rows.Values["CL_DAY"] = question.ValidOn;
  }
  // The column is checked first, as the statement would fail without it; shared buildings and
  // rooms are found whatever their faculty.
  if (IsMultiFaculty && !faculty.isEmpty() && HasFacultyColumn(name) && !IgnoresFacultyForRooms(name)) {
    rows.Sql += " and Nvl(FAKULTA, :CL_FACULTY) = :CL_FACULTY";
    rows.Values["CL_FACULTY"] = faculty;
  }
  if (!question.Condition.Text.isEmpty()) rows.Sql += " and (" + question.Condition.Sql() + ")";
  const Answer row = Ask(rows);
  if (!row.Ran && question.ReportErrors) ShowStdMsg(21, question.Table);
  return !row.Cells.isEmpty();
}

bool IsCodeListsLoaded() { return loaded; }

bool IsCachedCodeList(const QString& table) {
  const CodeTable* found = FindHeld(table);
  return found && !found->ForAllFaculties;
}

bool IsKnownCodeList(const QString& table) { return Find(table); }

QString CodeListTitle(const QString& table) {
  const CodeTable* found = Find(table);
  return found ? found->Title : QString();
}

bool IsOrderedByCode(const QString& table) {
  const CodeTable* found = Find(table);
  return found && found->OrderByCode;
}

bool HasFacultyColumn(const QString& table) {
  const CodeTable* found = Find(table);
  return found ? found->HasFaculty : TableColumnExists(table.toUpper(), "FAKULTA");
}

bool HasFacultyKey(const QString& table) { return !Find(table) && TableColumnExists(table.toUpper(), "FAKULTA"); }

bool IgnoresFacultyForRooms(const QString& table) {
  return SameCode(Settings().SharedRoomsFacultyCode, CurrentFaculty) &&
         (table.compare("BUDOVA", Qt::CaseInsensitive) == 0 || table.compare("MISTN", Qt::CaseInsensitive) == 0);
}

// The member pointer picks the list, so codes and names take the same path and stay parallel, the
// empty last item included. That item is added to a copy, not to the held rows.
static QStringList HeldList(const QString& table, QStringList CodeTable::*list, bool required) {
  const CodeTable* held = FindHeld(table);
  if (!held) ShowStdMsg(5, table);
  QStringList items = held ? held->*list : QStringList();
  if (!required) items << QString();
  return items;
}

QStringList GetCachedCodes(const QString& table, bool required) { return HeldList(table, &CodeTable::Codes, required); }
QStringList GetCachedNames(const QString& table, bool required) { return HeldList(table, &CodeTable::Names, required); }
