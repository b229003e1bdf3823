#include "shell/control_classes.h"

TStringGrid::TStringGrid(const QString& name, TForm* owner) : StringGrid(name, owner) {}
void TMainMenu::ShowZoom(int) {}
