// Which commands of the appeals window a role sees and may use, at this installation and faculty.
#pragma once

void SetUpAppealsWindow();  // at the first activation and after every change of the role
// The commands on the current appeal: there must be one, it is still at the rectorate, and the applicant's file is
// here.
void EnableRecordCommands();
