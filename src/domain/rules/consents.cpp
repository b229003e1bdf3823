/*
 * Shows, creates and announces the consents kept in SOUHLAS2STUD. For the whole list,
 * MissingConsents builds one select of those who lack a consent, and counting, listing and
 * inserting all wrap it. They agree only while the agenda, its shown conditions and the current
 * faculty stay the same between the calls, since these are read from the session each time. The
 * consent on specific needs is made by a database package instead and then announced through the
 * same mail function.
 */
#include "domain/rules/consents.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/filters/filtered_list.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

// The states are those that OpenConsentsOverview computes as STAV. The short form exists only for
// the Czech text of -1, and an unknown state gives an empty text.
QString ConsentStateText(int state, bool english, bool shortForm) {
  switch (state) {
    case 1:
      return english ? "Accepted" : "Souhlasí";
    case 0:
      return english ? "Did not accept" : "Nesouhlasí";
    case -1:
      return english ? "No response" : shortForm ? "Bez vyjádření" : "Nevyjádřil se";
    default:
      return {};
  }
}

bool OpenConsentsOverview(Query& query, int person, const Where& condition) {
  // The later of the two dates counts, until it expires.
  const QString given = "Nvl(s2s.DUDELENI, To_date('13480101', 'yyyymmdd'))",
                withdrawn = "Nvl(s2s.DODVOLANI, To_date('13480101', 'yyyymmdd'))";
  Where consents{ "s2s.OIDENT = :ID", { { "ID", person } } };
  if (!condition.Text.isEmpty()) AddCondition(consents, condition);
  query.Close();
  // A missing date becomes one in 1348, earlier than any real one: only given makes 1, only
  // withdrawn 0, and equal dates, as when both are missing, -1. The latter never expire. EXPIRACE
  // is added in days; when it is null the comparison fails and the consent does not expire. The
  // left joins keep consents whose type or author is not found. The backslashes keep the question
  // marks before the apostrophe from being read as a trigraph.
  query.SetSql(
      "select sc.NAZEV TYPNAZEV, ou.ONAZEV PKDOVYSL2, sc.VAZBA, (select SFAK from STUDIUM"
      " where SIDENT = s2s.SIDENT) FAKSTUDIA, "
      "Decode(sc.VAZBA, 'O', 'O', 'S', 'S (' || s2s.SIDENT || ')', 'F', 'F (' || s2s.FAKULTA || ')', '?\?\?') OIDSID, "
      "case when " +
      given + " > " + withdrawn + " then 1 when " + given + " < " + withdrawn +
      " then 0 else -1 end STAV, "
      "case when " +
      given + " <> " + withdrawn + " and Greatest(" + given + ", " + withdrawn +
      ") + sc.EXPIRACE < SYSDATE then 1 else 0 end EXPIRACE, s2s.* "
      "from SOUHLAS2STUD s2s left join SOUHLAS sc on sc.KOD = s2s.TYP"
      " left join OSOBAUZIV ou on ou.OIDENT = s2s.KDO where " +
      consents.Text + " order by sc.NAZEV");
  query.UpdatedTable = "SOUHLAS2STUD";
  // Emptied before binding, so that values of an earlier opening with another condition do not
  // remain.
  query.Params = {};
  query.Bind(consents.Values);
  for (const auto& [name, size] :
       { std::pair("CSTAVTEXT", 13), { "CFAK", 5 }, { "COIDSID", 15 }, { "CFAKZKRSOUHLAS", 5 } })
    query.AddCalculated(name, DataType::Text, size);
  return ExecQuery(query, { .Caption = "Přehled souhlasů: chyba při přípravě dat" });
}

