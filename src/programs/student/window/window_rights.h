// Which commands of the main window the role sees and may use, and which fields it may edit in edit mode. Runs when the
// window is first active and after each change of the role.
#pragma once

void SetupStudentWindow();
void SetUpStudyFieldsOnce();  // after a study was opened: when none could be read at the set-up, it is made up for
bool MayEditSpecificNeeds();  // the role may change a study's specific needs, not only read them
