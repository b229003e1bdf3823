// The menu commands that enlarge and reduce all windows step by step.
#pragma once
#include "shell/base_window.h"

enum class Zoom { Enlarge, Reduce };
// Zooms all windows by one step; the form is the one with the command. Reducing ends at the plain size.
void StepZoom(const TVanteroForm& form, Zoom direction);
