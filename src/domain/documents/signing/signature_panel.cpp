/*
 * Lets the user choose one of three ways to sign and hands the choice to the signing code. Load
 * begins the run and fills the controls; after that each click or edit ends in Changed, which
 * enables what belongs to the chosen way and tells the window through OnChange. The window can
 * then ask Complete whether to go on, and Take moves the choice into SigningMode and TokenSlot,
 * which the signer reads.
 */
#include "domain/documents/signing/signature_panel.h"

#include <QFileInfo>

#include "domain/documents/signing/signing_token.h"
#include "shell/faculty_parameters.h"

SignaturePanel::SignaturePanel() {
  edtPodpis.SetFieldLabel("Soubor s certifikátem");
  edtHeslo.SetFieldLabel("Heslo");
  edtHeslo.SetPassword(true);
  btnPodpis.SetSymbol(Symbol::Open);
  btnPodpis.SetHint("Vybere soubor s certifikátem");
  btn2.SetText("&Uložit");
  btn2.SetHint("Uloží informace o elektronickém podpisu");
  // Only these three boxes may use WayClick, which casts its sender to a TCheckBox. The other
  // controls just refresh the state.
  chkElPodpis.OnClick = chkelToken.OnClick = chkPecet.OnClick = DO(WayClick);
  chkHesloPodpisu.OnClick = edtPodpis.OnChange = edtHeslo.OnChange = [this](TComponent*) { Changed(); };
  btnPodpis.OnClick = [this](TComponent*) {
    TOpenDialog dialog;
    dialog.Filter = "Vše (*.*)|*.*|Elektronický podpis (*.pfx)|*.pfx";
    dialog.DefaultExt = "pfx";
    if (dialog.Execute()) edtPodpis.SetText(dialog.FileName);
  };
  btn2.OnClick = [this](TComponent*) { SaveSignSettings(group_); };
}

Item SignaturePanel::Layout() {
  return Col(
      { Grid(2, { chkElPodpis("Elektronicky podepsat &PDF"), Row({ Fill(edtPodpis), btnPodpis }),
                  chkHesloPodpisu("&Heslovat elektronický podpis"), edtHeslo }),
        Row({ chkelToken("&Elektronický podpis"), lblelToken("(Nedostupné - v PC je víc jak jeden klíč)"), Spring }),
        chkPecet("E&lektronická pečeť") });
}

void SignaturePanel::Load(const QString& documentType) {
  SetEnabled({ chkElPodpis, btn2 }, !GetFacultyParams().pmPodpisJenomZKlice);
  LoadSignSettings(documentType, group_);
  // Brings the enabled states in line with the loaded values.
  Changed();
}

// The three ways exclude each other.
void SignaturePanel::WayClick(TComponent* sender) {
  // Ticking one way clears the other two, while unticking it leaves none chosen.
  if (static_cast<TCheckBox*>(sender)->Checked()) {
    for (TCheckBox* way : { &chkElPodpis, &chkelToken, &chkPecet }) way->SetChecked(way == sender);
    // The seal needs no key file, so a path or password typed before is dropped.
    if (sender == &chkPecet) {
      edtPodpis.SetText({});
      edtHeslo.SetText({});
      chkHesloPodpisu.SetChecked(false);
    }
  }
  Changed();
}

void SignaturePanel::Changed() {
  const bool keyFile = chkElPodpis.Checked();
  SetEnabled({ edtPodpis, btnPodpis, chkHesloPodpisu }, keyFile);
  edtHeslo.SetEnabled(keyFile && chkHesloPodpisu.Checked());
  if (OnChange) OnChange();
}

// A visible lblelToken means that the token can't be used, so its box alone isn't enough. A key
// file must exist, and a ticked password box needs a text. The file isn't opened here, so a wrong
// password only shows when signing.
bool SignaturePanel::Complete() const {
  return (chkelToken.Checked() && !lblelToken.Visible()) || chkPecet.Checked() ||
         (chkElPodpis.Checked() && QFileInfo(edtPodpis.Text()).isFile() &&
          (!chkHesloPodpisu.Checked() || !edtHeslo.Text().isEmpty()));
}

KeyFileChoice SignaturePanel::Take() {
  SigningMode = ChosenSigningMode(group_);
  // Also makes the default of PdfToSign::Token false, so that a document without a key file isn't
  // signed with a token found by Load.
  if (SigningMode != kSignWithToken) TokenSlot = kNoToken;
  // For the token and the seal the choice is empty, and SigningMode alone tells them apart.
  if (SigningMode != kSignWithKeyFile) return {};
  return { edtPodpis.Text(), chkHesloPodpisu.Checked() ? edtHeslo.Text() : QString() };
}
