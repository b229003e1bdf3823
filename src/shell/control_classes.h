// The programs' string grids and main menus.
#pragma once
#include "platform/ui/forms.h"
#include "platform/ui/string_grid.h"

struct TStringGrid : StringGrid {
  bool ZrusilRoleDataDB = false;  // the widths of its columns are not stored
  explicit TStringGrid(const QString& name, TForm* owner = Building);
};

struct TMainMenu : MainMenu {
  using MainMenu::MainMenu;
  void ShowZoom(int level);  // its font follows, and the bar tells it
};
