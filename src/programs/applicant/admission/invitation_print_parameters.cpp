/*
 * Asks the user how invitations and examination protocols are to be made and hands the answers
 * back as plain values. A shared base holds the signature block and the PDF band; the two dialogs
 * add their own choices. Each constructor lays out the controls, presets them and wires the
 * buttons to Finish. Finish checks the fields, copies them into Options and only then sets mrOk,
 * so a failed check leaves the dialog open. The Ask functions return a copy of Options, or nothing
 * after a cancel.
 */
#include "programs/applicant/admission/invitation_print_parameters.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/documents/output/letter_finishing.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/options/print_dialog_bands.h"
#include "domain/letters/options/signatory_panel.h"
#include "domain/letters/print_page_state.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/printing/printer.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

QString InvitationOptions::DocumentCode() const {
  // The talent kinds are tested before the round, so a talent invitation for the second round
  // still has POTA, and with SubstituteOnly it becomes POTANT. Without a talent examination the
  // same choices give POZ2NT.
  const QString stem = Examinations == MilitaryTalent       ? "POTV"
                       : Examinations == Talent             ? "POTA"
                       : Round == InvitedParts::SecondRound ? "POZ2"
                                                            : "POZV";
  return SubstituteOnly ? stem + "NT" : stem;
}

bool InvitationOptions::InEnglish(const QString& languageOfInstruction) const {
  return Language == English || (Language == OfInstruction && DefaultIfEmpty(languageOfInstruction, "CZE") != "CZE");
}

namespace {

struct SignedPrintForm : TVanteroForm {  // what both dialogs have
  UI(TLabel, LKde, LKdeA, LDatum)
  UI(TGroupBox, pKdoKdy)
  UI(TEdit, eKde, eKdeA, eDatum)
  UI(TCheckBox, cbDne, cbDneA)
  UI(TButton, BTiskarna, BOK, btnPDF, BZmiz)
  SignatoryPanel Signatory;
  PdfBand Pdf;

  explicit SignedPrintForm(const QString& caption);

 protected:
  Item WhoAndWhen();
  void Preset(const QDate& date, bool doctoral);
  TUdaje UsualSignatory() const;  // on the day of the print
  void ShowLanguages(bool czech, bool english);
  bool CheckWhoAndWhen();
  void Read(LetterOptions& options);

  // Read once when the dialog is built. It shows the font size field and replaces the question
  // about an empty place or date by a plain check that the field is filled.
  const bool ownLayout_ = Settings().FontSizeFaculties.Contains(CurrentFaculty);
  bool deputySigns_ = false;
};

struct TFPozvFF : SignedPrintForm {
  UI(TRadioGroup, rgJazyk, rgKola)
  UI(TLabel, LJazyk, LFontSize)
  UI(TCheckBox, chbNT, chbTal, chbTalVoj, chbNahledPDF)
  UI(TEdit, edFontSize)
  InvitationOptions Options;

  TFPozvFF(Dataset& application, bool bulk, bool severalLanguages = false);

 private:
  void Lay();
  void OfferChoices();
  void Follow();
  void Finish(LetterAction action);

  // Copied out of the row, because the dialog can outlive the dataset it was built from, as it
  // does in the picture at the end.
  const QString ident_, language_;
  const bool bulk_, severalLanguages_;
};

struct ProtocolForm : SignedPrintForm {
  UI(TCheckBox, chkLichy)
  ProtocolPrintOptions Options;

  explicit ProtocolForm(const ProtocolPrint& print);

 private:
  void Finish(LetterAction action);

  const ProtocolPrint print_;
};

}  // namespace

// ---- who signs, where and when

SignedPrintForm::SignedPrintForm(const QString& caption) : TVanteroForm("FPozvFF", caption) {
  cbDne.SetHint("Před datum vloží slovo \"dne\".\r\nV tisku pak bude text např. \"dne 1.1.2016");
  cbDneA.SetHint("Před datum vloží slovo \"on\".\r\nV tisku pak bude text např. \"on 1.1.2016");
  eDatum.SetMaxLength(10);
  Signatory.PrintDate = [this] { return DateToText(DateOf(eDatum.Text())); };
  Pdf.TokenChanged = [] {};
  BTiskarna.OnClick = [](TComponent*) { AskForPrinter(LetterPrinter()); };
  BZmiz.ModalResult = mrCancel;
}

