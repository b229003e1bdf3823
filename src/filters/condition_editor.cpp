/*
 * Answers each request to edit conditions as cancelled, leaving the item untouched.
 */
#include "filters/condition_editor.h"

bool EditConditions(tCo, TPolozka_Row&) { return false; }
