/*
 * Builds the print dialog, runs it and turns its controls into LetterOptions. The form supplies
 * the common bands, and a page picked by the letter's kind supplies the fields in the middle. The
 * constructor finds the record, sets the bands by the kind's features, and then lets the page
 * adjust them. Page fields write straight into the form's Options while the user types; the bands
 * are read at the end, or for a preview or a check. Finish validates and closes, Ask reads the
 * answers, and the caller's options change only on success.
 */
#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/options/print_dialog_form.h"
#include "domain/letters/print_page_state.h"
#include "domain/letters/word_processor.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "platform/house.h"
#include "platform/printing/printer.h"
#include "platform/ui/title_entry.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

LetterPage::LetterPage(TfrmTiskVyzvy& form) : Form(form), Asked(form.Asked), Options(form.Options) {}

// Binds an edit to one field of Options by reference, so the field must live as long as the
// control. The text is set before the handler is attached, so filling the field does not run it.
// Values are stored trimmed, and each change asks the page again whether it is ready.
TControl& LetterPage::Keeps(TControl& edit, QString& value) {
  edit.SetText(value);
  edit.OnChange = [this, &edit, &value](TComponent*) {
    value = edit.Text().trimmed();
    Form.EnableButtons();
  };
  return edit;
}

// Unlike the text version, a click here does not refresh the buttons, so a page whose Ready
// depends on a check box must call EnableButtons itself.
TControl& LetterPage::Keeps(TCheckBox& box, bool& value) {
  box.SetChecked(value);
  box.OnClick = [&box, &value](TComponent*) { value = box.Checked(); };
  return box;
}

// The height grows by 17 for each line over a base of 12: two lines give 46, six give 114.
TControl& LetterPage::Area(TMemo& memo, QString& value, int lines) {
  memo.SetHeight(12 + 17 * lines);
  return Keeps(memo, value);
}

TControl& LetterPage::Reason(TMemo& memo, QString& value, int lines) {
  SelectOnEntry(memo);
  if (!Form.ActiveControl)
    Form.ActiveControl = &memo;  // the way from the first field depends on the buttons that are on
  return Area(memo, value, lines);
}

// In Qt a null string equals an empty one, so one empty value is enough to fail. Since Keeps
// trims, a field holding nothing but spaces counts as empty too.
bool LetterPage::Filled(const QStringList& values) { return !values.contains(QString()); }

// An index outside the list gives an empty name, which ShowFeatures shows as "není vybrána".
static QString GetPrinterName() { return Printer::Names().value(LetterPrinter().Index()); }

