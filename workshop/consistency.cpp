// Names the rows of a database that contradict themselves, by the rules of src/database/consistency.sql.
//   workshop consistency DATABASE     a file, or the address of a server's database as in docs/server.md
#include "database/consistency.h"
#include "platform/sql/connection.h"
#include "workshop/tools.h"

int CheckConsistency(const QStringList& arguments) {
  constexpr qsizetype kShown = 20;
  if (arguments.size() != 1) throw Error("workshop consistency DATABASE");
  const std::unique_ptr<Connection> database = Connection::Open(arguments[0], { .ReadOnly = true });
  bool sound = true;
  for (const ConsistencyRule& rule : ConsistencyRules()) {
    QStringList rows;
    try {
      rows = Contradictions(*database, rule);
    } catch (const DbError& error) {
      rows << "cannot be checked: " + error.Text;
    }
    if (rows.isEmpty()) continue;
    sound = false;
    std::printf("%s (%s)\n", qUtf8Printable(rule.Sentence), qUtf8Printable(rule.Name));
    for (const QString& row : rows.first(std::min(rows.size(), kShown))) std::printf("  %s\n", qUtf8Printable(row));
    if (rows.size() > kShown) std::printf("  and %lld more\n", (long long)(rows.size() - kShown));
  }
  return sound ? 0 : 1;
}
