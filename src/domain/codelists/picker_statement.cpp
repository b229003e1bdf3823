/*
 * Puts together the select behind the picker's list, without running it. PickerStatement collects
 * the conditions of faculty, search, restriction and offered rows in one Where, whose text and
 * bound values have to stay together. The helpers add their values to that same Where but return
 * their text, so the caller decides where it goes.
 */
#include "domain/codelists/picker_statement.h"

#include "common/sql/code_table_columns.h"
#include "common/sql/sql_conditions.h"
#include "shell/session_state.h"

// Adds no brackets, so a condition containing an "or" must bring its own.
static void And(QString& conditions, const QString& condition) {
  if (!condition.isEmpty()) conditions += (conditions.isEmpty() ? "" : " and ") + condition;
}

// The code of the whole installation counts as no single faculty.
static bool IsOneFaculty(const QString& faculty) { return !faculty.isEmpty() && faculty != InstallationCode; }

// Gives a subquery and leaves where.Text alone. Without a single faculty it takes the codes of all
// faculties.
QString MostUsedCodes(const QString& table, const QString& faculty, Where& where) {
  where.Values["USED_TABLE"] = table;
  if (!IsOneFaculty(faculty)) return "select NKFKOD from NUMKODFAK where NKFNUM = :USED_TABLE";
  where.Values["USED_FACULTY"] = faculty;
  return "select NKFKOD from NUMKODFAK where NKFNUM = :USED_TABLE and NKFFAK = :USED_FACULTY";
}

// The conditions before the "*" are about the programmes that have the field of study, those behind it about the field.
static QString OfProgrammes(const PickerList& list, Where& where) {
  // "TYP = 1*KOD > 5" gives "TYP = 1" for the programmes and "KOD > 5" for the fields; without a
  // star everything is about the programmes.
  QString programmes = list.Restriction.Sql().section('*', 0, 0);
  const QString fields = list.Restriction.Sql().section('*', 1);
  if (IsOneFaculty(list.Faculty)) {
    where.Values["PROGRAMME_FACULTY"] = list.Faculty;
    // A programme without a faculty passes for every faculty.
    programmes = "Nvl(FAKULTA, :PROGRAMME_FACULTY) = :PROGRAMME_FACULTY" +
                 (programmes.isEmpty() ? QString() : " and (" + programmes + ")");
  }
  QString conditions;
  if (!programmes.isEmpty()) And(conditions, "KOD in (select OBOR from FDOPARAM where " + programmes + ")");
  if (!fields.isEmpty()) And(conditions, "(" + fields + ")");
  return conditions;
}

Where PickerStatement(const PickerList& list) {
  const CodeTableColumns columns = GetCodeTableKeyColumns(list.Table);
  Where where;
  where.Values = list.Restriction.Values;
  if (IsMultiFaculty && list.OfFaculty && !list.Faculty.isEmpty()) {
    where.Text = "Nvl(FAKULTA, :LIST_FACULTY) = :LIST_FACULTY";
    where.Values["LIST_FACULTY"] = list.Faculty;
  }
  if (!list.CodeBegins.isEmpty())
    AddSearchCondition(where,
                       { .Column = columns.Key, .Value = list.CodeBegins, .Kind = Match::BeginsWith, .Exact = true });
  if (!list.NameHolds.isEmpty())
    AddSearchCondition(where, { .Column = columns.Name, .Value = list.NameHolds, .Exact = list.Exact });
  if (!list.Column.isEmpty() && !list.ColumnHolds.isEmpty())
    AddSearchCondition(where, { .Column = list.Column, .Value = list.ColumnHolds, .Exact = list.Exact });

  if (list.OfProgrammes) {
    And(where.Text, OfProgrammes(list, where));
  } else if (!list.Restriction.Text.isEmpty()) {
    And(where.Text, "(" + list.Restriction.Sql() + ")");
  }

  QString offered;
  if (list.MostUsed) And(offered, columns.Key + " in (" + MostUsedCodes(list.Table, list.Faculty, where) + ")");
  // A row is valid through its last day: with DDO at midnight of 5 May it is offered until that
  // day ends. An empty DDO never expires.
  if (!list.AlsoInvalid && list.HasValidity) And(offered, "NEPLATNOST is null and Nvl(DDO, sysdate) > sysdate - 1");
  if (!offered.isEmpty() && !list.StartCode.isEmpty()) {
    // The starting code stays in the list even if it is invalid or seldom used, so the picker can
    // stand on it. The conditions of faculty, search and restriction still apply to it.
    offered = "(" + offered + " or " + columns.Key + " = :START_CODE)";
    where.Values["START_CODE"] = list.StartCode;
  }
  And(where.Text, offered);

  // Sorts valid rows first as 1, then those past their DDO as 2, then those with NEPLATNOST filled
  // as 3. An empty ddo fails the comparison and falls to 1.
  const QString validFirst =
      list.HasValidity ? "Decode(neplatnost, NULL, CASE WHEN ddo < SYSDATE - 1 THEN 2 ELSE 1 END, 3), " : "";
  where.Text = "select * from " + list.Table + (where.Text.isEmpty() ? "" : " where " + where.Text) + " order by " +
               validFirst +
               (!list.Sort.isEmpty() ? list.Sort
                : list.ByName        ? columns.Name
                                     : columns.Key);
  return where;
}
