// The calls of the current study, docked into the tab "Výzva".
#pragma once

enum class CallCommand { New, Correct, Print, Cancel };
// Presses that button of the window, which is docked first when its tab was never shown. While the tab "Písemnosti" is
// active, the call is the current row there.
void RunCallCommand(CallCommand command);