TfrmTiskVyzvy::TfrmTiskVyzvy(const LetterDialog& asked, const LetterOptions& options)
    : TVanteroForm("frmTiskVyzvy", DefaultIfEmpty(asked.Caption, "Tisk")),
      Asked(asked),
      Options(options),
      Kind(KindOf(asked.Kind)) {
  if (!Asked.List) Asked.List = DocumentActionList;
  // Closing the window in any way other than through Finish leaves this value, and Ask then
  // reports a cancelled dialog.
  Options.Action = LetterAction::Cancelled;
  Options.Faculty = DefaultIfEmpty(Options.Faculty, CurrentFaculty);
  page_ = Kind.Make ? Kind.Make(*this) : MakePage<LetterPage>(*this);
  // Layout may also put default texts into Options, so it runs before anything reads them.
  const Items page = page_->Layout();
  Body({ Row({ Fill(In(pnlTiskarna("Tiskárna :"), { Row({ lblTiskarna, Spring, btnBTiskarna("Na&stavení") }) })),
               Fill(In(pnlVlastnostiTisku("Vlastnosti tisku :"),
                       { Row({ chkAnglictina("Tisk v EN"), chkPrizpusobitFont("Přizpůsobit tisk na 1 str."),
                               Spring }) })) }),
         PlaceBand(),
         In(pVlastnostiPodpisu, { Row({ Fill(Signer.Layout()), Handler.Layout("Vyřizuje:"),
                                        Responsible.Layout("Za správnost:") }) }),
         Pdf.Layout(), In(Sheet(Kind.Heading), page), Spring,
         Buttons({ chkHromadne("Provést akci hromadně") },
                 { btnPDF("&PDF"), btnTisk("Ná&hled"), btnNahledSablony("Ná&hled"), btnDOC("&DOC"),
                   btnBtnCancel("&Návrat") }) },
       820);
  Sheet.SetVisible(!page.empty());
  btnPDF.SetDefault(false);  // a stored letter is not made by a stray Enter

  // Gives an empty date while the place band is hidden. It is set before the page's SetUp, which
  // may already ask for a signer by date.
  Signer.PrintDate = [this] { return pnlKdyKde.Visible() && pnlKdyKde2.Visible() ? eDatumTisk.Text() : QString(); };
  Signer.English = [this] { return chkAnglictina.Checked(); };
  Pdf.TokenChanged = [this] { OfferToken(); };
  chkAnglictina.OnClick = [this](TComponent*) {
    // ReferentWhoSigns picks the name by language, so the referent must be applied again; DeanOf
    // returns both titles at once.
    if (Signer.rbPodpisRef.Checked()) Signer.Apply();
  };
  eDatumTisk.OnExit = [this](TComponent*) {
    // Stores the new date and compares it with the old one, so leaving the field unchanged does
    // not look the signers up again.
    if (std::exchange(Options.Date, eDatumTisk.Text()) != eDatumTisk.Text()) Signer.FollowDate();
  };
  chkHromadne.OnClick = [this](TComponent*) { BulkChanged(); };
  btnBTiskarna.OnClick = [this](TComponent*) {
    AskForPrinter(LetterPrinter());
    lblTiskarna.SetText(GetPrinterName());
  };
  btnTisk.OnClick = [this](TComponent*) {
    Finish(Asked.Kind == LetterKind::Print ? LetterAction::Print : LetterAction::Preview);
  };
  btnPDF.OnClick = [this](TComponent*) { Finish(LetterAction::Pdf); };
  btnDOC.OnClick = [this](TComponent*) { Finish(LetterAction::WordProcessor); };

  // The order matters: FindRecord fills the names that ShowFeatures dereferences, and the page's
  // SetUp comes after both because it overrides captions, choices and visibility set there.
  FindRecord();
  ShowFeatures();
  if (!Asked.OnlyPage) Pdf.Load(Asked.Code);
  page_->SetUp();
  if (Asked.OnlyPage) {
    for (TControl* band :
         std::initializer_list<TControl*>{ &pnlTiskarna, &pnlVlastnostiTisku, &pnlKdyKde, &pVlastnostiPodpisu,
                                           &Pdf.pnlVlastnostiPDF, &chkHromadne, &btnTisk, &btnNahledSablony, &btnDOC })
      band->SetVisible(false);
  }
  // Until now EnableButtons returned at once, so changes made during the set-up did not query a
  // half-built page. BulkChanged below sets the buttons for the first time.
  ready_ = true;
  if (Asked.ForceBulk && chkHromadne.Visible()) {
    chkHromadne.SetChecked(true);
    chkHromadne.SetEnabled(false);
  }
  BulkChanged();
}

Item TfrmTiskVyzvy::PlaceBand() {
  for (TEdit* edit : { &eKde, &eKdeA1 }) edit->SetMaxLength(60);
  eDatumTisk.SetWidth(100);
  chbDne.SetHint("Před datum vloží slovo \"dne\"");
  return In(pnlKdyKde("Doplňkové údaje tisku :"),
            { In(pnlKdyKde2, { Row({ Label("Kde:"), Fill(eKde), chbDne("dne"), lblKdeA("Kde (EN):"), Fill(eKdeA1),
                                     chbDneA("on"), Label("Kdy:"), eDatumTisk }) }),
              In(pOrigStej, { Row({ Label("Typ dokumentu:"), rbOrig("Originál"), rbOrigStej("Originál + Stejnopis"),
                                    Spring }) }) });
}

// Finds whose officers sign, and the record's referent.
void TfrmTiskVyzvy::FindRecord() {
  const QString agenda = WorksOnApplications() ? "U" : "S";
  if (!Asked.Ident.isEmpty()) {
    // An application is looked for in two tables; when neither is named, NUCHA is tried. If the
    // row cannot be opened, Abort ends the dialog without a message.
    const QString table = agenda == "U" ? PickTableHavingIdent("NUCHA", "AUCHA", Asked.Ident) : "STUD";
    if (!OpenPersonRow(Asked.Ident.toInt(), DefaultIfEmpty(table, "NUCHA"), record_)) throw Abort();
  }
  Signer.Faculty = CurrentFaculty;
  if (Dataset* record = Record(); record && record->Active() && !record->Empty()) {
    const LetterPerson person(*record);
    const bool call = Kind.Make == CallPage || Kind.Make == EnrolmentCallPage || Kind.Make == ReenrolmentCallPage;
    const bool ofAppeal = OpenAppeal && OpenAppeal();
    // A record opened by Ident brings its own faculty unless an appeal is open. For a row of the
    // list this holds only for the three call pages, and only where all faculties are served;
    // otherwise CurrentFaculty stays.
    if (record_.Active() ? !ofAppeal : call && WorksForAllFaculties()) Signer.Faculty = person["FAK"];
    Signer.RecordReferent = person["REF"];
  }
  if (RunningProgram == 'O' || Asked.OfRectorate) Signer.Faculty = InstallationCode;
  // The referent must be settled first, because the default handler is derived from him. Values
  // given by the caller are kept.
  if (!Asked.Referent) Asked.Referent = GetCodeName("REFERENT", Signer.RecordReferent);
  if (!Asked.Handler) Asked.Handler = HandlerByParameter(*Asked.Referent);
}

