// The groups of controls that all kinds of the print dialog share. The dialogs of decisions and
// invitations take the one of the PDF.
#pragma once
#include "domain/documents/signing/sign_settings.h"
#include "domain/letters/options/letter_options.h"
#include "domain/letters/options/signatory.h"
#include "shell/base_window.h"

struct PersonBand {  // "Vyřizuje" and "Za správnost"
  TGroupBox Box;
  TRadioButton ByParameter, Referent, User, Other, Nobody, FromToken;  // the hints of the first three are their names
  TEdit Name;

  PersonBand(const QString& name, int number);
  Item Layout(const QString& caption);
  void Offer(const QString& byParameter, const QString& referent, const QString& user);
  void Choose(HandlerChoice choice, const QString& text = {});
  void OfferToken(bool offered);
  HandlerChoice Choice() const;
  QString Text() const { return FromToken.Checked() ? kNameFromToken : Name.Text(); }

 private:
  void ShowName();
};

struct SignerBand {
  UI(TGroupBox, pPodpis)
  UI(TRadioButton, rbPodpisRef, rbPodpisDekan, rbPodpisVz, rbPodpisProDekan)
  UI(TLabel, txtPodpisDekan)
  UI(TEdit, eProdekanVL, eFunkceVL, eFunkceA)
  UI(TSpeedButton, bPodpis)
  QString Faculty, RecordReferent;  // whose officers sign; the code of the record's referent
  bool OfTemplate = false;
  std::function<QString()> PrintDate;
  std::function<bool()> English;
  TUdaje Deputy;  // the one chosen last; he comes back with either kind of deputy

  Item Layout();
  void Apply();  // shows who signs in the chosen way
  void FollowDate();
  bool Check(bool forRector);  // whether the dialog may close
  void Read(LetterOptions& options) const;

 private:
  void Show(const TUdaje& signer);
  void ChooseDeputy();
  TUdaje shown_, dean_;
  QString referent_;
};

struct PdfBand {
  UI(TGroupBox, pnlVlastnostiPDF)
  UI(TPanel, pKlic)
  UI(TCheckBox, chkPecet, chbElToken, chbElPodpis, chkHesloPodpisu, chbStranka, chkPripojitPDF)
  UI(TLabel, lblelToken, lblPripojitPDF)
  UI(TEdit, eElPodpis, edtHeslo)
  UI(TSpeedButton, btnPodpis, btnSaveElPodpis, btnPripojitPDF)
  std::function<void()> TokenChanged;

  Item Layout();
  void Load(const QString& documentType);
  bool Check();
  void Read(LetterOptions& options);

 private:
  SignControls Controls() {
    return { chbElPodpis, eElPodpis, chkHesloPodpisu, edtHeslo, chbElToken, lblelToken, &chkPecet };
  }
  void KeepOnly(TCheckBox& way);
  QString attached_;
};
