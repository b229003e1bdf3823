#include "programs/student/record/regular_scholarships.h"

#include "common/sql/row_helpers.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

QString FindFirstRegularScholarship(int study) {
  Query first;
  first.SetSql("select Min(ROKMES) MESIC from STIP where SIDENT = :STUDY");
  first.Params["STUDY"].Value = study;
  first.Open();
  return first["MESIC"].Text();
}

namespace {
struct TFObdobi : TVanteroForm {
  UI(TLabel, LObdobi)
  UI(TEdit, EObdobi)
  UI(TButton, BOK, BCancel)
  TFObdobi() : TVanteroForm("FObdobi", "Pravidelná stipendia") {
    Body({ Label("Pravidelná stipendia od zadaného měsíce (včetně) budou smazána."),
           Row({ LObdobi("Zadejte období:"), EObdobi, Spring }), Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) });
    LObdobi.SetFocusControl(EObdobi);
    EObdobi.SetMaxLength(6);
    BCancel.ModalResult = mrCancel;
    BOK.OnClick = [this](TComponent*) {
      const int month = EObdobi.Text().right(2).toInt();
      if (EObdobi.Text().size() == 6 && EObdobi.Text().toInt() > 190000 && month >= 1 && month <= 12) {
        ModalResult = mrOk;
      } else {
        ShowMsgAndFocus(EObdobi, "Období se zadává jako rok a měsíc, například 202701.");
      }
    };
  }
};
}  // namespace

std::optional<QString> AskScholarshipEnd(const QString& offered) {
  TFObdobi window;
  window.EObdobi.SetText(offered);
  if (window.ShowModal() != mrOk) return {};
  return window.EObdobi.Text();
}

void DeleteRegularScholarships(int study, const QString& fromMonth) {
  Query remove;
  remove.SetSql("delete from STIP where SIDENT = :STUDY and ROKMES >= :MONTH");
  remove.Params["STUDY"].Value = study;
  remove.Params["MONTH"].Value = fromMonth;
  remove.Execute();
}

static const Picture picture("FObdobi", [](const QString&) {
  auto* window = new TFObdobi;
  window->EObdobi.SetText("202701");
  return window;
});
