// The pages of the help and of the news open in the browser.
#pragma once

void OpenOnlineHelp(const QString& docId = {});  // a document of the help; empty = its first page
void OpenNewsPage(QChar programKind);
