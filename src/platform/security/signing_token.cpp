/*
 * Reaches a token through its PKCS#11 module: lists the tokens, logs in, reads certificates and
 * signs. One Module holds the library, the sessions and the login, and is shared by SigningToken
 * and the Sign function of each certificate handed out, so it is logged out and closed when the
 * last of them goes. Certificates can be read at once, but Sign refuses until Login has succeeded
 * for the same slot. One slot is logged in at a time.
 */
#include "platform/security/signing_token.h"

#include <dlfcn.h>
#include <openssl/crypto.h>
#include <openssl/ecdsa.h>
#include <openssl/evp.h>
#include <openssl/x509v3.h>
#include <p11-kit/pkcs11.h>

#include <QDir>
#include <QFile>

#include "platform/security/signing_key.h"

static void Check(CK_RV result, const QString& what) {
  if (result != CKR_OK) throw Error(what + " (" + Pkcs11ResultText(result) + ").");
}

template <size_t Size>
static QString Text(const CK_UTF8CHAR (&field)[Size]) {  // padded with blanks, by some makers with zeros
  const auto text = reinterpret_cast<const char*>(field);
  // A full field has no closing zero, so the search for one stops at Size.
  return QString::fromUtf8(text, static_cast<qsizetype>(strnlen(text, Size))).trimmed();
}

// LoginSlot and Pin are set and cleared together. The slot of a login has its session in Sessions,
// where it stays until the end.
struct SigningToken::Module {
  void* Library = nullptr;
  CK_FUNCTION_LIST* Call = nullptr;
  bool Started = false;
  std::map<CK_SLOT_ID, CK_SESSION_HANDLE> Sessions;
  std::optional<CK_SLOT_ID> LoginSlot;
  QByteArray Pin;  // some keys ask for it at every signature

  explicit Module(const QString& path) {
    // A bare name would send dlopen searching the system's folders.
    if (!QDir::isAbsolutePath(path)) throw Error("Knihovna tokenu není nastavena.");
    Library = dlopen(QFile::encodeName(path).constData(), RTLD_NOW | RTLD_LOCAL);
    const auto list = Library ? reinterpret_cast<CK_C_GetFunctionList>(dlsym(Library, "C_GetFunctionList")) : nullptr;
    if (!list || list(&Call) != CKR_OK) throw Error("Knihovnu tokenu " + path + " nelze použít.");
    const CK_RV result = Call->C_Initialize(nullptr);
    // When something else in the process has started the module already, it is used as it is and
    // not finalized in the destructor.
    Started = result == CKR_OK;
    if (result != CKR_CRYPTOKI_ALREADY_INITIALIZED) Check(result, "Knihovnu tokenu nelze spustit");
  }

  ~Module() {  // the library stays loaded: some modules do not survive being loaded twice
    // The order matters: logging out needs the session, and closing that needs the module still
    // started.
    Logout();
    for (const auto& [slot, session] : Sessions) Call->C_CloseSession(session);
    if (Started) Call->C_Finalize(nullptr);
  }

  CK_SESSION_HANDLE Session(CK_SLOT_ID slot) {
    const auto [place, added] = Sessions.try_emplace(slot);
    if (!added) return place->second;
    const CK_RV result = Call->C_OpenSession(slot, CKF_SERIAL_SESSION, nullptr, nullptr, &place->second);
    // Removed before Check throws, or the next call would take the empty entry for an open
    // session.
    if (result != CKR_OK) Sessions.erase(place);
    Check(result, "Token neodpovídá");
    return place->second;
  }

  void Logout() {
    if (LoginSlot) Call->C_Logout(Session(*LoginSlot));
    LoginSlot.reset();
    // Overwritten first, since clearing alone would leave the PIN in freed memory.
    OPENSSL_cleanse(Pin.data(), static_cast<size_t>(Pin.size()));
    Pin.clear();
  }

  std::vector<CK_OBJECT_HANDLE> Find(CK_SESSION_HANDLE session, std::vector<CK_ATTRIBUTE> pattern) const {
    Check(Call->C_FindObjectsInit(session, pattern.data(), pattern.size()), "Token nelze prohledat");
    std::vector<CK_OBJECT_HANDLE> found(100);
    CK_ULONG count = 0;
    const CK_RV result = Call->C_FindObjects(session, found.data(), found.size(), &count);
    // Ended even when the search failed: a session has room for one search, and an open one would
    // block the next.
    Call->C_FindObjectsFinal(session);
    Check(result, "Token nelze prohledat");
    found.resize(count);
    return found;
  }

