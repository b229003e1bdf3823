// Which e-mails the tab "E-maily" shows, and the commands that write one.
#include "domain/documents/mail/email_form.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"

// Each string is one way in which a mail can be addressed to the applicant, and the loop ties the
// same sender condition to each. The second and the fourth ask for null in the stronger
// identifiers, so they do not pick up a mail already addressed by one of those.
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
  // With UFAK 31 the parameter is -31: a mail with OD_OIDENT -31 passes, one with -32 does not,
  // and codes from -1 up pass for every faculty.
  f.OpenEmails(recipients, { { "P_OFAKULTA", -f.Listed("UFAK").toLongLong() } });
}

// The mails are read only while they are seen.
static void Follow(ApplicationEvent = {}) {
  TFUchazec& f = *FUchazec;
  f.UNotes.ActivePage() == &f.tsEmaily ? OpenApplicantEmails(f) : f.QEmaily.Close();
}
static const ApplicationFollower follower(Follow);

static const ApplicantCommands commands([](TFUchazec& f) {
  const auto mail = [](bool toAll) {
    // toAll is captured by value, because the handler runs long after mail() has returned.
    const auto write = [toAll](TFUchazec& window) {
      ShowEmailForm({ .Agenda = tbNUCHA, .Ident = toAll ? QString() : window.CurrentKey() });
      Follow();
    };
    return WithApplication(write, "Neexistuje žádný adresát e-mailu!");
  };
  f.MUchEmail.OnClick = mail(false);
  f.MSendEmail.OnClick = mail(true);
});
