#include "programs/student/tabs/emails_tab.h"

#include "common/test_mode_and_help.h"
#include "domain/documents/mail/email_form.h"
#include "domain/documents/mail/sms_window.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/message_window.h"

EmailsTab::EmailsTab() {
  GEmaily.SetDataSource(&SEmaily);
  GEmaily.AddColumn("MAIL_ID", "ID e-mailu", 80, Align::Right);
  GEmaily.AddColumn("DTPOSLANO", "Odesláno", 130);
  GEmaily.AddColumn("DTPRIJATO", "Přijato", 130);
  GEmaily.AddColumn("SUBJECT", "Předmět", 320);
  GEmaily.AddColumn("OD", "Odesílatel", 180);
  GEmaily.AddColumn("KOMU", "Adresa příjemce", 180);
  GEmaily.AddColumn("SABL", "Šablona", 120);
  GEmaily.AddColumn("PRILOH", "Příloh", 56, Align::Right);
  DBGrid1.SetDataSource(&SEmailFiles);
  DBGrid1.AddColumn("FNAME", "Soubor", 200);
  QEmaily.ReadOnly = QEmailFiles.ReadOnly = true;
  dbmEmailText.DataField = "TEXT";
  dbmEmailText.SetDataSource(&SEmaily);
  dbmEmailText.SetReadOnly(true);
  popGEmailFilterBar.SetCaption("Panel filtru");
  popGEmailySearchBar.SetCaption("Panel hledání");
  GEmaily.PopupMenu = &popGEmaily;
  popGEmaily.Add(popGEmailFilterBar);
  popGEmaily.Add(popGEmailySearchBar);
  SetLegend({ { shLegMail01, clSilver, "(sloupec \"ID e-mailu\"): V archivu" },
              { shLegMail02, clSkyBlue, "(sloupec \"Adresa příjemce\"): Není vázán na konkrétní studium" },
              { shLegMail03, clLime, "(sloupec \"Adresa příjemce\"): E-mail se váže k přihlášce na toto studium" } });
}

Item EmailsTab::EmailsPage() {
  return In(tsEMaily("E-maily"), { In(sbEmaily, {
    Row({ chbMailyKdojekdo("Včetně mailů od učitelů"),
          In(pLegMail, { Spring,
                         Legend({ Label("Barvy:"), shLegMail01, shLegMail02, shLegMail03 }),
                         Spring }) }),
    Fill(GEmaily),
    Fill(Row({ Fill(Col({ LEmailText("Text e-mailu:"), Fill(dbmEmailText) })),
               Col({ LEmailFiles("Přílohy:"), Fill(DBGrid1) }) })) }) });
}

// The swatch of the legend that the cell takes its colour from; null = none.
static const TShape* MarkOf(TFStudent& f, const Field& field) {
  Dataset& mail = f.QEmaily;
  if (field.Name == "MAIL_ID" && mail["ARCHIV"].AsFlag()) return &f.shLegMail01;
  if (field.Name != "KOMU") return nullptr;
  if (!mail["KOMU_UIDENT"].IsNull() || !mail["KOMU_UWEBID"].IsNull()) return &f.shLegMail03;
  return mail["KOMU_SIDENT"].IsNull() ? &f.shLegMail02 : nullptr;
}

static void ReadEmailsAgain(TFStudent& f) {
  f.QEmaily.Close();
  if (f.SNotes.ActivePage() == &f.tsEMaily) SynchronizeDetailDataset(f.QEmaily, "SIDENT");
}

static const StudentCommands commands([](TFStudent& f) {
  f.GEmaily.OnCellStyle = [&f](Field& field, CellStyle& style) {
    if (const TShape* mark = MarkOf(f, field)) {
      style.Ground = mark->Ground();
    } else if (IsTestMode()) {
      style.Ground = Color(10346428);
    }
  };
  f.GEmaily.OnCellHint = [&f](Field& field) -> QString {
    const TShape* mark = MarkOf(f, field);
    if (mark == &f.shLegMail01) return "E-mail je archivován.";
    if (mark == &f.shLegMail03) return "E-mail se váže k přihlášce na toto studium.";
    return mark ? "E-mail byl zaslán této osobě, ale není navázán na konkrétní studium." : "";
  };
  f.popGEmaily.OnPopup = [&f](TComponent*) {
    f.popGEmailFilterBar.SetChecked(f.GEmaily.FilterBar());
    f.popGEmailySearchBar.SetChecked(f.GEmaily.SearchBar());
  };
  f.popGEmailFilterBar.OnClick = [&f](TComponent*) { f.GEmaily.SetFilterBar(!f.GEmaily.FilterBar()); };
  f.popGEmailySearchBar.OnClick = [&f](TComponent*) { f.GEmaily.SetSearchBar(!f.GEmaily.SearchBar()); };
  f.chbMailyKdojekdo.OnClick = [&f](TComponent*) { ReadEmailsAgain(f); };

  f.MStEmail.OnClick = f.MHromEmail.OnClick = [&f](TComponent* sender) {
    if (f.CurrentKey().isEmpty()) {
      ShowMsg("Neexistuje žádný adresát e-mailu!");
      return;
    }
    ShowEmailForm({ .Ident = sender == &f.MStEmail ? f.CurrentKey() : QString() });
    ReadEmailsAgain(f);
  };
  f.MHromSMS.OnClick = [](TComponent*) { ShowBulkSms(); };
});