Item SignedPrintForm::WhoAndWhen() {
  std::vector<Items> lines = Signatory.Rows();
  lines.push_back({ LKde("Kde"), Row({ Fill(eKde), cbDne("dne") }) });
  lines.push_back({ LKdeA("Kde (aj)"), Row({ Fill(eKdeA), cbDneA("on") }) });
  lines.push_back({ LDatum("&Datum"), Row({ eDatum, Spring }) });
  return In(pKdoKdy("Podpis"), { Lines(lines) });
}

// The date must be in its field and deputySigns_ decided before the last line, since
// UsualSignatory reads both to pick the person shown.
void SignedPrintForm::Preset(const QDate& date, bool doctoral) {
  const TParamsF& faculty = GetFacultyParams();
  eKde.SetText(faculty.KdeTisk);
  eKdeA.SetText(faculty.KdeTiskA);
  eDatum.SetText(DateToText(date));
  deputySigns_ = Settings().SecondSignatoryFaculties.Contains(CurrentFaculty) ||
                 (doctoral && SameCode(Settings().SecondSignatoryDoctoralFaculty, CurrentFaculty));
  Signatory.Show(UsualSignatory());
}

// Of several deputies the user chooses one; the dean's name must not stand there in their place.
TUdaje SignedPrintForm::UsualSignatory() const {
  if (!deputySigns_ || !UsesSignatoryTable) return DeanOf(CurrentFaculty, eDatum.Text());
  LoadSignatory({ CurrentFaculty, '2', eDatum.Text() });
  return SignatoryData;
}

void SignedPrintForm::ShowLanguages(bool czech, bool english) {
  SetVisible({ LKde, eKde, cbDne, Signatory.LFunkce, Signatory.eFunkce }, czech);
  SetVisible({ LKdeA, eKdeA, cbDneA, Signatory.LFunkceA, Signatory.eFunkceA }, english);
}

// Works in three stages: empty place and date, validity of the date, then the officer's details.
// Hidden fields are passed over, so an English letter does not ask for the Czech place.
// Signatory.Confirmed stands last in the chain and is reached only when the rest has passed.
bool SignedPrintForm::CheckWhoAndWhen() {
  for (const CheckedItem& item :
       { CheckedItem{ eDatum, "Datum" }, CheckedItem{ eKde, "Kde" }, CheckedItem{ eKdeA, "Kde (aj)" } }) {
    if (!item.Control.Visible() || !TrimEntry(item.Control).isEmpty()) continue;
    if (ownLayout_) return CheckFilled(item.Control, &item.Control == &eDatum ? "dne" : item.Label);
    if (!Ask(item, "Opravdu má být " + Quoted(item.Label) + " prázdné")) return false;
  }
  const auto filled = [](TEdit& edit, const QString& label) { return !edit.Visible() || CheckFilled(edit, label); };
  return CheckDateEdit({ eDatum, "Datum" }, { .After = Future::Allowed }) &&
         filled(Signatory.ePodpisJmeno, "Podpis - \"Jméno\" (pro)děkana") &&
         filled(Signatory.eFunkce, "Podpis - \"Funkce\" (pro)děkana") &&
         filled(Signatory.eFunkceA, "Podpis - \"Funkce (aj)\" (pro)děkana (aj)") && Signatory.Confirmed();
}

void SignedPrintForm::Read(LetterOptions& options) {
  // The little word is joined to the end of the place, not to the date, so "Praha" with the box
  // ticked gives "Praha dne" and Date stays bare.
  options.Place = { JoinFilled({ eKde.Text(), cbDne.Checked() ? "dne" : "" }, " "),
                    JoinFilled({ eKdeA.Text(), cbDneA.Checked() ? "on" : "" }, " ") };
  options.Date = eDatum.Text();
  Pdf.Read(options);
}

// ---- invitations

TFPozvFF::TFPozvFF(Dataset& application, bool bulk, bool severalLanguages)
    : SignedPrintForm(bulk ? "Parametry hromadného generování PDF (Pozvánka)" : "Parametry tisku (Pozvánka)"),
      ident_(application["UIDENT"].Text()),
      language_(DefaultIfEmpty(application["UVYJAZYK"].Text(), "CZE")),
      bulk_(bulk),
      severalLanguages_(severalLanguages) {
  Lay();
  Signatory.Faculty = [this] {
    return IsRectorateDocumentType(Options.DocumentCode()) ? InstallationCode : CurrentFaculty;
  };
  OfferChoices();
  Preset(GetFacultyParams().uchDTiskPozv, application["UDRUH"].Text() == "D");
  Pdf.Load(Options.DocumentCode());
  // The handlers are attached after the defaults are set, and Follow is called once by hand at the
  // end to bring Options and the visible fields into line with them.
  rgJazyk.OnClick = rgKola.OnClick = chbNT.OnClick = chbTal.OnClick = [this](TComponent*) { Follow(); };
  chbTalVoj.OnClick = [this](TComponent*) {
    if (chbTalVoj.Checked()) chbTal.SetChecked(false);
    Follow();
  };
  // The preview box is read at the click, not here, and when ticked it replaces both printing and
  // PDF making.
  const auto finish = [this](LetterAction action) {
    return [this, action](TComponent*) { Finish(chbNahledPDF.Checked() ? LetterAction::Preview : action); };
  };
  BOK.OnClick = finish(LetterAction::Print);
  btnPDF.OnClick = finish(LetterAction::Pdf);
  Follow();
}

