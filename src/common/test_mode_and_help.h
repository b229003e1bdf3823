// Tells a test installation from the live one by its colours, and hands files, mail addresses and help pages to the
// desktop.
#pragma once
#include "platform/ui/forms.h"

bool IsTestMode();
// Colours the window in a test installation only. Controls with the tag 1612 keep their colour.
void ColorFormForTest(TForm& form, Color color);
void ColorComponentTree(TComponent& component, Color color);

void ShellOpen(const QString& target);           // a file or an address
void OpenOnlineHelp(const QString& docId = {});  // a document of the help; empty = its first page
void OpenNewsPage(QChar programKind);

bool IsCommandLineSwitch(const QString& word);  // without regard to case
bool IsDocumentDebugMode();
