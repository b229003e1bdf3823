/*
 * Keeps the list of row triggers and turns their Oracle statements into the body of a trigger for
 * a file or a server. TriggerBody translates each statement with the given catalogue, and
 * WithColumns then replaces the numbered binds by columns of the changed row. The engine decides
 * what becomes of a query: a server runs it for its locks, a file leaves it out.
 */
#include "database/row_triggers.h"

#include <QRegularExpression>

#include "platform/sql/catalogue.h"
#include "platform/sql/emitter.h"

// A fee follows its instalments while the switch Instalments is on. One that is not collected keeps its states.
static const RowTrigger kPaidSums{ .Name = "POPSPLATKY_SUMS",
                                   .Table = "POPSPLATKY",
                                   .Columns = { "STAV", "UHRAZENO", "DUHRAZENO", "DSPLACENO", "DSPLATNOSTI" },
                                   .Statements = { "select 1 from POPLATKY where ID = :ROW_IDPOP for update", R"(
    update POPLATKY
       set (POCETSPLATEK, MINDSPLATNOSTI_NEUHRSPLAT, MAXDSPLATNOSTI_SPLATEK, UHRAZENO, DUHRAZENO, SP1SPLACENO, STAV,
            SP1STAV, SP1STAVPOV) = (
           select N, FIRST_OPEN, LAST_DUE,
                  decode(N, 0, POPLATKY.UHRAZENO, PAID), decode(N, 0, POPLATKY.DUHRAZENO, PAID_ON),
                  case when N = 0 then POPLATKY.SP1SPLACENO when UNPAID = 0 then SETTLED end,
                  case when N > 0 and POPLATKY.STAV in ('S', 'F') and nvl(POPLATKY.SP1STAV, 'S') in ('S', 'Z')
                       then decode(UNPAID, 0, 'F', 'S') else POPLATKY.STAV end,
                  case when N > 0 and POPLATKY.SP1STAV in ('S', 'Z') then decode(UNPAID, 0, 'Z', 'S')
                       else POPLATKY.SP1STAV end,
                  case when N = 0 or UNPAID > 0 then POPLATKY.SP1STAVPOV end
             from (select count(*) N, round(nvl(sum(s.UHRAZENO), 0), 2) PAID, max(s.DUHRAZENO) PAID_ON,
                          max(nvl(s.DSPLACENO, s.DUHRAZENO)) SETTLED, max(s.DSPLATNOSTI) LAST_DUE,
                          count(case when nvl(s.STAV, '-') <> 'F' then 1 end) UNPAID,
                          min(case when nvl(s.STAV, '-') <> 'F' then s.DSPLATNOSTI end) FIRST_OPEN
                     from POPSPLATKY s
                    where s.IDPOP = :ROW_IDPOP))
     where ID = :ROW_IDPOP
       and exists (select 1 from KVIRREAL where KVIR_ID = 15010 and KROK = 1 and KVIRREAL.STAV = 'A'))" } };

// The list is built at the first call and then shared. A trigger takes effect only once it is
// named here.
const std::vector<RowTrigger>& RowTriggers() {
  static const std::vector<RowTrigger> all = { kPaidSums };
  return all;
}

// The places of the binds become the columns of the row; texts and names in quotes stay as they are.
static QString WithColumns(const Translation& plan, const QString& row) {
  // The quoted alternatives come first, so that a question mark or dollar inside quotes is
  // swallowed with its text and not taken for a bind.
  static const QRegularExpression part(R"('[^']*'|"[^"]*"|[?$](\d+)|[^'"?$]+)");
  QString text;
  for (const QRegularExpressionMatch& match : part.globalMatch(QString::fromUtf8(plan.Sql))) {
    // Places count from 1, and a part that is no bind has an empty capture, which reads as 0.
    const int place = match.captured(1).toInt();
    // mid(4) cuts off "ROW_": with the row NEW, the bind ROW_IDPOP becomes the column IDPOP of
    // NEW. Binds in a trigger must therefore all have this prefix.
    text += place ? row + '.' + QuotedName(plan.Binds.at(size_t(place - 1)).Name.mid(4)) : match.captured();
  }
  return text;
}

QString TriggerBody(const RowTrigger& trigger, const QString& row, const Catalogue& catalogue) {
  QString body;
  for (const QString& statement : trigger.Statements) {
    const std::shared_ptr<const Translation> plan = Translate(statement, catalogue);
    const QString text = WithColumns(*plan, row);
    // Without a RETURNING part lastIndexOf gives -1, and left(-1) returns the whole text.
    if (plan->What != Statement::Query) {
      // What a server gives back for a connection has no taker here.
      body += (catalogue.OnServer ? text.left(text.lastIndexOf(" RETURNING ")) : text) + ";\n";
    } else if (catalogue.OnServer) {
      // PERFORM runs a query in PL/pgSQL and drops its rows; what counts is the lock. A file needs
      // none, as SQLite lets one connection write at a time.
      body += "PERFORM FROM (" + text + " FOR UPDATE) AS locked;\n";
    }
  }
  return body;
}
