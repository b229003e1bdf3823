/*
 * Defines CloseShownPerson with an empty body; calling it changes nothing.
 */
#include "domain/persons/person_window_state.h"

void CloseShownPerson() {}
