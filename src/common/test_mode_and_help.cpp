/*
 * Detects test and document debug mode, recolours windows of a test installation, and opens files
 * and help pages through the desktop. Help and news both build a page name and pass it to
 * OpenPage, which joins it to the configured site.
 */
#include "common/test_mode_and_help.h"

#include <QCoreApplication>
#include <QUrl>

#include "common/sql/sql_execution.h"
#include "common/text/text_file_output.h"
#include "platform/desktop/open_file.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// The document debug switch wins over both signs of a test.
bool IsTestMode() { return !IsDocumentDebugMode() && (ParJenTest || (IsDebugAccount() && IsRestrictedMode)); }

void ColorComponentTree(TComponent& component, Color color) {
  constexpr int keepsColour = 1612;
  if (auto* control = dynamic_cast<TControl*>(&component); control && control->Tag != keepsColour)
    control->SetGround(color);
  if (auto* form = dynamic_cast<TForm*>(&component)) {
    for (TComponent* inside : form->Components) ColorComponentTree(*inside, color);
  }
}

// In restricted mode the fixed blue replaces the colour that the caller passed.
void ColorFormForTest(TForm& form, Color color) {
  if (ParJenTest) ColorComponentTree(form, IsRestrictedMode ? Color::Rgb(138, 186, 225) : color);
}

void ShellOpen(const QString& target) { OpenWithShell(target); }

static void OpenPage(const QString& site, const QString& page) {
  if (site.isEmpty()) {
    ShowMsg("Není nastavena adresa nápovědy (nastavení HelpSiteAddress).");
  } else {
    // The slash is added only when missing, so the setting may be written with or without it.
    OpenWithShell(site + (site.endsWith('/') ? "" : "/") + page);
  }
}

void OpenOnlineHelp(const QString& docId) {
  // Encoding keeps the identifier inside its parameter: "A&B" is sent as "A%26B" and does not
  // start a second one.
  OpenPage(Settings().HelpSiteAddress,
           docId.isEmpty() ? "student/" : "doc/?docid=" + QString::fromLatin1(QUrl::toPercentEncoding(docId)));
}

void OpenNewsPage(QChar programKind) {
  static const QMap<QChar, QString> pages = {
    { 'P', "parametry" }, { 'T', "tajemnik" }, { 'U', "uchazec" }, { 'X', "spravce" }
  };
  if (programKind == 'O') {
    OpenPage(Settings().AppealsHelpAddress, "doc/?modul=&do=doc_view&apl=odvolani&docid=2390");
  } else {
    // A program kind without an entry gets the student pages.
    OpenPage(Settings().HelpSiteAddress, "novinky/aplikace/" + pages.value(programKind, "student"));
  }
}

// The whole argument must match: "doku" is found for DOKU, "/DOKU" is not.
bool IsCommandLineSwitch(const QString& word) {
  return QCoreApplication::arguments().contains(word, Qt::CaseInsensitive);
}

bool IsDocumentDebugMode() { return IsDebugAccount() && IsCommandLineSwitch("DOKU"); }
