/*
 * Binds a mail grid, an attachment grid, a text memo and a popup menu to two data sources, and
 * builds the Oracle SQL that fills them. SetUpEmailList wires the controls; SelectEmails just
 * returns a statement for its caller to run. OpenEmailFiles reads the attachments of the row on
 * which the mail list stands, so it has to be called again after that row changes. The grid
 * columns are bound by the aliases of the selects, such as SABL or PRILOH, so both must change
 * together.
 */
#include "domain/documents/mail/email_list.h"

#include "common/test_mode.h"
#include "domain/agenda/agenda_fields.h"
#include "platform/data/query.h"
#include "shell/session_state.h"

void SetUpEmailList(const EmailListControls& c) {
  c.Grid.SetDataSource(&c.Mails);
  c.Grid.AddColumn("MAIL_ID", "ID e-mailu", 80, Align::Right);
  c.Grid.AddColumn("DTPOSLANO", "Odesláno", 130);
  c.Grid.AddColumn("DTPRIJATO", "Přijato", 130);
  c.Grid.AddColumn("SUBJECT", "Předmět", 320);
  c.Grid.AddColumn("OD", "Odesílatel", 180);
  c.Grid.AddColumn("KOMU", "Adresa příjemce", 180);
  c.Grid.AddColumn("SABL", "Šablona", 120);
  c.Grid.AddColumn("PRILOH", "Příloh", 56, Align::Right);
  c.FileGrid.SetDataSource(&c.Files);
  c.FileGrid.AddColumn("FNAME", "Soubor", 200);
  c.Text.DataField = "TEXT";
  c.Text.SetDataSource(&c.Mails);
  c.Text.SetReadOnly(true);

  c.FilterBar.SetCaption("Panel filtru");
  c.SearchBar.SetCaption("Panel hledání");
  c.Grid.PopupMenu = &c.Menu;
  c.Menu.Add(c.FilterBar);
  c.Menu.Add(c.SearchBar);
  // EmailListControls holds references, so the captured copy stays usable after `c` is gone, as
  // long as the controls live. The ticks are read from the grid at each opening, which is why the
  // click handlers need not set them.
  c.Menu.OnPopup = [c](TComponent*) {
    c.FilterBar.SetChecked(c.Grid.FilterBar());
    c.SearchBar.SetChecked(c.Grid.SearchBar());
  };
  c.FilterBar.OnClick = [&grid = c.Grid](TComponent*) { grid.SetFilterBar(!grid.FilterBar()); };
  c.SearchBar.OnClick = [&grid = c.Grid](TComponent*) { grid.SetSearchBar(!grid.SearchBar()); };
}

// Each kind of recipient is a statement of its own, so that each can use its index.
QString SelectEmails(const QStringList& recipients, const QString& key) {
  // %2 is the stem of the table names: JOB_AMAIL also selects JOB_AMAIL_TEXT and JOB_AMAIL_FILES.
  // The text ends in an open `and`, so a condition has to follow. Conditions are appended after
  // arg(), which keeps a % of theirs from being taken for a placeholder.
  const QString select = R"(
    select '%1' ARCHIV, M.KOMU_SIDENT, M.POSLANO, M.DTPOSLANO, M.DTPRIJATO, T.SUBJECT, M.MAIL_ID, M.MAIL, %3,
           M.OD, M.KOMU, T.TEXT, M.KOMU_UIDENT, M.KOMU_UWEBID, T.HTML,
           (select MMODUL || '.' || MMAIL from WMAIL where MID = abs(M.SABLONA)) SABL,
           (select count(*) from %2_FILES F where F.MAIL = M.MAIL)
             + (select count(*) from JOB_MAIL_ATTACH F where F.MAIL = M.MAIL) PRILOH
      from %2 M, %2_TEXT T
     where M.MAIL = T.MAIL and )";
  // Without nvl a null POSLANO would make the comparison unknown and drop the mail.
  const QString sent =
      RunningProgram == 'O' ? "" : "nvl(M.POSLANO, 'X') <> '4' and ";  // appeals show cancelled ones too
  QStringList selects;
  for (const QString& recipient : recipients) {
    selects << select.arg("N", "JOB_MAIL", key) + sent + recipient
            << select.arg("A", "JOB_AMAIL", key) + sent + recipient;
  }
  // `union` rather than `union all`: a mail that meets two of the conditions appears once. At
  // least one recipient condition is required, else only the order clause remains.
  return selects.join(" union ") + " order by MAIL_ID desc";
}

void OpenEmailFiles(Query& files, Dataset& mails) {
  files.Close();
  if (!mails.Active()) return;
  // An open but empty list binds -1, so the file query still opens, just without rows.
  files.SetSql(R"(
    select FNAME from JOB_MAIL_FILES where MAIL = :MAIL
    union all select FNAME from JOB_AMAIL_FILES where MAIL = :MAIL
    union all select NAZEV from JOB_MAIL_ATTACH where MAIL = :MAIL
    order by 1)",
               { { "MAIL", mails.Empty() ? -1 : mails["MAIL"].AsInt() } });
  files.Open();
}

void PaintEmailCell(CellStyle& style, const TShape* swatch) {
  if (swatch || IsTestMode()) style.Ground = swatch ? swatch->Ground() : kTestGround;
}
