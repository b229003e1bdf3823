// The applications on which the batches of the admission are measured: 100 000 of one faculty, with keys from 2000001.
#pragma once

void SignInToApplications();
void ListApplications(int count);  // the applicant program's window shows the first so many, by name
