// Hands files, addresses and mail to the programs of the desktop. Documents may come from anybody: only harmless
// kinds are opened, any other can be saved.
#pragma once

class QUrl;

bool IsHarmlessKind(const QString& fileName);  // by its ending
bool OpenDocument(const QString& path);        // false when it was saved or left instead
void OpenAddress(const QString& address);      // http and https
void OpenMail(const QString& address);

inline std::function<bool(const QUrl& target)> OpenOnDesktop;  // empty: the desktop itself; tests look at what would be opened
