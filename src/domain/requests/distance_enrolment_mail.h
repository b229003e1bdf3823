// The mail to an applicant whose request for enrolment at a distance was granted.
#pragma once
class Dataset;

// The row is one of NUCHA or AUCHA. Unless silent, the user is told whether the mail is queued.
bool SendDistanceEnrolmentApprovalMail(Dataset& application, bool silent = false);
