#include "domain/persons/intern_import.h"

#include "shell/not_built_yet.h"

void ReturnToInternImport(int) {
  if (std::exchange(CurrentIntern, {})) TellNotBuiltYet("Návrat k importu stážistů");
}
