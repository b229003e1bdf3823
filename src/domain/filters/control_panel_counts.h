// How many records of the main window's agenda match one of the numbered checks of the control panel.
#pragma once

struct ControlPanelCheck {
  int Number = 0;
  QString Condition = {};       // as it is stored, in the programs' notation
  QString ExtraCondition = {};  // of the role
  bool Enabled = true;
};
int CountControlPanelCheck(const ControlPanelCheck& check);  // 0 also when the check is not for this program or fails
