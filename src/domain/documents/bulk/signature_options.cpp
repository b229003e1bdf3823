#include "domain/documents/bulk/signature_options.h"

#include <QFileInfo>

#include "domain/documents/signing/sign_settings.h"
#include "domain/documents/signing/signing_token.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"

namespace {
struct TFHromElPodpis : TVanteroForm {
  UI(TCheckBox, chkElPodpis, chkHesloPodpisu, chkelToken, chkPecet)
  UI(TEdit, edtPodpis, edtHeslo)
  UI(TLabel, lblelToken)
  UI(TSpeedButton, btnPodpis)
  UI(TButton, btn2, btnBtnOK, btnBtnCancel)
  const SignControls Group{ chkElPodpis, edtPodpis, chkHesloPodpisu, edtHeslo, chkelToken, lblelToken, &chkPecet };
  explicit TFHromElPodpis(const QString& documentType);

 private:
  void WayClick(TComponent* sender);
  void btnPodpisClick(TComponent*);
  void RefreshTlacitek(TComponent* = nullptr);
};
}  // namespace

TFHromElPodpis::TFHromElPodpis(const QString& documentType) : TVanteroForm("FHromElPodpis", "Elektronický podpis") {
  Body({ Grid(2, { chkElPodpis("Elektronicky podepsat &PDF"), Row({ Fill(edtPodpis), btnPodpis }),
                   chkHesloPodpisu("&Heslovat elektronický podpis"), edtHeslo }),
         Row({ chkelToken("&Elektronický podpis"), lblelToken("(Nedostupné - v PC je víc jak jeden klíč)"), Spring }),
         chkPecet("E&lektronická pečeť"), Buttons({ btn2("&Uložit") }, { btnBtnOK("&OK"), btnBtnCancel("&Návrat") }) },
       560);
  SetFixedSize(true);
  AsksAtEscape = false;
  edtPodpis.SetFieldLabel("Soubor s certifikátem");
  edtHeslo.SetFieldLabel("Heslo");
  edtHeslo.SetPassword(true);
  btnPodpis.SetSymbol(Symbol::Open);
  btnPodpis.SetHint("Vybere soubor s certifikátem");
  btn2.SetHint("Uloží informace o elektronickém podpisu");
  btnBtnOK.ModalResult = mrOk;
  btnBtnCancel.ModalResult = mrCancel;
  chkElPodpis.OnClick = chkelToken.OnClick = chkPecet.OnClick = DO(WayClick);
  chkHesloPodpisu.OnClick = edtPodpis.OnChange = edtHeslo.OnChange = DO(RefreshTlacitek);
  ON(btnPodpis, Click);
  btn2.OnClick = [this](TComponent*) { SaveSignSettings(Group); };
  SetEnabled({ chkElPodpis, btn2 }, !GetFacultyParams().pmPodpisJenomZKlice);
  LoadSignSettings(documentType, Group);
  RefreshTlacitek();
}

// The three ways exclude each other.
void TFHromElPodpis::WayClick(TComponent* sender) {
  if (static_cast<TCheckBox*>(sender)->Checked()) {
    for (TCheckBox* way : { &chkElPodpis, &chkelToken, &chkPecet }) way->SetChecked(way == sender);
    if (sender == &chkPecet) {
      edtPodpis.SetText({});
      edtHeslo.SetText({});
      chkHesloPodpisu.SetChecked(false);
    }
  }
  RefreshTlacitek();
}

void TFHromElPodpis::btnPodpisClick(TComponent*) {
  TOpenDialog dialog;
  dialog.Filter = "Vše (*.*)|*.*|Elektronický podpis (*.pfx)|*.pfx";
  dialog.DefaultExt = "pfx";
  if (dialog.Execute()) edtPodpis.SetText(dialog.FileName);
}

void TFHromElPodpis::RefreshTlacitek(TComponent*) {
  const bool keyFile = chkElPodpis.Checked();
  SetEnabled({ edtPodpis, btnPodpis, chkHesloPodpisu }, keyFile);
  edtHeslo.SetEnabled(keyFile && chkHesloPodpisu.Checked());
  btnBtnOK.SetEnabled(
      (chkelToken.Checked() && !lblelToken.Visible()) || chkPecet.Checked() ||
      (keyFile && QFileInfo(edtPodpis.Text()).isFile() && (!chkHesloPodpisu.Checked() || !edtHeslo.Text().isEmpty())));
}

std::optional<KeyFileChoice> ShowBulkSignatureDialog(const QString& documentType) {
  TFHromElPodpis window(documentType);
  if (window.ShowModal() != mrOk) return {};
  SigningMode = ChosenSigningMode(window.Group);
  if (SigningMode != kSignWithToken) TokenSlot = kNoToken;
  if (SigningMode != kSignWithKeyFile) return KeyFileChoice();
  return KeyFileChoice{ window.edtPodpis.Text(),
                        window.chkHesloPodpisu.Checked() ? window.edtHeslo.Text() : QString() };
}

static const Picture picture("FHromElPodpis", [](const QString& key) { return new TFHromElPodpis(key); });
