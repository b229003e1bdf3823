// The menus "Systém" and "Pomůcky" of the student window: what belongs to the signed-in user, and the tools that open
// windows shared with the other programs.
#include "domain/agenda/agenda_tools.h"
#include "programs/start/login_window.h"
#include "programs/start/password_change_dialog.h"
#include "programs/student/window/main_window.h"

static const StudentCommands commands([](TFStudent& f) {
  ConnectAgendaTools(f, { .ChangePassword = ChangeDatabasePassword,
                          .Reauthenticate = Reauthenticate,
                          .PaintPanels = [&f] { f.PaintPanels(); } });
});
