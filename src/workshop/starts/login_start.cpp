// The student program up to its first window, for ./dev bench.
#include "shell/korvel_main.h"

int main(int argc, char** argv) {
  AtModal = [](TForm&) {
    ProcessMessages();
    std::_Exit(0);
  };
  return RunKorvel(argc, argv);
}