  // Empty when the object has none.
  QByteArray Value(CK_SESSION_HANDLE session, CK_OBJECT_HANDLE object, CK_ATTRIBUTE_TYPE type) const {
    // The first call asks for the length alone, the second fills the buffer. More than 1 MiB
    // counts as no value, and so does the huge number by which PKCS#11 says that a length is not
    // available.
    CK_ATTRIBUTE attribute{ type, nullptr, 0 };
    if (Call->C_GetAttributeValue(session, object, &attribute, 1) != CKR_OK || attribute.ulValueLen > (1 << 20))
      return {};
    QByteArray value(static_cast<qsizetype>(attribute.ulValueLen), '\0');
    attribute.pValue = value.data();
    return Call->C_GetAttributeValue(session, object, &attribute, 1) == CKR_OK ? value : QByteArray();
  }

  QByteArray Sign(CK_SLOT_ID slot, const QByteArray& keyId, bool elliptic, const QByteArray& bytes);
};

static QByteArray Sha256(const QByteArray& bytes) {
  QByteArray digest(32, '\0');
  EVP_Digest(bytes.constData(), static_cast<size_t>(bytes.size()), reinterpret_cast<unsigned char*>(digest.data()),
             nullptr, EVP_sha256(), nullptr);
  return digest;
}

// The token gives the two numbers of an elliptic signature side by side; documents hold them as a sequence.
static QByteArray AsSequence(const QByteArray& numbers) {
  const auto data = reinterpret_cast<const unsigned char*>(numbers.constData());
  const int half = static_cast<int>(numbers.size() / 2);
  const std::unique_ptr<ECDSA_SIG, Freed<ECDSA_SIG_free>> pair(ECDSA_SIG_new());
  // The pair takes over both numbers and frees them with itself; 64 bytes are two numbers of 32
  // each.
  ECDSA_SIG_set0(pair.get(), BN_bin2bn(data, half, nullptr), BN_bin2bn(data + half, half, nullptr));
  unsigned char* encoded = nullptr;
  // With a null pointer OpenSSL allocates the buffer itself, so it has to be freed here; a
  // negative length means failure and gives an empty result.
  const int length = i2d_ECDSA_SIG(pair.get(), &encoded);
  const QByteArray result(reinterpret_cast<const char*>(encoded), std::max(length, 0));
  OPENSSL_free(encoded);
  return result;
}

QByteArray SigningToken::Module::Sign(CK_SLOT_ID slot, const QByteArray& keyId, bool elliptic,
                                      const QByteArray& bytes) {
  // A certificate can outlive the login, so this is asked at each signature. An empty LoginSlot
  // equals no slot.
  if (LoginSlot != slot) throw Error("K tokenu není nikdo přihlášen.");
  const CK_SESSION_HANDLE session = Session(slot);
  CK_OBJECT_CLASS kind = CKO_PRIVATE_KEY;
  const std::vector<CK_OBJECT_HANDLE> keys =
      Find(session, { { CKA_CLASS, &kind, sizeof kind },
                      { CKA_ID, const_cast<char*>(keyId.constData()), static_cast<CK_ULONG>(keyId.size()) } });
  if (keys.empty()) throw Error("Klíč k certifikátu na tokenu není.");

  // An RSA key signs the digest with the name of its algorithm before it.
  static const QByteArray algorithm = QByteArray::fromHex("3031300d060960864801650304020105000420");
  // Neither mechanism hashes by itself. RSA gets 19 + 32 = 51 bytes, an elliptic key the bare 32.
  QByteArray digest = elliptic ? Sha256(bytes) : algorithm + Sha256(bytes);
  CK_MECHANISM mechanism{ elliptic ? CKM_ECDSA : CKM_RSA_PKCS, nullptr, 0 };
  Check(Call->C_SignInit(session, &mechanism, keys.front()), "Token odmítl podpis");
  // This second login belongs to the signature just begun, so it has to stand between C_SignInit
  // and C_Sign.
  if (Value(session, keys.front(), CKA_ALWAYS_AUTHENTICATE) == QByteArray(1, '\1')) {
    Check(Call->C_Login(session, CKU_CONTEXT_SPECIFIC, reinterpret_cast<unsigned char*>(Pin.data()),
                        static_cast<CK_ULONG>(Pin.size())),
          "Token odmítl PIN");
  }
  // Room for RSA keys up to 8192 bits; one of 2048 bits fills 256 bytes and the rest is cut off.
  QByteArray signature(1024, '\0');
  CK_ULONG length = static_cast<CK_ULONG>(signature.size());
  Check(Call->C_Sign(session, reinterpret_cast<unsigned char*>(digest.data()), static_cast<CK_ULONG>(digest.size()),
                     reinterpret_cast<unsigned char*>(signature.data()), &length),
        "Token odmítl podpis");
  signature.truncate(static_cast<qsizetype>(length));
  return elliptic ? AsSequence(signature) : signature;
}

