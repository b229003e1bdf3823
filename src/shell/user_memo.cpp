/*
 * Loading and saving both have empty bodies, so calling either changes nothing.
 */
#include "shell/user_memo.h"

void LoadUserMemo() {}
void SaveUserMemo() {}
