/*
 * Asks for the electronic signature of a bulk action in a window built around a SignaturePanel.
 * The panel is loaded for the document type, and ShowBulkSignatureDialog takes the choice from it
 * only after OK; any other way out gives an empty optional.
 */
#include "domain/documents/bulk/signature_options.h"

#include "domain/documents/signing/signature_panel.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

namespace {
struct TFHromElPodpis : TVanteroForm {
  SignaturePanel Signature;
  UI(TButton, btnBtnOK, btnBtnCancel)
  explicit TFHromElPodpis(const QString& documentType);
};
}  // namespace

TFHromElPodpis::TFHromElPodpis(const QString& documentType) : TVanteroForm("FHromElPodpis", "Elektronický podpis") {
  Body({ Signature.Layout(), Buttons({ Signature.btn2 }, { btnBtnOK("&OK"), btnBtnCancel("&Návrat") }) }, 560);
  SetFixedSize(true);
  AsksAtEscape = false;
  btnBtnOK.ModalResult = mrOk;
  btnBtnCancel.ModalResult = mrCancel;
  // Set before Load, so that a change reported while loading already reaches the button.
  Signature.OnChange = [this] { btnBtnOK.SetEnabled(Signature.Complete()); };
  Signature.Load(documentType);
}

std::optional<KeyFileChoice> ShowBulkSignatureDialog(const QString& documentType) {
  TFHromElPodpis window(documentType);
  if (window.ShowModal() != mrOk) return {};
  return window.Signature.Take();
}

static const Picture picture("FHromElPodpis", [](const QString& key) { return new TFHromElPodpis(key); });
