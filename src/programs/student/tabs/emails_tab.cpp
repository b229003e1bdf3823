/*
 * Shows the e-mails of the current study with their text and attachments, and opens the forms for
 * writing e-mails and bulk SMS. MarkOf decides on the meaning of a cell once, and both the colour
 * and the hint of the grid follow from it. After the e-mail form returns, or the teachers' check
 * box is clicked, ReadEmailsAgain discards the loaded list.
 */
#include "programs/student/tabs/emails_tab.h"

#include "domain/documents/mail/email_form.h"
#include "domain/documents/mail/email_list.h"
#include "domain/documents/mail/sms_window.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/message_window.h"

EmailsTab::EmailsTab() {
  SetUpEmailList(
      { GEmaily, SEmaily, DBGrid1, SEmailFiles, dbmEmailText, popGEmaily, popGEmailFilterBar, popGEmailySearchBar });
  QEmaily.ReadOnly = QEmailFiles.ReadOnly = true;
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
  // A link to an application outweighs one to a study. With KOMU_SIDENT alone the cell stays
  // plain; with all three columns null it gets shLegMail02.
  if (!mail["KOMU_UIDENT"].IsNull() || !mail["KOMU_UWEBID"].IsNull()) return &f.shLegMail03;
  return mail["KOMU_SIDENT"].IsNull() ? &f.shLegMail02 : nullptr;
}

static void ReadEmailsAgain(TFStudent& f) {
  f.QEmaily.Close();
  // On another page the query just stays closed, so no outdated list is left open.
  if (f.SNotes.ActivePage() == &f.tsEMaily) SynchronizeDetailDataset(f.QEmaily, "SIDENT");
}

static const StudentCommands commands([](TFStudent& f) {
  f.GEmaily.OnCellStyle = [&f](Field& field, CellStyle& style) { PaintEmailCell(style, MarkOf(f, field)); };
  f.GEmaily.OnCellHint = [&f](Field& field) -> QString {
    // Compares addresses, which works because MarkOf returns pointers to the window's own legend
    // shapes.
    const TShape* mark = MarkOf(f, field);
    if (mark == &f.shLegMail01) return "E-mail je archivován.";
    if (mark == &f.shLegMail03) return "E-mail se váže k přihlášce na toto studium.";
    return mark ? "E-mail byl zaslán této osobě, ale není navázán na konkrétní studium." : "";
  };
  f.chbMailyKdojekdo.OnClick = [&f](TComponent*) { ReadEmailsAgain(f); };

  f.MStEmail.OnClick = f.MHromEmail.OnClick = [&f](TComponent* sender) {
    if (f.CurrentKey().isEmpty()) {
      ShowMsg("Neexistuje žádný adresát e-mailu!");
      return;
    }
    // One handler serves both menu items: MStEmail passes the current study, MHromEmail an empty
    // Ident. Even the bulk item needs a current study to get this far.
    ShowEmailForm({ .Ident = sender == &f.MStEmail ? f.CurrentKey() : QString() });
    ReadEmailsAgain(f);
  };
  f.MHromSMS.OnClick = [](TComponent*) { ShowBulkSms(); };
});
