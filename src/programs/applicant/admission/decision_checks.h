// Which combinations of the dean's decision, the supplementary admission and the appeal an application may be saved
// with. They are a part of record/application_checks.
#pragma once

struct EditedApplication;

bool CheckDecisions();  // of the application in edit
// Also when the result has been computed from the points: nobody is admitted both by them and beside them.
bool KontrolaDoplnovacihoRizeni(const EditedApplication& a);
