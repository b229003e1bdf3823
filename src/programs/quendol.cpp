// The program of appeals: quendol ODVO [server] [LDAP]
#include "programs/start/program_start.h"

int main(int argc, char** argv) { return RunProgram('O', argc, argv); }
