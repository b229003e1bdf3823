// The program of applicants: talmira UCHA [server] [LDAP]
#include "shell/korvel_main.h"

int main(int argc, char** argv) { return RunProgram('U', argc, argv); }
