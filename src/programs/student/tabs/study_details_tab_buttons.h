// Buttons of the tabs "Škola", "Stav" and "Studium", and what they keep in order.
#pragma once

void KreditniSystem_Body();  // credits or points: what the current study shows of them
