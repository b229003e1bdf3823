// Hands files, addresses and mail to the programs of the desktop. Documents may come from anybody: only harmless
// kinds are opened, any other can be saved.
#pragma once

class QUrl;

bool IsHarmlessKind(const QString& fileName);  // by its ending
bool OpenDocument(const QString& path);        // false: the user was offered to save it instead
void OpenAddress(const QString& address);      // of a web page
void OpenMail(const QString& address);

// empty: the desktop itself; tests look at what would be opened.
inline std::function<bool(const QUrl& target)> OpenOnDesktop;
