// The table of the kinds of the print dialog, and the small pages of letters to students.
#include <QFileInfo>

#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/letters/engine/letter_wording.h"
#include "domain/letters/options/print_dialog_form.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

// The day of dispatch matters to a bulk cancellation only: BulkChanged enables its field, and
// Ready asks for it, just when Options.Bulk is set.
struct Cancellation : LetterPage {
  UI(TMemo, mmoStorno)
  UI(TLabel, lblOdeslanoKdy)
  UI(TEdit, edtDatumOdeslani)
  using LetterPage::LetterPage;

  Items Layout() override {
    edtDatumOdeslani.SetMaxLength(10);
    mmoStorno.SetFieldLabel("Důvod storna");
    return { Reason(mmoStorno, Options.Reason.Czech, 4),
             Row({ lblOdeslanoKdy("Den odeslání písemnosti určených k hromadnému stornu:"),
                   Keeps(edtDatumOdeslani, Options.DispatchDate), Spring }) };
  }
  void SetUp() override {
    Form.btnPDF.SetCaption("OK");
    Form.btnTisk.SetVisible(false);
  }
  void BulkChanged() override { SetEnabled({ lblOdeslanoKdy, edtDatumOdeslani }, Options.Bulk); }
  bool Ready() const override {
    // The reason needs at least six characters: "chyba" with five keeps the page unready, "omylem"
    // with six is enough. A bulk run also needs a date that DateOf can read.
    return Options.Reason.Czech.size() > 5 && (!Options.Bulk || DateOf(Options.DispatchDate).isValid());
  }
};

// A box, a button and a file name for one language. Changes go through Take, which sets the path,
// the name shown and the state of the button together. The handlers hold this, so the object must
// not be moved or copied once it is made.
struct AppendedFile {
  TCheckBox Wanted;
  TSpeedButton Choose;
  TLabel Name;
  QString Path;

  explicit AppendedFile(const QString& language)
      : Wanted("chkPripojit" + language), Choose("btnPripojit" + language), Name("lblPripojit" + language) {
    Wanted.SetCaption("Připojit " + language + " PDF soubor z disku");
    Choose.SetSymbol(Symbol::Open);
    Choose.SetHint("Vybrat soubor PDF");
    // Either click, ticking or unticking, empties the path, so a file chosen earlier has to be
    // picked again.
    Wanted.OnClick = [this](TComponent*) { Take({}); };
    // An empty answer from the file dialog keeps the path chosen before.
    Choose.OnClick = [this](TComponent*) { Take(DefaultIfEmpty(ChooseAttachmentPdf(), Path)); };
    Name.SetAccelerator(false);
    Take({});
  }
  void Take(const QString& path) {
    Path = path;
    Name.SetText(QFileInfo(path).fileName());
    Choose.SetEnabled(Wanted.Checked());
  }
  Item Layout() { return Row({ Wanted, Choose, Name, Spring }); }
};

struct Contract : LetterPage {
  AppendedFile Czech{ "CZ" }, English{ "EN" };
  UI(TRadioGroup, rgFST_CZV)
  UI(TCheckBox, chkSleva)
  using LetterPage::LetterPage;

  Items Layout() override {
    // Written to the form's own copy of the request, since the page sees Asked as const. It
    // happens in Layout, so code that reads these flags has to run after it.
    Form.Asked.ShowSignature = Form.Asked.ShowPdfOptions = Form.Asked.ShowPrinter = false;
    rgFST_CZV.SetItems({ "Prezenční", "Kombinovaná" });
    rgFST_CZV.SetColumns(2);
    rgFST_CZV.SetItemIndex(0);
    rgFST_CZV.SetVisible(WorksOnApplications() && AtInstallation(Settings().InstallationC));
    return { Czech.Layout(), English.Layout(), Keeps(chkSleva, Options.Contract.Discount)("Studium se slevou"),
             rgFST_CZV("Forma studia pro CŽV") };
  }
  void Read() override {
    // The files count only when a PDF is made; for another action both paths go out empty even if
    // they were chosen. Options.Action must therefore be set before Read.
    Options.Contract.Files = Options.Action == LetterAction::Pdf ? Wording{ Czech.Path, English.Path } : Wording();
    // A hidden group gives an empty form. When it is shown, index 1, "Kombinovaná", gives "E", and
    // index 0, "Prezenční", gives "D".
    Options.Contract.Form = !rgFST_CZV.Visible() ? "" : rgFST_CZV.ItemIndex() == 1 ? "E" : "D";
  }
};

