// The student program: korvel STUD [server] [LDAP]
#include "domain/filters/semaphore_checks.h"
#include "programs/start/program_start.h"
#include "programs/start/startup_window.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header.h"
#include "shell/main_window.h"
#include "shell/session_state.h"

// What the window shows from its first moment is counted while the start-up window tells of it.
static void MakeWindow() {
  MakeStudentWindow();
  if (LoadSemafor)
    KontrolySemafor({ .Buttons = &FStudent->tbSemafor,
                      .Recount = &FStudent->TObnovaSemafor,
                      .Progress = &FKorvel->mmoInfo,
                      .ProgressHidden = &FKorvel->mmoInfoHidden });
  LoadControlAgentCounts();
}

int main(int argc, char** argv) {
  MakeMainWindow = MakeWindow;
  return RunProgram('S', argc, argv);
}
