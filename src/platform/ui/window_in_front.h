// A window beside a long run, such as its progress, and the dialog that started the run.
#pragma once

class TForm;

TForm* RunningDialog();               // the modal window that was opened last; a main window is one, too. Null = none
void ShowAboveDialog(TForm& window);  // above that one, also when it is clicked
