// Keeps the computer awake while one of the programs runs.
#pragma once

void KeepAwakeStart();
void KeepAwakeRelease();