struct Examination : LetterPage {
  UI(TEdit, edtNazevZK, edtDatumZK, edtCasZK, edtMistoZK)
  using LetterPage::LetterPage;

  Items Layout() override {
    auto& exam = Options.Examination;
    return { Lines({ { Label("Název zkoušky:"), Keeps(edtNazevZK, exam.Name) },
                     { Label("Datum zkoušky:"), Keeps(edtDatumZK, exam.Date), Label("Čas:"), Keeps(edtCasZK, exam.Time) },
                     { Label("Místo konání zkoušky:"), Keeps(edtMistoZK, exam.Place) } }) };
  }
  void SetUp() override {
    Form.Signer.pPodpis.SetVisible(false);
    Form.Handler.Box.SetCaption("Kontaktní osoba na fakultě:");
  }
  // The four values are tested only through Filled; the date and the time are not parsed here, so
  // they may be written in words.
  bool Ready() const override {
    const auto& exam = Options.Examination;
    return Filled({ exam.Name, exam.Date, exam.Time, exam.Place });
  }
};

struct StudyPeriod : LetterPage {
  UI(TMemo, mmoDobaStudZaznam)
  UI(TEdit, edtDobaStudOsoba, edtDobaStudFunkce)
  using LetterPage::LetterPage;

  Items Layout() override {
    const LetterWording text("print_dialog", false, { { "user", CurrentUserNameTitled } });
    // The text must be in Options before Area ties the memo to it, because the memo shows the
    // value it is given and then writes each change back.
    Options.Text = text.Paragraphs("periodRecord").join("\r\n\r\n");
    edtDobaStudOsoba.SetText(text("periodSigner"));
    edtDobaStudFunkce.SetText(text("periodFunction"));
    return { Label("Text záznamu:"), Area(mmoDobaStudZaznam, Options.Text, 8),
             Lines({ { Label("Podepisující osoba:"), edtDobaStudOsoba },
                     { Label("Funkce podepisující osoby:"), edtDobaStudFunkce } }) };
  }
  void Read() override {
    // SignerBand::Read writes the same Options.Signer, so this has to run after it for the two
    // texts to stay. The English function is left at its default.
    Options.Signer = { SignerKind::Named, edtDobaStudOsoba.Text().trimmed(), edtDobaStudFunkce.Text().trimmed() };
  }
};

struct PassedExamination : LetterPage {
  UI(TEdit, edtZkKODPr)
  using LetterPage::LetterPage;

  Items Layout() override {
    edtZkKODPr.SetMaxLength(10);
    return { Row({ Label("Kód předmětu složené zkoušky:"), Keeps(edtZkKODPr, Options.Examination.Subject), Spring }) };
  }
  bool Ready() const override { return !Options.Examination.Subject.isEmpty(); }
};

struct BirthCertificate : LetterPage {
  UI(TEdit, edtdny)
  using LetterPage::LetterPage;

  Items Layout() override {
    edtdny.SetMaxLength(3);
    return { Row({ Label("Počet dnů k doložení kopie rodného listu dítěte:"), Keeps(edtdny, Options.Days), Spring }) };
  }
  // QString::toInt gives 0 for text that is not a number, so an empty field, "abc", "0" and "-5"
  // all keep the page unready. With three characters the highest count is 999.
  bool Ready() const override { return Options.Days.toInt() > 0; }
};

}  // namespace

