// The e-mails that the system has sent to the author of a web application.
#pragma once
class Dataset;

void ShowWebApplicationEmails(Dataset& webApplications);  // of the current row; the window moves through the list
