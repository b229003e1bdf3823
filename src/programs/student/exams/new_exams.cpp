#include "programs/student/exams/new_exams.h"

#include "shell/not_built_yet.h"

bool NaplnAPridejPredmety(const NewExams&) { NotBuiltYet("Zápis nových zkoušek"); }
void PridejZkouskyZeSeznamu(QStringList, const QStringList&, bool) { NotBuiltYet("Zápis nových zkoušek"); }
