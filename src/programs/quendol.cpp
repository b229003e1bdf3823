// The program of appeals: quendol ODVO [server] [LDAP]
#include "shell/korvel_main.h"

int main(int argc, char** argv) { return RunProgram('O', argc, argv); }
