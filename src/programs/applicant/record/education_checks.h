// Checks of the edited application against the applicant's secondary school and university.
#pragma once
struct EditedApplication;

bool NeedsLeavingExam(const EditedApplication& application);
bool CheckPreviousEducationOfApplicant();
