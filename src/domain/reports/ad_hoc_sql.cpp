#include "domain/reports/ad_hoc_sql.h"

#include "common/forms/zoom_and_forms.h"
#include "platform/ui/pictures.h"

namespace {
struct TFSQLDetailBlob : TForm {
  UI(TMemo, mDetail)
  UI(TButton, BZmiz)
  TFSQLDetailBlob() : TForm("FSQLDetailBlob", "Detail položky") {
    Body({ Fill(mDetail), Buttons({}, { BZmiz("&Zmiz") }) }, 520, 360);
    mDetail.SetReadOnly(true);
    BZmiz.OnClick = [this](TComponent*) { Close(); };
    OnClose = [] { DetailColumn.clear(); };
    ZoomForm(*this, ZoomLevel());
  }
};
TFSQLDetailBlob* detail = nullptr;  // at the end of the program the screen goes first
}  // namespace

void ShowBlobDetail(const QString& text, const QString& columnName) {
  if (!detail) detail = new TFSQLDetailBlob;
  detail->SetCaption("Detail položky " + columnName);
  detail->mDetail.SetText(text);
  detail->Show();
}

void CloseBlobDetail() {
  DetailColumn.clear();
  delete std::exchange(detail, nullptr);
}

static const Picture picture("FSQLDetailBlob", [](const QString&) -> TForm* {
  ShowBlobDetail("Student má uznané předměty z předchozího studia.\r\nRozhodnutí ze dne 12. 9. 2026.", "POZNAMKA");
  return detail;
});