// One row for each kind: its features as bits joined with |, the name of its sheet, the maker of
// its page and the heading. A row without a maker has no page. Plain must stay first, as KindOf
// falls back to the front row.
static const std::vector<KindOfLetter>& Kinds() {
  using enum LetterKind;
  // The using enum above brings in enumerators with the same names as the page structs, hence the
  // leading :: in MakePage<::Contract>. The table is built at the first call and never changes, so
  // the references that KindOf hands out, one of which the window keeps, stay valid.
  static const std::vector<KindOfLetter> kinds = {
    { Plain, kBulk },
    { PlainSingle },
    { Call, kBulk, "tsvyzva", CallPage, "Doplňkové údaje výzvy k vyjádření dle referenta :" },
    { FeeDecision, 0, "tspoplatek", FeeDecisionPage },
    { Cancellation, kBulk, "tsStorno", MakePage<::Cancellation>, "Důvod storna:" },
    { MedicalCall, kBulk, "tsVYZVPR", MedicalCallPage },
    { FeeReview, 0, "tsROZPOP", FeeReviewPage },
    { FeeNotice, kBulk, "tsVYZVPL", FeeNoticePage },
    { NonEnrolment, kBulk, "tsNEZP", NonEnrolmentPage },
    { FeeReviewNotice, 0, "tsROZPOPNEW", FeeReviewNoticePage },
    { Withdrawal, kBulk, "tsSDELZS", WithdrawalPage },
    { ReasonedCall, kBulk, "tsVYZVOV", ReasonedCallPage },
    { RequestDecision, 0, "tsROZHXXX", RequestDecisionPage },
    { Contract, kBulk, "tsSMLOUVA", MakePage<::Contract> },
    { Admission, kBulk | kCzechPlace | kNoEnglish | kNoAppending, "tsPoPrijStud", AdmissionPage },
    { Examination, kCzechPlace | kNoEnglish | kNoAppending, "tsPoUcastiZk", MakePage<::Examination> },
    { AppealDefects, kPlace | kNoHandler, "tsVYZVOO", AppealDefectsPage },
    { StudyPeriod, kBulk | kCzechPlace | kNoHandler | kNoEnglish, "tsDobaStud", MakePage<::StudyPeriod> },
    { PassedExamination, kBulk | kCzechPlace | kNoEnglish, "tsPRSE", MakePage<::PassedExamination> },
    { RepeatedYear, 0, "tsSDELSZ_WQZ", RepeatedYearPage },
    { Template, kNoEnglish, "tsSablona", TemplatePage, "Hodnoty ze šablony:" },
    { EnrolmentCall, kBulk, "tsVYZVYZ", EnrolmentCallPage },
    { ReenrolmentCall, kBulk, "tsVYZVYP", ReenrolmentCallPage },
    { BirthCertificate, 0, "tsVYZVRL", MakePage<::BirthCertificate> },
    { Waiver, kPlace | kNoHandler, "tsVYZVOPR", WaiverPage },
    { AppealStop, kNoHandler | kDeputySigns, "tsUSNEZPO", AppealStopPage },
    { Dated, kPlace | kNoHandler },
    { Signed },
    { AppealNotice, 0, "", AppealNoticePage },
    { AppealDecision, kNoHandler | kDeputyOnly, "", AppealDecisionPage },
    { AppealComment, kNoHandler | kNoEnglish | kDeputyOnly },
    { Preview },
    { Print },
  };
  return kinds;
}

// A kind without a row is treated as Plain rather than refused. If a kind had two rows, the first
// would count.
const KindOfLetter& KindOf(LetterKind kind) {
  const auto found = std::ranges::find(Kinds(), kind, &KindOfLetter::Kind);
  return found == Kinds().end() ? Kinds().front() : *found;
}

// The key is the number of the kind and, behind a "-", the code of the document.
static const Picture picture("frmTiskVyzvy", [](const QString& key) {
  // Everything behind the first "-" is the code, so "5-A-B" gives kind 5 and code "A-B", while "5"
  // alone gives an empty code. An empty key stands for the fee notice with the code "USNEZR".
  const QString code = key.isEmpty() ? "USNEZR" : key.section('-', 1);
  LetterOptions options{ .Place = { GetFacultyParams().KdeTisk, GetFacultyParams().KdeTiskA } };
  options.Defects.Reasons.Present = options.Defects.Signature.Present = options.Admission.OffersScholarship = true;
  options.Template.Type = code;
  options.Call = { .State = "A", .ReferenceNumber = {} };
  const LetterKind kind = key.isEmpty() ? LetterKind::FeeNotice : LetterKind(key.section('-', 0, 0).toInt());
  return new TfrmTiskVyzvy({ .Kind = kind, .Code = code, .Caption = "Generování písemnosti", .Ident = "1" }, options);
});
