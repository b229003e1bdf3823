#include "shell/keep_awake.h"

#include "platform/desktop/keep_awake.h"

void KeepAwakeStart() { KeepAwake(); }
void KeepAwakeRelease() { LetSleep(); }