void TFPozvFF::Lay() {
  // The order of the items must match the enumerators, since Follow converts the chosen index
  // straight to Tongue: 0 is Czech, 1 English, 2 OfInstruction. The rounds below are converted in
  // the same way.
  rgJazyk.SetItems({ "česky", "anglicky", "podle jazyka výuky" });
  rgJazyk.SetHint("\"Podle jazyka výuky\":\r\nCZE = tisk v češtině, ostatní jazyky = tisk v angličtině");
  rgKola.SetItems({ "Vše", "Jen první", "Jen druhé" });
  chbNT.SetHint("Vytiskne se pozvánka pouze na zkoušky v náhradním termínu");
  chbTal.SetHint("Vytiskne se pozvánka pouze pro talentové zkoušky");
  chbTalVoj.SetHint("Vytiskne se pozvánka pouze pro talentové zkoušky vojenské");
  edFontSize.SetMaxLength(2);
  Body({ Row({ rgJazyk("Tisknout"), rgKola("Jaké kolo"),
               Col({ chbNT("Jen NT"), chbTal("Talentové zk."), chbTalVoj("Vojenská talentová zk."), Spring }),
               Fill(Col({ LJazyk("Jazyk výuky: " + language_), chbNahledPDF("Náhled PDF"),
                          Row({ LFontSize("Velikost písma běžného textu"), edFontSize, Spring }), Spring })) }),
         WhoAndWhen(), Pdf.Layout(), Spring,
         Buttons({ BTiskarna("T&iskárna") }, { BOK("&Tisk náhledu"), btnPDF("&PDF"), BZmiz("&Zmiz") }) },
       820);
  btnPDF.SetDefault(false);  // a stored invitation is not made by a stray Enter
}

void TFPozvFF::OfferChoices() {
  const bool military = SameCode(Settings().FacultyCodeT, CurrentFaculty);
  SetVisible({ LJazyk, chbNahledPDF, BOK, BTiskarna }, !bulk_);
  SetVisible({ chbNT, chbTal }, AtUniversity());
  SetVisible({ LFontSize, edFontSize }, ownLayout_);
  chbTalVoj.SetVisible(military);
  rgJazyk.SetItemIndex(severalLanguages_    ? InvitationOptions::OfInstruction
                       : language_ == "CZE" ? InvitationOptions::Czech
                                            : InvitationOptions::English);
  rgKola.SetItemIndex(0);
  // Filled even where the field is hidden, because Finish checks and converts it in every case.
  edFontSize.SetText(military ? "11" : "9");
}

// Rebuilds the choices in Options from the controls, then adjusts the fields to them. The language
// and the document code used further down come from Options, so the assignments must stay first.
void TFPozvFF::Follow() {
  Options.Language = InvitationOptions::Tongue(rgJazyk.ItemIndex());
  Options.Round = InvitedParts::Rounds(rgKola.ItemIndex());
  Options.SubstituteOnly = chbNT.Checked();
  Options.Examinations = chbTalVoj.Checked() ? InvitationOptions::MilitaryTalent
                         : chbTal.Checked()  ? InvitationOptions::Talent
                                             : InvitationOptions::NoTalent;
  // A bulk run by language of instruction may yield letters in both languages, so both sets of
  // fields are needed. A single application in any language but CZE shows the English ones alone.
  const bool both = bulk_ && Options.Language == InvitationOptions::OfInstruction;
  const bool english = Options.InEnglish(language_);
  ShowLanguages(both || !english, both || english);
  bool warn = false;
  // For one application the PDF controls disappear once a document of this code has been sent; in
  // bulk that question is not asked at all.
  SetVisible({ btnPDF, Pdf.pnlVlastnostiPDF },
             bulk_ || !IsDocumentAlreadySent({ .DocType = Options.DocumentCode(), .Ident = ident_ }, warn));
  if (Visible()) FitHeight();
}

