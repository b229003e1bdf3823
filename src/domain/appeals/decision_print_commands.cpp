/*
 * Connects the buttons for the decision on one appeal to its printing and decides when they may be
 * pressed. The preview, print, PDF and export commands end in Print, which tests the row, the data
 * boxes and the signing key, lets the user choose who signs and hands the finished request to
 * PrintAppealDecisions. The two datasets come from ConnectDecisionPrints, and until it has run
 * Print does nothing. UpdatePdfButtons has to be called again when the row or the rights change,
 * because nothing here follows the datasets by itself.
 */
#include "domain/appeals/decision_print_commands.h"

#include "common/sql/statements.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/decision_printing.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/letters/word_processor.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/rights.h"

DecisionPrintCommands::DecisionPrintCommands() {
  btnDoruceniVyber.SetHint("Umožní určit přesný typ doručení/vypravení PDF");
  btnDoruceniVyber.SetSymbol(Symbol::Down);
  btnNahledROZH.OnClick = [this](TComponent*) { Print(ReportOutput::Preview); };
  btnTiskNahledu.OnClick = [this](TComponent*) { Print(ReportOutput::Window); };
  btnPDF.OnClick = [this](TComponent*) { Print(ReportOutput::Pdf); };
  btnExportWord.OnClick = [this](TComponent*) { Export(MsWord); };
  btnExportOpenOffice.OnClick = [this](TComponent*) { Export(OfficeWriter); };
  // The two items differ in separateExemplars alone, and the first does the same as btnPDF.
  pmROZHOD.Add("mniOSinOnePDF", "Generovat originál+stejnopis v jednom PDF",
               [this](TComponent*) { Print(ReportOutput::Pdf); });
  pmROZHOD.Add("mniOSSoloPDF", "Generovat originál a stejnopis samostatně",
               [this](TComponent*) { Print(ReportOutput::Pdf, true); });
  btnDoruceniVyber.OnClick = [this](TComponent*) { pmROZHOD.Popup(btnPDF.ScreenArea().bottomLeft()); };
  btnUsneZastavRizeni.OnClick = [this](TComponent*) {
    // DocumentsChanged is tested first because the window may have left it unset, and calling an
    // empty std::function throws.
    if (HromadnePIS({ .Code = "USNEZPO" }) > 0 && DocumentsChanged) DocumentsChanged();
  };
  SetVisible({ btnDoruceniVyber, chkElPodpis, btnUsneZastavRizeni }, Variant().Appeals.AsksWhoSigns);
}

Item DecisionPrintCommands::DecisionPrintButtons() {
  return In(pnlTlacitkaExportu,
            { Flow({ btnNahledROZH("Náh&led rozhodnutí"), btnTiskNahledu("Tis&k náhledu"), btnPDF("Export do PD&F"),
                     btnDoruceniVyber, chkElPodpis("El. podepsat PDF z klíče"), btnExportWord("Export do MS &Wordu"),
                     btnExportOpenOffice("E&xport do OpenOffice"), btnUsneZastavRizeni("&Usnesení o zast. řízení") }) });
}

void DecisionPrintCommands::ConnectDecisionPrints(Dataset& appeal, Dataset& application) {
  // Plain pointers are kept, so both datasets must live as long as they are connected. They are
  // set together, which is why a test of appeal_ also covers application_.
  appeal_ = &appeal;
  application_ = &application;
  UpdatePdfButtons();
}

