// "Hromadný posun zkoušky pro předmět": moves the unfinished examinations of one subject into a later academic year,
// for all running studies of the subject's faculty, whatever the main window lists.
#pragma once

bool ShowBulkExamShift();  // true: some were moved