void TFPozvFF::Finish(LetterAction action) {
  // The range check comes first, so the conversion to a number below gets a value from 6 to 20.
  // The PDF band is checked only for a PDF, not for a print or a preview.
  if (!CheckIntRange({ edFontSize, "Velikost písma běžného textu", true }, 6, 20) || !CheckWhoAndWhen() ||
      (action == LetterAction::Pdf && !Pdf.Check()))
    return;
  Options.Letter = { .Action = action, .Bulk = bulk_ };
  Read(Options.Letter);
  Options.Signatory = Signatory.Officer();
  const TUdaje usual = UsualSignatory();
  // True only when both the name and the function differ from those of the usual officer. Another
  // name with the same function does not count, and an empty usual name gives false.
  Options.StandsIn =
      !usual.Jmeno.isEmpty() && usual.Jmeno != Options.Signatory.Jmeno && usual.Fce != Options.Signatory.Fce;
  Options.FontSize = edFontSize.Text().toInt();
  ModalResult = mrOk;
}

std::optional<InvitationOptions> AskInvitationPrintParams(Dataset& application, bool bulk, bool severalLanguages) {
  TFPozvFF dialog(application, bulk, severalLanguages);
  return dialog.ShowModal() == mrOk ? std::optional(dialog.Options) : std::nullopt;
}

// ---- protocols

ProtocolForm::ProtocolForm(const ProtocolPrint& print)
    : SignedPrintForm("Parametry tisku (" + print.Title + ")"), print_(print) {
  Body({ WhoAndWhen(), chkLichy("Přidat prázdnou stranku při lichém počtu stránek"), Pdf.Layout(), Spring,
         Buttons({ BTiskarna("T&iskárna") }, { BOK("&Tisk"), btnPDF("&PDF"), BZmiz("&Zmiz") }) },
       print.ToPdf ? 820 : 560);
  Signatory.Faculty = [] { return CurrentFaculty; };
  ShowLanguages(!print.English, print.English);
  // A control print has no date to preset; its whole signature group is hidden next, and Finish
  // does not check it.
  Preset(print.Signed ? GetFacultyParams().uchDTiskProt : QDate(), false);
  pKdoKdy.SetVisible(print.Signed);
  chkLichy.SetVisible(print.OffersOddPages && !print.ToPdf);
  SetVisible({ BTiskarna, BOK }, !print.ToPdf);
  SetVisible({ btnPDF, Pdf.pnlVlastnostiPDF }, print.ToPdf);
  SetVisible({ Pdf.chbStranka, Pdf.chkPripojitPDF, Pdf.btnPripojitPDF, Pdf.lblPripojitPDF }, false);
  if (print.ToPdf) Pdf.Load("PROT");
  BOK.OnClick = [this](TComponent*) { Finish(LetterAction::Print); };
  btnPDF.OnClick = [this](TComponent*) { Finish(LetterAction::Pdf); };
}

void ProtocolForm::Finish(LetterAction action) {
  if ((print_.Signed && !CheckWhoAndWhen()) || (print_.ToPdf && !Pdf.Check())) return;
  Options.Letter = { .Action = action, .English = print_.English };
  Read(Options.Letter);
  Options.Signatory = Signatory.Officer();
  const bool prefixed = (print_.English ? cbDneA : cbDne).Checked();
  // Here the word goes in front of the date, as in "on 1.1.2016", in the language of the protocol.
  // Letter.Date, filled by Read, keeps the date without it.
  Options.Date = JoinFilled({ prefixed ? (print_.English ? "on" : "dne") : "", eDatum.Text() }, " ");
  Options.OddPages = chkLichy.Checked();
  ModalResult = mrOk;
}

std::optional<ProtocolPrintOptions> AskPrintSignParams(const ProtocolPrint& print) {
  ProtocolForm dialog(print);
  return dialog.ShowModal() == mrOk ? std::optional(dialog.Options) : std::nullopt;
}

// The key chooses the dialog: PROT gives the protocols for the printer, PROT-PDF those for a PDF,
// an empty key a single invitation and any other key the bulk one. The application with the lowest
// UIDENT serves as the sample row.
static const Picture picture("FPozvFF", [](const QString& key) -> TForm* {
  if (key.startsWith("PROT"))
    return new ProtocolForm({ .Title = "Protokoly", .ToPdf = key == "PROT-PDF", .OffersOddPages = true });
  QueryRows application =
      Rows("select UIDENT, UVYJAZYK, UDRUH from PRIHLASKA where UIDENT = (select min(UIDENT) from PRIHLASKA)");
  return new TFPozvFF(application, !key.isEmpty());
});
