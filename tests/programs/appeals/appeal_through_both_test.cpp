// Two appeals on their way through both programs, from the filing office to the result. Every step is one that an
// office takes in its windows.
#include "../workshop/partners/web_application.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/documents/window/documents_window.h"
#include "domain/filters/quick_selection.h"
#include "domain/requests/incoming_documents.h"
#include "own_settings.h"
#include "programs/appeals/running_appeals_window.h"
#include "programs/applicant/applicant_window.h"
#include "records_service_in_use.h"
#include "shell/organisation_settings.h"
#include "soft_token.h"
#include "user_hand.h"
#include "window_hand.h"

// The dean has refused 801 and 802.
static const QString kRefused = kApplications + R"(;
  delete from UPREZKUM; delete from UZADOSTI; delete from DORUCOVANI;
  update KVIRREAL set STAV = 'A' where KVIR_ID = 28007;
  update REFERENT set SPISOIDOS = '90000002' where KOD = 'REFP';
  update PRIHLASKA set UVPR = '30', UDROZH = date '2026-12-01', UVZDELANI = 'A', UPODKLADY = 'A' where UIDENT in (801, 802))";

namespace {

// The faculty's side: each method takes one step through the commands of the applicant window. The
// answers for a window that a command opens are set up before the command, because it is answered
// while the command runs.
struct Faculty : ApplicantWindow {
  Faculty() : ApplicantWindow({ "Ano" }) {}
  void OpenFiles() {
    for (const int application : { 801, 802 }) {
      LocateApplication(application);
      FUchazec->MZalozeniSpisu.Click();
    }
  }
  void TakeOverFromFilingOffice() {
    const InWindow applicant("FSPSLPodatelnaFiltrUS", [](TForm& form) { Click(form, "btnOK"); });
    // The handler is called directly, and the inbox it leaves open is then found by name and owned
    // here.
    FUchazec->MNezpracovanaPodatelna.OnClick(nullptr);
    const std::unique_ptr<TForm> inbox(FindForm("FormSPSLPodatelna"));
    // Two rounds, for the test case has two documents waiting, one for each application. Each
    // opens the filter of applicants once, hence 2 below.
    for (int document = 0; document < 2; ++document) Click(*inbox, "btnPrevzit");
    CHECK(applicant.Shown == 2);
    FiltryNoveRVyber->bZrusVyber.Click();  // the list is narrowed to the last applicant
  }
  // The buttons of the returned frame act on the current row, so the appeal's row is found first.
  // The reference belongs to the window, and locating another application moves it to other rows.
  TFDokumenty& AppealOf(int application) {
    LocateApplication(application);
    FUchazec->NastavActivePage(FUchazec->tsPrilohy);
    REQUIRE(FUchazec->FDokumenty->qPriloha.Locate({ "UPPAPLIKACE" }, { "ODVROZ" }));
    return *FUchazec->FDokumenty;
  }
  void MarkSignature(int application, bool missing) {
    const InWindow request("FormZadosti", [missing](TForm& form) {
      Fill(form, "chbVADAPODPIS", missing ? "A" : "N");
      Click(form, "btnOK");
    });
    AppealOf(application).btnOpravaZadosti.Click();
    CHECK(request.Shown == 1);
  }
  void CallForSignature(int application) {
    const InWindow letter("frmTiskVyzvy", [](TForm& form) { Click(form, "btnPDF"); });
    AppealOf(application).btnVyzva.Click();
    CHECK(letter.Shown == 1);
  }
  // Takes everything the dialog offers. Which appeals go is decided by the state of the records,
  // not by the caller.
  void HandOver() {
    const InWindow dialog("FHrVypPrez", [](TForm& form) {
      Click(form, "btnVse");
      Click(form, "BPredat");
    });
    FUchazec->MHromPrezkumPredan.Click();
    CHECK(dialog.Shown == 1);
  }
};

// The rectorate's side. It changes CurrentFaculty for as long as it lives, so it must not overlap
// with a Faculty.
struct Rectorate : AppealsWindow {
  // Members are initialised after the base, so the window has already been made under the former
  // faculty. That is why the constructor then refreshes the list.
  const QString FacultyBefore = std::exchange(CurrentFaculty, InstallationCode);
  Rectorate() : AppealsWindow(3, 2, { "Ano" }) { FOdvolani->RefreshList(); }
  ~Rectorate() { CurrentFaculty = FacultyBefore; }

