// Builds the conditions that many windows share. Values always travel beside the text.
#pragma once
#include "common/sql/row_helpers.h"
#include "shell/agenda_tables.h"

struct RecordId {
  QVariant Id = {};
  QVariant PersonId = {};  // tbHIST only: also the person's own history
};
Where MakeIdWhere(tCo table, const RecordId& record);  // an empty id finds rows without one
// The same as a line "where …" with its values; conditions may follow it.
void AddIdWhere(tCo table, Query& query, const RecordId& record);

// Joins the two by "and". An OR stays inside its own condition, and a bind name that is taken by another value is
// changed.
void AddCondition(Where& where, const Where& condition);

// Rows of the study-plan tables that hold in an academic year; 0 = in any, so the first column is only filled.
QString MakeValidityCondition(int year, const QString& fromColumn = "VPLATIOD", const QString& toColumn = "VPLATIDO");
// A subject (none = all) in the year. Groups: C from other schools, M these and small groups, both with plain subjects;
// P plain subjects and those from other schools, Q plain ones, S small groups, any other letter everything.
Where MakeSubjectCondition(const QString& subject, int year, QChar group);

// On a key between the first and the last of the listed, so that a short list reads few rows. `listed` is not empty.
QString BetweenListed(const QString& key, const QSet<QString>& listed);

struct OuterJoin {
  QString From, Where;  // to be added to the statement's own
};
OuterJoin AddOuterJoin(const QString& table, const QString& column, const QString& columnOfTable);

enum class Match {
  BeginsWith,
  Contains,
  OneOf,  // the value is what stands between the brackets: a list or a SELECT written by the program
  Equals
};
struct SearchCondition {
  QString Column = {}, Value = {};
  Match Kind = Match::Contains;
  bool Exact = false;  // else without regard to case and accents
};
void AddSearchCondition(Where& where, const SearchCondition& search);  // joined by "and"; % and _ stay as typed
QString NormalizeSearchText(const QString& text, bool keep);  // trimmed; unless keep, in capitals without accents

// May the role edit records of another department than its own? Kinds: L web logins, P and R records that the faculty
// may keep apart by departments.
bool MayEditOtherDepartment(QChar kind, const QString& department);

QString GetApplicationOrStudyTable(bool applications);
QString GetConcatOperator();
QString SqlNullNumber();
bool SqlContains(const Query& query, const QString& text);  // without regard to case
