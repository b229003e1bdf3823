// The commands of the menus "Systém" and "Pomůcky" that are the same in all main windows, with their buttons. They are
// found by their names; a window need not have them all.
#pragma once
struct TVanteroForm;

struct AgendaTools {
  std::function<bool()> ChangePassword, Reauthenticate;
  std::function<void()> PaintPanels;  // in the role's colour
};
void ConnectAgendaTools(TVanteroForm& window, const AgendaTools& tools);
