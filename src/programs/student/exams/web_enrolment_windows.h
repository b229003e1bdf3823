// The subjects that a student has enrolled on the web, and who added and dropped them when.
#pragma once

void ShowWebEnrolledSubjects(int study);
