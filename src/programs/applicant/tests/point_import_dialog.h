// "Import bodů": the results of entrance examinations from a file into the applications. The layout of the file follows
// from the faculty; point_import_rules.h holds what all layouts share.
#pragma once

// The names of the exams 1 to 8, empty for those without one. "SCIO" as the first stands for the national tests,
// "OSP" for the scores in the persons' records. Returns the last application written, or -1.
int ImportExamPoints(const QStringList& names);
