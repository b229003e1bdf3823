/*
 * Loads keys with their certificates from PKCS#12 files and makes detached CMS signatures with
 * them. FromKeyFile wraps the private key in a function that signs bytes, and Certificate::Sign
 * knows the key only through that function. It therefore builds the message itself: it collects
 * the signed attributes, has their encoding signed and puts the result into the message. The
 * OpenSSL objects are released by their owners, also when an Error is thrown.
 */
#include "platform/security/certificates.h"

#include <openssl/cms.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include "platform/house.h"
#include "platform/security/signing_key.h"

using Pkcs12Pointer = std::unique_ptr<PKCS12, Freed<PKCS12_free>>;
using CmsPointer = std::unique_ptr<CMS_ContentInfo, Freed<CMS_ContentInfo_free>>;

// Only the first 1 MiB is read, so a huge file chosen by mistake does not fill the memory.
static constexpr qint64 kLargestKeyFile = 1 << 20;

template <class Object>
static QByteArray Encoded(int (*encode)(Object, unsigned char**), Object object) {
  // Given a null pointer, the encoder allocates the buffer itself, and the caller must free it. A
  // failed encoding has a negative length and gives an empty result.
  unsigned char* bytes = nullptr;
  const int length = encode(object, &bytes);
  const QByteArray result(reinterpret_cast<const char*>(bytes), std::max(length, 0));
  OPENSSL_free(bytes);
  return result;
}

static QByteArray SignWith(EVP_PKEY* key, const QByteArray& bytes) {
  const std::unique_ptr<EVP_MD_CTX, Freed<EVP_MD_CTX_free>> context(EVP_MD_CTX_new());
  const auto data = reinterpret_cast<const unsigned char*>(bytes.constData());
  const size_t size = static_cast<size_t>(bytes.size());
  size_t length = 0;
  // Signing takes two calls: the first, without a buffer, only asks for the greatest length, the
  // second signs.
  if (EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, key) <= 0 ||
      EVP_DigestSign(context.get(), nullptr, &length, data, size) <= 0)
    throw Error("Klíčem nelze podepisovat.");
  QByteArray signature(static_cast<qsizetype>(length), '\0');
  if (EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &length, data, size) <= 0) {
    throw Error("Klíčem nelze podepisovat.");
  }
  // A signature by an elliptic curve may be shorter than the length announced: P-256 asks for 72
  // bytes and often uses 70 or 71.
  return signature.left(static_cast<qsizetype>(length));
}

Certificate Certificate::FromKeyFile(const QString& path, const QString& password) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) throw Error("Soubor s klíčem " + path + " nelze otevřít: " + file.errorString());
  const QByteArray bytes = file.read(kLargestKeyFile);
  // OpenSSL keeps its errors in a queue of the thread, where leftovers could be taken for the
  // failure of a later call.
  const auto clearErrors = qScopeGuard([] { ERR_clear_error(); });
  auto begin = reinterpret_cast<const unsigned char*>(bytes.constData());
  const Pkcs12Pointer store(d2i_PKCS12(nullptr, &begin, static_cast<long>(bytes.size())));
  if (!store) throw Error("Soubor " + path + " není soubor s klíčem.");

  const QByteArray secret = password.toUtf8();
  EVP_PKEY* key = nullptr;
  X509* certificate = nullptr;
  STACK_OF(X509)* issuers = nullptr;
  const auto parse = [&] { return PKCS12_parse(store.get(), secret.constData(), &key, &certificate, &issuers) == 1; };
  if (!parse()) {
    // The check sum of the file depends on the password but not on the ciphers of its contents, so
    // it tells a wrong password from unknown encryption. PKCS#12 distinguishes an empty password
    // from none, therefore an empty one is tried both ways.
    if (PKCS12_verify_mac(store.get(), secret.constData(), -1) != 1 &&
        !(secret.isEmpty() && PKCS12_verify_mac(store.get(), nullptr, 0) == 1)) {
      throw Error("Heslo k souboru s klíčem nesouhlasí.");
    }
    // Ciphers of files from older systems.
    static OSSL_PROVIDER* const old = OSSL_PROVIDER_try_load(nullptr, "legacy", 1);
    // The provider is loaded once for the whole process, and the 1 in its call keeps the default
    // algorithms available beside it. With it the same file is parsed a second time.
    if (!old || !parse()) throw Error("Soubor " + path + " má neznámé šifrování.");
  }
  // Key, certificate and issuers get their owners before the test for completeness, so a file with
  // only one half of the pair is also released properly.
  const std::shared_ptr<EVP_PKEY> shared(key, EVP_PKEY_free);
  auto made = std::make_shared<SigningKey>();
  made->Certificate.reset(certificate);
  while (X509* issuer = sk_X509_shift(issuers)) made->Issuers.emplace_back(issuer);
  sk_X509_free(issuers);
  if (!key || !certificate) throw Error("Soubor " + path + " neobsahuje klíč s certifikátem.");
  made->Provider = "Soubor";
  made->Container = QFileInfo(path).fileName();
  // The function holds a share of the key, which lives as long as any copy of the function.
  made->Sign = [shared](const QByteArray& data) { return SignWith(shared.get(), data); };
  return Certificate(std::move(made));
}

