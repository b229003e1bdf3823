#include "domain/persons/person_opening_modes.h"

#include "shell/message_window.h"

ChosenPerson UkazOsoba(const PersonOpening&) {
  ShowMsg("Okno osoby není k dispozici.");
  return {};
}

void CloseShownPerson() {}