bool SendConsentChangeMail(const ConsentChange& change) {
  const QString type = GetCodeName("SOUHLAS", change.Type);
  const QChar kind = AgendaLetter();
  // There are templates only for studies and applications; the letter also decides the names of
  // the tags and which list of the mail gets the record.
  if (kind != 'S' && kind != 'U') {
    const QString text = "Nelze odeslat e-mail o změně souhlasu \"" + type + "\".\r\nNedostatečná data (modul)";
    TellOrCollect(text, change.Errors);
    return false;
  }
  const bool student = kind == 'S';
  const QString record = QString::number(change.Record), person = QString::number(change.Person),
                letter = student ? "s" : "u";
  TemplatedMail mail{ .Application = student ? "student" : "uchazec",
                      .Template = student ? "zmena_souhlasu_stud" : "zmena_souhlasu_ucha",
                      .Faculty = CurrentFaculty,
                      .Tags = { { "<" + letter + "ident>", record },
                                { "<" + letter + "oident>", person },
                                { "<typ_souhlasu>", type },
                                { "<typ_souhlasu_EN>", GetCodeNameEn("SOUHLAS", change.Type) },
                                { "<stav_puvodni>", ConsentStateText(change.Before, false, true) },
                                { "<stav_puvodni_EN>", ConsentStateText(change.Before, true) },
                                { "<stav_novy>", ConsentStateText(change.Now, false, true) },
                                { "<stav_novy_EN>", ConsentStateText(change.Now, true) },
                                { "<kdo_to_byl>", CurrentUserName } },
                      .Persons = { person },
                      .Mails = { change.Mail },
                      .Errors = change.Errors };
  (student ? mail.Studies : mail.Applications) << record;
  const bool sent = SendMailNG(mail);
  // Whoever passes a list of errors does the reporting himself, so no window appears, not even
  // after success.
  if (change.Errors) return sent;
  if (sent) {
    ShowMsg(QString(student ? "Studentovi" : "Uchazeči") + " byl odeslán e-mail o změně souhlasu\r\n\"" + type + "\".");
  } else {
    ShowMsg(QString("Odeslání e-mailu ") + (student ? "studentovi" : "uchazeči") + " o změně souhlasu (" + type +
            ") se nezdařilo.");
  }
  return sent;
}

// ---- for all people of the list

// What the list says of the people without such a consent; columns: of its table, without their first letter.
static Where MissingConsents(const NewConsents& consents, const QString& columns) {
  // The prefix joins table and first letter: with table STUDIUM and letter S, "#OIDENT" turns into
  // STUDIUM.SOIDENT.
  const QString table = TableNames[CurrentAgendaTable], k = table + "." + AgendaLetter();
  QString existing = "c.OIDENT = " + k + "OIDENT and c.TYP = :TYP";
  Where missing{ {}, { { "TYP", consents.Type } } };
  // The scope narrows what counts as existing. Without these additions one consent of the type,
  // for whatever study or faculty, is enough. Its dates are not looked at, so one that was
  // withdrawn also keeps the person out.
  if (consents.Scope == ConsentScope::Study) existing += " and c.SIDENT = " + table + ".SIDENT";
  if (consents.Scope == ConsentScope::Faculty) {
    existing += " and c.FAKULTA = :FAKULTA";
    missing.Values["FAKULTA"] = CurrentFaculty;
  }
  QStringList conditions = ShownConditions(CurrentAgendaTable);
  for (QString& condition : conditions) condition = PrepareSql(condition);
  // This condition is there even when the list has no others, so the where clause is never empty.
  conditions << "not exists (select 1 from SOUHLAS2STUD c where " + existing + ")";
  missing.Text = "select " + QString(columns).replace("#", k) + " from " + table + " where " + conditions.join(" and ");
  return missing;
}

// The bulk statements are traced for the debug accounts.
static bool ExecTraced(Query& query, const Where& statement) {
  query.SetSql(statement.Text, statement.Values);
  // Saved before it runs, so that a statement that fails is traced, too.
  if (IsDebugAccount()) SaveDebugSql(query, "ProvedSQLSouhlas" + QString(AgendaLetter()) + "_hrom", "txt");
  return ExecQuery(query, { .Execute = true, .Caption = "Chyba při hromadném generování souhlasu" });
}

int CountMissingConsents(const NewConsents& consents) {
  Query query;
  // Somebody with two studies in the list counts twice for the scope of a study and once
  // otherwise, just as the insert would make rows. A failed query gives -1, to be told from 0,
  // nobody.
  const Where missing = MissingConsents(
      consents, consents.Scope == ConsentScope::Study ? "Count(*) POCET" : "Count(distinct #OIDENT) POCET");
  return ExecTraced(query, missing) ? query["POCET"].AsInt() : -1;
}

std::optional<std::vector<PersonWithoutConsent>> ListPeopleWithoutConsent(const NewConsents& consents) {
  Query query;
  Where missing = MissingConsents(consents, "#OIDENT OIDENT, Max(#IDENT) IDENT");
  // Grouping leaves one row for each person, with the highest of his IDENTs in the list. No value
  // at all means that the query failed, an empty vector that nobody lacks the consent.
  missing.Text +=
      QString(" group by %1.%2OIDENT order by 1").arg(TableNames[CurrentAgendaTable], QString(AgendaLetter()));
  if (!ExecTraced(query, missing)) return {};
  std::vector<PersonWithoutConsent> people;
  for (; !query.Eof(); query.Next()) people.push_back({ query["OIDENT"].AsInt(), query["IDENT"].AsInt() });
  return people;
}

