// The short way to run a statement. The text is plain Oracle SQL and its values are bound by name:
//
//   for (Dataset& row : Rows("select SROC from STUDIUM where SOIDENT = :ID order by SIDENT", { { "ID", person } })) …
//   QueryRows study = Rows("select * from STUDIUM where SIDENT = :ID", { { "ID", id } });  // study["SROC"], Empty()
//   const int year = Value("select SROC from STUDIUM where SIDENT = :ID", { { "ID", id } }).toInt();
//   Change("update STUDIUM set SROC = :ROC where SIDENT = :ID", { { "ROC", 2 }, { "ID", id } }, "Chyba postupu");
//
// A statement that fails writes the error file and throws a DbError headed by the caption ("Chyba" when it is empty).
// No message is shown, so these calls are safe inside a transaction, and a failure never looks like an empty answer.
#pragma once
#include "platform/data/query.h"

// An opened query that stands on its first row. A range-for walks it from the first row.
class QueryRows : public Query {
 public:
  QueryRows(const QString& sql, const QVariantMap& values, const QString& caption);

  struct Cursor {
    Dataset& Walked;
    Dataset& operator*() const { return Walked; }
    void operator++() const { Walked.Next(); }
    bool operator!=(std::default_sentinel_t) const { return !Walked.Eof(); }
  };
  Cursor begin();
  std::default_sentinel_t end() const { return {}; }
};

QueryRows Rows(const QString& sql, const QVariantMap& values = {}, const QString& caption = {});

// Returns the first cell of the first row; the variant is null for NULL and when there is no row.
QVariant Value(const QString& sql, const QVariantMap& values = {}, const QString& caption = {});

// Runs a statement that writes, or a block, and returns the number of rows changed. When the values are QVariantLists
// of one length, the statement runs once for each place in them.
int Change(const QString& sql, const QVariantMap& values = {}, const QString& caption = {});
