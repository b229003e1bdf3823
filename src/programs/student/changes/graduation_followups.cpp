#include "programs/student/changes/graduation_followups.h"

#include "shell/not_built_yet.h"

bool CompleteGraduation(const CompletedGraduation&, QStringList& notes) {
  TellNotBuiltYet("Doplnění nejvyššího vzdělání a titulu, finalizace práce a e-mail o absolvování", &notes);
  notes << "Doplňte je prosím ručně.";
  return false;
}
