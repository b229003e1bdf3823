/*
 * Checks the ways in which a PDF gets a signature, a seal or a stamp, and what is left when that
 * fails. Stored documents are read from their delivery row, signed and written back, while the
 * file functions return the path of a new file. Signatures are judged by the pdfsig program, not
 * by the code that made them. Chosen certificate, token slot and signing mode outlive a call, so
 * the tests reset what they change.
 */
#include "domain/documents/signing/pdf_signer.h"

#include "../workshop/partners/seal_service.h"
#include "../workshop/partners/web_application.h"
#include "colleague.h"
#include "domain/documents/bulk/signature_options.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/signing/stored_document_signing.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/services/seal_service.h"
#include "own_settings.h"
#include "platform/desktop/settings_store.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "soft_token.h"
#include "user_hand.h"

// The signing session lasts beyond one document, so it must be reset or one test would sign with
// what another had entered.
static const HouseStep noRun([] {}, [] { ResetSigningSession(); });

TEST_CASE("a stored document is signed with a key file once, and stays as it was when that fails") {
  TestHouse house(kNoDeliveries);
  WebApplicationStandIn web(house.File());
  // The row loses its own document and points to the web application's copy instead. The text
  // "webové" found later shows which of the two was signed.
  StoreDelivery(1, "ROZUKS", PdfSaying("rozhodnutí"),
                "DOCYID = null, ULOZISTEID = '" + web.Store(PdfSaying("webové")) + "'");
  const StoredSignature wrong = SignStoredDeliveryDocument({ 1, TestKeyFile(), "jiné" });
  // A wrong password does not set Break, unlike the expired certificate below.
  CHECK((!wrong.Signed && !wrong.Break && wrong.Error.contains("špatného heslo")));
  CHECK(!SignStoredDeliveryDocument({ 1 }).Signed);
  CHECK(SignStoredDeliveryDocument({ 1, TestKeyFile(), "heslo", true }).Signed);
  // The signed copy now lives in the database: the reference to the web application is gone, and
  // StoredPdf finds the document through DOCYID.
  CHECK(house.Rows("select ULOZISTEID, SPSLSEND from DORUCOVANI")[0] == "|A");
  CHECK(IsValidlySigned(StoredPdf(1)));
  CHECK(TextOfPdf(StoredPdf(1)) == "Official signed document Date: 21.12.2026 10:00:00 webové");
  CHECK(SignStoredDeliveryDocument({ 1, TestKeyFile(), "heslo" }).AlreadySigned);

  // The clock is moved beyond the validity of the certificate, so signing must refuse and give no
  // file.
  house.SetNow("2127-01-01 10:00:00");
  const SignedPdf expired = SignPdfFile({ FileWith(PdfSaying("a")), TestKeyFile(), "heslo" });
  CHECK((expired.OutFile.isEmpty() && expired.Break && expired.Error.contains("Platnost certifikátu")));
}

TEST_CASE("a document that a colleague makes anew while it is signed keeps his text") {
  TestHouse house(kNoDeliveries);
  StoreDelivery(1, "ROZUKS", PdfSaying("staré"));
  // The colleague writes while the signing is under way. Signing has to notice this before it
  // stores its result, or the signed "staré" would replace "nové".
  Colleague other(
      house, "select * from DORUCOVANI where ID",
      [] {
        WriteDeliveryDocument(1, DocumentSlot::Main, PdfSaying("nové"));
        return std::string("made");
      },
      2);
  CHECK(SignStoredDeliveryDocument({ 1, TestKeyFile(), "heslo" }).Error.contains("vyhotovil znovu"));
  // Shows that the colleague's change really took place, without which the checks around it would
  // prove little.
  CHECK(other.Answer() == "made");
  CHECK(TextOfPdf(StoredPdf(1)) == "nové");
}

TEST_CASE("a run with the token asks for certificate and PIN once, and stops when it gets neither") {
  TestHouse house(kNoDeliveries);
  const SoftToken token;
  if (!token.Ready) {
    MESSAGE("skipped: needs softhsm2 and opensc");
    return;
  }
  const OwnSettings settings;
  SettingsForTests().Pkcs11Module = SoftToken::Module;
  const auto close = qScopeGuard([] {
    SettingsForTests().Pkcs11Module.clear();
    FindTokenSlot("SAFENET", TokenSlot);
    AtModal = {};
  });
  int prompts = 0;
  QString pin;
  // The PIN is captured by reference, so each round sets it before signing.
  AtModal = [&](TForm&) {
    ++prompts;
    Type(pin);
    Press("Enter");
  };
  const QString file = FileWith(PdfSaying("a"));
  const QString choice = "Ing. Žofie Řeháková (Zkušební autorita), platný do 02.12.2126";
  // An empty and a wrong PIN both stop the run, and the typed PIN must not turn up in the error
  // text.
  for (const QString typed : { "", "9999" }) {
    ShownMessages said({ choice });
    REQUIRE(FindTokenSlot("SAFENET", TokenSlot) == 1);
    pin = typed;
    const SignedPdf refused = SignPdfFile({ file });
    CHECK((refused.Break && refused.OutFile.isEmpty() && !refused.Error.contains("9999")));
  }
  FindTokenSlot("SAFENET", TokenSlot);
  // There is one answer for the choice of certificate, though two documents follow.
  ShownMessages said({ choice });
  pin = "1234";
  for (int document = 0; document < 2; ++document) CHECK(IsValidlySigned(LoadFile(SignPdfFile({ file }).OutFile)));
  // One prompt for the empty PIN, one for the wrong one, and one shared by the two signed
  // documents.
  CHECK(prompts == 3);
}

