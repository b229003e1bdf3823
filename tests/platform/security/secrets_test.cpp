/*
 * Checks digests and the cipher against known answers, and protected texts by opening them again
 * under changed conditions. The key for protected texts lives in a settings folder named by an
 * environment variable, so switching the variable plays another user.
 */
#include <doctest/doctest.h>

#include <QFile>
#include <QTemporaryDir>

#include "platform/security/digests.h"
#include "platform/security/protected_text.h"

TEST_CASE("Digests and the cipher give what partners expect") {
  CHECK(Md5Hex("abc") == "900150983cd24fb0d6963f7d28e17f72");
  CHECK(Ripemd160Hex("abc") == "8eb208f7e05d987a9b044a8e98c6b087f15a0bfc");
  CHECK(Crc32Hex("abc") == "352441c2");
  CHECK(Crc32Hex("") == "00000000");
  // NIST SP 800-38A, F.2.5
  const QByteArray key = QByteArray::fromHex("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4"),
                   vector = QByteArray::fromHex("000102030405060708090a0b0c0d0e0f");
  const QByteArray plain = QByteArray::fromHex("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51");
  CHECK(Aes256Cbc(plain, key, vector).toHex() == "f58c4c04d6e5f1ba779eabfb5f7bfbd69cfc4e967edb808d679f777bc6702c7d");
  // Three bytes do not fill a 16-byte block, and the cipher adds no padding by itself.
  CHECK_THROWS_AS(Aes256Cbc("abc", key, vector), Error);
}

TEST_CASE("A protected text opens only for its user, with its entropy, unchanged") {
  QTemporaryDir mine, other;
  // The old value is captured before the test changes it. A null value means the variable was not
  // set, so it is removed again, not set to empty.
  const auto restore = qScopeGuard([old = qgetenv("VANTERO_SETTINGS")] {
    old.isNull() ? qunsetenv("VANTERO_SETTINGS") : qputenv("VANTERO_SETTINGS", old) != 0;
  });
  qputenv("VANTERO_SETTINGS", mine.path().toUtf8());
  const QString hidden = Protect("Žluťoučký kůň", "NOVAK001122");
  CHECK(Unprotect(hidden, "NOVAK001122") == "Žluťoučký kůň");
  CHECK_FALSE(Unprotect(hidden, "NOVAK001123"));
  // The same input gives a different result each time, so protected texts cannot be compared to
  // see whether their contents match.
  CHECK(hidden != Protect("Žluťoučký kůň", "NOVAK001122"));
  for (const int place : { 1, 10, 50, int(hidden.size()) - 1 }) {
    QString changed = hidden;
    // The replacement always differs from the character it replaces.
    changed[place] = changed[place] == 'A' ? 'B' : 'A';
    CHECK_FALSE(Unprotect(changed, "NOVAK001122"));
  }
  CHECK_FALSE(Unprotect("", "a"));
  // The mask covers all rights of the group and of others.
  CHECK((QFile::permissions(mine.filePath("master.key")) & 0x0077) == 0);

  qputenv("VANTERO_SETTINGS", other.path().toUtf8());
  CHECK_FALSE(Unprotect(hidden, "NOVAK001122"));
  // The first attempt met a folder not used before; after this call the second one meets a folder
  // with its own key.
  Protect("a");
  CHECK_FALSE(Unprotect(hidden, "NOVAK001122"));
}
