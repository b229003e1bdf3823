#include "programs/applicant/window/applicant_emails_tab.h"

#include "common/sql/sql_execution.h"
#include "domain/documents/mail/email_form.h"
#include "domain/documents/mail/email_list.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"

Item ApplicantEmailsTab::EmailsPage() {
  SetUpEmailList({ GEmaily, SEmaily, GEmailFiles, SEmailFiles, dbmEmailText, popGEmaily, popGEmailFilterBar,
                   popGEmailySearchBar });
  QEmaily.ReadOnly = QEmailFiles.ReadOnly = true;
  SetLegend({ { shMailArchiv, clSilver, "(ID e-mailu) V archivu" },
              { shMailOsoba, clSkyBlue, "(Adresa příjemce) Není vázán na konkrétní přihlášku" },
              { shMailJina, clAqua, "(Adresa příjemce) Patří k dosud nepřevedené nebo smazané přihlášce" } });
  return In(tsEmaily("E-maily"),
            { Fill(GEmaily), Legend({ Label("Barvy:"), shMailArchiv, shMailOsoba, shMailJina }),
              Fill(Row({ Fill(Col({ Label("Text e-mailu:"), Fill(dbmEmailText) })),
                         Col({ Label("Přílohy:"), Fill(GEmailFiles) }) })) });
}

static void OpenApplicantEmails(TFUchazec& f) {
  QStringList recipients{
    "M.KOMU_UIDENT = :P_UIDENT",
    "M.KOMU_UIDENT is null and M.KOMU_UWEBID = :P_UWEBID",
    R"(M.KOMU in (select W.EMAIL from PRIHL2WUCHAMAIL P join WUCHAMAIL W on W.ID = P.IDU where P.IDPRIHL = :P_UWEBID)
       and abs(M.SABLONA) in (select MID from WMAIL where MMODUL = 'stev' and MMAIL = 'login_cas_novy'))",
    R"(M.KOMU_UIDENT is null and M.KOMU_UWEBID is null and M.KOMU_SIDENT is null and M.KOMU_OIDENT = :P_OIDENT
       and nvl(M.DTPOSLANO, sysdate) >= (select trunc(UDPRIHL) from PRIHLASKA where UIDENT = :P_UIDENT))",
  };
  // A faculty sends under its negative code.
  for (QString& recipient : recipients)
    recipient += " and M.KDOJEKDO is null and (M.OD_OIDENT >= -1 or M.OD_OIDENT = :P_OFAKULTA)";
  const auto key = [&](const char* column) { return f.Listed(column).isEmpty() ? -1 : f.Listed(column).toLongLong(); };
  f.QEmaily.Close();
  f.QEmaily.SetSql(SelectEmails(recipients, "nvl(M.KOMU_UIDENT, :P_UIDENT) UIDENT"),
                   { { "P_UIDENT", key("UIDENT") },
                     { "P_UWEBID", key("UWEBID") },
                     { "P_OIDENT", key("UOIDENT") },
                     { "P_OFAKULTA", -f.Listed("UFAK").toLongLong() } });
  ExecQuery(f.QEmaily, { .Caption = "Nepodařilo se načít e-maily" });
}

// The swatch of the legend that the cell takes its colour from; null = none.
static const TShape* MarkOf(TFUchazec& f, const Field& field) {
  Dataset& mail = f.QEmaily;
  if (field.Name == "MAIL_ID" && mail["ARCHIV"].AsFlag()) return &f.shMailArchiv;
  if (field.Name != "KOMU") return nullptr;
  const QString application = mail["KOMU_UIDENT"].Text(), web = mail["KOMU_UWEBID"].Text();
  if (application.isEmpty() && web.isEmpty()) return &f.shMailOsoba;
  const bool own = application == f.CurrentKey() || (!web.isEmpty() && web == f.Listed("UWEBID"));
  return own ? nullptr : &f.shMailJina;
}

// The mails are read only while they are seen.
static void Follow(ApplicationEvent = {}) {
  TFUchazec& f = *FUchazec;
  f.UNotes.ActivePage() == &f.tsEmaily ? OpenApplicantEmails(f) : f.QEmaily.Close();
}
static const ApplicationFollower follower(Follow);

static const ApplicantCommands commands([](TFUchazec& f) {
  f.SEmaily.OnDataChange = [&f](Field*) { OpenEmailFiles(f.QEmailFiles, f.QEmaily); };
  f.GEmaily.OnCellStyle = [&f](Field& field, CellStyle& style) { PaintEmailCell(style, MarkOf(f, field)); };
  f.GEmaily.OnCellHint = [&f](Field& field) -> QString {
    const TShape* mark = MarkOf(f, field);
    if (mark == &f.shMailArchiv) return "E-mail je archivován.";
    if (mark == &f.shMailJina) return "E-mail patří k dosud nepřevedené nebo smazané webové přihlášce.";
    return mark ? "E-mail byl zaslán této osobě, ale není navázán na konkrétní přihlášku ani studium." : "";
  };
  const auto mail = [](bool toAll) {
    const auto write = [toAll](TFUchazec& window) {
      ShowEmailForm({ .Agenda = tbNUCHA, .Ident = toAll ? QString() : window.CurrentKey() });
      Follow();
    };
    return WithApplication(write, "Neexistuje žádný adresát e-mailu!");
  };
  f.MUchEmail.OnClick = mail(false);
  f.MSendEmail.OnClick = mail(true);
});
