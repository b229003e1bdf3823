// Which commands of the main window the role sees and may use, and which fields it may edit in edit mode. Runs when the
// window is first active and after each change of the role.
#pragma once

void SetupStudentWindow();
bool MayEditSpecificNeeds();  // the role may change a study's specific needs, not only read them
