// The way of a program from its command line to its main window, and its end. The mains of the programs call it.
#pragma once

int RunKorvel(int argc, char** argv);
