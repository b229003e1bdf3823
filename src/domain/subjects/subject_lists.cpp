/*
 * Turns groups of subjects into the subjects they contain. A group is a row of POVINN with
 * PSKUPINA filled in: kind "V" is defined by attributes in PATRIB, and other kinds list their
 * members in PSKUP. ExpandSubjectList replaces the groups in a list in place, and
 * OpenSubjectsOfAttributeGroup can also be used alone to get the members as an open query.
 */
#include "domain/subjects/subject_lists.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "shell/message_window.h"

QStringList SplitFixedWidth10(const QString& text) {
  QStringList codes;
  // The last piece may be shorter than ten characters. Ten blanks inside the text give an empty
  // code, so positions are kept.
  for (int at = 0; at < text.size(); at += 10) codes << text.mid(at, 10).trimmed();
  return codes;
}

// False after an error, which the user has seen.
static bool FindMembers(const QString& group, const QString& kind, int year, QStringList& members) {
  Query query;
  if (kind == "V") {
    if (!OpenSubjectsOfAttributeGroup(query, { .Code = group, .Year = year })) return false;
  } else {
    query.SetSql("select PSPOVINN POVINN from PSKUP where POVINN = :SUBJECT and " +
                 MakeValidityCondition(year, "PSOD", "PSDO") + " order by PSMARX");
    query.Params["SUBJECT"].Value = group;
    if (!ExecQuery(query, { .Caption = "Nepodařilo se otevřít dotaz na malou skupinu" })) return false;
  }
  for (; !query.Eof(); query.Next()) members << query["POVINN"].Text();
  return true;
}

// Members are added at the end of the list and so are examined in their turn, which resolves
// groups within groups. If G1 holds A and G2, and G2 holds G1 and B, the list goes from G1 to A,
// G2 and then to A, B.
void ExpandSubjectList(QStringList& subjects, int year) {
  QStringList expanded;  // groups may contain each other
  for (int at = 0; at < subjects.size();) {
    // The trimmed code is written back, so the caller's entries are shortened to ten characters
    // too.
    const QString code = subjects[at] = subjects[at].left(10).trimmed();
    Query subject;
    subject.SetSql("select PSKUPINA from POVINN where POVINN = :SUBJECT and " + MakeValidityCondition(year));
    subject.Params["SUBJECT"].Value = code;
    const bool read = ExecQuery(subject, { .Caption = "Nepodařilo se otevřít 1. dotaz do POVINN" });
    if (read && subject.Empty()) ShowMsg(QString("Nenalezena povinnost \"%1\" pro akad. rok %2").arg(code).arg(year));
    const QString kind = read && !subject.Empty() ? subject["PSKUPINA"].Text() : QString();
    QStringList members;
    // Plain subjects, unknown codes and groups whose reading failed stay in the list. A group met
    // a second time is not read again, only removed.
    if (kind.isEmpty() || (!expanded.contains(code) && !FindMembers(code, kind, year, members))) {
      ++at;
      continue;
    }
    expanded << code;
    // The position is not advanced, because the next entry has moved into this place.
    subjects.removeAt(at);
    for (const QString& member : members) {
      if (!subjects.contains(member) && !expanded.contains(member)) subjects << member;
    }
  }
}

// A subject belongs to the group when it has every pair of FAKULTA and PATRTYP that the group has.
// False also means a group without attributes, not just a failed query.
bool OpenSubjectsOfAttributeGroup(Query& query, const AttributeGroup& group) {
  const QString valid = MakeValidityCondition(group.Year, "PATROD", "PATRDO");
  Query attributes;
  attributes.SetSql("select distinct FAKULTA, PATRTYP from PATRIB where POVINN = :SUBJECT and " + valid);
  attributes.Params["SUBJECT"].Value = group.Code;
  if (!ExecQuery(attributes, { .Caption = "Nepodařilo se otevřít dotaz na předměty velké skupiny..." })) return false;
  if (attributes.Empty()) {
    const QString text = group.Code + "- skupina nemá žádné atributy!!!";
    TellOrCollect(text, group.Errors);
    if (group.SecondErrors) *group.SecondErrors << text;
    return false;
  }

  // The caller's query may have been used before, and its old parameters must not mix with the
  // numbered ones added below.
  query.Close();
  query.Params = {};
  QStringList conditions;
  for (; !attributes.Eof(); attributes.Next()) {
    const QString number = QString::number(conditions.size());
    conditions << "A.FAKULTA = :FACULTY_" + number + " and A.PATRTYP = :TYPE_" + number;
    query.Params["FACULTY_" + number].Value = attributes["FAKULTA"].Value();
    query.Params["TYPE_" + number].Value = attributes["PATRTYP"].Value();
  }
  // The subquery counts only pairs that the group has, so further attributes of a subject do no
  // harm. For a group with three pairs, a subject with two of them is left out. Groups themselves
  // are excluded by the empty PSKUPINA.
  query.Sql = {
    "select POVINN" + (group.ExtraColumns.isEmpty() ? "" : ", " + group.ExtraColumns) + " from POVINN P",
    " where PSKUPINA is null and " + MakeValidityCondition(group.Year),
    QString(" and %1 = (select count(distinct A.FAKULTA || ' ' || A.PATRTYP) from PATRIB A").arg(conditions.size()),
    " where A.POVINN = P.POVINN and " + valid + " and (" + conditions.join(" or ") + "))", " order by POVINN"
  };
  return ExecQuery(query, { .Caption = "Nepodařilo se otevřít dotaz na předměty velké skupiny..." });
}

// An empty result can mean an empty column, no subject valid in that year or a failed query, which
// is not shown to the user. The column name becomes part of the SQL text.
QString GetSubjectField(const QString& subject, int year, const QString& column) {
  Query query;
  query.SetSql("select " + column + " from POVINN where POVINN = :SUBJECT and " + MakeValidityCondition(year));
  query.Params["SUBJECT"].Value = subject.trimmed();
  return ExecQuery(query, { .ShowError = false }) && !query.Empty() ? query.Fields()[0]->Text() : QString();
}
