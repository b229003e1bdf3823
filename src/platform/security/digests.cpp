/*
 * Turns bytes into digests, a CRC, AES-256-CBC text or random bytes, with no state kept between
 * calls. Qt makes MD5 and SHA-256, zlib the CRC, OpenSSL the rest. When OpenSSL refuses, an Error
 * is thrown, so a buffer of zeros never passes for a result.
 */
#include "platform/security/digests.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <zlib.h>

#include <QCryptographicHash>

#include "platform/freed.h"

static const unsigned char* Octets(const QByteArray& bytes) {
  return reinterpret_cast<const unsigned char*>(bytes.constData());
}

QString Md5Hex(const QByteArray& bytes) {
  return QString::fromLatin1(QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex());
}

QByteArray Sha256(const QByteArray& bytes) { return QCryptographicHash::hash(bytes, QCryptographicHash::Sha256); }

QString Ripemd160Hex(const QByteArray& bytes) {
  QByteArray digest(20, '\0');
  // Some builds of OpenSSL do not offer RIPEMD-160, so the result has to be checked.
  if (EVP_Digest(bytes.constData(), static_cast<size_t>(bytes.size()), reinterpret_cast<unsigned char*>(digest.data()),
                 nullptr, EVP_ripemd160(), nullptr) != 1) {
    throw Error("Otisk RIPEMD-160 není v tomto počítači k dispozici.");
  }
  return QString::fromLatin1(digest.toHex());
}

QString Crc32Hex(const QByteArray& bytes) {
  // Zeros fill it up to eight digits: a CRC of 0x1F gives 0000001f, empty input 00000000.
  return QString("%1").arg(crc32_z(0, Octets(bytes), static_cast<size_t>(bytes.size())), 8, 16, QChar('0'));
}

QByteArray Aes256Cbc(const QByteArray& wholeBlocks, const QByteArray& key, const QByteArray& initialisationVector) {
  // Nothing is padded, so a length such as 20 would leave 4 bytes behind in the context; with
  // whole blocks, 32 bytes in give 32 out and no final call is needed.
  if (key.size() != 32 || initialisationVector.size() != 16 || wholeBlocks.size() % 16 != 0)
    throw Error("Chybná délka klíče, vektoru nebo textu pro šifru AES-256.");
  const std::unique_ptr<EVP_CIPHER_CTX, Freed<EVP_CIPHER_CTX_free>> context(EVP_CIPHER_CTX_new());
  QByteArray result(wholeBlocks.size(), '\0');
  int length = 0;
  if (EVP_EncryptInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, Octets(key), Octets(initialisationVector)) != 1 ||
      EVP_CIPHER_CTX_set_padding(context.get(), 0) != 1 ||
      EVP_EncryptUpdate(context.get(), reinterpret_cast<unsigned char*>(result.data()), &length, Octets(wholeBlocks),
                        static_cast<int>(wholeBlocks.size())) != 1) {
    throw Error("Text se nepodařilo zašifrovat.");
  }
  return result;
}

QByteArray RandomBytes(int count) {
  QByteArray bytes(count, '\0');
  if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), count) != 1)
    throw Error("Počítač nedává náhodná čísla.");
  return bytes;
}
