// Which combinations of the dean's decision, the supplementary admission and the appeal an application may be saved
// with. They are a part of record/application_checks.
#pragma once

bool CheckDecisions();  // of the application in edit
