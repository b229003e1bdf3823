/*
 * Shows the e-mails that concern the listed row, with the text and attachments of the selected
 * one. EmailsPage builds the page and sets the handlers; OpenEmails then fills QEmaily, and each
 * change of its data opens the attachments anew. Colour and tip of a cell both come from MarkOf,
 * so they agree with each other and with the legend.
 */
#include "domain/agenda/applicant_emails_tab.h"

#include "common/sql/sql_execution.h"
#include "domain/agenda/agenda_bar.h"
#include "domain/documents/mail/email_list.h"
#include "domain/persons/person_host.h"

Item ApplicantEmailsTab::EmailsPage() {
  SetUpEmailList({ GEmaily, SEmaily, GEmailFiles, SEmailFiles, dbmEmailText, popGEmaily, popGEmailFilterBar,
                   popGEmailySearchBar });
  QEmaily.ReadOnly = QEmailFiles.ReadOnly = true;
  SetLegend({ { shMailArchiv, clSilver, "(ID e-mailu) V archivu" },
              { shMailOsoba, clSkyBlue, "(Adresa příjemce) Není vázán na konkrétní přihlášku" },
              { shMailJina, clAqua, "(Adresa příjemce) Patří k dosud nepřevedené nebo smazané přihlášce" } });
  SEmaily.OnDataChange = [this](Field*) { OpenEmailFiles(QEmailFiles, QEmaily); };
  GEmaily.OnCellStyle = [this](Field& field, CellStyle& style) { PaintEmailCell(style, MarkOf(field)); };
  GEmaily.OnCellHint = [this](Field& field) -> QString {
    const TShape* mark = MarkOf(field);
    if (mark == &shMailArchiv) return "E-mail je archivován.";
    if (mark == &shMailJina) return "E-mail patří k dosud nepřevedené nebo smazané webové přihlášce.";
    return mark ? "E-mail byl zaslán této osobě, ale není navázán na konkrétní přihlášku ani studium." : "";
  };
  return In(tsEmaily("E-maily"),
            { Fill(GEmaily), Legend({ Label("Barvy:"), shMailArchiv, shMailOsoba, shMailJina }),
              Fill(Row({ Fill(Col({ Label("Text e-mailu:"), Fill(dbmEmailText) })),
                         Col({ Label("Přílohy:"), Fill(GEmailFiles) }) })) });
}

void ApplicantEmailsTab::OpenEmails(const QStringList& recipients, const QVariantMap& values) {
  // An empty value becomes -1, since toLongLong would turn it into 0.
  const auto key = [](const char* column) {
    const QString listed = ListedValue(column);
    return listed.isEmpty() ? -1 : listed.toLongLong();
  };
  QVariantMap all = values;
  // These three replace values that the caller passed under the same names.
  all.insert({ { "P_UIDENT", key("IDENT") }, { "P_UWEBID", key("WEBID") }, { "P_OIDENT", key("OIDENT") } });
  QEmaily.Close();
  // A message without KOMU_UIDENT gets the listed row's IDENT as its UIDENT. MarkOf goes by
  // KOMU_UIDENT instead.
  QEmaily.SetSql(SelectEmails(recipients, "nvl(M.KOMU_UIDENT, :P_UIDENT) UIDENT"), all);
  ExecQuery(QEmaily, { .Caption = "Nepodařilo se načíst e-maily" });
}

// The archive mark belongs to the MAIL_ID cell and the others to KOMU, so one message can bear
// two. Null means no colour and no tip.
const TShape* ApplicantEmailsTab::MarkOf(const Field& field) {
  if (field.Name == "MAIL_ID" && QEmaily["ARCHIV"].AsFlag()) return &shMailArchiv;
  if (field.Name != "KOMU") return nullptr;
  const QString application = QEmaily["KOMU_UIDENT"].Text(), web = QEmaily["KOMU_UWEBID"].Text();
  if (application.isEmpty() && web.isEmpty()) return &shMailOsoba;
  // With IDENT 512 and WEBID 40 listed, a message for web application 40 is own even without
  // KOMU_UIDENT, while one for 77 alone is marked. Without the test for an empty web, the one for
  // 77 would pass as own wherever the listed row has no WEBID.
  const bool own = application == ListedValue("IDENT") || (!web.isEmpty() && web == ListedValue("WEBID"));
  return own ? nullptr : &shMailJina;
}