  // Leaves the appeal in editing, so that the caller can set more fields; Save has to follow. The
  // values are set in the order of the column names, as the map sorts them, not as they were
  // written.
  void Edit(int application, const QVariantMap& typed) {
    REQUIRE(FOdvolani->LocateRecord(QString::number(application)));
    FOdvolani->MStEdit.Click();
    REQUIRE(FOdvolani->EditingAppeal());
    for (const auto& [column, value] : typed.asKeyValueRange()) FOdvolani->QUPrezkum[column].Set(value);
  }
  void Save() {
    FOdvolani->BUchaPostRefresh.Click();
    // doctest evaluates this only when a check fails, and then the report shows what the window
    // said on refusing to save.
    INFO(Said.Take());
    REQUIRE_FALSE(FOdvolani->EditingAppeal());
  }
  void ChooseReasons() {
    const InWindow picker("FNum", [](TForm& form) {
      Click(form, "BitBtn2");
      Click(form, "BOk");
    });
    FOdvolani->NastavActivePage(FOdvolani->TSioduvod);
    FOdvolani->btnDuvody.Click();
    CHECK(picker.Shown == 1);
  }
  // Needs an appeal in editing, and Save afterwards. The misspelt word is typed so that the
  // spelling window has something to replace.
  void WriteJustification() {
    FOdvolani->NastavActivePage(FOdvolani->TSioduvod);
    FOdvolani->BGeneruj.Click();
    FOdvolani->Editor.SetFocus();
    // The typed sentence must follow the generated text; the test case checks how the whole ends.
    Press("Ctrl+End");
    Type(" Pocett bodů nestačí.");
    const InWindow spelling("FPravopis", [](TForm& form) {
      Fill(form, "EZmena", "Počet");
      Click(form, "BZmenitVse");
    });
    FOdvolani->btnPravopis.Click();
    CHECK(spelling.Shown == 1);
  }
  // Without the tools for a token the decision stays unsigned.
  void Print(bool sign) {
    const InWindow signatory("frmTiskVyzvy", [](TForm& form) {
      Fill(form, "eProdekanVL", "Jan Malý");
      Click(form, "btnTisk");
    });
    const InWindow pin("FPin", [](TForm& form) {
      Named(form, "EPin").SetText("1234");
      Click(form, "BOK");
    });
    // Answers for the messages of this one print, among them the choice of the certificate.
    ShownMessages certificate({ "Ano", "Ing. Žofie Řeháková (Zkušební autorita), platný do 02.12.2126" });
    FOdvolani->NastavActivePage(FOdvolani->TSioduvod);
    FOdvolani->chkElPodpis.SetChecked(sign);
    FOdvolani->btnPDF.Click();
    CAPTURE(certificate.Take());
    // The PIN is asked for once when signing and not at all otherwise.
    CHECK(pin.Shown == int(sign));
  }
  void Dispatch() {
    FOdvolani->NastavActivePage(FOdvolani->tsPisemnosti);
    // The button dispatches the current row, so the decision is found first.
    REQUIRE(FOdvolani->FPisemnosti->qDorucovani.Locate({ "TYPSOUBORU" }, { "ROZHOD" }));
    FOdvolani->FPisemnosti->btnDorucitPis.Click();
  }
};

}  // namespace