int CreateConsentsForFilteredRecords(const NewConsents& consents) {
  const bool study = consents.Scope == ConsentScope::Study;
  // A study needs its own row for each SIDENT; for the other scopes distinct reduces somebody
  // listed several times to one row.
  Where insert =
      MissingConsents(consents, study ? "distinct #OIDENT OIDENT, #IDENT SIDENT" : "distinct #OIDENT OIDENT");
  // The keys serve as column names and as parameter names at once. Details that are empty are left
  // out of the statement altogether.
  QVariantMap row{ { "KDO", CurrentUserId } };
  if (consents.Scope == ConsentScope::Faculty) row["FAKULTA"] = CurrentFaculty;
  if (!consents.Description.isEmpty()) row["POPIS"] = consents.Description;
  if (!consents.EnglishDescription.isEmpty()) row["APOPIS"] = consents.EnglishDescription;
  if (!consents.ShownToTeachers.isEmpty()) row["ZOBRUCITELI"] = consents.ShownToTeachers;
  // The date goes into one column only, and that decides whether the overview shows the new
  // consent as refused or given.
  if (!consents.Date.isNull()) row[consents.Withdrawn ? "DODVOLANI" : "DUDELENI"] = consents.Date;
  row["TYP"] = consents.Type;
  // keys() is sorted, and both lists are joined from it, so columns and values stay in step:
  // "DUDELENI, KDO, TYP" meets ":DUDELENI, :KDO, :TYP".
  const QStringList columns = row.keys();
  insert.Text = "insert into SOUHLAS2STUD (OIDENT, " + QString(study ? "SIDENT, " : "") + "DT, " + columns.join(", ") +
                ") select OIDENT, " + (study ? "SIDENT, " : "") + "SYSDATE, :" + columns.join(", :") + " from (" +
                insert.Text + ")";
  // TYP and FAKULTA may be in both maps, but with the same value, so the parameters of the inner
  // select keep their meaning.
  insert.Values.insert(row);
  Query query;
  return ExecTraced(query, insert) ? query.RowsAffected() : -1;
}

// ---- the consent to data on specific needs

bool CreateSspConsent(const SspConsent& consent) {
  if (!WorksOnStudies()) return false;
  const QString study = QString::number(consent.Study);
  const bool maySee = CurrentRights.akZdravOmez != 0;  // others must not learn of specific needs
  const auto tell = [&](const QString& text) {
    if (consent.Messages) {
      *consent.Messages << consent.Heading << "   - " + text;
    } else {
      ShowMsg(text);
    }
  };
  Query block;
  block.SetSql("BEGIN :RESULT := pkg_zdravomez.ZalozSouhlas(:XOIDENT, null, :XXID, :SIDENT, 0); END;");
  block.Params = { { "XOIDENT", CurrentUserId },
                   { "XXID", RoleRowId },
                   { "SIDENT", consent.Study },
                   { "RESULT", {}, ParamDirection::Out, DataType::Number } };
  try {
    block.Execute();
  } catch (const Error& error) {
    const QString separator = consent.Messages ? " " : "\r\n";
    // Without the right, a neutral window is all that appears, and a caller who collects messages
    // gets none: even an entry under the heading would give the needs away.
    if (maySee) {
      tell(QStringList{ "Chyba při kontrole/zakládání souhlasu SSP.",
                        "Zkontrolujte existenci souhlasu SSP pro toto studium (" + study + "), případně jej založte.",
                        error.Text }
               .join(separator));
    } else if (!consent.Messages) {
      ShowMsg("Chyba při kontrole (1)");
    }
    return false;
  }
  // Anything but 1 means that no consent was founded by this call; it ends without a message, a
  // mail or a refresh.
  if (block.Params["RESULT"].Value.toInt() != 1) return false;
  QString text = "Byl založen souhlas SSP k tomuto studiu (" + study + ").";
  if (consent.SendMail) {
    QStringList errors;
    const int person = SelectValues("STUDIUM", "SOIDENT", { "SIDENT = :ID", { { "ID", consent.Study } } }).toInt();
    // The errors are collected here, so the mail function opens no window of its own and its
    // outcome becomes part of the one message below. A mail that fails does not change the result:
    // the consent exists.
    const bool sent =
        SendConsentChangeMail({ .Record = consent.Study, .Person = person, .Type = "SSP", .Errors = &errors });
    text += sent ? " Studentovi byl odeslán e-mail o založení souhlasu SSP."
                 : " Odeslání e-mailu studentovi se nezdařilo: " + errors.join(" ");
  }
  if (consent.Refresh && HostMainWindow) HostMainWindow->RefreshList(HostMainWindow->CurrentKey());
  // The result still tells the caller of the new consent when the user may not read about it.
  if (maySee) tell(text);
  return true;
}
