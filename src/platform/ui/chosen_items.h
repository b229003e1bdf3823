// For a menu whose items are so many that the user chooses one in a window.
#pragma once
struct TMenuItem;

// Its items open no submenu from now on: a click runs the menu's own OnClick. They stay as they are for rights,
// shortcuts and whoever finds them by name. Called after the items were added.
void DropSubmenu(TMenuItem& menu);
