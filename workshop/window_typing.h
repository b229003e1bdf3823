// What a user has typed is his until he gives it up. Part of the rules for windows.
#pragma once
class DemoSession;

// Types into the window, beginning an edit where it has one, and leaves it by Esc and by its cross: each must ask. Then
// a save that cannot write must leave the window open.
void CheckTyping(DemoSession& session, const QString& window);
