// The program of applicants: talmira UCHA [server] [LDAP]
#include "programs/start/program_start.h"

int main(int argc, char** argv) { return RunProgram('U', argc, argv); }
