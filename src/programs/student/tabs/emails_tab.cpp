#include "programs/student/tabs/emails_tab.h"

#include "programs/student/window/main_window_controls.h"
#include "shell/not_built_yet.h"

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
  DBGrid1.AddColumn("FNAME", "Soubor", 260);
  QEmaily.ReadOnly = QEmailFiles.ReadOnly = true;
  dbmEmailText.DataField = "TEXT";
  dbmEmailText.SetDataSource(&SEmaily);
  dbmEmailText.SetReadOnly(true);
  popGEmailFilterBar.SetCaption("Panel filtru");
  popGEmailySearchBar.SetCaption("Panel hledání");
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
                         Legend({ Label(NotBuiltYetText("Barvení řádků")), shLegMail01, shLegMail02, shLegMail03 }),
                         Spring }) }),
    Fill(GEmaily),
    Fill(Row({ Fill(Col({ LEmailText("Text e-mailu:"), Fill(dbmEmailText) })),
               Col({ LEmailFiles("Přílohy:"), Fill(DBGrid1) }) })) }) });
}
