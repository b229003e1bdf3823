#include "shell/base_window.h"

void TVanteroForm::MyZoomForm() {}
void TVanteroForm::SaveGridLayouts(bool) {}
void TVanteroForm::Built() {}
void TVanteroForm::DoClose() { TForm::DoClose(); }
void TVanteroForm::Activated() { TForm::Activated(); }
bool TVanteroForm::Minimizing() { return false; }
double GridZoomRatio(const TControl&) { return 1; }
