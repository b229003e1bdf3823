// The controls in which a window asks how its documents are signed: by a key file, the token or the seal.
#pragma once
#include "domain/documents/bulk/signature_options.h"
#include "domain/documents/signing/sign_settings.h"
#include "platform/ui/forms.h"

struct SignaturePanel {  // a member of the window
  UI(TCheckBox, chkElPodpis, chkHesloPodpisu, chkelToken, chkPecet)
  UI(TEdit, edtPodpis, edtHeslo)
  UI(TLabel, lblelToken)
  UI(TSpeedButton, btnPodpis)
  UI(TButton, btn2)  // remembers the key file; the window places it
  std::function<void()> OnChange;

  SignaturePanel();
  Item Layout();
  void Load(const QString& documentType);  // begins a run of signing
  bool Complete() const;                   // a way is chosen, with all that it needs
  KeyFileChoice Take();                    // sets SigningMode and TokenSlot

 private:
  void WayClick(TComponent* sender);
  void Changed();
  const SignControls group_{ chkElPodpis, edtPodpis, chkHesloPodpisu, edtHeslo, chkelToken, lblelToken, &chkPecet };
};
