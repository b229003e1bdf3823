#include "programs/student/theses/thesis_archiving.h"

#include "shell/message_window.h"

static void Tell(const QString& text, QStringList* notes) {
  if (notes) {
    *notes << text;
  } else {
    ShowMsg(text);
  }
}

void ArchiveStudyTheses(const ThesesToArchive& theses) {
  Tell("Archivace studentských prací není k dispozici.", theses.Notes);
}
void ReleaseStudentFromTheses(int, QStringList* notes) {
  Tell("Odhlášení studenta z témat prací není k dispozici.", notes);
}
