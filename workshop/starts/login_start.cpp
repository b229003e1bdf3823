// The student program up to its first window, for ./dev bench.
#include "platform/ui/forms.h"
#include "programs/start/program_start.h"

int main(int argc, char** argv) {
  AtModal = [](TForm&) {
    ProcessMessages();
    std::_Exit(0);
  };
  return RunProgram('S', argc, argv);
}
