// Every stand-in for a feature that does not exist yet calls one of these, so that a search for "NotBuiltYet" lists
// what is left and no caller goes on as if the work were done. The name is what the user calls the feature, in Czech.
#pragma once

// Ends the action with an Error which says that the feature is not available.
[[noreturn]] void NotBuiltYet(const QString& name);

// For a follow-up that must not undo the work before it: adds the same text to the notes, or shows it, and returns.
void TellNotBuiltYet(const QString& name, QStringList* notes = nullptr);

// For a function that reports its failures as a text in its result.
QString NotBuiltYetText(const QString& name);