TEST_CASE("the sealing service seals a file, and no failure of it touches the file") {
  TestHouse house(kNoDeliveries);
  const QByteArray pdf = PdfSaying("rozhodnutí");
  const QString file = FileWith(pdf);
  CHECK(SealPdf(file, file).Message == "Služba pečetění není nastavena: chybí nastavení SealAddress.");
  SealStandIn service(TestKeyFile(), "heslo");
  for (const int spared : { 0, 1 }) {  // the seal, then its validation
    for (const PartnerFault fault : kPartnerFaults) {
      // With 0 spared the sealing request fails; with 1 it succeeds and the validation fails.
      // Source and target are the same file, so it may be overwritten only after both have passed.
      service.Server.Fail(fault, 1, spared);
      const SealAnswer answer = SealPdf(file, file);
      CHECK((!answer && !answer.Message.isEmpty() && LoadFile(file) == pdf));
    }
  }
  const size_t asked = service.Server.Requests().size();
  CHECK(VerifyPdfSeal(file).Message == "Ověření: Dokument není podepsán.");
  CHECK(!IsPdfSigned(file));
  // The two questions above cost one request between them.
  CHECK(service.Server.Requests().size() == asked + 1);
  CHECK(SealPdf(file, file));
  CHECK(VerifyPdfSeal(file));  // the remembered answer was about another content
  CHECK(IsValidlySigned(LoadFile(file)));
}

TEST_CASE("the signing dialog remembers a key file with its password protected") {
  TestHouse house(kNoDeliveries);
  const OwnSettings settings;
  const auto back = qScopeGuard([] { AtModal = {}; });
  // Fills in the dialog as a user would. btn2 keeps the settings, and Esc then leaves without a
  // choice, so what the second opening offers can only come from what was kept.
  AtModal = [](TForm& form) {
    const auto part = [&](const char* name) -> TControl& { return *dynamic_cast<TControl*>(form.FindComponent(name)); };
    ClickOn(part("chkElPodpis"));
    part("edtPodpis").SetText(TestKeyFile());
    ClickOn(part("chkHesloPodpisu"));
    // OK stays disabled while the password is wanted but empty.
    CHECK(!part("btnBtnOK").Enabled());
    part("edtHeslo").SetText("heslo");
    part("btn2").Click();
    Press("Esc");
  };
  CHECK(!ShowBulkSignatureDialog("ROZUKS"));
  CHECK(!SettingsStore("Software\\Vantero\\").Read("2EdtElPodpisPass").contains("heslo"));
  // Nothing is typed this time: Enter accepts the remembered file and password.
  AtModal = [](TForm&) { Press("Enter"); };
  const std::optional<KeyFileChoice> choice = ShowBulkSignatureDialog("ROZUKS");
  REQUIRE(choice);
  CHECK(choice->Password == "heslo");
  CHECK(SigningMode == kSignWithKeyFile);
}

TEST_CASE("stamps go onto a copy, and a signed file gets none unasked") {
  TestHouse house("update PARAMS set PASPSLJID = 'A', PAZALTYPSPIS = sysdate - 9, PATISKDATUMGENEROVANI = 'A'");
  QString date;
  const QString plain = FileWith(PdfSaying("a b c")), signedFile = FileWith(PdfSaying("a", true));
  // The result is a new file, so the text of `plain` is checked again afterwards.
  const ChangedPdf stamped = StampBarcodeOnPdf({ plain, "P123", "VQ/1/2026", 0, true }, date);
  CHECK(TextOfPdf(LoadFile(stamped.OutFile)) == "VQ/1/2026 a b c Importováno: 21.12.2026 10:00:00");
  CHECK(TextOfPdf(LoadFile(plain)) == "a b c");
  CHECK(StampBarcodeOnPdf({ signedFile, "P123", "VQ/1/2026", 0, true }, date).Message ==
        "Nelze přidat čárový kód, písemnost je el. podepsana/opečetěná");
  CHECK(!IsPdfSigned(MakeDocumentTranscript(signedFile).OutFile));
  // Three pages become four: with `true` an empty page makes the number even, and an appended file
  // starts after it.
  CHECK(PdfDocument::Load(MergePdfPages(plain, true)).PageCount() == 4);
  CHECK(TextOfPdf(LoadFile(MergePdfPages(plain, true, signedFile))) == "a b c a");
  ShownMessages said;
  // One file is not a PDF and the other does not exist. Both give an empty path and a message.
  for (const QString& lost : { FileWith("nic"), plain + ".moved" }) {
    CHECK(MergePdfPages(plain, false, lost) == "");
    CHECK(said.Take().starts_with("Chyba načtení PDF přílohy: "));
  }
}
