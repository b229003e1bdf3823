/*
 * Joins a configured site and a page and opens the address through the shell, or names the setting
 * that is empty.
 */
#include "common/online_help.h"

#include <QUrl>

#include "common/text/text_file_output.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static void OpenPage(const QString& site, const QString& page, const QString& setting = "HelpSiteAddress") {
  if (site.isEmpty()) {
    ShowMsg("Není nastavena adresa nápovědy (nastavení " + setting + ").");
  } else {
    OpenWithShell(site + (site.endsWith('/') ? "" : "/") + page);
  }
}

void OpenOnlineHelp(const QString& docId) {
  // The encoding keeps the id one parameter: "a&b" is sent as a%26b.
  OpenPage(Settings().HelpSiteAddress,
           docId.isEmpty() ? "student/" : "doc/?docid=" + QString::fromLatin1(QUrl::toPercentEncoding(docId)));
}

void OpenNewsPage(QChar programKind) {
  static const QMap<QChar, QString> pages = {
    { 'P', "parametry" }, { 'T', "tajemnik" }, { 'U', "uchazec" }, { 'X', "spravce" }
  };
  if (programKind == 'O') {
    OpenPage(Settings().AppealsHelpAddress, "doc/?modul=&do=doc_view&apl=odvolani&docid=2390", "AppealsHelpAddress");
  } else {
    // A kind that the map lacks gets the news of the student program.
    OpenPage(Settings().HelpSiteAddress, "novinky/aplikace/" + pages.value(programKind, "student"));
  }
}
