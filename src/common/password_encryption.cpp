#include "common/password_encryption.h"

#include "platform/files/code_page.h"
#include "platform/security/digests.h"
#include "shell/organisation_settings.h"

// The database takes no more: longer passwords are cut, and the check there cuts them alike.
constexpr int kBlock = 16, kLongest = 80;

QString EncryptAes256(const QString& text) {
  const QByteArray key = Settings().AesKey.toLatin1(), vector = Settings().AesInitialisationVector.toLatin1();
  if (key.size() != 32 || vector.size() != kBlock) throw Error("Šifrování hesla není nastaveno.");
  const int missing = kBlock - int(text.size()) % kBlock;
  const QByteArray padded = ToCodePage(text, 1250) + QByteArray(missing, char(missing));
  return QString::fromLatin1(Aes256Cbc(padded.left(kLongest), key, vector).toHex()).toUpper();
}
