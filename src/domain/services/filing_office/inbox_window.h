// "Nezpracovaná podatelna": the documents that wait in the records service for the faculty. It stays open beside the
// main window, from which the user compares a document with the applications or studies.
#pragma once

void OpenFilingInbox();  // or brings it to the front, and reads it
