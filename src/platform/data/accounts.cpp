/*
 * Derives password hashes with scrypt and checks passwords against them. A new password needs
 * NewSalt first, then PasswordHash with that salt. Both texts must be kept, because PasswordFits
 * derives again from the same salt and the cost named in the hash.
 */
#include "platform/data/accounts.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

// The hash names its own cost ("scrypt$15$…"), so that it can be raised later without locking anybody out.
static QString Derive(const QString& password, const QString& salt, int cost) {
  // The salt goes in as the characters of its text, not as the bytes its hex digits stand for;
  // decoding it would make existing hashes fail.
  const QByteArray secret = password.toUtf8(), grain = salt.toUtf8();
  QByteArray key(32, '\0');
  // Needs about 1024 * 2^cost bytes: 32 MiB at cost 15 and 128 MiB at 17, below the limit of 256
  // MiB.
  if (EVP_PBE_scrypt(secret.constData(), size_t(secret.size()),
                     reinterpret_cast<const unsigned char*>(grain.constData()), size_t(grain.size()), 1ULL << cost, 8,
                     1, 256ULL << 20, reinterpret_cast<unsigned char*>(key.data()), size_t(key.size())) != 1)
    throw Error("Heslo nelze zpracovat.");
  return QString("scrypt$%1$%2").arg(cost).arg(QString::fromLatin1(key.toHex()));
}

QString NewSalt() {
  QByteArray bytes(16, '\0');
  if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), int(bytes.size())) != 1)
    throw Error("Nelze získat náhodná čísla.");
  return QString::fromLatin1(bytes.toHex());
}

QString PasswordHash(const QString& password, const QString& salt) { return Derive(password, salt, PasswordCost); }

bool PasswordFits(const QString& password, const QString& salt, const QString& hash) {
  const int cost = hash.section('$', 1, 1).toInt();
  // Checked before deriving, so that a damaged hash cannot ask for huge memory. An empty hash ends
  // here.
  if (!hash.startsWith("scrypt$") || cost < 10 || cost > 17) return false;
  const QByteArray expected = hash.toLatin1(), given = Derive(password, salt, cost).toLatin1();
  return expected.size() == given.size() &&
         CRYPTO_memcmp(expected.constData(), given.constData(), size_t(given.size())) == 0;
}
