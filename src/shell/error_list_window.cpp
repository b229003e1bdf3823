/*
 * Shows the texts of numbered messages in a grid, with the picture and buttons that suit their
 * kind. The constructor hides what only some kinds need; one of the three Otevri methods then
 * shows its part and calls Load last, because Load assigns the keys by which buttons are visible.
 * Each opening needs a new window, as nothing hides again what an earlier one showed.
 */
#include "shell/error_list_window.h"

#include "common/sql/sql_execution.h"
#include "platform/ui/pictures.h"

TSeznamChyb::TSeznamChyb() : TVanteroForm("SeznamChyb", "Seznam") {
  Body({ Row({ imgInfo, ImgWarning, imgError, Fill(LAkce) }),
         Fill(sgSeznam),
         Buttons({}, { lIgnorovat("Ignorovat varování a pokračovat?"), btnAno("&Ano"), btnNe("&Ne"),
                       btnZmiz("&Zmiz") }) },
       640, 300);
  imgInfo.SetSymbol(Symbol::Information);
  ImgWarning.SetSymbol(Symbol::Warning);
  imgError.SetSymbol(Symbol::Failure);
  for (TImage* image : { &imgInfo, &ImgWarning, &imgError }) {
    image->SetWidth(36);
    image->SetHeight(36);
    image->SetVisible(false);
  }
  LAkce.SetWordWrap(true);
  sgSeznam.SetColumnCount(2);
  sgSeznam.SetFixed(1, 1);
  sgSeznam.SetRowSelect(true);
  sgSeznam.SetWordWrap(true);
  btnAno.ModalResult = mrYes;
  btnAno.SetDefault(true);
  btnNe.ModalResult = mrNo;
  btnNe.SetCancel(true);
  btnZmiz.ModalResult = mrOk;
  for (TButton* button : { &btnAno, &btnNe }) button->SetVisible(false);
  lIgnorovat.SetVisible(false);
  OnShow = OnResize = [this] {
    const auto px = [this](int pixels) { return qRound(pixels * Scale()); };
    sgSeznam.SetColumnWidth(0, px(36));
    // The texts get the rest of the width: at scale 1 a window 640 wide leaves 640 - 76 = 564.
    sgSeznam.SetColumnWidth(1, Width() - px(36 + 24 + 16));
  };
}

void TSeznamChyb::OtevriInfo(const QString& ids, bool czech) {
  SetCaption("Informace");
  LAkce.SetText("Seznam vrácených informací:");
  imgInfo.SetVisible(true);
  Load(ids, czech);
}

void TSeznamChyb::OtevriVarovani(const QString& ids, const QString& operation, bool czech) {
  SetCaption("Varování");
  LAkce.SetText("Operace " + operation + " pozastavena z důvodů vrácených varování:");
  ImgWarning.SetVisible(true);
  SetVisible({ lIgnorovat, btnAno, btnNe }, true);
  btnZmiz.SetVisible(false);
  Load(ids, czech);
}

void TSeznamChyb::OtevriChyby(const QString& ids, const QString& operation, bool czech) {
  SetCaption("Chyby");
  LAkce.SetText("Operaci " + operation + " není možné provést. Seznam vrácených chyb:");
  imgError.SetVisible(true);
  Load(ids, czech);
}

void TSeznamChyb::Load(const QString& ids, bool czech) {
  // With btnZmiz visible it takes both the default and the cancel role; for warnings btnAno is the
  // default and btnNe cancels.
  btnZmiz.SetCancel(btnZmiz.Visible());
  btnZmiz.SetDefault(btnZmiz.Visible());
  btnAno.SetDefault(btnAno.Visible());
  QStringList numbers;
  // Only numbers reach the SQL text: "12, x" becomes "12,0", and empty ids give "0", so the list
  // in the brackets is never empty.
  for (const QString& id : ids.split(',')) numbers << QString::number(id.trimmed().toInt());
  Query query;
  query.Name = "QSeznam";
  query.Sql = {
    QString("select INFO%1 as INFO from KOA_DEFINICE where ID in (%2)").arg(czech ? "" : "_EN", numbers.join(','))
  };
  const bool read = OpenQuery(query);
  // The heading and one blank line remain when nothing is read; the first message overwrites the
  // blank one.
  sgSeznam.SetRowCount(2);
  sgSeznam.SetRowTexts(0, { "", "Popis" });
  sgSeznam.SetRowTexts(1, { "", "" });
  // The lines come in the order of the database, not of ids, and a number given twice appears
  // once.
  for (int row = 1; read && !query.Eof(); query.Next(), ++row) {
    sgSeznam.SetRowCount(row + 1);
    sgSeznam.SetRowTexts(row, { " " + QString::number(row), query["INFO"].Text() });
  }
}

static const Picture picture("SeznamChyb", [](const QString& ids) {
  auto* window = new TSeznamChyb;
  window->OtevriVarovani(ids.isEmpty() ? "1,2,3" : ids, "Archivace práce");
  return window;
});
