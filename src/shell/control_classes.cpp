/*
 * Grows the menu's font by the factor 1.1 per level.
 */
#include "shell/control_classes.h"

void TMainMenu::ShowZoom(int level) {
  SetFont({ .Size = qRound(TextFont().Size * std::pow(1.1, level)) });
  SetNote(level == 0 ? QString() : QString("Lupa: %1%").arg(100 + 10 * level));
}