// Takes the first part that is present and not empty, from the common name down to the e-mail
// address. A subject with only an organization is shown by that; one with none of the four gives
// an empty text.
static QString DisplayName(const X509_NAME* name) {
  for (const int part : { NID_commonName, NID_organizationalUnitName, NID_organizationName, NID_pkcs9_emailAddress }) {
    const int at = X509_NAME_get_index_by_NID(name, part, -1);
    if (at < 0) continue;
    unsigned char* text = nullptr;
    const int length = ASN1_STRING_to_UTF8(&text, X509_NAME_ENTRY_get_data(X509_NAME_get_entry(name, at)));
    const QString result = QString::fromUtf8(reinterpret_cast<const char*>(text), std::max(length, 0));
    OPENSSL_free(text);
    if (!result.isEmpty()) return result;
  }
  return {};
}

static QDateTime Moment(const ASN1_TIME* time) {
  std::tm parts{};
  if (ASN1_TIME_to_tm(time, &parts) != 1) return {};
  // Certificates give their times in UTC. The structure counts years from 1900 and months from 0,
  // so a tm_mon of 0 is January.
  return QDateTime(QDate(parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday),
                   QTime(parts.tm_hour, parts.tm_min, parts.tm_sec), Qt::UTC)
      .toLocalTime();
}

QString Certificate::Owner() const { return DisplayName(X509_get_subject_name(key_->Certificate.get())); }
QString Certificate::Issuer() const { return DisplayName(X509_get_issuer_name(key_->Certificate.get())); }
QString Certificate::Provider() const { return key_->Provider; }
QString Certificate::Container() const { return key_->Container; }
QDateTime Certificate::ValidFrom() const { return Moment(X509_get0_notBefore(key_->Certificate.get())); }
QDateTime Certificate::ValidTo() const { return Moment(X509_get0_notAfter(key_->Certificate.get())); }

// What is signed is the set of attributes in its own encoding: sorted, with the tag of a set.
static QByteArray AttributeSet(const CMS_SignerInfo* signer) {
  std::vector<QByteArray> attributes;
  for (int i = 0; i < CMS_signed_get_attr_count(signer); ++i) {
    attributes.push_back(Encoded<const X509_ATTRIBUTE*>(i2d_X509_ATTRIBUTE, CMS_signed_get_attr(signer, i)));
  }
  // DER orders a set by the encoded bytes of its members. Whoever verifies the signature encodes
  // the attributes the same way, and another order would make it invalid.
  std::sort(attributes.begin(), attributes.end());
  QByteArray content;
  for (const QByteArray& attribute : attributes) content += attribute;
  // The size of the whole object less its content leaves room for the head: 200 bytes of content
  // make 203, so the head has 3 bytes, 31 81 C8.
  QByteArray set(ASN1_object_size(1, static_cast<int>(content.size()), V_ASN1_SET) - content.size(), '\0');
  auto head = reinterpret_cast<unsigned char*>(set.data());
  ASN1_put_object(&head, 1, static_cast<int>(content.size()), V_ASN1_SET, V_ASN1_UNIVERSAL);
  return set + content;
}