void TfrmTiskVyzvy::ShowFeatures() {
  const auto has = [this](int features) { return (Kind.Features & features) != 0; };
  pnlTiskarna.SetVisible(Asked.ShowPrinter);
  if (Asked.ShowPrinter) lblTiskarna.SetText(DefaultIfEmpty(GetPrinterName(), "není vybrána"));
  btnBTiskarna.SetVisible(IsDebugSession || Asked.Kind == LetterKind::Print);
  pnlVlastnostiTisku.SetVisible(Asked.ShowPrintOptions && !has(kNoEnglish));
  chkAnglictina.SetEnabled(Asked.AllowEnglish);
  pVlastnostiPodpisu.SetVisible(Asked.ShowSignature);
  Pdf.pnlVlastnostiPDF.SetVisible(Asked.ShowPdfOptions);
  btnDOC.SetVisible(Asked.ShowDocButton);
  if (Asked.Kind == LetterKind::Print) btnTisk.SetCaption("&Tisk");
  // These start hidden; a page's SetUp runs later and can still show them.
  SetVisible({ chkPrizpusobitFont, pOrigStej, Responsible.Box, btnNahledSablony }, false);

  chkHromadne.SetVisible(has(kBulk));
  pnlKdyKde.SetVisible(has(kPlace | kCzechPlace));
  SetVisible({ lblKdeA, eKdeA1, chbDneA }, has(kPlace));
  eKde.SetText(Options.Place.Czech);
  eKdeA1.SetText(Options.Place.English);
  // Today is filled in only where the place band is offered; other letters keep the date they came
  // with, even an empty one.
  if (has(kPlace | kCzechPlace)) Options.Date = DefaultIfEmpty(Options.Date, DateToText(Clock().date()));
  eDatumTisk.SetText(Options.Date);
  SetVisible({ Pdf.chbStranka, Pdf.chkPripojitPDF, Pdf.btnPripojitPDF }, !has(kNoAppending));

  Handler.Box.SetVisible(!has(kNoHandler));
  for (PersonBand* band : { &Handler, &Responsible }) {
    band->ByParameter.SetChecked(true);
    band->Offer(*Asked.Handler, *Asked.Referent, CurrentUserName);
  }
  Signer.OfTemplate = Asked.Kind == LetterKind::Template;
  Signer.rbPodpisProDekan.SetEnabled(RunningProgram == 'O' || !WorksForAllFaculties());
  Signer.rbPodpisRef.SetEnabled(!has(kDeputySigns));
  if (has(kDeputyOnly)) {
    Signer.rbPodpisProDekan.SetCaption("V zastoupení");
    SetVisible({ Signer.rbPodpisDekan, Signer.rbPodpisRef }, false);
  }
  (has(kDeputySigns | kDeputyOnly) ? Signer.rbPodpisProDekan : Signer.rbPodpisDekan).SetChecked(true);
}

void TfrmTiskVyzvy::OfferToken() {
  const bool token = Pdf.chbElToken.Checked(), ofTemplate = Asked.Kind == LetterKind::Template;
  // On a template the handler is never offered the token, and the person responsible only when a
  // counterpart is made as well. On other letters the token box alone decides for both.
  Handler.OfferToken(token && !ofTemplate);
  Responsible.OfferToken(token && (!ofTemplate || rbOrigStej.Checked()));
}

void TfrmTiskVyzvy::EnableButtons() {
  if (!ready_) return;
  const bool ready = page_->Ready(), bulk = Options.Bulk;
  // AllowPdf concerns the one record, so a bulk run enables the button regardless of it. The
  // preview and DOC buttons work the other way round and go off in bulk.
  btnPDF.SetEnabled(ready && (Asked.AllowPdf || bulk));
  SetEnabled({ btnTisk, btnDOC }, ready && !bulk && Asked.AllowPreview);
  btnNahledSablony.SetEnabled(Asked.AllowPreview);
}

// The whole list always gives PDFs, also when the current person may get none.
void TfrmTiskVyzvy::BulkChanged() {
  // A box that is ticked but hidden does not count as bulk.
  Options.Bulk = chkHromadne.Visible() && chkHromadne.Checked();
  btnPDF.SetVisible(Asked.ShowPdfButton || Options.Bulk);
  // If the caller hides both the PDF options and the PDF button, a bulk run brings the options
  // back; if only the options are hidden, they stay hidden.
  const bool shown = !Asked.OnlyPage && (Asked.ShowPdfOptions || (Options.Bulk && !Asked.ShowPdfButton));
  const bool resized = shown != Pdf.pnlVlastnostiPDF.Visible();
  Pdf.pnlVlastnostiPDF.SetVisible(shown);
  // The page is told before the buttons are set, as they depend on its Ready.
  page_->BulkChanged();
  EnableButtons();
  if (resized && Visible()) FitHeight();
}

