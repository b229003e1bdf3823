/*
 * Runs the parts that the kinds of the print dialog share: picking a named person, picking who
 * signs, and sealing or signing a PDF. Click handlers keep each band consistent and end in
 * ShowName, Apply or KeepOnly. For the signer and the PDF, Layout wires the handlers, Check
 * decides whether the dialog may close, and Read copies the answers into LetterOptions. PrintDate,
 * English and TokenChanged must be set before anything calls them, as an empty std::function
 * throws.
 */
#include "domain/letters/options/print_dialog_bands.h"

#include <QFileInfo>

#include "common/forms/zoom_and_forms.h"
#include "common/text/text_functions.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/services/web_application/web_requests.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"

// The name and number go into the names of the controls, so two bands can stand in one window:
// "Vyrizuje" and 1 give the box "pVyrizujeVP" and the button "rbDleParamVP1".
PersonBand::PersonBand(const QString& name, int number)
    : Box("p" + name + "VP"),
      ByParameter(QString("rbDleParamVP%1").arg(number)),
      Referent(QString("rbReferentVP%1").arg(number)),
      User(QString("rbOsobaVP%1").arg(number)),
      Other(QString("rbJineVP%1").arg(number)),
      Nobody(QString("rbNevyplnVP%1").arg(number)),
      FromToken(QString("rbDleTokenuVP%1").arg(number)),
      Name("e" + name + "VP") {
  for (TRadioButton* button : { &ByParameter, &Referent, &User, &Other, &Nobody, &FromToken })
    button->OnClick = [this](TComponent*) { ShowName(); };
  FromToken.SetEnabled(false);
}

Item PersonBand::Layout(const QString& caption) {
  Name.SetFieldLabel(caption);
  Name.SetMinWidth(180);
  return In(Box(caption), { ByParameter("Dle parametru"), Referent("Referent"), User("Přihlášena osoba"), Other("Jiné"),
                            Nobody("Nevyplňovat"), FromToken("Dle el. tokenu"), Name, Spring });
}

// The hints double as the store of the names, from which ShowName fills the field. It runs at once
// because the button already checked may have got a new name.
void PersonBand::Offer(const QString& byParameter, const QString& referent, const QString& user) {
  ByParameter.SetHint(byParameter);
  Referent.SetHint(referent);
  User.SetHint(user);
  ShowName();
}

// Other is not in the loop, so what the user typed survives picking it.
void PersonBand::ShowName() {
  Name.SetEnabled(Other.Checked());
  for (TRadioButton* button : { &ByParameter, &Referent, &User, &Nobody, &FromToken }) {
    if (button->Checked()) Name.SetText(button->Hint);
  }
}

// The token has no HandlerChoice of its own: it travels as Other with the text kNameFromToken, and
// Choice and Text give back the same pair. When no token is on offer, such a choice falls back to
// ByParameter.
void PersonBand::Choose(HandlerChoice choice, const QString& text) {
  if (choice == HandlerChoice::Other && text == kNameFromToken)
    return (FromToken.Enabled() ? FromToken : ByParameter).SetChecked(true);
  // The number of the choice is the index, so the order here must follow the enumerators of
  // HandlerChoice.
  std::array{ &ByParameter, &Referent, &User, &Other, &Nobody }[size_t(choice)]->SetChecked(true);
  if (choice == HandlerChoice::Other) Name.SetText(text);
}

void PersonBand::OfferToken(bool offered) {
  // The choice moves away first, or the band would be left on a button that can no longer be
  // picked.
  if (!offered && FromToken.Checked()) ByParameter.SetChecked(true);
  FromToken.SetEnabled(offered);
}

HandlerChoice PersonBand::Choice() const {
  if (ByParameter.Checked()) return HandlerChoice::ByParameter;
  if (Referent.Checked()) return HandlerChoice::Referent;
  if (User.Checked()) return HandlerChoice::User;
  return Nobody.Checked() ? HandlerChoice::Nobody : HandlerChoice::Other;
}

