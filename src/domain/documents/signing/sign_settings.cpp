/*
 * Fills the signing controls from the user's remembered choices and the keys that are present,
 * writes the choices back, and turns the controls into a value for SigningMode. LoadSignSettings
 * comes first: it ends the previous run, looks for keys, which sets TokenSlot, and then sets the
 * boxes that depend on the result. ShowKeyFile is shared by loading and saving, so both keep the
 * same rule between the boxes and their texts.
 */
#include "domain/documents/signing/sign_settings.h"

#include "common/workstation_settings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/signing/certificate_choice.h"
#include "domain/documents/signing/signing_token.h"
#include "platform/desktop/settings_store.h"
#include "platform/security/protected_text.h"
#include "platform/ui/controls.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// XORs each character with the key, which repeats along the text. The mask limits the change to
// the low bits, so that a character normally stays in its range and the same call reverses itself:
// "A" (65) with the key "k" (107 & 63 = 43) gives "j" (106), and 106 with 43 gives 65 again. Codes
// below 32 stay as they are. The test for an empty key also prevents a division by zero.
QString UnscrambleText(const QString& text, const QString& key) {
  if (key.isEmpty()) return {};
  QString plain = text;
  for (qsizetype i = 0; i < plain.size(); ++i) {
    const int code = plain[i].unicode(), mask = code < 32 ? 0 : code < 64 ? 31 : code < 8364 ? 63 : 127;
    plain[i] = QChar(code ^ (key[i % key.size()].unicode() & mask));
  }
  return plain;
}

// A password is kept only together with a file, and each box is ticked exactly when its text isn't
// empty.
static void ShowKeyFile(const SignControls& controls, const QString& file, const QString& password) {
  controls.KeyFile.SetText(file);
  controls.Password.SetText(file.isEmpty() ? QString() : password);
  controls.KeyFileBox.SetChecked(!file.isEmpty());
  controls.PasswordBox.SetChecked(!controls.Password.Text().isEmpty());
}

// Returns how many keys there are to choose from. FindTokenSlot must run first, as it opens the
// token that CountSuitableCertificates reads. When the store has a suitable certificate it counts
// as one key, however many tokens are plugged in, because ChooseSigningCertificate settles the
// choice later. Outside the university, a token that is present or the faculty's parameter leaves
// the store out.
static int CountKeys() {
  const int tokens = FindTokenSlot("SAFENET", TokenSlot);
  if (!AtUniversity() && (tokens > 0 || GetFacultyParams().pmPodpisJenomZKlice)) return tokens;
  try {
    if (CountSuitableCertificates() == 0) return tokens;
  } catch (const Error&) {
    return tokens;  // a token that cannot be read says so when it is to sign
  }
  TokenSlot = kCertificateStore;
  return 1;
}

void LoadSignSettings(const QString& documentType, const SignControls& controls) {
  // Must precede CountKeys, since it sets TokenSlot back to kNoToken.
  ResetSigningSession();
  controls.TokenBox.SetChecked(false);
  const int keys = CountKeys();
  controls.TokenBox.SetEnabled(keys == 1 && TokenSlot != kNoToken);
  controls.SeveralKeys.SetVisible(keys > 1 && TokenSlot != kNoToken);

  const SettingsStore store(RegistryBaseKey);
  // A remembered text counts only if its box was ticked when it was saved.
  const auto chosen = [&](const QString& what) {
    return store.ReadOwn(CurrentUserId + "ChkElPodpis" + what) == "1"
               ? store.ReadOwn(CurrentUserId + "EdtElPodpis" + what)
               : QString();
  };
  const QString kept = chosen("Pass");
  // A password that Unprotect cannot read is taken to be in the older, scrambled form. If the
  // faculty's parameter rules out key files, the empty path drops the password too.
  ShowKeyFile(controls, GetFacultyParams().pmPodpisJenomZKlice ? QString() : chosen("File"),
              Unprotect(kept).value_or(UnscrambleText(kept, Settings().ScrambleKey)));
  // Comes after ShowKeyFile, because a remembered key file goes before the token.
  controls.TokenBox.SetChecked(controls.TokenBox.Enabled() && !controls.KeyFileBox.Checked());
  SetupSealCheckBox(documentType, controls.SealBox);
}

void SaveSignSettings(const SignControls& controls) {
  // Brings the controls in order before they are read: an unticked key file empties both texts, so
  // the stored path and password are overwritten with nothing.
  ShowKeyFile(controls, controls.KeyFileBox.Checked() ? controls.KeyFile.Text() : QString(),
              controls.PasswordBox.Checked() ? controls.Password.Text() : QString());
  const QString password = controls.Password.Text();
  SettingsStore store(RegistryBaseKey);
  store.Write(CurrentUserId + "ChkElPodpisFile", controls.KeyFileBox.Checked() ? "1" : "0");
  store.Write(CurrentUserId + "EdtElPodpisFile", controls.KeyFile.Text());
  store.Write(CurrentUserId + "ChkElPodpisPass", controls.PasswordBox.Checked() ? "1" : "0");
  store.Write(CurrentUserId + "EdtElPodpisPass", password.isEmpty() ? QString() : Protect(password));
}

// The box shows only at the university, and is ticked and enabled only if the code list marks the
// document type with "A".
void SetupSealCheckBox(const QString& documentType, TCheckBox* box) {
  if (!box) return;
  const bool sealed =
      AtUniversity() && !documentType.isEmpty() && GetCodeListColumn("TPISEMNOSTI", documentType, "PECETENI") == "A";
  box->SetVisible(AtUniversity());
  box->SetEnabled(sealed);
  box->SetChecked(sealed);
}

int ChosenSigningMode(const SignControls& controls) {
  // The seal goes before the token and the token before the key file. A hidden seal box doesn't
  // count.
  if (controls.SealBox && controls.SealBox->Visible() && controls.SealBox->Checked()) return kSeal;
  if (controls.TokenBox.Checked()) return kSignWithToken;
  return controls.KeyFileBox.Checked() ? kSignWithKeyFile : kNoSignature;
}
