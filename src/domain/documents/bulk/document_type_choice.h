// The window "which type" of the bulk commands on documents, in place of a submenu with some twenty types.
#pragma once

struct TMenuItem;

// The window opens at a click on the menu, and presses the chosen item. It offers what the role may use. Called after
// items were added.
void ChooseTypeInWindow(TMenuItem& menu);
QString TypeName(const TMenuItem& type);  // "Rozhodnutí (ROZH)"
