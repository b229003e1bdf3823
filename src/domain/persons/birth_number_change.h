// The two buttons of the person window that give a known person another birth number. Each asks for the document of the
// change, and stores the number together with its row of the history.
#pragma once

void CorrectBirthNumber();        // "Oprava rod.čísla"
void ReplaceBirthNumberByCode();  // "Změna r.č. na rodný kód"
