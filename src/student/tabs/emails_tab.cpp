/*
 * Connects the grids of e-mails and attachments to their sources and lays out the tab. The memo
 * takes the field TEXT from the same source as the e-mail grid, so it shows the text of the row
 * selected there. Both queries and the memo are read only.
 */
#include "student/tabs/emails_tab.h"

EmailsTab::EmailsTab() {
  GEmaily.SetDataSource(&SEmaily);
  DBGrid1.SetDataSource(&SEmailFiles);
  QEmaily.ReadOnly = QEmailFiles.ReadOnly = true;
  dbmEmailText.DataField = "TEXT";
  dbmEmailText.SetDataSource(&SEmaily);
  dbmEmailText.SetReadOnly(true);
  popGEmailFilterBar.SetCaption("Panel filtru");
  popGEmailySearchBar.SetCaption("Panel hledání");
  popGEmaily.Add(popGEmailFilterBar);
  popGEmaily.Add(popGEmailySearchBar);
}

Item EmailsTab::EmailsPage() {
  return In(tsEMaily("E-maily"), {
    Row({ chbMailyKdojekdo("Včetně mailů od učitelů"), Spring, In(pLegMail, { Row({ Label("Barvy:"), shLegMail01, shLegMail02, shLegMail03 }) }) }),
    Fill(GEmaily),
    Fill(Row({ Fill(Col({ LEmailText("Text e-mailu:"), Fill(dbmEmailText) })), Col({ LEmailFiles("Přílohy:"), Fill(DBGrid1) }) })) });
}
