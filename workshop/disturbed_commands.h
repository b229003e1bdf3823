// Commands that are disturbed: a statement of theirs fails, or a colleague runs the same one at the same moment.
// Whoever is touched must then be whole or untouched, the next run must finish the work, and the user must hear of it.
#pragma once
#include "workshop/changed_rows.h"
#include "workshop/window_commands.h"

struct DisturbedCommand {
  const DatabaseMoment& Office;
  const QString Certificate;  // see OfficeCopy
  TForm& Main;
  TComponent& Command;
};
QByteArray RunWithFailures(const DisturbedCommand& command);  // a line for each fault
QByteArray RunTogether(const DisturbedCommand& command);
