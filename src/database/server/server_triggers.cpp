/*
 * Writes the server's triggers as one script of plpgsql, from the model's generated keys, its
 * journals and the shared list of row triggers. Each is described as a Trigger, which Script turns
 * into a function and a trigger of the same name, both with OR REPLACE so that an upgrade can run
 * them again. ServerTriggerScript joins the pieces and then looks for triggers of the file that
 * none of them covers. It runs nothing on the server itself.
 */
#include "database/server/server_triggers.h"

#include "database/row_triggers.h"
#include "database/server/model_file.h"
#include "database/triggers.h"
#include "platform/sql/emitter.h"

QString KeySequence(const QString& table) { return table + "~keys"; }

namespace {

struct Trigger {
  QString Name, Table;
  QString When;  // "AFTER INSERT"
  QString Body;
  bool AsOwner = false;  // it writes what the programs themselves may not
};

QString Script(const Trigger& trigger) {
  const QString text = R"(
    CREATE OR REPLACE FUNCTION %1() RETURNS trigger LANGUAGE plpgsql %5 AS $body$ %4 $body$;
    CREATE OR REPLACE TRIGGER %1 %3 ON %2 FOR EACH ROW EXECUTE FUNCTION %1();)";
  // One call of arg fills all places at once, so a percent sign and digit within a body are left
  // alone. A function that runs as its owner gets a fixed search_path with pg_temp last, so that a
  // caller's temporary table cannot stand in for a real one.
  return text.arg(QuotedName(trigger.Name), QuotedName(trigger.Table), trigger.When, trigger.Body,
                  trigger.AsOwner ? "SECURITY DEFINER SET search_path = public, pg_temp" : "");
}

// A key that is brought moves the sequence on. Over a short way it counts, for setting it could take back numbers that
// others draw meanwhile.
QString GeneratedKey(const CatalogueTable& table) {
  // An insert with an empty or zero key draws a number, and with AlwaysNewKey every insert does.
  // Otherwise the gap decides: with the sequence at 10, key 15 gives 5 and five numbers are drawn,
  // key 2000 gives 1990 and the sequence is set, and key 8 changes nothing. A sequence not yet
  // called still has last_value to give, hence the added 1.
  const QString body = R"(
    DECLARE
      gap numeric;
    BEGIN
      IF TG_OP = 'INSERT' AND (%4 OR COALESCE(NEW.%1, 0) = 0) THEN
        NEW.%1 := nextval(%3);
        RETURN NEW;
      END IF;
      SELECT NEW.%1 - last_value + (NOT is_called)::integer INTO gap FROM %2;
      IF gap > 1000 THEN
        PERFORM setval(%3, NEW.%1::bigint);
      ELSIF gap > 0 THEN
        PERFORM nextval(%3) FROM generate_series(1, gap);
      END IF;
      RETURN NEW;
    END)";
  const QString key = QuotedName(table.GeneratedKey), sequence = QuotedName(KeySequence(table.Name));
  // It runs as owner because setval needs the UPDATE right on the sequence, and GrantRights gives
  // users only USAGE.
  return Script({ .Name = table.Name + "~key",
                  .Table = table.Name,
                  .When = "BEFORE INSERT OR UPDATE OF " + key,
                  .Body = body.arg(key, sequence, TextLiteral(sequence), table.AlwaysNewKey ? "true" : "false"),
                  .AsOwner = true });
}

// It does what the file's three triggers do; see triggers.cpp.
QString JournalTrigger(const Journal& journal) {
  // Without GROUP BY, max yields one row even when no session is active, so the change is recorded
  // all the same, with an empty session.
  const QString body = R"(
    DECLARE
      change numeric;
      kept record := CASE WHEN TG_OP = 'DELETE' THEN OLD ELSE NEW END;
    BEGIN
      INSERT INTO "LMT_MASTER" ("PERS_SESSION_ID", "CAS", "PODDRUH")
      SELECT max("PERS_SESSION_ID"), ora_sysdate_d(), TG_OP FROM "ALT_PERS_SESSION"
       WHERE "DATABASE_LOGIN" = ora_user_t() AND "STAV" = '1ACT'
      RETURNING "MASTER_ID" INTO change;
      IF TG_OP <> 'INSERT' THEN
        UPDATE %1 SET "NEXT_MASTER_ID" = change WHERE %2 AND "NEXT_MASTER_ID" = %3;
      END IF;
      INSERT INTO %1 ("MASTER_ID", "NEXT_MASTER_ID", %4)
      VALUES (change, CASE WHEN TG_OP = 'DELETE' THEN change ELSE %3 END, %5);
      RETURN NULL;
    END)";
  // An equals sign alone is never true for NULL, and the snapshot of a row with an empty key
  // column would stay current. Comparing with OLD finds the right snapshot also when the update
  // changed the key.
  const QString same = ColumnList(journal.Key, "(% = OLD.% OR % IS NULL AND OLD.% IS NULL)", " AND ");
  return Script({ .Name = journal.Name,
                  .Table = journal.Table,
                  .When = "AFTER INSERT OR UPDATE OR DELETE",
                  .Body = body.arg(QuotedName(journal.Name), same, kCurrentSnapshot, ColumnList(journal.Columns, "%"),
                                   ColumnList(journal.Columns, "kept.%")),
                  .AsOwner = true });
}

// The column list narrows only UPDATE; inserts and deletions always fire. An update runs the body
// for the NEW row alone.
QString OfRow(const RowTrigger& trigger, const Catalogue& server) {
  const QString body = "BEGIN IF TG_OP = 'DELETE' THEN %1 ELSE %2 END IF; RETURN NULL; END";
  const QString columns = trigger.Columns.isEmpty() ? "" : " OF " + ColumnList(trigger.Columns, "%");
  return Script({ .Name = trigger.Name,
                  .Table = trigger.Table,
                  .When = "AFTER INSERT OR DELETE OR UPDATE" + columns,
                  .Body = body.arg(TriggerBody(trigger, "OLD", server), TriggerBody(trigger, "NEW", server)) });
}

}  // namespace

QString ServerTriggerScript(const ModelFile& model, const Catalogue& server) {
  QString script;
  QStringList made;
  for (const CatalogueTable* table : model.Tables()) {
    if (!table->GeneratedKey.isEmpty()) script += GeneratedKey(*table);
  }
  for (const Journal& journal : Journals(model.Engine())) {
    script += JournalTrigger(journal);
    made << journal.Name;
  }
  for (const RowTrigger& trigger : RowTriggers()) {
    script += OfRow(trigger, server);
    made << trigger.Name;
  }
  for (const QStringList& trigger : model.Ask("SELECT name FROM sqlite_master WHERE type = 'trigger'")) {
    // The file's triggers carry their event at the end, so ZZZL_OSOBALOGIN_INSERT is looked up as
    // ZZZL_OSOBALOGIN.
    if (made.contains(trigger[0].section('_', 0, -2))) continue;
    throw Error("Trigger " + trigger[0] + " nelze na server přenést; patří do database/row_triggers.cpp.");
  }
  return script;
}