Item SignerBand::Layout() {
  for (TEdit* edit : { &eProdekanVL, &eFunkceVL, &eFunkceA }) edit->SetMaxLength(60);
  for (TRadioButton* kind : { &rbPodpisRef, &rbPodpisDekan, &rbPodpisVz, &rbPodpisProDekan })
    kind->OnClick = [this](TComponent*) { Apply(); };
  bPodpis.SetSymbol(Symbol::Person);
  bPodpis.SetHint("Výběr osoby pro podpis");
  bPodpis.SetTabStop(true);
  bPodpis.OnClick = [this](TComponent*) { ChooseDeputy(); };
  rbPodpisVz.SetVisible(false);
  txtPodpisDekan.SetAccelerator(false);
  return In(pPodpis("Podpis:"),
            { rbPodpisRef("Podpis studijního referenta"), rbPodpisDekan("Podpis děkan/rektor"),
              rbPodpisVz("Podpis děkan/rektor - v. z. proděkan/prorektor"), txtPodpisDekan,
              rbPodpisProDekan("Podpis proděkan/prorektor"),
              Lines({ { Label("Jméno:"), Row({ Fill(eProdekanVL), bPodpis }) },
                      { Label("Funkce CZ:"), eFunkceVL },
                      { Label("Funkce EN:"), eFunkceA } }),
              Spring });
}

// The fields take the three texts only; Oident, FOd and FDo stay in shown_, where Check and Read
// find them.
void SignerBand::Show(const TUdaje& signer) {
  shown_ = signer;
  eProdekanVL.SetText(signer.Jmeno);
  eFunkceVL.SetText(signer.Fce);
  eFunkceA.SetText(signer.FceA);
}

// Brings the whole band in line with the checked button. The dean is looked up for rbPodpisVz as
// well, because Read then needs his code beside that of the deputy.
void SignerBand::Apply() {
  const bool deputy = rbPodpisProDekan.Checked() || rbPodpisVz.Checked();
  SetEnabled({ eProdekanVL, eFunkceVL, eFunkceA, bPodpis }, deputy);
  txtPodpisDekan.SetVisible(rbPodpisVz.Checked());
  if (rbPodpisDekan.Checked() || rbPodpisVz.Checked()) {
    dean_ = DeanOf(Faculty, PrintDate());
    txtPodpisDekan.SetText(dean_.Jmeno);
    rbPodpisDekan.SetHint(dean_.Jmeno + " - " + dean_.Fce);
  }
  if (!rbPodpisRef.Checked()) return Show(deputy ? Deputy : dean_);
  const ReferentSigner referent = ReferentWhoSigns({ RecordReferent, English(), OfTemplate });
  referent_ = referent.Code;
  Show(referent.Who);
}

void SignerBand::ChooseDeputy() {
  // The code goes between asterisks, so 123 becomes *123*; with no code the text stays empty
  // instead of turning into two asterisks.
  const QString current = shown_.Oident.isEmpty() ? QString() : "*" + shown_.Oident + "*";
  if (!ChooseSignatory({ .Faculty = Faculty, .Kind = '2', .PrintDate = PrintDate(), .PreselectIds = current })) return;
  // Kept apart from shown_, so that Apply can bring him back after the user has tried the dean or
  // the referent.
  Deputy = SignatoryData;
  Show(Deputy);
  eProdekanVL.SetFocus();  // Enter confirms the dialog from there
}

// Replaces the dean when another one belongs to the print date. The new one stays in a local until
// the user agrees, and Apply then looks him up again and sets dean_ and the fields together. An
// empty name is filled without asking.
void SignerBand::FollowDate() {
  if (!UsesSignatoryTable || !rbPodpisDekan.Checked()) return;
  const TUdaje dean = DeanOf(Faculty, PrintDate());
  if (dean.Oident == shown_.Oident) return;
  if (eProdekanVL.Text().isEmpty() ||
      AskYesNo("Vybraná osoba pro podpis nemá k datu tisku (" + PrintDate() +
                   ") platné funkční období.\r\nBude nastavena osoba odpovídající datu tisku\r\n(" + dean.Jmeno +
                   ").\r\nMám pokračovat",
               true))
    Apply();
}

