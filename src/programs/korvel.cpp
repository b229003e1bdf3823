// The student program: korvel STUD [server] [LDAP]
#include "shell/korvel_main.h"

int main(int argc, char** argv) { return RunProgram('S', argc, argv); }
