/*
 * PostStudyRecord reports that the write failed and returns -1 without touching the dataset, and
 * ResolvePersonalNumberClash answers false.
 */
#include "student/record/study_post.h"

#include "shell/message_window.h"

int PostStudyRecord(Dataset&, bool, QStringList* errors) {
  const QString text = "Nepodařil se zápis do databáze";
  // With a list given, the text is appended after earlier errors and no message appears, so a
  // batch is not stopped by it.
  if (errors) {
    errors->append(text);
  } else {
    ShowMsg(text);
  }
  return -1;
}

bool ResolvePersonalNumberClash(const QString&, int, QStringList*) { return false; }
void ShowChangeDateEdits(bool, bool) {}
void ApplyFieldOfStudyDefaults(const QString&, bool) {}