// The flag forRector changes only the wording of the last warning. A name made of spaces counts as
// empty.
bool SignerBand::Check(bool forRector) {
  if (rbPodpisRef.Checked()) return true;
  if (eProdekanVL.Text().trimmed().isEmpty()) {
    if (rbPodpisDekan.Checked())
      ShowWarning("Doplňte " + Quoted(rbPodpisDekan.Caption()));
    else if (rbPodpisVz.Checked())
      ShowWarning("Doplňte osobu v zastoupení\r\n(" + Quoted(rbPodpisVz.Caption()) + ")");
    else if (forRector)
      ShowWarning("Doplňte\r" + Quoted("Podpis prorektor - v zastoupení"));
    else
      ShowWarning("Doplňte " + Quoted(rbPodpisProDekan.Caption()));
    // The name is disabled while the dean signs, so the focus then goes to his button.
    ShowAndFocus(eProdekanVL.Enabled() ? static_cast<TControl*>(&eProdekanVL) : &rbPodpisDekan);
    return false;
  }
  if (!UsesSignatoryTable || CheckSignatory({ Faculty, shown_.Oident, PrintDate(), shown_.FOd, shown_.FDo }))
    return true;
  ShowAndFocus(&bPodpis);
  return false;
}

// Signer gets the texts as they stand in the fields, Signature the codes. Both kinds of deputy
// become Named in the first; the second tells them apart, ForDean carrying two codes and ViceDean
// one.
void SignerBand::Read(LetterOptions& options) const {
  LetterSigner& signer = options.Signer;
  signer.Kind = rbPodpisDekan.Checked() ? SignerKind::Dean
                : rbPodpisRef.Checked() ? SignerKind::Referent
                                        : SignerKind::Named;
  signer.Name = eProdekanVL.Text();
  signer.Function = eFunkceVL.Text();
  signer.FunctionEn = eFunkceA.Text();
  if (rbPodpisRef.Checked())
    options.Signature = { .Kind = SignatureChoice::Referent, .RefPersonId = ReferentPersonId(referent_) };
  else if (rbPodpisDekan.Checked())
    options.Signature = { .Kind = SignatureChoice::Dean, .DeanCode = shown_.Oident };
  else if (rbPodpisVz.Checked())
    options.Signature = { .Kind = SignatureChoice::ForDean, .DeanCode = dean_.Oident, .ViceDeanCode = shown_.Oident };
  else
    options.Signature = { .Kind = SignatureChoice::ViceDean, .ViceDeanCode = shown_.Oident };
}

