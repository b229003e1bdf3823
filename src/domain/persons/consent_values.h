// One consent for all people of the main window's list who have none of its type: the dialog of its values, the
// question, the insertion and the e-mails. Both main windows offer it.
#pragma once

bool AddConsentToListedPeople();  // true: somebody got it
