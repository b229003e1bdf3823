// The print dialog's pages for decisions on fees, notices to pay, and the resolutions that stop an admission.
#include "common/program_kind.h"
#include "common/text/dates_and_holidays.h"
#include "domain/letters/options/print_dialog_form.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/session_state.h"

namespace {

// The choice between the original alone and the original with its counterpart. The preset is an
// index: 0 starts with the first, 1 with both.
struct Copies {
  TRadioGroup Choice;
  Copies(const QString& name, int preset) : Choice(name) {
    Choice.SetItems({ "Originál", "Originál a Stejnopis" });
    Choice.SetColumns(2);
    Choice.SetItemIndex(preset);
    Choice.SetCaption("Generovat:");
  }
  // A hidden group counts as the original alone, whatever item is selected in it, so hiding it is
  // enough to switch the counterpart off.
  bool Both() const { return Choice.Visible() && Choice.ItemIndex() == 1; }
};

// Pages whose choice of "Vyřizuje" is offered again until the program ends, to each faculty its own.
struct RemembersHandler : LetterPage {
  using LetterPage::LetterPage;
  // The first time there is nothing to repeat, and the new entry gives ByParameter with an empty
  // name.
  void SetUp() override { Form.Handler.Choose(Last().first, Last().second); }
  // A cancelled dialog leaves the earlier choice in place. A page that overrides SetUp or Read
  // must call these too, or its choice is no longer offered or kept.
  void Read() override {
    if (Options.Action != LetterAction::Cancelled) Last() = { Options.Handler, Options.Signer.AdministeredBy };
  }

 private:
  // The kind is part of the key, so the fee notice and the review notice do not share a choice.
  // The map is static because a page lasts only as long as its dialog.
  std::pair<HandlerChoice, QString>& Last() const {
    static std::map<std::pair<QString, LetterKind>, std::pair<HandlerChoice, QString>> last;
    return last[{ CurrentFaculty, Asked.Kind }];
  }
};

struct Decision : LetterPage {
  UI(TEdit, edtKdeC, edtKdeA)
  UI(TDateTimePicker, dtpRozhodnuti)
  Copies Made{ "rgROZP", 1 };
  using LetterPage::LetterPage;

  Items Layout() override {
    const QDate decided = DateOf(Options.Date);
    dtpRozhodnuti.SetDate(decided.isValid() ? decided : Clock().date());
    // A date that the caller gives cannot be changed here; only an empty one leaves the picker
    // open, starting from today.
    dtpRozhodnuti.SetEnabled(Options.Date.isEmpty());
    // The picker is not tied to the options by Keeps as the edits are, so it refreshes the buttons
    // itself, and Read fetches its date.
    dtpRozhodnuti.OnChange = [this](TComponent*) { Form.EnableButtons(); };
    return { Lines({ { Label("Místo pro český text:"), Keeps(edtKdeC, Options.Place.Czech) },
                     { Label("Místo pro anglický text:"), Keeps(edtKdeA, Options.Place.English) },
                     { Label("Datum rozhodnutí:"), Row({ dtpRozhodnuti, Spring }) } }), Made.Choice };
  }
  bool Ready() const override { return dtpRozhodnuti.Date().isValid(); }
  void Read() override {
    Options.Date = DateToText(dtpRozhodnuti.Date());
    Options.Counterpart = Made.Both();
  }
};

// One page for several codes of resolutions and calls to pay; Asked.Code decides which rows, check
// boxes and defaults apply.
struct Notice : RemembersHandler {
  UI(TMemo, mmoUSNEZRCZ, mmoUSNEZREN)
  UI(TEdit, edtNaFakultu, edtNaPostu, edtDokladNaMail)
  UI(TCheckBox, chkHlava)
  Copies Made{ "rgCoTisk", 0 };
  using RemembersHandler::RemembersHandler;

  // Compares whole codes from a list separated by spaces: USNEZPO does not match a list that holds
  // USNEZP.
  bool Is(const QString& codes) const { return codes.split(' ').contains(Asked.Code); }
  bool CallsForPayment() const { return Is("VYZVP1 VYZVP2"); }
  bool IsResolution() const { return Is("USNENP USNEPP USNEZP USNEZR"); }

