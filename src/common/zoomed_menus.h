// The menu commands that enlarge and reduce all windows step by step.
#pragma once
#include "shell/base_window.h"

enum class Zoom { Enlarge,
                  Reduce };
void StepZoom(TVanteroForm& form, Zoom direction);  // and remembers it. Reducing ends at the plain size
