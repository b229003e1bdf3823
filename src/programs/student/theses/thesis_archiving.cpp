#include "programs/student/theses/thesis_archiving.h"

#include "shell/not_built_yet.h"

void ArchiveStudyTheses(const ThesesToArchive& theses) {
  TellNotBuiltYet("Archivace studentských prací", theses.Notes);
}
void ReleaseStudentFromTheses(int, QStringList* notes) { TellNotBuiltYet("Odhlášení studenta z témat prací", notes); }
