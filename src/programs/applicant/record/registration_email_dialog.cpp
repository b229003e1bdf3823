/*
 * Shows a modal window for a new registration e-mail. OK closes it only after the entry has passed
 * the e-mail rule and the comparison with the current address; leaving it any other way yields an
 * empty string.
 */
#include "programs/applicant/record/registration_email_dialog.h"

#include "domain/validation/checked_item.h"
#include "domain/validation/email_checks.h"
#include "shell/base_window.h"
#include "shell/program_pictures.h"

namespace {
struct TFOknoZadejMail : TVanteroForm {
  UI(TEdit, eMail)
  UI(TButton, bOK, bNavrat)

  explicit TFOknoZadejMail(const QString& current) : TVanteroForm("FOknoZadejMail", "Zadání nové hodnoty") {
    const QString prompt = "Zadejte nový registrační e-mail";
    Body({ Lines({ { Label(prompt), eMail } }), Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) }, 480);
    eMail.SetMaxLength(250);
    bOK.OnClick = [this, prompt, current](TComponent*) {
      const QString typed = TrimEntry(eMail).toLower();
      if (!CheckByRegexRule(
              { .Value = typed, .Rule = "email", .Required = true, .RequiredText = prompt, .Control = &eMail }))
        return;
      // Refuse is reached only when both addresses are equal apart from letter case; a different
      // address closes the window at once.
      if (typed != current.toLower() ||
          Refuse({ eMail }, "Nový registrační e-mail je stejný jako současný.\r\nZadejte jiný."))
        ModalResult = mrOk;
    };
  }
};
}  // namespace

QString EnterNewRegistrationEmail(const QString& current) {
  TFOknoZadejMail window(current);
  return window.ShowModal() == mrOk ? window.eMail.Text().trimmed() : QString();
}

// The picture needs no applicant, so the window is built with an empty current address.
static const PictureIn picture('U', "FOknoZadejMail", [](const QString&) { return new TFOknoZadejMail({}); });
