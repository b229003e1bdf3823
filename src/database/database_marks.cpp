/*
 * Computes numbers that identify the embedded scripts, and reads the ones stored in a database for
 * comparison. Scripts are stripped of comments and layout, then digested together, and the digest
 * is cut down to a positive int.
 */
#include "database/database_marks.h"

#include <QCryptographicHash>
#include <QtEndian>

#include "database/embedded_texts.h"
#include "database/mended_texts.h"
#include "database/row_triggers.h"
#include "platform/sql/connection.h"

// Outside literals blanks, line ends and comments go: "a  = 'x  y' -- z" becomes "a='x  y'". A
// doubled quote switches inLiteral off and on again, so the literal goes on.
static QByteArray WithoutLayout(std::string_view script) {
  QByteArray text;
  bool inLiteral = false, inComment = false;
  for (size_t at = 0; at < script.size(); ++at) {
    const char c = script[at];
    inComment = c != '\n' && (inComment || (!inLiteral && script.substr(at, 2) == "--"));
    if (inComment) continue;
    inLiteral ^= c == '\'';
    // As uchar, since the bytes of accented letters may be negative as char and would be dropped.
    if (inLiteral || uchar(c) > ' ') text += c;
  }
  return text;
}

static int MarkOf(std::initializer_list<std::string_view> folders, const QByteArray& more = {}) {
  QCryptographicHash digest(QCryptographicHash::Sha256);
  digest.addData(WithoutLayout(more.constData()));
  for (const std::string_view folder : folders) {
    for (const EmbeddedText& script : EmbeddedTexts()) {
      if (std::string_view(script.Name).starts_with(folder)) digest.addData(WithoutLayout(script.Text));
    }
  }
  // The shift clears the sign bit and the last bit is set: 0x80000000 becomes 0x40000001.
  return int(qFromBigEndian<quint32>(digest.result().constData()) >> 1 | 1);  // never 0
}

static QByteArray RowTriggerTexts() {
  QStringList texts;
  for (const RowTrigger& trigger : RowTriggers()) {
    texts << trigger.Name << trigger.Table << trigger.Columns << trigger.Statements;
  }
  return texts.join("\n;").toUtf8();
}

int SchemaMark() {
  // Computed once for the process, unlike DemoMark, which digests its scripts at each call.
  static const int mark = MarkOf({ "schema/" }, RowTriggerTexts() + MarkOfMendedTexts());
  return mark;
}

int DemoMark() { return MarkOf({ "seed/", "demo/" }); }

DatabaseMarks ReadMarks(Connection& database) {
  try {
    ParamList none;
    // max() gives one row even from an empty table, so row 0 can be read.
    const std::shared_ptr<RowSet> row =
        database.Run("select max(SCHEMA_MARK), max(DEMO_MARK) from DATABASE_MARKS", none).Rows;
    return { row->Value(0, 0).toInt(), row->Value(0, 1).toInt() };
  } catch (const DbError& error) {
    // 942 is Oracle's number for a table that does not exist: such a database has no marks and
    // gives zeros. Other errors go on to the caller.
    if (error.Ora != 942) throw;
    return {};
  }
}