  QString ReceiptAddress() const {
    const TParamsF& faculty = GetFacultyParams();
    if (WorksOnApplications()) return Options.Fee.Doctoral ? faculty.pmPrijMailPHD : faculty.pmPrijMail;
    return Options.Fee.Doctoral ? faculty.pmUniEmailPHD : faculty.pmUniEmail;
  }
  Items Layout() override {
    // The receipt address is set from the faculty's parameters each time, over anything the caller
    // passed, and also where no row shows it.
    Options.Fee.Email = ReceiptAddress();
    // An empty text, "0" and a text that is no number all turn into 30 days; a positive number
    // such as "15" stays.
    if (CallsForPayment() && Options.Days.toInt() <= 0) Options.Days = "30";
    edtNaFakultu.SetMaxLength(10);
    edtNaPostu.SetMaxLength(10);
    std::vector<Items> lines;
    if (Is("USNEZR")) {
      lines.push_back({ Label("Důvod zastavení - česky:"), Reason(mmoUSNEZRCZ, Options.Reason.Czech) });
      lines.push_back({ Label("Důvod zastavení - anglicky:"), Reason(mmoUSNEZREN, Options.Reason.English) });
    }
    if (Is("USNEPP USNEZP VYZVP2"))
      lines.push_back({ Label("Doručeno na fakultu:"), Keeps(edtNaFakultu, Options.Fee.Delivered) });
    if (Is("USNEPP")) lines.push_back({ Label("Předáno na poštu:"), Keeps(edtNaPostu, Options.Fee.Posted) });
    // The edit for the posting date serves here for the days. That works because USNEPP is not a
    // call for payment, so just one of the two rows exists at a time.
    if (CallsForPayment()) lines.push_back({ Label("Uhradit do X dnů:"), Keeps(edtNaPostu, Options.Days) });
    if (!Is("USNEZR VYZVP1") && !Asked.OnlyPage)
      lines.push_back({ Label("Doklad na e-mail:"), Keeps(edtDokladNaMail, Options.Fee.Email) });
    Made.Choice.SetVisible(IsResolution());
    chkHlava.SetVisible(IsResolution());
    return { Lines(lines), Row({ Made.Choice, Keeps(chkHlava, Options.CopyHeading)("do záhlaví \"ORIGINÁL/STEJNOPIS\""),
                                 Spring }) };
  }
  void SetUp() override {
    RemembersHandler::SetUp();
    // With OnlyPage even a resolution loses the choice of copies, and Counterpart then comes back
    // false.
    if (Asked.OnlyPage) SetVisible({ Made.Choice, chkHlava }, false);
    Form.chkHromadne.SetVisible(!CallsForPayment());
    Form.chkPrizpusobitFont.SetVisible(IsResolution());
    // VYZVP2 starts in English and all other codes do not. The next line locks the box for both
    // calls, while a resolution may still be switched.
    Form.chkAnglictina.SetChecked(Is("VYZVP2"));
    if (CallsForPayment()) Form.chkAnglictina.SetEnabled(false);  // each exists in one language only
  }
  bool Ready() const override { return !CallsForPayment() || Options.Days.toInt() > 0; }
  void Read() override {
    RemembersHandler::Read();
    Options.Counterpart = Made.Both();
  }
};

struct Review : LetterPage {
  UI(TEdit, edtCJROZPOP, edtPIDROZPOP)
  using LetterPage::LetterPage;

  Items Layout() override {
    return { Lines({ { Label("Číslo jednací:"), Keeps(edtCJROZPOP, Options.FeeReview.DecisionNumber) },
                     { Label("PID:"), Keeps(edtPIDROZPOP, Options.FeeReview.Pid) } }) };
  }
  // Both the number and the PID of the decision are needed before the letter can be made.
  bool Ready() const override { return Filled({ Options.FeeReview.DecisionNumber, Options.FeeReview.Pid }); }
};

struct ReviewNotice : RemembersHandler {
  UI(TEdit, edtCJRozhRPN, edtDatumRozhRPN, edtCJVyzvyRPN, edtDatumOdesVyzvyRPN, edtDatumDorucVyzvyRPN,
     edtDatumPravMociRPN, edtDatumVykonatelRPN)
  Copies Made{ "rgRPN", 0 };
  using RemembersHandler::RemembersHandler;

  Items Layout() override {
    auto& fee = Options.FeeReview;
    return { Lines({ { Label("Č. j. rozhodnutí děkana:"), Keeps(edtCJRozhRPN, fee.DecisionNumber),
                       Label("Datum rozhodnutí:"), Keeps(edtDatumRozhRPN, fee.DecisionDate) },
                     { Label("Č. j. výzvy:"), Keeps(edtCJVyzvyRPN, fee.CallNumber) },
                     { Label("Výzva odeslána:"), Keeps(edtDatumOdesVyzvyRPN, fee.CallSent), Label("Výzva doručena:"),
                       Keeps(edtDatumDorucVyzvyRPN, fee.CallDelivered) },
                     { Label("Právní moc:"), Keeps(edtDatumPravMociRPN, fee.InForce), Label("Vykonatelnost:"),
                       Keeps(edtDatumVykonatelRPN, fee.Enforceable) } }),
                                                        Made.Choice };
  }
  // All seven texts of the page are required, from the decision's number to the date of
  // enforceability.
  bool Ready() const override {
    const auto& fee = Options.FeeReview;
    return Filled({ fee.DecisionNumber, fee.DecisionDate, fee.CallNumber, fee.CallSent, fee.CallDelivered, fee.InForce,
                    fee.Enforceable });
  }
  void Read() override {
    RemembersHandler::Read();
    Options.Counterpart = Made.Both();
  }
};

}  // namespace

// The pages stay private to the unnamed namespace; callers get them as LetterPage through these
// four functions.
std::unique_ptr<LetterPage> FeeDecisionPage(TfrmTiskVyzvy& form) { return MakePage<Decision>(form); }
std::unique_ptr<LetterPage> FeeNoticePage(TfrmTiskVyzvy& form) { return MakePage<Notice>(form); }
std::unique_ptr<LetterPage> FeeReviewPage(TfrmTiskVyzvy& form) { return MakePage<Review>(form); }
std::unique_ptr<LetterPage> FeeReviewNoticePage(TfrmTiskVyzvy& form) { return MakePage<ReviewNotice>(form); }
