// For commands that leave the list on the next row: a double click would act on it before anybody has seen it.
#pragma once

// The running command was begun by the second click of a double click, or by an impatient click or key.
bool IsSecondClick();
bool IsByMouse();  // by a click: the user looks at the screen
