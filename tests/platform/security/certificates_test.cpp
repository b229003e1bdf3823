#include "platform/security/certificates.h"

#include <doctest/doctest.h>

#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

#include "platform/pdf/pdf_document.h"
#include "platform/security/signing_token.h"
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
  CHECK_THROWS_AS(Certificate::FromKeyFile(kFolder + "certificates_test.cpp", ""), Error);
  const auto found = CertificatesInFolder(
      kFolder, [](const QString& file) { return std::optional<QString>(file == "key.pfx" ? "heslo" : "jiné"); });
  REQUIRE(found.size() == 1);
  CHECK(found[0].Container() == "key.pfx");
}

static bool Run(const QString& program, const QStringList& arguments) {
  QProcess process;
  process.start(program, arguments);
  return process.waitForFinished() && process.exitCode() == 0;
}

TEST_CASE("A token signs after one login") {
  const QString module = "/usr/lib/softhsm/libsofthsm2.so";
  QTemporaryDir folder;
  QFile settings(folder.filePath("token.conf"));
  REQUIRE(settings.open(QIODevice::WriteOnly));
  settings.write("directories.tokendir = " + folder.path().toUtf8() + "\n");
  settings.close();
  qputenv("SOFTHSM2_CONF", settings.fileName().toUtf8());
  const QString key = folder.filePath("key.pem"), certificate = folder.filePath("certificate.der");
  const QString store = kFolder + "key.pfx", token = "--token=Zkouska", pin = "--pin=1234", id = "--id=a1";
  if (!QFileInfo::exists(module) ||
      !Run("softhsm2-util", { "--init-token", "--free", "--label", "Zkouska", "--pin", "1234", "--so-pin", "1234" }) ||
      !Run("openssl", { "pkcs12", "-in", store, "-passin", "pass:heslo", "-nodes", "-nocerts", "-out", key }) ||
      !Run("sh",
           { "-c",
             "openssl pkcs12 -in \"$0\" -passin pass:heslo -nokeys -clcerts | openssl x509 -outform der -out \"$1\"",
             store, certificate }) ||
      !Run("softhsm2-util", { "--import", key, token, "--label", "klic", "--id", "a1", "--pin", "1234" }) ||
      !Run("pkcs11-tool", { "--module", module, token, pin, "--login", "--write-object", certificate, "--type", "cert",
                            id, "--label", "klic" })) {
    MESSAGE("skipped: needs softhsm2 and opensc");
    return;
  }
  SigningToken signer(module);
  unsigned long slot = 0;
  for (const TokenInSlot& found : signer.Tokens()) {
    if (found.Label == "Zkouska") slot = found.Slot;
  }
  const std::vector<Certificate> certificates = signer.Certificates(slot);
  REQUIRE(certificates.size() == 1);
  CHECK(certificates[0].Owner() == "Ing. Žofie Řeháková");
  CHECK_THROWS_AS(certificates[0].Sign("x"), Error);
  CHECK_THROWS_WITH_AS(signer.Login(slot, "9999"), "Přihlášení k tokenu se nezdařilo (160: CKR_PIN_INCORRECT).", Error);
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
