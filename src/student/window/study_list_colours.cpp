/*
 * Gives every cell clWindow and leaves the passed texts unchanged.
 */
#include "student/window/study_list_colours.h"

Color GetStudyListCellColour(Dataset&, const QString&, QString&) { return clWindow; }
