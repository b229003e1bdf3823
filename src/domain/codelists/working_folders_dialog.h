// The folders in which a user's program works: one for its own files, one that dialogs for documents begin in. Each is
// the system's or one that the user picks. The main windows' menus open it.
#pragma once

void ShowWorkDirsDialog(const QString& program);  // "Student": names the folder among the system's temporary ones
