#include "programs/applicant/admission/invitation_print_parameters.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/documents/output/letter_finishing.h"
#include "domain/letters/engine/letter_address.h"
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
  const QString stem = Examinations == MilitaryTalent ? "POTV"
                       : Examinations == Talent       ? "POTA"
                       : Round == SecondRound         ? "POZ2"
                                                      : "POZV";
  return SubstituteOnly ? stem + "NT" : stem;
}

bool InvitationOptions::InEnglish(const QString& languageOfInstruction) const {
  return Language == English || (Language == OfInstruction && DefaultIfEmpty(languageOfInstruction, "CZE") != "CZE");
}

namespace {

struct TFPozvFF : TVanteroForm {
  UI(TRadioGroup, rgJazyk, rgKola)
  UI(TLabel, LJazyk, LFontSize, LKde, LKdeA, LDatum)
  UI(TCheckBox, chbNT, chbTal, chbTalVoj, chbNahledPDF, cbDne, cbDneA)
  UI(TGroupBox, pKdoKdy)
  UI(TEdit, edFontSize, eKde, eKdeA, eDatum)
  UI(TButton, BTiskarna, BOK, btnPDF, BZmiz)
  SignatoryPanel Signatory;
  PdfBand Pdf;
  InvitationOptions Options;

  TFPozvFF(Dataset& application, bool bulk);

 private:
  void Lay();
  void Preset(bool doctoral);
  void Follow();
  bool Check();
  void Finish(LetterAction action);

  const QString ident_, language_;
  const bool bulk_;
  const bool ownLayout_ = Settings().FontSizeFaculties.Contains(CurrentFaculty);
};

}  // namespace

TFPozvFF::TFPozvFF(Dataset& application, bool bulk)
    : TVanteroForm("FPozvFF", bulk ? "Parametry hromadného generování PDF (Pozvánka)" : "Parametry tisku (Pozvánka)"),
      ident_(application["UIDENT"].Text()),
      language_(DefaultIfEmpty(application["UVYJAZYK"].Text(), "CZE")),
      bulk_(bulk) {
  Lay();
  Signatory.Faculty = [this] {
    return IsRectorateDocumentType(Options.DocumentCode()) ? InstallationCode : CurrentFaculty;
  };
  Signatory.PrintDate = [this] { return DateToText(DateOf(eDatum.Text())); };
  Pdf.TokenChanged = [] {};
  Preset(application["UDRUH"].Text() == "D");
  Pdf.Load(Options.DocumentCode());
  rgJazyk.OnClick = rgKola.OnClick = chbNT.OnClick = chbTal.OnClick = [this](TComponent*) { Follow(); };
  chbTalVoj.OnClick = [this](TComponent*) {
    if (chbTalVoj.Checked()) chbTal.SetChecked(false);
    Follow();
  };
  const auto finish = [this](LetterAction action) {
    return [this, action](TComponent*) { Finish(chbNahledPDF.Checked() ? LetterAction::Preview : action); };
  };
  BOK.OnClick = finish(LetterAction::Print);
  btnPDF.OnClick = finish(LetterAction::Pdf);
  BTiskarna.OnClick = [](TComponent*) { AskForPrinter(LetterPrinter()); };
  Follow();
}

void TFPozvFF::Lay() {
  rgJazyk.SetItems({ "česky", "anglicky", "podle jazyka výuky" });
  rgJazyk.SetHint("\"Podle jazyka výuky\":\r\nCZE = tisk v češtině, ostatní jazyky = tisk v angličtině");
  rgKola.SetItems({ "Vše", "Jen první", "Jen druhé" });
  chbNT.SetHint("Vytiskne se pozvánka pouze na zkoušky v náhradním termínu");
  chbTal.SetHint("Vytiskne se pozvánka pouze pro talentové zkoušky");
  chbTalVoj.SetHint("Vytiskne se pozvánka pouze pro talentové zkoušky vojenské");
  cbDne.SetHint("Před datum vloží slovo \"dne\".\r\nV tisku pak bude text např. \"dne 1.1.2016");
  cbDneA.SetHint("Před datum vloží slovo \"on\".\r\nV tisku pak bude text např. \"on 1.1.2016");
  edFontSize.SetMaxLength(2);
  eDatum.SetMaxLength(10);
  std::vector<Items> lines = Signatory.Rows();
  lines.push_back({ LKde("Kde"), Row({ Fill(eKde), cbDne("dne") }) });
  lines.push_back({ LKdeA("Kde (aj)"), Row({ Fill(eKdeA), cbDneA("on") }) });
  lines.push_back({ LDatum("&Datum"), Row({ eDatum, Spring }) });
  Body({ Row({ rgJazyk("Tisknout"), rgKola("Jaké kolo"),
               Col({ chbNT("Jen NT"), chbTal("Talentové zk."), chbTalVoj("Vojenská talentová zk."), Spring }),
               Fill(Col({ LJazyk("Jazyk výuky: " + language_), chbNahledPDF("Náhled PDF"),
                          Row({ LFontSize("Velikost písma běžného textu"), edFontSize, Spring }), Spring })) }),
         In(pKdoKdy("Podpis"), { Lines(lines) }), Pdf.Layout(), Spring,
         Buttons({ BTiskarna("T&iskárna") }, { BOK("&Tisk náhledu"), btnPDF("&PDF"), BZmiz("&Zmiz") }) },
       820);
  btnPDF.SetDefault(false);  // a stored invitation is not made by a stray Enter
  BZmiz.ModalResult = mrCancel;
}

