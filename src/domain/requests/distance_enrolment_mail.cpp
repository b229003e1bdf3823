/*
 * Sends the applicant a templated mail that the request for distance enrolment was approved. One
 * function fills the template from the application row, the other turns its outcome into a yes or
 * no and, unless silent, a message to the user.
 */
#include "domain/requests/distance_enrolment_mail.h"

#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "platform/data/dataset.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static bool Queue(Dataset& application) {
  const QString id = application["UIDENT"].Text(), person = application["UOIDENT"].Text();
  QStringList errors;
  TemplatedMail mail{ .Application = "uchazec",
                      .Template = "schvaleny_DZ_ucha",
                      .Faculty = CurrentFaculty,
                      .Tags = { { "<uident>", id }, { "<uoident>", person } },
                      .Persons = { person },
                      .Applications = { id },
                      .Errors = &errors };
  for (const QString table : { "FAK", "FST", "DRUH", "OBOR" }) {
    // Table and column names follow one pattern: "FAK" reads UFAK and fills <ufak_nazev> and
    // <ufak_anazev>. Only OBOR puts its code before the name, as in "1234 - name".
    const QString code = application["U" + table].Text(), before = table == "OBOR" ? code + " - " : QString();
    mail.Tags.push_back({ "<u" + table.toLower() + "_nazev>", before + GetCodeName(table, code) });
    mail.Tags.push_back({ "<u" + table.toLower() + "_anazev>", before + GetCodeNameEn(table, code) });
  }
  return SendMailNG(mail);
}

bool SendDistanceEnrolmentApprovalMail(Dataset& application, bool silent) {
  bool queued = false;
  try {
    queued = Queue(application);
  } catch (const Error&) {  // the answer says that it failed
  }
  if (silent) return queued;
  ShowMsg(queued ? "Uchazeči byl odeslán e-mail o schválení žádosti o distanční zápis do studia."
                 : "Odeslání e-mailu uchazeči o schválení žádosti o distanční zápis do studia se nezdařilo.");
  return queued;
}
