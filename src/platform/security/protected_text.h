// Secrets that stay on this computer: only the user who protected a text can read it, and only with the same entropy.
// Stored gestures and passwords of key files are kept so.
#pragma once

QString Protect(const QString& text, const QString& entropy = {});  // hexadecimal
// none: another user, other entropy, a changed text.
std::optional<QString> Unprotect(const QString& protectedText, const QString& entropy = {});
