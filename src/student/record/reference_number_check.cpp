/*
 * Answers false whatever control and number it is given.
 */
#include "student/record/reference_number_check.h"

bool CheckReferenceNumberUnique(TControl&, int) { return false; }
