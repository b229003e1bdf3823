// The window of the print dialog and what a page of it is. A kind of letter is a row in print_dialog_kinds.cpp and,
// when it asks for values of its own, a LetterPage. For options/ only.
#pragma once
#include "domain/letters/options/print_dialog.h"
#include "domain/letters/options/print_dialog_bands.h"

struct TfrmTiskVyzvy;

// Is made with the window; only the page of the wanted kind exists.
struct LetterPage {
  explicit LetterPage(TfrmTiskVyzvy& form);
  virtual ~LetterPage() = default;
  virtual Items Layout() { return {}; }
  virtual void SetUp() {}                      // the whole window stands; an Error keeps it from opening
  virtual bool Ready() const { return true; }  // enough is filled in for the buttons to work
  virtual void BulkChanged() {}
  virtual bool Check() { return true; }  // before it closes; a refusal has said why
  virtual void Read() {}                 // what its controls have not written already

 protected:
  // The control shows the value and writes every change into it.
  TControl& Keeps(TControl& edit, QString& value);
  TControl& Keeps(TCheckBox& box, bool& value);
  TControl& Area(TMemo& memo, QString& value, int lines = 3);
  TControl& Reason(TMemo& memo, QString& value, int lines = 3);  // typing replaces that of the letter before
  static bool Filled(const QStringList& values);

  TfrmTiskVyzvy& Form;
  const LetterDialog& Asked;
  LetterOptions& Options;
};

enum KindFeature {
  kBulk = 1,          // offers the whole list
  kPlace = 2,         // asks for the place and date
  kCzechPlace = 4,    // the same without the English place
  kNoHandler = 8,     // "Vyřizuje"
  kNoEnglish = 16,    // "Tisk v EN"
  kNoAppending = 32,  // nor double-sided
  kDeputySigns = 64,  // at first; the referent may not
  kDeputyOnly = 128,
};

struct KindOfLetter {
  LetterKind Kind;
  int Features = 0;
  const char* Page = "";
  std::unique_ptr<LetterPage> (*Make)(TfrmTiskVyzvy& form) = nullptr;
  const char* Heading = "Doplňkové údaje:";
};
const KindOfLetter& KindOf(LetterKind kind);

struct TfrmTiskVyzvy : TVanteroForm {
  LetterDialog Asked;
  LetterOptions Options;
  const KindOfLetter& Kind;

  UI(TGroupBox, pnlTiskarna, pnlVlastnostiTisku, pnlKdyKde)
  UI(TPanel, pnlKdyKde2, pOrigStej, pVlastnostiPodpisu)
  UI(TLabel, lblTiskarna, lblKdeA)
  UI(TCheckBox, chkAnglictina, chkPrizpusobitFont, chbDne, chbDneA, chkHromadne)
  UI(TEdit, eKde, eKdeA1, eDatumTisk)
  UI(TRadioButton, rbOrig, rbOrigStej)
  SignerBand Signer;
  PersonBand Handler{ "Vyrizuje", 1 }, Responsible{ "ZaSpravnost", 2 };
  PdfBand Pdf;
  TGroupBox Sheet{ Kind.Page };
  UI(TButton, btnBTiskarna, btnDOC, btnPDF, btnTisk, btnNahledSablony, btnBtnCancel)

  TfrmTiskVyzvy(const LetterDialog& asked, const LetterOptions& options);
  bool Ask();  // shows it; false = cancelled
  Dataset* Record() { return record_.Active() ? &record_ : Asked.List; }
  void EnableButtons();
  void OfferToken();
  void ReadBands();  // into Options

 private:
  Item PlaceBand();
  void FindRecord();
  void ShowFeatures();
  void BulkChanged();
  LetterOptions Answers(LetterAction action);
  void Finish(LetterAction action);

  Query record_;
  std::unique_ptr<LetterPage> page_;
  bool ready_ = false;  // the page has been set up
};

// The pages, by the files that hold them.
using PageMaker = std::unique_ptr<LetterPage>(TfrmTiskVyzvy& form);
template <class Page>
std::unique_ptr<LetterPage> MakePage(TfrmTiskVyzvy& form) {
  return std::make_unique<Page>(form);
}
PageMaker FeeDecisionPage, FeeNoticePage, FeeReviewPage, FeeReviewNoticePage;  // fee_letter_options
PageMaker NonEnrolmentPage, WithdrawalPage, RepeatedYearPage;                  // withdrawal_letter_options
PageMaker CallPage, EnrolmentCallPage, ReenrolmentCallPage;                    // enrolment_call_options
PageMaker TemplatePage;                                                        // template_letter_options
PageMaker MedicalCallPage, ReasonedCallPage, RequestDecisionPage, AdmissionPage, WaiverPage;  // print_dialog_applicant
PageMaker AppealDefectsPage, AppealStopPage, AppealNoticePage, AppealDecisionPage;            // print_dialog_appeals
