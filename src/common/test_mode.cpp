/*
 * Decides from the account, the installation flags and the command line whether the program runs
 * as a test, and colours windows accordingly. Document debugging switches test mode off, even in a
 * test installation.
 */
#include "common/test_mode.h"

#include "common/command_line.h"
#include "common/sql/sql_execution.h"
#include "shell/session_state.h"

bool IsTestMode() { return !IsDocumentDebugMode() && (ParJenTest || (IsDebugAccount() && IsRestrictedMode)); }

bool IsDocumentDebugMode() { return IsDebugAccount() && IsCommandLineSwitch("DOKU"); }

void ColorComponentTree(TComponent& component, Color color) {
  constexpr int keepsColour = 1612;
  if (auto* control = dynamic_cast<TControl*>(&component); control && control->Tag != keepsColour)
    control->SetGround(color);
  if (auto* form = dynamic_cast<TForm*>(&component)) {
    // Only forms are descended into; another component is coloured itself, but its children are
    // not visited.
    for (TComponent* inside : form->Components) ColorComponentTree(*inside, color);
  }
}

void ColorFormForTest(TForm& form, Color color) {
  if (ParJenTest) ColorComponentTree(form, IsRestrictedMode ? Color::Rgb(138, 186, 225) : color);
}
