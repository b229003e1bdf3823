// The way of a program from its command line to its main window, and its end. The programs' mains call it.
#pragma once

int RunProgram(QChar kind, int argc, char** argv);  // S, U or O, see shell/program_variant; the exit code