void DecisionPrintCommands::UpdatePdfButtons() {
  const bool shown = appeal_ && appeal_->Active() && !appeal_->Empty() && application_->Active() &&
                     !application_->Empty() && CurrentRights.akUchPrezk > 1;
  const QString file = shown ? (*application_)["USPIS"].Text() : QString();
  const bool here = shown && !IsApplicantFileElsewhere(file);
  // The years are compared as texts, which holds for four digits: "2017" > "2016" is true, "2016"
  // > "2016" is false.
  const bool since2017 = shown && (*appeal_)["UPSKR"].Text() > "2016";
  btnNahledROZH.SetEnabled(shown);
  btnTiskNahledu.SetEnabled(here);
  SetEnabled({ btnExportWord, btnExportOpenOffice }, Variant().Appeals.WholeRecord ? shown : since2017);
  // A file "U" does not prevent the PDF even when it counts as elsewhere. With the year 2018 and
  // such a file, btnPDF is enabled while btnTiskNahledu, which follows here alone, is not.
  SetEnabled({ btnPDF, chkElPodpis, btnDoruceniVyber }, since2017 && (here || file == "U"));
  // A tick kept on a disabled box would come back with the next appeal that allows a PDF.
  if (!btnPDF.Enabled()) chkElPodpis.SetChecked(false);
  // Hidden buttons are left out because MayStopProceedings may query the database.
  if (btnUsneZastavRizeni.Visible()) btnUsneZastavRizeni.SetEnabled(shown && MayStopProceedings());
}

// The appeal had a defect, the appellant was called to remove it, and he did not, or he has withdrawn the appeal.
bool DecisionPrintCommands::MayStopProceedings() {
  if (!(*appeal_)["UPZPETVZETI"].AsFlag() && !(*appeal_)["UPMAVADY"].AsFlag()) return false;
  // The nvl lets a row with no VADAPREDODV through; a bare null <> 'A' is not true in SQL and
  // would drop it. One 'A' among the three defect columns is enough.
  return Value(R"(
    select count(*) from UZADOSTI z join DORUCOVANI d on d.ID_ZADOSTI = z.ID
     where z.UIDENT = :ID and z.TYP = 'P' and 'A' in (z.VADAPODPIS, z.VADADUVODY, z.VADAPLNAMOC)
       and nvl(z.VADAPREDODV, 'N') <> 'A' and d.TYPSOUBORU = 'VYZVOO' and d.STAV is null and d.STORNO = 'N'
       and not )" + MendedByAnother("z"),
               { { "ID", (*appeal_)["UPUIDENT"].AsInt() } })
             .toInt() > 0;
}

bool DecisionPrintCommands::HasSigningToken() {
  int slot = kNoToken;
  if (FindTokenSlot("SAFENET", slot) == 1 && slot != kNoToken) {
    // TokenSlot is shared with the printing and is written only after a successful search, so a
    // failed one leaves the earlier value.
    TokenSlot = slot;
    return true;
  }
  ShowMsg(
      "Není možné podepsat PDF, program nenalezl elektronický klíč v počítačí. Zrušte zaškrtnutí u volby pro elektronický podpis a zopakujte akci.");
  return false;
}

void DecisionPrintCommands::Print(ReportOutput output, bool separateExemplars) {
  if (!appeal_ || !appeal_->Active() || appeal_->Empty()) return;
  if ((*appeal_)["UPIRNENI"].AsFlag()) {
    ShowMsg("Nejedná se o odvolání, nelze tisknout rozhodnutí.");
    return;
  }
  if (Variant().Appeals.AsksWhoSigns && !CheckDataBoxesForDocument({ .DocumentType = "ROZHOD" })) return;
  // The tick for signing counts for a PDF alone; a preview with the box ticked is requested
  // unsigned.
  AppealDecisionPrint print{ .Appeal = (*appeal_)["UPID"].AsInt(),
                             .Output = output,
                             .SeparateExemplars = separateExemplars,
                             .SignPdf = output == ReportOutput::Pdf && chkElPodpis.Checked() };
  // The key is looked for before the dialog, so that the user does not fill it in for nothing.
  if (print.SignPdf && !HasSigningToken()) return;
  const int token = TokenSlot;
  if (!AskHowToPrint((*appeal_)["UPUIDENT"].Text(), print)) return;
  if (print.SignPdf) TokenSlot = token;  // the dialog has its own choice of signing, which is not offered here
  if (PrintAppealDecisions(print) && output == ReportOutput::Pdf && DocumentsChanged) DocumentsChanged();
}

void DecisionPrintCommands::Export(int wordProcessor) {
  if (CreateWordProcessor(wordProcessor) != 0) Print(ReportOutput::Document);
}
