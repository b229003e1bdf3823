// The header above the tabs and what the tabs show that is derived from the current study, not one of its fields.
#pragma once

void ShowStudyHeader();
void UpdateControlAgentButton(bool atStart);
