/*
 * Asks in a modal dialog which exam term or which part of the exam is to be exported, and returns
 * an empty optional when the user leaves without OK. The radio group steers the rest: its last
 * item opens the code field, and OK then insists on a code that passes the check.
 */
#include "programs/applicant/statistics/label_export_choice.h"

#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_bindings.h"
#include "shell/base_window.h"
#include "shell/program_pictures.h"

namespace {
struct TFVyberBT : TVanteroForm {
  UI(TRadioGroup, RGPro)
  UI(TLabel, LCastZk)
  UI(TEdit, eCastZk, eNazevCasti)
  UI(TBitBtn, btCastZk)
  UI(TButton, bOK, bNavrat)

  TFVyberBT();
  bool OfPart() const { return RGPro.ItemIndex() == kExamTerms; }

 private:
  void bOKClick(TComponent*);
};

TFVyberBT::TFVyberBT() : TVanteroForm("FVyberBT", "Parametry tisku") {
  Body({ RGPro(" Exportovat položku "),
         Lines({ { LCastZk("Část zkoušky"), Coded(eCastZk, eNazevCasti, btCastZk) } }),
         Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) },
       440);
  RGPro.SetItems({ "Zkouška 1", "Zkouška 2", "Zkouška 3", "Zkouška 4", "Zápis", "Část zkoušky" });
  BindCodeList(
      { .Table = "UZKCASTI", .CodeEdit = &eCastZk, .NameEdit = &eNazevCasti, .Picker = &btCastZk, .Required = true });
  RGPro.OnClick = [this](TComponent*) { SetEnabled({ LCastZk, eCastZk, btCastZk }, OfPart()); };
  RGPro.SetItemIndex(0);
  ON(bOK, Click);
}

void TFVyberBT::bOKClick(TComponent*) {
  // With a term chosen the code is not checked, so an empty one does not hold up OK. When the
  // check fails, ModalResult stays unset and the dialog remains open.
  if (!OfPart() || CheckCodeListBinding(btCastZk, "část zkoušky")) ModalResult = mrOk;
}
}  // namespace

std::optional<LabelExportItem> AskLabelExportItem() {
  TFVyberBT dialog;
  if (dialog.ShowModal() != mrOk) return {};
  if (dialog.OfPart()) return LabelExportItem{ .Part = dialog.eCastZk.Text().trimmed() };
  // Item 0 gives Term 1, and item 4, "Zápis", gives Term 5.
  return LabelExportItem{ .Term = dialog.RGPro.ItemIndex() + 1 };
}

static const PictureIn picture('U', "FVyberBT", [](const QString&) { return new TFVyberBT; });