Item PdfBand::Layout() {
  for (TCheckBox* way : { &chkPecet, &chbElToken, &chbElPodpis })
    way->OnClick = [this, way](TComponent*) { KeepOnly(*way); };
  edtHeslo.SetPassword(true);
  edtHeslo.OnChange = [this](TComponent*) { chkHesloPodpisu.SetChecked(!edtHeslo.Text().isEmpty()); };
  btnPodpis.SetSymbol(Symbol::Open);
  btnPodpis.SetHint("Vybrat soubor s elektronickým podpisem");
  btnPodpis.OnClick = [this](TComponent*) {
    TOpenDialog dialog;
    dialog.DefaultExt = "pfx";
    dialog.Filter = "Vše (*.*)|*.*|Elektronický podpis (*.pfx)|*.pfx";
    if (dialog.Execute()) eElPodpis.SetText(dialog.FileName);
  };
  btnSaveElPodpis.SetSymbol(Symbol::Save);
  btnSaveElPodpis.SetHint("Uloží informace o elektronickém podpisu");
  btnSaveElPodpis.OnClick = [this](TComponent*) { SaveSignSettings(Controls()); };
  btnPripojitPDF.SetSymbol(Symbol::Open);
  btnPripojitPDF.SetHint("Vybrat soubor PDF");
  btnPripojitPDF.SetEnabled(false);
  btnPripojitPDF.OnClick = [this](TComponent*) {
    attached_ = DefaultIfEmpty(ChooseAttachmentPdf(), attached_);
    lblPripojitPDF.SetText(QFileInfo(attached_).fileName());
  };
  // Ticking and unticking both drop the file, so Read can pass attached_ on without asking the
  // box.
  chkPripojitPDF.OnClick = [this](TComponent*) {
    btnPripojitPDF.SetEnabled(chkPripojitPDF.Checked());
    attached_.clear();
    lblPripojitPDF.SetText({});
  };
  lblPripojitPDF.SetAccelerator(false);
  return In(pnlVlastnostiPDF("Vlastnosti PDF :"),
            { Row({ Col({ chkPecet("Elektronická pečeť"), chbElToken("Elektronický podpis"),
                          lblelToken("(Nedostupné - v PC je víc jak jeden klíč)"),
                          chbStranka("Oboustranný tisk (platí pro tvorbu PDF)"),
                          Row({ chkPripojitPDF("Připojit PDF soubor z disku"), btnPripojitPDF, lblPripojitPDF, Spring }),
                          Spring }),
                    Fill(In(pKlic, { Row({ chbElPodpis("Elektronicky podepsat ze souboru"), Spring,
                                           chkHesloPodpisu("Heslovat elektronický podpis") }),
                                     Lines({ { Label("Soubor:"), Row({ Fill(eElPodpis), btnPodpis }) },
                                             { Label("Heslo:"), Row({ Fill(edtHeslo), btnSaveElPodpis }) } }),
                                     Spring })) }) });
}

// A seal, a token and a key file exclude each other.
void PdfBand::KeepOnly(TCheckBox& way) {
  // Only a box that has just been ticked clears the others. Should clearing one fire its own
  // handler, that call finds its box empty and skips the loop, so the handlers cannot chase each
  // other.
  if (way.Checked()) {
    for (TCheckBox* other : { &chkPecet, &chbElToken, &chbElPodpis }) {
      if (other != &way) other->SetChecked(false);
    }
  }
  if (chkPecet.Checked()) {
    eElPodpis.SetText({});
    edtHeslo.SetText({});
  }
  SetEnabled({ eElPodpis, btnPodpis, edtHeslo, chkHesloPodpisu }, chbElPodpis.Checked());
  TokenChanged();
}

// The order matters: the stored settings come first, then the ways whose controls are hidden are
// unticked, and KeepOnly last sets what is enabled. The group must have its final visibility
// before this call. If a key file was stored along with a seal or a token, the key file wins.
void PdfBand::Load(const QString& documentType) {
  LoadSignSettings(documentType, Controls());
  pKlic.SetVisible(!GetFacultyParams().pmPodpisJenomZKlice);
  if (!pnlVlastnostiPDF.Visible()) chbElToken.SetChecked(false);
  if (!pnlVlastnostiPDF.Visible() || !pKlic.Visible()) chbElPodpis.SetChecked(false);
  KeepOnly(chbElPodpis);
}

bool PdfBand::Check() {
  if (!chbElPodpis.Checked()) return true;
  if (eElPodpis.Text().isEmpty())
    ShowWarning("Pro tvorbu podepsaného PDF je nutné nastavit cestu k elektronickému podpisu");
  else if (!QFileInfo::exists(eElPodpis.Text()))
    ShowWarning("Není možné pokračovat, soubor s elektronickým podpisem nebyl nalezen");
  else
    return true;
  return false;
}

void PdfBand::Read(LetterOptions& options) {
  options.Duplex = chbStranka.Checked();
  options.AttachPdf = attached_;
  options.KeyFile = chbElPodpis.Checked() ? eElPodpis.Text() : QString();
  // A password leaves the dialog only together with a key file.
  options.KeyPassword = options.KeyFile.isEmpty() ? QString() : edtHeslo.Text();
  if (!chbElToken.Checked()) TokenSlot = kNoToken;
  // A preview leaves the global SigningMode as it was, so options.Action must be set before this
  // call.
  if (options.Action != LetterAction::Preview) SigningMode = ChosenSigningMode(Controls());
}
