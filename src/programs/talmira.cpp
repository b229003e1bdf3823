// The program of applicants: talmira UCHA [server] [LDAP]
#include "programs/applicant/window/applicant_window.h"
#include "programs/start/program_start.h"
#include "shell/session_state.h"

static void MakeWindow() {
  MakeApplicantWindow();
  if (LoadSemafor) CountApplicantChecks();
}

int main(int argc, char** argv) {
  MakeMainWindow = MakeWindow;
  return RunProgram('U', argc, argv);
}
