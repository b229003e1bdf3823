/*
 * Turns an audience, one record or the listed rows of an agenda, into a query whose columns are
 * the same for all agendas. The inner select maps the prefixed columns to shared names and adds
 * DUVOD, the reason for leaving a person out; the outer one keeps either the rows that can be
 * mailed or all the others, and may merge them per person. The doctoral check counts over the same
 * Condition, so it judges the same rows before that split.
 */
#include "domain/documents/mail/email_recipients.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/filters/filtered_list.h"
#include "domain/rules/dead_people.h"
#include "shell/session_state.h"

// A single ident is bound as a parameter and ignores the filters of the list. Otherwise each
// filter gets its own parentheses, so that an `or` in one cannot reach into the next, and the line
// break before the closing one keeps a trailing SQL comment from swallowing it. No filter gives "1
// = 1", so the text can always follow `where` or `and`.
Where MailAudience::Condition() const {
  if (!Ident.isEmpty()) return { Prefix + QString("IDENT = :IDENT"), { { "IDENT", Ident } } };
  const QStringList conditions = ShownConditions(Agenda);
  return conditions.isEmpty() ? "1 = 1" : PrepareSql("(" + conditions.join("\n) and (") + "\n)");
}

// The columns of one row of the agenda, under names that all agendas share.
static QString RecordColumns(const MailAudience& audience, const RecipientQuery& wanted) {
  const QString name = QString("%1PRIJMENI PRIJMENI, %1JMENO JMENO, %1RODC RODC, ").arg(audience.Prefix);
  if (audience.Prefix == 'S') {
    const QString ofFaculty = QString(R"(
        case when exists (select 1 from WCONFIG
                           where CMODUL = 'stev' and CNAME = 'mail_zpusob' and CVALUE = 'sident' %1)
             then nvl(SMAILFAK, SMAIL) else SMAIL end)")
                                  .arg(IsMultiFaculty ? "and CFAK = SFAK" : "");
    const QString address = wanted.Preference == AddressPreference::Private ? "SMAIL" : ofFaculty;
    // With Both, a student with two different addresses gets the faculty one as MAIL and SMAIL as
    // the copy. If they are equal, or the faculty one is not used, nullif gives null and there is
    // no copy.
    const QString copy = wanted.Preference == AddressPreference::Both ? "nullif(SMAIL, " + address + ")" : "''";
    // A student with neither SSTAV nor SNSTAV falls through to 2 and counts as studying;
    // ReasonToLeaveOut treats such a study as a live one too.
    return name + address + " MAIL, " + copy +
           R"( MAIL_KOPIE, SOIDENT OIDENT, SOIDENT OSOBA, SIDENT, to_number(null) UIDENT,
        to_number(null) UWEBID, '' POPIS,
        case when nvl(SSTAV, SNSTAV) in ('A', 'Z', 'N', 'X') then 0 when nvl(SSTAV, SNSTAV) = 'P' then 1 else 2 end STAV)";
  }
  const QString applicant = name + "UMAIL MAIL, '' MAIL_KOPIE, to_number(null) SIDENT, 0 STAV, ";
  // A web application has no person yet, so each stands for itself.
  if (audience.Agenda == tbWUCHA)
    return applicant + "to_number(null) OIDENT, UIDENT OSOBA, to_number(null) UIDENT, UIDENT UWEBID, UOBOR POPIS";
  return applicant + "UOIDENT OIDENT, UOIDENT OSOBA, UIDENT, UWEBID, " +
         (wanted.PerPerson ? "''" : "UOBOR || ' - ' || FUN_POPIS_STUDIA(UIDENT, 'U', 1)") + " POPIS";
}

// Why a mail that goes to a list leaves somebody out: he has died, or has only ended studies and wants no mails.
static QString ReasonToLeaveOut(const MailAudience& audience) {
  // A recipient picked by ident gets no reason and so is not left out on these grounds.
  if (!audience.Ident.isEmpty() || audience.Agenda == tbWUCHA) return "to_char(null)";
  const QString unwanted = audience.Agenda == tbSTUD ? R"(
              when OMAILNE = 'A' and not exists (select 1 from STUDIUM o where o.SOIDENT = OSOBA.OIDENT
                                                    and nvl(nvl(o.SSTAV, o.SNSTAV), '-') not in ('A', 'Z'))
              then 'nepřeje si e-maily')"
                                                     : QString();
  // Death is tested first. If no branch applies, or no person is found, the subselect yields null,
  // which means no reason.
  return "(select case when OZEMREL = 'A' then '" + kPersonDied + "'" + unwanted +
         " end from OSOBA where OIDENT = " + audience.Prefix + "OIDENT)";
}

void BuildMailRecipientsSql(Query& query, const MailAudience& audience, const RecipientQuery& wanted) {
  const Where condition = audience.Condition();
  const QString rows = " from (select " + RecordColumns(audience, wanted) + ", " + ReasonToLeaveOut(audience) +
                       " DUVOD from " + TableNames[audience.Agenda] + " where " + condition.Text + ") where " +
                       (wanted.WithMail ? "" : "not ") + "(nvl(MAIL, 'X') like '_%@_%.__%' and DUVOD is null)";
  // DUVOD is null for everybody who can be mailed, so the suffix shows only in the list of the
  // others, as in "JMENO (nepřeje si e-maily)".
  const QString firstName = "JMENO || nvl2(DUVOD, ' (' || DUVOD || ')', null)";
  const QString address = "select lower(MAIL) MAIL, lower(MAIL_KOPIE) MAIL_KOPIE, ";
  // An archived application keeps the name and birth number that its person had then.
  query.SetSql(wanted.PerPerson ? address + "max(PRIJMENI) PRIJMENI, max(" + firstName +
                                      ") JMENO, OIDENT, OSOBA, max(SIDENT) SIDENT, max(UIDENT) UIDENT,"
                                      " max(UWEBID) UWEBID, '' POPIS, max(STAV) STAV, max(DUVOD) DUVOD" +
                                      rows + " group by MAIL, MAIL_KOPIE, OIDENT, OSOBA order by 3, 4, OSOBA, 1"
                                : address + "PRIJMENI, " + firstName +
                                      " JMENO, OIDENT, OSOBA, SIDENT, UIDENT, UWEBID, POPIS, STAV, DUVOD" + rows +
                                      " order by 3, 4, RODC, OSOBA, UIDENT",
               condition.Values);
}

bool AllRecipientsDoctoral(const MailAudience& audience) {
  const Where condition = audience.Condition();
  Query others;
  // A null DRUH counts as not doctoral. An audience without rows gives 0 and therefore true.
  others.SetSql(QString("select count(*) NE_PHD from %1 where nvl(%2DRUH, '-') <> 'D' and ")
                        .arg(TableNames[audience.Agenda], audience.Prefix) +
                    condition.Text,
                condition.Values);
  return ExecQuery(others, { .Caption = "Chyba při zjišťování fakultního e-mailu" }) && others["NE_PHD"].AsInt() == 0;
}
