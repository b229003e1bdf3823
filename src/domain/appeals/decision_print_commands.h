// The buttons that make the decision on the appeal shown: preview, print, PDF, word processor, and the resolution that
// stops the proceedings. Both windows with an appeal have them below the justification.
#pragma once
#include "platform/ui/forms.h"

class Dataset;
enum class ReportOutput;

struct DecisionPrintCommands {  // a base of the window
  UI(TPanel, pnlTlacitkaExportu)
  UI(TButton, btnNahledROZH, btnTiskNahledu, btnPDF, btnExportWord, btnExportOpenOffice, btnUsneZastavRizeni)
  UI(TSpeedButton, btnDoruceniVyber)
  UI(TCheckBox, chkElPodpis)
  UI(TPopupMenu, pmROZHOD)

  std::function<void()> DocumentsChanged;  // a PDF was stored with the application

  DecisionPrintCommands();
  Item DecisionPrintButtons();

  // The rows of UPREZKUM and PREZKUMY that the window shows.
  void ConnectDecisionPrints(Dataset& appeal, Dataset& application);
  void UpdatePdfButtons();  // another appeal was opened, saved, or the role changed

 private:
  void Print(ReportOutput output, bool separateExemplars = false);
  void Export(int wordProcessor);
  bool HasSigningToken();
  bool MayStopProceedings();

  Dataset* appeal_ = nullptr;
  Dataset* application_ = nullptr;
};
