// The programs' string grids and main menus.
#pragma once
#include "platform/ui/forms.h"
#include "platform/ui/string_grid.h"

struct TStringGrid : StringGrid {
  bool ZrusilRoleDataDB = false;  // the widths of its columns are not stored
  using StringGrid::StringGrid;
};

struct TMainMenu : MainMenu {
  using MainMenu::MainMenu;
  void ShowZoom(int level);  // in its font and at the end of its bar
};
