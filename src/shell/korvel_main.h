// The way of a program from its command line to its main window, and its end. The programs' mains call it with what
// is their own.
#pragma once
#include "shell/window_list_window.h"

struct ProgramStart {
  QChar Kind = 'S';
  QString Version = {};  // "25.02.0.1"
  struct Step {
    int Progress = 0;  // shown before the work
    std::function<void()> Work = {};
  };
  std::vector<Step> Steps = {};                // between the login and the main window
  std::vector<TFOkna::Entry> WindowList = {};  // what the list of windows offers, in this order
  bool MayReconnect = false;                   // a lost session may connect again while the program runs
};
int RunProgram(const ProgramStart& start, int& argc, char** argv);  // the exit code

int RunKorvel(int argc, char** argv);
