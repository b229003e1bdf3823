#include "shell/keep_awake.h"

void KeepAwakeStart() {}
void KeepAwakeRelease() {}
