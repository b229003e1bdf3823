/*
 * Shows the stored e-mails of one web application and steps through a whole list of applications.
 * The window keeps just a reference to the caller's Dataset: Move shifts its current row, and Load
 * rebuilds the caption, the heading and the mails from that row. Stepping in the window therefore
 * moves the caller's list too, and the Dataset must outlive the window. ShowWebApplicationEmails
 * opens it modally over a given list, while the registered picture brings a query of its own.
 */
#include "programs/applicant/record/web_application_emails.h"

#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "shell/program_pictures.h"

namespace {
struct TFEmaily : RowsWindow {
  UI(TLabel, LPrihlaska)
  UI(TDBMemo, MemoText)
  UI(TSpeedButton, Bprior, Bnext)

  explicit TFEmaily(Dataset& list);

 private:
  void Load();
  void Move(int by);

  Dataset& list_;
};
}  // namespace

TFEmaily::TFEmaily(Dataset& list) : RowsWindow("FEmaily", "E-maily k webové přihlášce", "gEmaily"), list_(list) {
  const std::tuple<const char*, const char*, int> columns[] = {
    { "DTPRIJATO", "Přijato", 124 },
    { "DTPOSLANO", "Odesláno", 124 },
    { "POSLANO", "Posláno", 56 },
    { "ARCHIV", "Archiv", 48 },
    { "OD", "Od", 130 },
    { "KOMU", "Komu", 160 },
    { "SUBJECT", "Předmět", 220 },
  };
  for (const auto& [field, title, width] : columns) Grid.AddColumn(field, title, width);
  LPrihlaska.SetBold();
  Bprior.SetSymbol(Symbol::Prior);
  Bprior.SetHint("Předchozí přihláška (Ctrl+Nahoru)");
  Bnext.SetSymbol(Symbol::Next);
  Bnext.SetHint("Další přihláška (Ctrl+Dolů)");
  MemoText.DataField = "TEXT";
  MemoText.SetDataSource(&Source);
  MemoText.SetReadOnly(true);
  MemoText.SetHeight(160);
  Body({ Row({ Fill(LPrihlaska), Bprior, Bnext }), Fill(Grid), Label("Text e-mailu:"), MemoText, Buttons({}, { BZmiz("&Zmiz") }) },
       920, 520);
  Bprior.OnClick = [this](TComponent*) { Move(-1); };
  Bnext.OnClick = [this](TComponent*) { Move(1); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    // The exchange hands over the old code for the comparison and leaves 0 in its place, so the
    // keystroke is used up and does not also move the row in the mail grid.
    if (key.Ctrl && (key.Code == keyUp || key.Code == keyDown)) Move(std::exchange(key.Code, 0) == keyUp ? -1 : 1);
  };
  Load();
}

void TFEmaily::Load() {
  const auto of = [this](const char* column) { return list_[column].Text(); };
  SetCaption("E-maily k webové přihlášce č. " + of("UIDENT"));
  LPrihlaska.SetText(QString("%1 - %2 %3, rok %4, fakulta %5, druh %6, forma %7, obor %8")
                         .arg(of("UIDENT"), of("UPRIJMENI"), of("UJMENO"), of("USKR"), of("UFAK"), of("UDRUH"),
                              of("UFST"), of("UOBOR")));
  // One pattern serves both stores: %2 as JOB_MAIL also yields JOB_MAIL_TEXT, and %1 marks the
  // rows N for current or A for archived. Only mails with a negative sender number are shown.
  const QString mails = R"(
    select '%1' ARCHIV, POSLANO, DTPOSLANO, DTPRIJATO, SUBJECT, MAIL_ID, OD, KOMU, TEXT
      from %2 m, %2_TEXT t
     where t.MAIL = m.MAIL and KOMU_UWEBID = :WEB and OD_OIDENT < 0)";
  // The order applies to the whole union, so current and archived mails mix, with the highest
  // MAIL_ID on top.
  OpenRows(mails.arg("N", "JOB_MAIL") + " union all " + mails.arg("A", "JOB_AMAIL") + " order by MAIL_ID desc",
           { { "WEB", list_["UIDENT"].Value() } }, "Chyba při načítání e-mailů");
}

void TFEmaily::Move(int by) {
  by < 0 ? list_.Prior() : list_.Next();
  Load();
}

void ShowWebApplicationEmails(Dataset& webApplications) { TFEmaily(webApplications).ShowModal(); }

static const PictureIn picture('U', "FEmaily", [](const QString&) {
  static Query& list = *new Query;  // the window reads it as long as it lives
  // The single query is used again for each window made here, so it is closed and read afresh
  // first.
  list.Close();
  list.SetSql("select * from WUCHA order by UIDENT");
  list.Open();
  return new TFEmaily(list);
});
