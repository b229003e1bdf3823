// The student program: korvel STUD [server] [LDAP]
#include "shell/korvel_main.h"
#include "shell/main_window.h"
#include "student/window/main_window.h"

int main(int argc, char** argv) {
  MakeMainWindow = MakeStudentWindow;
  return RunProgram('S', argc, argv);
}
