// What the programs remember for a user and for a role between two logins: notes, places of windows, bookmarks.
#pragma once

void LoadUserMemo();  // once a role is chosen; also sets RoleColor and RoleRowId
void SaveUserMemo();  // when the main window closes
