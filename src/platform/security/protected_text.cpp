/*
 * Encrypts a text with AES-256-GCM and reads it back. Protect draws a salt, KeyOf derives a key
 * from it, the master key and the entropy, and the parts are stored together as hexadecimal;
 * Unprotect cuts them apart at the same offsets and derives the same key. Protect creates the
 * master key when it is missing, Unprotect never does.
 */
#include "platform/security/protected_text.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <QDir>
#include <QFile>
#include <QLockFile>
#include <QTemporaryFile>

#include "platform/desktop/settings_store.h"
#include "platform/freed.h"
#include "platform/security/digests.h"

// What is stored: a version byte, the salt, the tag of the cipher, the text. Every text has a salt and so a key of its
// own.
static constexpr char kVersion = 1;
static constexpr int kSalt = 16, kTag = 16, kKey = 32;
// GCM must not meet one key and vector twice. The vector is constant, so the key has to change
// with each text, which the fresh salt brings about.
static constexpr unsigned char kVector[12] = {};

using CipherPointer = std::unique_ptr<EVP_CIPHER_CTX, Freed<EVP_CIPHER_CTX_free>>;

static unsigned char* Octets(QByteArray& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

// Drawn at the first use. Whoever has this file can read what the user protected without an entropy.
static QByteArray MasterKey(bool create) {
  const QString folder = SettingsFolder(), path = folder + "/master.key";
  if (create && !QFile::exists(path)) {
    QDir().mkpath(folder);
    QLockFile lock(path + ".lock");
    if (!lock.lock()) throw Error("Do složky " + folder + " nelze zapisovat.");
    // Asked again under the lock: another process may have made the key while this one waited, and
    // its texts need that key.
    if (!QFile::exists(path)) {
      QTemporaryFile fresh(folder + "/master.XXXXXX");  // readable by the user alone from the start
      // Written whole under another name first, so that no reader finds a key of fewer than 32
      // bytes.
      if (!fresh.open() || fresh.write(RandomBytes(kKey)) != kKey || !fresh.flush() || !fresh.rename(path))
        throw Error(path + ": " + fresh.errorString());
      // Otherwise the destructor would delete the file under its new name.
      fresh.setAutoRemove(false);
    }
  }
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) {
    if (create) throw Error(path + ": " + file.errorString());
    return {};
  }
  const QFile::Permissions others =
      QFile::ReadGroup | QFile::WriteGroup | QFile::ExeGroup | QFile::ReadOther | QFile::WriteOther | QFile::ExeOther;
  if (file.permissions() & others) file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
  // One byte more than a key, so that a file that is too long is noticed too: 33 bytes read are no
  // key.
  const QByteArray key = file.read(kKey + 1);
  if (key.size() != kKey && create) throw Error("Soubor " + path + " je poškozený.");
  return key.size() == kKey ? key : QByteArray();
}

static QByteArray KeyOf(const QByteArray& master, const QByteArray& salt, const QString& entropy) {
  // An entropy can be as short as a gesture: trying all of them has to be slow.
  const QByteArray secret = entropy.toUtf8(), whole = master + salt;
  QByteArray key(kKey, '\0');
  // The master key goes in with the salt, so one entropy gives another key under another master
  // key. Scrypt takes 128 * 16384 * 8 bytes, 16 MiB, for each try.
  if (EVP_PBE_scrypt(secret.constData(), static_cast<size_t>(secret.size()),
                     reinterpret_cast<const unsigned char*>(whole.constData()), static_cast<size_t>(whole.size()),
                     1 << 14, 8, 1, 0, Octets(key), kKey) != 1)
    throw Error("Klíč nelze odvodit.");
  return key;
}

QString Protect(const QString& text, const QString& entropy) {
  const QByteArray salt = RandomBytes(kSalt), key = KeyOf(MasterKey(true), salt, entropy);
  const QByteArray plain = text.toUtf8();
  QByteArray hidden(plain.size(), '\0'), tag(kTag, '\0');
  const CipherPointer cipher(EVP_CIPHER_CTX_new());
  int length = 0;
  if (EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr,
                         reinterpret_cast<const unsigned char*>(key.constData()), kVector) != 1 ||
      EVP_EncryptUpdate(cipher.get(), Octets(hidden), &length,
                        reinterpret_cast<const unsigned char*>(plain.constData()),
                        static_cast<int>(plain.size())) != 1 ||
      EVP_EncryptFinal_ex(cipher.get(), Octets(hidden) + length, &length) != 1 ||
      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, kTag, tag.data()) != 1)
    throw Error("Text se nepodařilo zašifrovat.");
  // A text of 5 bytes is stored as 1 + 16 + 16 + 5 = 38 bytes, 76 digits.
  return QString::fromLatin1((kVersion + salt + tag + hidden).toHex().toUpper());
}

std::optional<QString> Unprotect(const QString& protectedText, const QString& entropy) {
  const QByteArray stored = QByteArray::fromHex(protectedText.toLatin1());
  const QByteArray master = MasterKey(false);
  // Exactly 33 bytes are a protected empty text, which comes back as an empty string and not as
  // none.
  if (master.isEmpty() || stored.size() < 1 + kSalt + kTag || stored[0] != kVersion) return {};
  const QByteArray key = KeyOf(master, stored.mid(1, kSalt), entropy), hidden = stored.mid(1 + kSalt + kTag);
  QByteArray tag = stored.mid(1 + kSalt, kTag), plain(hidden.size(), '\0');
  const CipherPointer cipher(EVP_CIPHER_CTX_new());
  int length = 0;
  // The tag must be set before the final call, which compares it; until that succeeds the
  // decrypted bytes are unproven and are not returned.
  if (EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr,
                         reinterpret_cast<const unsigned char*>(key.constData()), kVector) != 1 ||
      EVP_DecryptUpdate(cipher.get(), Octets(plain), &length,
                        reinterpret_cast<const unsigned char*>(hidden.constData()),
                        static_cast<int>(hidden.size())) != 1 ||
      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, kTag, tag.data()) != 1 ||
      EVP_DecryptFinal_ex(cipher.get(), Octets(plain) + length, &length) != 1)
    return {};
  return QString::fromUtf8(plain);
}
