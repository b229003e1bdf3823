// The program of appeals: quendol ODVO [server] [LDAP]
#include "programs/appeals/appeals_window.h"
#include "programs/start/program_start.h"

int main(int argc, char** argv) {
  MakeMainWindow = MakeAppealsWindow;
  return RunProgram('O', argc, argv);
}