void TFPozvFF::Preset(bool doctoral) {
  const TParamsF& faculty = GetFacultyParams();
  const bool military = SameCode(Settings().FacultyCodeT, CurrentFaculty);
  SetVisible({ LJazyk, chbNahledPDF, BOK, BTiskarna }, !bulk_);
  SetVisible({ chbNT, chbTal }, AtUniversity());
  SetVisible({ LFontSize, edFontSize }, ownLayout_);
  chbTalVoj.SetVisible(military);
  rgJazyk.SetItemIndex(language_ == "CZE" ? 0 : 1);
  rgKola.SetItemIndex(0);
  edFontSize.SetText(military ? "11" : "9");
  eKde.SetText(faculty.KdeTisk);
  eKdeA.SetText(faculty.KdeTiskA);
  eDatum.SetText(DateToText(faculty.uchDTiskPozv));
  const bool deputy = Settings().SecondSignatoryFaculties.Contains(CurrentFaculty) ||
                      (doctoral && SameCode(Settings().SecondSignatoryDoctoralFaculty, CurrentFaculty));
  const bool found = deputy && UsesSignatoryTable && LoadSignatory({ CurrentFaculty, '2', eDatum.Text() });
  Signatory.Show(found ? SignatoryData : DeanOf(CurrentFaculty, eDatum.Text()));
}

void TFPozvFF::Follow() {
  Options.Language = InvitationOptions::Tongue(rgJazyk.ItemIndex());
  Options.Round = InvitationOptions::Rounds(rgKola.ItemIndex());
  Options.SubstituteOnly = chbNT.Checked();
  Options.Examinations = chbTalVoj.Checked() ? InvitationOptions::MilitaryTalent
                         : chbTal.Checked()  ? InvitationOptions::Talent
                                             : InvitationOptions::NoTalent;
  const bool both = bulk_ && Options.Language == InvitationOptions::OfInstruction;
  const bool english = Options.InEnglish(language_);
  SetVisible({ LKde, eKde, cbDne, Signatory.LFunkce, Signatory.eFunkce }, both || !english);
  SetVisible({ LKdeA, eKdeA, cbDneA, Signatory.LFunkceA, Signatory.eFunkceA }, both || english);
  bool warn = false;
  SetVisible({ btnPDF, Pdf.pnlVlastnostiPDF },
             bulk_ || !IsDocumentAlreadySent({ .DocType = Options.DocumentCode(), .Ident = ident_ }, warn));
  if (Visible()) FitHeight();
}

bool TFPozvFF::Check() {
  for (const CheckedItem& item :
       { CheckedItem{ eDatum, "Datum" }, CheckedItem{ eKde, "Kde" }, CheckedItem{ eKdeA, "Kde (aj)" } }) {
    if (!item.Control.Visible() || !TrimEntry(item.Control).isEmpty()) continue;
    if (ownLayout_) return CheckFilled(item.Control, &item.Control == &eDatum ? "dne" : item.Label);
    if (!Ask(item, "Opravdu má být " + Quoted(item.Label) + " prázdné")) return false;
  }
  const auto filled = [](TEdit& edit, const QString& label) { return !edit.Visible() || CheckFilled(edit, label); };
  return CheckDateEdit({ eDatum, "Datum" }, { .After = Future::Allowed }) &&
         CheckIntRange({ edFontSize, "Velikost písma běžného textu", true }, 6, 20) &&
         filled(Signatory.ePodpisJmeno, "Podpis - \"Jméno\" (pro)děkana") &&
         filled(Signatory.eFunkce, "Podpis - \"Funkce\" (pro)děkana") &&
         filled(Signatory.eFunkceA, "Podpis - \"Funkce (aj)\" (pro)děkana (aj)") && Signatory.Confirmed();
}

void TFPozvFF::Finish(LetterAction action) {
  if (!Check() || (action == LetterAction::Pdf && !Pdf.Check())) return;
  Options.Letter = { .Action = action,
                     .Bulk = bulk_,
                     .Place = { JoinFilled({ eKde.Text(), cbDne.Checked() ? "dne" : "" }, " "),
                                JoinFilled({ eKdeA.Text(), cbDneA.Checked() ? "on" : "" }, " ") },
                     .Date = eDatum.Text() };
  Pdf.Read(Options.Letter);
  Options.Signatory = Signatory.Officer();
  Options.FontSize = edFontSize.Text().toInt();
  ModalResult = mrOk;
}

std::optional<InvitationOptions> AskInvitationPrintParams(Dataset& application, bool bulk) {
  TFPozvFF dialog(application, bulk);
  return dialog.ShowModal() == mrOk ? std::optional(dialog.Options) : std::nullopt;
}

static const Picture picture("FPozvFF", [](const QString& bulk) {
  QueryRows application =
      Rows("select UIDENT, UVYJAZYK, UDRUH from PRIHLASKA where UIDENT = (select min(UIDENT) from PRIHLASKA)");
  return new TFPozvFF(application, !bulk.isEmpty());
});