SigningToken::SigningToken(const QString& modulePath) : module_(std::make_shared<Module>(modulePath)) {}

std::vector<TokenInSlot> SigningToken::Tokens() const {
  CK_ULONG count = 0;
  Check(module_->Call->C_GetSlotList(CK_TRUE, nullptr, &count), "Seznam tokenů nelze přečíst");
  std::vector<CK_SLOT_ID> slots(count);
  // A token may be pulled out between the two calls, so count is read again and the list shortened
  // to it.
  Check(module_->Call->C_GetSlotList(CK_TRUE, slots.data(), &count), "Seznam tokenů nelze přečíst");
  slots.resize(count);
  std::vector<TokenInSlot> tokens;
  for (const CK_SLOT_ID slot : slots) {
    CK_SLOT_INFO place;
    CK_TOKEN_INFO token;
    Check(module_->Call->C_GetSlotInfo(slot, &place), "Token nelze přečíst");
    if (module_->Call->C_GetTokenInfo(slot, &token) != CKR_OK) continue;  // pulled out in the meantime
    if (!(token.flags & CKF_TOKEN_INITIALIZED)) continue;
    tokens.push_back({ slot, Text(place.slotDescription), Text(place.manufacturerID), Text(token.label),
                       Text(token.manufacturerID), Text(token.model), Text(token.serialNumber) });
  }
  return tokens;
}

void SigningToken::Login(unsigned long slot, const QString& pin) {
  // The earlier login is dropped first, and the new slot is noted only after success: a wrong PIN
  // leaves nobody logged in.
  module_->Logout();
  QByteArray secret = pin.toUtf8();
  const CK_RV result =
      module_->Call->C_Login(module_->Session(slot), CKU_USER, reinterpret_cast<unsigned char*>(secret.data()),
                             static_cast<CK_ULONG>(secret.size()));
  if (result != CKR_USER_ALREADY_LOGGED_IN) Check(result, "Přihlášení k tokenu se nezdařilo");
  module_->LoginSlot = slot;
  module_->Pin = std::move(secret);
}

bool SigningToken::LoggedIn(unsigned long slot) const { return module_->LoginSlot == slot; }

void SigningToken::Logout() { module_->Logout(); }

std::vector<Certificate> SigningToken::Certificates(unsigned long slot) const {
  const CK_SESSION_HANDLE session = module_->Session(slot);
  CK_TOKEN_INFO token;
  Check(module_->Call->C_GetTokenInfo(slot, &token), "Token nelze přečíst");
  CK_OBJECT_CLASS kind = CKO_CERTIFICATE;
  std::vector<X509Pointer> issuers;
  std::vector<std::pair<CK_OBJECT_HANDLE, X509Pointer>> signers;
  // Sorted in a first pass, because each signer gets the full list of issuers. Objects that do not
  // parse as X.509 are skipped.
  for (const CK_OBJECT_HANDLE object : module_->Find(session, { { CKA_CLASS, &kind, sizeof kind } })) {
    const QByteArray bytes = module_->Value(session, object, CKA_VALUE);
    auto begin = reinterpret_cast<const unsigned char*>(bytes.constData());
    X509Pointer certificate(d2i_X509(nullptr, &begin, static_cast<long>(bytes.size())));
    if (!certificate) continue;
    if (X509_check_ca(certificate.get()) == 1)
      issuers.push_back(std::move(certificate));
    else
      signers.emplace_back(object, std::move(certificate));
  }
  std::vector<Certificate> found;
  for (auto& [object, certificate] : signers) {
    const QByteArray keyId = module_->Value(session, object, CKA_ID);
    // The ID links a certificate to its private key; without one Sign could not find the key.
    if (keyId.isEmpty()) continue;
    const EVP_PKEY* open = X509_get0_pubkey(certificate.get());
    const bool elliptic = open && EVP_PKEY_get_base_id(open) == EVP_PKEY_EC;
    auto key = std::make_shared<SigningKey>();
    key->Certificate = std::move(certificate);
    for (const X509Pointer& issuer : issuers) key->Issuers.emplace_back(X509_dup(issuer.get()));
    key->Provider = Text(token.manufacturerID);
    key->Container = QString::fromUtf8(module_->Value(session, object, CKA_LABEL));
    // Holds the module itself, so signing works after the SigningToken is gone. The key is looked
    // up by its ID at signing, as a private key usually shows only after the login.
    key->Sign = [module = module_, slot, keyId, elliptic](const QByteArray& data) {
      return module->Sign(slot, keyId, elliptic, data);
    };
    found.emplace_back(std::move(key));
  }
  return found;
}