TEST_CASE("appeals go from the filing office to the rectorate: one is decided, the other cancelled and lodged again") {
  TestHouse house(kRefused);
  WebApplicationStandIn web(house.File());
  RecordsServiceInUse service(house);
  service.AddDataBox({ { "dbID", "advokat" }, { "pnLastName", "Paragraf" } });
  for (const char* id : { "801", "802" }) {
    service.Receive(QString("P") + id, { { "dmFileDescr", "odvolani.pdf" }, { "dmMimeType", "application/pdf" } },
                    SamplePdf({ "odvolání" }),
                    { { "TypDokumentu", "TEVORODVOLANI" },
                      { "TypSubjektu", "Fyzicka" },
                      { "idPrihlasky", id },
                      { "DatumCasVytvoreni", "2026-12-05T09:30:00" } });
  }
  const auto states = [&](const char* columns) {
    return house.Rows(QString("select %1 from PRIHLASKA where UIDENT in (801, 802) order by UIDENT").arg(columns));
  };
  // Typed into both appeals, into 802 twice. The clerk is taken from the records, so no code has
  // to be known here.
  const QVariantMap received{ { "UPDPRIJETIVESK", QDate(2026, 12, 10) },
                              { "UPREFERENT", house.Value("select min(KOD) from ZAM_BEZ_RC") } };
  {
    // The block closes the faculty's window before the rectorate's opens, for both programs run in
    // one process and share its globals.
    Faculty faculty;
    faculty.OpenFiles();
    faculty.TakeOverFromFilingOffice();
    CAPTURE(faculty.Said.Take());
    // The states come ordered by application: 801 first, then 802.
    CHECK(states("UPREZKUM") == QStringList{ "A", "A" });
    faculty.MarkSignature(801, true);
    faculty.CallForSignature(801);
    // Columns of a row are joined by "|". One row shows that the call was stored for 801 and that
    // nothing was for 802.
    CHECK(house.Rows("select TYPSOUBORU, UIDENT from DORUCOVANI") == QStringList("VYZVOO|801"));
    faculty.MarkSignature(801, false);
    faculty.HandOver();
  }
  CHECK(states("UPREZKUMPREDAN, UVPRPREZKUM") == QStringList{ "A|X", "A|X" });
  {
    // Kept outside the inner block, since the signature is checked after the token is gone.
    bool signs = false;
    Rectorate rectorate;
    rectorate.Edit(801, received);
    // Set while the appeal is still in editing, so they are saved together with the fields typed
    // by Edit. The data box "advokat" is the one the decision must be sent to at the end.
    rectorate->QUPrezkum["UPMTYPOSOBY"].Set("2");
    rectorate->QUPrezkum["UPMJMENOZAST"].Set("JUDr. Paragraf");
    rectorate->QUPrezkum["UPMDS"].Set("advokat");
    rectorate.Save();
    rectorate.ChooseReasons();
    // The result and the justification are saved as one edit.
    rectorate.Edit(801, { { "UPDVYSLEDEK", QDate(2026, 12, 20) }, { "UPZVEREJNIT", "A" } });
    rectorate.WriteJustification();
    rectorate.Save();
    // Read from the list, not from the edited record, so it shows that saving refreshed the list.
    CHECK(rectorate->QOdvVyber["UPDVYSLEDEK"].AsDay() == QDate(2026, 12, 20));
    const QString justification = house.Value("select UIODUVOD from UPREZKUM where UPUIDENT = 801");
    CHECK(justification.contains("a chyba v něm nebyla shledána."));
    CHECK(justification.endsWith(" Počet bodů nestačí."));
    // Only 801 has changed; 802 keeps the X from the handover.
    CHECK(states("UVPRPREZKUM, UPRIJAT") == QStringList{ "N|N", "X|N" });
    CHECK(house.Rows("select VYSLEDEKZ from UZADOSTI order by UIDENT") == QStringList{ "Z", "X" });
    {
      const SoftToken token;
      const OwnSettings settings;
      SettingsForTests().Pkcs11Module = SoftToken::Module;
      // Where the token could not be prepared the print still runs, only unsigned.
      rectorate.Print(token.Ready);
      SettingsForTests().Pkcs11Module.clear();
      FindTokenSlot("SAFENET", TokenSlot);
      signs = token.Ready;
    }
    rectorate.Dispatch();
    const QString id = house.Value("select ID from DORUCOVANI where TYPSOUBORU = 'ROZHOD' and UIDENT = 801");
    // Holds in both cases: a valid signature is expected exactly when the token was ready.
    CHECK(IsValidlySigned(StoredPdf(id.toInt())) == signs);
    CAPTURE(rectorate.Said.Take());
    // The service knows the dispatch by the installation code and the ID of the stored document.
    CHECK(service.Dispatch("PISEMNOST-" + InstallationCode + "-" + id)["IdDb"] == "advokat");

    // Returning 802 this way takes it off the rectorate's list and sets UPREZKUMPREDAN back to N,
    // so the faculty can hand it over again.
    rectorate.Edit(802, received);
    rectorate->QUPrezkum["UPVRACENONAFAKST"].Set("A");
    rectorate.Save();
    CHECK_FALSE(rectorate->LocateRecord("802"));
    CHECK(states("UPREZKUMPREDAN") == QStringList{ "A", "N" });
  }
  // A temporary: its window is gone at the end of this statement, before the next one opens the
  // rectorate.
  Faculty().HandOver();
  Rectorate rectorate;
  rectorate.Edit(802, received);
  for (const char* ticked : { "UPZVEREJNIT", "UPVRACENONAFAK" }) rectorate->QUPrezkum[ticked].Set("A");
  rectorate->QUPrezkum["UPDVYSLEDEK"].Set(QDate(2026, 12, 20));
  rectorate.Save();
  REQUIRE(rectorate->LocateRecord("802"));
  // An appeal returned by UPVRACENONAFAK stays in the list but is locked, unlike the return by
  // UPVRACENONAFAKST above, which removed it.
  CHECK_FALSE(rectorate->MStEdit.Enabled());
  // 802 has two rows: the cancelled appeal is kept and marked, and the second handover made a new
  // one beside it.
  CHECK(house.Rows("select UPUIDENT, UPNEPLATNY, UPVRACENONAFAK from UPREZKUM order by UPUIDENT, UPID") ==
        QStringList{ "801|N|", "802|A|", "802|N|A" });
}
