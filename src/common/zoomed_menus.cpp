/*
 * Accepts a zoom command and leaves the form as it is.
 */
#include "common/zoomed_menus.h"

void StepZoom(TVanteroForm&, Zoom) {}