void TfrmTiskVyzvy::ReadBands() {
  Options.English = chkAnglictina.Checked();
  Options.FitOnOnePage = chkPrizpusobitFont.Checked();
  if (Kind.Features & (kPlace | kCzechPlace)) {
    // With "Praha" typed and the box ticked, the letter gets "Praha dne".
    Options.Place = { eKde.Text().trimmed() + (chbDne.Checked() ? " dne" : ""),
                      eKdeA1.Text().trimmed() + (chbDneA.Checked() ? " on" : "") };
    Options.Date = eDatumTisk.Text().trimmed();
  }
  Signer.Read(Options);
  // The choice is kept beside the text, because TakeOwnSigners uses it to replace the text for
  // another person.
  Options.Handler = Handler.Choice();
  Options.Signer.AdministeredBy = Handler.Text();
  Options.ResponsibleChoice = Responsible.Choice();
  Options.Responsible = Responsible.Text();
  // The page reads last, so it can correct what the bands have just stored, such as the kind of
  // signer.
  page_->Read();
}

// Reading the dialog completes some values, so the next reading begins with those that were typed.
LetterOptions TfrmTiskVyzvy::Answers(LetterAction action) {
  // The returned copy is made before the guard restores Options. Without the restore, a page that
  // appends to its own field, as the scholarship does with ",- CZK", would append again at the
  // next reading.
  const LetterOptions typed = Options;
  const auto restore = qScopeGuard([&] { Options = typed; });
  Options.Action = action;
  if (!Asked.OnlyPage) Pdf.Read(Options);
  ReadBands();
  return Options;
}

// Each failed test returns with the dialog still open. The checks that apply to PDFs alone come
// after those of the page and the signature.
void TfrmTiskVyzvy::Finish(LetterAction action) {
  if (!page_->Check()) return;
  const bool signs = pVlastnostiPodpisu.Visible() && Signer.pPodpis.Visible() && Signer.pPodpis.Enabled();
  if (signs && !Signer.Check(Asked.Kind == LetterKind::AppealDecision)) return;
  // The box of the letter's own person counts, wherever the list stands.
  Dataset* const persons = Options.Bulk || !record_.Active() || record_.Empty() ? Asked.List : &record_;
  // Drops what an earlier attempt may have collected, since the check below fills the list anew.
  Options.Unverified.clear();
  if (action == LetterAction::Pdf && !Asked.OnlyPage &&
      !(Pdf.Check() && CheckDataBoxesForDocument({ .DocumentType = Asked.Code,
                                                   .AllRows = Options.Bulk,
                                                   .List = persons,
                                                   .Unverified = &Options.Unverified })))
    return;
  if (action == LetterAction::WordProcessor && CreateWordProcessor() == 0) return;
  // ModalResult is not set here, so the dialog stays open behind the preview.
  if (action == LetterAction::Preview && Asked.Preview) return Asked.Preview(Answers(action));
  if (action == LetterAction::Pdf && Asked.Hindrance) {
    // The check gets the same values as a PDF would, but with Preview as the action.
    const QString why = Asked.Hindrance(Answers(LetterAction::Preview));
    if (!why.isEmpty()) return void(ShowMsg(why));
  }
  Options.Action = action;
  ModalResult = mrOk;
}

bool TfrmTiskVyzvy::Ask() {
  ShowModal();
  if (TForm* preview = FindForm("FWebPreview"); preview && preview->Visible()) preview->Close();
  // This reading is not undone, unlike the one in Answers. It also runs after a cancel, when the
  // result is thrown away.
  if (!Asked.OnlyPage) Pdf.Read(Options);
  ReadBands();
  return Options.Action != LetterAction::Cancelled;
}

bool ShowLetterPrintDialog(const LetterDialog& dialog, LetterOptions& options) {
  // The constructor can throw, so the form is held in an optional; after an error message it is
  // empty and the function returns false.
  std::optional<TfrmTiskVyzvy> form;
  try {
    form.emplace(dialog, options);
  } catch (const Error& error) {
    ShowMsg(error.Text);
  } catch (const Abort&) {
    return false;
  }
  if (!form || !form->Ask()) return false;
  options = form->Options;
  if (TForm* incomes = FindForm("FGStudPrijem"); incomes && options.Bulk) incomes->Hide();
  return true;
}
