/*
 * Opens a small modal window where the user types the number of a web application, or only sees a
 * preset one, and returns the number as text. BOK turns letters of the number row into digits and
 * has them checked before the window closes.
 */
#include "programs/applicant/record/web_number_dialog.h"

#include "domain/validation/value_checks.h"
#include "shell/base_window.h"
#include "shell/program_pictures.h"

// The place in numberRow is the digit: "+ěš" becomes "123" and "é" becomes "0". Capitals count
// too, as "Š" is compared in lower case; other characters stay as typed for CheckDigits.
static QString AsDigits(QString typed) {
  static const QString numberRow = "é+ěščřžýáí";
  for (QChar& key : typed) {
    if (const qsizetype digit = numberRow.indexOf(key.toLower()); digit >= 0) key = QChar(int('0' + digit));
  }
  return typed;
}

namespace {
struct TFWebCislo : TVanteroForm {
  UI(TEdit, eCislo)
  UI(TButton, BOK, BCancel)

  explicit TFWebCislo(const QString& preset) : TVanteroForm("FWebCislo", "Webové číslo přihlášky") {
    const QString label = preset.isEmpty() ? "Zadejte webové číslo přihlášky" : "Webové číslo přihlášky náhradníka CŽV";
    eCislo.SetMaxLength(9);
    Body({ Row({ Label(label), eCislo }), Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) });
    AsksAtEscape = false;
    eCislo.SetText(preset);
    eCislo.SetReadOnly(!preset.isEmpty());
    BOK.OnClick = [this](TComponent*) {
      eCislo.SetText(AsDigits(eCislo.Text()));
      if (CheckDigits({ eCislo, "Webové číslo přihlášky" })) ModalResult = mrOk;
    };
  }
};
}  // namespace

QString AskApplicationNumber(const QString& preset) {
  TFWebCislo window(preset);
  return window.ShowModal() == mrOk ? window.eCislo.Text() : QString();
}

static const PictureIn picture('U', "FWebCislo", [](const QString&) { return new TFWebCislo({}); });
