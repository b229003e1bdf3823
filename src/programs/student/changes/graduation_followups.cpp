#include "programs/student/changes/graduation_followups.h"

bool CompleteGraduation(const CompletedGraduation&, QStringList& notes) {
  notes
      << "Nejvyšší vzdělání, titul, finalizace práce a e-mail o absolvování nejsou k dispozici. Doplňte je prosím ručně.";
  return false;
}
