// Which commands and fields of the applicant window a role sees and may use, at this installation and faculty.
#pragma once

void SetUpWindow();  // at the first activation and after every change of the role
// The commands on the current application: there must be one, and for most of them its file must be here.
void EnablePerApplicationCommands();
bool MayEditApplicantNeeds();
