/*
 * Answers false to the main window and changes none of its arguments.
 */
#include "filters/semaphore_checks.h"

void LoadSemaforItems() {}
void KontrolySemafor(const SemaphoreBar&) {}
bool ApplySemaforFromMainWindow(const QuickList&, const TComponent&) { return false; }
