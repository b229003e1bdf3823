// Which e-mails the tab "E-maily" of an appeal shows, and the commands that write one.
#include "common/sql/statements.h"
#include "domain/agenda/list_commands.h"
#include "domain/documents/mail/email_form.h"
#include "programs/appeals/appeal_tabs.h"
#include "programs/appeals/appeals_window.h"
#include "shell/message_window.h"

static void OpenAppealEmails(TFOdvolani& f) {
  // Closing comes before every early return, so the mails of the previous application do not stay
  // on screen when there is no row or no date.
  f.QEmaily.Close();
  if (!f.HasRow()) return;
  const QVariantMap application{ { "ID", f.CurrentKey() } };
  // A table name cannot be a bound parameter, hence the joining; it comes from the two literals
  // below. An application with a UWEBID counts at least itself, so FROM_WEB is 1 or more; a null
  // UWEBID equals nothing and gives 0.
  const auto in = [&](const QString& table) {
    return Rows("select UDPRIHL, (select count(*) from " + table + " w where w.UWEBID = a.UWEBID) FROM_WEB from " +
                    table + " a where UIDENT = :ID",
                application);
  };
  // Both tables are read, but a row in NUCHA wins over one in AUCHA.
  QueryRows current = in("NUCHA"), archived = in("AUCHA");
  Dataset& found = current.Empty() ? archived : current;
  // The date is bound as APPLIED below; compared with null, the third condition would match no
  // mail.
  if (found.Empty() || found["UDPRIHL"].IsNull())
    return void(ShowMsg("Nepodařilo se načíst datum UDPRIHL, akce bude přerušena"));
  // The time of day is cut off by trunc: for an application of 14:30, a mail sent at 9:00 that day
  // still counts.
  f.OpenEmails(
      {
          "M.KDOJEKDO is null and M.KOMU_UIDENT = :P_UIDENT",
          "M.KDOJEKDO is null and M.KOMU_UIDENT is null and M.KOMU_UWEBID = :P_UWEBID",
          R"(M.KDOJEKDO is null and M.KOMU_OIDENT = :P_OIDENT and M.KOMU_UIDENT is null and M.KOMU_UWEBID is null
             and M.KOMU_SIDENT is null and M.DTPOSLANO >= trunc(:APPLIED))",
          // An application that was not made on the web may follow one that was.
          R"(M.KDOJEKDO is null and M.KOMU_OIDENT = :P_OIDENT and M.KOMU_UIDENT is null and M.KOMU_UWEBID is not null
             and :FROM_WEB = 0)",
      },
      { { "APPLIED", found["UDPRIHL"].Value() }, { "FROM_WEB", found["FROM_WEB"].Value() } });
}

// The mails are read only while they are seen.
static void Follow(AgendaEvent = {}) {
  TFOdvolani& f = *FOdvolani;
  // The kind of event plays no part here, so leaving the tab closes the query at the next event.
  f.ONotes.ActivePage() == &f.tsEmaily ? OpenAppealEmails(f) : f.QEmaily.Close();
}
static const AppealFollower follower(Follow);

static const AppealCommands commands([](TFOdvolani& f) {
  const auto mail = [](bool toAll) {
    const auto write = [toAll] {
      ShowEmailForm({ .Agenda = CurrentAgendaTable, .Ident = toAll ? QString() : FOdvolani->CurrentKey() });
      Follow();
    };
    return WithListed(write, "Neexistuje žádný adresát e-mailu!");
  };
  f.MUchEmail.OnClick = mail(false);
  f.MSendEmail.OnClick = mail(true);
});
