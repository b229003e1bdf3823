/*
 * Takes certificates from key files and from a PKCS#11 token and signs with them. The results are
 * checked by openssl and pdfsig, not by the code that made them. A token's certificates can be
 * listed before the login but sign only after it, and the token case is skipped when its tools are
 * missing.
 */
#include "platform/security/certificates.h"

#include <doctest/doctest.h>

#include <QProcess>
#include <QTemporaryDir>

#include "platform/pdf/pdf_document.h"
#include "platform/security/signing_token.h"
#include "soft_token.h"
#include "test_files.h"

static const QString kFolder = TestFile("platform/security/");

TEST_CASE("A key file gives the certificate of its key, also when an old system made it") {
  for (const char* name : { "key.pfx", "old_key.pfx" }) {
    const Certificate certificate = Certificate::FromKeyFile(kFolder + name, "heslo");
    CHECK(certificate.Owner() == "Ing. Žofie Řeháková");
    CHECK(certificate.Issuer() == "Zkušební autorita");
    CHECK_THROWS_WITH_AS(Certificate::FromKeyFile(kFolder + name, "jiné"), "Heslo k souboru s klíčem nesouhlasí.",
                         Error);
  }
  // A source file stands in for something that is no key file at all.
  CHECK_THROWS_AS(Certificate::FromKeyFile(kFolder + "certificates_test.cpp", ""), Error);
  // The callback gives the password for each file name. The old key gets a wrong one and is left
  // out of the result without an error.
  const auto found = CertificatesInFolder(
      kFolder, [](const QString& file) { return std::optional<QString>(file == "key.pfx" ? "heslo" : "jiné"); });
  REQUIRE(found.size() == 1);
  CHECK(found[0].Container() == "key.pfx");
}

TEST_CASE("A signature carries the certificates of its issuers") {
  const QByteArray signature = Certificate::FromKeyFile(kFolder + "key.pfx", "heslo").Sign("x");
  // openssl prints one BEGIN line per certificate: the signer's and its issuer's.
  CHECK(RunProgram({ "openssl", { "pkcs7", "-inform", "der", "-print_certs" }, signature }).Output.count("BEGIN") == 2);
}

TEST_CASE("A token signs after one login") {
  const QTemporaryDir folder;
  // Declared before the signer, the token is destroyed after it and so outlives its use.
  const SoftToken token;
  if (!token.Ready) {
    MESSAGE("skipped: needs softhsm2 and opensc");
    return;
  }
  SigningToken signer(SoftToken::Module);
  unsigned long slot = 0;
  for (const TokenInSlot& found : signer.Tokens()) {
    if (found.Label == "Zkouska") slot = found.Slot;
  }
  const std::vector<Certificate> certificates = signer.Certificates(slot);
  REQUIRE(certificates.size() == 1);
  CHECK(certificates[0].Owner() == "Ing. Žofie Řeháková");
  // The certificate is already known here, but its key needs the login.
  CHECK_THROWS_AS(certificates[0].Sign("x"), Error);
  CHECK_THROWS_WITH_AS(signer.Login(slot, "9999"), "Přihlášení k tokenu se nezdařilo (160: CKR_PIN_INCORRECT).", Error);
  // A refused PIN must not block the right one that follows. The certificate object read before
  // the login is then used for both documents.
  signer.Login(slot, "1234");
  for (int document = 0; document < 2; ++document) {
    PdfDocument letter;
    letter.AddPage({ 210, 297 }, { 2100, 2970 }).DrawText(QPoint(100, 100), "Rozhodnutí");
    const QString path = folder.filePath("dopis.pdf");
    letter.SaveSigned(path, SignedWith(certificates[0], "Oficiální dokument"));
    QProcess check;
    check.start("pdfsig", { path });
    REQUIRE(check.waitForFinished());
    CHECK(check.readAll().contains("Signature is Valid."));
  }
}
