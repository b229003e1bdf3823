/*
 * Holds what lasts for a run of signing: the opened token with its login, the key file read last
 * and the signer's name. FindTokenSlot opens the token's library, StoredCertificates lists what it
 * and the user's folder offer, and LogInToToken asks for the PIN when a key on a token is needed.
 * EndRun is the common end of a run, behind both StopAutoPinThread and ResetSigningSession.
 */
#include "domain/documents/signing/signing_token.h"

#include <QFile>

#include "domain/documents/signing/certificate_choice.h"
#include "platform/desktop/settings_store.h"
#include "platform/security/signing_token.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {
struct TFPin : TVanteroForm {
  UI(TEdit, EPin)
  UI(TButton, BOK, BCancel)
  TFPin() : TVanteroForm("FPin", "PIN elektronického podpisu") {
    Body({ Lines({ { Label("Zadejte PIN:"), EPin } }), Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) }, 320);
    SetFixedSize(true);
    AsksAtEscape = false;
    EPin.SetPassword(true);
    BOK.ModalResult = mrOk;
    BCancel.ModalResult = mrCancel;
  }
};

// Path and password are kept to tell whether the next request means the same file.
struct OpenedKeyFile {
  QString Path, Password;
  Certificate Signing;
};
}  // namespace

// Never destroyed: the maker's library may be gone before the program's own objects are.
static auto& CurrentToken = *new std::optional<SigningToken>;
static std::optional<OpenedKeyFile> KeyFileOfRun;

// Logs out but leaves CurrentToken open, so the next run can list its certificates without another
// FindTokenSlot.
static void EndRun() {
  if (CurrentToken) CurrentToken->Logout();
  CachedCertificate.reset();
  KeyFileOfRun.reset();
  SignerName = kSignerNotRead;
  SigningProviderIndex = 0;
}

// An empty maker only counts the tokens and leaves the slot alone. EndRun comes before the reset,
// as it needs the open token to log out.
int FindTokenSlot(const QString& maker, int& slot) {
  if (!maker.isEmpty()) slot = kNoToken;
  EndRun();
  CurrentToken.reset();
  if (!QFile::exists(Settings().Pkcs11Module)) return 0;
  try {
    const std::vector<TokenInSlot> tokens = CurrentToken.emplace(Settings().Pkcs11Module).Tokens();
    // With three tokens, a maker that fits the second gives slot 1, and one that fits none gives
    // 2; the result is 3 both times.
    for (size_t i = 0; i < tokens.size() && !maker.isEmpty(); ++i) {
      slot = int(i);
      if (tokens[i].SlotManufacturer.contains(maker, Qt::CaseInsensitive)) break;
    }
    return int(tokens.size());
  } catch (const Error& error) {
    // Tokens may fail after the library was opened. The reset makes StoredCertificates go on with
    // the folder alone.
    CurrentToken.reset();
    ShowMsg(error.Text);
    return 0;
  }
}

void StopAutoPinThread() {
  // While the flag is set, nothing is ended, not even the mode. ResetSigningSession doesn't heed
  // it.
  if (KeepSigningOpen) return;
  EndRun();
  SigningMode = kNoSignature;
}

void ResetSigningSession() {
  EndRun();
  SigningMode = kNoSignature;
  TokenSlot = kNoToken;
}

std::vector<StoredCertificate> StoredCertificates() {
  std::vector<StoredCertificate> all;
  for (const TokenInSlot& token : CurrentToken ? CurrentToken->Tokens() : std::vector<TokenInSlot>()) {
    // Keeps the token's own slot number, which is not the index that FindTokenSlot puts into
    // TokenSlot.
    for (const Certificate& certificate : CurrentToken->Certificates(token.Slot))
      all.push_back({ certificate, token.Slot });
  }
  const auto noPassword = [](const QString&) { return QString(); };
  // These have no slot, so signing with them asks for no PIN.
  for (const Certificate& certificate : CertificatesInFolder(SettingsFolder() + "/certificates", noPassword))
    all.push_back({ certificate });
  return all;
}

// Needs an open token, which holds for a slot from StoredCertificates as long as FindTokenSlot
// hasn't run again. Cancelling and an empty PIN both give false, while an Error from the login
// goes on to the caller.
bool LogInToToken(unsigned long slot) {
  if (CurrentToken->LoggedIn(slot)) return true;
  TFPin window;
  if (window.ShowModal() != mrOk || window.EPin.Text().isEmpty()) return false;
  CurrentToken->Login(slot, window.EPin.Text());
  return true;
}

// The reference is valid until the run ends or another path or password is asked for, so callers
// that need it longer must copy it.
const Certificate& CertificateOfKeyFile(const QString& path, const QString& password) {
  if (!KeyFileOfRun || KeyFileOfRun->Path != path || KeyFileOfRun->Password != password)
    KeyFileOfRun = OpenedKeyFile{ path, password, Certificate::FromKeyFile(path, password) };
  return KeyFileOfRun->Signing;
}

static const Picture picture("FPin", [](const QString&) { return new TFPin; });
