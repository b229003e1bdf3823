// What the clients of outside services share for their messages and logs.
#pragma once

QDateTime LocalToUtc(const QDateTime& local);  // of the workstation's time zone

// Returns the text with one element a line. A text that is no well-formed document is indented line by line.
QString IndentXmlText(const QString& text);

void DeleteOldSubfolders(const QString& folder);  // those older than 30 days; never fails