int Certificate::SignatureRoom() const {
  // Given no buffer, i2d_X509 only returns the length. A certificate of 1500 bytes with two
  // issuers of 1800 each gives 3072 + 1500 + 3600 = 8172; the rest of the message must fit into
  // the 3072.
  int room = 3072 + i2d_X509(key_->Certificate.get(), nullptr);
  for (const X509Pointer& issuer : key_->Issuers) room += i2d_X509(issuer.get(), nullptr);
  return room;
}

QByteArray Certificate::Sign(const QByteArray& bytes) const {
  if (ValidTo() < Clock())
    throw Error("Platnost certifikátu " + Owner() + " skončila " + ValidTo().toString("dd.MM.yyyy") + ".");
  const auto clearErrors = qScopeGuard([] { ERR_clear_error(); });
  // CMS_PARTIAL leaves the message open for the signer added below, and CMS_DETACHED keeps the
  // signed bytes out of it.
  const CmsPointer message(CMS_sign(nullptr, nullptr, nullptr, nullptr, CMS_PARTIAL | CMS_DETACHED | CMS_BINARY));
  const KeyPointer open(X509_get_pubkey(key_->Certificate.get()));  // the secret half may be on a token
  // The public key is enough here, since it is only compared with the certificate. CMS_CADES adds
  // a hash of the certificate to the signed attributes, which binds the signature to it. Without a
  // message or a key the signer is null, and the test below throws.
  CMS_SignerInfo* signer = message && open ? CMS_add1_signer(message.get(), key_->Certificate.get(), open.get(),
                                                             EVP_sha256(), CMS_BINARY | CMS_NOSMIMECAP | CMS_CADES)
                                           : nullptr;
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  if (!signer ||
      EVP_Digest(bytes.constData(), static_cast<size_t>(bytes.size()), digest, &length, EVP_sha256(), nullptr) != 1 ||
      CMS_signed_add1_attr_by_NID(signer, NID_pkcs9_contentType, V_ASN1_OBJECT, OBJ_nid2obj(NID_pkcs7_data), -1) != 1 ||
      CMS_signed_add1_attr_by_NID(signer, NID_pkcs9_messageDigest, V_ASN1_OCTET_STRING, digest,
                                  static_cast<int>(length)) != 1) {
    throw Error("Podpis nelze připravit.");
  }
  for (const X509Pointer& issuer : key_->Issuers) CMS_add1_cert(message.get(), issuer.get());
  // All attributes must be in place by now, because the signature covers their encoding; the bytes
  // themselves are covered through the digest among them.
  const QByteArray signature = key_->Sign(AttributeSet(signer));
  ASN1_STRING_set(CMS_SignerInfo_get0_signature(signer), signature.constData(), static_cast<int>(signature.size()));
  return Encoded<const CMS_ContentInfo*>(i2d_CMS_ContentInfo, message.get());
}

std::vector<Certificate> CertificatesInFolder(const QString& folder, const PasswordOf& passwordOf) {
  std::vector<Certificate> found;
  for (const QFileInfo& file :
       QDir(folder).entryInfoList({ "*.pfx", "*.p12" }, QDir::Files | QDir::Readable, QDir::Name | QDir::IgnoreCase)) {
    const std::optional<QString> password = passwordOf(file.fileName());
    // No password passes the file over, while an empty one is tried.
    if (!password) continue;
    try {
      found.push_back(Certificate::FromKeyFile(file.filePath(), *password));
    } catch (const Error&) {
      // A file with another password, or none at all, offers no certificate.
    }
  }
  return found;
}
