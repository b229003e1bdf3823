/*
 * Answers false whatever the arguments, thus reporting no change to the dialog.
 */
#include "filters/saved_filter_tree.h"

bool ShowSavedDefinitions(bool, bool) { return false; }
